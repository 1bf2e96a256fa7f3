/*
 * Works out which part of a texture a sprite covers, and finds sprites of an atlas by name.
 */
#include "engine/graphics/Sprite.h"

#include "engine/graphics/Texture.h"
#include "engine/reflect/Reflect.h"

namespace Engine {

REFLECT(Sprite::Border, NoBase, FIELD(left), FIELD(right), FIELD(top), FIELD(bottom))
REFLECT(Sprite, ConfigAsset, FIELD(texture), FIELD(corner), FIELD(size), FIELD(border))
REFLECT(SpriteAtlas, ConfigAsset, FIELD(sprites))

Vector2 Sprite::Size() const {
    // Any size other than zero in both directions wins, even without a texture.
    if (size != Vector2() || !texture)
        return size;
    return {static_cast<float>(texture->Width()), static_cast<float>(texture->Height())};
}

Rect Sprite::UvRect() const {
    // Guards the divisions below.
    if (!texture || texture->Width() == 0 || texture->Height() == 0)
        return {0, 0, 1, 1};
    const Vector2 own = Size();
    const float width = static_cast<float>(texture->Width()), height = static_cast<float>(texture->Height());
    // The corner counts downwards, the result upwards: in a 100 x 200 texture, corner (10, 20) and
    // size (50, 40) give {0.1, 0.7, 0.5, 0.2}.
    return {corner.x / width, 1 - (corner.y + own.y) / height, own.x / width, own.y / height};
}

Sprite* SpriteAtlas::GetSprite(std::string_view spriteName) const {
    // Empty entries are skipped; of equal names the first wins.
    for (Sprite* sprite : sprites)
        if (sprite && sprite->name == spriteName)
            return sprite;
    return nullptr;
}

} // namespace Engine
