#pragma once

#include "ui/battle/GameScreenComponent.h"

namespace Engine {
class UIText;
}

namespace Game::UI {
class CustomCanvasGroup;
}

namespace Game::UI::GameScreenComponents {

// Counts the seconds until the player is back.
class RespawnInfo : public GameScreenComponent {
    REFLECTED(RespawnInfo)

public:
    void OnScreenEnable(Character* target) override;
    void LateUpdateComponent(Character* target, bool immediately) override;
    void OnGameOver() override { _gameOver = true; }

private:
    bool IsWanted() const;

    float _showDelay = 1; // seconds after the death
    CustomCanvasGroup* _canvasGroup = nullptr;
    Engine::UIText* _respawnDelayLabel = nullptr;

    bool _gameOver = false;
    float _timer = 0; // seconds for which it has been wanted
};

} // namespace Game::UI::GameScreenComponents
