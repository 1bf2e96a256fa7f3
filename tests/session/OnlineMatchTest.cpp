#include "account/Account.h"
#include "battle/OnlineSide.h"
#include "battle/rules/AbstractGameLogic.h"
#include "characters/BattleLogic.h"
#include "content/battle/GameplayConfig.h"
#include "session/BattleServer.h"
#include "session/GameServerConfig.h"

#include <gmock/gmock.h>

using namespace Game;
using State = ClientManager::ClientState;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// A client on its way into the match of a battle server.
struct OnlineMatchTest : testing::Test, IInputHandler {
    PlayerInput GetPlayerInput() override { return input; }
    PlayerActionInput GetPlayerActionInput() override { return std::exchange(action, {}); }

    void Prepare(bool isWithMeta) {
        server.emplace(network, OnlineSide::MakeDocument(), isWithMeta ? "ticket" : "");
        test.emplace();
        network.Use();
        LaunchParamsData& params = *Engine::Resources::Load<LaunchConfig>("LaunchConfig")->LaunchParamsData();
        params.Data().withoutMeta = !isWithMeta;
        params.Data().forcedAI = false;
        LaunchParams::Init(params);
        Account::Instance().InitNew();
        GameServerConfig::Instance()->overrideGameServerPortWithoutMeta = server->Port();
        client = ClientManager::Instance();
        client->SetInputHandler(this);
        client->OnStateChanged.Add([this] { states.push_back(client->State()); });
    }
    ~OnlineMatchTest() override {
        test.reset();
        server.reset();
    }

    template <class Condition>
    bool RunUntil(Condition condition, double seconds) {
        for (double left = seconds; left > 0 && !condition(); left -= Engine::World::FixedDeltaTime) {
            network.Advance(15);
            server->Step();
            test->Step();
        }
        return condition();
    }
    bool RunUntil(State state, double seconds) {
        return RunUntil([&] { return client->State() == state; }, seconds);
    }

    MemoryNetwork network{5};
    std::optional<BattleServer> server;
    std::optional<TestWorld> test;
    ClientManager* client = nullptr;
    std::vector<State> states;
    PlayerInput input;
    PlayerActionInput action;
};

} // namespace

TEST_F(OnlineMatchTest, ABattleServerDecidesTheMatch) {
    Prepare(false);
    client->EnterOnlineMatch(Meta::MatchType::Rating, {});
    ASSERT_TRUE(RunUntil(State::Playing, 20));
    EXPECT_THAT(states, ElementsAre(State::SearchingMatch, State::ConnectingToGameServer,
                                    State::WaitingMatchInfoWithoutMeta, State::PreparingMatch,
                                    State::WaitingForOtherPlayers, State::GameStartCountdown, State::Playing));
    EXPECT_THAT(test->Errors(), IsEmpty());
}
