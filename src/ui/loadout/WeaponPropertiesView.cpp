/*
 * Turns the numbers of a weapon or an ability into text, either in the rows of a view or as plain
 * lines. For weapons, a list of modificators is gathered from hero, talents, modules and variant;
 * PowerText then makes the main number and BonusText the coloured extra behind the others. For
 * abilities, ValueText takes the level of an upgrade and adds what the hero gives. What somebody
 * else has, or the next level, is written into the weapon's shared FakeAccountData right before
 * GetPower is asked for it. ExplainAdded reads the finished labels and therefore comes last.
 */
#include "ui/loadout/WeaponPropertiesView.h"

#include "abilities/modificators/AbstractModificator.h"
#include "account/Account.h"
#include "config/ids/IdExtensions.h"
#include "content/abilities/AbilityData.h"
#include "content/heroes/HeroData.h"
#include "content/look/UIConfig.h"
#include "content/weapons/CollectibleWeaponData.h"
#include "content/weapons/ModuleData.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/UIText.h"
#include "ui/loadout/HeroLook.h"

#include <algorithm>
#include <cmath>

namespace Game::UI {

REFLECT(WeaponPropertiesView::Property, Engine::NoBase, FIELD(root), FIELD(nameLabel), FIELD(valueLabel))
REFLECT(WeaponPropertiesView, Engine::Component, FIELD(_upgradeLevelLabel), FIELD(_powerLabel),
        FIELD(_premiumBonusGroup, Engine::MayBeMissing), FIELD(_premiumBonusLabel, Engine::MayBeMissing),
        FIELD(_properties), FIELD(_addedNote, Engine::MayBeMissing))

namespace {

using Modificators = std::vector<AbstractModificator*>;

// Gathers what a hero brings along: the modificators of the given talents, with those of his perk
// put in front. Null gives an empty list, so callers need no check.
Modificators HeroModificators(const HeroData* hero, const std::vector<int>& talents) {
    if (!hero)
        return {};
    Modificators modificators = Account::GetTalentsModificators(hero->HeroId(), talents);
    if (hero->perk)
        modificators.insert(modificators.begin(), hero->perk->Modificators().begin(), hero->perk->Modificators().end());
    return modificators;
}

Modificators ActiveHeroModificators() {
    const Account& account = Account::Instance();
    const Data::HeroId hero = account.GetPresetHero(account.ActivePreset());
    return HeroModificators(HeroIdExtensions::GetData(hero), account.GetHeroTalents(hero));
}

// The leading blank lets it follow a number directly. The caller passes "+" or nothing, because a
// negative value brings its own minus.
std::string Added(std::string_view sign, double value) {
    return TextsManager::Format("<color={0}> ({1}{2})</color>", UIConfig::Instance().GreenColorHex(), sign, value);
}

// Lets the modificators act on the base value and takes the base away again. The text is empty if
// the property can't be modified, if nothing is listed under its name, or if the rounded extra is
// zero.
std::string BonusText(const WeaponData::NumericalProperty& property, const Modificators& modificators) {
    const auto& affections = ModulesConfig::Instance().WeaponModuleModificatorAffections();
    const auto affecting = affections.find(property.name);
    if (!property.canBeModified || affecting == affections.end())
        return {};
    // The upper value stands for a range, and valueMax 0 means there is only valueMin: 20 and 25
    // are worked out from 25, 20 and 0 from 20.
    const float base = property.valueMax == 0 ? property.valueMin : property.valueMax;
    const double added = WeaponData::GetModifiedPropertyValue(modificators, affecting->second, base, {}) - base;
    constexpr double inexact = 0.001; // a match has no part of a round
    // Whole numbers are rounded down, with a small addend against float errors: 2.9998 still gives
    // 3, while 2.7 gives 2. Others keep two decimals: 0.1278 becomes 12.78, then 13, then 0.13.
    const double bonus =
        property.IsWholeNumberValue() ? std::floor(added + inexact) : std::nearbyint(100 * added) / 100;
    return bonus == 0 ? std::string() : Added(bonus > 0 ? "+" : "", bonus); // less time is better
}

// A premium weapon comes with the levels that cost nothing.
int ShownLevel(const WeaponData& weapon) {
    // For a premium weapon the player doesn't own, the loop counts on from 1 until the next entry
    // costs something: with upgrades[1] and upgrades[2] free and upgrades[3] priced it stops at 3.
    int level = weapon.ActualAccountData().level;
    if (weapon.isPremium && !weapon.ActualAccountData().isUnlocked)
        for (level = 1; level < static_cast<int>(weapon.upgrades.size()); ++level)
            if (const auto& next = weapon.upgrades[level]; next.softPrice || next.hardPrice)
                break;
    // Level 0 is shown as 1. The inner max keeps the upper bound from falling below the lower one,
    // as clamp requires.
    return std::clamp(level, 1, std::max(1, static_cast<int>(weapon.upgrades.size())));
}

std::string PowerText(const WeaponData& weapon, const WeaponData::PowerValues& power, bool showsAdded) {
    return Engine::Format("{0} {1}{2}", TextsManager::GetText(weapon.PowerPropertyLocalizationKey()),
                          UIConfig::FormatValueWithCurrencyDelimiter(power.defaultPower),
                          showsAdded && power.powerModification != 0
                              ? Added(power.powerModification > 0 ? "+" : "", power.powerModification)
                              : std::string());
}

std::string PowerText(const WeaponData& weapon, const CollectibleWeaponData* collectible,
                      const Modificators& heroModificators) {
    // The hero's modificators count only for a weapon the player owns. For one he lacks, the added
    // part is shown only if the weapon is premium.
    const bool isOwned = weapon.ActualAccountData().isUnlocked;
    return PowerText(weapon, weapon.GetPower(collectible, isOwned ? heroModificators : Modificators(), false),
                     isOwned || weapon.isPremium);
}

void AddModificators(Modificators& all, const std::vector<Data::ModuleId>& modules,
                     const CollectibleWeaponData* collectible) {
    for (const Data::ModuleId id : modules)
        if (const ModuleData* module = ModuleIdExtensions::GetData(id))
            all.insert(all.end(), module->modificators.begin(), module->modificators.end());
    if (collectible)
        all.insert(all.end(), collectible->modificators.begin(), collectible->modificators.end());
}

// Others can't help with what is one hero's alone.
bool DoesHeroCount(const AbilityData& ability, const HeroData* hero) {
    const Data::HeroId linked = AbilitiesDataCollection::Instance().GetLinkedUniqueHero(ability.AbilityId());
    return hero && (!linked.IsValidValue() || linked == hero->HeroId());
}

// Of an ability's property at that level of its upgrade, with what the hero adds.
std::string ValueText(const AbilityData& ability, const AbilityData::Upgrade& upgrade, int level,
                      const WeaponPropertiesView::Owner& owner) {
    // Levels count from 1 and the list from 0, so level 3 reads entry 2. Level 0 reads entry 0 for
    // its type, and a level beyond the end reads the last one. An empty list would make size() - 1
    // wrap around, so callers ask HasValue first.
    const auto index = std::min(upgrade.levels.size() - 1, static_cast<std::size_t>(std::max(0, level - 1)));
    AbilityData::UpgradeModifier value = *upgrade.levels[index].modificators[0];
    bool isChanged = level > 0;
    if (!isChanged) {
        // With nothing bought the entry must have no effect: adding 0 and multiplying by 1 leave
        // the ability's own value, to which the hero may still add.
        value.addInt = 0;
        value.mult = 1;
    }
    if (DoesHeroCount(ability, owner.hero)) {
        const AbilityData::UpgradeModifier fromHero =
            owner.hero->GetAbilityUpgradeModifier(ability.AbilityId(), owner.level, value.type,
                                                  Account::GetTalentsModificators(owner.hero->HeroId(), owner.talents));
        if (!fromHero.IsEmpty()) {
            value.Add(fromHero);
            isChanged = true;
        }
    }
    return value.GetAbsoluteString(ability, UIConfig::Instance().GreenColorHex(), !isChanged);
}

bool HasValue(const AbilityData::Upgrade& upgrade) {
    return !upgrade.levels.empty() && !upgrade.levels[0].modificators.empty();
}

} // namespace

std::string PremiumText(const WeaponData& weapon) {
    const UIConfig& look = UIConfig::Instance();
    const std::string reward =
        UIConfig::GetColorizedString(UIConfig::FormatSoftCurrency(weapon.killReward), look.whiteColor);
    const std::string buffs = weapon.GetBuffString();
    return UIConfig::GetColorizedString(TextsManager::GetTextFormat("gear_screen_weapon_kill_reward", reward) +
                                            (buffs.empty() ? "" : "\n") + buffs,
                                        look.goldColor);
}

std::string WeaponPropertiesView::Describe(const WeaponData& weapon, int level,
                                           const std::vector<Data::ModuleId>& modules,
                                           const CollectibleWeaponData* collectible, const Owner& owner) {
    Modificators all = HeroModificators(owner.hero, owner.talents);
    // Where the record looks for what another player has.
    WeaponData::AccountData& theirs = WeaponIdExtensions::GetData(weapon.WeaponId())->FakeAccountData();
    // All three are set before GetPower is asked with true, so nothing of what an earlier call
    // left in these fields gets into the result.
    theirs.isUnlocked = true;
    theirs.level = level;
    theirs.modulesIds = modules;
    std::string text = PowerText(weapon, weapon.GetPower(collectible, all, true, owner.level), true);
    // This comes after the power on purpose: that call has the modules from the record and the
    // variant as an argument, whereas BonusText knows only this list.
    AddModificators(all, modules, collectible);
    for (const WeaponData::NumericalProperty& property : weapon.numericalProperties)
        if (&property != weapon.PowerProperty())
            text += "\n" + TextsManager::GetText(property.name) + " " + property.GetValue() + BonusText(property, all);
    if (weapon.isPremium)
        text += "\n" + PremiumText(weapon);
    return text;
}

std::string WeaponPropertiesView::Describe(const WeaponData& weapon) {
    const WeaponData::AccountData& own = weapon.ActualAccountData();
    // A premium weapon he lacks is described at the level it would come with. The empty Owner
    // below means that no hero or talents count.
    const int level = ShownLevel(weapon);
    return TextsManager::GetTextFormat("loadout_level", level, weapon.upgrades.size()) + "\n" +
           Describe(weapon, level, own.modulesIds, CollectibleWeaponIdExtensions::GetData(own.collectibleWeaponId), {});
}

std::string WeaponPropertiesView::Describe(const AbilityData& ability, const std::map<int, int>& upgrades,
                                           const Owner& owner) {
    std::string text;
    for (const AbilityData::Upgrade& upgrade : ability.upgrades) {
        if (!HasValue(upgrade))
            continue;
        // An upgrade missing from the map counts as level 0, so its line still appears.
        const auto bought = upgrades.find(upgrade.id);
        text += (text.empty() ? "" : "\n") + TextsManager::GetText(upgrade.name) + " " +
                ValueText(ability, upgrade, bought == upgrades.end() ? 0 : bought->second, owner);
    }
    return text;
}

void WeaponPropertiesView::Property::Show(const std::string& name, const std::string& value) const {
    root->SetActive(true);
    nameLabel->SetText(name);
    valueLabel->SetText(value);
}

void WeaponPropertiesView::HideProperties() const {
    for (const Property& property : _properties)
        property.root->SetActive(false);
}

void WeaponPropertiesView::SetData(const WeaponData& weapon) {
    Show(weapon, CollectibleWeaponIdExtensions::GetData(weapon.ActualAccountData().collectibleWeaponId),
         ActiveHeroModificators());
}

void WeaponPropertiesView::SetData(const WeaponData& weapon, const CollectibleWeaponData* collectible) {
    Show(weapon, collectible, {});
}

std::string WeaponPropertiesView::GetPowerString(const WeaponData& weapon, const CollectibleWeaponData* collectible) {
    return PowerText(weapon, collectible, {});
}

// Asks for the power twice with the same hero, once from the record prepared one level higher and
// once as it is now. Changes of 340 and 300 give 40.
int WeaponPropertiesView::PowerOfNextLevel(const WeaponData& weapon) {
    const WeaponData::AccountData& now = weapon.ActualAccountData();
    WeaponData::AccountData& next = WeaponIdExtensions::GetData(weapon.WeaponId())->FakeAccountData();
    next.isUnlocked = true;
    next.level = now.level + 1;
    next.modulesIds = now.modulesIds;
    const Modificators hero = ActiveHeroModificators();
    return weapon.GetPower(hero, true).powerModification - weapon.GetPower(hero, false).powerModification;
}

void WeaponPropertiesView::Show(const WeaponData& weapon, const CollectibleWeaponData* collectible,
                                const Modificators& heroModificators) {
    _upgradeLevelLabel->SetText(
        TextsManager::GetTextFormat("loadout_level", ShownLevel(weapon), weapon.upgrades.size()));
    _powerLabel->SetText(PowerText(weapon, collectible, heroModificators));
    ShowPremiumBonus(weapon.isPremium ? &weapon : nullptr);

    Modificators all = heroModificators;
    AddModificators(all, weapon.ActualAccountData().modulesIds, collectible);
    HideProperties();
    const WeaponData::NumericalProperty* power = weapon.PowerProperty();
    // The row moves on only after a property was shown, so leaving out the power makes no gap.
    // Properties beyond the last row are dropped.
    auto row = _properties.begin();
    for (const WeaponData::NumericalProperty& property : weapon.numericalProperties)
        if (&property != power && row != _properties.end())
            (row++)->Show(TextsManager::GetText(property.name), property.GetValue() + BonusText(property, all));
    ExplainAdded();
}

void WeaponPropertiesView::ExplainAdded() const {
    if (!_addedNote)
        return;
    // Hidden rows keep the text of an earlier subject, so a row counts only while its root is
    // active.
    _addedNote->SetActive(HasAdded(*_powerLabel) || std::ranges::any_of(_properties, [&](const Property& property) {
                              return property.root->IsActiveSelf() && HasAdded(*property.valueLabel);
                          }));
}

void WeaponPropertiesView::ShowPremiumBonus(const WeaponData* weapon) const {
    if (!_premiumBonusGroup)
        return;
    _premiumBonusGroup->SetActive(weapon);
    if (weapon)
        _premiumBonusLabel->SetText(PremiumText(*weapon));
}

// The total is the sum over the upgrades: three of them with 5 levels each make 15, against which
// the given level is shown.
std::string WeaponPropertiesView::LevelText(const AbilityData& ability, int level) {
    std::size_t levels = 0;
    for (const AbilityData::Upgrade& upgrade : ability.upgrades)
        levels += upgrade.levels.size();
    return ability.IsUniqueHeroAbility() || levels == 0
               ? std::string()
               : TextsManager::GetTextFormat("ability_upgrades", level, levels);
}

void WeaponPropertiesView::SetData(const AbilityData& ability, const HeroData* hero) {
    const Account& account = Account::Instance();
    _powerLabel->SetText({});
    ShowPremiumBonus(nullptr);
    _upgradeLevelLabel->SetText(LevelText(ability, account.GetAbilitySummaryLevel(ability.AbilityId())));
    HideProperties();
    // Without a hero the default Owner holds null, and DoesHeroCount then keeps a hero's part out
    // of the values.
    const Owner owner =
        hero ? Owner{hero, hero->ActualAccountData().level, account.GetHeroTalents(hero->HeroId())} : Owner();
    auto row = _properties.begin();
    for (const AbilityData::Upgrade& upgrade : ability.upgrades)
        if (row != _properties.end() && HasValue(upgrade))
            (row++)->Show(
                TextsManager::GetText(upgrade.name),
                ValueText(ability, upgrade, account.GetAbilityUpgradeLevel(ability.AbilityId(), upgrade.id), owner));
    ExplainAdded();
}

} // namespace Game::UI
