/*
 * Declares the modificators that change abilities, by how they take hold. One group collects
 * upgrade modifiers: fixed ones, ones for all equippable abilities, or ones per hero level.
 * Another acts on the ability it is given, on its stacks or cooldowns, and declares OnPostStart as
 * its time. The last adds an ability to the character himself. Several also offer their values as
 * texts, picked by an index.
 */
#pragma once

#include "abilities/modificators/AbilityLevelUpgrade.h"
#include "abilities/modificators/AbstractAbilityModificator.h"
#include "content/abilities/ModificatorFormatter.h"

namespace Game {

// Adds upgrades to an ability, at every level of the hero.
class AbilityUpgradeModificator : public AbstractAbilityModificator {
    REFLECTED(AbilityUpgradeModificator)

public:
    // Stays an ordinary upgrade modifier for whoever applies it; the addition only says how the
    // multiplier is written in descriptions.
    class DescriptableUpgradeModifier : public AbilityData::UpgradeModifier {
        REFLECTED(DescriptableUpgradeModifier)

    public:
        ModificatorFormatter::ValueType _multDescriptionType = ModificatorFormatter::ValueType::MultiplicativePercent;
    };

    int ValuesCount() const override;
    std::string GetValueDescription(int valueIndex, const ModificationContext& context) const override;
    void GetAbilityUpgradeModifier(int heroLevel, AbilityData::UpgradeModifier& modifier) const override;
    void Modify(Character& character, AbstractAbility* ability, int& freeNetworkId) const override;

protected:
    std::vector<const AbilityData::UpgradeModifier*> Modifiers() const;

private:
    // Held by value, so growing this vector invalidates the pointers that Modifiers gave out.
    std::vector<DescriptableUpgradeModifier> _modificators;
};

// The same for every ability that can be equipped or belongs to the hero alone.
class EquippableAbilityUpgradeModificator : public AbilityUpgradeModificator {
    REFLECTED(EquippableAbilityUpgradeModificator)

public:
    bool IgnoreAbilityId() const override { return true; }
    void Modify(Character& character, int& freeNetworkId) const override;
    // Empty, so a call for a single ability doesn't register the modifiers once more.
    void Modify(Character& character, AbstractAbility* ability, int& freeNetworkId) const override {}
};

// Upgrades that come with the levels of the hero.
class AbilityUpgradeByOperatorLevelModificator : public AbstractAbilityModificator {
    REFLECTED(AbilityUpgradeByOperatorLevelModificator)

public:
    void GetAbilityUpgradeModifier(int heroLevel, AbilityData::UpgradeModifier& modifier) const override;
    void Modify(Character& character, AbstractAbility* ability, int& freeNetworkId) const override;

    // For authors: makes the upgrades of the levels from 2 on; whether all of them are of kinds that can be used here.
    void CalculateUpgrades();
    bool ValidateUpgrades(std::string& message) const;

private:
    // Replaced as a whole by CalculateUpgrades, in rising order of level.
    std::vector<AbilityLevelUpgrade> _upgrades;
    // A pattern: its modifiers decide which types each calculated level gets, and in which order.
    AbilityLevelUpgrade _baseUpgrade;
    // The highest level that gets an upgrade, itself included; below 2 there are none.
    int _levelsCount = 0;
    // One for each modifier of _baseUpgrade, in the same order, since they are matched by index.
    AbilityLevelUpgrade::Functions _calculateFunctions;
};

// Kills shorten one of the ability's cooldowns.
class AbilityCooldownReductionOnEventModificator : public AbstractAbilityModificator {
    REFLECTED(AbilityCooldownReductionOnEventModificator)

public:
    // A value other than the first two is handled as WaitCooldown when a kill comes.
    enum class CooldownType : std::int32_t { UseCooldown = 0, StackCooldown = 1, WaitCooldown = 2 };

    ModificatorApplicability Applicability() const override { return ModificatorApplicability::OnPostStart; }
    int ValuesCount() const override { return 1; }
    std::string GetValueDescription(int valueIndex, const ModificationContext& context) const override;
    void Modify(Character& character, AbstractAbility* ability, int& freeNetworkId) const override;

private:
    ModificatorFormatter::ValueType _valueDescriptionType = ModificatorFormatter::ValueType::NegativeInteger;
    float _timeReduction = 0; // seconds
    CooldownType _cooldownType = CooldownType::UseCooldown;
};

// Raises the stack count of the ability by a fixed number, and reports the same number as added
// capacity to callers that ask with the StackCapacityAdd type.
class AddStackToAbilityModificator : public AbstractAbilityModificator {
    REFLECTED(AddStackToAbilityModificator)

public:
    ModificatorApplicability Applicability() const override { return ModificatorApplicability::OnPostStart; }
    int ValuesCount() const override { return 1; }
    std::string GetValueDescription(int valueIndex, const ModificationContext& context) const override;
    void GetAbilityUpgradeModifier(int heroLevel, AbilityData::UpgradeModifier& modifier) const override;
    void Modify(Character& character, AbstractAbility* ability, int& freeNetworkId) const override;

private:
    int _stackCountAdd = 0;
    ModificatorFormatter::ValueType _descriptionValueType = ModificatorFormatter::ValueType::MultiplicativePercent;
};

// Sets the stack count to a fixed number whatever it was before, where
// AddStackToAbilityModificator builds on the current one.
class SetStackToAbilityModificator : public AbstractAbilityModificator {
    REFLECTED(SetStackToAbilityModificator)

public:
    ModificatorApplicability Applicability() const override { return ModificatorApplicability::OnPostStart; }
    void Modify(Character& character, AbstractAbility* ability, int& freeNetworkId) const override;

private:
    int _stackCount = 0;
};

// Gives the character one more ability that works by itself.
class AddAbilityModificator : public AbstractModificator {
    REFLECTED(AddAbilityModificator)

public:
    // Read by the content check, which looks up the ability behind the id.
    Data::AbilityId AbilityId() const { return _abiltyId; }
    ModificatorApplicability Applicability() const override { return ModificatorApplicability::OnPostStart; }
    void Modify(Character& character, int& freeNetworkId) const override;

private:
    Data::AbilityId _abiltyId;
};

} // namespace Game
