#pragma once

#include "content/battle/TeamId.h"
#include "engine/math/Color.h"
#include "engine/object/Ref.h"
#include "ui/battle/displays/InGameInfo.h"

namespace Game {
class ControlPoint;
class CustomizedCountdown;
class CustomizedPopupText;
class DeathmatchGameLogic;
} // namespace Game

namespace Game::UI::GameScreenComponents {

// Tells attackers and defenders which control points matter now. The messages are keys; some take a point's letter or a
// colour.
class ControlInGameInfoDisplay : public AbstractInGameInfoDisplay {
    REFLECTED(ControlInGameInfoDisplay)

public:
    struct PopupMessages {
        REFLECTED_RECORD(PopupMessages)
        std::string attackers_noPointCaptured, attackers_pointCapturedByAllies, attackers_pointCapturedByEnemy;
        std::string attackers_lastChancePointCaptureInProgress, attackers_lastChancePointCaptured;
        std::string defenders_noPointCaptured, defenders_pointCapturedByAllies, defenders_pointCapturedByEnemy;
        std::string defenders_lastChance;
    };
    struct InfoMessages {
        REFLECTED_RECORD(InfoMessages)
        std::string attackers_noPointCaptured, attackers_pointCapturedByAllies, attackers_pointCapturedByEnemy;
        std::string attackers_lastChancePointCaptureInProgress, attackers_lastChancePointCaptured;
        std::string defenders_noPointCaptured, defenders_pointCapturedByAllies, defenders_pointCapturedByEnemy;
        std::string defenders_lastChancePointCaptureInProgress, defenders_lastChancePointCaptured;
    };

    void ManualUpdate(Character& target, bool immediately) override;

protected:
    // What stands at the top for such a message.
    virtual std::string Complete(std::string info) const { return info; }

private:
    struct Messages {
        std::string popup; // a key; none leaves the last one
        std::string info;
        std::string popupColor = {}; // that it takes
    };

    // With the point that the attackers have, if any, and its letter.
    Messages AttackersMessages(const Character& target, const ControlPoint* taken, const std::string& letter) const;
    Messages DefendersMessages(const std::string& letter) const;
    Messages OvertimeMessages(const Character& target, const std::string& letter) const;
    // At first nobody has taken anything; later the points were won back.
    bool IsBeginning() const { return _bombplacePopupMessageCounter < 2; }

    PopupMessages _popupMessages;
    InfoMessages _infoMessages;

    bool _isOvertimeLabedDisplayed = false;
    int _bombplacePopupMessageCounter = 0; // of those that have popped up
    std::string _bombplacePopupMessage;    // the last one's key
};

// Tells how the one point stands that brings both teams their score.
class PointControScoringInGameInfoDisplay : public AbstractInGameInfoDisplay {
    REFLECTED(PointControScoringInGameInfoDisplay)

public:
    void ManualUpdate(Character& target, bool immediately) override;

private:
    Engine::Color _defaultColor;

    std::string _bombplacePopupMessage; // the last one
};

// What is said below where the money case is. Keys.
struct MoneyCaseRemarks {
    REFLECTED_RECORD(MoneyCaseRemarks)
    std::string_view Choose(const DeathmatchGameLogic& logic, TeamId team) const;

    std::string onlyMoneyCaseScores, overtime;
};

// Tells who has the money case, and counts down to the end of a match that it is about to decide.
class DeathmatchInGameInfoDisplay : public AbstractInGameInfoDisplay {
    REFLECTED(DeathmatchInGameInfoDisplay)

public:
    // Keys.
    struct PopupMessages {
        REFLECTED_RECORD(PopupMessages)
        std::string overtime;
        std::string victoryIn, defeatIn; // above the countdown
    };
    struct InfoMessages : MoneyCaseRemarks {
        REFLECTED_RECORD(InfoMessages)
        std::string moneyCaseNotCaptured, moneyCaseCapturedByPlayer, moneyCaseCapturedByAlly, moneyCaseCapturedByEnemy;
    };

    void Initialize() override;
    void ManualUpdate(Character& target, bool immediately) override;

private:
    void OnObjectiveTickScore(TeamId team) { _lastObjectiveScoreTickTeamId = team; }
    void OnObjectiveLost(TeamId) { _lastObjectiveScoreTickTeamId = TeamId::NONE; }
    // Whoever scored last and leads when the time is up has won.
    bool IsDecided(const DeathmatchGameLogic& logic) const;
    void UpdatePopups(const DeathmatchGameLogic& logic, TeamId carrier, bool isAllied);
    void HideCustomizedTexts() const override;
    // Whole seconds until the carrier's team wins with its first tick, or with the end of the time; -1 when it doesn't.
    int CalculateCountdownValue(TeamId carrier, int carrierScore, int otherScore) const;

    PopupMessages _popupMessages;
    InfoMessages _infoMessages;
    CustomizedPopupText* _customizedPopupText = nullptr;
    CustomizedCountdown* _customizedCountdown = nullptr;
    Engine::UIText* _countdownCaption = nullptr;

    bool _isOvertimeLabedDisplayed = false;
    TeamId _lastObjectiveScoreTickTeamId = TeamId::NONE;
    TeamId _lastMoneyCaseHolder = TeamId::NONE;
    GameTime _lastMoneyCaseGrabTime; // by another team
    int _countdown = -1;
};

} // namespace Game::UI::GameScreenComponents
