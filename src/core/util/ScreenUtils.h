#pragma once

#include <string_view>

namespace Utils {

class ScreenUtils {
public:
    // "Ratio_4x3", "Ratio_16x9", "Ratio_16x10" or, when none is near, "Undefined".
    static std::string_view GetNearestAspectRatio();
};

} // namespace Utils
