#pragma once

#include "engine/base/Function.h"

namespace Game::UI {

// For what comes by itself and wants an answer: over a match, whatever he presses there would give it. In the menu it
// comes at once.
void OnceInMenu(const Engine::Action<>& ask);

} // namespace Game::UI
