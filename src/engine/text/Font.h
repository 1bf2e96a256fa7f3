#pragma once

#include "engine/assets/ConfigAsset.h"
#include "engine/math/Rect.h"

#include <memory>

namespace Engine {

class Texture;

// Letters of one font in any size, and in their place those of the next font that has them. Their measures are there
// without any display; their images are made when something is drawn.
class Font : public ConfigAsset {
    REFLECTED(Font)

public:
    struct Glyph {
        float advance = 0; // to the next letter
        Rect place;        // from the pen on the base line
        Rect uv;           // in the texture
    };
    struct Style {
        int size; // pixels
        bool isBold = false;
        bool isItalic = false;
    };

    Font();
    ~Font() override;

    // Its measures. Only a letter that is to be drawn takes a place in the texture.
    const Glyph& GetGlyph(char32_t letter, const Style& style);
    const Glyph& GetDrawnGlyph(char32_t letter, const Style& style);
    bool HasLetter(char32_t letter);
    float LineHeight(int size);
    float Ascent(int size);
    Texture& GetTexture() { return *_texture; }

    // The one for texts that name none.
    static Font& Default();
    // Draws the letters that were asked for since the last time.
    static void DrawPending();

    std::string file; // below content/, or a path of the system

private:
    struct Face;

    Face& Open();
    Glyph& Find(char32_t letter, const Style& style);

    std::unique_ptr<Face> _face;
    std::unique_ptr<Texture> _texture;
};

} // namespace Engine
