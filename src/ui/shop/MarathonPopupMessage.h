#pragma once

#include "ui/framework/ScreenView.h"
#include "ui/popups/PopupMessage.h"

namespace Game::UI {

class FormattedTimer;
class KitContentView;
class LocalizationText;
class MultiFillBar;
class RewardCellView;

// The days of the marathon that is on. Each has a reward, one a day.
class MarathonPopupMessage : public SimplePopupMessage {
    REFLECTED(MarathonPopupMessage)

public:
    // The running marathon's own, also over another popup: the player has asked for it.
    static void Open();
    // By itself, unless he has seen it since that day's reward is ready.
    static bool ShowNewDay();

    bool HasOccasion() const override;
    void OnInit() override;
    void UpdatePopup() override;

protected:
    void OnDataSet() override { UpdateDays(); }
    void OnHideRoutineFinish() override;

private:
    void UpdateDays();
    void UpdateNextRewardLabel();
    void LookInto(std::size_t day);
    void Claim();

    std::vector<RewardCellView*> _days;
    Engine::Button* _claimButton = nullptr; // closes it as long as there is nothing
    LocalizationText* _claimButtonLabel = nullptr;
    Engine::SceneObject* _claimButtonFX = nullptr; // while there is something
    Engine::UIText* _timerLabel = nullptr;         // until the next one
    Engine::UIText* _nextRewardLabel = nullptr;

    int _shownTime = -1;
    bool _isDue = false;
};

// How far the player is in the marathon, and what comes next.
class MarathonTimerView : public AbstractScreenView {
    REFLECTED(MarathonTimerView)

protected:
    void OnInit(IViewRoot* topParent) override;
    void OnParentEnable(const EnableSate& state) override;
    void OnParentDisable() override;
    void OnParentUpdate() override;

private:
    void UpdateView();

    MultiFillBar* _weekFillBar = nullptr;
    FormattedTimer* _timer = nullptr;
    KitContentView* _kitContentView = nullptr;
    Engine::SceneObject* _completedMarathonGroup = nullptr;
    Engine::SceneObject* _readyGroup = nullptr; // there is something to claim
    Engine::Button* _button = nullptr;
};

} // namespace Game::UI
