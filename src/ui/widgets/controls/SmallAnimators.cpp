/*
 * Small effects that run by themselves: a pop when an object is enabled, a pulse that comes back
 * after a cooldown, and a spinner that is just switched on and off. The first two count a timer up
 * in Update and turn it into a scale through a curve.
 */
#include "ui/widgets/controls/SmallAnimators.h"

#include "content/look/LookAssets.h"
#include "core/util/RandomUtils.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/world/Time.h"

namespace Game::UI {

using Engine::Time;
using Engine::Vector3;

REFLECT(JuicyActivator, Engine::Component, FIELD(_scaleDuration), FIELD(_scaleCurve))
REFLECT(AnimatedScaler, Engine::UIBehaviour, FIELD(_animationPreset))
REFLECT(LoadingSpinner, Engine::Component)

void JuicyActivator::OnEnable() {
    _timer = 0;
    // Sets the curve's first scale at once, so the object isn't seen at its old size before the
    // first Update.
    GetTransform().SetLocalScale(Vector3::One() * _scaleCurve.Evaluate(0));
}

void JuicyActivator::Update() {
    if (_timer >= _scaleDuration)
        return;
    _timer += Time::DeltaTime();
    const float scale = _timer >= _scaleDuration ? 1 : _scaleCurve.Evaluate(_timer / _scaleDuration);
    GetTransform().SetLocalScale(Vector3::One() * scale);
}

void AnimatedScaler::Awake() {
    _parentCanvas = GetCanvas();
    _initalScale = GetTransform().LocalScale();
    RootUIElement::RegisterEnablableComponent(this);
}

void AnimatedScaler::ResetTimeout() {
    if (_animationPreset)
        _timeout = Time::Now() + _animationPreset->Cooldown() +
                   Utils::RandomUtils::Next(_animationPreset->RandomCooldown(), Engine::Random::Looks());
}

void AnimatedScaler::Update() {
    // An overdue pulse waits while the canvas is off, and starts once it is on again.
    if (!_animationPreset || !_parentCanvas || !_parentCanvas->IsEnabled())
        return;
    if (_timeout < Time::Now()) {
        // The next wait is counted from the start of this pulse, not from its end.
        ResetTimeout();
        _timer = 0;
    }
    const float duration = _animationPreset->AnimationTime();
    if (_timer >= duration)
        return;
    _timer = std::min(_timer + Time::DeltaTime(), duration);
    // The last value stays until the next pulse, so the curve has to come back to 0 for the object
    // to rest at its initial size.
    const float share = Engine::Mathf::Clamp01(_animationPreset->ScaleCurve().Evaluate(_timer / duration));
    const float scale = Engine::Mathf::Lerp(1, _animationPreset->Scale(), share);
    GetTransform().SetLocalScale({_initalScale.x * scale, _initalScale.y * scale, 1});
}

void LoadingSpinner::Show() {
    SetObjectActive(true);
}

void LoadingSpinner::Hide() {
    SetObjectActive(false);
}

} // namespace Game::UI
