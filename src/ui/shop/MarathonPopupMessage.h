#pragma once

#include "ui/framework/PopupMessage.h"

namespace Game::UI {

class RewardCellView;

// The days of the marathon that is on. Each has a reward, one a day.
class MarathonPopupMessage : public SimplePopupMessage {
    REFLECTED(MarathonPopupMessage)

public:
    bool CanShow() const override;
    void Awake() override;
    void Update() override;

protected:
    void OnDataSet() override { UpdateDays(); }
    void OnHideRoutineFinish() override;

private:
    void UpdateDays();
    void Claim();

    std::vector<RewardCellView*> _days;
    Engine::Button* _claimButton = nullptr;
    Engine::UIText* _timerLabel = nullptr; // until the next one
};

} // namespace Game::UI
