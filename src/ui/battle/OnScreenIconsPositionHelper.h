#pragma once

#include "engine/math/Rect.h"
#include "engine/math/Vector.h"

namespace Engine {
class Camera;
class RectTransform;
} // namespace Engine

namespace Game::UI {

// Places icons over points of the world, or at the edge of an area when the point lies outside it.
class OnScreenIconsPositionHelper {
public:
    // A camera as it stands now.
    struct CameraData {
        explicit CameraData(const Engine::Camera& camera);

        const Engine::Camera* camera;
        Engine::Vector3 position;
        Engine::Vector3 forward;
    };

    struct OnScreenPositionInfo {
        Engine::Vector2 screenPosition; // from the middle of the screen, in shares of its size
        float angle = 0;                // of the edge at which it is: 0 bottom, 90 right, 180 top, 270 or -90 left
        bool outOfView = false;
    };

    // The offset is in units of the canvas. The area is what lies between the anchors of the root.
    static OnScreenPositionInfo GetOnScreenPositionInfo(const Engine::Vector3& target, Engine::Vector2 offset,
                                                        const CameraData& camera, const Engine::Rect& canvas,
                                                        const Engine::RectTransform& iconRoot);
    static Engine::Vector2 GetIconCanvasPosition(const OnScreenPositionInfo& info, const Engine::Rect& canvas) {
        return {info.screenPosition.x * canvas.width, info.screenPosition.y * canvas.height};
    }
};

} // namespace Game::UI
