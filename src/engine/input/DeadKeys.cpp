#include "engine/input/DeadKeys.h"

#include "engine/device/Sdl.h"

#include <X11/XKBlib.h> // names many macros like words, so this file is compiled by itself

#include <array>
#include <string_view>
#include <utility>

namespace Engine {

inline constinit LateLibrary x11("libX11.so.6");
LATE_FUNCTION(x11, XCloseDisplay)
LATE_FUNCTION(x11, XOpenDisplay)
LATE_FUNCTION(x11, XkbGetState)
LATE_FUNCTION(x11, XkbKeycodeToKeysym)

namespace SystemInput {

std::map<SDL_Scancode, const char*> DeadKeys() {
    // The places that have them, with their numbers at the X server.
    static constexpr std::pair<SDL_Scancode, KeyCode> places[] = {
        {SDL_SCANCODE_MINUS, 20},        {SDL_SCANCODE_EQUALS, 21},    {SDL_SCANCODE_LEFTBRACKET, 34},
        {SDL_SCANCODE_RIGHTBRACKET, 35}, {SDL_SCANCODE_BACKSLASH, 51}, {SDL_SCANCODE_SEMICOLON, 47},
        {SDL_SCANCODE_APOSTROPHE, 48},   {SDL_SCANCODE_GRAVE, 49},     {SDL_SCANCODE_COMMA, 59},
        {SDL_SCANCODE_PERIOD, 60},       {SDL_SCANCODE_SLASH, 61},     {SDL_SCANCODE_NONUSBACKSLASH, 94}};
    // From the grave accent on, in the order of their numbers.
    static constexpr KeySym firstAccent = 0xFE50;
    static constexpr std::array accents = {"`", "´", "^", "~", "¯", "˘", "˙", "¨", "°", "˝", "ˇ", "¸", "˛"};

    std::map<SDL_Scancode, const char*> keys;
    const char* driver = SDL_GetCurrentVideoDriver();
    Display* display = driver && driver == std::string_view("x11") ? XOpenDisplay(nullptr) : nullptr;
    if (!display)
        return keys;
    XkbStateRec state{};
    XkbGetState(display, XkbUseCoreKbd, &state);
    for (const auto& [place, number] : places)
        if (const KeySym sign = XkbKeycodeToKeysym(display, number, state.group, 0);
            sign >= firstAccent && sign < firstAccent + accents.size())
            keys.emplace(place, accents[sign - firstAccent]);
    XCloseDisplay(display);
    return keys;
}

} // namespace SystemInput

} // namespace Engine
