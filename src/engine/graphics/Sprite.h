#pragma once

#include "engine/assets/ConfigAsset.h"
#include "engine/math/Rect.h"

#include <string_view>
#include <vector>

namespace Engine {

class Texture;

// A picture for the interface: a texture, or a rectangle of it.
class Sprite : public ConfigAsset {
    REFLECTED(Sprite)

public:
    // How wide its edges are, which keep their size when the middle is stretched.
    struct Border {
        REFLECTED_RECORD(Border)
        float left = 0, right = 0, top = 0, bottom = 0;
    };

    // In pixels; a sprite without a size of its own shows the whole texture.
    Vector2 Size() const;
    // Its part of the texture, as shares from the lower left corner.
    Rect UvRect() const;

    Texture* texture = nullptr;
    Vector2 corner; // the upper left one, from that of the texture
    Vector2 size;
    Border border;
};

// Sprites that are loaded together, as a rule from one texture.
class SpriteAtlas : public ConfigAsset {
    REFLECTED(SpriteAtlas)

public:
    // Null when there is none of this name.
    Sprite* GetSprite(std::string_view spriteName) const;

    std::vector<Sprite*> sprites;
};

} // namespace Engine
