#pragma once

#include "content/Price.h"
#include "engine/assets/AssetReference.h"
#include "meta/messages/ClanTradeMessages.h"
#include "shop/ProductPlacement.h"
#include "shop/PurchaseData.h"

namespace Game {

// Sold at a normal price, or for more with something on top.
class ExtraPriceProductPlacement : public ProductPlacement {
    REFLECTED(ExtraPriceProductPlacement)

public:
    bool ShowInOffer() const override { return false; }

    Price price;
    Price extraPrice;
    Price oldPrice; // shown crossed out
    Engine::AssetReference defaultImage;
    Engine::AssetReference eliteImage;
    bool UseExtraPrice = false; // for the next purchase

protected:
    void FillPurchaseData(PurchaseData& data) const;
};

// The elite half of a battle pass.
class EliteBattlePass : public ExtraPriceProductPlacement {
    REFLECTED(EliteBattlePass)

public:
    struct EliteBattlePassPurchaseData : PurchaseData {
        bool upgraded = false; // at the extra price
    };

    EliteBattlePassPurchaseData GetPurchaseData() const;
};

class EliteClanPass : public ExtraPriceProductPlacement {
    REFLECTED(EliteClanPass)

public:
    struct PurchaseInfo {
        Meta::BuyPremiumClanPassRequest::PremiumType premiumType{};
    };
    struct EliteClanPassPurchaseData : PurchaseData {
        PurchaseInfo purchaseInfo;
    };

    EliteClanPassPurchaseData GetPurchaseData() const;

    Data::KitItemsListId extraItemList; // comes with the extra price
};

// Progress in a battle pass.
class BattlePassPoints : public ProductPlacement {
    REFLECTED(BattlePassPoints)

public:
    PurchaseData GetPurchaseData() const;

    Price price;
    int points = 0;
};

// Free for who holds enough of an event's currency.
class SalePass : public ProductPlacement {
    REFLECTED(SalePass)

public:
    int CurrencyThreshold() const { return _currencyThreshold; }

private:
    int _currencyThreshold = 0;
};

// Free for who has bought enough of some kits.
class BonusProduct : public ProductPlacement {
    REFLECTED(BonusProduct)

public:
    // Only once.
    bool Enabled() const override;
    int ProductsBought() const;
    bool CanClaim() const { return ProductsBought() >= _buyThreshold; }

    Data::KitItemsListId ItemsList() const { return _itemsList; }
    Data::KitBundleViewTemplateId KitTemplate() const { return _kitTemplate; }
    const std::vector<Data::KitId>& RelatedProducts() const { return _relatedProducts; }
    int BuyThreshold() const { return _buyThreshold; }

private:
    Data::KitItemsListId _itemsList;
    Data::KitBundleViewTemplateId _kitTemplate;
    std::vector<Data::KitId> _relatedProducts;
    int _buyThreshold = 0;
};

} // namespace Game
