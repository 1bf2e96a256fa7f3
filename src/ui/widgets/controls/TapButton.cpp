/*
 * Reports presses and drags as events and answers them with a scale animation. TapButton finds the
 * two animations on its own object in Awake and works without either. ButtonScaleAnimation plays
 * one curve whose first half is the press and whose second half is the release;
 * ButtonSelectAnimation eases towards the scale of the selected state.
 */
#include "ui/widgets/controls/TapButton.h"

#include "engine/reflect/Reflect.h"
#include "engine/ui/Graphic.h"
#include "engine/world/Time.h"

namespace Game::UI {

REFLECT(ButtonScaleAnimation, Engine::UIBehaviour, FIELD(_scaleTime), FIELD(_scaleCurve))
REFLECT(ButtonSelectAnimation, Engine::UIBehaviour, FIELD(_scaleSpeed), FIELD(_selectScale))
REFLECT(TapButton, Engine::UIBehaviour, FIELD(body))

void ButtonScaleAnimation::Play() {
    if (!_play)
        StartPlay(true, true);
}

void ButtonScaleAnimation::PlayScale() {
    if (!_play)
        StartPlay(true, false);
}

void ButtonScaleAnimation::PlayUnscale() {
    if (_play)
        _playUnscale = true;
    else
        StartPlay(false, true);
}

void ButtonScaleAnimation::StartPlay(bool scale, bool unscale) {
    _play = true;
    _playUnscale = unscale;
    // A release alone starts in the middle: with a scale time of 0.2 s it begins at 0.1.
    _time = scale ? 0 : _scaleTime / 2;
}

void ButtonScaleAnimation::Update() {
    if (!_play)
        return;
    _time += Engine::Time::DeltaTime();
    // A press without a release ends past the middle and takes the curve's value at exactly 0.5,
    // so a long frame can't carry it into the release. IsPlaying is false from then on, though the
    // object stays pressed.
    const bool isHeld = !_playUnscale && _time > _scaleTime / 2;
    const bool isOver = _time >= _scaleTime;
    _play = !isHeld && !isOver;
    const float scale = isHeld ? _scaleCurve.Evaluate(0.5f) : isOver ? 1 : _scaleCurve.Evaluate(_time / _scaleTime);
    GetTransform().SetLocalScale({scale, scale, 1});
}

void ButtonSelectAnimation::SetSelected(bool selected, bool isOn) {
    _selected = selected;
    _enabled = isOn;
}

void ButtonSelectAnimation::Update() {
    if (!_enabled)
        return;
    // Each frame covers a part of what is left: at speed 10 and 0.02 s that is a fifth, so 1 goes
    // to 1.06 on the way to 1.3.
    const float scale = Engine::Mathf::Lerp(GetTransform().LocalScale().x, _selected ? _selectScale : 1,
                                            Engine::Time::DeltaTime() * _scaleSpeed);
    GetTransform().SetLocalScale({scale, scale, 1});
}

void TapButton::Awake() {
    _buttonScaleAnimation = GetComponent<ButtonScaleAnimation>();
    _buttonSelectAnimation = GetComponent<ButtonSelectAnimation>();
}

void TapButton::SetSelected(bool select) {
    // Both animations write the same scale, so a call during a press only stores the state, and
    // the swelling waits for a later call.
    if (_buttonSelectAnimation)
        _buttonSelectAnimation->SetSelected(select, !_buttonScaleAnimation || !_buttonScaleAnimation->IsPlaying());
}

void TapButton::Release() {
    if (_buttonScaleAnimation)
        _buttonScaleAnimation->PlayUnscale();
}

void TapButton::Unpress() {
    // With automatic release, Play has already included the release in the press.
    if (!UseAutoUnpressAnimation)
        Release();
}

void TapButton::OnPointerDown(Engine::PointerEventData& pointer) {
    onPointerDown.Raise(pointer);
    if (_buttonScaleAnimation && UseAutoUnpressAnimation)
        _buttonScaleAnimation->Play();
    else if (_buttonScaleAnimation)
        _buttonScaleAnimation->PlayScale();
}

void TapButton::OnPointerUp(Engine::PointerEventData& pointer) {
    Unpress();
    onPointerUp.Raise(pointer);
}

void TapButton::OnEndDrag(Engine::PointerEventData& pointer) {
    onEndDrag.Raise(pointer);
    Unpress();
}

} // namespace Game::UI
