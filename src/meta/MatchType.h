/*
 * Numbers the kinds of match in one byte, with Training at the very top.
 */
#pragma once

#include "engine/reflect/Reflected.h"

#include <cstdint>

namespace Meta {

enum class MatchType : std::uint8_t {
    Rating = 0,
    Custom = 1,
    Zombie = 2,
    Tournament = 3,
    BattleRoyale = 4,
    Training = 255
};

} // namespace Meta

// One past Training, the highest value.
template <>
inline constexpr int Engine::EnumReach<Meta::MatchType> = 256;
