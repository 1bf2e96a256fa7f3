#pragma once

#include "engine/math/Vector.h"

namespace Game {
class Character;
}

namespace Game::AI {

// What bots ask about characters, of which any may be none.
class CharacterExtensions {
public:
    static bool IsValidTarget(const Character* character);
    // Neither seen nor marked.
    static bool IsFullyInvisible(const Character* character);
    // Bots don't choose him by themselves.
    static bool IsTargetIgnored(const Character* character);
    // The share of the whole health; 0 for one who is no valid target.
    static float HealthNormalized(const Character* character);
    // Endless to one who is no valid target.
    static float DistanceTo(const Character& character, const Character* target);
    static float DistanceTo(const Character& character, const Engine::Vector3& position);
    // Whether the other one is within the reach of the weapon in hand, with nothing between.
    static bool CanSee(const Character& character, const Character* other);
    // Whether nothing stands between the other one and whoever would stand there.
    static bool IsInSight(const Engine::Vector3& place, const Character& other);
    // How well the weapon in hand does at the target's distance; 0 beyond its reach.
    static float WeaponEffectivness(const Character& character, const Character* target);
};

} // namespace Game::AI
