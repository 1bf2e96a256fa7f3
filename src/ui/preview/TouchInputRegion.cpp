#include "ui/preview/TouchInputRegion.h"

#include "engine/device/Device.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/RectTransform.h"

#include <cmath>

namespace Game::UI {

using Engine::PointerEventData;
using Engine::Vector2;

REFLECT(TouchInputRegion, Engine::UIBehaviour, FIELD(_axis), FIELD(_onClickThreshold))

void TouchInputRegion::OnPointerClick(PointerEventData& data) {
    if (!onClick || (data.position - data.pressPosition).Magnitude() > _onClickThreshold)
        return;
    const Engine::RectTransform& area = GetRectTransform();
    const Vector2 pivot = area.Pivot();
    const Engine::Vector3& place = area.GetTransform().Position();
    const Engine::DeviceInfo& device = Engine::Device::Info();
    const auto along = [](float pointer, float pivot, int screen, float size, float place) {
        return std::abs(pointer - (1 - pivot) * static_cast<float>(screen) + size * pivot - place);
    };
    const Vector2 size = area.Size();
    onClick({along(data.position.x, pivot.x, device.screenWidth, size.x, place.x),
             along(data.position.y, pivot.y, device.screenHeight, size.y, place.y)});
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
