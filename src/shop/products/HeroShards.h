#pragma once

#include "shop/PurchaseData.h"
#include "shop/products/ProductPlacement.h"

namespace Game {

struct HeroShardsPurchaseInfo {
    Data::HeroId heroId;
    int modifierId = 0; // 0 when no offer changes the sets
    int quantity = 0;
    Meta::Currency currency{};
    int price = 0;
    bool isRecommendation = false;
};

struct HeroShardsPurchaseData : PurchaseData {
    void Buy(const PurchaseOrder& order) const override;
    std::string PurchaseableDebugName() const override;
    std::string PurchasableName() const override; // with how many
    std::string NotEnoughCurrencyDialogString() const override;

    HeroShardsPurchaseInfo purchaseInfo;
};

// What an offer changes of one set.
class OverrideShardsSet {
public:
    REFLECTED_RECORD(OverrideShardsSet)

    std::optional<int> Quantity() const { return _overrideQuantity ? std::optional(_quantity) : std::nullopt; }
    // None for no price as well.
    Price SalePrice() const { return _overridePrice ? _salePrice : Price(); }
    Engine::Json ExportData() const;

    std::string description; // for authors

private:
    bool _overrideQuantity = false;
    int _quantity = 0;
    bool _overridePrice = false;
    Price _salePrice;
};

class ShardsModifier : public ProductPlacementModifier {
    REFLECTED(ShardsModifier)

public:
    const std::vector<OverrideShardsSet>& Sets() const { return _sets; }
    Engine::Json ExportData() const;

private:
    [[maybe_unused]] bool _overrideSets = false;
    std::vector<OverrideShardsSet> _sets;
};

// Sells shards of one hero, in sets.
class HeroShards : public ProductPlacement {
    REFLECTED(HeroShards)

public:
    using PurchaseInfo = HeroShardsPurchaseInfo;
    using HeroShardsPurchaseData = Game::HeroShardsPurchaseData;

    struct Set {
        REFLECTED_RECORD(Set)

        HeroShardsPurchaseData GetPurchaseData() const;
        Engine::Json ExportData() const;

        int quantity = 0;
        Price basePrice;
        Price salePrice;
        HeroShards* parentShards = nullptr;
    };

    // While the player has the hero and can use shards.
    bool Enabled() const override;
    const ProductPlacementModifier* GetModifier() const override { return OfferModifier(); }
    const ShardsModifier* Modifier() const { return dynamic_cast<const ShardsModifier*>(GetModifier()); }
    bool HasAlert() const override;
    Meta::ItemRarity ShardsRarity() const;
    // As the player's offer leaves them.
    std::vector<Set> Sets();
    // Without those that hold more than the hero can still use, where a smaller one is enough.
    std::vector<Set> UsefulSets();
    // Of the largest useful set.
    SaleInfo GetSaleInfo();
    Engine::Json ExportData();

    Data::HeroId heroId;

private:
    std::vector<Set> _sets;
};

} // namespace Game
