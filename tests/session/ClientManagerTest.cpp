#include "battle/TestMatch.h"
#include "battle_net/NetworkEnviroment.h"
#include "config/ids/IdExtensions.h"
#include "content/battle/BattleRoyaleData.h"
#include "content/battle/LevelData.h"
#include "content/battle/ZombieModeData.h"
#include "core/settings/LocalSettings.h"
#include "engine/world/Application.h"

#include <gmock/gmock.h>

using namespace Game;
using State = ClientManager::ClientState;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

struct ClientManagerTest : testing::Test {
    ClientManagerTest() {
        match.Start();
        client.OnStateChanged.Add([this] { states.push_back(client.State()); });
    }

    TestMatch match{3};
    ClientManager& client = *ClientManager::Instance();
    std::vector<State> states;
};

} // namespace

TEST_F(ClientManagerTest, AMatchIsLeftAndAnotherEntered) {
    client.LeaveMatch();
    EXPECT_FALSE(Vexnet::NetworkEnviroment::IsActive());
    match.RunUntil([] { return !BattleManager::Instance(); }, 1);
    EXPECT_EQ(BattleManager::Instance(), nullptr);

    client.EnterOfflineMatch(Data::LevelId(2), TeamId::SWAT, false);
    EXPECT_TRUE(match.Start());
    EXPECT_THAT(states, ElementsAre(State::Idle, State::EnteringOfflineMatch, State::Playing));
    EXPECT_EQ(match.Battle().LevelId(), Data::LevelId(2));
    EXPECT_EQ(match.Battle().LocalCharacter()->Player->teamId, TeamId::SWAT);
    EXPECT_EQ(client.CurrentMatchInfo(), nullptr);
    EXPECT_THAT(match.complaints, IsEmpty());
    client.EnterOfflineMatch(Data::LevelId(1), TeamId::SWAT, false);
    EXPECT_THAT(match.complaints, ElementsAre("Received EnterOfflineMatch event in wrong state = Playing"));
}

TEST_F(ClientManagerTest, ALevelThatTakesTheOldOnesPlaceStartsItsOwnMatch) {
    const Engine::Ref<BattleManager> old = &match.Battle();
    Engine::Scenes::Load("Depot");
    EXPECT_TRUE(match.RunUntil([&] { return !old && BattleManager::Instance() && match.Battle().IsGameStarted; }, 5));
    match.RunUntil([] { return false; }, 2);
    EXPECT_THAT(states, ElementsAre(State::Idle, State::EnteringOfflineMatch, State::Playing));
    EXPECT_THAT(match.complaints, IsEmpty());
}

TEST_F(ClientManagerTest, ALevelThatCannotBePlayedLeadsBack) {
    client.LeaveMatch();
    LevelIdExtensions::GetData(Data::LevelId(2))->sceneName = "Nowhere";
    client.EnterOfflineMatch(Data::LevelId(2), TeamId::GANG, false);
    match.RunUntil([] { return false; }, 1);
    EXPECT_EQ(client.State(), State::Idle);
    EXPECT_THAT(match.complaints, testing::Contains("There is no battle in the scene of level Nowhere"));
    client.EnterOfflineMatch(Data::LevelId(), TeamId::GANG, false);
    match.RunUntil([] { return false; }, 1);
    EXPECT_EQ(client.State(), State::Idle);
    // A configuration without a season of theirs.
    ZombieModeDataCollection::Instance().ClearCollection();
    BattleRoyaleDataCollection::Instance().ClearCollection();
    for (const int level : {37, 38}) {
        client.EnterOfflineMatch(Data::LevelId(level), TeamId::GANG, false);
        match.RunUntil([] { return false; }, 1);
        EXPECT_EQ(client.State(), State::Idle) << level;
    }
}

TEST_F(ClientManagerTest, ALongAbsenceBeginsANewSession) {
    const int before = LocalSettings::Instance().SessionsCount();
    const auto pause = [&](double seconds) {
        client.OnApplicationPause(true);
        Engine::Application::OnFocusChanged().Raise(false);
        match.world.clock.unscaledTime += seconds;
        Engine::Application::OnFocusChanged().Raise(true);
        client.OnApplicationPause(false);
        return LocalSettings::Instance().SessionsCount() - before;
    };
    EXPECT_EQ(pause(299), 0);
    EXPECT_EQ(pause(300), 1);
}
