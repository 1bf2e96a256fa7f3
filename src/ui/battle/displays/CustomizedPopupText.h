#pragma once

#include "engine/scene/Component.h"

#include <string>
#include <vector>

namespace Engine {
class Animator;
class UIText;
} // namespace Engine

namespace Game {

// A word that bursts into the middle of the battle's screen and is gone with its animation.
class CustomizedPopupText : public Engine::Component {
    REFLECTED(CustomizedPopupText)

public:
    // An empty text changes nothing.
    void Show(const std::string& text);
    void Hide();
    bool IsActive() const;

    void Awake() override;

private:
    std::vector<Engine::UIText*> _textMeshes; // all show the same
    Engine::Animator* _animator = nullptr;    // has the trigger "Play"
    bool _isShowed = false;
};

// The same for the last seconds of something.
class CustomizedCountdown : public CustomizedPopupText {
    REFLECTED(CustomizedCountdown)

public:
    // What is too high isn't shown.
    void Show(int number);

private:
    int _numbersCount = 11; // from 0 on
};

} // namespace Game
