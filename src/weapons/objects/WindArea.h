#pragma once

#include "core/frame/FastBehaviour.h"
#include "engine/math/AnimationCurve.h"
#include "engine/object/Ref.h"
#include "engine/physics/Body.h"

#include <limits>
#include <vector>

namespace Engine {
class BoxCollider;
class Rigidbody;
} // namespace Engine

namespace Game {

class Character;
class ColliderMaterial;

// A space in which the wind pushes bodies and characters and blows gas away.
class WindArea : public Utils::FastBehaviour {
    REFLECTED(WindArea)

public:
    Engine::Vector3 WindDirection() const;
    Engine::BoxCollider* BoxCollider() const { return _boxCollider; }
    const Engine::Vector3& AdditionalBlowArea() const { return _additionalBlowArea; }

    void Awake() override;
    void OnFixedUpdateEvent() override;
    void OnTriggerEnterEvent(Engine::Collider& other) override;
    void OnTriggerExitEvent(Engine::Collider& other) override;

private:
    struct Blown {
        Engine::Ref<Engine::Collider> collider;
        Engine::Ref<Engine::Rigidbody> body;
    };

    void OnMaterialSwitched(ColliderMaterial* material, bool isActive);
    void BlowGas() const;
    void Push(Engine::Rigidbody& body) const;
    float ForceAt(const Engine::Vector3& place) const; // a share

    Engine::BoxCollider* _boxCollider = nullptr; // none: the one beside it
    float _windForce = 0;
    float _characterWindForce = 0.15f; // metres per second in each step
    Engine::ForceMode _forceMode = Engine::ForceMode::Force;
    float _maxAcceleration = std::numeric_limits<float>::infinity(); // of light bodies, in metres per second squared
    float _maxVelocitySqr = 72;                                      // what flies faster with the wind is not pushed
    float _ignoreVelocityLimitAngle = 0;
    float _windDirection = 0;                        // degrees from the area's right side, to its front
    Engine::AnimationCurve _windForceReductionCurve; // over the area's length; without keys the force is the same
    int _gasMask = -1;
    float _gasCheckTimer = 0.3f; // seconds
    float _gasBlowForceThreshold = 0.3f;
    Engine::Vector3 _additionalBlowArea;

    float _curTimer = 0;
    std::vector<Blown> _bodies;
    std::vector<Engine::Ref<Character>> _characters;
};

} // namespace Game
