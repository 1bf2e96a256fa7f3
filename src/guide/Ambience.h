#pragma once

#include <cstdint>

namespace Game::UI {

// What is heard and seen behind a screen.
enum class AmbientMusic : std::int32_t { None = 0, MenuMusic = 1, MatchmakingMusic = 2 };
enum class BackgroundEffect : std::int32_t {
    None = 0,
    UISmoke = 1,
    GameScreen = 2,
    KitOpeningBackground = 3,
    UISnow = 4
};

} // namespace Game::UI
