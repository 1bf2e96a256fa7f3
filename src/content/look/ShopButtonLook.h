#pragma once

#include <cstdint>

namespace Game::UI {

// The parts of the shop.
enum class ShopTabType : std::int32_t {
    None = -1,
    Sales = 0,
    HardCurrency = 1,
    SoftCurrency = 2,
    Shards = 3,
    EventKits = 4,
    EventCurrency = 5
};

// What the way into the shop shows of the VIP shop.
enum class ShopVipState : std::int32_t { Disabled = 0, Button = 1, Currency = 2 };

} // namespace Game::UI
