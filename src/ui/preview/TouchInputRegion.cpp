#include "ui/preview/TouchInputRegion.h"

#include "engine/reflect/Reflect.h"
#include "engine/ui/RectTransform.h"

namespace Game::UI {

using Engine::PointerEventData;
using Engine::Vector2;

REFLECT(TouchInputRegion, Engine::UIBehaviour, FIELD(_axis), FIELD(_onClickThreshold))

void TouchInputRegion::OnPointerClick(PointerEventData& data) {
    if (!onClick || (data.position - data.pressPosition).Magnitude() > _onClickThreshold)
        return;
    const Engine::Vector3 place =
        GetTransform().InverseTransformPoint({data.position.x, data.position.y, WorldPosition().z});
    const Engine::Rect area = GetRectTransform().GetRect();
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
    const Vector2& moved = _eventData->delta;
    onDrag.Raise({_axis == Axis::Y ? 0 : moved.x, _axis == Axis::X ? 0 : moved.y});
}

} // namespace Game::UI
