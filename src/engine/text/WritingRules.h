#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {

// What the world's languages do with a text, whichever of them the player speaks.

// For each letter whether a line may begin with it. Words stay whole, also where nothing parts them, as in Thai.
std::vector<bool> FindLineStarts(std::u32string_view text);

// Whether the letter belongs to a script that is written from the right to the left: Hebrew or Arabic.
constexpr bool IsFromTheRight(char32_t letter) {
    return (letter >= 0x0590 && letter < 0x0900) || (letter >= 0xFB1D && letter < 0xFE00) ||
           (letter >= 0xFE70 && letter < 0xFF00);
}
// Where each letter belongs: odd levels run from the right to the left, and higher ones lie within lower ones, as a
// number does in an Arabic sentence. A text with no letters from the left begins at the right in any case.
std::vector<std::uint8_t> FindLevels(std::u32string_view text, bool beginsAtRight);
// The places of a line's letters as they stand from the left to the right.
std::vector<std::int32_t> FromLeftToRight(std::span<const std::uint8_t> levels);
// A bracket that opens to the other side; any other letter itself.
char32_t Mirrored(char32_t letter);

// Puts texts into the order in which readers of the language ("pt_PT") look for them: "Österreich" stands beside
// "Oman". The keys are compared as they are.
std::string SortKey(std::string_view text, const char* language);

} // namespace Engine
