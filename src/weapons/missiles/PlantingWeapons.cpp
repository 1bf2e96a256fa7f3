/*
 * Plants missiles on surfaces, fires them from tubes in turn and sets off planted ones. A ray from
 * the owner finds the surface; its normal gives the missile's pose, and the body it belongs to
 * decides how the missile is held. Where the ray meets nothing, the base class throws the missile.
 * The launcher and the detonators take effect on the host alone. A detonator explodes whatever
 * DetonationTarget refers to at that moment, so the target has to be set before the attack.
 */
#include "weapons/missiles/PlantingWeapons.h"

#include "battle_net/NetworkEnviroment.h"
#include "characters/Character.h"
#include "engine/base/Log.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/scene/SceneObject.h"
#include "weapons/missiles/AbstractMissile.h"

namespace Game {

using Engine::Quaternion;
using Engine::Vector3;
using Vexnet::NetworkEnviroment;

REFLECT(PlantableWeapon, MissileWeapon, FIELD(_suppressMissileAttachment), FIELD(_plantingCastMask),
        FIELD(_plantingCastOrigin), FIELD(_plantingCastDistance), FIELD(_plantingDirection),
        FIELD(_jointBreakForceMultiplier))
REFLECT(CommandoRPGWeapon, MissileWeapon, FIELD(_missilesStartOffsets))
REFLECT(MissileDetonatorWeapon, AbstractWeapon)
REFLECT(DetonatorWeapon, MissileDetonatorWeapon, FIELD(_detonationDelay))

namespace {

// Flat on a surface that leads away from the owner; upright on one that faces him.
Quaternion RotationOn(const Vector3& normal, const Vector3& forward, const Vector3& startRotation) {
    // Degrees between the owner's forward and the normal: level floor gives 90 and counts as flat,
    // a wall straight ahead gives 180 and counts as facing.
    constexpr float facing = 120;
    if (Vector3::Angle(forward, normal) < facing)
        return Quaternion::LookRotation(Vector3::ProjectOnPlane(forward, normal), normal);
    // The missile's forward points out of the wall and its up follows the wall upwards;
    // startRotation then turns it within that frame.
    return Quaternion::LookRotation(normal, Vector3::ProjectOnPlane(Vector3::Up(), normal)) *
           Quaternion::Euler(startRotation);
}

} // namespace

// Serves both CanAttachMissile and PlaceMissile, so the two agree while the owner stays where he
// is.
std::optional<Engine::RaycastHit> PlantableWeapon::FindSurface(const Character& owner) const {
    if (_suppressMissileAttachment)
        return {};
    const Engine::Transform& body = owner.GetTransform();
    // Down is the owner's own down, so the ray tilts with him.
    const Vector3 direction = _plantingDirection == PlantingDirection::Front ? body.Forward() : -body.Up();
    return Engine::Physics::Raycast(body.TransformPoint(_plantingCastOrigin), direction, _plantingCastDistance,
                                    {static_cast<std::uint32_t>(_plantingCastMask), Engine::TriggerQuery::Ignore});
}

void PlantableWeapon::PlaceMissile(AbstractMissile& missile, Character& owner, const MissileWeaponSettings& settings,
                                   int) {
    using enum RigidbodyConnectionMode;
    const auto surface = FindSurface(owner);
    if (!surface) {
        // Whatever throw index came in, the throw gets 0.
        MissileWeapon::PlaceMissile(missile, owner, settings, 0);
        return;
    }
    missile.GetTransform().SetPositionAndRotation(
        surface->point, RotationOn(surface->normal, owner.GetTransform().Forward(), settings.throwStartRotation));
    Engine::Rigidbody* holder = surface->rigidbody;
    // A surface without a rigidbody has nothing to be joined to, so the missile is simply fixed in
    // place.
    if (!holder) {
        missile.SetupPhysics(Fixed);
        return;
    }
    const RigidbodyMaterial* material = RigidbodyExtensions::GetMaterial(holder);
    const RigidbodyConnectionMode mode = material ? material->MissileConnectionMode() : Joined;
    missile.SetupPhysics(mode);
    // Attached hangs it on the collider that was hit, not on the body's root, so it follows that
    // very part. The weak hold grows with the missile's mass: 0.5 kg at the default multiplier of
    // 20 gives 10 newtons.
    if (mode == Attached)
        missile.GetTransform().SetParent(&surface->collider->GetTransform());
    else if (mode == WeakJoined)
        missile.HoldOnto(*holder, missile.Rigidbody()->mass * _jointBreakForceMultiplier);
    else
        missile.HoldOnto(*holder);
}

bool CommandoRPGWeapon::CheckCanAttack(const Character* owner) {
    return _isMounted && MissileWeapon::CheckCanAttack(owner);
}

void CommandoRPGWeapon::MakeAttack(Character* owner, GameTime) {
    if (!NetworkEnviroment::IsHost())
        return;
    const auto* settings = static_cast<const MissileWeaponSettings*>(GetSettings(owner));
    if (!settings) {
        Engine::Log::Error("Before throw missile create settings!");
        return;
    }
    AbstractMissile* missile = WakeNextMissile(*owner);
    if (!missile)
        return;
    // The offset is added in the owner's space, before TransformPoint, so the tubes turn with him.
    // A missile beyond the end of the list starts at throwStartPoint itself.
    const Vector3 offset = _shotTurn < _missilesStartOffsets.size() ? _missilesStartOffsets[_shotTurn] : Vector3();
    SetMissilePositionWithWallCheck(*owner, *missile,
                                    owner->GetTransform().TransformPoint(settings->throwStartPoint + offset));
    missile->GetTransform().SetRotation(owner->GetTransform().Rotation());
    // Counts over the missiles, not the offsets: with four of them 0, 1, 2, 3, 0. A shot that woke
    // no missile has returned above and keeps its turn.
    _shotTurn = (_shotTurn + 1) % Missiles().size();
}

void MissileDetonatorWeapon::MakeAttack(Character*, GameTime) {
    if (DetonationTarget && NetworkEnviroment::IsHost())
        DetonationTarget->Explode();
}

void DetonatorWeapon::ResetAmmo(const Character* owner) {
    MissileDetonatorWeapon::ResetAmmo(owner);
    DetonationTarget = nullptr;
}

void DetonatorWeapon::MakeAttack(Character* owner, GameTime time) {
    if (_detonationDelay > 0)
        BattleManager::Instance()->StartRoutine(DetonateLater());
    else
        MissileDetonatorWeapon::MakeAttack(owner, time);
}

// The weapon may be put away meanwhile.
Engine::Routine DetonatorWeapon::DetonateLater() {
    // Taken before the wait, because afterwards the bare pointer may no longer be valid.
    const Engine::Ref<DetonatorWeapon> self(this);
    co_await Engine::Seconds(_detonationDelay);
    // The target is read only now, so one that was reset during the delay is not exploded. The
    // base method uses neither owner nor time, which is why empty ones will do.
    if (self)
        MissileDetonatorWeapon::MakeAttack(nullptr, {});
}

} // namespace Game
