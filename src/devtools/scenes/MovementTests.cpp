/*
 * Small components for trying out movement: one shows an object's speed, one drives a character's
 * animation and a following camera from the keyboard, and one throws bodies from a pool. Each
 * prepares its state in Awake or Start and then works from the engine's update calls. Their
 * references and settings are reflected fields, and most are used without a null check, so they
 * have to be filled in first.
 */
#include "devtools/scenes/MovementTests.h"

#include "characters/visual/CharacterHeroSkin.h"
#include "engine/animation/Animator.h"
#include "engine/base/Format.h"
#include "engine/input/Input.h"
#include "engine/physics/Rigidbody.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/UIText.h"
#include "engine/world/Time.h"
#include "ui/widgets/Tween.h"

#include <cmath>

using Engine::Input, Engine::Key, Engine::Vector3;

REFLECT(SpeedTest, Engine::Component, FIELD(_label))
REFLECT(CamTest, Engine::Component, FIELD(camTr), FIELD(targetTr), FIELD(charController), FIELD(heroSkin),
        FIELD(smoothAngle))
REFLECT(RigidbogyThrower, Engine::Component, FIELD(_template), FIELD(_maxInstancesAmount), FIELD(_initialThrowDelay),
        FIELD(_throwTimeInterval), FIELD(_throwVelocity), FIELD(_objectMass), FIELD(_objectScale))

void SpeedTest::Awake() {
    _prevPosition = WorldPosition();
}

void SpeedTest::Update() {
    // Without elapsed time the division below would fail. The previous position is kept, so
    // movement in such a frame counts towards the next reading.
    if (Engine::Time::DeltaTime() <= 0)
        return;
    const float speed = Vector3::Distance(WorldPosition(), _prevPosition) / Engine::Time::DeltaTime();
    // Rounds to hundredths: 3.14159 becomes 314.159, then 314, then 3.14.
    _speedInMetersPerSecond = std::nearbyint(speed * 100) / 100;
    _prevPosition = WorldPosition();
    _label->SetText(Engine::Format("{0:0.00} m/s", _speedInMetersPerSecond));
    _label->GetTransform().SetPositionAndRotation(WorldPosition() + Vector3(0, 0.7f, 0), {}); // however it tumbles
}

void CamTest::Start() {
    charAnim = targetTr->GetComponent<Engine::Animator>();
    charAnim->SetController(charController);
    charAnim->SetBool("isGrounded", true);
    Game::CharacterHeroSkin::Install(heroSkin, {}, *targetTr, nullptr, false);
}

void CamTest::LateUpdate() {
    camTr->SetPosition(targetTr->Position());
    // Each frame covers a share of the angle that is left. At 0.05, a difference of 90 degrees
    // shrinks by 4.5 in the first frame and by about 4.3 in the next. Only the yaw is applied,
    // which keeps the camera level when the character tilts.
    angleQ = Engine::Quaternion::Slerp(camTr->Rotation(), targetTr->Rotation(), smoothAngle);
    camTr->SetRotation(Engine::Quaternion::Euler(0, angleQ.Yaw(), 0));

    // The first key wins when both are held: W with S gives 1, S alone gives -0.5, and neither
    // gives 0.
    const auto axis = [](Key forward, float ahead, Key back, float behind) {
        return Input::GetKey(forward) ? ahead : Input::GetKey(back) ? behind : 0;
    };
    charAnim->SetFloat("speed", axis(Key::W, 1, Key::S, -0.5f));
    charAnim->SetFloat("strafe", axis(Key::D, 0.5f, Key::A, -0.5f));
    if (Input::GetKeyDown(Key::W))
        charAnim->SetBool("isCrouching", false);
    if (Input::GetKeyDown(Key::R))
        StartRoutine(Jump());
    if (Input::GetKeyDown(Key::U))
        camTr->SetLocalScale(Vector3(2, 2, 2)); // with the camera's place below it
    if (Input::GetKeyDown(Key::Y))
        camTr->SetLocalScale(Vector3(1, 1, 1));
}

// The height follows a parabola: 0 at the start, 0.75 at a quarter of the time, 1 at half and 0
// again at the end. The whole local position is set from the starting point, so the character
// stays in place sideways during the jump.
Engine::Routine CamTest::Jump() {
    const Vector3 ground = targetTr->LocalPosition();
    constexpr float height = 1;
    co_await Game::UI::Tween(0.6f, Game::UI::TweenClock::Scaled, [this, ground](float share) {
        targetTr->SetLocalPosition(ground + Vector3(0, height * 4 * share * (1 - share), 0));
    });
}

// All bodies are made up front and left inactive, so throwing never creates any. An amount of zero
// or less leaves the pool empty.
void RigidbogyThrower::Start() {
    for (int i = 0; i < _maxInstancesAmount; ++i) {
        Engine::Rigidbody& body = Engine::Instantiate(*_template, &GetTransform());
        Engine::Transform& place = body.GetTransform();
        place.SetLocalPosition({});
        place.SetLocalRotation({});
        place.SetLocalScale(Vector3(_objectScale, _objectScale, _objectScale));
        body.mass = _objectMass;
        body.SetObjectActive(false);
        _instances.push_back(&body);
    }
    _nextThrowTime = Engine::Time::Now() + _initialThrowDelay;
}

void RigidbogyThrower::FixedUpdate() {
    if (Engine::Time::Now() <= _nextThrowTime || _instances.empty())
        return;
    // The interval counts from this throw and not from the time it was due, so a late throw isn't
    // followed by a burst.
    _nextThrowTime = Engine::Time::Now() + _throwTimeInterval;
    Throw();
}

void RigidbogyThrower::Throw() {
    // Bodies are taken in turn: with three of them the indices run 0, 1, 2, 0. The fourth throw
    // takes the first body back, wherever it is, so its position, spin and velocity are all set
    // anew.
    Engine::Rigidbody& body = *_instances[_nextInstanceThrowIndex];
    _nextInstanceThrowIndex = (_nextInstanceThrowIndex + 1) % _instances.size();
    body.SetObjectActive(true);
    body.Teleport({WorldPosition(), GetTransform().Rotation()});
    body.angularVelocity = {};
    body.velocity = GetTransform().Forward() * _throwVelocity;
}
