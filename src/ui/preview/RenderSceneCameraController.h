#pragma once

#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

namespace Game {

// Where a camera stands, how it looks and how far it sees.
struct RenderSceneCameraSettings {
    REFLECTED_RECORD(RenderSceneCameraSettings)

    Engine::Vector3 _position;
    Engine::Vector3 _eulerAngles;
    float _fieldOfView = 23; // degrees from top to bottom
    float _nearClipPlane = 0.1f;
    float _farClipPlane = 20;
};

namespace UI {

// Says how the capture camera sees a preview scene. The view is fitted to the screen's proportions once, and follows
// the section that is shown.
class RenderSceneCameraController : public Engine::Component {
    REFLECTED(RenderSceneCameraController)

public:
    // A point between which and another one the view is adapted.
    struct CameraAspectSettings {
        REFLECTED_RECORD(CameraAspectSettings)

        float Ratio() const { return aspect.y == 0 ? 0 : aspect.x / aspect.y; }

        Engine::Vector2 aspect; // such as 16 and 9
        float fieldOfView = 0;
        Engine::Vector3 position;
    };

    void Focus(int renderSectionIndex, const Engine::Vector3& renderSectionsOffset);
    const RenderSceneCameraSettings& CameraSettings();

private:
    void TryToAdaptCameraSettingsByAspect();

    RenderSceneCameraSettings _cameraSettings;
    bool _adaptCamerSettingsByAspect = false;
    CameraAspectSettings _adaptCameraSettingsFrom;
    CameraAspectSettings _adaptCameraSettingsTo;

    bool _isDefaultCameraSettingsCalculated = false;
    RenderSceneCameraSettings _defaultCameraSettings;
    RenderSceneCameraSettings _focusedCameraSettings;
    int _currentRenderSectionIndexFocus = -1;
};

} // namespace UI
} // namespace Game
