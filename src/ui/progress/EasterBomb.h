#pragma once

#include "engine/math/AnimationCurve.h"
#include "progression/quests/QuestsPoolData.h"
#include "ui/progress/EventScreen.h"

namespace Engine {
class UIImage;
}

namespace Utils {
class AudioClipPlayer;
}

namespace Game::UI {

class EventLeaderboardMilestoneView;
class KitRewardScrollItemView;
class QuestCardScrollItemView;
class SpendRewardView;

// Counts down to the end of the event, until the player types a code. A while after the last digit the code is sent.
class BombTimerView : public AbstractScreenView {
    REFLECTED(BombTimerView)

public:
    void InputNumber(int number);
    void SetDefused(bool isDefused);

protected:
    void OnParentEnable(const EnableSate& state) override;
    void OnParentUpdate() override;

private:
    enum class State { Timer, Input, Processing, DisplayError };

    void ResetTimer();
    void DisplayError();
    void SendSecret();
    void SetProgress(float progress); // up to 1
    void SetAlpha(float alpha);

    std::vector<Engine::UIImage*> _progressbar; // its parts, in order
    CustomText* _timerLabel = nullptr;
    int _maxStringLength = 10;
    int _minStringLengthForRequest = 2;
    float _sendRequestTime = 2, _sendRequestDelay = 0.3f; // seconds
    float _displayErrorTime = 3;                          // seconds
    Engine::AnimationCurve _blinkCurve = Engine::AnimationCurve::Linear(0, 1, 1, 0);
    float _repeatPeriod = 1; // seconds
    Utils::AudioClipPlayer* _errorClip = nullptr;
    Utils::AudioClipPlayer* _acceptClip = nullptr;

    State _state = State::Timer;
    float _stateTimer = 0;
    std::string _secretString;
    bool _isDefused = false;
};

// A key of the pad, which works once its quest is done.
class EasterBombButtonView : public Engine::Component {
    REFLECTED(EasterBombButtonView)

public:
    virtual void SetData(QuestId quest, int number) { _quest = quest; }
    // With its screen.
    virtual void SetShown(bool isShown) {}
    void UpdateView(QuestId selected);

    // As the configuration has it now.
    const QuestData* Quest() const;
    bool IsQuestDone() const;

    Engine::Button* button = nullptr;

protected:
    EasterBombButtonView() = default;

private:
    Engine::UIImage* _backgroundImage = nullptr;
    Engine::Color _enabledColor = Engine::Color::White();
    Engine::Color _disabledColor = Engine::Color::White();
    Engine::SceneObject* _selectedImage = nullptr;
    Engine::SceneObject* _alert = nullptr; // its quest's reward waits
    Engine::SceneObject* _completed = nullptr;

    QuestId _quest = 0;
};

// Types its digit.
class NumpadButton : public EasterBombButtonView {
    REFLECTED(NumpadButton)

public:
    void SetData(QuestId quest, int number) override;

private:
    CustomText* _label = nullptr;
    Utils::AudioClipPlayer* _clickSound = nullptr;
    Utils::AudioClipPlayer* _lockedSound = nullptr;
};

// Shows what its quest brings, and types nothing.
class AdditionalRewardButton : public EasterBombButtonView {
    REFLECTED(AdditionalRewardButton)

public:
    void SetShown(bool isShown) override;

private:
    KitRewardScrollItemView* _contentView = nullptr;
};

// A bomb with a pad whose keys are quests.
class EasterBombView : public AbstractEventScreenView {
    REFLECTED(EasterBombView)

public:
    struct ButtonData {
        REFLECTED_RECORD(ButtonData)

        QuestId questId = 0;
        int buttonNumber = 0; // none at 0
        EasterBombButtonView* bombButton = nullptr;
    };

    void SetData(const Game::EventData& event, const ScheduleConfig::TimeBounds& bounds) override;

protected:
    void OnInit(IViewRoot* topParent) override;
    void OnParentEnable(const EnableSate& state) override;
    void OnParentDisable() override;

private:
    void OnButtonClicked(const ButtonData& key);
    // The quest that opens the key is there.
    Engine::Routine Highlight();
    QuestId FirstReadyQuest() const;
    void UpdateView();

    std::vector<ButtonData> _bombData;
    BombTimerView* _bombTimerView = nullptr;
    QuestCardScrollItemView* _questView = nullptr; // of the key that was pressed last
    Engine::SceneObject* _highlightEffect = nullptr;

    QuestId _selected = 0; // 0 before it is shown
};

// The page of an event with a bomb, with all that the event's currency brings besides.
class EasterEventScreenView : public MainEventScreenView {
    REFLECTED(EasterEventScreenView)

public:
    void SetData(const Game::EventData& event, const ScheduleConfig::TimeBounds& bounds) override;

private:
    EventLeaderboardMilestoneView* _eventLeaderboardMilestoneView = nullptr; // the quests of the third pool
    SpendRewardView* _spendRewardView = nullptr;
};

} // namespace Game::UI
