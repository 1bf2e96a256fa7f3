#pragma once

#include "battle/props/SceneAnimations.h"
#include "engine/base/Event.h"
#include "engine/math/AnimationCurve.h"

#include <vector>

namespace Engine {
class Animator;
}

namespace Vexnet {
class SyncBoolVarComponent;
class SyncFloatVarComponent;
class SyncTransformComponent;
} // namespace Vexnet

namespace Game::ZombieMode {

// The platform that carries the players from floor to floor. It stands still: the shaft's walls run upwards past it and
// jump back by a floor, as often as there are floors to go. Others follow its synced parts.
class ZombieElevator : public Utils::FastBehaviour {
    REFLECTED(ZombieElevator)

public:
    enum class State { Down = 0, Standing = 1, Waiting = 2, ArrivingToTheFloor = 3 };

    // How it goes to the next floor.
    struct Trip {
        int floorsToGo = 1;
        float maxSpeed = 10; // metres per second
        float acceleration = 1;
    };
    // Seconds until it is there. The first trip begins at once, later ones after the wait.
    float SetupElevatorAndGetEstimatedArrivalTime(const Trip& trip, bool isFirst);
    float GetEstimatedArrivalTime() const;

    State CurrentState() const { return _state; }
    float GearSpeed() const; // as a share of the top speed
    // Puts the walls back to where a floor begins.
    void ResetPlatform();
    void OpenSpawnerDoor(int index);
    // Closes the doors, waits a moment and goes down.
    Engine::Routine LeaveFloor();

    void Awake() override;
    void OnFixedUpdateEvent() override;

    Engine::Event<> onFloorReached;

private:
    static constexpr float MIN_SPEED = 0.1f;
    static constexpr float LEAVE_FLOOR_TIME = 2.5f; // seconds

    void ServerUpdate();
    void UpdateElevatorSpeed();
    void RotateGears();
    void SetWallsHeight(float height);

    State _state = State::Down;
    Engine::Transform* _walls = nullptr;
    float _floorYValue = 0;
    float _resetYValue = 0; // at this height they jump back
    float _floorSize = 0;
    float _acceleration = 1;
    float _maxSpeed = 10;
    float _curSpeed = 0;
    std::vector<Engine::Transform*> _gears;
    float _maxGearSpeed = 0; // degrees per second
    std::vector<Engine::Animator*> _spawnPointDoorAnimators;
    Vexnet::SyncTransformComponent* _syncTransform = nullptr;
    Vexnet::SyncFloatVarComponent* _syncFloat = nullptr;
    Vexnet::SyncBoolVarComponent* _animatorsSyncBool = nullptr;
    int _floorsToGo = 1;
    float _distanceToGo = 0;
};

// It rumbles while it moves, and shakes those who stand on it.
class ZombieElevatorSound : public AbsractArenaObjectSound {
    REFLECTED(ZombieElevatorSound)

protected:
    void ServerUpdate() override;
    void OnStart() override;
    void OnLoop() override;
    void OnStop() override;

private:
    ZombieElevator* _elevator = nullptr;
    // 0: none.
    float _startShake = 0;
    float _loopShake = 0;
    float _stopShake = 0;
    float _stopShakeTimeMul = 1;
    Engine::AnimationCurve _shakeStopCurve;
    Engine::AnimationCurve _shakeStopPeriodCurve;
};

} // namespace Game::ZombieMode
