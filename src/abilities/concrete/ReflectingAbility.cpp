/*
 * Lets the owner's incoming logic reflect bullets and shows each reflection through a trigger
 * component. SetOwner writes the angle and range into that logic and subscribes to its event.
 * OnBulletReflection then stores the hit in the trigger and fires it, and ShowReflectedBullet
 * reads it back to draw the effect and the trail.
 */
#include "abilities/concrete/ReflectingAbility.h"

#include "battle_net/NetworkEnviroment.h"
#include "characters/Character.h"
#include "characters/IncomingLogic.h"
#include "engine/reflect/Reflect.h"
#include "weapons/ProjectileWeapon.h"
#include "weapons/WeaponTriggers.h"

namespace Game {

using Engine::Vector3;

REFLECT(ReflectingAbility, AbstractAbility, FIELD(_bulletReflectTrigger), FIELD(_bulletReflectAngle),
        FIELD(_bulletReflectRangeMult), FIELD(_bulletReflectEffect), FIELD(_reflectedBulletTrailColor))

void ReflectingAbility::SetOwner(Character& owner) {
    _owner = &owner;
    CharacterLogic::IncomingLogic& incoming = *owner.incomingLogic;
    incoming.BulletReflectAngle = _bulletReflectAngle;
    incoming.BulletReflectRangeMult = _bulletReflectRangeMult;
    // Removing first keeps a single subscription when the same owner is set again; otherwise one
    // bullet would be reported twice.
    incoming.OnBulletReflection.Remove(this, &ReflectingAbility::OnBulletReflection);
    incoming.OnBulletReflection.Add(this, &ReflectingAbility::OnBulletReflection);
    ColliderMaterial::SpawnEffects(_bulletReflectEffect);
    // An empty effect leaves the one the character already has.
    if (!_bulletReflectEffect.IsEmpty())
        incoming.BulletReflectEffect = _bulletReflectEffect;
}

void ReflectingAbility::SpawnParts(Character*, Vexnet::NetworkIdentity&, int&) {
    if (!Vexnet::NetworkEnviroment::IsServer())
        _bulletReflectTrigger->OnTrigger.Add(this, &ReflectingAbility::ShowReflectedBullet);
}

void ReflectingAbility::OnBulletReflection(const Vector3& hitPosition, const Vector3& targetPosition,
                                           ProjectileWeapon* weapon) {
    // All three must be set before Trigger, since the listener reads them from the component, not
    // from the message.
    _bulletReflectTrigger->hitPos = hitPosition;
    _bulletReflectTrigger->targetPos = targetPosition;
    _bulletReflectTrigger->weapon = weapon;
    _bulletReflectTrigger->Trigger();
}

void ReflectingAbility::ShowReflectedBullet(Vexnet::AbstractTriggerMessage&) {
    const TriggerBulletReflectComponent& bullet = *_bulletReflectTrigger;
    if (!bullet.weapon || !_owner)
        return;
    // The effect comes from the character, so his own shows when this ability has none.
    ColliderMaterial::StartEffects(bullet.hitPos, (bullet.targetPos - bullet.hitPos).Normalized(), true,
                                   _owner->incomingLogic->BulletReflectEffect);
    bullet.weapon->SpawnBulletTrail(bullet.hitPos, bullet.targetPos, _reflectedBulletTrailColor);
}

} // namespace Game
