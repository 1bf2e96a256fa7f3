#include "abilities/concrete/ZuzaruAbilities.h"

#include "abilities/concrete/AbilityUtils.h"
#include "characters/Character.h"
#include "characters/IncomingLogic.h"
#include "core/audio/AudioClipPlayer.h"
#include "engine/graphics/ParticleSystem.h"
#include "engine/graphics/Sprite.h"
#include "engine/reflect/Reflect.h"
#include "weapons/Explodable.h"
#include "weapons/WeaponTriggers.h"

namespace Game {

REFLECT(ZuzaruEmitter, ChanceAbility, FIELD(_trigger), FIELD(_explosion), FIELD(_offset), FIELD(_distanceToEnemy))
REFLECT(ZuzaruTransformerAbility, AbstractAbility, FIELD(_bulletReflectChance), FIELD(_bulletReflectAngle),
        FIELD(_bulletReflectRangeMult), FIELD(_bulletReflectEffect), FIELD(_useIcon))

void ZuzaruEmitter::SpawnParts(Character*, Vexnet::NetworkIdentity&, int&) {
    AbilityUtils::ListenOnClients(_explosion, _trigger);
}

void ZuzaruEmitter::Use(Character& owner, float cooldownMult, const AbilityParamsInputModifier& input) {
    ChanceAbility::Use(owner, cooldownMult, input);
    const Engine::Transform& place = owner.GetTransform();
    AbilityUtils::Explode(_explosion, _trigger, place.Position() + _offset, place.Rotation(), owner);
}

bool ZuzaruEmitter::HasReasonForAI(const Character& owner) const {
    return AbilityUtils::DistanceToEnemy(owner, false) < _distanceToEnemy;
}

void ZuzaruTransformerAbility::InitializeBaseModifiableData() {
    AbstractAbility::InitializeBaseModifiableData();
    _bulletReflectChanceBase = _bulletReflectChance;
}

void ZuzaruTransformerAbility::ResetModifiers() {
    AbstractAbility::ResetModifiers();
    _bulletReflectChance = _bulletReflectChanceBase;
}

void ZuzaruTransformerAbility::Modify(const Modifiers& modifiers) {
    AbstractAbility::Modify(modifiers);
    for (const UpgradeModifier* modifier : modifiers)
        if (modifier->type == UpgradeModifier::Type::ShieldAmountMult)
            _bulletReflectChance *= modifier->mult;
}

void ZuzaruTransformerAbility::SetOwner(Character& owner) {
    CharacterLogic::IncomingLogic& incoming = *owner.incomingLogic;
    incoming.BulletReflectChance = _bulletReflectChance;
    incoming.BulletReflectAngle = _bulletReflectAngle;
    incoming.BulletReflectRangeMult = _bulletReflectRangeMult;
    ColliderMaterial::SpawnEffects(_bulletReflectEffect);
    if (!_bulletReflectEffect.IsEmpty())
        incoming.BulletReflectEffect = _bulletReflectEffect;
}

} // namespace Game
