#pragma once

#include "battle/BattlePlayer.h"
#include "battle/MatchResultHelper.h"
#include "characters/input/IInputHandler.h"
#include "core/frame/Singletons.h"
#include "session/MatchInfo.h"

namespace Game {

class LevelData;

// Carries the player from the wish to play to the result of the match.
class ClientManager : public Utils::SingletonCrossSceneAutoCreate<ClientManager> {
    REFLECTED(ClientManager)

public:
    enum class ClientState : std::int32_t {
        Idle = 0,
        IdleDuringMatch = 1,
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

    ClientState State() const { return _state; }
    ClientState PrevState() const { return _prevState; }
    ClientMode Mode() const { return _clientMode; }
    bool IsIdle() const { return _state == ClientState::Idle || _state == ClientState::IdleDuringMatch; }
    bool IsOfflineMatch() const { return _clientMode != ClientMode::Online; }
    bool IsTraining() const { return _clientMode == ClientMode::OfflineTraining; }
    bool CanLeaveMatch() const {
        return _state != ClientState::PlayingFinishedGame && _state != ClientState::WaitingGameResult &&
               _state != ClientState::WatchingGameResult;
    }
    bool WasIdleDuringMatch() const { return _wasIdleDuringMatch; }
    // None in a match that this device alone decides.
    const MatchInfo* CurrentMatchInfo() const { return _matchInfo.get(); }
    LevelData* ActiveLevel() const { return _activeLevel; }

    // A match that this device decides, against bots. With the scene loaded, the level is started by itself.
    void EnterOfflineMatch(Data::LevelId levelId, TeamId teamId, bool isSceneLoaded);
    void LeaveMatch();

    void SetInputHandler(IInputHandler* handler) { _inputHandler = handler; }

    void Update() override;
    void FixedUpdate() override;

    Engine::Event<> OnStateChanged;
    Engine::Event<Data::PatchId> OnPatchRecieved;
    // The result of a match that was played for itself.
    Engine::Event<const MatchResultsData&> OnTrainingFinished;

    bool IsMatchPlayed = false; // since the application started

private:
    void SetState(ClientState state);
    bool IsInBattle() const { return _state == ClientState::Playing || _state == ClientState::PlayingFinishedGame; }
    Engine::Routine StartOffline(BattleManager::Players players, bool isSceneLoaded);
    std::shared_ptr<const MatchInfo> ChooseMatchInfo(BattleManager::Players& players);
    void OnPreparation();
    void PatchReceiveCallback(Data::PatchId patchId);
    void UpdatePlaying();
    void OnGameFinished();
    void EndMatch();

    ClientState _state = ClientState::Idle;
    bool _wasIdleDuringMatch = false;
    ClientState _prevState = ClientState::Idle;
    float _timer = 0; // seconds in this state
    ClientMode _clientMode = ClientMode::Online;
    LevelData* _activeLevel = nullptr;
    std::shared_ptr<const MatchInfo> _matchInfo;
    BattleLoadingTimers _battleLoadingTimers;
    Engine::Ref<BattleManager> _battle; // that of the match being played
    IInputHandler* _inputHandler = nullptr;
};

} // namespace Game
