#pragma once

#include "content/Price.h"
#include "shop/PurchaseData.h"
#include "shop/products/ProductPlacement.h"

namespace Game {

// The sign over a kit's card.
struct KitSignBoard {
    REFLECTED_RECORD(KitSignBoard)

    bool enabled = false;
    std::string localizationKey;
    Engine::Color color;
    Engine::Vector2 position;
    float height = 0;
    int fontSize = 0;
};

// What an offer changes of a kit, besides its presentation.
class KitModifier : public ProductPlacementModifier {
    REFLECTED(KitModifier)

public:
    const Price* SalePrice() const { return _overrideSalePrice ? &_salePrice : nullptr; }
    std::optional<Data::KitItemsListId> KitItemsListId() const { return Override(_overrideItemsList, _kitItemsListId); }
    // Comes with the other list.
    std::optional<Data::KitBundleViewTemplateId> KitBundleViewTemplateId() const {
        return Override(_overrideItemsList && _kitBundleViewTemplateId.IsValidValue(), _kitBundleViewTemplateId);
    }
    const Game::KitSignBoard* KitSignBoard() const { return _overrideSignboard ? &_signBoard : nullptr; }
    Engine::Json ExportData() const;

private:
    bool _overrideSalePrice = false;
    Price _salePrice;
    bool _overrideItemsList = false;
    Data::KitItemsListId _kitItemsListId;
    Data::KitBundleViewTemplateId _kitBundleViewTemplateId;
    bool _overrideSignboard = false;
    Game::KitSignBoard _signBoard;
};

class CustomKitModifier : public ProductPlacementModifier {
    REFLECTED(CustomKitModifier)

public:
    Engine::Json ExportData() const;
};

class AbstractKit;

struct KitPurchase : ProductPurchase<AbstractKit> {
    bool IsOwned() const override; // all that may be in it
};

// Sells a loot list.
class AbstractKit : public ProductPlacement {
    REFLECTED(AbstractKit)

public:
    // The active offer's.
    const KitModifier* Modifier() const { return dynamic_cast<const KitModifier*>(GetModifier()); }
    const ProductPlacementModifier* GetModifier() const override { return OfferModifier(); }

    Data::KitItemsListId KitItemsListId() const;
    Data::KitBundleViewTemplateId KitBundleViewTemplateId() const;
    const Price& BasePrice() const { return _basePrice; }
    const Price& SalePrice() const;
    Meta::ItemRarity Rarity() const { return _rarity; }
    const Game::KitSignBoard& KitSignBoard() const;
    virtual KitPurchase GetPurchaseData() const;
    virtual void Buy(const PurchaseOrder& order) const = 0;

private:
    Data::KitItemsListId _itemsListId;
    Data::KitBundleViewTemplateId _kitBundleViewTemplateId;
    Price _basePrice;
    Price _salePrice;
    Meta::ItemRarity _rarity = Meta::ItemRarity::Common;
    Game::KitSignBoard _signBoard;
};

class Kit : public AbstractKit {
    REFLECTED(Kit)

public:
    void Buy(const PurchaseOrder& order) const override;
    bool Enabled() const override { return AbstractKit::Enabled() && ShouldShow(); }
    // Sold-out kits come last.
    int Priority() const override;
    bool IsPurchasesLimitExceeded() const;
    int PurchasesLimit() const { return _purchasesLimit; } // below 1: none
    Data::PPID OverrideProduct() const { return _overrideProduct; }
    // The player is of the right strength, the kit has something for him, and its event is on.
    bool ShouldShow() const;
    Engine::Json ExportData() const;

    Data::SalePassId SalePassId;

private:
    float _maxRedundancy = 0; // for the server alone
    int _purchasesLimit = 0;
    int _minPlayerLevel = 0;
    int _maxPlayerPrimaryWeaponGrade = 10;
    Data::PPID _overrideProduct; // hides the kit while it is on sale itself
};

} // namespace Game
