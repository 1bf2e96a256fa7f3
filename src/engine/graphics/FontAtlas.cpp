/*
 * Draws the letters of a font with FreeType into one grey image, and decodes the UTF-8 texts that
 * are looked up in it. Load fills the image row by row and notes where each letter lies; Find then
 * answers from those notes. NextLetter needs no atlas and supplies the letters to ask for.
 */
#include "engine/graphics/FontAtlas.h"

#include "engine/base/Log.h"

#include <ft2build.h>
#include FT_FREETYPE_H

#include <algorithm>
#include <cstring>

namespace Engine {

namespace {

constexpr const char* fontFiles[] = {"content/fonts/Main.ttf", "/usr/share/fonts/truetype/dejavu/DejaVuSans-Bold.ttf",
                                     "/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf"};

} // namespace

char32_t NextLetter(std::string_view text, std::size_t& at) {
    // Past the end it reads 0, which continues no letter, so a text that is cut off gives U+FFFD.
    const auto byte = [&](std::size_t i) {
        return i < text.size() ? static_cast<unsigned char>(text[i]) : 0u;
    };
    const unsigned first = byte(at++);
    if (first < 0x80)
        return first;
    // The first byte tells how many follow. Stray continuation bytes, and C0 and C1, get 0 and end
    // as U+FFFD.
    const int more = first >= 0xF0 ? 3 : first >= 0xE0 ? 2 : first >= 0xC2 ? 1 : 0;
    char32_t letter = more == 3 ? first & 7 : more == 2 ? first & 15 : first & 31;
    // A byte that doesn't fit is not consumed: the next call starts with it. E2 82 AC gives 2,
    // then 2 * 64 + 2 = 130, then 130 * 64 + 44 = 8364, which is U+20AC.
    for (int i = 0; i < more; ++i, ++at) {
        if ((byte(at) & 0xC0) != 0x80)
            return 0xFFFD;
        letter = letter << 6 | (byte(at) & 63);
    }
    return more > 0 ? letter : 0xFFFD;
}

bool FontAtlas::Load(int pixelHeight) {
    FT_Library library;
    if (FT_Init_FreeType(&library) != 0)
        return false;
    FT_Face face = nullptr;
    // The first file that opens is used; the face stays null when none does.
    for (const char* file : fontFiles)
        if (FT_New_Face(library, file, 0, &face) == 0)
            break;
    if (!face) {
        Log::Warning("No font was found: texts are not drawn");
        FT_Done_FreeType(library);
        return false;
    }
    FT_Set_Pixel_Sizes(face, 0, static_cast<unsigned>(pixelHeight));
    // FreeType measures in 64ths of a pixel: 1216 is 19 pixels.
    _lineHeight = static_cast<float>(face->size->metrics.height) / 64;
    _ascent = static_cast<float>(face->size->metrics.ascender) / 64;
    _width = 1024;
    // Starting at 1 and stepping by one more than the size keeps an empty pixel around the
    // letters.
    int x = 1, y = 1, rowHeight = 0;
    // Latin, Greek and Cyrillic letters, and the signs that texts use.
    const auto add = [&](char32_t letter) {
        if (FT_Load_Char(face, letter, FT_LOAD_RENDER) != 0)
            return;
        const FT_GlyphSlot slot = face->glyph;
        const int width = static_cast<int>(slot->bitmap.width), height = static_cast<int>(slot->bitmap.rows);
        if (x + width + 1 > _width)
            x = 1, y += rowHeight + 1, rowHeight = 0;
        rowHeight = std::max(rowHeight, height);
        _height = std::max(_height, y + height + 1);
        // The width is fixed, so a greater height only adds empty rows at the end and the letters
        // already drawn keep their places.
        _pixels.resize(static_cast<std::size_t>(_width) * static_cast<std::size_t>(_height));
        // Row by row, because the bitmap's rows lie pitch bytes apart and the image's lie _width
        // apart.
        for (int row = 0; row < height; ++row)
            std::memcpy(&_pixels[static_cast<std::size_t>((y + row) * _width + x)],
                        slot->bitmap.buffer + row * slot->bitmap.pitch, static_cast<std::size_t>(width));
        // FreeType counts bitmap_top upwards from the base line, hence the minus: a letter that
        // rises 12 pixels gets -12.
        _glyphs[letter] = {static_cast<float>(x),
                           static_cast<float>(y),
                           static_cast<float>(width),
                           static_cast<float>(height),
                           static_cast<float>(slot->bitmap_left),
                           static_cast<float>(-slot->bitmap_top),
                           static_cast<float>(slot->advance.x) / 64};
        x += width + 1;
    };
    for (char32_t letter = 32; letter < 0x530; ++letter)
        if (letter < 127 || letter > 160)
            add(letter);
    for (const char32_t letter :
         {0x2013u, 0x2014u, 0x2018u, 0x2019u, 0x201Cu, 0x201Du, 0x2022u, 0x2026u, 0x20ACu, 0xFFFDu})
        add(letter);
    FT_Done_Face(face);
    FT_Done_FreeType(library);
    return true;
}

// Letters that were not loaded show as U+FFFD; null is left only when that is missing too, as
// before Load.
const FontAtlas::Glyph* FontAtlas::Find(char32_t letter) const {
    auto found = _glyphs.find(letter);
    if (found == _glyphs.end())
        found = _glyphs.find(0xFFFD);
    return found == _glyphs.end() ? nullptr : &found->second;
}

} // namespace Engine
