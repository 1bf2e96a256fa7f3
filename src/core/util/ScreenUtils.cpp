#include "core/util/ScreenUtils.h"

#include "engine/device/Device.h"

#include <cmath>
#include <utility>

namespace Utils {

std::string_view ScreenUtils::GetNearestAspectRatio() {
    const Engine::DeviceInfo& device = Engine::Device::Info();
    const float ratio = static_cast<float>(device.screenWidth) / static_cast<float>(device.screenHeight);
    std::string_view nearest = "Undefined";
    // The last one that fits counts: between the two wide ones it is 16 to 10.
    for (const auto& [name, value] :
         {std::pair("Ratio_4x3", 4 / 3.0f), {"Ratio_16x9", 16 / 9.0f}, {"Ratio_16x10", 1.6f}})
        if (std::abs(ratio - value) < 0.1f)
            nearest = name;
    return nearest;
}

} // namespace Utils
