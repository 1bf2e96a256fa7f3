#pragma once

#include "config/ids/Ids.h"
#include "engine/math/AnimationCurve.h"
#include "weapons/missiles/AbstractMissile.h"

#include <deque>

namespace Vexnet {
class SyncFloatVarComponent;
}

namespace Game {

class TriggerExplodableComponent;

// A barrier that grows where it was put, stands for its time and goes.
class Obstacle : public AbstractMissile {
    REFLECTED(Obstacle)

public:
    // Of all obstacles that stand now: what bots must walk around.
    static const std::vector<Engine::Collider*>& CarvesColliders();

    virtual void Activate();
    virtual void Deactivate();

    void OnSpawn(Character* owner) override;
    void OnEnable() override;
    void OnDisable() override;
    void OnFixedUpdateEvent() override;
    void OnLateUpdateEvent() override;

protected:
    bool IsActivated() const { return _isActivated; }

private:
    // By what nothing halts, a train or a tank.
    bool IsRunOver() const;
    void SetScale(float scale);
    void ShowScale(float scale);
    void Grow();

    float _lifeTime = 0;       // seconds
    float _activationTime = 0; // seconds
    float _startScale = 0;
    float _targetScale = 1;
    Engine::AnimationCurve _scaleCurve; // over the time of its growth
    Vexnet::SyncFloatVarComponent* _scaleSync = nullptr;
    bool _scaleX = true, _scaleY = true, _scaleZ = true; // the axes that grow
    bool _moveUpOnScale = false;
    float _moveUpSize = 3; // metres for a scale of 1
    bool _addToCarves = false;
    Engine::Collider* _carvesCollider = nullptr;

    bool _isActivated = false;
    float _lifeTimer = 0;
    float _activationTimer = 0;
};

// Throws everything into the air that comes on it.
class Jumppad : public Obstacle {
    REFLECTED(Jumppad)

public:
    void Activate() override;
    void Deactivate() override;
    void OnSpawn(Character* owner) override;
    void OnEnable() override;
    void OnFixedUpdateEvent() override;
    void OnTriggerEnterEvent(Engine::Collider& other) override;
    void OnTriggerStayEvent(Engine::Collider& other) override;
    void Awake() override;

private:
    struct Jump {
        Engine::Ref<Engine::Rigidbody> body;
        GameTime time;
    };
    // False for who was thrown a moment ago.
    bool Launch(Engine::Rigidbody* body);
    void ShowJump();
    void OnJumpTrigger(Vexnet::AbstractTriggerMessage& message);

    Engine::Collider* _triggerCollider = nullptr;
    Engine::Vector3 _jumpForce = {0, 10000, 10000}; // speeds: y away from the pad, z along the body's way
    Game::Explodable* _jumpExplodable = nullptr;
    TriggerExplodableComponent* _jumpTriggerExplodable = nullptr;

    std::deque<Jump> _affectedRbs; // these must wait a moment
};

// Lets things float that are above it.
class AntigravityFieldEmitter : public Obstacle {
    REFLECTED(AntigravityFieldEmitter)

public:
    void Activate() override;
    void Deactivate() override;
    void OnSpawn(Character* owner) override;
    void Init() override;
    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnFixedUpdateEvent() override;
    void OnTriggerEnterEvent(Engine::Collider& other) override;
    void OnTriggerExitEvent(Engine::Collider& other) override;

private:
    bool CanCapture(const Engine::Collider& collider) const;
    void Lift(Engine::Rigidbody& body) const;

    int _affectedObjectsLayerMask = 0;
    Engine::Collider* _triggerCollider = nullptr;
    Engine::SceneObject* _visualEffectTemplate = nullptr;
    float _maxHeight = 0; // where the curves end
    float _aerialDragXZ = 0;
    float _levitationForce = 0;
    float _levitationVelocityLimit = 0;
    Engine::AnimationCurve _levitationForceHeightDependency;
    Engine::AnimationCurve _levitationVelocityLimitToHeightDependency;
    Data::BuffId _rangeBuffId;

    Engine::Ref<Engine::SceneObject> _visualEffectInstance;
    std::vector<Engine::Ref<Engine::Rigidbody>> _capturedObjects; // once for each of their colliders
};

} // namespace Game
