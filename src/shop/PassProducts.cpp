#include "shop/PassProducts.h"

#include "account/Account.h"

#include <algorithm>

namespace Game {

REFLECT(ExtraPriceProductPlacement, ProductPlacement, FIELD(price), FIELD(extraPrice), FIELD(oldPrice),
        FIELD(defaultImage), FIELD(eliteImage))
REFLECT(EliteBattlePass, ExtraPriceProductPlacement)
REFLECT(EliteClanPass, ExtraPriceProductPlacement, FIELD(extraItemList))
REFLECT(BattlePassPoints, ProductPlacement, FIELD(price), FIELD(points))
REFLECT(SalePass, ProductPlacement, FIELD(_currencyThreshold))
REFLECT(BonusProduct, ProductPlacement, FIELD(_itemsList), FIELD(_kitTemplate), FIELD(_relatedProducts),
        FIELD(_buyThreshold))

void ExtraPriceProductPlacement::FillPurchaseData(PurchaseData& data) const {
    data.basePrice = UseExtraPrice ? extraPrice : price;
    data.productPlacement = this;
}

EliteBattlePass::EliteBattlePassPurchaseData EliteBattlePass::GetPurchaseData() const {
    EliteBattlePassPurchaseData data;
    FillPurchaseData(data);
    data.upgraded = UseExtraPrice;
    return data;
}

EliteClanPass::EliteClanPassPurchaseData EliteClanPass::GetPurchaseData() const {
    using enum Meta::BuyPremiumClanPassRequest::PremiumType;
    EliteClanPassPurchaseData data;
    FillPurchaseData(data);
    data.purchaseInfo.premiumType = UseExtraPrice ? Extra : Default;
    return data;
}

PurchaseData BattlePassPoints::GetPurchaseData() const {
    PurchaseData data;
    data.basePrice = price;
    data.productPlacement = this;
    return data;
}

bool BonusProduct::Enabled() const {
    return ProductPlacement::Enabled() && !Account::Instance().WasProductPlacementPurchased(ProductPlacementId());
}

int BonusProduct::ProductsBought() const {
    return static_cast<int>(std::ranges::count_if(_relatedProducts, [](Data::KitId kit) {
        return Account::Instance().WasProductPlacementPurchased(Data::PPID(kit.Value()));
    }));
}

} // namespace Game
