#pragma once

#include "shop/products/Kits.h"

namespace Game {

struct KitSetPurchaseData : PurchaseData {
    void Buy(const PurchaseOrder& order) const override;
    std::string PurchasableName() const override;

    int quantity = 0;
};

// Sells one loot list in several quantities.
class KitSet : public ProductPlacement {
    REFLECTED(KitSet)

public:
    using KitSetPurchaseData = Game::KitSetPurchaseData;
    struct Set {
        REFLECTED_RECORD(Set)

        KitSetPurchaseData GetPurchaseData() const;
        Engine::Json ExportData() const;

        int quantity = 0;
        Price basePrice;
        Price salePrice;
        KitSet* parentKitSet = nullptr;
    };

    bool Enabled() const override { return ProductPlacement::Enabled() && ShouldShow(); }
    const ProductPlacementModifier* GetModifier() const override { return OfferModifier(); }
    bool ShouldShow() const;

    Data::KitItemsListId KitItemsListId() const { return _itemsListId; }
    Data::KitBundleViewTemplateId KitBundleViewTemplateId() const { return _kitBundleViewTemplateId; }
    Meta::ItemRarity Rarity() const { return _rarity; }
    const Game::KitSignBoard& KitSignBoard() const { return _signBoard; }
    // Each knows this kit set.
    const std::vector<Set>& Sets();
    Engine::Json ExportData() const;

    std::string singleItemSetLocalizationKey = "rating_screen_bar_subtext_kit";
    std::string multipleItemsSetLocalizationKey = "rating_screen_bar_subtext_kits";

private:
    Data::KitItemsListId _itemsListId;
    Data::KitBundleViewTemplateId _kitBundleViewTemplateId;
    int _profitMult = 0; // for the server alone
    int _roundParam = 1; // for the server alone
    int _minPlayerLevel = 0;
    Meta::ItemRarity _rarity = Meta::ItemRarity::Common;
    Game::KitSignBoard _signBoard;
    std::vector<Set> _sets;
};

class KitSetModifier : public ProductPlacementModifier {
    REFLECTED(KitSetModifier)
};

namespace UI {

// How the box opens in which all of them come: as the shop's crate that the first such picture shows, else as usual.
const KitOpeningVisual& KitOpeningOf(const std::vector<Data::KitBundleViewTemplateId>& ids,
                                     const KitOpeningVisual& usual);

} // namespace UI

} // namespace Game
