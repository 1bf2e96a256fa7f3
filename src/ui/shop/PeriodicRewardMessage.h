#pragma once

#include "engine/math/Vector.h"
#include "ui/popups/PopupMessage.h"

namespace Engine {
class Graphic;
class UIImage;
class UIText;
} // namespace Engine

namespace Game {
class PeriodicReward;
}

namespace Game::UI {

// What the player's division pays him again and again, and how much more it is with the club pass.
class PeriodicRewardMessage : public SimplePopupMessage {
    REFLECTED(PeriodicRewardMessage)

public:
    static void Open(const PeriodicReward& reward, const Engine::Action<>& claim);

    void OnInit() override;
    void Enable() override;
    bool IsOver() const override;

private:
    void UpdateVisual();
    void Claim();

    Engine::UIImage* _currentRankImage = nullptr;
    Engine::UIImage* _rankGradient = nullptr; // in the metal of the division
    Engine::UIText* _currentRankRewardCommonLabel = nullptr;
    Engine::UIText* _currentRankRewardPremiumLabel = nullptr;
    Engine::Button* _leftButton = nullptr; // claims it
    Engine::Graphic* _leftButtonBg = nullptr;
    Engine::Button* _rightButton = nullptr; // leads to the club pass
    Engine::Graphic* _dialogBorder = nullptr;

    const PeriodicReward* _reward = nullptr;
    Engine::Vector2 _leftButtonInitialPosition;
    Engine::Action<> _claim; // none once it is claimed
};

} // namespace Game::UI
