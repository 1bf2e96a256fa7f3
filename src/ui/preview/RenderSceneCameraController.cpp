/*
 * Works out the view of one preview section in stages: the scene's own settings, a default copy
 * fitted once to the screen's proportions, and a focused copy shifted to the section. Focus renews
 * the last copy when the section index changes, and CameraSettings hands it out by reference, so
 * what a caller holds changes with the next focus.
 */
#include "ui/preview/RenderSceneCameraController.h"

#include "engine/base/Log.h"
#include "engine/device/Device.h"
#include "engine/math/Mathf.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>

namespace Game {

REFLECT(RenderSceneCameraSettings, Engine::NoBase, FIELD(_position), FIELD(_eulerAngles), FIELD(_fieldOfView),
        FIELD(_nearClipPlane), FIELD(_farClipPlane))

namespace UI {

REFLECT(RenderSceneCameraController::CameraAspectSettings, Engine::NoBase, FIELD(aspect), FIELD(fieldOfView),
        FIELD(position))
REFLECT(RenderSceneCameraController, Engine::Component, FIELD(_cameraSettings), FIELD(_adaptCamerSettingsByAspect),
        FIELD(_adaptCameraSettingsFrom), FIELD(_adaptCameraSettingsTo))

void RenderSceneCameraController::TryToAdaptCameraSettingsByAspect() {
    if (!_adaptCamerSettingsByAspect)
        return;
    const Engine::DeviceInfo& device = Engine::Device::Info();
    const float screen = static_cast<float>(device.screenWidth) / static_cast<float>(device.screenHeight);
    const CameraAspectSettings& from = _adaptCameraSettingsFrom;
    const CameraAspectSettings& to = _adaptCameraSettingsTo;
    // Equal ratios leave no range to divide by; two unset aspects, whose ratio is 0, end here too.
    const float way = to.Ratio() - from.Ratio();
    if (way == 0)
        return;
    // From 4:3 to 16:9, a 3:2 screen gives (1.5 - 1.333) / 0.444 = 0.375, so a field of view going
    // from 30 to 22 becomes 27. Screens beyond either end take that end's values.
    const float share = Engine::Mathf::Clamp01((screen - from.Ratio()) / way);
    if (from.fieldOfView != to.fieldOfView)
        _defaultCameraSettings._fieldOfView = Engine::Mathf::Lerp(from.fieldOfView, to.fieldOfView, share);
    // Two zero positions count as not set and leave the camera at the scene's own position.
    if (from.position != Engine::Vector3() || to.position != Engine::Vector3())
        _defaultCameraSettings._position = Engine::Vector3::Lerp(from.position, to.position, share);
}

void RenderSceneCameraController::Focus(int renderSectionIndex, const Engine::Vector3& renderSectionsOffset) {
    if (!_isDefaultCameraSettingsCalculated) {
        _defaultCameraSettings = _cameraSettings;
        TryToAdaptCameraSettingsByAspect();
        _isDefaultCameraSettingsCalculated = true;
    }
    if (renderSectionIndex == _currentRenderSectionIndexFocus)
        return;
    _focusedCameraSettings = _defaultCameraSettings;
    // Counted from the default copy, so shifts don't add up: with an offset of 10 along x, section
    // 2 is always at +20.
    _focusedCameraSettings._position += renderSectionsOffset * static_cast<float>(renderSectionIndex);
    _currentRenderSectionIndexFocus = renderSectionIndex;
}

const RenderSceneCameraSettings& RenderSceneCameraController::CameraSettings() {
    if (_currentRenderSectionIndexFocus < 0)
        Focus(0, {});
    const float near = _focusedCameraSettings._nearClipPlane, far = _focusedCameraSettings._farClipPlane;
    if (near <= 0 || near >= far)
        Engine::Log::Error(
            "{0} render scene has invalid clip plane settings: nearClipPlane is {1}, farClipPlane is {2}",
            GetSceneObject().name, near, far);
    return _focusedCameraSettings;
}

} // namespace UI
} // namespace Game
