#pragma once

#include "engine/scene/Component.h"

namespace Engine {
class Sprite;
class Texture;
} // namespace Engine

namespace Game::Addressables {

// Carries a sprite on a template, so that the template can be loaded in its place.
class SpriteReference : public Engine::Component {
    REFLECTED(SpriteReference)

public:
    Engine::Sprite* Sprite() const { return _sprite; }
    void SetSprite(Engine::Sprite* sprite) { _sprite = sprite; }

private:
    Engine::Sprite* _sprite = nullptr;
};

// The same for a texture.
class TextureReference : public Engine::Component {
    REFLECTED(TextureReference)

public:
    Engine::Texture* Texture() const { return _texture; }
    void SetTexture(Engine::Texture* texture) { _texture = texture; }

private:
    Engine::Texture* _texture = nullptr;
};

} // namespace Game::Addressables
