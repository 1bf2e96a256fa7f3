#include "core/assets/RenderTextureManager.h"

#include "engine/world/World.h"

namespace Game::UI {

namespace {

const Engine::WorldLocal<std::vector<Engine::Texture*>> allocated;

} // namespace

std::vector<Engine::Texture*>& RenderTextureManager::allocatedTextures() {
    return *allocated;
}

} // namespace Game::UI
