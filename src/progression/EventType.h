#pragma once

#include <cstdint>

namespace Game {

// What a live event is about.
enum class EventType : std::int32_t {
    None = 0,
    ZombieMode = 1,
    Competition = 2,
    Halloween = 3,
    Easter = 4,
    BlackFriday = 5,
    BattlePass = 6,
    ClanPass = 7,
    Raduzeviv = 8,
    NewYear = 9,
    VipShop = 10,
    DanceBattle = 11,
    PiggyBank = 12,
    ClanSale = 13,
    NoPresetRestrictions = 14
};

} // namespace Game
