#pragma once

#include "battle/points/AbstractActivationPoint.h"
#include "engine/math/Color.h"
#include "ui/battle/displays/Score.h"

namespace Engine {
class Animator;
}

namespace Game {
class ScorebringerControlPoint;
}

namespace Game::UI {
class CustomCanvasGroup;
}

namespace Game::UI::GameScreenComponents {

class ControlPointsCompassPointer;

// Shows the control points in a row, as the marks over them do.
class ControlScoresDisplay : public AbstractScoresDisplay {
    REFLECTED(ControlScoresDisplay)

public:
    struct ControlPointIndicator {
        REFLECTED_RECORD(ControlPointIndicator)
        Engine::RectTransform* root = nullptr;
        Engine::UIImage* controlPointIcon = nullptr;
        Engine::UIImage* fillImage = nullptr;
        Engine::UIImage* backFillImage = nullptr;
    };

    void Initialize(Character*) override {}
    void ManualUpdate(Character& target) override;

protected:
    const std::vector<ControlPointIndicator>& ControlPointsIndicators() const { return _controlPointsIndicators; }

private:
    Engine::RectTransform* _controlPointsTimerRoot = nullptr;
    Engine::UIText* _controlPointsTimerLabel = nullptr;
    std::vector<ControlPointIndicator> _controlPointsIndicators;
};

// The points that bring a score: who has each of them.
class PointControlScoringStatusDisplay : public Engine::Component {
    REFLECTED(PointControlScoringStatusDisplay)

public:
    struct ControlPointIndicator {
        REFLECTED_RECORD(ControlPointIndicator)
        CustomCanvasGroup* _mainCanvasGroup = nullptr;
        Engine::UIText* _alertText = nullptr; // the point's letter
        Engine::RectTransform* _circleRoot = nullptr;
        Engine::UIImage* _fillImage = nullptr;
        Engine::UIImage* _backFillImage = nullptr;
    };

    void ManualUpdate(TeamId viewer);

private:
    void Show(const ControlPointIndicator& indicator, const ScorebringerControlPoint& point, TeamId viewer) const;

    Engine::Color _inactiveColor, _activatedColor, _allyColor, _enemyColor;
    std::vector<ControlPointIndicator> _controlPointsIndicators; // one for each point, at most
};

// How far both teams are on their way to win by holding points, and who fights for them now.
class PointControlScoringScoresDisplay : public AbstractScoresDisplay {
    REFLECTED(PointControlScoringScoresDisplay)

public:
    struct ScoreElement {
        REFLECTED_RECORD(ScoreElement)
        void SetScore(int value) const;

        std::vector<Engine::UIText*> scoreLabels;
        float changeTime = 0.5f; // seconds
    };

    void Initialize(Character* target) override;
    void ManualUpdate(Character& target) override;

private:
    using State = AbstractActivationPoint::State;
    // How many fight for the zone.
    struct Contest {
        int count = 0;
        bool isAllied = false;
        bool isShown = false;
    };

    void PlayStateChange(State state, TeamId viewer);
    static Contest FindContest(const AbstractActivationPoint::SyncData& data, TeamId viewer);

    ScoreElement _allyScoreElement, _enemyScoreElement;
    PointControlScoringStatusDisplay* _pointsStatusDisplay = nullptr;
    Engine::SceneObject* _contestingGroup = nullptr;
    Engine::SceneObject* _allyContestingBack = nullptr;
    Engine::SceneObject* _enemyContestingBack = nullptr;
    Engine::UIText* _allyContestingCounter = nullptr;
    Engine::UIText* _enemyContestingCounter = nullptr;
    Engine::SceneObject* _overtimeRoot = nullptr;
    Engine::UIImage* _overtimeProgress = nullptr;
    // Its triggers are "inactive", and "activate_ally", "activate_enemy", "swap_ally", "swap_enemy" for who takes the
    // zone, at first and later. May be missing.
    Engine::Animator* _animator = nullptr;

    CountUp _allyScore, _enemyScore;
    State _currentControlPointState = State::Inactive;
};

} // namespace Game::UI::GameScreenComponents
