/*
 * Fits interface elements, cameras and objects to the shape of the screen and to the part of it
 * that nothing covers. The uncovered area yields either anchors or a scale, applied once when an
 * element wakes or is initialised. The global scale is shared by the scalers and read as they
 * wake, so a later change reaches them only through another Init. Child handlers read the scale of
 * the scaler above them, which therefore has to be set first. Cameras, geometry and backdrops
 * instead recompute their scale on each update event, from the screen's aspect or the parent's
 * size.
 */
#include "ui/widgets/layout/ScreenScalers.h"

#include "core/settings/GraphicsQualityManager.h"
#include "engine/base/Log.h"
#include "engine/device/Device.h"
#include "engine/graphics/SceneView.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/UIImage.h"
#include "platform/AndroidQuellbrimHelper.h"
#include "ui/framework/UIManager.h"

namespace Game::UI {

using Engine::Device;
using Engine::DeviceInfo;
using Engine::Rect;
using Engine::RectTransform;
using Engine::Vector2;
using Engine::Vector3;

REFLECT(SafeAreaUIScaler, Engine::Component, FIELD(_minimumAndroidAPILevel28), FIELD(_resizeMethod), FIELD(_byXAxis),
        FIELD(_byYAxis))
REFLECT(LaunchSceneUIScaler, Engine::Component)
REFLECT(SafeAreaChildHandler, Engine::Component, FIELD(_type), FIELD(_scaler, Engine::MayBeMissing))
REFLECT(CustomCanvasScaler, Engine::CanvasScaler)
REFLECT(CameraScaler, Utils::FastBehaviour, FIELD(_camera))
REFLECT(GeometryScaler, Utils::FastBehaviour)
REFLECT(PreservingAspectScaler, Utils::FastBehaviour, FIELD(_neverShrinks), FIELD(_covers))
REFLECT(Background, Engine::Component, FIELD(_resizeByUIRoot))

namespace {

struct Scale {
    float value = 1;
};
// Starts at 1, which leaves elements at their normal scale until SetGlobalScale() is called. The
// handle is const, but the value behind it can be written.
const Engine::WorldLocal<Scale> globalScale;

// From this level on Android tells what is covered at each edge.
constexpr int LevelWithInsets = 28;

Vector2 ScreenSize() {
    return {static_cast<float>(Device::Info().screenWidth), static_cast<float>(Device::Info().screenHeight)};
}

float AspectOf(Vector2 size) {
    return size.x / size.y;
}

// How much wider the screen is than the one for which the interface was made.
float RelativeAspect() {
    // With no manager or canvas scaler yet the answer is 1, so callers keep their initial sizes. A
    // 2400x1080 screen against a 1920x1080 reference gives 2.22 / 1.78 = 1.25.
    const UIManager* manager = UIManager::Instance();
    const CustomCanvasScaler* scaler = manager ? manager->CanvasScaler() : nullptr;
    return scaler ? AspectOf(ScreenSize()) / AspectOf(scaler->referenceResolution) : 1;
}

} // namespace

Rect SafeAreaUIScaler::GetSafeArea() {
    const DeviceInfo& device = Device::Info();
    const Vector2 size = ScreenSize();
    // The phone counts all of its pixels, also where a lower quality draws fewer.
    const float drawn =
        std::min(size.x / static_cast<float>(GraphicsQualityManager::Instance().InitialScreenWidth()), 1.0f);
    if (Utils::AndroidQuellbrimHelper::APILevel() < LevelWithInsets) {
        // Older levels only give the notch height. It is taken off both the left and the right,
        // while the full height stays.
        const float notch = drawn * static_cast<float>(device.notchHeight);
        return {notch, 0, size.x - 2 * notch, size.y};
    }
    constexpr int margin = 20;
    const auto& [left, right, top, bottom] = device.safeInsets;
    // The margin is added before scaling, so it shrinks with the drawn resolution too. With half
    // of the initial width drawn, an inset of 80 covers 0.5 * (80 + 20) = 50 pixels.
    const auto covered = [drawn](int inset) {
        return drawn * static_cast<float>(inset + margin);
    };
    // As much on both sides, so that the middle stays in the middle.
    const Vector2 safe = size - Vector2(covered(std::max(left, right)), covered(std::max(bottom, top))) * 2;
    return {covered(device.isLandscapeLeft ? left : right), size.y - covered(top) - safe.y, safe.x, safe.y};
}

float SafeAreaUIScaler::SafeScale() {
    const Vector2 safe = GetSafeArea().Size(), screen = ScreenSize();
    // The tighter axis decides: 1800x1000 free on a 2000x1000 screen gives min(0.9, 1) = 0.9.
    return std::min(safe.x / screen.x, safe.y / screen.y);
}

float SafeAreaUIScaler::GlobalScale() {
    return globalScale->value;
}

void SafeAreaUIScaler::SetGlobalScale(float scale) {
    globalScale->value = scale;
}

bool SafeAreaUIScaler::Ignore() const {
    const DeviceInfo& device = Device::Info();
    return device.platform == Engine::Platform::Android && _minimumAndroidAPILevel28 &&
           Utils::AndroidQuellbrimHelper::APILevel() < LevelWithInsets;
}

void SafeAreaUIScaler::Init(float scale) {
    if (Ignore())
        return;
    // Resize and ScaleInverted need a RectTransform. Without one, any method falls through to
    // plain scaling. Resize works from the area itself and disregards the scale passed in.
    auto* rectangle = GetComponent<RectTransform>();
    if (rectangle && _resizeMethod == ResizeMethod::Resize)
        return ApplySafeArea(GetSafeArea());
    if (rectangle && _resizeMethod == ResizeMethod::ScaleInverted)
        scale = 1 / scale;
    // The scale is set outright, not multiplied, so a repeated Init() doesn't add up. An axis that
    // is switched off goes to 1.
    GetTransform().SetLocalScale({_byXAxis ? scale : 1, _byYAxis ? scale : 1, 1});
    if (rectangle)
        rectangle->SetAnchoredPosition({rectangle->AnchoredPosition().x, 0});
}

void SafeAreaUIScaler::ApplySafeArea(const Rect& area) {
    auto* rectangle = GetComponent<RectTransform>();
    if (!rectangle)
        return;
    // Anchors are shares of the screen: an area from 100 to 1900 on a width of 2000 gives 0.05 and
    // 0.95. An axis that is switched off keeps the anchors it had.
    const Vector2 screen = ScreenSize(), min = area.Min(), max = area.Max();
    Vector2 lower = rectangle->AnchorMin(), upper = rectangle->AnchorMax();
    if (_byXAxis) {
        lower.x = min.x / screen.x;
        upper.x = max.x / screen.x;
    }
    if (_byYAxis) {
        lower.y = min.y / screen.y;
        upper.y = max.y / screen.y;
    }
    rectangle->SetAnchors(lower, upper);
}

void LaunchSceneUIScaler::Start() {
    // Measured here and handed over directly, so the global scale is neither needed nor changed.
    const float scale = SafeAreaUIScaler::SafeScale();
    for (SafeAreaUIScaler* scaler : GetSceneObject().GetComponentsInChildren<SafeAreaUIScaler>(true))
        scaler->Init(scale);
}

void SafeAreaChildHandler::Awake() {
    if (!_scaler)
        _scaler = GetSceneObject().GetComponentInParent<SafeAreaUIScaler>();
    if (!_scaler)
        return;
    // Read once, on waking. A scaler that changes its scale afterwards has no effect on this
    // element.
    const Vector3 scale = _scaler->GetTransform().LocalScale();
    // Compares squared distances, so a deviation of less than 0.00001 from 1 counts as not scaled.
    if (Vector2{scale.x - 1, scale.y - 1}.SqrMagnitude() < 1e-10f)
        return;
    if (_type == HandleType::Disable) {
        SetObjectActive(false);
        return;
    }
    // Dividing cancels the scale from above: under a scaler at 0.8 an own scale of 1 becomes 1.25,
    // and 0.8 * 1.25 = 1.
    const Vector3 own = GetTransform().LocalScale();
    GetTransform().SetLocalScale({own.x / scale.x, own.y / scale.y, own.z});
}

void CustomCanvasScaler::Handle() {
    const bool isWide = AspectOf(ScreenSize()) > AspectOf(referenceResolution);
    // Has to be set before the base class runs, which works with it.
    matchWidthOrHeight = isWide ? 1 : 0;
    CanvasScaler::Handle();
    if (isWide == _isWideScreen)
        return;
    // Raised before the field changes, so a listener that asks IsWideScreen() also gets the
    // earlier state. As the field starts false, the first pass on a wide screen raises the event
    // and on another screen doesn't.
    onMatchChanged.Raise(_isWideScreen);
    _isWideScreen = isWide;
}

void CameraScaler::Awake() {
    _initalOrthographicSize = _camera->orthographicSize;
    AddEvent(EventType::OnUpdate);
}

void CameraScaler::OnUpdateEvent() {
    // Starts from the initial size each time, so nothing accumulates. At a relative aspect of 0.75
    // a size of 5 becomes 6.67, and height times aspect, the visible width, stays the same.
    _camera->orthographicSize = _initalOrthographicSize / RelativeAspect();
}

void GeometryScaler::Awake() {
    _initalScale = GetTransform().LocalScale();
    AddEvent(EventType::OnUpdate);
}

void GeometryScaler::OnUpdateEvent() {
    // Only the height changes: at a relative aspect of 0.8 it grows by 1.25.
    GetTransform().SetLocalScale({_initalScale.x, _initalScale.y / RelativeAspect(), _initalScale.z});
}

void PreservingAspectScaler::Awake() {
    _rectTransform = GetComponent<RectTransform>();
    _parentRectTransform = _rectTransform ? _rectTransform->Parent() : nullptr;
    // The update uses both transforms unchecked, so it is subscribed to only when both exist.
    if (_parentRectTransform)
        AddEvent(EventType::OnUpdate);
}

void PreservingAspectScaler::OnUpdateEvent() {
    const float fitting = _covers ? CoveringScale() : _parentRectTransform->Size().x / _rectTransform->Size().x;
    const float scale = _neverShrinks ? std::max(fitting, 1.0f) : fitting;
    // x stands for all axes, as they are set together. Writing only on a difference spares the
    // transform needless changes.
    if (GetTransform().LocalScale().x != scale)
        GetTransform().SetLocalScale({scale, scale, 1});
}

float PreservingAspectScaler::CoveringScale() const {
    const Engine::Rect parent = _parentRectTransform->GetRect();
    const Engine::Vector3 middle = GetTransform().LocalPosition();
    const auto* picture = GetComponent<Engine::UIImage>(); // which may leave a part of its place empty
    const Engine::Vector2 size = picture ? picture->DrawnRect().Size() : _rectTransform->Size();
    // The farther edge counts on each axis, as the element grows evenly around its middle. With a
    // parent from -500 to 500, a middle at 100 and a width of 800, across is 600 and the scale 2 *
    // 600 / 800 = 1.5.
    const float across = std::max(parent.Max().x - middle.x, middle.x - parent.Min().x);
    const float up = std::max(parent.Max().y - middle.y, middle.y - parent.Min().y);
    return 2 * std::max(across / size.x, up / size.y);
}

void Background::Init() {
    auto* rectangle = GetComponent<RectTransform>();
    if (!rectangle)
        Engine::Log::Error("Root of background is null");
    else if (_resizeByUIRoot)
        rectangle->SetSizeDelta(UIManager::GetScaledRectSize(rectangle->Size().x, rectangle->Size().y));
}

} // namespace Game::UI
