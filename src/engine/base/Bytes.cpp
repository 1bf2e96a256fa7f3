#include "engine/base/Bytes.h"

namespace Engine {

namespace {

// The length of the sound sequence at the start, 0 for a damaged one. Overlong forms, surrogates and what lies beyond
// U+10FFFF are damaged.
std::size_t SoundLength(std::string_view text) {
    const auto byte = [&](std::size_t i) {
        return i < text.size() ? static_cast<unsigned char>(text[i]) : 0u;
    };
    const auto follows = [&](std::size_t i) {
        return (byte(i) & 0xC0) == 0x80;
    };
    const unsigned first = byte(0), second = byte(1);
    if (first < 0x80)
        return 1;
    if (first >= 0xC2 && first <= 0xDF)
        return follows(1) ? 2 : 0;
    if (first >= 0xE0 && first <= 0xEF) {
        const bool isRange = !(first == 0xE0 && second < 0xA0) && !(first == 0xED && second > 0x9F);
        return isRange && follows(1) && follows(2) ? 3 : 0;
    }
    if (first >= 0xF0 && first <= 0xF4) {
        const bool isRange = !(first == 0xF0 && second < 0x90) && !(first == 0xF4 && second > 0x8F);
        return isRange && follows(1) && follows(2) && follows(3) ? 4 : 0;
    }
    return 0;
}

} // namespace

std::string ValidUtf8(std::string_view text) {
    std::size_t at = 0;
    while (at < text.size()) {
        const std::size_t length = SoundLength(text.substr(at));
        if (length == 0)
            break;
        at += length;
    }
    std::string valid(text.substr(0, at));
    while (at < text.size()) {
        const std::size_t length = SoundLength(text.substr(at));
        if (length == 0)
            valid += "\xEF\xBF\xBD", ++at;
        else
            valid += text.substr(at, length), at += length;
    }
    return valid;
}

} // namespace Engine
