#pragma once

#include "engine/scene/Component.h"

#include <string>

namespace Game::UI {

// A button that tells more about what it stands beside. It is there only while there is something to tell.
class HelpButton : public Engine::Component {
    REFLECTED(HelpButton)

public:
    void SetText(std::string textKey);

    void Awake() override;

private:
    std::string _textPhrase; // a key
};

} // namespace Game::UI
