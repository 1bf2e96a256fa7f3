#include "session/ClientManager.h"

#include "analytics/AnalyticsEvent.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/NetworkInfo.h"
#include "battle_net/TimeManager.h"
#include "battle_net/sync/WorldState.h"
#include "config/ids/IdExtensions.h"
#include "content/battle/LevelData.h"
#include "core/startup/LaunchParams.h"
#include "engine/base/Log.h"
#include "engine/scene/Scene.h"
#include "engine/world/Time.h"
#include "session/GameServerConfig.h"
#include "session/ServerRespawnState.h"
#include "session/WorldStateExtensions.h"
#include "ui/framework/UIConfig.h"

#include <chrono>

namespace Game {

using Vexnet::NetworkEnviroment;

REFLECT(ClientManager, Engine::Component)

namespace {

// Of real time, which the clocks of the world don't follow within a frame.
class Stopwatch {
public:
    double Seconds() const { return std::chrono::duration<double>(Clock::now() - _start).count(); }

private:
    using Clock = std::chrono::steady_clock;
    Clock::time_point _start = Clock::now();
};

} // namespace

void ClientManager::SetState(ClientState state) {
    if (state != _state) {
        _wasIdleDuringMatch |= _state == ClientState::IdleDuringMatch;
        _prevState = _state;
        _timer = 0;
        _state = state;
        OnStateChanged.Raise();
    }
    Engine::Log::Info("New client state = {0}", Engine::EnumName(_state));
}

void ClientManager::EnterOfflineMatch(Data::LevelId levelId, TeamId teamId, bool isSceneLoaded) {
    if (!IsIdle()) {
        Engine::Log::Error("Received {0} event in wrong state = {1}", "EnterOfflineMatch", Engine::EnumName(_state));
        return;
    }
    _matchInfo.reset();
    SetState(ClientState::EnteringOfflineMatch);
    NetworkEnviroment::Init(Vexnet::NetworkType::Offline, *Vexnet::NetworkConfig::Instance());
    _clientMode = ClientMode::OfflineTraining;
    _activeLevel = LevelIdExtensions::GetData(levelId);
    auto player = BattleManager::Player::CreateLocalPlayer(teamId, {this, &ClientManager::PatchReceiveCallback});
    player->aiControlled = LaunchParams::ForcedAI();
    StartRoutine(StartOffline({std::move(player)}, isSceneLoaded));
}

void ClientManager::PatchReceiveCallback(Data::PatchId patchId) {
    if (LaunchParams::WithoutMeta())
        OnPatchRecieved.Raise(patchId);
}

// The document is the battle's alone: the session has one only when the meta server arranged the match.
std::shared_ptr<const MatchInfo> ClientManager::ChooseMatchInfo(BattleManager::Players& players) {
    const MissionType mission = _activeLevel ? _activeLevel->missionType : MissionType::Undefined;
    const bool isBare = !_activeLevel || mission == MissionType::ZombieMode;
    auto match =
        std::make_shared<MatchInfo>(_matchInfo ? *_matchInfo
                                    : isBare   ? MatchInfo::CreateOfflineMatchInfo()
                                               : MatchInfo::GenerateFakeMatchInfo(_activeLevel->LevelId(), players));
    if (mission == MissionType::ZombieMode)
        match->matchType = Meta::MatchType::Zombie;
    if (mission == MissionType::BattleRoyale) {
        match->matchType = Meta::MatchType::BattleRoyale;
        players = match->BattlePlayers();
        for (const auto& player : players)
            if (player->isBot)
                player->aiControlled = true;
            else
                player->patchState.SetPatchReceiveCallback({this, &ClientManager::PatchReceiveCallback});
    }
    return match;
}

Engine::Routine ClientManager::StartOffline(BattleManager::Players players, bool isSceneLoaded) {
    const std::shared_ptr<const MatchInfo> match = ChooseMatchInfo(players);
    _battleLoadingTimers = {};
    if (NetworkEnviroment::World().IsActive())
        NetworkEnviroment::World().Shutdown();
    if (!isSceneLoaded && _activeLevel) {
        const Stopwatch stopwatch;
        const auto load = Engine::Scenes::Load(_activeLevel->sceneName);
        while (!load->IsDone())
            co_await Engine::NextFrame();
        isSceneLoaded = !load->HasFailed();
        _battleLoadingTimers.map = stopwatch.Seconds();
    }
    _battle = isSceneLoaded ? BattleManager::Instance() : nullptr;
    if (!_battle) {
        Engine::Log::Error("There is no battle in the scene of level {0}", _activeLevel ? _activeLevel->sceneName : "");
        LeaveMatch();
        co_return;
    }
    _battle->SetLevelId(_activeLevel ? _activeLevel->LevelId() : Data::LevelId());
    _battle->ProcessMapLoaded(*match);
    NetworkEnviroment::TimeManager().Init(0);

    Vexnet::WorldState& world = NetworkEnviroment::World();
    world.Init(_activeLevel && _activeLevel->haveCutScenes);
    world.onPreparation.Add(this, &ClientManager::OnPreparation);
    world.SetCountdownUntilPreparation(world.CountdownUntilPreparation() + 1);
    const Stopwatch stopwatch;
    ServerRespawnState::InitAndChangeActivePresets(players);
    _battle->SpawnBattleObjects(players, *match);
    _battleLoadingTimers.objects = stopwatch.Seconds();
    world.SetCountdownUntilPreparation(world.CountdownUntilPreparation() - 1);
    _battle->SetupPlayers(match);
    _battle->ProcessMatchLoadingFinished(*match);
}

void ClientManager::OnPreparation() {
    Engine::Log::Info("ON PREPARATION");
    Vexnet::WorldState& world = NetworkEnviroment::World();
    world.onPreparation.Remove(this, &ClientManager::OnPreparation);
    Utils::AnalyticsEvent::Create(AnalyticsEventName::BattleLoadingTime)
        .AddParams({{"mapLoadingTime", static_cast<float>(_battleLoadingTimers.map)},
                    {"objectsLoadingTime", static_cast<float>(_battleLoadingTimers.objects)},
                    {"matchId", "offline"}})
        .Send();
    WorldStateExtensions::PrepareComponents(world);
    _battle->StartBattle();
    SetState(ClientState::Playing);
}

void ClientManager::Update() {
    if (NetworkEnviroment::IsActive()) {
        NetworkEnviroment::Info().InTraffic().Update(Engine::Time::DeltaTime());
        NetworkEnviroment::Info().OutTraffic().Update(Engine::Time::DeltaTime());
        NetworkEnviroment::TimeManager().Update();
    }
    _timer += Engine::Time::DeltaTime();
    if (!IsInBattle())
        return;
    if (_battle) {
        UpdatePlaying();
    } else {
        Engine::Log::Info("The match ends: another scene took the place of its level");
        EndMatch();
    }
}

void ClientManager::FixedUpdate() {
    if (!NetworkEnviroment::IsActive())
        return;
    NetworkEnviroment::TimeManager().FixedUpdate();
    if (IsInBattle() && _battle)
        NetworkEnviroment::World().FixedUpdate();
}

void ClientManager::UpdatePlaying() {
    NetworkEnviroment::World().Update();
    PlayerInput input;
    PlayerActionInput actionInput;
    if (_inputHandler) {
        input = _inputHandler->GetPlayerInput();
        actionInput = _inputHandler->GetPlayerActionInput();
    }
    _battle->UpdateOfflineBattle(input, actionInput);
    IsMatchPlayed = true;
    if (_state == ClientState::Playing && _battle->IsGameFinished)
        SetState(ClientState::PlayingFinishedGame);
    else if (_state == ClientState::PlayingFinishedGame && _timer > GameServerConfig::Instance()->finishedMatchDuration)
        OnGameFinished();
}

void ClientManager::OnGameFinished() {
    const MatchResultsData result = _battle->MatchResultHelper()->GenerateMatchResult();
    LeaveMatch();
    OnTrainingFinished.Raise(result);
}

void ClientManager::LeaveMatch() {
    Engine::Scenes::Load(UIConfig::Instance()->emptySceneName);
    EndMatch();
}

void ClientManager::EndMatch() {
    if (NetworkEnviroment::IsActive())
        NetworkEnviroment::Shutdown();
    _matchInfo.reset();
    _battle = nullptr;
    StopAllRoutines();
    ClientRespawnState::Clear();
    // Last, since a listener may enter the next match.
    SetState(ClientState::Idle);
}

} // namespace Game
