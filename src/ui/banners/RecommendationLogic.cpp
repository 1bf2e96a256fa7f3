/*
 * Collects what the player may want next and draws one thing of it by weighted chance. Gear() and
 * Offers() build a fresh list from the account, the configuration and the schedule, and a
 * RecommendationLogic holds a function of that form as its source. For a product, RuleOf says
 * whether its kind is recommended at all, and Of gives its weight and price. OnAccountChange has
 * to come first, as it alone fills the list; PeakNewRecommendation then draws from that list
 * without asking the source again. Draw picks a currency before it picks a thing.
 */
#include "ui/banners/RecommendationLogic.h"

#include "account/Account.h"
#include "config/ids/IdExtensions.h"
#include "content/weapons/ModuleData.h"
#include "core/util/RandomUtils.h"
#include "progression/PlayerProgressionConfig.h"
#include "progression/passes/PassInfo.h"
#include "progression/schedule/ScheduleConfig.h"
#include "progression/teasers/BannerData.h"
#include "shop/VipShopData.h"
#include "shop/offers/RecommendationsConfig.h"
#include "shop/products/Bonuses.h"
#include "shop/products/EventShopData.h"
#include "shop/products/GachaKitData.h"
#include "shop/products/HeroShards.h"
#include "shop/products/KitSet.h"
#include "shop/products/PassProducts.h"
#include "shop/products/RewardSquareData.h"
#include "shop/products/StarterKit.h"
#include "ui/loadout/WeaponModuleViews.h"
#include "ui/loadout/WeaponsScreen.h"

#include <algorithm>
#include <numeric>

namespace Game::UI {

namespace {

using Meta::Currency;

// The weight of a whole currency in the first step of Draw, whatever the number of things that
// cost it. Any currency not named here, real money among them, counts as a real purchase.
float CurrencyWeight(Currency currency) {
    const RecommendationsConfig& config = RecommendationsConfig::Instance();
    return currency == Currency::Soft    ? config.softCurrencyRecomnendationWeight
           : currency == Currency::Hard  ? config.hardCurrencyRecommendationWeight
           : currency == Currency::Event ? config.eventCurrencyRecommendationWeight
           : currency == Currency::Vip   ? config.vipCurrencyRecommendationWeight
                                         : config.realPurchaseRecommendationWeight;
}

// The weights of single things within one currency. Whatever isn't Soft, Hard or Vip gets the
// event set.
const RecommendationsConfig::RecommendationWeights& Weights(Currency currency) {
    const RecommendationsConfig& config = RecommendationsConfig::Instance();
    return currency == Currency::Soft   ? config.softCurrencyRecommendationWeights
           : currency == Currency::Hard ? config.hardCurrencyRecommendationWeights
           : currency == Currency::Vip  ? config.vipCurrencyRecommendationWeights
                                        : config.eventCurrencyRecommendationWeights;
}

// The first whose share a random number falls into.
template <class Weight>
std::size_t DrawIndex(std::size_t count, Weight weightOf) {
    // Weights 1, 3 and 6 give a total of 10. A random 3.5 leaves 2.5 after the first and -0.5
    // after the second, so index 1 is drawn. The weights needn't add up to 1.
    float total = 0;
    for (std::size_t i = 0; i < count; ++i)
        total += weightOf(i);
    float left = Utils::RandomUtils::Next(total, Engine::Random::Looks());
    for (std::size_t i = 0; i < count; ++i)
        if ((left -= weightOf(i)) <= 0)
            return i;
    // Reached when rounding leaves a rest after the last share, or when count is 0. Draw uses the
    // result as an index at once, so it must not come here with an empty list.
    return 0;
}

// False for an empty list, so a weapon without blockers is never held back.
bool IsAnyUnlocked(const std::vector<Data::WeaponId>& weapons) {
    return std::ranges::any_of(weapons, [](Data::WeaponId id) { return Account::Instance().IsWeaponUnlocked(id); });
}

// Depends on the account alone and not on a weapon, so Gear calls it once before its loop and
// AddModules picks from the result for each weapon.
std::vector<const ModuleData*> ModulesToBuy() {
    // One price holds for all modules, but it is paid in the intel of the module's rarity. At a
    // price of 100, exactly 100 of that intel is enough.
    const int price = ModulesConfig::Instance().weaponModulePriceValueInIntels;
    const Account& account = Account::Instance();
    std::vector<const ModuleData*> modules;
    for (const ModuleData* module : ModulesDataCollection::Instance().GetItems())
        if (!account.IsWeaponModuleUnlocked(module->ModuleId()) && account.GetIntelCount(module->rarity) >= price &&
            WeaponModuleView::AreDependenciesUnlocked(*module))
            modules.push_back(module);
    return modules;
}

// Looks through every column of the module trees that belong to the weapon class. The module is
// found by its pointer, not by its id.
bool IsFor(const ModuleData* module, Data::WeaponClass weaponClass) {
    return std::ranges::any_of(ModulesConfig::Instance().weaponModuleSlots, [&](const auto& slot) {
        return slot.weaponClass == weaponClass && std::ranges::any_of(slot.moduleTree, [&](const auto& column) {
                   return std::ranges::find(column.modules, module) != column.modules.end();
               });
    });
}

// The same module may be added for several weapons, once for each that can take it. These entries
// differ in their weapon, so they don't count as equal.
void AddModules(std::vector<Recommendation>& list, const WeaponData& weapon,
                const std::vector<const ModuleData*>& modules) {
    const int level = weapon.ActualAccountData().level;
    // A weapon that can't use modules, or is at level 0, goes through an empty list. The choice
    // makes a temporary vector, which the loop keeps alive until it ends.
    for (const ModuleData* module : weapon.CanUseModules() && level > 0 ? modules : std::vector<const ModuleData*>()) {
        const auto slot = std::ranges::find(weapon.slotUnlockDependencies, module->slot,
                                            &WeaponData::WeaponModuleSlotUnlockDependency::moduleSlotId);
        // A slot that opens at level 5 is closed to a weapon at level 4 and open at 5. A module
        // whose slot isn't among the weapon's dependencies is left out.
        if (slot != weapon.slotUnlockDependencies.end() && slot->level <= level && IsFor(module, weapon.classType))
            list.push_back(
                {.weight = RecommendationsConfig::Instance().GetModuleRecommendationWeightByRarity(module->rarity),
                 .price = Price(Price::ConvertItemRarityToIntelType(module->rarity),
                                ModulesConfig::Instance().weaponModulePriceValueInIntels),
                 .weapon = &weapon,
                 .module = module});
    }
}

// Adds at most one entry: to buy the weapon at level 0, or else to take its next upgrade.
void AddWeapon(std::vector<Recommendation>& list, const WeaponData& weapon) {
    const auto& account = weapon.ActualAccountData();
    // Also the index of the next step: upgrades[0] belongs to the purchase, upgrades[3] to the
    // upgrade of a weapon at level 3.
    const std::size_t level = account.isUnlocked ? static_cast<std::size_t>(account.level) : 0;
    // The size has to be tested first, since upgrades[level] is read at the end of this condition.
    // With 10 upgrades, level 9 still has a step ahead, and level 10 has none.
    if (level >= weapon.upgrades.size() || weapon.HideBuyLabel() || account.dependencyInfo.locked ||
        account.dependencyInfo.isUpgradeDependsOnPlayerProgression ||
        PlayerProgressionConfig::Instance().GetLevel(Account::Instance().Experience()) <
            static_cast<int>(weapon.upgrades[level].minPlayerLevel))
        return;
    const Price price = WeaponsScreen::PriceOf(weapon, level > 0);
    // A price of 0 or less is no purchase to recommend, even though the player could pay it.
    if (price.Value() <= 0 || !price.IsAffordable())
        return;
    const RecommendationsConfig::RecommendationWeights& weights = Weights(price.type);
    list.push_back({.weight = level > 0 ? weights.weaponUpgradeWeight : weights.weaponBuyWeight,
                    .price = price,
                    .weapon = &weapon});
}

// The nodes carry a weight but no price, so Draw groups them under the type of a default Price,
// together with the e-mail entry.
void AddVipNodes(std::vector<Recommendation>& list) {
    const VipShopData& shop = VipShopData::CurrentInstance();
    if (!shop.IsValid())
        return;
    const std::int64_t currency = Account::Instance().GetVipShop(shop.VipShopId()).currency;
    for (const VipShopTreeNode* node : shop.VipShopTree().GetAllAvailableToPurchaseNodes(currency))
        list.push_back(
            {.weight = Weights(Currency::Vip).vipTreeNodeWeight, .vipShop = &shop, .vipNodeId = node->Key()});
}

// The largest first, and no more than are wanted of each group.
void Append(std::vector<Recommendation>& all, std::vector<Recommendation> group,
            float (*order)(const Recommendation&)) {
    // The limit holds for each call, so weapons, modules and VIP nodes can't push each other out
    // of the list.
    const auto size = static_cast<std::size_t>(RecommendationsConfig::Instance().recommendationsSelectionSize);
    std::vector<Recommendation> sorted;
    // Sorting by the negated order puts the largest first: 300, 500, 300 becomes 500, 300, 300.
    // upper_bound places equals behind those already there, so they keep the order in which they
    // came.
    for (const Recommendation& one : group)
        sorted.insert(std::ranges::upper_bound(sorted, -order(one), {},
                                               [order](const Recommendation& other) { return -order(other); }),
                      one);
    // The minimum makes sure that this only ever shortens the list and never fills it up with
    // empty entries.
    sorted.resize(std::min(sorted.size(), size));
    all.insert(all.end(), sorted.begin(), sorted.end());
}

// How the price and the kind of a product count; nothing for what the player can't pay.
std::optional<Recommendation> Of(ProductPlacement& product) {
    // Goes with a currency where only the currency matters: Draw reads nothing of a price but its
    // type. These prices don't pass through priced, so nobody asks whether the player can afford
    // them.
    constexpr int anyPrice = 2147483647;
    const RecommendationsConfig& config = RecommendationsConfig::Instance();
    // Virtual prices must be affordable, while real ones only have to be valid, as the account
    // can't tell what the player is able to pay in money.
    const auto priced = [&](const Price& price) -> std::optional<Recommendation> {
        if (!price.IsValid() || (price.IsVirtual() && !price.IsAffordable()))
            return std::nullopt;
        // With a multiplier of 1.5, a kit of weight 2 counts as 3 while a modifier is on it.
        const float factor = product.GetModifier() ? config.salePurchaseRecommendationMultiplier : 1;
        // What costs the one currency counts by the other's weights.
        const float weight = !price.IsVirtual()             ? config.realPurchaseRecommendationWeight
                             : price.type == Currency::Soft ? config.hardCurrencyRecommendationWeights.kitBuyWeight
                             : price.type == Currency::Hard ? config.softCurrencyRecommendationWeights.kitBuyWeight
                                                            : config.eventCurrencyRecommendationWeights.kitBuyWeight;
        return Recommendation{.weight = factor * weight, .price = price};
    };
    // The first cast that fits decides, so the order matters for a product that is of several of
    // these types. This one and the next have no price and are offered whatever the player owns.
    if (dynamic_cast<const GachaKitData*>(&product))
        return Recommendation{.weight = config.gachaKitWeight};
    if (dynamic_cast<const RewardSquareKitData*>(&product))
        return Recommendation{.weight = config.rewardSquareWeight};
    if (const auto* kit = dynamic_cast<const AbstractKit*>(&product))
        return priced(Price::GetActualPrice(kit->BasePrice(), kit->SalePrice()));
    if (const auto* kit = dynamic_cast<const StarterKit*>(&product))
        return priced(Price::GetActualPrice(kit->BasePrice(), kit->SalePrice()));
    if (const auto* pass = dynamic_cast<const ClubPass*>(&product))
        return Recommendation{.weight = config.realPurchaseRecommendationWeight, .price = pass->price};
    // Stands for all its sets with the price of the first. Without sets it falls through to the
    // tests below, since front() needs at least one.
    if (auto* shards = dynamic_cast<HeroShards*>(&product); shards && !shards->Sets().empty())
        return Recommendation{
            .weight = config.realPurchaseRecommendationWeight,
            .price = Price::GetActualPrice(shards->Sets().front().basePrice, shards->Sets().front().salePrice)};
    if (auto* kits = dynamic_cast<KitSet*>(&product); kits && !kits->Sets().empty())
        return Recommendation{.weight = config.realPurchaseRecommendationWeight,
                              .price = kits->Sets().front().basePrice};
    if (dynamic_cast<const FirstPurchaseBonus*>(&product))
        return Recommendation{.weight = config.firstPurchaseBonusWeight, .price = Price(Currency::Event, anyPrice)};
    if (dynamic_cast<const HeroAnnouncement*>(&product))
        return Recommendation{.weight = config.hardCurrencyRecommendationWeight,
                              .price = Price(Currency::Hard, anyPrice)};
    if (dynamic_cast<const BonusProduct*>(&product))
        return Recommendation{.weight = config.eventCurrencyRecommendationWeight, .price = Price(Currency::Event, 0)};
    if (dynamic_cast<const BlackFriday*>(&product) || dynamic_cast<const SalePass*>(&product))
        return Recommendation{.weight = config.eventCurrencyRecommendationWeight,
                              .price = Price(Currency::Event, anyPrice)};
    // The weight stays 0 here unless Offers replaces it with the one from customProductPlacements.
    return Recommendation{}; // as likely as the configuration says
}

// In the square, or then behind it.
bool IsSomethingLeftInSquare() {
    // Only a passed square has its reward pass looked up. Something is left while the square isn't
    // passed, while there is no such pass or it isn't passed, or while it still has rewards to
    // claim.
    const RewardSquareData& square = RewardSquareData::CurrentInstance();
    const RewardPassInfo* behind =
        square.IsPassed() ? Account::Instance().GetRewardPassInfo(square.RewardPassDataId()) : nullptr;
    return !behind || !behind->passed || behind->HasReadyToClaimRewards();
}

// Which of the kinds it is; none for what is never recommended.
RecommendationsConfig::RecommendationRules RuleOf(ProductPlacement& product) {
    using Rules = RecommendationsConfig;
    // As in Of, the first cast that fits decides. A product that ends up with None can still be
    // offered through customProductPlacements, where this function isn't asked.
    if (const auto* draw = dynamic_cast<const GachaKitData*>(&product)) {
        // No record on the account means that nothing has been drawn yet, so the kit still counts.
        const auto* owned = Account::Instance().GetGachaKit(draw->GachaKitId());
        return owned && owned->AllPurchased() ? Rules::None : Rules::GachaKits;
    }
    if (dynamic_cast<const RewardSquareKitData*>(&product))
        return IsSomethingLeftInSquare() ? Rules::RewardSquareKits : Rules::None;
    if (dynamic_cast<const IClubPass*>(&product))
        return Account::Instance().IsClubPassActive() ? Rules::None : Rules::ClubPass;
    if (const auto* kit = dynamic_cast<const Kit*>(&product)) {
        // The currency of the price as it is now, so a sale in another currency moves the kit to
        // that currency's rule.
        const Currency currency = Price::GetActualPrice(kit->BasePrice(), kit->SalePrice()).type;
        if (kit->IsPurchasesLimitExceeded() || kit->TabId() == ShopTab::None)
            return Rules::None;
        return currency == Currency::Soft    ? Rules::SoftCurrencyKits
               : currency == Currency::Hard  ? Rules::HardCurrencyKits
               : currency == Currency::Event ? Rules::EventCurrencyKits
               : currency == Currency::Real  ? Rules::RealKits
                                             : Rules::None;
    }
    // Shards come up only while a modifier is on them.
    if (dynamic_cast<const HeroShards*>(&product))
        return product.GetModifier() ? Rules::HeroShards : Rules::None;
    return dynamic_cast<const KitSet*>(&product)               ? Rules::KitSets
           : dynamic_cast<const StarterKit*>(&product)         ? Rules::CustomStarterKits
           : dynamic_cast<const SalePass*>(&product)           ? Rules::SalePasses
           : dynamic_cast<const FirstPurchaseBonus*>(&product) ? Rules::FirstPurchaseBonus
                                                               : Rules::None;
}

} // namespace

// Products and banners are the same whatever their weight and price, so a sale doesn't replace the
// one shown. For everything else both must match: a weapon that goes from 500 to 400 is another
// recommendation.
bool Recommendation::operator==(const Recommendation& other) const {
    return weapon == other.weapon && module == other.module && vipShop == other.vipShop &&
           vipNodeId == other.vipNodeId && product == other.product && banner == other.banner &&
           isEmail == other.isEmail && (product || banner || (weight == other.weight && price == other.price));
}

void RecommendationLogic::OnAccountChange() {
    _recommendations = _source();
    // Draws when there is nothing yet or when the present one is missing from the new list.
    // Otherwise _current and _isNew stay untouched.
    if (!_current || !std::ranges::count(_recommendations, *_current))
        PeakNewRecommendation();
}

void RecommendationLogic::PeakNewRecommendation() {
    const Recommendation* drawn = Draw();
    // Has to be worked out before _current is overwritten. An empty _current differs from anything
    // drawn, so the first draw is new; getting the same thing again isn't.
    _isNew = drawn && _current != *drawn;
    if (drawn)
        _current = *drawn;
    else
        _current.reset();
}

// Two steps keep a currency with many things from crowding out the others: with equal currency
// weights, one thing for Hard comes up as often as three for Soft together. The result points into
// _recommendations and holds until the list is filled again.
const Recommendation* RecommendationLogic::Draw() const {
    std::vector<Currency> currencies;
    for (const Recommendation& one : _recommendations)
        if (!std::ranges::count(currencies, one.price.type))
            currencies.push_back(one.price.type);
    if (currencies.empty())
        return nullptr;
    const Currency currency =
        currencies[DrawIndex(currencies.size(), [&](std::size_t i) { return CurrencyWeight(currencies[i]); })];
    std::vector<const Recommendation*> group;
    for (const Recommendation& one : _recommendations)
        if (one.price.type == currency)
            group.push_back(&one);
    // The present one counts 0 here: with weights 2, 3 and 5, the first being shown, the others
    // have 3 and 5 chances in 8. If it is alone in its currency, DrawIndex still returns 0 and it
    // is drawn again.
    return group[DrawIndex(group.size(), [&](std::size_t i) { return _current == *group[i] ? 0 : group[i]->weight; })];
}

std::vector<Recommendation> RecommendationLogic::Gear() {
    std::vector<Recommendation> weapons, modules, vipNodes, all;
    // Comes before the level check, so a player too new for the loadout can still be reminded, and
    // of nothing else.
    if (!Account::Instance().EmailRegistered())
        all.push_back({.isEmail = true});
    const PlayerProgressionConfig& progression = PlayerProgressionConfig::Instance();
    if (progression.GetLevel(Account::Instance().Experience()) < progression.MinLevelForLoadout())
        return all;
    const std::vector<const ModuleData*> modulesToBuy = ModulesToBuy();
    for (const WeaponData* weapon : WeaponsDataCollection::Instance().GetEquippableWeapons()) {
        // One unlocked blocker keeps back the weapon and its modules alike. Which list counts
        // depends on whether the weapon itself is unlocked.
        if (IsAnyUnlocked(weapon->ActualAccountData().isUnlocked ? weapon->upgradeRecommendationBlockers
                                                                 : weapon->buyRecommendationBlockers))
            continue;
        AddModules(modules, *weapon, modulesToBuy);
        AddWeapon(weapons, *weapon);
    }
    AddVipNodes(vipNodes);
    // Weapons go by the bare number of their price, whatever the currency, and modules by their
    // weight. VIP nodes all rank 0 and so keep the shop's order, of which the first few remain.
    Append(all, weapons, [](const Recommendation& one) { return static_cast<float>(one.price.Value()); });
    Append(all, modules, [](const Recommendation& one) { return one.weight; });
    Append(all, vipNodes, [](const Recommendation&) { return 0.0f; });
    return all;
}

std::vector<Recommendation> RecommendationLogic::Offers() {
    const RecommendationsConfig& config = RecommendationsConfig::Instance();
    const std::vector<Data::PPID> restricted = config.GetRestrictedProductPlacementIds();
    std::vector<Recommendation> offers;
    // Tells add to keep the weight that Of found. A configured weight of 0 is greater than this
    // and does replace it.
    constexpr float noWeight = -1; // of its own
    const auto add = [&](ProductPlacement& product, float ownWeight) {
        // Drops products that are disabled and those for which Of finds nothing that the player
        // could pay.
        std::optional<Recommendation> offer = product.Enabled() ? Of(product) : std::nullopt;
        if (!offer)
            return;
        offer->product = &product;
        if (ownWeight > noWeight)
            offer->weight = ownWeight;
        offers.push_back(*offer);
    };
    const auto isOfEvent = [](const ProductPlacement& product) {
        return product.TabId() == ShopTab::EventKits || product.TabId() == ShopTab::EventCurrency;
    };
    // The restricted ids and the event shop's state are tested in this loop only, not for the
    // custom placements or banners below.
    for (ProductPlacement* product : ProductPlacementCollection::Instance().GetItems())
        if (config.Recommends(RuleOf(*product)) && !std::ranges::count(restricted, product->ProductPlacementId()) &&
            (!isOfEvent(*product) || EventShopData::IsActiveForPlayer()))
            add(*product, noWeight);
    // A product may already be in the list from the loop above. It then stands there twice and
    // both weights count, but the two are equal, so both count 0 while it is shown.
    if (config.Recommends(RecommendationsConfig::CustomProductPlacements))
        for (const RecommendationsConfig::ProductPlacementWeight& custom : config.customProductPlacements)
            if (ProductPlacement* product = PPIDExtensions::GetData(custom.ppid))
                add(*product, custom.weight);
    // The cast relies on GetCurrentEntries giving only entries that hold a BannerData. Banners
    // have no price and share the group of a default Price in Draw.
    if (config.Recommends(RecommendationsConfig::BannerData))
        for (const ScheduleConfig::Entry* entry : ScheduleConfig::Instance().GetCurrentEntries<Game::BannerData>())
            if (auto* banner = static_cast<Game::BannerData*>(entry->schedulable); !banner->Ignore())
                offers.push_back({.weight = static_cast<float>(banner->Weight()), .banner = banner});
    return offers;
}

} // namespace Game::UI
