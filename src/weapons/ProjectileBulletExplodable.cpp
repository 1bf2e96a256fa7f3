/*
 * Sets off an explosion where a bullet ends, taken from a small pool made in Awake. On the server
 * Explode also sends the pose through the trigger; elsewhere OnTrigger receives it and calls the
 * same Explode, so both sides run one path. After the explosion a ray looks for a surface on which
 * to leave a mark.
 */
#include "weapons/ProjectileBulletExplodable.h"

#include "battle_net/NetworkEnviroment.h"
#include "core/effects/ParticlesEmitter.h"
#include "core/util/RandomUtils.h"
#include "engine/physics/Physics.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"
#include "weapons/Explodable.h"
#include "weapons/WeaponTriggers.h"

namespace Game {

using Engine::Quaternion;
using Engine::Vector3;
using Vexnet::NetworkEnviroment;

REFLECT(ProjectileBulletExplodable, Engine::Component, FIELD(_explodableTemplate, Engine::MayBeMissing),
        FIELD(_explodablesPoolSize), FIELD(_buletHitDecalsTemplate, Engine::MayBeMissing),
        FIELD(_helperTransform, Engine::MayBeMissing), FIELD(_decalsLayerMask), FIELD(_raycastOffset),
        FIELD(_rayLength), FIELD(_decalOffset), FIELD(_trigger, Engine::MayBeMissing))

void ProjectileBulletExplodable::Awake() {
    // The server sends and doesn't listen, so its own message can't set off a second explosion.
    if (_trigger && !NetworkEnviroment::IsServer())
        _trigger->OnTrigger.Add(this, &ProjectileBulletExplodable::OnTrigger);
    for (int i = 0; _explodableTemplate && i < _explodablesPoolSize; ++i)
        _explodablesPool.push_back(&Engine::Instantiate(*_explodableTemplate));
    if (_buletHitDecalsTemplate) {
        _decalsEmitter = &Engine::Instantiate(*_buletHitDecalsTemplate);
        // There is one emitter for all marks. It is kept still and gives off a mark when EmitDecal
        // asks for it.
        _decalsEmitter->Stop();
    }
}

void ProjectileBulletExplodable::ApplyUpgrades(const AbstractAbility* ability, const WeaponModificators& modificators) {
    // Reaches the explosions that are in the pool by now, so Awake must have run before. The true
    // passes them off as missiles, which selects the ability's upgrades for missiles.
    for (const auto& explosion : _explodablesPool) {
        explosion->SetAbilityOwner(ability, true);
        explosion->ApplyWeaponModificators(modificators);
    }
}

void ProjectileBulletExplodable::Explode(const Vector3& position, const Vector3& normal, Character* shooter) {
    // Turns the explosion's up axis onto the normal; EmitDecal later searches along that axis.
    Explode(position, Quaternion::FromToRotation(Vector3::Up(), normal), shooter);
}

void ProjectileBulletExplodable::Explode(const Vector3& position, const Quaternion& rotation, Character* shooter) {
    if (_trigger && NetworkEnviroment::IsServer()) {
        // The pose has to be in the trigger before it is sent.
        _trigger->position = position;
        _trigger->rotation = rotation;
        _trigger->Trigger();
    }
    if (_explodablesPool.empty())
        return;
    // Goes round the pool: with five explosions the indices run 0 to 4 and then 0 again, so the
    // one that was started longest ago is used next. The index moves on even if the explosion is
    // gone, or the pool would stick at that place.
    const Engine::Ref<Explodable> explosion = _explodablesPool[_currentExplodableIndex];
    _currentExplodableIndex = (_currentExplodableIndex + 1) % _explodablesPool.size();
    if (!explosion)
        return;
    explosion->Explode(position, rotation, shooter);
    if (_decalsEmitter && _helperTransform)
        EmitDecal(explosion->GetTransform());
}

void ProjectileBulletExplodable::EmitDecal(const Engine::Transform& explosion) {
    const Vector3 up = explosion.Up();
    // Starts a little off the surface and looks back into it, since a ray from the very point of
    // impact could miss the surface.
    const auto hit = Engine::Physics::Raycast(explosion.Position() + up * _raycastOffset, -up, _rayLength,
                                              {.layers = static_cast<std::uint32_t>(_decalsLayerMask)});
    if (!hit)
        return;
    const auto turn = static_cast<float>(Utils::RandomUtils::Next(360, Engine::Random::Looks()));
    // The helper's forward axis follows the surface's normal, and the random turn about it keeps
    // the marks from looking alike. The emitter then gets the pose from the helper, lifted by
    // _decalOffset so that the mark doesn't flicker within the surface.
    _helperTransform->SetPositionAndRotation(hit->point, Quaternion::LookRotation(hit->normal) *
                                                             Quaternion::AngleAxis(turn, Vector3::Forward()));
    _decalsEmitter->Emit({.position = hit->point + _helperTransform->Forward() * _decalOffset,
                          .rotation = _helperTransform->Rotation()});
}

void ProjectileBulletExplodable::OnTrigger(Vexnet::AbstractTriggerMessage& message) {
    const PoseEvent& pose = static_cast<TriggerExplodableComponent::TriggerMessage&>(message).payload;
    // The message carries a pose but no shooter, so nobody is credited here.
    Explode(pose.position, pose.rotation);
}

} // namespace Game
