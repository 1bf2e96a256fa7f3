#pragma once

#include <cstdint>

namespace Meta {

// What became of the wish for more of a VIP shop's currency.
enum class VipCurrencyResult : std::uint8_t {
    Success,
    PossibleDataMismatch,
    NotEnoughCurrency,
    RewardClaimed,
    VipShopIsNotActive
};

} // namespace Meta
