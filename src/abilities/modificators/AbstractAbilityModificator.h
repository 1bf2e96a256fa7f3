#pragma once

#include "abilities/modificators/AbstractModificator.h"
#include "content/abilities/AbilityData.h"

namespace Game {

// Changes abilities, by what their upgrades can change.
class AbstractAbilityModificator : public AbstractModificator {
    REFLECTED(AbstractAbilityModificator)

public:
    // The one of abilityId, or all of a kind that the hero carries, also those that are still to be made.
    enum class Abilities : std::uint8_t { One, Grenades };

    virtual bool IgnoreAbilityId() const { return false; }
    bool Concerns(Data::AbilityId id) const;
    // Adds what it contributes at that level of the hero.
    virtual void GetAbilityUpgradeModifier(int heroLevel, AbilityData::UpgradeModifier& modifier) const {}
    void Modify(Character& character, int& freeNetworkId) const override;
    // The ability is null when the character does not have it.
    virtual void Modify(Character& character, AbstractAbility* ability, int& freeNetworkId) const = 0;

    Data::AbilityId abilityId;
    Abilities abilities = Abilities::One;

protected:
    // For when they are made. Level 0 stands for every level of the hero.
    void AddUpgrade(Character& character, int heroLevel,
                    const std::vector<const AbilityData::UpgradeModifier*>& modifiers) const;
};

} // namespace Game
