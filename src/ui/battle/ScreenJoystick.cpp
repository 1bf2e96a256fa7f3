/*
 * Follows one finger on a stick and turns its place into Distance, Direction and Delta for others
 * to read. OnPointerDown or OnPointerEnter takes a finger on, Follow does the reckoning, and
 * OnPointerUp or SetIsEnabled lets go. A visible stick and the camera's invisible one share this
 * code; whether there are images tells them apart. Init has to run first, as it saves the values
 * that ResetJoystick and ReachBase then overwrite.
 */
#include "ui/battle/ScreenJoystick.h"

#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "characters/InputLogic.h"
#include "characters/controllable/Controllable.h"
#include "content/battle/BattleSettings.h"
#include "core/settings/LocalSettings.h"
#include "engine/graphics/Sprite.h"
#include "engine/input/Input.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/UIImage.h"
#include "ui/widgets/controls/FadeGroup.h"

#include <algorithm>
#include <cmath>

namespace Game::UI::GameScreenComponents {

using Engine::PointerEventData;
using Engine::Vector2;

REFLECT(ScreenJoystick, GameScreenComponent, FIELD(_radius), FIELD(_deadRadius), FIELD(_draggableArea),
        FIELD(_fadeGroup), FIELD(_base), FIELD(_stick), FIELD(_baseImage, Engine::MayBeMissing),
        FIELD(_stickImage, Engine::MayBeMissing), FIELD(_defaultBaseIcon), FIELD(_defaultStickIcon),
        FIELD(_carBaseIcon), FIELD(_carStickIcon))

void ScreenJoystick::SetIsEnabled(bool value) {
    _enabled = value;
    _draggableArea->SetActive(value);
    if (value)
        return;
    // With the id gone, later drags and the lift of that finger no longer match and move nothing.
    _pointerId = NoPointer;
    Hide();
    Release();
}

float ScreenJoystick::DistanceNormalized() const {
    // The knob can be pushed 2 * _radius away: with a radius of 100, a distance of 150 counts as
    // 1.
    return std::clamp(Distance / _radius, 0.0f, 1.0f);
}

StickState ScreenJoystick::State() const {
    return {IsPressed(), Delta, DistanceNormalized()};
}

void ScreenJoystick::SetIsDriver(bool value) {
    // LateUpdateComponent calls this again and again with the same value; without the return the
    // base would be put back each time.
    if (value == _isDriver)
        return;
    ResetJoystick();
    _isDriver = value;
    if (_pointerId != NoPointer) // he may hold it still
        Follow(_finger);
}

void ScreenJoystick::Show() {
    _fadeGroup->Show();
}

void ScreenJoystick::Hide() {
    _fadeGroup->Hide();
}

void ScreenJoystick::Init() {
    _templatePosition = _base->AnchoredPosition();
    _templateReach = _draggableArea->GetComponent<Engine::RectTransform>()->AnchorMax();
}

Vector2 ScreenJoystick::AreaSize() const {
    return _base->GetTransform().GetParent()->GetComponent<Engine::RectTransform>()->Size();
}

void ScreenJoystick::ResetJoystick() {
    // LateUpdateComponent compares this with the area's size to notice a resized window.
    _placedOn = AreaSize();
    const UILayoutDataV2& layout = LocalSettings::Instance().UiLayoutDataV2();
    _initalPosition = layout.isCustom ? layout.PositionOf(*_base, layout.joystickPosition.position) : _templatePosition;
    if (!LocalSettings::Instance().IsSpectator)
        _fadeGroup->Show(Fade::None);
    _base->SetAnchoredPosition(_initalPosition);
    _stick->SetAnchoredPosition(_initalPosition);
    if (_baseImage)
        ReachBase();
}

// The player may have put it beyond the area that takes his fingers.
void ScreenJoystick::ReachBase() const {
    auto& area = *_draggableArea->GetComponent<Engine::RectTransform>();
    const auto& whole = *area.GetTransform().GetParent()->GetComponent<Engine::RectTransform>();
    const Engine::Vector3 corner = whole.GetTransform().InverseTransformPoint(_base->WorldCorners()[2]);
    const Engine::Rect rect = whole.GetRect();
    // A corner at 100 in an area that starts at -500 and is 1000 wide gives (100 + 500) / 1000 =
    // 0.6. The template's reach is the least, so the area grows to the right and upwards but
    // doesn't shrink below it.
    area.SetAnchorMax({std::max(_templateReach.x, (corner.x - rect.x) / rect.width),
                       std::max(_templateReach.y, (corner.y - rect.y) / rect.height)});
}

void ScreenJoystick::OnScreenEnable(Character*) {
    ResetJoystick();
    _pointerId = NoPointer;
    _ignored.clear();
}

// Bars may lie between the corner of the screen and that of the picture.
Vector2 ScreenJoystick::ScreenToCanvas(Vector2 point) const {
    const auto& area = *_base->GetTransform().GetParent()->GetComponent<Engine::RectTransform>();
    const Engine::Vector3 local = area.GetTransform().InverseTransformPoint({point.x, point.y, 0});
    // Counted from the area's lower left corner, since Follow mixes these points with anchored
    // positions: in an area from -500, a local -300 becomes 200.
    return Vector2(local.x, local.y) - area.GetRect().Min();
}

void ScreenJoystick::OnPointerDown(PointerEventData& pointer) {
    if (!_enabled)
        return;
    if (_pointerId != NoPointer) {
        // Remembered until it is lifted, so that OnPointerEnter doesn't take it on once the first
        // finger is gone.
        _ignored.insert(pointer.pointerId);
        return;
    }
    _ignored.erase(pointer.pointerId);
    _pointerId = pointer.pointerId;
    _pushedFrom = ScreenToCanvas(pointer.position);
    Show();
    Follow(_pushedFrom);
    _isPressed = true;
}

void ScreenJoystick::OnDrag(PointerEventData& pointer) {
    if (_pointerId != NoPointer && pointer.pointerId == _pointerId)
        Follow(ScreenToCanvas(pointer.position));
}

void ScreenJoystick::Follow(Vector2 finger) {
    _finger = finger;
    const Vector2 base = IsFixed ? _base->AnchoredPosition() : _pushedFrom;
    Delta = finger - base;
    if (IsFixed && Delta.Magnitude() > 2 * _radius)
        Delta = Delta.Normalized() * (2 * _radius);
    // Delta keeps the sideways part for those who read it; knob, Distance and Direction lose it.
    const Vector2 pushed = _isDriver ? Vector2{0, Delta.y} : Delta;
    _stick->SetAnchoredPosition(base + pushed);
    Distance = pushed.Magnitude();
    // Too short a push has no direction worth reading, so the last one stays.
    if (Distance > 0.01f)
        Direction = std::atan2(pushed.y, pushed.x) * Engine::Mathf::RadToDeg;
    if (IsFixed)
        return;
    // The base trails once the finger is more than 2 * _radius off: with a radius of 100 and a
    // finger 250 away it moves 50 and stays 200 behind. At 150 it doesn't move.
    _pushedFrom = base + pushed - pushed.Normalized() * std::min(2 * _radius, Distance);
    _base->SetAnchoredPosition(_pushedFrom);
}

void ScreenJoystick::OnPointerUp(PointerEventData& pointer) {
    _ignored.erase(pointer.pointerId);
    if (pointer.pointerId != _pointerId)
        return;
    _pointerId = NoPointer;
    if (!IsFixed)
        Hide();
    _stick->SetAnchoredPosition(_base->AnchoredPosition());
    Release();
}

void ScreenJoystick::OnPointerEnter(PointerEventData& pointer) {
    const auto holds = [this](const Engine::Ref<Engine::SceneObject>& object) {
        return object && object != &GetSceneObject() && object->IsActiveInHierarchy() &&
               Engine::Canvas::IsShown(object->GetTransform());
    };
    // A pointer that isn't among the touches, such as a mouse, isn't taken on here. A touch that
    // has just begun isn't either, as OnPointerDown is there for it.
    const std::vector<Engine::Touch>& fingers = Engine::Input::Touches();
    const auto finger = std::ranges::find(fingers, pointer.pointerId, &Engine::Touch::fingerId);
    const bool wasThere = finger != fingers.end() && finger->phase != Engine::TouchPhase::Began;
    if (!wasThere || !_enabled || _pointerId != NoPointer || _ignored.contains(pointer.pointerId) ||
        holds(pointer.pointerPress) || holds(pointer.pointerDrag))
        return;
    pointer.pointerPress = pointer.pointerDrag = &GetSceneObject();
    if (pointer.pressPosition == Vector2()) // it was put down while another one counted
        pointer.pressPosition = pointer.position;
    OnPointerDown(pointer);
    if (!_baseImage) // the view doesn't leap
        return;
    // OnPointerDown started from the finger's present place. For a stick that isn't fixed the way
    // since the touch began now counts too: down at 100 and now at 160 gives a Delta of 60.
    _pushedFrom = ScreenToCanvas(pointer.pressPosition);
    Follow(ScreenToCanvas(pointer.position));
}

void ScreenJoystick::Release() {
    Distance = 0;
    Delta = {};
    _isPressed = false;
}

void ScreenJoystick::LateUpdateComponent(Character* target, bool) {
    if (_pointerId == NoPointer && AreaSize() != _placedOn) // the window has another size
        ResetJoystick();
    const bool isSeen = _baseImage && _stickImage;       // the camera's isn't, and moves freely also in a car
    if (!isSeen && target && target->Health()->IsDead) { // the next life's view doesn't leap by what he did meanwhile
        // Moving the start along uses up the push: from 100 with a Delta of 30 it becomes 130, and
        // the next drag counts from there.
        _pushedFrom += Delta;
        Delta = {};
        Distance = 0;
    }
    if (!isSeen || !target || !target->battleLogic->isLocal)
        return;
    const Controllable* seat = target->InsideControllable();
    const bool isDriving = seat && BattleSettings::Instance().IsControllableDriverSeat(seat->Type());
    const bool isAlwaysShown = seat && seat->HasProperty(Controllable::Property::ShowMovementStick);
    ShowImages(isDriving, !target->Health()->IsDead && (!seat || isDriving || isAlwaysShown)); // loadouts stand there
    // In a seat that shows the stick without being the driver's, the mode stays as it was.
    if (isDriving || !isAlwaysShown)
        SetIsDriver(isDriving);
}

void ScreenJoystick::ShowImages(bool isDriving, bool isShown) {
    _baseImage->SetSprite(isDriving ? _carBaseIcon : _defaultBaseIcon);
    _stickImage->SetSprite(isDriving ? _carStickIcon : _defaultStickIcon);
    // Hides the pictures alone; the area still takes fingers.
    _baseImage->SetEnabled(isShown);
    _stickImage->SetEnabled(isShown);
}

} // namespace Game::UI::GameScreenComponents
