#include "core/assets/SpriteReference.h"

#include "engine/graphics/Sprite.h"
#include "engine/graphics/Texture.h"
#include "engine/reflect/Reflect.h"

namespace Game::Addressables {

REFLECT(SpriteReference, Engine::Component, FIELD(_sprite))
REFLECT(TextureReference, Engine::Component, FIELD(_texture))

} // namespace Game::Addressables
