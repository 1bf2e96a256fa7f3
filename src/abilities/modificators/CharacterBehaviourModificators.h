#pragma once

#include "abilities/modificators/AbstractModificator.h"
#include "content/abilities/ModificatorFormatter.h"

namespace Engine {
class AnimatorController;
class AudioSource;
} // namespace Engine

namespace Game {

// Modificators of how a character behaves: its health, how it aims, how it moves and looks.
class AddHealthModificator : public AbstractModificator {
    REFLECTED(AddHealthModificator)

public:
    int Add() const { return _add; }
    int ValuesCount() const override { return 1; }
    void Modify(Character& character, int& freeNetworkId) const override;
    std::string GetValueDescription(int valueIndex, const ModificationContext& context) const override;

private:
    int _add = 0;
    ModificatorFormatter::ValueType _descriptionValueType = ModificatorFormatter::ValueType::MultiplicativePercent;
};

class HealthBehaviourModificator : public AbstractModificator {
    REFLECTED(HealthBehaviourModificator)

public:
    void Modify(Character& character, int& freeNetworkId) const override;

private:
    bool _disableRegeneration = false;
    float _regenerationDelay = 7; // seconds without damage
    float _regenerationTime = 6;  // seconds from nothing to full
};

class RegenerationDelayModificator : public AbstractModificator {
    REFLECTED(RegenerationDelayModificator)

public:
    int ValuesCount() const override { return 1; }
    void Modify(Character& character, int& freeNetworkId) const override;
    std::string GetValueDescription(int valueIndex, const ModificationContext& context) const override;

private:
    ModificatorFormatter::ValueType _valueDescription = ModificatorFormatter::ValueType::MultiplicativePercent;
    float _delayMultiplier = 0;
};

// Who would fall fights on for a while.
class SecondBreathModificator : public AbstractModificator {
    REFLECTED(SecondBreathModificator)

public:
    ModificatorApplicability Applicability() const override { return ModificatorApplicability::OnPostStart; }
    void Modify(Character& character, int& freeNetworkId) const override;

private:
    float _healthMultiplier = 0.5f;
    float _tickInterval = 1; // seconds
    float _healthPercentsReductionPerTick = 0.1f;
    std::vector<Data::BuffId> _perkActiveBuffs; // meanwhile
};

class ExtendSecondBreathModificator : public AbstractModificator {
    REFLECTED(ExtendSecondBreathModificator)

public:
    int ValuesCount() const override { return 1; }
    void Modify(Character& character, int& freeNetworkId) const override;
    std::string GetValueDescription(int valueIndex, const ModificationContext& context) const override;

private:
    float _extensionMultiplier = 1;
    ModificatorFormatter::ValueType _valueDescriptionType = ModificatorFormatter::ValueType::MultiplicativePercent;
};

// The character makes one of these sounds every now and then.
class SetupRandomIdleSoundModificator : public AbstractModificator {
    REFLECTED(SetupRandomIdleSoundModificator)

public:
    void Modify(Character& character, int& freeNetworkId) const override;

private:
    std::vector<Engine::AudioSource*> _sounds;
    float _minSoundDelay = 0; // seconds
    float _maxSoundDelay = 0;
};

// The character aims through these layers, such as smoke.
class AimLayerEnableModificator : public AbstractModificator {
    REFLECTED(AimLayerEnableModificator)

public:
    void Modify(Character& character, int& freeNetworkId) const override;

private:
    int _enabledAimLayers = 0;
};

// The character aims worse through these layers.
class AimPenaltyModificator : public AbstractModificator {
    REFLECTED(AimPenaltyModificator)

public:
    struct RandomFireAngleAddSettings {
        REFLECTED_RECORD(RandomFireAngleAddSettings)
        Data::WeaponClass weaponClass;
        float randomFireAngleAdd = 0;
    };
    struct AimWaitTimeAddSettings {
        REFLECTED_RECORD(AimWaitTimeAddSettings)
        Data::WeaponClass weaponClass;
        float aimWaitTimeAdd = 0;
    };

    void Modify(Character& character, int& freeNetworkId) const override;

private:
    int _aimLayerMask = 0;
    float _defaultAimWaitTimeAdd = 0;
    std::vector<RandomFireAngleAddSettings> _randomFireAngleAdd;
    std::vector<AimWaitTimeAddSettings> _aimWaitTimeAdd;
};

class AnimatorModificator : public AbstractModificator {
    REFLECTED(AnimatorModificator)

public:
    void Modify(Character& character, int& freeNetworkId) const override;

private:
    Engine::AnimatorController* _override = nullptr;
};

// Larger or smaller characters.
class ScaleModifier : public AbstractModificator {
    REFLECTED(ScaleModifier)

public:
    void Modify(Character& character, int& freeNetworkId) const override;

private:
    float _scale = 1;
};

} // namespace Game
