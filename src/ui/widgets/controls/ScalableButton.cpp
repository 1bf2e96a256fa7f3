/*
 * Scales a button while it is pressed and, on PC, takes its state colours from a colour block. The
 * pointer handlers only start the animation through Play; Update then moves the timer and writes
 * the scale, and StopPlay puts back the scale that Awake measured. The timer has a press half and
 * a release half and waits at the middle while the button is held. Awake must come first, since
 * the other methods rely on its animation root and initial scale. One subclass passes the state's
 * tint on to a list of graphics, another fades a canvas group.
 */
#include "ui/widgets/controls/ScalableButton.h"

#include "content/look/LookAssets.h"
#include "core/startup/LaunchParams.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/world/Time.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"

namespace Game::UI {

using Engine::Color;
using Engine::ColorBlock;
using Engine::Mathf::Clamp01;

// The fields marked MayBeMissing may stay null: the preset and the colour block are tested before
// use, and Awake fills in the root.
REFLECT(ButtonScaleAnimationPreset, Engine::ConfigAsset, FIELD(_scaleCurve), FIELD(_scale), FIELD(_animationTime))
REFLECT(ScalableButton, Engine::Button, FIELD(_animateOnClickOnly), FIELD(_doNotAnimate),
        FIELD(_animationRoot, Engine::MayBeMissing), FIELD(_animationPreset, Engine::MayBeMissing),
        FIELD(_buttonColorBlock, Engine::MayBeMissing))
REFLECT(MultiGraphicScalableButton, ScalableButton, FIELD(_graphics))
REFLECT(FadedScalableButton, ScalableButton, FIELD(_customCanvasGroup))

void ScalableButton::Awake() {
    if (!_animationRoot)
        _animationRoot = &GetRectTransform();
    // Only x is kept, and it is later written to both x and y with z at 1, so the root should be
    // scaled evenly.
    _initialScale = _animationRoot->GetTransform().LocalScale().x;
    RootUIElement::RegisterEnablableComponent(this);
    if (LaunchParams::IsPCVersion && _buttonColorBlock && TargetGraphic()) {
        transition = Transition::ColorTint;
        SetColors(_buttonColorBlock->ColorBlock());
        OverrideTargetImageColor();
    }
}

void ScalableButton::OnDestroy() {
    RootUIElement::DelistEnablableComponent(this);
}

bool ScalableButton::HasBlockColors() const {
    return LaunchParams::IsPCVersion && transition == Transition::ColorTint && _buttonColorBlock && TargetGraphic();
}

void ScalableButton::OnEnable() {
    Button::OnEnable();
    if (HasBlockColors()) {
        // While the button is enabled the graphic is white and its renderer carries the normal
        // colour; OnDisable puts that colour on the graphic itself.
        TargetGraphic()->SetColor(Color::White());
        TargetGraphic()->Renderer().SetColor(_buttonColorBlock->ColorBlock().normalColor);
    }
}

void ScalableButton::OnDisable() {
    Button::OnDisable();
    StopPlay();
    if (HasBlockColors())
        TargetGraphic()->SetColor(_buttonColorBlock->ColorBlock().normalColor);
}

void ScalableButton::OverrideTargetImageColor() {
    if (Engine::Graphic* target = TargetGraphic())
        target->SetColor(Color::White());
}

void ScalableButton::Play() {
    if (_play)
        return;
    _play = true;
    _timer = 0;
}

void ScalableButton::StopPlay() {
    // OnDisable calls this in any case, so an idle button leaves the scale of its root alone.
    if (!_play)
        return;
    _play = false;
    _animationRoot->GetTransform().SetLocalScale({_initialScale, _initialScale, 1});
}

void ScalableButton::OnPointerDown(Engine::PointerEventData& pointer) {
    Button::OnPointerDown(pointer);
    if (IsInteractable() && IsPressed() && !_animateOnClickOnly)
        Play();
}

void ScalableButton::OnPointerEnter(Engine::PointerEventData& pointer) {
    // A pointer that comes back while the press still counts starts the animation again if it had
    // ended.
    Button::OnPointerEnter(pointer);
    if (IsInteractable() && IsPressed() && !_animateOnClickOnly)
        Play();
}

void ScalableButton::OnPointerClick(Engine::PointerEventData& pointer) {
    Button::OnPointerClick(pointer);
    if (IsInteractable() && _animateOnClickOnly)
        Play();
}

void ScalableButton::Update() {
    Button::Update();
    if (!_play || _doNotAnimate || !_animationPreset)
        return;
    // The first half of the time presses, and waits there while the button is held; the second half releases.
    const float whole = _animationPreset->AnimationTime(), half = whole / 2;
    const bool isHeld = IsDownAndFocused();
    // With a whole time of 0.2 s a held button stops at 0.1, and one let go at 0.05 still runs
    // through 0.1 to 0.2. With a time of 0 the timer is never below the limit, so nothing is
    // divided by half.
    const float limit = isHeld ? half : whole;
    if (_timer < limit) {
        _timer = std::min(_timer + Engine::Time::DeltaTime(), limit);
        // The curve is read from 0 to 2 and turns back at 1, so at 0.15 of 0.2 s it is asked for
        // 1.5 and answers as for 0.5. If that gives a share of 0.5 and the preset's scale is 0.9,
        // the root gets 0.95 of its initial scale.
        const float share = Clamp01(_animationPreset->ScaleCurve().Evaluate(_timer / half));
        const float scale = _initialScale * Engine::Mathf::Lerp(1, _animationPreset->Scale(), share);
        _animationRoot->GetTransform().SetLocalScale({scale, scale, 1});
    }
    if (!isHeld && _timer >= limit)
        StopPlay();
}

// This replaces the base's version, so the target graphic turns white here only if it is in the
// list too.
void MultiGraphicScalableButton::OverrideTargetImageColor() {
    for (Engine::Graphic* graphic : _graphics)
        if (graphic)
            graphic->SetColor(Color::White());
}

void MultiGraphicScalableButton::DoStateTransition(SelectionState state, bool instant) {
    ScalableButton::DoStateTransition(state, instant);
    static constexpr Color ColorBlock::* stateColors[] = {&ColorBlock::normalColor, &ColorBlock::highlightedColor,
                                                          &ColorBlock::pressedColor, &ColorBlock::selectedColor,
                                                          &ColorBlock::disabledColor};
    // The state is the index into the table, so the table must keep the order of SelectionState.
    // Without ColorTint the graphics go to white, which leaves no tint of an earlier state on
    // them.
    const Color color =
        transition == Transition::ColorTint ? colors.*stateColors[static_cast<std::size_t>(state)] : Color::White();
    for (Engine::Graphic* graphic : _graphics)
        if (graphic)
            graphic->CrossFadeColor(color, instant ? 0 : colors.fadeDuration, true, true);
}

void FadedScalableButton::SetActiveFade(bool enable, bool immediately, bool check) {
    _customCanvasGroup->SetActive(enable, immediately, check);
}

} // namespace Game::UI
