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
    void Surround(const Engine::SceneObject& selected);

    Engine::Canvas* _canvas = nullptr;
    Engine::RectTransform* _frame = nullptr;      // breathes, so that no other border looks like it
    Engine::SceneObject* _keyboardNote = nullptr; // for whoever wants to type with a gamepad
};

} // namespace Game::UI
