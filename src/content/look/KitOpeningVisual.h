#pragma once

#include "engine/reflect/Reflected.h"

#include <string>

namespace Engine {
class SceneObject;
}

namespace Game::UI {

// How the box looks that rewards come out of.
struct KitOpeningVisual {
    REFLECTED_RECORD(KitOpeningVisual)

    bool IsValid() const { return asset && effect; }

    Engine::SceneObject* asset = nullptr;
    Engine::SceneObject* effect = nullptr;
    std::string occasion; // told beside it, where the player hasn't just asked for the rewards
};

} // namespace Game::UI
