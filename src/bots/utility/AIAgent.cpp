/*
 * Picks the best scoring action and holds on to it until another one beats it. Init registers the
 * properties that the actions ask about and must come before UpdateAgent, which uses the container
 * pointer without checking it. The container's properties need evaluating before each update, or
 * the scores describe an earlier moment.
 */
#include "bots/utility/AIAgent.h"

namespace Game::AI {

REFLECT(AIAgent, Engine::Component, FIELD(_actions))

void AIAgent::Init(AIPropertiesContainer& container) {
    _propertiesContainer = &container;
    for (const AIAction* action : _actions)
        for (const AIConsideration& consideration : action->Considerations())
            container.AddAIProperty(consideration._propertyType);
}

void AIAgent::UpdateAgent() {
    const AIAction* previous = TopAction;
    // Inertia is a lead that rivals must exceed: with a score of 0.5 and inertia of 0.25, another
    // action needs more than 0.75.
    float best = TopAction ? TopAction->Evaluate(*_propertiesContainer) + TopAction->ActionInertia() : 0;
    for (AIAction* action : _actions) {
        if (!action->Enable() || action == TopAction)
            continue;
        const float score = action->Evaluate(*_propertiesContainer);
        if (best < score) {
            best = score;
            TopAction = action;
        }
    }
    ActionIsNew = TopAction != previous;
}

float AIAgent::GetActionScore(AIAction::Type type) const {
    for (const AIAction* action : _actions)
        if (action->ActionType() == type)
            return action->Score();
    return 0;
}

void AIAgent::InitializeListActions() {
    for (AIAction* action : _actions)
        _listActions.emplace_back(*action, *this);
}

const std::vector<ListAction>& AIAgent::EvaluateListActions() {
    if (!_propertiesContainer)
        return _listActions;
    if (_listActions.empty())
        InitializeListActions();
    for (ListAction& action : _listActions)
        action.Evaluate(*_propertiesContainer);
    return _listActions;
}

} // namespace Game::AI
