/*
 * Sets off an explosion at the owner for one ability and manages the chance to reflect bullets for
 * the other. The emitter prepares its explosion in SpawnParts and fires it from Use. The
 * reflecting ability keeps an unmodified copy of its chance: InitializeBaseModifiableData stores
 * it, Modify scales the working value, ResetModifiers goes back to the copy, and SetOwner hands
 * the working value to the owner's incoming logic.
 */
#include "abilities/concrete/ZuzaruAbilities.h"

#include "abilities/concrete/AbilityUtils.h"
#include "characters/Character.h"
#include "characters/IncomingLogic.h"
#include "engine/graphics/Sprite.h"
#include "engine/reflect/Reflect.h"
#include "weapons/Explodable.h"
#include "weapons/WeaponTriggers.h"

namespace Game {

REFLECT(ZuzaruEmitter, ChanceAbility, FIELD(_trigger), FIELD(_explosion), FIELD(_offset), FIELD(_distanceToEnemy))
REFLECT(ZuzaruTransformerAbility, ReflectingAbility, FIELD(_bulletReflectChance), FIELD(_useIcon))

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
    ReflectingAbility::InitializeBaseModifiableData();
    // Has to be stored before the first Modify or ResetModifiers; otherwise a scaled value or the
    // initial 0 would become the base.
    _bulletReflectChanceBase = _bulletReflectChance;
}

void ZuzaruTransformerAbility::ResetModifiers() {
    ReflectingAbility::ResetModifiers();
    _bulletReflectChance = _bulletReflectChanceBase;
}

void ZuzaruTransformerAbility::Modify(const Modifiers& modifiers) {
    ReflectingAbility::Modify(modifiers);
    // Multipliers compound, so 0.2 with 1.5 and 2 gives 0.6. Other modifier types don't touch the
    // chance.
    for (const UpgradeModifier* modifier : modifiers)
        if (modifier->type == UpgradeModifier::Type::ShieldAmountMult)
            _bulletReflectChance *= modifier->mult;
}

void ZuzaruTransformerAbility::SetOwner(Character& owner) {
    ReflectingAbility::SetOwner(owner);
    // Passes the chance as it stands at this moment, so modifiers count here only if they were
    // applied before.
    owner.incomingLogic->BulletReflectChance = _bulletReflectChance;
}

// A static field shows also what it didn't turn away itself.
void ZuzaruTransformerAbility::OnBulletReflection(const Engine::Vector3& hitPosition,
                                                  const Engine::Vector3& targetPosition, ProjectileWeapon* weapon) {
    if (!_owner->incomingLogic->HasBulletShield())
        ReflectingAbility::OnBulletReflection(hitPosition, targetPosition, weapon);
}

} // namespace Game
