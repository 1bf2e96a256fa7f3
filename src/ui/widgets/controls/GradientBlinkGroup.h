#pragma once

#include "engine/math/Gradient.h"
#include "engine/scene/Component.h"

#include <vector>

namespace Engine {
class Graphic;
}

namespace Game::UI {

// Lets some elements blink along a gradient, and fade out.
class GradientBlinkGroup : public Engine::Component {
    REFLECTED(GradientBlinkGroup)

public:
    // Runs from the gradient's end to its beginning and back, so many times more as the group is to blink.
    void SetBlinkActive();
    void FadeOut();
    // To the gradient's beginning, or to its end when it is not enabled.
    void ResetAll(bool enabled);
    void SetActive(bool enable);

    bool IsBlink() const { return _isBlink; }
    const Engine::Gradient& Gradient() const { return _gradient; }
    void SetGradient(const Engine::Gradient& gradient) { _gradient = gradient; }
    float ChangeColorTime() const { return _changeColorTime; }

    void OnEnable() override;
    void OnDisable() override;

private:
    Engine::Routine Blink();
    Engine::Routine Fade();
    template <class Call>
    void ForAll(Call call) const;

    std::vector<Engine::Graphic*> _normalGraphics;
    std::vector<Engine::Graphic*> _blinkGraphics; // coloured only when there are as many as normal ones
    Engine::Gradient _gradient;
    float _changeColorTime = 0; // seconds of one run
    float _fadeTime = 0;
    int _timesToBlink = 0;

    bool _fadedOut = false;
    bool _isReseted = false;
    bool _isBlink = false;
};

} // namespace Game::UI
