#pragma once

#include "abilities/concrete/ReflectingAbility.h"
#include "characters/IncomingLogic.h"

namespace Vexnet {
class SyncBoolVarComponent;
class SyncFloatVarComponent;
} // namespace Vexnet

namespace Game {

class ElectricFieldTarget;
class TriggerWeaponShotComponent;

// A field that takes bullets and turns some of them back. When it has taken too many it discharges into the enemies
// around its owner, and has to recover. A press lets it discharge at once.
class ElectricFieldAbility : public ReflectingAbility {
    REFLECTED(ElectricFieldAbility)

public:
    const std::vector<Data::BuffId>& TargetBuffs() const { return _targetBuffs; }
    Character* Onwer() const { return _owner.Get(); }

    float WeaponRange() const override { return _range; }
    bool IsUsableInControllables() const override { return true; }
    Engine::Sprite* GetActionButtonIcon() const override { return _useIcon; }
    void Disable() override;
    void Use(Character& owner, float cooldownMult, const AbilityParamsInputModifier& input) override;
    void UpdateLogic(Character& owner) override;
    void UpdateVisual(Character& owner) override;
    void ResetAmmo(Character& owner) override;

protected:
    void SetOwner(Character& owner) override;
    void SpawnParts(Character* owner, Vexnet::NetworkIdentity& spawner, int& networkId) override;
    void InitializeBaseModifiableData() override;
    void ResetModifiers() override;
    void Modify(const Modifiers& modifiers) override;

private:
    void MakeEffects();
    void SyncShield(CharacterLogic::IncomingLogic& shield) const;
    void BeginDischarge();
    void Discharge();
    void MakeAttack(bool isLogical, bool isVisual);
    bool CanStrike(const ElectricFieldTarget& target) const;
    void ShowTargetBodyEffect(const ElectricFieldTarget& target);
    void ShowExplosion();
    void OnTrigger(Vexnet::AbstractTriggerMessage& message);
    void OnBulletShieldEnd();
    void OnOwnerRevive();
    void OnOwnerDeath(const Health::DeathInfo& info);

    float _range = 3;
    int _targetLayerMask = 0;
    int _raycastLayerMask = 0;
    // Seconds from the end of the field to the strike, and to what is seen of it.
    float _explosionDelay = 0;
    float _explosionEffectDelay = 0;
    std::vector<Data::BuffId> _targetBuffs;
    TriggerWeaponShotComponent* _shotTrigger = nullptr;
    Vexnet::SyncFloatVarComponent* _syncBulletShield = nullptr; // its first variable is what is left of the field
    Vexnet::SyncBoolVarComponent* _syncBulletShieldEnabled = nullptr;
    CharacterLogic::IncomingLogic::BulletShieldSettings _bulletShieldSettings;
    float _bulletShieldReflectAngle = 0; // degrees
    Engine::Sprite* _useIcon = nullptr;
    int _effectSpineBoneIndex = 0;
    Engine::SceneObject* _bodyEffectTemplate = nullptr;       // while the field is up
    Engine::SceneObject* _targetBodyEffectTemplate = nullptr; // on whom it strikes
    Engine::SceneObject* _explosionBodyEffectTemplate = nullptr;
    Engine::SceneObject* _explosionEffectTemplate = nullptr; // with a radius of one metre
    Utils::AudioClipPlayer* _shotAudioPlayer = nullptr;

    // What upgrades start from.
    float _rangeBase = 0;
    float _shieldAmountBase = 0;
    std::vector<Data::BuffId> _targetBuffsBase;
    // Seconds left; 0: nothing is due.
    float _explosionTimer = 0;
    float _explosionEffectTimer = 0;
    Engine::Ref<Engine::SceneObject> _bodyEffect;
    std::vector<Engine::Ref<Engine::SceneObject>> _targetBodyEffects;
    Engine::Ref<Engine::SceneObject> _explosionBodyEffect;
    Engine::Ref<Engine::SceneObject> _explosionEffect;
};

} // namespace Game
