/*
 * Turns the mouse or a gamepad's right stick into drags of an ability button. A press of the
 * button starts the aiming, after which each frame sends the button one drag with direction and
 * power. Release, the end of the drag, an owner who becomes incapable or the destruction of this
 * component stops it and asks for the cursor's former state. Initialize must come before any
 * press, as it connects all of this.
 */
#include "ui/battle/buttons/DraggableActivationPointerStandaloneInputController.h"

#include "abilities/AbstractAbility.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "characters/HealthLogic.h"
#include "characters/input/MappedInputManager.h"
#include "engine/device/Device.h"
#include "engine/input/Input.h"
#include "engine/reflect/Reflect.h"
#include "engine/world/Time.h"
#include "ui/battle/StandaloneInputManager.h"
#include "ui/battle/buttons/ActionButton.h"
#include "ui/battle/buttons/DraggableActivationPointer.h"

#include <algorithm>

namespace Game {

using Engine::Vector2;

REFLECT(DraggableActivationPointerStandaloneInputController, Engine::Component, FIELD(_activationTime),
        FIELD(_viewportScaleFactor))

namespace {

Vector2 MouseOnScreen() {
    const Engine::DeviceInfo& device = Engine::Device::Info();
    const Vector2 mouse = Engine::Input::MousePosition();
    // Shares of the screen make the drag independent of the resolution: (960, 540) on a screen of
    // 1920 by 1080 is (0.5, 0.5).
    return {mouse.x / static_cast<float>(device.screenWidth), mouse.y / static_cast<float>(device.screenHeight)};
}

} // namespace

void DraggableActivationPointerStandaloneInputController::Initialize(Character& owner, UI::ActionButton& button,
                                                                     const AbstractAbility& ability,
                                                                     const DraggableActivationPointer& pointer) {
    using Self = DraggableActivationPointerStandaloneInputController;
    _owner = &owner;
    _associatedButton = &button;
    _associatedAbility = &ability;
    // Copied once, so a later change of the pointer's length isn't noticed.
    _pointerLength = pointer.PointerLength();
    owner.Health()->onBecameIncapable.Add(this, &Self::ProcessOwnerIncapable);
    button.onPress.Add(this, &Self::ProcessButtonPress);
    button.onRelease.Add(this, &Self::StopDragging);
    button.onDragEnd.Add(this, &Self::StopDragging);
}

void DraggableActivationPointerStandaloneInputController::ProcessButtonPress() {
    if (Engine::Cursor::LockState() != Engine::CursorLockMode::Locked || MappedInputManager::Instance()->IsTouchUsed())
        return; // a finger or a pointer that is free drags the button itself
    // A second press during a drag must not restart the clock or move the starting point. The
    // length has to be positive because Update divides by it.
    if (_isDraggableActivationActive || _pointerLength <= 0 || !_owner || !_owner->battleLogic->sync.isActiveAvatar ||
        !_associatedAbility || !_associatedAbility->HasDraggableActivation())
        return;
    _isDraggableActivationActive = true;
    _pointerActivationTime = Engine::Time::UnscaledTime() + _activationTime;
    _isAimedByStick = MappedInputManager::Instance()->ControllerType == Engine::ControllerType::Gamepad;
    // Sends the first drag within the press itself and leaves the cursor as it is, since the stick
    // doesn't need one.
    if (_isAimedByStick)
        return Update();
    // A mouse that isn't moved aims straight ahead.
    _startMousePosition = MouseOnScreen() - Vector2(0, 0.5f);
    // The starting point lies half a screen below the mouse, so the first drag is (0, 0.5) and the
    // cursor, once free, moves the aim from there.
    StandaloneInputMessenger::Instance().RequestCursorStateChange(true, Engine::CursorLockMode::None);
    Update();
}

void DraggableActivationPointerStandaloneInputController::Update() {
    if (!_isDraggableActivationActive || !_associatedButton)
        return;
    if (_isAimedByStick)
        return AimByStick();
    const Vector2 drag = MouseOnScreen() - _startMousePosition;
    // Until the activation time has passed, drags are sent as inactive, which keeps the pointer
    // hidden during a tap. At a factor of 15 and a length of 10, a drag of 0.5 gives 0.5 * 15 / 10
    // = 0.75 of full power.
    _associatedButton->ExternalDrag({Engine::Time::UnscaledTime() >= _pointerActivationTime, drag,
                                     std::min(1.0f, drag.Magnitude() * _viewportScaleFactor / _pointerLength)});
}

// The stick points there. Let go, it aims straight ahead.
void DraggableActivationPointerStandaloneInputController::AimByStick() {
    constexpr float deadZone = 0.3f;
    const Vector2 stick{Engine::Input::GetAxis(Engine::GamepadAxis::RightX),
                        Engine::Input::GetAxis(Engine::GamepadAxis::RightY)};
    // A stick pushed into a corner can exceed one, hence the limit. At (0.3, 0.4) the power is 0.5
    // and the aim active; at (0.2, 0) it isn't. No activation time applies here.
    const float power = std::min(1.0f, stick.Magnitude());
    _associatedButton->ExternalDrag({power > deadZone, stick, power});
}

void DraggableActivationPointerStandaloneInputController::StopDragging() {
    // One drag can end through several events, and only the first of them may restore the cursor.
    if (!_isDraggableActivationActive)
        return;
    _isDraggableActivationActive = false;
    StandaloneInputMessenger::Instance().RequestCursorStateRestore();
}

} // namespace Game
