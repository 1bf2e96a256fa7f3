#pragma once

#include "ui/framework/ScreenView.h"

#include <string>

namespace Engine {
class ScrollRect;
}

namespace Game::UI {

class TutorialButtonIndicator;

// Points out, once on each device, that a list goes on below.
class ScrollTutorial : public AbstractScreenView {
    REFLECTED(ScrollTutorial)

protected:
    void OnParentEnable(const EnableSate& state) override;
    void OnParentDisable() override;
    void OnParentUpdate() override;

private:
    bool IsCompleted() const;
    void TryToStart();
    float Position() const;
    // Whether there is more than fits in.
    bool CanScroll() const;

    Engine::ScrollRect* _scrollRect = nullptr;
    TutorialButtonIndicator* _tutorialIndicator = nullptr;
    std::string _prefsKey;
    float _activationDelay = 1;    // seconds from the screen's opening
    float _enableDelay = 5;        // seconds in which the player finds out by himself
    float _disableDistance = 0.2f; // share of the list's way after which he knows

    float _scrollStart = 0;
    float _activationTimer = 0, _enableTimer = 0;
    bool _tutorialActive = false;
};

} // namespace Game::UI
