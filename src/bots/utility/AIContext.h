#pragma once

#include "battle_net/GameTime.h"
#include "engine/math/Vector.h"

#include <optional>

namespace Game {
class AbstractActivationPoint;
class Character;
} // namespace Game

namespace Game::AI {

// How a bot sees the match in its turn. Characters may be none.
struct AIContext {
    bool HasBag() const { return bagCarier && bagCarier == owner; }
    std::string DebugInfo() const;

    Character* owner = nullptr;
    Character* attackTarget = nullptr;   // at whom it aims right now
    Character* selectedEnemy = nullptr;  // whom it chose to fight
    Character* potentialEnemy = nullptr; // the nearest other one
    Character* bagCarier = nullptr;
    bool objectiveIsActive = false;
    Engine::Vector3 objectivePosition;
    Engine::Vector3 respawnPosition; // one of its team's
    std::optional<Engine::Vector3> destination;
    bool objectiveIsReachable = false;
    int gangScore = 0;
    int swatScore = 0;
    float scanRadius = 0; // the distance that counts as 1
    float aggression = 0;
    float checkRandomTime = 0; // seconds between two random numbers
    bool isStupid = false;
    std::optional<Engine::Vector3> secondaryObjectivePosition;
    AbstractActivationPoint* controlPoint = nullptr; // the one that it chose to hold
    GameTime controlPointUpdateTime;                 // of the next choice
    GameTime fightUpdateTime;                        // of the next choice among the places where others fight
};

} // namespace Game::AI
