#pragma once

namespace Game::UI {

// For what goes through its own choices by keys, in each frame in which it listens: the same keys don't select or press
// anything else. A popup that lies above it still gets them.
void UseOwnKeys();

} // namespace Game::UI
