#pragma once

#include "engine/base/Function.h"
#include "engine/routine/Routine.h"

#include <cstdint>

namespace Game::UI {

enum class TweenClock : std::uint8_t { Scaled, Unscaled };

// To be awaited by a routine: calls once per frame, from the next one on, with the share of the time that has passed.
// The last call is with 1; there is none when the time is 0.
Engine::Routine Tween(float seconds, TweenClock clock, Engine::Action<float> show);

} // namespace Game::UI
