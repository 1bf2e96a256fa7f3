#pragma once

#include "ui/framework/AbstractScreen.h"

namespace Engine {
class Button;
}

namespace Game {

struct MatchResultsData;

namespace UI {

// Where the player begins: from here he goes into a match, and back here he comes.
class KelmStartScreen : public AbstractScreen {
    REFLECTED(KelmStartScreen)

public:
    void Init() override;
    void Enable(const EnableSate& state) override;
    void OnHomeButtonClicked() override;

private:
    void OnTrainingButtonClick();
    void OnCreditsButtonClick();
    void OnTrainingFinished(const MatchResultsData& result);
    void TellResult();

    Engine::Button* _trainingButton = nullptr;
    Data::LevelId _trainingLevelId;
    Engine::Button* _creditsButton = nullptr;

    std::string _result; // of the last match, until it was told
};

} // namespace UI
} // namespace Game
