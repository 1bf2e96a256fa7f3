/*
 * Flies a label with an amount from each row under _source to _target, and separately plays a
 * curve in a loop for listeners. Show collects the rows and grows the pool of labels, then Fly
 * waits, fills the labels and lets a tween call Place with the share of time gone by. _flightables
 * and _instances are matched by index, so a row keeps its label through the whole flight.
 */
#include "ui/widgets/images/CurrencyFlightAnimator.h"

#include "core/util/SceneObjectUtils.h"
#include "engine/input/Input.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/UIText.h"
#include "engine/world/Time.h"
#include "ui/widgets/Tween.h"

namespace Game::UI {

using Engine::Vector3;

REFLECT(CurrencyFlightAnimator, AbstractScreenView, FIELD(_source), FIELD(_target), FIELD(_currencyLabelTemplate),
        FIELD(_animationNoiseCurve), FIELD(_easingCurve), FIELD(_scaleCurve), FIELD(_animationNoiseMultiplier),
        FIELD(_flightAnimationTime), FIELD(_delay))
REFLECT(CurveEmitter, Engine::Component, FIELD(_curve))

void CurrencyFlightAnimator::Show() {
    // The running flight has to end before the list of rows changes, because Fly and Place walk
    // through it by index.
    Clear();
    _flightables.clear();
    for (auto* row : Utils::SceneObjectUtils::GetComponentsOnlyInChildren<ICurrencyFlightable>(*_source))
        if (row->CurrencyFlightRoot())
            _flightables.emplace_back(row);
    if (_flightables.empty())
        return;
    // Labels are only added: after a flight of three rows, one of five creates two more. With
    // fewer rows the surplus labels stay hidden.
    while (_instances.size() < _flightables.size()) {
        Engine::UIText& label = Engine::Instantiate(*_currencyLabelTemplate, &GetTransform());
        label.SetObjectActive(false);
        label.GetTransform().SetPosition({});
        _instances.push_back(&label);
    }
    StartRoutine(Fly());
}

void CurrencyFlightAnimator::OnParentUpdate() {
    if (Engine::Input::GetKeyUp(Engine::Key::Space))
        Show();
}

void CurrencyFlightAnimator::Clear() {
    StopAllRoutines();
    for (Engine::UIText* label : _instances)
        label->SetObjectActive(false);
}

Engine::Routine CurrencyFlightAnimator::Fly() {
    co_await Engine::Seconds(_delay);
    for (std::size_t i = 0; i < _flightables.size(); ++i) {
        // The row is looked at again after the delay, since it may be gone by then or have nothing
        // left to fly. Skipping it doesn't shift the others' labels.
        const ICurrencyFlightable* row = _flightables[i].Get();
        if (!row || !row->CurrencyFlightRoot())
            continue;
        _instances[i]->SetObjectActive(true);
        _instances[i]->GetTransform().SetPosition(row->CurrencyFlightRoot()->Position());
        _instances[i]->SetText(row->CurrencyFlightString());
    }
    co_await Tween(_flightAnimationTime, TweenClock::Unscaled, [this](float share) { Place(share); });
    Clear();
}

void CurrencyFlightAnimator::Place(float share) {
    const float way = _easingCurve.Evaluate(share), scale = _scaleCurve.Evaluate(share);
    // The noise is read at the eased way, not at the time, so it belongs to a point on the path.
    const float noise = _animationNoiseMultiplier * _animationNoiseCurve.Evaluate(way);
    const Vector3 target = _target->WorldPosition();
    for (std::size_t i = 0; i < _flightables.size(); ++i) {
        const ICurrencyFlightable* row = _flightables[i].Get();
        if (!row || !row->CurrencyFlightRoot())
            continue;
        Engine::Transform& label = _instances[i]->GetTransform();
        // The start is read anew at each step, so the path follows a row that moves. From x = 100
        // to 300, a way of 0.5 gives 200 plus the noise; the way is clamped, so the easing curve
        // can't carry a label past either end.
        const Vector3 start = row->CurrencyFlightRoot()->Position();
        label.SetLocalScale(Vector3::One() * scale);
        label.SetPosition(start + (target - start) * Engine::Mathf::Clamp01(way) + Vector3{noise, noise, 0});
    }
}

void CurveEmitter::StartEmission() {
    StopAllRoutines();
    StartRoutine(Emit());
}

Engine::Routine CurveEmitter::Emit() {
    // Both ends begin at 0, so a curve whose first key lies at 0.5 still plays from 0, and one
    // without keys has no length.
    float start = 0, finish = 0;
    for (const Engine::Keyframe& key : _curve.keys) {
        start = std::min(start, key.time);
        finish = std::max(finish, key.time);
    }
    for (float timer = start;;) {
        // Waiting comes first in each round, so even a curve without length yields to the next
        // frame instead of looping for ever.
        co_await Engine::NextFrame();
        timer = std::min(timer + Engine::Time::UnscaledDeltaTime(), finish);
        onValueChanged.Raise(_curve.Evaluate(timer));
        // The value at the very end is raised before the timer goes back.
        if (timer >= finish)
            timer = start;
    }
}

} // namespace Game::UI
