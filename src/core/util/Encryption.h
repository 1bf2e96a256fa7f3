#pragma once

#include "engine/base/Digest.h"

#include <string>
#include <string_view>

namespace Utils {

class Encryption {
public:
    // 32 upper-case hexadecimal digits, by which callers notice that a text has changed. Every character beyond ASCII
    // counts as "?".
    static std::string CreateMD5(std::string_view text) {
        std::string ascii;
        for (const char c : text)
            if (const auto byte = static_cast<unsigned char>(c); byte < 0x80 || byte >= 0xc0)
                ascii += byte < 0x80 ? c : '?';
        return Engine::ToHex(Engine::Md5(ascii), Engine::HexCase::Upper);
    }
};

} // namespace Utils
