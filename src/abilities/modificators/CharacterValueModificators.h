#pragma once

#include "abilities/UpgradeableFloat.h"
#include "characters/ModificatorsLogic.h"
#include "content/abilities/ModificatorFormatter.h"

namespace Game {

using CharacterValues = CharacterLogic::ModificatorsLogic;
using CharacterValue = float CharacterValues::*;

// Modificators of the numbers that a character gathers, see ModificatorsLogic.
// By a factor that may add up with others.
class CharacterMultiplierModificator : public AbstractModificator, public ISingleValueModificator {
    REFLECTED(CharacterMultiplierModificator)

public:
    int ValuesCount() const override { return 1; }
    std::string GetValueDescription(int valueIndex, const ModificationContext& context) const override;
    void ModifyDescriptionValue(float& value, int heroLevel) const override { value = _multiplier.Multiply(1, value); }

protected:
    void Apply(const Character& character, CharacterValue value) const;

    FloatMultiplier _multiplier;
    ModificatorFormatter::ValueType _valueDescriptionType = ModificatorFormatter::ValueType::MultiplicativePercent;
};

template <CharacterValue Value>
class CharacterMultiplier : public CharacterMultiplierModificator {
public:
    void Modify(Character& character, int&) const override { Apply(character, Value); }
};

class MultBasicSpeedModificator : public CharacterMultiplier<&CharacterValues::basicSpeed> {
    REFLECTED(MultBasicSpeedModificator)
};
class MultDashCooldownModificator : public CharacterMultiplier<&CharacterValues::dashCooldownMult> {
    REFLECTED(MultDashCooldownModificator)
};
class MultMeleeIncomeDamageModificator : public CharacterMultiplier<&CharacterValues::meleeIncomeDamageMult> {
    REFLECTED(MultMeleeIncomeDamageModificator)
};
class MultReviveSpeedModificator : public CharacterMultiplier<&CharacterValues::reviveSpeedMul> {
    REFLECTED(MultReviveSpeedModificator)
};

class ExplosionIncomingDamageModificator : public AbstractModificator, public ISingleValueModificator {
    REFLECTED(ExplosionIncomingDamageModificator)

public:
    int ValuesCount() const override { return 1; }
    void Modify(Character& character, int& freeNetworkId) const override;
    std::string GetValueDescription(int valueIndex, const ModificationContext& context) const override;
    void ModifyDescriptionValue(float& value, int heroLevel) const override { value = _multiplier.Multiply(1, value); }

private:
    ModificatorFormatter::ValueType _valueDescriptionType = ModificatorFormatter::ValueType::MultiplicativePercent;
    FloatMultiplier _multiplier;
};

// By a plain factor.
class CharacterFactorModificator : public AbstractModificator {
    REFLECTED(CharacterFactorModificator)

public:
    int ValuesCount() const override { return 1; }
    std::string GetValueDescription(int valueIndex, const ModificationContext& context) const override;

protected:
    float _mult = 1;
    ModificatorFormatter::ValueType _valueDescriptionType = ModificatorFormatter::ValueType::MultiplicativePercent;
};

class BuffIncomingDamageModificator : public CharacterFactorModificator {
    REFLECTED(BuffIncomingDamageModificator)
public:
    void Modify(Character& character, int& freeNetworkId) const override;
};

class BulletIncomingDamageModificator : public CharacterFactorModificator {
    REFLECTED(BulletIncomingDamageModificator)
public:
    void Modify(Character& character, int& freeNetworkId) const override;
};

class MultBasicTurnSpeedModificator : public AbstractModificator {
    REFLECTED(MultBasicTurnSpeedModificator)

public:
    void Modify(Character& character, int& freeNetworkId) const override;

private:
    float _mult = 1;
};

class WeaponChangeSpeedModifier : public AbstractModificator, public ISingleValueModificator {
    REFLECTED(WeaponChangeSpeedModifier)

public:
    int ValuesCount() const override { return 1; }
    void Modify(Character& character, int& freeNetworkId) const override;
    std::string GetValueDescription(int valueIndex, const ModificationContext& context) const override;
    void ModifyDescriptionValue(float& value, int heroLevel) const override;

private:
    bool _useUpgradeableMultiplier = false;
    float _multiplier = 1;
    UpgradeableFloat _upgradeableMultiplier;
    ModificatorFormatter::ValueType _valueDescriptionType = ModificatorFormatter::ValueType::MultiplicativePercent;
};

class AddAvoidMeleeDamageChanceModificator : public AbstractModificator {
    REFLECTED(AddAvoidMeleeDamageChanceModificator)

public:
    void Modify(Character& character, int& freeNetworkId) const override;

private:
    float _add = 0;
};

class MultIncomingDamageModificator : public AbstractModificator {
    REFLECTED(MultIncomingDamageModificator)

public:
    struct Data {
        REFLECTED_RECORD(Data)
        DamageType damageType = DamageType::None;
        float mult = 0;
    };

    void Modify(Character& character, int& freeNetworkId) const override;

private:
    std::vector<Data> _mults;
};

class BuffImmunityModificator : public AbstractModificator {
    REFLECTED(BuffImmunityModificator)

public:
    void Modify(Character& character, int& freeNetworkId) const override;

private:
    BuffData::Family _buffFamily = BuffData::Family::Adrenaline;
};

// Changes the buffs of one family that the character receives.
class IncomingBuffUpgradeModificator : public AbstractModificator {
    REFLECTED(IncomingBuffUpgradeModificator)

public:
    class DescriptableBuffUpgrade : public BuffUpgrade {
        REFLECTED(DescriptableBuffUpgrade)

    public:
        ModificatorFormatter::ValueType DescriptionType() const { return _descriptionType; }

    private:
        ModificatorFormatter::ValueType _descriptionType = ModificatorFormatter::ValueType::MultiplicativePercent;
    };

    int ValuesCount() const override { return static_cast<int>(_upgrades.size()); }
    void Modify(Character& character, int& freeNetworkId) const override;
    std::string GetValueDescription(int valueIndex, const ModificationContext& context) const override;

private:
    BuffData::Family _buffFamily = BuffData::Family::Adrenaline;
    std::vector<DescriptableBuffUpgrade> _upgrades;
};

// The character's bullets carry these buffs.
class BulletBuffModificator : public AbstractModificator {
    REFLECTED(BulletBuffModificator)

public:
    void Modify(Character& character, int& freeNetworkId) const override;

private:
    std::vector<::Data::BuffId> _bulletBuffs;
};

class ModifyInteractionWithMineModificator : public AbstractModificator {
    REFLECTED(ModifyInteractionWithMineModificator)

public:
    enum class ActionType : std::int32_t { Deactivate = 0, AvoidWhenInvisible = 1 };

    int ValuesCount() const override { return 1; }
    void Modify(Character& character, int& freeNetworkId) const override;
    std::string GetValueDescription(int valueIndex, const ModificationContext& context) const override;

private:
    ActionType _action = ActionType::Deactivate;
    float _additionalChance = 0;
    ModificatorFormatter::ValueType _valueDescriptionType = ModificatorFormatter::ValueType::AdditivePercent;
};

// What is seen of the character's death in place of its body.
class RagdollSubstitueModificator : public AbstractModificator {
    REFLECTED(RagdollSubstitueModificator)

public:
    void Modify(Character& character, int& freeNetworkId) const override;

private:
    Engine::SceneObject* _ragdollSubstituteEffect = nullptr;
};

} // namespace Game
