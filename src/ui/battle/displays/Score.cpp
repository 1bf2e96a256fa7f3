/*
 * Shows the score during a battle and decides when it is seen. Score picks a display for the
 * mission, an event's own before the configured one, and drives it while there is a target and the
 * player is alive, spectating or choosing a preset. DefaultScoresDisplay runs each team's score
 * through a CountUp, whose share also sets the font size, and adds the money case in deathmatch.
 * There, events from the game logic and the next update work together to start a ScoreBlinker.
 */
#include "ui/battle/displays/Score.h"

#include "battle/BattleEntity.h"
#include "battle/BattleUIHelper.h"
#include "battle/rules/DeathmatchGameLogic.h"
#include "battle/rules/FFAGameLogic.h"
#include "battle_net/NetworkEnviroment.h"
#include "characters/Character.h"
#include "core/settings/LocalSettings.h"
#include "core/text/TextsManager.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "engine/world/Time.h"
#include "ui/battle/displays/EventDisplays.h"
#include "ui/battle/displays/GameplayUIConfig.h"
#include "ui/widgets/Tween.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace Game::UI::GameScreenComponents {

namespace Mathf = Engine::Mathf;

// The fields marked as possibly missing are tested for null before use, so a display may do
// without a border effect or a lock.
REFLECT(AbstractScoresDisplay, Engine::Component)
REFLECT(ScoreBlinker, Engine::Component, FIELD(_blinkImage), FIELD(_borderEffect, Engine::MayBeMissing),
        FIELD(_blinkTime))
REFLECT(DefaultScoresDisplay::ScoreElement, Engine::NoBase, FIELD(score), FIELD(scoreRectTransform), FIELD(changeTime),
        FIELD(fontSizeStandard), FIELD(fontSizeMax), FIELD(bagPosition), FIELD(fontSizeCurve),
        FIELD(lock, Engine::MayBeMissing), FIELD(scoreBlinker))
REFLECT(DefaultScoresDisplay, AbstractScoresDisplay, FIELD(_allyScoreElement), FIELD(_enemyScoreElement), FIELD(_bag))
REFLECT(FreeForAllScoresDisplay, AbstractScoresDisplay, FIELD(_eliminationsLabel), FIELD(_placeLabel), FIELD(_goal))
REFLECT(Score, GameScreenComponent, FIELD(_inGameGroupParent))

void ScoreBlinker::SetBorder(bool isActive) {
    // The flag is kept even without an effect, as BlinkRoutine reads it back at the peak of a
    // blink.
    _isBorderEffecActive = isActive;
    if (_borderEffect)
        _borderEffect->SetActive(isActive);
}

void ScoreBlinker::ResetToDefaults() {
    // Running routines stop first, or a blink under way would raise the alpha again after it was
    // cleared.
    StopAllRoutines();
    _blinkImage->SetAlpha(0);
    ResetBorderState();
}

void ScoreBlinker::Blink() {
    // Only the flag is set here; the border itself appears halfway through the blink. An earlier
    // blink may have been cut off at any alpha, so the image starts again from 0.
    _isBorderEffecActive = true;
    StopAllRoutines();
    _blinkImage->SetAlpha(0);
    StartRoutine(BlinkRoutine());
}

Engine::Routine ScoreBlinker::BlinkRoutine() {
    co_await Tween(_blinkTime / 2, TweenClock::Scaled, [this](float share) { _blinkImage->SetAlpha(share); });
    // Applies the flag as it stands now, so a SetBorder(false) during the first half keeps the
    // border off. With a blink time of 1, this comes after half a second.
    SetBorder(_isBorderEffecActive);
    co_await Tween(_blinkTime / 2, TweenClock::Scaled, [this](float share) { _blinkImage->SetAlpha(1 - share); });
}

int CountUp::Update(int value, float seconds) {
    // A new value starts from the number now on show, not from the old goal, so a change halfway
    // causes no jump.
    if (value != _to) {
        _from = _shown;
        _to = value;
        _share = 0;
    }
    if (_share < 1) {
        // A time of 0 or less jumps straight to the goal and avoids the division.
        _share = seconds > 0 ? std::min(1.0f, _share + Engine::Time::DeltaTime() / seconds) : 1;
        const float now = Mathf::Lerp(static_cast<float>(_from), static_cast<float>(_to), _share);
        // Rounding up makes a rising score move at once: from 10 to 20, a share of 0.25 gives 12.5
        // and shows 13. At a full share the goal is taken as it is, free of rounding errors.
        _shown = _share < 1 ? static_cast<int>(std::ceil(now)) : _to;
    }
    return _shown;
}

void DefaultScoresDisplay::Initialize(Character*) {
    for (const ScoreElement* element : {&_allyScoreElement, &_enemyScoreElement}) {
        if (element->scoreBlinker)
            element->scoreBlinker->OnScreenEnable();
        element->score->SetFontSize(element->fontSizeMax);
        element->scoreRectTransform->GetTransform().GetParent()->SetObjectActive(true);
    }
    // Other modes have no such events, so their scores never blink through this display.
    if (auto* logic = dynamic_cast<DeathmatchGameLogic*>(BattleManager::Instance()->GameLogic())) {
        logic->OnObjectiveTickScore.Add(this, &DefaultScoresDisplay::OnObjectiveTickScore);
        logic->OnObjectiveLost.Add(this, &DefaultScoresDisplay::OnObjectiveLost);
    }
}

void DefaultScoresDisplay::OnObjectiveLost(TeamId) {
    // Forgets a tick that is still waiting, or the next update would blink and bring the border
    // back right after its reset. This goes for both teams, whichever lost the objective.
    _lastObjectiveScoreTickTeamId = TeamId::NONE;
    for (const ScoreElement* element : {&_allyScoreElement, &_enemyScoreElement})
        if (element->scoreBlinker)
            element->scoreBlinker->ResetBorderState();
}

// Needs _bag to be set, which ManualUpdate checks before the call.
void DefaultScoresDisplay::ShowMoneyCase(const DeathmatchGameLogic& logic, TeamId viewer) {
    const Character* carrier = logic.MoneyCaseHolder();
    _bag->SetObjectActive(carrier != nullptr);
    if (carrier)
        _bag->SetAnchoredPosition(carrier->Team() == viewer ? _allyScoreElement.bagPosition
                                                            : _enemyScoreElement.bagPosition);
    for (const ScoreElement* element : {&_allyScoreElement, &_enemyScoreElement}) {
        // Two comparisons find the element's team. For a SWAT viewer, the ally element gives true
        // == false and so SWAT, the enemy element false == false and so GANG.
        const TeamId team = (element == &_allyScoreElement) == (viewer == TeamId::GANG) ? TeamId::GANG : TeamId::SWAT;
        // The lock shows on a team that needs the case but doesn't have it, also while nobody
        // carries it.
        if (element->lock)
            element->lock->SetObjectActive(logic.NeedsMoneyCase(team) && (!carrier || carrier->Team() != team));
    }
    // The exchange uses the tick up, so one tick blinks once. It comes first in the condition, so
    // a tick of the other team is dropped as well.
    if (std::exchange(_lastObjectiveScoreTickTeamId, TeamId::NONE) == viewer && _allyScoreElement.scoreBlinker)
        _allyScoreElement.scoreBlinker->Blink();
}

void DefaultScoresDisplay::ManualUpdate(Character& target) {
    const AbstractGameLogic& logic = *BattleManager::Instance()->GameLogic();
    // A spectator's target may be GANG, but SWAT still takes the ally side.
    const bool isGang = !LocalSettings::Instance().IsSpectator && target.Team() == TeamId::GANG;
    Show(_allyScoreElement, _allyScore, logic.GetTeamScore(isGang ? TeamId::GANG : TeamId::SWAT));
    Show(_enemyScoreElement, _enemyScore, logic.GetTeamScore(isGang ? TeamId::SWAT : TeamId::GANG));
    if (const auto* caseLogic = dynamic_cast<const DeathmatchGameLogic*>(&logic); caseLogic && _bag)
        ShowMoneyCase(*caseLogic, isGang ? TeamId::GANG : TeamId::SWAT);
}

std::string DefaultScoresDisplay::LabelOf(int score) const {
    return std::to_string(score);
}

void DefaultScoresDisplay::Show(const ScoreElement& element, CountUp& count, int score) const {
    // The share is read before and after the update. The first catches the last step, from 0.95 to
    // 1, which still has to set the final size; the second catches a new count that starts from 1.
    // At rest the font is left alone.
    const float before = count.Share();
    element.score->SetText(LabelOf(count.Update(score, element.changeTime)));
    if (before < 1 || count.Share() < 1)
        element.score->SetFontSize(static_cast<int>(Mathf::Lerp(static_cast<float>(element.fontSizeStandard),
                                                                static_cast<float>(element.fontSizeMax),
                                                                element.fontSizeCurve.Evaluate(count.Share()))));
}

void FreeForAllScoresDisplay::ManualUpdate(Character& target) {
    const auto* rules = dynamic_cast<const FFAGameLogic*>(BattleManager::Instance()->GameLogic());
    // The display switches itself off under other rules, so what follows can count on having them.
    SetObjectActive(rules != nullptr);
    if (!rules)
        return;
    constexpr int goalTime = 20; // seconds
    // The goal is up only while the network clock is below 20 seconds.
    _goal->SetActive(Vexnet::NetworkEnviroment::Now() < GameTime::Seconds(goalTime));
    const TeamId team = target.Team();
    _eliminationsLabel->SetText(std::to_string(rules->GetTeamScore(team)));
    _placeLabel->SetText(TextsManager::GetTextFormat("gamescreen_free_for_all_place", rules->GetPlace(team)));
}

void Score::OnScreenEnable(Character* target) {
    ModeDisplayHolder::OnScreenEnable(target);
    // Updates at once, so the display is right from the moment the screen opens.
    LateUpdateComponent(target, true);
}

void Score::LateUpdateComponent(Character* target, bool immediately) {
    // Kept before the test, so it follows the target even while the score is hidden.
    _lastTarget = target;
    const BattleManager* battle = BattleManager::Instance();
    const bool isSeen = target && battle &&
                        (battle->IsLocalPlayerAlive() || LocalSettings::Instance().IsSpectator ||
                         battle->BattleUIHelper().IsSelectingPreset());
    SetObjectActive(isSeen);
    if (isSeen)
        ModeDisplayHolder::LateUpdateComponent(target, immediately);
}

const AbstractScoresDisplay* Score::FindTemplate(MissionType mission) const {
    // An event's template, if it has one for the mission, takes precedence over the configuration.
    if (const AbstractScoresDisplay* own = EventDisplays::Find(mission, &EventDisplays::_scoresDisplayTemplate))
        return own;
    return GameplayUIConfig::Instance().ScoresDisplay().GetScoresDisplayTemplate(mission);
}

// Needs a target; LateUpdateComponent passes the update on only when there is one.
void Score::Drive(AbstractScoresDisplay& display, Character* target, bool) {
    display.UpdateParent(*_inGameGroupParent);
    display.ManualUpdate(*target);
}

} // namespace Game::UI::GameScreenComponents
