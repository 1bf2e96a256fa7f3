#pragma once

namespace Game::UI {

// For what goes through its own choices by keys, in each frame in which it listens: the same keys don't select or press
// anything else. False while a popup lies above it, or in a match a message is open, which gets them until it closes.
bool UseOwnKeys();

} // namespace Game::UI
