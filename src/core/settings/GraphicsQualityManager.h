#pragma once

#include <cstdint>

namespace Game {

// How elaborate the picture is, and how frames keep step with the display.
class GraphicsQualityManager {
public:
    enum class Preset : std::int32_t { None = -1, Low = 0, Medium = 1, High = 2, Ultra = 3, Server = 4 };
    enum class VSyncMode : std::int32_t { Disabled, EveryVBlank, EverySecondVBlank };
};

} // namespace Game
