/*
 * Sends the clan's purchases and sale requests to the server and tells analytics what was spent.
 * Upgrades of capacity, mission slots and tag colour build their request from the clan's current
 * level or count, while the caller's price and level go only into reports. Shop items can be
 * bought directly or through a dialog that checks the balance, asks the player and compares the
 * price once more before it makes the same purchase. The sale requests hand the sale state they
 * receive to InitClanSale before the caller's success callback runs.
 */
#include "account/AccountOperation.h"
#include "account/KitReward.h"
#include "analytics/RewardAnalytics.h"
#include "config/ids/IdExtensions.h"
#include "config/patch/DataUpdateManager.h"
#include "content/look/UIConfig.h"
#include "core/text/StringUtils.h"
#include "core/text/TextsManager.h"
#include "engine/base/Log.h"
#include "engine/reflect/Reflect.h"
#include "guide/IPopups.h"
#include "guide/IScreens.h"
#include "guide/Operation.h"
#include "social/clan/ClanRequests.h"

namespace Game {

using namespace AccountOperation;
using Engine::EnumName, Engine::Log;

namespace {

// The views are copied into strings for the event. Upgrades put a level or colour into
// itemUpgrade; shop items leave it empty.
void ReportSpending(std::string_view currency, int price, std::string_view itemType, std::string_view itemName,
                    const std::string& itemUpgrade) {
    Utils::Analitycs::RewardAnalytics::CurrencySpent({.currencyType = std::string(currency),
                                                      .price = price,
                                                      .itemType = std::string(itemType),
                                                      .itemName = std::string(itemName),
                                                      .itemUpgrade = itemUpgrade});
}

void ShowNotEnoughClanCurrency(const std::string& itemName) {
    Popups().NotEnoughClanCurrencyToBuy(itemName, UIConfig::Instance().goldColor);
}

} // namespace

void ClanRequests::DonateToIncreaseClanCapacity(std::uint8_t desiredCapacity, Meta::Currency priceType, int donation,
                                                Success success,
                                                Refused<Meta::DonateToIncreaseClanCapacityRequest> failure) {
    Meta::DonateToIncreaseClanCapacityRequest request;
    // Carries the donation level as it stands, without the plus one that BuyClanCapacityIncrease
    // adds to the shop level: at level 3 the request says 3. The cast keeps eight bits, so the
    // level has to stay within 0 to 255.
    request.donationCapacityLevel = static_cast<std::uint8_t>(DonationCapacityLevel());
    Perform(request, success, failure, [=, this] {
        // The level is read when this callback runs, not when the request was built, so it can
        // differ from the one sent. desiredCapacity is reported but isn't part of the request.
        Report("DonateToIncreaseClanCapacity",
               {{"desiredCapacity", desiredCapacity}, {"donationCapacityLevel", DonationCapacityLevel()}});
        ReportSpending(EnumName(priceType), donation, "ClanMembersCapacity", "DONATION_CAPACITY_LEVEL",
                       std::to_string(DonationCapacityLevel()));
    });
}

void ClanRequests::BuyClanCapacityIncrease(std::uint8_t desiredCapacity, int price, Success success,
                                           Refused<Meta::BuyClanCapacityIncreaseRequest> failure) {
    Meta::BuyClanCapacityIncreaseRequest request;
    // With a shop level of 2 the request names level 3. Neither desiredCapacity nor price is sent,
    // so a wrong value from the caller would spoil the reports, not the purchase.
    request.shopCapacityLevel = static_cast<std::uint8_t>(ShopCapacityLevel() + 1);
    Perform(request, success, failure, [=, this] {
        Report("BuyClanCapacityIncrease",
               {{"desiredCapacity", desiredCapacity}, {"shopCapacityLevel", ShopCapacityLevel()}});
        ReportSpending("Clan", price, "ClanMembersCapacity", "SHOP_CAPACITY_LEVEL",
                       std::to_string(ShopCapacityLevel()));
    });
}

void ClanRequests::BuyClanMissionSlot(int poolLevel, int price, Success success,
                                      Refused<Meta::BuyClanMissionSlotRequest> failure) {
    Meta::BuyClanMissionSlotRequest request;
    // Slots are numbered by count: a clan with 3 asks for slot 4. poolLevel only labels the
    // spending.
    request.slot = static_cast<std::uint8_t>(MissionSlotsCount() + 1);
    Perform(request, success, failure,
            [=] { ReportSpending("Clan", price, "ClanMissionSlot", "CLAN_MISSION_SLOT", std::to_string(poolLevel)); });
}

void ClanRequests::BuyClanTagColor(std::uint8_t color, int price, Success success,
                                   Refused<Meta::BuyClanTagColorRequest> failure) {
    Meta::BuyClanTagColorRequest request;
    // Names the colour after the clan's current one, so a tagColor of 4 leads to a request for 5.
    // The color parameter reaches analytics alone, and the two agree only if the caller passes
    // that next colour.
    request.color = static_cast<std::uint8_t>(ClanInfo().tagColor + 1);
    Perform(request, success, failure,
            [=] { ReportSpending("Clan", price, "ClanTagColor", "CLAN_TAG_COLOR", std::to_string(color)); });
}

void ClanRequests::BuyClanShopItem(int itemId, bool isEliteItem, Success success,
                                   Refused<Meta::BuyClanShopItemRequest> failure) {
    // Generic because the two shop requests are different types that are filled and sent alike.
    // Both use the one failure callback, typed after the ordinary request, so the elite request's
    // results must fit that type too. Capturing by reference works since the lambda is called
    // before this function returns.
    const auto buy = [&](auto request) {
        request.itemId = Data::ClanShopItemDataId(itemId);
        Perform(request, success, failure, [] { Update(); });
    };
    if (isEliteItem)
        buy(Meta::BuyEliteClanShopItemRequest());
    else
        buy(Meta::BuyClanShopItemRequest());
}

void ClanRequests::TryToBuyClanShopItem(int itemId, bool isEliteItem) {
    const ClanShopItemData* item = ClanShopItemDataCollection::Instance().GetItem(itemId);
    // An unknown id ends the attempt here, with no message to the player.
    if (!item)
        return;
    const std::string itemName = Utils::StringUtils::ToUpper(TextsManager::GetText(item->NameKey()));
    const int price = GetClanShopItemPrice(itemId, isEliteItem);
    // Having exactly the price is enough: at a price of 100, a balance of 100 goes on to the
    // question, while 99 brings the popup and no dialog.
    if (ClanCurrency() < price)
        return ShowNotEnoughClanCurrency(itemName);
    using enum Meta::ClanBuyShopItemResultType;
    // Typed after the ordinary request even for elite items, because BuyClanShopItem takes that
    // request's failure callback for both. The callbacks capture the price by value, so the
    // question, the later comparison and the spending report all use the same number.
    UI::Operation<Meta::BuyClanShopItemRequest>{
        .question =
            TextsManager::GetTextFormat("dialog_message_buy_for_currency_popup", itemName,
                                        UIConfig::FormatClanCurrency(price), UIConfig::Instance().GoldColorHex()),
        .thing = {.reward = std::make_shared<KitReward>(item->Reward())},
        .stake = UI::DialogStake::Price,
        .isWaitingHeard = true,
        .done =
            [=] { ReportSpending("Clan", price, EnumName(item->type), std::to_string(item->GetNormalizedId()), {}); },
        .refusals = {{NotPermitted, UI::Say("clan_shop_message_only_president_can_buy")},
                     {NotEnoughClanCurrency,
                      [itemName] {
                          // The server can refuse for lack of currency although the check above
                          // passed, as when the balance known here is out of date. The player then
                          // sees the same popup.
                          ShowNotEnoughClanCurrency(itemName);
                      }},
                     {NotAvailable, UI::Say("clan_shop_error_item_is_missing")}}}
        .Run([=, this](auto done, auto refused) {
            // Looked up again when the purchase is about to be sent. If the player was asked for
            // 100 and the price is now 120, he gets the message and no request goes out. A price
            // of 0 or less doesn't count as a change, and the purchase goes on.
            const int now = GetClanShopItemPrice(itemId, isEliteItem);
            if (now > 0 && now != price) // by newer configuration; the server isn't told what he was asked for
                return UI::Say("dialog_price_was_changed")();
            BuyClanShopItem(itemId, isEliteItem, done, refused);
        });
}

void ClanRequests::CreateClanSale(Data::ClanSaleId clanSaleId, Success success,
                                  Refused<Meta::CreateClanSaleRequest> failure) {
    using Request = Meta::CreateClanSaleRequest;
    using enum Request::ResultType;
    Request request;
    request.clanSaleId = static_cast<std::uint16_t>(clanSaleId.Value());
    // Adds a log line to the caller's callback for the case that no answer comes. Refusals don't
    // pass through here: the handler below calls failure itself, with the result.
    const Refused<Request> unanswered = [failure](const auto& none) {
        Log::Info("CreateClanSale: failure");
        failure(none);
    };
    Send(request, unanswered, [=, this](Request::Response& response) {
        Log::Info("CreateClanSale: result: {0}", EnumName(response.result));
        // This result brings a configuration patch, which is applied before the account is
        // updated; TakeIn is left out for it. There is no return, so the refusal check below runs
        // after either branch.
        if (response.result == PossibleDataMismatch) {
            DataUpdateManager::dataPatch().HandleNewVersion(response.patch.sha1, response.patch.data);
            Account::Instance().Update();
        } else {
            TakeIn(response);
        }
        if (IsRefused(response)) {
            GetClanSaleState(); // one may be on that he doesn't know of
            return failure(response.result);
        }
        Report("StartClanSale");
        // Set before the callback, so that success can already read the new sale.
        InitClanSale(response.clanSaleState);
        success();
    });
}

void ClanRequests::RequestClanSale(Success success, Success failure) {
    Send(Meta::RequestClanSaleRequest(), failure, [=, this](Meta::RequestClanSaleRequest::Response& response) {
        InitClanSale(response.state);
        success();
    });
}

void ClanRequests::ClaimClanSaleGift(Engine::Action<const std::vector<Meta::KitReward>&> success,
                                     Refused<Meta::ClaimClanSaleGiftRequest> failure) {
    Send(Meta::ClaimClanSaleGiftRequest(), failure, [=, this](Meta::ClaimClanSaleGiftRequest::Response& response) {
        InitClanSale(response.state); // comes with refusals, too
        // A refused claim leaves here, before the rewards are logged, so that only granted gifts
        // reach analytics.
        if (IsRefused(response)) {
            Log::Error("ClaimClanSaleGift request failed. Result: {0}", EnumName(response.result));
            return failure(response.result);
        }
        Utils::Analitycs::RewardAnalytics::LogRewards(KitRewardExtensions::Convert(response.rewards), "ClanSaleGift");
        TakeIn(response);
        // The rewards are passed by reference out of the answer, so a callback that needs them
        // later has to copy them.
        success(response.rewards);
    });
}

} // namespace Game
