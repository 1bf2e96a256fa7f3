#pragma once

#include "meta/messages/PassMessages.h"
#include "shop/products/PassProducts.h"

namespace Game {

// The elite half of a clan pass.
class EliteClanPass : public ExtraPriceProductPlacement {
    REFLECTED(EliteClanPass)

public:
    struct PurchaseInfo {
        Meta::BuyPremiumClanPassRequest::PremiumType premiumType{};
    };
    struct EliteClanPassPurchaseData : ElitePassPurchaseData {
        void Buy(const PurchaseOrder& order) const override;

        PurchaseInfo purchaseInfo;
    };

    int EndTimestamp() const override;
    bool IsForSale() const override;
    EliteClanPassPurchaseData GetPurchaseData() const;

    Data::KitItemsListId extraItemList; // comes with the extra price
};

} // namespace Game
