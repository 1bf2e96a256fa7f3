#include "abilities/modificators/CharacterValueModificators.h"

#include "characters/Character.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"

namespace Game {

REFLECT(CharacterMultiplierModificator, AbstractModificator, FIELD(_multiplier), FIELD(_valueDescriptionType))
REFLECT(MultBasicSpeedModificator, CharacterMultiplierModificator)
REFLECT(MultDashCooldownModificator, CharacterMultiplierModificator)
REFLECT(MultMeleeIncomeDamageModificator, CharacterMultiplierModificator)
REFLECT(MultReviveSpeedModificator, CharacterMultiplierModificator)
REFLECT(ExplosionIncomingDamageModificator, AbstractModificator, FIELD(_valueDescriptionType), FIELD(_multiplier))
REFLECT(CharacterFactorModificator, AbstractModificator, FIELD(_mult), FIELD(_valueDescriptionType))
REFLECT(BuffIncomingDamageModificator, CharacterFactorModificator)
REFLECT(BulletIncomingDamageModificator, CharacterFactorModificator)
REFLECT(MultBasicTurnSpeedModificator, AbstractModificator, FIELD(_mult))
REFLECT(WeaponChangeSpeedModifier, AbstractModificator, FIELD(_useUpgradeableMultiplier), FIELD(_multiplier),
        FIELD(_upgradeableMultiplier), FIELD(_valueDescriptionType))
REFLECT(AddAvoidMeleeDamageChanceModificator, AbstractModificator, FIELD(_add))
REFLECT(MultIncomingDamageModificator::Data, Engine::NoBase, FIELD(damageType), FIELD(mult))
REFLECT(MultIncomingDamageModificator, AbstractModificator, FIELD(_mults))
REFLECT(BuffImmunityModificator, AbstractModificator, FIELD(_buffFamily))
REFLECT(IncomingBuffUpgradeModificator::DescriptableBuffUpgrade, BuffUpgrade, FIELD(_descriptionType))
REFLECT(IncomingBuffUpgradeModificator, AbstractModificator, FIELD(_buffFamily), FIELD(_upgrades))
REFLECT(BulletBuffModificator, AbstractModificator, FIELD(_bulletBuffs))
REFLECT(ModifyInteractionWithMineModificator, AbstractModificator, FIELD(_action), FIELD(_additionalChance),
        FIELD(_valueDescriptionType))
REFLECT(RagdollSubstitueModificator, AbstractModificator, FIELD(_ragdollSubstituteEffect))

std::string CharacterMultiplierModificator::GetValueDescription(int valueIndex, const ModificationContext&) const {
    return ModificatorFormatter::FormatOnlyValue(valueIndex, _multiplier.Value(), _valueDescriptionType);
}

void CharacterMultiplierModificator::Apply(const Character& character, CharacterValue value) const {
    float& changed = character.modificators->*value;
    changed = _multiplier.Multiply(1, changed);
}

void ExplosionIncomingDamageModificator::Modify(Character& character, int&) const {
    float& damage = character.modificators->explosionIncomingDamageMult;
    damage = _multiplier.Multiply(1, damage);
}

std::string ExplosionIncomingDamageModificator::GetValueDescription(int valueIndex, const ModificationContext&) const {
    return ModificatorFormatter::FormatOnlyValue(valueIndex, _multiplier.Value(), _valueDescriptionType);
}

std::string CharacterFactorModificator::GetValueDescription(int valueIndex, const ModificationContext&) const {
    return ModificatorFormatter::FormatOnlyValue(valueIndex, _mult, _valueDescriptionType);
}

void BuffIncomingDamageModificator::Modify(Character& character, int&) const {
    character.modificators->buffIncomingDamageMult *= _mult;
}

void BulletIncomingDamageModificator::Modify(Character& character, int&) const {
    character.modificators->bulletIncomingDamageMult *= _mult;
}

void MultBasicTurnSpeedModificator::Modify(Character& character, int&) const {
    character.modificators->basicTurnSpeed *= _mult;
}

void WeaponChangeSpeedModifier::Modify(Character& character, int&) const {
    if (character.modificators)
        character.modificators->weaponChangeSpeedMult *=
            _useUpgradeableMultiplier ? _upgradeableMultiplier.GetValueByCharacterLevel(&character) : _multiplier;
}

std::string WeaponChangeSpeedModifier::GetValueDescription(int valueIndex, const ModificationContext& context) const {
    return ModificatorFormatter::FormatOnlyValue(
        valueIndex, _useUpgradeableMultiplier ? _upgradeableMultiplier.GetValueByCharacterLevel(context) : _multiplier,
        _valueDescriptionType);
}

void WeaponChangeSpeedModifier::ModifyDescriptionValue(float& value, int) const {
    value *= _useUpgradeableMultiplier ? _upgradeableMultiplier.GetValueByCharacterLevel(nullptr) : _multiplier;
}

void AddAvoidMeleeDamageChanceModificator::Modify(Character& character, int&) const {
    character.modificators->avoidMeleeDamageChance += _add;
}

void MultIncomingDamageModificator::Modify(Character& character, int&) const {
    for (const Data& data : _mults)
        character.modificators->incomingDamageMults.try_emplace(data.damageType, 1.0f).first->second *= data.mult;
}

void BuffImmunityModificator::Modify(Character& character, int&) const {
    character.modificators->permanentBuffImmunity[_buffFamily] = true;
}

void IncomingBuffUpgradeModificator::Modify(Character& character, int&) const {
    auto& ofFamily = character.modificators->incomingBuffUpgrades[_buffFamily];
    for (const DescriptableBuffUpgrade& upgrade : _upgrades)
        ofFamily.push_back(&upgrade);
}

std::string IncomingBuffUpgradeModificator::GetValueDescription(int valueIndex, const ModificationContext&) const {
    if (valueIndex < 0 || valueIndex >= ValuesCount())
        return {};
    const DescriptableBuffUpgrade& upgrade = _upgrades[valueIndex];
    return ModificatorFormatter::FormatValue(upgrade.value, upgrade.DescriptionType());
}

void BulletBuffModificator::Modify(Character& character, int&) const {
    character.modificators->bulletBuffs = _bulletBuffs;
}

void ModifyInteractionWithMineModificator::Modify(Character& character, int&) const {
    if (!character.modificators)
        return;
    if (_action == ActionType::Deactivate)
        character.modificators->deactivateMineChance += _additionalChance;
    else if (_action == ActionType::AvoidWhenInvisible)
        character.modificators->avoidMineWhenInvisibleChance += _additionalChance;
}

std::string ModifyInteractionWithMineModificator::GetValueDescription(int valueIndex,
                                                                      const ModificationContext&) const {
    return ModificatorFormatter::FormatOnlyValue(valueIndex, _additionalChance, _valueDescriptionType);
}

void RagdollSubstitueModificator::Modify(Character& character, int&) const {
    character.modificators->ragdollSubstituteEffect = _ragdollSubstituteEffect;
}

} // namespace Game
