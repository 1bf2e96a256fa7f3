/*
 * Answers questions about a character from the numbers that modificators leave in the header's
 * public fields. A missing entry or logic counts as no change: a share of 1, a chance of 0. After
 * a pickup the object hands itself to both weapons and to the dash ability.
 */
#include "characters/ModificatorsLogic.h"

#include "abilities/AbstractAbility.h"
#include "characters/AbilityLogic.h"
#include "characters/Character.h"
#include "characters/HealthLogic.h"
#include "characters/weapon/WeaponLogic.h"
#include "weapons/AbstractWeapon.h"

namespace Game::CharacterLogic {

REFLECT(ModificatorsLogic, AbstractLogic)

bool ModificatorsLogic::HasBuffImmunity(BuffData::Family family) const {
    // An entry here may hold false after SetBuffImmunity, so its value counts too. The permanent
    // map counts by key alone, so switching off the other can't lift it.
    const auto found = buffImmunity.find(family);
    return (found != buffImmunity.end() && found->second) || permanentBuffImmunity.contains(family);
}

float ModificatorsLogic::GetAvoidMineChance() const {
    const bool isInvisible = _c->buffLogic && _c->buffLogic->HasActiveBuff(BuffData::Family::Invisibility);
    return isInvisible ? avoidMineWhenInvisibleChance : 0;
}

float ModificatorsLogic::IncomingShareOf(DamageType type) const {
    const auto mult = incomingDamageMults.find(type);
    return mult == incomingDamageMults.end() ? 1 : mult->second;
}

float ModificatorsLogic::IncomingShareFrom(const Engine::Vector3& place) const {
    const Engine::Transform& body = _c->GetTransform();
    // Only the sign matters, so neither vector needs unit length; a place exactly sideways gives 0
    // and takes the full share.
    const bool isFromFront = Engine::Vector3::Dot(body.Forward(), place - body.Position()) > 0;
    return isFromFront ? frontIncomingDamageMult : 1;
}

void ModificatorsLogic::ApplyCharacterModificatorsAfterLootPickup() {
    for (AbstractWeapon* weapon : {_c->weapon->PrimaryWeapon(), _c->weapon->SecondaryWeapon()})
        if (weapon)
            weapon->ApplyModificatorsOnLoot(this);
    if (_c->dash && _c->dash->Ability())
        _c->dash->Ability()->ApplyCharacterModificatorsAfterPickup(*this);
}

} // namespace Game::CharacterLogic
