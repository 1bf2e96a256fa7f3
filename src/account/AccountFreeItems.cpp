/*
 * Adds to the account what costs nothing and the items of the default presets, then works out
 * which further purchases would bring the player nothing. GiveFreeItems walks the content
 * collections and ends in GiveKelmoraItems, which Account::Init also calls by itself after each
 * account it takes in. Grants only unlock items or raise levels, so they can be repeated over a
 * player's own progress. The flags at the end are kept for each rarity and hold for the lists as
 * they stood at that moment, so Init works them out again once it has rebuilt them.
 */
#include "account/Account.h"

#include "config/ids/IdExtensions.h"
#include "content/abilities/AbilityData.h"
#include "content/cosmetics/AvatarData.h"
#include "content/cosmetics/HatData.h"
#include "content/cosmetics/HeroEmotionData.h"
#include "content/heroes/HeroData.h"
#include "content/weapons/WeaponData.h"
#include "content/weapons/WeaponLooks.h"
#include "meta/messages/AccountSnapshot.h"
#include "progression/PlayerProgressionConfig.h"
#include "progression/PresetsConfig.h"

#include <algorithm>

namespace Game {

namespace {

// How many levels in a row, from the first on, a player of that level has for nothing.
template <class Level>
int CountFreeLevels(const std::vector<Level>& levels, int playerLevel) {
    // Either price alone makes a level paid, and a free level above the player's own level stops
    // the count too.
    const auto isFree = [playerLevel](const Level& level) {
        return level.softPrice == 0 && level.hardPrice == 0 && static_cast<int>(level.minPlayerLevel) <= playerLevel;
    };
    // With soft prices 0, 0, 50, 0 the distance to the first paid level is 2; the free fourth
    // level doesn't count, since the third must be bought first.
    return static_cast<int>(std::ranges::find_if_not(levels, isFree) - levels.begin());
}

// A hero's level needs shards alone, and the first one nothing.
int CountFreeLevels(const std::vector<HeroData::UpgradeData>& levels) {
    // Starts at 1 because the first level is free, so even an empty list gives 1.
    int count = 1;
    // levels[count] is the level after those counted. With required shards 0, 0, 10 the count goes
    // from 1 to 2 and stops at the 10.
    while (static_cast<std::size_t>(count) < levels.size() && levels[count].requiredShards <= 0)
        ++count;
    return count;
}

// A price in real money is never free here, even when its value reads 0.
bool IsFree(const Price& price) {
    return price.type != Meta::Currency::Real && price.Value() == 0;
}

} // namespace

void Account::GiveFreeItems() {
    // The level comes from experience once, and all checks below use the same one.
    const int playerLevel = PlayerProgressionConfig::Instance().GetLevel(_experience);
    for (const WeaponData* data : WeaponsDataCollection::Instance().GetEquippableWeapons()) {
        const int level = CountFreeLevels(data->upgrades, playerLevel);
        const Weapon* owned = _weapons.Find(data->WeaponId());
        // Level 0 means that even the first level is paid or out of reach, so no weapon is given.
        // An owned weapon is replaced only by a higher level, never lowered.
        if (level > 0 && (!owned || owned->level < level))
            _weapons.Replace({.id = data->WeaponId(), .level = level, .isUselessPurchase = true});
    }
    for (const WeaponSkinData* data : WeaponSkinsDataCollection::Instance().GetItems())
        if (data->requiredShards == 0) {
            // The weapon's data may be lacking; the skin is then looked up under a default class
            // instead of reading through null.
            const WeaponData* weapon = WeaponIdExtensions::GetData(data->weaponId);
            GetWeaponSkin(data->WeaponSkinId(), weapon ? weapon->classType : Data::WeaponClass()).isUnlocked = true;
        }
    for (const AbilityData* data :
         AbilitiesDataCollection::Instance().GetItems(AbilityData::EquipmentType::IsEquippable)) {
        // The ability itself must be free and within reach before its upgrades are looked at.
        if (playerLevel < data->minPlayerLevel || !data->price.IsFree())
            continue;
        Ability ability{.id = data->AbilityId(), .isUnlocked = true};
        // The record is put in whole, so every upgrade has to be listed. The larger of the free
        // and the present level is taken: with 1 free and 3 already had, 3 stays.
        for (const AbilityData::Upgrade& upgrade : data->upgrades)
            ability.upgrades.push_back({upgrade.id, std::max(CountFreeLevels(upgrade.levels, playerLevel),
                                                             GetAbilityUpgradeLevel(ability.id, upgrade.id))});
        _abilities.Replace(std::move(ability));
    }
    for (const HeroData* data : HeroesDataCollection::Instance().GetPlayableOperators()) {
        for (const Data::HeroSkinId skinId : data->skins)
            if (const HeroSkinData* skin = HeroSkinIdExtensions::GetData(skinId); skin && skin->requiredShards == 0)
                GetHeroSkin(skinId).isUnlocked = true;
        // This overload gives at least 1, so the check against zero that weapons need isn't needed
        // for heroes.
        const int level = CountFreeLevels(data->upgrades);
        const Hero* owned = _heroes.Find(data->HeroId());
        if (!owned || owned->level < level)
            _heroes.Replace(
                {.id = data->HeroId(), .level = level, .skinId = GetFirstAvailableHeroSkin(data->HeroId())});
    }
    for (const AvatarData* data : AvatarsDataCollection::Instance().GetItems())
        if (data->requiredShards == 0)
            GetAvatar(data->AvatarId()).isUnlocked = true;
    for (const HeroEmotionData* data : HeroEmotionsDataCollection::Instance().GetItems())
        if (IsFree(data->BasePrice()))
            GetHeroEmotion(data->HeroEmotionId()).isUnlocked = true;
    for (const HatData* data : HatsDataCollection::Instance().GetItems())
        if (IsFree(data->BasePrice()))
            GetHat(data->HatId()).isUnlocked = true;
    // Comes last, so that the preset levels are compared with the free ones just given and the
    // higher stays.
    GiveKelmoraItems();
}

// Number and order of the presets follow the configuration. RemoveUnknownData relies on this when
// it lays the player's own presets over them by position.
void Account::FillPresetdWithKelmoraData() {
    _presets.clear();
    for (const PresetsConfig::DefaultPreset& preset : PresetsConfig::Instance().DefaultPresets())
        _presets.push_back({.primaryWeaponId = preset.primaryWeapon,
                            .secondaryWeaponId = preset.secondaryWeapon,
                            .firstAbilityId = preset.firstAbility,
                            .secondAbilityId = preset.secondAbility,
                            .heroId = preset.hero});
}

// Everybody has at least this. What the player made of it since stays.
void Account::GiveKelmoraItems() {
    for (const PresetsConfig::DefaultPreset& preset : PresetsConfig::Instance().DefaultPresets()) {
        GetHeroSkin(preset.heroSkin).isUnlocked = true;
        // A reference into the account, so what is written below changes the hero itself.
        Hero& hero = GetHero(preset.hero);
        // Whom the server doesn't list was only just made.
        const bool isListed = std::ranges::count(_metaData->heroes, preset.hero, &Meta::Account::Hero::id) > 0;
        // Skin and hat are set for a hero the player can't have dressed yet. The test must come
        // before the level is raised below, or a level of 0 would never be seen.
        if (!_isDataInited || !isListed || hero.level == 0) {
            hero.skinId = preset.heroSkin;
            hero.hatId = preset.heroHat;
        }
        // Raises only: preset level 3 lifts a hero from 1 to 3 and leaves one of level 7 alone.
        hero.level = std::max(hero.level, preset.heroLevel);
        GivePresetWeapon(preset.primaryWeapon, preset.primaryWeaponLevel, preset.primaryWeaponSkin);
        GivePresetWeapon(preset.secondaryWeapon, preset.secondaryWeaponLevel, preset.secondaryWeaponSkin);
    }
}

void Account::GivePresetWeapon(Data::WeaponId id, int level, Data::WeaponSkinId skinId) {
    // A preset may leave a weapon place empty.
    if (!WeaponIdExtensions::IsValidValue(id))
        return;
    Weapon& weapon = GetWeapon(id);
    // Read before the next line raises the level. A weapon of level 0 takes the preset's skin; on
    // the next call its level is above 0 and the skin the player chose stays.
    const bool isNew = !_isDataInited || weapon.level == 0;
    weapon.level = std::max(weapon.level, level);
    const WeaponData* data = WeaponIdExtensions::GetData(id);
    if (!skinId.IsValidValue() || !data)
        return;
    if (isNew)
        weapon.skinId = skinId;
    // Unlocked also for a weapon that isn't new, whose worn skin is left as it is.
    GetWeaponSkin(skinId, data->classType).isUnlocked = true;
}

void Account::MarkUselessWeapons() {
    for (const WeaponData* data : WeaponsDataCollection::Instance().GetEquippableWeapons()) {
        Weapon& weapon = GetWeapon(data->WeaponId());
        // Sets the flag both ways, so it also corrects the true that TakeWeapons gives to each
        // weapon of the message, whatever its level.
        weapon.isUselessPurchase = weapon.level > 0;
    }
}

void Account::CheckAreAllHeroesUseless() {
    // Of a rarity without heroes there is nothing to be had, but something may come.
    _areAllHeroesUseless = {};
    ByRarity someAreUseful{};
    // The comparison with Count keeps the rarity within the arrays it indexes below.
    for (const HeroData* hero : HeroesDataCollection::Instance().GetPlayableOperators())
        if (!hero->excludeFromRandomItemListItems && hero->rarity < Meta::ItemRarity::Count) {
            const auto rarity = static_cast<std::size_t>(hero->rarity);
            someAreUseful[rarity] |= !IsHeroUseless(hero->HeroId());
            // Written again with each hero, so the last one of a rarity leaves the final answer.
            // Useless, useful, useless gives true, false, false.
            _areAllHeroesUseless[rarity] = !someAreUseful[rarity];
        }
}

void Account::CheckAreAllWeaponSkinsUseless() {
    // Starts from true, so unlike with heroes a rarity that has no skins to offer counts as all
    // useless. One skin that is not unique and still useful turns its rarity to false.
    _areAllWeaponSkinsUseless.fill(true);
    for (const WeaponSkinData* skin : WeaponSkinsDataCollection::Instance().GetItems())
        if (!skin->isUnique && AreAllWeaponSkinsUseless(skin->rarity) && !IsWeaponSkinUseless(skin->WeaponSkinId()))
            _areAllWeaponSkinsUseless[static_cast<std::size_t>(skin->rarity)] = false;
}

void Account::CheckAreAllAvatarsUseless() {
    // The same rule as for weapon skins: true until an avatar that is not unique proves useful.
    _areAllAvatarsUseless.fill(true);
    for (const AvatarData* avatar : AvatarsDataCollection::Instance().GetItems())
        if (!avatar->isUnique && AreAllAvatarsUseless(avatar->rarity) && !IsAvatarUseless(avatar->AvatarId()))
            _areAllAvatarsUseless[static_cast<std::size_t>(avatar->rarity)] = false;
}

} // namespace Game
