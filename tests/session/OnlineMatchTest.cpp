#include "account/Account.h"
#include "battle/TestMatch.h"
#include "battle/rules/AbstractGameLogic.h"
#include "characters/BattleLogic.h"
#include "content/battle/GameplayConfig.h"
#include "session/BattleServer.h"
#include "session/GameServerConfig.h"
#include "characters/weapon/WeaponLogic.h"
#include "weapons/AbstractWeapon.h"
#include "battle_net/sync/NetworkIdentity.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/WorldState.h"

#include <gmock/gmock.h>

using namespace Game;
using State = ClientManager::ClientState;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Everybody's place is taken: what the battle is made of must be the same on both sides.
MatchInfo MakeDocument() {
    TestMatch match(4);
    return MatchInfo::GenerateFakeMatchInfo(Data::LevelId(1),
                                            {BattleManager::Player::CreateLocalPlayer(TeamId::GANG, {})});
}

// A client on its way into the match of a battle server.
struct OnlineMatchTest : testing::Test, IInputHandler {
    PlayerInput GetPlayerInput() override { return input; }
    PlayerActionInput GetPlayerActionInput() override { return std::exchange(action, {}); }

    void Prepare(bool isWithMeta) {
        server.emplace(network, MakeDocument(), isWithMeta ? "ticket" : "");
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

    auto dump = [] { std::vector<std::string> all;
      for (int type = 5; type < 74; ++type) {
        Vexnet::WorldState& w = Vexnet::NetworkEnviroment::World();
        int n = type < 15 || (type > 18 && type < 65) ? w.GetSyncMappingLength(type) : w.GetTriggerMappingLength(type);
        if (n) all.push_back(Engine::Format("type {0}: {1}", type, n)); }
      int n = Vexnet::NetworkEnviroment::World().GetSyncMappingLength(52);
      for (int i = 0; i < n; ++i) { auto* c = Vexnet::NetworkEnviroment::World().GetSyncComponent(52, i); auto* w = c ? c->GetSceneObject().GetComponent<AbstractWeapon>() : nullptr;
        all.push_back(Engine::Format("{0} {1} clip {2} rel {3} manual {4} {5}", i, w ? w->NetworkIdentity()->objectId : -1, w ? w->ClipCapacity() : 0, w ? w->ReloadCountMax : 0, w ? w->IsManualShooting() : 0, w ? w->GetSceneObject().name : "")); }
      return all; };
    auto mine = dump(); auto theirs = server->On([&](BattleManager&) { return dump(); });
    for (std::size_t i = 0; i < std::max(mine.size(), theirs.size()); ++i) { std::string a = i < mine.size() ? mine[i] : "", b = i < theirs.size() ? theirs[i] : ""; if (a != b) std::printf("DIFF %s | %s\n", a.c_str(), b.c_str()); }
    for (int i = 0; i < 20; ++i) {
        RunUntil([] { return false; }, 3);
        for (const Character* c : BattleManager::Instance()->Characters()) {
            if (!c->battleLogic->sync.isActiveAvatar) continue;
            const auto p = c->GetTransform().Position();
            const auto q = server->On([&](BattleManager& b) {
                for (const Character* s : b.Characters()) if (s->NetworkIdentity()->objectId == c->NetworkIdentity()->objectId) return std::make_pair(s->GetTransform().Position(), s->Health()->GetValue());
                return std::make_pair(Engine::Vector3(), -1); });
            std::printf("%d %s act %d hp %d/%d (%.1f %.1f) (%.1f %.1f) w %d\n", i, c->battleLogic->playerName.c_str(), c->GetSceneObject().IsActiveSelf(), c->Health()->GetValue(), q.second, p.x, p.z, q.first.x, q.first.z, c->weapon->ActiveWeapon() ? c->weapon->ActiveWeapon()->syncData.ammoAmount : -2);
        }
    }
    for (auto& e : test->Errors()) std::printf("E %s\n", e.c_str());
    for (auto& e : test->Warnings()) std::printf("W %s\n", e.c_str());
    for (auto& e : server->test.Errors()) std::printf("SE %s\n", e.c_str());
    for (auto& e : server->test.Warnings()) std::printf("SW %s\n", e.c_str());
}
