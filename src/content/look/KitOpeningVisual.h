#pragma once

#include "engine/reflect/Reflected.h"

#include <string>
#include <utility>

namespace Engine {
class SceneObject;
}

namespace Game::UI {

// How the box looks that rewards come out of.
struct KitOpeningVisual {
    REFLECTED_RECORD(KitOpeningVisual)

    bool IsValid() const { return asset && effect; }
    // The same box, with another text beside it.
    KitOpeningVisual For(std::string reason) const { return {asset, effect, std::move(reason)}; }

    Engine::SceneObject* asset = nullptr;
    Engine::SceneObject* effect = nullptr;
    std::string occasion; // what the rewards are for, told beside it; empty: what the player's place is called
};

} // namespace Game::UI
