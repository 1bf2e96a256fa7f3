#pragma once

#include "battle_net/GameTime.h"
#include "battle_net/LogicSyncComponent.h"
#include "characters/input/PlayerInput.h"
#include "content/abilities/AbilityData.h"
#include "content/battle/DamageType.h"
#include "content/loadout/CharacterSpawnData.h"
#include "core/frame/FastBehaviour.h"
#include "engine/object/Ref.h"

#include <optional>

namespace Engine {
class Sprite;
}

namespace Vexnet {
class NetworkIdentity;
}

namespace Game {

class AbstractWeapon;
class Character;
struct MissileFigures;

namespace CharacterLogic {
class ModificatorsLogic;
}

// A span of game time that has to pass.
struct Cooldown {
    bool operator==(const Cooldown&) const = default;

    float Progress() const; // 0 to 1
    bool IsOver() const;
    void Reset() { *this = {}; }
    void SetCooldown(float duration); // seconds from now
    void Advance(float duration);     // as if it had begun so much earlier
    void Fields(Vexnet::Wire& wire);

    bool hasCooldown = false;
    GameTime startTime;
    GameTime endTime;
};

// What a character can do besides shooting. The base counts the charges, the times between uses and the progress of an
// ultimate; a concrete ability says what a use does. Its template says how, the records of the catalog name the
// template.
class AbstractAbility : public Utils::FastBehaviour {
    REFLECTED(AbstractAbility)

public:
    static constexpr int COUNT_MAX = 9; // charges that the wire carries
    using UpgradeModifier = AbilityData::UpgradeModifier;
    using Modifiers = std::vector<const UpgradeModifier*>;

    struct SyncData {
        bool isActive = false;
        int abilityState = 0;
        int currentCount = 0; // charges left
        Cooldown useCooldown;
        Cooldown stackCooldown; // until the next charge
        Cooldown waitCooldown;
        float ultimateProgress = 0; // 0 to 1
    };

    // What the character can still do while the ability is active, as bits.
    struct Property {
        enum : std::int32_t { None = 0, ContextActionAvailable = 1, CrouchActionAvailable = 2 };
    };

    // Null without a valid id. Everybody in the match must spawn the same abilities in the same order.
    static AbstractAbility* Spawn(Character& owner, const CharacterSpawnData::Ability& order, int& networkId);
    // For things that carry an ability without being a character.
    static AbstractAbility* Spawn(Vexnet::NetworkIdentity& spawner, const CharacterSpawnData::Ability& order,
                                  int& networkId, int ownerLevel);

    virtual Data::BuffId GetBuff() const { return {}; } // whose time the button shows
    virtual bool CanPotentiallyHaveDraggableActivation() const { return _hasDraggableActivation; }
    virtual bool HasDraggableActivation() const;
    virtual bool CanTurnWhileActive() const { return _canTurnWhileActive; }
    virtual bool CanTurnCameraWhileActive() const { return _canTurnWhileActive || _canTurnCameraWhileActive; }
    virtual bool CanMoveWhileActive() const { return _canMoveWhileActive; }
    virtual Game::DamageType DamageType() const;
    virtual const AbstractWeapon* WeaponTemplate() const { return nullptr; }

    // The values that upgrades change, as the interface shows them. An ability overrides those that it has.
    virtual float StackCooldown() const { return _stackCooldown; }
    virtual int MissilesCount() const;
    virtual MissileFigures Missile() const;
    virtual float WeaponExplodableRadius() const;
    virtual float WeaponExplodableForce() const;
    virtual float WeaponExplodableDamage() const;
    virtual float WeaponPreparationTime() const { return 0; }
    virtual float AfterDeathExplosionDelay() const { return 0; }
    virtual float Duration() const { return 0; }
    virtual float DrivenObjectChargeTime() const { return 0; }
    virtual float DrivenObjectMaxXZSpeed() const { return 0; }
    virtual float DetectionRadius() const { return 0; }
    virtual float WeaponRange() const { return 0; }
    virtual float IncomingDamageMultiplier() const { return 0; }
    virtual float RangeWidthMultiplier() const { return 0; }
    virtual float RangeDistanceMultiplier() const { return 0; }
    virtual float ReflectionChance() const { return 0; }

    virtual bool HasAbilityCounter() const { return false; }
    virtual int AbilityCount() const { return 1; }
    virtual int AbilityCountMax() const { return 1; }
    virtual bool IsToggleable() const { return false; }
    // Nobody has to press it, so it needs no button.
    virtual bool WorksByItself() const { return false; }
    virtual bool IsAnimationless(const Character& owner) const { return false; }
    virtual bool IsUsableInControllables() const { return false; }
    virtual int PropertyMask() const { return Property::None; }
    bool HasProperty(int property) const { return (PropertyMask() & property) != 0; }

    // What an ability in use forbids.
    virtual bool BlockOtherAbility() const { return IsActive(); }
    virtual bool BlockReload() const { return IsActive(); }
    virtual bool BlockWeaponSwitching() const { return false; }
    virtual bool BlockMeleeWeaponUsage() const { return IsActive(); }
    virtual bool BlockProjectileWeaponUsage() const { return IsActive(); }
    bool BlockWeaponUsage() const { return BlockMeleeWeaponUsage() && BlockProjectileWeaponUsage(); }
    virtual bool BlockDash() const { return true; }
    virtual bool IsActive() const { return syncData.isActive; }
    virtual bool DisableTarget() const { return false; } // nobody attacks its owner
    virtual Engine::Sprite* GetActionButtonIcon() const = 0;

    // Somebody else carries it from now on.
    virtual void ApplyOwner(Character& owner);
    virtual void ApplyCharacterModificatorsAfterPickup(const CharacterLogic::ModificatorsLogic& modificators) {}
    virtual void Enable();
    virtual void Disable();
    virtual bool ShouldBeUsedByAI(const Character& owner, const Character* target) const { return false; }
    // Each fixed step where the match is decided.
    virtual void UpdateLogic(Character& owner);
    virtual void UpdateVisual(Character& owner) {}
    // Whoever joins a running match has just been told how it stands: nobody sees or hears it begin.
    virtual void TakeOver() {}
    virtual bool CanUse(const Character& owner) const;
    // The caller has asked CanUse.
    virtual void Use(Character& owner, float cooldownMult, const AbilityParamsInputModifier& input);
    void Use(Character& owner, float cooldownMult) { Use(owner, cooldownMult, {}); }
    // For a fresh life.
    virtual void ResetAmmo(Character& owner);
    virtual void Deactivate() {}
    // Another one takes its place, perhaps while it is in use: its owner goes on as if it had ended.
    virtual void Interrupt(Character& owner) {}

    void ApplyUpgrades(const Character* owner);
    void IncUltimateProgress(float add);
    void OnDealedDamage(int damage);
    bool HasEnoughUltimateProgress() const;
    void PlayUltimateVoiceLine(const Character& owner);
    // Only with room for several charges.
    void ReloadStack(float percent) { RefillStack(static_cast<int>(static_cast<float>(_stackCount) * percent)); }
    void RefillStack(int count);
    void SetStackCount(int count) { _stackCount = _stackCountBase = count; }

    float CurrentCooldown() const { return syncData.useCooldown.Progress(); }
    float CurrentStackCooldown() const { return syncData.stackCooldown.Progress(); }
    Vexnet::NetworkIdentity* NetworkIdentity() const;
    Data::AbilityId Id() const { return _id; }
    // All that were applied, in their order.
    const Modifiers& UpgradeModifiers() const { return _upgradeModifiers; }
    float Cooldown() const { return _cooldown; }
    int StackCount() const { return _stackCount; }
    int InitalStackCount() const { return _initalStackCount; }
    bool HasUltimateProgress() const { return _hasUltimateProgress; }
    int LogicTypesCount() const { return _logicTypesCount; }
    const Engine::SceneObject* CustomDraggableActivationPointerTemplate() const {
        return _customDraggableActivationPointerTemplate;
    }
    bool PowerDependsOnDragStrength() const { return _powerDependsOnDragStrength; }
    bool DisableIfCannotUse() const { return _disableIfCannotUse; }
    std::optional<GameTime> LastUseTime() const { return _lastUseTime; }

    void OnEnable() override;
    void OnDisable() override;

    SyncData syncData;

protected:
    // Once it stands, with its network id.
    virtual void OnSpawn(Character& owner, int& networkId);
    // The first one and each later one.
    virtual void SetOwner(Character& owner) {}
    // Makes what belongs to it. There is no owner while a thing carries it.
    virtual void SpawnParts(Character* owner, Vexnet::NetworkIdentity& spawner, int& networkId) {}
    // A weapon that shares its owner, its upgrades and its activity. Null without a valid id.
    AbstractWeapon* SpawnWeapon(Data::WeaponId id, Character* owner, Vexnet::NetworkIdentity& spawner, int& networkId);
    static const AbstractWeapon* TemplateOf(Data::WeaponId id);
    // Spends a charge.
    virtual void UpdateSyncData(Character& owner, float cooldownMult);
    virtual void InitializeBaseModifiableData();
    virtual void ResetModifiers();
    virtual void Modify(const Modifiers& modifiers);
    void UpdateLastUseTime();

    bool _hasDraggableActivation = false;
    Engine::SceneObject* _customDraggableActivationPointerTemplate = nullptr;
    bool _powerDependsOnDragStrength = false;
    bool _disableIfCannotUse = false;
    bool _canTurnWhileActive = false;
    bool _canTurnCameraWhileActive = false;
    bool _canMoveWhileActive = false;
    float _cooldown = 1;       // in seconds, after each use
    int _stackCount = 1;       // charges
    float _stackCooldown = 10; // to regain a charge
    int _initalStackCount = 1;
    bool _autoReloadStack = true;
    bool _hasUltimateProgress = false;
    bool _canIncUltimateProgressDuringCooldown = false;
    float _ultimateProgressIncPerSecond = 0.2f;
    float _ultimateProgressIncPerDamage = 0.0001f;
    int _logicTypesCount = 1; // the greatest abilityState

private:
    static AbstractAbility* SpawnInternal(const Vexnet::NetworkIdentity& spawner,
                                          const CharacterSpawnData::Ability& order, const Character* owner,
                                          int& networkId);
    template <class Value>
    Value OfWeapon(Value (AbstractWeapon::*value)() const) const;
    void ApplyAllUpgrades(const Character* owner);
    void ApplySpawnUpgrades();
    void ApplyUpgradeModificators(const Modifiers& modifiers);

    // What upgrades start from.
    float _cooldownBase = 1;
    int _stackCountBase = 1;
    float _stackCooldownBase = 0;
    int _initalStackCountBase = 1;
    std::vector<CharacterSpawnData::Ability::Upgrade> _spawnUpgrades;
    mutable Vexnet::NetworkIdentity* _networkIdentity = nullptr;
    Data::AbilityId _id;
    Modifiers _upgradeModifiers;
    std::vector<Engine::Ref<AbstractWeapon>> _weapons;
    std::optional<GameTime> _lastUseTime;
};

class SyncAbstractAbilityComponent
    : public LogicSyncComponent<SyncAbstractAbilityComponent, AbstractAbility::SyncData, AbstractAbility> {
    REFLECTED(SyncAbstractAbilityComponent)

public:
    static int Number();
    AbstractAbility::SyncData& Record() const { return _syncable->syncData; }
    int GetSyncPartsCount() const override { return 5; }
    void Capture(AbstractAbility::SyncData& state, Vexnet::SyncChanges& changes);
    void Fields(Vexnet::SyncWire& wire, AbstractAbility::SyncData& state);
    void Apply(AbstractAbility::SyncData& from, AbstractAbility::SyncData& to, float t);

protected:
    void TellReadFailure() const override;
};

} // namespace Game
