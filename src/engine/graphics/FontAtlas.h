#pragma once

#include <cstdint>
#include <string>
#include <unordered_map>
#include <vector>

namespace Engine {

// The letters of one font in one size, side by side in a grey image.
class FontAtlas {
public:
    struct Glyph {
        float left, top, width, height; // in the image
        float offsetX, offsetY;         // from the pen on the base line, y downwards
        float advance;
    };

    // False, with the reason logged, when no font can be read. Then nothing is drawn for texts.
    bool Load(int pixelHeight);

    const Glyph* Find(char32_t letter) const;
    float LineHeight() const { return _lineHeight; }
    float Ascent() const { return _ascent; }
    int Width() const { return _width; }
    int Height() const { return _height; }
    const std::vector<std::uint8_t>& Pixels() const { return _pixels; }

private:
    std::unordered_map<char32_t, Glyph> _glyphs;
    std::vector<std::uint8_t> _pixels;
    int _width = 0, _height = 0;
    float _lineHeight = 0, _ascent = 0;
};

// Reads one letter of a UTF-8 text and moves on; damaged bytes read as U+FFFD.
char32_t NextLetter(std::string_view text, std::size_t& at);

} // namespace Engine
