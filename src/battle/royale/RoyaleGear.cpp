/*
 * Draws the gear of a battle royale match from the season's data: one preset to start with, the
 * abilities and weapons that can be found, and a ranking of weapon grades. The weapon functions
 * begin by looking up the drop setting for the hero's rarity, and a rarity without one gives an
 * empty result, not an error. Each weapon drawn is then fitted with modules and perhaps a
 * collectible variant and a skin. A content check registered here goes over the same data and
 * reports a season whose heroes would find no weapons.
 */
#include "battle/royale/RoyaleGear.h"

#include "abilities/modificators/WeaponValueModificators.h"
#include "config/ids/IdExtensions.h"
#include "config/model/ContentCheck.h"
#include "content/heroes/HeroData.h"
#include "content/weapons/CollectibleWeaponData.h"
#include "content/weapons/ModuleData.h"
#include "content/weapons/WeaponData.h"
#include "content/weapons/WeaponLooks.h"
#include "core/util/RandomUtils.h"
#include "engine/base/Format.h"

#include <algorithm>
#include <set>

namespace Game::BattleRoyale {

using GradeCountPair = BattleRoyaleData::WeaponDropSetting::GradeCountPair;
using Utils::RandomUtils;

namespace {

// The result points into data.weapons, so it holds only while the data lives and that list isn't
// changed. If a rarity is listed twice, the first entry counts.
const BattleRoyaleData::WeaponDropSetting* SettingFor(const BattleRoyaleData& data, Meta::ItemRarity heroRarity) {
    const auto found = std::ranges::find(data.weapons, heroRarity, &BattleRoyaleData::WeaponDropSetting::heroRarity);
    return found == data.weapons.end() ? nullptr : &*found;
}

PlayerData::Hero GeneratePlayersHero(const BattleRoyaleData& data) {
    if (data.heroes.empty())
        return {};
    // The weights decide how often each hero comes up. A drawn entry whose id isn't a valid value
    // is replaced by the first hero of the list, whose own id isn't tested.
    const Data::HeroId id =
        RandomUtils::PickWeightedRandom(data.heroes, &BattleRoyaleData::HeroRollSetting::weight).hero;
    const Data::HeroId hero = id.IsValidValue() ? id : data.heroes[0].hero;
    return {.Id = hero.Value(), .Level = 1};
}

// The best ones that make a clip larger, one in each open slot.
std::vector<std::uint16_t> RollModules(const WeaponData& weapon, int level) {
    std::vector<std::uint16_t> modules;
    // Slots the weapon has unlocked at this level. If it can't use modules the set stays empty,
    // and so nothing fits below.
    std::set<WeaponModuleSlotId> open;
    for (const auto& dependency : weapon.slotUnlockDependencies)
        if (weapon.CanUseModules() && dependency.level <= level)
            open.insert(dependency.moduleSlotId);
    for (const ModuleData* module : ModulesDataCollection::Instance().GetItems()) {
        const auto info = ModulesConfig::Instance().GetModuleInfo(module->ModuleId());
        const bool isFitting = info && info->weaponClass == weapon.classType &&
                               info->rarity == Meta::ItemRarity::Legendary && open.contains(module->slot);
        if (!isFitting || std::ranges::none_of(module->modificators, [](const AbstractModificator* modificator) {
                return dynamic_cast<const ClipCapacityModificator*>(modificator) != nullptr;
            }))
            continue;
        // Closing the slot keeps a second module out of it. With several that fit, the first in
        // the collection wins, so the same weapon and level give the same modules each time.
        open.erase(module->slot);
        modules.push_back(static_cast<std::uint16_t>(module->id));
    }
    return modules;
}

// The level is the number of upgrades the weapon has, and RollModules opens the slots by that same
// level. Variants must match the weapon's class, while skins are drawn from the whole collection.
// Without a roll in their favour, both ids keep their defaults.
PlayerData::Weapon Equip(const WeaponData& weapon) {
    PlayerData::Weapon equipped{.Id = weapon.id, .Level = static_cast<int>(weapon.upgrades.size())};
    equipped.ModulesIds = RollModules(weapon, equipped.Level);
    std::vector<const CollectibleWeaponData*> variants;
    for (const auto* variant : CollectibleWeaponsDataCollection::Instance().GetItems<CollectibleWeaponData>())
        if (variant->classType == weapon.classType)
            variants.push_back(variant);
    if (!variants.empty() && RandomUtils::Next(3) == 0)
        equipped.CollectibleId = RandomUtils::PickRandom(variants)->id;
    const auto& skins = WeaponSkinsDataCollection::Instance().GetItems<WeaponSkinData>();
    if (!skins.empty() && RandomUtils::NextBool())
        equipped.SkinId = RandomUtils::PickRandom(skins)->id;
    return equipped;
}

// Boxes give what belongs to the rarity of the hero who is drawn.
bool HasWeaponsFor(const BattleRoyaleData& data, Meta::ItemRarity heroRarity) {
    const BattleRoyaleData::WeaponDropSetting* setting = SettingFor(data, heroRarity);
    // One grade with a positive count and at least one existing weapon is enough; other grades may
    // be empty.
    return setting && std::ranges::any_of(setting->gradeSettings, [](const GradeCountPair& pair) {
               const auto& weapons = WeaponsDataCollection::Instance().GetItems<WeaponData>();
               return pair.count > 0 && std::ranges::find(weapons, pair.grade, &WeaponData::grade) != weapons.end();
           });
}

// The first hero without data or without weapons ends the check with his id in the message. The
// text about nobody to draw is set beforehand and stays there on success too, so only the returned
// value tells whether the season passed.
const Data::ContentCheck heroesCheck(+[](const BattleRoyaleData& season, std::string& message) {
    message = "heroes: there is nobody to draw";
    for (const BattleRoyaleData::HeroRollSetting& setting : season.heroes)
        if (const HeroData* hero = HeroIdExtensions::GetData(setting.hero);
            !hero || !HasWeaponsFor(season, hero->rarity)) {
            message = Engine::Format("weapons: the boxes have none for hero {0}", setting.hero.Value());
            return false;
        }
    return !season.heroes.empty();
});

} // namespace

// The hero is drawn anew on each call, while weapons and abilities are taken from the data as they
// are.
PlayerData::Preset GetPlayerPreset(const BattleRoyaleData& data) {
    return {.Hero = GeneratePlayersHero(data),
            .PrimaryWeapon = {.Id = data.primaryWeapon.id.Value(), .Level = data.primaryWeapon.level},
            .SecondaryWeapon = {.Id = data.secondaryWeapon.id.Value(), .Level = data.secondaryWeapon.level},
            .FirstAbility = {.Id = data.firstAbility.id.Value()},
            .SecondAbility = {.Id = data.secondAbility.id.Value()}};
}

std::vector<PlayerData::Ability> RollAbilities(const BattleRoyaleData& data) {
    std::vector<Data::AbilityId> ids = data.abilities.ids;
    RandomUtils::Shuffle(ids);
    // Cutting a shuffled copy draws without repeating an entry. With 5 ids, a count of 3 leaves 3,
    // a count of 8 leaves all 5, and a negative one leaves none.
    ids.resize(std::min(ids.size(), static_cast<std::size_t>(std::max(0, data.abilities.count))));
    std::vector<PlayerData::Ability> abilities;
    for (const Data::AbilityId id : ids)
        abilities.push_back({.Id = id.Value()});
    return abilities;
}

std::vector<PlayerData::Weapon> RollWeaponsForFakeMatchInfo(const BattleRoyaleData& data, Meta::ItemRarity heroRarity) {
    std::vector<PlayerData::Weapon> weapons;
    const BattleRoyaleData::WeaponDropSetting* setting = SettingFor(data, heroRarity);
    // Without a setting the loop runs over an empty list. The conditional yields a temporary
    // vector, which the loop keeps alive until it ends.
    for (const auto& [grade, count] : setting ? setting->gradeSettings : std::vector<GradeCountPair>()) {
        std::vector<const WeaponData*> candidates;
        for (const WeaponData* weapon : WeaponsDataCollection::Instance().GetItems<WeaponData>())
            if (weapon->grade == grade)
                candidates.push_back(weapon);
        RandomUtils::Shuffle(candidates);
        // Within a grade no weapon is drawn twice, so a grade with fewer weapons than its count
        // gives just those it has.
        candidates.resize(std::min(candidates.size(), static_cast<std::size_t>(std::max(0, count))));
        for (const WeaponData* weapon : candidates)
            weapons.push_back(Equip(*weapon));
    }
    return weapons;
}

// The tier follows the order in which the settings list the grades, not their numbers. Grades
// listed as 3, 5, 3, 7 give 3 tier 0, 5 tier 1 and 7 tier 2: the repeated 3 isn't inserted, so no
// tier is skipped.
std::map<int, int> GetGradeToTierMap(const BattleRoyaleData& data, Meta::ItemRarity heroRarity) {
    std::map<int, int> tiers;
    if (const BattleRoyaleData::WeaponDropSetting* setting = SettingFor(data, heroRarity))
        for (const auto& pair : setting->gradeSettings)
            tiers.emplace(pair.grade, static_cast<int>(tiers.size()));
    return tiers;
}

} // namespace Game::BattleRoyale
