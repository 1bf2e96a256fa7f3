/*
 * Follows a configuration and texts from the server to the client, where they are applied, stored
 * and named again at the next login. The grade of the first weapon serves as the probe: the served
 * patch says 9, and a test sets 1 to see whether something applies a patch again. Server and
 * client share one process and its records, so a changed value is put back once a patch has been
 * made of it. Tests that need a new login disconnect the player and wait until the count of login
 * requests has grown.
 */
#include "ui/ServedMenus.h"

#include "account/Account.h"
#include "account/Passes.h"
#include "battle_net/MemoryNetwork.h"
#include "config/ids/IdExtensions.h"
#include "config/patch/DataUpdateManager.h"
#include "content/TextPatch.h"
#include "content/battle/LevelData.h"
#include "content/weapons/WeaponData.h"
#include "core/settings/LocalSettings.h"
#include "core/text/TextsManager.h"
#include "engine/base/Bytes.h"
#include "engine/base/Gzip.h"
#include "engine/device/Storage.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/SessionMessages.h"
#include "progression/PlayerProgressionConfig.h"
#include "servers/battle/Battles.h"
#include "servers/meta/operations/Goods.h"
#include "servers/meta/operations/Matches.h"

using Game::DataUpdateManager;
using testing::Contains, testing::Not;

namespace {

// Looks the record up on each call, so it gives the one of the world that is current then. A
// reference kept while a patch is applied might point to where the record lay before.
int& Grade() {
    return Game::WeaponIdExtensions::GetData(Data::WeaponId(1))->grade;
}

// A server whose configuration has another grade for the first weapon.
struct ServedPatchTest : ServedMenus {
    ServedPatchTest()
        : ServedMenus([](AccountServer& server) {
              // The 9 stands in the records only while the patch is made. Afterwards the old grade
              // is back, so the client can get 9 from the patch alone.
              const int grade = std::exchange(Grade(), 9);
              server.configuration = {.sha1 = "newest", .data = DataUpdateManager::dataPatch().Create()};
              Grade() = grade;
          }) {}
};

TEST_F(ServedPatchTest, TheServersWholeConfigurationComesOnce) {
    EXPECT_EQ(Grade(), 9);
    EXPECT_EQ(DataUpdateManager::dataPatch().SavedSha1(), "newest");

    // The next login tells the server that it is there.
    Grade() = 1;
    // Counted before the disconnection, so that the wait below can't be satisfied by an earlier
    // login.
    const int logins = server.Count<Meta::AuthRequest>();
    server.Disconnect(server.Player());
    ASSERT_TRUE(RunUntil([&] { return server.Count<Meta::AuthRequest>() > logins; }, 30));
    Settle();
    // A second application would have made it 9 again.
    EXPECT_EQ(Grade(), 1);
}

TEST_F(ServedPatchTest, ItRulesTheBattlesToo) {
    MemoryNetwork network(7);
    Battles battles(server, network.Choice());
    Grade() = 1; // what the battle's own world begins with
    server.openBattle(Matches::Make(server, *Game::LevelIdExtensions::GetData(Data::LevelId(1)),
                                    Meta::MatchType::Rating, {}, {player}));
    // The function runs in the battle's own world, so Grade finds that world's record and not the
    // test's.
    EXPECT_EQ(battles.Newest().On([](const auto*) { return Grade(); }), 9);
}

TEST_F(ServedPatchTest, HigherGoalsTakeNoLevelBack) {
    auto& pass = Served().battlePass;
    const auto points = [&] {
        const auto& levels = Game::BattlePassIdExtensions::GetData(pass.id)->levels;
        return levels.at(0).requiredProgressDelta + levels.at(1).requiredProgressDelta;
    };
    const int before = points();
    // The progress lies exactly at the end of the second level. Were the goals raised alone, that
    // level would be lost again, so the progress has to grow by the same 100.
    pass.progress = static_cast<std::uint16_t>(before);
    int& goal = Game::BattlePassIdExtensions::GetData(pass.id)->levels.at(1).requiredProgressDelta;
    goal += 100;
    const auto higher = DataUpdateManager::dataPatch().Create();
    goal -= 100;
    ASSERT_TRUE(server.Configure({.sha1 = "higher", .data = higher}));
    // Asks for the records anew, because the reference taken before may not outlive the patch.
    EXPECT_EQ(points(), before + 100);
    EXPECT_EQ(pass.progress, points());

    Served().experience = 100'000;
    const int level = Goods::LevelOf(Served());
    ASSERT_GT(level, 2);
    float& experience = Game::PlayerProgressionConfig::Instance().experienceX;
    // Doubling and halving a float loses nothing, so the shipped value is back exactly before the
    // server gets the patch.
    experience *= 2;
    const auto steeper = DataUpdateManager::dataPatch().Create();
    experience /= 2;
    ASSERT_TRUE(server.Configure({.sha1 = "steeper", .data = steeper}));
    EXPECT_EQ(Goods::LevelOf(Served()), level) << "his own";
}

TEST_F(ServedPatchTest, AServerWithoutAConfigurationEndsTheStoredOne) {
    Grade() = 1;
    server.configuration = {};
    const int logins = server.Count<Meta::AuthRequest>();
    // Shows that a stored patch is there: it turns the 1 into 9 without any login. Only then does
    // its removal below mean something.
    DataUpdateManager::dataPatch().TryApplySave();
    EXPECT_EQ(Grade(), 9);
    Grade() = 1; // the server's own, which is the same object here
    server.Disconnect(server.Player());
    ASSERT_TRUE(RunUntil([&] { return server.Count<Meta::AuthRequest>() > logins; }, 30));
    Settle();
    // With nothing to offer, the server brings the client back to what ships: the saved hash is
    // the shipped one, and the file is gone.
    EXPECT_EQ(DataUpdateManager::dataPatch().SavedSha1(), DataUpdateManager::dataPatch().ShippedSha1());
    EXPECT_FALSE(Engine::Storage::Exists("patch.bin"));
}

// A server's patch that calls the training so.
Meta::DataPatch TrainingCalled(std::string_view text) {
    return TextPatch({{"startscreen_tutorial", text}});
}

TEST_F(ServedPatchTest, TheServersTextsAreReadAtOnce) {
    server.texts[Meta::Language::English] = TrainingCalled("Learn the ropes");
    EXPECT_THAT(Texts(), Not(Contains("Learn the ropes")));
    Served().softCurrency = 123;
    std::vector<int> money; // as whoever follows the texts sees it
    Game::TextsManager::onLanguageUpdate().Add([&] { money.push_back(Game::Account::Instance().SoftCurrency()); });
    server.Disconnect(server.Player());
    EXPECT_TRUE(RunUntil([&] { return testing::Value(Texts(), Contains("Learn the ropes")); }, 30));
    // One update, and the account already has its 123 by then. Texts may show live values of the
    // account, so it must be filled before they are announced.
    EXPECT_THAT(money, testing::ElementsAre(123));
}

TEST_F(ServedPatchTest, TheServersTextsFollowThePlayersLanguage) {
    ASSERT_TRUE(server.Configure({}, {{Meta::Language::English, TrainingCalled("Learn the ropes")},
                                      {Meta::Language::German, TrainingCalled("Erste Schritte")}}));
    // The English texts must have arrived first, or their login could be counted as the one that
    // the change of language causes.
    ASSERT_TRUE(RunUntil(
        [&] { return DataUpdateManager::localizationPatches(Meta::Language::English).SavedSha1() == "newest"; }, 30));
    const int logins = server.Count<Meta::AuthRequest>();
    Game::LocalSettings::Instance().SetLanguage(Meta::Language::German);
    EXPECT_TRUE(RunUntil([&] { return testing::Value(Texts(), Contains("Erste Schritte")); }, 30));
    Settle();
    // One new login is enough to fetch the other language.
    EXPECT_EQ(server.Count<Meta::AuthRequest>(), logins + 1);
    EXPECT_EQ(Grade(), 9) << "what isn't offered anew stays";
}

} // namespace
