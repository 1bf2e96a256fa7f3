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

    Data::AbilityId abilityId;
};

} // namespace Game
