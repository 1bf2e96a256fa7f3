#pragma once

#include "abilities/buffs/BuffApplicator.h"
#include "abilities/concrete/AbilityHolders.h"
#include "core/util/TransformRecords.h"

namespace Utils {
class AudioClipPlayer;
}

namespace Game {

// Dazzles the enemies before its owner and shines for a moment.
class BlindingFlashAbility : public AbstractAbility {
    REFLECTED(BlindingFlashAbility)

public:
    Engine::Sprite* GetActionButtonIcon() const override { return _useIcon; }
    void UpdateLogic(Character& owner) override;
    void UpdateVisual(Character& owner) override;
    void Use(Character& owner, float cooldownMult, const AbilityParamsInputModifier& input) override;

protected:
    void SpawnParts(Character* owner, Vexnet::NetworkIdentity& spawner, int& networkId) override;

private:
    Engine::Sprite* _useIcon = nullptr;
    BuffApplicator _blindingFlashProcessor;
    Engine::SceneObject* _visualEffect = nullptr;
    float _timeActive = 0; // seconds
    Utils::AudioClipPlayer* _activationAudioPlayer = nullptr;

    GameTime _deactivationTime;
    bool _isActivated = false; // it is seen
};

// Carries a flash on a shield, and keeps it level while the shield is tilted.
class BlindingFlashAbilityOverrideController : public AbstractAbilityOverrideController {
    REFLECTED(BlindingFlashAbilityOverrideController)

public:
    void LateUpdate() override;

protected:
    void ProcessAbilitySpawned(Engine::Transform& parent, AbstractAbility& ability) override;

private:
    Utils::TransformOffset _blindingFlashTransformOffset;
};

// The enemies in a cone whose heads can be seen from its tip.
class FlashTargetsSelector : public CharacterTargetSelectorCone {
    REFLECTED(FlashTargetsSelector)

public:
    std::vector<Character*> Select(const Character* initiator) const override;
};

// The same for matches between two teams only.
class ShieldBlindingFlashTargetsSelector : public FlashTargetsSelector {
    REFLECTED(ShieldBlindingFlashTargetsSelector)

protected:
    bool CheckTargetTeam(TeamId initiatorTeam, const Character* possibleTarget) const override {
        return IsMatchOfTwo(initiatorTeam, possibleTarget) &&
               FlashTargetsSelector::CheckTargetTeam(initiatorTeam, possibleTarget);
    }
};

} // namespace Game
