#include "engine/graphics/Sprite.h"

#include "engine/graphics/Texture.h"
#include "engine/reflect/Reflect.h"

namespace Engine {

REFLECT(Sprite, ConfigAsset, FIELD(texture), FIELD(corner), FIELD(size))
REFLECT(SpriteAtlas, ConfigAsset, FIELD(sprites))

Vector2 Sprite::Size() const {
    if (size != Vector2() || !texture)
        return size;
    return {static_cast<float>(texture->Width()), static_cast<float>(texture->Height())};
}

Sprite* SpriteAtlas::GetSprite(std::string_view spriteName) const {
    for (Sprite* sprite : sprites)
        if (sprite && sprite->name == spriteName)
            return sprite;
    return nullptr;
}

} // namespace Engine
