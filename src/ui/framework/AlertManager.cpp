/*
 * Hands out the one AlertManager that WorldLocal holds for its callers.
 */
#include "ui/framework/AlertManager.h"

#include "engine/world/World.h"

namespace Game::UI {

AlertManager& AlertManager::Instance() {
    static constinit const Engine::WorldLocal<AlertManager> instance;
    return *instance;
}

} // namespace Game::UI
