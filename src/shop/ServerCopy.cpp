// What the shop gives the server's copy of the configuration.

#include "account/Rewards.h"
#include "config/ids/IdExtensions.h"
#include "config/model/Export.h"
#include "content/PurchaseProductId.h"
#include "engine/base/Format.h"
#include "progression/quests/QuestsPoolData.h"
#include "shop/ItemsList.h"
#include "shop/RewardDoublerSettings.h"
#include "shop/RouletteData.h"
#include "shop/VipRewardsData.h"
#include "shop/VipShopData.h"
#include "shop/offers/MetaOffersConfig.h"
#include "shop/products/Advertisements.h"
#include "shop/products/Bonuses.h"
#include "shop/products/CurrencyPacks.h"
#include "shop/products/EventShopData.h"
#include "shop/products/GachaKitData.h"
#include "shop/products/GoodsSetData.h"
#include "shop/products/HeroShards.h"
#include "shop/products/Intel.h"
#include "shop/products/KitSet.h"
#include "shop/products/PassProducts.h"
#include "shop/products/RewardSquareData.h"
#include "shop/products/StarterKit.h"
#include "social/clan/ActiveClanSale.h"

#include <stdexcept>

namespace Game {

using Data::ExportRecord;
using Data::ExportValue;
using Engine::Json;

namespace {

// JSON's null, for a key that stays in its record without a value. Objects of one source file are
// initialized in the order they are written, so it exists before the copies at the end, whose
// functions use it.
const Json none = nullptr;

// Sets of kits, sets of a hero's shards and packs of currency share this shape, so a key changed
// here changes in kit_sets, hero_shards and combo_currency_packs alike.
Json ExportPack(int amount, const Price& basePrice, const Price& salePrice) {
    return ExportRecord({{"amount", amount}, {"base_price", basePrice}, {"sale_price", salePrice}});
}

} // namespace

// At most one id is added, and the type decides which: a binding to a kit gets kit_id, but neither
// hero_id nor product_placement_id. Other types go out with the modifier_id alone, so a value left
// in a field that the type doesn't use isn't sent.
Json ModifierBinding::ExportData() const {
    Json json = ExportRecord({{"type", type}, {"modifier_id", modifierId}});
    if (type == Type::Kit)
        json.Set("kit_id", kitId.Value());
    else if (type == Type::HeroShards)
        json.Set("hero_id", heroId.Value());
    else if (type == Type::CustomKit)
        json.Set("product_placement_id", productPlacementId.Value());
    return json;
}

// Turns the sign from the configuration into a word: > becomes gt, < becomes lt and = becomes eq.
// The check has to come first, since the last branch below takes whatever is left for equality. A
// sign such as >= throws instead of going out as eq.
std::string OfferCondition::ExportOperation() const {
    if (operation != ">" && operation != "<" && operation != "=")
        throw std::invalid_argument("Unknown operation " + operation);
    return operation == ">" ? "gt" : operation == "<" ? "lt" : "eq";
}

// Sends only the fields that belong to the condition's type. Each case returns, so the end is
// reached only by a type that no case names. That throws with the type's number, and the server
// doesn't get a condition without its limits. A new type therefore needs a case here.
Json OfferCondition::ExportData() const {
    // Lays the keys of one case over a record that already holds the type, so the cases needn't
    // repeat it.
    const auto with = [this](std::initializer_list<Data::ExportedValue> values) {
        return ExportRecord(values, ExportRecord({{"type", type}}));
    };
    switch (type) {
    case Type::HeroShardsLeftToRarity:
        return with({{"rarity", rarity}, {"count", count}});
    case Type::HeroShardsCount:
        return with({{"hero_id", heroId}, {"min_count", minCount}, {"max_count", maxCount}});
    // Besides these two only HeroLevelShardsCount calls ExportOperation, so a wrong sign in a
    // condition of another type doesn't stop the export.
    case Type::TotalHeroShardsCount:
    case Type::ModulesCount:
        return with({{"rarity", rarity}, {"count", count}, {"operation", ExportOperation()}});
    case Type::DanceComboCount:
        return with({{"count", count}, {"event_day_index", eventDayIndex}, {"gameplay_event_id", gameplayEventId}});
    // weaponGrade goes out as grade here but as weapon_grade under ModulesInWeapons, so the two
    // can't share a key. The damage type is sent as its number.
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
    throw std::invalid_argument(
        Engine::Format("Unknown value {0} of OfferCondition.Type (type)", static_cast<int>(type)));
}

Json Offer::ExportData() const {
    std::vector<int> groups = buyerGroupIds;
    // An offer that names no groups is for all of them, and the list is written out in full: with
    // groups 1, 2 and 3 configured, an empty list goes out as [1, 2, 3]. A group added to the
    // configuration later joins such offers at the next export. An offer that names its groups is
    // sent as it is.
    if (groups.empty())
        for (const auto& group : BuyerClassificationConfig::Instance()->buyerGroups)
            groups.push_back(group.id);
    // Keeps the key and sends null where a limit is switched off. A number left in the field then
    // can't pass for a limit, and 0 remains a real value.
    const auto onlyIf = [](bool isSet, int value) {
        return isSet ? Json(value) : none;
    };
    // The timestamps and the lifetime exclude each other: with isTimeLimited set the start and the
    // end are numbers and lifetime is null, without it the other way round. The two bounds of the
    // event currency are likewise either both numbers or both null.
    return ExportRecord({{"id", id},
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

Json BuyerClassificationConfig::BuyerGroupInfo::ExportData() const {
    return ExportRecord({{"id", id}, {"money_spent", moneySpent}});
}

// What players get.

Json Item::ExportData() const {
    using enum Meta::KitRewardType;
    // The record grows in three steps: the type and weight that each item has, then the keys that
    // say which thing it is, then the range for kinds that come in amounts. HeroShards of 10 to 20
    // get hero_id, min_value and max_value, while a Hero gets hero_id alone. The using above hides
    // classes of the same names, so ItemsList and HeroShards mean kinds of reward in this
    // function.
    Json json = ExportRecord({{"type", type}, {"weight", weight}});
    // ExportRecord returns a new record with the values laid over the old one, so the result has
    // to be assigned back or the keys would be lost.
    const auto add = [&json](std::initializer_list<Data::ExportedValue> values) {
        json = ExportRecord(values, json);
    };
    switch (type) {
    // Only the id of the inner list is written, not its items, so lists may refer to one another
    // without the export following them in circles.
    case ItemsList:
        add({{"items_list_id", itemsList}});
        break;
    case Weapon:
        add({{"weapon_id", weaponId}});
        break;
    case Ability:
        add({{"ability_id", abilityId}});
        break;
    case Hero:
    case HeroShards:
        add({{"hero_id", heroId}});
        break;
    // These name a rarity instead of one certain thing. The four numbers after it are passed on as
    // they are, and nothing here computes with them.
    case WeaponSkinShards:
    case AvatarShards:
    case HeroRarityShards:
        add({{"rarity", rarity},
             {"fullness_multiplier", fullnessMultiplier},
             {"fullness_power", fullnessPower},
             {"fullness_addition", fullnessAddition},
             {"divider_power", dividerPower}});
        break;
    case HeroSkinShards:
    case HeroSkin:
        add({{"hero_skin_id", heroSkinId}});
        break;
    case WeaponSkin:
        add({{"weapon_skin_id", weaponSkinId}});
        break;
    case Avatar:
        add({{"avatar_id", avatarId}});
        break;
    case Emotion:
        add({{"emotion_id", emotionId}});
        break;
    case Hat:
        add({{"hat_id", hatId}});
        break;
    // The type is given a second time, as module_schemes, and replaces the one from the top of the
    // function. That works only because the record already exists when these values are laid over
    // it.
    case Intels:
        add({{"type", "module_schemes"}, {"rarity", rarity}});
        break;
    case CollectibleWeapon:
        add({{"collectible_id", collectibleWeaponId}});
        break;
    case CompetitionPoints:
        add({{"competition_type", competitionType}});
        break;
    case AvatarFrameLevelup:
        add({{"avatar_frame_id", avatarFrameId}});
        break;
    case RewardPassRow:
        add({{"reward_pass_id", rewardPassId}, {"row_id", rewardPassRowId}});
        break;
    case ClanShopItem:
        add({{"clan_shop_item_id", clanShopItemId}});
        break;
    // Kinds such as the currencies need no id and have no case. They still get their range below
    // if they are among the counted ones.
    default:
        break;
    }
    // The range is sent by kind alone. A kind that isn't listed goes out without it whatever
    // minValue and maxValue hold, so a new kind that comes in amounts has to be added here, and to
    // the switch as well if it has an id.
    constexpr Meta::KitRewardType counted[] = {
        SoftCurrency,         HardCurrency,      WeaponSkinShards, HeroSkinShards, AvatarShards,      HeroShards,
        WeaponSkin,           HeroRarityShards,  EventCurrency,    Intels,         ClanPassPoints,    ClanPoints,
        ClanMissionsProgress, ClanPointDoublers, ClanCurrency,     VipCurrency,    CompetitionPoints,
    };
    if (std::ranges::find(counted, type) != std::end(counted))
        add({{"min_value", minValue}, {"max_value", maxValue}});
    return json;
}

Json ItemsList::ExportData() const {
    return ExportRecord({{"id", id}, {"result_count", resultCount}, {"items", items}});
}

Json RewardDoublerSettings::ExportData() const {
    return ExportRecord({{"reward_type", _rewardType},
                         {"allowed_to_double_reward_types", _allowedToDoubleRewardTypes},
                         {"allowed_on_active_club_pass", _allowedOnActiveClubPassSubscription},
                         {"soft_currency", _softCurrencyValue}});
}

Json RouletteData::PeriodicTimer::ExportData() const {
    return ExportRecord({{"recovery_period", recoveryPeriod}});
}

Json RouletteData::RechargableTimer::ExportData() const {
    return ExportRecord({{"recovery_period", recoveryPeriod}, {"recharge_period", rechargePeriod}});
}

Json RouletteData::Roulette::ExportData() const {
    return ExportRecord({{"items_list_id", itemsListId},
                         {"first_successes_count", firstSuccessesCount},
                         {"default_chance", defaultChance},
                         {"energy_decrement", energyDecrement},
                         {"max_energy", maxEnergy},
                         {"match_result_coefficients", matchResultCoefficients},
                         {"periodic_timers", periodicTimers},
                         {"rechargable_timers", rechargableTimers}});
}

Json RouletteData::EventBonusItem::ExportData() const {
    const int ids[] = {_heroSkinId.Value(), _hatId.Value(), 0, _collectibleWeaponId.Value(), _weaponSkinId.Value()};
    return ExportRecord(
        {{"type", _itemType}, {"multiplier", _multiplier}, {"id", ids[static_cast<std::size_t>(_itemType)]}});
}

Json RouletteData::ExportData() const {
    return ExportRecord({{"id", id},
                         {"roulettes", roulettes},
                         {"premium_roulettes", premiumRoulettes},
                         {"event_bonus_items", _eventBonusItems}});
}

// What is sold.

Json ProductPlacement::ExportAnalyticsData() const {
    // This second record goes out for placements of whatever class, beside the one that describes
    // the sale. The layer is sent by its enumerator's name, so renaming the enumerator changes the
    // exported value.
    return ExportRecord({{"id", id},
                         {"name", name},
                         {"monetization_layer", Engine::EnumName(_productLayer._layer)},
                         {"monetization_sublayer", _productLayer._sublayer}});
}

Json Kit::ExportData() const {
    return ExportRecord({{"id", id},
                         {"enabled", EnabledForMeta()},
                         {"items_list_id", KitItemsListId()},
                         {"base_price", BasePrice()},
                         {"sale_price", SalePrice()},
                         {"max_redundancy", _maxRedundancy},
                         {"purchases_limit", _purchasesLimit},
                         {"sale_pass_id", SalePassId}});
}

// A modifier brings a list and a sale price but no base price, so that key is left out rather than
// sent as null.
Json KitModifier::ExportData() const {
    return ExportRecord(
        {{"id", id}, {"enabled", Enabled()}, {"items_list_id", KitItemsListId()}, {"sale_price", SalePrice()}});
}

Json CustomKitModifier::ExportData() const {
    return ExportRecord({{"id", id}, {"enabled", Enabled()}});
}

Json KitSet::Set::ExportData() const {
    return ExportPack(quantity, basePrice, salePrice);
}

// One list of items serves all sizes. The sets differ only in quantity and prices, so the list's
// id stands once beside them.
Json KitSet::ExportData() const {
    return ExportRecord({{"id", id}, {"enabled", EnabledForMeta()}, {"items_list_id", _itemsListId}, {"sets", _sets}});
}

// Gives a bare value instead of a record: the rarity for a pool that goes by rarity, otherwise the
// list of ids. The array weapon_skin_pools may hold both sorts, and only the sort of value tells
// them apart.
Json StarterKit::WeaponSkinRewardPool::ExportData() const {
    return type == RewardPoolType::ByRarity ? ExportValue(weaponSkinRarity) : ExportValue(weaponSkinIds);
}

// Keeps to the same rule as the weapon skins' pool, so avatar_pools may be mixed in the same way.
Json StarterKit::AvatarRewardPool::ExportData() const {
    return type == RewardPoolType::ByRarity ? ExportValue(avatarRarity) : ExportValue(avatarIds);
}

Json StarterKit::ExportData() const {
    // A part is missing only from the kit of the opposite type, so a type that is neither Weapon
    // nor Hero has both. A Hero kit sends its hero_rarity, and null for weapon_grade and
    // weapon_is_premium.
    const bool hasHero = _kitType != KitType::Weapon, hasWeapon = _kitType != KitType::Hero;
    // weapon_type doesn't follow the kit's type as the other weapon keys do. It looks only at
    // _weaponType: None gives null, and another value gives its exported name with _weapon added.
    return ExportRecord(
        {{"id", id},
         {"enabled", EnabledForMeta()},
         {"hero_rarity", hasHero ? ExportValue(_heroRarity) : none},
         {"weapon_type",
          _weaponType == WeaponType::None ? none : Json(ExportValue(_weaponType).AsString() + "_weapon")},
         {"weapon_grade", hasWeapon ? Json(_weaponGrade) : none},
         {"weapon_is_premium", hasWeapon ? Json(_isWeaponPremium) : none},
         {"weapon_skin_pools", _weaponSkinRewardPools},
         {"avatar_pools", _avatarRewardPools},
         {"additional_rewards_list_id", _additionalRewardsListId},
         {"base_price", _basePrice},
         {"sale_price", _salePrice},
         {"purchases_limit", _purchasesLimit}});
}

Json GachaKitData::ExportData() const {
    return ExportRecord({{"id", id},
                         {"rewards", rewards},
                         {"limit_free_purchases", limitFreePurchases},
                         {"base_price", BasePrice()},
                         {"sale_price", SalePrice()}});
}

Json RewardPassKit::ExportData() const {
    return ExportRecord({{"id", id},
                         {"enabled", EnabledForMeta()},
                         {"items_list_id", KitItemsListId()},
                         {"base_price", BasePrice()},
                         {"sale_price", SalePrice()},
                         {"reward_pass_id", _rewardPassDataId}});
}

// A cell without an _analyticsKit sends 0 as its placement, not null, so 0 can't serve as the id
// of a real placement here.
Json RewardSquareData::RewardSquareCell::ExportData() const {
    return ExportRecord({{"id", _id},
                         {"base_price", basePrice},
                         {"sale_price", salePrice},
                         {"rewards", _rewards},
                         {"dependency_ids", dependencyIds},
                         {"product_placement_id", _analyticsKit ? _analyticsKit->id : 0}});
}

Json RewardSquareData::ExportData() const {
    return ExportRecord({{"id", id}, {"cells", _rewardCells}, {"reward_pass_id", _rewardPassDataId}});
}

// There is no id, since the collection holds one such kit and hands it out by a getter of its own.
// The copy sends this record by itself, not in a list.
Json RandomAdsKit::ExportData() const {
    return ExportRecord({{"required_views", _adsCount},
                         {"repeat_period", _watchTimeout},
                         {"soft_currency_reward", _adRewardCurrency},
                         {"items_list_id", _itemsListId}});
}

// The rarity is all that tells one set from another. The sets of several Intel placements are
// joined into one list, and neither the placement's id nor its enabled state goes with them.
Json IntelSet::ExportData() const {
    return ExportRecord({{"rarity", rarity}, {"base_price", basePrice}, {"sale_price", salePrice}});
}

Json HeroShards::Set::ExportData() const {
    return ExportPack(quantity, basePrice, salePrice);
}

// The record goes by the hero, without the placement's own id, and the copy is sorted by the same
// heroId. The method isn't const, which is why the export helpers below loop over pointers to
// records that aren't const either.
Json HeroShards::ExportData() {
    return ExportRecord({{"hero_id", heroId}, {"enabled", EnabledForMeta()}, {"sets", Sets()}});
}

Json OverrideShardsSet::ExportData() const {
    // A price counts only if the override is switched on and a currency is chosen. Otherwise null
    // is sent, which differs from a price of 0. The pointer lets one expression give either the
    // price or nothing.
    const bool hasPrice = _overridePrice && _salePrice.type != Meta::Currency::None;
    return ExportRecord({{"amount", Quantity()}, {"sale_price", hasPrice ? &_salePrice : nullptr}});
}

Json ShardsModifier::ExportData() const {
    return ExportRecord({{"id", id}, {"enabled", Enabled()}, {"sets", _sets}});
}

Json ComboCurrencyPack::CurrencyPack::ExportData() const {
    return ExportPack(currencyValue, basePrice, salePrice);
}

// Three offers stand in one record: each pack carries prices of its own, and the base_price and
// sale_price at this level are for both packs together.
Json ComboCurrencyPack::ExportData() const {
    return ExportRecord({{"id", id},
                         {"enabled", EnabledForMeta()},
                         {"currency", currencyType},
                         {"first_pack", _firstPack},
                         {"second_pack", _secondPack},
                         {"base_price", bothPacksBasePrice},
                         {"sale_price", bothPacksSalePrice}});
}

// Some keys differ from the names of their fields: _cooldown goes out as time_shift and
// _kitItemsListId as items_list_id. Renaming a field leaves the export alone, renaming a key
// doesn't.
Json PiggyBankData::ExportData() const {
    return ExportRecord({{"id", id},
                         {"enabled", EnabledForMeta()},
                         {"base_price", _basePrice},
                         {"sale_price", _salePrice},
                         {"capacity", _capacity},
                         {"items_list_id", _kitItemsListId},
                         {"currency_multiplier", _currencyMultiplier},
                         {"time_shift", _cooldown},
                         {"min_rating", _minRating}});
}

// There is a single price, sent as base_price, and no sale_price goes with it.
Json BattlePassPoints::ExportData() const {
    return ExportRecord({{"id", id}, {"enabled", EnabledForMeta()}, {"base_price", price}, {"points", points}});
}

// Gives an array, not a record, with one entry for each name of the product. A product with two
// names gives two entries with the same price and placement id. If the product isn't found the
// array is empty, so the pass is missing from subscriptions without an error. ExportJoined puts
// the arrays of several passes into one.
Json ClubPass::ExportData() const {
    Json list = Json::Array();
    if (const PurchaseProductId* product = ProductIdExtensions::GetData(price.ProductId()))
        for (const std::string& name : product->ProductIds())
            list.Add(ExportRecord({{"id", name}, {"usd_price", price.Value()}, {"product_placement_id", id}}));
    return list;
}

Json SalePass::ExportData() const {
    return ExportRecord({{"id", id}, {"event_currency_threshold", _currencyThreshold}});
}

Json BonusProduct::ExportData() const {
    return ExportRecord({{"id", id},
                         {"kit_count_threshold", _buyThreshold},
                         {"item_list_id", _itemsList},
                         {"required_kit_ids", _relatedProducts}});
}

Json FirstPurchaseBonus::ExportData() const {
    return ExportRecord({{"id", id}, {"items_list_id", itemsListId}, {"ab_test_requirement", abTestEntityData}});
}

// The price is sent even when availableForFree is set. Both stand side by side, and neither
// replaces the other here.
Json GoodsSetData::Goods::ExportData() const {
    return ExportRecord(
        {{"id", id}, {"available_for_free", availableForFree}, {"item_list_pairs", rewards}, {"price", price}});
}

Json GoodsSetData::ExportData() const {
    return ExportRecord({{"id", id}, {"to_send", _toSend}, {"event_shop_id", _eventShopId}, {"goods", _goods}});
}

// Shops with rules of their own.

namespace {

// How an event's shop changes what players get elsewhere.
Json ExportModifiers(const Json& purchase, int adsReward, const Json& questRewards) {
    // Fixes the four keys in one place, so that the shops differ in values and not in shape. An
    // event shop has no tree of dependencies, hence the type none. VipShopData puts its tree under
    // the same key.
    return ExportRecord({{"dependency_modifier", ExportRecord({{"type", "none"}})},
                         {"purchase_modifier", purchase},
                         {"instant_ads_reward", adsReward},
                         {"quest_rewards", questRewards}});
}

} // namespace

// Makes an object keyed by the product's name, so that a reward is found by what was bought. A
// product with several names gets the same reward under each, and a reward whose product isn't
// found is left out. The caller chooses the currency: event shops pass event_currency and the VIP
// copy passes vip_currency.
Json VipRewardsData::ExportData(std::string_view rewardType) const {
    Json json = Json::Object();
    for (const EventCurrencyReward& reward : _rewards)
        if (const PurchaseProductId* product = ProductIdExtensions::GetData(reward.productId))
            for (const std::string& name : product->ProductIds()) {
                // Writes a fixed reward in the form of an items list. The lowest and highest
                // values are equal and one result is drawn from one item, so a reward of 50 is 50
                // each time, and the weight has nothing to compete with.
                const Json item = ExportRecord(
                    {{"type", rewardType}, {"min_value", reward.value}, {"max_value", reward.value}, {"weight", 1.0}});
                json.Set(name, ExportRecord({{"result_count", 1}, {"items", std::vector{item}}}));
            }
    return json;
}

Json EventShopDataConfig::ExportData() const {
    const VipRewardsData* rewards = _eventCurrencyRewards.Rewards();
    // This kind of shop changes only what purchases give: the reward for advertisements is 0 and
    // the quests' list is empty. Without a rewards table the type stays real_purchase_reward, with
    // an empty object of rewards.
    return ExportModifiers(
        ExportRecord({{"type", "real_purchase_reward"},
                      {"rewards", rewards ? rewards->ExportData("event_currency") : Json::Object()}}),
        0, Json::Array());
}

Json NewYearEventShopDataConfig::ExportData() const {
    // Lays its own advertisement and quest rewards over the base's 0 and empty list, and keeps the
    // purchase and dependency modifiers. The base is called by its class's name, as a plain call
    // would run this method again without end.
    return ExportRecord({{"instant_ads_reward", EventCurrencyRewards().AdsKitRewardValue()},
                         {"quest_rewards", EventCurrencyRewards().ExportQuestRewards()}},
                        EventShopDataConfig::ExportData());
}

Json EventShopData::ExportData() const {
    // Without a configuration the shop still sends all four keys with values that change nothing,
    // so modifiers is a full record in both cases.
    const Json modifiers = _eventShopDataConfig ? _eventShopDataConfig->ExportData()
                                                : ExportModifiers(ExportRecord({{"type", "none"}}), 0, Json::Array());
    return ExportRecord({{"id", id}, {"modifiers", modifiers}});
}

Json VipShopTree::ExportData() const {
    Json nodes = Json::Array();
    for (const VipShopTreeNode& node : _nodes) {
        // The dependencies are wrapped in VipShopNodeId and are unpacked here to plain numbers.
        // Only the node form uses this list; the kit form sends node.kitDependencies.
        std::vector<int> dependencies;
        for (const VipShopTreeNode::VipShopNodeId& dependency : node.nodeDependencies)
            dependencies.push_back(dependency.id);
        // IsKitBased() is asked of the whole tree, so its nodes share one form, and it agrees with
        // the type written at the end. A node of a kit tree has neither a price nor a list, only
        // the ids of kits, while a node of the other tree carries both itself.
        nodes.Add(IsKitBased() ? ExportRecord({{"kit_id", node.kitId},
                                               {"alternative_kit_id", node.alternativeKitId},
                                               {"dependency_kit_ids", node.kitDependencies},
                                               {"dependency_type", node.dependencyType}})
                               : ExportRecord({{"node_id", node.id},
                                               {"dependency_node_ids", dependencies},
                                               {"dependency_type", node.dependencyType},
                                               {"items_list_id", node.kitItemsListId},
                                               {"alternative_list_id", node.alternativeKitItemsListId},
                                               {"price", node.price}}));
    }
    return ExportRecord({{"type", IsKitBased() ? "kit_tree" : "node_tree"}, {"nodes", nodes}});
}

Json VipShopData::CurrencyConversion::ExportData() const {
    return ExportRecord({{"type", Price::ExportPriceType(_type)}, {"value", _value}, {"reward_limit", _rewardLimit}});
}

Json VipShopData::ExportData() const {
    // The visual data may be absent, and both signs are then empty strings, not null. The tree
    // exports itself under dependency_modifier together with its type.
    return ExportRecord(
        {{"id", id},
         {"dependency_modifier", _vipShopTree},
         {"vip_currency_rate", _spendingCurrencyToVipConversion},
         {"remaining_vip_currency_compensation", _earningRewardCurrencyFromRemainedVipCurrency},
         {"currency_sign", _visualData ? _visualData->currencySign : ""},
         {"remained_vip_converted_currency_sign", _visualData ? _visualData->remainedVipCovertedCurrencySign : ""}});
}

namespace {

// The records of one class in their stored order.
template <class Collection, class Record>
Json Export() {
    // Starts as an array, so a collection without such records gives an empty list and not null.
    Json list = Json::Array();
    for (Record* record : Collection::Instance()->template GetItems<Record>())
        list.Add(record->ExportData());
    return list;
}

// The same by their ids, or by another value.
template <class Collection, class Record, auto Key = &Record::id>
Json ExportSorted() {
    // Held by value, since the next line reorders it.
    auto records = Collection::Instance()->template GetItems<Record>();
    // Key is a pointer to a member, which the sort reads through each record's pointer, so the
    // records themselves aren't moved. The sort isn't stable: records with equal keys may come in
    // either order, and the output is settled only while the keys differ.
    std::ranges::sort(records, {}, Key);
    Json list = Json::Array();
    for (Record* record : records)
        list.Add(record->ExportData());
    return list;
}

// For records that give several.
template <class Record>
Json ExportJoined(auto&& exportRecord) {
    // The results of all records land in one flat list. Two passes with two and three entries give
    // five entries, not two arrays, and a record that gives none leaves no trace.
    Json list = Json::Array();
    for (const Record* record : ProductPlacementCollection::Instance()->GetItems<Record>()) {
        // Kept in a variable so that it lives as long as the loop over its items.
        const Json entries = exportRecord(*record);
        for (const Json& entry : entries.Items())
            list.Add(entry);
    }
    return list;
}

using Placements = ProductPlacementCollection;
using Modifiers = ProductPlacementModifierCollection;

// Pairs the name of each part with the function that builds it. The templates serve where a class
// has one record for each object; the lambdas serve where one object gives several, where there is
// only one object, or where the values come from elsewhere. The array must stay below the
// templates and none, which its functions use.
const Data::ServerCopy copies[] = {
    {"kits", ExportSorted<Placements, Kit>},
    {"custom_kits", ExportSorted<Placements, StarterKit>},
    {"subscriptions",
     [] {
         return ExportJoined<ClubPass>([](const ClubPass& pass) { return pass.ExportData(); });
     }},
    {"hero_shards", ExportSorted<Placements, HeroShards, &HeroShards::heroId>},
    {"combo_currency_packs", Export<Placements, ComboCurrencyPack>},
    {"intels",
     [] {
         // Sets() already gives several sets for one placement, so exporting it as a value yields
         // the array that ExportJoined takes apart.
         return ExportJoined<Intel>([](const Intel& intel) { return ExportValue(intel.Sets()); });
     }},
    {"sale_passes", ExportSorted<Placements, SalePass>},
    {"bonuses", ExportSorted<Placements, BonusProduct>},
    {"first_purchase_bonuses", Export<Placements, FirstPurchaseBonus>},
    {"random_ads_kit",
     [] {
         return ExportValue(Placements::Instance()->GetRandomAdsKit());
     }},
    {"kit_sets", Export<Placements, KitSet>},
    {"piggy_banks", Export<Placements, PiggyBankData>},
    {"battle_pass_points", Export<Placements, BattlePassPoints>},
    {"reward_pass_kits", ExportSorted<Placements, RewardPassKit>},
    {"gacha_kits", Export<Placements, GachaKitData>},
    {"goods_sets", Export<Placements, GoodsSetData>},
    {"analytics",
     [] {
         // GetItems is called without a class here, so placements of all classes go into one list,
         // through the method of their common base.
         return Data::ExportAll(Placements::Instance()->GetItems(), &ProductPlacement::ExportAnalyticsData);
     }},
    {"kit_modifiers", ExportSorted<Modifiers, KitModifier>},
    {"custom_kit_modifiers", ExportSorted<Modifiers, CustomKitModifier>},
    {"hero_shards_modifiers", ExportSorted<Modifiers, ShardsModifier>},
    {"reward_squares", Export<RewardSquareDataCollection, RewardSquareData>},
    {"item_lists", ExportSorted<ItemsListCollection, ItemsList>},
    {"offers", ExportSorted<OfferCollection, Offer>},
    {"buyer_groups",
     [] {
         return ExportValue(BuyerClassificationConfig::Instance()->buyerGroups);
     }},
    {"event_shops", Export<EventShopDataCollection, EventShopData>},
    {"vip_shops", Export<VipShopDataCollection, VipShopData>},
    {"vip_rewards",
     [] {
         // Only the first shop's rewards are sent, so those of a second shop wouldn't reach the
         // server by this copy. The empty list has to be tested before front(), which may not be
         // called on it.
         const auto& shops = VipShopDataCollection::Instance()->GetItems<VipShopData>();
         const VipRewardsData* rewards = shops.empty() ? nullptr : shops.front()->VipRewardsData();
         // Without a shop or its rewards the whole part is null, unlike the empty object that an
         // event shop sends for missing rewards.
         return rewards ? rewards->ExportData("vip_currency") : none;
     }},
    {"quest_reward_doublers",
     [] {
         // The settings have no id of their own, so the pool's id is laid over their record and
         // says which quests the doubler belongs to.
         Json list = Json::Array();
         for (const QuestsPoolData* pool : QuestsPoolsDataCollection::Instance()->GetItems<QuestsPoolData>())
             list.Add(ExportRecord({{"id", pool->id}}, pool->RewardDoublerSettings().ExportData()));
         return list;
     }},
    {"roulettes", Export<RouletteDataCollection, RouletteData>},
};

} // namespace

} // namespace Game
