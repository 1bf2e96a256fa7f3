/*
 * The ability moves between an idle and a holding state: while idle it keeps looking up what a use
 * would lift, a first use takes hold of that thing, and the next one throws it. In UpdateLogic
 * only the host searches and carries. The outcome lies in gravityData and syncData, from which
 * UpdateVisual drives the beams and the sound. SelectTarget changes the target together with the
 * shared list behind IsGrabbed. A throw, death, injury, a fall and an interruption all end in
 * ReleaseGrabbedObject, which sets the state back to idle.
 */
#include "abilities/concrete/HeavyLifterAbility.h"

#include "abilities/concrete/AbilityUtils.h"
#include "abilities/concrete/HeavyLifterTargets.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/NetworkIdentity.h"
#include "battle_net/sync/components/TriggerComponents.h"
#include "characters/AnimatorLogic.h"
#include "characters/Character.h"
#include "characters/FallLogic.h"
#include "characters/PhysicsBasedCharacterController.h"
#include "characters/visual/CharacterRagdoll.h"
#include "characters/visual/VisualLogic.h"
#include "core/audio/AudioClipPlayer.h"
#include "core/util/RandomUtils.h"
#include "engine/animation/Animator.h"
#include "engine/graphics/Sprite.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"
#include "engine/world/Time.h"
#include "weapons/damage/ColliderMaterial.h"
#include "weapons/damage/RigidbodyMaterial.h"
#include "weapons/special/GravityGunFx.h"

#include <algorithm>

namespace Game {

using Engine::Vector3;
using Utils::RandomUtils;
using Vexnet::NetworkEnviroment;

// The selectors are used without a null test, so both must be assigned. The loop sound may be
// absent, and the code that plays or stops it checks for that.
REFLECT(HeavyLifterAbility, AbstractAbility, FIELD(_grabIcon), FIELD(_throwIcon), FIELD(_throwVelocity),
        FIELD(_maxAcceleration), FIELD(_slowingFactor), FIELD(_verticalOffset), FIELD(_defaultForceMultiplier),
        FIELD(_grabbingForce), FIELD(_minDesiredDistance), FIELD(_maxDesiredDistance), FIELD(_angularVelocityMultCurve),
        FIELD(_grabTargetsSelector), FIELD(_charactersTargetSelector), FIELD(_aiCheckCooldown),
        FIELD(_usePropabilityWithoutObject), FIELD(_usePropabilityWithObject), FIELD(_activationAngle),
        FIELD(_minUseRadius), FIELD(_maxUseDistance), FIELD(_fxTemplate), FIELD(_fxTargetingTemplate),
        FIELD(_handOffset), FIELD(_loopActiveSound, Engine::MayBeMissing))
REFLECT(SyncHeavyLifterAbilityComponent, Vexnet::AbstractSyncComponent)

namespace {

// The objects that heavy lifters have picked, with what is below them.
Engine::WorldLocal<std::vector<Engine::Ref<Vexnet::NetworkIdentity>>> grabbedObjects;

} // namespace

// A thing counts from the moment it is targeted, not only once it is held, because
// FindGrabbableObject already enters it through SelectTarget. The entries are references that may
// have become empty, hence the test before the transform is read.
bool HeavyLifterAbility::IsGrabbed(const Engine::Component& part) {
    return std::ranges::any_of(*grabbedObjects, [&](const auto& object) {
        return object && part.GetTransform().IsChildOf(object->GetTransform());
    });
}

void HeavyLifterAbility::GravitySyncData::Fields(Vexnet::Wire& wire) {
    // The range has to cover all values of GrabState, now 0 to 2; another state needs a wider
    // range here.
    wire.Int(state, 0, 2);
    TargetFields(wire);
}

// Without a target this falls back to the ability's own place, which UpdateLogic keeps at the
// owner.
Vector3 HeavyLifterAbility::GrabbedObjectPosition() const {
    return (gravityData.identity ? gravityData.identity->GetTransform() : GetTransform()).Position();
}

void HeavyLifterAbility::SetOwner(Character& owner) {
    _owner = &owner;
    Engine::Physics::ShowExtras();
    if (!NetworkEnviroment::IsHost())
        return;
    // Both events lead to the same handler, so an injured owner drops the thing just as a dead one
    // does. Removing before adding keeps a repeated call from subscribing twice, and the fall
    // event below follows the same pattern.
    for (auto* event : {&owner.Health()->onDeath, &owner.Health()->onInjure}) {
        event->Remove(this, &HeavyLifterAbility::ProcessOwnerDeath);
        event->Add(this, &HeavyLifterAbility::ProcessOwnerDeath);
    }
    if (!owner.fallLogic)
        return;
    owner.fallLogic->onFall.Remove(this, &HeavyLifterAbility::ProcessOwnerFall);
    owner.fallLogic->onFall.Add(this, &HeavyLifterAbility::ProcessOwnerFall);
}

// A dedicated server shows nothing and gets no beams, so _fx and _fxTargeting can be null wherever
// they are used.
void HeavyLifterAbility::SpawnParts(Character*, Vexnet::NetworkIdentity&, int&) {
    if (NetworkEnviroment::IsServer())
        return;
    const auto make = [](const GravityGunFx* effect) {
        return effect ? &Engine::Instantiate(*effect) : nullptr;
    };
    _fx = make(_fxTemplate);
    _fxTargeting = make(_fxTargetingTemplate);
}

void HeavyLifterAbility::OnDestroy() {
    constexpr float fade = 0.1f;
    if (_loopSource && _loopActiveSound)
        _loopActiveSound->Stop(fade);
    // The list is shared by all lifters of the world and outlives this ability, so its entry has
    // to be taken out here.
    SelectTarget(nullptr, nullptr);
}

void HeavyLifterAbility::Disable() {
    AbstractAbility::Disable();
    SelectTarget(nullptr, nullptr);
    for (const auto& beam : {_fx, _fxTargeting})
        if (beam)
            beam->SetEnabled(false);
}

// The host lets go; the sound is stopped on every machine at once instead of waiting for the next
// UpdateVisual.
void HeavyLifterAbility::Interrupt(Character&) {
    if (NetworkEnviroment::IsHost())
        ReleaseGrabbedObject(true);
    UpdateSound(false);
}

void HeavyLifterAbility::SelectTarget(Vexnet::NetworkIdentity* target, Engine::Rigidbody* body) {
    // The old identity must leave the list before gravityData.identity is overwritten, since it is
    // the key for finding the entry.
    std::erase(*grabbedObjects, gravityData.identity);
    if (target)
        grabbedObjects->emplace_back(target);
    gravityData.identity = target;
    gravityData.centerOfMass = body ? body->CenterOfMass() : Vector3();
    _grabbableRigidbody = body;
    _grabbableColliderMaterial = target ? target->GetComponent<ColliderMaterial>() : nullptr;
}

void HeavyLifterAbility::FindGrabbableObject(const Character& owner) {
    // The beam shows what a press would lift.
    Vexnet::NetworkIdentity* target =
        CanUse(owner) && !AbilityUtils::IsFell(owner) ? _grabTargetsSelector->Select(&owner) : nullptr;
    const auto* material = target ? target->GetComponent<ColliderMaterial>() : nullptr;
    const Engine::Component* moved = target;
    // The material may name another rigidbody as the one that moves, and then that one is lifted
    // instead of the target's own.
    if (material && material->CollisionRigidbody())
        moved = material->CollisionRigidbody();
    auto* body = moved ? moved->GetComponent<Engine::Rigidbody>() : nullptr;
    // An unchanged body is not selected again, which spares the list an erase and an insert in
    // every step. Having no target always clears the selection, also when the ability can't be
    // used at the moment or the owner is down.
    if (!target || (body && _grabbableRigidbody != body))
        SelectTarget(target, body);
}

bool HeavyLifterAbility::TryGrabObject(Character& owner) {
    // The search is repeated at the press, so that the grab rests on what is in reach now and not
    // on the result of the last step.
    FindGrabbableObject(owner);
    if (!_grabbableRigidbody)
        return false;
    CaptureGrabbableObject(owner);
    owner.TriggerAnimator()->SetTrigger(owner.animatorLogic->grabDynamicObjectTrigger.Name());
    // The trigger starts the grabbing gesture, while the bool keeps the holding pose until
    // ReleaseGrabbedObject clears it.
    owner.Animator()->SetBool(owner.animatorLogic->holdDynamicObject.Id(), true);
    return true;
}

void HeavyLifterAbility::CaptureGrabbableObject(Character& owner) {
    // The grip gets a callback with which it can end the hold by itself. It runs through the same
    // release as everything else, so state, list and animation stay in step.
    _grip.Take(*_grabbableRigidbody, owner, [this] { ReleaseGrabbedObject(true); });
    _grip.KeepDistance(*_grabbableRigidbody, GrabCenter(), owner, _minDesiredDistance, _maxDesiredDistance);
    gravityData.state = GrabState::Grabbed;
    syncData.isActive = true;
}

Vector3 HeavyLifterAbility::GrabbingPoint() const {
    return _grip.HoldingPoint(*_owner, _verticalOffset);
}

// A ragdoll's own factor comes first, then that of the material, then the default. With the
// default of 2 a thing without material is pulled with twice _grabbingForce.
float HeavyLifterAbility::ForceMultiplier() const {
    if (_grip.Ragdoll())
        return _grip.Ragdoll()->GravityGunPullForceMult();
    return _grabbableColliderMaterial ? _grabbableColliderMaterial->ExplosionForceMultiplier()
                                      : _defaultForceMultiplier;
}

void HeavyLifterAbility::CarryGrabbedObject(const Character& owner) {
    constexpr float farthest = 12; // metres; it was caught behind something, and he went on
    if (!GravityGrip::IsLoose(_grabbableRigidbody.Get()) ||
        Vector3::Distance(GrabCenter(), owner.WorldPosition()) > farthest || _grip.IsLeftBehind(GrabCenter())) {
        // Releasing empties _grabbableRigidbody, so the pull below must not run after it.
        ReleaseGrabbedObject(true);
        return;
    }
    _grip.Pull(*_grabbableRigidbody, GrabbingPoint() - GrabCenter(), owner,
               {_grabbingForce * ForceMultiplier(), _slowingFactor, _angularVelocityMultCurve});
}

// The result is a direction in the world. A dragged button wins over the target search, and its
// two screen axes become x and z, so (0, 1) throws along positive z and stays level.
Vector3 HeavyLifterAbility::ThrowDirection(const Character& owner, const AbilityParamsInputModifier& input) const {
    if (input.isActive)
        return Vector3(input.direction.x, 0, input.direction.y).Normalized();
    // The selector returns one entry even when it finds nobody, so front() is valid and only the
    // pointer needs a test.
    const Character* target = _charactersTargetSelector->Select(&owner).front();
    if (!target)
        return owner.GetTransform().Forward();
    // Of who sits in a car only the upper half can be hit.
    const Vector3 middle = target->PBController()->IsEnabled()
                               ? target->GetTransform().TransformPoint(target->PBController()->Capsule()->Center())
                               : target->visual->CurrentHead()->Position();
    // The line starts at the held thing and not at the thrower, as the two can be metres apart.
    return (middle - _grabbableRigidbody->WorldCenterOfMass()).Normalized();
}

void HeavyLifterAbility::ThrowGrabbedObject(Character& owner, const AbilityParamsInputModifier& input) {
    if (!_grabbableRigidbody)
        return;
    Engine::Rigidbody& body = *_grabbableRigidbody;
    const Vector3 velocity = ThrowDirection(owner, input) * _throwVelocity;
    if (_grip.Ragdoll()) {
        _grip.Ragdoll()->SetBonesVelocity(velocity, {});
    } else {
        // The change of velocity is limited, not the velocity itself. With _maxAcceleration at 100
        // and a step of 0.02 seconds it is at most 2, so a body at rest that should reach 15
        // leaves with 2. A ragdoll takes the full velocity on its bones.
        const float most = _maxAcceleration * Engine::Time::FixedDeltaTime();
        GravityGrip::Throw(body, body.velocity + Vector3::ClampMagnitude(velocity - body.velocity, most));
    }
    owner.TriggerAnimator()->SetTrigger(owner.animatorLogic->throwDynamicObjectTrigger.Name());
    ReleaseGrabbedObject(false);
}

// The animation of a throw lets go by itself.
void HeavyLifterAbility::ReleaseGrabbedObject(bool resetAnimation) {
    // Several events can ask for a release in a row, such as an injury and then a fall; only the
    // first finds something held.
    if (gravityData.state == GrabState::Idle)
        return;
    // The grip needs the body, so it lets go before SelectTarget forgets it.
    _grip.Release(_grabbableRigidbody.Get());
    if (resetAnimation)
        _owner->Animator()->SetBool(_owner->animatorLogic->holdDynamicObject.Id(), false);
    SelectTarget(nullptr, nullptr);
    gravityData.state = GrabState::Idle;
    syncData.isActive = false;
}

void HeavyLifterAbility::Use(Character& owner, float cooldownMult, const AbilityParamsInputModifier& input) {
    if (gravityData.state == GrabState::Idle) {
        // A grab does not reach AbstractAbility::Use. If nothing was in reach the state stays
        // idle, and the next press simply tries again.
        TryGrabObject(owner);
        return;
    }
    ThrowGrabbedObject(owner, input);
    AbstractAbility::Use(owner, cooldownMult, input);
}

void HeavyLifterAbility::UpdateLogic(Character& owner) {
    AbstractAbility::UpdateLogic(owner);
    // The ability follows its owner on clients too, because this comes before the test for the
    // host.
    GetTransform().SetPositionAndRotation(owner.WorldPosition(), owner.GetTransform().Rotation());
    if (!NetworkEnviroment::IsHost())
        return;
    // The search runs only while nothing is held; otherwise it could replace the carried thing
    // with a nearer one.
    if (gravityData.state == GrabState::Idle)
        FindGrabbableObject(owner);
    else
        CarryGrabbedObject(owner);
}

void HeavyLifterAbility::UpdateVisual(Character& owner) {
    const Engine::Transform* hand = owner.visual ? owner.visual->LeftHand() : nullptr;
    const Engine::Transform& root = hand ? *hand : owner.GetTransform();
    const bool isReady = owner.Health()->IsCapable() && gravityData.HasTarget();
    const bool isHolding = isReady && syncData.isActive;
    const auto update = [&](GravityGunFx* beam, bool isShown) {
        if (!beam)
            return;
        beam->GetTransform().SetPositionAndRotation(root.TransformPoint(_handOffset), root.Rotation());
        beam->SetEnabled(isShown);
        if (isShown)
            beam->SetPoint(GrabCenter());
    };
    update(_fx.Get(), isHolding);
    // The targeting beam is a hint for the player at this machine, so nobody else's is shown. As
    // it needs isActive to be false, the two beams are never lit together.
    update(_fxTargeting.Get(), isReady && !syncData.isActive && &owner == BattleManager::Instance()->LocalCharacter());
    UpdateSound(isHolding);
    if (isHolding)
        gravityData.ShowHeldBy(owner);
}

void HeavyLifterAbility::UpdateSound(bool isHolding) {
    constexpr float fade = 0.1f;
    // A set _loopSource means that the loop is playing. The call comes with every visual update
    // and acts only when that differs from isHolding.
    if (!_loopActiveSound || isHolding == (_loopSource != nullptr))
        return;
    if (isHolding) {
        _loopSource = _loopActiveSound->Play();
        return;
    }
    _loopActiveSound->Stop(fade);
    _loopSource = nullptr;
}

bool HeavyLifterAbility::ShouldBeUsedByAI(const Character& owner, const Character*) const {
    const double now = Engine::Time::Now();
    if (now < _aiCheckTime + _aiCheckCooldown)
        return false;
    // The time is noted whatever the answer will be, so a refusal also costs the full pause: after
    // a check at 10 seconds and a cooldown of 0.5 the next one comes at 10.5 or later.
    _aiCheckTime = now;
    const float chance = RandomUtils::Next(1.0f);
    if (gravityData.state == GrabState::Idle)
        return chance < _usePropabilityWithoutObject && CanUse(owner);
    const auto& all = BattleManager::Instance()->Characters();
    // A bot that holds something throws only if a living enemy who isn't down is within the
    // distances and the angle. The victim found here is not passed on; ThrowDirection makes its
    // own choice.
    const bool hasVictim = std::ranges::any_of(all, [&](const Character* other) {
        return other && other->Team() != owner.Team() && !other->Health()->IsDead && !AbilityUtils::IsFell(*other) &&
               AbilityUtils::IsAhead(owner, *other, _minUseRadius, _maxUseDistance, _activationAngle);
    });
    return hasVictim && chance < _usePropabilityWithObject && CanUse(owner);
}

} // namespace Game
