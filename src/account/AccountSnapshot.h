#pragma once

#include <cstdint>

namespace Game {

// When the newest account came, in Unix seconds on the device's clock: what it tells as seconds counts from then on.
std::int32_t AccountSnapshotTime();

} // namespace Game
