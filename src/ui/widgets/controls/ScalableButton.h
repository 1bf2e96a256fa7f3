#pragma once

#include "engine/assets/ConfigAsset.h"
#include "engine/math/AnimationCurve.h"
#include "engine/ui/Selectable.h"
#include "ui/widgets/layout/RootUIElement.h"

namespace Game {
class ButtonColorBlock;
}

namespace Game::UI {

class CustomCanvasGroup;

// How buttons give way under the finger.
class ButtonScaleAnimationPreset : public Engine::ConfigAsset {
    REFLECTED(ButtonScaleAnimationPreset)

public:
    const Engine::AnimationCurve& ScaleCurve() const { return _scaleCurve; }
    float Scale() const { return _scale; }
    float AnimationTime() const { return _animationTime; }

    void AfterFieldsRead() { _scaleCurve.postWrapMode = Engine::WrapMode::PingPong; }

private:
    Engine::AnimationCurve _scaleCurve; // from 1 to 2 it is read backwards
    float _scale = 1;                   // while pressed
    float _animationTime = 0;           // seconds of a press and its release
};

// The interface's button. It scales while it is pressed and back when it is released.
class ScalableButton : public Engine::Button, public IEnablable {
    REFLECTED(ScalableButton)

public:
    // Unless it plays already.
    void Play();
    void StopPlay();
    // Leaves the colour to the button's states.
    virtual void OverrideTargetImageColor();

    bool IsDownAndFocused() const { return IsPressed(); }
    ButtonColorBlock* ButtonBlockProperty() const { return _buttonColorBlock; }

    void Awake() override;
    void OnDestroy() override;
    void OnEnable() override;
    void OnDisable() override;
    void Update() override;
    void OnPointerDown(Engine::PointerEventData& pointer) override;
    void OnPointerEnter(Engine::PointerEventData& pointer) override;
    void OnPointerClick(Engine::PointerEventData& pointer) override;

private:
    bool HasBlockColors() const;

    bool _animateOnClickOnly = false;
    bool _doNotAnimate = false;
    Engine::RectTransform* _animationRoot = nullptr; // the button itself when not set
    ButtonScaleAnimationPreset* _animationPreset = nullptr;
    ButtonColorBlock* _buttonColorBlock = nullptr;

    bool _play = false;
    float _timer = 0;
    float _initialScale = 1;
};

// Tints several graphics at once.
class MultiGraphicScalableButton : public ScalableButton {
    REFLECTED(MultiGraphicScalableButton)

public:
    void OverrideTargetImageColor() override;

protected:
    void DoStateTransition(SelectionState state, bool instant) override;

private:
    std::vector<Engine::Graphic*> _graphics;
};

// Can be faded in and out.
class FadedScalableButton : public ScalableButton {
    REFLECTED(FadedScalableButton)

public:
    void SetActiveFade(bool enable, bool immediately = false, bool check = true);

private:
    CustomCanvasGroup* _customCanvasGroup = nullptr;
};

} // namespace Game::UI
