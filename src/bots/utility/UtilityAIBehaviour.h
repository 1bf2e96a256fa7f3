#pragma once

#include "bots/AIConfig.h"
#include "bots/AbstractBehaviour.h"
#include "bots/utility/AIContext.h"
#include "bots/utility/AIProperty.h"

#include <array>
#include <map>

namespace Game::AI {

class AIAgent;
class NavigationManager;
class NavigationPoint;

// The mind of bots in the regular modes. In each turn four agents choose the most useful movement, aim, target and
// special action, and what they chose becomes a waypoint and a point to look at.
class UtilityAIBehaviour : public AbstractBehaviour {
    REFLECTED(UtilityAIBehaviour)

public:
    void UpdateLogic() override;

    const Game::AI::AIContext& AIContext() const { return _context; }
    std::array<AIAgent*, 4> Agents() const {
        return {_movementAiAgent, _aimingAiAgent, _targetingAgent, _specialActionsAgent};
    }
    // The movement and the aim that it chose.
    std::string ToString() const override;

    Grid::Node* CurrentNode = nullptr;

private:
    void Initialize();
    bool IsStupid() const;
    Engine::Vector3 FindRespawnPosition() const;

    void UpdateContext();
    Game::Character* FindPotentialEnemy() const;
    void UpdatePointOfInterest();
    // In the mode with the money case.
    void ChoosePlaceForBag();
    void ChoosePlaceInZone();
    const Game::Character* FindWaitingEnemy();
    // True when it is time again, which then is put off.
    static bool IsPointDue(GameTime& nextTime);
    void SelectTarget();
    void ExecuteMovement();
    // Unless that leads too far away.
    void Chase();
    void MoveAwayFromEnemy();
    const NavigationPoint* FindRefuge(const Game::Character* enemy) const;
    void MoveTo(const Engine::Vector3& position);
    bool IsSittingIdle() const;
    bool WantsToUseContext() const;
    void ExecuteAim();
    void ApplyInput();
    float TurnSpeed() const;
    float Detour() const;

    TeamId OwnTeam() const;
    const Engine::Vector3& OwnPosition() const;

    AIAgent* _movementAiAgent = nullptr;
    AIAgent* _aimingAiAgent = nullptr;
    AIAgent* _targetingAgent = nullptr;
    AIAgent* _specialActionsAgent = nullptr;
    float _inputSmooth = 1;       // change of speed and strafe per second
    float _directionSmooth = 360; // degrees per second

    bool _inited = false;
    AIPropertiesContainer _propertiesContainer;
    Game::AI::AIContext _context;
    std::vector<Engine::Ref<Game::Character>> _enemies;
    std::map<const Game::Character*, std::pair<Engine::Vector3, GameTime>> _places; // of enemies, and since when
    Engine::Vector3 _goalPosition;                                                  // the next waypoint
    Grid::Node* _wayGoal = nullptr;                                                 // where his way leads
    Engine::Vector3 _lookPosition;
    AIConfig::AimSettings _aimSettings;
    GameTime _lookPositionNextUpdate;
    GameTime _nextPointsUpdateTime;
    GameTime _nextRespawnUpdateTime;
    bool _stop = false;
};

} // namespace Game::AI
