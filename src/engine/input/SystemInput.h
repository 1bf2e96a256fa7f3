#pragma once

union SDL_Event;
struct SDL_Window;

namespace Engine::SystemInput {

// Passes on what the player did. The window's size is in pixels.
void Tell(const SDL_Event& event, int width, int height);
// What is printed on the player's keyboard, as far as its layout says so.
void TellKeyLabels();
// Another window will hear of it when the player lets its buttons go.
void LetGoOfMouse();
// Passes on to the gamepad in use what the game makes the player feel.
void Vibrate();
// Locks, hides or frees the pointer as the game wants it.
void ShowCursor(SDL_Window& window);
// Lets the system's input method work while a text is typed.
void ShowTextInput(int height);

} // namespace Engine::SystemInput
