/*
 * Moves the body by the animator's steps plus a push that fades, and keeps the capsule fitted to
 * the limbs. AnimatorMoveEvent normally moves at once; in the prototype mode it only stores the
 * step, which ServerUpdate scales to the fixed step and applies. ServerUpdate also measures the
 * depth of a fall, passes it to the animator and kills the character when it reaches the
 * threshold.
 */
#include "characters/ControllerLogic.h"

#include "battle/BattlePlayer.h"
#include "battle_net/NetworkEnviroment.h"
#include "characters/AnimatorLogic.h"
#include "characters/Character.h"
#include "characters/CharacterConstraint.h"
#include "characters/PhysicsBasedCharacterController.h"
#include "characters/controllable/ControllableLogic.h"
#include "characters/weapon/WeaponLogic.h"
#include "content/battle/BattleSettings.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/world/Time.h"
#include "weapons/AbstractWeapon.h"
#include "weapons/damage/ColliderMaterial.h"

#include <algorithm>
#include <cmath>

namespace Game::CharacterLogic {

using Engine::Vector3;
using Vexnet::NetworkEnviroment;

REFLECT(ControllerLogic, AbstractLogic, FIELD(_damageReceiverMaterial), FIELD(_boundingLimbsY),
        FIELD(_controllerUpdateSizeEpsilon), FIELD(_drag), FIELD(_gravityThreshold), FIELD(_altitudeThresholdToDeath),
        FIELD(_smokeMask), FIELD(_smokeCheckRadius), FIELD(_usePrototypeFramerateIndependentMovement))

void ControllerLogic::OnStart(int&) {
    if (_c->IsClientBehaviour() && _c->PBController())
        _c->PBController()->SetEnabled(false);
}

void ControllerLogic::OnDeath(const Health::DeathInfo&) {
    if (!NetworkEnviroment::IsHost())
        return;
    // Lets UpdateCharacterSize fit the capsule again, should something have locked the height
    // while he lived.
    IsHeightLocked = false;
    if (_c->Constraint())
        _c->Constraint()->SetParent(nullptr, 0);
}

void ControllerLogic::OnRevive() {
    if (!NetworkEnviroment::IsHost())
        return;
    // Neither a push nor the depth of a fall from before his death may carry over into the new
    // life.
    _velocity = {};
    _altitude = 0;
    if (PhysicsBasedCharacterController* body = _c->PBController()) {
        body->SetEnabled(true);
        body->ForceStopMovement(); // he fell or ran when he died
    }
}

bool ControllerLogic::IsInSmoke() const {
    const PhysicsBasedCharacterController* body = _c->PBController();
    // The capsule's centre is local and has to be turned into a world position; without a
    // controller the character's own position serves.
    const Vector3 center =
        body ? body->Capsule()->GetTransform().TransformPoint(body->Capsule()->Center()) : _c->WorldPosition();
    return Engine::Physics::CheckSphere(center, _smokeCheckRadius, {.layers = static_cast<std::uint32_t>(_smokeMask)});
}

void ControllerLogic::MoveBy(const Vector3& step) {
    if (PhysicsBasedCharacterController* body = _c->PBController())
        body->Move(step);
    // Counts the horizontal part of the step asked for, not the way really covered: a step of (3,
    // 2, 4) adds 5.
    if (_c->Player && _c->Player->CurrentStats())
        _c->Player->CurrentStats()->DistanceTravelledWalking += std::hypot(step.x, step.z);
}

// The animation of getting in or out leads the character; inside, the controllable carries it.
void ControllerLogic::FollowControllable(bool isLed) {
    Engine::Transform& body = _c->GetTransform();
    if (isLed) {
        _velocity = {};
        body.SetPosition(_c->Animator()->RootPosition());
    }
    body.SetRotation(_c->Animator()->RootRotation());
    // _lastPosition still holds the place from the previous animator step, because
    // AnimatorMoveEvent renews it only after this call.
    if (_c->InsideControllable() && _c->Player && _c->Player->CurrentStats())
        _c->Player->CurrentStats()->DistanceTravelledDriving += Vector3::Distance(body.Position(), _lastPosition);
}

void ControllerLogic::FadePush(float dt) {
    // With a drag of 3 and a step of 0.02 s, 0.94 of the push is left. The clamp makes a step
    // longer than a third of a second stop the push instead of turning it round.
    const float left = Engine::Mathf::Clamp01(1 - _drag * dt);
    _velocity.x *= left;
    _velocity.z *= left;
}

void ControllerLogic::AnimatorMoveEvent(float dt) {
    const Vector3& delta = _c->Animator()->DeltaPosition();
    if (_usePrototypeFramerateIndependentMovement) {
        _lastAnimatorDeltaTime = dt;
        _lastAnimatorDeltaPosition = delta;
        return;
    }
    const Controllable* seat = _c->CurrentControllable();
    const bool movesByItself = !seat || seat->HasProperty(Controllable::Property::UseCharacterController);
    // The animator's delta is already a distance, while the push is a speed and must be multiplied
    // by the step.
    if (movesByItself)
        MoveBy(delta + _velocity * Engine::Time::FixedDeltaTime());
    // He is led only on the way into or out of a seat that carries him; once inside, just his
    // rotation is taken from the animation.
    if (seat)
        FollowControllable(!movesByItself && !_c->InsideControllable());
    _lastPosition = _c->WorldPosition();
    FadePush(dt);
}

void ControllerLogic::ServerUpdate(bool fullUpdate) {
    UpdateAltitude();
    if (fullUpdate)
        UpdateCharacterSize();
    // Also guards the division below against an animator step of no length.
    if (!_usePrototypeFramerateIndependentMovement || _lastAnimatorDeltaTime <= 0)
        return;
    const float step = Engine::Time::FixedDeltaTime();
    MoveBy(_lastAnimatorDeltaPosition * (step / _lastAnimatorDeltaTime) + _velocity);
    FadePush(step);
}

void ControllerLogic::UpdateAltitude() {
    const float altitude = FindAltitude();
    // The distance to the ground shrinks during a fall, so the greatest one is kept: 5, then 4,
    // then 2 stays 5. Exactly 0 means no fall and starts afresh.
    _altitude = altitude == 0 ? 0 : std::max(_altitude, altitude);
    if (_altitude >= _altitudeThresholdToDeath)
        _c->Health()->SetValue(0, {_c, DamageType::Physics});
    _c->Animator()->SetFloat(_c->animatorLogic->altitudeParam.Id(), _altitude);
}

// How deep the character falls now; 0 when it does not fall.
float ControllerLogic::FindAltitude() const {
    const PhysicsBasedCharacterController* body = _c->PBController();
    const AbstractWeapon* weapon = _c->weapon->CurrentFireWeapon();
    const Controllable* seat = _c->CurrentControllable();
    // Each of these excuses him from falling. With the default threshold of -1 he must also sink
    // faster than 1 before it counts, and clients never measure.
    if ((seat && !seat->CanCharacterDieFromCollision()) || !body || body->IsGrounded() || body->IsUngroundedByForce ||
        NetworkEnviroment::IsClient() || body->Velocity().y >= _gravityThreshold ||
        (weapon && weapon->IgnoreAltitude()))
        return 0;
    const Engine::CapsuleCollider& capsule = *body->Capsule();
    const float radius = capsule.Radius();
    const Vector3 feet = _c->GetTransform().TransformPoint({capsule.Center().x, 0, capsule.Center().z});
    // The sphere starts two radii above the feet and stops one radius above the ground. With a
    // radius of 0.4 and ground 3 below the feet it travels 3.4, and taking off the radius gives 3
    // again.
    const auto ground = Engine::Physics::SphereCast(
        feet + Vector3::Up() * (2 * radius), radius, -Vector3::Up(), _altitudeThresholdToDeath,
        {static_cast<std::uint32_t>(BattleSettings::Instance().characterControllerCastLayer),
         Engine::TriggerQuery::Ignore});
    // Ground beyond the reach of the cast is not found, and this value then passes the death
    // threshold at once.
    constexpr float bottomless = 100000;
    constexpr float barelyFalling = 0.001f;
    // The lower bound keeps a fall close to the ground apart from the 0 that means none.
    return ground ? std::max(barelyFalling, ground->distance - radius) : bottomless;
}

void ControllerLogic::ClientUpdate() {
    // The host does this in its full ServerUpdate.
    if (NetworkEnviroment::IsClient())
        UpdateCharacterSize();
}

void ControllerLogic::UpdateCharacterSize() {
    if (!_c->PBController() || IsHeightLocked)
        return;
    // Without limbs only a ball is left.
    float lowest = std::numeric_limits<float>::infinity(), highest = -lowest;
    for (const Engine::Transform* limb : _boundingLimbsY) {
        // Measured in the character's own space, so neither his place nor a tilt of his transform
        // distorts the height.
        const float height = _c->GetTransform().InverseTransformPoint(limb->Position()).y;
        lowest = std::min(lowest, height);
        highest = std::max(highest, height);
    }
    Engine::CapsuleCollider& capsule = *_c->PBController()->Capsule();
    // With an empty list the difference is minus infinity, so the radius wins.
    const float height = std::max(capsule.Radius(), highest - lowest);
    // Spares the collider a rewrite for every tiny sway of the animation.
    if (std::abs(capsule.Height() - height) <= _controllerUpdateSizeEpsilon)
        return;
    // The feet stay where they are.
    Vector3 center = capsule.Center();
    // Shrinking from 1.8 to 1.2 lowers the centre by 0.3, which leaves the bottom at the same
    // height.
    center.y += (height - capsule.Height()) / 2;
    capsule.SetCenter(center);
    capsule.SetHeight(height);
}

} // namespace Game::CharacterLogic
