#pragma once

#include "abilities/AbstractAbility.h"

namespace Utils {
class AudioClipPlayer;
}

namespace Game {

// Its owner is invisible for a while, and nobody can aim at him unless he is marked. What it costs is due at the end:
// when the time is up, at a second use, or when something breaks it off.
class FadeAbility : public AbstractAbility {
    REFLECTED(FadeAbility)

public:
    static constexpr int INACTIVE_STATE = 0;
    static constexpr int ACTIVE_STATE = 1;

    // Whoever does something that can't be overlooked is seen again.
    static void EndFor(const Character& owner);

    Data::BuffId GetBuff() const override { return _buffsToApply.empty() ? Data::BuffId() : _buffsToApply.front(); }
    int PropertyMask() const override { return Property::CrouchActionAvailable; }
    bool BlockOtherAbility() const override { return false; }
    bool BlockReload() const override { return false; }
    bool BlockDash() const override { return false; }
    bool IsActive() const override { return syncData.abilityState == ACTIVE_STATE; }
    bool DisableTarget() const override { return IsActive() && _disableTarget; }
    Engine::Sprite* GetActionButtonIcon() const override { return IsActive() ? _activeIcon : _useIcon; }
    // Bots only break it off.
    bool ShouldBeUsedByAI(const Character&, const Character*) const override { return IsActive(); }
    void UpdateLogic(Character& owner) override;
    void UpdateVisual(Character& owner) override;
    void TakeOver() override { _prevIsActive = IsActive(); }
    void Use(Character& owner, float cooldownMult, const AbilityParamsInputModifier& input) override;
    void Deactivate() override { _forceDeativationRequired = true; }
    void Interrupt(Character& owner) override;

protected:
    void SetOwner(Character& owner) override;

private:
    bool IsOver(const Character& owner) const;
    void TurnOn(Character& owner);
    void TurnOff(Character& owner, float cooldownMult);
    void SetActive(Character& owner, bool isActive);
    AbstractAbility* OtherAbility(const Character& owner) const;
    void PlayActivationSound(bool isEnabled);

    Engine::Sprite* _useIcon = nullptr;
    Engine::Sprite* _activeIcon = nullptr;
    std::vector<Data::BuffId> _buffsToApply;
    std::vector<Data::BuffId> _buffsToApplyOnExitInvisibility;
    Engine::SceneObject* _enableEffectTemplate = nullptr;  // where the owner vanishes
    Engine::SceneObject* _disableEffectTemplate = nullptr; // where he is seen again
    bool _allowUseOtherAbilities = false;                  // but they end it
    Data::BuffId _objectiveDebuff;                         // while he carries the money case
    // Seconds.
    float _postActivationCooldown = 1; // before it can be broken off
    float _duration = 3;
    float _deviceCooldownRatio = 1; // the share of its cooldown that an ability which doesn't suit this one gets
    Utils::AudioClipPlayer* _enableSoundPlayer = nullptr;
    Utils::AudioClipPlayer* _disableSoundPlayer = nullptr;
    Utils::AudioClipPlayer* _markedSoundPlayerTemplate = nullptr; // warns the player that he can be seen

    bool _prevIsActive = false;
    Utils::AudioClipPlayer* _markedSoundPlayer = nullptr;
    bool _disableTarget = false;
    bool _forceDeativationRequired = false;
    GameTime _autoDeactivationTime;
};

} // namespace Game
