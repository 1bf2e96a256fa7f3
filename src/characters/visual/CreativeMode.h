#pragma once

#include "core/frame/Singletons.h"
#include "engine/math/Vector.h"

#include <vector>

namespace Engine {
class Camera;
}

namespace Game {

class Character;

// Of one player's characters, the one that is watched.
class TargetControl {
public:
    explicit TargetControl(std::vector<Character*> targets) : _targets(targets.begin(), targets.end()) {}

    void UpdateView();
    Character* LastTarget() const { return _lastTarget.Get(); }
    bool Has(const Character* character) const;

private:
    std::vector<Engine::Ref<Character>> _targets;
    Engine::Ref<Character> _lastTarget;
};

// Through which matches are filmed: it follows the battle's camera, circles around somebody, or flies.
class CreativeModeCamera : public Engine::Component {
    REFLECTED(CreativeModeCamera)

public:
    enum class FlyType : std::int32_t { FollowGameCamera = 0, RotateAroundObject = 1, FreeCamera = 2 };

    Engine::Camera* RenderCamera() const { return _renderCamera; }
    void UpdateCamera(const Engine::SceneObject& target, FlyType flyType);
    // What falls from the sky falls before the eye. Local: where it belongs, below the battle's camera.
    static void UpdateEffectsPositionAndRotation(const Engine::Vector3& position, const Engine::Quaternion& rotation,
                                                 bool isLocal);

private:
    void UpdateCameraMode(const Engine::SceneObject& target, FlyType flyType);
    // So that circling begins where the camera is.
    void HandleRotateAroundCameraValues(const Engine::SceneObject& target);
    void FollowGameCamera();
    void RotateAroundObject(const Engine::SceneObject& target);
    void ApplyFreeCamera();
    void ApplyFreeCameraPosition();
    void ApplyFreeCameraRotation();

    // Metres in a frame.
    float _freeCamSpeedMultiplier = 0.5f;
    float _freeCamUpSpeedMultiplier = 0.5f;
    // Degrees: of a gamepad in a frame, of the mouse in a second.
    float _freeCameraRotationSpeedGamepad = 3;
    float _freeCameraRotationSpeedMouse = 6;
    // Factors while more speed is asked for.
    float _freeCamAddSpeedToMove = 3;
    float _freeCamAddSpeedToRot = 3;
    Engine::Vector3 _cameraRotateAroundObjectStartOffset = {0, 2, 0};
    float _cameraRotateAroundObjectSpeedGamepad = 3;
    float _cameraRotateAroundObjectSpeedMouse = 3;
    float _cameraRotateAroundObjectAddSpeedMultiplier = 6;
    float _cameraRotateAroundObjectZoomMin = -20;
    float _cameraRotateAroundObjectZoomMax = -1;
    float _cameraRotateAroundObjectRotXMin = 40; // degrees
    float _cameraRotateAroundObjectRotXMax = 180;
    Engine::Camera* _renderCamera = nullptr;

    float _rotY = 0;
    float _rotX = 0;
    Engine::Vector3 cashedUpPosition; // from the target to the middle of the circle
    Engine::Vector3 _offsetCameraPos; // from there to the camera
};

// Lets who films a match choose the camera's way and whom it watches. Only the creative version has it.
class CreativeModeController : public Utils::Singleton<CreativeModeController> {
    REFLECTED(CreativeModeController)

public:
    using FlyType = CreativeModeCamera::FlyType;

    // The battle begins, and ends: the rest is seen through the battle's own camera, which outlives the match.
    void Init();
    void DisableSystem();
    // While the same keys fly the camera.
    bool ShouldPlayerNotSendInput() const { return flyType != FlyType::FollowGameCamera; }

    void LateUpdate() override;
    void OnDisable() override { DisableSystem(); }

    FlyType flyType = FlyType::FollowGameCamera;

private:
    void SwitchTo(FlyType type);
    void ChooseCamera();
    Character* PickTarget();

    std::vector<TargetControl> _controls; // one for each player
    Engine::Ref<CreativeModeCamera> _creativeCamera;
    int _lastTargetIndex = 0;
    bool _isInited = false;
};

} // namespace Game
