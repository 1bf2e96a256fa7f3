/*
 * Turns an order into a working weapon and then keeps the rhythm of its shots. SpawnInternal
 * builds the weapon with its melee weapon, hands out network ids and applies modificators; after
 * that CanAttack and Attack share the cooldown, the burst counter and the clip in syncData. A
 * decided shot is announced by the trigger, and OnTrigger replays it through the owner's weapon
 * logic or straight through Attack. GetSettings blends values for the owner's pose and caches them
 * by game time. Where shots are decided, CanAttack has to come before Attack, since it brings the
 * cooldown up to date.
 */
#include "weapons/AbstractWeapon.h"

#include "abilities/AbstractAbility.h"
#include "abilities/concrete/AbilityHolders.h"
#include "battle/rules/AbstractGameLogic.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/NetworkIdentity.h"
#include "battle_net/sync/WorldState.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "characters/CharacterRelations.h"
#include "characters/FallLogic.h"
#include "characters/HealthLogic.h"
#include "characters/ModificatorsLogic.h"
#include "characters/MovementLogic.h"
#include "characters/controllable/Controllable.h"
#include "characters/vehicles/RemoteControllable.h"
#include "characters/visual/VisualLogic.h"
#include "characters/weapon/AimLogic.h"
#include "characters/weapon/WeaponLogic.h"
#include "config/ids/IdExtensions.h"
#include "config/model/ContentCheck.h"
#include "content/weapons/CollectibleWeaponData.h"
#include "content/weapons/ModuleData.h"
#include "content/weapons/WeaponData.h"
#include "content/weapons/WeaponLooks.h"
#include "core/audio/AudioClipPlayer.h"
#include "engine/base/Log.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"
#include "engine/world/Time.h"
#include "weapons/Explodable.h"
#include "weapons/HapticsConfig.h"
#include "weapons/WeaponGeometry.h"

#include <algorithm>
#include <cmath>

namespace Game {

using Vexnet::NetworkEnviroment;

// ValueOf finds _fireRoundCount, _fireRoundInterval and _reloadTime in this list by their names as
// strings. Whoever renames one of them must change the string too, as the compiler can't notice
// the difference.
REFLECT(AbstractWeapon, Utils::FastBehaviour, FIELD(_type), FIELD(_damageType), FIELD(_isMainWeapon),
        FIELD(_canUseAsMeleeWeapon), FIELD(_meleeWeaponId), FIELD(_forceUseOnRevive), FIELD(_canBeUsedDuringMovement),
        FIELD(_fireRate), FIELD(_fireRoundCount), FIELD(_fireRoundInterval), FIELD(_clipCapacity), FIELD(_reloadTime),
        FIELD(_manualReloadTime), FIELD(_isReloadDependsOnLeftCage), FIELD(_autoReloadProgressSpeed),
        FIELD(_shouldReloadAnimationBeIgnored), FIELD(_cantStopFireTime), FIELD(_ignoreAltitude), FIELD(_fireMode),
        FIELD(_isAutomaticAimEnabled), FIELD(_isAimVisualDisabled), FIELD(_manualVerticalAimAngle),
        FIELD(_crosshairType), FIELD(_defaultCrosshairDistance), FIELD(_showLoadedShotsOnCrosshair),
        FIELD(_spineBoneIndex), FIELD(_overrideSpineBoneIndexForUI), FIELD(_spineBoneIndexUI),
        FIELD(_usePermanentSettingsCache), FIELD(_settingsRoot), FIELD(_characterRunSettings),
        FIELD(_characterStaySettings), FIELD(_characterCrouchSettings), FIELD(_runSettingsEnableTime),
        FIELD(_staySettingsEnableTime), FIELD(_crouchSettingsdEnableTime),
        FIELD(_characterFireMultSettings, Engine::MayBeMissing), FIELD(_fireMultSettingsEnableTime),
        FIELD(_fireMultSettingsDisableTime), FIELD(_aimLayerMask), FIELD(_hapticEffect), FIELD(_hapticEffectDelay),
        FIELD(_characterModificatorsFilter), FIELD(_fireExplosion, Engine::MayBeMissing),
        FIELD(_isFireExplosionInCharacterCoordinates), FIELD(_fireExplosionCharacterCoordinates),
        FIELD(_fireExplosionDelay), FIELD(_muzzleFlashDelay), FIELD(_detachMuzzleFlash),
        FIELD(_muzzleFlashTemplate, Engine::MayBeMissing),
        FIELD(_localCharacterMuzzleFlashTemplate, Engine::MayBeMissing), FIELD(_muzzleFlashRoot, Engine::MayBeMissing),
        FIELD(_audioPlayer, Engine::MayBeMissing), FIELD(_shouldIgnoreFireAnimation), FIELD(_trigger))

bool AbstractWeapon::SyncData::IsDifferent(const SyncData& other) const {
    // The force is compared exactly, so even the smallest change of it counts as a difference.
    return ammoAmount != other.ammoAmount || reloadCount != other.reloadCount ||
           manualFireForce != other.manualFireForce;
}

void AbstractWeapon::Awake() {
    _networkIdentity = GetComponent<Vexnet::NetworkIdentity>();
    // A first filling with the template's capacity. ApplyModificatorsOnSpawn fills the clip again
    // once the capacity is final.
    syncData.ammoAmount = _clipCapacity;
    syncData.reloadCount = ReloadCount;
    if (NetworkEnviroment::IsServer())
        return;
    _muzzleFlash.Make(_muzzleFlashTemplate, _muzzleFlashRoot, _detachMuzzleFlash);
    _localCharacterMuzzleFlash.Make(_localCharacterMuzzleFlashTemplate, _muzzleFlashRoot, _detachMuzzleFlash);
    // SpawnInternal subscribes as well, and the flag makes the second call do nothing. This call
    // serves weapons that didn't come through SpawnInternal.
    SubscribeToTrigger();
}

void AbstractWeapon::OnEnable() {
    FastBehaviour::OnEnable();
    // A weapon may have been hidden in the middle of a flash, which must not go on when it is
    // shown again.
    _muzzleFlash.Stop();
    _localCharacterMuzzleFlash.Stop();
    // Modificators() dereferences the pointer, so a weapon that isn't spawned by an order needs an
    // empty set. An existing set stays, or hiding and showing the weapon would lose its modules.
    if (!_modificators)
        _modificators = std::make_unique<WeaponModificators>(*this, std::vector<const AbstractWeaponModificator*>(),
                                                             _characterModificatorsFilter);
}

void AbstractWeapon::OnDestroy() {
    // The settings were taken out of the weapon's hierarchy at spawn, so they don't go away with
    // it by themselves.
    Engine::Destroy(_detachedSettings.Get());
    _muzzleFlash.Destroy();
    _localCharacterMuzzleFlash.Destroy();
    // The model was borrowed from a pool and is given back, not destroyed.
    ObjectsPool::WeaponGeometries().Release(_geometry);
}

AbstractWeapon* AbstractWeapon::Spawn(const Order& order, int& networkId) {
    return SpawnInternal(order, networkId);
}

AbstractWeapon* AbstractWeapon::SpawnInternal(const Order& order, int& networkId) {
    const Data::WeaponId id = order.weapon.id;
    // Leaves before the counter is touched, so a missing weapon takes no network id. It also ends
    // the recursion for weapons that have no melee weapon.
    if (!WeaponIdExtensions::IsValidValue(id))
        return nullptr;
    const Game::WeaponData* data = WeaponIdExtensions::GetData(id);
    if (!data || !data->asset) {
        Engine::Log::Error("Cant find weapon for id {0}", id.Value());
        return nullptr;
    }
    const Vexnet::NetworkIdentity& spawner = *order.spawningIdentity;
    const bool isRecorded = spawner.recordStatus != Vexnet::RecordStatus::None;
    AbstractWeapon& weapon =
        Engine::Instantiate(*data->asset, isRecorded ? spawner.GetTransform().GetParent() : nullptr);
    weapon.Class = data->classType;
    weapon.Id = data->WeaponId();
    weapon.WeaponData = data;
    Engine::SceneObject& object = weapon.GetSceneObject();
    // _networkIdentity is set in Awake, so the weapon must have been awake before the identity is
    // used further down.
    object.SetActive(true);

    // The values stay in their place while the weapon moves and is hidden.
    Engine::SceneObject& settings = weapon._settingsRoot->GetSceneObject();
    weapon._settingsRoot->SetParent(nullptr);
    settings.name = object.name + settings.name;
    weapon._detachedSettings = &settings;
    // A copy of the run settings that blending may overwrite while the originals stay as they are.
    // Only spawned weapons get one, and GetSettings tells mounted guns by its absence.
    weapon._returnSettings =
        &Engine::Instantiate(*weapon._characterRunSettings, weapon._characterRunSettings->GetTransform().GetParent());

    if (isRecorded)
        weapon._networkIdentity->FollowRecording(spawner, networkId);
    // The id is taken before the melee weapon is spawned, so the main weapon has the lower one.
    // Changing this order on one device alone would give its objects other ids than everywhere
    // else.
    weapon._networkIdentity->objectId = networkId++;
    NetworkEnviroment::World().RegisterObject(object);
    weapon.SubscribeToTrigger();

    Order meleeOrder = order;
    // Empties the copied weapon, so that modules and the collectible id don't pass to the melee
    // weapon. Only the skin and the level are handed on; the owner and the ability stay in the
    // order.
    meleeOrder.weapon = {};
    meleeOrder.weapon.id = weapon._meleeWeaponId;
    meleeOrder.weapon.skinId = order.weapon.skinId;
    meleeOrder.weapon.level = order.weapon.level;
    weapon.MeleeWeapon = SpawnInternal(meleeOrder, networkId);

    // The order of these steps matters. ApplyOwner hands the model's skins to the owner, so the
    // model must be there first, and OnSpawn of the subclasses finds the modificators and the clip
    // already set.
    weapon.SetupGeometry(order);
    weapon.SetupModificators(order);
    weapon.ApplyModificatorsOnSpawn(order);
    weapon.OnSpawn(order, order.upgradesData ? *order.upgradesData : *data);
    if (order.owner)
        weapon.ApplyOwner(order.owner, true);
    if (const AbstractGameLogic* rules = BattleManager::Instance()->GameLogic())
        rules->LimitReloads(weapon);
    // Ids reserved by this weapon are skipped after those of the melee weapon. From a counter of
    // 10, with 2 reserved here and none by the melee weapon, the two get 10 and 11 and the counter
    // ends at 14.
    networkId += weapon._networkIdentity->reservedIdsCount;
    return &weapon;
}

void AbstractWeapon::SetupGeometry(const Order& order) {
    // A collectible brings its own geometry in place of the one in the weapon's data.
    const CollectibleWeaponData* collectible = CollectibleWeaponIdExtensions::GetData(order.weapon.collectibleWeaponId);
    const WeaponGeometryData* geometry =
        WeaponGeometryIdExtensions::GetData(collectible ? collectible->geometryId : WeaponData->geometryId);
    if (!geometry)
        return;
    // The type and the spine bones are set before the server leaves the method, so it has the same
    // values as the clients.
    _type = geometry->Type();
    if (geometry->OverrideSpineBoneIndex())
        _spineBoneIndex = geometry->SpineBoneIndex();
    if (geometry->OverrideSpineBoneIndexForUI()) {
        _overrideSpineBoneIndexForUI = true;
        _spineBoneIndexUI = geometry->SpineBoneIndexForUI();
    }
    if (NetworkEnviroment::IsServer() || !geometry->asset)
        return;
    _geometry = ObjectsPool::WeaponGeometries().Get(geometry->asset, &GetTransform());
    // A model from the pool may still have the placement of its last use.
    _geometry->GetTransform().SetLocalPosition({});
    _geometry->GetTransform().SetLocalRotation({});
    // Seen from above, what somebody holds tells more than its true size would.
    constexpr float held = 1.2f;
    if (_isMainWeapon && geometry->Type().Value() != 0)
        _geometry->GetTransform().SetLocalScale(Engine::Vector3::One() * held);
    _geometry->Init(*this);
    if (auto* indicator = _geometry->GetComponent<AbilityWeaponCountIndicator>())
        indicator->Weapon = this;
    const WeaponSkinData* skin = WeaponSkinIdExtensions::GetData(order.weapon.skinId);
    // The modules are told beforehand whether a skin will really be applied. This is the same test
    // as in ApplySkin, and the two must stay alike.
    _geometry->MountModules(*geometry, order.weapon.modulesIds, skin && skin->Sprite().RuntimeKeyIsValid());
    ApplySkin(order.weapon.skinId);
}

// Needs a model, which SetupGeometry has made by then. An unknown id silently leaves the look as
// it is; a known skin without a valid sprite leaves it too, but logs an error.
void AbstractWeapon::ApplySkin(Data::WeaponSkinId id) {
    const WeaponSkinData* skin = WeaponSkinIdExtensions::GetData(id);
    if (!skin)
        return;
    if (skin->Sprite().RuntimeKeyIsValid())
        _geometry->ApplySkin(skin->Sprite(), skin->MeshMaterialOverride(), skin->AdditionalMaterialTextures());
    else
        Engine::Log::Error("Weapon skin application failed");
}

void AbstractWeapon::SetupModificators(const Order& order) {
    std::vector<const AbstractWeaponModificator*> own;
    // A module's list mixes modificators of several kinds, and those that aren't for weapons are
    // passed over here. A collectible's list holds weapon modificators already and is taken whole.
    const auto add = [&](const std::vector<AbstractModificator*>& modificators) {
        for (const AbstractModificator* modificator : modificators)
            if (const auto* ofWeapon = dynamic_cast<const AbstractWeaponModificator*>(modificator))
                own.push_back(ofWeapon);
    };
    for (const Data::ModuleId id : order.weapon.modulesIds)
        if (const ModuleData* module = ModuleIdExtensions::GetData(id))
            add(module->modificators);
    if (const auto* collectible = CollectibleWeaponIdExtensions::GetData(order.weapon.collectibleWeaponId))
        own.insert(own.end(), collectible->modificators.begin(), collectible->modificators.end());
    // Replaces the empty set from OnEnable. Whatever is written into the set before this point is
    // lost, so ApplyModificatorsOnSpawn has to follow.
    _modificators = std::make_unique<WeaponModificators>(*this, std::move(own), _characterModificatorsFilter);
}

void AbstractWeapon::ApplyModificatorsOnSpawn(const Order& order) {
    if (order.abilityOwner)
        _modificators->abilityModifiers = order.abilityOwner->UpgradeModifiers();
    if (_fireExplosion)
        _fireExplosion->SetAbilityOwner(order.abilityOwner, false);
    _modificators->SetupModuleModificators(order.owner);
    _modificators->SetupAbilityModificators();
    if (order.owner)
        _modificators->SetupCharacterModificators(order.owner->modificators);
    // An endless clip must remain exactly -1, so it isn't multiplied. Otherwise, if Multiply makes
    // 15 of a clip of 10 and 2 are added, the clip holds 17. The result overwrites the capacity,
    // so a second call would raise it again.
    if (_clipCapacity != -1)
        _clipCapacity =
            _modificators->values.ClipCapacityMult.Multiply(_clipCapacity) + _modificators->values.ClipCapacityAdd;
    // Awake filled the clip by the old capacity. With 10 shots in a clip of 17, HasFullClip would
    // be false for a fresh weapon.
    syncData.ammoAmount = _clipCapacity;
}

void AbstractWeapon::ApplyModificatorsOnLoot(const CharacterLogic::ModificatorsLogic* modificators) {
    // Null skips this weapon's own step, but the melee weapon is still visited.
    if (modificators)
        _modificators->SetupModificatorsAfterLoot(*modificators);
    if (MeleeWeapon)
        MeleeWeapon->ApplyModificatorsOnLoot(modificators);
}

// Null is allowed and means that nobody holds the weapon any more: the skins leave the previous
// owner and go to no one.
void AbstractWeapon::ApplyOwner(Character* owner, bool) {
    const Character* previous = _triggerListener.Get();
    _triggerListener = owner;
    // The listener is already changed here, because a weapon without a model needs it too. For the
    // same owner the rest is skipped, or his visual would get the skins twice.
    if (!_geometry || previous == owner)
        return;
    std::vector<Engine::SceneObject*> skins;
    _geometry->GrabSkinRelatedSceneObjects(skins);
    if (previous && previous->visual)
        previous->visual->RemoveWeaponSkins(skins);
    if (owner && owner->visual)
        owner->visual->AddWeaponSkins(skins);
}

void AbstractWeapon::SetGunner(Character& gunner) {
    _gunner = &gunner;
}

std::vector<AbstractWeaponSettings*> AbstractWeapon::StanceSettings(int stances) const {
    std::vector<AbstractWeaponSettings*> all;
    // Leaves out missing settings and those already in the list. A caller that multiplies values
    // would otherwise do so twice to settings shared by two stances.
    const auto add = [&](Stance stance, AbstractWeaponSettings* settings) {
        if (settings && (stances & static_cast<int>(stance)) && std::ranges::find(all, settings) == all.end())
            all.push_back(settings);
    };
    add(Stance::Crouch, _characterCrouchSettings);
    add(Stance::Run, _characterRunSettings);
    add(Stance::Stay, _characterStaySettings);
    return all;
}

void AbstractWeapon::MultFireMultSettingsTimes(float mult) {
    // Starts from the current value, so calls add up: twice 0.5 turns 1 into 0.25, until
    // ResetModifiedValues.
    for (auto* time : {&_fireMultSettingsEnableTime, &_fireMultSettingsDisableTime})
        time->SetActualValue(*time * mult);
}

// The clip's capacity isn't among these values. It is a plain number and keeps what the spawn made
// of it.
void AbstractWeapon::ResetModifiedValues() {
    _fireMultSettingsEnableTime.Reset();
    _fireMultSettingsDisableTime.Reset();
    _autoReloadProgressSpeed.Reset();
    for (AbstractWeaponSettings* settings : StanceSettings())
        settings->ResetModifiedValues();
    if (_characterFireMultSettings)
        _characterFireMultSettings->ResetModifiedValues();
}

AbstractWeaponSettings* AbstractWeapon::GetSettings(const Character* owner) {
    if (!owner)
        return nullptr;
    // A seat that lets him use his weapon, or shows it, passes both tests and goes on to the
    // blending, where anyone seated gets the crouch values.
    if (const Controllable* seat = owner->CurrentControllable()) {
        if (seat->IsStationary())
            return _characterStaySettings;
        // What he steers from afar fires as one who runs.
        if (!seat->CanUseWeapon() && !seat->HasProperty(Controllable::Property::ShowWeaponAssets))
            return dynamic_cast<const RemoteControllable*>(seat) ? _characterRunSettings : nullptr;
    }
    if (!_returnSettings) // nobody carries a mounted gun, but the news of its last shot may come after its gunner left
        return _characterStaySettings;
    const GameTime now = NetworkEnviroment::Now();
    // The pose changes with time, so the blend is made anew for each game time and shared by all
    // calls within it. A permanent cache keeps the first blend. Either way the same object comes
    // back, and a later call may change the values behind a kept pointer.
    if (!_cachedSettings || (!_usePermanentSettingsCache && _cachedSettingsTime != now)) {
        BlendSettings(*owner);
        _cachedSettings = _returnSettings;
        _cachedSettingsTime = now;
    }
    return _cachedSettings;
}

void AbstractWeapon::BlendSettings(const Character& owner) {
    // Below this a stance counts as absent. The shortcuts for a pure stance copy it by blending it
    // with itself.
    constexpr float nothing = 0.01f;
    const CharacterLogic::MovementLogic::SyncData& pose = owner.movement->sync;
    const AbstractWeaponSettings& run = *_characterRunSettings;
    const AbstractWeaponSettings& stay = *_characterStaySettings;
    const AbstractWeaponSettings& crouch = *_characterCrouchSettings;
    if (owner.CurrentControllable()) {
        _returnSettings->Lerp(crouch, crouch, 0);
    } else if (pose.stayPower + pose.crouchPower < nothing) {
        _returnSettings->Lerp(run, run, 0);
    } else if (pose.crouchPower + pose.runPower < nothing) {
        _returnSettings->Lerp(stay, stay, 0);
    } else if (pose.stayPower + pose.runPower < nothing) {
        _returnSettings->Lerp(crouch, crouch, 0);
    } else {
        // First run and stay by their share of each other, then crouch over both. Powers of 0.3
        // run, 0.1 stay and 0.6 crouch give 0.1 / 0.4 = 0.25 here and 0.6 below, so each stance
        // ends with its own weight. The branch above has caught a sum near zero, so the division
        // holds.
        _returnSettings->Lerp(run, stay, pose.stayPower / (pose.stayPower + pose.runPower));
        // The target is also a source here, so Lerp must not read a value after overwriting it.
        _returnSettings->Lerp(*_returnSettings, crouch, pose.crouchPower);
    }
    // Comes last and works on the copy, which each blend writes afresh, so the factors don't pile
    // up from one step to the next.
    if (_characterFireMultSettings)
        _returnSettings->Mult(*_characterFireMultSettings, owner.aim->sync.fireSettingsPower);
}

void AbstractWeapon::UpdateViewCones(const Character& owner, AbstractWeaponSettings& settings) {
    AimWeaponSettings* aim = settings.aimSettings;
    if (!aim)
        return;
    // The settings don't move with the weapon, so the cones must be put at the owner's eyes by
    // hand.
    const Engine::Vector3 position = owner.aim->GetPointOfViewPosition();
    const Engine::Quaternion rotation = owner.aim->GetPointOfViewRotation(settings.aimSettings);
    aim->viewCone->GetTransform().SetPositionAndRotation(position, rotation);
    if (aim->hasSecondViewCone)
        aim->secondViewCone->GetTransform().SetPositionAndRotation(position, rotation);
}

// Without an owner only the weapon's own rate counts. With one the factors multiply the rate: 2
// shots per second times 1.25, with nothing else changed, make 1 / 2.5 = 0.4 seconds.
float AbstractWeapon::GetFireCooldown(const Character* owner) {
    float rate = _fireRate;
    if (owner) {
        rate *= _modificators->values.FireRateMult;
        if (const AbstractWeaponSettings* settings = GetSettings(owner))
            rate *= settings->FireRateMult();
        if (owner->buffLogic)
            rate = owner->buffLogic->GetBuffedValue(rate, 2147483648.0f, BuffData::Type::FireRate);
    }
    return 1 / rate;
}

void AbstractWeapon::UpdateFireCooldown() {
    const double now = Engine::Time::Now();
    _fireCooldown -= static_cast<float>(now - _prevUpdateTime);
    if (_fireCooldown < 0) {
        // Keeps by how much the cooldown was overshot, so that steps of time don't slow the fire.
        // With 0.01 left and 0.03 gone it is -0.02, and the next cooldown of 0.4 becomes 0.38. At
        // most one fixed step is kept, so waiting doesn't save up shots, and a full clip starts
        // its rhythm afresh.
        _fireCooldownRemainder = HasFullClip() ? 0 : std::max(_fireCooldown, -Engine::Time::FixedDeltaTime());
        _fireCooldown = 0;
    }
    _prevUpdateTime = now;
}

bool AbstractWeapon::CanAttack(const Character* owner) {
    UpdateFireCooldown();
    // The cooldown is set to exactly 0 once it runs out, so the comparison is reliable. Ammo is
    // compared with 0 and not by its sign, because -1 is endless.
    return _fireCooldown == 0 && syncData.ammoAmount != 0 && CheckCanAttack(owner);
}

bool AbstractWeapon::CheckCanAttack(const Character* owner) {
    // Without an owner or his fall logic there is nobody who could be lying down.
    return !owner || !owner->fallLogic || owner->fallLogic->CanAttack();
}

void AbstractWeapon::PlayHapticShotEffect(Character* owner) const {
    // The news of a shot may come after its owner has gone.
    if (_hapticEffect == HapticEffect::None || !owner || !owner->battleLogic->isLocal || !owner->IsActiveInHierarchy())
        return;
    // The effect and the delay are parameters and not captures: the routine keeps copies of its
    // parameters, while the lambda itself is gone when this method ends.
    const auto playLater = [](HapticEffect effect, float delay) -> Engine::Routine {
        if (delay > 0)
            co_await Engine::Seconds(delay);
        HapticsConfig::Instance().PlayWeaponHapticEffect(effect);
    };
    owner->StartRoutine(playLater(_hapticEffect, _hapticEffectDelay));
}

void AbstractWeapon::Attack(Character* owner, GameTime time) {
    BattleManager::Instance()->GameLogic()->TrackHostileAction(owner);
    // Saved before the remainder is cleared below, as the sound needs it at the end.
    const float late = -_fireCooldownRemainder;
    _fireCooldown = std::max(0.0f, GetFireCooldown(owner) + _fireCooldownRemainder);
    // A replayed shot comes without UpdateFireCooldown before it, and the time before the shot
    // must not be taken off the new cooldown.
    _prevUpdateTime = Engine::Time::Now();
    _fireCooldownRemainder = 0;
    // With 3 shots in a burst, a cooldown of 0.1 and an interval of 1, the waits after the shots
    // are 0.1, 0.1 and 1.1 seconds.
    if (++_currentFireRound >= _fireRoundCount) {
        _currentFireRound = 0;
        _fireCooldown += _fireRoundInterval;
    }
    // Only the host counts shots. Testing for more than 0 leaves an endless clip at -1.
    if (NetworkEnviroment::IsHost() && syncData.ammoAmount > 0)
        --syncData.ammoAmount;
    MakeAttack(owner, time);
    if (!NetworkEnviroment::IsServer()) {
        ShowMuzzleFlash(owner);
        const auto* sound = _audioPlayer ? _audioPlayer->Play() : nullptr;
        // The shot belongs a little before this moment, so its sound is moved by the same 0.02
        // seconds as in the example of UpdateFireCooldown.
        if (sound && sound->clip)
            sound->clip->BeginEarlier(late);
        PlayHapticShotEffect(owner);
    }
    LastShotTiming = NetworkEnviroment::Now();
    // A replay from OnTrigger runs through this method too, and must not announce the shot once
    // more.
    if (NetworkEnviroment::IsServerBehaviour(_networkIdentity))
        TriggerTrigger();
    if (_fireExplosion)
        SetOffFireExplosion(owner);
}

void AbstractWeapon::SetOffFireExplosion(Character* owner) {
    // The place is worked out at the time of the shot, so a delayed blast doesn't follow an owner
    // who walks on.
    const bool isAtOwner = _isFireExplosionInCharacterCoordinates && owner;
    const Engine::Transform& place = isAtOwner ? owner->GetTransform() : _fireExplosion->GetTransform();
    const Engine::Vector3 position =
        isAtOwner ? place.TransformPoint(_fireExplosionCharacterCoordinates) : place.Position();
    // The waiting routine runs on the owner. Without him the blast comes at once, whatever the
    // delay.
    if (_fireExplosionDelay > 0 && owner)
        owner->StartRoutine(ExplodeLater(_fireExplosion, owner, position, place.Rotation(), _fireExplosionDelay));
    else
        _fireExplosion->Explode(position, place.Rotation(), owner);
}

Engine::Routine AbstractWeapon::ExplodeLater(Explodable* explosion, Character* owner, Engine::Vector3 position,
                                             Engine::Quaternion rotation, float delay) {
    // The weapon and its explosion may be destroyed during the wait, which a plain pointer
    // wouldn't tell. An owner who died meanwhile sets off nothing either.
    const Engine::Ref<Explodable> alive(explosion);
    co_await Engine::Seconds(delay);
    if (alive && !owner->Health()->IsDead)
        alive->Explode(position, rotation, owner);
}

// These values are only stored here for the subclasses. ResetAmmo drops the flag if no attack has
// used them.
void AbstractWeapon::ModifyPowerAndDirectionForNextAttack(Engine::Vector2 direction, float powerMultiplier) {
    modifyPowerAndDirectionForNextAttack = true;
    directionModifier = direction;
    forcePowerMultiplier = powerMultiplier;
}

void AbstractWeapon::SubscribeToTrigger() {
    // Without a trigger the flag stays false, so a later call can still subscribe. With one, a
    // second subscription would handle each message twice.
    if (!_trigger || std::exchange(_isSubscribedToTrigger, true))
        return;
    _trigger->OnTrigger.Add(this, &AbstractWeapon::OnTrigger);
}

void AbstractWeapon::TriggerTrigger() {
    if (_trigger)
        _trigger->Trigger();
}

void AbstractWeapon::OnTrigger(Vexnet::AbstractTriggerMessage& message) {
    // Once a game that stood still goes on, it hears of all that was fired meanwhile in the same moment.
    constexpr GameTime longAgo = GameTime::Milliseconds(500);
    const GameTime time = GameTime::Milliseconds(message.time);
    // A shot from 700 milliseconds ago is dropped whole, with its flash and sound; one from
    // exactly 500 is still shown.
    if (NetworkEnviroment::Now() - time > longAgo)
        return;
    // A gunner goes before the listener, since he doesn't hold the weapon and his own weapon logic
    // isn't asked. With neither of them Attack gets a null owner.
    if (_triggerListener && !_gunner)
        _triggerListener->weapon->HandleWeaponShotTrigger(this, message);
    else
        Attack(_gunner.Get(), time);
}

void AbstractWeapon::PlaceMuzzle(const Engine::Vector3& position, const Engine::Quaternion& rotation) {
    if (!_muzzleFlashRoot)
        return;
    _muzzleFlashRoot->SetLocalPosition(position);
    _muzzleFlashRoot->SetLocalRotation(rotation);
}

void AbstractWeapon::AttachMuzzleFlash(Engine::Transform* muzzleFlashRoot) {
    // Works once, and only for a flash that was detached. Later calls change nothing, not even the
    // root.
    if (!std::exchange(_detachMuzzleFlash, false))
        return;
    _muzzleFlashRoot = muzzleFlashRoot;
    _muzzleFlash.Attach(muzzleFlashRoot);
    _localCharacterMuzzleFlash.Attach(muzzleFlashRoot);
}

void AbstractWeapon::ShowMuzzleFlash(const Character* owner) {
    // The general flash decides: without it the local one isn't shown either.
    if (!_muzzleFlash.IsThere())
        return;
    const bool isLocal = owner && owner->battleLogic->isLocal;
    if (MuzzleFlashDelay() > 0)
        StartRoutine(ShowMuzzleFlashLater(isLocal));
    else
        ShowMuzzleFlashNow(isLocal);
}

// Takes the answer and not the character, who may be gone when the delay is over.
Engine::Routine AbstractWeapon::ShowMuzzleFlashLater(bool isLocal) {
    co_await Engine::Seconds(MuzzleFlashDelay());
    ShowMuzzleFlashNow(isLocal);
}

// A local player without a flash of his own sees the general one.
void AbstractWeapon::ShowMuzzleFlashNow(bool isLocal) {
    (isLocal && _localCharacterMuzzleFlash.IsThere() ? _localCharacterMuzzleFlash : _muzzleFlash)
        .Show(_muzzleFlashRoot);
}

float AbstractWeapon::GetActualReloadTime(bool manualReload, bool ignoreLeftCage) const {
    float time = manualReload ? _manualReloadTime : _reloadTime;
    // Only the missing part of the clip takes time: 4 shots left of 10 with 2 seconds give 2 * 6 /
    // 10 = 1.2. Both numbers are made floats, as whole numbers would divide to 0 here.
    if (_isReloadDependsOnLeftCage && !ignoreLeftCage)
        time *= static_cast<float>(_clipCapacity - syncData.ammoAmount) / static_cast<float>(_clipCapacity);
    return time * _modificators->values.ReloadTimeMult * ReloadTimeMult();
}

void AbstractWeapon::ResetAmmo(const Character*) {
    syncData.ammoAmount = _clipCapacity;
    // The running cooldown stays, so a refill doesn't bring the next shot forward. The clips left
    // aren't touched either.
    _fireCooldownRemainder = 0;
    _currentFireRound = 0;
    modifyPowerAndDirectionForNextAttack = false;
}

namespace {

// Reads a private field through reflection. T must be exactly the field's type, since the cast
// goes through void and nothing checks it, and the name must be in the REFLECT list.
template <class T>
T ValueOf(const AbstractWeapon& weapon, std::string_view field) {
    return *static_cast<const T*>(AbstractWeapon::StaticType.FindField(field)->In(static_cast<const void*>(&weapon)));
}

float ShotsPerMinute(const AbstractWeapon& weapon) {
    const auto shots = static_cast<float>(ValueOf<int>(weapon, "_fireRoundCount"));
    // Divides a burst by the time it takes with its pause. 3 shots at 10 per second and 0.7
    // seconds of pause take 1 second, so 180 a minute.
    return 60 * shots / (shots / weapon.FireRate() + ValueOf<float>(weapon, "_fireRoundInterval"));
}

// The loadout shows a weapon's figures without loading it, and rounds them.
const Data::ContentCheck figuresCheck(+[](const WeaponData& data, std::string& message) {
    const AbstractWeapon* weapon = data.asset;
    return !weapon || std::ranges::all_of(data.numericalProperties, [&](const WeaponData::NumericalProperty& shown) {
        // A figure with any other name is compared with itself, as the template has nothing to
        // hold against it here.
        const float is = shown.name == "weapon_ammo"          ? static_cast<float>(weapon->ClipCapacity())
                         : shown.name == "weapon_fire_rate"   ? ShotsPerMinute(*weapon)
                         : shown.name == "weapon_reload_time" ? ValueOf<float>(*weapon, "_reloadTime")
                                                              : shown.valueMin;
        // Written before the comparison, for figures that agree as well, so the text means
        // something only when the check fails.
        message = Engine::Format("{0} is {1} here, but {2} in the weapon's template", shown.name, shown.valueMin, is);
        // Allows 1 percent of the template's value for rounding: 595 passes for 600, but 593
        // doesn't.
        return std::abs(is - shown.valueMin) <= is / 100;
    });
});

} // namespace

} // namespace Game
