#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

namespace Engine {

// A sign that stands for one or more letters. Measures are shares of the font's size.
struct ShapedGlyph {
    char32_t code;        // by which Font::GetGlyph knows it
    std::uint32_t letter; // the first one for which it stands
    float advance;
    float x, y; // from the pen
};

// Fonts asked for what a text's own font lacks, in this order: our signs, then what the system has for the world's
// scripts.
inline constexpr const char* fallbackFonts[] = {
    "content/fonts/Signs.ttf", "/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf",
    "/usr/share/fonts-droid-fallback/truetype/DroidSansFallback.ttf",
    "/usr/share/fonts/truetype/lohit-devanagari/Lohit-Devanagari.ttf", "/usr/share/fonts/truetype/tlwg/Loma.ttf"};

// In some scripts letters join, change places or stand above each other. A glyph of a fallback font has a code of its
// own, which no letter has.
constexpr char32_t GlyphCode(std::size_t font, std::uint32_t glyph) {
    return 0x80000000 | static_cast<char32_t>(font) << 24 | glyph;
}
constexpr bool IsGlyphCode(char32_t code) {
    return (code & 0x80000000) != 0;
}

// Which of the fonts draws the letters of such a script: Hebrew and Arabic, Devanagari, Thai. 0 for any other letter.
constexpr std::size_t ShapingFont(char32_t letter) {
    return letter >= 0x0590 && letter < 0x0900   ? 1
           : letter >= 0x0900 && letter < 0x0980 ? 3
           : letter >= 0x0E00 && letter < 0x0E80 ? 4
                                                 : 0;
}
// Letters of one of them, in the order in which they are read. Nothing when its font isn't there.
std::vector<ShapedGlyph> GlyphsOf(std::u32string_view letters);

} // namespace Engine
