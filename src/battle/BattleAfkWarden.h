#pragma once

#include "engine/base/Event.h"
#include "engine/scene/Component.h"

#include <cstdint>

namespace Game {

class BattleManager;

// Watches over an online match on the player's device: who does nothing for long is warned, and then leaves the match.
class BattleAfkWarden : public Engine::Component {
    REFLECTED(BattleAfkWarden)

public:
    enum class PlayerAfkTimerState : std::uint8_t { Inactive = 0, AfkTimerActive = 1, KickTimerActive = 2 };

    // The living one, or null.
    static BattleAfkWarden* SpawnedInstance();
    // Null when the match needs none.
    static BattleAfkWarden* Spawn(Engine::Transform* parent);
    static void Despawn();

    // Whether the warning is to be seen, with the time that is left.
    static Engine::Event<bool>& OnWarning();
    float GetKickTimeLeft() const; // seconds
    bool IsKickTimerActive() const { return _activeTimerState == PlayerAfkTimerState::KickTimerActive; }

    // From the start of the battle on.
    void InitilizeListeners();
    void StartWatch() { InitilizeListeners(); }

    void Awake() override;
    void Update() override;
    void OnApplicationPause(bool paused) override;

private:
    static bool HasInput();
    void OnGameStart();
    void SetPlayerAlive(bool value);
    void StartTimer(PlayerAfkTimerState state);
    void ProcessAutokick();

    float _afkDuration = 60; // seconds
    float _kickDuration = 5;
    PlayerAfkTimerState _activeTimerState = PlayerAfkTimerState::Inactive;
    float _activeTimer = 0;
    bool _isPlayerAlive = false; // or else he chooses what to come back with
};

} // namespace Game
