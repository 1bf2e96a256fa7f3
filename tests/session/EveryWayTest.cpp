#include "account/Account.h"
#include "battle/TestMatch.h"
#include "battle_net/MemoryNetwork.h"
#include "battle_net/NetworkEnviroment.h"
#include "config/ids/IdExtensions.h"
#include "content/battle/LevelData.h"
#include "core/settings/LocalSettings.h"
#include "engine/TestWorld.h"
#include "meta/TestMetaConnection.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/MatchMessages.h"
#include "meta/messages/MatchRecords.h"
#include "meta/messages/MatchResults.h"
#include "servers/Ticket.h"
#include "servers/battle/BattleServer.h"
#include "session/GameServerConfig.h"
#include "session/MatchInfoExtensions.h"
#include "session/Tutorial.h"

#include <gmock/gmock.h>

using namespace Game;
using Mode = ClientManager::ClientMode;
using State = ClientManager::ClientState;

namespace {

Meta::MatchInfo DocumentOfKim() {
    TestMatch match(4);
    MatchInfo info = MatchInfo::GenerateFakeMatchInfo(Data::LevelId(1),
                                                      {BattleManager::Player::CreateLocalPlayer(TeamId::GANG, {})});
    info.Players[0].PlayerId = "Kim";
    return MatchInfoExtensions::Convert(info);
}

// A player who goes from one match into the next.
struct Ways {
    Ways() : document(DocumentOfKim()) {
        test.emplace();
        network.Use();
        LaunchParamsData& params = *Engine::Resources::Load<LaunchConfig>("LaunchConfig")->LaunchParamsData();
        params.Data().withoutMeta = params.Data().forcedAI = false;
        LaunchParams::Init(params);
        meta = &TestMetaConnection::Create();
        Meta::Account account;
        account.playerId = "Kim";
        Account::Instance().Init(account, false);
        GameServerConfig& config = GameServerConfig::Instance();
        config.gameliftGameStartCountdownDuration = 0;
        config.finishedMatchDuration = config.finishedTutorialDuration = 0.1f;
        session = ClientManager::Instance();
        session->SetScreens(&screens);
    }
    ~Ways() {
        server.reset();
        test.reset();
    }

    template <class Condition>
    bool RunUntil(Condition condition, double seconds) {
        for (double left = seconds; left > 0 && !condition(); left -= Engine::World::FixedDeltaTime) {
            network.Advance(15);
            if (server)
                server->Step();
            test->Step();
        }
        return condition();
    }
    bool Reach(State state) {
        return RunUntil([&] { return session->State() == state; }, 30);
    }

    // A match of its own number on a server of its own.
    Meta::MatchReadyEvent NewMatch() {
        const Engine::World::Scope here(test->world);
        document.matchId = "match" + std::to_string(++matches);
        server = std::make_unique<BattleServer>(
            MatchInfo::GenerateFakeKelmoraGameliftMatchInfo(MatchInfoExtensions::Convert(document)), "secret",
            network.Choice());
        server->countdown = 0;
        Meta::MatchReadyEvent ready;
        ready.matchInfo = document;
        ready.matchSession = {TicketFor("Kim", "secret"), "127.0.0.1", static_cast<std::uint16_t>(server->Port()), "",
                              0};
        return ready;
    }
    void Play(bool isOnline) {
        const Meta::MatchReadyEvent ready = NewMatch();
        session->EnterOnlineMatch(Meta::MatchType::Rating, {});
        meta->Answer<Meta::StartMatchmakingRequest>([&](auto& response) {
            response.body.state = Meta::MatchmakingInfo::ResponseType::Match;
            response.body.matchInfo = ready.matchInfo;
            response.body.matchSession = ready.matchSession;
            if (!isOnline)
                response.body.matchSession.host = "localhost";
        });
    }
    void Watch() {
        const Meta::MatchReadyEvent ready = NewMatch();
        session->EnterOnlineMatchAsSpectator(
            MatchInfo::GenerateFakeKelmoraGameliftMatchInfo(MatchInfoExtensions::Convert(ready.matchInfo)),
            ready.matchSession);
    }
    void Train(int level = 1, TeamId team = TeamId::GANG) {
        session->EnterOfflineMatch(Data::LevelId(level), team, false);
    }

    void FinishBattle() {
        if (session->Mode() == Mode::Online)
            server->On([](BattleManager* battle) { battle->FinishBattle(TeamId::GANG); });
        else
            BattleManager::Instance()->FinishBattle(TeamId::GANG);
    }
    void TellResult(Meta::MatchType type = Meta::MatchType::Rating) {
        Meta::MatchDoneEvent done;
        done.matchId = document.matchId;
        done.matchType = type;
        done.account->playerId = "Kim";
        meta->Push(done);
    }
    // To the end, whoever decides it.
    void PlayToTheEnd(bool staysAtResult = false) {
        FinishBattle();
        if (session->IsTraining() || LocalSettings::Instance().IsSpectator) { // nobody has a result for them
            EXPECT_TRUE(RunUntil([&] { return session->IsIdle(); }, 60));
            return;
        }
        EXPECT_TRUE(Reach(State::WaitingGameResult));
        meta->Answer<Meta::OfflineMatchResultsRequest>([](auto&) {});
        TellResult();
        EXPECT_TRUE(Reach(State::WatchingGameResult));
        if (!staysAtResult)
            session->StopWatchingGameResult();
    }

    MemoryNetwork network{5};
    Meta::MatchInfo document;
    std::optional<TestWorld> test;
    std::unique_ptr<BattleServer> server;
    TestMetaConnection* meta = nullptr;
    ClientManager* session = nullptr;
    ISessionScreens screens;
    int matches = 0;
};

struct Way {
    const char* name;
    void (*go)(Ways& ways);
    Mode mode = Mode::Online; // of the match to which it leads
};

void PlayOnline(Ways& ways) {
    ways.Play(true);
    EXPECT_TRUE(ways.Reach(State::Playing));
}

const Way out[] = {
    {"the end of a training match",
     [](Ways& ways) {
         ways.Train();
         EXPECT_TRUE(ways.Reach(State::Playing));
         ways.PlayToTheEnd();
     }},
    {"leaving a training match",
     [](Ways& ways) {
         ways.Train();
         EXPECT_TRUE(ways.Reach(State::Playing));
         ways.session->LeaveMatch();
     }},
    {"a level that doesn't load",
     [](Ways& ways) {
         std::string& scene = LevelIdExtensions::GetData(Data::LevelId(2))->sceneName;
         const std::string name = std::exchange(scene, "Nowhere");
         ways.Train(2);
         EXPECT_TRUE(ways.Reach(State::Idle));
         scene = name;
     }},
    {"the end of a match against bots",
     [](Ways& ways) {
         ways.Play(false);
         EXPECT_TRUE(ways.Reach(State::Playing));
         ways.PlayToTheEnd();
     }},
    {"the end of an online match",
     [](Ways& ways) {
         PlayOnline(ways);
         ways.PlayToTheEnd();
     }},
    {"an online match that is left and goes on",
     [](Ways& ways) {
         PlayOnline(ways);
         ways.session->LeaveMatch();
         EXPECT_EQ(ways.session->State(), State::IdleDuringMatch);
     }},
    {"an online match that is left and ends",
     [](Ways& ways) {
         PlayOnline(ways);
         ways.session->LeaveMatch();
         ways.TellResult();
         EXPECT_EQ(ways.session->State(), State::Idle);
     }},
    {"a result while the way back is sought",
     [](Ways& ways) {
         PlayOnline(ways);
         ways.server->DropPlayers();
         EXPECT_TRUE(ways.Reach(State::PreparingMatch));
         ways.TellResult();
         EXPECT_TRUE(ways.Reach(State::WatchingGameResult));
         ways.session->StopWatchingGameResult();
     }},
    {"a server that is gone",
     [](Ways& ways) {
         PlayOnline(ways);
         ways.server.reset();
         EXPECT_TRUE(ways.RunUntil([&] { return ways.session->IsIdle(); }, 30));
     }},
    {"a kick",
     [](Ways& ways) {
         PlayOnline(ways);
         Meta::ServerConnection::OnDisconnect().Raise(4000);
         EXPECT_TRUE(ways.session->IsIdle());
     }},
    {"leaving a match that was watched",
     [](Ways& ways) {
         ways.Watch();
         EXPECT_TRUE(ways.Reach(State::Playing));
         ways.session->LeaveMatch();
     }},
    {"watching while his squad's match begins",
     [](Ways& ways) {
         ways.Watch();
         EXPECT_TRUE(ways.Reach(State::PreparingMatch));
         Meta::MatchReadyEvent ready;
         ready.matchInfo.matchId = "squad's";
         ways.meta->Push(ready);
         EXPECT_TRUE(ways.Reach(State::Playing));
         EXPECT_EQ(ways.session->CurrentMatchInfo()->MatchId, ways.document.matchId);
         ways.session->LeaveMatch();
         EXPECT_EQ(ways.session->State(), State::IdleDuringMatch);
     }},
};

const Way in[] = {
    {"Training", [](Ways& ways) { ways.Train(); }, Mode::OfflineTraining},
    {"Tutorial", [](Ways& ways) { Tutorial::Enter(*ways.session); }, Mode::OfflineTraining},
    {"Zombies", [](Ways& ways) { ways.Train(38); }, Mode::OfflineTraining},
    {"BattleRoyale", [](Ways& ways) { ways.Train(37, TeamId::A); }, Mode::OfflineTraining},
    {"Bots", [](Ways& ways) { ways.Play(false); }, Mode::Offline},
    {"Online",
     [](Ways& ways) {
         ways.Play(true);
     }},
    {"Watching",
     [](Ways& ways) {
         ways.Watch();
     }},
    {"Squad",
     [](Ways& ways) { // whose leader searches while the player is in another match
         ways.Train();
         EXPECT_TRUE(ways.Reach(State::Playing));
         ways.meta->Push(Meta::MatchmakingStartedEvent());
         EXPECT_EQ(ways.session->State(), State::SearchingMatch);
         ways.meta->Push(ways.NewMatch());
     }},
    {"OverAResult",
     [](Ways& ways) {
         PlayOnline(ways);
         ways.PlayToTheEnd(true);
         ways.meta->Push(ways.NewMatch());
     }},
};

struct EveryWay : testing::TestWithParam<Way> {};

} // namespace

// Whatever ended the last match, the next one is played as if it were the first.
TEST_P(EveryWay, LeadsFromEveryWayOut) {
    Ways ways;
    for (const Way& last : out) {
        SCOPED_TRACE(last.name);
        last.go(ways);
        ways.test->ForgetLog(); // some of these are told as errors
        GetParam().go(ways);
        ASSERT_TRUE(ways.Reach(State::Playing)) << Engine::EnumName(ways.session->State());
        EXPECT_EQ(ways.session->Mode(), GetParam().mode);
        EXPECT_EQ(Vexnet::NetworkEnviroment::IsOffline(), GetParam().mode != Mode::Online);
        EXPECT_EQ(LocalSettings::Instance().IsSpectator, GetParam().name == std::string("Watching"));
        ways.RunUntil([] { return false; }, 0.2);
        ways.PlayToTheEnd();
        EXPECT_THAT(ways.test->Errors(), testing::IsEmpty());
    }
}

INSTANTIATE_TEST_SUITE_P(Into, EveryWay, testing::ValuesIn(in),
                         [](const auto& info) { return std::string(info.param.name); });
