#pragma once

#include "abilities/modificators/AbstractModificator.h"
#include "config/settings/Multipliers.h"

#include <memory>

namespace Game {

// Fills a table of values by a formula over the levels.
class UpgradeableFloatCalculator {
public:
    REFLECTED_RECORD(UpgradeableFloatCalculator)

    class AbstractFunction : public Engine::Reflected {
        REFLECTED(AbstractFunction)

    public:
        virtual float Calculate(int level) const = 0;
        virtual std::string FormulaDescription() const = 0;
        std::string Description() const { return "value[level] = " + FormulaDescription(); }
    };

    class PolynomialFunction : public AbstractFunction {
        REFLECTED(PolynomialFunction)

    public:
        float Calculate(int level) const override;
        std::string FormulaDescription() const override { return "A * level³ + B * level² + C * level + D"; }

    protected:
        double _a = 1, _b = 0, _c = 0, _d = 0;
    };

    class PolynomialFunctionWithRoundToMultiple : public PolynomialFunction {
        REFLECTED(PolynomialFunctionWithRoundToMultiple)

    public:
        float Calculate(int level) const override;
        std::string FormulaDescription() const override {
            return "Floor((A * level³ + B * level² + C * level + D)/mult,digits)*mult";
        }
        // Authoring check.
        static bool ValidateMult(int mult, std::string& message);

        void AfterFieldsRead();

    private:
        int _mult = 1;
        int digits = 0;
    };

    class ExponentialFunction : public AbstractFunction {
        REFLECTED(ExponentialFunction)

    public:
        float Calculate(int level) const override;
        std::string FormulaDescription() const override { return "A * exp(B * level) + C"; }

    private:
        double _a = 1, _b = 0, _c = 0;
    };

    // Cut after so many decimal places.
    static float Floor(float value, int digits);

    int levelsCount = 0;
    std::unique_ptr<AbstractFunction> function;
};

// A number that grows with a level.
class UpgradeableFloat {
public:
    REFLECTED_RECORD(UpgradeableFloat)

    struct Multiplier {
        REFLECTED_RECORD(Multiplier)
        std::string ValueLabel() const;

        int level = 0; // only to be shown
        float value = 0;
    };

    // The first entry below level 1, the last one beyond the table; 1 without a table.
    float GetValue(int level) const;
    // Level 1, with a warning, for a character without a battle.
    float GetValueByCharacterLevel(const Character* character) const;
    float GetValueByCharacterLevel(const ModificationContext& context) const { return GetValue(context.heroLevel); }

    // For authors.
    void RecalculateValues();
    void UpdateLevels();
    // A formula stands for the table that it gives.
    void AfterFieldsRead();

private:
    std::vector<Multiplier> _values;
    UpgradeableFloatCalculator _calculator;
};

class UpgradeableFloatMultiplier {
public:
    REFLECTED_RECORD(UpgradeableFloatMultiplier)

    MultiplierStackType Type() const { return _type; }
    FloatMultiplier GetMultiplier(int level) const { return {_values.GetValue(level), _type}; }
    FloatMultiplier GetMultiplierByCharacterLevel(const Character* character) const {
        return {_values.GetValueByCharacterLevel(character), _type};
    }
    // At the level that the player's own hero has.
    FloatMultiplier GetMultiplierByHeroLevel(Data::HeroId hero) const;

private:
    MultiplierStackType _type = MultiplierStackType::Multiply;
    UpgradeableFloat _values;
};

// Better aim the higher the hero's level, with all weapons or those of one class.
class UpgradeableMultAccuracyModificator : public AbstractModificator {
    REFLECTED(UpgradeableMultAccuracyModificator)

public:
    void Modify(Character& character, int& freeNetworkId) const override;

private:
    UpgradeableFloatMultiplier _upgradeableMultiplier;
    Data::WeaponClass _class;
};

} // namespace Game
