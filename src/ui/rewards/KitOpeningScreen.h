#pragma once

#include "engine/reflect/Reflected.h"

namespace Engine {
class SceneObject;
}

namespace Game::UI {

class KitOpeningScreen {
public:
    // How the box looks that rewards come out of.
    struct VisualData {
        REFLECTED_RECORD(VisualData)

        bool IsValid() const { return asset && effect; }

        Engine::SceneObject* asset = nullptr;
        Engine::SceneObject* effect = nullptr;
    };
};

} // namespace Game::UI
