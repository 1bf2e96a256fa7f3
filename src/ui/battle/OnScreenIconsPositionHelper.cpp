#include "ui/battle/OnScreenIconsPositionHelper.h"

#include "core/util/AngleUtils.h"
#include "engine/graphics/SceneView.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/RectTransform.h"

#include <algorithm>

namespace Game::UI {

using Engine::Vector2;

OnScreenIconsPositionHelper::CameraData::CameraData(const Engine::Camera& camera)
    : camera(&camera), position(camera.WorldPosition()), forward(camera.GetTransform().Forward()) {}

OnScreenIconsPositionHelper::OnScreenPositionInfo
OnScreenIconsPositionHelper::GetOnScreenPositionInfo(const Engine::Vector3& target, Vector2 offset,
                                                     const CameraData& camera, const Engine::Rect& canvas,
                                                     const Engine::RectTransform& iconRoot) {
    constexpr Vector2 middle{0.5f, 0.5f};
    const Vector2 place = camera.camera->WorldToViewportPoint(target, canvas.width / canvas.height) +
                          Vector2{offset.x / canvas.width, offset.y / canvas.height} - middle;
    const bool isBehind = Engine::Vector3::Dot(camera.forward, target - camera.position) < 0;
    // The signs' area is a part of the picture, which leaves bars beside it in a window of another shape.
    const Engine::Rect& picture = camera.camera->rect;
    const auto toWindow = [&](Vector2 anchor) {
        return picture.Min() + Vector2{anchor.x * picture.width, anchor.y * picture.height} - middle;
    };
    const Vector2 min = toWindow(iconRoot.AnchorMin()), max = toWindow(iconRoot.AnchorMax());
    if (!isBehind && place.x >= min.x && place.x <= max.x && place.y >= min.y && place.y <= max.y)
        return {place, 0, false};

    // At the side towards the point, unless the line to it leaves the picture above or below. What lies behind the
    // camera is mirrored.
    const Vector2 bottom = toWindow({0, 0}), top = toWindow({1, 1});
    const float slope = place.y / (place.x != 0 ? place.x : -1e-6f); // it may go straight up or down
    Vector2 edge;
    edge.x = place.x > 0 ? max.x : min.x;
    edge.y = edge.x * slope;
    float angle = place.x > 0 ? 90.0f : 270.0f;
    if (edge.y > top.y) {
        edge = {max.y / slope, max.y};
        angle = 180;
    } else if (edge.y < bottom.y) {
        edge = {min.y / slope, min.y};
        angle = 0;
    }
    edge.y = std::clamp(edge.y, min.y, max.y);
    if (isBehind) {
        edge = -edge;
        if (angle != 0)
            angle = Utils::AngleUtils::Normalize180(angle + 180);
    }
    return {edge, angle, true};
}

} // namespace Game::UI
