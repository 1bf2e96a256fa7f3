#pragma once

#include <string>

namespace Engine {
class Sprite;
}

namespace Game {
class Character;
struct ImpactDealer;
} // namespace Game

namespace Game::UI {

// By what somebody died, as far as that is known here.
struct DeathCause {
    static DeathCause Of(const ImpactDealer& dealer, const Character* victim);

    Engine::Sprite* sprite = nullptr;
    std::string name;   // none of a gun
    bool isGun = false; // that the dealer carries
    bool isSecondary = false;
};

} // namespace Game::UI
