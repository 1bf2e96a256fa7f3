#include "shop/offers/SaleBanner.h"

#include "account/Account.h"
#include "guide/IScreens.h"
#include "shop/products/ProductPlacement.h"

#include <algorithm>

namespace Game {

REFLECT(SaleBanner, BannerData, FIELD(_productPlacements))

bool SaleBanner::Ignore() const {
    return std::ranges::none_of(_productPlacements, &ProductPlacement::Enabled);
}

void SaleBanner::OnClick() {
    const ProductPlacement* first = nullptr;
    for (const ProductPlacement* placement : _productPlacements)
        if (placement->Enabled() &&
            !Account::Instance().WasProductPlacementPurchased(placement->ProductPlacementId()) &&
            (!first || placement->Priority() < first->Priority()))
            first = placement;
    IScreens::Current()->ActivateShopScreen(UI::ShopTab::Sales, first ? first->id : -1, true);
}

} // namespace Game
