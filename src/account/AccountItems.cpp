/*
 * Answers questions about what the account holds, from weapons and skins to heroes, hats and
 * currency, and clears the marks that flag new items. The account's own state sits in one table
 * per kind of item, while fixed facts such as class, rarity, price and shard costs come from data
 * objects looked up by id. The getters near the end return records by modifiable reference, and
 * many methods above read or write through them. Several methods that clear marks in bulk note
 * whether anything changed and call Update once after their loop, so listeners are not stirred for
 * nothing.
 */
#include "account/AccountModel.h"

#include "config/ids/IdExtensions.h"
#include "config/model/AbstractEnum.h"
#include "content/Price.h"
#include "content/abilities/AbilityData.h"
#include "content/cosmetics/AvatarData.h"
#include "content/cosmetics/HatData.h"
#include "content/cosmetics/HeroEmotionData.h"
#include "content/heroes/HeroData.h"
#include "content/heroes/TalentTreeData.h"
#include "content/look/DisplayOrderConfig.h"
#include "content/weapons/CollectibleWeaponData.h"
#include "content/weapons/WeaponData.h"
#include "content/weapons/WeaponLooks.h"

#include <algorithm>
#include <limits>
#include <numeric>

namespace Game {

namespace {

// Serves as the price of an item that has no data, so that a comparison with an ordinary balance
// fails. Don't add to it: the sum would overflow an int.
constexpr int unaffordable = std::numeric_limits<int>::max();

// The flag may be a lambda or a pointer to a bool member such as &Hat::isNew, because the ranges
// algorithm invokes it through std::invoke. An empty list gives false.
template <class List, class Flag>
bool HasAny(const List& list, Flag flag) {
    return std::ranges::any_of(list, flag);
}

// True when any had the mark.
template <class List>
bool TakeNews(const List& records) {
    bool any = false;
    // The compound assignment runs the exchange for every record. A short-circuiting "any || ..."
    // would stop clearing after the first marked record and leave the later ones marked.
    for (auto& record : records)
        any |= std::exchange(record.isNew, false);
    return any;
}

// True when further shards would add nothing: the item is unlocked already, or the shards held
// reach the requirement. With 30 required, 29 gives false and 30 gives true. Without data only the
// unlocked flag counts.
template <class Record, class Data>
bool IsShardedUseless(const Record& record, const Data* data) {
    return record.isUnlocked || (data && record.shards >= data->requiredShards);
}

// Takes the classes from the enumeration's own element list, so a class added there is covered by
// the callers without a change here.
std::vector<Data::WeaponClass> AllWeaponClasses() {
    std::vector<Data::WeaponClass> classes;
    for (const auto& element : Data::WeaponClass::Source()->elements)
        classes.emplace_back(element.value);
    return classes;
}

} // namespace

// Weapons whose data is absent are passed over, as their class can't be known. Update runs only if
// TakeMark returned true for at least one weapon of the class.
void AccountModel::SetWeaponsIsNotNewByClass(Data::WeaponClass weaponClass) {
    bool any = false;
    for (Weapon& weapon : _weapons)
        if (const WeaponData* data = WeaponIdExtensions::GetData(weapon.id); data && data->classType == weaponClass)
            any |= TakeMark(weapon.isNew, false);
    if (any)
        Update();
}

// Walks the weapons configured for the slot rather than the account's table. Weapons at level 0
// keep their mark, and Update runs even if no mark was set.
void AccountModel::SetUnlockedWeaponsAreNotNew(WeaponSlot slot) {
    for (const WeaponData* data : WeaponsDataCollection::Instance().GetItems(slot))
        if (Weapon& weapon = GetWeapon(data->WeaponId()); weapon.level > 0)
            weapon.isNew = false;
    Update();
}

// Skins are tracked separately for each weapon class, so the key joins class and id. A missing
// record is added on the spot, which means that even the const queries built on this method can
// grow the table.
AccountModel::WeaponSkin& AccountModel::GetWeaponSkin(Data::WeaponSkinId id, Data::WeaponClass weaponClass) const {
    WeaponSkin* skin = _weaponSkins.Find(WeaponSkin::KeyOf(weaponClass, id));
    return skin ? *skin : _weaponSkins.Add({.weaponClass = weaponClass, .id = id});
}

int AccountModel::GetWeaponSkinShards(Data::WeaponSkinId id, Data::WeaponClass weaponClass) const {
    return GetWeaponSkin(id, weaponClass).shards;
}

bool AccountModel::IsNewWeaponSkin(Data::WeaponSkinId id, Data::WeaponClass weaponClass) const {
    return GetWeaponSkin(id, weaponClass).isNew;
}

bool AccountModel::IsWeaponSkinUnlocked(Data::WeaponSkinId id, Data::WeaponClass weaponClass) const {
    return GetWeaponSkin(id, weaponClass).isUnlocked;
}

bool AccountModel::IsWeaponSkinUseless(Data::WeaponSkinId id, Data::WeaponClass weaponClass) const {
    return IsShardedUseless(GetWeaponSkin(id, weaponClass), WeaponSkinIdExtensions::GetData(id));
}

// One class that still needs shards is enough to make this false. Since the per-class check goes
// through GetWeaponSkin, the call can add records for classes that had none.
bool AccountModel::IsWeaponSkinUseless(Data::WeaponSkinId id) const {
    return std::ranges::all_of(AllWeaponClasses(),
                               [&](Data::WeaponClass weaponClass) { return IsWeaponSkinUseless(id, weaponClass); });
}

// Goes by the classes of the display order, not the full enumeration. A class also ends the locked
// state once its shards reach the requirement, even before its skin is flagged as unlocked.
bool AccountModel::IsWeaponSkinLockedForAllClasses(Data::WeaponSkinId id) const {
    return std::ranges::none_of(DisplayOrderConfig::Instance().weaponClasses,
                                [&](Data::WeaponClass weaponClass) { return IsWeaponSkinUseless(id, weaponClass); });
}

// Clears the mark in every class, since the same skin id has a separate record in each. It doesn't
// call Update, so a caller that needs one has to make it.
void AccountModel::SetWeaponSkinNotNew(Data::WeaponSkinId id) {
    for (const Data::WeaponClass weaponClass : AllWeaponClasses())
        GetWeaponSkin(id, weaponClass).isNew = false;
}

bool AccountModel::HasCollectibleWeaponForClass(Data::WeaponClass weaponClass) {
    return CollectibleWeaponsDataCollection::Instance().GetItem(weaponClass);
}

// Searches the weapons for the first one that carries this collectible. A default id means that
// none does, so check the result before using it.
Data::WeaponId AccountModel::GetWeaponIdByCollectibleId(Data::CollectibleWeaponId id) const {
    const auto found = std::ranges::find(_weapons, id, &Weapon::collectibleWeaponId);
    return found == _weapons.end() ? Data::WeaponId() : found->id;
}

int AccountModel::GetUnlockedCollectibleWeaponsCount() const {
    return static_cast<int>(std::ranges::count(_collectibleWeapons, true, &CollectibleWeapon::isUnlocked));
}

bool AccountModel::HasNewCollectibleWeapons() const {
    return HasAny(_collectibleWeapons, &CollectibleWeapon::isNew);
}

std::vector<Data::CollectibleWeaponId> AccountModel::GetNewCollectibleWeaponsId() const {
    std::vector<Data::CollectibleWeaponId> ids;
    for (const CollectibleWeapon& weapon : _collectibleWeapons)
        if (weapon.isNew)
            ids.push_back(weapon.id);
    return ids;
}

// "First" means the order of the table, not rarity or time of unlocking. A default id is returned
// when nothing is unlocked.
Data::CollectibleWeaponId AccountModel::GetFirstUnlockedWeaponId() const {
    const auto found = std::ranges::find(_collectibleWeapons, true, &CollectibleWeapon::isUnlocked);
    return found == _collectibleWeapons.end() ? Data::CollectibleWeaponId() : found->id;
}

// Adds up the levels of all upgrades of the ability: levels 2, 0 and 3 give 5. No upgrades give 0.
int AccountModel::GetAbilitySummaryLevel(Data::AbilityId id) const {
    const auto& upgrades = GetAbilityUpgrades(id);
    return std::accumulate(upgrades.begin(), upgrades.end(), 0,
                           [](int sum, const Ability::Upgrade& upgrade) { return sum + upgrade.level; });
}

// An upgrade that isn't in the list counts as level 0, so callers can't tell it from one that is
// listed at 0.
int AccountModel::GetAbilityUpgradeLevel(Data::AbilityId id, int upgradeId) const {
    const auto& upgrades = GetAbilityUpgrades(id);
    const auto found = std::ranges::find(upgrades, upgradeId, &Ability::Upgrade::id);
    return found == upgrades.end() ? 0 : found->level;
}

void AccountModel::SetAbilitiesIsNotNewByClass(Data::AbilityClass abilityClass) {
    bool any = false;
    for (Ability& ability : _abilities)
        if (const AbilityData* data = AbilityIdExtensions::GetData(ability.id); data && data->classType == abilityClass)
            any |= TakeMark(ability.isNew, false);
    if (any)
        Update();
}

// Marks on locked abilities survive, so they can still be shown as new later. Unlike the variant
// by class, this one calls Update without checking for a change.
void AccountModel::SetUnlockedAbilitiesAreNotNew() {
    for (Ability& ability : _abilities)
        if (ability.isUnlocked)
            ability.isNew = false;
    Update();
}

// A missing hero is added at level 1 with the first skin that has data. Level 1 passes the "level
// > 0" tests used elsewhere for owned heroes, so keep that in mind before calling this with an
// arbitrary id.
AccountModel::Hero& AccountModel::GetHero(Data::HeroId id) const {
    Hero* hero = _heroes.Find(id);
    return hero ? *hero : _heroes.Add({.id = id, .level = 1, .skinId = GetFirstAvailableHeroSkin(id)});
}

// Keeps heroes above level 0 whose data exists and marks them as playable; others are dropped even
// if the account has them at a level.
std::vector<HeroData*> AccountModel::GetAllUnlockedHeroes() const {
    std::vector<HeroData*> unlocked;
    for (const Hero& hero : _heroes)
        if (HeroData* data = HeroIdExtensions::GetData(hero.id);
            data && hero.level > 0 && data->playableType == HeroData::OperatorPlayableType::Playable)
            unlocked.push_back(data);
    return unlocked;
}

// Finds the level the hero could reach by spending the shards held, without changing the account.
// The entry at index L holds the cost of going from level L to L + 1. At level 2 with 50 shards
// and next costs of 20, 25 and 40, it pays 20 and 25, has 5 left and returns 4.
int AccountModel::GetHeroPotentialLevel(Data::HeroId id) const {
    const HeroData* data = HeroIdExtensions::GetData(id);
    int level = GetHeroLevel(id), shards = GetHeroShards(id);
    // Stops at the end of the upgrade list, so a hero at the top level returns its own level. The
    // null test comes first because the size is read from the data.
    while (data && static_cast<std::size_t>(level) < data->upgrades.size()) {
        const int required = data->upgrades[level].requiredShards;
        if (shards < required)
            break;
        shards -= required;
        ++level;
    }
    return level;
}

// Shards still missing to reach the last level: the sum of the remaining costs less the shards
// held. Next costs of 20, 25 and 40 with 50 shards held give 35. Starting below zero lets the loop
// simply add, and the final clamp turns a surplus into 0.
int AccountModel::GetHeroShardsLeft(Data::HeroId id) const {
    const HeroData* data = HeroIdExtensions::GetData(id);
    int left = -GetHeroShards(id);
    for (auto level = static_cast<std::size_t>(GetHeroLevel(id)); data && level < data->upgrades.size(); ++level)
        left += data->upgrades[level].requiredShards;
    return std::max(0, left);
}

// Handles the whole list before the single Update, so a batch of heroes doesn't cause one per
// hero.
void AccountModel::SetHeroesNotFirstUnlocked(const std::vector<Data::HeroId>& ids) {
    bool any = false;
    for (const Data::HeroId id : ids)
        any |= SetHeroNotFirstUnlocked(id, true);
    if (any)
        Update();
}

Data::HeroSkinId AccountModel::GetFirstAvailableHeroSkin(Data::HeroId id) {
    const HeroData* data = HeroIdExtensions::GetData(id);
    if (!data)
        return {};
    // The data lookup itself is the predicate: a non-null pointer counts as true, so skins that
    // are listed but have no data are skipped.
    const auto known = std::ranges::find_if(data->skins, HeroSkinIdExtensions::GetData);
    return known == data->skins.end() ? Data::HeroSkinId() : *known;
}

std::vector<const TalentData*> AccountModel::GetHeroTalentsData(Data::HeroId id) const {
    return GetHeroTalentsData(id, GetHeroTalents(id));
}

// The position in the list is the index of the tree node, and the value is the talent picked in
// it: {1, 0} asks node 0 for talent 1 and node 1 for talent 0. Picks that lead to no node or
// talent are left out, so positions in the result need not match node indices.
std::vector<const TalentData*> AccountModel::GetHeroTalentsData(Data::HeroId id, const std::vector<int>& talents) {
    std::vector<const TalentData*> picked;
    const HeroData* data = HeroIdExtensions::GetData(id);
    const TalentTreeData* tree = data ? TalentTreeIdExtensions::GetData(data->TalentTree()) : nullptr;
    if (!tree)
        return picked;
    for (std::size_t i = 0; i < talents.size(); ++i) {
        const TalentNode* node = tree->GetNode(static_cast<int>(i));
        if (const TalentData* talent = node ? node->GetTalent(talents[i]) : nullptr)
            picked.push_back(talent);
    }
    return picked;
}

std::vector<AbstractModificator*> AccountModel::GetTalentsModificators(Data::HeroId id) const {
    return GetTalentsModificators(id, GetHeroTalents(id));
}

// Joins the modificators of the picked talents in node order. Picks that GetHeroTalentsData leaves
// out contribute nothing.
std::vector<AbstractModificator*> AccountModel::GetTalentsModificators(Data::HeroId id,
                                                                       const std::vector<int>& talents) {
    std::vector<AbstractModificator*> modificators;
    for (const TalentData* talent : GetHeroTalentsData(id, talents))
        modificators.insert(modificators.end(), talent->Modificators().begin(), talent->Modificators().end());
    return modificators;
}

bool AccountModel::IsHeroSkinUseless(Data::HeroSkinId id) const {
    return IsShardedUseless(GetHeroSkin(id), HeroSkinIdExtensions::GetData(id));
}

bool AccountModel::HasNewHeroSkins(Data::HeroId id) const {
    const HeroData* data = HeroIdExtensions::GetData(id);
    return data && HasAny(data->skins, [&](Data::HeroSkinId skin) { return IsNewHeroSkin(skin); });
}

bool AccountModel::IsAvatarUseless(Data::AvatarId id) const {
    return IsShardedUseless(GetAvatar(id), AvatarIdExtensions::GetData(id));
}

bool AccountModel::HasNewAvatars() const {
    return HasAny(_avatars, &Avatar::isNew);
}

// With needUpdate false only the mark changes, which suits a caller that clears several avatars
// and then calls Update itself.
void AccountModel::SetAvatarAsNotNew(Data::AvatarId id, bool needUpdate) {
    GetAvatar(id).isNew = false;
    if (needUpdate)
        Update();
}

int AccountModel::GetHeroEmotionPrice(Data::HeroEmotionId id) {
    const HeroEmotionData* data = HeroEmotionIdExtensions::GetData(id);
    return data ? data->BasePrice().Value() : unaffordable;
}

int AccountModel::GetHatPrice(Data::HatId id) {
    const HatData* data = HatIdExtensions::GetData(id);
    return data ? data->BasePrice().Value() : unaffordable;
}

bool AccountModel::HasNewHats() const {
    return HasAny(_hats, &Hat::isNew);
}

bool AccountModel::HasJustBoughtHats() const {
    return HasAny(_hats, &Hat::wasBought);
}

// Clears isNew only. The wasBought flag read by HasJustBoughtHats stays as it is.
void AccountModel::ResetAllHatAlerts() {
    if (TakeNews(_hats))
        Update();
}

// Rarity belongs to the hat's data and not to its record, so the loop runs over the configured
// hats and looks up the record of each match.
void AccountModel::ResetHatAlertsByRarity(Meta::ItemRarity rarity) {
    bool any = false;
    for (const HatData* data : HatsDataCollection::Instance().GetItems(false))
        if (data->rarity == rarity)
            any |= TakeMark(GetHat(data->HatId()).isNew, false);
    if (any)
        Update();
}

// A balance equal to the value is enough. Any type other than Soft is compared with the hard
// currency, so don't pass intel types here; GetIntelCount handles those.
bool AccountModel::IsCurrencyEnough(Meta::Currency type, std::int64_t value) const {
    return (type == Meta::Currency::Soft ? _softCurrency : _hardCurrency) >= value;
}

// Intel is stored by item rarity, so the currency type is converted first. Types that aren't intel
// give 0 and never reach the conversion.
int AccountModel::GetIntelCount(Meta::Currency type) const {
    return Price::IsPriceIntelType(type) ? GetIntelCount(Price::ConvertIntelTypeToItemRarity(type)) : 0;
}

// This getter and those below are const yet return modifiable references. Callers rely on that to
// change marks in place, and such a write triggers no Update by itself.
AccountModel::Weapon& AccountModel::GetWeapon(Data::WeaponId id) const {
    return _weapons.Get(id);
}
AccountModel::WeaponModule& AccountModel::GetWeaponModule(Data::ModuleId id) const {
    return _weaponModules.Get(id);
}
AccountModel::CollectibleWeapon& AccountModel::GetCollectibleWeapon(Data::CollectibleWeaponId id) const {
    return _collectibleWeapons.Get(id);
}
AccountModel::Ability& AccountModel::GetAbility(Data::AbilityId id) const {
    return _abilities.Get(id);
}
AccountModel::HeroSkin& AccountModel::GetHeroSkin(Data::HeroSkinId id) const {
    return _heroSkins.Get(id);
}
AccountModel::Avatar& AccountModel::GetAvatar(Data::AvatarId id) const {
    return _avatars.Get(id);
}
AccountModel::AvatarFrame& AccountModel::GetAvatarFrame(Data::AvatarFrameDataId id) const {
    return _avatarFrames.Get(id);
}
AccountModel::Emotion& AccountModel::GetHeroEmotion(Data::HeroEmotionId id) const {
    return _emotions.Get(id);
}
AccountModel::Hat& AccountModel::GetHat(Data::HatId id) const {
    return _hats.Get(id);
}
int AccountModel::GetIntelCount(Meta::ItemRarity rarity) const {
    return _intels.Get(rarity).count;
}
AccountModel::WeaponStats& AccountModel::GetWeaponStats(Data::WeaponClass weaponClass) const {
    return _weaponStats.Get(weaponClass);
}
AccountModel::Patch& AccountModel::GetPatch(Data::PatchId id) const {
    return _patches.Get(id);
}
AccountModel::Event& AccountModel::GetEvent(Data::EventId id) const {
    return _events.Get(id);
}
AccountModel::GameplayEventData& AccountModel::GetGameplayEventDataByDanceComboId(int comboId) const {
    return _gameplayEventData.Get(comboId);
}
AccountModel::ProductPlacement& AccountModel::GetProductPlacement(Data::PPID id) const {
    return _kits.Get(id);
}
AccountModel::VipShop& AccountModel::GetVipShop(Data::VipShopId id) const {
    return _vipShops.Get(id);
}
} // namespace Game
