#pragma once

#include "abilities/AbstractAbility.h"
#include "engine/routine/Routine.h"

#include <algorithm>

namespace Game {

// Gives its owner buffs.
class RocketBuffAbility : public AbstractAbility {
    REFLECTED(RocketBuffAbility)

public:
    Engine::Sprite* GetActionButtonIcon() const override { return _useIcon; }
    void Use(Character& owner, float cooldownMult, const AbilityParamsInputModifier& input) override;

private:
    Engine::Sprite* _useIcon = nullptr;
    std::vector<Data::BuffId> _buffs;
};

// The other weapon for a while, with a buff. What it costs is due at the end.
class LimitedTimeWeaponSwitchAbility : public AbstractAbility {
    REFLECTED(LimitedTimeWeaponSwitchAbility)

public:
    Data::BuffId GetBuff() const override { return _buffToApply; }
    bool IsToggleable() const override { return true; }
    bool IsActive() const override { return syncData.abilityState == 1; }
    Engine::Sprite* GetActionButtonIcon() const override { return IsActive() ? _activeIcon : _useIcon; }
    void UpdateLogic(Character& owner) override;
    // Nothing while he changes weapons.
    void Use(Character& owner, float cooldownMult, const AbilityParamsInputModifier& input) override;
    void Interrupt(Character& owner) override;

private:
    Engine::Sprite* _useIcon = nullptr;
    Engine::Sprite* _activeIcon = nullptr;
    float _duration = 5; // seconds
    Data::BuffId _buffToApply;
    float _timer = 0;
};

// The same for who is in a hurry: his weapons change faster until it ends.
class QuickDrawAbility : public LimitedTimeWeaponSwitchAbility {
    REFLECTED(QuickDrawAbility)

public:
    void UpdateLogic(Character& owner) override;
    void Use(Character& owner, float cooldownMult, const AbilityParamsInputModifier& input) override;
    void Interrupt(Character& owner) override;

private:
    void KeepPace(const Character& owner);

    float _weaponChangeSpeedMult = 1;
    bool _isHurrying = false;
};

// The character sits down and patches itself up. A second use breaks it off and costs nothing.
class MedPackAbility : public AbstractAbility {
    REFLECTED(MedPackAbility)

public:
    bool HasAbilityCounter() const override { return true; }
    int AbilityCount() const override { return syncData.currentCount; }
    // Those of the fallen come on top.
    int AbilityCountMax() const override { return std::max(_stackCount, AbilityCount()); }
    bool IsToggleable() const override { return true; }
    Engine::Sprite* GetActionButtonIcon() const override { return syncData.isActive ? _cancelIcon : _useIcon; }
    void ApplyOwner(Character&) override {}
    bool CanUse(const Character& owner) const override;
    bool ShouldBeUsedByAI(const Character& owner, const Character* target) const override;
    void UpdateLogic(Character& owner) override;
    void UpdateVisual(Character& owner) override;
    void Use(Character& owner, float cooldownMult, const AbilityParamsInputModifier& input) override;
    void ResetAmmo(Character& owner) override;
    void Interrupt(Character& owner) override;
    void OnDisable() override;

protected:
    void OnSpawn(Character& owner, int& networkId) override;

private:
    void LeavePose(Character& owner);
    static void TakeWeaponBack(Character& owner);
    static Engine::Routine ExitHeal(Engine::Ref<MedPackAbility> ability, Engine::Ref<Character> owner);

    Engine::Sprite* _useIcon = nullptr;
    Engine::Sprite* _cancelIcon = nullptr;
    float _healPrepareTime = 0; // seconds, as below
    float _healPercent = 0;     // share of the whole health
    float _healTime = 0;
    Engine::SceneObject* _healingProggressVisualsTemplate = nullptr;
    int _controllableType = 0; // the pose
    float _delayAfterUse = 0;  // until the weapon is back
    float _aiUseDistance = 30;
    // How far bots let the preparation go before they break it off, and how hurt they must be to begin.
    float _cancelActivationHealthPercentThreshold = 0.9f;
    float _noCancelHealingPercent = 0.1f;
    float _tryToHealHealthPercent = 0.5f;
    Engine::Ref<Engine::SceneObject> _healingProgressVisual; // the level may end before the ability
    Engine::RoutineHandle _exitHealRoutine;
    bool _isFinishingHealing = false;
};

} // namespace Game
