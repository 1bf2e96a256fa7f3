#include "abilities/modificators/CharacterBehaviourModificators.h"

#include "battle_net/NetworkEnviroment.h"
#include "characters/Character.h"
#include "characters/HealthLogic.h"
#include "characters/ModificatorsLogic.h"
#include "characters/PhysicsBasedCharacterController.h"
#include "characters/visual/AudioLogic.h"
#include "characters/weapon/AimLogic.h"
#include "engine/animation/Animator.h"
#include "engine/animation/AnimatorController.h"
#include "engine/audio/AudioSource.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"

namespace Game {

REFLECT(AddHealthModificator, AbstractModificator, FIELD(_add), FIELD(_descriptionValueType))
REFLECT(HealthBehaviourModificator, AbstractModificator, FIELD(_disableRegeneration), FIELD(_regenerationDelay),
        FIELD(_regenerationTime))
REFLECT(RegenerationDelayModificator, AbstractModificator, FIELD(_valueDescription), FIELD(_delayMultiplier))
REFLECT(SecondBreathModificator, AbstractModificator, FIELD(_healthMultiplier), FIELD(_tickInterval),
        FIELD(_healthPercentsReductionPerTick), FIELD(_perkActiveBuffs))
REFLECT(ExtendSecondBreathModificator, AbstractModificator, FIELD(_extensionMultiplier), FIELD(_valueDescriptionType))
REFLECT(SetupRandomIdleSoundModificator, AbstractModificator, FIELD(_sounds), FIELD(_minSoundDelay),
        FIELD(_maxSoundDelay))
REFLECT(AimLayerEnableModificator, AbstractModificator, FIELD(_enabledAimLayers))
REFLECT(AimPenaltyModificator::RandomFireAngleAddSettings, Engine::NoBase, FIELD(weaponClass),
        FIELD(randomFireAngleAdd))
REFLECT(AimPenaltyModificator::AimWaitTimeAddSettings, Engine::NoBase, FIELD(weaponClass), FIELD(aimWaitTimeAdd))
REFLECT(AimPenaltyModificator, AbstractModificator, FIELD(_aimLayerMask), FIELD(_defaultAimWaitTimeAdd),
        FIELD(_randomFireAngleAdd), FIELD(_aimWaitTimeAdd))
REFLECT(AnimatorModificator, AbstractModificator, FIELD(_override))
REFLECT(ScaleModifier, AbstractModificator, FIELD(_scale, Engine::NoPatch))

void AddHealthModificator::Modify(Character& character, int&) const {
    if (character.IsClientBehaviour())
        return;
    Health& health = *character.Health();
    const int value = health.GetValue() + _add;
    health.SetMaxValue(health.GetMaxValue() + _add);
    health.ForceSetValue(value, {});
}

std::string AddHealthModificator::GetValueDescription(int valueIndex, const ModificationContext&) const {
    return ModificatorFormatter::FormatOnlyValue(valueIndex, static_cast<float>(_add), _descriptionValueType);
}

void HealthBehaviourModificator::Modify(Character& character, int&) const {
    if (CharacterLogic::HealthLogic* health = character.healthRegeneration) {
        health->_disableRegeneration = _disableRegeneration;
        health->_regenerationDelay = _regenerationDelay;
        health->_regenerationTime = _regenerationTime;
    }
}

void SetupRandomIdleSoundModificator::Modify(Character& character, int&) const {
    if (character.audioLogic && !Vexnet::NetworkEnviroment::IsServer())
        character.audioLogic->SetupIdleSound(_sounds, _minSoundDelay, _maxSoundDelay);
}

void RegenerationDelayModificator::Modify(Character& character, int&) const {
    if (character.healthRegeneration)
        character.healthRegeneration->_regenerationDelay *= _delayMultiplier;
}

std::string RegenerationDelayModificator::GetValueDescription(int valueIndex, const ModificationContext&) const {
    return ModificatorFormatter::FormatOnlyValue(valueIndex, _delayMultiplier, _valueDescription);
}

void SecondBreathModificator::Modify(Character& character, int&) const {
    character.AddSecondBreathLogic(_healthMultiplier, _tickInterval, _healthPercentsReductionPerTick, _perkActiveBuffs);
}

void ExtendSecondBreathModificator::Modify(Character& character, int&) const {
    if (character.Health())
        character.Health()->ModifySecondBreath(_extensionMultiplier, 1, 1 / _extensionMultiplier);
}

std::string ExtendSecondBreathModificator::GetValueDescription(int valueIndex, const ModificationContext&) const {
    return ModificatorFormatter::FormatOnlyValue(valueIndex, _extensionMultiplier, _valueDescriptionType);
}

void AimLayerEnableModificator::Modify(Character& character, int&) const {
    character.aim->EnabledAimLayers |= _enabledAimLayers;
    character.modificators->hasSmokeVisibility = true;
}

void AimPenaltyModificator::Modify(Character& character, int&) const {
    CharacterLogic::ModificatorsLogic& values = *character.modificators;
    values.aimPenaltyLayerMask = _aimLayerMask;
    values.defaultAimWaitTimeAdd = _defaultAimWaitTimeAdd;
    for (const RandomFireAngleAddSettings& settings : _randomFireAngleAdd)
        values.randomFireAngleAdd[settings.weaponClass] = settings.randomFireAngleAdd;
    for (const AimWaitTimeAddSettings& settings : _aimWaitTimeAdd)
        values.aimWaitTimeAdd[settings.weaponClass] = settings.aimWaitTimeAdd;
}

void AnimatorModificator::Modify(Character& character, int&) const {
    character.Animator()->SetController(_override);
}

void ScaleModifier::Modify(Character& character, int&) const {
    character.GetTransform().SetLocalScale({_scale, _scale, _scale});
    if (PhysicsBasedCharacterController* body = character.PBController())
        body->SetRideHeight(body->RideHeight() * _scale);
}

} // namespace Game
