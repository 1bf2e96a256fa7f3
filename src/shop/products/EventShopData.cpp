/*
 * Answers what the current event's shop and currency sale offer, and exports how a shop changes
 * rewards elsewhere. The schedule picks the current instance; its placement ids are then resolved
 * to placements, and a valid shop counts as active for the player while at least one of them is
 * enabled. What differs by season goes through the shop's configuration object, which supplies the
 * parameters of a product and the exported modifiers. Subclasses of that object override parts of
 * it for their own season.
 */
#include "shop/products/EventShopData.h"

#include "account/Account.h"
#include "config/ids/IdExtensions.h"
#include "config/ids/IdSource.h"
#include "config/model/Export.h"
#include "content/look/CurrencyVisualsData.h"
#include "content/look/LookAssets.h"
#include "core/text/TextsManager.h"
#include "engine/graphics/Sprite.h"
#include "engine/reflect/Needed.h"
#include "progression/schedule/ScheduleConfig.h"
#include "shop/CurrencyBonusViewData.h"
#include "shop/ItemsList.h"
#include "shop/VipRewardsData.h"
#include "shop/products/Kits.h"

#include <algorithm>

DATA_ID_SOURCE(EventCurrencySaleId, EventCurrencySaleDataCollection)
DATA_ID_SOURCE(EventShopId, EventShopDataCollection)

namespace Game {

// Patches name the seasons' configurations; they carry nothing of them.
REFLECT(EventShopDataConfig, Engine::ConfigAsset, FIELD(_currencyBonusViewData, Engine::NoPatch | Engine::Needed),
        FIELD(_eventCurrencyRewards, Engine::NoPatch), FIELD(_specialEventShopViewTemplate, Engine::NoPatch))
REFLECT(BlackFriday20EventShopDataConfig, EventShopDataConfig, FIELD(_kitDependencyTree, Engine::NoPatch))
REFLECT(NewYearEventShopDataConfig, EventShopDataConfig, FIELD(_kitDependencyTree, Engine::NoPatch))
REFLECT(EventShopData::EventShopSubviewData, Engine::NoBase, FIELD(titleLocalizationKey), FIELD(descriptionParams),
        FIELD(image), FIELD(_imageReference))
REFLECT(EventShopData, Data::AbstractData, FIELD(_subviewData), FIELD(_shopScreenTabNameLocalizationKey),
        FIELD(_shopNameLocalizationKey, Engine::Needed), FIELD(_colorData, Engine::Needed),
        FIELD(_currencyVisuals, Engine::Needed), FIELD(_eventShopDataConfig, Engine::Needed),
        FIELD(productPlacementIds, Engine::Needed))
REFLECT(EventShopDataCollection, Data::AbstractDataCollection)
REFLECT(EventCurrencySaleData, Data::AbstractData, FIELD(productPlacementIds, Engine::Needed))
REFLECT(EventCurrencySaleDataCollection, Data::AbstractDataCollection)
REFLECT(BlackFriday, ProductPlacement)

namespace {

// Ids without a placement are dropped, so the result can be shorter than the list but holds no
// null, and callers may dereference its entries. Order and duplicates stay.
std::vector<ProductPlacement*> Resolve(const std::vector<Data::PPID>& ids) {
    std::vector<ProductPlacement*> placements;
    for (const Data::PPID id : ids)
        if (ProductPlacement* placement = PPIDExtensions::GetData(id))
            placements.push_back(placement);
    return placements;
}

// Looks through nested lists too, and counts shards as well as the hero himself. The id alone
// isn't enough: an item of another type that names the same hero doesn't count.
bool GivesHero(const ItemsList& list, Data::HeroId heroId) {
    return std::ranges::any_of(ItemsList::GetAllNestedItems(list.items), [heroId](const Item* item) {
        return item->heroId == heroId &&
               (item->type == Meta::KitRewardType::Hero || item->type == Meta::KitRewardType::HeroShards);
    });
}

} // namespace

std::optional<std::string> EventShopDataConfig::GetValue(Data::ProductId productId) const {
    const VipRewardsData* rewards = _eventCurrencyRewards.Rewards();
    return rewards ? rewards->GetRewardValueForProduct(productId) : std::nullopt;
}

std::optional<EventShopParams> BlackFriday20EventShopDataConfig::GetEventShopParams(Data::ProductId productId) const {
    const Account& account = Account::Instance();
    // The value may be missing while the rest is filled in: the two amounts come from the account,
    // not from the product.
    return EventShopParams{account.TotalEventCurrency(), account.EventCurrency(), GetValue(productId)};
}

// The argument is ignored, as this season has a text of its own.
std::string BlackFriday20EventShopDataConfig::NotEnoughCurrencyMessage(std::string) const {
    return TextsManager::GetText("str_bf2020_popup_not_enough_currency");
}

Data::KitId NewYearEventShopDataConfig::GetHeroKitId(Data::HeroId heroId) const {
    const std::vector<VipShopTreeNode>& nodes = _kitDependencyTree.Nodes();
    // Goes from the last node down to index 1 and leaves out node 0. With four nodes the body sees
    // 3, 2, 1; with one or none it doesn't run, as i is compared before it is decremented. When
    // several kits give the hero, the latest in the list wins. A node whose kit or list is missing
    // is passed over.
    for (std::size_t i = nodes.size(); i-- > 1;) {
        const Kit* kit = KitIdExtensions::GetData(nodes[i].kitId);
        const ItemsList* list = kit ? KitItemsListIdExtensions::GetData(kit->KitItemsListId()) : nullptr;
        if (list && GivesHero(*list, heroId))
            return nodes[i].kitId;
    }
    return {};
}

// Gives a reference, so an absent shop is told by IsValid() and not by a null. IsActiveForPlayer
// and BlackFriday::Enabled both ask it.
EventShopData& EventShopData::CurrentInstance() {
    return *ScheduleConfig::Instance().GetCurrentInstance<EventShopData>();
}

int EventShopData::CurrentEndTimestamp() {
    return ScheduleConfig::Instance().GetCurrentTimeBounds<EventShopData>().endTimestamp;
}

bool EventShopData::IsActiveForPlayer() {
    const EventShopData& current = CurrentInstance();
    return current.IsValid() && current.HasItemsForPlayerToPurchase();
}

std::vector<ProductPlacement*> EventShopData::ProductPlacements() const {
    return Resolve(productPlacementIds);
}

// Compares ids alone, so it is true also for a placement that is disabled or can't be resolved.
bool EventShopData::Sells(Data::PPID placement) const {
    return std::ranges::find(productPlacementIds, placement) != productPlacementIds.end();
}

bool EventShopData::HasItemsForPlayerToPurchase() const {
    // Enabled is virtual, so each placement applies its own rule, such as that of
    // ComboCurrencyPack, which fails once it is bought. A player with nothing left to buy thus
    // finds the shop inactive.
    return std::ranges::any_of(ProductPlacements(), &ProductPlacement::Enabled);
}

std::string EventShopData::ShopScreenTabName() const {
    return TextsManager::GetText(_shopScreenTabNameLocalizationKey);
}

std::string EventShopData::ShopName() const {
    return TextsManager::GetText(_shopNameLocalizationKey);
}

std::string EventShopData::EnglishShopName() const {
    return TextsManager::GetTextForced(_shopNameLocalizationKey, Meta::Language::English);
}

Engine::Color EventShopData::GeneralColor() const {
    return _colorData ? _colorData->color : Engine::Color::White();
}

std::optional<EventShopParams> EventShopData::GetEventShopParams(Data::ProductId productId) const {
    return _eventShopDataConfig ? _eventShopDataConfig->GetEventShopParams(productId) : std::nullopt;
}

EventCurrencySaleData& EventCurrencySaleData::CurrentInstance() {
    return *ScheduleConfig::Instance().GetCurrentInstance<EventCurrencySaleData>();
}

int EventCurrencySaleData::CurrentEndTimestamp() {
    return ScheduleConfig::Instance().GetCurrentTimeBounds<EventCurrencySaleData>().endTimestamp;
}

std::vector<ProductPlacement*> EventCurrencySaleData::ProductPlacements() const {
    return Resolve(productPlacementIds);
}

Engine::Json EventCurrencySaleData::ExportData() const {
    // The sale's id is the whole record; its placements aren't sent with it.
    return Data::ExportRecord({{"id", id}});
}

bool EventCurrencySaleData::Sells(Data::PPID placement) const {
    return std::ranges::find(productPlacementIds, placement) != productPlacementIds.end();
}

bool BlackFriday::Enabled() const {
    // Any valid event shop will do: which one it is isn't checked.
    return ProductPlacement::Enabled() && EventShopData::CurrentInstance().IsValid();
}

namespace {

// How an event's shop changes what players get elsewhere.
Engine::Json ExportModifiers(const Engine::Json& purchase, int adsReward, const Engine::Json& questRewards) {
    // Keeps the four keys the same for shops with and without a configuration. One that changes
    // nothing passes a purchase modifier of type none, 0 and an empty list.
    return Data::ExportRecord({{"dependency_modifier", Data::ExportRecord({{"type", "none"}})},
                               {"purchase_modifier", purchase},
                               {"instant_ads_reward", adsReward},
                               {"quest_rewards", questRewards}});
}

} // namespace

Engine::Json EventShopDataConfig::ExportData() const {
    const VipRewardsData* rewards = _eventCurrencyRewards.Rewards();
    // The base gives no reward for ads or quests. Without a rewards table the modifier keeps its
    // type and carries an empty object.
    return ExportModifiers(
        Data::ExportRecord({{"type", "real_purchase_reward"},
                            {"rewards", rewards ? rewards->ExportData("event_currency") : Engine::Json::Object()}}),
        0, Engine::Json::Array());
}

Engine::Json NewYearEventShopDataConfig::ExportData() const {
    // Builds on the base record, which supplies the purchase modifier, and gives its own values
    // for the two keys that the base fills with 0 and an empty list.
    return Data::ExportRecord({{"instant_ads_reward", EventCurrencyRewards().AdsKitRewardValue()},
                               {"quest_rewards", EventCurrencyRewards().ExportQuestRewards()}},
                              EventShopDataConfig::ExportData());
}

Engine::Json EventShopData::ExportData() const {
    const Engine::Json modifiers =
        _eventShopDataConfig ? _eventShopDataConfig->ExportData()
                             : ExportModifiers(Data::ExportRecord({{"type", "none"}}), 0, Engine::Json::Array());
    return Data::ExportRecord({{"id", id}, {"modifiers", modifiers}});
}

namespace {

const Data::ServerCopy eventShopsCopy("event_shops", Data::ExportRecords<EventShopDataCollection, EventShopData>);
const Data::ServerCopy
    eventCurrencySalesCopy("event_currency_sales",
                           Data::ExportRecords<EventCurrencySaleDataCollection, EventCurrencySaleData>);

} // namespace

} // namespace Game
