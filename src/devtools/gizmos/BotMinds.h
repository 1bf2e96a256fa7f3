#pragma once

#include "engine/math/Color.h"
#include "engine/object/Ref.h"
#include "engine/scene/Component.h"

#include <vector>

namespace Engine {
class UIText;
}

namespace Game::AI {

class UtilityAIBehaviour;

// What a bot weighs, written above him: each of his actions, and the reasons for the ones that he chose.
class AIDebugger : public Engine::Component {
    REFLECTED(AIDebugger)

public:
    void Show(UtilityAIBehaviour& bot, const Engine::Transform& eye);
    bool IsOf(const UtilityAIBehaviour& bot) const { return _bot == &bot; }
    bool HasBot() const { return static_cast<bool>(_bot); }

    void Awake() override;

private:
    Engine::UIText* _label = nullptr;
    int _fontSize = 20;
    Engine::Color _textColor = Engine::Color::Black();
    float _verticalTextOffset = 2.4f; // metres above his feet

    Engine::Ref<UtilityAIBehaviour> _bot;
};

// Gives every bot in the scenes such a label.
class BotMinds : public Engine::Component {
    REFLECTED(BotMinds)

public:
    void LateUpdate() override;

private:
    std::vector<Engine::Ref<AIDebugger>> _labels;
};

} // namespace Game::AI
