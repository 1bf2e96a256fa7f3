/*
 * Shows the player's intel and guards purchases that cost it. A purchase is checked against the
 * account first; when intel is lacking, a dialog offers the way to the shop. Nothing is spent
 * here.
 */
#include "ui/loadout/IntelViews.h"

#include "account/Account.h"
#include "content/ShopTab.h"
#include "content/look/UIConfig.h"
#include "core/settings/LocalSettings.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/UIText.h"
#include "shop/Intel.h"
#include "ui/framework/PopupMessageManager.h"
#include "ui/framework/UIManager.h"

namespace Game::UI {

REFLECT(IntelsThumbView::Count, Engine::NoBase, FIELD(rarity), FIELD(label))
REFLECT(IntelsThumbView, Engine::Component, FIELD(_counts))

void IntelsThumbView::UpdateView() {
    for (const Count& count : _counts)
        count.label->SetText(
            UIConfig::FormatIntelCurrency(Account::Instance().GetIntelCount(count.rarity), count.rarity));
}

void OpenIntelShop() {
    const auto& products = ProductPlacementCollection::Instance()->GetItems<Intel>();
    // With no intel on sale the call does nothing; front() needs this check.
    if (!products.empty())
        UIManager::Instance()->ActivateShopScreen(ShopTab::Shards, products.front()->id, true);
}

// Has a side effect: a shortage opens a dialog, so call it once per attempt to buy and not to
// poll.
bool IntelPurchase::CanPay() const {
    // A price of 300 with 120 owned leaves 180, the amount that the dialog names; zero or less
    // means there is enough.
    const int missing = price - Account::Instance().GetIntelCount(rarity);
    if (missing <= 0 || LocalSettings::Instance().TestMode())
        return true;
    // Captures nothing, so it can run after this purchase is gone.
    const auto openShop = [] {
        UIManager::Instance()->PopupMessages().HideDialogMessage();
        OpenIntelShop();
    };
    UIManager::Instance()->PopupMessages().ShowDialogMessage(
        {.message = TextsManager::GetTextFormat("dialog_message_not_enough_currency_to_convert_schemes",
                                                UIConfig::FormatIntelCurrency(missing, rarity)),
         .confirm = {{.label = TextsManager::GetText("black_friday_to_the_shop"), .onClick = openShop}},
         .cancel = {{.label = TextsManager::GetText("game_ok")}}});
    return false;
}

std::string IntelPurchase::Question() const {
    return TextsManager::GetTextFormat("talents_buy_for_question", itemName,
                                       UIConfig::FormatIntelCurrency(price, rarity));
}

} // namespace Game::UI
