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

class KitRewardScrollItemView;
class QuestCardScrollItemView;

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
    float _sendRequestTime = 2, _sendRequestDelay = 0.3f; // seconds, here and below
    float _displayErrorTime = 3;
    Engine::AnimationCurve _blinkCurve = Engine::AnimationCurve::Linear(0, 1, 1, 0);
    float _repeatPeriod = 1;
    Utils::AudioClipPlayer* _errorClip = nullptr;
    Utils::AudioClipPlayer* _acceptClip = nullptr;

    State _state = State::Timer;
    float _stateTimer = 0;
    std::string _secretString;
    bool _isDefused = false;
};

// A key of the pad, which works once its quest is done. One without a number shows what its quest brings.
class EasterBombButtonView : public Engine::Component {
    REFLECTED(EasterBombButtonView)

public:
    void SetData(QuestData& quest, int number);
    void UpdateView(const QuestData* selected);

    QuestData* Quest() const { return _quest; }
    int Number() const { return _number; }
    bool IsQuestDone() const;

    Engine::Button* button = nullptr;

private:
    CustomText* _label = nullptr;
    KitRewardScrollItemView* _contentView = nullptr;
    Engine::UIImage* _backgroundImage = nullptr;
    Engine::Color _enabledColor = Engine::Color::White();
    Engine::Color _disabledColor = Engine::Color::White();
    Engine::SceneObject* _selectedImage = nullptr;
    Engine::SceneObject* _alert = nullptr; // its quest's reward waits
    Engine::SceneObject* _completed = nullptr;

    QuestData* _quest = nullptr;
    int _number = 0;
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

private:
    void OnButtonClicked(const EasterBombButtonView& key);
    QuestData* FirstReadyQuest() const;
    void UpdateView();

    std::vector<ButtonData> _bombData;
    BombTimerView* _bombTimerView = nullptr;
    QuestCardScrollItemView* _questView = nullptr; // of the key that was pressed last

    QuestData* _selected = nullptr;
};

} // namespace Game::UI
