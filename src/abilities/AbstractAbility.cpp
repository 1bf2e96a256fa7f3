/*
 * Holds what abilities have in common: spawning with network ids, upgrades, cooldowns, a stack of
 * uses, ultimate progress and the sync of that state. Spawning notes the asset's figures as base
 * values, and every later round of upgrades starts again from them. The host moves syncData on in
 * UpdateLogic, and CanUse reads what that and Use have left there. The sync component at the end
 * compares and transfers syncData in five numbered parts, which Capture and Fields must number
 * alike.
 */
#include "abilities/AbstractAbility.h"

#include "battle/BattleEntity.h"
#include "battle/HeroTriggers.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/TimeManager.h"
#include "battle_net/sync/CatchUp.h"
#include "battle_net/sync/NetworkIdentity.h"
#include "battle_net/sync/ReservedIds.h"
#include "battle_net/sync/WorldState.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "characters/ModificatorsLogic.h"
#include "characters/visual/VisualLogic.h"
#include "config/ids/IdExtensions.h"
#include "content/heroes/HeroData.h"
#include "content/weapons/WeaponData.h"
#include "core/audio/AudioClipPlayer.h"
#include "core/settings/LocalSwitch.h"
#include "engine/base/Log.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"
#include "engine/world/Time.h"
#include "weapons/AbstractWeapon.h"
#include "weapons/Explodable.h"

#include <algorithm>
#include <cstdlib>

namespace Game {

// The player holds an ability's button and aims with it.
static const LocalSwitch isAimedByDragging("_enableDraggableButtons", false);

using Vexnet::NetworkEnviroment;

REFLECT(AbstractAbility, Utils::FastBehaviour, FIELD(_hasDraggableActivation),
        FIELD(_customDraggableActivationPointerTemplate, Engine::MayBeMissing), FIELD(_powerDependsOnDragStrength),
        FIELD(_disableIfCannotUse), FIELD(_canTurnWhileActive), FIELD(_canTurnCameraWhileActive),
        FIELD(_canMoveWhileActive), FIELD(_cooldown), FIELD(_stackCount), FIELD(_stackCooldown),
        FIELD(_initalStackCount), FIELD(_autoReloadStack), FIELD(_hasUltimateProgress),
        FIELD(_canIncUltimateProgressDuringCooldown), FIELD(_ultimateProgressIncPerSecond),
        FIELD(_ultimateProgressIncPerDamage), FIELD(_logicTypesCount))
REFLECT(SyncAbstractAbilityComponent, Vexnet::AbstractSyncComponent)

float Cooldown::Progress() const {
    // A cooldown without length counts as complete, which also keeps the division from zero. From
    // 10 to 14, the moment 11 gives 0.25.
    return endTime <= startTime
               ? 1
               : Engine::Mathf::Clamp01((NetworkEnviroment::Now() - startTime) / (endTime - startTime));
}

// Doesn't look at hasCooldown, so callers test that first. The end itself already counts as over.
bool Cooldown::IsOver() const {
    return NetworkEnviroment::Now() >= endTime;
}

// Starts from now and replaces a cooldown that is still running; nothing is added up.
void Cooldown::SetCooldown(float duration) {
    const GameTime now = NetworkEnviroment::Now();
    *this = {true, now, NetworkEnviroment::TimeManager().ConvertToGameTime(now, duration)};
}

// Moves both ends back, so the length stays and the progress jumps ahead. With time taken one to
// one, 10 to 14 advanced by 2 becomes 8 to 12, and at 11 the progress is 0.75 instead of 0.25.
void Cooldown::Advance(float duration) {
    const Vexnet::TimeManager& time = NetworkEnviroment::TimeManager();
    startTime = time.ConvertToGameTime(startTime, -duration);
    endTime = time.ConvertToGameTime(endTime, -duration);
}

void Cooldown::Fields(Vexnet::Wire& wire) {
    wire.Bool(hasCooldown);
    if (hasCooldown) {
        wire.GameTime(startTime);
        wire.GameTime(endTime);
    } else {
        // No times are on the wire in this case, so a reader must not keep those of the cooldown
        // before.
        startTime = endTime = {};
    }
}

// The id goes by reference through all the steps, each of which may use some up, so their order
// decides which object gets which id. Null if the order names no ability with an asset; the id is
// then as it was.
AbstractAbility* AbstractAbility::Spawn(Character& owner, const CharacterSpawnData::Ability& order, int& networkId) {
    AbstractAbility* ability = SpawnInternal(*owner.NetworkIdentity(), order, &owner, networkId);
    if (ability) {
        ability->OnSpawn(owner, networkId);
        ability->SetOwner(owner);
        ability->SpawnParts(&owner, *owner.NetworkIdentity(), networkId);
    }
    return ability;
}

// Without an owner only the upgrades of the order count. Those from a hero's level and talents
// come with ApplyOwner.
AbstractAbility* AbstractAbility::Spawn(Vexnet::NetworkIdentity& spawner, const CharacterSpawnData::Ability& order,
                                        int& networkId, int) {
    AbstractAbility* ability = SpawnInternal(spawner, order, nullptr, networkId);
    if (ability)
        ability->SpawnParts(nullptr, spawner, networkId);
    return ability;
}

AbstractAbility* AbstractAbility::SpawnInternal(const Vexnet::NetworkIdentity& spawner,
                                                const CharacterSpawnData::Ability& order, const Character* owner,
                                                int& networkId) {
    const AbilityData* data = order.id.IsValidValue() ? AbilityIdExtensions::GetData(order.id) : nullptr;
    if (!data || !data->asset)
        return nullptr;
    const bool isRecorded = spawner.recordStatus != Vexnet::RecordStatus::None;
    AbstractAbility& ability =
        Engine::Instantiate(*data->asset, isRecorded ? spawner.GetTransform().GetParent() : nullptr);
    // Must come before the first upgrade, for the base values have to be the asset's own.
    ability.InitializeBaseModifiableData();
    ability._id = order.id;
    ability._spawnUpgrades = order.upgrades;
    Vexnet::NetworkIdentity& identity = *ability.NetworkIdentity();
    if (isRecorded)
        identity.FollowRecording(spawner, networkId);
    // Upgrades may reserve more ids.
    ability.ApplyUpgrades(owner);
    // Set only after the upgrades: once it isn't zero, ApplyUpgrades no longer lets the number of
    // reserved ids grow.
    identity.objectId = networkId;
    // With id 100 and 3 reserved ones, 101 to 103 are left for those and the next object gets 104.
    networkId += 1 + identity.reservedIdsCount;
    Vexnet::ReservedIds::Number(identity);
    NetworkEnviroment::World().RegisterObject(ability.GetSceneObject());
    ability.syncData = {};
    // Taken after the upgrades, which may have raised the initial count.
    ability.syncData.currentCount = ability._initalStackCount;
    return &ability;
}

// Works the figures out anew with the owner. The object has its id by now, so the reserved ids
// stay as they were, but the initial count may differ and is taken again.
void AbstractAbility::OnSpawn(Character& owner, int&) {
    ApplyUpgrades(&owner);
    syncData.currentCount = _initalStackCount;
}

AbstractWeapon* AbstractAbility::SpawnWeapon(Data::WeaponId id, Character* owner, Vexnet::NetworkIdentity& spawner,
                                             int& networkId) {
    AbstractWeapon::Order order{.owner = owner, .spawningIdentity = &spawner, .abilityOwner = this};
    order.weapon.id = id;
    AbstractWeapon* weapon = AbstractWeapon::Spawn(order, networkId);
    // Kept so that the weapon is switched on and off, handed to a new owner and reset together
    // with the ability.
    if (weapon)
        _weapons.emplace_back(weapon);
    return weapon;
}

// The asset that weapons are made from, not one that was spawned; null for an unknown id.
const AbstractWeapon* AbstractAbility::TemplateOf(Data::WeaponId id) {
    const WeaponData* data = WeaponIdExtensions::GetData(id);
    return data ? data->asset : nullptr;
}

// Level and talents belong to the owner, so the figures are worked out again for the new one. The
// uses left and the cooldowns in syncData are not touched.
void AbstractAbility::ApplyOwner(Character& owner) {
    ApplyUpgrades(&owner);
    for (const auto& weapon : _weapons)
        if (weapon)
            weapon->ApplyOwner(&owner, false);
    SetOwner(owner);
}

void AbstractAbility::OnEnable() {
    FastBehaviour::OnEnable();
    for (const auto& weapon : _weapons)
        if (weapon)
            weapon->SetObjectActive(true);
}

void AbstractAbility::OnDisable() {
    FastBehaviour::OnDisable();
    for (const auto& weapon : _weapons)
        if (weapon)
            weapon->SetObjectActive(false);
}

// Looked up at the first call and kept; while there is none, each call looks again.
Vexnet::NetworkIdentity* AbstractAbility::NetworkIdentity() const {
    if (!_networkIdentity)
        _networkIdentity = GetComponent<Vexnet::NetworkIdentity>();
    return _networkIdentity;
}

bool AbstractAbility::HasDraggableActivation() const {
    // A battle server takes whatever its players aimed: the setting is theirs.
    return _hasDraggableActivation && (Vexnet::NetworkEnviroment::IsServer() || isAimedByDragging.IsOn());
}

// Read from the ids that the weapon's template reserves. Upgrades that add missiles raise the
// count on the ability's own identity, so they don't show in this number.
int AbstractAbility::MissilesCount() const {
    const AbstractWeapon* weapon = WeaponTemplate();
    const auto* identity = weapon ? weapon->GetComponent<Vexnet::NetworkIdentity>() : nullptr;
    return identity ? identity->reservedIdsCount : 0;
}

// Without a weapon the result is an empty Value: zero for a number and null for a pointer, which
// is why the explosion figures below test theirs.
template <class Value>
Value AbstractAbility::OfWeapon(Value (AbstractWeapon::*value)() const) const {
    const AbstractWeapon* weapon = WeaponTemplate();
    return weapon ? (weapon->*value)() : Value();
}

Game::DamageType AbstractAbility::DamageType() const {
    return OfWeapon(&AbstractWeapon::DamageType);
}
MissileFigures AbstractAbility::Missile() const {
    const AbstractWeapon* weapon = WeaponTemplate();
    // States zero shots itself, so that an ability without a weapon doesn't depend on the default
    // of MissileFigures.
    return weapon ? weapon->Missile() : MissileFigures{.MissileShotsCount = 0};
}
float AbstractAbility::WeaponExplodableRadius() const {
    const Explodable* explosion = OfWeapon(&AbstractWeapon::FireExplosion);
    return explosion ? explosion->CastRadius() : 0;
}
float AbstractAbility::WeaponExplodableForce() const {
    const Explodable* explosion = OfWeapon(&AbstractWeapon::FireExplosion);
    return explosion ? explosion->Force() : 0;
}
float AbstractAbility::WeaponExplodableDamage() const {
    const Explodable* explosion = OfWeapon(&AbstractWeapon::FireExplosion);
    return explosion ? static_cast<float>(explosion->Damage()) : 0;
}

void AbstractAbility::Enable() {
    SetObjectActive(true);
}

void AbstractAbility::Disable() {
    SetObjectActive(false);
}

// Only for a fresh instance. Called after upgrades, it would make their result the new base: a
// cooldown of 10 with a factor of 0.9 would be 9, and 8.1 after the next round.
void AbstractAbility::InitializeBaseModifiableData() {
    _cooldownBase = _cooldown;
    _stackCountBase = _stackCount;
    _stackCooldownBase = _stackCooldown;
    _initalStackCountBase = _initalStackCount;
}

// The reserved ids aren't among these, though Modify adds to them too; ApplyUpgrades looks after
// them.
void AbstractAbility::ResetModifiers() {
    _cooldown = _cooldownBase;
    _stackCount = _stackCountBase;
    _stackCooldown = _stackCooldownBase;
    _initalStackCount = _initalStackCountBase;
}

void AbstractAbility::ApplyUpgradeModificators(const Modifiers& modifiers) {
    // Only pointers are kept, so the ability data and the owner's modificators must outlive this
    // list or be followed by a new round of upgrades.
    _upgradeModifiers.insert(_upgradeModifiers.end(), modifiers.begin(), modifiers.end());
    Modify(modifiers);
}

void AbstractAbility::ApplySpawnUpgrades() {
    const AbilityData* data = AbilityIdExtensions::GetData(_id);
    if (!data)
        return;
    // Clearing and resetting make a round repeatable: however often upgrades are applied, each
    // counts once in the figures.
    _upgradeModifiers.clear();
    ResetModifiers();
    for (const CharacterSpawnData::Ability::Upgrade& chosen : _spawnUpgrades) {
        const auto level = static_cast<std::size_t>(chosen.level);
        const auto found = std::find_if(data->upgrades.begin(), data->upgrades.end(), [&](const auto& upgrade) {
            // Levels count from 1, so level 2 reads levels[1]. One beyond the list finds nothing,
            // and neither does a negative one, which the cast turns into a huge number.
            return upgrade.id == chosen.id && level <= upgrade.levels.size();
        });
        // Level 0 passes the search above and would read before the start of the list, so it is
        // stopped here. An upgrade that the data doesn't know is skipped as well.
        if (chosen.level <= 0 || found == data->upgrades.end())
            continue;
        Modifiers modifiers;
        for (const auto& modifier : found->levels[level - 1].modificators)
            if (modifier)
                modifiers.push_back(modifier.get());
        ApplyUpgradeModificators(modifiers);
    }
}

// What the loadout chose first, then what the hero's level and talents add.
void AbstractAbility::ApplyUpgrades(const Character* owner) {
    Vexnet::NetworkIdentity& identity = *NetworkIdentity();
    // Every round adds the extra missiles to this count again. While the object has no id that is
    // wanted; later the old count is put back, since the ids behind it belong to other objects.
    const int reserved = identity.reservedIdsCount;
    ApplyAllUpgrades(owner);
    // Once the ids are taken there can't be more missiles.
    if (identity.objectId != 0)
        identity.reservedIdsCount = reserved;
}

void AbstractAbility::ApplyAllUpgrades(const Character* owner) {
    ApplySpawnUpgrades();
    const AbilityData* data = AbilityIdExtensions::GetData(_id);
    if (!data || !owner || !owner->modificators)
        return;
    // Without battle logic the level is 0, and then only upgrades meant for any level apply.
    const int level = owner->battleLogic ? owner->battleLogic->HeroLevel() : 0;
    const auto apply = [&](const auto& upgrades) {
        // An operatorLevel of 0 fits any level, another only exactly its own: at level 5 an entry
        // for level 3 does nothing, so levels don't add up by themselves.
        for (const auto& upgrade : upgrades)
            if (upgrade.operatorLevel == 0 || upgrade.operatorLevel == level)
                ApplyUpgradeModificators(upgrade.modifiers);
    };
    const auto own = owner->modificators->abilityUpgrades.find(_id);
    if (own != owner->modificators->abilityUpgrades.end())
        apply(own->second);
    // These come on top of the ability's own upgrades and not instead of them.
    if (data->equipmentType != AbilityData::EquipmentType::None)
        apply(owner->modificators->equippableAbilityUpgrades);
}

// Each type works on a figure of its own, by adding or by multiplying, so different types don't
// depend on their order. Two factors of 0.9 turn a cooldown of 10 into 8.1. Other types change
// nothing here but stay listed in _upgradeModifiers.
void AbstractAbility::Modify(const Modifiers& modifiers) {
    using Type = UpgradeModifier::Type;
    for (const UpgradeModifier* modifier : modifiers) {
        if (modifier->type == Type::StackCapacityAdd)
            _stackCount += modifier->addInt;
        else if (modifier->type == Type::StackCooldownMult)
            _stackCooldown *= modifier->mult;
        else if (modifier->type == Type::MissilesCountAdd)
            NetworkIdentity()->reservedIdsCount += modifier->addInt;
        else if (modifier->type == Type::CooldownMult)
            _cooldown *= modifier->mult;
        else if (modifier->type == Type::InitalStackCapacityAdd)
            _initalStackCount += modifier->addInt;
    }
}

void AbstractAbility::UpdateLogic(Character&) {
    // Away from the host the state comes by sync and must not be moved on here; only the time of
    // the last use is read from it.
    if (!NetworkEnviroment::IsHost()) {
        if (syncData.useCooldown.hasCooldown)
            _lastUseTime = syncData.useCooldown.startTime;
        return;
    }
    // Cooldowns that are over are cleared first, so that the ultimate progress below can grow in
    // the same step.
    for (Game::Cooldown* cooldown : {&syncData.useCooldown, &syncData.waitCooldown})
        if (cooldown->hasCooldown && cooldown->IsOver())
            cooldown->Reset();
    // One use comes back per cooldown. With 1 of 3 left and a cooldown of 5, the first step starts
    // it, after 5 there are 2 and it starts again, and after 10 there are 3 and it ends.
    if (syncData.currentCount < _stackCount && _autoReloadStack) {
        Game::Cooldown& refill = syncData.stackCooldown;
        if (!refill.hasCooldown) {
            refill.SetCooldown(StackCooldown());
        } else if (refill.IsOver()) {
            if (++syncData.currentCount < _stackCount)
                refill.SetCooldown(StackCooldown());
            else
                refill.Reset();
        }
    }
    // Scaled by the fixed step, so this counts on being called once in each of them. At 0.01 per
    // second the progress is full after 100 seconds.
    if (_hasUltimateProgress)
        IncUltimateProgress(_ultimateProgressIncPerSecond * Engine::Time::FixedDeltaTime());
}

// A running stack cooldown doesn't forbid the use as long as one is left; only the cooldown of the
// use itself does.
bool AbstractAbility::CanUse(const Character& owner) const {
    return (!owner.CurrentControllable() || IsUsableInControllables()) && !syncData.useCooldown.hasCooldown &&
           syncData.currentCount != 0 && HasEnoughUltimateProgress();
}

void AbstractAbility::UpdateLastUseTime() {
    _lastUseTime = NetworkEnviroment::Now();
}

// Doesn't ask CanUse, so the caller has to. The voice line is played directly only offline;
// otherwise the owner's trigger component is set off, if there is one.
void AbstractAbility::Use(Character& owner, float cooldownMult, const AbilityParamsInputModifier&) {
    UpdateLastUseTime();
    UpdateSyncData(owner, cooldownMult);
    if (!_hasUltimateProgress)
        return;
    if (NetworkEnviroment::IsOffline())
        PlayUltimateVoiceLine(owner);
    else if (auto* trigger = owner.GetComponent<TriggerHeroEmotionComponent>())
        trigger->Trigger();
}

// Friends hear another one than enemies.
void AbstractAbility::PlayUltimateVoiceLine(const Character& owner) {
    // The owner must have battle logic here, while a missing hero, visual or player just means
    // silence.
    const HeroData* hero = HeroIdExtensions::GetData(owner.battleLogic->spawnData.hero.id);
    Utils::AudioClipPlayer* player = owner.visual ? owner.visual->UltimatePlayer() : nullptr;
    if (!hero || !player || !_hasUltimateProgress)
        return;
    const Character* listener = BattleManager::Instance()->Viewer();
    // Without a viewer the lines for enemies are taken.
    const bool isFriend = listener && listener->Team() == owner.Team();
    player->SetupClips(isFriend ? hero->teamUltimateLines : hero->enemyUltimateLines);
    player->Play();
}

// The stack cooldown isn't started here: the host's next UpdateLogic does it when it finds the
// count below the capacity. The multiplier holds for this use only, so 8 with 0.5 gives 4 and
// _cooldown stays 8.
void AbstractAbility::UpdateSyncData(Character&, float cooldownMult) {
    syncData.currentCount = std::max(0, syncData.currentCount - 1);
    syncData.useCooldown.SetCooldown(_cooldown * cooldownMult);
    syncData.ultimateProgress = 0;
}

void AbstractAbility::ResetAmmo(Character& owner) {
    // Saved, because the reset below clears the whole state: cooldowns, activity and ability state
    // all start over, and only the progress survives.
    const float progress = syncData.ultimateProgress;
    syncData = {};
    syncData.currentCount = _initalStackCount;
    syncData.ultimateProgress = progress;
    for (const auto& weapon : _weapons)
        if (weapon)
            weapon->ResetAmmo(&owner);
}

void AbstractAbility::RefillStack(int count) {
    // A count above the capacity is left alone, as the minimum below would take the surplus away.
    if (_stackCount < 2 || syncData.currentCount > _stackCount) // he took more from the fallen
        return;
    syncData.currentCount = std::min(_stackCount, syncData.currentCount + count);
    // UpdateLogic looks at this cooldown only while the stack isn't full, so nothing else would
    // end it. Left running, it could hold back the ultimate progress, and the next use might be
    // refilled at once.
    if (syncData.currentCount == _stackCount)
        syncData.stackCooldown.Reset();
}

// What comes while a cooldown blocks it is lost, not saved for later. The result stays between 0
// and 1, as the wire expects.
void AbstractAbility::IncUltimateProgress(float add) {
    if (_canIncUltimateProgressDuringCooldown ||
        (!syncData.useCooldown.hasCooldown && !syncData.stackCooldown.hasCooldown))
        syncData.ultimateProgress = Engine::Mathf::Clamp01(syncData.ultimateProgress + add);
}

// The sign of the damage doesn't matter: 250 or -250 at 0.001 per point add 0.25.
void AbstractAbility::OnDealedDamage(int damage) {
    IncUltimateProgress(static_cast<float>(std::abs(damage)) * _ultimateProgressIncPerDamage);
}

bool AbstractAbility::HasEnoughUltimateProgress() const {
    // Many small float steps can add up to just under 1, so a little less than full is enough.
    return !_hasUltimateProgress || syncData.ultimateProgress >= 0.999f;
}

// Activity, ability state and count share part 0, so they travel together. A new field needs the
// same part number here and in Fields.
void SyncAbstractAbilityComponent::Capture(AbstractAbility::SyncData& state, Vexnet::SyncChanges& changes) {
    const AbstractAbility::SyncData& now = Record();
    changes.Take(0, state.isActive, now.isActive);
    changes.Take(0, state.abilityState, now.abilityState);
    changes.Take(0, state.currentCount, now.currentCount);
    changes.Take(1, state.useCooldown, now.useCooldown);
    changes.Take(2, state.stackCooldown, now.stackCooldown);
    changes.Take(3, state.waitCooldown, now.waitCooldown);
    changes.Take<float>(4, state.ultimateProgress, now.ultimateProgress);
}

void SyncAbstractAbilityComponent::Apply(AbstractAbility::SyncData& from, AbstractAbility::SyncData& to, float t) {
    // The base applies the state first, so that TakeOver already finds it in place.
    LogicSyncComponent::Apply(from, to, t);
    if (Vexnet::CatchUp::IsRunning())
        _syncable->TakeOver();
}

void SyncAbstractAbilityComponent::TellReadFailure() const {
    // Reading can fail before there is an ability, so its id may be asked for only after this
    // test.
    if (_syncable)
        Engine::Log::Error("Got sync exception with {0} ability", _syncable->Id().Value());
    else
        Engine::Log::Error("Got exception with NULL ability");
}

// Reader and writer run through the same lines, so the order of the fields is the format. The
// range of the ability state comes from the ability itself, so both ends need the same
// LogicTypesCount.
void SyncAbstractAbilityComponent::Fields(Vexnet::SyncWire& wire, AbstractAbility::SyncData& state) {
    if (!wire.IsKnown(0)) {
        wire.Bool(state.isActive);
        wire.Int(state.abilityState, 0, _syncable->LogicTypesCount());
        wire.Int(state.currentCount, 0, AbstractAbility::COUNT_MAX);
    }
    int part = 1;
    // The order must be that of parts 1 to 3 in Capture. The number goes up for known parts too,
    // or the next cooldown would be tested against the wrong one.
    for (Cooldown* cooldown : {&state.useCooldown, &state.stackCooldown, &state.waitCooldown})
        if (!wire.IsKnown(part++))
            cooldown->Fields(wire);
    if (!wire.IsKnown(4))
        wire.Float(state.ultimateProgress, 6, 0, 1);
}

} // namespace Game
