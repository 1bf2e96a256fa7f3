#pragma once

#include "battle_net/GameTime.h"
#include "content/battle/DamageType.h"
#include "content/loadout/CharacterSpawnData.h"
#include "core/frame/FastBehaviour.h"
#include "weapons/MuzzleFlash.h"
#include "weapons/WeaponModificators.h"
#include "weapons/WeaponTriggers.h"
#include "weapons/settings/AbstractWeaponSettings.h"

#include <memory>

namespace Vexnet {
class NetworkIdentity;
}
namespace Utils {
class AudioClipPlayer;
}

namespace Game {

class AbstractAbility;
class AbstractMissile;
class Character;
class Explodable;
class WeaponData;
class WeaponGeometry;
enum class HapticEffect : std::int32_t;
enum class Stance : std::uint8_t;

// What the interface shows of a missile: metres, seconds and points of damage.
struct MissileFigures {
    float MissileExplodableRadius = 0;
    float MissileExplodableForce = 0;
    float MissileExplodableDamage = 0;
    float MissileActivationRadius = 0;
    float MissileExplodableLogicRadius = 0;
    float MissileExplodableLogicDuration = 0;
    float MissileGasCloudDuration = 0;
    float MissileGasCloudRadius = 0;
    float MissileLiveDuration = 0;
    int MissileShotsCount = 1;
};

// What every weapon of a battle has: how it comes to its owner, its clip and its rhythm. What a shot does is up to the
// subclasses. Where the match is decided, the character's weapon logic asks each step whether it can fire.
class AbstractWeapon : public Utils::FastBehaviour {
    REFLECTED(AbstractWeapon)

public:
    // Fires while it can; charges while the button is held; fires when it was held long enough.
    enum class FireModeType : std::uint8_t { Automatic = 0, OnButtonRelease = 1, OnButtonHold = 2 };
    enum class CrosshairVisualType : std::uint8_t {
        Dot = 0,
        MultipleDots = 1,
        FillCircle = 2,
        FillCircle2 = 3,
        Angle = 4,
        Hidden = 5
    };

    struct SyncData {
        bool IsDifferent(const SyncData& other) const;

        int ammoAmount = -1;  // in the clip; -1: endless
        int reloadCount = -1; // clips left; -1: endless
        float manualFireForce = 0;
    };

    // What is to be spawned, and for whom.
    struct Order {
        Character* owner = nullptr; // none for things that belong to nobody
        Vexnet::NetworkIdentity* spawningIdentity = nullptr;
        CharacterSpawnData::Weapon weapon;
        const AbstractAbility* abilityOwner = nullptr; // to which it belongs
        const WeaponData* upgradesData = nullptr;      // in place of its own
        bool attached = false;
    };
    // Null, with an error logged unless no weapon was asked for. Everybody in the match must spawn the same weapons in
    // the same order: they take their network ids from the counter.
    static AbstractWeapon* Spawn(const Order& order, int& networkId);

    // The values by how its owner stands now; null where it can't be used.
    AbstractWeaponSettings* GetSettings(const Character* owner);

    // One shot at this game time.
    void Attack(Character* owner, GameTime time);
    virtual bool CanAttack(const Character* owner);
    // For what it would set down before him.
    virtual bool HasRoom(const Character& owner) const { return true; }
    void UpdateFireCooldown();
    float GetFireCooldown(const Character* owner); // seconds between two shots
    float CurrentFireCooldown() const { return _fireCooldown; }
    float GetActualReloadTime(bool manualReload, bool ignoreLeftCage) const;
    virtual void ResetAmmo(const Character* owner);
    void SubscribeToTrigger();
    void PlaceMuzzle(const Engine::Vector3& position, const Engine::Quaternion& rotation);
    // A flash that was left behind by shots moves with this muzzle from now on.
    void AttachMuzzleFlash(Engine::Transform* muzzleFlashRoot);
    virtual void Aim(const Engine::Vector3& point) {}
    virtual void UpdateViewCones(const Character& owner, AbstractWeaponSettings& settings);
    virtual void ResetModifiedValues();
    virtual void ApplyModificatorsOnLoot(const CharacterLogic::ModificatorsLogic* modificators);
    virtual void ApplyOwner(Character* owner, bool onSpawn);
    // Who fires a weapon that he doesn't hold. Clients show its shots as his, where it is.
    void SetGunner(Character& gunner);
    virtual int GetManualShotsCount(float fireForce) const { return _clipCapacity; }
    // What the next attack throws goes this way instead, seen from above, and so much of its reach far.
    void ModifyPowerAndDirectionForNextAttack(Engine::Vector2 direction, float powerMultiplier);

    // Of weapons that throw something.
    virtual const AbstractMissile* MissileTemplate() const { return nullptr; }
    virtual MissileFigures Missile() const { return {}; }
    virtual float Duration() const { return 0; }
    virtual float CameraHeightMult() const { return 1; }
    virtual float ReloadTimeMult() const { return 1; }
    virtual float ManualVerticalAimAngle() const { return _manualVerticalAimAngle; }
    virtual float MuzzleFlashDelay() const { return _muzzleFlashDelay; } // seconds after the shot

    Data::WeaponType Type() const { return _type; }
    virtual Game::DamageType DamageType() const { return _damageType; }
    bool IsMainWeapon() const { return _isMainWeapon; }
    bool CanUseAsMeleeWeapon() const { return _canUseAsMeleeWeapon; }
    bool ForceUseOnRevive() const { return _forceUseOnRevive; }
    bool CanBeUsedDuringMovement() const { return _canBeUsedDuringMovement; }
    float FireRate() const { return _fireRate; } // shots per second
    int ClipCapacity() const { return _clipCapacity; }
    bool HasFullClip() const { return syncData.ammoAmount == _clipCapacity; }
    bool IsSpent() const { return syncData.ammoAmount == 0 && syncData.reloadCount == 0; }
    FireModeType FireMode() const { return _fireMode; }
    bool IsManualShooting() const { return _fireMode != FireModeType::Automatic; }
    bool CanEnterManualAimMode() const { return IsManualShooting() && HasFullClip(); }
    bool CanBeAutoReloaded() const { return AutoReloadProgressSpeed() > 0 && syncData.ammoAmount < _clipCapacity; }
    float AutoReloadProgressSpeed() const { return _autoReloadProgressSpeed; }
    void SetAutoReloadProgressSpeed(float value) { _autoReloadProgressSpeed.SetActualValue(value); }
    bool ShouldReloadAnimationBeIgnored() const { return _shouldReloadAnimationBeIgnored; }
    bool ShouldIgnoreFireAnimation() const { return _shouldIgnoreFireAnimation; }
    bool IsAutomaticAimEnabled() const { return _isAutomaticAimEnabled; }
    bool IgnoreAltitude() const { return _ignoreAltitude; }
    float CantStopFireTime() const { return _cantStopFireTime; }
    int AimLayerMask() const { return _aimLayerMask; }
    Explodable* FireExplosion() const { return _fireExplosion; } // null without one
    WeaponGeometry* Geometry() const { return _geometry; }       // its model; null where nothing is shown
    int SpineBoneIndex() const { return _spineBoneIndex; }
    int SpineBoneIndexForUI() const { return _overrideSpineBoneIndexForUI ? _spineBoneIndexUI : _spineBoneIndex; }
    bool IsAimVisualDisabled() const { return _isAimVisualDisabled; }
    CrosshairVisualType CrosshairType() const { return _crosshairType; }
    float DefaultCrosshairDistance() const { return _defaultCrosshairDistance; }
    bool ShowLoadedShotsOnCrosshair() const { return _showLoadedShotsOnCrosshair; }
    float RunSettingsEnableTime() const { return _runSettingsEnableTime; }
    float StaySettingsEnableTime() const { return _staySettingsEnableTime; }
    float CrouchSettingsdEnableTime() const { return _crouchSettingsdEnableTime; }
    float FireMultSettingsEnableTime() const { return _fireMultSettingsEnableTime; }
    float FireMultSettingsDisableTime() const { return _fireMultSettingsDisableTime; }
    void MultFireMultSettingsTimes(float mult);
    // While the owner runs, stands and crouches, or in some of these stances, as bits. Many weapons have the same
    // settings in all of them, which then come once.
    std::vector<AbstractWeaponSettings*> StanceSettings(int stances = 7) const;
    AbstractWeaponSettings* CharacterRunSettings() const { return _characterRunSettings; }
    AbstractWeaponSettings* CharacterCrouchSettings() const { return _characterCrouchSettings; }
    Vexnet::NetworkIdentity* NetworkIdentity() const { return _networkIdentity; }
    WeaponModificators& Modificators() const { return *_modificators; }

    void Awake() override;
    void OnEnable() override;
    void OnDestroy() override;

    SyncData syncData;
    Data::WeaponClass Class;
    Data::WeaponId Id;
    const Game::WeaponData* WeaponData = nullptr;
    AbstractWeapon* MeleeWeapon = nullptr; // comes with this one
    GameTime LastShotTiming;
    int ReloadCountMax = 0; // 0: clips are endless
    int ReloadCount = -1;
    bool modifyPowerAndDirectionForNextAttack = false;
    Engine::Vector2 directionModifier;
    float forcePowerMultiplier = 0;

protected:
    virtual void MakeAttack(Character* owner, GameTime time) = 0;
    virtual bool CheckCanAttack(const Character* owner); // not while it lies on the ground
    virtual void OnSpawn(const Order& order, const Game::WeaponData& data) {}
    virtual void TriggerTrigger();
    virtual void ShowMuzzleFlash(const Character* owner);

    TriggerWeaponShotComponent* _trigger = nullptr;
    Engine::Transform* _muzzleFlashRoot = nullptr;
    Utils::AudioClipPlayer* _audioPlayer = nullptr;
    HapticEffect _hapticEffect{-1}; // for the player whose shot it is
    float _hapticEffectDelay = 0;   // seconds

private:
    static AbstractWeapon* SpawnInternal(const Order& order, int& networkId);
    void SetupGeometry(const Order& order);
    void ApplySkin(Data::WeaponSkinId id);
    void SetupModificators(const Order& order);
    void ApplyModificatorsOnSpawn(const Order& order);
    void BlendSettings(const Character& owner);
    void OnTrigger(Vexnet::AbstractTriggerMessage& message);
    Engine::Routine ShowMuzzleFlashLater(bool isLocal);
    void PlayHapticShotEffect(Character* owner) const;
    void ShowMuzzleFlashNow(bool isLocal);
    void SetOffFireExplosion(Character* owner);
    static Engine::Routine ExplodeLater(Explodable* explosion, Character* owner, Engine::Vector3 position,
                                        Engine::Quaternion rotation, float delay);

    Data::WeaponType _type;
    Game::DamageType _damageType = Game::DamageType::None;
    bool _isMainWeapon = true;
    bool _canUseAsMeleeWeapon = false;
    Data::WeaponId _meleeWeaponId;
    bool _forceUseOnRevive = false;
    bool _canBeUsedDuringMovement = true;
    float _fireRate = 1;          // shots per second
    int _fireRoundCount = 1;      // shots in a burst
    float _fireRoundInterval = 0; // further seconds after a burst
    int _clipCapacity = -1;       // -1: endless
    float _reloadTime = 1;
    float _manualReloadTime = 1;
    bool _isReloadDependsOnLeftCage = false;
    Utils::Resettable<float> _autoReloadProgressSpeed = 0;
    bool _shouldReloadAnimationBeIgnored = false;
    float _cantStopFireTime = 0;
    bool _ignoreAltitude = false;
    FireModeType _fireMode = FireModeType::Automatic;
    bool _isAutomaticAimEnabled = true;
    bool _isAimVisualDisabled = false;
    float _manualVerticalAimAngle = 0;
    CrosshairVisualType _crosshairType = CrosshairVisualType::Dot;
    float _defaultCrosshairDistance = 5; // without a target
    bool _showLoadedShotsOnCrosshair = false;
    int _spineBoneIndex = 2; // the bone that carries it on the back
    bool _overrideSpineBoneIndexForUI = false;
    int _spineBoneIndexUI = 2;
    bool _usePermanentSettingsCache = false;
    Engine::Transform* _settingsRoot = nullptr;
    AbstractWeaponSettings* _characterRunSettings = nullptr;
    AbstractWeaponSettings* _characterStaySettings = nullptr;
    AbstractWeaponSettings* _characterCrouchSettings = nullptr;
    float _runSettingsEnableTime = 0.1f;
    float _staySettingsEnableTime = 0.1f;
    float _crouchSettingsdEnableTime = 0.1f;
    AbstractWeaponSettings* _characterFireMultSettings = nullptr;
    Utils::Resettable<float> _fireMultSettingsEnableTime = 1;
    Utils::Resettable<float> _fireMultSettingsDisableTime = 1;
    int _aimLayerMask = 0;
    WeaponModificatorsFilter _characterModificatorsFilter;
    Explodable* _fireExplosion = nullptr; // with every shot
    bool _isFireExplosionInCharacterCoordinates = false;
    Engine::Vector3 _fireExplosionCharacterCoordinates;
    float _fireExplosionDelay = 0;
    float _muzzleFlashDelay = 0;
    bool _detachMuzzleFlash = false;
    Engine::SceneObject* _muzzleFlashTemplate = nullptr;
    Engine::SceneObject* _localCharacterMuzzleFlashTemplate = nullptr; // for the player's own eyes
    bool _shouldIgnoreFireAnimation = false;

    MuzzleFlash _muzzleFlash;
    MuzzleFlash _localCharacterMuzzleFlash;
    Engine::Ref<Engine::SceneObject> _detachedSettings; // goes with the weapon
    AbstractWeaponSettings* _returnSettings = nullptr;  // receives what is blended
    AbstractWeaponSettings* _cachedSettings = nullptr;
    GameTime _cachedSettingsTime;
    Vexnet::NetworkIdentity* _networkIdentity = nullptr;
    std::unique_ptr<WeaponModificators> _modificators;
    bool _isSubscribedToTrigger = false;
    Engine::Ref<Character> _triggerListener; // replays shots from other devices
    Engine::Ref<Character> _gunner;
    WeaponGeometry* _geometry = nullptr;
    // In seconds of engine time.
    float _fireCooldown = 0;
    float _fireCooldownRemainder = 0; // by how much the last cooldown was overshot, 0 or less
    double _prevUpdateTime = 0;
    int _currentFireRound = 0;
};

} // namespace Game
