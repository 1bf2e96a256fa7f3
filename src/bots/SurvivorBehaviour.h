#pragma once

#include "bots/AbstractBehaviour.h"

namespace Game {
class AbstractBox;
}

namespace Game::AI {

// Fights beside the players against a crowd: it keeps its face to the nearest enemy and its feet out of reach, helps
// those who have fallen, and looks into the boxes or walks about when nobody is left.
class SurvivorBehaviour : public AbstractBehaviour {
    REFLECTED(SurvivorBehaviour)

public:
    void UpdateLogic() override;

private:
    struct Surroundings {
        Game::Character* nearestEnemy = nullptr;
        float enemyDistance = 0;
        int closeEnemies = 0;
        Game::Character* fallenFriend = nullptr;
    };
    Surroundings LookAround() const;
    // Blows at those who come too near keep it from reloading what it holds; what it doesn't hold is loaded meanwhile.
    bool IsOtherWeaponBetter() const;
    // Who helps can't defend himself.
    bool DaresToHelp(const Surroundings& around) const;
    // One that the players don't need; null when they need all. Bots find nothing in them.
    const AbstractBox* FindBox() const;
    // The next step of its way about the middle, with a rest now and then.
    Engine::Vector3 Stroll();
    // Where the enemies can't reach it so soon.
    Engine::Vector3 FindSafePlace() const;
    void Move(const Engine::Vector3& goal, const Engine::Vector3& lookAt) const;

    // Metres.
    float _safeDistance = 7;
    float _helpDistance = 4; // it turns its back only when no enemy is so near
    float _stepLength = 3;
    float _strollRadius = 6;

    // With this share of its health it helps although so many are near.
    float _helpHealth = 0.5f;
    int _bearableEnemies = 0;

    Grid::Node* _strollGoal = nullptr;
    GameTime _nextStroll;
    Engine::Ref<const Game::Character> _enemy; // the nearest one of late
};

} // namespace Game::AI
