#pragma once

#include "engine/reflect/Reflected.h"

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
};

} // namespace Game::UI
