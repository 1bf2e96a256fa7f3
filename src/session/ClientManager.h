#pragma once

#include "config/ids/Ids.h"
#include "core/frame/Singletons.h"
#include "engine/base/Event.h"
#include "guide/ISessionScreens.h"
#include "meta/MatchType.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Meta {
struct MatchDoneEvent;
struct MatchInfo;
struct MatchmakingCancelledEvent;
struct MatchmakingFailedEvent;
struct MatchmakingInfo;
struct MatchmakingStartedEvent;
struct MatchReadyEvent;
struct MatchSession;
struct PotentialMatchCreatedEvent;
} // namespace Meta

namespace Vexnet {
class BinaryStream;
struct NetworkErrorData;
enum class NetworkType;
} // namespace Vexnet

namespace Game {

class AuthData;
class BattleManager;
class GameResultMessage;
class GameStartCountdownMessage;
class IInputHandler;
class LevelData;
class StartGameMessage;
struct MatchInfo;
struct MatchResultsData;
struct PlayerActionInput;
struct PlayerInput;
enum class TeamId : std::int32_t;

// Carries the player from the wish to play to the result of the match: looks for a match, loads its level, joins the
// battle server or plays without one, and waits for what the meta server makes of it.
class ClientManager : public Utils::SingletonCrossSceneAutoCreate<ClientManager> {
    REFLECTED(ClientManager)

public:
    enum class ClientState : std::int32_t {
        Idle = 0,
        IdleDuringMatch = 1, // the meta server has a match for the player, who isn't in it
        EnteringOfflineMatch = 2,
        SearchingMatch = 3,
        PreparingMatch = 4,
        WaitingMatchSession = 5,
        ConnectingToGameServer = 6,
        WaitingMatchInfoWithoutMeta = 7,
        WaitingForOtherPlayers = 8,
        GameStartCountdown = 9,
        Playing = 10,
        PlayingFinishedGame = 11,
        WaitingGameResult = 12,
        WatchingGameResult = 13
    };
    // Decided by a battle server; by this device, for the meta server; by this device alone.
    enum class ClientMode : std::int32_t { Online = 0, Offline = 1, OfflineTraining = 2 };
    // Of the current match, in seconds.
    struct BattleLoadingTimers {
        double map = 0;
        double objects = 0;
    };

    static constexpr int CLIENT_PAUSE_THRESHOLD = 300; // seconds

    ClientManager();
    ~ClientManager() override;

    static bool IsCreated() { return HasInstance(); }
    ClientState State() const { return _state; }
    ClientState PrevState() const { return _prevState; }
    ClientMode Mode() const { return _clientMode; }
    bool IsIdle() const { return _state == ClientState::Idle || IsMatchWaiting(); }
    // From the way into a match until its result is there.
    bool IsTakenByMatch() const { return !IsIdle() && _state != ClientState::WatchingGameResult; }
    bool IsMatchWaiting() const { return _state == ClientState::IdleDuringMatch; } // for the player, who has left it
    bool HasLeftMatch() const { return IsMatchWaiting() || _isAwaitedElsewhere; }  // also while he plays another one
    bool IsOfflineMatch() const { return _clientMode != ClientMode::Online; }
    bool IsTraining() const { return _clientMode == ClientMode::OfflineTraining; }
    bool IsPlayingOnlineMatch() const; // who only watches one can be called away
    bool CanLeaveMatch() const { return _state < ClientState::PlayingFinishedGame; }
    // Other servers end a search, and keep a match that has begun for whom it is for.
    static bool CanGiveUpMatches();
    // He has played a match to its end, and sees after the next connection what it brought, also in a later run.
    static bool IsResultAwaited();
    // Out of a match whose end he can't have heard of without a line.
    bool HasLostMatch() const { return _hasLostMatch; }
    bool WasIdleDuringMatch() const { return _wasIdleDuringMatch; }
    bool IsZombieModeActive() const { return _screens->IsInZombieMode(); } // in the menus
    bool IsStartingMatchmaking() const { return _isStartingMatchmaking; }
    // None in a match that this device alone decides.
    const MatchInfo* CurrentMatchInfo() const { return _matchInfo.get(); }
    LevelData* ActiveLevel() const { return _activeLevel; }
    // Of the newest match that the meta server had for the player.
    const LevelData* LevelWaiting() const { return _levelWaiting; }
    Meta::MatchType MatchType() const { return _matchmaking.matchType; }
    // By this code, at last.
    bool HasSearchedFor(std::string_view code) const;
    const std::string& SearchedCode() const { return _matchmaking.secret; }
    // Empty without a battle server.
    std::string PlayerSessionId() const;

    // The Play button. The callback is for a meta server that can't be reached.
    void HandleClientTryToStartMatchmaking(Meta::MatchType matchType, std::string_view customMatchmaking,
                                           Engine::Function<void()> onServerConnectionUseless);
    void EnterOnlineMatch(Meta::MatchType matchType, std::string_view matchmakingSecret);
    void EnterOnlineMatchAsSpectator(MatchInfo matchInfo, Meta::MatchSession matchSession);
    // A match that this device decides, against bots. With the scene loaded, the level is started by itself.
    void EnterOfflineMatch(Data::LevelId levelId, TeamId teamId, bool isSceneLoaded);
    // With which loadout the player begins, or comes back. False while nobody can be told.
    bool SelectPreset(int presetIndex);
    // Asks the player first.
    void TryLeaveMatch();
    void LeaveMatch(bool ignoreNextScreenTransition = false);
    // Who doesn't play is taken out of the match, and reads why once he is back.
    void RemoveIdler();
    void StopWatchingGameResult();
    bool HasUnseenResult() const;
    // What a match brought that ended without him. False when there is nothing to tell.
    bool ShowMissedResult();
    // Once the player goes on from a finished battle into the menus, which need its room.
    static void CloseLevel();

    void SetInputHandler(IInputHandler* handler) { _inputHandler = handler; }
    // None ends it.
    void SetScreens(ISessionScreens* screens) { _screens = screens ? screens : &_noScreens; }
    ISessionScreens& Screens() const { return *_screens; }
    bool HasScreens() const { return _screens != &_noScreens; }

    void Awake() override;
    void Update() override;
    void FixedUpdate() override;
    void OnApplicationPause(bool isPaused) override;

    Engine::Event<> OnStateChanged;
    Engine::Event<Data::PatchId> OnPatchRecieved;
    Engine::Event<const Meta::MatchDoneEvent&> OnMatchFinished;
    // Who fell early on the island, and has had his result, learns where the others came.
    Engine::Event<const Meta::MatchDoneEvent&> OnIslandPlaces;
    // The message is gone afterwards.
    Engine::Event<const GameResultMessage&> OnGameResultRecieved;
    // The result of a match that was played for itself.
    Engine::Event<const MatchResultsData&> OnTrainingFinished;
    // Whether it has brought its cash, will do so with the next connection, comes after those that are paid, or was one
    // in which he did nothing, or too little to have played it.
    enum class TrainingPay { Paid, Later, UsedUp, Unearned, Unfair };
    Engine::Event<TrainingPay, int> OnTrainingPaid;

    bool IsMatchPlayed = false;      // since the application started
    bool IsReturnedToBattle = false; // the player had left this match before
    int FinishedMatchesCount = 0;
    double GameStartCountdownReceivedTime = 0; // Unix time
    int GameStartCountdownDuration = 0;        // seconds

private:
    // What the meta server was asked for.
    struct Matchmaking {
        bool changeScreenOnFailure = false;
        std::string secret;
        Meta::MatchType matchType{};
    };
    struct OfflineMatch;

    void OnMetaServerConnect();
    void ListenToMetaServer();
    void SetState(ClientState state);
    void LogWrongState(std::string_view event) const;
    bool IsInBattle() const { return _state == ClientState::Playing || _state == ClientState::PlayingFinishedGame; }
    void UpdateNetwork();
    void UpdateState();
    void UpdatePlaying();
    void SendInput(const PlayerInput& input, const PlayerActionInput& actionInput);

    // The ways into a match, in ClientManagerPreparation.cpp.
    void BeginMatch(ClientMode mode, bool isWatched = false);
    void ForgetMatch();
    void Prepare(Engine::Routine preparation);
    void StartNetwork(Vexnet::NetworkType type);
    Engine::Routine LoadLevel(bool isSceneLoaded);
    void OpenWorld(const MatchInfo& match, bool hasRecordings, void (ClientManager::*onPreparation)());
    void ReleaseWorld();
    void ReportLoading(std::string_view matchId);
    Engine::Routine PrepareOfflineMatch();
    Engine::Routine StartOffline(OfflineMatch offline);
    std::shared_ptr<const MatchInfo> ChooseMatchInfo(OfflineMatch& offline);
    void OnOfflinePreparation();
    void PatchReceiveCallback(Data::PatchId patchId);
    Engine::Routine PrepareMatch(bool canSelectPresets);
    void OnOnlinePreparation();

    // In ClientManagerMatchmaking.cpp.
    void ConnectWithoutMeta();
    void StartMatchmaking(Matchmaking order);
    void HandleMatchmakingResponse(const Meta::MatchmakingInfo& answer);
    void RefuseMatchmaking(const Meta::MatchmakingInfo& answer);
    void LeaveGroupAndRetry();
    void KickAndRetry(std::vector<std::string> playerIds);
    void HandleMatchmakingStarted(Meta::MatchmakingStartedEvent& event);
    void FollowStartedMatchmaking();
    void HandleMatchmakingCancelled(Meta::MatchmakingCancelledEvent& event);
    void HandleMatchmakingFailed(Meta::MatchmakingFailedEvent& event);
    bool IsForLater(bool hasMatch);
    void StopMatchmaking();
    void HandlePotentialMatchCreated(Meta::PotentialMatchCreatedEvent& event);
    void HandleMatchReady(Meta::MatchReadyEvent& event);
    bool NeedToRestartPreparation(std::string_view matchId) const;
    void SetMatch(const Meta::MatchInfo& match);

    // In ClientManagerConnection.cpp.
    void StartClient(std::string_view playerSessionId, std::string_view serverIp, int serverPort);
    void ConnectViaProxy();
    void WaitForMatchSession();
    void OnGameServerConnect();
    void OnAuthMessageSent();
    void OnGameServerDisconnect();
    void OnNetworkError(const Vexnet::NetworkErrorData& error);
    void HandleGameServerDisconnect(std::string_view reason, std::string_view operation);
    void Reconnect(std::string_view reason, std::string_view operation);
    // Whether the state has lasted so long, which is then logged.
    bool IsTimedOut(float limit, std::string_view message) const;

    // In ClientManagerMessages.cpp.
    bool HandleBattleMessage(Vexnet::BinaryStream& stream, int msgType, int lastMsgType, int packetTime);
    void HandleGameStartCountdown(const GameStartCountdownMessage& message);
    void HandleStartGame(const StartGameMessage& message);
    void HandleGameResult(const GameResultMessage& message);
    void HandleMatchDocument(const std::vector<std::uint8_t>& bytes);

    // In ClientManagerResults.cpp.
    void OnGameFinished();
    static void KeepTrainingCash(const MatchResultsData& result);
    void ClaimTrainingCash(const MatchResultsData& result);
    static void AwaitResult(bool isAwaited);
    void EndMatch();
    void LeaveByChoice();
    static constexpr const char* leftMatch = "left_match"; // kept by its id: he could still play, and didn't want to
    void ForceDisconnect(bool showDisconnectMessage);
    void WaitForGameResult();
    bool HasResult() const;
    void HandleMatchDone(Meta::MatchDoneEvent& event);
    void ProcessMatchDone();
    void OnMetaServerDisconnect(std::uint16_t code);
    void TellWhyClosed(std::uint16_t code);

    ClientState _state = ClientState::Idle;
    bool _wasIdleDuringMatch = false;
    bool _isMatchKnown = false;       // to the meta server, as far as it has told since the last login
    bool _isAwaitedElsewhere = false; // by the meta server's match, while he plays one of this device or watches
    bool _hasLostMatch = false;
    ClientState _prevState = ClientState::Idle;
    float _timer = 0; // seconds in this state
    ClientMode _clientMode = ClientMode::Online;
    LevelData* _activeLevel = nullptr;
    const LevelData* _levelWaiting = nullptr;
    std::shared_ptr<const MatchInfo> _matchInfo;
    std::shared_ptr<const MatchInfo> _preparedMatch; // whose level is there, or loads
    std::unique_ptr<Meta::MatchSession> _matchSession;
    BattleLoadingTimers _battleLoadingTimers;
    Engine::Ref<BattleManager> _battle; // that of the match being played
    IInputHandler* _inputHandler = nullptr;
    ISessionScreens _noScreens;
    ISessionScreens* _screens = &_noScreens;

    Matchmaking _matchmaking;
    bool _isStartingMatchmaking = false;
    std::unique_ptr<Meta::MatchmakingStartedEvent> _matchmakingStartedEvent; // waits until it can be handled
    bool _isMatchmakingStartedEventObsolete = false;                         // the meta server has been away since
    std::unique_ptr<Meta::MatchDoneEvent> _matchDoneEvent;
    bool _isRemovalUnread = false; // why he isn't in his match any more

    std::unique_ptr<AuthData> _authData; // needed until the connection stands
    bool _isReconnecting = false;
    int _successiveReconnectsCount = 0; // in this match
    bool _shouldConnectViaProxy = false;
    int _proxyQuery = 0; // the newest one; answers to older ones don't count

    double _pauseTime = 0; // Unix time
    bool _clientIsPaused = false;
};

} // namespace Game
