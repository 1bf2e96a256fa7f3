#pragma once

#include "shop/Price.h"
#include "shop/ProductPlacement.h"

namespace Game {

// Sells shards of one hero, in sets.
class HeroShards : public ProductPlacement {
    REFLECTED(HeroShards)

public:
    struct Set {
        REFLECTED_RECORD(Set)

        int quantity = 0;
        Price basePrice;
        Price salePrice;
        HeroShards* parentShards = nullptr;
    };

    // While the player has the hero and can use shards.
    bool Enabled() const override;
    const ProductPlacementModifier* GetModifier() const override { return OfferModifier(); }
    bool HasAlert() const override;

    Data::HeroId heroId;

private:
    std::vector<Set> _sets;
};

} // namespace Game
