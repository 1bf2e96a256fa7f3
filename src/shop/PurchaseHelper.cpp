/*
 * Leads a purchase from the question to the rewards. TryToBuy checks the connection, the time, the
 * price and the player's money, asks him, checks again once he agrees, and then orders from the
 * server; for real money the store is paid first. A paid order that gets no answer is kept and
 * repeated with the next login, unless PaidOrder says that it has been heard meanwhile. Gifts and
 * promo codes take a shorter way through the same kind of operation, with their own texts for a
 * refusal.
 */
#include "shop/PurchaseHelper.h"

#include "account/ClaimActions.h"
#include "account/KitReward.h"
#include "account/PaidOrder.h"
#include "account/Passes.h"
#include "account/ShopActions.h"
#include "config/ids/IdExtensions.h"
#include "content/PurchaseProductId.h"
#include "content/look/UIConfig.h"
#include "core/text/StringUtils.h"
#include "core/text/TextsManager.h"
#include "engine/base/Log.h"
#include "engine/device/SystemServices.h"
#include "engine/world/World.h"
#include "guide/IPopups.h"
#include "guide/IScreens.h"
#include "guide/OnceInMenu.h"
#include "guide/Operation.h"
#include "meta/ServerConnection.h"
#include "meta/ServerTime.h"
#include "meta/messages/EconomyMessages.h"
#include "meta/messages/ProgressionMessages.h"
#include "progression/PlayerProgressionConfig.h"
#include "progression/passes/PassInfo.h"
#include "shop/ItemsListExtensions.h"
#include "shop/RewardOperation.h"
#include "shop/products/Bonuses.h"
#include "shop/products/EventShopData.h"
#include "shop/products/GachaKitData.h"
#include "shop/products/HeroShards.h"
#include "shop/products/Intel.h"
#include "shop/products/PassProducts.h"
#include "shop/products/ProductPlacement.h"

#include <algorithm>

namespace Game {

namespace {

using UI::Say;

// All purchases answer alike.
using Purchase = UI::Operation<Meta::BuyKitRequest>;

// A list set on the purchase itself goes before that of its kit. The result can be null, so
// callers test it.
const ItemsList* ListOf(const PurchaseData& purchase) {
    const auto* kit = dynamic_cast<const AbstractKit*>(purchase.productPlacement);
    return KitItemsListIdExtensions::GetData(purchase.thing.list.IsValidValue() || !kit ? purchase.thing.list
                                                                                        : kit->KitItemsListId());
}

// Some names don't tell how much comes.
std::string NameWithAmount(const PurchaseData& purchase) {
    const std::string name = TextsManager::GetText(purchase.PurchasableName());
    const std::string amount = ItemsListExtensions::GetAmount(ListOf(purchase));
    // A digit anywhere in the name counts as the amount: Pack 500 stays as it is, while Coins with
    // 500 inside becomes Coins (500).
    const bool isTold = amount.empty() || name.find_first_of("0123456789") != std::string::npos;
    return isTold ? name : Engine::Format("{0} ({1})", name, amount);
}

// Whoever buys it late has little of it.
std::optional<int> EndOfItsPass(const PurchaseData& purchase) {
    const ProductPlacement* product = purchase.productPlacement;
    if (const ClanPassInfo* pass = Account::Instance().GetClanPassInfo();
        pass && product && product == pass->passData->extraClanPassPointsKit)
        return pass->EndTimestamp();
    if (dynamic_cast<const ExtraPriceProductPlacement*>(product) || dynamic_cast<const BattlePassPoints*>(product) ||
        dynamic_cast<const RewardPassKit*>(product))
        return purchase.endTimestamp;
    return {};
}

// Of what goes with its pass, or of the shop where an event's currency is spent; otherwise nothing.
std::string TimeLeftFor(const PurchaseData& purchase, bool isRedNearItsEnd) {
    const auto until = [isRedNearItsEnd](int end) {
        return TextsManager::GetTextFormat(
            "competition_window_timer",
            BasePassInfo::FormatTimeLeft(Meta::ServerTime::GetRemainingSeconds(end), isRedNearItsEnd));
    };
    if (const std::optional<int> end = EndOfItsPass(purchase))
        return until(*end);
    const EventShopData& shop = EventShopData::CurrentInstance();
    const ItemsList* list = ListOf(purchase);
    const bool isToSpendThere = shop.IsValid() && list && list->items.size() == 1 &&
                                list->items.front().type == Meta::KitRewardType::EventCurrency;
    return isToSpendThere ? Engine::Format("{0}: {1}", shop.ShopName(), until(EventShopData::CurrentEndTimestamp()))
                          : std::string();
}

bool IsForGear(const PurchaseData& purchase) {
    const ItemsList* list = ListOf(purchase);
    // An empty list has to be ruled out by hand, because all_of is true for one.
    return dynamic_cast<const IntelPurchaseData*>(&purchase) ||
           dynamic_cast<const HeroShardsPurchaseData*>(&purchase) ||
           (list && !list->items.empty() && std::ranges::all_of(list->items, &IsGear, &Item::type));
}

// Nothing to ask where nothing is paid, and where the store asks by itself.
std::string Question(const PurchaseData& purchase, bool isForSchemes) {
    const Price& price = purchase.ActualPrice();
    if (!price.IsVirtual() || price.Value() == 0)
        return {};
    const std::string question = TextsManager::GetTextFormat(
        isForSchemes ? "dialog_message_buy_for_schemes_popup" : "dialog_message_buy_for_currency_popup",
        NameWithAmount(purchase), UIConfig::GetPriceString(price),
        UIConfig::GetHexColor(purchase.purchaseMessageDialogColor));
    const std::string left = TimeLeftFor(purchase, true);
    const std::string whole = left.empty() ? question : question + "\n" + left;
    return IsForGear(purchase) ? AskForGear(whole) : whole;
}

// He hears how long it lasts before he gets the money for it.
std::string NameOfWhatHeCannotPay(const PurchaseData& purchase) {
    const std::string name = purchase.NotEnoughCurrencyDialogString(), left = TimeLeftFor(purchase, false);
    return left.empty() ? name : Engine::Format("{0} ({1})", name, left);
}

// Nothing else shows that he has paid for a subscription, until the server hears of it from the store.
void TellOfSubscription() {
    UI::OnceInMenu([] {
        Popups().ShowDialogMessage(
            {.message = TextsManager::GetText("dialog_message_paid_but_unheard"), .ok = {{}}, .isOver = [] {
                 return Account::Instance().IsClubPassActive();
             }});
    });
}

void ShowRewards(const PurchaseData& purchase, const Account::Rewards& rewards, const Engine::Action<>& callback) {
    const std::vector<KitReward> shown = KitRewardExtensions::Convert(rewards);
    // This case stands before the test for empty rewards, where a club pass that brings nothing at
    // once would end without the dialog.
    if (dynamic_cast<const ClubPass*>(purchase.productPlacement)) {
        callback();
        TellOfSubscription();
    } else if (shown.empty()) {
        // A pass: the account has it all by now.
        callback();
    } else if (purchase.kitOpeningScreenData) {
        IScreens::Current()->ActivateKitOpeningScreen(
            purchase.kitOpeningScreenData->For(TextsManager::GetText(purchase.PurchasableName())), shown, callback);
    } else if (purchase.productPlacement) {
        IScreens::Current()->ActivateKitOpeningScreen(*purchase.productPlacement, shown, callback);
    }
}

// What the player has paid for in the store while the server couldn't hear of it: asked for with his next login.
struct UnheardPurchases {
    UnheardPurchases() {
        // The queue is emptied before the loop, since an ask that again gets no answer puts itself
        // back, perhaps while the loop runs, and growing the vector would break its iterators.
        // What another player has paid for goes back too and waits for his login.
        Meta::ServerConnection::OnConnect().Add([this] {
            for (const auto& [playerId, ask] : std::exchange(asks, {}))
                if (playerId == Account::Instance().PlayerId())
                    ask();
                else // somebody else plays here now
                    asks.emplace_back(playerId, ask);
        });
    }

    std::vector<std::pair<std::string, Engine::Action<>>> asks;
};

const Engine::WorldLocal<UnheardPurchases> unheardPurchases;

using Order = Engine::Action<const Account::Rewarded&, const ShopActions::BuyRefused&>;

// Sends the order and, where no answer comes, queues it under the player's id for the next login.
// A repeat runs this again, so an order can be queued several times until it is answered; failure
// is told each time, with an empty result.
void OrderUntilAnswered(const Order& order, const Account::Rewarded& success, const ShopActions::BuyRefused& failure,
                        const Engine::Action<>& heard) {
    // Where only the answer was lost, the account counts it with the next login, and the inbox shows what it brought.
    const auto askAgain = [=] {
        // Asked before anything is sent again: an order that the account has counted meanwhile
        // must not be sent twice. It is forgotten, and heard is called instead of success, as
        // there are no rewards at hand to pass on.
        if (!PaidOrder::IsHeard())
            return OrderUntilAnswered(order, success, failure, heard);
        PaidOrder::Forget();
        heard();
    };
    order(success, [=](std::optional<Meta::BuyResult> result) {
        if (!result)
            unheardPurchases->asks.emplace_back(Account::Instance().PlayerId(), askAgain);
        failure(result);
    });
}

// He sees what he gets, and after a match that has begun meanwhile.
void OrderPaid(const Order& order, const Account::Rewarded& bought, bool isAwaited) {
    // Shared by the answer, the dialog and the login, which come in no fixed order. Whoever
    // exchanges it to false first deals with the player, so the rewards aren't shown twice and the
    // waiting isn't ended twice.
    const auto isWaiting = std::make_shared<bool>(isAwaited);
    const auto goOn = [isWaiting] {
        *isWaiting = false;
        UI::CloseDialog()();
    };
    OrderUntilAnswered(
        order,
        [=](const Account::Rewards& rewards) {
            PaidOrder::Forget();
            if (std::exchange(*isWaiting, false))
                bought(rewards);
            else
                PaidOrder::ShowLater(rewards);
        },
        [=](std::optional<Meta::BuyResult> result) {
            // A result is a real refusal and ends the order; an empty one means that it is queued
            // already, and the player only has to be told.
            if (result) {
                if (std::exchange(*isWaiting, false))
                    Popups().EndWaiting();
                return PaidOrder::TellRefusal();
            }
            UI::OnceInMenu([=] {
                if (*isWaiting)
                    Popups().ShowDialogMessage({.message = TextsManager::GetText("dialog_message_paid_but_unheard"),
                                                .ok = {{.onClick = goOn}},
                                                .isOver = [isWaiting] {
                                                    // Takes the dialog away when a repeated order is
                                                    // answered while it is still open.
                                                    return !*isWaiting;
                                                }});
            });
        },
        [isWaiting] {
            UI::OnceInMenu([isWaiting] {
                if (std::exchange(*isWaiting, false))
                    UI::Explain("inbox_late_answer_header")();
            });
        });
}

// In that of the platform, before the server is asked.
void PayInStore(Data::ProductId id, const Order& order, const Account::Rewarded& bought) {
    const std::string& product = ProductIdExtensions::GetData(id)->GetPlatformDependentProductId();
    // Stores tell the same twice, and call off what somebody allows later.
    const auto last = std::make_shared<std::optional<Engine::PurchaseAnswer>>();
    Engine::SystemServices::Current().BuyProduct(product, [=](Engine::PurchaseAnswer answer) {
        // After Paid nothing more is heard, or a repeated answer would order the same thing twice.
        if (*last == Engine::PurchaseAnswer::Paid)
            return;
        // True only for the first answer. Canceled and then Paid ends the waiting first and orders
        // afterwards with isFirst false, so the rewards go to ShowLater, as the player no longer
        // waits for them.
        const bool isFirst = !std::exchange(*last, answer);
        if (answer == Engine::PurchaseAnswer::Paid)
            OrderPaid(order, bought, isFirst);
        else if (answer == Engine::PurchaseAnswer::Canceled)
            Popups().EndWaiting();
        else
            UI::OnceInMenu(Say("dialog_message_no_store"));
    });
}

} // namespace

std::vector<std::pair<Meta::BuyResult, Engine::Action<>>> PurchaseHelper::Refusals() {
    return {{Meta::BuyResult::NotEnoughRewards, Say("dialog_message_not_enough_rewards")},
            {Meta::BuyResult::PossibleDataMismatch, Say("dialog_data_mismatch")},
            {Meta::BuyResult::PurchaseUnavailable, Say("dialog_message_purchase_unavailable")}};
}

Engine::Action<> PurchaseHelper::Unanswered(bool isFree) {
    return UI::SayUnanswered(isFree ? UI::DialogStake{} : UI::DialogStake::Price);
}

// Time, ownership and money can change while the question is open, so what was true before it is
// tested again after it. A check that fails before the question ends the call at once, and neither
// success nor the continuation is called then.
void PurchaseHelper::TryToBuy(const std::shared_ptr<const PurchaseData>& purchase, const Options& options) {
    if (IScreens::Current()->TryToShowConnectionWarning())
        return;
    // The end of the pass wins over that of the purchase and is worked out once, at the start. An
    // end of 0 is never over; any other is over as soon as 0 seconds are left.
    const auto isOver = [end = EndOfItsPass(*purchase).value_or(purchase->endTimestamp)] {
        return end > 0 && Meta::ServerTime::GetRemainingSeconds(end) <= 0;
    };
    if (isOver())
        return Say("dialog_message_purchase_unavailable")();
    const Price price = purchase->ActualPrice();
    const bool isForSchemes = dynamic_cast<const IntelPurchaseData*>(purchase.get());
    if (!price.IsValid())
        return Engine::Log::Error("{0}: price is not valid!", purchase->PurchaseableDebugName());
    const auto canPay = [price] {
        return !price.IsVirtual() || price.IsAffordable();
    };
    const auto sayNotEnough = [=] {
        Popups().NotEnoughCurrencyToBuy(NameOfWhatHeCannotPay(*purchase), price,
                                        isForSchemes ? "dialog_message_not_enough_schemes_to_create"
                                                     : "dialog_message_not_enough_currency_to_buy",
                                        {});
    };
    if (!canPay())
        return sayNotEnough();

    UI::DialogThing thing = purchase->thing;
    if (!thing.reward && !thing.list.IsValidValue() && !purchase->isDraw)
        thing.product = purchase->productPlacement;
    const ProductPlacement* product = purchase->productPlacement;
    // Without a placement this stays 0, so only IsOwned can tell that he has it.
    const auto count = [product] {
        return product ? Account::Instance().GetPurchasesCount(product->ProductPlacementId()) : 0;
    };
    const auto sayGone = [=, before = count()] { // or his, if he has bought it on another device, or spent its price
        // With 2 bought before and 3 now, he got it elsewhere and is told that it is his. Still 2
        // and too little money means that he spent it; still 2 with enough means that it isn't
        // sold any more, unless IsOwned says otherwise.
        if (count() == before && !canPay())
            return sayNotEnough();
        const bool isHis = count() > before || purchase->IsOwned();
        Say(isHis ? "dialog_message_already_owned" : "dialog_message_purchase_unavailable")();
    };
    Purchase buying{.question = Question(*purchase, isForSchemes),
                    .thing = thing,
                    .stake = UI::DialogStake::Price,
                    .isWaitingHeard = true,
                    .refusals = Refusals(),
                    .unanswered = Unanswered(price.IsFree())};
    // Goes in front of the general entry for the same result, which Refusals has put into the list
    // too.
    buying.refusals.insert(buying.refusals.begin(), {Meta::BuyResult::PurchaseUnavailable, sayGone});
    // The name, wasEnabled and wasForSale are taken now, before the question, as the yardstick for
    // what the checks inside find after it. The rest is captured by value, since this call may
    // have returned by then.
    buying.Run([=, name = NameWithAmount(*purchase), wasEnabled = product && product->Enabled(),
                wasForSale = product && product->IsForSale()](auto done, auto refused) {
        if (isOver()) // while he was asked; what comes next may look just like it
            return refused(Meta::BuyResult::PurchaseUnavailable);
        // wasEnabled is only true with a product, so the pointer needs no test of its own here;
        // the same holds for wasForSale below.
        const bool isGone = wasEnabled && !product->Enabled();
        if (purchase->IsOwned() || (!isGone && wasForSale && !product->IsForSale())) // he has it from another device
            return Say("dialog_message_already_owned")();
        // The name includes the amount, so Coins (500) turning into Coins (700) is noticed, and he
        // doesn't get something else than he agreed to.
        if (isGone || NameWithAmount(*purchase) != name) // or another amount is sold by now
            return refused(Meta::BuyResult::PurchaseUnavailable);
        if (!canPay()) // he has spent it on another device
            return sayNotEnough();
        // The operation is told that it is done before another screen opens. The continuation is
        // left to ShowRewards, while success is called right after it, without waiting for the
        // screen to close.
        const auto bought = [=](const Account::Rewards& rewards) {
            done();
            ShowRewards(*purchase, rewards, options.continuation);
            options.success();
        };
        // Holds the purchase by its shared pointer, since an unanswered order may run again at a
        // login long after this call.
        const Order order = [purchase, source = options.analyticsSourceType](const auto& success, const auto& failure) {
            if (purchase->IsProductPlacementPurchase())
                ShopActions::Instance().BuyProductPlacement(*purchase, success, failure, source);
            else
                ShopActions::Instance().BuyPurchaseable(*purchase, success, failure);
        };
        // With real money a refusal is told by OrderPaid, as the store has been paid by then;
        // otherwise the operation's own refused tells it.
        if (price.type == Meta::Currency::Real)
            PayInStore(price.ProductId(), order, bought);
        else
            order(bought, refused);
    });
}

// It is given once, perhaps on another device or with an answer that got lost.
static Purchase ClaimOf(const ProductPlacement& gift, const PurchaseHelper::Done& done) {
    // The gift is held by reference, so the placement has to live until the answer is there.
    Purchase claim{.isWaitingHeard = true, .done = done, .refusals = PurchaseHelper::Refusals()};
    const auto explain = [&gift] {
        // Gone only if it is off and was never bought. Off after a purchase, or refused while
        // still on, is told as already claimed.
        const bool isGone =
            !gift.Enabled() && !Account::Instance().WasProductPlacementPurchased(gift.ProductPlacementId());
        Say(isGone ? "dialog_message_purchase_unavailable" : "str_battlepass_error_already_claimed")();
    };
    claim.refusals.insert(claim.refusals.begin(), {Meta::BuyResult::PurchaseUnavailable, explain});
    return claim;
}

void PurchaseHelper::TryToClaimBonusProduct(const BonusProduct& bonus, const Done& success) {
    const auto show = [&bonus, success, list = KitItemsListIdExtensions::GetData(bonus.Gift())] {
        // Only the first item of the gift is shown, and a gift without items goes straight to
        // success.
        if (list && !list->items.empty())
            IScreens::Current()->ActivateKitOpeningScreen(
                bonus, {ItemConvertor::ConvertItemToKitReward(list->items.front())}, {});
        success();
    };
    ClaimOf(bonus, show).Run([&bonus](auto done, auto refused) {
        ShopActions::Instance().ClaimBonusProduct(bonus, done, refused);
    });
}

void PurchaseHelper::TryToClaimSalePass(const SalePass& salePass, const Done& success) {
    ClaimOf(salePass, success).Run([&salePass](auto done, auto refused) {
        ShopActions::Instance().ClaimSalePass(salePass, done, refused);
    });
}

void PurchaseHelper::TryToClaimPeriodicReward() {
    const auto& look = PlayerProgressionConfig::Instance().PeriodicReward();
    UI::ClaimRewards(
        UI::Operation<Meta::ClaimPeriodicRewardRequest>{.isWaitingHeard = true,
                                                        .otherwise = Say("str_marathon_error_reward_not_available")},
        look.kitOpeningVisual.For(TextsManager::GetText("shop_periodic_reward_name")),
        [](auto given, auto refused) { ClaimActions::Instance().ClaimPeriodicReward(given, refused); },
        &look.rewardDoublerSettings);
}

// finish is called at each ending: after the rewards are passed on, after the dialog of a refusal
// is opened, and after the word that there is no connection. It doesn't wait for a dialog to be
// closed. askAgain belongs to refusals other than an expired or already activated code, and runs
// when the player confirms the dialog.
void PromoCodeActivator::ActivateCode(const std::string& code, const Engine::Action<>& finish,
                                      const Engine::Action<>& askAgain) {
    using enum Meta::ActivatePromocodeRequest::ResponseType;
    const auto finishAfter = [finish](const Engine::Action<>& reaction) -> Engine::Action<> {
        return [=] {
            reaction();
            finish();
        };
    };
    // May hold finishAfter by reference, as it runs only while the activation is built below; what
    // it returns holds copies.
    const auto refuse = [&finishAfter](std::string_view textKey, const Engine::Action<>& then = {}) {
        return finishAfter([text = Utils::StringUtils::ToUpper(TextsManager::GetText(textKey)), then] {
            Popups().ShowDialogMessage({.message = text, .ok = {{.onClick = then}}, .isRefusal = true});
        });
    };
    const UI::Operation<Meta::ActivatePromocodeRequest> activation{
        .refusals = {{PromocodeIsExpired, refuse("dialog_message_promocode_time_finished")},
                     {PromocodeAlreadyActivated, refuse("dialog_message_promocode_already_activated")}},
        .otherwise = refuse("dialog_message_promocode_invalid_promocode", askAgain),
        .unanswered = finishAfter(UI::SayDisconnected())};
    const auto ask = [=](auto given, auto refused) {
        const auto activated = [=](const Account::Rewards& rewards) {
            given(rewards);
            finish();
        };
        ClaimActions::Instance().ActivatePromocode(code, activated, refused);
    };
    UI::ClaimRewards(
        activation,
        UIConfig::Instance().promocodeKitOpeningVisual.For(TextsManager::GetText("shop_periodic_reward_name")), ask);
}

} // namespace Game
