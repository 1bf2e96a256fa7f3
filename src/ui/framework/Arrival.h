#pragma once

#include "engine/base/Function.h"

namespace Game::UI {

class AbstractScreen;

// For what a screen opens by itself: nothing opens while screens change, so it waits until the player is there. Whoever
// has gone on by then doesn't see it.
void OnceArrived(const AbstractScreen& screen, const Engine::Action<>& open);

// After a step that may have been refused, as where it leads needs a connection. What a match still had to show is over
// then.
void GoToStartInstead();

} // namespace Game::UI
