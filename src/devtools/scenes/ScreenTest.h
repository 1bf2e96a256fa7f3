#pragma once

#include "core/text/Language.h"
#include "engine/base/Function.h"
#include "engine/scene/Component.h"

#include <string>

namespace Game::Testing {

// Shows one screen with made-up data. It stands in a scene of its own, loads the menu beside it and opens the screen.
// Whatever else can be tried there is a button at the left edge.
class ScreenTest : public Engine::Component {
    REFLECTED(ScreenTest)

public:
    void Start() override;

protected:
    virtual void Open() = 0;
    void AddButton(std::string_view label, Engine::Action<> onClick);

private:
    Engine::Routine OpenInMenu();

    Meta::Language _language = Meta::Language::None; // None: the player's own
    Engine::Transform* _buttons = nullptr;
};

} // namespace Game::Testing
