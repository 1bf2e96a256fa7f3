#pragma once

#include "battle/props/SceneAnimations.h"

#include <optional>

namespace Engine {
class ParticleSystem;
}

namespace Vexnet {
class SyncIntVarComponent;
}

namespace Game {

class AbstractActivationPoint;
class AbstractMissile;

namespace RocketsPlatform {

// One rocket of a platform. It explodes where it stands, and its shell flies off.
class Rocket : public Utils::FastBehaviour {
    REFLECTED(Rocket)

public:
    void Launch(float delay, float warmUpTime); // seconds

    void Awake() override;
    void OnUpdateEvent() override;

private:
    Engine::Routine LaunchRoutine(float delay, float warmUpTime);

    Engine::ClipPlayer* _launchAnimation = nullptr;
    Engine::ParticleSystem* _warmUpEffect = nullptr;
    Utils::AudioClipPlayer* _warmUpAudioPlayer = nullptr;
    Engine::SceneObject* _burntGroundEffect = nullptr;
    Vexnet::SyncBoolVarComponent* _syncEffects = nullptr;
    std::vector<AbstractMissile*> _missiles;
    bool _isWarmingUp = false; // which is shown
};

// A turntable with rockets. While the attackers hold its point it turns, and now and then one of them goes off. What is
// left goes off at the match's end.
class Platform : public Utils::FastBehaviour {
    REFLECTED(Platform)

public:
    enum class PlatformState : std::uint8_t { Idle = 0, Rotating = 1, Launching = 2, Pause = 3, Empty = 4 };

    AbstractActivationPoint* ControlPoint() const { return _controlPoint; }
    PlatformState State() const { return _state; }
    int RocketsLeft() const { return static_cast<int>(_rockets.size()); }

    void Awake() override;
    void OnFixedUpdateEvent() override;

protected:
    void SetState(PlatformState state);
    virtual void ProcessRocketLaunch();

    AbstractActivationPoint* _controlPoint = nullptr; // none until an event has given it one
    std::vector<Rocket*> _rockets;                    // that are left

private:
    bool IsPointTaken() const;
    void UpdateRotating();
    void Accelerate(float change); // degrees per second
    // What is left of the sector in the direction of the turn; none outside of it.
    std::optional<float> AngleLeft() const;
    void LaunchAll();

    // Where rockets go off: degrees of the turntable, from the one to the other, perhaps through 0.
    float _minAngleLimit = 0;
    float _maxAngleLimit = 360;
    bool _shouldRotateClockwise = true;
    // Degrees and seconds.
    float _maxAngularSpeed = 0;
    float _acceleration = 0;
    float _deceleration = 0;
    float _minRotationTime = 0;
    float _maxRotationTime = 0;
    float _pauseTime = 0;
    float _rocketLaunchDelay = 0;
    float _rocketLaunchWarmUpTime = 0;
    float _rocketLaunchDelayOnGameFinished = 0;
    float _rocketLaunchWarmUpTimeOnGameFinished = 0;

    PlatformState _state = PlatformState::Idle;
    float _angularSpeed = 0;
    float _timer = 0; // in the state
    float _rotationTime = 0;
    std::optional<float> _rotationEndTime;
};

// Over New Year a rocket goes off each time that the attackers have held the point long enough.
class RocketPlatformNY2022 : public Platform {
    REFLECTED(RocketPlatformNY2022)

public:
    void ApplyEventSettings(int rocketsAmount, AbstractActivationPoint& point);
    int RocketsAmount() const; // on all devices
    void ForcedLaunch();

protected:
    void ProcessRocketLaunch() override;

private:
    void SetRocketsAmount(int amount);
    void TellRocketsAmount();

    Vexnet::SyncIntVarComponent* _intSync = nullptr;
};

class PlatformSound : public AbsractArenaObjectSound {
    REFLECTED(PlatformSound)

protected:
    void ServerUpdate() override;

private:
    Platform* _platform = nullptr;
};

} // namespace RocketsPlatform
} // namespace Game
