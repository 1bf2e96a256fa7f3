#pragma once

#include "config/model/Export.h"
#include "content/Price.h"

namespace Game {

// What the server knows of an amount that is sold in one piece.
inline Engine::Json ExportPack(int amount, const Price& basePrice, const Price& salePrice) {
    return Data::ExportRecord({{"amount", amount}, {"base_price", basePrice}, {"sale_price", salePrice}});
}

} // namespace Game
