#pragma once

#include "ui/battle/results/GameResultTableElement.h"
#include "ui/battle/results/ResultScreen.h"

namespace Game::UI {

class InfiniteScrollContent;

// For matches in which everybody fought alone: who came where. The next one can be entered from here.
class BattleRoyaleResultScreen : public ResultScreen {
    REFLECTED(BattleRoyaleResultScreen)

public:
    void Init(const Meta::MatchDoneEvent& match) override;
    void Init() override;
    void Enable(const EnableSate& state) override;
    void OnDataChanged() override;
    void UpdateScreen() override;
    void OnPlayButtonClicked() override;

protected:
    void ShowMatch() override;

private:
    using Row = BattleRoyaleResultTableElement::BattleRoyaleResultElementData;

    static void OnContinueButtonClick();

    InfiniteScrollContent* _tableContent = nullptr;
    Engine::Button* _playButton = nullptr;
    Engine::Button* _continueButton = nullptr;
    Engine::UIText* _titleLabel = nullptr; // the player's place
    std::vector<Row> _rows;
    bool _isContestOn = false; // that the button leads into again
};

} // namespace Game::UI
