#pragma once

#include "bots/utility/AIAction.h"
#include "engine/scene/Component.h"

namespace Game::AI {

// Decides one side of a bot's behaviour, such as its movement: of its actions, the most useful one now.
class AIAgent : public Engine::Component {
    REFLECTED(AIAgent)

public:
    // The container is shared with the bot's other agents and must outlive them.
    void Init(AIPropertiesContainer& container);
    void UpdateAgent();
    // As last evaluated; 0 without such an action.
    float GetActionScore(AIAction::Type type) const;

    AIAction* TopAction = nullptr;
    bool ActionIsNew = false;

private:
    std::vector<AIAction*> _actions;
    AIPropertiesContainer* _propertiesContainer = nullptr;
};

} // namespace Game::AI
