#pragma once

#include "engine/ui/UIBehaviour.h"

#include <string>

namespace Engine {
class UIImage;
}

namespace Game::UI {

// Shows at both ends of a screen's tabs which buttons of the gamepad turn its pages, while one is in use.
class PageSigns : public Engine::UIBehaviour {
    REFLECTED(PageSigns)

public:
    void LateUpdate() override;

private:
    Engine::UIImage* _previous = nullptr;
    Engine::UIImage* _next = nullptr;
    float _distance = 0; // from the tabs to the middle of a sign

    std::string _signsOf; // the gamepad
};

} // namespace Game::UI
