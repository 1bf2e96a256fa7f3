#pragma once

#include "abilities/AbstractAbility.h"
#include "abilities/buffs/BuffApplicator.h"
#include "characters/Health.h"
#include "core/util/TransformRecords.h"
#include "weapons/special/ProtectiveWeapon.h"

namespace Game {

class AbstractAbilityOverrideController;
class PickableItem;

// Takes a shield from the back onto the arm. Behind it the owner has only his secondary weapon, some buffs, and perhaps
// another ability in his other slot. What it costs is due when the shield is lowered. The animator leads: it tells when
// the shield is where.
class ShieldAbility : public AbstractAbility {
    REFLECTED(ShieldAbility)

public:
    // The values of the animator's shieldState, and of the ability's.
    static constexpr int ANIM_STATE_INACTIVE = 0; // on the back
    static constexpr int ANIM_STATE_ACTIVE = 1;   // on the arm, and the owner fights
    static constexpr int ANIM_STATE_ARMED = 2;    // on the arm, and he does not
    static constexpr int ANIM_STATE_SPINED = 3;   // on the back, but he is busy with it

    class AnimationTimers {
    public:
        REFLECTED_RECORD(AnimationTimers)
        float ShieldTakeStartDuration() const { return _shieldTakeStartDuration; }
        float ShieldTakeEndDuration() const { return _shieldTakeEndDuration; }

    private:
        float _shieldTakeStartDuration = 0; // seconds
        float _shieldTakeEndDuration = 0;
    };

    Game::DamageType DamageType() const override { return Game::DamageType::None; }
    const AbstractWeapon* WeaponTemplate() const override { return TemplateOf(_weaponId); }
    float WeaponPreparationTime() const override;
    float IncomingDamageMultiplier() const override {
        return _damageReductionSettings.ActiveProtectionDamageMultiplier();
    }
    bool IsToggleable() const override { return true; }
    bool BlockOtherAbility() const override;
    bool BlockWeaponSwitching() const override { return IsActive(); }
    bool BlockMeleeWeaponUsage() const override;
    bool IsActive() const override;
    Engine::Sprite* GetActionButtonIcon() const override { return syncData.isActive ? _deactivateIcon : _activateIcon; }
    // Bots only lower what a player has left raised.
    bool ShouldBeUsedByAI(const Character&, const Character*) const override {
        return syncData.isActive && !_isChangingState;
    }
    void UpdateLogic(Character& owner) override;
    void UpdateVisual(Character& owner) override { UpdateWeaponInstance(owner); }
    void Use(Character& owner, float cooldownMult, const AbilityParamsInputModifier& input) override;
    void Interrupt(Character& owner) override;

protected:
    void SetOwner(Character& owner) override;
    void SpawnParts(Character* owner, Vexnet::NetworkIdentity& spawner, int& networkId) override;
    void InitializeBaseModifiableData() override;
    void ResetModifiers() override;
    void Modify(const Modifiers& modifiers) override;

private:
    void SetAnimationSpeed(float value);
    Engine::Routine Mount(Character* owner);
    Engine::Routine Unmount(Character* owner, float cooldownMult);
    void ProcessWeaponSpawned(AbstractWeapon* weapon);
    void ApplyBuffs(const Character& owner) const;
    void RemoveBuffs(const Character& owner) const;
    void SetBuffImmunity(const Character& owner, bool isImmune) const;
    bool ShouldAttachToArm() const;
    void ProcessState(const Character& owner);
    void ActualizeWeaponTargetTransform(const Character& owner, bool isOnArm);
    void ActualizeWeaponOffset(const Character& owner, bool isOnArm);
    void UpdateWeaponInstance(const Character& owner);
    void OnOwnerDeath(const Health::DeathInfo& info);
    void OnOwnerInjured(const Health::DeathInfo& info);
    void OnOwnerItemsChanged(PickableItem&) { ActualizeWeaponOffset(*_owner, ShouldAttachToArm()); }

    Data::ControllableType _controllableType; // the pose behind the shield
    Data::WeaponGeometryId _geometryId;
    Data::WeaponId _weaponId;
    int _spineWeaponHolderIndex = 0;
    Engine::Sprite* _activateIcon = nullptr;
    Engine::Sprite* _deactivateIcon = nullptr;
    std::vector<Data::BuffId> _buffsToApply;
    std::vector<BuffData::Family> _buffImmunity;
    float _postActivationCooldown = 1; // seconds before it can be lowered
    AnimationTimers _animationTimers;
    float _animationSpeed = 1;
    ProtectiveWeapon::DamageReductionSettings _damageReductionSettings;
    AbstractAbilityOverrideController* _otherAbilityOverrideController = nullptr;
    bool _blockOtherAbilityOnActivation = false;

    // What upgrades start from.
    float _animationSpeedBase = 1;
    ProtectiveWeapon::DamageReductionSettings _damageReductionSettingsBase;
    Engine::Ref<ProtectiveWeapon> _weaponInstance;
    Engine::Transform* _weaponTargetTransform = nullptr; // where the shield is
    Utils::TransformOffset _weaponOffset;                // from there
    Engine::RoutineHandle _routine;                      // on the owner
    bool _isChangingState = false;
    bool _switchToPrimaryWeaponOnDeactivation = false;
    float _additionalShieldPreparationTime = 0; // a slower owner waits longer; the animation isn't slower
    int _prevAbilityState = -1;                 // not known yet
    BuffUpgrades _buffUpgrades;
    Engine::Ref<Character> _owner;
};

} // namespace Game
