#pragma once

#include <cstdint>
#include <string>

namespace Utils {

// Short texts for large numbers.
class SizeUtils {
public:
    // 1500 gives "1.5k".
    static std::string GetFriendlySize(std::int64_t size);
    // 1536 gives "1.5KB".
    static std::string GetFriendlyByteSize(std::int64_t size);
};

} // namespace Utils
