#pragma once

#include "content/Price.h"
#include "engine/assets/AssetReference.h"
#include "engine/base/Function.h"
#include "shop/products/Kits.h"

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

    // Of the run of its pass, which begins anew with the next one.
    virtual int EndTimestamp() const { return 0; }

protected:
    void FillPurchaseData(PurchaseData& data) const;
};

// The question names also what comes on top.
struct ElitePassPurchaseData : PurchaseData {
    std::string PurchasableName() const override;

    Engine::Function<std::string()> bonus; // a text; none at the ordinary price
};

// The elite half of a battle pass.
class EliteBattlePass : public ExtraPriceProductPlacement {
    REFLECTED(EliteBattlePass)

public:
    struct EliteBattlePassPurchaseData : ElitePassPurchaseData {
        void Buy(const PurchaseOrder& order) const override;

        bool upgraded = false; // at the extra price
    };

    int EndTimestamp() const override;
    bool IsForSale() const override;
    EliteBattlePassPurchaseData GetPurchaseData() const;
};

class BattlePassPoints;

struct BattlePassPointsPurchaseData : ProductPurchase<BattlePassPoints> {
    std::string PurchasableName() const override; // how many levels these are for the player
};

// Progress in a battle pass.
class BattlePassPoints : public ProductPlacement {
    REFLECTED(BattlePassPoints)

public:
    BattlePassPointsPurchaseData GetPurchaseData() const;
    void Buy(const PurchaseOrder& order) const;
    Engine::Json ExportData() const;

    Price price;
    int points = 0;
};

// What screens ask of the club pass, whichever way it is sold.
class IClubPass {
public:
    virtual ~IClubPass() = default;
    virtual const ProductPlacement& Placement() const = 0;
    virtual const Game::Price& Price() const = 0;
    // While the player has it.
    virtual const UI::TextParams& ActivatedCardDescriptionParams() const = 0;
};

// The account's premium status, for real money.
class ClubPass : public ProductPlacement, public IClubPass {
    REFLECTED(ClubPass)

public:
    bool Enabled() const override;
    bool ShowInOffer() const override;
    bool IsForSale() const override { return ShowInOffer(); }
    // Elsewhere there is a kit in its place.
    bool IsSoldHere() const;
    // The last one while the player has it.
    int Priority() const override;

    const ProductPlacement& Placement() const override { return *this; }
    const Game::Price& Price() const override { return price; }
    const UI::TextParams& ActivatedCardDescriptionParams() const override { return activatedCardDescriptionParams; }
    ProductPurchase<ClubPass> GetPurchaseData() const;
    void Buy(const PurchaseOrder& order) const;
    // One record for each of its names in the stores.
    Engine::Json ExportData() const;

    UI::TextParams activatedCardDescriptionParams;
    Game::Price price;
};

// The same as a kit, where no store sells it.
class ClubPassKit : public Kit, public IClubPass {
    REFLECTED(ClubPassKit)

public:
    bool Enabled() const override;
    // Whoever has it may prolong it in the shop, but is no longer asked.
    bool IsForSale() const override;
    const ProductPlacement& Placement() const override { return *this; }
    const Game::Price& Price() const override { return Game::Price::GetActualPrice(BasePrice(), SalePrice()); }
    const UI::TextParams& ActivatedCardDescriptionParams() const override { return cardDescriptionParams; }
};

// Free for who holds enough of an event's currency.
class SalePass : public ProductPlacement {
    REFLECTED(SalePass)

public:
    // Once, while an event's shop is on.
    bool Enabled() const override;
    bool HasAlert() const override { return CanClaim(); }
    bool CanClaim() const;
    int CurrencyThreshold() const { return _currencyThreshold; }
    // The list of the kit that comes with it; an invalid id when there is none.
    Data::KitItemsListId Gift() const;
    Engine::Json ExportData() const;

private:
    int _currencyThreshold = 0;
};

// Free for who has bought enough of some kits.
class BonusProduct : public ProductPlacement {
    REFLECTED(BonusProduct)

public:
    // Only once, and only for who can buy one of them and lacks the gift, or has earned it.
    bool Enabled() const override;
    // The first one as long as there is no pass for the sale.
    int Priority() const override;
    bool HasAlert() const override { return CanClaim(); }
    int ProductsBought() const;
    // He has bought enough, or can still do so.
    bool IsInReach() const;
    bool CanClaim() const { return ProductsBought() >= _buyThreshold; }

    Data::KitItemsListId ItemsList() const { return _itemsList; }
    // That, or what the player gets in its place if he has it.
    Data::KitItemsListId Gift() const;
    Data::KitBundleViewTemplateId KitTemplate() const { return _kitTemplate; }
    const std::vector<Data::KitId>& RelatedProducts() const { return _relatedProducts; }
    int BuyThreshold() const { return _buyThreshold; }
    Engine::Json ExportData() const;

private:
    Data::KitItemsListId _itemsList;
    Data::KitBundleViewTemplateId _kitTemplate;
    std::vector<Data::KitId> _relatedProducts;
    int _buyThreshold = 0;
};

} // namespace Game
