#pragma once

#include <cstdint>

namespace Game {

// Unique across all pools of quests; at most 65535, for it travels in 16 bits.
using QuestId = std::int32_t;

} // namespace Game
