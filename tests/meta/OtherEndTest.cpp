// Two ends of the same making get along even where both are wrong. So the client meets programs that were written
// without a look at it: those in tests/peers/meta.

#include "battle/BattleManager.h"
#include "config/ids/IdExtensions.h"
#include "core/settings/LocalSettings.h"
#include "core/startup/LaunchConfig.h"
#include "engine/assets/Assets.h"
#include "engine/device/Preferences.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/Scene.h"
#include "guide/NavigationNode.h"
#include "meta/GZipObject.h"
#include "meta/Message.h"
#include "meta/Wire.h"
#include "session/ClientManager.h"
#include "ui/Menus.h"

#include <sys/wait.h>

#include <csignal>
#include <cstring>
#include <sstream>
#include <thread>

using namespace Game;
using Engine::Kind;
using testing::IsEmpty;

namespace {

// Runs a Python program as a child process and talks with it in lines over two pipes. It owns the
// process and both pipe ends that stay here, and releases them together.
class Peer {
public:
    // The path of the program is relative, so the tests have to run from the directory that
    // contains tests/peers.
    Peer(const char* program, const char* option) {
        int in[2], out[2];
        if (::pipe(in) != 0 || ::pipe(out) != 0)
            throw std::runtime_error("no pipe");
        _process = ::fork();
        // The child makes the pipes its standard input and output and becomes the program. execlp
        // returns only if it fails, and then _exit ends the child before it could go on with the
        // tests as a second copy.
        if (_process == 0) {
            ::dup2(in[0], STDIN_FILENO);
            ::dup2(out[1], STDOUT_FILENO);
            // The duplicates are enough for the child. If it kept in[1], it would hold its own
            // input open and never see the end of it.
            for (const int end : {in[0], in[1], out[0], out[1]})
                ::close(end);
            ::execlp("python3", "python3", "-B", program, option, nullptr);
            ::_exit(1);
        }
        ::close(in[0]);
        ::close(out[1]);
        // The parent has closed the child's ends. With out[1] still open here, Hear would block
        // forever after the program's end instead of returning an empty line.
        _in = ::fdopen(in[1], "w");
        _out = out[0];
    }
    // The kill comes before the wait, so a program that is still busy or waiting for input can't
    // hold up the test. The wait then clears the ended process away.
    ~Peer() {
        ::kill(_process, SIGKILL);
        ::waitpid(_process, nullptr, 0);
        // Closes in[1] as well, since the stream took the descriptor over.
        std::fclose(_in);
        ::close(_out);
    }
    // A copy would kill the same process and close the same descriptors a second time.
    Peer(const Peer&) = delete;

    void Type(const std::string& line) {
        // A stream on a pipe is buffered. Without the flush the order could stay here while both
        // sides wait for each other.
        std::fprintf(_in, "%s\n", line.c_str());
        std::fflush(_in);
    }
    // The next line that it says. Empty at its end.
    std::string Hear() {
        // Reads letter by letter so that nothing beyond the line break is taken from the next
        // call. It blocks until a line is complete or the program's output ends.
        std::string line;
        for (char letter = 0; ::read(_out, &letter, 1) == 1 && letter != '\n';)
            line += letter;
        return line;
    }

private:
    pid_t _process = 0;
    std::FILE* _in = nullptr;
    int _out = 0;
};

// What stands in a message, as the other end tells it.
void Tell(const Engine::Type& type, const void* value, std::vector<std::string>& told) {
    // Copies the low bytes into a zeroed 64-bit number, which relies on a little-endian machine.
    // Signs are lost on purpose of comparison: -3 in one byte is told as 253, so the other end has
    // to tell it unsigned too.
    const auto tellNumber = [&](std::size_t size) {
        std::uint64_t number = 0;
        std::memcpy(&number, value, size);
        told.push_back(std::to_string(number));
    };
    switch (type.kind) {
    case Kind::Class:
        if (&type == &Meta::GZipObject::StaticType)
            return;
        if (type.wireSize != 0)
            return tellNumber(type.size);
        return type.ForEachField([&](const Engine::Field& field) {
            // Conditional fields are told under the same condition that governs the message,
            // judged on the record that holds them.
            if (!field.marks.when || field.marks.when(value))
                Tell(*field.type, field.In(value), told);
        });
    case Kind::String:
        return told.push_back("'" + *static_cast<const std::string*>(value) + "'");
    case Kind::List: {
        const std::size_t count = type.holder->count(value);
        told.push_back("#" + std::to_string(count));
        // A list of two numbers gives "#2" and both values, one of 50 or more elements gives its
        // count alone.
        constexpr std::size_t patch = 50; // whose bytes nobody tells
        const auto* element = static_cast<const std::byte*>(type.holder->get(value));
        for (std::size_t i = 0; i < count && count < patch; ++i, element += type.element->size)
            Tell(*type.element, element, told);
        return;
    }
    case Kind::Optional:
        told.push_back(type.holder->count(value) ? "?1" : "?0");
        if (type.holder->count(value))
            Tell(*type.element, type.holder->get(value), told);
        return;
    case Kind::Owned:
        return Tell(*type.element, type.holder->get(value), told);
    case Kind::Enum:
        return tellNumber(1);
    default:
        tellNumber(type.size);
    }
}

std::vector<std::uint8_t> FromHex(const std::string& hex) {
    std::vector<std::uint8_t> bytes;
    for (std::size_t i = 0; i + 1 < hex.size(); i += 2)
        bytes.push_back(static_cast<std::uint8_t>(std::stoi(hex.substr(i, 2), nullptr, 16)));
    return bytes;
}

// Each line of the program holds a kind, a name, a number, the body in hex and then the values
// that it put there. The body is read, told and written again: the told values show that both ends
// mean the same, the bytes that nothing is lost on the way back.
TEST(OtherEndTest, EachMessageMeansTheSameThere) {
    for (const char* seed : {"1", "2", "3"}) {
        Peer peer("tests/peers/meta/protocol.py", seed);
        int messages = 0;
        for (std::string line; line = peer.Hear(), !line.empty(); ++messages) {
            std::istringstream words(line);
            std::string kind, name, hex;
            int number = 0;
            words >> kind >> name >> number >> hex;
            const std::vector<std::string> expected{std::istream_iterator<std::string>(words), {}};
            SCOPED_TRACE(kind + " " + name + ", seed " + seed);
            const auto* type = Engine::Type::Find("Meta::" + name + (kind == "event" ? "Event" : "Request"));
            ASSERT_TRUE(type && type->create);
            const std::unique_ptr<Engine::Reflected> made(static_cast<Engine::Reflected*>(type->create()));
            // Null for events, whose number is therefore not compared here. A reply also comes
            // through its request, which is where its response object is found.
            const auto* request = dynamic_cast<Meta::AbstractRequest*>(made.get());
            if (request)
                EXPECT_EQ(static_cast<int>(request->Type()), number);
            // For a reply this refers to the response of the request just made, so that object has
            // to live until the end of the turn.
            Engine::Reflected& message =
                kind == "reply" ? static_cast<Meta::AbstractRequest&>(*made).GetResponse() : *made;
            const std::vector<std::uint8_t> body = FromHex(hex);
            Engine::ByteReader reader(body);
            Meta::Wire::Read(reader, message);
            EXPECT_EQ(reader.Left(), 0u);
            std::vector<std::string> told;
            Tell(message.GetType(), &message, told);
            EXPECT_EQ(told, expected);
            Engine::ByteWriter writer;
            Meta::Wire::Write(writer, message);
            if (name != "OfflineMatchResults") // what the game packs there is its own
                EXPECT_EQ(writer.Take(), body);
        }
        // If the program doesn't start, Hear is empty at once and the loop checks nothing. The
        // count keeps that from passing.
        EXPECT_GT(messages, 300);
    }
}

// The shipped game, logged in there.
struct OtherServerTest : ShippedMenu {
    // The server's first line is its address. It and the preferences have to be set before the
    // scene "First" loads, since the game logs in from there.
    OtherServerTest() {
        Engine::Preferences::SetInt("PRIVACY_POLICY_AND_TERMS_OF_USE_ACCEPTED", 1);
        Engine::Preferences::SetInt(LocalSettings::PREF_TUTORIAL_PASSED, 1);
        LaunchParams::Data& launch = Engine::Resources::Load<LaunchConfig>("LaunchConfig")->LaunchParamsData()->Data();
        launch.withoutMeta = false;
        launch.metaServerAddress = server.Hear();
        Engine::Scenes::Load("First");
        EXPECT_TRUE(Wait([] { return UIManager::HasInstance() && Connection().IsAuthed(); }));
        Settle();
    }

    static Meta::ServerConnection& Connection() { return *Meta::ServerConnection::Instance(); }
    // While it has something to answer, the client's time passes as slowly as outside.
    template <class Condition>
    bool Wait(Condition condition, int steps = 20'000) {
        // An instance is looked for before Connection() is used, as that one dereferences it
        // unchecked. The full 20,000 steps of 0.002 make 40 seconds for the client, and the sleeps
        // leave the server's process time to answer.
        for (; steps > 0 && !condition(); --steps) {
            const bool isAsked =
                Meta::ServerConnection::HasInstance() && (Connection().IsBusy() || !Connection().IsAuthed());
            world.Step(isAsked ? 0.002 : Engine::World::FixedDeltaTime);
            if (isAsked)
                std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return condition();
    }
    void AwaitAnswers() {
        EXPECT_TRUE(Wait([] { return !Connection().IsBusy() && !UIManager::Instance()->IsBusy(); })) << Screen();
    }
    // Of all that it has said since, until the next login.
    std::string LoginAfter(const std::string& order) {
        // The loss has to be awaited first: the old login still holds right after the order, and
        // waiting for a login alone would end at once.
        server.Type(order);
        EXPECT_TRUE(Wait([] { return !Connection().IsAuthed(); }));
        EXPECT_TRUE(Wait([] { return Connection().IsAuthed(); }));
        return server.Hear();
    }

    // A member with its initializer, so the program already runs when the constructor's body asks
    // for the address.
    Peer server{"tests/peers/meta/server.py", "--rich"};
};

TEST_F(OtherServerTest, OneLoginLastsForAllPagesAndAMatch) {
    // The constructor has read the address, so the next line is about the first login. As each
    // login is told in turn, skipping a line here would shift the later comparisons.
    EXPECT_EQ(server.Hear(), "login 0  ") << "it has given no token as yet";
    for (const NavigationNode* page : NavigationNodesCollection::Instance().GetItems<NavigationNode>()) {
        const Data::UINavigationNodeId id(page->id);
        if (!page->hasHomeButtonTransition || !UIManager::Instance()->IsBuilt(id))
            continue;
        UIManager::Instance()->ActivateUINode(id);
        AwaitAnswers();
        // A popup that a page brought up would otherwise still be open when the next page is
        // activated.
        if (!Popup().empty())
            Press(Engine::Key::Escape);
    }
    UIManager::Instance()->PlayButtonClick(Meta::MatchType::BattleRoyale, {});
    AwaitAnswers();
    Click("Cancel");
    Click("Confirm");
    AwaitAnswers();
    // Joining both names checks two things at once: the start screen is back and no dialog is left
    // over it.
    EXPECT_EQ(Screen() + Dialog(), "StartScreen") << "that server has told of no competition";
    UIManager::Instance()->EnterOfflineMatch(Data::LevelId(1), TeamId::GANG);
    // Asserted, not just expected, because the next line uses the instance.
    ASSERT_TRUE(Wait([] { return BattleManager::Instance() && BattleManager::Instance()->IsGameStarted; }));
    BattleManager::Instance()->FinishBattle(TeamId::GANG);
    EXPECT_TRUE(Wait([] { return Screen() == "GameResultScreen"; }));
    AwaitAnswers();

    // Whatever it couldn't understand would stand before these.
    EXPECT_EQ(LoginAfter("drop"), "login 2 p-0 again");
    EXPECT_EQ(LoginAfter("close 4004"), "login 0  ") << "it takes the token no longer";
    EXPECT_THAT(world.Errors(), testing::IsEmpty());
}

} // namespace
