/*
 * Drives the developer cheats three ways: through the panel of a client with a test server behind
 * it, through BattleCheat commands sent straight into a battle, and through the date parser alone.
 * The fixture opens the panel as a user would and types into it; the tests then read the panel's
 * texts, the client's singletons or the account on the server. The steps of the long panel test
 * build on each other, because an entry goes to the category clicked last. The battle tests send a
 * command, let the match run on for a moment and then look at its state.
 */
#include "account/Account.h"
#include "battle/StillMatch.h"
#include "battle/loot/LootHelper.h"
#include "battle/loot/PlayerDropStorage.h"
#include "battle/zombies/ZombieModeGameLogic.h"
#include "characters/Character.h"
#include "characters/weapon/WeaponLogic.h"
#include "content/battle/LevelData.h"
#include "content/loot/LootData.h"
#include "core/settings/LocalSettings.h"
#include "devtools/cheats/BattleCheat.h"
#include "devtools/cheats/MetaCheat.h"
#include "engine/world/Time.h"
#include "meta/ServerConnection.h"
#include "meta/ServerTime.h"
#include "meta/messages/AccountSnapshot.h"
#include "progression/competitions/Competitions.h"
#include "session/OnlineMatch.h"
#include "social/clan/Clan.h"
#include "ui/ServedMenus.h"
#include "ui/battle/StandaloneInputManager.h"
#include "ui/options/OptionsScreen.h"
#include "weapons/AbstractWeapon.h"

using namespace Game;
using testing::Contains;
using testing::HasSubstr;
using testing::Not;

namespace {

struct CheatsTest : ServedMenus {
    // As a developer finds them: the settings, then the button of the overlay.
    void OpenPanel() {
        Open<UI::OptionsScreen>();
        // The pointer is put in place before the wheel turns, and Settle lets both take effect
        // before the first click looks for its button.
        Engine::Input::TellMouse({270, 300});
        Engine::Input::TellScroll({0, -10});
        Settle();
        Click("ABOUT THE GAME");
        Click("FRAME RATE AND CONNECTION");
        Click("Cheats/Open");
    }
    void Enter(std::string_view text) {
        Click("Entry");
        Engine::Input::TellText(text);
        // The field gets one step to take in the text before Send uses it.
        world.Step();
        Click("Send");
    }
};

} // namespace

TEST_F(CheatsTest, ThePanelChangesAccountClanAndClient) {
    server.AddClan(*player, "Divers", "DIV");
    Tell();
    OpenPanel();
    EXPECT_THAT(Texts("DebugInfo"), Contains(testing::AllOf(HasSubstr("FPS "), HasSubstr("META AUTHED"))));
    EXPECT_THAT(Texts("DebugInfo"), Not(Contains("Win"))) << "there is no battle";

    Click("Give money");
    EXPECT_THAT(Texts("Values"), Contains("10,000"));
    // The number lies above 9223372036854775807, the largest that fits into 64 bits with a sign.
    // Sending it three times also tests a balance that is already high: it must stay positive and
    // not wrap round.
    for (int i = 0; i < 3; ++i)
        Enter("9999999999999999999");
    EXPECT_GT(Served().softCurrency, 0) << "there is no more than so much";
    Click("Rating");
    EXPECT_THAT(Texts("Values"), Not(Contains("10,000"))) << "one category is open at a time";
    Click("9,999");
    EXPECT_EQ(Account::Instance().Rating(), 9999);
    // An entry replaces the rating and is not added to it: 9999 becomes 321, and -5 ends at 0.
    Enter("321");
    EXPECT_EQ(Account::Instance().Rating(), 321);
    Enter("-5");
    EXPECT_EQ(Account::Instance().Rating(), 0);

    Click("Place in competition");
    Click("Regatta, 1st");
    // The reference is taken once and read again after the reset, so the entry must stay where it
    // is while its position goes from 1 to 0.
    const auto& regatta =
        *Competition::CompetitionsHelper::Instance().GetCompetitionInfo(Data::CompetitionDataId(1), true);
    EXPECT_EQ(regatta.positionInfo.position, 1);
    Click("Reset competitions");
    EXPECT_EQ(regatta.positionInfo.position, 0);

    Click("Clan: members");
    Click("5");
    // The player and the five new ones make six.
    EXPECT_EQ(Clan::Instance().ClanInfo().members.size(), 6u);
    Click("Clan: currency");
    Enter("500");
    EXPECT_EQ(Clan::Instance().ClanCurrency(), 500);
    Enter("-900");
    EXPECT_EQ(Clan::Instance().ClanCurrency(), 0) << "there is no debt";
    Click("Reward pass: points");
    Enter("-5");
    // Calling front() needs at least one pass, so the test stops here if there is none.
    ASSERT_FALSE(Served().rewardPasses.empty());
    EXPECT_EQ(Served().rewardPasses.front().progress, 0u);

    // Taken before the clock is moved. An hour forward must show as more than 3500 seconds, which
    // leaves 100 for slack.
    const auto before = Meta::ServerTime::UtcNowTimestamp();
    Click("Server time");
    Enter("tomorrow");
    EXPECT_THAT(world.Errors(), testing::SizeIs(1)) << "that is no date";
    Enter("3600");
    EXPECT_TRUE(RunUntil([&] { return Meta::ServerTime::UtcNowTimestamp() > before + 3500; }, 20));
    for (int press = 0; press < 2; ++press) { // the second time the server is there already
        Enter("15.03.2031");
        Settle();
        ASSERT_TRUE(RunUntil([] { return Meta::ServerConnection::Instance()->IsAuthed(); }, 20));
        // The parser gives the seconds from now to the date, so a result near 0 means that the
        // clock now stands at that date. The 30 seconds allow for the time spent on waiting.
        EXPECT_NEAR(MetaCheat::TryParseCheatDate("15.03.2031").value_or(-1), 0, 30);
    }
    Click("Competition began");
    Enter(""); // there is none without a number
    EXPECT_TRUE(Meta::ServerConnection::Instance()->IsAuthed());
    // Set by hand to follow the numbers: going back an hour must not make the wait longer, and the
    // 60 seconds after it must count, so at most 100 - 60 = 40 are left.
    Served().secondsUntilDailyReward = 100;
    server.Advance(-3600);
    server.Advance(60);
    EXPECT_LE(Served().secondsUntilDailyReward, 40u) << "time goes on from where it was put back to";

    Click("New account");
    EXPECT_EQ(Account::Instance().Rating(), 0);
    EXPECT_GT(Account::Instance().Quests().Size(), 0u);

    Click("Next language");
    EXPECT_EQ(LocalSettings::Instance().Language(), Meta::Language::Russian);
    // The same button opens and closes the panel. This press closes it, and its texts must go with
    // it.
    Click("Cheats/Open");
    EXPECT_THAT(Texts("DebugInfo"), Not(Contains("Rating")));
}

// The mouse turns the player there, until a key lets go of it.
TEST_F(CheatsTest, ThePanelCanBeUsedInAFight) {
    // The way through the settings brings up the overlay, whose button is then still there in the
    // match.
    OpenPanel();
    Click("Cheats/Open"); // closes it
    ClientManager::Instance()->SetInputHandler(StandaloneInputManager::Instance());
    UIManager::Instance()->EnterOfflineMatch(Data::LevelId(1), TeamId::GANG);
    ASSERT_TRUE(RunUntil([] { return Screen() == "GameScreen" && BattleManager::Instance()->IsGameStarted; }, 20));
    Engine::Input::TellKey(Engine::Key::RightBracket, true);
    // The key must have been handled before the click, or the mouse would still be turning the
    // player.
    Settle();
    Click("Cheats/Open");
    Click("Die");
    EXPECT_FALSE(BattleManager::Instance()->IsLocalPlayerAlive());
}

TEST(MetaCheatTest, DatesAreSecondsFromNow) {
    TestWorld world;
    const auto now = static_cast<std::time_t>(Engine::Time::UtcNow());
    // Copied, because localtime returns a buffer that later calls may overwrite.
    std::tm today = *std::localtime(&now);
    // Seconds from now to a local date. The month counts from 0 and the year from 1900, so March
    // 2031 is 2 and 131. With tm_isdst at -1, mktime finds out by itself whether summer time holds
    // on that day.
    const auto at = [&](int year, int month, int day, int hour, int minute) {
        std::tm date{.tm_min = minute,
                     .tm_hour = hour,
                     .tm_mday = day,
                     .tm_mon = month - 1,
                     .tm_year = year - 1900,
                     .tm_isdst = -1};
        return static_cast<std::int64_t>(std::mktime(&date) - now);
    };
    const int year = today.tm_year + 1900;
    // What a text leaves out is filled in: a date with a year but no time means midnight, a
    // missing year means this one, and with both missing the present hour and minute are kept. A
    // bare number is seconds already. The 31st of February and the hour 24 must be refused,
    // although mktime alone would roll them over, the first to the 3rd of March.
    const std::pair<const char*, std::optional<std::int64_t>> cases[] = {
        {"15.03.2031 10:30", at(2031, 3, 15, 10, 30)},
        {"15.03.2031", at(2031, 3, 15, 0, 0)},
        {"15.03 10:30", at(year, 3, 15, 10, 30)},
        {"15.03", at(year, 3, 15, today.tm_hour, today.tm_min)},
        {"3600", 3600},
        {"-60", -60},
        {"31.02.2031", {}},
        {"15.03.2031 24:30", {}},
        {"abc", {}}};
    for (const auto& [text, seconds] : cases) {
        // The parser reads the clock itself, a little later than this test did, hence the
        // tolerance of one second below.
        const auto found = MetaCheat::TryParseCheatDate(text);
        ASSERT_EQ(found.has_value(), seconds.has_value()) << text;
        if (found)
            EXPECT_NEAR(static_cast<double>(*found), static_cast<double>(*seconds), 1) << text;
    }
}

struct BattleCheatTest : StillMatch {
    BattleCheatTest() : StillMatch("HarborControl") {}
};

TEST_F(BattleCheatTest, IsOfferedWhereItFitsAndEndsTheMatch) {
    const struct {
        MissionType mission;
        bool normal, zombie, any;
    } cases[] = {{MissionType::TeamDeathmatch, false, false, true},
                 {MissionType::ZombieMode, false, true, true},
                 {MissionType::Tutorial, false, false, false},
                 {MissionType::Control, true, false, true}};
    using enum BattleCheat::BattleType;
    const auto isOffered = [](BattleCheat::BattleType type) {
        return BattleCheat(type, CheatCommand::Win).IsAvailable();
    };
    for (const auto& [mission, normal, zombie, any] : cases) {
        match.Battle().Level()->missionType = mission;
        // Setting the same id once more makes the battle take up the mission type that was just
        // changed in the level's data.
        match.Battle().SetLevelId(match.Battle().LevelId());
        EXPECT_EQ(isOffered(Normal), normal) << static_cast<int>(mission);
        EXPECT_EQ(isOffered(Zombie), zombie) << static_cast<int>(mission);
        EXPECT_EQ(isOffered(Any), any) << static_cast<int>(mission);
    }
    // The last case left the mission at Control, the one in the table where Normal is offered, so
    // the order of the cases matters here.
    BattleCheat(Normal, CheatCommand::Win).Send();
    Run(1);
    EXPECT_TRUE(match.Battle().IsGameFinished);
    EXPECT_FALSE(isOffered(Any));
}

TEST(BattleCheatInEachMode, EndsTheMatchAsItSays) {
    for (const char* level : {"Yard", "HarborPoint", "HarborCase", "IslandFreeForAll", "IslandRoyale", "Lighthouse"})
        for (const CheatCommand command : {CheatCommand::Win, CheatCommand::Loose}) {
            // A new match for each command, as the one before has been ended: six levels with two
            // commands make twelve.
            TestMatch match(5, false, level);
            match.Start();
            const TeamId own = match.Battle().LocalCharacter()->Team();
            BattleCheat(BattleCheat::BattleType::Any, command).Send();
            ASSERT_TRUE(match.RunUntil([&] { return match.Battle().IsGameFinished; }, 2)) << level;
            // After Loose it is enough that the winner is not his own team, which holds for two
            // sides as well as for many.
            EXPECT_EQ(match.Battle().WinnerTeam == own, command == CheatCommand::Win) << level;
        }
}

// Also when he takes an ability in between. The boxes don't offer him what he has.
TEST(ZombieCheat, GivesOneWeaponAfterTheOther) {
    TestMatch match(5, false, "Lighthouse");
    match.Start();
    const auto take = [&](CheatCommand command) {
        BattleCheat(BattleCheat::BattleType::Zombie, command).Send();
        // The condition is never true, so this runs for the whole second and the command has taken
        // effect before the weapon is read.
        match.RunUntil([] { return false; }, 1);
        return match.Battle().LocalCharacter()->weapon->ActiveWeapon();
    };
    const auto* first = take(CheatCommand::RandomWeapon);
    take(CheatCommand::RandomAbility);
    EXPECT_NE(take(CheatCommand::RandomWeapon), first);
    // The cast to a reference throws if the level does not run the zombie mode, so the test cannot
    // go on with the wrong logic.
    const LootHelperBase* loot = dynamic_cast<ZombieModeGameLogic&>(*match.Battle().GameLogic()).LootManager();
    // A long list is asked for, so that the absence of the first weapon does not rest on a lucky
    // draw.
    constexpr int all = 20;
    for (const UniversalLootId& id :
         loot->GetPlayerDropStorage(match.Battle().LocalCharacter()->PlayerId())->GetPossibleLoot(all, 0))
        EXPECT_NE(id.GetData()->Weapon().id, first->Id);
}

TEST(OnlineBattleCheat, IsObeyedByServersForTests) {
    OnlineMatch match(Data::LevelId(1));
    OnlineMatch::Client& client = match.Join("Kim");
    ASSERT_TRUE(match.Start());
    // The command is sent in the client, but the answer is read from the server's battle, since
    // the server decides whether it obeys.
    const auto win = [&] {
        client.On([](auto&) { BattleCheat(BattleCheat::BattleType::Any, CheatCommand::Win).Send(); });
        match.Run(1);
        return match.server->On([](const BattleManager* battle) { return battle->IsGameFinished; });
    };
    // The same command is sent twice: it has no effect until obeysCheats is set, and being ignored
    // must not lead to a complaint either.
    EXPECT_FALSE(win());
    match.server->obeysCheats = true;
    EXPECT_TRUE(win());
    EXPECT_THAT(match.complaints, testing::IsEmpty());
}
