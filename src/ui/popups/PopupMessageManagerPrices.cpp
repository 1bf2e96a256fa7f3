/*
 * Tells the player that he lacks a currency and leads him to more of it. Both
 * NotEnoughCurrencyToBuy overloads build a text, append the missing amount and hand over to
 * AskToGetCurrency, which chooses between the special answers for two currencies, a refusal, and a
 * question with a way to get more. They differ in what follows: one tries an offer when the player
 * backs out, the other runs the caller's action when he agrees. Clan currency goes straight to a
 * refusal, and the shards text is returned to the caller instead of being shown.
 */
#include "content/HeldCurrency.h"
#include "content/Price.h"
#include "content/ShopTab.h"
#include "core/text/StringUtils.h"
#include "core/text/TextsManager.h"
#include "engine/world/Time.h"
#include "guide/Announcements.h"
#include "progression/EventData.h"
#include "shop/VipShopData.h"
#include "shop/offers/MetaOffersConfig.h"
#include "shop/products/EventShopData.h"
#include "shop/products/Intel.h"
#include "shop/products/Kits.h"
#include "ui/framework/AbstractScreen.h"
#include "ui/framework/UIManager.h"
#include "ui/popups/PopupMessageManager.h"

#include <algorithm>

namespace Game {

using Utils::StringUtils;

static void ScrollToIntel(const Price& price) {
    const UIManager& manager = *UIManager::Instance();
    // The range test relies on Meta::Currency listing the intel kinds together, from CommonIntel
    // to LegendaryIntel. Outside the shop there is nothing to scroll, so the current state is
    // checked too.
    if (price.type < Meta::Currency::CommonIntel || price.type > Meta::Currency::LegendaryIntel ||
        manager.CurrentState().navigationNodeId != manager.ShopScreenNodeId())
        return;
    // A negative index means that no set suits the price, and the shop stays where it is.
    if (const int set = Intel::GetSuitableSetIndex(price); set >= 0)
        manager.CurrentScreen()->ScrollToActiveItem(set, false, true);
}

// Brings its own line break, so callers can append it without a check. For a price of 100 with 70
// held it names 30; with 120 held the difference is -20 and the result is empty.
static std::string Missing(const Price& price) {
    const Price lack(price.type, static_cast<int>(price.Value() - HeldCurrency(price.type)));
    return lack.Value() > 0
               ? "\n" + TextsManager::GetTextFormat("dialog_message_currency_missing", UIConfig::GetPriceString(lack))
               : std::string();
}

void PopupMessageManager::NotEnoughCurrencyToBuy(std::string_view itemName, const Price& price,
                                                 UIConfig::NotEnoughCurrencyAction::ActionType action,
                                                 Data::WeaponId weaponId, Data::AbilityId abilityId,
                                                 Data::HeroId heroId) {
    const UIConfig& look = UIConfig::Instance();
    const std::string color = Price::GetCurrencyNumbersColorHex(price.type);
    const auto found =
        std::ranges::find(look.notEnoughCurrencyActions, action, &UIConfig::NotEnoughCurrencyAction::actionType);
    // Without a configured entry for the action the message stays empty, and the missing amount is
    // left off too.
    AskToGetCurrency(found == look.notEnoughCurrencyActions.end()
                         ? std::string()
                         : TextsManager::GetTextFormat(found->localizationKey, TextsManager::GetText(itemName),
                                                       Price::GetCurrencySign(price.type), look.GoldColorHex(), color) +
                               Missing(price),
                     price, {}, [=] {
                         // Runs when the player leaves the dialog, also through the single button
                         // of the refusal. Actions other than Upgrade count as buying.
                         TryToShowOffer(action == UIConfig::NotEnoughCurrencyAction::ActionType::Upgrade, weaponId,
                                        abilityId, heroId);
                     });
}

void PopupMessageManager::TryToShowOffer(bool isUpgrade, Data::WeaponId weaponId, Data::AbilityId abilityId,
                                         Data::HeroId heroId) {
    using enum AbstractOffer::ContextType;
    // Copied into the announcement, since the offer may be asked for after this method has
    // returned.
    const MetaOffersConfig::Context context{.type = isUpgrade ? NotEnoughCurrencyToUpgrade : NotEnoughCurrencyToBuy,
                                            .weaponId = weaponId,
                                            .abilityId = abilityId,
                                            .heroId = heroId};
    constexpr double longestWait = 1; // seconds, for the dialog that led here; then he does something else
    Announcements::Tell({.rank = Announcement::Rank::Wish,
                         .say = [context] { return MetaOffersConfig::Instance().TryShowOffer(context); },
                         .isOver =
                             [end = Engine::Time::UnscaledTime() + longestWait] {
                                 // The end is fixed when the wish is queued: told at 50, it still
                                 // stands at 51 and is over after that.
                                 return Engine::Time::UnscaledTime() > end;
                             }});
}

void PopupMessageManager::NotEnoughCurrencyToBuy(std::string_view itemName, const Price& price,
                                                 std::string_view messageKey, const Engine::Action<>& onConfirm) {
    const std::string color = Price::GetCurrencySignColorHex(price.type);
    // Intel lies in the shop in sets, of which one is enough.
    const auto get = [=] {
        // OnCurrencyButtonClicked has no branch for intel, so the player stays on his screen, and
        // the scroll works if that is already the shop. The caller's action comes last.
        ScrollToIntel(price);
        onConfirm();
    };
    AskToGetCurrency(TextsManager::GetTextFormat(messageKey, TextsManager::GetText(itemName),
                                                 Price::GetCurrencySign(price.type),
                                                 UIConfig::Instance().GoldColorHex(), color) +
                         Missing(price),
                     price, get, {});
}

namespace {

// Gold is sold for cash and cash for gold. Whoever has too little of either would be led in a circle.
bool IsSoldToPlayer(Meta::Currency currency) {
    if (currency != Meta::Currency::Soft && currency != Meta::Currency::Hard)
        return true;
    const auto tab = currency == Meta::Currency::Soft ? UI::ShopTab::SoftCurrency : UI::ShopTab::HardCurrency;
    // One affordable product is enough. A product that isn't a kit has no price to compare here
    // and counts as within reach. An empty tab gives false, which leads to the refusal.
    return std::ranges::any_of(
        ProductPlacementCollection::Instance().GetProductsForTab(tab), [](const ProductPlacement* product) {
            const auto* kit = dynamic_cast<const AbstractKit*>(product);
            return !kit || Price::GetActualPrice(kit->BasePrice(), kit->SalePrice()).IsAffordable();
        });
}

} // namespace

// The two special currencies return before the callbacks are wired up, so neither onConfirm nor
// onCancel runs for them. Event currency takes that way just while its sale data isn't valid;
// otherwise it is handled like the rest.
void PopupMessageManager::AskToGetCurrency(std::string message, const Price& price, const Engine::Action<>& onConfirm,
                                           const Engine::Action<>& onCancel) {
    const Meta::Currency currency = price.type;
    // These two can't always be bought. Their shops say how else to come by them.
    if (currency == Meta::Currency::Vip)
        return VipShopData::ShowNotEnoughCurrencyDialog();
    if (currency == Meta::Currency::Event && !EventCurrencySaleData::CurrentInstance().IsValid())
        return Refuse(EventShopData::CurrentInstance().NotEnoughCurrencyMessage(std::move(message)));
    // Captures copies, because the buttons are pressed after this method has returned. Hiding
    // comes first, so that it can't take down a dialog which the later steps open.
    const auto get = [=, this] {
        HideDialogMessage();
        OnCurrencyButtonClicked(currency);
        onConfirm();
    };
    const auto leave = [=, this] {
        HideDialogMessage();
        onCancel();
    };
    const auto hasEnough = [price] { // by now: a reward has come, or he has got some on another device
        return price.IsAffordable();
    };
    // The only button carries leave, so a player who can't buy still gets what the caller planned
    // for a cancel.
    if (!IsSoldToPlayer(currency))
        return ShowDialogMessage({.message = StringUtils::ToUpper(message) + "\n" +
                                             TextsManager::GetText("dialog_message_currency_is_earned"),
                                  .ok = {{.onClick = leave}},
                                  .isRefusal = true,
                                  .isOver = hasEnough});
    constexpr const char* onButton = "#0F1A29FF"; // gold can't be seen on gold
    ShowDialogMessage({.message = StringUtils::ToUpper(message),
                       .confirm = {{.label = TextsManager::GetTextFormat("dialog_message_buy_currency",
                                                                         Price::GetCurrencySign(currency), onButton),
                                    .onClick = get}},
                       .cancel = {{.label = TextsManager::GetText("game_ok"), .onClick = leave}},
                       .isRefusal = true,
                       .isOver = hasEnough});
}

void PopupMessageManager::NotEnoughClanCurrencyToBuy(std::string_view itemName, const Engine::Color& itemColor) {
    const UIConfig& look = UIConfig::Instance();
    Refuse(StringUtils::ToUpper(TextsManager::GetTextFormat(
        "dialog_message_not_enough_currency_to_buy", TextsManager::GetText(itemName), look.clanCurrencySign,
        UIConfig::GetHexColor(itemColor), look.ClanCurrencyColorHex())));
}

// itemName goes in as given, without the GetText lookup of the other messages, so it has to be
// readable text already. The rarity colour is used twice, around the sign and as the last
// argument.
std::string PopupMessageManager::GetNotEnoughShardsMessageString(std::string_view itemName, Meta::ItemRarity rarity,
                                                                 bool isUpgrade) {
    const UIConfig& look = UIConfig::Instance();
    const std::string color = UIConfig::GetHexColor(look.GetRarityColorSet(rarity).color);
    return StringUtils::ToUpper(TextsManager::GetTextFormat(
        isUpgrade ? "dialog_message_not_enough_shards_to_upgrade" : "dialog_message_not_enough_shards_to_buy",
        "<color=" + color + ">" + look.gearCurrencySign + "</color>", itemName, color));
}

// Currencies without a branch do nothing. The claim test has to stand before the general event
// branch, which would otherwise catch players with currency waiting.
void PopupMessageManager::OnCurrencyButtonClicked(Meta::Currency currency) {
    const EventData& event = *EventData::CurrentInstance();
    if (currency == Meta::Currency::Soft)
        UIManager::Instance()->ActivateShopScreen(UI::ShopTab::SoftCurrency, -1, true);
    else if (currency == Meta::Currency::Hard)
        UIManager::Instance()->ActivateShopScreen(UI::ShopTab::HardCurrency, -1, true);
    else if (currency == Meta::Currency::Event && event.HasCurrencyToClaim())
        UIManager::Instance()->ActivateEventScreen(); // which opens where it waits
    else if (currency == Meta::Currency::Event)
        event.OnCurrencyButtonClick();
}

} // namespace Game
