/*
 * Shortens large numbers by dividing until the value is below the divisor or the suffixes run out.
 * Both public methods differ only in divisor, suffixes and number of decimals.
 */
#include "core/util/SizeUtils.h"

#include "engine/base/Format.h"

#include <span>

namespace Utils {

namespace {

std::string Friendly(std::int64_t size, int divisor, std::span<const char* const> suffixes, std::string_view format) {
    std::int64_t rest = 0;
    std::size_t step = 0;
    for (; size >= divisor && step + 1 < suffixes.size(); ++step) {
        // Only the last remainder counts: 1234567 leaves 567, then 234 with size 1, so 1.234 is
        // formatted as "1.2M".
        rest = size % divisor;
        size /= divisor;
    }
    return Engine::Format(format, static_cast<double>(size) + static_cast<double>(rest) / divisor, suffixes[step]);
}

} // namespace

std::string SizeUtils::GetFriendlySize(std::int64_t size) {
    constexpr const char* suffixes[] = {"", "k", "M", "B"};
    return Friendly(size, 1000, suffixes, "{0:0.#}{1}");
}

std::string SizeUtils::GetFriendlyByteSize(std::int64_t size) {
    constexpr const char* suffixes[] = {"B", "KB", "MB", "GB", "TB"};
    return Friendly(size, 1024, suffixes, "{0:0.##}{1}");
}

} // namespace Utils
