/*
 * Colours two sets of elements from one gradient, in a blinking routine, a fade or a reset. The
 * three flags tell which of these came last, so that repeated requests do nothing, and whatever
 * stops the routines has to clear _isBlink itself.
 */
#include "ui/widgets/controls/GradientBlinkGroup.h"

#include "engine/reflect/Reflect.h"
#include "engine/ui/Graphic.h"
#include "ui/widgets/Tween.h"

namespace Game::UI {

using Engine::Color;
using Engine::Graphic;

REFLECT(GradientBlinkGroup, Engine::Component, FIELD(_normalGraphics), FIELD(_blinkGraphics), FIELD(_gradient),
        FIELD(_changeColorTime), FIELD(_fadeTime), FIELD(_timesToBlink))

template <class Call>
void GradientBlinkGroup::ForAll(Call call) const {
    for (const auto* graphics : {&_normalGraphics, &_blinkGraphics})
        for (Graphic* graphic : *graphics)
            if (graphic)
                call(*graphic);
}

void GradientBlinkGroup::SetBlinkActive() {
    if (_isBlink)
        return;
    _fadedOut = false;
    _isReseted = false;
    StartRoutine(Blink());
}

Engine::Routine GradientBlinkGroup::Blink() {
    _isBlink = true;
    bool isForward = false;
    // Counts down to -1, so there are two runs more than _timesToBlink: a value of 1 gives three,
    // from end to beginning, back, and to the beginning again.
    for (int left = _timesToBlink; left >= -1; --left, isForward = !isForward)
        co_await Tween(_changeColorTime, TweenClock::Scaled, [this, isForward](float share) {
            const float place = isForward ? share : 1 - share;
            Color color = _gradient.Evaluate(place);
            for (Graphic* graphic : _normalGraphics)
                graphic->SetColor(color);
            // Blink elements are clear at the gradient's beginning and opaque at its end.
            color.a = place;
            if (_blinkGraphics.size() >= _normalGraphics.size())
                for (std::size_t i = 0; i < _normalGraphics.size(); ++i)
                    _blinkGraphics[i]->SetColor(color);
        });
    _isBlink = false;
}

void GradientBlinkGroup::FadeOut() {
    if (_fadedOut)
        return;
    _fadedOut = true;
    _isReseted = false;
    _isBlink = false;
    StopAllRoutines();
    StartRoutine(Fade());
}

Engine::Routine GradientBlinkGroup::Fade() {
    return Tween(_fadeTime, TweenClock::Scaled, [this](float share) {
        ForAll([share](Graphic& graphic) {
            // Elements already at 0 are left out, or the first step would make them flash up.
            if (graphic.GetColor().a != 0)
                graphic.SetAlpha(1 - share);
        });
    });
}

void GradientBlinkGroup::ResetAll(bool isOn) {
    // The flag does not tell which end was set, so OnEnable, OnDisable and SetActive clear it
    // first.
    if (_isReseted)
        return;
    StopAllRoutines();
    _isBlink = false;
    _fadedOut = false;
    Color color = _gradient.Evaluate(isOn ? 0.0f : 1.0f);
    for (Graphic* graphic : _normalGraphics)
        graphic->SetColor(color);
    if (isOn)
        color.a = 0;
    for (Graphic* graphic : _blinkGraphics)
        graphic->SetColor(color);
    _isReseted = true;
}

void GradientBlinkGroup::SetActive(bool enable) {
    _isReseted = false;
    // Switching off leaves a running blink going; switching on stops it through ResetAll.
    ForAll([enable](Graphic& graphic) { graphic.SetEnabled(enable); });
    if (enable)
        ResetAll(true);
}

void GradientBlinkGroup::OnEnable() {
    _isReseted = false;
    ResetAll(true);
}

void GradientBlinkGroup::OnDisable() {
    _isReseted = false;
    ResetAll(false);
}

} // namespace Game::UI
