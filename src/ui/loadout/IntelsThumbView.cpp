#include "ui/loadout/IntelsThumbView.h"

#include "account/Account.h"
#include "content/ShopTab.h"
#include "content/look/UIConfig.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/UIText.h"
#include "shop/products/Intel.h"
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
    const auto& products = ProductPlacementCollection::Instance().GetItems<Intel>();
    if (!products.empty())
        UIManager::Instance()->ActivateShopScreen(ShopTab::Shards, products.front()->id, true);
}

} // namespace Game::UI
