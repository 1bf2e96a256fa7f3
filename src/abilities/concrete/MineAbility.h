#pragma once

#include "abilities/AbstractAbility.h"

namespace Game {

class AbstractMissile;
class DetonatorWeapon;
class MissileWeapon;

// Lays mines: its owner stops, kneels down and plants one at his feet, or on what is before him. Only so many lie
// around at once.
class MineAbility : public AbstractAbility {
    REFLECTED(MineAbility)

public:
    const AbstractWeapon* WeaponTemplate() const override { return TemplateOf(_downWeaponId); }
    bool HasAbilityCounter() const override { return true; }
    int AbilityCount() const override;
    int AbilityCountMax() const override { return _maxMissilesCount; }
    Engine::Sprite* GetActionButtonIcon() const override { return _useIcon; }
    bool ShouldBeUsedByAI(const Character& owner, const Character* target) const override;
    void UpdateLogic(Character& owner) override;
    bool CanUse(const Character& owner) const override;
    void Use(Character& owner, float cooldownMult, const AbilityParamsInputModifier& input) override;
    void ResetAmmo(Character& owner) override;
    void OnDisable() override;

protected:
    void SetOwner(Character& owner) override;
    void SpawnParts(Character* owner, Vexnet::NetworkIdentity& spawner, int& networkId) override;
    virtual void HandleOnThrow(Character* owner, AbstractMissile* missile);
    virtual void HandleOnThrowFail(Character* owner);

    void StartPlanting(Character& owner, const AbilityParamsInputModifier& input);
    // The next shot of its owner's comes from that weapon.
    static void ForceShot(Character& owner, AbstractWeapon* weapon);
    bool IsPlanting() const { return _planting; }
    void EndPlanting(Character* owner);

private:
    Engine::Routine Plant(Engine::Ref<Character> owner);
    MissileWeapon* SpawnMissileWeapon(Data::WeaponId id, Character* owner, Vexnet::NetworkIdentity& spawner,
                                      int& networkId);

    bool _shouldPlant = true; // otherwise it is thrown at once
    Data::WeaponId _downWeaponId;
    Data::WeaponId _frontWeaponId; // optional
    Engine::Sprite* _useIcon = nullptr;
    // Bots lay one by that chance while no enemy is so near.
    float _plantPropability = 0;
    float _plantDistance = 0;

    Engine::Ref<MissileWeapon> _downWeapon;
    Engine::Ref<MissileWeapon> _frontWeapon;
    MissileWeapon* _usedWeapon = nullptr; // last
    bool _planting = false;
    int _maxMissilesCount = 0;
    std::vector<AbstractMissile*> _plantedMissiles; // the oldest first
};

// The first use plants a packet of explosives, the second one sets it off.
class ExplosivePacketAbility : public MineAbility {
    REFLECTED(ExplosivePacketAbility)

public:
    // Of the ability: what the next use does.
    static constexpr int EXPLOSIVE_STATE = 0;
    static constexpr int DETONATOR_STATE = 1;

    bool HasDraggableActivation() const override;
    float AfterDeathExplosionDelay() const override { return _delayAfterDeath; }
    bool HasAbilityCounter() const override { return false; }
    Engine::Sprite* GetActionButtonIcon() const override { return IsLaid() ? _detonatorIcon : _missileIcon; }
    bool ShouldBeUsedByAI(const Character&, const Character*) const override { return false; }
    void UpdateLogic(Character& owner) override;
    bool CanUse(const Character& owner) const override { return MineAbility::CanUse(owner) || IsLaid(); }
    // What the next use sets off, if anything.
    const AbstractMissile* LaidPacket() const { return IsLaid() ? _activePacket.Get() : nullptr; }
    void Use(Character& owner, float cooldownMult, const AbilityParamsInputModifier& input) override;
    void OnDisable() override;

protected:
    void SpawnParts(Character* owner, Vexnet::NetworkIdentity& spawner, int& networkId) override;
    void InitializeBaseModifiableData() override;
    void ResetModifiers() override;
    void Modify(const Modifiers& modifiers) override;
    void HandleOnThrow(Character* owner, AbstractMissile* missile) override;
    void HandleOnThrowFail(Character* owner) override;

private:
    bool IsLaid() const { return syncData.abilityState == DETONATOR_STATE; }
    void Forget();
    static Engine::Routine ExplodeLater(Engine::Ref<AbstractMissile> packet, float delay);

    Data::WeaponId _detonatorWeaponId;
    Engine::Sprite* _missileIcon = nullptr;
    Engine::Sprite* _detonatorIcon = nullptr;
    bool _explodeOnDeath = false; // by itself
    float _delayAfterDeath = 5;   // seconds

    float _delayAfterDeathBase = 5;
    Engine::Ref<DetonatorWeapon> _detonatorWeapon;
    Engine::Ref<AbstractMissile> _activePacket;
};

} // namespace Game
