#pragma once

#include "bots/Grid.h"

namespace Game {
class Character;
struct PlayerActionInput;
} // namespace Game

namespace Game::AI {

// The mind of a bot. In its turn it looks around and gives its character input, as a player's device would.
class AbstractBehaviour : public Engine::Component {
    REFLECTED(AbstractBehaviour)

public:
    virtual void UpdateLogic() = 0;
    // Of a car, from a gun or out of a dance in which its player has left it.
    bool WantsToGetOut() const;

    Game::Character* Character = nullptr;
    Grid::NodePositionType InitDirection = Grid::NodePositionType::Any; // where it goes first

protected:
    // Presses what the character's abilities themselves think should be used now, and takes the weapon that shoots by
    // itself.
    PlayerActionInput ChooseEquipment(const Game::Character* target, bool withDash) const;
    // Whatever their heights.
    static float FlatDistance(const Engine::Vector3& a, const Engine::Vector3& b);
    // The heading of a point seen from the character, in degrees within [0, 360].
    float HeadingTo(const Engine::Vector3& point) const;
    // Where to turn on the way there, around what stands between. Whoever is a square away or nearer goes straight: the
    // goal needn't lie in the middle of its square.
    Engine::Vector3 NextStepTo(const Engine::Vector3& goal) const;
    // Where the target seems to be for one whose aim is off by an angle within the range.
    Engine::Vector3 MissedPosition(const Engine::Vector3& target, float leastError, float greatestError) const;
};

} // namespace Game::AI
