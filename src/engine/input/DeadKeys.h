#pragma once

#include <SDL_scancode.h>

#include <map>

namespace Engine::SystemInput {

// Keys that wait for a letter, such as ´ on German keyboards, with their accents. SDL has no sign for them, and Wayland
// tells nobody.
std::map<SDL_Scancode, const char*> DeadKeys();

} // namespace Engine::SystemInput
