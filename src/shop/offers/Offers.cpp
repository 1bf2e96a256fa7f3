/*
 * Turns the configured offers into the records that the server works with, and finds the placement
 * that a modifier binding is about. Offer::ExportData builds the outer record, with triggers,
 * conditions and bindings inside it; OfferCondition and ModifierBinding have an ExportData of
 * their own that writes only the values their type uses. A condition with an unknown type or
 * operation throws instead of giving a record.
 */
#include "shop/offers/Offers.h"

#include "config/ids/IdExtensions.h"
#include "config/ids/IdSource.h"
#include "config/model/Export.h"
#include "engine/base/Format.h"
#include "engine/reflect/Needed.h"
#include "shop/offers/MetaOffersConfig.h"
#include "shop/products/Kits.h"

// Both kinds of id lead to the same collection, so server offers and reminders lie side by side in
// it; MetaOffersConfig gets the reminders back out by their class.
DATA_ID_SOURCE(OfferId, OfferCollection)
DATA_ID_SOURCE(ProductReminderId, OfferCollection)

#include <stdexcept>

namespace Game {

REFLECT(ModifierBinding, Engine::NoBase, FIELD(type), FIELD(kitId), FIELD(heroId), FIELD(productPlacementId),
        FIELD(modifierId))
REFLECT(AbstractOffer, Data::AbstractData, FIELD(enabled), FIELD(weight), FIELD(cooldown), FIELD(minPlayerLevel),
        FIELD(maxPlayerLevel, Engine::Needed), FIELD(buyerGroupIds), FIELD(popupCooldown), FIELD(offersContext))
REFLECT(Offer::OfferAnalyticsParam, Engine::NoBase, FIELD(key), FIELD(value))
REFLECT(OfferCondition, Engine::NoBase, FIELD(type), FIELD(heroId), FIELD(rarity), FIELD(count), FIELD(minCount),
        FIELD(maxCount), FIELD(operation), FIELD(eventDayIndex), FIELD(gameplayEventId), FIELD(weaponGrade),
        FIELD(weaponIsPremium), FIELD(maxWeaponsCount), FIELD(moduleRarity), FIELD(minModulesCount), FIELD(isInClan),
        FIELD(heroLevel), FIELD(weaponType), FIELD(damageType), FIELD(minRating), FIELD(maxRating))
REFLECT(Offer, AbstractOffer, FIELD(triggers, Engine::NoPatch), FIELD(conditions, Engine::NoPatch),
        FIELD(ignoreHiddenConditions), FIELD(minInstallTime), FIELD(maxInstallTime, Engine::Needed), FIELD(slotIds),
        FIELD(isEventCurrencyLimited), FIELD(minEventCurrency), FIELD(maxEventCurrency), FIELD(isTimeLimited),
        FIELD(limitStartTimestamp), FIELD(limitEndTimestamp), FIELD(lifetime), FIELD(modifierBindingCooldown),
        FIELD(bindings, Engine::Needed), FIELD(afterPurchaseCooldown), FIELD(abTestEntityData),
        FIELD(_offerAnalyticsParams))
REFLECT(ProductReminder, AbstractOffer, FIELD(productPlacementId, Engine::Needed))
REFLECT(OfferCollection, Data::AbstractDataCollection)

Data::PPID ModifierBinding::GetProductPlacementId() const {
    // Only one of the three ids counts, depending on the type. A kit is asked for its placement,
    // hero shards are looked up by hero, and a custom kit already names the placement itself.
    switch (type) {
    case Type::Kit: {
        const Kit* kit = KitIdExtensions::GetData(kitId);
        return kit ? kit->ProductPlacementId() : Data::PPID();
    }
    case Type::HeroShards:
        return ProductPlacementCollection::Instance().GetShardsId(heroId);
    case Type::CustomKit:
        return productPlacementId;
    }
    // Reached only when type holds a number outside the enum, since each case returns.
    return {};
}

Engine::Json ModifierBinding::ExportData() const {
    // The id goes under a key that depends on the type, and ids left over from another type stay
    // out. A HeroShards binding for hero 7 with modifier 3 gives type, modifier_id 3 and hero_id
    // 7, even if kitId is set as well.
    Engine::Json json = Data::ExportRecord({{"type", type}, {"modifier_id", modifierId}});
    if (type == Type::Kit)
        json.Set("kit_id", kitId.Value());
    else if (type == Type::HeroShards)
        json.Set("hero_id", heroId.Value());
    else if (type == Type::CustomKit)
        json.Set("product_placement_id", productPlacementId.Value());
    return json;
}

std::string OfferCondition::ExportOperation() const {
    // Checked here because the operation is free text in the config: \">=\" throws, while the
    // default \"=\" becomes \"eq\". Only the condition types that export an operation get here, so
    // for the others its text doesn't matter.
    if (operation != ">" && operation != "<" && operation != "=")
        throw std::invalid_argument("Unknown operation " + operation);
    return operation == ">" ? "gt" : operation == "<" ? "lt" : "eq";
}

Engine::Json OfferCondition::ExportData() const {
    // Each case adds its own values to a record that already holds the type, so a new case needs
    // to list only what is special to it.
    const auto with = [this](std::initializer_list<Data::ExportedValue> values) {
        return Data::ExportRecord(values, Data::ExportRecord({{"type", type}}));
    };
    switch (type) {
    case Type::HeroShardsLeftToRarity:
        return with({{"rarity", rarity}, {"count", count}});
    case Type::HeroShardsCount:
        return with({{"hero_id", heroId}, {"min_count", minCount}, {"max_count", maxCount}});
    // These types share a case because they need the same values; what sets them apart for the
    // reader is the exported type alone.
    case Type::TotalHeroShardsCount:
    case Type::ModulesCount:
        return with({{"rarity", rarity}, {"count", count}, {"operation", ExportOperation()}});
    case Type::DanceComboCount:
        return with({{"count", count}, {"event_day_index", eventDayIndex}, {"gameplay_event_id", gameplayEventId}});
    case Type::WeaponGradeMatch:
        return with({{"grade", weaponGrade},
                     {"is_premium", weaponIsPremium},
                     {"weapon_type", weaponType},
                     {"damage_type", static_cast<int>(damageType)}});
    case Type::HeroMatch:
    case Type::HeroInPreset:
        return with({{"hero_id", heroId}});
    case Type::HeroCountByRarity:
    case Type::ModuleCountByRarity:
        return with({{"rarity", rarity}, {"min_count", minCount}});
    case Type::IntelsCount:
        return with({{"rarity", rarity}, {"min_count", minCount}, {"max_count", maxCount}});
    case Type::ModulesInWeapons:
        return with({{"weapon_grade", weaponGrade},
                     {"max_weapons_count", maxWeaponsCount},
                     {"module_rarity", moduleRarity},
                     {"min_modules_count", minModulesCount}});
    case Type::ClanState:
        return with({{"is_in_clan", isInClan}});
    case Type::HeroLevelShardsCount:
        return with(
            {{"hero_id", heroId}, {"hero_level", heroLevel}, {"count", count}, {"operation", ExportOperation()}});
    case Type::Rating:
        return with({{"min_rating", minRating}, {"max_rating", maxRating}});
    }
    // The switch has no default, so compilers can warn when a new type lacks a case. A number
    // outside the enum ends up here and throws, so that no condition goes out with its type alone.
    throw std::invalid_argument(
        Engine::Format("Unknown value {0} of OfferCondition.Type (type)", static_cast<int>(type)));
}

Engine::Json Offer::ExportData() const {
    std::vector<int> groups = buyerGroupIds;
    // An offer that names no groups is meant for all of them, and the list is written out in full:
    // with groups 1, 2 and 3 configured, an empty list is exported as 1, 2, 3. This works on a
    // copy, so buyerGroupIds stays empty and a group added later is included in the next export.
    if (groups.empty())
        for (const auto& group : BuyerClassificationConfig::Instance().buyerGroups)
            groups.push_back(group.id);
    // Gives an empty Json value for a limit that is switched off, so that a number left in the
    // config isn't taken for a live one.
    const auto onlyIf = [](bool isSet, int value) {
        return isSet ? Engine::Json(value) : Engine::Json();
    };
    // Lifetime and the two limit timestamps exclude each other: a time-limited offer exports its
    // start and end but an empty lifetime, any other offer the reverse. The popup cooldown, the
    // contexts and the analytics parameters are not part of the record; the first two are used by
    // the client in MetaOffersConfig when it shows popups.
    return Data::ExportRecord({{"id", id},
                               {"enabled", enabled},
                               {"weight", weight},
                               {"ignore_hidden_conditions", ignoreHiddenConditions},
                               {"min_player_level", minPlayerLevel},
                               {"max_player_level", maxPlayerLevel},
                               {"buyer_group_ids", groups},
                               {"min_install_time", minInstallTime},
                               {"max_install_time", maxInstallTime},
                               {"triggers", triggers},
                               {"slot_ids", slotIds},
                               {"cooldown", cooldown},
                               {"after_purchase_cooldown", afterPurchaseCooldown},
                               {"is_event_currency_limited", isEventCurrencyLimited},
                               {"min_event_currency", onlyIf(isEventCurrencyLimited, minEventCurrency)},
                               {"max_event_currency", onlyIf(isEventCurrencyLimited, maxEventCurrency)},
                               {"is_time_limited", isTimeLimited},
                               {"limit_start_timestamp", onlyIf(isTimeLimited, limitStartTimestamp)},
                               {"limit_end_timestamp", onlyIf(isTimeLimited, limitEndTimestamp)},
                               {"lifetime", onlyIf(!isTimeLimited, lifetime)},
                               {"modifier_binding_cooldown", modifierBindingCooldown},
                               {"modifier_bindings", bindings},
                               {"ab_test_requirement", abTestEntityData},
                               {"conditions", conditions}});
}

namespace {

// The collection also holds reminders, hence the explicit Offer here; ProductReminder declares no
// ExportData.
const Data::ServerCopy offersCopy("offers", Data::ExportSorted<OfferCollection, Offer>);

} // namespace

} // namespace Game
