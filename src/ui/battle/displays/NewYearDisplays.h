#pragma once

#include "ui/battle/displays/ObjectiveInfo.h"
#include "ui/battle/displays/ObjectivePointers.h"
#include "ui/battle/displays/PointScores.h"

namespace Game {
class ControlNY2022GameLogic;
class DeathmatchNY2022GameLogic;
} // namespace Game

namespace Game::UI::GameScreenComponents {

// The points with the rockets that each has left, and how many the attackers still need.
class ControlNY2022ScoresDisplay : public ControlScoresDisplay {
    REFLECTED(ControlNY2022ScoresDisplay)

public:
    using Images = std::vector<Engine::UIImage*>;
    struct PointRockets {
        REFLECTED_RECORD(PointRockets)
        Images rockets;
        Engine::UIImage* background = nullptr; // as wide as they are many
        float defaultWidth = 0, widthPerRocket = 0;
    };
    // The offsets of its rectangle.
    struct UIPosition {
        REFLECTED_RECORD(UIPosition)
        Engine::Vector2 min, max;
    };

    void ManualUpdate(Character& target) override;
    void UpdateParent(Engine::RectTransform& inGameGroup) override;

private:
    // False, and it is hidden, where the level has more points or fewer.
    bool SetupControlPointsData(const ControlNY2022GameLogic& logic);
    // Of those that are used at all, the ones from the first active one up to the end.
    void Show(const Images& rockets, int used, int firstActive, int activeEnd) const;

    std::vector<PointRockets> _controlPointsRockets;
    Images _goalRocketImages;
    Engine::Color _rocketActiveColor, _rocketInactiveColor;
    UIPosition _respawnUIPosition, _normalUIPosition; // while he chooses a loadout, and otherwise

    std::optional<bool> _isSetupValid; // known once the rules are there
};

// The ring around a point is always whole, and its progress is seen from everywhere.
class ControlPointsNY2022CompassPointer : public ControlPointsCompassPointer {
    REFLECTED(ControlPointsNY2022CompassPointer)

protected:
    bool IsAllied(const ControlPoint& point, const Character& target) const override;
    bool HidesFarProgress() const override { return _showCaptureProgressForVisibleControlPointsOnly; }
    float Fill(AbstractActivationPoint::State state, float progress) const override;
    float BackFill(float) const override { return 1; }

private:
    bool _showCaptureProgressForVisibleControlPointsOnly = false;
};

class ControlNY2022InGameInfoDisplay : public ControlInGameInfoDisplay {
    REFLECTED(ControlNY2022InGameInfoDisplay)
};

// Tells also of the rockets at the points, and what time each adds.
class RocketsInGameInfoDisplay : public ControlNY2022InGameInfoDisplay {
    REFLECTED(RocketsInGameInfoDisplay)

public:
    void ManualUpdate(Character& target, bool immediately) override;

protected:
    std::string Complete(std::string info) const override;

private:
    std::string _rocketLaunchedMessage; // a key

    int _launchedRockets = 0;
    bool _hasSeenTaken = false;               // a point; or a rocket was launched before he came
    std::optional<double> _untoldLaunchSince; // whoever is out hears of it when he is back
};

// The scores with the one that wins.
class DefaultNY2022ScoresDisplay : public DefaultScoresDisplay {
    REFLECTED(DefaultNY2022ScoresDisplay)

protected:
    std::string LabelOf(int score) const override;
};

// Counts the seconds until the money case brings its score.
class MoneyCaseNY2022CompassPointer : public MoneyCaseCompassPointer {
    REFLECTED(MoneyCaseNY2022CompassPointer)

public:
    void ManualUpdate(Character* target) override;

protected:
    bool IsShownToCarrier() const override { return true; }

private:
    Engine::UIText* _timerLabel = nullptr;
};

// Tells who has the money case, counts its last seconds and says who has scored with it.
class DeathmatchNY2022InGameInfoDisplay : public AbstractInGameInfoDisplay {
    REFLECTED(DeathmatchNY2022InGameInfoDisplay)

public:
    // Keys.
    struct PopupMessages {
        REFLECTED_RECORD(PopupMessages)
        std::string scoreTickAlly, scoreTickEnemy, countdown;
    };
    struct InfoMessages : MoneyCaseRemarks {
        REFLECTED_RECORD(InfoMessages)
        std::string moneyCaseUncaptured, moneyCaseCapturedByPlayer, moneyCaseCapturedByAlly, moneyCaseCapturedByEnemy;
        std::string moneyCaseRespawning;
    };
    // Seconds before the score; earlier when it decides the match.
    struct CountdownSettings {
        REFLECTED_RECORD(CountdownSettings)
        int normalScoreCountdownStart = 0;
        int lastScoreCountdownStart = 0;
    };

    void Initialize() override;
    void ManualUpdate(Character& target, bool immediately) override;

private:
    void ProcessObjectiveTickScore(TeamId team);
    const std::string& InfoOf(const DeathmatchNY2022GameLogic& logic, const Character& target) const;
    int GetCountdownStart(const DeathmatchNY2022GameLogic& logic) const;

    PopupMessages _popupMessages;
    InfoMessages _infoMessages;
    CountdownSettings _countdownSettings;

    Engine::Ref<Character> _lastTarget;
    int _countdown = -1;
    bool _isCounting = false; // and the popup shows it
};

} // namespace Game::UI::GameScreenComponents
