/*
 * Drives the client through a match as a state machine, from idle through search, connection and
 * start to play and result. SetState changes the state and restarts _timer, and Update then
 * handles the network, the timer and the state in that order. Events of the meta server and
 * changes of the player's id feed the same states. In play, the input goes straight into an
 * offline battle or as messages to the server.
 */
#include "session/ClientManager.h"

#include "account/Account.h"
#include "analytics/BattleAnalytics.h"
#include "analytics/PresetData.h"
#include "battle/BattlePlayer.h"
#include "battle/BattleUIHelper.h"
#include "battle/MatchResultHelper.h"
#include "battle/tutorial/TutorialLogic.h"
#include "battle_net/BuiltInMessages.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/NetworkInfo.h"
#include "battle_net/TimeManager.h"
#include "battle_net/peers/ClientEntity.h"
#include "battle_net/sync/WorldState.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "characters/InputLogic.h"
#include "characters/input/IInputHandler.h"
#include "characters/input/PlayerActionInput.h"
#include "characters/visual/CreativeMode.h"
#include "content/battle/MissionType.h"
#include "core/frame/FramerateCounter.h"
#include "core/settings/LocalSettings.h"
#include "core/startup/LaunchParams.h"
#include "core/text/TextsManager.h"
#include "engine/base/Log.h"
#include "engine/world/Application.h"
#include "engine/world/Time.h"
#include "meta/ServerConnection.h"
#include "meta/messages/AccountMessages.h"
#include "meta/messages/EconomyMessages.h"
#include "meta/messages/MatchMessages.h"
#include "meta/messages/MatchResults.h"
#include "meta/messages/SocialMessages.h"
#include "session/AuthData.h"
#include "session/GameServerConfig.h"
#include "session/InputMessages.h"
#include "session/ServerRespawnState.h"
#include "social/Group.h"

namespace Game {

using Utils::Analitycs::BattleAnalytics, Utils::Analitycs::PresetData;
using Vexnet::NetworkEnviroment;

REFLECT(ClientManager, Engine::Component)

ClientManager::ClientManager() = default;
ClientManager::~ClientManager() = default;

std::string ClientManager::PlayerSessionId() const {
    // An empty id stands for having no session.
    return _matchSession ? _matchSession->playerSessionId : std::string();
}

namespace {

// Whose first login comes while he plays alone goes on under the id that the server gives him. Where boxes have loot
// for each player, his is known by the old one until the end.
void RenameLocalPlayer(const BattleManager& battle) {
    if (battle.MissionType() == MissionType::ZombieMode || battle.MissionType() == MissionType::BattleRoyale)
        return;
    const std::string& id = Account::Instance().PlayerId();
    // Takes everyone who isn't a bot for the local player, so it may run only where he is the one
    // human. The caller checks for training.
    for (const auto& player : battle.GetPlayers())
        if (!player->isBot)
            player->id = id;
    // The battle logic holds an id of its own beside the player's, and the two have to change
    // together.
    for (const Character* character : battle.Characters())
        if (character->Player && !character->Player->isBot)
            character->battleLogic->playerId = id;
    ServerRespawnState::SendUpdateRespawnStateForAll();
}

} // namespace

void ClientManager::Awake() {
    SingletonCrossSceneAutoCreate::Awake();
    // Whoever looks elsewhere is away, too.
    Engine::Application::OnFocusChanged().Add(this, [this](bool hasFocus) { OnApplicationPause(!hasFocus); });
    // Without a meta server only the focus handler above is needed.
    if (LaunchParams::WithoutMeta())
        return;
    Account::OnPlayerIdChanged().Add(this, [this] {
        if (_battle && IsTraining() && !IsIdle())
            RenameLocalPlayer(*_battle);
        // SetState may still turn this Idle back into IdleDuringMatch if _isAwaitedElsewhere has
        // been set meanwhile.
        if (_state == ClientState::IdleDuringMatch) // which waits for who played here before
            SetState(ClientState::Idle);
        _matchmaking.secret.clear();
    });
    Meta::ServerConnection::OnConnect().Add(this, &ClientManager::OnMetaServerConnect);
    Meta::ServerConnection::OnDisconnect().Add(this, &ClientManager::OnMetaServerDisconnect);
    // The connection may exist before this component wakes, so its handlers are registered right
    // away instead of at the next connect.
    if (Meta::ServerConnection::HasInstance())
        ListenToMetaServer();
}

void ClientManager::ListenToMetaServer() {
    Meta::ServerConnection& meta = *Meta::ServerConnection::Instance();
    // One handler stands for the whole set, because they are registered together below. A repeated
    // call does nothing, so a further handler belongs after this test, not before it.
    if (meta.HasEventHandler<Meta::MatchReadyEvent>())
        return;
    meta.RegisterEventHandler<Meta::AccountChangedEvent>(
        [](Meta::AccountChangedEvent& event) { Account::Instance().Init(event.account, true); });
    meta.RegisterEventHandler<Meta::PotentialMatchCreatedEvent>({this, &ClientManager::HandlePotentialMatchCreated});
    meta.RegisterEventHandler<Meta::MatchReadyEvent>({this, &ClientManager::HandleMatchReady});
    meta.RegisterEventHandler<Meta::MatchDoneEvent>({this, &ClientManager::HandleMatchDone});
    meta.RegisterEventHandler<Meta::MatchmakingStartedEvent>({this, &ClientManager::HandleMatchmakingStarted});
    meta.RegisterEventHandler<Meta::MatchmakingCancelledEvent>({this, &ClientManager::HandleMatchmakingCancelled});
    meta.RegisterEventHandler<Meta::MatchmakingFailedEvent>({this, &ClientManager::HandleMatchmakingFailed});
    meta.RegisterEventHandler<Meta::GroupInviteEvent>(
        [](Meta::GroupInviteEvent& event) { Group::Instance().HandleGroupInviteEvent(event); });
    meta.RegisterEventHandler<Meta::GroupKickEvent>([](Meta::GroupKickEvent& event) {
        // A squad of one ends, too, once his mates are gone or don't come. Nobody has removed its leader.
        const std::string leader = Group::Instance().LeaderId();
        // The leader's id is read before this call changes the group, since the test below needs
        // the one who led it until now.
        Group::Instance().KickGroup(event.groupId);
        if (leader != Account::Instance().PlayerId())
            Group::Instance().TellExclusion(leader);
    });
}

// A long absence makes the player's return a new session.
void ClientManager::OnApplicationPause(bool isPaused) {
    // Loss of focus and a pause both arrive here, and the second report must not restart the
    // absence: focus lost at 100 and a pause at 130 count from 100. In the same way only the first
    // sign of return is measured.
    if (isPaused == std::exchange(_clientIsPaused, isPaused))
        return;
    const double now = Engine::Time::UtcNow();
    if (isPaused)
        _pauseTime = now;
    else if (now - _pauseTime >= CLIENT_PAUSE_THRESHOLD)
        LocalSettings::Instance().SetSessionsCount(LocalSettings::Instance().SessionsCount() + 1);
}

void ClientManager::SetState(ClientState state) {
    // The flag is used up by one step to Idle, which becomes IdleDuringMatch; the next request for
    // Idle goes through. This stands before the comparison so that the state that really follows
    // is compared.
    if (state == ClientState::Idle && std::exchange(_isAwaitedElsewhere, false))
        state = ClientState::IdleDuringMatch;
    // Setting the present state again raises no event and leaves _timer running, so it doesn't
    // prolong a wait.
    if (state != _state) {
        _wasIdleDuringMatch |= _state == ClientState::IdleDuringMatch;
        // _timer still holds the length of the search here, so this has to come before the reset
        // below.
        if (_state == ClientState::SearchingMatch)
            BattleAnalytics::SetMatchmakingTime(_timer);
        _prevState = _state;
        _timer = 0;
        _state = state;
        // What is said of the search or asked of the match has no end otherwise once that is over.
        if (_prevState == ClientState::SearchingMatch || _state == ClientState::PlayingFinishedGame)
            _screens->HideDialog();
        // Raised last, so that listeners find the new state, the previous one and a timer at zero.
        // A listener may call SetState itself; the log line below then names the state that this
        // led to.
        OnStateChanged.Raise();
    }
    Engine::Log::Info("New client state = {0}", Engine::EnumName(_state));
}

bool ClientManager::IsPlayingOnlineMatch() const {
    // Relies on the order of the values in ClientState: whatever lies between these two counts as
    // a match. A new state has to be put in the fitting place, here and for the range in
    // UpdateState. A spectator isn't playing.
    return _clientMode == ClientMode::Online && _state >= ClientState::PreparingMatch &&
           _state <= ClientState::WaitingGameResult && !LocalSettings::Instance().IsSpectator;
}

void ClientManager::LogWrongState(std::string_view event) const {
    Engine::Log::Error("Received {0} event in wrong state = {1}", event, Engine::EnumName(_state));
}

void ClientManager::Update() {
    // Data is received before the state is judged, so a message that moves the state on in this
    // frame comes ahead of the timeout.
    if (NetworkEnviroment::IsActive())
        UpdateNetwork();
    if (_matchmakingStartedEvent)
        FollowStartedMatchmaking();
    _timer += Engine::Time::DeltaTime();
    UpdateState();
    // UpdateState may have left the match, so whether there is still a network is asked again.
    if (NetworkEnviroment::IsActive() && NetworkEnviroment::IsClient())
        NetworkEnviroment::Client().Update();
    BattleAnalytics::SetFPS(Utils::FramerateCounter::Instance()->FPS());
    // The time after the end, in PlayingFinishedGame, doesn't count as life.
    PresetData::TrackLife(_state == ClientState::Playing && _battle && _battle->IsLocalPlayerAlive());
}

void ClientManager::UpdateNetwork() {
    NetworkEnviroment::Info().InTraffic().Update(Engine::Time::DeltaTime());
    NetworkEnviroment::Info().OutTraffic().Update(Engine::Time::DeltaTime());
    NetworkEnviroment::TimeManager().Update();
    // An offline battle stops here: its clock above runs on, but there is no host to hear from.
    if (!NetworkEnviroment::IsClient() || !NetworkEnviroment::Client().IsHostInited())
        return;
    NetworkEnviroment::Client().ReceiveData();
    // What has just been received may end the battle or the connection, so both are asked about
    // before anything is sent.
    if (!IsInBattle() || !NetworkEnviroment::IsActive())
        return;
    auto latency = Vexnet::GetMessage<Vexnet::LatencyInfoMessage>();
    latency->clientTime = NetworkEnviroment::Now().InMilliseconds();
    // A lost one isn't worth sending again, since the next frame sends a newer time.
    NetworkEnviroment::Client().SendMessage(std::move(latency), Vexnet::UDPSendType::Unreliable);
}

void ClientManager::UpdateState() {
    const GameServerConfig& config = GameServerConfig::Instance();
    // The match was over before he was there, or there again.
    const bool isOnTheWay = _state >= ClientState::WaitingMatchSession && _state <= ClientState::GameStartCountdown;
    // Stands before the switch, so that a result that is already there ends the wait instead of a
    // timeout.
    if (isOnTheWay && HasResult()) {
        ProcessMatchDone();
        return;
    }
    switch (_state) {
    case ClientState::WaitingMatchSession:
        WaitForMatchSession();
        break;
    case ClientState::ConnectingToGameServer:
        if (IsTimedOut(config.connectToGameServerTimeout, "Didn't connect to gameServer in {0} seconds")) {
            LeaveMatch();
            _screens->ShowDisconnectMessage();
        }
        break;
    case ClientState::WaitingMatchInfoWithoutMeta:
        // Takes the same way as a lost connection, with the state's name in the reason, while the
        // two waits below force the disconnect.
        if (IsTimedOut(config.waitMatchInfoWithoutMetaTimeout, "Didn't receive maitchInfo in {0} seconds"))
            HandleGameServerDisconnect(Engine::Format("Timeout: {0}", Engine::EnumName(_state)), {});
        break;
    case ClientState::WaitingForOtherPlayers:
        if (IsTimedOut(config.waitForOtherPlayersTimeout, "Didn't receive StartGame event in {0} seconds"))
            ForceDisconnect(true);
        break;
    case ClientState::GameStartCountdown:
        if (IsTimedOut(config.waitGameStartCountdownTimeout,
                       "Didn't receive gameStartCountdown command in {0} seconds"))
            ForceDisconnect(true);
        break;
    // A finished match still runs: UpdatePlaying keeps its world moving and ends it after the
    // configured time.
    case ClientState::Playing:
    case ClientState::PlayingFinishedGame:
        // UpdatePlaying uses _battle without a test of its own, so it may be called only from
        // within this check.
        if (_battle) {
            UpdatePlaying();
        } else {
            Engine::Log::Info("The match ends: another scene took the place of its level");
            EndMatch();
        }
        break;
    case ClientState::WaitingGameResult:
        WaitForGameResult();
        break;
    default:
        break;
    }
}

void ClientManager::FixedUpdate() {
    if (!NetworkEnviroment::IsActive())
        return;
    NetworkEnviroment::TimeManager().FixedUpdate();
    // The clock above goes on outside a battle, too, while the world steps only with one.
    if (IsInBattle() && _battle)
        NetworkEnviroment::World().FixedUpdate();
}

void ClientManager::UpdatePlaying() {
    NetworkEnviroment::World().Update();
    const Character* character = _battle->LocalCharacter();
    PlayerInput input{.direction = character ? character->input->Direction() : 0}; // nobody turns him
    PlayerActionInput actionInput;
    if (_inputHandler) {
        input = _inputHandler->GetPlayerInput();
        actionInput = _inputHandler->GetPlayerActionInput();
    }
    // Comes after the handler because it replaces what that gave: the character keeps his
    // direction, and no action is passed on.
    if (CreativeModeController::HasInstance() && CreativeModeController::Instance()->ShouldPlayerNotSendInput()) {
        input = {.direction = character ? character->input->Direction() : 0};
        actionInput = {};
    }
    // Offline, the battle is played out here with the input itself. Online, the input is sent away
    // and the battle is updated as a client's.
    if (NetworkEnviroment::IsOffline()) {
        _battle->UpdateOfflineBattle(input, actionInput);
    } else {
        _battle->UpdateClientBattle();
        _battle->BattleUIHelper().Update();
        // The dead send nothing, and a missing character has no input to set.
        if (character && _battle->IsLocalPlayerAlive()) {
            character->input->input = input; // the server moves him, but the player sees at once where to
            SendInput(input, actionInput);
        }
    }
    IsMatchPlayed = true;
    // An offline match shows its end by IsGameFinished, which is read here. As SetState leaves
    // Playing, this branch runs once for a match, and the timer starts at zero. The branch below
    // measures from then: with a duration of 5, OnGameFinished comes in the first frame past 5
    // seconds.
    if (_state == ClientState::Playing && NetworkEnviroment::IsOffline() && _battle->IsGameFinished) {
        SetState(ClientState::PlayingFinishedGame);
        // The tutorial is left out, so its result brings no training cash.
        if (_clientMode == ClientMode::OfflineTraining && !TutorialLogic::Current())
            KeepTrainingCash(_battle->MatchResultHelper()->GenerateMatchResult());
    } else if (const GameServerConfig& config = GameServerConfig::Instance();
               _state == ClientState::PlayingFinishedGame &&
               _timer > (TutorialLogic::Current() ? config.finishedTutorialDuration : config.finishedMatchDuration))
        OnGameFinished();
}

void ClientManager::SendInput(const PlayerInput& input, const PlayerActionInput& actionInput) {
    auto movement = Vexnet::GetMessage<PlayerInputMessage>();
    movement->input = input;
    // Movement is sent anew in every frame, so the next message makes up for a lost one.
    NetworkEnviroment::Client().SendMessage(std::move(movement), Vexnet::UDPSendType::Unreliable);
    // Frames without an action send no second message.
    if (actionInput.IsEmpty())
        return;
    auto action = Vexnet::GetMessage<PlayerActionInputMessage>();
    action->input = actionInput;
    // An action isn't repeated in the next frame by itself, so unlike movement it has to arrive.
    NetworkEnviroment::Client().SendMessage(std::move(action), Vexnet::UDPSendType::Reliable);
}

} // namespace Game
