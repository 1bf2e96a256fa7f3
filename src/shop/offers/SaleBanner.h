#pragma once

#include "progression/teasers/BannerData.h"

namespace Game {

class ProductPlacement;

// Speaks of a sale, and leads to what of it the player doesn't have yet.
class SaleBanner : public BannerData {
    REFLECTED(SaleBanner)

public:
    // Once all is sold out.
    bool Ignore() const override;
    void OnClick() override;

private:
    std::vector<ProductPlacement*> _productPlacements;
};

} // namespace Game
