/*
 * Turns touches and mapped keys into a pressed and a released flag that are polled, plus a
 * direction for actions that are aimed. Init connects the tap button to the pointer handlers, and
 * HandleState feeds keys into the same handlers before it lets the derived button update. In press
 * mode the press counts at once, in drag mode when an aim that wasn't given up is released. A drag
 * may also freeze the character's rotation, and whatever ends the drag has to take that freeze
 * back.
 */
#include "ui/battle/buttons/ActionButton.h"

#include "characters/Character.h"
#include "characters/InputLogic.h"
#include "characters/input/MappedInputManager.h"
#include "content/look/UIConfig.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/UIImage.h"
#include "ui/battle/ScreenInput.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"
#include "ui/widgets/controls/ScalableButton.h"
#include "ui/widgets/controls/TapButton.h"

#include <utility>

namespace Game::UI {

using Engine::PointerEventData;

REFLECT(ActionButton, Engine::Component, FIELD(_canvas, Engine::MayBeMissing),
        FIELD(_rectTransform, Engine::MayBeMissing), FIELD(_customCanvasGroup, Engine::MayBeMissing),
        FIELD(_button, Engine::MayBeMissing), FIELD(_scalableButton, Engine::MayBeMissing), FIELD(_background),
        FIELD(_icon), FIELD(_disabledAlpha), FIELD(_actionId), FIELD(_buttonType), FIELD(_autoUnpress),
        FIELD(_dragBase, Engine::MayBeMissing), FIELD(_dragStick, Engine::MayBeMissing),
        FIELD(_dragStickImage, Engine::MayBeMissing), FIELD(_dragRadius), FIELD(_dragStartDeadRadius),
        FIELD(_dragCancelRadius))

bool ActionButton::IsPressed() {
    // A scalable button doesn't use the flags: the widget and the mapped key are read directly, so
    // polling uses nothing up.
    if (!_button && _scalableButton)
        return _scalableButton->IsDownAndFocused() || MappedInputManager::Instance()->GetButton(_actionId);
    return _autoUnpress ? std::exchange(_isPressed, false) : _isPressed;
}

bool ActionButton::IsReleased() {
    if (!_button && _scalableButton)
        return MappedInputManager::Instance()->GetButtonUp(_actionId);
    return std::exchange(_isReleased, false);
}

bool ActionButton::Enabled() const {
    return _customCanvasGroup->Enabled();
}

void ActionButton::SetActive(bool enabled, bool immediately) {
    if (!enabled) {
        // Has to come before ClearState, which resets _isDragging: after it StopDragging would
        // return at once, and neither the button's Release nor onDragEnd would follow.
        StopDragging();
        ClearState();
        ClearRotationFreeze();
    }
    _customCanvasGroup->SetShown(enabled, FadeUnless(immediately));
}

void ActionButton::StopDragging() {
    if (!_isDragging)
        return;
    // Clears _isDragging first, so a pointer up that still comes in drag mode finds no drag and
    // makes no press.
    ClearState();
    ClearRotationFreeze();
    ShowDragStick(false);
    _button->Release();
    onDragEnd.Raise();
}

void ActionButton::Show(bool isShown, bool disable, bool hasCooldown, float iconAlphaMult) {
    SetActive(isShown, false);
    if (isShown)
        UpdateColor(disable, hasCooldown, iconAlphaMult);
}

void ActionButton::ClearState() {
    _isReleased |= _isPressed; // nobody can hold it any longer
    _isPressed = _isDragging = _isFirstDrag = _isOutsideStartDeadZone = _isGivenUp = false;
    forcedIconEnabledState = true;
    _lastDragData.Reset();
}

void ActionButton::Init() {
    if (!_rectTransform)
        _rectTransform = GetComponent<Engine::RectTransform>();
    if (!_canvas)
        _canvas = GetSceneObject().GetComponentInParent<Engine::Canvas>();
    if (!_customCanvasGroup)
        _customCanvasGroup = GetComponent<CustomCanvasGroup>();
    if (!_button && !_scalableButton)
        _button = GetSceneObject().GetComponentInChildren<TapButton>(true);
    if (!_button)
        return;
    _button->onPointerDown.Add(this, &ActionButton::OnPointerDown);
    _button->onPointerUp.Add(this, &ActionButton::OnPointerUp);
    _button->onDrag.Add(this, &ActionButton::OnDrag);
    _button->onEndDrag.Add(this, &ActionButton::OnEndDrag);
}

void ActionButton::OnScreenEnable() {
    ClearState();
    _customCanvasGroup->Hide(Fade::None);
    ShowDragStick(false);
}

void ActionButton::OnScreenDisable() {
    onPress.Clear();
    onRelease.Clear();
    onDragUpdate.Clear();
    onDragEnd.Clear();
    ShowDragStick(false);
}

bool ActionButton::IsIdle(const PointerEventData& pointer) const {
    return _isDragging && pointer.pointerId != _aimingPointer;
}

void ActionButton::OnPointerDown(PointerEventData& pointer) {
    if (IsIdle(pointer))
        return;
    HapticsConfig::Instance().PlayUIHapticEffect(_buttonType);
    _lastDragData.Reset();
    if (ActionInputMode() == InputType::OnPointerDrag) {
        // The freezes are a counter on the character's input; the flag makes sure that this button
        // adds one at most until ClearRotationFreeze takes it back.
        if (IsDraggableAction() && BlockRotationDuringDrag() && _localCharacter && !_isRotationFreezeUsed) {
            CharacterLogic::InputLogic& input = *_localCharacter->input;
            input.SetRotationFreezes(input.RotationFreezes() + 1);
            _isRotationFreezeUsed = true;
        }
        _isDragging = _isFirstDrag = true;
        _aimingPointer = pointer.pointerId;
        _isOutsideStartDeadZone = _isGivenUp = false;
        ProcessDrag(pointer);
    } else {
        _isPressed = true;
    }
    onPress.Raise();
}

void ActionButton::OnDrag(PointerEventData& pointer) {
    if (ActionInputMode() != InputType::OnPointerDrag || !_isDragging || IsIdle(pointer))
        return; // the button may have gone meanwhile
    ShowDragStick(true);
    ProcessDrag(pointer);
}

void ActionButton::ProcessDrag(const PointerEventData& pointer) {
    if (!IsDraggableAction())
        return;
    // Setting the pointer's position and reading AnchoredPosition back turns it into the units in
    // which the radii are given.
    _dragStick->GetTransform().SetPosition({pointer.position.x, pointer.position.y, 0});
    Engine::Vector2 place = _dragStick->AnchoredPosition();
    if (place.Magnitude() > _dragRadius) {
        // Keeps the stick on the rim, so power can't exceed 1: a finger 150 away with a radius of
        // 100 gives 100 / 100.
        place = place.Normalized() * _dragRadius;
        _dragStick->SetAnchoredPosition(place);
    }
    if (std::exchange(_isFirstDrag, false))
        _dragStartPosition = place;
    // The dead zone is measured from where the drag began and stays left once left; the cancel
    // radius is measured from the middle and checked anew each time. With the default radii, a
    // drag from (20, 0) to (28, 0) is still inactive, (60, 0) aims with power 0.6, (10, 0) gives
    // up, and going out again resumes the aim.
    _isOutsideStartDeadZone |= (place - _dragStartPosition).Magnitude() > _dragStartDeadRadius;
    _isGivenUp = _isOutsideStartDeadZone && place.Magnitude() < _dragCancelRadius;
    if (_isOutsideStartDeadZone && !_isGivenUp)
        _lastDragData = {true, place.Normalized(), place.Magnitude() / _dragRadius};
    else
        _lastDragData.Reset();
    onDragUpdate.Raise(_lastDragData);
}

void ActionButton::OnPointerUp(PointerEventData& pointer) {
    if (IsIdle(pointer))
        return;
    if (ActionInputMode() == InputType::OnPointerDrag) {
        ShowDragStick(false);
        // A given-up aim ends as a release without a press, while a tap that stayed in the dead
        // zone is a press with inactive data. _lastDragData is left as it is, so whoever polls the
        // press can still read the direction.
        _isPressed = std::exchange(_isDragging, false) && !_isGivenUp;
        ClearRotationFreeze();
    }
    _isReleased = true;
    onRelease.Raise();
}

void ActionButton::OnEndDrag(PointerEventData& pointer) {
    if (IsIdle(pointer))
        return;
    if (ActionInputMode() == InputType::OnPointerDrag)
        ShowDragStick(false);
    onDragEnd.Raise();
}

void ActionButton::ExternalDrag(const DragData& dragData) {
    _lastDragData = dragData.isActive ? dragData : DragData();
    onDragUpdate.Raise(_lastDragData);
}

void ActionButton::ShowDragStick(bool isShown) {
    // Set even without a stick image; derived buttons use it to hide their icon during a drag.
    forcedIconEnabledState = !isShown;
    if (_dragStickImage)
        _dragStickImage->SetEnabled(isShown);
}

void ActionButton::ClearRotationFreeze() {
    // The flag is cleared even when the character is gone, so no later call can take a freeze from
    // another one.
    if (!std::exchange(_isRotationFreezeUsed, false) || !_localCharacter)
        return;
    CharacterLogic::InputLogic& input = *_localCharacter->input;
    if (input.RotationFreezes() > 0) // a new life begins without any
        input.SetRotationFreezes(input.RotationFreezes() - 1);
}

void ActionButton::HandleState(Character& target) {
    if (_localCharacter.Get() != &target) {
        // Before _localCharacter changes, or the freeze would be taken from the new character
        // instead of the one that got it.
        ClearRotationFreeze();
        _localCharacter = &target;
    }
    if (_button)
        ReadKeys();
    UpdateState(target);
}

void ActionButton::ReadKeys() {
    const bool isDragMode = ActionInputMode() == InputType::OnPointerDrag;
    const bool isMeant = !ScreenInput::HasSomethingToChoose();
    if (!isMeant)
        StopDragging(); // else it would be thrown as soon as that is closed
    if (Enabled()) {
        const MappedInputManager& keys = *MappedInputManager::Instance();
        PointerEventData pointer;
        // A key is sent through the event system to the tap button's object, so it meets the same
        // handlers as a touch.
        if (isMeant && ScreenInput::IsPressed(_actionId))
            Engine::EventSystem::Execute(&_button->GetSceneObject(), &Engine::IPointerDownHandler::OnPointerDown,
                                         pointer);
        else if ((isDragMode ? _isDragging : _isPressed) && keys.GetButtonUp(_actionId))
            Engine::EventSystem::Execute(&_button->GetSceneObject(), &Engine::IPointerUpHandler::OnPointerUp, pointer);
        if (!_isPressed && !_isDragging)
            ClearRotationFreeze();
    }
    // Set again on each call, since the mode can change along with what the button does.
    _button->UseAutoUnpressAnimation = !isDragMode;
}

void ActionButton::UpdateColor(bool disable, bool hasCooldown, float iconAlphaMult) {
    const UIConfig& look = UIConfig::Instance();
    _icon->SetColor(look.whiteColor);
    _icon->SetAlpha((disable ? _disabledAlpha : 1) * iconAlphaMult);
    _background->SetColor(look.greyColor);
    // During a cooldown only the icon is dimmed: with a _disabledAlpha of 0.4 it gets 0.4 and the
    // background stays at 1. Disabled without a cooldown, both get 0.4.
    _background->SetAlpha(disable && !hasCooldown ? _disabledAlpha : 1);
}

} // namespace Game::UI
