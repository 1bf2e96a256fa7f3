/*
 * Sizes four bars to cover what lies outside the safe area, at start and again at each change of
 * resolution. Resize turns the safe rectangle from pixels into canvas units and gives each bar
 * what remains on its side.
 */
#include "ui/overlays/DebugSafeArea.h"

#include "core/settings/GraphicsQualityManager.h"
#include "engine/device/Device.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/RectTransform.h"
#include "ui/widgets/layout/ScreenScalers.h"

namespace Game::UI {

using Engine::RectTransform;

REFLECT(DebugSafeArea, Engine::Component, FIELD(_canvas), FIELD(_top), FIELD(_bottom), FIELD(_left), FIELD(_right))

void DebugSafeArea::SetActive(bool flag) {
    SetObjectActive(flag);
}

void DebugSafeArea::Start() {
    GraphicsQualityManager::OnResolutionChanged().Add(this, &DebugSafeArea::Resize);
    Resize();
}

void DebugSafeArea::Resize() {
    const Engine::Vector2 size = _canvas->GetRectTransform().Size();
    Engine::Rect safe = SafeAreaUIScaler::GetSafeArea();
    // On a canvas 1920 units wide over 960 pixels this is 2, so an inset of 40 pixels becomes 80
    // units. Heights use the same factor.
    const float unitsPerPixel = size.x / static_cast<float>(Engine::Device::Info().screenWidth);
    for (float* length : {&safe.x, &safe.y, &safe.width, &safe.height})
        *length *= unitsPerPixel;
    // y is counted from the bottom: of 1000 units, 30 below and 900 safe leave 70 on top.
    const float top = size.y - safe.height - safe.y;
    _top->SetSizeWithCurrentAnchors(RectTransform::Axis::Vertical, top);
    _bottom->SetSizeWithCurrentAnchors(RectTransform::Axis::Vertical, safe.y);
    // The side bars end where the top and bottom ones begin, so corners aren't covered twice.
    // Widths come after, since these offsets also set x.
    for (RectTransform* side : {_right, _left})
        side->SetOffsets({0, safe.y}, {0, -top});
    _left->SetSizeWithCurrentAnchors(RectTransform::Axis::Horizontal, safe.x);
    _right->SetSizeWithCurrentAnchors(RectTransform::Axis::Horizontal, size.x - safe.width - safe.x);
}

} // namespace Game::UI
