#pragma once

#include "engine/base/Event.h"
#include "engine/math/AnimationCurve.h"
#include "engine/object/Ref.h"
#include "ui/framework/ScreenView.h"

#include <string>
#include <vector>

namespace Engine {
class RectTransform;
class UIText;
} // namespace Engine

namespace Game::UI {

// A row from which an amount can fly.
class ICurrencyFlightable {
public:
    virtual ~ICurrencyFlightable() = default;
    // Null when there is nothing to fly.
    virtual Engine::Transform* CurrencyFlightRoot() const = 0;
    virtual std::string CurrencyFlightString() const = 0;
};

// Lets the amounts of several rows fly to one place.
class CurrencyFlightAnimator : public AbstractScreenView {
    REFLECTED(CurrencyFlightAnimator)

public:
    void Show();
    void Clear();

protected:
    void OnParentDisable() override { Clear(); }
    void OnParentUpdate() override; // the space bar shows it once more

private:
    Engine::Routine Fly();
    void Place(float share);

    Engine::RectTransform* _source = nullptr; // above the rows
    Engine::RectTransform* _target = nullptr;
    Engine::UIText* _currencyLabelTemplate = nullptr;
    Engine::AnimationCurve _animationNoiseCurve; // over the way
    Engine::AnimationCurve _easingCurve;         // the way, over the time
    Engine::AnimationCurve _scaleCurve;          // over the time
    float _animationNoiseMultiplier = 0;
    float _flightAnimationTime = 0; // seconds, whatever the time scale
    float _delay = 0;

    std::vector<Engine::Ref<ICurrencyFlightable>> _flightables;
    std::vector<Engine::UIText*> _instances; // kept for the next flight
};

// Plays a curve again and again and tells its value in each frame.
class CurveEmitter : public Engine::Component {
    REFLECTED(CurveEmitter)

public:
    void StartEmission();
    void StopEmission() { StopAllRoutines(); }

    Engine::Event<float> onValueChanged;

private:
    Engine::Routine Emit();

    Engine::AnimationCurve _curve;
};

} // namespace Game::UI
