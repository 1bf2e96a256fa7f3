#pragma once

#include "bots/utility/ListAction.h"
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

    // For tools: all that it chooses from, weighed anew. Nothing before the bot's first turn.
    const std::vector<ListAction>& EvaluateListActions();

    AIAction* TopAction = nullptr;
    bool ActionIsNew = false;

private:
    void InitializeListActions();

    std::vector<AIAction*> _actions;
    std::vector<ListAction> _listActions; // only once asked for
    AIPropertiesContainer* _propertiesContainer = nullptr;
};

} // namespace Game::AI
