/*
 * Describes abilities and their upgrades: what each upgrade changes, how that change reads in the
 * interface, whether the player may have it, and what the server receives. A modifier's type
 * chooses which of its values count, and GetAbsoluteString pairs it with the ability's own value
 * through DisplayOf. The collection finds upgrades and levels by id and index and exports the
 * abilities. The content checks at the end refuse duplicate ids, changes without an amount, and
 * cooldown upgrades that save too little. A new modifier type therefore has to be considered in
 * the Show methods, DisplayOf and GetUpgradeString together.
 */
#include "content/abilities/AbilityData.h"

#include "abilities/AbstractAbility.h"
#include "account/Account.h"
#include "config/ids/IdExtensions.h"
#include "config/ids/IdSource.h"
#include "config/model/ContentCheck.h"
#include "config/model/Export.h"
#include "content/heroes/HeroData.h"
#include "content/look/UIConfig.h"
#include "core/text/Percent.h"
#include "core/text/TextsManager.h"
#include "engine/base/Format.h"
#include "progression/ProgressionConfigs.h"
#include "progression/RatingProgressionConfig.h"
#include "weapons/AbstractWeapon.h"

#include <algorithm>
#include <cmath>

DATA_ID_SOURCE(AbilityId, AbilitiesDataCollection)

namespace Game {

REFLECT(BuffUpgrade, Engine::Reflected, FIELD(type), FIELD(value))
REFLECT(AbilityData::UpgradeModifier, Engine::Reflected, FIELD(type), FIELD(addInt), FIELD(setGO), FIELD(mult),
        FIELD(buffId), FIELD(buffUpgradeString), FIELD(buffAbsoluteString), FIELD(buffAbsoluteUpgradeString),
        FIELD(buffUpgrades))
REFLECT(AbilityData::Upgrade::Level, Engine::NoBase, FIELD(modificators), FIELD(softPrice), FIELD(hardPrice),
        FIELD(minPlayerLevel), FIELD(minPlayerRating))
REFLECT(AbilityData::Upgrade, Engine::NoBase, FIELD(id), FIELD(name), FIELD(upgradeDescription), FIELD(levels))
REFLECT(AbilityData, Data::AbstractData, FIELD(equipmentType), FIELD(classType), FIELD(_abilityFamily), FIELD(asset),
        FIELD(rarity), FIELD(baseGearScore), FIELD(upgradeGearScore), FIELD(minPlayerLevel),
        FIELD(notSuitableClassType), FIELD(notSuitableCauseString), FIELD(price), FIELD(upgrades), FIELD(name),
        FIELD(description), FIELD(recommendationDescription), FIELD(geometryId))
REFLECT(AbilitiesDataCollection, Data::AbstractDataCollection, FIELD(emptyAbilityId))

namespace {

using Modifier = AbilityData::UpgradeModifier;
using Type = Modifier::Type;

// How the interface shows what a type changes, and where the ability's own value comes from.
struct Display {
    // Integer is a count that grows by addInt, Multiplier a value scaled by mult, and Percent a
    // share scaled by mult and written in hundredths. Buff takes texts written in the modifier,
    // and Nothing leaves the text empty.
    enum class Form { Integer, Multiplier, Percent, Buff, Nothing };
    Form form = Form::Nothing;
    float value = 0;
};

// Reads the value from the ability's asset before any upgrade. The change itself isn't applied
// here; GetAbsoluteString puts it beside the value.
Display DisplayOf(Type type, const AbstractAbility& ability) {
    using Form = Display::Form;
    switch (type) {
    case Type::StackCapacityAdd:
        return {Form::Integer, static_cast<float>(ability.StackCount())};
    case Type::MissilesCountAdd:
        return {Form::Integer, static_cast<float>(ability.MissilesCount())};
    case Type::InitalStackCapacityAdd:
        return {Form::Integer, static_cast<float>(ability.InitalStackCount())};
    case Type::ShotsCountAdd:
        return {Form::Integer, static_cast<float>(ability.Missile().MissileShotsCount)};
    case Type::StackCooldownMult:
        return {Form::Multiplier, ability.StackCooldown()};
    case Type::MissileExplodableRadiusMult:
        return {Form::Multiplier, ability.Missile().MissileExplodableRadius};
    case Type::MissileExplodableForceMult:
        return {Form::Multiplier, ability.Missile().MissileExplodableForce};
    case Type::MissileExplodableDamageMult:
        return {Form::Multiplier, ability.Missile().MissileExplodableDamage};
    case Type::MissileActivationRadiusMult:
        return {Form::Multiplier, ability.Missile().MissileActivationRadius};
    case Type::MissileExplodableLogicRadiusMult:
        return {Form::Multiplier, ability.Missile().MissileExplodableLogicRadius};
    case Type::MissileExplodableLogicDurationMult:
        return {Form::Multiplier, ability.Missile().MissileExplodableLogicDuration};
    case Type::WeaponExplodableRadiusMult:
        return {Form::Multiplier, ability.WeaponExplodableRadius()};
    case Type::WeaponExplodableForceMult:
        return {Form::Multiplier, ability.WeaponExplodableForce()};
    case Type::WeaponExplodableDamageMult:
        return {Form::Multiplier, ability.WeaponExplodableDamage()};
    case Type::WeaponPreparationTimeMult:
        return {Form::Multiplier, ability.WeaponPreparationTime()};
    case Type::CooldownMult:
        return {Form::Multiplier, ability.Cooldown()};
    case Type::AfterDeathExplosionDelayMult:
        return {Form::Multiplier, ability.AfterDeathExplosionDelay()};
    case Type::Duration:
        return {Form::Multiplier, ability.Duration()};
    case Type::MissileGasCloudDurationMult:
        return {Form::Multiplier, ability.Missile().MissileGasCloudDuration};
    case Type::MissileGasCloudRadiusMult:
        return {Form::Multiplier, ability.Missile().MissileGasCloudRadius};
    case Type::DrivenObjectChargeTimeMult:
        return {Form::Multiplier, ability.DrivenObjectChargeTime()};
    case Type::DrivenObjectMaxXZSpeedMult:
        return {Form::Multiplier, ability.DrivenObjectMaxXZSpeed()};
    case Type::DroneDetectionRadiusMult:
        return {Form::Multiplier, ability.DetectionRadius()};
    case Type::WeaponRangeMult:
        return {Form::Multiplier, ability.WeaponRange()};
    case Type::MissileLiveDurationMult:
        return {Form::Multiplier, ability.Missile().MissileLiveDuration};
    case Type::RangeWidthMultiplier:
        return {Form::Multiplier, ability.RangeWidthMultiplier()};
    case Type::RangeDistanceMultiplier:
        return {Form::Multiplier, ability.RangeDistanceMultiplier()};
    case Type::ShieldAmountMult:
        return {Form::Multiplier, ability.ReflectionChance()};
    case Type::IncomingDamageMult:
        return {Form::Percent, ability.IncomingDamageMultiplier()};
    case Type::BuffIdSet:
    case Type::BuffUpgrade:
    case Type::AllyBuffDurationMult:
        // A buff has no single number to read from the ability, so the value is unused and the
        // modifier's own texts are shown.
        return {Form::Buff, 0};
    default:
        return {};
    }
}

int Hundredths(float share) {
    // The sign is dropped because callers write their own. By default nearbyint takes halves to
    // the even number: 0.125 gives 12.5 and so 12.
    return static_cast<int>(std::nearbyint(std::abs(share) * 100));
}

std::string WithChange(const std::string& value, std::string_view colorHex, const std::string& change,
                       bool hideUpgrade) {
    return value + " " + (hideUpgrade ? std::string() : Engine::Format("<color={0}>({1})</color>", colorHex, change));
}

} // namespace

// The buff upgrades are held by unique pointers, so the compiler can't copy them and this is
// written by hand. Each gets an object of its own, and empty entries stay empty, which keeps the
// positions. A field added to the modifier or to BuffUpgrade must be added here as well, or copies
// lose it.
AbilityData::UpgradeModifier::UpgradeModifier(const UpgradeModifier& other)
    : type(other.type), addInt(other.addInt), setGO(other.setGO), mult(other.mult), buffId(other.buffId),
      buffUpgradeString(other.buffUpgradeString), buffAbsoluteString(other.buffAbsoluteString),
      buffAbsoluteUpgradeString(other.buffAbsoluteUpgradeString) {
    for (const auto& upgrade : other.buffUpgrades) {
        auto& copy = buffUpgrades.emplace_back(upgrade ? std::make_unique<Game::BuffUpgrade>() : nullptr);
        if (copy) {
            copy->type = upgrade->type;
            copy->value = upgrade->value;
        }
    }
}

bool AbilityData::UpgradeModifier::ShowAddInt() const {
    // amountCheck demands an addInt other than 0 for these types, and ShowMult leaves them out.
    return type == Type::StackCapacityAdd || type == Type::MissilesCountAdd || type == Type::InitalStackCapacityAdd ||
           type == Type::ShotsCountAdd || type == Type::WeaponDamageAdd || type == Type::WeaponClipCapacityAdd;
}

bool AbilityData::UpgradeModifier::ShowSetGO() const {
    return type == Type::MissileExplodableVisualSet || type == Type::MissileGasCloudVisualSet ||
           type == Type::MissileFriendlyGasCloudVisualSet;
}

bool AbilityData::UpgradeModifier::ShowBuff() const {
    return type == Type::BuffIdSet || type == Type::BuffUpgrade || type == Type::BuffAdd;
}

bool AbilityData::UpgradeModifier::ShowMult() const {
    // These three carry no multiplier to fill in, so amountCheck doesn't ask them for one.
    const bool hasNoField = type == Type::Duration || type == Type::HideTargetEffectsFromEnemies ||
                            type == Type::EnableMissileDeactivationOnTargetMarking;
    // Multiplying is what remains when no other group claims a type. A new type that does
    // something else must join one of those groups, or amountCheck will want a mult above 0 for
    // it.
    return !hasNoField && !ShowAddInt() && !ShowSetGO() && !ShowBuff();
}

bool AbilityData::UpgradeModifier::ShowUpgradeValuesOverride() const {
    // For these types the interface shows the modifier's written texts in place of computed
    // numbers. AllyBuffDurationMult is also a multiplier by ShowMult, so it needs both its texts
    // and its mult.
    return type == Type::BuffIdSet || type == Type::BuffUpgrade || type == Type::AllyBuffDurationMult;
}

void AbilityData::UpgradeModifier::Add(const UpgradeModifier& other) {
    // Modifiers of different types can't be merged, and such a call changes nothing.
    if (type != other.type)
        return;
    addInt += other.addInt;
    // Multipliers compound rather than add up: 0.9 joined with 0.9 gives 0.81, a cut of 19 percent
    // and not 20. Additions above are simply summed.
    mult *= other.mult;
    // Texts can't be summed, so the one from other replaces this one unless it is empty. The
    // visual, the buff id and the list of buff upgrades stay as they are.
    for (std::string UpgradeModifier::* text :
         {&UpgradeModifier::buffUpgradeString, &UpgradeModifier::buffAbsoluteString,
          &UpgradeModifier::buffAbsoluteUpgradeString})
        if (!(other.*text).empty())
            this->*text = other.*text;
}

std::string AbilityData::UpgradeModifier::GetUpgradeString(const AbilityData& ability) const {
    switch (type) {
    case Type::StackCapacityAdd:
    case Type::MissilesCountAdd:
    case Type::InitalStackCapacityAdd:
    case Type::ShotsCountAdd:
        return Engine::Format("+{0}", addInt);
    case Type::MissileExplodableVisualSet:
    case Type::MissileGasCloudVisualSet:
        return {};
    case Type::BuffIdSet:
    case Type::BuffUpgrade:
    case Type::AllyBuffDurationMult:
        return buffUpgradeString;
    case Type::IncomingDamageMult: {
        // The change is given in points of the ability's own multiplier, not relative to it. With
        // a base of 0.8 and a mult of 0.75, 0.8 * 0.25 = 0.2 reads as -20 percent. Without an
        // asset the base is 0.
        const float base = ability.asset ? ability.asset->IncomingDamageMultiplier() : 0;
        return Percent(Engine::Format("{0}{1}", mult >= 1 ? "+" : "-", Hundredths(base * (1 - mult))));
    }
    default:
        // The change is relative to the unchanged value: a mult of 0.85 reads as -15 percent and
        // 1.15 as +15. Rounding matters, as 1.15 - 1 in single precision lies just below 0.15 and
        // would be cut to 14.
        return Percent(
            Engine::Format("{0}{1}", std::nearbyint((mult - 1) * 100) > 0 ? "+" : "-", Hundredths(mult - 1)));
    }
}

std::string AbilityData::UpgradeModifier::GetUpgradeString(const AbilityData& ability, std::string_view format) const {
    return Engine::Format(format, GetUpgradeString(ability));
}

std::string AbilityData::UpgradeModifier::GetMultString(std::string_view colorHex, float value, float mult,
                                                        bool hideUpgrade) {
    // The brackets hold the difference, not the new total: a value of 8 with a mult of 0.75 shows
    // 8 and then (-2). The sign comes from mult, so the difference is written without its own.
    return WithChange(TextsManager::Format("{0:0.#}", value), colorHex,
                      TextsManager::Format("{0}{1:0.#}", mult >= 1 ? "+" : "-", std::abs((mult - 1) * value)),
                      hideUpgrade);
}

std::string AbilityData::UpgradeModifier::GetPercentString(std::string_view colorHex, float value, float mult,
                                                           bool hideUpgrade) {
    // Works like GetMultString, but for shares: 0.8 with a mult of 0.75 shows 80 percent and then
    // -20 percent.
    return WithChange(Percent(std::to_string(Hundredths(value))), colorHex,
                      Percent(Engine::Format("{0}{1}", mult >= 1 ? "+" : "-", Hundredths((1 - mult) * value))),
                      hideUpgrade);
}

std::string AbilityData::UpgradeModifier::GetAbsoluteString(const AbilityData& ability, std::string_view colorHex,
                                                            bool hideUpgrade) const {
    // The value to show lives in the asset, so without one there is nothing to write.
    if (!ability.asset)
        return {};
    const Display display = DisplayOf(type, *ability.asset);
    switch (display.form) {
    case Display::Form::Integer:
        return WithChange(Engine::Format("{0}", display.value), colorHex, Engine::Format("+{0}", addInt), hideUpgrade);
    case Display::Form::Multiplier:
        return GetMultString(colorHex, display.value, mult, hideUpgrade);
    case Display::Form::Percent:
        return GetPercentString(colorHex, display.value, mult, hideUpgrade);
    case Display::Form::Buff:
        // A buff's change is drawn in the interface's green, whatever colour the caller passed.
        return WithChange(buffAbsoluteString, UIConfig::Instance().GreenColorHex(), buffAbsoluteUpgradeString,
                          hideUpgrade);
    case Display::Form::Nothing:
        return {};
    }
    return {};
}

bool AbilityData::BelongsToSameFamily(Data::AbilityId other) const {
    return BelongsToSameFamily(AbilityIdExtensions::GetData(other));
}

bool AbilityData::BelongsToSameFamily(const AbilityData* other) const {
    // The check for a valid family comes first because two abilities without a family would
    // otherwise compare as equal. Such an ability belongs with none, not even with itself.
    return _abilityFamily.IsValidValue() && other && other->_abilityFamily == _abilityFamily;
}

bool AbilityData::Upgrade::Level::IsAvailableByPlayerProgression() const {
    // Only the rating is tested here. The level's minPlayerLevel is exported for the server but
    // doesn't count in this answer.
    return Account::Instance().MaxReachedRating() >= minPlayerRating;
}

int AbilityData::MinPlayerRating() const {
    // The requirement isn't stored in the ability: it is looked up in the rating progression, so a
    // change there moves both the local check and the exported value.
    return RatingProgressionConfig::Instance().GetRequiredRatingForAbility(AbilityId());
}

bool AbilityData::IsAvaialbleByPlayerProgression() const {
    return Account::Instance().MaxReachedRating() >= MinPlayerRating();
}

bool AbilityData::HasAlert() const {
    return Account::Instance().IsAbilityUnlocked(AbilityId()) && Account::Instance().IsNewAbility(AbilityId());
}

std::string AbilityData::GetFormatedName() const {
    return UIConfig::GetColorizedString(TextsManager::GetText(name),
                                        UIConfig::Instance().GetRarityColorSet(rarity).color);
}

const AbilityData::AccountData& AbilityData::ActualAccountData() const {
    // The function fills the view from the account. It appends upgrades without clearing the list,
    // so it needs a view that starts empty.
    return _accountData.Get([this](AccountData& view) {
        Account& account = Account::Instance();
        for (const Upgrade& upgrade : upgrades)
            view.upgrades.push_back({upgrade.id, account.GetAbilityUpgradeLevel(AbilityId(), upgrade.id)});
        view.isUnlocked = account.IsAbilityUnlocked(AbilityId());
        view.isNew = account.IsNewAbility(AbilityId());
        view.summaryLevel = account.GetAbilitySummaryLevel(AbilityId());
        view.wasUpgraded = account.WasAbilityUpgraded(AbilityId());
        // The first value is true while the rating is still too low, the second is the rating that
        // is needed.
        view.dependencyInfo = {!IsAvaialbleByPlayerProgression(), MinPlayerRating()};
    });
}

Engine::Json AbilityData::ExportData() const {
    Engine::Json list = Engine::Json::Array();
    for (const Upgrade& upgrade : upgrades) {
        Engine::Json levels = Engine::Json::Array();
        for (const Upgrade::Level& level : upgrade.levels) {
            Engine::Json& entry = levels.Add(Engine::Json::Object());
            entry.Set("min_player_level", level.minPlayerLevel);
            entry.Set("min_player_rating", level.minPlayerRating);
            // A level's price list leaves out a currency that costs 0, so a level that costs
            // nothing has an empty list.
            entry.Set("prices", Price::ExportLevelPrices(level.softPrice, level.hardPrice));
        }
        Engine::Json& entry = list.Add(Engine::Json::Object());
        entry.Set("id", upgrade.id);
        entry.Set("levels", std::move(levels));
    }
    Engine::Json json = Engine::Json::Object();
    json.Set("id", id);
    json.Set("is_auxiliary", isAuxiliary);
    // The ability's own name field is the key of a displayed text and hides the one inherited from
    // the engine's object. The server gets the inherited one, which needs the full qualification.
    json.Set("name", Engine::Object::name);
    json.Set("ability_class", classType.Value());
    // An ability without an asset still has the key, with an empty Json value.
    json.Set("damage_type", asset ? Engine::Json(static_cast<int>(asset->DamageType())) : Engine::Json());
    json.Set("base_gear_score", baseGearScore);
    json.Set("upgrade_gear_score", upgradeGearScore);
    json.Set("min_player_level", minPlayerLevel);
    json.Set("min_player_rating", MinPlayerRating());
    json.Set("is_hero_ability", IsUniqueHeroAbility());
    json.Set("price", price.ExportData());
    json.Set("upgrades", std::move(list));
    return json;
}

// Upgrades are found by id, and GetAbilityUpgrade stops at the first match, so a second one with
// the same id could never be reached. Each is compared with those before it, and message is
// written only on failure.
bool AbilityData::ValidateUpgrades(std::string& message) const {
    for (std::size_t i = 0; i < upgrades.size(); ++i)
        for (std::size_t j = 0; j < i; ++j)
            if (upgrades[i].id == upgrades[j].id) {
                message = Engine::Format("Upgrades contains more than one item with {0} id", upgrades[i].id);
                return false;
            }
    return true;
}

AbilitiesDataCollection::CacheByUniqueAbility::Map
AbilitiesDataCollection::CacheByUniqueAbility::FindAllResults(const AbilitiesDataCollection&, Data::HeroId&) const {
    Map map;
    // Ids listed by a hero whose ability type is something else are passed over, even if the list
    // is filled.
    for (const HeroData* hero : HeroesDataCollection::Instance().GetPlayableOperators())
        if (hero->abilityType == HeroData::AbilityType::UniqueAbility)
            for (const Data::AbilityId ability : hero->uniqueAbilityIds)
                map.emplace(ability, hero->HeroId());
    return map;
}

// Takes the upgrade's id, not its position. The result points into the ability's own list and
// holds only while that list isn't changed; an unknown ability or upgrade gives null.
const AbilityData::Upgrade* AbilitiesDataCollection::GetAbilityUpgrade(Data::AbilityId id, int upgradeId) const {
    const AbilityData* ability = GetItem(id);
    if (!ability)
        return nullptr;
    const auto found = std::find_if(ability->upgrades.begin(), ability->upgrades.end(),
                                    [&](const AbilityData::Upgrade& upgrade) { return upgrade.id == upgradeId; });
    return found == ability->upgrades.end() ? nullptr : &*found;
}

const AbilityData::Upgrade::Level* AbilitiesDataCollection::GetAbilityUpgradeLevel(Data::AbilityId id, int upgradeId,
                                                                                   int level) const {
    const AbilityData::Upgrade* upgrade = GetAbilityUpgrade(id, upgradeId);
    // The level is an index from 0: with three levels 0 to 2 are found, while 3 or -1 gives null.
    return upgrade && level >= 0 && static_cast<std::size_t>(level) < upgrade->levels.size()
               ? &upgrade->levels[static_cast<std::size_t>(level)]
               : nullptr;
}

Data::AbstractData* AbilitiesDataCollection::DefaultItem() const {
    return GetItem(EmptyAccountConfig::Instance().defaultAbilityId);
}

Engine::Json AbilitiesDataCollection::ExportData() const {
    // This is a copy of the list, so appending the heroes' unique abilities below leaves the
    // collection's own list alone. Items of neither kind aren't exported.
    std::vector<AbilityData*> abilities = GetItems(AbilityData::EquipmentType::IsEquippable);
    const auto& unique = GetItems(AbilityData::EquipmentType::IsUniqueHeroAbility);
    abilities.insert(abilities.end(), unique.begin(), unique.end());
    return Data::ExportAll(abilities, &AbilityData::ExportData);
}

namespace {

// The plus sign turns the lambda into a plain function pointer. Types that neither add nor
// multiply pass without a number.
const Data::ContentCheck amountCheck(+[](const AbilityData::UpgradeModifier& change, std::string& message) {
    message = "it needs how much it adds or multiplies";
    return change.ShowAddInt() ? change.addInt != 0 : !change.ShowMult() || change.mult > 0;
});
const Data::ContentCheck upgradesCheck(+[](const AbilityData& ability, std::string& message) {
    return ability.ValidateUpgrades(message);
});

// Whichever of its two times is the longer one decides when it can be used again.
const Data::ContentCheck soonerCheck(+[](const AbilityData& ability, std::string& message) {
    using Type = AbilityData::UpgradeModifier::Type;
    for (const AbilityData::Upgrade& upgrade : ability.upgrades) {
        if (!ability.asset || upgrade.levels.empty())
            continue;
        float pause = ability.asset->Cooldown(), refill = ability.asset->StackCooldown();
        const float usual = std::max(pause, refill);
        bool changesOthers = false;
        // Only the last level's modifiers are applied to the usual times; earlier levels aren't
        // examined.
        for (const auto& change : upgrade.levels.back().modificators)
            if (change->type == Type::CooldownMult)
                pause *= change->mult;
            else if (change->type == Type::StackCooldownMult)
                refill *= change->mult;
            else
                changesOthers = true;
        // With times of 10 and 20 s the usual wait is 20 s. Halving the first leaves the wait at
        // 20 s and fails, while a mult of 0.8 on the second gives 16 s, below the limit of 18 s,
        // and passes.
        const float best = std::max(pause, refill);
        // An upgrade that also changes something else is let through, since its worth doesn't rest
        // on the cooldown alone.
        if (changesOthers || best < 0.9f * usual)
            continue;
        message = Engine::Format("with the last level of upgrade {0} it is ready after {1:0.#} s instead of {2:0.#} s: "
                                 "it must save more than a tenth",
                                 upgrade.id, best, usual);
        // Stops at the first upgrade that fails, so the message names one at a time.
        return false;
    }
    return true;
});

const Data::ServerCopy abilitiesCopy("abilities", Data::Export<AbilitiesDataCollection>);

} // namespace

} // namespace Game
