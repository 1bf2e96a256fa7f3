// A meta server and battle servers on the loopback: for whoever plays on this machine, and for trying everything online
// by hand.
#include "core/text/TextsManager.h"
#include "engine/assets/Assets.h"
#include "engine/assets/ContentFolder.h"
#include "engine/base/Digest.h"
#include "engine/base/Log.h"
#include "engine/world/World.h"
#include "meta/Message.h"
#include "progression/EventData.h"
#include "servers/Accompany.h"
#include "servers/LocalServers.h"
#ifndef RELEASE_VERSION
#include "devtools/meta_mock/Mocks.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/mock/GettersStorage.h"
#include "meta/mock/IAccount.h"
#endif

#include <poll.h>
#include <unistd.h>

#include <algorithm>
#include <csignal>
#include <cstdio>
#include <fstream>
#include <iostream>
#include <sstream>
#include <stdexcept>
#include <utility>
#include <vector>

namespace {

constexpr const char* usage = "usage: servers [--with PROCESS]\n"
                              "Runs a meta server and battle servers on this device until Ctrl+C.\n"
                              "  --with PROCESS   end with the one that started them, and print the address alone\n";
constexpr const char* help = "Type a line to interfere, with a request's name from the protocol, such as BuyHat:\n"
                             "  refuse REQUEST RESULT   the next one is refused with that number\n"
                             "  stall REQUEST           its answer waits for \"release\"\n"
                             "  drop REQUEST            it gets no answer\n"
                             "  advance SECONDS         the server's clock goes on\n"
                             "  money AMOUNT            for everybody who is online, of each currency\n"
                             "  rating NUMBER           everybody who is online then has that\n"
                             "  experience NUMBER       the same; 100000 is enough for all goods\n"
                             "  level NUMBER            the next matches are played there; 0: each in its turn\n"
                             "  push EVENT              of content/devtools/mocks/, to everybody who is online\n"
                             "  configuration FILE...   a data patch, a folder of text patches or both, for everybody "
                             "and the matches from then\n"
                             "                          on, if it holds\n";

// A signal handler may do very little; writing a flag of this type is allowed, and the loop in
// Serve looks at it between two steps.
volatile std::sig_atomic_t stopRequested = 0;

std::optional<Meta::RequestType> RequestOf(const std::string& name) {
    // The name is completed to that of the reflected type: BuyHat becomes Meta::BuyHatRequest. An
    // unknown one gives nothing, and Obey then takes the line as not understood.
    const Engine::Type* type = Engine::Type::Find("Meta::" + name + "Request");
    return type ? std::optional(Meta::RequestTypeOf(*type)) : std::nullopt;
}

template <class Call>
void ChangeEverybody(AccountServer& server, Call change) {
    // Who is offline keeps his account as it is.
    for (ServedPlayer& player : server.Players())
        if (player.IsOnline()) {
            change(player.account);
            server.Tell(player);
        }
}

void GiveMoney(Meta::Account& account, std::int64_t amount) {
    account.softCurrency += amount;
    account.hardCurrency += amount;
    account.eventCurrency += amount;
    account.totalEventCurrency += amount;
}

// False for an unknown event, and in release builds.
bool Push(AccountServer& server, const std::string& name) {
#ifndef RELEASE_VERSION
    // What the event has of the live account is each one's own.
    struct Receiver : Meta::Mock::IAccount {
        // Reads through the pointer when it is called, so one receiver serves everybody: the loop
        // below points it at the next player before it makes his event.
        Meta::Account GetData() const override { return player->account; }
        const ServedPlayer* player = nullptr;
    } receiver;
    // Made in the temporary world, but pushed after its scope has ended, when the server's own
    // world is current again. The temporary world itself lives until the function returns, so the
    // events are sent while it still exists.
    std::vector<std::pair<ServedPlayer*, Meta::Mock::Value>> events;
    Engine::World world; // keeps no asset of the last time: the developer may have changed the file
    {
        const Engine::World::Scope scope(world);
        const auto* event = Engine::Assets::Load<Meta::Mock::AbstractEventContainer>("devtools/mocks/" + name);
        if (!event)
            return false;
        Meta::Mock::GettersStorage::SetGetter<Meta::Mock::IAccount>([&receiver] { return &receiver; });
        try {
            for (ServedPlayer& player : server.Players())
                if (player.IsOnline()) {
                    receiver.player = &player;
                    events.emplace_back(&player, event->GetData());
                }
        } catch (const std::invalid_argument& mistake) { // the content check finds it, too
            // The events made before the mistake are still sent. The event was found, so the
            // result is true and Obey doesn't bring up the help.
            std::fprintf(stderr, "%s can't be made: %s\n", name.c_str(), mistake.what());
        }
    }
    for (const auto& [player, event] : events)
        server.Push(*player, *static_cast<const Meta::AbstractEvent*>(event.Get()));
    return true;
#else
    return false;
#endif
}

// Empty where there is no such file.
Meta::DataPatch ReadPatch(const std::string& path) {
    std::ostringstream read;
    // A missing file gives no bytes either, so callers test for empty data and need no error.
    read << std::ifstream(path, std::ios::binary).rdbuf(); // nothing of a folder
    const std::string bytes = read.str();
    // The field is named sha1, but it holds the SHA-256 in hex, as in AccountServer::TurnSeason.
    return {.sha1 = Engine::ToHex(Engine::Sha256(bytes)), .data = {bytes.begin(), bytes.end()}};
}

// As text_tables writes them.
AccountServer::Texts ReadTextPatches(const std::string& folder) {
    AccountServer::Texts texts;
    // A language without a file, or with an empty one, gets no entry. For a path that is a plain
    // file the result is therefore empty.
    for (const Meta::Language language : Game::TextsManager::Languages())
        if (Meta::DataPatch patch = ReadPatch(folder + "/" + Game::TextsManager::GetLanguageName(language) + ".patch");
            !patch.data.empty())
            texts[language] = std::move(patch);
    return texts;
}

void Offer(LocalServers& servers, std::istringstream paths) {
    std::string all;
    Meta::DataPatch data;
    AccountServer::Texts texts;
    // Whitespace parts the paths, so a path can't contain a space. Each is tried as a file and as
    // a folder, and one that is neither a patch nor a folder of them ends the order before
    // anything is offered.
    for (std::string path; paths >> path;) {
        Meta::DataPatch patch = ReadPatch(path);
        AccountServer::Texts patches = ReadTextPatches(path);
        if (patch.data.empty() && patches.empty()) {
            std::printf("There is no patch in %s\n", path.c_str());
            return;
        }
        if (!patch.data.empty())
            data = std::move(patch);
        // merge leaves entries that are there already: for a language the first folder named wins,
        // while of several data patches the last one wins.
        texts.merge(patches);
        all += (all.empty() ? "" : " and ") + path;
    }
    // Has its own copy of the names, so it doesn't depend on this call still running when the
    // answer comes.
    const auto tell = [all](const std::string& problem) {
        const Game::EventData& event = *Game::EventData::CurrentInstance();
        if (problem.empty())
            std::printf("Clients and new matches now follow %s\nThe event that is on: %s\n", all.c_str(),
                        event.IsValid() ? event.name.c_str() : "none");
        else
            std::printf("%s: refused, and the former configuration goes on: %s\n", all.c_str(), problem.c_str());
    };
    std::printf("%s: being tried\n", all.c_str());
    servers.Offer(std::move(data), std::move(texts), tell);
}

std::uint32_t Natural(const std::string& number) {
    // What is no number gives 0, and so does a negative one: without the limit -5 would turn into
    // 4294967291.
    return static_cast<std::uint32_t>(std::max(0, std::atoi(number.c_str())));
}

// False for a line that can't be understood.
bool Obey(LocalServers& servers, const std::string& line) {
    AccountServer& server = servers.meta;
    std::istringstream words(line);
    std::string order, object;
    int number = 0;
    // Read once for all orders. A missing number stays 0, and orders that take an amount convert
    // the second word themselves.
    words >> order >> object >> number;
    // Looked up for each line, whatever the order. A refusal, stall or drop with an unknown
    // request matches no branch and ends in the last one, which gives false.
    const auto request = RequestOf(object);
    if (order == "refuse" && request)
        server.Interfere(*request, {.result = number});
    else if (order == "stall" && request)
        server.Interfere(*request, {.isStalled = true});
    else if (order == "drop" && request)
        server.Interfere(*request, {.isDropped = true});
    else if (order == "release")
        server.Release();
    else if (order == "advance")
        server.Advance(std::atof(object.c_str()));
    else if (order == "money")
        ChangeEverybody(server, [&](Meta::Account& account) { GiveMoney(account, std::atoll(object.c_str())); });
    else if (order == "rating")
        ChangeEverybody(server, [&](Meta::Account& account) { account.rating = Natural(object); });
    else if (order == "experience")
        ChangeEverybody(server, [&](Meta::Account& account) { account.experience = Natural(object); });
    else if (order == "level")
        server.nextLevel = Data::LevelId(std::atoi(object.c_str()));
    else if (order == "configuration" && !object.empty())
        Offer(servers, std::istringstream(line.substr(line.find(order) + order.size())));
    else
        return order == "push" && Push(server, object);
    // A configuration that wasn't found also comes here: Offer has said so itself.
    return true;
}

std::optional<std::string> TypedLine() {
    // A timeout of 0 keeps the servers stepping while nobody types. At the end of the input
    // getline fails, which counts as no line.
    pollfd input{.fd = STDIN_FILENO, .events = POLLIN};
    std::string line;
    return ::poll(&input, 1, 0) > 0 && (input.revents & POLLIN) && std::getline(std::cin, line) ? std::optional(line)
                                                                                                : std::nullopt;
}

void PrintLine(Engine::LogLevel level, std::string_view text) {
    if (level != Engine::LogLevel::Info)
        std::fprintf(stderr, "%s: %.*s\n", level == Engine::LogLevel::Error ? "error" : "warning",
                     static_cast<int>(text.size()), text.data());
}

// For developers, until Ctrl+C.
void Serve() {
    // Declared before the servers, which use it, so it is destroyed after them.
    WebSocketServer sockets;
    LocalServers servers(sockets, LocalServers::Accounts::Forgotten);
    std::printf("The servers are running. Start as many clients as you like with\n\n    ./play --servers %s\n\n%s",
                sockets.Address().c_str(), help);
    std::size_t matches = 0;
    while (!stopRequested) {
        servers.Step();
        // Prints on a change alone: from 2 to 3 matches it says 3, and in the next step 3 equals
        // what was kept.
        if (const std::size_t now = servers.battles.Running(); now != std::exchange(matches, now))
            std::printf("Matches that are being played: %zu\n", now);
        if (const auto line = TypedLine(); line && !Obey(servers, *line))
            std::fputs(help, stdout);
    }
}

} // namespace

int main(int count, char** words) {
    // The count is tested first, so both words exist when they are read. The string_view makes it
    // a comparison of texts and not of pointers.
    const bool hasClient = count == 3 && words[1] == std::string_view("--with");
    if (count > 1 && !hasClient) {
        // Help that was asked for is a success on the standard output; a wrong call goes to the
        // error output and ends with 2.
        const bool isAsked = words[1] == std::string_view("--help");
        std::fprintf(isAsked ? stdout : stderr, "%s%s", usage, help);
        return isAsked ? 0 : 2;
    }
    // Into a pipe the output would be held back until a buffer is full, and whoever waits for a
    // line would not see it.
    std::setvbuf(stdout, nullptr, _IOLBF, 0);
    std::setvbuf(stdin, nullptr, _IONBF, 0); // of several lines the next ones are still seen to wait
    Engine::Log::AddListener(PrintLine);
    if (const std::string problem = Engine::ContentFolderProblem(); !problem.empty()) {
        std::fprintf(stderr, "%s\n", problem.c_str());
        return 2;
    }
    if (hasClient)
        return Accompany(std::atoi(words[2]));
    // With these the loop ends after its current step and the servers are destroyed in order,
    // where the default would end the process on the spot.
    for (const int signal : {SIGINT, SIGTERM})
        std::signal(signal, [](int) { stopRequested = 1; });
    Serve();
}
