#pragma once

#include "meta/VipCurrencyResult.h"
#include "shop/VipShopData.h"

namespace Game {

// What a screen says when the server refuses more of a VIP shop's currency.
struct VipShopData::ErrorResponseText {
    REFLECTED_RECORD(ErrorResponseText)

    Meta::VipCurrencyResult type{};
    std::string localizationKey;
};

} // namespace Game
