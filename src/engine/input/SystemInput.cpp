/*
 * Translates SDL events into calls on Input, and carries back to SDL what the game wants of
 * pointer, gamepad and text entry. Tell is the way in: KeyOf, MouseButtonOf and NameOf turn SDL's
 * numbering and names into the engine's. Vibrate, ShowCursor and ShowTextInput go the other way,
 * asking Input, Cursor and EventSystem for the wanted state. Nothing is stored here; open devices
 * are found again through SDL by their instance ids. Positions are turned over on the way, since
 * SDL counts y from the top and Input from the bottom.
 */
#include "engine/input/SystemInput.h"

#include "engine/device/Sdl.h"
#include "engine/input/Cursor.h"
#include "engine/input/DeadKeys.h"
#include "engine/input/Input.h"
#include "engine/text/Letters.h"
#include "engine/ui/EventSystem.h"

#include <algorithm>
#include <iterator>
#include <optional>
#include <string>
#include <utility>
#include <vector>

namespace Engine::SystemInput {

namespace {

// Works by runs: the distance from a run's first scancode is added to the run's first Key, so
// SDL_SCANCODE_C, two beyond A, becomes Key::A plus 2. Each run therefore needs the same order
// without gaps in Key; a key inserted there in the middle of a run would shift those behind it.
// Scancodes that fit nowhere give Key::None.
Key KeyOf(SDL_Scancode code) {
    const auto within = [code](SDL_Scancode first, SDL_Scancode last) {
        return code >= first && code <= last;
    };
    const auto from = [](Key key, int steps) {
        return static_cast<Key>(static_cast<int>(key) + steps);
    };
    if (within(SDL_SCANCODE_A, SDL_SCANCODE_Z))
        return from(Key::A, code - SDL_SCANCODE_A);
    // SDL lists 0 after 9, so this run ends at 9 and 0 is mapped by itself at the end.
    if (within(SDL_SCANCODE_1, SDL_SCANCODE_9))
        return from(Key::Alpha1, code - SDL_SCANCODE_1);
    if (within(SDL_SCANCODE_F1, SDL_SCANCODE_F12))
        return from(Key::F1, code - SDL_SCANCODE_F1);
    // Both lists name these in one order.
    if (within(SDL_SCANCODE_RETURN, SDL_SCANCODE_BACKSLASH))
        return from(Key::Return, code - SDL_SCANCODE_RETURN);
    if (within(SDL_SCANCODE_SEMICOLON, SDL_SCANCODE_CAPSLOCK))
        return from(Key::Semicolon, code - SDL_SCANCODE_SEMICOLON);
    if (within(SDL_SCANCODE_INSERT, SDL_SCANCODE_UP))
        return from(Key::Insert, code - SDL_SCANCODE_INSERT);
    if (within(SDL_SCANCODE_LCTRL, SDL_SCANCODE_RGUI))
        return from(Key::LeftControl, code - SDL_SCANCODE_LCTRL);
    if (within(SDL_SCANCODE_PRINTSCREEN, SDL_SCANCODE_PAUSE))
        return from(Key::PrintScreen, code - SDL_SCANCODE_PRINTSCREEN);
    if (within(SDL_SCANCODE_NUMLOCKCLEAR, SDL_SCANCODE_KP_PLUS))
        return from(Key::NumLock, code - SDL_SCANCODE_NUMLOCKCLEAR);
    if (within(SDL_SCANCODE_KP_1, SDL_SCANCODE_APPLICATION))
        return from(Key::Keypad1, code - SDL_SCANCODE_KP_1);
    if (within(SDL_SCANCODE_KP_EQUALS, SDL_SCANCODE_F24))
        return from(Key::KeypadEquals, code - SDL_SCANCODE_KP_EQUALS);
    if (within(SDL_SCANCODE_INTERNATIONAL1, SDL_SCANCODE_INTERNATIONAL5))
        return from(Key::Ro, code - SDL_SCANCODE_INTERNATIONAL1);
    if (within(SDL_SCANCODE_LANG1, SDL_SCANCODE_LANG2))
        return from(Key::Hangul, code - SDL_SCANCODE_LANG1);
    return code == SDL_SCANCODE_0           ? Key::Alpha0
           : code == SDL_SCANCODE_KP_ENTER  ? Key::KeypadEnter
           : code == SDL_SCANCODE_KP_COMMA  ? Key::KeypadComma
           : code == SDL_SCANCODE_NONUSHASH ? Key::Backslash // the same place
           : code == SDL_SCANCODE_AC_BACK   ? Key::Escape    // a phone's way back
                                            : Key::None;
}

// Mice may have more buttons than count.
std::optional<int> MouseButtonOf(Uint8 button) {
    // The place in this list is the number Input gets. SDL counts left, middle, right from 1, so
    // its right button, 3, becomes 1, and its middle one, 2, stays 2.
    constexpr Uint8 order[] = {SDL_BUTTON_LEFT, SDL_BUTTON_RIGHT, SDL_BUTTON_MIDDLE, SDL_BUTTON_X1, SDL_BUTTON_X2};
    const auto* found = std::ranges::find(order, button);
    return found == std::end(order) ? std::nullopt : std::optional(static_cast<int>(found - order));
}

// All models of a kind have its signs on their buttons, whatever they are called.
std::string NameOf(SDL_GameController& pad) {
    switch (SDL_GameControllerGetType(&pad)) {
    case SDL_CONTROLLER_TYPE_PS3:
        return "PS3 Controller";
    case SDL_CONTROLLER_TYPE_PS4:
        return "PS4 Controller";
    case SDL_CONTROLLER_TYPE_PS5:
        return "PS5 Controller";
    case SDL_CONTROLLER_TYPE_NINTENDO_SWITCH_PRO:
    case SDL_CONTROLLER_TYPE_NINTENDO_SWITCH_JOYCON_PAIR:
        return "Switch Controller";
    default:
        const char* name = SDL_GameControllerName(&pad);
        return name ? name : "Gamepad";
    }
}

} // namespace

void Tell(const SDL_Event& event, int width, int height) {
    const auto across = static_cast<float>(width), up = static_cast<float>(height);
    switch (event.type) {
    case SDL_KEYDOWN:
    case SDL_KEYUP:
        // SDL sends key-down again and again while a key is held. Repeats go their own way, so
        // that TellKey hears of a press once.
        if (event.key.repeat)
            Input::TellKeyAgain(KeyOf(event.key.keysym.scancode));
        else
            Input::TellKey(KeyOf(event.key.keysym.scancode), event.type == SDL_KEYDOWN);
        break;
    case SDL_KEYMAPCHANGED:
        TellKeyLabels();
        break;
    case SDL_TEXTINPUT:
        Input::TellText(event.text.text);
        break;
    case SDL_TEXTEDITING:
        Input::TellComposition(event.edit.text);
        break;
    case SDL_TEXTEDITING_EXT:
        Input::TellComposition(event.editExt.text);
        // SDL allocates this text for the receiver, so it is freed here after its use. The event's
        // pointer is dead from then on: the event must not be told twice.
        SDL_free(event.editExt.text);
        break;
    case SDL_MOUSEMOTION:
        if (event.motion.which == SDL_TOUCH_MOUSEID)
            break; // told as a finger already
        // A locked pointer has no place of its own, so the middle stands for it and only the
        // movement matters. Otherwise y is turned over: in a window 720 high, SDL's 20 becomes
        // 700. SDL's upward movement is negative, hence the changed sign of yrel.
        Input::TellMouse(SDL_GetRelativeMouseMode()
                             ? Vector2(across / 2, up / 2) // where it is let go
                             : Vector2(static_cast<float>(event.motion.x), up - static_cast<float>(event.motion.y)),
                         {static_cast<float>(event.motion.xrel), static_cast<float>(-event.motion.yrel)});
        break;
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP:
        if (const auto button = MouseButtonOf(event.button.button); button && event.button.which != SDL_TOUCH_MOUSEID)
            Input::TellMouseButton(*button, event.type == SDL_MOUSEBUTTONDOWN);
        break;
    case SDL_MOUSEWHEEL:
        Input::TellScroll({static_cast<float>(event.wheel.x), static_cast<float>(event.wheel.y)});
        break;
    case SDL_FINGERDOWN:
    case SDL_FINGERMOTION:
    case SDL_FINGERUP:
        // SDL gives a finger's place as shares of the window from the top left: a y of 0.25 at a
        // height of 720 becomes 0.75 * 720 = 540.
        Input::TellTouch(static_cast<int>(event.tfinger.fingerId),
                         {event.tfinger.x * across, (1 - event.tfinger.y) * up},
                         event.type == SDL_FINGERDOWN     ? TouchPhase::Began
                         : event.type == SDL_FINGERMOTION ? TouchPhase::Moved
                                                          : TouchPhase::Ended);
        break;
    case SDL_CONTROLLERDEVICEADDED:
        // On adding, "which" is a device index; on removal and in the button and axis events it is
        // the instance id. So the id is asked for right after opening, and Input knows the pad by
        // it.
        if (SDL_GameController* pad = SDL_GameControllerOpen(event.cdevice.which)) {
            Input::TellGamepad(SDL_JoystickInstanceID(SDL_GameControllerGetJoystick(pad)), NameOf(*pad));
        }
        break;
    case SDL_JOYDEVICEADDED:
        if (!SDL_IsGameController(event.jdevice.which))
            if (SDL_Joystick* stick = SDL_JoystickOpen(event.jdevice.which))
                Input::TellUnknownGamepad(SDL_JoystickInstanceID(stick));
        break;
    case SDL_JOYDEVICEREMOVED: // of a known one the next event tells
        if (SDL_Joystick* stick = SDL_JoystickFromInstanceID(event.jdevice.which);
            stick && !SDL_GameControllerFromInstanceID(event.jdevice.which)) {
            SDL_JoystickClose(stick);
            Input::TellGamepadGone(event.jdevice.which);
        }
        break;
    case SDL_CONTROLLERDEVICEREMOVED:
        SDL_GameControllerClose(SDL_GameControllerFromInstanceID(event.cdevice.which));
        Input::TellGamepadGone(event.cdevice.which);
        break;
    case SDL_CONTROLLERBUTTONDOWN:
    case SDL_CONTROLLERBUTTONUP:
        // Both lists name the buttons in one order.
        if (event.cbutton.button < static_cast<int>(GamepadButton::Count))
            Input::TellButton(static_cast<GamepadButton>(event.cbutton.button), event.type == SDL_CONTROLLERBUTTONDOWN,
                              event.cbutton.which);
        break;
    case SDL_CONTROLLERAXISMOTION: {
        constexpr int idle = 4000; // sticks never rest quite in the middle
        const int value = event.caxis.value;
        const auto axis = static_cast<GamepadAxis>(event.caxis.axis);
        // SDL's stick axes grow downwards, so the two vertical ones change sign.
        const bool isUpsideDown = axis == GamepadAxis::LeftY || axis == GamepadAxis::RightY;
        // Beyond the idle zone the share isn't rescaled: it goes from 0 at 3999 straight to about
        // 0.12 at 4000.
        const float share = value > -idle && value < idle ? 0 : static_cast<float>(value) / 32767;
        if (axis < GamepadAxis::Count)
            Input::TellAxis(axis, isUpsideDown ? -share : share, event.caxis.which);
        break;
    }
    default:
        break;
    }
}

// Goes over the keys twice, gathering their signs first and telling labels after, because only the
// whole layout shows whether it is Latin. With 26 letter places, 14 foreign letters make a
// keyboard foreign and 13 don't.
void TellKeyLabels() {
    constexpr SDL_Keycode dotlessI = 0x131, foreign = 0x250; // from here on letters aren't Latin
    std::vector<std::pair<Key, SDL_Keycode>> signs;
    int letters = 0, foreignLetters = 0;
    bool hasDotlessI = false;
    for (int code = SDL_SCANCODE_A; code <= SDL_SCANCODE_INTERNATIONAL3; ++code) {
        const auto place = static_cast<SDL_Scancode>(code);
        const Key key = KeyOf(place);
        const bool isLetter = key >= Key::A && key <= Key::Z;
        // Relies on the order of Key: whatever lies between Minus and Slash there is taken for a
        // sign.
        const bool isSign = isLetter || (key >= Key::Minus && key <= Key::Slash) || key == Key::Less ||
                            key == Key::Ro || key == Key::Yen;
        if (!isSign || place == SDL_SCANCODE_NONUSHASH) // few systems tell that one, and it has a sign on all
            continue;
        const SDL_Keycode sign = SDL_GetKeyFromScancode(place);
        signs.emplace_back(key, sign);
        letters += isLetter;
        foreignLetters += isLetter && sign >= foreign;
        hasDotlessI |= sign == dotlessI;
    }
    // Keyboards of other scripts have the letters and signs of an English one beside their own.
    const bool isForeign = foreignLetters > letters / 2;
    // Keys without a printable Latin sign get an empty label; SDL's codes for keys without a
    // character lie far above 0x250. On a Turkish layout plain upper-casing would turn i into I,
    // the capital of the dotless key, so i gets its dotted capital here.
    for (const auto& [key, sign] : signs)
        Input::TellKeyLabel(key, isForeign || sign <= ' ' || sign >= foreign ? ""
                                 : sign == 'i' && hasDotlessI
                                     ? "\u0130"
                                     : SDL_GetKeyName(static_cast<SDL_Keycode>(ToUpper(static_cast<char32_t>(sign)))));
    // Told after the loop, so that the accent is the last label such a key gets.
    if (!isForeign)
        for (const auto& [place, accent] : DeadKeys())
            Input::TellKeyLabel(KeyOf(place), accent);
}

void LetGoOfMouse() {
    // These are the five numbers MouseButtonOf can give. A button added there has to be let go
    // here, too.
    for (int button = 0; button < 5; ++button)
        Input::TellMouseButton(button, false);
}

void Vibrate() {
    const auto vibration = Input::TakeVibration();
    if (!vibration)
        return;
    const auto level = static_cast<Uint16>(vibration->level * 65535);
    // SDL takes the low-frequency motor first and the high-frequency one second. The motor that
    // isn't meant gets 0, so a new vibration ends what the other one was doing. 0.25 seconds
    // become 250 milliseconds.
    SDL_GameControllerRumble(SDL_GameControllerFromInstanceID(Input::UsedGamepad()), vibration->motor == 0 ? level : 0,
                             vibration->motor == 0 ? 0 : level, static_cast<Uint32>(vibration->seconds * 1000));
}

void ShowCursor(SDL_Window& window) {
    const SDL_bool isLocked = Cursor::LockState() == CursorLockMode::Locked ? SDL_TRUE : SDL_FALSE;
    // Runs only when the mode has to change. Should SDL refuse the switch, the modes still differ
    // and the next call tries again.
    if (SDL_GetRelativeMouseMode() != isLocked) {
        SDL_SetRelativeMouseMode(isLocked);
        int width = 0, height = 0;
        SDL_GetWindowSize(&window, &width, &height);
        // Whoever works in another window meanwhile keeps his pointer.
        if (!isLocked && (SDL_GetWindowFlags(&window) & SDL_WINDOW_INPUT_FOCUS) != 0)
            SDL_WarpMouseInWindow(&window, width / 2, height / 2);
        // Tell reports this same middle while the pointer is locked; telling it here makes it hold
        // before the mouse next moves.
        Input::TellMouse({static_cast<float>(width) / 2, static_cast<float>(height) / 2});
    }
    SDL_SetWindowMouseGrab(&window, Cursor::LockState() == CursorLockMode::Confined ? SDL_TRUE : SDL_FALSE);
    // Whoever uses a gamepad has a frame instead.
    const int wanted = Cursor::Visible() && EventSystem::IsPointing() ? SDL_ENABLE : SDL_DISABLE;
    if (SDL_ShowCursor(SDL_QUERY) != wanted)
        SDL_ShowCursor(wanted);
}

void ShowTextInput(int height) {
    if ((SDL_IsTextInputActive() == SDL_TRUE) != Input::IsTyping())
        Input::IsTyping() ? SDL_StartTextInput() : SDL_StopTextInput();
    if (!Input::IsTyping())
        return;
    const Vector2 cursor = Input::TextCursor();
    // The input method places its own window by this spot, so it is set on each call while the
    // cursor may move. A cursor at 100 in a height of 720 is at 620 for SDL.
    const SDL_Rect place{static_cast<int>(cursor.x), height - static_cast<int>(cursor.y), 1, 1};
    SDL_SetTextInputRect(&place);
}

} // namespace Engine::SystemInput
