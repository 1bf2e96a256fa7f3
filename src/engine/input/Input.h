#pragma once

#include "engine/math/Vector.h"

#include <array>
#include <bitset>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace Engine {

// By their place on an English keyboard.
enum class Key : std::uint8_t {
    None,
    A,
    B,
    C,
    D,
    E,
    F,
    G,
    H,
    I,
    J,
    K,
    L,
    M,
    N,
    O,
    P,
    Q,
    R,
    S,
    T,
    U,
    V,
    W,
    X,
    Y,
    Z,
    Alpha0,
    Alpha1,
    Alpha2,
    Alpha3,
    Alpha4,
    Alpha5,
    Alpha6,
    Alpha7,
    Alpha8,
    Alpha9,
    Return,
    Escape,
    Backspace,
    Tab,
    Space,
    Minus,
    Equals,
    LeftBracket,
    RightBracket,
    Backslash,
    Semicolon,
    Quote,
    BackQuote,
    Comma,
    Period,
    Slash,
    CapsLock,
    F1,
    F2,
    F3,
    F4,
    F5,
    F6,
    F7,
    F8,
    F9,
    F10,
    F11,
    F12,
    Insert,
    Home,
    PageUp,
    Delete,
    End,
    PageDown,
    RightArrow,
    LeftArrow,
    DownArrow,
    UpArrow,
    KeypadEnter,
    LeftControl,
    LeftShift,
    LeftAlt,
    LeftCommand,
    RightControl,
    RightShift,
    RightAlt,
    RightCommand,
    PrintScreen,
    ScrollLock,
    Pause,
    NumLock,
    KeypadDivide,
    KeypadMultiply,
    KeypadMinus,
    KeypadPlus,
    Keypad1,
    Keypad2,
    Keypad3,
    Keypad4,
    Keypad5,
    Keypad6,
    Keypad7,
    Keypad8,
    Keypad9,
    Keypad0,
    KeypadPeriod,
    Less, // only European keyboards have it, beside the left Shift
    Menu,
    KeypadEquals,
    F13,
    F14,
    F15,
    F16,
    F17,
    F18,
    F19,
    F20,
    F21,
    F22,
    F23,
    F24,
    KeypadComma,
    Ro, // Brazilian and Japanese keyboards have it, beside the right Shift
    Kana,
    Yen,
    Henkan,
    Muhenkan,
    Hangul,
    Hanja,
    Count
};

enum class GamepadButton : std::uint8_t {
    South,
    East,
    West,
    North,
    Back,
    Guide,
    Start,
    LeftStick,
    RightStick,
    LeftShoulder,
    RightShoulder,
    DpadUp,
    DpadDown,
    DpadLeft,
    DpadRight,
    Count
};
enum class GamepadAxis : std::uint8_t { LeftX, LeftY, RightX, RightY, LeftTrigger, RightTrigger, Count };

enum class TouchPhase : std::uint8_t { Began, Moved, Stationary, Ended, Canceled };

// Positions are pixels from the lower left corner of the screen.
struct Touch {
    int fingerId = 0;
    Vector2 position;
    Vector2 deltaPosition;
    TouchPhase phase = TouchPhase::Began;
};

// Of the first gamepad. Motor 0 is the strong one.
struct Vibration {
    int motor = 0;
    float level = 0; // 0 to 1
    float seconds = 0;
};

// A key that was pressed, or came again because it is held, or a letter that was typed. Letters come apart from the
// keys that made them.
struct KeyEvent {
    Key key = Key::None;
    char32_t letter = 0;
    bool shift = false, control = false, alt = false, command = false; // held meanwhile
};

struct Gamepad {
    int id = 0;
    std::string name;
};

// What the player does with the device, frame by frame. The window tells it, or a test; what is told counts from the
// next frame on.
class Input {
public:
    static bool GetKey(Key key);
    static bool GetKeyDown(Key key);
    static bool GetKeyUp(Key key);
    static bool AnyKey();
    // In the order in which they came.
    static const std::vector<KeyEvent>& KeyEvents();
    // What is printed on it where that isn't the English letter, or else nothing.
    static const std::string& KeyLabel(Key key);
    // How often that has changed, as it does with the layout.
    static int KeyLabelChanges();

    // While a text is typed, and in the frame in which that ends, the keys belong to the text. An input method may
    // compose letters and shows its choice at the text's cursor.
    static bool IsTyping();
    static void SetIsTyping(bool isTyping);
    static Vector2 TextCursor();
    static void SetTextCursor(Vector2 position);
    // What is not finished yet.
    static const std::string& CompositionText();

    static Vector2 MousePosition();
    // In pixels, also while the pointer stands still because it is locked.
    static Vector2 MouseDelta();
    static Vector2 MouseScroll();
    // 0 left, 1 right, 2 middle, 3 and 4 at the thumb.
    static bool GetMouseButton(int button);
    static bool GetMouseButtonDown(int button);
    static bool GetMouseButtonUp(int button);
    static const std::vector<Touch>& Touches();
    // While off, a finger counts only when no other is there.
    static void SetMultiTouchEnabled(bool value);

    // In the order in which they were connected. Buttons and axes are those of any; an axis that of the strongest.
    static const std::vector<Gamepad>& Gamepads();
    // One is connected whose buttons nobody knows.
    static bool HasUnknownGamepad();
    // The id of the one on which something was pressed last, or else of the first.
    static int UsedGamepad();
    static bool GetButton(GamepadButton button);
    static bool GetButtonDown(GamepadButton button);
    static bool GetButtonUp(GamepadButton button);
    // -1 to 1, up and right positive; triggers 0 to 1.
    static float GetAxis(GamepadAxis axis);

    // In place of the vibration before.
    static void Vibrate(int motor, float level, float seconds);

    // For the side that tells.
    static constexpr int anyGamepad = -1;
    static void TellKey(Key key, bool isDown);
    static void TellKeyAgain(Key key);
    static void TellKeyLabel(Key key, std::string_view label);
    static void TellText(std::string_view text);
    static void TellComposition(std::string_view text);
    static void TellMouse(Vector2 position, Vector2 delta = {});
    static void TellScroll(Vector2 delta);
    static void TellMouseButton(int button, bool isDown);
    static void TellTouch(int fingerId, Vector2 position, TouchPhase phase);
    static void TellGamepad(int id, std::string_view name);
    static void TellUnknownGamepad(int id);
    static void TellGamepadGone(int id); // also of an unknown one
    static void TellButton(GamepadButton button, bool isDown, int gamepad = anyGamepad);
    static void TellAxis(GamepadAxis axis, float value, int gamepad = anyGamepad);
    // What is to be felt, once.
    static std::optional<Vibration> TakeVibration();
};

} // namespace Engine
