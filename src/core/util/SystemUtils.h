#pragma once

#include "engine/device/Device.h"

namespace Utils {

class SystemUtils {
public:
    // What the application has allocated, in MiB.
    static float ApplicationMemoryUsage() {
        return static_cast<float>(static_cast<double>(Engine::Device::AllocatedMemory()) / (1 << 20));
    }
};

} // namespace Utils
