#pragma once

#include "account/KitReward.h"
#include "engine/routine/Routine.h"
#include "ui/battle/results/ResultScreen.h"

namespace Engine {
class UIText;
}

namespace Game {

class RouletteData;

namespace UI {

class CustomCanvasGroup;
class GameResultRewardsView;
class LocalizationText;
class Roulette;

// Comes before the results of a match that earned something: presents the rewards, lets the roulette turn to what the
// server decided, opens what it won, and then lets the player go on.
class FakeGameResultScreen : public ResultScreen {
    REFLECTED(FakeGameResultScreen)

public:
    using ResultScreen::Init;
    void Init(const Meta::MatchDoneEvent& match) override;
    // Whatever still turns is over.
    void TryToReset();
    void Init() override;
    void Enable(const EnableSate& state) override;
    void UpdateScreen() override;
    void Disable() override;
    void OnBackButtonClicked() override; // leads on, as its button does once that is there

private:
    Engine::Routine EndWithoutPlayer();
    void OnRewardsViewDone();
    Engine::Routine ShowRoulette();
    void OnCircleDone(int index);
    Engine::Routine ShowRouletteReward(int index);
    std::int64_t TotalWith(std::size_t wheels) const;
    void OnRouletteDone();
    void TryToEnableVideoAdsButton() const;
    void OnVideoRewardsButton();
    // The roulette has turned once more, for an advertisement.
    void VideoAdsShown(Data::RouletteId rouletteId, const std::vector<Meta::RouletteResult>& results);
    void TryToAskForRating() const;
    void OnContinueButtonClick();
    void PlayAgain();
    void ReadEnergy();
    void UpdateTimer();
    void UpdateRoulettePosition() const;

    GameResultRewardsView* _rewardsView = nullptr;
    CustomCanvasGroup* _continueButtonGroup = nullptr; // there once all is presented
    Engine::Button* _continueButton = nullptr;
    Engine::Button* _playAgainButton = nullptr; // beside it, for who has read enough
    Roulette* _roulette = nullptr;
    float _rouletteRewardDelay = 0; // seconds between a success and its reward
    CustomCanvasGroup* _videoAdsGroup = nullptr;
    Engine::Button* _videoAdsButton = nullptr;
    Engine::SceneObject* _rouletteChargeGroup = nullptr; // how many spins are left; only with wheels
    // Two ways to name the spins that are left, of which a test finds out which is understood.
    Engine::UIText* _rouletteChargeLabel = nullptr;
    Engine::SceneObject* _oldRouletteChargeGroup = nullptr;
    LocalizationText* _chargeUseLabel = nullptr; // what a spin brings, or that there was none
    CustomCanvasGroup* _timerGroup = nullptr;    // until the next spin
    Engine::UIText* _timerLabel = nullptr;

    const RouletteData* _rouletteData = nullptr;
    std::vector<Meta::RouletteResult> _rouletteResults;
    std::vector<KitReward> _prizes; // of the wheels that have won since the last crate was opened
    int _crates = 0;                // that they fill
    bool _videoAdsShown = false;
    double _energyTime = 0; // Unix time at which a spin comes back; 0 when none is missing
};

} // namespace UI
} // namespace Game
