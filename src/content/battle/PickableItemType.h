#pragma once

#include <cstdint>

namespace Game {

enum class PickableItemType : std::uint8_t { None = 0, MoneyCase = 2, Backpack = 2 };

} // namespace Game
