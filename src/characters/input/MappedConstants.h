/*
 * Gives the ids of input categories, layouts, players and actions as plain enums in nested
 * namespaces, so they convert to the int parameters of the mapper without a cast. Names such as
 * Default can repeat because each enum has its own namespace.
 */
#pragma once

namespace Game::MappedConstants {

// The numbers by which the maps of keys and buttons name things (content/resources/MappedInputManager.json).

namespace Category {
// The numbers have gaps, so they can't be used as array indices or counted through.
enum : int { Default = 0, Game = 1, UI = 3, CarDriver = 5, EmotionWheel = 6, CreativeCamera = 7 };
}

namespace Layout::Mouse {
enum : int { Default = 0, Standalone = 1 };
}

namespace Player {
enum : int { PlayerOne = 0, System = 9999999 };
}

namespace Action {
// Values are written out so that reordering or inserting a line doesn't shift the others. A
// changed number must change in the configuration too, or the action loses its keys. 16 and 28 are
// not in use here.
enum : int {
    MoveForward = 0,
    MoveBackward = 1,
    StrafeLeft = 2,
    StrafeRight = 3,
    FirstAbility = 4,
    SecondAbility = 5,
    ContextAction = 6,
    Crouch = 7,
    Dash = 8,
    ReloadWeapon = 9,
    SwitchWeapon = 10,
    ControllableAbility = 11,
    Move = 12,
    Strafe = 13,
    Direction = 14,
    ControllableExit = 15,
    ControllableSteerLeft = 17,
    ControllableSteerRight = 18,
    SingleAbility = 19,
    Left = 20,
    Right = 21,
    PrevTab = 22,
    NextTab = 23,
    SendEmoji = 24,
    CameraHeight = 25,
    MoveCamera = 26,
    StrafeCamera = 27,
    AddSpeedToCamera = 29,
    ChangePlayerNext = 30,
    ChangePlayerPrevios = 31,
    RotateCameraYGamepad = 32,
    RotateCameraXGamepad = 33,
    RollKeyboard = 34,
    EnableRollCameraOnGamepad = 35,
    RollCameraOnGamepad = 36,
    FreeCameraMode = 37,
    FreeRotationMode = 38,
    RotateCameraXMouse = 39,
    RotateCameraYMouse = 40,
    FireWeapon = 41,
    Mute = 42,
    EnterExitVoice = 43, // opens a message, such as an invitation
    Select = 44,
    Close = 45,
    MouseXDelta = 46,
    MouseYDelta = 47,
    Menu = 48,
    SelectEmotionX = 49,
    SelectEmotionY = 50
};
}

} // namespace Game::MappedConstants
