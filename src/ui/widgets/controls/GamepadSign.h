#pragma once

#include "engine/ui/UIBehaviour.h"

#include <string>

namespace Engine {
class UIImage;
}

namespace Game::UI {

// At the corner of a button: which one of the gamepad does the same from everywhere, while one is in use.
class GamepadSign : public Engine::UIBehaviour {
    REFLECTED(GamepadSign)

public:
    void LateUpdate() override;

private:
    Engine::UIImage* _image = nullptr;
    int _action = 0; // MappedConstants::Action

    std::string _signOf; // the gamepad
};

} // namespace Game::UI
