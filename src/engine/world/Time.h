#pragma once

#include "engine/world/World.h"

namespace Engine {

// The clocks of the current world, all advanced by World::Step. Inside a fixed step, the scaled ones read as that
// step's.
class Time {
public:
    static double Now() { return World::Current().clock.time; }
    static float DeltaTime() { return static_cast<float>(World::Current().clock.deltaTime); }
    static float FixedDeltaTime() { return static_cast<float>(World::FixedDeltaTime); }

    // 0 stops scaled time, 1 is normal.
    static float TimeScale() { return static_cast<float>(World::Current().clock.timeScale); }
    static void SetTimeScale(float scale) { World::Current().clock.timeScale = scale < 0 ? 0 : scale; }

    static double UnscaledTime() { return World::Current().clock.unscaledTime; }
    static float UnscaledDeltaTime() { return static_cast<float>(World::Current().clock.unscaledDeltaTime); }
    // Seconds since the application started.
    static double RealTime() { return World::Current().clock.unscaledTime; }

    // Seconds since 1970-01-01 00:00 UTC.
    static double UtcNow() { return World::Current().clock.utcAtStart + World::Current().clock.unscaledTime; }

    // Seconds that a fixed step lies before the end of its frame; 0 outside of one.
    static double Behind() { return World::Current().clock.behind; }

    static std::uint64_t FrameCount() { return World::Current().clock.frame; }
    static std::uint64_t FixedStepCount() { return World::Current().clock.fixedStep; }
};

} // namespace Engine
