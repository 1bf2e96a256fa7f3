#pragma once

#include "battle/events/DanceFloor.h"
#include "ui/battle/GameScreenComponent.h"

namespace Engine {
class RectTransform;
class UIImage;
} // namespace Engine

namespace Game::UI {
class CustomCanvasGroup;
}

namespace Game::UI::GameScreenComponents {

using ComboTracker = CharacterLogic::DancerLogic::ComboTracker;

// One taunt of a combo: done, danced now, or still to be found out.
class DanceComboElement : public Engine::Component {
    REFLECTED(DanceComboElement)

public:
    void SetData(Data::HeroEmotionId taunt, bool isVisible, bool isCompleted);
    void SetProggress(float value);
    void ShowFailed();
    void SetActive(bool isActive);

private:
    void ShowSuccess();

    Engine::UIImage* _backgroundImage = nullptr;
    Engine::UIImage* _tauntIcon = nullptr;
    Engine::SceneObject* _questionMark = nullptr;
    Engine::UIImage* _progressIndicatorImage = nullptr;
    Engine::UIImage* _failedImage = nullptr;
    Engine::UIImage* _completedImage = nullptr;
    Engine::SceneObject* _danceSuccessEffect = nullptr;
    Engine::SceneObject* _danceFailedEffect = nullptr;
    CustomCanvasGroup* _canvasGroup = nullptr;
};

// The taunts of the combo that the player dances, and those that come after it once he has found them out.
class DanceComboView : public Engine::Component {
    REFLECTED(DanceComboView)

public:
    using DanceCombo = GameplayEventDanceFloorData::DanceCombo;

    void SetActive(bool isActive);
    void SetData(const DanceCombo& combo, const ComboTracker& tracker);
    void UpdateCurrentCombo(const ComboTracker& tracker, float timeLeftRatio);
    void ShowFailed(int index);
    // While the next taunt is chosen, the wheel of emotions takes the middle.
    void MakeRoom(bool isWheelShown) const;

private:
    DanceComboElement* ElementAt(int index) const;

    Engine::RectTransform* _root = nullptr;
    CustomCanvasGroup* _canvasGroup = nullptr;
    DanceComboElement* _danceComboElementTemplate = nullptr;
    std::vector<DanceComboElement*> _comboElements;
};

// Shows how the player's combo on the dance floor goes.
class DanceBattleHud : public GameScreenComponent {
    REFLECTED(DanceBattleHud)

public:
    void OnScreenEnable(Character* target) override;
    void LateUpdateComponent(Character* target, bool immediately) override;
    void OnScreenDisable() override;

private:
    // What was shown last.
    struct Seen {
        bool operator==(const Seen&) const = default;

        int comboId = 0;
        int index = 0;
        int maxDancedIndex = -1;
        ComboTracker::State state = ComboTracker::State::None;
    };

    void ChangeCombo(const ComboTracker& tracker);
    void EndCombo(const ComboTracker& tracker);
    Engine::Routine ShowLater(bool isShown, float delay);

    DanceComboView* _danceComboView = nullptr;
    Engine::SceneObject* _comboSuccessEffect = nullptr;
    float _comboHideDelay = 3; // seconds
    Utils::AudioClipPlayer* _danceFinishedClip = nullptr;
    Utils::AudioClipPlayer* _danceFailedClip = nullptr;
    Utils::AudioClipPlayer* _comboCompleteClip = nullptr;
    const GameplayEventDanceFloorData* _danceFloorConfig = nullptr; // none in other matches
    Engine::Ref<Character> _target;
    Seen _seen;
    bool _showingCompletedCombo = false;
    bool _playedFinishedSound = false;
};

} // namespace Game::UI::GameScreenComponents
