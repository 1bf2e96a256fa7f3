#include "session/ClientManager.h"

#include "battle/BattleEntity.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/TimeManager.h"
#include "battle_net/sync/WorldState.h"
#include "characters/Character.h"
#include "config/ids/IdExtensions.h"
#include "content/battle/LevelData.h"
#include "core/startup/LaunchParams.h"
#include "engine/base/Log.h"
#include "engine/scene/Scene.h"
#include "engine/world/Time.h"
#include "session/GameServerConfig.h"
#include "session/ServerRespawnState.h"
#include "ui/framework/UIConfig.h"
#include "weapons/AbstractWeapon.h"

namespace Game {

using Vexnet::NetworkEnviroment;

REFLECT(ClientManager, Engine::Component)

void ClientManager::SetState(ClientState state) {
    if (state != _state) {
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

Engine::Routine ClientManager::StartOffline(BattleManager::Players players, bool isSceneLoaded) {
    const Data::LevelId levelId = _activeLevel ? _activeLevel->LevelId() : Data::LevelId();
    const auto match = std::make_shared<const MatchInfo>(
        _activeLevel ? MatchInfo::GenerateFakeMatchInfo(levelId, players) : MatchInfo::CreateOfflineMatchInfo());
    _matchInfo = match;
    if (NetworkEnviroment::World().IsActive())
        NetworkEnviroment::World().Shutdown();
    if (!isSceneLoaded) {
        const auto load = Engine::Scenes::Load(_activeLevel->sceneName);
        while (!load->IsDone())
            co_await Engine::NextFrame();
    }
    BattleManager& battle = *BattleManager::Instance();
    battle.SetLevelId(levelId);
    battle.ProcessMapLoaded(*match);
    NetworkEnviroment::TimeManager().Init(0);

    Vexnet::WorldState& world = NetworkEnviroment::World();
    world.Init(_activeLevel && _activeLevel->haveCutScenes);
    world.onPreparation.Add(this, &ClientManager::OnPreparation);
    world.SetCountdownUntilPreparation(world.CountdownUntilPreparation() + 1);
    ServerRespawnState::InitAndChangeActivePresets(players);
    battle.SpawnBattleObjects(players, *match);
    world.SetCountdownUntilPreparation(world.CountdownUntilPreparation() - 1);
    battle.SetupPlayers(match);
    battle.ProcessMatchLoadingFinished(*match);
}

void ClientManager::OnPreparation() {
    Engine::Log::Info("ON PREPARATION");
    Vexnet::WorldState& world = NetworkEnviroment::World();
    world.onPreparation.Remove(this, &ClientManager::OnPreparation);
    world.PrepareComponents<BattleEntity>();
    world.PrepareComponents<BattleTarget>();
    world.PrepareComponents<Character>();
    world.PrepareComponents<AbstractWeapon>();
    BattleManager::Instance()->StartBattle();
    SetState(ClientState::Playing);
}

void ClientManager::Update() {
    if (NetworkEnviroment::IsActive())
        NetworkEnviroment::TimeManager().Update();
    _timer += Engine::Time::DeltaTime();
    if (_state == ClientState::Playing || _state == ClientState::PlayingFinishedGame)
        UpdatePlaying();
}

void ClientManager::FixedUpdate() {
    if (!NetworkEnviroment::IsActive())
        return;
    NetworkEnviroment::TimeManager().FixedUpdate();
    if (_state == ClientState::Playing || _state == ClientState::PlayingFinishedGame)
        NetworkEnviroment::World().FixedUpdate();
}

void ClientManager::UpdatePlaying() {
    NetworkEnviroment::World().Update();
    BattleManager& battle = *BattleManager::Instance();
    PlayerInput input;
    PlayerActionInput actionInput;
    if (_inputHandler) {
        input = _inputHandler->GetInput();
        actionInput = _inputHandler->GetActionInput();
    }
    battle.UpdateOfflineBattle(input, actionInput);
    if (_state == ClientState::Playing && battle.IsGameFinished)
        SetState(ClientState::PlayingFinishedGame);
    else if (_state == ClientState::PlayingFinishedGame && _timer > GameServerConfig::Instance()->finishedMatchDuration)
        OnGameFinished();
}

void ClientManager::OnGameFinished() {
    const MatchResultsData result = BattleManager::Instance()->MatchResultHelper()->GenerateMatchResult();
    LeaveMatch();
    OnTrainingFinished.Raise(result);
}

void ClientManager::LeaveMatch() {
    if (NetworkEnviroment::IsActive())
        NetworkEnviroment::Shutdown();
    Engine::Scenes::Load(UIConfig::Instance()->emptySceneName);
    _matchInfo.reset();
    StopAllRoutines();
    ClientRespawnState::Clear();
    SetState(ClientState::Idle);
}

} // namespace Game
