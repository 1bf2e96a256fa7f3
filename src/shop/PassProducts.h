#pragma once

#include "engine/assets/AssetReference.h"
#include "shop/Price.h"
#include "shop/ProductPlacement.h"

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
};

// The elite half of a battle pass.
class EliteBattlePass : public ExtraPriceProductPlacement {
    REFLECTED(EliteBattlePass)
};

class EliteClanPass : public ExtraPriceProductPlacement {
    REFLECTED(EliteClanPass)

public:
    Data::KitItemsListId extraItemList; // comes with the extra price
};

// Progress in a battle pass.
class BattlePassPoints : public ProductPlacement {
    REFLECTED(BattlePassPoints)

public:
    Price price;
    int points = 0;
};

} // namespace Game
