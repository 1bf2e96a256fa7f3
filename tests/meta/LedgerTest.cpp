/*
 * Changes players on an account server, has a Ledger keep them in a file, and lets a second server
 * with a new Ledger show what comes back, often after the file was cut or spoiled. Making a Ledger
 * already reads what the folder holds, so a prepared file must be in place before. Keep writes
 * what is due at once, KeepPart a bit at a time until it returns true. The warnings and errors
 * that a TestWorld collects are part of the result. Two tests step LocalServers instead, with a
 * shifted clock and with a slow battle.
 */
#include "config/ids/IdExtensions.h"
#include "content/battle/LevelData.h"
#include "engine/TestWorld.h"
#include "meta/messages/AccountSnapshot.h"
#include "servers/meta/Ledger.h"
#include "servers/meta/data/ServedClan.h"
#include "servers/meta/operations/Matches.h"
#include "servers/meta/operations/Matchmaking.h"

#include "meta/messages/MatchMessages.h"
#include "servers/LocalServers.h"

#include <gmock/gmock.h>

#include <chrono>
#include <sstream>
#include <thread>

namespace {

constexpr std::string_view file = "accounts.jsonl", olderFile = "accounts.older.jsonl";

std::string Stored(std::string_view name) {
    std::vector<std::uint8_t> bytes;
    EXPECT_TRUE(Engine::Storage::Read(name, bytes));
    return {bytes.begin(), bytes.end()};
}

// As earlier versions wrote it.
std::string WithoutSums(const std::string& text) {
    // Cuts nine characters from the front of each line, so nine characters and "{}" leave "{}".
    // The text must end with a newline: without one, find gives npos, npos + 1 is 0 and the loop
    // would begin again.
    std::string lines;
    for (std::size_t at = 0; at < text.size(); at = text.find('\n', at) + 1)
        lines += text.substr(at + 9, text.find('\n', at) + 1 - at - 9);
    return lines;
}

std::string Replaced(std::string text, std::string_view old, std::string_view with) {
    for (std::size_t at = 0; (at = text.find(old, at)) != std::string::npos; at += with.size())
        text.replace(at, old.size(), with);
    return text;
}

// Takes the names of a record's own fields from what the compiler tells of it.
struct FieldNames {
    // Clang's __builtin_dump_struct calls this like printf. Headings, brackets and values end in
    // the first overload; the second takes calls with an indentation, a type and a field's name,
    // and two spaces of indentation mean a field of the record itself, not of one inside it.
    void operator()(const char*, const auto&...) const {}
    void operator()(const char*, const char* indentation, const char*, const char* field, const auto&...) const {
        if (std::string_view(indentation) == "  ")
            names.insert(field);
    }

    std::set<std::string>& names;
};

} // namespace

TEST(LedgerTest, KeepsEveryFieldOfAPlayerThatHeWouldMiss) {
    TestWorld world;
    AccountServer server;
    Ledger ledger(server);
    ServedPlayer& player = server.AddPlayer("Ilka");
    ASSERT_TRUE(ledger.Keep());
    std::istringstream lines(Stored(file));
    Engine::Json page;
    for (std::string line; std::getline(lines, line);) {
        // A later line about the same player replaces an earlier one, so page ends as his last
        // state.
        const Engine::Json pages = Engine::Json::Parse(line.substr(9));
        if (const Engine::Json* found = pages.Find(player.account.playerId))
            page = *found;
    }
    std::set<std::string> forgotten;
    __builtin_dump_struct(&player, FieldNames{forgotten});
    ASSERT_TRUE(forgotten.contains("friends"));
    std::erase_if(forgotten, [&](const std::string& field) { return page.Find(field) != nullptr; });
    // His clan, his account and his messages are kept in another way, the rest is about this moment.
    EXPECT_THAT(forgotten, testing::UnorderedElementsAre(
                               "awaitsConfiguration", "busyUntil", "clan", "connection", "devicesBefore", "goneAt",
                               "groupId", "hasPaid", "inboxes", "isUndecided", "mayHaveChanged", "ownAccount", "search",
                               "server", "tournamentAsTeamB", "unheard", "unheardRewards", "untoldBonus", "watchedCode",
                               "watchesSince", "wereInboxesOpened", "worn"))
        << "what is to outlive the server belongs into ForEachKept (servers/meta/Ledger.cpp), all else into this list";
}

TEST(LedgerTest, ReadsWhatAFileStillTells) {
    TestWorld world;
    std::string id;
    {
        AccountServer server;
        Ledger ledger(server);
        id = server.AddPlayer("Ilka").account.playerId;
        for (const int money : {100, 200}) {
            server.Find(id)->account.softCurrency = money;
            ASSERT_TRUE(ledger.Keep());
        }
    }
    const std::string text = Stored(file);
    // The search begins before the final newline: in "a\nb\n" it starts at 2, finds the newline at
    // 1, and "b\n" is the last line.
    const std::string lastLine = text.substr(text.rfind('\n', text.size() - 2) + 1);
    const std::string ofEarlierVersion = WithoutSums(Replaced(text, "\"shards\"", "\"pieces\""));
    // The last line holds 200 and an earlier one 100, so money tells which of them counted. A line
    // cut off at the end is simply not there, whereas a complete line that doesn't fit its sum is
    // damage, which is warned of and set aside.
    const struct {
        const char* what;
        std::string text;
        std::int64_t money; // 0: Ilka is unknown
        bool isDamaged;
    } cases[] = {
        {"as it was written", text, 200, false},
        {"of a server that was killed while it wrote", text.substr(0, text.size() - 50), 100, false},
        {"of another version", ofEarlierVersion, 200, false},
        {"with a changed digit", Replaced(text, lastLine, Replaced(lastLine, ":200,", ":900,")), 100, true},
        {"with a damaged line", Replaced(text, lastLine, "{{{\n"), 100, true},
        {"of something else", std::string(1000, '\0') + "\n", 0, true},
    };
    for (const auto& [what, content, money, isDamaged] : cases) {
        SCOPED_TRACE(what);
        Engine::Storage::Write(file, content.data(), content.size());
        // Otherwise the older file could bring Ilka back and hide what the damaged one lacks.
        Engine::Storage::Remove(olderFile);
        AccountServer server;
        Ledger ledger(server);
        const ServedPlayer* ilka = server.Find(id);
        ASSERT_EQ(ilka != nullptr, money != 0);
        if (ilka) {
            EXPECT_EQ(ilka->account.softCurrency, money);
            EXPECT_EQ(ilka->account.heroes.size(), server.AddPlayer("Barn").account.heroes.size());
        }
        EXPECT_TRUE(ledger.Keep());
        EXPECT_EQ(Engine::Storage::Remove("accounts.damaged.jsonl"), isDamaged);
        EXPECT_EQ(world.Warnings().empty(), !isDamaged);
        world.ForgetLog();
    }
}

// Cut off, with a block of zeros, with a changed bit or without a line, at 200 places: everybody is there with what he
// had on the evening before at least, and the servers go on.
TEST(LedgerTest, DamageCostsNobodyHisAccount) {
    TestWorld world;
    std::vector<std::string> ids;
    // Two servers one after the other are two evenings: the first makes the players and keeps 100,
    // the second reads them and keeps 200. Whichever state comes back after the damage, the checks
    // below are met.
    for (const int money : {100, 200}) {
        AccountServer server;
        Ledger ledger(server);
        if (ids.empty()) {
            for (const char* name : {"Ilka", "Barn", "Cleo"})
                ids.push_back(server.AddPlayer(name).account.playerId);
            server.Find(ids[0])->friends = {ids[1], ids[2]};
            server.JoinClan(*server.Find(ids[1]), server.AddClan(*server.Find(ids[0]), "Owls", "OWL"));
        }
        for (const std::string& id : ids) {
            server.Find(id)->account.softCurrency = money;
            server.SendMail(*server.Find(id), Meta::InboxType::Note, {.id = std::to_string(money)});
            ASSERT_TRUE(ledger.Keep());
        }
    }
    const std::string text = Stored(file), older = Stored(olderFile);
    Engine::Random random(5);
    for (int i = 0; i < 200; ++i) {
        SCOPED_TRACE(i);
        std::string damaged = text;
        const auto place = static_cast<std::size_t>(random.Range(0, static_cast<int>(text.size())));
        // The start of the line around place. A place on a newline gives the line after it, and on
        // the last newline there is nothing left to erase.
        const std::size_t line = text.rfind('\n', place) + 1;
        switch (i % 4) {
        case 0:
            damaged.resize(place);
            break;
        case 1:
            // No more than what is left is replaced, so at 100 bytes before the end these give way
            // to 4096 zeros and the file grows by 3996.
            damaged.replace(place, std::min<std::size_t>(4096, text.size() - place), 4096, '\0');
            break;
        case 2:
            // The shift comes before the ^, so one bit changes: '5' with bit 1 turned is '7'. This
            // may also make or destroy a newline.
            damaged[place] = static_cast<char>(damaged[place] ^ 1 << random.Range(0, 8));
            break;
        default:
            damaged.erase(line, text.find('\n', line) + 1 - line);
        }
        Engine::Storage::Write(file, damaged.data(), damaged.size());
        Engine::Storage::Write(olderFile, older.data(), older.size());
        AccountServer server;
        Ledger ledger(server);
        for (const std::string& id : ids) {
            const ServedPlayer* player = server.Find(id);
            ASSERT_TRUE(player);
            EXPECT_GE(player->account.softCurrency, 100);
            EXPECT_FALSE(player->inboxes.at(Meta::InboxType::Note).empty());
        }
        ASSERT_TRUE(server.Find(ids[0])->clan);
        EXPECT_EQ(server.Find(ids[0])->clan, server.Find(ids[1])->clan);
        EXPECT_EQ(server.Find(ids[0])->friends.size(), 2u);
        server.Advance(2);
        EXPECT_TRUE(ledger.Keep());
    }
    EXPECT_THAT(world.Errors(), testing::IsEmpty());
}

TEST(LedgerTest, WhoComesToAFullDiskIsToldOfIt) {
    TestWorld world;
    Engine::Storage::SetFolder("/dev/full"); // where nothing can be written
    AccountServer server;
    Ledger ledger(server);
    ServedPlayer& ilka = server.AddPlayer("Ilka");
    ilka.connection = 1;
    std::this_thread::sleep_for(std::chrono::milliseconds(1100)); // it doesn't try all the time
    EXPECT_FALSE(ledger.Keep());
    EXPECT_THAT(ilka.Inbox(Meta::InboxType::Note),
                testing::Contains(testing::Field(&Meta::InboxMessage::id, "full-disk")));
}

// An hour or a month ahead, put right, and behind.
TEST(LedgerTest, AWrongClockCostsNothing) {
    TestWorld world;
    const std::string folder = Engine::Storage::Folder();
    const double now = TestWorld::FirstMoment();
    std::string id;
    std::int64_t money = 100;
    for (const int hours : {0, 1, 0, -1, 0, 720, 0, -720, 0}) {
        SCOPED_TRACE(hours);
        // Each evening is a world with its own clock, but all share one folder. Its server
        // therefore reads what was written by a clock that may have been an hour or 30 days (720
        // hours) ahead of its own, or behind.
        Engine::World evening;
        const Engine::World::Scope scope(evening);
        Engine::Storage::SetFolder(folder);
        evening.clock.utcAtStart = now + 3600.0 * hours;
        AccountServer server;
        Ledger ledger(server);
        ServedPlayer& player = id.empty() ? server.AddPlayer("Ilka") : *server.Find(id);
        if (id.empty())
            player.account.softCurrency = money;
        id = player.account.playerId;
        EXPECT_EQ(player.account.softCurrency, money);
        server.openBattle = [](const Meta::MatchInfo&) {
            return Meta::MatchSession{.host = "nowhere"};
        };
        // connection and goneAt are not kept in the file, so each evening sets them before he
        // searches.
        player.connection = 1;
        player.goneAt = 0;
        Meta::StartMatchmakingRequest search;
        search.matchType = Meta::MatchType::Rating;
        Matchmaking::Search(player, search);
        server.Advance(5);
        EXPECT_TRUE(server.MatchOf(player));
        // Rises by one each evening, from 100 to 109 after nine, so the next one notices if it is
        // given any state but the last.
        player.account.softCurrency = ++money;
        EXPECT_TRUE(ledger.Keep());
    }
    EXPECT_THAT(world.Errors(), testing::IsEmpty());
}

// While they run, the clock turns out to be an hour ahead, as after a start without the network's time.
TEST(LocalServersTest, GoOnWhenTheClockIsSetBack) {
    const TestWorld world;
    WebSocketServer sockets;
    LocalServers servers(sockets, LocalServers::Accounts::Forgotten);
    Engine::World::Current().clock.utcAtStart += 3600;
    // Taken after the clock was changed, so the added hour can't count as progress. Four steps of
    // 0.1 s make about 0.4 s, and the 0.3 below leaves some room.
    const double before = servers.meta.Now();
    for (int i = 0; i < 4; ++i)
        servers.Step(); // each waits for 0.1 s, as nobody is there
    EXPECT_GT(servers.meta.Now(), before + 0.3);
}

TEST(LocalServersTest, AnswerAlsoWhenABattleCannotKeepUp) {
    const TestWorld world;
    WebSocketServer sockets;
    LocalServers servers(sockets, LocalServers::Accounts::Forgotten);
    const Game::LevelData& level = *Game::LevelIdExtensions::GetData(Data::LevelId(1));
    servers.meta.openBattle(Matches::Make(servers.meta, level, Meta::MatchType::Rating, "",
                                          {servers.meta.Find(servers.meta.Players().front().account.playerId)}));
    // Each step now takes at least 20 ms for 15 ms of battle, so the battle falls 5 ms further
    // behind every time and can't catch up. Step must return all the same, and hasRoom must then
    // say no.
    servers.battles.Newest().world.AddCall(Engine::Phase::Late, [] {
        std::this_thread::sleep_for(std::chrono::milliseconds(20)); // a step stands for 15
    });
    for (int turn = 0; turn < 5; ++turn)
        servers.Step();
    EXPECT_FALSE(servers.meta.hasRoom());
}

// Nothing goes on referring to somebody whom no file knows any more.
TEST(LedgerTest, NobodyMissesWhoIsGone) {
    TestWorld world;
    std::string ilkaId, barnId;
    {
        AccountServer server;
        ServedPlayer &ilka = server.AddPlayer("Ilka"), &barn = server.AddPlayer("Barn");
        ilkaId = ilka.account.playerId;
        barnId = barn.account.playerId;
        ilka.friends = {barnId};
        server.JoinClan(ilka, server.AddClan(barn, "Owls", "OWL"));
        // Nothing calls Keep here: making the ledger and letting it end is enough to have the
        // players written.
        const Ledger ledger(server);
    }
    std::string left = WithoutSums(Stored(file));
    for (const std::string& page : {std::string("pages"), barnId}) {
        // With brace and quotes only an object that begins with this key is found, not a line that
        // merely mentions Barn as a friend or member.
        const std::size_t line = left.find("{\"" + page + "\"");
        left.erase(line, left.find('\n', line) + 1 - line);
    }
    Engine::Storage::Write(file, left.data(), left.size());
    AccountServer server;
    const Ledger ledger(server);
    server.Advance(2);
    EXPECT_TRUE(server.Find(ilkaId)->friends.empty());
    EXPECT_EQ(server.Find(ilkaId)->clan->Member(ilkaId)->role, Meta::ClanMemberRole::Leader);
    EXPECT_THAT(world.Errors(), testing::IsEmpty());
}

TEST(LedgerTest, KeepsNothingOfWhomTheServerHasDeleted) {
    TestWorld world;
    AccountServer server;
    Ledger ledger(server);
    server.AddPlayer("Barn");
    server.AddPlayer("Ilka").deletesAt = server.Now() + 60;
    // Searches the whole file, so lines written before her deletion count too, until the file has
    // been replaced.
    const auto isIn = [&](std::string_view name) {
        EXPECT_TRUE(ledger.Keep() && ledger.Keep());
        std::vector<std::uint8_t> bytes;
        EXPECT_TRUE(Engine::Storage::Read(file, bytes));
        return std::string(bytes.begin(), bytes.end()).find(name) != std::string::npos;
    };
    EXPECT_TRUE(isIn("Ilka"));
    server.Advance(120);
    std::int64_t money = 0;
    for (int i = 0; i < 1'000 && isIn("Ilka"); ++i) { // a thread writes the file without her
        // Barn changes in every turn, so his last amount must be found even if he was changed
        // while the thread wrote.
        server.Player("Barn").account.softCurrency = money = 5'000 + i;
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
    EXPECT_FALSE(isIn("Ilka"));
    AccountServer next;
    const Ledger read(next);
    EXPECT_EQ(next.Player("Barn").account.softCurrency, money);
}

// What a match changes before all others are kept follows with the next time.
TEST(LedgerTest, KeepsManyInParts) {
    TestWorld world;
    AccountServer server;
    std::vector<std::string> ids;
    for (int i = 0; i < 20; ++i)
        ids.push_back(server.AddPlayer("Ilka").account.playerId);
    Ledger ledger(server);
    for (ServedPlayer& player : server.Players())
        player.account.softCurrency = 5;
    // Starts at 1 for the call that returns true and ends the loop. With no time given, a call
    // does only a little, so 20 players take more than 20 calls.
    int parts = 1;
    // She changes again after each part; if that began the round anew, the loop would never end.
    // Her 6 may be left over for the Keep below.
    for (; !ledger.KeepPart(std::chrono::milliseconds(0)); ++parts)
        server.Find(ids[0])->account.softCurrency = 6;
    EXPECT_GT(parts, 20);
    EXPECT_TRUE(ledger.Keep());
    AccountServer next;
    const Ledger read(next);
    for (const std::string& id : ids)
        EXPECT_EQ(next.Find(id)->account.softCurrency, id == ids[0] ? 6 : 5);
}

// A server that is killed between two pieces of a long line has lost all of it, and nothing of what was there before.
TEST(LedgerTest, HalfOfALineCountsForNothing) {
    TestWorld world;
    AccountServer server;
    std::vector<std::string> ids;
    for (int i = 0; i < 40; ++i)
        ids.push_back(server.AddPlayer("Ilka").account.playerId);
    for (ServedPlayer& player : server.Players()) {
        player.account.softCurrency = 4;
        // With 20'000 letters for each of 40 players there are at least 800'000 bytes to write,
        // enough for several pieces.
        player.email.assign(20'000, 'i');
    }
    Ledger ledger(server);
    for (ServedPlayer& player : server.Players())
        player.account.softCurrency = 5;
    int pieces = 0;
    for (std::string before = Stored(file); !ledger.KeepPart(std::chrono::milliseconds(0));) {
        const std::string now = Stored(file);
        // exchange remembers the new content and gives back the old; if they are equal, this part
        // wrote nothing and there is no new state to try.
        if (std::exchange(before, now) == now)
            continue;
        ++pieces;
        // Its own folder takes the copy, so the server that reads it doesn't touch the file which
        // ledger is still writing.
        const TestWorld afterwards;
        Engine::Storage::Write(file, now.data(), now.size());
        AccountServer next;
        const Ledger read(next);
        for (const std::string& id : ids)
            ASSERT_EQ(next.Find(id)->account.softCurrency, 4);
        EXPECT_THAT(afterwards.Warnings(), testing::IsEmpty());
    }
    // Makes sure that unfinished files have been tried at all; a line written in one go would pass
    // the loop unseen.
    EXPECT_GT(pieces, 1);
}

TEST(LedgerTest, KeepsNothingOverAFileThatItCannotRead) {
    TestWorld world;
    std::filesystem::create_directories(Engine::Storage::Folder() + "/accounts.jsonl.new"); // so nothing can be written
    AccountServer server;
    Ledger ledger(server);
    // The failure has to show twice: Keep returns false, and an error is logged.
    EXPECT_FALSE(ledger.Keep());
    EXPECT_FALSE(world.Errors().empty()) << "the player is told";
}
