#pragma once

#include "ui/battle/results/ResultScreen.h"

namespace Game::UI {

class GameResultRewardsView;

// Comes before the results of a match that earned something: presents the rewards, then lets the player go on.
class FakeGameResultScreen : public ResultScreen {
    REFLECTED(FakeGameResultScreen)

public:
    using ResultScreen::Init;
    void Init(const Meta::MatchDoneEvent& match) override;
    void MandatoryInit() override;
    void Enable(const EnableSate& state) override;
    void UpdateScreen() override;
    void Disable() override;

private:
    void OnRewardsViewDone();
    void OnContinueButtonClick();

    GameResultRewardsView* _rewardsView = nullptr;
    Engine::Button* _continueButton = nullptr; // there once all is presented
};

} // namespace Game::UI
