/*
 * Carries out the player's operations directly on the account's own fields, without a request. An
 * operation typically looks up its content data, refuses through the failure callback if something
 * is missing, takes the price, changes the records and ends in Finish. Refusals come before any
 * charge, so a refused purchase costs nothing. Callbacks run before the operation returns, and
 * success comes after Update, so it finds the new state.
 */
#include "account/OfflineAccount.h"

#include "account/AccountOperation.h"
#include "account/StoredPresets.h"
#include "config/ids/IdExtensions.h"
#include "content/Price.h"
#include "content/abilities/AbilityData.h"
#include "content/heroes/HeroData.h"
#include "content/heroes/TalentTreeData.h"
#include "content/weapons/ModuleData.h"
#include "meta/ServerTime.h"
#include "meta/messages/AccountMessages.h"
#include "meta/messages/LoadoutMessages.h"
#include "meta/messages/MatchMessages.h"
#include "progression/PlayerProgressionConfig.h"

#include <algorithm>

namespace Game {

// The version goes up by one with each update, so the account can be told from its earlier state
// although no server numbers it.
void OfflineAccount::Update() {
    Account::Update();
    ++_version;
}

void OfflineAccount::Finish(const Done& success) {
    Update();
    success();
}

// Any currency other than Soft is taken from the hard balance. A balance of 50 with a price of 80
// becomes 0 and the purchase goes on, as nothing is reported back.
void OfflineAccount::Charge(Meta::Currency priceType, std::int64_t price) {
    std::int64_t& balance = priceType == Meta::Currency::Soft ? _softCurrency : _hardCurrency;
    balance = std::max<std::int64_t>(0, balance - price);
}

// Takes one intel of this rarity. Without an entry for the rarity nothing happens, and the count
// stops at 0.
void OfflineAccount::ChargeIntel(Meta::ItemRarity rarity) {
    if (Intel* intel = _intels.Find(rarity))
        intel->count = std::max(0, intel->count - 1);
}

void OfflineAccount::UpdatePresets(int activePreset, std::vector<Preset> presets, Done success,
                                   Refused<Meta::UpdatePresetsRequest>) {
    // The list came by value, so this works even when the shorter overload passes _presets itself.
    // The active index refers to the new list and is therefore set after it; saving reads both
    // from the account and comes last.
    _presets = std::move(presets);
    SetActivePreset(activePreset);
    StoredPresets::Save(*this);
    Finish(success);
}

void OfflineAccount::ChangeWeaponCollectibleId(Data::WeaponId weaponId, Data::CollectibleWeaponId collectibleWeaponId,
                                               Done success, Refused<Meta::ChangeCollectibleWeaponRequest> failure) {
    // Find can come back with null, which is answered with a refusal before anything changes.
    Weapon* weapon = _weapons.Find(weaponId);
    if (!weapon)
        return failure(Meta::ChangeCollectibleWeaponRequest::ResponseType::InvalidWeaponClass);
    weapon->collectibleWeaponId = collectibleWeaponId;
    Finish(success);
}

void OfflineAccount::ChangeName(const std::string& name, Done success, Refused<Meta::ChangeNameRequest>) {
    // PrepareName replaces a missing name by the default one.
    _name = PrepareName(name);
    Finish(success);
}

void OfflineAccount::ChangeAvatar(Data::AvatarId id, Done success, Done) {
    _avatar = id;
    // Wearing an avatar also takes away its mark as new.
    GetAvatar(id).isNew = false;
    _wasAvatarChanged = true;
    Finish(success);
}

void OfflineAccount::ChangeHeroSkin(Data::HeroSkinId id, Data::HeroId heroId, Done success, Done) {
    Hero& hero = GetHero(heroId);
    hero.skinId = id;
    hero.wasSkinChanged = true;
    // Putting on a skin also unlocks it, so what the hero wears is always among what the player
    // has.
    HeroSkin& skin = GetHeroSkin(id);
    skin.isNew = false;
    skin.isUnlocked = true;
    Finish(success);
}

void OfflineAccount::ChangeWeaponSkin(Data::WeaponId weaponId, Data::WeaponSkinId skinId, Done success, Done) {
    Weapon& weapon = GetWeapon(weaponId);
    weapon.skinId = skinId;
    weapon.wasSkinChanged = true;
    // The record of a weapon skin is looked up with the weapon's class, which only the content
    // data knows. Without that data the weapon still wears the skin, but the skin's own record
    // isn't touched.
    if (const WeaponData* data = WeaponIdExtensions::GetData(weaponId)) {
        WeaponSkin& skin = GetWeaponSkin(skinId, data->classType);
        skin.isNew = false;
        skin.isUnlocked = true;
    }
    Finish(success);
}

void OfflineAccount::ChangeHat(Data::HeroId heroId, Data::HatId id, Done success, Refused<Meta::ChangeHatRequest>) {
    GetHero(heroId).hatId = id;
    // As with hero skins, a hat that is put on counts as owned and seen.
    Hat& hat = GetHat(id);
    hat.isUnlocked = true;
    hat.isNew = false;
    Finish(success);
}

void OfflineAccount::ChangeTalents(Data::HeroId heroId, const std::vector<int>& talents, Done success,
                                   Refused<Meta::ChangeTalentsRequest>) {
    // The whole list is replaced, not merged with the old one.
    GetHero(heroId).talents = talents;
    Finish(success);
}

void OfflineAccount::MountWeaponModule(Data::ModuleId moduleId, Data::WeaponId weaponId, Done success,
                                       Refused<Meta::MountModuleRequest> failure) {
    // Both are needed: the module names its slot, and the weapon tells which place that slot has.
    const ModuleData* module = ModuleIdExtensions::GetData(moduleId);
    const WeaponData* weapon = WeaponIdExtensions::GetData(weaponId);
    if (!module || !weapon)
        return failure(Meta::MountModuleRequest::ResponseType::NotFoundModule);
    // Called for its effect on the weapon; it has to come before the size of the list is checked
    // below.
    GetWeaponMountedModules(weaponId); // fills the places
    std::vector<Data::ModuleId>& places = GetWeapon(weaponId).mountedModules;
    const auto& slots = weapon->slotUnlockDependencies;
    const auto slot =
        std::ranges::find(slots, module->slot, &WeaponData::WeaponModuleSlotUnlockDependency::moduleSlotId);
    // The position of the slot in the weapon's dependencies is also the index in mountedModules.
    // With the module's slot third in the list, the module goes to place 2, and the weapon must
    // have at least 3 places.
    const auto index = static_cast<std::size_t>(slot - slots.begin());
    if (slot == slots.end() || index >= places.size()) {
        Engine::Log::Error("Couldn't find slot {0} for weapon {1}", Engine::EnumName(module->slot), weapon->firstName);
        return failure(Meta::MountModuleRequest::ResponseType::ModulesDisabled);
    }
    // A module is on one weapon at most, and a place holds one module.
    TakeOff(moduleId);
    // If the module already was in this place, the call before has emptied it and this one does
    // nothing. Otherwise the module that is displaced loses its weapon. TakeOff takes the id by
    // value, which matters here because it overwrites the very place that the id is read from.
    TakeOff(places[index]);
    places[index] = moduleId;
    // Must follow both calls of TakeOff, as the first one clears this field. Place and module then
    // point to each other.
    GetWeaponModule(moduleId).mountedWeaponId = weaponId;
    Finish(success);
}

void OfflineAccount::UnmountWeaponModule(Data::ModuleId moduleId, Data::WeaponId, Done success, Done) {
    // The weapon isn't needed, since TakeOff looks through all of them.
    TakeOff(moduleId);
    Finish(success);
}

// Clears both sides of the link: the module's weapon and each place that holds the module. Places
// are emptied, not removed, so the indexes of the others and references to the list stay valid.
void OfflineAccount::TakeOff(Data::ModuleId moduleId) {
    // An empty place holds an invalid id. Without this return, emptying it would ask for the
    // record of a module that doesn't exist.
    if (!moduleId.IsValidValue())
        return;
    GetWeaponModule(moduleId).mountedWeaponId = {};
    for (Weapon& weapon : _weapons)
        std::ranges::replace(weapon.mountedModules, moduleId, Data::ModuleId());
}

void OfflineAccount::BuyWeapon(Data::WeaponId id, Meta::Currency priceType, std::uint32_t, Done success,
                               Refused<Meta::BuyItemLevelRequest> failure, bool) {
    const WeaponData* data = WeaponIdExtensions::GetData(id);
    Weapon& weapon = GetWeapon(id);
    // The current level is the index of the next upgrade: level 0 buys upgrades[0], the weapon
    // itself. With 3 upgrades, level 2 can still be raised and level 3 is refused. A negative
    // level would become a huge index and be refused too.
    const auto level = static_cast<std::size_t>(weapon.level);
    if (!data || level >= data->upgrades.size())
        return failure(Meta::BuyResultObsolete::ItemNotPurchasable);
    const WeaponData::UpgradeData& upgrade = data->upgrades[level];
    // The price comes from the content data; the one that the caller passed is ignored.
    Charge(priceType, priceType == Meta::Currency::Soft ? upgrade.softPrice : upgrade.hardPrice);
    weapon.wasUpgraded = true;
    // Compares the level before the increase, so only the first purchase, from 0 to 1, raises the
    // alert in the presets.
    if (weapon.level++ == 0)
        weapon.shouldAlertInPresets = true;
    Finish(success);
}

void OfflineAccount::UnlockHero(Data::HeroId id, std::uint32_t, int level, Done success,
                                Refused<Meta::UnlockShardedItemLevelRequest>, bool) {
    Hero& hero = GetHero(id);
    // The caller names the level to reach, and it is set as it is. No shards are taken.
    hero.level = level;
    hero.wasUpgraded = true;
    if (level == 1)
        hero.shouldAlertInPresets = true;
    Finish(success);
}

void OfflineAccount::BuyAbility(Data::AbilityId id, Meta::Currency priceType, std::uint32_t price, Done success,
                                Refused<Meta::BuyAbilityRequest>, bool) {
    // Here the price that the caller passed is taken, unlike for weapons.
    Charge(priceType, price);
    Ability& ability = GetAbility(id);
    ability.isUnlocked = ability.shouldAlertInPresets = ability.wasUpgraded = true;
    Finish(success);
}

void OfflineAccount::UpgradeAbility(Data::AbilityId id, int upgradeId, int level, Meta::Currency priceType,
                                    std::uint32_t, Done success, Refused<Meta::UpgradeAbilityRequest> failure, bool) {
    // Levels are counted from 1 and looked up from 0: buying level 3 asks for index 2.
    const AbilityData::Upgrade::Level* bought =
        AbilitiesDataCollection::Instance().GetAbilityUpgradeLevel(id, upgradeId, level - 1);
    if (!bought)
        return failure(Meta::BuyResultObsolete::ItemNotPurchasable);
    Charge(priceType, priceType == Meta::Currency::Soft ? bought->softPrice : bought->hardPrice);
    Ability& ability = GetAbility(id);
    // An upgrade has no entry until it is first bought. Insert gives back the new entry, which
    // replaces the iterator that the insertion made invalid.
    auto upgrade = std::ranges::find(ability.upgrades, upgradeId, &Ability::Upgrade::id);
    if (upgrade == ability.upgrades.end())
        upgrade = ability.upgrades.insert(upgrade, {.id = upgradeId});
    upgrade->level = level;
    ability.wasUpgraded = true;
    Finish(success);
}

void OfflineAccount::BuyModuleForIntel(Data::ModuleId moduleId, int, Done success,
                                       Refused<Meta::BuyModuleForIntelRequest> failure) {
    const ModuleData* data = ModuleIdExtensions::GetData(moduleId);
    if (!data)
        return failure(Meta::BuyResult::PossibleDataMismatch);
    GetWeaponModule(moduleId).isUnlocked = true;
    // The module's rarity decides which intel pays for it; the price value isn't used.
    ChargeIntel(data->rarity);
    Finish(success);
}

void OfflineAccount::BuyTalentNodeForIntel(Data::HeroId heroId, int nodeId, Done success,
                                           Refused<Meta::BuyTalentNodeForIntelRequest> failure) {
    const TalentNode* node = FindTalentNode(heroId, nodeId);
    if (!node)
        return failure(Meta::BuyResult::PossibleDataMismatch);
    // A node that the hero's tree doesn't have was refused above, so no intel is lost for it.
    ChargeIntel(node->Rarity());
    if (std::vector<int>& talents = GetHero(heroId).talents; static_cast<std::size_t>(nodeId) >= talents.size())
        talents.push_back(0);
    Finish(success);
}

void OfflineAccount::BuyHeroEmotion(Data::HeroEmotionId id, Meta::Currency priceType, std::uint32_t price, bool, bool,
                                    Rewarded success, Refused<Meta::BuyEmotionRequest>) {
    Charge(priceType, price);
    GetHeroEmotion(id).isUnlocked = true;
    // Finish takes a callback without arguments, so its two steps are done by hand here. The list
    // of rewards is empty.
    Update();
    success(Rewards());
}

void OfflineAccount::ClaimPeriodicReward(Rewarded success, Refused<Meta::ClaimPeriodicRewardRequest>) {
    // The division follows from the rating at the time of the claim.
    const PlayerProgressionConfig::DivisionIconSet& division =
        PlayerProgressionConfig::Instance().GetDivisionIconSet(_rating);
    _softCurrency += division.periodicReward;
    const std::vector<int>& periods = PlayerProgressionConfig::Instance().PeriodicReward().repeatPeriods;
    // The wait is the last of the configured periods. With none configured, the next reward is due
    // at once.
    _nextPeriodicRewardTime = Meta::ServerTime::UtcNow() + (periods.empty() ? 0 : periods.back());
    Update();
    Rewards rewards;
    // This list tells the callback what to show, each item with its minimum as the amount. The
    // balance was raised above, by periodicReward alone.
    for (const Item& item : division.GePeriodicRewards()) {
        Meta::KitReward& reward = rewards.emplace_back();
        reward.type = item.type;
        reward.amount = static_cast<std::uint32_t>(item.minValue);
    }
    success(rewards);
}

void OfflineAccount::ClaimTrainingCash(const Engine::Json&, int cash, Done success,
                                       Refused<Meta::OfflineMatchResultsRequest>) {
    // The sum is taken from the caller as it is; the match result isn't looked at.
    _softCurrency += cash;
    Finish(success);
}

} // namespace Game
