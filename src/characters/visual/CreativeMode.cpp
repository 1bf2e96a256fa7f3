/*
 * Drives a second camera that flies freely, circles a character or copies the battle camera. Init
 * gathers the characters by player and has to run before LateUpdate moves anything; DisableSystem
 * gives the picture back to the battle camera. In between, LateUpdate reads the switching keys,
 * enables the camera that fits flyType, refreshes the targets and hands the picked one to
 * CreativeModeCamera. The orbit's angles, height and distance are kept up to date in the other two
 * modes, so that circling starts from them.
 */
#include "characters/visual/CreativeMode.h"

#include "battle/BattleEntity.h"
#include "battle/BattlePlayer.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "characters/input/MappedConstants.h"
#include "characters/input/MappedInputManager.h"
#include "characters/visual/GameCamera.h"
#include "core/startup/LaunchParams.h"
#include "engine/base/Log.h"
#include "engine/graphics/SceneView.h"
#include "engine/input/Input.h"
#include "engine/math/Mathf.h"
#include "engine/physics/SeenMovement.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/world/Time.h"

#include <algorithm>
#include <utility>

namespace Game {

namespace Action = MappedConstants::Action;
namespace Mathf = Engine::Mathf;
using Engine::Input, Engine::Key, Engine::Quaternion, Engine::Vector3;

REFLECT(CreativeModeCamera, Engine::Component, FIELD(_freeCamSpeedMultiplier), FIELD(_freeCamUpSpeedMultiplier),
        FIELD(_freeCameraRotationSpeedGamepad), FIELD(_freeCameraRotationSpeedMouse), FIELD(_freeCamAddSpeedToMove),
        FIELD(_freeCamAddSpeedToRot), FIELD(_cameraRotateAroundObjectStartOffset),
        FIELD(_cameraRotateAroundObjectSpeedGamepad), FIELD(_cameraRotateAroundObjectSpeedMouse),
        FIELD(_cameraRotateAroundObjectAddSpeedMultiplier), FIELD(_cameraRotateAroundObjectZoomMin),
        FIELD(_cameraRotateAroundObjectZoomMax), FIELD(_cameraRotateAroundObjectRotXMin),
        FIELD(_cameraRotateAroundObjectRotXMax), FIELD(_renderCamera))
REFLECT(CreativeModeController, Engine::Component)

namespace {

float Axis(int action) {
    return MappedInputManager::Instance()->GetAxis(action);
}

bool IsHeld(int action) {
    return MappedInputManager::Instance()->GetButton(action);
}

bool IsReleased(int action) {
    return MappedInputManager::Instance()->GetButtonUp(action);
}

} // namespace

// Prefers the character that is the active avatar and stops there. Without a last target the first
// one present is taken for the time being: with A and B, of which B is active, it takes A and then
// replaces it by B. If none is active, the last target stays.
void TargetControl::UpdateView() {
    for (const Engine::Ref<Character>& target : _targets)
        if (target && (!_lastTarget || target->battleLogic->sync.isActiveAvatar)) {
            _lastTarget = target;
            if (target->battleLogic->sync.isActiveAvatar)
                return;
        }
}

bool TargetControl::Has(const Character* character) const {
    return std::ranges::any_of(_targets, [&](const Engine::Ref<Character>& target) { return target == character; });
}

// Needs a current GameCamera, which LateUpdate has checked. Field of view and background are
// copied anew on every call, so changes of the battle camera show here too.
void CreativeModeCamera::UpdateCamera(const Engine::SceneObject& target, FlyType flyType) {
    UpdateCameraMode(target, flyType);
    const Engine::Camera& own = *GameCamera::Current()->Camera();
    _renderCamera->fieldOfView = own.fieldOfView;
    _renderCamera->background = own.background;
}

void CreativeModeCamera::UpdateCameraMode(const Engine::SceneObject& target, FlyType flyType) {
    switch (flyType) {
    case FlyType::FreeCamera:
        // Run while not circling, so that RotateAroundObject finds fresh values when the mode
        // changes.
        HandleRotateAroundCameraValues(target);
        ApplyFreeCamera();
        // Has to follow ApplyFreeCamera, or snow and rain would lag one frame behind the camera.
        UpdateEffectsPositionAndRotation(WorldPosition(), GetTransform().Rotation(), false);
        break;
    case FlyType::RotateAroundObject:
        RotateAroundObject(target);
        // Puts snow and rain back to their place at their parent, from which free flight may have
        // taken them.
        UpdateEffectsPositionAndRotation({}, {}, true);
        break;
    case FlyType::FollowGameCamera:
        HandleRotateAroundCameraValues(target);
        FollowGameCamera();
        UpdateEffectsPositionAndRotation({}, {}, true);
        break;
    }
}

void CreativeModeCamera::HandleRotateAroundCameraValues(const Engine::SceneObject& target) {
    const Vector3 angles = GetTransform().Rotation().EulerAngles();
    _rotY = angles.y;
    _rotX = angles.x;
    // Forgets the height that was added during the last circling.
    cashedUpPosition = _cameraRotateAroundObjectStartOffset;
    const Vector3 eye = GameCamera::Current()->Camera()->WorldPosition();
    // The distance is negative because the camera stands behind the centre, seen along its view.
    _offsetCameraPos = {0, 0, -Vector3::Distance(target.WorldPosition(), eye)};
}

void CreativeModeCamera::FollowGameCamera() {
    const Engine::Transform& eye = GameCamera::Current()->Camera()->GetTransform();
    GetTransform().SetPositionAndRotation(eye.Position(), eye.Rotation());
}

void CreativeModeCamera::RotateAroundObject(const Engine::SceneObject& target) {
    const float speed = IsHeld(Action::AddSpeedToCamera) ? _cameraRotateAroundObjectAddSpeedMultiplier : 1;
    // Holding the speed button makes the turning faster, but neither the height nor the zoom.
    const auto turn = [&](int gamepad, int mouse) {
        return (Axis(gamepad) * _cameraRotateAroundObjectSpeedGamepad +
                Axis(mouse) * _cameraRotateAroundObjectSpeedMouse * Engine::Time::UnscaledDeltaTime()) *
               speed;
    };
    // Gamepad and mouse actions are paired with opposite letters: both of these turn around the
    // vertical axis, and both of the next pair tilt.
    _rotY -= turn(Action::RotateCameraYGamepad, Action::RotateCameraXMouse);
    _rotX = std::clamp(_rotX - turn(Action::RotateCameraXGamepad, Action::RotateCameraYMouse),
                       _cameraRotateAroundObjectRotXMin, _cameraRotateAroundObjectRotXMax);
    // Adds up from frame to frame without a limit, until another mode resets it.
    cashedUpPosition += Vector3::Up() * (Axis(Action::CameraHeight) * _freeCamUpSpeedMultiplier);
    // An offset of -8 with an axis value of 1 becomes -7, which is nearer to the centre. The
    // limits are in the same signed measure, and the lower one must not exceed the upper one, as
    // std::clamp requires.
    _offsetCameraPos = {0, 0,
                        std::clamp(_offsetCameraPos.z + Axis(Action::MoveCamera), _cameraRotateAroundObjectZoomMin,
                                   _cameraRotateAroundObjectZoomMax)};
    const Vector3 centre = target.WorldPosition() + cashedUpPosition;
    // The position has to be set before LookAt, which turns the camera from where it stands.
    GetTransform().SetPosition(centre + Quaternion::Euler(_rotX, _rotY, 0) * _offsetCameraPos);
    GetTransform().LookAt(centre);
}

void CreativeModeCamera::ApplyFreeCamera() {
    ApplyFreeCameraPosition();
    ApplyFreeCameraRotation();
}

void CreativeModeCamera::ApplyFreeCameraPosition() {
    const float speed = IsHeld(Action::AddSpeedToCamera) ? _freeCamAddSpeedToMove : 1;
    // While the roll button is held, the camera doesn't strafe.
    const float aside = IsHeld(Action::EnableRollCameraOnGamepad) ? 0 : Axis(Action::StrafeCamera);
    const Vector3 step{aside * _freeCamSpeedMultiplier, Axis(Action::CameraHeight) * _freeCamUpSpeedMultiplier,
                       Axis(Action::MoveCamera) * _freeCamSpeedMultiplier};
    // The step is turned with the camera, so height goes along its own up direction and not the
    // world's. The rotation is still that from before this frame's turn.
    GetTransform().SetPosition(WorldPosition() + GetTransform().Rotation() * step * speed);
}

void CreativeModeCamera::ApplyFreeCameraRotation() {
    constexpr float steepest = 89;
    const float speed = IsHeld(Action::AddSpeedToCamera) ? _freeCamAddSpeedToRot : 1;
    const auto turn = [&](int gamepad, int mouse) {
        return (Axis(gamepad) * _freeCameraRotationSpeedGamepad +
                Axis(mouse) * _freeCameraRotationSpeedMouse * Engine::Time::UnscaledDeltaTime()) *
               speed;
    };
    // The roll button gives the gamepad's X rotation another meaning: it rolls, while pitch and
    // yaw rest, also for the mouse. Without the button, RollKeyboard rolls.
    const bool isRolling = IsHeld(Action::EnableRollCameraOnGamepad);
    const float pitch = isRolling ? 0 : turn(Action::RotateCameraXGamepad, Action::RotateCameraYMouse);
    const float yaw = isRolling ? 0 : turn(Action::RotateCameraYGamepad, Action::RotateCameraXMouse);
    const float roll =
        Axis(isRolling ? Action::RotateCameraXGamepad : Action::RollKeyboard) * _freeCameraRotationSpeedGamepad * speed;
    const Vector3 angles = GetTransform().Rotation().EulerAngles();
    // Euler angles can come as 0 to 360, so they are brought to -180 to 180 before the clamp. An
    // angle of 350 with a pitch of 5 gives 355, which becomes -5; clamped directly it would jump
    // to 89. Stopping short of 90 keeps yaw and roll from falling into one axis.
    const float down = std::clamp(Mathf::DeltaAngle(0, angles.x + pitch), -steepest, steepest);
    GetTransform().SetRotation(Quaternion::Euler(down, angles.y + yaw, angles.z + roll));
}

void CreativeModeCamera::UpdateEffectsPositionAndRotation(const Vector3& position, const Quaternion& rotation,
                                                          bool isLocal) {
    // Either of the two effects may be missing.
    for (Engine::SceneObject* effect : {GameCamera::Current()->Snow(), GameCamera::Current()->Rain()}) {
        if (!effect)
            continue;
        if (isLocal) {
            effect->GetTransform().SetLocalPosition(position);
            effect->GetTransform().SetLocalRotation(rotation);
        } else {
            effect->GetTransform().SetPositionAndRotation(position, rotation);
        }
    }
}

// Starts in following mode, so the battle camera stays on until a key is pressed.
void CreativeModeController::Init() {
    if (!LaunchParams::CreativeVersion) {
        Engine::Log::Error("You try init creative camera not in Creative Version of game");
        return;
    }
    _creativeCamera = Engine::Scenes::FindObject<CreativeModeCamera>(true);
    // The camera is used without a check, so the scene must hold a CreativeModeCamera.
    _creativeCamera->RenderCamera()->SetEnabled(false);
    const BattleManager& battle = *BattleManager::Instance();
    _controls.clear();
    for (std::vector<Character*>& own : battle.CharactersByPlayer()) {
        // The first character tells the team of the whole group, so no group may be empty. Zombies
        // can't be picked as targets.
        if (own.front()->Team() == TeamId::ZOMBIE)
            continue;
        _controls.emplace_back(std::move(own));
        // Begins with the local player: if his group is the third one added, the index is 2.
        if (_controls.back().Has(battle.LocalCharacter()))
            _lastTargetIndex = static_cast<int>(_controls.size()) - 1;
    }
    namespace Mouse = MappedConstants::Layout::Mouse;
    // Without a player just the key maps are left out; the rest is still set up.
    if (Engine::InputMapper* player = MappedInputManager::Instance()->Player())
        for (const auto [type, layout] : {std::pair{Engine::ControllerType::Keyboard, 0},
                                          {Engine::ControllerType::Mouse, static_cast<int>(Mouse::Standalone)},
                                          {Engine::ControllerType::Gamepad, 0}})
            player->LoadMap(type, MappedConstants::Category::CreativeCamera, layout, true);
    flyType = FlyType::FollowGameCamera;
    _isInited = true;
}

void CreativeModeController::DisableSystem() {
    // A second call, or one without Init, does nothing.
    if (!std::exchange(_isInited, false))
        return;
    // Has to be set before ChooseCamera, which enables the battle camera only in this mode.
    flyType = FlyType::FollowGameCamera;
    ChooseCamera();
    // ChooseCamera copes with a missing battle camera, but the effects are reached through it and
    // need the check here.
    if (GameCamera::Current())
        CreativeModeCamera::UpdateEffectsPositionAndRotation({}, {}, true);
}

void CreativeModeController::SwitchTo(FlyType type) {
    // Choosing the present mode again returns to following, so one key switches a mode on and off.
    flyType = flyType == type ? FlyType::FollowGameCamera : type;
    Engine::Log::Info("Camera: {0}", Engine::EnumName(flyType));
}

// Enables one camera and disables the other, so that they don't both draw. Either may be gone, for
// example while the battle is being taken down.
void CreativeModeController::ChooseCamera() {
    const bool isFollowing = flyType == FlyType::FollowGameCamera;
    if (GameCamera* battleCamera = GameCamera::Current())
        battleCamera->Camera()->SetEnabled(isFollowing);
    if (_creativeCamera)
        _creativeCamera->RenderCamera()->SetEnabled(!isFollowing);
}

void CreativeModeController::LateUpdate() {
    if (!LaunchParams::CreativeVersion) {
        Engine::Log::Error("You try update creative camera not in Creative Version of game");
        // Stops further updates, so the error isn't logged in every frame.
        SetEnabled(false);
        return;
    }
    if (!_isInited || !BattleManager::Instance() || !GameCamera::Current() || !_creativeCamera)
        return;
    if (Input::GetKeyUp(Key::RightControl) || IsReleased(Action::FreeCameraMode))
        SwitchTo(FlyType::FreeCamera);
    if (Input::GetKeyUp(Key::RightShift) || IsReleased(Action::FreeRotationMode))
        SwitchTo(FlyType::RotateAroundObject);
    ChooseCamera();
    // Lives until the end of the method, so the targets and the camera are both handled within it.
    const Engine::SeenMovement::Scope seen;
    // Has to run before PickTarget, which returns what UpdateView has chosen.
    for (TargetControl& control : _controls)
        control.UpdateView();
    // Without a target the creative camera stays where it is.
    if (const Character* target = PickTarget())
        _creativeCamera->UpdateCamera(target->GetSceneObject(), flyType);
}

Character* CreativeModeController::PickTarget() {
    const int count = static_cast<int>(_controls.size());
    if (count == 0) {
        // The index is invalid without controls; it is raised to 0 as soon as there are some.
        _lastTargetIndex = -1;
        return nullptr;
    }
    _lastTargetIndex = std::max(_lastTargetIndex, 0);
    if (Input::GetKeyDown(Key::LeftArrow) || IsReleased(Action::ChangePlayerPrevios)) {
        // Adding count keeps the number from becoming negative: with 3 players, 0 leads to (3 + 0
        // - 1) % 3 = 2, the last one.
        _lastTargetIndex = (count + _lastTargetIndex - 1) % count;
    } else if (Input::GetKeyDown(Key::RightArrow) || IsReleased(Action::ChangePlayerNext)) {
        _lastTargetIndex = (_lastTargetIndex + 1) % count;
    } else {
        constexpr int digits = 10;
        for (int digit = 0; digit < digits; ++digit) {
            // Digit 1 gives (1 + 9) % 10 = 0 and digit 0 gives 9. Digits beyond the number of
            // players are ignored.
            const int index = (digit + digits - 1) % digits; // 0 is the tenth
            if (index < count && Input::GetKeyDown(static_cast<Key>(static_cast<int>(Key::Alpha0) + digit))) {
                _lastTargetIndex = index;
                break;
            }
        }
    }
    // May be null if the player has no character left to show, which LateUpdate checks.
    return _controls[_lastTargetIndex].LastTarget();
}

} // namespace Game
