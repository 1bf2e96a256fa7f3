/*
 * Draws the state of control points and the scores they bring, from two kinds of source.
 * ControlScoresDisplay asks no rules: it copies what the compass pointer's marks show, as their
 * last update left them. The other displays read the game logic: PointControlScoringScoresDisplay
 * counts both teams' scores up, takes animation, contest and overtime from the first point, and
 * has PointControlScoringStatusDisplay draw the points. Colours and sides are relative to a
 * viewing team, which is SWAT for a spectator.
 */
#include "ui/battle/displays/PointScores.h"

#include "battle/BattleEntity.h"
#include "battle/points/ScorebringerControlPoint.h"
#include "battle/rules/PointControlScoringGameLogic.h"
#include "battle_net/NetworkEnviroment.h"
#include "characters/Character.h"
#include "core/settings/LocalSettings.h"
#include "core/text/Percent.h"
#include "engine/animation/Animator.h"
#include "engine/base/Format.h"
#include "engine/math/Mathf.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "ui/battle/GameScreen.h"
#include "ui/battle/displays/ObjectivePointers.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"

#include <algorithm>
#include <utility>

namespace Game::UI::GameScreenComponents {

REFLECT(ControlScoresDisplay::ControlPointIndicator, Engine::NoBase, FIELD(root), FIELD(controlPointIcon),
        FIELD(fillImage), FIELD(backFillImage))
REFLECT(ControlScoresDisplay, AbstractScoresDisplay, FIELD(_controlPointsTimerRoot), FIELD(_controlPointsTimerLabel),
        FIELD(_controlPointsIndicators))
REFLECT(PointControlScoringStatusDisplay::ControlPointIndicator, Engine::NoBase, FIELD(_mainCanvasGroup),
        FIELD(_alertText), FIELD(_circleRoot), FIELD(_fillImage), FIELD(_backFillImage))
REFLECT(PointControlScoringStatusDisplay, Engine::Component, FIELD(_inactiveColor), FIELD(_activatedColor),
        FIELD(_allyColor), FIELD(_enemyColor), FIELD(_controlPointsIndicators))
REFLECT(PointControlScoringScoresDisplay::ScoreElement, Engine::NoBase, FIELD(scoreLabels), FIELD(changeTime))
REFLECT(PointControlScoringScoresDisplay, AbstractScoresDisplay, FIELD(_allyScoreElement), FIELD(_enemyScoreElement),
        FIELD(_pointsStatusDisplay), FIELD(_contestingGroup), FIELD(_allyContestingBack), FIELD(_enemyContestingBack),
        FIELD(_allyContestingCounter), FIELD(_enemyContestingCounter), FIELD(_overtimeRoot), FIELD(_overtimeProgress),
        FIELD(_animator, Engine::MayBeMissing))

void ControlScoresDisplay::ManualUpdate(Character&) {
    // The display has to stand below a GameScreen that has a compass, as neither is tested for
    // null. If the compass uses another kind of pointer, the display stays as it was.
    const Compass* compass = GetSceneObject().GetComponentInParent<GameScreen>()->Compass();
    const auto* pointer = dynamic_cast<const ControlPointsCompassPointer*>(compass->CustomCompassPointer());
    if (!pointer)
        return;
    bool hasTimer = false;
    const std::size_t count = std::min(_controlPointsIndicators.size(), pointer->ControlPointsIndicators().size());
    for (std::size_t i = 0; i < count; ++i) {
        const ControlPointIndicator& shown = _controlPointsIndicators[i];
        const ControlPointsCompassPointer::ControlPointIndicator& mark = pointer->ControlPointsIndicators()[i];
        // An open point has its back fill at once, but fill and icon wait until the mark's canvas
        // group is no longer busy.
        const bool isOpen = mark._mainCanvasGroup->Enabled();
        const bool isSettled = isOpen && !mark._mainCanvasGroup->IsBusy();
        shown.fillImage->SetEnabled(isSettled);
        shown.backFillImage->SetEnabled(isOpen);
        // The pointer switches the letter off once the attackers hold the point, so the icon makes
        // room for the timer.
        shown.controlPointIcon->SetEnabled(isSettled && mark._alertRoot->IsActiveSelf());
        shown.controlPointIcon->SetSprite(mark._alertImage->GetSprite());
        shown.controlPointIcon->SetColor(mark._alertImage->GetColor());
        for (const auto& [image, source] :
             {std::pair(shown.fillImage, mark._fillImage), std::pair(shown.backFillImage, mark._backFillImage)}) {
            image->SetFillAmount(source->FillAmount());
            image->SetColor(source->GetColor());
        }
        // Openness is tested first because the pointer doesn't update the timer label of a closed
        // point, which may still be active from before.
        if (!isOpen || !mark._timerLabel->IsActiveSelf())
            continue;
        hasTimer = true;
        // There is one timer for the whole row, moved to the point that needs it. If two points
        // have one running, the later index wins.
        _controlPointsTimerRoot->SetAnchoredPosition(shown.root->AnchoredPosition());
        _controlPointsTimerLabel->SetText(mark._timerLabel->GetText());
    }
    // Set after the loop, so the timer goes away once no open point has one.
    _controlPointsTimerRoot->SetObjectActive(hasTimer);
}

void PointControlScoringStatusDisplay::ManualUpdate(TeamId viewer) {
    const auto* logic = dynamic_cast<const PointControlScoringGameLogic*>(BattleManager::Instance()->GameLogic());
    // Other rules give a count of 0, and the indicators are then left as they were. Otherwise the
    // smaller number wins, so neither list is read past its end.
    const std::size_t count = logic ? std::min(logic->ControlPoints().size(), _controlPointsIndicators.size()) : 0;
    for (std::size_t i = 0; i < count; ++i)
        Show(_controlPointsIndicators[i], *logic->ControlPoints()[i], viewer);
}

void PointControlScoringStatusDisplay::Show(const ControlPointIndicator& indicator,
                                            const ScorebringerControlPoint& point, TeamId viewer) const {
    using State = AbstractActivationPoint::State;
    const AbstractActivationPoint::SyncData& data = point.syncData;
    const bool isOurs = point.IsCapturedByAllies(viewer);
    const Engine::Color& owner = isOurs ? _allyColor : _enemyColor;
    const Engine::Color& other = isOurs ? _enemyColor : _allyColor;
    // These values suit a point held by the attackers, which the switch leaves alone. At progress
    // 0.3 the owner's colour fills 0.7 and the other side's 0.3.
    Engine::Color letter = owner, fillColor = owner, back = other;
    float fill = data.state == State::CapturedByDefenders ? data.captureProgress : 1 - data.captureProgress;
    switch (data.state) {
    // Here the fill is the progress itself, so the colours change places: at 0.3 the other side's
    // colour fills 0.3 and the owner's the remaining 0.7.
    case State::CapturedByDefenders:
        fillColor = other;
        back = owner;
        break;
    case State::Activated:
        // Nobody owns the point yet, so the neutral colour shrinks as the contesting team gains:
        // at progress 0.25 it fills 0.75, and that team's colour 0.25.
        letter = fillColor = _activatedColor;
        back = viewer == data.contestingTeam ? _allyColor : _enemyColor;
        break;
    case State::Inactive: {
        letter = fillColor = back = _inactiveColor;
        // The activation time is a moment on the network clock, while the point's ActivationTime
        // is a length in seconds. With 15 of 20 seconds left the fill is 0.25. A default time
        // means that no activation is set and gives 0; the clamp holds the fill at 1 when the
        // moment has passed.
        const GameTime left = data.activationTime - Vexnet::NetworkEnviroment::Now();
        fill = data.activationTime == GameTime()
                   ? 0
                   : 1 - Engine::Mathf::Clamp01(left / GameTime::Seconds(point.ActivationTime()));
        break;
    }
    default:
        break;
    }
    indicator._mainCanvasGroup->Show();
    indicator._alertText->SetColor(letter);
    indicator._fillImage->SetColor(fillColor);
    indicator._fillImage->SetFillAmount(fill);
    indicator._backFillImage->SetColor(back);
    indicator._backFillImage->SetFillAmount(1 - fill);
}

void PointControlScoringScoresDisplay::ScoreElement::SetScore(int value) const {
    // Scores are shown as a percentage, so a score of 107 reads as 100 and a negative one as 0.
    for (Engine::UIText* label : scoreLabels)
        label->SetText(Percent(std::to_string(std::clamp(value, 0, 100))));
}

// These zeros stay until an update finds the right rules with at least one point, as ManualUpdate
// returns early before that.
void PointControlScoringScoresDisplay::Initialize(Character*) {
    _allyScoreElement.SetScore(0);
    _enemyScoreElement.SetScore(0);
}

void PointControlScoringScoresDisplay::ManualUpdate(Character& target) {
    const BattleManager& battle = *BattleManager::Instance();
    const auto* logic = dynamic_cast<const PointControlScoringGameLogic*>(battle.GameLogic());
    if (!logic || logic->ControlPoints().empty())
        return;
    const TeamId viewer = LocalSettings::Instance().IsSpectator ? TeamId::SWAT : target.Team();
    // Only the first point drives the animation, the contest and the overtime; the rest appear
    // through the status display alone.
    const AbstractActivationPoint::SyncData& data = logic->ControlPoints().front()->syncData;
    PlayStateChange(data.state, viewer);
    const bool isGang = viewer == TeamId::GANG;
    // The ally side is the viewer's: for GANG it counts GangScore, for SWAT and spectators
    // SwatScore.
    _allyScoreElement.SetScore(
        _allyScore.Update(isGang ? logic->GangScore() : logic->SwatScore(), _allyScoreElement.changeTime));
    _enemyScoreElement.SetScore(
        _enemyScore.Update(isGang ? logic->SwatScore() : logic->GangScore(), _enemyScoreElement.changeTime));
    _pointsStatusDisplay->ManualUpdate(viewer);

    const Contest contest = FindContest(data, viewer);
    _contestingGroup->SetActive(contest.isShown && !battle.IsGameFinished);
    _allyContestingBack->SetActive(contest.isAllied && contest.count > 0);
    _enemyContestingBack->SetActive(!contest.isAllied && contest.count > 0);
    // Both counters get the same number, as at most one of the two backs is active.
    for (Engine::UIText* counter : {_allyContestingCounter, _enemyContestingCounter})
        counter->SetText(Engine::Format("{0}", contest.count));
    _overtimeRoot->SetActive(data.isOvertime && !battle.IsGameFinished);
    _overtimeProgress->SetFillAmount(data.overtimeValue);
}

void PointControlScoringScoresDisplay::PlayStateChange(State state, TeamId viewer) {
    // The state is stored before the animator is tested, so it is followed even without one.
    const State before = std::exchange(_currentControlPointState, state);
    if (!_animator)
        return;
    // Set on every update while the point is inactive, hence before the test for a change.
    if (state == State::Inactive)
        _animator->SetTrigger("inactive");
    if (state == before)
        return;
    if (before == State::Inactive)
        _animator->ResetTrigger("inactive"); // which would wait for the next state
    // Attackers are GANG here. If they take the zone straight from Inactive, a GANG viewer gets
    // "activate_ally" and a SWAT viewer "activate_enemy". Coming from any other state, the name
    // begins with "swap".
    if (state == State::CapturedByAttackers || state == State::CapturedByDefenders)
        _animator->SetTrigger(
            Engine::Format("{0}_{1}", before == State::Inactive ? "activate" : "swap",
                           (state == State::CapturedByAttackers) == (viewer == TeamId::GANG) ? "ally" : "enemy"));
}

PointControlScoringScoresDisplay::Contest
PointControlScoringScoresDisplay::FindContest(const AbstractActivationPoint::SyncData& data, TeamId viewer) {
    Contest contest;
    switch (data.state) {
    // Counts those who could take the zone from its holder. With three attackers and no defender
    // inside, a SWAT viewer is shown 3 enemies, while a GANG viewer is shown nothing until a
    // defender steps in. The next case mirrors this.
    case State::CapturedByDefenders:
        contest = {data.attackersInside, viewer == TeamId::GANG, viewer != TeamId::GANG || data.defendersInside != 0};
        break;
    case State::CapturedByAttackers:
        contest = {data.defendersInside, viewer == TeamId::SWAT, viewer != TeamId::SWAT || data.attackersInside != 0};
        break;
    case State::Activated: {
        const bool isGang = data.contestingTeam == TeamId::GANG;
        contest = {isGang ? data.attackersInside : data.defendersInside, viewer == data.contestingTeam,
                   data.attackersInside > 0 && data.defendersInside > 0};
        // If the contesting team has nobody inside, the other team is counted and the side flips.
        // The right-hand side is built from the old contest before it is overwritten.
        if (contest.count == 0)
            contest = {isGang ? data.defendersInside : data.attackersInside, !contest.isAllied, contest.isShown};
        break;
    }
    default:
        break;
    }
    // With nobody to count, the default hides the group and both backs, even where a case above
    // asked for it to be shown.
    return contest.count > 0 ? contest : Contest();
}

} // namespace Game::UI::GameScreenComponents
