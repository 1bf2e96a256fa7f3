#pragma once

namespace Game::UI {

// Whoever skips something that tells what a match has brought sees the rest of it quickly, too, without a press for
// each: all but what asks him for a choice. The next match is told at length again.
class Haste {
public:
    static bool IsOn();
    static void Begin();
    static void End();
};

} // namespace Game::UI
