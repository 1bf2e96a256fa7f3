#pragma once

#include "engine/math/AnimationCurve.h"
#include "engine/math/Gradient.h"
#include "weapons/missiles/AbstractMissile.h"

namespace Engine {
class BoxCollider;
class TrailRenderer;
} // namespace Engine

namespace Vexnet {
class SyncBoolVarComponent;
class SyncIntVarComponent;
} // namespace Vexnet

namespace Game {

class BattleEntity;

// Explodes where it was last free when it hits something, however fast it flies and however thin that is.
class ImpactMissile : public AbstractMissile {
    REFLECTED(ImpactMissile)

public:
    void Init() override;
    void Awake() override;
    void OnTriggerEnterEvent(Engine::Collider& other) override { TryToExplode(other); }

protected:
    void ExplodeAtPrevPosition();
    // At the end of every step.
    void CheckWay();

private:
    bool IsOfMate(const Engine::Collider& collider) const;
    void TryToExplode(const Engine::Collider& collider);

    Engine::BoxCollider* _boxCollider = nullptr;
    int _castMask = 0;
    std::optional<Engine::Vector3> _prevPosition;
};

// Driven by a constant thrust.
class Rocket : public ImpactMissile {
    REFLECTED(Rocket)

public:
    void OnFixedUpdateEvent() override;

private:
    float _forceMult = 100;
    Engine::Vector3 _direction; // in its own space
};

// Flies as it was thrown for a moment and then steers towards a character.
class HomingMissile : public ImpactMissile {
    REFLECTED(HomingMissile)

public:
    // Before each launch: without one it vanishes at once.
    void SetTarget(Character* target) { _target = target; }
    static Character* GetTargetCharacter(const BattleEntity* entity);

    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnUpdateEvent() override;
    void OnFixedUpdateEvent() override;

private:
    void Steer();
    Engine::Vector3 AimPoint(const Engine::Vector3& target) const;

    float _homingLogicActivationDelay = 0; // seconds
    float _accelerationXZ = 10;            // metres per second squared
    float _accelerationY = 30;             // metres per second squared
    float _maxSpeed = 0;
    float _accelerationMaxDegradationMult =
        0.5f;                               // what is left of the accelerations after the time of their degradation
    float _accelerationDegradationTime = 1; // seconds
    float _heightAddScale = 2;              // it comes down on its target from above
    Engine::AnimationCurve _heightAddCurve;
    float _heightAddMaxDistance = 10;
    float _rotationSpeed = 0;                                  // degrees per second
    Vexnet::SyncBoolVarComponent* _effectEnabledVar = nullptr; // whether it steers
    Engine::SceneObject* _effect = nullptr;
    Engine::TrailRenderer* _trail = nullptr;
    Engine::Gradient _defaultTrailColor;
    Engine::Gradient _buffedTrailColor;
    Vexnet::SyncIntVarComponent* _trailColorVar = nullptr; // 1: the owner fires faster than usual
    float _deadTargetActivationRadius = 1.5f;

    Engine::Ref<Character> _target;
    bool _isFlyLogicActive = false;
    double _homingLogicActivationTime = 0;
    float _degradationTimer = 0;
};

} // namespace Game
