/*
 * Turns a weapon's configuration into what the player sees: names, buff texts, lock state, alerts
 * and power. ActualAccountData supplies the account's side, such as level, mounted modules,
 * collectible variant and unmet dependencies, and names, alerts and power read from that view.
 * GetPower combines the base value, the upgrades reached and the modificators that ModulesConfig
 * assigns to the power property. The rest finds weapons by slot, exports them and checks authored
 * content.
 */
#include "content/weapons/WeaponData.h"

#include "abilities/modificators/AbstractModificator.h"
#include "account/Account.h"
#include "config/ids/IdExtensions.h"
#include "config/ids/IdSource.h"
#include "config/model/ContentCheck.h"
#include "config/model/Export.h"
#include "content/buffs/BuffData.h"
#include "content/heroes/HeroData.h"
#include "content/look/UIConfig.h"
#include "content/weapons/CollectibleWeaponData.h"
#include "content/weapons/ModuleData.h"
#include "core/settings/LocalSettings.h"
#include "core/text/TextsManager.h"
#include "guide/Alerts.h"
#include "progression/ProgressionConfigs.h"
#include "progression/RatingProgressionConfig.h"
#include "weapons/ProjectileWeapon.h"

#include <algorithm>
#include <cmath>

DATA_ID_SOURCE(WeaponId, WeaponsDataCollection)

namespace Game {

REFLECT(WeaponData::UpgradeData, Engine::NoBase, FIELD(powerModifier), FIELD(attachedWeaponPowerModifier),
        FIELD(gearScore), FIELD(softPrice), FIELD(hardPrice), FIELD(minPlayerLevel), FIELD(minPlayerRating))
REFLECT(WeaponData::NumericalProperty, Engine::NoBase, FIELD(name), FIELD(valueMin), FIELD(valueMax),
        FIELD(canBeModified))
REFLECT(WeaponData::WeaponGradeUnlockDependency, Engine::NoBase, FIELD(grade), FIELD(count))
REFLECT(WeaponData::WeaponModuleSlotUnlockDependency, Engine::NoBase, FIELD(level), FIELD(moduleSlotId))
REFLECT(WeaponData, Data::AbstractData, FIELD(slot), FIELD(classType), FIELD(grade), FIELD(leaderPose), FIELD(asset),
        FIELD(geometryId), FIELD(killReward), FIELD(upgradeRecycleCompensation), FIELD(isPremium),
        FIELD(unlockDependency), FIELD(additionalUnlockDependency), FIELD(gradeUnlockDependency),
        FIELD(buyRecommendationBlockers), FIELD(upgradeRecommendationBlockers), FIELD(upgrades), FIELD(_salePrice),
        FIELD(_hideBuyLabel), FIELD(firstName), FIELD(lastName), FIELD(description), FIELD(recommendationDescription),
        FIELD(numericalProperties), FIELD(customBackground), FIELD(powerPropertyName), FIELD(powerPropertyLocKey),
        FIELD(isModulesEnabled), FIELD(slotUnlockDependencies), FIELD(iconSprite, Engine::NoPatch),
        FIELD(videoClip, Engine::NoPatch))
REFLECT(WeaponsDataCollection, Data::AbstractDataCollection, FIELD(emptyWeaponId))

std::string WeaponData::NumericalProperty::GetValue() const {
    // Values below 1000 are formatted as they are; from 1000 on they are rounded to a whole number
    // and get the delimiter, so 1234.6 is shown as 1235 with its delimiter.
    const auto text = [](float value) {
        return value < 1000 ? TextsManager::Format("{0}", value)
                            : UIConfig::FormatValueWithCurrencyDelimiter(std::lround(value));
    };
    // A maximum of 0 marks a single value: 20 and 0 give "20", while 20 and 30 give "20-30".
    return valueMax == 0 ? text(valueMin) : text(valueMin) + "-" + text(valueMax);
}

const WeaponData::NumericalProperty* WeaponData::PowerProperty() const {
    // A later one of the same name counts.
    const auto found =
        std::find_if(numericalProperties.rbegin(), numericalProperties.rend(),
                     [&](const NumericalProperty& property) { return property.name == powerPropertyName; });
    // Points into numericalProperties, so the result holds only while that list stays unchanged.
    return found == numericalProperties.rend() ? nullptr : &*found;
}

std::string WeaponData::GetFormattedFirstName(bool useCollectible) const {
    const UIConfig& ui = UIConfig::Instance();
    // The variant's name is used only if the account view has one that resolves to data; otherwise
    // the weapon's own first name follows.
    if (useCollectible)
        if (const auto* collectible = CollectibleWeaponIdExtensions::GetData(ActualAccountData().collectibleWeaponId))
            return collectible->GetFormattedName();
    return UIConfig::GetColorizedString(TextsManager::GetText(firstName), isPremium ? ui.goldColor : ui.whiteColor);
}

std::string WeaponData::GetFormattedLastName() const {
    const UIConfig& ui = UIConfig::Instance();
    // The last name is optional, and returning an empty string without color markup lets
    // GetFullFormattedName see that it is missing.
    return lastName.empty() ? std::string()
                            : UIConfig::GetColorizedString(TextsManager::GetText(lastName),
                                                           isPremium ? ui.goldColor : ui.whiteColor);
}

std::string WeaponData::GetFullFormattedName(bool useCollectible) const {
    const std::string last = GetFormattedLastName();
    // The space goes in only with a last name, so a weapon with just a first name gets no trailing
    // blank.
    return GetFormattedFirstName(useCollectible) + (last.empty() ? "" : " ") + last;
}

std::string WeaponData::GetBuffString() const {
    std::string text;
    // Only projectile weapons carry buffs here; a missing asset or another kind of weapon leaves
    // the text empty.
    const auto* weapon = dynamic_cast<const ProjectileWeapon*>(asset);
    if (!weapon)
        return text;
    const UIConfig& ui = UIConfig::Instance();
    for (std::size_t i = 0; i < weapon->WeaponBuffs().size(); ++i) {
        const BuffData* buff = BuffIdExtensions::GetData(weapon->WeaponBuffs()[i]);
        if (!buff)
            continue;
        const bool isGood = buff->visuals.symbol == BuffData::BuffSymbol::Buff;
        // The arguments are numbered, not taken in order: the hex color is the third argument but
        // comes first in the text. The sign follows the buff's symbol, while the color is the
        // buff's own.
        text += Engine::Format("<color={2}>{0}</color> {1}", isGood ? ui.buffSign : ui.debuffSign,
                               TextsManager::GetText(buff->description), UIConfig::GetHexColor(buff->visuals.color));
        if (i + 1 < weapon->WeaponBuffs().size())
            text += '\n';
    }
    return text;
}

const WeaponData::AccountData& WeaponData::ActualAccountData() const {
    // Hands over the builder instead of calling it, so the holder of the view decides when it
    // runs.
    return _accountData.Get([this](AccountData& view) { BuildAccountData(view); });
}

// Fills the view from the account in a fixed order: level and unlock state come first, as the
// dependency part below reads both.
void WeaponData::BuildAccountData(AccountData& view) const {
    Account& account = Account::Instance();
    const bool isTest = LocalSettings::Instance().TestMode();
    view.level = account.GetWeaponLevel(WeaponId());
    // Level 0 stands for a weapon that the account doesn't own.
    view.isUnlocked = view.level > 0;
    view.skinId = account.GetSelectedWeaponSkin(WeaponId());
    view.wasSkinJustChanged = account.WasWeaponSkinJustChanged(WeaponId());
    view.isNew = account.IsNewWeapon(WeaponId());
    view.collectibleWeaponId = account.GetCollectibleWeaponId(WeaponId());
    const CollectibleWeaponData* collectible = CollectibleWeaponIdExtensions::GetData(view.collectibleWeaponId);
    // A collectible variant brings its own model, which takes the place of the weapon's.
    view.geometryId = collectible ? collectible->geometryId : geometryId;

    // Either of two weapons lifts the dependency.
    const bool hasDependency = CanDependOn(unlockDependency);
    // An id that is unset or has no data counts as no dependency, so it can't lock the weapon.
    const bool hasAdditional = CanDependOn(additionalUnlockDependency);
    // Test mode counts as met, which alone is enough to lift the lock by weapon.
    const bool isMet = (hasDependency && account.IsWeaponUnlocked(unlockDependency)) || isTest;
    const bool isAdditionalMet = hasAdditional && account.IsWeaponUnlocked(additionalUnlockDependency);
    // Locked only if a dependency exists and neither is met. With A still locked and B unlocked
    // the result is false; with no dependency at all it is false too.
    const bool isLockedByWeapon = !isMet && (hasDependency || hasAdditional) && !isAdditionalMet;

    // A copy, so that clearing it below leaves the configured rule alone. After the count, a valid
    // rule means one that is still unmet.
    WeaponGradeUnlockDependency gradeRule = gradeUnlockDependency;
    if (gradeRule.IsValid()) {
        // Counts down over unlocked weapons of the same slot and the required grade. With a count
        // of 3 and two such weapons, 1 is missing and the rule stays; a third brings it to 0 and
        // clears the rule.
        int missing = gradeRule.count;
        for (const WeaponData* other : WeaponsDataCollection::Instance().GetItems())
            if (other->slot == slot && other->grade == gradeRule.grade && account.IsWeaponUnlocked(other->WeaponId()))
                --missing;
        if (missing < 1)
            gradeRule = {};
    }

    AccountData::DependencyInfo& info = view.dependencyInfo;
    const bool isAvailable = IsAvaialbleByProgression();
    // An owned weapon or test mode overrules everything else; otherwise any one of the three
    // reasons locks the weapon.
    info.locked = !view.isUnlocked && !isTest && (isLockedByWeapon || !isAvailable || gradeRule.IsValid());
    info.isUnlockDependsOnPlayerProgression = !isAvailable;
    info.requiredPlayerProgressionToUnlock = MinPlayerProgressionToUnlock();
    // Tells whether this particular weapon is still lacking, even if the additional one has
    // already lifted the lock. Whether the weapon is locked has to be read from locked, not from
    // these flags.
    info.weaponDependency = hasDependency && !isMet;
    info.weaponId = unlockDependency;
    info.additionalWeaponDependency = hasAdditional && !isAdditionalMet;
    info.additionalWeaponId = additionalUnlockDependency;
    info.isUpgradeDependsOnPlayerProgression = IsUpgradeDependsOnPlayerProgression(view.level);
    // The required rating is written only when it applies, so it is to be read together with the
    // flag.
    if (info.isUpgradeDependsOnPlayerProgression)
        info.requiredPlayerProgressionToUpgrade = static_cast<int>(MinPlayerProgressionToUpgrade(view.level));
    info.gradeDependency = gradeRule;
    view.modulesIds = account.GetWeaponMountedModules(WeaponId());
    view.hasGreaterWeapon = account.HasGreaterWeaponInClass(*this);
}

bool WeaponData::CanDependOn(Data::WeaponId id) {
    // Checks for data as well as for a valid value: without it, a weapon could wait for another
    // that doesn't exist in the configuration.
    return WeaponIdExtensions::IsValidValue(id) && WeaponIdExtensions::GetData(id);
}

bool WeaponData::ShouldShowEliteGlow() const {
    const AccountData& view = ActualAccountData();
    // Meant for a premium weapon that the player doesn't own yet, and dropped once the account has
    // a greater one in the class.
    return isPremium && !view.isUnlocked && !view.hasGreaterWeapon;
}

bool WeaponData::HasAlert() const {
    const AccountData& view = ActualAccountData();
    // A new weapon raises an alert only once it isn't locked; the grade alert counts regardless of
    // the lock.
    return (!view.dependencyInfo.locked && view.isNew) || HasUnlockGradeAlert();
}

bool WeaponData::HasUnlockGradeAlert() const {
    return !isPremium && UI::AlertManager::HasAlert<UI::WeaponGradeUnlockAlert>(grade, classType);
}

bool WeaponData::IsAvaialbleByProgression() const {
    // A weapon without upgrades is never available. Premium weapons skip the rating requirement,
    // others need the highest rating reached, not the current one.
    return !upgrades.empty() && (isPremium || Account::Instance().MaxReachedRating() >= MinPlayerProgressionToUnlock());
}

bool WeaponData::IsUpgradeDependsOnPlayerProgression(int accountDataLevel) const {
    // Both sides are widened to signed 64 bits, as the requirement is unsigned: in a 32-bit
    // comparison a negative number would turn into a huge one.
    return !upgrades.empty() && std::int64_t{Account::Instance().MaxReachedRating()} <
                                    std::int64_t{MinPlayerProgressionToUpgrade(accountDataLevel)};
}

std::uint32_t WeaponData::MinPlayerProgressionToUpgrade(int accountDataLevel) const {
    // Has to come first, as size() - 1 below would wrap around for an empty list.
    if (upgrades.empty())
        return 0;
    // Levels count from one and indices from zero, so the current level is the index of the next
    // upgrade. With 5 upgrades, level 2 gives index 2, the third entry; level 5 is held at index
    // 4, and a negative level at 0.
    const auto index = std::min(upgrades.size() - 1, static_cast<std::size_t>(std::max(0, accountDataLevel)));
    return upgrades[index].minPlayerRating;
}

int WeaponData::MinPlayerProgressionToUnlock() const {
    return RatingProgressionConfig::Instance().GetRequiredRatingForWeaponGrade(grade);
}

WeaponData::PowerValues WeaponData::GetPower(const Modificators& heroModificators, bool isAccountDataFake,
                                             std::optional<int> heroLevel) const {
    // Takes the variant from the actual account view in either case; isAccountDataFake switches
    // the level, unlock state and modules that the overload below reads.
    return GetPower(CollectibleWeaponIdExtensions::GetData(ActualAccountData().collectibleWeaponId), heroModificators,
                    isAccountDataFake, heroLevel);
}

// Returns the base and what is added to it separately, so that both can be shown. The added part
// covers upgrades as well as modificators.
WeaponData::PowerValues WeaponData::GetPower(const CollectibleWeaponData* collectibleWeapon,
                                             const Modificators& heroModificators, bool isAccountDataFake,
                                             std::optional<int> heroLevel) const {
    const NumericalProperty* property = PowerProperty();
    // Prefers the power property, with its maximum if there is one, then the first upgrade, then
    // 0. The cast drops the fraction: 12.9 becomes 12.
    const int base = property ? static_cast<int>(property->valueMax == 0 ? property->valueMin : property->valueMax)
                     : upgrades.empty() ? 0
                                        : upgrades[0].powerModifier;
    const AccountData& view = isAccountDataFake ? _fakeAccountData : ActualAccountData();
    int added = 0;
    // Starts at 1, as the first level belongs to the base. An unlocked weapon of level 3 adds the
    // entries 1 and 2; a locked one adds entries up to the first that has a price.
    for (std::size_t i = 1; i < upgrades.size(); ++i) {
        // A locked weapon already has the free levels that follow the first.
        if (view.isUnlocked ? static_cast<int>(i) >= view.level
                            : upgrades[i].softPrice != 0 || upgrades[i].hardPrice != 0)
            break;
        added += upgrades[i].powerModifier;
    }

    Modificators modificators;
    const auto append = [&](const auto& list) {
        modificators.insert(modificators.end(), list.begin(), list.end());
    };
    // Modules whose id has no data are passed over.
    for (const Data::ModuleId module : view.modulesIds)
        if (const ModuleData* data = ModuleIdExtensions::GetData(module))
            append(data->modificators);
    if (collectibleWeapon)
        append(collectibleWeapon->modificators);
    // The order is modules, variant, hero. It can matter for the result, as each modificator works
    // on the value that the one before it left.
    append(heroModificators);

    const auto& modificatorAffections = ModulesConfig::Instance().WeaponModuleModificatorAffections();
    const auto affections = modificatorAffections.find(PowerPropertyName());
    // Without affections for the property no modificator can change the power, so upgrades alone
    // make up the added part.
    if (affections == modificatorAffections.end())
        return {base, added};
    // The modificators work on base and upgrades together, and the base is then taken off again.
    // With base 100 and 20 added, a modified value of 132 gives a difference of 32, so the result
    // is 100 and 32.
    const float difference =
        GetModifiedPropertyValue(modificators, affections->second, static_cast<float>(base + added), heroLevel) -
        static_cast<float>(base);
    // Adding a half before the cast rounds a positive difference to the nearest whole number: 31.6
    // becomes 32.
    if (property && property->IsWholeNumberValue())
        return {base, static_cast<int>(difference + 0.5f)};
    // Rounds to hundredths before the cast drops the fraction, so a value just short of a whole
    // number isn't cut down by one: 31.998 gives 32, while 31.6 gives 31.
    return {base, static_cast<int>(std::nearbyint(100 * difference) / 100)};
}

float WeaponData::GetModifiedPropertyValue(const Modificators& modificators, const Modificators& affections,
                                           float value, std::optional<int> heroLevel) {
    const Account& account = Account::Instance();
    // The given hero level wins; without one, the level of the hero in the active preset is used.
    const int level = heroLevel ? *heroLevel : account.GetHeroLevel(account.GetPresetHero(account.ActivePreset()));
    // Matches by pointer, so a modificator counts only if the same object is listed for the
    // property. Those that match but don't hold a single value are passed over. The value is a
    // copy that each match changes in turn.
    for (const AbstractModificator* modificator : modificators)
        for (const AbstractModificator* affection : affections)
            if (modificator == affection)
                if (const auto* single = dynamic_cast<const ISingleValueModificator*>(modificator))
                    single->ModifyDescriptionValue(value, level);
    return value;
}

Engine::Json WeaponData::ExportData() const {
    Engine::Json levels = Engine::Json::Array();
    for (const UpgradeData& upgrade : upgrades) {
        // Add returns a reference to the stored entry, so the fields set below land in the list
        // itself.
        Engine::Json& level = levels.Add(Engine::Json::Object());
        level.Set("gear_score", upgrade.gearScore);
        level.Set("min_player_level", upgrade.minPlayerLevel);
        level.Set("min_player_rating", upgrade.minPlayerRating);
        level.Set("prices", Price::ExportLevelPrices(upgrade.softPrice, upgrade.hardPrice));
    }
    Engine::Json dependencies = Engine::Json::Array();
    // Unset ids are left out, so the list holds no more than two entries and may be empty.
    for (const Data::WeaponId dependency : {unlockDependency, additionalUnlockDependency})
        if (dependency.IsValidValue())
            dependencies.Add(dependency.Value());
    Engine::Json gradeRule = Engine::Json::Object();
    gradeRule.Set("grade", gradeUnlockDependency.grade);
    gradeRule.Set("count", gradeUnlockDependency.count);
    Engine::Json slots = Engine::Json::Array();
    for (const WeaponModuleSlotUnlockDependency& dependency : slotUnlockDependencies) {
        Engine::Json& entry = slots.Add(Engine::Json::Object());
        entry.Set("id", static_cast<int>(dependency.moduleSlotId));
        entry.Set("level", dependency.level);
    }
    Engine::Json json = Engine::Json::Object();
    json.Set("id", id);
    json.Set("is_auxiliary", isAuxiliary);
    json.Set("sale_price", _salePrice.ExportData());
    json.Set("weapon_class", classType.Value());
    // Exports the localization key and not the translated text, unlike the names of modules and
    // collectible variants.
    json.Set("last_name", lastName);
    json.Set("grade", grade);
    json.Set("name", name);
    json.Set("is_premium", isPremium);
    json.Set("kill_reward", killReward);
    json.Set("levels", std::move(levels));
    // A weapon without an asset has no damage type to ask for, so an empty Json value stands in
    // for the number.
    json.Set("damage_type", asset ? Engine::Json(static_cast<int>(asset->DamageType())) : Engine::Json());
    json.Set("unlock_dependency_ids", std::move(dependencies));
    json.Set("grade_dependency", std::move(gradeRule));
    json.Set("upgrade_recycle_compensation", upgradeRecycleCompensation);
    json.Set("slot_required_levels", std::move(slots));
    json.Set("modules_enabled", isModulesEnabled);
    return json;
}

bool WeaponData::ValidateWeaponClass(Slot slot, Data::WeaponClass weaponClass) {
    // Slot None needs no class; a weapon in another slot does.
    return slot == Slot::None || weaponClass.IsValidValue();
}

// Compares each pair once. Two entries for one module slot would give it two required levels, so
// they fail even if the levels are equal.
bool WeaponData::ValidateSlotDependensies(const std::vector<WeaponModuleSlotUnlockDependency>& dependencies) {
    for (std::size_t i = 0; i < dependencies.size(); ++i)
        for (std::size_t j = i + 1; j < dependencies.size(); ++j)
            if (dependencies[i].moduleSlotId == dependencies[j].moduleSlotId)
                return false;
    return true;
}

const std::vector<WeaponData*>& WeaponsDataCollection::GetItems(WeaponData::Slot slot) const {
    if (slot != WeaponData::Slot::Any)
        return _cacheBySlot.GetResult(*this, static_cast<int>(slot));
    // For Any, the shared list is filled anew on each call, primaries first and then secondaries.
    // An earlier result is the same vector, so asking for Any again while looping over it would
    // invalidate the loop's iterators.
    _equippable = _cacheBySlot.GetResult(*this, static_cast<int>(WeaponData::Slot::Primary));
    const auto& secondary = _cacheBySlot.GetResult(*this, static_cast<int>(WeaponData::Slot::Secondary));
    _equippable.insert(_equippable.end(), secondary.begin(), secondary.end());
    return _equippable;
}

// The default comes from the configuration of an empty account, so it changes with that entry and
// not with the order of the weapons.
Data::AbstractData* WeaponsDataCollection::DefaultItem() const {
    return GetItem(EmptyAccountConfig::Instance().defaultWeaponId);
}

Engine::Json WeaponsDataCollection::ExportPrimaryWeaponsData() const {
    return Data::ExportAll(GetPrimaryWeapons(), &WeaponData::ExportData);
}

Engine::Json WeaponsDataCollection::ExportSecondaryWeaponsData() const {
    return Data::ExportAll(GetSecondaryWeapons(), &WeaponData::ExportData);
}

namespace {

// Sets one message for both conditions before checking them, so it doesn't tell which of the two
// failed.
const Data::ContentCheck weaponCheck(+[](const WeaponData& weapon, std::string& message) {
    message = "the weapon's class is missing, or a module slot is unlocked twice";
    return WeaponData::ValidateWeaponClass(weapon.slot, weapon.classType) &&
           WeaponData::ValidateSlotDependensies(weapon.slotUnlockDependencies);
});

const Data::ContentCheck choiceCheck(+[](const WeaponData& weapon, std::string& message) {
    message = "a weapon that players choose needs an asset, a firstName, an iconSprite and upgrades, the first with "
              "its price";
    // Slot None is exempt, as those weapons aren't chosen by players. For the others an empty
    // upgrades list fails, which matters as IsAvaialbleByProgression would keep such a weapon
    // unavailable.
    return weapon.slot == WeaponData::Slot::None ||
           (weapon.asset && !weapon.firstName.empty() && weapon.iconSprite && !weapon.upgrades.empty());
});

// The lambda puts off the call to Instance() until the export is wanted, so setting up this static
// doesn't itself ask for the collection.
const Data::ServerCopy primaryCopy("primary_weapons",
                                   [] { return WeaponsDataCollection::Instance().ExportPrimaryWeaponsData(); });
const Data::ServerCopy secondaryCopy("secondary_weapons",
                                     [] { return WeaponsDataCollection::Instance().ExportSecondaryWeaponsData(); });

} // namespace

} // namespace Game
