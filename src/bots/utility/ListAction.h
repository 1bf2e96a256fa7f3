#pragma once

#include "bots/utility/AIAction.h"
#include "engine/math/Color.h"

#include <string>
#include <vector>

namespace Game::AI {

class AIAgent;

// A reason of an action, as the view of a bot's mind writes it.
struct ListProperty {
    std::string Label() const;

    AIPropertyType propertyType{};
    float propertyScore = 0; // weighted
    Engine::Color propertyColor = Engine::Color::White();
};

// An action of an agent in that view. It weighs it anew, with what its bot knows now.
class ListAction {
public:
    ListAction(AIAction& action, const AIAgent& agent) : _action(&action), _agent(&agent) {}

    bool Enable() const { return _action->Enable(); }
    AIAction::Type ActionType() const { return _action->ActionType(); }
    float ActionInertia() const { return _action->ActionInertia(); }
    // With the inertia of what the agent does.
    float Score() const { return _score; }
    bool IsSelected() const { return _isSelected; }
    const std::vector<ListProperty>& Properties() const { return _properties; }
    std::string Label() const;
    Engine::Color Color() const { return _isSelected ? Engine::Color(1, 0, 0, 1) : Engine::Color(0, 0, 1, 1); }

    float Evaluate(const AIPropertiesContainer& container);

private:
    AIAction* _action;
    const AIAgent* _agent;
    std::vector<ListProperty> _properties;
    float _score = 0;
    bool _isSelected = false;
};

} // namespace Game::AI
