/*
 * Numbers the shop's tabs from 0 to 5, with -1 standing for none of them.
 */
#pragma once

#include <cstdint>

namespace Game::UI {

class ShopScreenTab {
public:
    enum class Type : std::int32_t {
        None = -1,
        Sales = 0,
        HardCurrency = 1,
        SoftCurrency = 2,
        Shards = 3,
        EventKits = 4,
        EventCurrency = 5
    };
};

} // namespace Game::UI
