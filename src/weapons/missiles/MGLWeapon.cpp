/*
 * Fires salvos whose size, force, spread, angle and reload time follow from one charge,
 * syncData.manualFireForce, through curves. GetMissileForce works out a single shot and deals it a
 * place in the cone, while a marker on the ground foretells where the salvo lands. The host
 * publishes the charge in the fixed update, OnUpdateEvent reads it back, and the late update
 * traces the flight from that copy and hands the result to MGLTarget, which hides again unless
 * told anew. ApplyOwner has to come first, as it creates the marker and sizes the shot order. A
 * second launcher steps through a list of throw forces instead.
 */
#include "weapons/missiles/MGLWeapon.h"

#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/WorldState.h"
#include "battle_net/sync/components/SyncVarComponents.h"
#include "characters/Character.h"
#include "characters/weapon/WeaponLogic.h"
#include "core/util/RandomUtils.h"
#include "engine/graphics/ParticleSystem.h"
#include "engine/graphics/SceneView.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"
#include "weapons/Explodable.h"
#include "weapons/missiles/AbstractMissile.h"
#include "weapons/missiles/MissileVisuals.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numeric>
#include <span>

namespace Game {

namespace Mathf = Engine::Mathf;
using Engine::Quaternion;
using Engine::Vector3;
using Vexnet::NetworkEnviroment;
using Colors = MGLTarget::TargetZoneColorSettings;

REFLECT(Colors::OwnerToPlayerColorSettings, Engine::NoBase, FIELD(_relationsType), FIELD(_lineColor),
        FIELD(_ringsColor))
REFLECT(MGLTarget::TargetZoneColorSettings, Engine::NoBase, FIELD(_defaultColorSettings),
        FIELD(_mglOwnerToPlayerColorSettings))
REFLECT(MGLTarget, Utils::FastBehaviour, FIELD(_targetEffect), FIELD(_lineParticles, Engine::MayBeMissing),
        FIELD(_ringsParticles, Engine::MayBeMissing), FIELD(_targetZoneColorSettings))
REFLECT(MGLWeapon, MissileWeapon, FIELD(_fireCone), FIELD(_shotForceCurve), FIELD(_fireConeHorizontalAngleCurve),
        FIELD(_shotVerticalAngleCurve), FIELD(_shotsCountCurve), FIELD(_cameraHeightCurve), FIELD(_reloadTimeCurve),
        FIELD(_targetEffectTemplate), FIELD(_targetEffectCastMask), FIELD(_targetEffectTriggerCastMask),
        FIELD(_grenadeMass), FIELD(_grenadeDrag), FIELD(_syncManualFireForce))
REFLECT(StationaryMissileWeapon, MissileWeapon, FIELD(_throwForces))

namespace {

// A grenade's way through the air, in the space of who fires it.
struct Trajectory {
    // Solves the flight under gravity with a drag proportional to speed, so any moment can be
    // computed directly. The floor of 0.001 keeps the divisions finite for a grenade without drag;
    // this->drag is the raised value, the bare name the raw argument.
    Trajectory(float speed, float angle, float drag)
        : drag(std::max(drag, 0.001f)), gravity(Engine::Physics::Gravity().y),
          forward(speed * std::cos(angle) / this->drag),
          up((this->drag * speed * std::sin(angle) - gravity) / (this->drag * this->drag)) {}

    // The forward way nears the limit speed * cos(angle) / drag and never passes it: with speed
    // 10, drag 1 and a level shot it is 6.3 after one second and stays below 10.
    Vector3 At(float time) const {
        const float slowed = 1 - std::exp(-drag * time);
        return {0, gravity / drag * time + up * slowed, forward * slowed};
    }

    // The order matters: members are initialised as declared here, and forward and up already need
    // drag and gravity.
    float drag, gravity, forward, up;
};

} // namespace

const Colors::OwnerToPlayerColorSettings& Colors::GetColorSettings(CharacterRelationsType relation) const {
    // The first entry that shares a bit with the relation wins, so the order of the list decides
    // between overlapping entries. A relation without bits gets the default.
    for (const OwnerToPlayerColorSettings& settings : _mglOwnerToPlayerColorSettings)
        if ((static_cast<int>(settings._relationsType) & static_cast<int>(relation)) != 0)
            return settings;
    return _defaultColorSettings;
}

void MGLTarget::Awake() {
    AddEvent(EventType::OnLateUpdate);
}

void MGLTarget::SetEffectParameters(const Vector3& position, const Quaternion& rotation, const Vector3& scale) {
    _effectPosition = position;
    _effectRotation = rotation;
    _effectScale = scale;
    // Lasts for one late update, so the caller has to repeat the call each frame to keep the
    // marker visible.
    _isEnabled = true;
    SetObjectActive(true);
}

void MGLTarget::OnLateUpdateEvent() {
    // Reading the flag also clears it. If nobody sets a place before the next late update, the
    // marker switches itself off.
    if (!std::exchange(_isEnabled, false)) {
        SetObjectActive(false);
        return;
    }
    GetTransform().SetPositionAndRotation(_effectPosition, _effectRotation);
    SetEffectScale(_effectScale);
}

void MGLTarget::ChangeEffectColor(CharacterRelationsType relation) {
    const Colors::OwnerToPlayerColorSettings& settings = _targetZoneColorSettings.GetColorSettings(relation);
    if (_lineParticles)
        _lineParticles->startColor = {.color = settings._lineColor};
    if (_ringsParticles)
        _ringsParticles->startColor = {.color = settings._ringsColor};
    for (Engine::Renderer* renderer : _targetEffect->GetSceneObject().GetComponentsInChildren<Engine::Renderer>(true))
        renderer->OverrideColor("_Color", settings._ringsColor);
}

float MGLWeapon::ManualVerticalAimAngle() const {
    return MissileWeapon::ManualVerticalAimAngle() * _shotVerticalAngleCurve.Evaluate(syncData.manualFireForce);
}

// Uses the charge read back in OnUpdateEvent, whereas the aim angle and the reload time take the
// one in syncData directly.
float MGLWeapon::CameraHeightMult() const {
    return MissileWeapon::CameraHeightMult() * _cameraHeightCurve.Evaluate(_syncedManualFireForce);
}

float MGLWeapon::ReloadTimeMult() const {
    return MissileWeapon::ReloadTimeMult() * _reloadTimeCurve.Evaluate(syncData.manualFireForce);
}

int MGLWeapon::GetManualShotsCount(float fireForce) const {
    // A half is rounded to the even number by default: a clip of 6 gives 3 shots at a share of
    // 0.5, 2 at 0.25 (from 1.5) and 4 at 0.75 (from 4.5). At least one shot is fired even where
    // the curve is at zero.
    const float count = static_cast<float>(ClipCapacity()) * _shotsCountCurve.Evaluate(fireForce);
    return std::max(1, static_cast<int>(std::nearbyint(count)));
}

void MGLWeapon::ResetModifiedValues() {
    MissileWeapon::ResetModifiedValues();
    _fireCone->ResetModifiedValues();
}

void MGLWeapon::ResetAmmo(const Character* owner) {
    MissileWeapon::ResetAmmo(owner);
    syncData.manualFireForce = 0;
}

void MGLWeapon::Awake() {
    MissileWeapon::Awake();
    if (!NetworkEnviroment::IsServer()) {
        AddEvent(EventType::OnUpdate);
        AddEvent(EventType::OnLateUpdate);
        OnceBattleRuns(this, &MGLWeapon::ColorTargetEffect);
    }
    if (NetworkEnviroment::IsHost())
        AddEvent(EventType::OnFixedUpdate);
}

void MGLWeapon::OnDestroy() {
    MissileWeapon::OnDestroy();
    // The marker is an object of its own, instantiated in ApplyOwner, so it is removed here along
    // with the weapon.
    if (_targetEffect)
        Engine::Destroy(&_targetEffect->GetSceneObject());
}

void MGLWeapon::ApplyOwner(Character* owner, bool onSpawn) {
    MissileWeapon::ApplyOwner(owner, onSpawn);
    _owner = owner;
    if (!NetworkEnviroment::IsServer() && _targetEffectTemplate) {
        // Made once and kept for later owners, who just have it coloured again.
        if (!_targetEffect) {
            _targetEffect = &Engine::Instantiate(*_targetEffectTemplate);
            _targetEffect->SetObjectActive(false);
        }
        ColorTargetEffect();
    }
    // Room for a full clip, and at least one place, so that InitShotSequence can fill it for any
    // charge without allocating.
    _shotSequence.assign(static_cast<std::size_t>(std::max(1, ClipCapacity())), 0);
    for (const PriorityMissile& slot : Missiles())
        if (slot.missile)
            slot.missile->Explodable()->SetWeaponOwner(this);
}

void MGLWeapon::ColorTargetEffect() {
    // Called both when an owner is set and once the battle runs; whichever comes too early finds
    // something missing and leaves it to the other.
    if (!_targetEffect || !_owner)
        return;
    using Relation = CharacterRelationsType;
    const Character* own = BattleManager::Instance()->LocalCharacter(); // whoever watches has none
    _targetEffect->ChangeEffectColor(own ? CharacterRelationsTypeExtension::GetRelationsType(_owner.Get(), own)
                                     : IsFriendlyToViewer(_owner.Get()) ? Relation::Ally
                                                                        : Relation::Enemy);
}

void MGLWeapon::InitShotSequence() {
    // The count may exceed the clip if the curve goes above 1, so it is cut to the room there is.
    // Three shots become 0, 1, 2 and then, say, 2, 0, 1.
    const int count = std::min(GetManualShotsCount(syncData.manualFireForce), static_cast<int>(_shotSequence.size()));
    std::span<int> shots(_shotSequence.data(), static_cast<std::size_t>(count));
    std::iota(shots.begin(), shots.end(), 0);
    Utils::RandomUtils::Shuffle(shots);
}

// The shots of a salvo take even places across the cone, one after the other in random order.
Vector3 MGLWeapon::GetMissileForce(const MissileWeaponSettings& settings) {
    const float charge = syncData.manualFireForce;
    // Counts from 0 if the ammo has already been lowered for this shot: a clip of 6 with 5 left
    // gives 0, with 4 left 1. Shot 0 shuffles the places for the whole salvo, and an index outside
    // the sequence falls back to place 0.
    const int shot = ClipCapacity() - syncData.ammoAmount - 1;
    if (shot == 0)
        InitShotSequence();
    const int place = shot >= 0 && shot < static_cast<int>(_shotSequence.size()) ? _shotSequence[shot] : 0;
    // Adding one on both sides keeps the shots off the edges of the cone: three shots get 0.25,
    // 0.5 and 0.75. The charge must stay the same during a salvo, or the places no longer match
    // the count.
    const float column = static_cast<float>(place + 1) / static_cast<float>(GetManualShotsCount(charge) + 1);
    const float spread = Modificators().values.AccuracyMult * _fireConeHorizontalAngleCurve.Evaluate(charge);
    // Just the strength of the base force is kept; the direction comes from the cone.
    const float force = MissileWeapon::GetMissileForce(settings).Magnitude() * _shotForceCurve.Evaluate(charge) *
                        Modificators().values.FireRangeMultRaw;
    const Vector3 way = _fireCone->GetRandomDirection(spread, spread, 1, true, column) - _fireCone->WorldPosition();
    // The cone works in world space, while the caller gets the force in the space of the throw
    // frame.
    return ThrowFrame(*_owner).InverseTransformDirection(way.Normalized() * force);
}

void MGLWeapon::SetMissileRotation(AbstractMissile& missile, const Engine::Transform&, const Vector3& force) {
    missile.GetTransform().SetRotation(Quaternion::LookRotation(force));
}

void MGLWeapon::OnFixedUpdateEvent() {
    if (_syncManualFireForce)
        _syncManualFireForce->SetValue(0, syncData.manualFireForce);
}

void MGLWeapon::OnUpdateEvent() {
    // Without a sync component the local charge serves, so the marker and the camera have one
    // source to read in either case.
    _syncedManualFireForce = _syncManualFireForce ? _syncManualFireForce->GetValue(0) : syncData.manualFireForce;
}

bool MGLWeapon::IsTargetShown() const {
    constexpr float nothing = 0.01f;
    if (!_targetEffect || !_owner || _owner->weapon->ActiveWeapon() != this || _syncedManualFireForce <= nothing)
        return false;
    // The local player sees his own marker while he charges. Others see it once the clip is no
    // longer full.
    return _owner.Get() == BattleManager::Instance()->LocalCharacter() || !HasFullClip();
}

void MGLWeapon::OnLateUpdateEvent() {
    if (!IsTargetShown())
        return;
    if (const auto* settings = static_cast<const MissileWeaponSettings*>(GetSettings(_owner.Get())))
        ShowTarget(*settings);
}

void MGLWeapon::ShowTarget(const MissileWeaponSettings& settings) {
    constexpr float pointInterval = 0.06f, longestFlight = 10;
    constexpr float forceOfOneMetrePerSecond = 56.5f; // on a kilogram in one step
    const float charge = _syncedManualFireForce;
    const float angle =
        MissileWeapon::ManualVerticalAimAngle() * _shotVerticalAngleCurve.Evaluate(charge) * Mathf::DegToRad;
    // Bonus range counts by its level part: a multiplier of 1.5 gives 1.25 at 60 degrees and the
    // full 1.5 at 0.
    const float range = (Modificators().values.FireRangeMultRaw - 1) * std::cos(angle) + 1;
    // Force becomes speed here: 1130 on a mass of 1 gives 20 metres per second, on a mass of 2 it
    // gives 10.
    const Trajectory way(settings.throwForce.z * range * _shotForceCurve.Evaluate(charge) / forceOfOneMetrePerSecond /
                             _grenadeMass,
                         angle, _grenadeDrag);
    const Engine::Transform& owner = _owner->GetTransform();
    const Vector3 start = WorldPosition();
    // The path begins at the owner's origin. This shift in world space moves it to the weapon, so
    // that time 0 falls on start.
    const Vector3 offset = start - owner.Position();
    const Engine::PhysicsFilter filter{.layers = static_cast<std::uint32_t>(_targetEffectCastMask)};

    Vector3 end = start, from = start;
    float length = 0;
    // Follows the curve in straight pieces of 0.06 seconds and stops at the first obstacle. If
    // none is met in ten seconds, end remains at the weapon.
    for (float time = pointInterval; time < longestFlight; time += pointInterval) {
        const Vector3 to = owner.TransformPoint(way.At(time)) + offset;
        // Behind a trigger that it passes there may be the ground.
        std::array<Engine::RaycastHit, 8> met;
        const std::size_t count =
            Engine::Physics::RaycastAll(from, (to - from).Normalized(), met, Vector3::Distance(from, to), filter);
        const auto last = met.begin() + static_cast<std::ptrdiff_t>(count);
        // Solid colliders stop the grenade, and triggers do if the bit of their layer is set:
        // layer 3 needs the 8 in the mask.
        const auto stop = std::find_if(met.begin(), last, [&](const Engine::RaycastHit& hit) {
            return !hit.collider->IsTrigger() ||
                   (_targetEffectTriggerCastMask >> hit.collider->GetSceneObject().GetLayer() & 1);
        });
        length += Vector3::Distance(from, stop == last ? to : stop->point);
        if (stop != last) {
            end = stop->point;
            break;
        }
        from = to;
    }
    const auto width = [&](float coneAngle) {
        // Length is measured along the curved path. After 20 metres a cone of 10 degrees is about
        // 3.5 metres wide, as 2 * 20 * tan(5).
        return 2 * length * std::tan(coneAngle * Modificators().values.AccuracyMult * Mathf::DegToRad / 2);
    };
    _targetEffect->SetEffectParameters(end, owner.Rotation(),
                                       {width(_fireCone->HorizontalAngle()), 1, width(_fireCone->VerticalAngle())});
}

void StationaryMissileWeapon::Start() {
    StartRoutine(MakeMissilesWithWorld());
}

Engine::Routine StationaryMissileWeapon::MakeMissilesWithWorld() {
    // Looks again each frame, because Start may run before there is a network world to make the
    // missiles in. They are made without an owner; MakeAttack names one.
    while (!NetworkEnviroment::IsActive() || !NetworkEnviroment::World().IsActive())
        co_await Engine::NextFrame();
    MakeMissiles(*NetworkIdentity(), nullptr, nullptr);
}

void StationaryMissileWeapon::ResetAmmo(const Character* owner) {
    MissileWeapon::ResetAmmo(owner);
    StartReload();
}

// What it throws belongs to whoever uses it now. What is in the air stays with who threw it.
void StationaryMissileWeapon::MakeAttack(Character* owner, GameTime time) {
    // Has to precede the base call, so that the missile is already the new user's when it is
    // thrown.
    for (const PriorityMissile& slot : Missiles())
        if (slot.missile && !slot.missile->IsActiveSelf())
            slot.missile->ApplyOwner(owner);
    MissileWeapon::MakeAttack(owner, time);
}

Vector3 StationaryMissileWeapon::GetMissileForce(const MissileWeaponSettings&) {
    if (_throwForces.empty())
        return {};
    // Starts from -1, so three forces are used as 0, 1, 2 and then 2 again until StartReload sets
    // the index back.
    _currentThrowForceIndex = std::min(_currentThrowForceIndex + 1, static_cast<int>(_throwForces.size()) - 1);
    return _throwForces[_currentThrowForceIndex];
}

} // namespace Game
