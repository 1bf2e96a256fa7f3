#pragma once

#include "config/ids/Ids.h"
#include "engine/math/Quaternion.h"
#include "engine/scene/Component.h"

#include <string>
#include <vector>

namespace Engine {
class Animator;
class AnimatorController;
class Rigidbody;
class UIText;
} // namespace Engine

// Shows how fast its object moves.
class SpeedTest : public Engine::Component {
    REFLECTED(SpeedTest)

public:
    void Awake() override;
    void Update() override;

private:
    float _speedInMetersPerSecond = 0; // to two decimals
    Engine::Vector3 _prevPosition;
    Engine::UIText* _label = nullptr;
};

// Looks at a character from behind and has it walk by keys: W, S, A and D move its animation, Y and U bring the camera
// near and far.
class CamTest : public Engine::Component {
    REFLECTED(CamTest)

public:
    void Start() override;
    void LateUpdate() override;

private:
    Engine::Routine Jump();

    Engine::Transform* camTr = nullptr;
    Engine::Transform* targetTr = nullptr;
    Engine::AnimatorController* charController = nullptr;
    Data::HeroSkinId heroSkin; // that the character wears
    float smoothAngle = 0.05f; // the share of the way that the camera turns in a frame

    Engine::Animator* charAnim = nullptr;
    Engine::Quaternion angleQ;
};

// Throws the same few bodies over and over.
class RigidbogyThrower : public Engine::Component {
    REFLECTED(RigidbogyThrower)

public:
    void Start() override;
    void FixedUpdate() override;

private:
    void Throw();

    Engine::Rigidbody* _template = nullptr;
    int _maxInstancesAmount = 0;
    float _initialThrowDelay = 0; // seconds
    float _throwTimeInterval = 0; // seconds
    float _throwVelocity = 15;    // metres per second
    float _objectMass = 10;
    float _objectScale = 1;

    std::vector<Engine::Rigidbody*> _instances;
    std::size_t _nextInstanceThrowIndex = 0;
    double _nextThrowTime = 0;
};
