#pragma once

#include <string_view>

namespace Engine {
struct DeviceInfo;
}

namespace Game {

// How strong graphics hardware is.
struct AndroidQualityInfo {
    bool operator==(const AndroidQualityInfo&) const = default;

    int tier = 0;          // 0 to 6
    bool fallback = false; // a guess about hardware that nobody knows
};

// Tells a phone's graphics hardware by its name.
class AndroidDeviceInfo {
public:
    static AndroidQualityInfo DetectQualitySetting(const Engine::DeviceInfo& device);
    // The first number of the version that the graphics driver names; -1 when it names none.
    static int GetOpenGLESVersion(std::string_view graphicsVersion);
};

} // namespace Game
