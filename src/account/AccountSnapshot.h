#pragma once

#include <cstdint>

namespace Game {

// When the newest account came, in Unix seconds on the device's clock: what it tells as seconds counts from then on.
std::int32_t AccountSnapshotTime();

// How many of the zombies' floors the player had cleared before the newest ones. An account may tell of these earlier
// than the match's result does.
int ZombieFloorsBefore();

} // namespace Game
