/*
 * Runs the automated match tests of the game inside its menus, offline and against a test server.
 * A test builds a collection from JSON, hands it to the launcher and then moves the world on until
 * a result, an error or a dialog shows how it went. The launcher plays the matches in turn and
 * shows the figures at the end. Several tests interrupt this by leaving the match, pressing twice
 * or starting a matchmaking.
 */
#include "battle/BattleManager.h"
#include "core/frame/FramerateCounter.h"
#include "devtools/Written.h"
#include "devtools/testing/TestsLauncher.h"
#include "engine/device/Storage.h"
#include "engine/graphics/SceneView.h"
#include "meta/messages/MatchMessages.h"
#include "session/ClientManager.h"
#include "ui/ServedMenus.h"

#include <gmock/gmock.h>

using namespace Game::Testing;

namespace {

struct AutomatedTests : OfflineMenus {
    // Takes one or more JSON objects separated by commas, without brackets, and puts them into the
    // list of a new collection.
    void Launch(std::string_view tests) {
        Utils::FramerateCounter::Instance(); // as the start of the game does
        collection = &Written<MatchTestsCollection>(
            R"({ "class": "Game::Testing::MatchTestsCollection", "_matchTests": [)" + std::string(tests) + "] }");
        TestsLauncher::Instance()->LaunchMultipleTests(*collection);
    }
    // Needs a Launch before it, as the collection is null until then. The index follows the order
    // in the JSON.
    const MatchTest& Test(std::size_t index) const { return *collection->MatchTests()[index]; }
    // Those of the build server.
    std::vector<std::string> Figures() const {
        std::vector<std::string> lines = world.Logged(Engine::LogLevel::Info);
        std::erase_if(lines, [](const std::string& line) { return !line.starts_with("##"); });
        return lines;
    }

    const MatchTestsCollection* collection = nullptr;
};

// Measures for two seconds with a snapshot every half second, and writes its result both to a file
// and to the log.
constexpr const char* yard = R"({
    "class": "Game::Testing::FPSTest", "name": "Yard", "_levelId": 1, "_amountTime": 2, "_createCaptureTime": 0.5,
    "_saveResultAsJsonFile": true, "_logSnapshotInTeamcity": true
})";
// Its two spots lie 40 apart along x, so the camera's progress shows in that coordinate.
constexpr const char* flight = R"({
    "class": "Game::Testing::FlyingCameraTest", "name": "Flight", "_levelId": 1, "_amountTime": 1,
    "_flyingCameraTemplate": "devtools/tests/FlyingCamera", "_spotsToCheck": [[0, 9, 0], [40, 9, 0]]
})";

} // namespace

TEST_F(AutomatedTests, OneMatchAfterTheOtherAndTheirFigures) {
    Launch(std::string(yard) + "," + flight);
    // The last argument limits the wait, so a match that hangs fails the test instead of blocking
    // it.
    ASSERT_TRUE(RunUntil([&] { return Test(0).Result() != nullptr; }, 30));
    ASSERT_TRUE(RunUntil([&] { return Test(1).Result() != nullptr; }, 60)) << "the second one follows by itself";
    EXPECT_GE(Test(0).TestTimer(), 2);
    EXPECT_THAT(Figures(), testing::Contains("##teamcity[buildStatisticValue key='Yard_targetFpsReached' value='1']"));
    std::vector<std::uint8_t> file;
    ASSERT_TRUE(Engine::Storage::Read(Test(0).Result()->SaveLogsFilePath() + ".json", file));
    const Engine::Json result = Engine::Json::Parse({reinterpret_cast<const char*>(file.data()), file.size()});
    EXPECT_GE(result.Size(), 4u); // the average and three or four snapshots
    // The average is stored as JSON text inside a JSON string, so it has to be parsed a second
    // time.
    EXPECT_EQ(Engine::Json::Parse(result["average"].AsString())["framerate"].AsInt(), 66);

    const FlyingCamera* camera = Engine::Scenes::FindObject<FlyingCamera>();
    ASSERT_TRUE(camera);
    world.Run(0.5);
    // The flight starts at x = 0, so a larger x means that the camera has left its first spot.
    EXPECT_GT(camera->WorldPosition().x, 1);
    EXPECT_EQ(Engine::Camera::FindEnabled(), camera->GetComponent<Engine::Camera>()) << "its pictures are measured";
    EXPECT_TRUE(
        RunUntil([] { return Game::ClientManager::Instance()->State() == Game::ClientManager::ClientState::Idle; }));
    Settle();
    // Looks the camera up again, because the pointer from above may not be used once the match is
    // gone.
    EXPECT_FALSE(Engine::Scenes::FindObject<FlyingCamera>());
    EXPECT_EQ(Screen(), "StartScreen");
    EXPECT_THAT(Dialog(), testing::HasSubstr(": 66 FPS\n"));
}

TEST_F(AutomatedTests, AlsoWhereEverybodyFightsForHimself) {
    Launch(R"({ "class": "Game::Testing::FPSTest", "name": "Island", "_levelId": 4, "_amountTime": 2 })");
    // Level 4 counts as working when the local player is alive in a battle. The manager is tested
    // for null first, since the wait can begin before there is one.
    EXPECT_TRUE(RunUntil(
        [] { return Game::BattleManager::Instance() && Game::BattleManager::Instance()->IsLocalPlayerAlive(); }, 10));
}

TEST_F(AutomatedTests, AMatchThatNeverBeginsHoldsNothingUp) {
    Launch(yard);
    world.Step();
    // One step after the launch, before the match has begun. The run has to give up with a single
    // error that names the test, and leave no tester object behind.
    Game::ClientManager::Instance()->LeaveMatch();
    world.Run(1);
    EXPECT_THAT(world.Errors(), testing::ElementsAre(testing::HasSubstr("Yard")));
    EXPECT_FALSE(Engine::Scenes::FindObject<Utils::Test::AutoTester>());
}

TEST_F(AutomatedTests, OneThatNothingCanDriveEndsThemAll) {
    // The first test asks for an update type that the run can't use. The second one is valid, so
    // its missing result shows that the error ended the whole run.
    Launch(R"({ "class": "Game::Testing::FPSTest", "name": "Fall", "_levelId": 1, "_updateType": "OnTriggerExit" },)" +
           std::string(yard));
    world.Run(1);
    EXPECT_THAT(world.Errors(), testing::ElementsAre(testing::HasSubstr("event type")));
    EXPECT_EQ(Test(1).Result(), nullptr);
    EXPECT_EQ(Dialog(), "") << "there are no figures";
}

TEST_F(AutomatedTests, ASecondPressStartsNoOthers) {
    Launch(yard);
    // Comes while the first run is still going and must be ignored.
    TestsLauncher::Instance()->LaunchMultipleTests(*collection);
    ASSERT_TRUE(RunUntil([] { return !Dialog().empty(); }, 30));
    // Time in which a second run, had one been queued, would have left the idle state.
    world.Run(2);
    EXPECT_EQ(Game::ClientManager::Instance()->State(), Game::ClientManager::ClientState::Idle);
    EXPECT_THAT(Dialog(), testing::HasSubstr("66 FPS"));
}

TEST_F(AutomatedTests, WhoLeavesTheMatchEndsThemAll) {
    Launch(std::string(yard) + "," + flight);
    ASSERT_TRUE(RunUntil([&] { return Test(0).Result() != nullptr; }, 30));
    // The first test already has its result, but its match is still open. Leaving now marks that
    // test as ended by force and keeps the second from starting, even after ten more seconds.
    Game::ClientManager::Instance()->LeaveMatch();
    world.Run(10);
    EXPECT_TRUE(Test(0).IsTestCompletedByForce());
    EXPECT_EQ(Test(1).Result(), nullptr);
}

struct AutomatedTestsOnline : ServedMenus {
    // Launches the yard test alone and returns it, so that the caller can watch for its result.
    const MatchTest& Launch() {
        const auto& tests = Written<MatchTestsCollection>(
            R"({ "class": "Game::Testing::MatchTestsCollection", "_matchTests": [)" + std::string(yard) + "] }");
        TestsLauncher::Instance()->LaunchMultipleTests(tests);
        return *tests.MatchTests().front();
    }
};

TEST_F(AutomatedTestsOnline, DontWaitForAMatchThatThePlayerHasLeft) {
    Meta::MatchReadyEvent match;
    match.matchInfo.levelId = 1;
    // The server announces a match that the player doesn't enter. It stays waiting, and the
    // launched test must still run to its figures.
    server.Push(*player, match);
    Settle();
    ASSERT_TRUE(Game::ClientManager::Instance()->IsMatchWaiting());
    Launch();
    ASSERT_TRUE(RunUntil([] { return !Dialog().empty(); }, 30));
    EXPECT_THAT(Dialog(), testing::HasSubstr("66 FPS"));
}

TEST_F(AutomatedTestsOnline, GiveWayToTheSquadsMatch) {
    const MatchTest& test = Launch();
    ASSERT_TRUE(RunUntil([&] { return test.Result() != nullptr; }, 30));
    // Arrives after the result. Three seconds later the client must be searching for the squad's
    // match, not back in the idle state where a run normally ends.
    server.Push(*player, Meta::MatchmakingStartedEvent());
    world.Run(3);
    EXPECT_EQ(Game::ClientManager::Instance()->State(), Game::ClientManager::ClientState::SearchingMatch);
}
