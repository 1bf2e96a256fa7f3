/*
 * Shows the player's intel in little room and leads to the shop, either to the first product or to
 * the one that fits a missing price.
 */
#include "ui/loadout/IntelsThumbView.h"

#include "account/Account.h"
#include "content/ShopTab.h"
#include "content/look/UIConfig.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIText.h"
#include "shop/products/Intel.h"
#include "ui/framework/UIManager.h"

#include <algorithm>

namespace Game::UI {

REFLECT(IntelsThumbView::Count, Engine::NoBase, FIELD(rarity), FIELD(label))
REFLECT(IntelsThumbView, Engine::Component, FIELD(_counts), FIELD(_button))

void IntelsThumbView::Awake() {
    _button->onClick.Add(this, [] {
        const std::vector<Intel*> sold = ProductPlacementCollection::Instance().GetItems<Intel>();
        // A click does nothing while the UI is busy or no intel is on sale.
        if (!sold.empty() && !UIManager::Instance()->IsBusy())
            UIManager::Instance()->ActivateShopScreen(ShopTab::Shards, sold.front()->id, true);
    });
}

void IntelsThumbView::UpdateView() {
    constexpr int most = 999; // that there is room for
    for (const Count& count : _counts) {
        const int owned = Account::Instance().GetIntelCount(count.rarity);
        std::string text = UIConfig::FormatIntelCurrency(std::min(owned, most), count.rarity);
        // With 1200 owned the text is made for 999 and becomes 999+; exactly 999 gets no plus. The
        // 3 is the number of digits in the limit and has to change with it.
        if (owned > most)
            text.insert(text.find(std::to_string(most)) + 3, "+");
        count.label->SetText(text);
    }
}

void OpenIntelShop(const Price& price) {
    const int set = Intel::GetSuitableSetIndex(price);
    // The first product that holds the price's rarity is opened and ends the search; if none does,
    // no shop opens.
    for (const Intel* intel : ProductPlacementCollection::Instance().GetItems<Intel>())
        if (std::ranges::count(intel->Rarities(), Price::ConvertIntelTypeToItemRarity(price.type)))
            return UIManager::Instance()->ActivateShopScreen(ShopTab::Shards, intel->id, true, set);
}

} // namespace Game::UI
