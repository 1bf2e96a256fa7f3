/*
 * Lets a character catch a loose object, hold it before him and throw it. On the host each physics
 * step looks for a target while idle, captures it when the owner aims, and pulls it once the fire
 * force is full; GravityGrip does the physical work. The state and target in gravityData are what
 * the drawing side goes by: OnUpdateEvent derives the beams and sounds from them. A throw goes
 * through PushPullableObject, while ReleasePullableObject and ResetPullableObject end the hold
 * without one.
 */
#include "weapons/special/GravityGunWeapon.h"

#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/WorldState.h"
#include "characters/AbilityLogic.h"
#include "characters/Character.h"
#include "characters/visual/CharacterRagdoll.h"
#include "characters/weapon/AimLogic.h"
#include "characters/weapon/ReloadLogic.h"
#include "characters/weapon/WeaponLogic.h"
#include "core/audio/AudioClipPlayer.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"
#include "engine/world/Time.h"
#include "weapons/WeaponGeometry.h"
#include "weapons/damage/ColliderMaterial.h"
#include "weapons/damage/RigidbodyMaterial.h"
#include "weapons/missiles/AbstractMissile.h"
#include "weapons/special/GravityGunFx.h"

#include <algorithm>
#include <cmath>

namespace Game {

namespace Mathf = Engine::Mathf;
using Engine::Vector3;
using Vexnet::NetworkEnviroment;

REFLECT(GravityGunTargetSelector, Engine::Component, FIELD(_targetsSelectorLayerMask), FIELD(_targetBlockersLayerMask),
        FIELD(_excludeMaterials), FIELD(_searchedEntitiesLimit), FIELD(_minDistance))
REFLECT(GravityGunWeapon, AbstractWeapon, FIELD(_targetSelector), FIELD(_pullingForce), FIELD(_slowingFactor),
        FIELD(_pushEnergy), FIELD(_captureSfx, Engine::MayBeMissing), FIELD(_cycleSfx, Engine::MayBeMissing),
        FIELD(_fxTemplate), FIELD(_fxTargetingTemplate, Engine::MayBeMissing), FIELD(_defaultForceMultiplier),
        FIELD(_verticalOffset), FIELD(_angularVelocityMultCurve), FIELD(_minDesiredDistance),
        FIELD(_maxDesiredDistance), FIELD(_maxPullingDistance))
REFLECT(SyncGravityWeaponComponent, Vexnet::AbstractSyncComponent)

namespace {

// The identity is required because the target is told to other devices by its object id. Living
// characters are left out by their Character component.
bool CanBeCaptured(const Engine::Rigidbody& body) {
    const auto* missile = body.GetComponent<AbstractMissile>();
    return !body.isKinematic && RigidbodyExtensions::GetMaterial(&body) && (!missile || missile->CanBeCaptured()) &&
           body.GetComponent<Vexnet::NetworkIdentity>() && !body.GetComponent<Character>();
}

} // namespace

bool GravityGunTargetSelector::IsBlocked(const Vector3& eyes, const Engine::Rigidbody& body) const {
    const Vector3 way = body.WorldCenterOfMass() - eyes;
    const auto hit =
        Engine::Physics::Raycast(eyes, way, way.Magnitude(),
                                 {static_cast<std::uint32_t>(_targetBlockersLayerMask), Engine::TriggerQuery::Ignore});
    // Only the first hit is looked at. It doesn't block if it has no ColliderMaterial, belongs to
    // the body itself or has one of the excluded presets.
    const ColliderMaterial* material = hit ? ColliderExtensions::GetMaterial(hit->collider) : nullptr;
    return material && hit->rigidbody != &body &&
           std::ranges::find(_excludeMaterials, material->Preset()) == _excludeMaterials.end();
}

Vexnet::NetworkIdentity* GravityGunTargetSelector::Select(const Character* initiator) const {
    AbstractWeaponSettings* settings = _weapon && initiator ? _weapon->GetSettings(initiator) : nullptr;
    if (!settings || !settings->aimSettings)
        return nullptr;
    // The cone is read just below, so it has to be brought up to date first.
    _weapon->UpdateViewCones(*initiator, *settings);
    const Utils::EllipticCone& cone = *settings->aimSettings->viewCone;
    const float rangeMult = _weapon->Modificators().FireRangeMult(initiator);
    const Vector3 eyes = cone.WorldPosition();
    std::vector<Engine::Collider*> found(static_cast<std::size_t>(std::max(0, _searchedEntitiesLimit)));
    // The sphere is a rough first choice, and the cone decides further down. A cone 10 high with a
    // range multiplier of 1.5 gives a radius of 15 for both.
    found.resize(Engine::Physics::OverlapSphere(
        eyes, cone.Height() * rangeMult, found,
        {.layers = static_cast<std::uint32_t>(_targetsSelectorLayerMask), .extras = true}));
    const Engine::Rigidbody* best = nullptr;
    float least = Engine::Physics::Endless;
    for (const Engine::Collider* collider : found) {
        const Engine::Rigidbody* part = collider->GetRigidbody();
        // The whole vehicle is what gets taken, but distance, cone and view are tested on the part
        // that was found. A car can therefore be caught by a door while its own middle is out of
        // reach.
        const Engine::Rigidbody* body = part ? &GravityGrip::WholeOf(*part) : nullptr;
        if (!body || !CanBeCaptured(*body))
            continue;
        const Vector3 center = part->WorldCenterOfMass();
        const float distance = Vector3::Distance(eyes, center);
        // The cheap comparison comes first and the ray last, so rays are cast only for things
        // nearer than the best so far. The least distance is measured to the surface, so a big
        // thing close by is refused even if its centre is far enough away.
        if (distance >= least || !cone.IsInside(center, 1, 1, rangeMult) ||
            Vector3::Distance(eyes, collider->ClosestPoint(eyes)) < _minDistance || IsBlocked(eyes, *part))
            continue;
        best = body;
        least = distance;
    }
    return best ? best->GetComponent<Vexnet::NetworkIdentity>() : nullptr;
}

void GravityGunWeapon::GravitySyncData::Fields(Vexnet::Wire& wire) {
    // The state goes first, as a number from 0 to 2, and reading follows the same order. A further
    // state would need a wider range.
    wire.Int(state, 0, 2);
    TargetFields(wire);
}

void GravityGunWeapon::Awake() {
    AbstractWeapon::Awake();
    Engine::Physics::ShowExtras();
    // The physics belongs to the host and the picture to whoever isn't a dedicated server, so a
    // device that is both host and player gets both events.
    if (NetworkEnviroment::IsHost())
        AddEvent(EventType::OnFixedUpdate);
    if (!NetworkEnviroment::IsServer())
        AddEvent(EventType::OnUpdate);
}

void GravityGunWeapon::Start() {
    // The value before any capture. CapturePullableObject multiplies this one instead of the
    // current one, so the factors of several things don't pile up.
    _cachedAimedWaitTimeMult = Modificators().values.AimedWaitTimeMult;
    if (NetworkEnviroment::IsServer())
        return;
    const auto make = [this](const GravityGunFx* effect) -> GravityGunFx* {
        if (!effect)
            return nullptr;
        // The beams hang on the weapon's model if there is one, and otherwise on the weapon
        // itself.
        GravityGunFx& beam = Engine::Instantiate(*effect, Geometry() ? &Geometry()->GetTransform() : &GetTransform());
        if (Geometry())
            beam.GetTransform().SetLocalPosition(Geometry()->MountOptions()._fxOffset.position);
        return &beam;
    };
    _fx = make(_fxTemplate);
    _fxTargeting = make(_fxTargetingTemplate);
}

void GravityGunWeapon::OnDisable() {
    AbstractWeapon::OnDisable();
    StopSounds();
    // Whoever falls, dies or gets into a seat has it no longer in his hands.
    if (NetworkEnviroment::IsHost())
        ReleasePullableObject();
}

// The model goes back without its beams.
void GravityGunWeapon::OnDestroy() {
    for (const auto* beam : {&_fx, &_fxTargeting})
        if (*beam)
            Engine::Destroy(&(*beam)->GetSceneObject());
    AbstractWeapon::OnDestroy();
}

void GravityGunWeapon::ResetModifiedValues() {
    AbstractWeapon::ResetModifiedValues();
    for (Utils::Resettable<float>* value : {&_pullingForce, &_pushEnergy, &_maxPullingDistance})
        value->Reset();
}

void GravityGunWeapon::ApplyOwner(Character* owner, bool onSpawn) {
    AbstractWeapon::ApplyOwner(owner, onSpawn);
    // The selector finds nothing as long as it has no weapon, so this has to come before the first
    // search.
    _targetSelector->Init(*this);
    _owner = owner;
}

Vector3 GravityGunWeapon::PullingPoint() const {
    return _grip.HoldingPoint(*_owner, _verticalOffset);
}

float GravityGunWeapon::ForceMultiplier() const {
    // The material belongs to the current target and is replaced with it; a target without one
    // gets the default.
    return _pullableColliderMaterial ? _pullableColliderMaterial->ExplosionForceMultiplier() : _defaultForceMultiplier;
}

bool GravityGunWeapon::CanUseWeapon() const {
    const auto isActive = [](const auto* logic) {
        return logic && logic->Ability() && logic->Ability()->IsActive();
    };
    return !isActive(_owner->dash) && !isActive(_owner->firstAbility) && !isActive(_owner->secondAbility);
}

int GravityGunWeapon::GetManualShotsCount(float fireForce) const {
    // Full force alone isn't enough: while the thing is still being captured, no shot is counted.
    return fireForce >= 1 && State() == PullingState::Pulling ? 1 : 0;
}

void GravityGunWeapon::OnFixedUpdateEvent() {
    if (!_owner)
        return;
    // An active dash or ability makes the owner drop the thing at once, and no new one is sought
    // until it ends.
    if (!CanUseWeapon()) {
        ResetPullableObject();
        return;
    }
    // A search and a capture can happen in the same step, as the code below already sees the new
    // target. A held thing is instead tested for being gone, too far away or left behind a wall.
    if (State() == PullingState::Idle) {
        FindPullableObject();
    } else if (!GravityGrip::IsLoose(_pullableRigidbody.Get()) ||
               Vector3::Distance(gravityData.Center(), _owner->WorldPosition()) >= _maxPullingDistance ||
               _grip.IsLeftBehind(gravityData.Center())) {
        ResetPullableObject();
        return;
    }
    const bool isAiming = _owner->weapon->IsInManualAimMode() && _owner->weapon->ActiveWeapon() == this;
    // Comes here again in each step until the state is Pulling, so that CapturePullableObject can
    // wait for the full force.
    if (isAiming && _pullableRigidbody && State() != PullingState::Pulling)
        CapturePullableObject();
    else if (!isAiming && State() != PullingState::Idle)
        StartRoutine(ReleaseAfterStep());
    if (State() == PullingState::Pulling)
        PullPullableObject();
}

// A shot that comes with the release still finds what it throws.
Engine::Routine GravityGunWeapon::ReleaseAfterStep() {
    co_await Engine::FixedStep();
    ReleasePullableObject();
}

void GravityGunWeapon::FindPullableObject() {
    Vexnet::NetworkIdentity* target = _targetSelector->Select(_owner.Get());
    auto* body = target ? target->GetComponent<Engine::Rigidbody>() : nullptr;
    // Nothing changes for the same body, nor for a target that has no body at all. With no target
    // the code goes on and clears all four values.
    if (target && (!body || _pullableRigidbody == body))
        return;
    gravityData.identity = target;
    gravityData.centerOfMass = body ? body->CenterOfMass() : Vector3();
    _pullableRigidbody = body;
    _pullableColliderMaterial = target ? target->GetComponent<ColliderMaterial>() : nullptr;
}

void GravityGunWeapon::CapturePullableObject() {
    if (State() == PullingState::Idle) {
        // With a cached value of 1, a thing of multiplier 2 gives 2, and a next one of 0.5 gives
        // 0.5, not 1.
        Modificators().values.AimedWaitTimeMult = _cachedAimedWaitTimeMult * ForceMultiplier();
        // Done once for each hold, since the state leaves Idle right after. The callback runs when
        // a held ragdoll is put elsewhere.
        _grip.Take(*_pullableRigidbody, *_owner, [this] { ResetPullableObject(); });
        gravityData.state = PullingState::Capturing;
    }
    if (syncData.manualFireForce < 1)
        return;
    // The distance is measured at the moment the pull begins and then kept. PullingPoint depends
    // on it, so it must be set before the first pull.
    _grip.KeepDistance(*_pullableRigidbody, gravityData.Center(), *_owner, _minDesiredDistance, _maxDesiredDistance);
    gravityData.state = PullingState::Pulling;
}

void GravityGunWeapon::PullPullableObject() {
    // A ragdoll brings its own multiplier, which replaces that of the material.
    const float multiplier = _grip.Ragdoll() ? _grip.Ragdoll()->GravityGunPullForceMult() : ForceMultiplier();
    // The force grows with the way still to go: 2 m from the holding point, with a force of 100
    // and a multiplier of 1.5, the spring gives 300 newtons.
    _grip.Pull(*_pullableRigidbody, PullingPoint() - gravityData.Center(), *_owner,
               {_pullingForce * multiplier, _slowingFactor, _angularVelocityMultCurve});
}

void GravityGunWeapon::PushPullableObject(const Character& owner) {
    if (State() == PullingState::Idle || !NetworkEnviroment::IsHost())
        return;
    // Read before the release, which clears it in the grip. The rigid body stays known after the
    // release and can still be thrown.
    CharacterRagdoll* ragdoll = _grip.Ragdoll();
    ReleasePullableObject();
    if (!_pullableRigidbody)
        return;
    Engine::Rigidbody& body = *_pullableRigidbody;
    const float multiplier = ragdoll ? ragdoll->GravityGunPushForceMult() : ForceMultiplier();
    // Speed from energy, so heavy things fly slower: with a multiplier of 1, energy 400 and mass 4
    // give 10 m/s. A mass below 1 counts as 1, which caps the speed at 20 here.
    const Vector3 velocity =
        owner.GetTransform().Forward() * std::sqrt(multiplier * _pushEnergy / std::max(body.mass, 1.0f));
    if (ragdoll)
        ragdoll->SetBonesVelocity(velocity, {});
    else
        GravityGrip::Throw(body, velocity);
}

void GravityGunWeapon::ReleasePullableObject() {
    // Makes repeated calls harmless: a throw, a delayed release and OnDisable may follow one
    // another, and still the grip is released once for each Take.
    if (State() == PullingState::Idle)
        return;
    _grip.Release(_pullableRigidbody.Get());
    gravityData.state = PullingState::Idle;
}

void GravityGunWeapon::ResetPullableObject() {
    if (State() == PullingState::Idle)
        return;
    ReleasePullableObject();
    // Leaving the aim mode is what keeps the thing dropped. If the owner went on aiming, the next
    // step could find and capture it again.
    _owner->weapon->ToggleManualAimMode(false);
    if (_pullableRigidbody)
        _pullableRigidbody->frozen = Engine::Body::FreezeNone;
}

void GravityGunWeapon::OnUpdateEvent() {
    if (_owner)
        UpdateBeams();
    if (_owner && State() != PullingState::Idle)
        gravityData.ShowHeldBy(*_owner);
    // Compares with the state of the last frame, so the sounds are stopped once when the hold ends
    // and not in each idle frame.
    if (std::exchange(_clientPrevState, State()) != PullingState::Idle && State() == PullingState::Idle)
        StopSounds();
}

void GravityGunWeapon::UpdateBeams() {
    // A target alone isn't enough: the weapon must be the active one, and no reload may be under
    // way.
    const bool isUsable = CanUseWeapon() && _owner->weapon->ActiveWeapon() == this && gravityData.HasTarget() &&
                          !_owner->reload->sync.isReloading;
    const bool isHolding = isUsable && State() != PullingState::Idle;
    if (_fxTargeting) {
        // Shows what could be caught, and only to the player who holds the weapon; the beam of a
        // real hold is shown for other owners, too.
        _fxTargeting->SetEnabled(isUsable && State() == PullingState::Idle &&
                                 _owner.Get() == BattleManager::Instance()->LocalCharacter());
        _fxTargeting->SetPoint(gravityData.Center());
    }
    if (_fx) {
        _fx->SetEnabled(isHolding);
        // Without a target the centre is the zero point, which the beam takes as a sign to leave
        // its end in place.
        _fx->SetPoint(gravityData.Center());
    }
    // Who joins meanwhile hasn't seen it caught.
    const std::optional<bool> before = std::exchange(_prevVfxEnabled, isHolding);
    // The value before has three cases: true means the hold was already shown, false that it has
    // just begun, and empty that this is the first frame. In the last case the steady sound starts
    // but the capture sound is left out.
    if (!isHolding || before == true)
        return;
    if (_captureSfx && before)
        _captureSfx->Play();
    if (_cycleSfx)
        _cycleSfx->Play();
}

void GravityGunWeapon::StopSounds() {
    // Either sound may be missing from the weapon's settings.
    for (Utils::AudioClipPlayer* sound : {_captureSfx, _cycleSfx})
        if (sound)
            sound->Stop();
}

} // namespace Game
