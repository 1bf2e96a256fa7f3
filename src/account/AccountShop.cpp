/*
 * Sends purchases to the server and keeps a real-money order on the device so that it can be asked
 * for again. Requests listed in PaidRequests go through SetPrice or KeepPaid, which save the order
 * to PlayerPrefs, and then through Ask with the caller's callbacks and a Course of options. After
 * a restart PaidOrder::AskAgain reads the saved order, judges by the count of purchases whether it
 * went through, and otherwise sends the same request again. Fill in all the fields of a request
 * before setting its price, because the order is saved as it stands at that moment.
 */
#include "account/AccountOperation.h"
#include "account/GivenRewards.h"
#include "account/PaidOrder.h"
#include "account/Passes.h"
#include "account/PlayerPrefs.h"
#include "account/ShopActions.h"
#include "analytics/RewardAnalytics.h"
#include "config/ids/IdExtensions.h"
#include "content/heroes/HeroData.h"
#include "core/text/TextsManager.h"
#include "engine/json/FieldsJson.h"
#include "engine/world/World.h"
#include "guide/Announcements.h"
#include "guide/IScreens.h"
#include "meta/messages/ClanTradeMessages.h"
#include "meta/messages/EconomyMessages.h"
#include "meta/messages/LoadoutMessages.h"
#include "meta/messages/PassMessages.h"
#include "meta/messages/ProgressionMessages.h"
#include "progression/passes/PassInfo.h"
#include "shop/ItemsList.h"
#include "shop/VipShopData.h"
#include "shop/products/CurrencyPacks.h"
#include "shop/products/EliteClanPass.h"
#include "shop/products/GachaKitData.h"
#include "shop/products/GoodsSetData.h"
#include "shop/products/HeroShards.h"
#include "shop/products/Intel.h"
#include "shop/products/KitSet.h"
#include "shop/products/PassProducts.h"
#include "shop/products/RewardSquareData.h"
#include "shop/products/StarterKit.h"
#include "social/clan/ActiveClanSale.h"

#include <algorithm>

namespace Game {

using namespace AccountOperation;
using Utils::Analitycs::RewardAnalytics;

namespace {

// There is a single key, so a new order replaces the one before it.
constexpr std::string_view paidOrder = "paid_order";
const Engine::WorldLocal<bool> isPaidHere; // since the game was opened: whoever pays waits for the answer

// Of this product, where the account counts it by itself. Meanwhile he may have paid for others on another device.
int PurchasesCount(Data::PPID counted) {
    // KeepPaid writes this number down and IsHeard compares it later, so both have to ask with the
    // same id. An invalid id falls back to the count of all real purchases.
    const Account& account = Account::Instance();
    return counted.IsValidValue() ? account.GetPurchasesCount(counted) : account.RealPurchasesCount();
}

// Who pays in the store and closes the game before the answer is asked for these again.
template <class... Requests>
struct RequestList {
    template <class Request>
    static constexpr bool has = (std::is_same_v<Request, Requests> || ...);
    // The pointers are null and carry nothing but the type; the call must not look through them.
    template <class Call>
    static void ForEach(Call call) {
        (call(static_cast<Requests*>(nullptr)), ...);
    }
};
using PaidRequests =
    RequestList<Meta::BuyComboCurrencyPackRequest, Meta::BuyKitRequest, Meta::BuyRewardPassKitRequest,
                Meta::BuyClanSaleKitRequest, Meta::BuyCustomKitRequest, Meta::BuyKitSetRequest,
                Meta::BuyGachaKitRequest, Meta::BuyPremiumBattlePassRequest, Meta::BuyPremiumClanPassRequest,
                Meta::BuyBattlePassPointsRequest, Meta::BuyPiggyBankRequest, Meta::BuyRewardSquareNodeRequest,
                Meta::BuyGoodsRequest, Meta::GiftGoodsRequest, Meta::BuyHeroShardsRequest, Meta::BuyIntelsRequest>;

// Nobody pays for the next one before the server has answered this one.
template <class Request>
void KeepPaid(const Request& request, const Price& price, Data::PPID counted) {
    // Checked when the code is compiled, whatever the price: any request passed to SetPrice has to
    // be in the list, even if it is usually bought for game currency.
    static_assert(PaidRequests::has<Request>, "nobody would ask again for what was paid: add it to PaidRequests");
    // Other currencies leave no trace here, so an order saved earlier also stays untouched.
    if (price.type != Meta::Currency::Real)
        return;
    // Holds all that is needed after a restart: the type's name to find the request again, its
    // fields to rebuild it, and the product with its count of purchases before this one. The count
    // must be taken now, as it is what a later count is compared with.
    Engine::Json order = Engine::Json::Object();
    order.Set("request", Request::StaticType.FullName());
    order.Set("fields", Engine::ToJson(request));
    order.Set("counted", counted.Value());
    order.Set("purchases", PurchasesCount(counted));
    PlayerPrefs::SetString(paidOrder, order.ToText());
    *isPaidHere = true;
}

template <class Request>
void AskIfIt(const Engine::Json& order, const Request*) {
    // ForEach tries each type of the list in turn, and the name lets through the one that was
    // saved. Renaming a request type would leave orders saved under the old name without a match.
    if (order["request"].AsString() != Request::StaticType.FullName())
        return;
    Request request;
    Engine::FromJson(order["fields"], request);
    // The failure action is empty because no window is waiting for this answer. The order is
    // forgotten inside the answer's handler, so without an answer it stays saved for the next
    // start.
    Send(request, Engine::Action<>(), [](const typename Request::Response& response) {
        PaidOrder::Forget();
        TakeIn(response);
        // The account has already taken in the response, and now the player is told. Which branch
        // exists is settled at compile time: a response type without rewards, as for a pass, gets
        // the plain message.
        if (IsRefused(response))
            PaidOrder::TellRefusal();
        else if constexpr (requires { response.rewards; })
            PaidOrder::ShowLater(response.rewards, response.inboxMessageId);
        else
            PaidOrder::ShowLater({});
    });
}

template <class Request>
void SetPrice(Request& request, const Price& price, Data::PPID counted = {}) {
    // Call this last, since KeepPaid saves the request as it is now and a field set afterwards
    // would be missing from the repeated one. Without a counted product, the count of all real
    // purchases decides later whether the order was heard.
    request.currency = price.type;
    request.price = static_cast<std::uint32_t>(price.Value());
    KeepPaid(request, price, counted);
}

Course CourseOf(std::string_view operation, int id) {
    // The complaint is a prefix for the error: operation BuyKit with id 12 gives "BuyKit 12,
    // error: ".
    return {.snapshot = Snapshot::Quiet, .complaint = Engine::Format("{0} {1}, error: ", operation, id)};
}

// What is bought by number.
Course CourseOf(std::string_view operation, const Game::ProductPlacement* placement, int quantity) {
    // A placement named Box bought 3 times gives "BuyIntel Box-3, error: "; with no placement the
    // name is left empty.
    return {.snapshot = Snapshot::Quiet,
            .complaint = Engine::Format("{0} {1}-{2}, error: ", operation, placement ? placement->name : std::string(),
                                        quantity)};
}

// A kit's purchase is told while the offer that brought it is still there.
Course CourseOfKit(std::string_view operation, const AbstractKit& kit, const PurchaseOrder& order) {
    Course course = CourseOf(operation, kit.id);
    // The kit is held by reference, so it must still exist when the answer comes. The price and
    // the source are copied, because the order may be gone by then.
    course.beforeSnapshot = [&kit, price = order.price, source = order.analyticsSourceType](const auto& rewards) {
        RewardAnalytics::LogKitPurchase(kit, price, KitRewardExtensions::Convert(rewards), source);
    };
    return course;
}

// For purchases that the kits' analytics don't cover.
void LogSpending(const Price& price, RewardAnalytics::Spending spending) {
    // Currency and price are filled in below from the price itself, so callers describe just the
    // item.
    if (!price.IsVirtual())
        return;
    spending.currencyType = price.GetCurrencyName();
    spending.price = price.Value();
    RewardAnalytics::CurrencySpent(spending);
}

} // namespace

bool PaidOrder::IsHeard() {
    const Engine::Json order = Engine::Json::Parse(PlayerPrefs::GetString(paidOrder));
    // Text that is not an object counts as heard, so it is dropped and never sent. Otherwise a
    // changed count means that the purchase went through: saved with 3 and now 4 is heard, still 3
    // is not.
    return !order.IsObject() ||
           order["purchases"].AsInt() != PurchasesCount(Data::PPID(static_cast<int>(order["counted"].AsInt())));
}

void PaidOrder::AskAgain() {
    // An order paid since the game was opened still has its own request waiting, and asking again
    // would send it twice. KeepPaid sets that flag.
    if (*isPaidHere || !PlayerPrefs::HasKey(paidOrder))
        return;
    // The account must be up to date before this, as the answer rests on its count of purchases.
    if (IsHeard()) { // the inbox shows what it brought
        Forget();
        return ShowLater({});
    }
    const Engine::Json order = Engine::Json::Parse(PlayerPrefs::GetString(paidOrder));
    // Sends at most one request, the one whose type name was saved. A name that matches none sends
    // nothing and leaves the order where it is.
    PaidRequests::ForEach([&order](const auto* request) { AskIfIt(order, request); });
}

void PaidOrder::Forget() {
    PlayerPrefs::DeleteKey(paidOrder);
}

void PaidOrder::ShowLater(const std::vector<Meta::KitReward>& rewards, const std::string& inboxMessageId) {
    const std::string title = TextsManager::GetText("inbox_late_answer_header");
    const std::vector<KitReward> shown = KitRewardExtensions::Convert(rewards);
    // With no rewards to open there is just the title to show, as a plain message.
    if (shown.empty()) // a pass
        return Announcements::Tell({.message = title, .ok = {{}}}, Announcement::Rank::Wish);
    // The lambda keeps its own copies, as it may run long after this call. The inbox message is
    // deleted when the screen is opened, not when the announcement is queued, so until then the
    // rewards can still be found in the inbox.
    Announcements::Tell({.rank = Announcement::Rank::Wish, .say = [=] {
                             IScreens::Current()->ActivateKitOpeningScreen(InboxConfig::KitOpeningData().For(title),
                                                                           shown, {});
                             InboxMessage::DeleteNotSeenRewardsMessage(inboxMessageId);
                             return true;
                         }});
}

void PaidOrder::TellRefusal() {
    // The order goes first: a refused one that stayed saved would be sent again at the next start.
    Forget();
    Announcements::Tell({.message = TextsManager::GetText("dialog_message_paid_but_refused"), .ok = {{}}},
                        Announcement::Rank::Service);
}

void ShopActions::BuyProductPlacement(const PurchaseData& purchaseData, Rewarded success, BuyRefused failure,
                                      const std::string& analyticsSourceType) {
    // The purchase data is given this object and a complete order, so that it can call the method
    // that suits its product. The price and the modifier are read once, here, and the request and
    // the analytics then work with the same values.
    purchaseData.Buy(
        {*this, purchaseData.ActualPrice(), purchaseData.modifierId, success, failure, analyticsSourceType});
}

void ShopActions::BuyPurchaseable(const PurchaseData& purchaseData, Rewarded success, BuyRefused failure) {
    // Goes the same way with an empty source for analytics.
    BuyProductPlacement(purchaseData, success, failure, {});
}

void ShopActions::BuyKit(const Kit& kit, const PurchaseOrder& order) {
    Meta::BuyKitRequest request;
    request.kitId = kit.ProductPlacementId();
    // The modifier is part of the saved order, so it has to be set before SetPrice.
    request.modifierId = static_cast<std::uint16_t>(order.modifierId);
    SetPrice(request, order.price, kit.ProductPlacementId());
    Ask(Account::Instance(), request, order.success, order.failure, CourseOfKit("BuyKit", kit, order));
}

void ShopActions::BuyRewardPassKit(const RewardPassKit& kit, const PurchaseOrder& order) {
    Meta::BuyRewardPassKitRequest request;
    request.productPlacementId = kit.ProductPlacementId();
    SetPrice(request, order.price, kit.ProductPlacementId());
    Course course = CourseOfKit("BuyRewardPassKit", kit, order);
    // Wraps the hook that CourseOfKit made instead of losing it. The old hook is copied into the
    // capture before the assignment; calling course.beforeSnapshot from inside would reach the new
    // one. The kit is held by reference here as well.
    course.beforeSnapshot = [&kit, price = order.price, logPurchase = course.beforeSnapshot](const Rewards& rewards) {
        Report("rewardPassKitPurchase", {{"kitId", kit.id},
                                         {"kitName", kit.name},
                                         {"currency", Engine::EnumName(price.type)},
                                         {"price", price.Value()}});
        logPurchase(rewards);
    };
    Ask(Account::Instance(), request, order.success, order.failure, course);
}

void ShopActions::BuyClanSaleKit(const ClanSaleKit& kit, const PurchaseOrder& order) {
    Meta::BuyClanSaleKitRequest request;
    request.productPlacementId = kit.ProductPlacementId();
    SetPrice(request, order.price, kit.ProductPlacementId());
    // Takes no modifier from the order: this request is given the placement and the price alone.
    Ask(Account::Instance(), request, order.success, order.failure, CourseOfKit("BuyClanSaleKit", kit, order));
}

void ShopActions::BuyCustomKit(const StarterKit& customKit, const PurchaseOrder& order) {
    Meta::BuyCustomKitRequest request;
    request.productPlacementId = customKit.ProductPlacementId();
    request.modifierId = static_cast<std::uint16_t>(order.modifierId);
    // The four ids are read from the kit at the moment of buying and are saved with a paid order,
    // so a repeated request asks for the same contents even if the kit has changed since.
    request.heroId = customKit.HeroId();
    request.weaponId = customKit.WeaponId();
    request.weaponSkinId = customKit.WeaponSkinId();
    request.avatarId = customKit.AvatarId();
    SetPrice(request, order.price, customKit.ProductPlacementId());
    // Uses the plain CourseOf, so no kit purchase is logged, just the rewards that came.
    Ask(Account::Instance(), request, order.success, order.failure, CourseOf("BuyCustomKit", customKit.id),
        [](const auto& response) { RewardAnalytics::LogRewards(response.rewards, "Purchase"); });
}

void ShopActions::BuyHeroShards(const HeroShardsPurchaseInfo& purchaseInfo, Rewarded success, BuyRefused failure) {
    const Price price(purchaseInfo.currency, purchaseInfo.price);
    Meta::BuyHeroShardsRequest request;
    request.heroId = purchaseInfo.heroId;
    request.modifierId = static_cast<std::uint16_t>(purchaseInfo.modifierId);
    // The amount travels in 16 bits, while the log further down uses the quantity as it was given.
    request.amount = static_cast<std::uint16_t>(purchaseInfo.quantity);
    // Shards name no product of their own, so a paid order is recognised later by the count of all
    // real purchases.
    SetPrice(request, price);
    Ask(Account::Instance(), request, success, failure, CourseOf("BuyHeroShards", purchaseInfo.heroId.Value()),
        [purchaseInfo, price](const auto&) {
            // The hero is looked up for his name alone; without data the spending is logged with
            // an empty name.
            const Engine::Object* hero = HeroIdExtensions::GetData(purchaseInfo.heroId);
            LogSpending(price, {.itemType = "HeroShards",
                                .itemName = hero ? hero->name : std::string(),
                                .itemUpgrade = std::to_string(purchaseInfo.quantity),
                                .isRecommendation = purchaseInfo.isRecommendation,
                                .onSale = purchaseInfo.modifierId != 0});
        });
}

void ShopActions::BuyComboCurrencyPack(const ComboCurrencyPackPurchaseData& purchaseData, Rewarded success,
                                       BuyRefused failure) {
    // The cast is not checked, so the purchase data must hold a placement and it must be a
    // currency pack.
    const auto& pack = static_cast<const ComboCurrencyPack&>(*purchaseData.productPlacement);
    Meta::BuyComboCurrencyPackRequest request;
    request.packId = pack.ProductPlacementId();
    request.choice = purchaseData.comboVariant;
    request.currency = pack.currencyType; // of what is in it
    request.price = static_cast<std::uint32_t>(purchaseData.ActualPrice().Value());
    // SetPrice would write the currency paid with into the request, but this one needs the
    // currency of the contents. So the two fields are set by hand, and KeepPaid gets the actual
    // price, whose type decides whether the order is saved.
    KeepPaid(request, purchaseData.ActualPrice(), pack.ProductPlacementId());
    Ask(Account::Instance(), request, success, failure, CourseOf("BuyComboCurrencyPack", pack.id),
        [](const auto& response) { RewardAnalytics::LogRewards(response.rewards, "Purchase"); });
}

void ShopActions::BuyKitSetRequest(const KitSetPurchaseData& purchaseData, Rewarded success, BuyRefused failure) {
    const Game::ProductPlacement& placement = *purchaseData.productPlacement;
    const Price price = purchaseData.ActualPrice();
    Meta::BuyKitSetRequest request;
    request.productPlacementId = placement.ProductPlacementId();
    request.amount = static_cast<std::uint16_t>(purchaseData.quantity);
    // No product is passed for counting, so IsHeard will compare the count of all real purchases
    // for this order.
    SetPrice(request, price);
    // Put together before the request is sent, because the placement and the purchase data may no
    // longer be there when the answer comes. A price that differs from the base one in either
    // direction is marked as a sale.
    const RewardAnalytics::Spending spending{.itemType = "KitSet",
                                             .itemName = placement.name,
                                             .itemUpgrade = std::to_string(purchaseData.quantity),
                                             .isRecommendation = placement.isRecommendation,
                                             .onSale = price.Value() != purchaseData.basePrice.Value()};
    Course course = CourseOf("BuyKitSetRequest", &placement, purchaseData.quantity);
    // The course is adjusted after CourseOf has made it: it complains of outdated data alone, and
    // a refusal is left for the caller to show.
    course.complainsOf = Course::Of::OutdatedData;
    course.isRefusalTold = false; // who lacks the money reads it
    Ask(Account::Instance(), request, success, failure, course,
        [price, spending](const auto&) { LogSpending(price, spending); });
}

void ShopActions::BuyIntel(const IntelPurchaseData& purchaseData, Rewarded success, BuyRefused failure) {
    const IntelPurchaseInfo info = purchaseData.purchaseInfo;
    const Price price = purchaseData.ActualPrice();
    // Settled before sending, so the log tells what the player saw and not what the offer has
    // become since.
    const bool onSale = price == purchaseData.salePrice;
    Meta::BuyIntelsRequest request;
    request.rarity = info.rarity;
    request.amount = static_cast<std::uint16_t>(info.quantity);
    SetPrice(request, price);
    Ask(Account::Instance(), request, success, failure,
        CourseOf("BuyIntel", purchaseData.productPlacement, info.quantity), [=](const auto& response) {
            // Paying with other intel is an exchange and is logged under its own type, without
            // rarity or quantity. Soft and hard currency are logged as a purchase of intel, and a
            // price of another type logs no spending here.
            const bool isExchange = Price::IsPriceIntelType(price.type);
            if (isExchange)
                LogSpending(price, {.itemType = "Intel_Exchange", .onSale = onSale});
            else if (price.type == Meta::Currency::Soft || price.type == Meta::Currency::Hard)
                LogSpending(price, {.itemType = "Intels",
                                    .itemName = std::string(Engine::EnumName(info.rarity)),
                                    .itemUpgrade = std::to_string(info.quantity),
                                    .onSale = onSale});
            if (price.IsVirtual())
                RewardAnalytics::LogRewards(response.rewards, isExchange ? "Intel_Exchange" : "Currency_Buy");
        });
}

void ShopActions::BuyGachaKit(const GachaKitData& kit, const Price& price, Rewarded success, BuyRefused failure) {
    const Account::GachaKit* before = Account::Instance().GetGachaKit(kit.GachaKitId());
    // Refused on the spot, without a request, when the account has no record of the kit or when
    // the free price is asked without a key. Comparing with freePrice is how a free opening is
    // recognised.
    if (!before || (price == kit.freePrice && before->freeKeys < 1))
        return failure(Meta::BuyResult::PossibleDataMismatch);
    Meta::BuyGachaKitRequest request;
    request.gachaKitId = kit.GachaKitId();
    SetPrice(request, price);
    // Which reward will come is not known yet, so a note is made for each one not bought so far.
    // It has to be done before the purchase, while it can still be told whether a reward stands as
    // its alternative.
    for (const GachaReward& reward : kit.rewards) // one of them will come
        if (std::ranges::count(before->purchasedIds, reward.id) == 0)
            GivenRewards::Remember(kit.GivenPlace(reward.id), reward.IsAlternative());
    const Course course{.snapshot = Snapshot::Quiet};
    // The ids owned so far are copied now, since the account's record will have changed by the
    // time the answer is handled. The kit is held by reference and has to outlive the request.
    Ask(Account::Instance(), request, success, failure, course,
        [=, &kit, owned = before->purchasedIds](const auto& response) {
            // What has come is what wasn't there before.
            const Account::GachaKit* after = Account::Instance().GetGachaKit(kit.GachaKitId());
            const std::vector<int> ids = after ? after->purchasedIds : std::vector<int>();
            // With 4 and 7 owned before and 4, 7 and 9 after, the prize is 9. This works because
            // the account has taken in the answer by now; if several were new, the first in the
            // list would be taken.
            const auto won =
                std::ranges::find_if(ids, [&](int reward) { return std::ranges::count(owned, reward) == 0; });
            const auto reward = std::ranges::find(kit.rewards, won == ids.end() ? 0 : *won, &GachaReward::id);
            // A reward that is not in the kit, or has no list of items, is reported without a
            // name.
            const ItemsList* list =
                reward == kit.rewards.end() ? nullptr : KitItemsListIdExtensions::GetData(reward->RewardListId());
            Report("GachaResult",
                   {{"\u0441ount", static_cast<int>(ids.size())}, // the first letter is Cyrillic for who reads it
                    {"totalSlotsCount", static_cast<int>(kit.rewards.size())},
                    {"itemName", list ? Engine::Json(list->name) : Engine::Json()}});
            RewardAnalytics::LogRewards(response.rewards, "gachaKit");
        });
}

void ShopActions::BuyEliteBattlePass(bool upgraded, const Price& price, Rewarded success, BuyRefused failure) {
    const BattlePassInfo* pass = Account::Instance().GetBattlePassInfo();
    // Without a pass it fails before SetPrice, so no order is left behind for something that was
    // never sent.
    if (!pass)
        return failure(Meta::BuyResult::PossibleDataMismatch);
    Meta::BuyPremiumBattlePassRequest request;
    request.battlePassId = pass->passData->BattlePassId();
    // The flag tells the server which of the two variants is wanted; the price for it is the
    // caller's to choose.
    request.upgraded = upgraded;
    SetPrice(request, price);
    Ask(Account::Instance(), request, success, failure);
}

void ShopActions::BuyEliteClanPass(int premiumType, const Price& price, Rewarded success, BuyRefused failure) {
    const ClanPassInfo* pass = Account::Instance().GetClanPassInfo();
    if (!pass)
        return failure(Meta::BuyResult::PossibleDataMismatch);
    Meta::BuyPremiumClanPassRequest request;
    request.clanPassId = pass->passData->ClanPassId();
    using PremiumType = Meta::BuyPremiumClanPassRequest::PremiumType;
    request.premiumType = static_cast<PremiumType>(premiumType);
    // Types after Extra are sent with a default price, whatever the caller passed. KeepPaid gets
    // that default as well, so the caller's price does not decide whether the order is saved.
    SetPrice(request, request.premiumType <= PremiumType::Extra ? price : Price());
    Ask(Account::Instance(), request, success, failure);
}

void ShopActions::BuyBattlePassPoints(const Price& price, Rewarded success, BuyRefused failure) {
    const BattlePassInfo* pass = Account::Instance().GetBattlePassInfo();
    // A pass may sell no points at all, so its placement is required along with the pass itself.
    if (!pass || !pass->passData->pointsProductPlacement)
        return failure(Meta::BuyResult::PossibleDataMismatch);
    Meta::BuyBattlePassPointsRequest request;
    request.battlePassId = pass->passData->BattlePassId();
    SetPrice(request, price);
    Ask(Account::Instance(), request, success, failure);
}

void ShopActions::BuyPiggyBank(const PiggyBankData& piggyBankData, const Price& price, Rewarded success,
                               BuyRefused failure) {
    // Whether the bank is full is not checked here; PiggyBank::IsReadyToBuy answers that for the
    // caller.
    Meta::BuyPiggyBankRequest request;
    request.piggyBankId = piggyBankData.ProductPlacementId();
    SetPrice(request, price);
    Ask(Account::Instance(), request, success, failure, CourseOf("BuyPiggyBankForVirtual", piggyBankData.id));
}

void ShopActions::BuyZombieModePass(int price, Meta::Currency priceType, Done success, BuyRefused failure) {
    // Sets its currency and price by hand and saves no order: this request is not in PaidRequests,
    // so SetPrice would not compile. The price travels in 16 bits, while the log keeps the full
    // number.
    Meta::BuyZombiePassRequest request;
    request.priceType = priceType;
    request.price = static_cast<std::uint16_t>(price);
    Ask(Account::Instance(), request, success, failure, {.complaint = "BuyZombieModePass error: "},
        [spent = Price(priceType, price)](const auto&) {
            LogSpending(spent, {.itemType = "EventTicket", .itemName = "ZombieTicket"});
        });
}

void ShopActions::BuyVipShopTreeNode(const VipShopTreeNodePurchaseData& purchaseData, Rewarded success,
                                     BuyRefused failure) {
    // The node is used without a check, so the purchase data must have one. Its id is sent as a
    // single byte and has to stay within 0 to 255.
    const VipShopTreeNode& node = *purchaseData.node;
    const bool isAlternative = node.IsAlternativeReward();
    Meta::BuyVipTreeNodeRequest request;
    request.vipShopId = node.vipShopId;
    request.nodeId = static_cast<std::uint8_t>(node.id);
    request.price = static_cast<std::uint32_t>(purchaseData.ActualPrice().Value());
    request.rewardType = isAlternative ? Meta::VipShopNodeRewardType::Alternative : Meta::VipShopNodeRewardType::Main;
    // What it stood for, before the purchase changes it.
    const ItemsList* list = KitItemsListIdExtensions::GetData(node.KitItemsListId());
    const VipShopData* shop = VipShopIdExtensions::GetData(node.vipShopId);
    const Price price(Meta::Currency::Vip, node.price);
    // A price of 0 is tested first, so a free node is logged as a gift even when its reward is the
    // alternative one. All of this is copied into the handler, which has no need of the node
    // later.
    const RewardAnalytics::Spending spending{.itemType = node.price == 0 ? "Gift"
                                                         : isAlternative ? "NodeAlt"
                                                                         : "Node",
                                             .itemName = list ? list->name : std::string(),
                                             .itemUpgrade = shop ? shop->name : std::string()};
    // Stands in for the caller's success: he is told first, and the spending and the rewards are
    // logged after that.
    const Rewarded bought = [=](const Rewards& rewards) {
        success(rewards);
        LogSpending(price, spending);
        RewardAnalytics::LogRewards(rewards, "Purchase");
    };
    // Has to come before the request, as the purchase may change which reward the node stands for.
    GivenRewards::Remember(node.GivenPlace(), isAlternative);
    Ask(Account::Instance(), request, bought, failure,
        CourseOf(Engine::Format("BuyVipTreeNode {0} node", shop ? shop->name : std::string()), node.id));
}

void ShopActions::BuyRewardSquareCell(const RewardSquarePurchaseData& purchaseData, Rewarded success,
                                      BuyRefused failure) {
    Meta::BuyRewardSquareNodeRequest request;
    request.rewardSquareId = static_cast<std::uint16_t>(purchaseData.squareId);
    request.nodeId = static_cast<std::uint16_t>(purchaseData.cellId);
    // The choice between the main and the alternative reward is saved with a paid order, so a
    // repeated request asks for the same one.
    request.isAlternative = purchaseData.isAlternative;
    SetPrice(request, purchaseData.ActualPrice());
    // The default course is enough here, with the rewards logged under a source of their own.
    Ask(Account::Instance(), request, success, failure, {},
        [](const auto& response) { RewardAnalytics::LogRewards(response.rewards, "RewardSquare"); });
}

namespace {

// Each one who gets it counts.
void LogGift(const GoodsSetData::Goods& goods, const Price& price, std::string_view addressee) {
    // Unlike LogSpending, this logs a price of any currency.
    RewardAnalytics::CurrencySpent({.currencyType = price.GetCurrencyName(),
                                    .price = price.Value(),
                                    .itemType = "Gift",
                                    .itemName = Engine::Format("Gift_{0}", goods.RewardValue()),
                                    .itemUpgrade = std::string(addressee)});
}

} // namespace

void ShopActions::BuyGoods(const GoodsSetData& goodsSet, int goodsId, const Price& price, Rewarded success,
                           BuyRefused failure) {
    // The pointer leads into the set and is used again when the answer comes, so the set must live
    // until then. Goods that are not in it are refused without a request.
    const GoodsSetData::Goods* goods = goodsSet.Find(goodsId);
    if (!goods)
        return failure(Meta::BuyResult::PossibleDataMismatch);
    Meta::BuyGoodsRequest request;
    request.goodsSetId = goodsSet.ProductPlacementId();
    // The id is found in the set as a whole number but sent as one byte, so ids have to stay below
    // 256.
    request.goodsId = static_cast<std::uint8_t>(goodsId);
    SetPrice(request, price);
    Ask(Account::Instance(), request, success, failure, {},
        [goods, price](const auto&) { LogGift(*goods, price, "Self"); });
}

void ShopActions::GiftGoods(const GoodsSetData& goodsSet, int goodsId, const std::vector<std::string>& playerIds,
                            const Price& price, GiftAddressees section, Done success, BuyRefused failure) {
    const GoodsSetData::Goods* goods = goodsSet.Find(goodsId);
    if (!goods)
        return failure(Meta::BuyResult::PossibleDataMismatch);
    Meta::GiftGoodsRequest request;
    request.goodsSetId = goodsSet.ProductPlacementId();
    request.goodsId = static_cast<std::uint8_t>(goodsId);
    // The whole list goes in one request, so the gift has one answer for all of them together.
    request.recipientPlayerIds = playerIds;
    SetPrice(request, price);
    Ask(Account::Instance(), request, success, failure, {},
        [goods, price, section, count = playerIds.size()](const auto&) {
            // The full price is logged for each recipient: a price of 50 and 3 friends give three
            // entries of 50. The count alone is captured, as the list itself is no longer needed.
            for (std::size_t i = 0; i < count; ++i)
                LogGift(*goods, price, section == GiftAddressees::ClanMembers ? "ClanMember" : "Friend");
        });
}

void ShopActions::ClaimSalePass(const SalePass& salePass, Done success, BuyRefused failure) {
    Meta::ClaimSalePassRequest request;
    request.productPlacementId = salePass.ProductPlacementId();
    // The caller still sees the account without it.
    const Answered<Meta::ClaimSalePassRequest> claimed =
        [success](const Meta::ClaimSalePassRequest::Response& response) {
            success();
            Account::Instance().Init(response.account, true);
        };
    // Snapshot::None leaves the account to the handler above. With another setting the account
    // might be taken in before the caller is told, and the order kept there would be lost.
    Ask(Account::Instance(), request, claimed, failure,
        {.snapshot = Snapshot::None, .complaint = Engine::Format("ClaimSalePass {0}, error: ", salePass.name)});
}

void ShopActions::ClaimBonusProduct(const BonusProduct& bonus, Done success, BuyRefused failure) {
    Meta::ClaimBonusRequest request;
    request.productPlacementId = bonus.ProductPlacementId();
    // The snapshot is bound to success here, so a refused claim is not meant to change the
    // account. The id is copied, and the bonus need not outlive the call.
    Ask(Account::Instance(), request, success, failure,
        {.snapshot = Snapshot::OnSuccess, .complaint = Engine::Format("ClaimBonusProduct {0}, error: ", bonus.name)},
        [id = bonus.id](const auto&) { Report("ClaimBonusProduct", {{"productPlacementId", id}}); });
}

void ShopActions::ConvertIntels(const IntelSet& set, int amount, Done success,
                                Refused<Meta::ConvertIntelsRequest> failure) {
    // Stops zero and negative amounts before the casts below, where -1 would turn into a huge
    // number.
    if (amount <= 0)
        return failure(Meta::ConvertIntelsRequest::ResponseType::ConvertingCurrencyMismatch);
    const Price& price = set.ActualPrice();
    // The price is for a single piece, so a price of 10 and an amount of 3 make 30. Multiplied
    // without a sign in 32 bits, the total wraps round past 4294967295.
    const auto total = static_cast<std::uint32_t>(price.Value()) * static_cast<std::uint32_t>(amount);
    Meta::ConvertIntelsRequest request;
    request.desiredIntels.rarity = set.rarity;
    request.desiredIntels.amount = static_cast<std::uint16_t>(amount);
    // The currency of the price decides which field carries the total. Intel is spent as a rarity
    // with an amount of 16 bits, so the total must not exceed 65535 there. A price of any other
    // type is sent as soft currency, so a set should be priced in one or the other.
    if (Price::IsPriceIntelType(price.type)) {
        Meta::ConvertIntelsRequest::Intels& spent = request.intelsToSpent.emplace_back();
        spent.rarity = Price::ConvertIntelTypeToItemRarity(price.type);
        spent.amount = static_cast<std::uint16_t>(total);
    } else {
        request.softCurrencyToSpent = total;
    }
    Ask(Account::Instance(), request, success, failure);
}

} // namespace Game
