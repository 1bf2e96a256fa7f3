#pragma once

#include "shop/PurchaseData.h"
#include "shop/products/ProductPlacement.h"

namespace Game {

class Intel;

struct IntelPurchaseInfo {
    int quantity = 0;
    Meta::ItemRarity rarity{};
    Meta::Currency currency{};
    int price = 0;
    bool isRecommendation = false;
};

struct IntelPurchaseData : PurchaseData {
    void Buy(const PurchaseOrder& order) const override;
    std::string PurchaseableDebugName() const override;
    std::string PurchasableName() const override;

    IntelPurchaseInfo purchaseInfo;
};

// So much intel of one rarity, bought at once.
class IntelSet {
public:
    REFLECTED_RECORD(IntelSet)

    const Price& ActualPrice() const { return Price::GetActualPrice(basePrice, salePrice); }
    IntelPurchaseData GetPurchaseData() const;
    Engine::Json ExportData() const;

    int quantity = 0;
    Meta::ItemRarity rarity = Meta::ItemRarity::Common;
    Price basePrice; // may be in intel of another rarity
    Price salePrice;
    Intel* parentIntel = nullptr;
    bool isRecommendation = false; // set when the shop proposes it
};

// Sells intel, with which modules and talents are bought.
class Intel : public ProductPlacement {
    REFLECTED(Intel)

public:
    using Set = IntelSet;
    using PurchaseInfo = IntelPurchaseInfo;
    using IntelPurchaseData = Game::IntelPurchaseData;

    const ProductPlacementModifier* GetModifier() const override { return OfferModifier(); }
    const std::vector<Set>& Sets() const { return _sets; }
    std::vector<Meta::ItemRarity> Rarities() const; // that are sold, each once
    // Each set knows whose it is.
    void AfterFieldsRead();

    // The first one; null when intel isn't sold.
    static Intel* GetProductPlacement();
    // The first set that gives the player what is missing for a price in intel, or the last one of that rarity. It is
    // recommended from then on. -1 when that rarity isn't sold.
    static int GetSuitableSetIndex(const Price& price);
    static void RecommendNothing();
    // There is a module or a talent that the player hasn't made yet.
    static bool IsOfUse();

private:
    std::vector<Set> _sets;
};

} // namespace Game
