#pragma once

#include "ui/shop/RewardGridScreen.h"

namespace Engine {
class UIText;
}

namespace Game::UI {

class FillBar;

// The square of rewards that is on.
class RewardSquareScreen : public RewardGridScreen {
    REFLECTED(RewardSquareScreen)

public:
    // The first time after its last cell, it tells what comes next.
    void Enable(const EnableSate& state) override;
    void OnDataChanged() override;

protected:
    std::string Title() const override;
    int TimeLeft() const override;
    std::vector<RewardCellData> Cells() const override;
    void OnRulesClick() override;
    // Into a corner.
    Engine::Vector2 ScrollPositionFor(Engine::Vector2 middle, Engine::Vector2 grid,
                                      Engine::Vector2 view) const override;

private:
    static void TellOfCompletion();

    std::vector<Engine::UIText*> _rowPriceLabels; // what each cell of the row costs
    float _isRightThreshold = 0.5f, _isBottomThreshold = 0.7f;
};

// The levels that open for who has the whole square.
class RewardSquareSpecialScreen : public RewardGridScreen {
    REFLECTED(RewardSquareSpecialScreen)

public:
    void Disable() override;

protected:
    std::string Title() const override;
    int TimeLeft() const override;
    std::vector<RewardCellData> Cells() const override;
    void OnPicked(int key) override;

private:
    FillBar* _levelBar = nullptr; // how far the player is to the picked level
};

} // namespace Game::UI
