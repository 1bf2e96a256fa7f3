/*
 * Lights a flash for _timeActive seconds and applies a buff to its targets once, at the moment of
 * use. Use sets syncData.isActive and the end time, UpdateLogic clears the flag on the host when
 * that time comes, and UpdateVisual turns changes of the flag into the effect and its sound. The
 * override controller places the flash on its parent and corrects its roll in LateUpdate, while
 * the selector narrows down the candidates of a cone.
 */
#include "abilities/concrete/BlindingFlashAbility.h"

#include "battle_net/NetworkEnviroment.h"
#include "characters/Character.h"
#include "core/audio/AudioClipPlayer.h"
#include "engine/graphics/Sprite.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"

namespace Game {

using Vexnet::NetworkEnviroment;

REFLECT(BlindingFlashAbility, AbstractAbility, FIELD(_useIcon), FIELD(_blindingFlashProcessor), FIELD(_visualEffect),
        FIELD(_timeActive), FIELD(_activationAudioPlayer, Engine::MayBeMissing))
REFLECT(BlindingFlashAbilityOverrideController, AbstractAbilityOverrideController, FIELD(_blindingFlashTransformOffset))
REFLECT(FlashTargetsSelector, CharacterTargetSelectorCone)
REFLECT(ShieldBlindingFlashTargetsSelector, FlashTargetsSelector)

void BlindingFlashAbility::SpawnParts(Character*, Vexnet::NetworkIdentity&, int&) {
    _blindingFlashProcessor.InitUpgrades();
    if (_visualEffect)
        _visualEffect->SetActive(false);
}

void BlindingFlashAbility::Use(Character& owner, float cooldownMult, const AbilityParamsInputModifier& input) {
    AbstractAbility::Use(owner, cooldownMult, input);
    syncData.isActive = true;
    // A second use during the flash moves this end further, but the effect and the sound don't
    // start anew, as UpdateVisual sees no change.
    _deactivationTime = NetworkEnviroment::Now() + GameTime::Seconds(_timeActive);
    _blindingFlashProcessor.FindTargetsAndApplyBuff(&owner);
}

void BlindingFlashAbility::UpdateLogic(Character& owner) {
    AbstractAbility::UpdateLogic(owner);
    if (NetworkEnviroment::IsHost() && NetworkEnviroment::Now() >= _deactivationTime)
        syncData.isActive = false;
}

void BlindingFlashAbility::UpdateVisual(Character& owner) {
    // A dead owner's flash goes dark at once, though syncData.isActive may stay set until its time
    // is up.
    const bool isShown = syncData.isActive && !owner.Health()->IsDead;
    if (std::exchange(_isActivated, isShown) == isShown)
        return;
    if (_visualEffect)
        _visualEffect->SetActive(_isActivated);
    if (_isActivated && _activationAudioPlayer)
        _activationAudioPlayer->Play();
}

void BlindingFlashAbilityOverrideController::ProcessAbilitySpawned(Engine::Transform& parent,
                                                                   AbstractAbility& ability) {
    AbstractAbilityOverrideController::ProcessAbilitySpawned(parent, ability);
    ability.GetTransform().SetLocalPosition(_blindingFlashTransformOffset.position);
    ability.GetTransform().SetLocalRotation(Engine::Quaternion::Euler(_blindingFlashTransformOffset.rotation));
}

void BlindingFlashAbilityOverrideController::LateUpdate() {
    const AbstractAbility* flash = AbilityInstance();
    const Engine::Transform* shield = flash ? flash->GetTransform().GetParent() : nullptr;
    if (!shield)
        return;
    Engine::Vector3 angles = flash->GetTransform().LocalRotation().EulerAngles();
    // The roll is replaced by the shield's pitch in the world; the other two angles are written
    // back as they were read. A shield at 20 degrees around x gives the flash 20 degrees around z.
    angles.z = shield->Rotation().EulerAngles().x;
    flash->GetTransform().SetLocalRotation(Engine::Quaternion::Euler(angles));
}

std::vector<Character*> FlashTargetsSelector::Select(const Character* initiator) const {
    std::vector<Character*> selected;
    // The cone is asked first, so CanSee runs just for those inside it.
    for (const Candidate& candidate : FindCandidates(initiator))
        if (IsInCone(candidate) && CanSee(candidate.head))
            selected.push_back(candidate.character);
    return selected;
}

} // namespace Game
