/*
 * Switches the engine's profiler on and off and reads its recorders. Whether profiling is on offer
 * is settled at compile time from the launch parameters.
 */
#pragma once

#include "core/startup/LaunchParams.h"
#include "engine/base/Log.h"
#include "engine/graphics/Profiler.h"

#include <cstdint>
#include <optional>
#include <vector>

namespace Utils {

// The profiler as developers' tools use it.
class ProfilerUtils {
public:
    enum class Area : std::uint8_t { CPU, GPU, Rendering, Memory };

    // The methods below don't consult this, so callers have to.
    static constexpr bool CanUseProfiler = !Game::LaunchParams::ReleaseVersion;

    static void SetActiveProfiler(bool isEnabled, bool writesDataOnDisk) {
        Engine::Profiler::SetActive(isEnabled, writesDataOnDisk);
    }
    static void DisableRecord() { SetActiveProfiler(false, false); }
    // The profiler measures everything anyway.
    static void SetActiveAreas(const std::optional<std::vector<Area>>& areasToEnable) {
        // An empty list passes without a message; a missing one is logged, not thrown.
        if (!areasToEnable)
            Engine::Log::Error("areas to enable can't be null");
    }
};

namespace Extensions {

struct ProfilerExtensions {
    static std::int64_t LastValueOrZero(const Engine::ProfilerRecorder& recorder) {
        // A measured 0 looks the same as an invalid recorder.
        return recorder.Valid() ? recorder.LastValue() : 0;
    }
};

} // namespace Extensions
} // namespace Utils
