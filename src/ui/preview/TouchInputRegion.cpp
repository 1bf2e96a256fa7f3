/*
 * Turns pointer events on a UI area into clicks with a position and into drags along the permitted
 * axes, measured independently of the display's scale.
 */
#include "ui/preview/TouchInputRegion.h"

#include "engine/reflect/Reflect.h"
#include "engine/ui/RectTransform.h"

namespace Game::UI {

using Engine::PointerEventData;
using Engine::Vector2;

REFLECT(TouchInputRegion, Engine::UIBehaviour, FIELD(_axis), FIELD(_onClickThreshold))

// The same gesture does the same on every display.
Vector2 TouchInputRegion::Moved(const Vector2& pixels) const {
    // At a scale of 2, 30 pixels count as 15 units.
    return pixels / GetTransform().LossyScale().x;
}

void TouchInputRegion::OnPointerClick(PointerEventData& data) {
    // Too long a way between press and release makes it a drag.
    if (!onClick || Moved(data.position - data.pressPosition).Magnitude() > _onClickThreshold)
        return;
    const Engine::Vector3 place =
        GetTransform().InverseTransformPoint({data.position.x, data.position.y, WorldPosition().z});
    const Engine::Rect area = GetRectTransform().GetRect();
    // Counts from the rectangle's corner: with area.x at -100, a place.x of -40 gives 60.
    onClick({place.x - area.x, place.y - area.y});
}

void TouchInputRegion::OnPointerDown(PointerEventData& data) {
    _eventData = &data;
    onPointerDown.Raise();
}

void TouchInputRegion::OnPointerUp(PointerEventData&) {
    _eventData = nullptr;
    onPointerUp.Raise();
}

void TouchInputRegion::Update() {
    if (!_eventData || !onDrag.HasHandlers())
        return;
    const Vector2 moved = Moved(_eventData->delta);
    onDrag.Raise({_axis == Axis::Y ? 0 : moved.x, _axis == Axis::X ? 0 : moved.y});
}

} // namespace Game::UI
