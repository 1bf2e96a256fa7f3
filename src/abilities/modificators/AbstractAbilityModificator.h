#pragma once

#include "abilities/modificators/AbstractModificator.h"
#include "content/abilities/AbilityData.h"

namespace Game {

// Changes abilities, by what their upgrades can change.
class AbstractAbilityModificator : public AbstractModificator {
    REFLECTED(AbstractAbilityModificator)

public:
    virtual bool IgnoreAbilityId() const { return false; }
    // Adds what it contributes at that level of the hero.
    virtual void GetAbilityUpgradeModifier(int heroLevel, AbilityData::UpgradeModifier& modifier) const {}
    void Modify(Character& character, int& freeNetworkId) const override;
    // The ability is null when the character does not have it.
    virtual void Modify(Character& character, AbstractAbility* ability, int& freeNetworkId) const = 0;

    Data::AbilityId abilityId;
};

} // namespace Game
