#include "abilities/modificators/AbstractAbilityModificator.h"

#include "abilities/AbstractAbility.h"
#include "characters/AbilityLogic.h"
#include "characters/Character.h"
#include "characters/ModificatorsLogic.h"
#include "config/ids/IdExtensions.h"
#include "engine/base/Log.h"
#include "engine/reflect/Reflect.h"
#include "weapons/missiles/Grenades.h"
#include "weapons/missiles/MissileWeapon.h"

namespace Game {

REFLECT(AbstractAbilityModificator, AbstractModificator, FIELD(abilityId), FIELD(abilities, Engine::NoPatch))

namespace {

// Thrown by hand, and goes off by itself.
bool IsGrenade(const AbilityData& ability) {
    const AbstractWeapon* hand = ability.asset ? ability.asset->WeaponTemplate() : nullptr;
    const AbstractMissile* missile = hand ? hand->MissileTemplate() : nullptr;
    return missile && &hand->GetType() == &MissileWeapon::StaticType &&
           (&missile->GetType() == &Grenade::StaticType || &missile->GetType() == &ClusterGrenade::StaticType);
}

} // namespace

bool AbstractAbilityModificator::Concerns(Data::AbilityId id) const {
    if (abilities == Abilities::One)
        return IgnoreAbilityId() || abilityId == id;
    const AbilityData* ability = AbilityIdExtensions::GetData(id);
    return ability && IsGrenade(*ability);
}

// Finds them among those that the character can use.
void AbstractAbilityModificator::Modify(Character& character, int& freeNetworkId) const {
    if (IgnoreAbilityId()) {
        Engine::Log::Error("Modification behaviour is undefined when ability id is ignored! Override this method to "
                           "account for this case.");
        return;
    }
    if (abilities == Abilities::One && !abilityId.IsValidValue()) {
        Engine::Log::Error("abilityId's value is NONE");
        return;
    }
    std::vector<AbstractAbility*> found;
    for (AbstractAbility* ability : {character.firstAbility ? character.firstAbility->Ability() : nullptr,
                                     character.secondAbility ? character.secondAbility->Ability() : nullptr,
                                     character.dash ? character.dash->Ability() : nullptr})
        if (ability && Concerns(ability->Id()))
            found.push_back(ability);
    if (found.empty() || Applicability() == ModificatorApplicability::OnStart) // which is for all that will be made
        found.resize(1);
    for (AbstractAbility* ability : found)
        Modify(character, ability, freeNetworkId);
}

void AbstractAbilityModificator::AddUpgrade(Character& character, int heroLevel,
                                            const std::vector<const AbilityData::UpgradeModifier*>& modifiers) const {
    auto& upgrades = character.modificators->abilityUpgrades;
    if (abilities == Abilities::One)
        upgrades[abilityId].push_back({heroLevel, modifiers});
    else
        for (const AbilityData* ability : AbilitiesDataCollection::Instance().GetItems())
            if (IsGrenade(*ability))
                upgrades[ability->AbilityId()].push_back({heroLevel, modifiers});
}

} // namespace Game
