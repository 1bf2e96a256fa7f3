#pragma once

#include "core/assets/DisplayTargets.h"
#include "engine/math/AnimationCurve.h"
#include "engine/ui/Canvas.h"
#include "ui/widgets/layout/RootUIElement.h"

namespace Game::UI {

class AlertAnimationPreset;

// Lets its object pop up whenever it is enabled.
class JuicyActivator : public Engine::Component {
    REFLECTED(JuicyActivator)

public:
    void OnEnable() override;
    void Update() override;

private:
    float _scaleDuration = 0.2f;        // seconds
    Engine::AnimationCurve _scaleCurve; // over 0 to 1 of the time; it ends at 1 in any case
    float _timer = 0;
};

// Lets a mark for news pulse now and then.
class AnimatedScaler : public Engine::UIBehaviour, public IEnablable {
    REFLECTED(AnimatedScaler)

public:
    // The next pulse waits its whole time again.
    void ResetTimeout();

    void Awake() override;
    void OnEnable() override { ResetTimeout(); }
    void OnDestroy() override { RootUIElement::DelistEnablableComponent(this); }
    void Update() override;

private:
    AlertAnimationPreset* _animationPreset = nullptr;

    Engine::Canvas* _parentCanvas = nullptr;
    Engine::Vector3 _initalScale;
    float _timer = 0;
    double _timeout = 0; // when the next pulse begins
};

// Turns while something loads. How it turns is up to its template.
class LoadingSpinner : public Engine::Component, public Addressables::ILoadingSpinner {
    REFLECTED(LoadingSpinner)

public:
    void Show() override;
    void Hide() override;
};

} // namespace Game::UI
