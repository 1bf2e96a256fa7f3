#pragma once

#include "ui/framework/AbstractScreen.h"

namespace Engine {
class Button;
}

namespace Game::UI {

// Where the player begins: from here he goes into a match, and back here he comes.
class KelmStartScreen : public AbstractScreen {
    REFLECTED(KelmStartScreen)

public:
    void Init() override;
    // Online matches need a login.
    bool ShowPlayButton() const override;
    void OnHomeButtonClicked() override;

private:
    void OnTrainingButtonClick();
    void OnCreditsButtonClick();

    Engine::Button* _trainingButton = nullptr;
    Engine::Button* _creditsButton = nullptr;
};

} // namespace Game::UI
