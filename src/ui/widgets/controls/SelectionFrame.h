#pragma once

#include "engine/ui/UIBehaviour.h"

namespace Engine {
class Canvas;
}

namespace Game::UI {

// Surrounds what arrows or a gamepad have selected, as long as the player doesn't use the pointer.
class SelectionFrame : public Engine::UIBehaviour {
    REFLECTED(SelectionFrame)

public:
    void LateUpdate() override;

private:
    Engine::Canvas* _canvas = nullptr;
};

} // namespace Game::UI
