// The ways into a match, up to the moment when its level and its objects are there.
#include "session/ClientManager.h"

#include "account/Account.h"
#include "account/PlayerPrefs.h"
#include "analytics/BattleAnalytics.h"
#include "analytics/PresetData.h"
#include "battle/BattlePlayer.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/TimeManager.h"
#include "battle_net/peers/ClientEntity.h"
#include "battle_net/sync/WorldState.h"
#include "config/ids/IdExtensions.h"
#include "content/battle/LevelData.h"
#include "core/settings/LocalSettings.h"
#include "core/startup/LaunchParams.h"
#include "core/util/AnalyticsEvent.h"
#include "engine/base/Log.h"
#include "engine/scene/Scene.h"
#include "engine/world/Time.h"
#include "meta/messages/MatchResults.h"
#include "session/GameMessages.h"
#include "session/GameServerConfig.h"
#include "session/ServerRespawnState.h"
#include "session/WorldStateExtensions.h"
#include "social/InboxMessage.h"
#include "social/SquadReadiness.h"

#include <algorithm>
#include <chrono>

namespace Game {

using Utils::Analitycs::BattleAnalytics;
using Vexnet::NetworkEnviroment;

namespace {

// Of real time, which the clocks of the world don't follow within a frame.
class Stopwatch {
public:
    double Seconds() const { return std::chrono::duration<double>(Clock::now() - _start).count(); }

private:
    using Clock = std::chrono::steady_clock;
    Clock::time_point _start = Clock::now();
};

// Not every mode leaves a choice.
TeamId TeamIn(MissionType mission, TeamId chosen) {
    return HasSides(mission) ? chosen : IsForOneself(mission) ? TeamId::A : TeamId::GANG;
}

} // namespace

struct ClientManager::OfflineMatch {
    BattleManager::Players players;
    bool isSceneLoaded = false;
};

// Every way into a match comes through here, so that nothing of the one before is left.
void ClientManager::BeginMatch(ClientMode mode, bool isWatched) {
    const bool isAwaited = mode == ClientMode::Online && !isWatched; // by the meta server, in this one
    // His squad can't take him along from elsewhere, so it waits until he is back and ready again.
    if (!isAwaited)
        TakeBackReadiness();
    IsReturnedToBattle = isAwaited && _state == ClientState::IdleDuringMatch;
    if (IsReturnedToBattle)
        PlayerPrefs::DeleteKey(leftMatch);
    _isAwaitedElsewhere = !isAwaited && HasLeftMatch();
    ForgetMatch();
    ClientRespawnState::isHeroTold() = IsReturnedToBattle;
    BattleAnalytics::ClearMatchInfo(); // of one that was left, and whose result may still have come
    _clientMode = mode;
    _activeLevel = nullptr;
    if (isAwaited && _matchDoneEvent) { // otherwise he sees the result of the one that he had left afterwards
        InboxMessage::DeleteNotSeenRewardsMessage(_matchDoneEvent->inboxMessageId);
        _matchDoneEvent.reset();
    }
    if (isAwaited)
        AwaitResult(false);
    _isRemovalUnread = false;
    _successiveReconnectsCount = 0;
    _shouldConnectViaProxy = false;
}

void ClientManager::ForgetMatch() {
    if (std::exchange(_isReconnecting, false))
        _screens->HideDialog();
    StopAllRoutines();
    if (NetworkEnviroment::IsActive())
        NetworkEnviroment::Shutdown();
    ++_proxyQuery; // a gateway that still answers does so for nobody
    _matchInfo.reset();
    Utils::Analitycs::PresetData::ClearMatchInfoPresets();
    _matchSession.reset();
    _battle = nullptr;
    LocalSettings::Instance().IsSpectator = false;
    ClientRespawnState::Clear();
}

// A match is prepared once at a time.
void ClientManager::Prepare(Engine::Routine preparation) {
    StopAllRoutines();
    StartRoutine(std::move(preparation));
}

void ClientManager::StartNetwork(Vexnet::NetworkType type) {
    if (NetworkEnviroment::IsActive())
        NetworkEnviroment::Shutdown();
    NetworkEnviroment::Init(type, Vexnet::NetworkConfig::Instance());
}

void ClientManager::EnterOfflineMatch(Data::LevelId levelId, TeamId teamId, bool isSceneLoaded) {
    if (!IsIdle()) {
        LogWrongState("EnterOfflineMatch");
        return;
    }
    BeginMatch(ClientMode::OfflineTraining);
    BattleAnalytics::SetTraining();
    SetState(ClientState::EnteringOfflineMatch);
    StartNetwork(Vexnet::NetworkType::Offline);
    _activeLevel = LevelIdExtensions::GetData(levelId);
    if (_activeLevel)
        teamId = TeamIn(_activeLevel->missionType, teamId);
    auto player = BattleManager::Player::CreateLocalPlayer(teamId, {this, &ClientManager::PatchReceiveCallback});
    player->aiControlled = LaunchParams::ForcedAI();
    Prepare(StartOffline({{std::move(player)}, isSceneLoaded}));
}

// With a meta server, a training earns none.
void ClientManager::PatchReceiveCallback(Data::PatchId patchId) {
    if (!IsTraining() || LaunchParams::WithoutMeta())
        OnPatchRecieved.Raise(patchId);
}

// The meta server found nobody to play with: all others are bots, and this device decides.
Engine::Routine ClientManager::PrepareOfflineMatch() {
    SetState(ClientState::EnteringOfflineMatch);
    _screens->ActivateGameInfoScreen(*_matchInfo, true, false);
    GameStartCountdownReceivedTime = Engine::Time::UtcNow();
    GameStartCountdownDuration = static_cast<int>(GameServerConfig::Instance().gameliftGameStartCountdownDuration);
    co_await Engine::Seconds(static_cast<float>(GameStartCountdownDuration));

    StartNetwork(Vexnet::NetworkType::Offline);
    _clientMode = ClientMode::Offline;
    _activeLevel = LevelIdExtensions::GetData(Data::LevelId(_matchInfo->LevelId));
    OfflineMatch offline{_matchInfo->BattlePlayers()};
    for (const auto& player : offline.players)
        if (player->id != Account::Instance().PlayerId())
            player->isBot = player->aiControlled = true;
        else
            player->patchState.SetPatchReceiveCallback({this, &ClientManager::PatchReceiveCallback});
    co_await StartOffline(std::move(offline));
}

// The document is the battle's alone: the session has one only when the meta server arranged the match.
std::shared_ptr<const MatchInfo> ClientManager::ChooseMatchInfo(OfflineMatch& offline) {
    BattleManager::Players& players = offline.players;
    const MissionType mission = _activeLevel ? _activeLevel->missionType : MissionType::Undefined;
    const bool isBare = !_activeLevel || mission == MissionType::ZombieMode;
    auto match =
        std::make_shared<MatchInfo>(_matchInfo ? *_matchInfo
                                    : isBare   ? MatchInfo::CreateOfflineMatchInfo()
                                               : MatchInfo::GenerateFakeMatchInfo(_activeLevel->LevelId(), players));
    if (mission == MissionType::ZombieMode) {
        match->matchType = Meta::MatchType::Zombie;
        match->LevelId = static_cast<std::uint8_t>(_activeLevel->LevelId().Value());
    }
    if (mission == MissionType::BattleRoyale) {
        match->matchType = Meta::MatchType::BattleRoyale;
        players = match->BattlePlayers();
        for (const auto& player : players) {
            player->aiControlled = player->isBot || LaunchParams::ForcedAI();
            if (!player->isBot)
                player->patchState.SetPatchReceiveCallback({this, &ClientManager::PatchReceiveCallback});
        }
    }
    return match;
}

// The battle of the level's scene; none when there is no such scene, no battle in it or no rules for it.
Engine::Routine ClientManager::LoadLevel(bool isSceneLoaded) {
    _battleLoadingTimers = {};
    _battle = nullptr;
    if (_activeLevel && !_activeLevel->HasRules()) {
        Engine::Log::Error("There is no season by which {0} is played", _activeLevel->sceneName);
        co_return;
    }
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
    if (!_battle)
        Engine::Log::Error("There is no battle in the scene of level {0}", _activeLevel ? _activeLevel->sceneName : "");
}

// From here until it is released, the world of the match takes in objects.
void ClientManager::OpenWorld(const MatchInfo& match, bool hasRecordings, void (ClientManager::*onPreparation)()) {
    _battle->SetLevelId(_activeLevel ? _activeLevel->LevelId() : Data::LevelId());
    _battle->ProcessMapLoaded(match);
    Vexnet::WorldState& world = NetworkEnviroment::World();
    world.Init(hasRecordings);
    world.onPreparation.Add(this, onPreparation);
    world.SetCountdownUntilPreparation(world.CountdownUntilPreparation() + 1);
}

void ClientManager::ReleaseWorld() {
    Vexnet::WorldState& world = NetworkEnviroment::World();
    world.SetCountdownUntilPreparation(world.CountdownUntilPreparation() - 1);
}

Engine::Routine ClientManager::StartOffline(OfflineMatch offline) {
    const auto match = std::make_shared<MatchInfo>(*ChooseMatchInfo(offline));
    _preparedMatch = match;
    const BattleManager::Players& players = offline.players;
    const std::string ownId = Account::Instance().PlayerId();
    co_await LoadLevel(offline.isSceneLoaded);
    if (!_battle) {
        LeaveMatch();
        co_return;
    }
    // The first login may have come meanwhile.
    for (const auto& player : players)
        if (player->id == ownId)
            player->id = Account::Instance().PlayerId();
    for (PlayerData& player : match->Players)
        if (player.PlayerId == ownId)
            player.PlayerId = Account::Instance().PlayerId();
    NetworkEnviroment::TimeManager().Init(0);
    OpenWorld(*match, _activeLevel && _activeLevel->haveCutScenes, &ClientManager::OnOfflinePreparation);
    const Stopwatch stopwatch;
    ServerRespawnState::InitAndChangeActivePresets(players);
    _battle->SpawnBattleObjects(players, *match);
    _battleLoadingTimers.objects = stopwatch.Seconds();
    ReleaseWorld();
    _battle->SetupPlayers(match);
    _battle->ProcessMatchLoadingFinished(*match);
}

void ClientManager::ReportLoading(std::string_view matchId) {
    Utils::AnalyticsEvent::Create(AnalyticsEventName::BattleLoadingTime)
        .AddParams({{"mapLoadingTime", static_cast<float>(_battleLoadingTimers.map)},
                    {"objectsLoadingTime", static_cast<float>(_battleLoadingTimers.objects)},
                    {"matchId", std::string(matchId)}})
        .Send();
}

void ClientManager::OnOfflinePreparation() {
    Engine::Log::Info("ON PREPARATION");
    Vexnet::WorldState& world = NetworkEnviroment::World();
    world.onPreparation.Remove(this, &ClientManager::OnOfflinePreparation);
    ReportLoading("offline");
    WorldStateExtensions::PrepareComponents(world);
    _battle->StartBattle();
    _screens->ActivateGameScreen(*_preparedMatch, _battleLoadingTimers.map == 0);
    _screens->HideDialog();
    SetState(ClientState::Playing);
}

namespace {

// The menu shows whom the player played last, so that he equips the one whom he has in mind. The match may have left
// him no choice, or a tournament may have banned him.
void RememberPreset(const PlayerData& own, int preset) {
    Account& account = Account::Instance();
    const int usual = account.GetPresetHero(account.ActivePreset()).Value();
    if (own.Presets.size() > 1 &&
        std::ranges::any_of(own.Presets, [usual](const PlayerData::Preset& one) { return one.Hero.Id == usual; }))
        account.ActivatePresetOf(Data::HeroId(own.Presets[preset].Hero.Id));
}

} // namespace

bool ClientManager::SelectPreset(int presetIndex) {
    if (_state == ClientState::EnteringOfflineMatch && _matchInfo) {
        MatchInfo match = *_matchInfo;
        const auto own = std::ranges::find(match.Players, Account::Instance().PlayerId(), &PlayerData::PlayerId);
        // In a battle royale everybody has one loadout, whatever he carries elsewhere.
        if (own == match.Players.end() || presetIndex < 0 || presetIndex >= std::ssize(own->Presets))
            return false;
        own->ActivePreset = presetIndex;
        RememberPreset(*own, presetIndex);
        _matchInfo = std::make_shared<MatchInfo>(std::move(match));
        Utils::Analitycs::PresetData::ChangedLoadout(presetIndex);
        return true;
    }
    if (!NetworkEnviroment::IsClient() || (_state != ClientState::WaitingForOtherPlayers &&
                                           _state != ClientState::GameStartCountdown && _state != ClientState::Playing))
        return false;
    auto message = Vexnet::GetMessage<PresetSelectedMessage>();
    message->presetIndex = presetIndex;
    NetworkEnviroment::Client().SendMessage(std::move(message), Vexnet::UDPSendType::Reliable);
    const PlayerData* own = _matchInfo ? _matchInfo->GetPlayerData(Account::Instance().PlayerId()) : nullptr;
    // Also for the way back after a loss of the connection.
    if (own && presetIndex < std::ssize(own->Presets))
        RememberPreset(*own, presetIndex);
    else
        Account::Instance().SetActivePreset(presetIndex);
    return true;
}

Engine::Routine ClientManager::PrepareMatch(bool canSelectPresets) {
    SetState(ClientState::PreparingMatch);
    _screens->ActivateGameInfoScreen(*_matchInfo, canSelectPresets, false);
    BattleAnalytics::SetMatchInfo(*_matchInfo);
    co_await Engine::Seconds(_matchInfo->matchType == Meta::MatchType::BattleRoyale ? 3 : 0.5f);

    const std::shared_ptr<const MatchInfo> match = _preparedMatch = _matchInfo;
    _activeLevel = LevelIdExtensions::GetData(Data::LevelId(match->LevelId));
    // Without a meta server the match comes from the battle server, which is connected already.
    if (!LaunchParams::WithoutMeta())
        StartNetwork(Vexnet::NetworkType::Client);
    co_await LoadLevel(false);
    if (!_battle) {
        ForceDisconnect(true);
        co_return;
    }
    OpenWorld(*match, false, &ClientManager::OnOnlinePreparation);
    const Stopwatch stopwatch;
    _battle->ClientSpawnBattleObjects(*match);
    _battleLoadingTimers.objects = stopwatch.Seconds();
    ReleaseWorld();
    _battle->ProcessMatchLoadingFinished(*match);
}

void ClientManager::OnOnlinePreparation() {
    Vexnet::WorldState& world = NetworkEnviroment::World();
    world.onPreparation.Remove(this, &ClientManager::OnOnlinePreparation);
    ReportLoading(_preparedMatch->MatchId);
    if (_preparedMatch->MatchId != _matchInfo->MatchId) {
        Engine::Log::Warning("MatchId change during {0}", Engine::EnumName(_state));
        Prepare(PrepareMatch(true));
        return;
    }
    WorldStateExtensions::PrepareComponents(world);
    if (_state != ClientState::PreparingMatch)
        Engine::Log::Error("World preparation finished in wrong state: {0} (expected {1})", Engine::EnumName(_state),
                           Engine::EnumName(ClientState::PreparingMatch));
    if (!LaunchParams::WithoutMeta()) {
        SetState(ClientState::WaitingMatchSession);
        return;
    }
    SetState(ClientState::WaitingForOtherPlayers);
    NetworkEnviroment::Client().SendLoadingFinishedMessage();
}

} // namespace Game
