#include "bots/utility/ListAction.h"

#include "bots/utility/AIAgent.h"
#include "engine/base/Format.h"
#include "engine/reflect/Reflect.h"

namespace Game::AI {

std::string ListProperty::Label() const {
    return Engine::Format("{0:0.00} - {1}", propertyScore, Engine::EnumName(propertyType));
}

std::string ListAction::Label() const {
    return Engine::Format("{0} - {1:0.00}", Engine::EnumName(ActionType()), _score);
}

float ListAction::Evaluate(const AIPropertiesContainer& container) {
    const AIAction::EvaluationData& data = _action->GetEvaluationData(container);
    _properties.clear();
    for (const AIAction::ConsiderationData& consideration : data.considerations)
        if (consideration.enabled)
            _properties.push_back({consideration.propertyType, consideration.WeightedScore()});
    _isSelected = _agent->TopAction && _agent->TopAction->ActionType() == ActionType();
    _score = data.actionScore + (_isSelected ? ActionInertia() : 0);
    return _score;
}

} // namespace Game::AI
