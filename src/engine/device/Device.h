#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace Engine {

enum class Platform : std::uint8_t { Desktop, Android, IPhone };

// Pixels at the edges of the screen that a camera, round corners or bars of the system cover.
struct ScreenInsets {
    int left = 0, right = 0, top = 0, bottom = 0;
};

// What is known about the machine. The system's answers are there from the start; a back end that knows better, such as
// the window about the screen, overwrites them.
struct DeviceInfo {
    Platform platform = Platform::Desktop;
    std::string model;
    std::string operatingSystem;
    std::string uniqueId; // 32 hexadecimal digits, the same for every run on this machine where the system allows it
    bool isIdKept = true; // for the next run, too
    std::string language; // "de" or "pt_BR"
    int processorCount = 1;
    int systemMemory = 0;                                      // MiB
    int graphicsMemory = 512;                                  // MiB
    int graphicsShaderLevel = 30;                              // 30: what OpenGL 3 can do
    std::string graphicsVendor, graphicsName, graphicsVersion; // as the driver calls them; empty without a window
    int screenWidth = 1280;
    int screenHeight = 720;
    float screenDpi = 0;         // dots per inch; 0 when unknown
    bool isLandscapeLeft = true; // how a phone is held; otherwise turned by half
    int androidApiLevel = 0;     // 0 on other systems
    ScreenInsets safeInsets;     // told from level 28 on
    int notchHeight = 0;         // told below it
};

enum class Reachability : std::uint8_t { None = 0, Carrier = 1, LocalNetwork = 2 };

class Device {
public:
    static DeviceInfo& Info();

    // Whether the machine is connected to a network, and how.
    static Reachability InternetReachability();

    // Whether a graphics driver of this name draws with the processor alone.
    static bool IsSoftwareRenderer(std::string_view graphicsName);

    static int ProcessId();
    // Whether it runs and isn't this one.
    static bool IsOtherProcess(int id);

    // Bytes that the application has allocated now.
    static std::uint64_t AllocatedMemory();
};

} // namespace Engine
