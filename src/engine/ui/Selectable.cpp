/*
 * Turns pointer, selection, move and submit events into the look and the values of buttons,
 * toggles, sliders and scroll bars. Event handlers set flags in the Selectable, CurrentState
 * reduces them to one state, and Evaluate hands a changed state to DoStateTransition, which tints,
 * swaps a sprite or sets an animation trigger. Sliders and scroll bars share two opposite helpers:
 * Share turns a pointer position into a share of the track, and Span turns shares into anchors.
 * Value setters return early when nothing changes, so a listener that writes the same value back
 * ends the round. The OnEnable overrides run the base first and then show their own parts.
 */
#include "engine/ui/Selectable.h"

#include "engine/animation/Animator.h"
#include "engine/graphics/Sprite.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/ui/ScrollRect.h"
#include "engine/ui/ShownEntry.h"
#include "engine/ui/UIImage.h"

#include <algorithm>
#include <cmath>
#include <tuple>

namespace Engine {

REFLECT(ColorBlock, NoBase, FIELD(normalColor), FIELD(highlightedColor), FIELD(pressedColor),
        FIELD(selectedColor, NoPatch), FIELD(disabledColor), FIELD(colorMultiplier), FIELD(fadeDuration))
REFLECT(SpriteState, NoBase, FIELD(highlightedSprite), FIELD(pressedSprite), FIELD(selectedSprite),
        FIELD(disabledSprite))
REFLECT(Selectable::Navigation, NoBase, FIELD(mode), FIELD(selectOnUp), FIELD(selectOnDown), FIELD(selectOnLeft),
        FIELD(selectOnRight))
REFLECT(Selectable, UIBehaviour, FIELD(navigation), FIELD(isDefault), FIELD(transition), FIELD(colors),
        FIELD(spriteState), FIELD(interactable), FIELD(targetGraphic, MayBeMissing))
REFLECT(ShownEntry, Selectable)
REFLECT(Button, Selectable)
REFLECT(Toggle, Selectable, FIELD(isOn), FIELD(graphic, MayBeMissing), FIELD(group, MayBeMissing))
REFLECT(ToggleGroup, UIBehaviour, FIELD(allowSwitchOff))
REFLECT(Slider, Selectable, FIELD(fillRect), FIELD(handleRect), FIELD(direction), FIELD(minValue), FIELD(maxValue),
        FIELD(wholeNumbers), FIELD(value))
REFLECT(Scrollbar, Selectable, FIELD(handleRect), FIELD(direction), FIELD(value), FIELD(size))

void Selectable::SetInteractable(bool value) {
    if (interactable == value)
        return;
    // Set before the selection is cleared, so that a state worked out on the way is already
    // Disabled.
    interactable = value;
    EventSystem* events = EventSystem::Current();
    if (!value && events && events->Selected() == &GetSceneObject())
        events->SetSelected(nullptr);
    Evaluate(false);
}

bool Selectable::IsInteractable() const {
    return interactable && CanvasGroup::Above(GetTransform()).isInteractable;
}

void Selectable::Select() {
    if (EventSystem* events = EventSystem::Current())
        events->SetSelected(&GetSceneObject());
}

// The order of the tests is the ranking: a selected control under the pointer shows Selected, not
// Highlighted. A held one stays Pressed after the pointer has left it, as _isPointerInside is not
// asked before.
Selectable::SelectionState Selectable::CurrentState() const {
    return !IsInteractable()  ? SelectionState::Disabled
           : _isPointerDown   ? SelectionState::Pressed
           : _hasSelection    ? SelectionState::Selected
           : _isPointerInside ? SelectionState::Highlighted
                              : SelectionState::Normal;
}

void Selectable::SetColors(const ColorBlock& value) {
    if (colors == value)
        return;
    colors = value;
    // Called directly, because Evaluate would stop here: the state is the same and only its look
    // has changed.
    DoStateTransition(CurrentState(), true);
}

Graphic* Selectable::TargetGraphic() const {
    return targetGraphic ? targetGraphic : GetComponent<Graphic>();
}

void Selectable::SetTargetGraphic(Graphic* value) {
    targetGraphic = value;
    DoStateTransition(CurrentState(), true);
}

void Selectable::OnEnable() {
    const EventSystem* events = EventSystem::Current();
    // OnDisable dropped this flag, so it is read again from the event system, which may have this
    // object selected already.
    _hasSelection = events && events->Selected() == &GetSceneObject();
    _isPointerDown = false;
    _shownState = CurrentState();
    DoStateTransition(_shownState, true);
}

void Selectable::OnDisable() {
    _isPointerInside = _isPointerDown = _hasSelection = false;
    // Goes past Evaluate, which does nothing for a control that is not active. _shownState keeps
    // its old value until OnEnable works it out anew.
    DoStateTransition(SelectionState::Normal, true);
}

// A group above may have changed what can be pressed.
void Selectable::Update() {
    Evaluate(false);
}

// Runs every frame through Update, so an unchanged state must end here, or the fade would be
// started again each time. While the control is inactive the new state is not recorded either;
// OnEnable catches up.
void Selectable::Evaluate(bool instant) {
    const SelectionState state = CurrentState();
    if (state == _shownState || !IsActiveAndEnabled())
        return;
    _shownState = state;
    DoStateTransition(state, instant);
}

void Selectable::DoStateTransition(SelectionState state, bool instant) {
    // These tables are indexed by SelectionState and must keep its order: Normal, Highlighted,
    // Pressed, Selected, Disabled.
    static constexpr Color ColorBlock::* stateColors[] = {&ColorBlock::normalColor, &ColorBlock::highlightedColor,
                                                          &ColorBlock::pressedColor, &ColorBlock::selectedColor,
                                                          &ColorBlock::disabledColor};
    // Has no entry for Normal, so it is read one place lower: Pressed is 2 and finds sprites[1].
    static constexpr Sprite* SpriteState::* sprites[] = {&SpriteState::highlightedSprite, &SpriteState::pressedSprite,
                                                         &SpriteState::selectedSprite, &SpriteState::disabledSprite};
    static constexpr std::string_view triggers[] = {"Normal", "Highlighted", "Pressed", "Selected", "Disabled"};
    const auto index = static_cast<std::size_t>(state);
    // May be null. Tint and sprite swap then do nothing, while an animation needs no graphic.
    Graphic* target = TargetGraphic();
    if (transition == Transition::ColorTint && target)
        target->CrossFadeColor(colors.*stateColors[index] * colors.colorMultiplier, instant ? 0 : colors.fadeDuration,
                               true, true);
    else if (auto* image = dynamic_cast<UIImage*>(target); image && transition == Transition::SpriteSwap)
        image->SetOverrideSprite(index == 0 ? nullptr : spriteState.*sprites[index - 1]);
    else if (transition == Transition::Animation)
        if (auto* animator = GetComponent<Animator>())
            animator->SetTrigger(triggers[index]);
}

void Selectable::OnPointerDown(PointerEventData& pointer) {
    if (pointer.button != PointerEventData::Button::Left)
        return;
    if (IsInteractable() && navigation.mode != NavigationMode::None)
        Select();
    // Noted even when the control is not interactable. CurrentState tests Disabled first, so the
    // press shows only if the control becomes interactable while held.
    _isPointerDown = true;
    Evaluate(false);
}

void Selectable::OnPointerUp(PointerEventData& pointer) {
    if (pointer.button != PointerEventData::Button::Left)
        return;
    _isPointerDown = false;
    Evaluate(false);
}

void Selectable::OnPointerEnter(PointerEventData&) {
    _isPointerInside = true;
    Evaluate(false);
}

void Selectable::OnPointerExit(PointerEventData&) {
    _isPointerInside = false;
    Evaluate(false);
}

void Selectable::OnSelect() {
    _hasSelection = true;
    Evaluate(false);
}

void Selectable::OnDeselect() {
    _hasSelection = false;
    Evaluate(false);
}

void Button::OnPointerClick(PointerEventData& pointer) {
    if (pointer.button == PointerEventData::Button::Left)
        Press();
}

// Clicks and submits both end here, so the test for active and interactable holds for either way.
void Button::Press() {
    if (IsActiveAndEnabled() && IsInteractable())
        onClick.Raise();
}

void Toggle::OnEnable() {
    Selectable::OnEnable();
    if (group)
        group->Register(*this);
    PlayEffect(true);
}

// Leaving the group means that a disabled toggle no longer counts in AnyTogglesOn and is not
// switched off by the others.
void Toggle::OnDisable() {
    if (group)
        group->Unregister(*this);
    Selectable::OnDisable();
}

void Toggle::SetGroup(ToggleGroup* value) {
    if (group)
        group->Unregister(*this);
    group = value;
    // An inactive toggle only remembers its group; OnEnable registers it.
    if (!group || !IsActiveAndEnabled())
        return;
    group->Register(*this);
    if (isOn)
        group->NotifyToggleOn(*this);
}

void Toggle::Set(bool value, bool sendCallback) {
    if (isOn == value)
        return;
    // Has to be stored before the group is asked. Switching on, the others find this one on and so
    // may go off; switching off, AnyTogglesOn must not count this one any more.
    isOn = value;
    if (group && group->IsActiveAndEnabled() && IsActiveAndEnabled() &&
        (isOn || (!group->AnyTogglesOn() && !group->allowSwitchOff))) {
        // Also reached when the last toggle that is on gets switched off and the group does not
        // allow that: it is turned on again.
        isOn = true;
        group->NotifyToggleOn(*this, sendCallback);
    }
    PlayEffect(false);
    if (sendCallback)
        onValueChanged.Raise(isOn);
}

void Toggle::PlayEffect(bool instant) {
    if (graphic)
        graphic->CrossFadeAlpha(isOn ? 1 : 0, instant ? 0 : 0.1f, true);
}

void Toggle::OnPointerClick(PointerEventData& pointer) {
    if (pointer.button == PointerEventData::Button::Left)
        OnSubmit();
}

void Toggle::OnSubmit() {
    if (IsActiveAndEnabled() && IsInteractable())
        SetIsOn(!isOn);
}

void ToggleGroup::Register(Toggle& toggle) {
    // Both OnEnable and SetGroup register, so a toggle that is already listed is skipped.
    if (std::find(_toggles.begin(), _toggles.end(), &toggle) == _toggles.end())
        _toggles.push_back(&toggle);
}

void ToggleGroup::NotifyToggleOn(Toggle& toggle, bool sendCallback) {
    // Walks a copy, since listeners called by SetIsOn may enable, disable or regroup toggles and
    // so change _toggles.
    const std::vector<Toggle*> others = _toggles;
    for (Toggle* other : others)
        if (other != &toggle)
            sendCallback ? other->SetIsOn(false) : other->SetIsOnWithoutNotify(false);
}

bool ToggleGroup::AnyTogglesOn() const {
    return std::any_of(_toggles.begin(), _toggles.end(), [](const Toggle* toggle) { return toggle->IsOn(); });
}

std::vector<Toggle*> ToggleGroup::ActiveToggles() const {
    std::vector<Toggle*> on;
    std::copy_if(_toggles.begin(), _toggles.end(), std::back_inserter(on), [](const Toggle* t) { return t->IsOn(); });
    return on;
}

namespace {

// Directions of sliders and scroll bars have the same order.
bool IsVertical(int direction) {
    return direction >= 2;
}
// 1 is RightToLeft and 3 is TopToBottom: their zero lies at the right or the top.
bool IsReversed(int direction) {
    return direction == 1 || direction == 3;
}

// Stretches the rectangle over a part of its parent, as the direction sees it.
void Span(RectTransform* rectangle, int direction, float from, float to) {
    if (!rectangle)
        return;
    // Mirrors the part and swaps its ends, so that from stays the smaller: 0 to 0.3 becomes 0.7 to
    // 1. The pair holds both results before either variable is overwritten.
    if (IsReversed(direction))
        std::tie(from, to) = std::pair{1 - to, 1 - from};
    if (IsVertical(direction))
        rectangle->SetAnchors({0, from}, {1, to});
    else
        rectangle->SetAnchors({from, 0}, {to, 1});
}

// Where the point lies along the rectangle.
float Share(const RectTransform& along, Vector2 position, int direction) {
    // The pointer has no depth, so it takes that of the rectangle before it is brought into local
    // space.
    const Vector3 local = along.GetTransform().InverseTransformPoint({position.x, position.y, along.WorldPosition().z});
    const Rect rect = along.GetRect();
    // Measured from the rectangle's lower or left edge and not clamped: a pointer beyond the track
    // gives less than 0 or more than 1, which the callers limit.
    const float share = IsVertical(direction) ? (local.y - rect.y) / rect.height : (local.x - rect.x) / rect.width;
    return IsReversed(direction) ? 1 - share : share;
}

} // namespace

void Slider::OnEnable() {
    Selectable::OnEnable();
    SetValue(value, false);
    // SetValue shows nothing when the value already fits, so it is shown here in any case.
    ShowValue();
}

void Slider::SetRange(float min, float max) {
    minValue = min;
    maxValue = max;
    SetValue(value);
    // The value may stay while its share changes: 5 is half of 0 to 10, but a quarter of 0 to 20.
    ShowValue();
}

void Slider::SetValue(float input, bool sendCallback) {
    // The limits may be given in either order, but std::clamp needs the smaller one first.
    float held = std::clamp(input, std::min(minValue, maxValue), std::max(minValue, maxValue));
    if (wholeNumbers)
        held = std::round(held);
    if (held == value)
        return;
    value = held;
    ShowValue();
    if (sendCallback)
        onValueChanged.Raise(value);
}

void Slider::ShowValue() {
    const int way = static_cast<int>(direction);
    const float share = NormalizedValue();
    auto* image = fillRect ? fillRect->GetComponent<UIImage>() : nullptr;
    // A filled image is cut off at the share; another one is stretched over it by its anchors.
    if (image && image->type == UIImage::Type::Filled)
        image->SetFillAmount(share);
    else
        Span(fillRect, way, 0, share);
    // Both anchors lie at the same share, so the handle moves along the track without being
    // stretched by it.
    Span(handleRect, way, share, share);
}

void Slider::OnPointerDown(PointerEventData& pointer) {
    if (!IsInteractable() || pointer.button != PointerEventData::Button::Left)
        return;
    Selectable::OnPointerDown(pointer);
    _grabbedAt = 0;
    const RectTransform* track = handleRect ? handleRect->Parent() : nullptr;
    if (track) {
        const Vector3 local = handleRect->GetTransform().InverseTransformPoint(
            {pointer.position.x, pointer.position.y, handleRect->WorldPosition().z});
        if (handleRect->GetRect().Contains({local.x, local.y})) {
            // Keeps the handle from jumping to the pointer. Grabbed at 0.53 with the value at 0.5,
            // this is 0.03, and a drag to 0.73 then gives 0.7.
            _grabbedAt = Share(*track, pointer.position, static_cast<int>(direction)) - NormalizedValue();
            return;
        }
    }
    // Beside the handle, or without one, the value goes straight to the pointer, with _grabbedAt
    // at 0.
    Follow(pointer);
}

void Slider::OnDrag(PointerEventData& pointer) {
    if (IsInteractable() && pointer.button == PointerEventData::Button::Left)
        Follow(pointer);
}

void Slider::Follow(const PointerEventData& pointer) {
    // Without a handle, the parent of the fill serves as the track.
    const RectTransform* moved = handleRect ? handleRect : fillRect;
    const RectTransform* track = moved ? moved->Parent() : nullptr;
    if (track)
        SetNormalizedValue(Share(*track, pointer.position, static_cast<int>(direction)) - _grabbedAt);
}

void Slider::OnMove(MoveDirection move) {
    const int way = static_cast<int>(direction);
    const bool isAlong = IsVertical(way) ? move == MoveDirection::Up || move == MoveDirection::Down
                                         : move == MoveDirection::Left || move == MoveDirection::Right;
    // A move across the slider goes to the base, which hands on the selection; so does every move
    // while it is not interactable.
    if (!isAlong || !IsInteractable())
        return Selectable::OnMove(move);
    const bool isForward = move == MoveDirection::Right || move == MoveDirection::Up;
    const float step = wholeNumbers ? 1 : (maxValue - minValue) / 10;
    // A reversed slider turns the sign round: with RightToLeft, Left adds a step and Right takes
    // one away. SetValue stops it at the ends.
    SetValue(value + (isForward != IsReversed(way) ? step : -step));
}

void Scrollbar::OnEnable() {
    Selectable::OnEnable();
    ShowHandle();
}

void Scrollbar::SetValue(float input, bool sendCallback) {
    if (input == value)
        return;
    // Stored as given, even outside 0 to 1; the places that work out the handle clamp it
    // themselves.
    value = input;
    ShowHandle();
    if (sendCallback)
        onValueChanged.Raise(value);
}

void Scrollbar::SetSize(float input) {
    size = Mathf::Clamp01(input);
    ShowHandle();
}

void Scrollbar::ShowHandle() {
    // The handle takes up size of the track, so its start has only the rest to travel: value 0.5
    // with size 0.2 spans 0.4 to 0.6.
    const float start = Mathf::Clamp01(value) * (1 - size);
    Span(handleRect, static_cast<int>(direction), start, start + size);
}

float Scrollbar::ShareAt(Vector2 position) const {
    const RectTransform* track = handleRect ? handleRect->Parent() : nullptr;
    return track ? Share(*track, position, static_cast<int>(direction)) : 0;
}

void Scrollbar::OnPointerDown(PointerEventData& pointer) {
    if (!IsInteractable() || pointer.button != PointerEventData::Button::Left)
        return;
    Selectable::OnPointerDown(pointer);
    // Beside the handle, it moves by one view.
    const float share = ShareAt(pointer.position), start = Mathf::Clamp01(value) * (1 - size);
    if (share < start)
        SetValue(Mathf::Clamp01(value - size));
    else if (share > start + size)
        SetValue(Mathf::Clamp01(value + size));
}

void Scrollbar::OnBeginDrag(PointerEventData& pointer) {
    // Uses the place of the press, not the present one, so the way covered before the drag began
    // is not lost. The distance is taken from the handle's start, as OnDrag expects.
    _grabbedAt = ShareAt(pointer.pressPosition) - Mathf::Clamp01(value) * (1 - size);
}

void Scrollbar::OnDrag(PointerEventData& pointer) {
    // Reverses the sum in ShowHandle. With size 0.2 and grabbed 0.05 past the start, a pointer at
    // 0.65 puts the start at 0.6, and 0.6 / 0.8 gives 0.75. A handle that fills the track has no
    // way to go, and size < 1 also prevents a division by zero.
    if (IsInteractable() && pointer.button == PointerEventData::Button::Left && size < 1)
        SetValue(Mathf::Clamp01((ShareAt(pointer.position) - _grabbedAt) / (1 - size)));
}

} // namespace Engine
