/*
 * Checks, repairs and converts UTF-8, and stores texts with their length in front. SoundLength
 * judges one sequence at a time; ValidUtf8 builds on it, and ToUtf16 runs ValidUtf8 first so that
 * its own decoding needs no checks. NextLetter and ToUtf8 put U+FFFD in place of damage as they
 * go. WriteText and TakeText are a pair that must agree on the form of the length, and neither
 * looks at the letters.
 */
#include "engine/base/Bytes.h"

namespace Engine {

namespace {

// The length of the sound sequence at the start, 0 for a damaged one. Overlong forms, surrogates and what lies beyond
// U+10FFFF are damaged.
std::size_t SoundLength(std::string_view text) {
    const auto byte = [&](std::size_t i) {
        // Beyond the end this gives 0, which is no continuation byte, so a sequence that is cut
        // off fails in follows().
        return i < text.size() ? static_cast<unsigned char>(text[i]) : 0u;
    };
    const auto follows = [&](std::size_t i) {
        return (byte(i) & 0xC0) == 0x80;
    };
    const unsigned first = byte(0), second = byte(1);
    if (first < 0x80)
        return 1;
    // C0 and C1 could only begin overlong forms of ASCII.
    if (first >= 0xC2 && first <= 0xDF)
        return follows(1) ? 2 : 0;
    if (first >= 0xE0 && first <= 0xEF) {
        // E0 80 80 would be an overlong U+0000, and ED A0 80 the surrogate U+D800.
        const bool isRange = !(first == 0xE0 && second < 0xA0) && !(first == 0xED && second > 0x9F);
        return isRange && follows(1) && follows(2) ? 3 : 0;
    }
    if (first >= 0xF0 && first <= 0xF4) {
        // Below F0 90 the letter would fit into three bytes; above F4 8F it would lie beyond
        // U+10FFFF.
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
    // The sound beginning is copied in one go, so an undamaged text never enters the second loop.
    std::string valid(text.substr(0, at));
    while (at < text.size()) {
        // After damage only one byte is skipped, so E2 82 at the end of a text becomes two U+FFFD.
        const std::size_t length = SoundLength(text.substr(at));
        if (length == 0)
            valid += "\xEF\xBF\xBD", ++at;
        else
            valid += text.substr(at, length), at += length;
    }
    return valid;
}

char32_t NextLetter(std::string_view text, std::size_t& at) {
    const auto byte = [&](std::size_t i) {
        return i < text.size() ? static_cast<unsigned char>(text[i]) : 0u;
    };
    // Moves on even at the end of the text, so a loop has to stop by the position.
    const unsigned first = byte(at++);
    if (first < 0x80)
        return first;
    const int more = first >= 0xF0 ? 3 : first >= 0xE0 ? 2 : first >= 0xC2 ? 1 : 0;
    char32_t letter = more == 3 ? first & 7 : more == 2 ? first & 15 : first & 31;
    for (int i = 0; i < more; ++i, ++at) {
        // The byte that breaks a sequence is not consumed: C3 41 gives U+FFFD, then "A" on the
        // next call.
        if ((byte(at) & 0xC0) != 0x80)
            return 0xFFFD;
        letter = letter << 6 | (byte(at) & 63);
    }
    return more > 0 ? letter : 0xFFFD;
}

std::u16string ToUtf16(std::string_view text) {
    std::u16string units;
    const std::string valid = Engine::ValidUtf8(text);
    for (std::size_t i = 0; i < valid.size();) {
        const auto first = static_cast<unsigned char>(valid[i]);
        const int length = first < 0x80 ? 1 : first < 0xE0 ? 2 : first < 0xF0 ? 3 : 4;
        // The mask leaves the lead byte's own bits: 1F, 0F and 07 for lengths 2, 3 and 4.
        char32_t letter = length == 1 ? first : first & (0xFF >> (length + 1));
        for (int k = 1; k < length; ++k)
            letter = letter << 6 | (static_cast<unsigned char>(valid[i + static_cast<std::size_t>(k)]) & 0x3F);
        i += static_cast<std::size_t>(length);
        if (letter < 0x10000) {
            units += static_cast<char16_t>(letter);
        } else {
            // U+1F600 leaves F600, which splits into D83D and DE00.
            units += static_cast<char16_t>(0xD800 + ((letter - 0x10000) >> 10));
            units += static_cast<char16_t>(0xDC00 + ((letter - 0x10000) & 0x3FF));
        }
    }
    return units;
}

std::string ToUtf8(const std::u16string& units) {
    std::string text;
    for (std::size_t i = 0; i < units.size(); ++i) {
        char32_t letter = units[i];
        const bool isHigh = letter >= 0xD800 && letter < 0xDC00;
        if (isHigh && i + 1 < units.size() && units[i + 1] >= 0xDC00 && units[i + 1] < 0xE000)
            letter = 0x10000 + ((letter - 0xD800) << 10) + (units[++i] - 0xDC00u);
        else if (letter >= 0xD800 && letter < 0xE000)
            letter = 0xFFFD;
        if (letter < 0x80) {
            text += static_cast<char>(letter);
            continue;
        }
        const int more = letter < 0x800 ? 1 : letter < 0x10000 ? 2 : 3;
        // The cast drops what is shifted beyond eight bits, leaving C0, E0 or F0 as the mark.
        // U+20AC becomes E2 82 AC.
        text += static_cast<char>((0xF0 << (3 - more)) | (letter >> (6 * more)));
        for (int k = more - 1; k >= 0; --k)
            text += static_cast<char>(0x80 | ((letter >> (6 * k)) & 0x3F));
    }
    return text;
}

void ByteWriter::WriteText(std::string_view text) {
    std::size_t size = text.size();
    // The top bit says that more follows: 300 is written as AC 02.
    for (; size >= 0x80; size >>= 7)
        Write(static_cast<std::uint8_t>(size | 0x80));
    Write(static_cast<std::uint8_t>(size));
    Write(text.data(), text.size());
}

std::string_view ByteReader::TakeText() {
    std::uint32_t size = 0;
    for (int shift = 0;; shift += 7) {
        const auto part = Read<std::uint8_t>();
        // The fifth byte may hold three bits at most, which keeps the size below 2^31 and ends the
        // loop here at the latest.
        if (shift == 28 && part > 7) {
            Fail();
            return {};
        }
        size |= static_cast<std::uint32_t>(part & 0x7F) << shift;
        // Reading beyond the end gives 0, which also ends the loop.
        if (part < 0x80)
            return Take(size);
    }
}

} // namespace Engine
