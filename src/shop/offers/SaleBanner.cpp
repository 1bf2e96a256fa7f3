/*
 * Leads from a sale's banner to the first of its placements that is still sold and not yet bought;
 * the banner is ignored when none is sold.
 */
#include "shop/offers/SaleBanner.h"

#include "account/Account.h"
#include "engine/reflect/Needed.h"
#include "guide/IScreens.h"
#include "shop/products/ProductPlacement.h"

#include <algorithm>

namespace Game {

REFLECT(SaleBanner, BannerData, FIELD(_productPlacements, Engine::Needed))

namespace {

// An entry of a patch's list may be none.
bool IsSold(const ProductPlacement* placement) {
    return placement && placement->Enabled();
}

} // namespace

bool SaleBanner::Ignore() const {
    return std::ranges::none_of(_productPlacements, IsSold);
}

void SaleBanner::OnClick() {
    const ProductPlacement* first = nullptr;
    // The lowest priority number wins, and the strict < keeps the earlier of equals: of 5, 2, 2 it
    // takes the first 2.
    for (const ProductPlacement* placement : _productPlacements)
        if (IsSold(placement) && !Account::Instance().WasProductPlacementPurchased(placement->ProductPlacementId()) &&
            (!first || placement->Priority() < first->Priority()))
            first = placement;
    IScreens::Current()->ActivateShopScreen(UI::ShopTab::Sales, first ? first->id : -1, true);
}

} // namespace Game
