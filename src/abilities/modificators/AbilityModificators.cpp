/*
 * Applies modificators to a character's abilities and describes their values as text. Some only
 * register upgrade modifiers, for all levels or per hero level; others act on the ability
 * directly, through its stacks or cooldowns, and one adds a whole ability.
 * GetAbilityUpgradeModifier is the reading side: it adds the values into a modifier the caller
 * supplies, without a character. Upgrades by level are generated by CalculateUpgrades and can then
 * be checked by ValidateUpgrades.
 */
#include "abilities/modificators/AbilityModificators.h"

#include "abilities/AbstractAbility.h"
#include "battle_net/NetworkEnviroment.h"
#include "characters/AbilityLogic.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "characters/ModificatorsLogic.h"
#include "config/ids/IdExtensions.h"
#include "config/model/ContentCheck.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/reflect/Reflect.h"

#include <algorithm>
#include <iterator>

namespace Game {

using UpgradeModifier = AbilityData::UpgradeModifier;

REFLECT(AbilityLevelUpgrade, Engine::NoBase, FIELD(_operatorLevel), FIELD(_modificators))
REFLECT(AbilityUpgradeModificator::DescriptableUpgradeModifier, UpgradeModifier, FIELD(_multDescriptionType))
REFLECT(AbilityUpgradeModificator, AbstractAbilityModificator, FIELD(_modificators))
REFLECT(EquippableAbilityUpgradeModificator, AbilityUpgradeModificator)
REFLECT(AbilityUpgradeByOperatorLevelModificator, AbstractAbilityModificator, FIELD(_upgrades), FIELD(_baseUpgrade),
        FIELD(_levelsCount), FIELD(_calculateFunctions, Engine::NoPatch))
REFLECT(AbilityCooldownReductionOnEventModificator, AbstractAbilityModificator, FIELD(_valueDescriptionType),
        FIELD(_timeReduction), FIELD(_cooldownType))
REFLECT(AddStackToAbilityModificator, AbstractAbilityModificator, FIELD(_stackCountAdd), FIELD(_descriptionValueType))
REFLECT(SetStackToAbilityModificator, AbstractAbilityModificator, FIELD(_stackCount))
REFLECT(AddAbilityModificator, AbstractModificator, FIELD(_abiltyId))

void AbilityLevelUpgrade::Calculate(int level, const Functions& calculateFunctions) {
    // Functions and modifiers are paired by index, so differing counts leave every modifier as it
    // was.
    if (calculateFunctions.size() != _modificators.size()) {
        Engine::Log::Error("СalculateFunctions size is not equal to Modificators size");
        return;
    }
    for (std::size_t i = 0; i < _modificators.size(); ++i) {
        // A modifier that shows both kinds gets the same result twice, the integer with its
        // fraction cut off: 2.9 gives mult 2.9 and addInt 2.
        const float value = calculateFunctions[i]->Calculate(level);
        if (_modificators[i]->ShowMult())
            _modificators[i]->mult = value;
        if (_modificators[i]->ShowAddInt())
            _modificators[i]->addInt = static_cast<int>(value);
    }
}

int AbilityUpgradeModificator::ValuesCount() const {
    int count = 0;
    for (const DescriptableUpgradeModifier& modifier : _modificators)
        count += modifier.ShowAddInt() + modifier.ShowMult();
    return count;
}

std::string AbilityUpgradeModificator::GetValueDescription(int valueIndex, const ModificationContext&) const {
    using ValueType = ModificatorFormatter::ValueType;
    // The index runs over a flat list: for each modifier in turn the integer, then the multiplier,
    // then the first buff upgrade. If the first modifier is no buff upgrade and shows both
    // numbers, and the second shows a multiplier, index 2 is the second one's multiplier.
    std::vector<std::pair<float, ValueType>> values;
    for (const DescriptableUpgradeModifier& modifier : _modificators) {
        if (modifier.ShowAddInt())
            values.emplace_back(static_cast<float>(modifier.addInt), ValueType::Integer);
        if (modifier.ShowMult())
            values.emplace_back(modifier.mult, modifier._multDescriptionType);
        if (modifier.type == UpgradeModifier::Type::BuffUpgrade && !modifier.buffUpgrades.empty())
            values.emplace_back(modifier.buffUpgrades[0]->value, modifier._multDescriptionType);
    }
    if (valueIndex < 0 || valueIndex >= static_cast<int>(values.size()))
        return {};
    const auto& [value, type] = values[valueIndex];
    return ModificatorFormatter::FormatValue(value, type);
}

void AbilityUpgradeModificator::GetAbilityUpgradeModifier(int, UpgradeModifier& modifier) const {
    // Adds to what the caller already has in the modifier, so several modificators can be summed
    // into one.
    for (const DescriptableUpgradeModifier& own : _modificators)
        modifier.Add(own);
}

// Gives pointers into _modificators, which hold only as long as this object lives and the vector
// isn't changed.
std::vector<const UpgradeModifier*> AbilityUpgradeModificator::Modifiers() const {
    std::vector<const UpgradeModifier*> modifiers;
    for (const DescriptableUpgradeModifier& modifier : _modificators)
        modifiers.push_back(&modifier);
    return modifiers;
}

void AbilityUpgradeModificator::Modify(Character& character, AbstractAbility*, int&) const {
    AddUpgrade(character, 0, Modifiers());
}

void EquippableAbilityUpgradeModificator::Modify(Character& character, int&) const {
    // Stored with the character instead of through AddUpgrade, as no single ability is meant here.
    character.modificators->equippableAbilityUpgrades.push_back({0, Modifiers()});
}

void AbilityUpgradeByOperatorLevelModificator::GetAbilityUpgradeModifier(int heroLevel,
                                                                         UpgradeModifier& modifier) const {
    // Only an entry of exactly this level counts, not the ones below: at level 3 the upgrade of
    // level 2 adds nothing.
    for (const AbilityLevelUpgrade& upgrade : _upgrades)
        if (upgrade.OperatorLevel() == heroLevel)
            for (const auto& own : upgrade.Modificators())
                modifier.Add(*own);
}

void AbilityUpgradeByOperatorLevelModificator::Modify(Character& character, AbstractAbility*, int&) const {
    // Every level is registered under its own number; the hero's level isn't compared here.
    for (const AbilityLevelUpgrade& upgrade : _upgrades) {
        std::vector<const UpgradeModifier*> modifiers;
        for (const auto& modifier : upgrade.Modificators())
            modifiers.push_back(modifier.get());
        AddUpgrade(character, upgrade.OperatorLevel(), modifiers);
    }
}

void AbilityUpgradeByOperatorLevelModificator::CalculateUpgrades() {
    // Starting empty keeps a repeated run from doubling the entries.
    _upgrades.clear();
    // Level 1 gets no entry. With _levelsCount 5 the loop makes the four levels 2 to 5; with 1 or
    // less the list stays empty.
    for (int level = 2; level <= _levelsCount; ++level) {
        std::vector<std::unique_ptr<UpgradeModifier>> modifiers;
        // Only the type is taken from the base upgrade; its numbers aren't copied but come from
        // _calculateFunctions.
        for (const auto& base : _baseUpgrade.Modificators())
            modifiers.push_back(std::make_unique<UpgradeModifier>(base->type));
        _upgrades.emplace_back(level, std::move(modifiers)).Calculate(level, _calculateFunctions);
    }
    Engine::Log::Info("Upgrades calculated");
}

bool AbilityUpgradeByOperatorLevelModificator::ValidateUpgrades(std::string& message) const {
    using Type = UpgradeModifier::Type;
    // A type that is put into _baseUpgrade has to stand in this list as well, or the calculated
    // upgrades fail the check.
    static constexpr Type _supportedModifierTypes[] = {Type::InitalStackCapacityAdd,
                                                       Type::StackCapacityAdd,
                                                       Type::StackCooldownMult,
                                                       Type::CooldownMult,
                                                       Type::AfterDeathExplosionDelayMult,
                                                       Type::WeaponPreparationTimeMult,
                                                       Type::WeaponRangeMult,
                                                       Type::ShieldAmountMult,
                                                       Type::BuffUpgrade,
                                                       Type::MissileExplodableRadiusMult};
    for (const AbilityLevelUpgrade& upgrade : _upgrades)
        for (const auto& modifier : upgrade.Modificators())
            if (std::find(std::begin(_supportedModifierTypes), std::end(_supportedModifierTypes), modifier->type) ==
                std::end(_supportedModifierTypes)) {
                // Stops at the first unsupported type and writes the message only then; an empty
                // list of upgrades passes.
                message = Engine::Format("Upgrade modifier {0} is not supported in upgrades by operator level",
                                         Engine::EnumName(modifier->type));
                return false;
            }
    return true;
}

std::string AbilityCooldownReductionOnEventModificator::GetValueDescription(int valueIndex,
                                                                            const ModificationContext&) const {
    return valueIndex == 0 ? ModificatorFormatter::FormatValue(_timeReduction, _valueDescriptionType) : std::string();
}

void AbilityCooldownReductionOnEventModificator::Modify(Character& character, AbstractAbility* ability, int&) const {
    // On clients nothing is subscribed, so a kill advances the cooldown here on the host alone.
    if (!character.battleLogic || !Vexnet::NetworkEnviroment::IsHost())
        return;
    // The listener holds copies of the type and the time and a Ref to the ability, so it doesn't
    // need this modificator when a kill comes later. The ability may be gone by then, which is why
    // the Ref is tested on each kill.
    character.battleLogic->OnPlayerKill.Add(
        [ability = Engine::Ref<AbstractAbility>(ability), type = _cooldownType, time = _timeReduction](Character*) {
            if (!ability)
                return;
            AbstractAbility::SyncData& data = ability->syncData;
            (type == CooldownType::UseCooldown     ? data.useCooldown
             : type == CooldownType::StackCooldown ? data.stackCooldown
                                                   : data.waitCooldown)
                .Advance(time);
        });
}

std::string AddStackToAbilityModificator::GetValueDescription(int valueIndex, const ModificationContext&) const {
    return valueIndex == 0
               ? ModificatorFormatter::FormatValue(static_cast<float>(_stackCountAdd), _descriptionValueType)
               : std::string();
}

void AddStackToAbilityModificator::GetAbilityUpgradeModifier(int, UpgradeModifier& modifier) const {
    // A modifier of another type stays as it is, since a number of stacks would make no sense in
    // its addInt.
    if (modifier.type == UpgradeModifier::Type::StackCapacityAdd)
        modifier.addInt += _stackCountAdd;
}

void AddStackToAbilityModificator::Modify(Character&, AbstractAbility* ability, int&) const {
    // Relative to the current count: 2 stacks and a _stackCountAdd of 1 ask for 3.
    if (ability)
        ability->SetStackCount(ability->StackCount() + _stackCountAdd);
}

void SetStackToAbilityModificator::Modify(Character&, AbstractAbility* ability, int&) const {
    // Replaces the count, so the order with AddStackToAbilityModificator matters: from 2 stacks,
    // adding 1 and then setting 1 asks for 1, while setting 1 and then adding 1 asks for 2.
    if (ability)
        ability->SetStackCount(_stackCount);
}

void AddAbilityModificator::Modify(Character& character, int& freeNetworkId) const {
    if (character.passiveAbilities)
        character.passiveAbilities->AddAbility(_abiltyId, freeNetworkId);
}

namespace {

const Data::ContentCheck addedAbilityCheck(+[](const AddAbilityModificator& added, std::string& message) {
    // Filled in on each call, also when the check passes, so only the result tells whether it
    // applies.
    message =
        Engine::Format("ability {0} has to be pressed, but what is added so has no button", added.AbilityId().Value());
    const AbilityData* ability = AbilityIdExtensions::GetData(added.AbilityId());
    // An id without data or without an asset passes; only an existing ability that needs a press
    // is refused.
    return !ability || !ability->asset || ability->asset->WorksByItself();
});

} // namespace

} // namespace Game
