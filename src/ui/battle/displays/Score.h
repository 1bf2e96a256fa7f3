#pragma once

#include "engine/math/AnimationCurve.h"
#include "ui/battle/displays/ModeDisplayHolder.h"

namespace Engine {
class UIImage;
class UIText;
} // namespace Engine

namespace Game {
class DeathmatchGameLogic;
}

namespace Game::UI::GameScreenComponents {

// Shows how a mode stands.
class AbstractScoresDisplay : public Engine::Component {
    REFLECTED(AbstractScoresDisplay)

public:
    virtual void Initialize(Character* target) = 0;
    virtual void ManualUpdate(Character& target) = 0;
    virtual void UpdateParent(Engine::RectTransform& inGameGroup) {}
    virtual void ResetParent() {}

protected:
    AbstractScoresDisplay() = default;
};

// Lets one side of the scores flash. The border stays until the side loses what made it flash.
class ScoreBlinker : public Engine::Component {
    REFLECTED(ScoreBlinker)

public:
    void Blink();
    void ActivateBorder() { SetBorder(true); }
    void ResetBorderState() { SetBorder(false); }
    void ResetToDefaults();
    void OnScreenEnable() { ResetToDefaults(); }
    void OnScreenDisable() { ResetToDefaults(); }

private:
    void SetBorder(bool isActive);
    Engine::Routine BlinkRoutine();

    Engine::UIImage* _blinkImage = nullptr;
    Engine::SceneObject* _borderEffect = nullptr;
    float _blinkTime = 0.65f; // seconds

    bool _isBorderEffecActive = false;
};

// A number that runs to its new value.
class CountUp {
public:
    explicit CountUp(int value = 0) : _shown(value), _from(value), _to(value) {}

    // The number for this frame. A change starts from what is shown.
    int Update(int value, float seconds);
    // 0 to 1.
    float Share() const { return _share; }

private:
    int _shown, _from, _to;
    float _share = 1;
};

// The points of two teams. Those of the player's own side stand first.
class DefaultScoresDisplay : public AbstractScoresDisplay {
    REFLECTED(DefaultScoresDisplay)

public:
    struct ScoreElement {
        REFLECTED_RECORD(ScoreElement)
        Engine::UIText* score = nullptr;
        Engine::RectTransform* scoreRectTransform = nullptr;
        float changeTime = 0.5f; // seconds
        int fontSizeStandard = 30;
        int fontSizeMax = 36;
        Engine::Vector2 bagPosition;          // where the bag stands on this side
        Engine::UIImage* lock = nullptr;      // there, while only the bag brings points; may be missing
        Engine::AnimationCurve fontSizeCurve; // over the change
        ScoreBlinker* scoreBlinker = nullptr;
    };

    void Initialize(Character* target) override;
    void ManualUpdate(Character& target) override;

protected:
    virtual std::string LabelOf(int score) const;

private:
    void Show(const ScoreElement& element, CountUp& count, int score) const;
    void OnObjectiveTickScore(TeamId team) { _lastObjectiveScoreTickTeamId = team; }
    void OnObjectiveLost(TeamId);
    void ShowMoneyCase(const DeathmatchGameLogic& logic, TeamId viewer);

    ScoreElement _allyScoreElement, _enemyScoreElement;
    Engine::RectTransform* _bag = nullptr; // on the side that has the money case; may be missing

    TeamId _lastObjectiveScoreTickTeamId = TeamId::NONE; // not shown yet

    CountUp _allyScore, _enemyScore;
};

// Where everybody fights for himself: the player's own eliminations, and in which place they put him.
class FreeForAllScoresDisplay : public AbstractScoresDisplay {
    REFLECTED(FreeForAllScoresDisplay)

public:
    void Initialize(Character*) override {}
    void ManualUpdate(Character& target) override;

private:
    Engine::UIText* _eliminationsLabel = nullptr;
    Engine::UIText* _placeLabel = nullptr;
    Engine::SceneObject* _goal = nullptr; // what it is all about, as the match begins
};

// Holds the display of the mode, while there is somebody to see it.
class Score : public ModeDisplayHolder<AbstractScoresDisplay> {
    REFLECTED(Score)

public:
    void SetCustomScoresDisplay(const AbstractScoresDisplay& displayTemplate) { SetDisplay(displayTemplate); }

    void OnScreenEnable(Character* target) override;
    void LateUpdateComponent(Character* target, bool immediately) override;

protected:
    const AbstractScoresDisplay* FindTemplate(MissionType mission) const override;
    void Initialize(AbstractScoresDisplay& display) override { display.Initialize(_lastTarget.Get()); }
    void Drive(AbstractScoresDisplay& display, Character* target, bool immediately) override;
    void Release(AbstractScoresDisplay& display) override { display.ResetParent(); }

private:
    Engine::RectTransform* _inGameGroupParent = nullptr;

    Engine::Ref<Character> _lastTarget;
};

} // namespace Game::UI::GameScreenComponents
