#pragma once

#include "engine/base/Event.h"
#include "engine/math/AnimationCurve.h"
#include "engine/ui/EventSystem.h"
#include "ui/widgets/layout/RootUIElement.h"

namespace Game::UI {

// Scales its object when it is pressed and when it is released.
class ButtonScaleAnimation : public Engine::UIBehaviour, public IEnablable {
    REFLECTED(ButtonScaleAnimation)

public:
    // A press and its release. These two do nothing while the animation plays.
    void Play();
    // A press that is held.
    void PlayScale();
    // The release. A press that still plays goes on into it.
    void PlayUnscale();
    bool IsPlaying() const { return _play; }

    void Awake() override { RootUIElement::RegisterEnablableComponent(this); }
    void OnDestroy() override { RootUIElement::DelistEnablableComponent(this); }
    void Update() override;

private:
    void StartPlay(bool scale, bool unscale);

    float _scaleTime = 0;               // seconds of a press and its release
    Engine::AnimationCurve _scaleCurve; // the scale, over 0 to 1 of that time

    bool _play = false;
    float _time = 0;
    bool _playUnscale = false;
};

// Lets its object swell while it is selected.
class ButtonSelectAnimation : public Engine::UIBehaviour, public IEnablable {
    REFLECTED(ButtonSelectAnimation)

public:
    // Moves towards the state's scale only while it is on.
    void SetSelected(bool selected, bool isOn);
    bool IsSelected() const { return _selected; }

    void Awake() override { RootUIElement::RegisterEnablableComponent(this); }
    void OnDestroy() override { RootUIElement::DelistEnablableComponent(this); }
    void Update() override;

private:
    float _scaleSpeed = 0; // share of the way in a second
    float _selectScale = 1.3f;

    bool _enabled = false;
    bool _selected = false;
};

// A surface for the controls of a battle: it only tells what the finger does.
class TapButton : public Engine::UIBehaviour,
                  public Engine::IPointerDownHandler,
                  public Engine::IPointerUpHandler,
                  public Engine::IDragHandler,
                  public Engine::IEndDragHandler {
    REFLECTED(TapButton)

public:
    void SetSelected(bool select);
    // Also when the finger or key that held it is of no more use.
    void Release();

    void Awake() override;
    void OnPointerDown(Engine::PointerEventData& pointer) override;
    void OnPointerUp(Engine::PointerEventData& pointer) override;
    void OnDrag(Engine::PointerEventData& pointer) override { onDrag.Raise(pointer); }
    void OnEndDrag(Engine::PointerEventData& pointer) override;

    Engine::Event<Engine::PointerEventData&> onPointerDown, onPointerUp, onDrag, onEndDrag;
    bool UseAutoUnpressAnimation = true; // a press is released by itself
    Engine::Graphic* body = nullptr;

private:
    void Unpress();

    ButtonScaleAnimation* _buttonScaleAnimation = nullptr;   // of its own object; may be missing
    ButtonSelectAnimation* _buttonSelectAnimation = nullptr; // of its own object; may be missing
};

} // namespace Game::UI
