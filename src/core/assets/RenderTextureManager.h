#pragma once

#include <vector>

namespace Engine {
class Texture;
}

namespace Game::UI {

// Keeps account of the textures into which previews are drawn.
class RenderTextureManager {
public:
    static std::vector<Engine::Texture*>& allocatedTextures();
};

} // namespace Game::UI
