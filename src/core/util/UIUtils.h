#pragma once

#include <array>
#include <string>

namespace Utils {

// Nothing in the game needs it yet.
class UIUtils {
public:
    // 0 to 9, without making a new text each time.
    static const std::string& GetDigitAsString(int index) {
        static const std::array<std::string, 10> numbers = {"0", "1", "2", "3", "4", "5", "6", "7", "8", "9"};
        return numbers.at(static_cast<std::size_t>(index));
    }
};

} // namespace Utils
