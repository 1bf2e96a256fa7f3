#pragma once

#include "engine/base/Event.h"
#include "engine/scene/Component.h"

namespace Engine {
class Button;
class UIText;
} // namespace Engine

namespace Game::UI {

class CustomCanvasGroup;

// A match against zombies costs a pass. Shows how many the player has, with the button that starts it, or when he gets
// the next one and what it costs now.
class ZombieModePassPanel : public Engine::Component {
    REFLECTED(ZombieModePassPanel)

public:
    // Asks first. The action follows once he has it.
    static void BuyPass(const Engine::Action<>& success);
    // What the button that starts a match says now; empty while it has to wait.
    static std::string PlayText();

    void Enable();
    void UpdateLogic();

    void Awake() override;

    Engine::Event<> OnPlayZombieModeButtonClick;

private:
    // One fades out before the other comes.
    void Switch(bool canPlay, bool immediately);

    CustomCanvasGroup* _playPanelCanvas = nullptr;
    CustomCanvasGroup* _buyPassPanelCanvas = nullptr;
    Engine::UIText* _playButtonLabel = nullptr;
    Engine::UIText* _attemptsCounterLabel = nullptr;
    Engine::Button* _playZombieModeButton = nullptr;
    Engine::SceneObject* _waitForReadyResponceGroup = nullptr;
    Engine::UIText* _newPassTimerLabel = nullptr;
    Engine::UIText* _priceLabel = nullptr;
    Engine::Button* _buyPassButton = nullptr;
};

// The same in one button, for a screen beside the lobby.
class ZombieModePlayButton : public Engine::Component {
    REFLECTED(ZombieModePlayButton)

public:
    void Init();
    void UpdateButton();

    void Awake() override;

private:
    void OnClick();

    Engine::Button* _button = nullptr;
    Engine::UIText* _playButtonLabel = nullptr;
    Engine::UIText* _priceLabel = nullptr;
    CustomCanvasGroup* _playCanvasGroup = nullptr;
    CustomCanvasGroup* _buyCanvasGroup = nullptr;
    Engine::SceneObject* _waitForReadyResponceGroup = nullptr;
};

} // namespace Game::UI
