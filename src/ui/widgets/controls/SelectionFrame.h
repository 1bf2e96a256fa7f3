#pragma once

#include "engine/ui/UIBehaviour.h"

#include <string>

namespace Engine {
class Canvas;
class UIImage;
class UIText;
} // namespace Engine

namespace Game::UI {

class CustomInputField;

// Surrounds what arrows or a gamepad have selected, as long as the player doesn't use the pointer.
class SelectionFrame : public Engine::UIBehaviour {
    REFLECTED(SelectionFrame)

public:
    void LateUpdate() override;

private:
    void Surround(const Engine::SceneObject& selected);
    void TellHowToWrite(const CustomInputField* field);

    Engine::Canvas* _canvas = nullptr;
    Engine::RectTransform* _frame = nullptr;      // breathes, so that no other border looks like it
    Engine::SceneObject* _keyboardNote = nullptr; // for whoever wants to type with a gamepad
    Engine::SceneObject* _lettersNote = nullptr;  // in it, while he types
    Engine::UIText* _submitLabel = nullptr;
    Engine::UIImage* _submitSign = nullptr; // the gamepad's own button
    Engine::UIImage* _cancelSign = nullptr;

    std::string _signsOf; // the gamepad
};

} // namespace Game::UI
