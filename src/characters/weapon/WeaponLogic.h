#pragma once

#include "battle_net/sync/AbstractTriggerComponent.h"
#include "characters/AbstractLogic.h"
#include "characters/weapon/WeaponUse.h"
#include "content/weapons/WeaponData.h"
#include "engine/animation/Animator.h"

namespace Game {
class AbstractWeapon;
class AbstractWeaponSettings;
class AimWeaponSettings;
} // namespace Game

namespace Game::CharacterLogic {

// Holds the character's two weapons and decides in each step which one is in hand, whether it is raised and when it
// fires. Automatic weapons fire by themselves once they are settled on a target; manual ones from the fire button.
class WeaponLogic : public AbstractLogic, public Engine::IAnimationEventReceiver {
    REFLECTED(WeaponLogic)

public:
    static constexpr int DEFAULT_SPINE_BONE_INDEX = 2;
    using Slot = WeaponData::Slot;

    struct SyncData {
        void Fields(Vexnet::Wire& wire);
        bool operator==(const SyncData&) const = default;

        AbstractWeapon* primaryWeapon = nullptr;
        AbstractWeapon* secondaryWeapon = nullptr;
        AbstractWeapon* currentMainWeapon = nullptr; // in hand; none while they change
        bool isSecondaryWeaponSelected = false;
        bool isMainWeaponSpined = false; // it hangs on the back
    };

    AbstractWeapon* PrimaryWeapon() const { return _primaryWeapon; }
    AbstractWeapon* SecondaryWeapon() const { return _secondaryWeapon; }
    AbstractWeapon* ActiveWeapon() const { return sync.isSecondaryWeaponSelected ? _secondaryWeapon : _primaryWeapon; }
    AbstractWeapon* InactiveWeapon() const {
        return sync.isSecondaryWeaponSelected ? _primaryWeapon : _secondaryWeapon;
    }
    Slot ActiveWeaponSlot() const { return sync.isSecondaryWeaponSelected ? Slot::Secondary : Slot::Primary; }
    Slot InactiveWeaponSlot() const { return sync.isSecondaryWeaponSelected ? Slot::Primary : Slot::Secondary; }
    AbstractWeapon* GetWeapon(Slot slot) const;
    AbstractWeapon* SpinedWeapon() const;
    AbstractWeapon* CurrentFireWeapon() const { return _currentFireWeapon; }
    AbstractWeaponSettings* CurrenctFireWeaponSettings() const { return _currentFireWeaponSettings; }
    AbstractWeaponSettings* CurrentMainWeaponSettings() const { return _currentMainWeaponSettings; }
    AbstractWeaponSettings* SelectedWeaponSettings() const { return _selectedWeaponSettings; }
    bool IsPrimaryWeaponActive() const;
    bool IsSecondaryWeaponActive() const;
    AbstractWeapon* MustUseWeapon() const { return _forced.Current() ? _forced.Current() : _forced.Spent(); }
    bool IsInManualAimMode() const { return _manual.isInManualAimMode; }
    Engine::Transform* ShieldAttachmentRoot() const { return _shieldAttachmentRoot; }
    const std::vector<Engine::Transform*>& WeaponSpineBones() const { return _weaponSpineBones; }
    bool CanAutoReload() const;
    bool CanSwitchWeapons() const;
    bool ShouldChangeWeapon() const { return _shouldChangeWeapon; }
    void SetShouldChangeWeapon(bool value) { _shouldChangeWeapon = value; }
    // Also when the change was only decided yet.
    bool IsChangingWeapon() const;

    void SwitchToPrimary(bool playSwitchAnimation) { SwitchTo(false, playSwitchAnimation); }
    void SwitchToSecondary(bool playSwitchAnimation) { SwitchTo(true, playSwitchAnimation); }
    // Another weapon comes first until its shots are spent. Null ends it.
    void SetMustUseWeapon(AbstractWeapon* weapon, bool resetAfterUsage, int shotsCount, bool useSwitchAnim);
    void FinishWeaponLock(const AbstractWeapon* weapon);
    // True forbids it, false takes that back; it is allowed while nobody forbids it.
    void SetCanUseWeapon(bool enter);
    void ToggleManualAimMode(bool state);
    void PickUpWeapon(AbstractWeapon* weapon, bool isPrimary);
    void RemoveWeapon(bool isPrimary) { (isPrimary ? _primaryWeapon : _secondaryWeapon) = nullptr; }
    void SetWeapondDisplay(bool isPrimaryWeaponSpined, bool isSecondaryWeaponVisible);
    // The selected one in the hands, after something that needed them.
    void ShowSelectedWeapon() { SetWeapondDisplay(sync.isSecondaryWeaponSelected, sync.isSecondaryWeaponSelected); }
    void SetMainWeaponSpined(bool value);
    void SetSecondaryWeaponEnabled(bool value);
    // Puts the model into the hand or on the back.
    void UpdateWeaponTransform(AbstractWeapon* weapon);
    // How what he holds is seen to point where he aims. For the rules it stays level.
    Engine::Quaternion HeldTilt() const;
    // Plays a shot that another device decided.
    void HandleWeaponShotTrigger(AbstractWeapon* weapon, const Vexnet::AbstractTriggerMessage& message);

    bool IsLastBreath() const override { return true; }
    void OnStart(int& freeNetworkId) override;
    void OnDeath(const Health::DeathInfo& info) override { _manual.isInManualAimMode = false; }
    void OnRevive() override;
    void SetActive(bool isActive) override;
    void ServerUpdate(bool fullUpdate) override;
    void ClientUpdate() override;
    // The clip of a change says when the models change places.
    void OnAnimationEvent(const Engine::AnimationEvent& event) override;

    SyncData sync;

private:
    struct AimState {
        bool isSettled = false; // lined up with the target long enough
        bool hasTarget = false;
    };

    void SwitchTo(bool secondary, bool playSwitchAnimation);
    void SwitchIfForced();
    void SwitchByMovement();
    void UpdateWeapon(bool fullUpdate);
    void ChooseWeapons(bool fullUpdate);
    void ChooseMeleeWeapon(bool fullUpdate);
    void OnFireWeaponChanged(AbstractWeapon* previous);
    void UpdateWeaponBlendSettings();
    void UpdateWeaponEnabled();
    float Param(int id) const;

    // Its use, in WeaponLogicFire.cpp.
    void UpdateFireSettingsPower();
    float WaitTime(const AimWeaponSettings& settings) const;
    void UpdateWeaponLogic(bool fullUpdate);
    void FindTarget(const AimWeaponSettings* settings, bool fullUpdate);
    bool CanFireAtAll() const;
    void LowerWeapon();
    AimState RaiseWeapon(const AimWeaponSettings& settings);
    void UpdateManualShots(const AimWeaponSettings* settings, bool& isFireWanted);
    void Fire(const AimWeaponSettings* settings, bool hasTarget);

    Engine::Transform* _rightArmWeaponRoot = nullptr;
    Engine::Transform* _shieldAttachmentRoot = nullptr;
    std::vector<Engine::Transform*> _weaponSpineBones;
    AbstractWeapon* _primaryWeapon = nullptr;
    AbstractWeapon* _secondaryWeapon = nullptr;
    AbstractWeaponSettings* _selectedWeaponSettings = nullptr;
    bool _isSecondaryWeaponEnabled = false;
    ForcedWeapon _forced;
    ManualShots _manual;
    AbstractWeapon* _currentFireWeapon = nullptr;
    AbstractWeaponSettings* _currentFireWeaponSettings = nullptr;
    AbstractWeaponSettings* _currentMainWeaponSettings = nullptr;
    bool _shouldChangeWeapon = false;
    bool _playSwitchAnimation = true;
    // Seconds.
    float _weaponLockTime = 0;
    float _withoutTargetTime = 0;
    float _cantStopFireTime = 0;
    int _canUseWeaponCounter = 0;
    bool _isCurrentWeaponMelee = false;
    bool _canMeleeWeaponAttack = false;
    bool _bothWeaponsArePrimary = false;
};

} // namespace Game::CharacterLogic
