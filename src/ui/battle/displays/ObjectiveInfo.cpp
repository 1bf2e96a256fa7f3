#include "ui/battle/displays/ObjectiveInfo.h"

#include "battle/BattleEntity.h"
#include "battle/BattleUIHelper.h"
#include "battle/points/ScorebringerControlPoint.h"
#include "battle/rules/ControlGameLogic.h"
#include "battle/rules/DeathmatchGameLogic.h"
#include "battle/rules/PointControlScoringGameLogic.h"
#include "battle_net/NetworkEnviroment.h"
#include "characters/Character.h"
#include "content/battle/GameplayConfig.h"
#include "content/look/UIConfig.h"
#include "core/settings/LocalSettings.h"
#include "core/text/TextsManager.h"
#include "engine/base/Log.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/UIText.h"
#include "ui/battle/displays/CustomizedPopupText.h"

#include <cmath>

namespace Game::UI::GameScreenComponents {

using PointState = AbstractActivationPoint::State;

REFLECT(ControlInGameInfoDisplay::PopupMessages, Engine::NoBase, FIELD(attackers_noPointCaptured),
        FIELD(attackers_pointCapturedByAllies), FIELD(attackers_pointCapturedByEnemy),
        FIELD(attackers_lastChancePointCaptureInProgress), FIELD(attackers_lastChancePointCaptured),
        FIELD(defenders_noPointCaptured), FIELD(defenders_pointCapturedByAllies), FIELD(defenders_pointCapturedByEnemy),
        FIELD(defenders_lastChance))
REFLECT(ControlInGameInfoDisplay::InfoMessages, Engine::NoBase, FIELD(attackers_noPointCaptured),
        FIELD(attackers_pointCapturedByAllies), FIELD(attackers_pointCapturedByEnemy),
        FIELD(attackers_lastChancePointCaptureInProgress), FIELD(attackers_lastChancePointCaptured),
        FIELD(defenders_noPointCaptured), FIELD(defenders_pointCapturedByAllies), FIELD(defenders_pointCapturedByEnemy),
        FIELD(defenders_lastChancePointCaptureInProgress), FIELD(defenders_lastChancePointCaptured))
REFLECT(ControlInGameInfoDisplay, AbstractInGameInfoDisplay, FIELD(_popupMessages), FIELD(_infoMessages))
REFLECT(PointControScoringInGameInfoDisplay, AbstractInGameInfoDisplay, FIELD(_defaultColor))
REFLECT(DeathmatchInGameInfoDisplay::PopupMessages, Engine::NoBase, FIELD(overtime), FIELD(victoryIn), FIELD(defeatIn))
REFLECT(MoneyCaseRemarks, Engine::NoBase, FIELD(onlyMoneyCaseScores), FIELD(overtime))
REFLECT(DeathmatchInGameInfoDisplay::InfoMessages, MoneyCaseRemarks, FIELD(moneyCaseNotCaptured),
        FIELD(moneyCaseCapturedByPlayer), FIELD(moneyCaseCapturedByAlly), FIELD(moneyCaseCapturedByEnemy))
REFLECT(DeathmatchInGameInfoDisplay, AbstractInGameInfoDisplay, FIELD(_popupMessages), FIELD(_infoMessages),
        FIELD(_customizedPopupText), FIELD(_customizedCountdown), FIELD(_countdownCaption))

namespace {

std::string Text(const std::string& key) {
    return TextsManager::GetText(key);
}

std::string Text(const std::string& key, const std::string& argument) {
    return TextsManager::GetTextFormat(key, argument);
}

} // namespace

void ControlInGameInfoDisplay::ManualUpdate(Character& target, bool immediately) {
    const BattleManager& battle = *BattleManager::Instance();
    const auto* logic = dynamic_cast<const ControlGameLogic*>(battle.GameLogic());
    if (!logic)
        return;
    const ControlPoint* taken = nullptr;
    for (const ControlPoint* point : logic->ControlPoints()) {
        if (point->syncData.state == PointState::Activated)
            return;
        if (point->syncData.state == PointState::CapturedByAttackers) {
            taken = point;
            break;
        }
    }
    if (immediately) {
        HideInfo();
        return;
    }
    const std::string letter = !taken ? "" : taken == logic->ControlPoints().front() ? "A" : "B";
    const TeamId team = SideOf(target);
    Messages messages;
    if (!_isOvertimeLabedDisplayed)
        messages = team == TeamId::SWAT   ? DefendersMessages(letter)
                   : team == TeamId::GANG ? AttackersMessages(target, taken, letter)
                                          : Messages();
    if (battle.RemainingTime() < GameTime() && !std::exchange(_isOvertimeLabedDisplayed, true)) {
        Messages overtime = OvertimeMessages(target, letter);
        messages.info = std::move(overtime.info);
        if (!overtime.popup.empty())
            messages.popup = std::move(overtime.popup);
    }
    if (!messages.info.empty())
        ShowInfo(Complete(std::move(messages.info)), true);
    if (messages.popup.empty() || messages.popup == _bombplacePopupMessage)
        return;
    _bombplacePopupMessage = std::move(messages.popup);
    ++_bombplacePopupMessageCounter;
    ShowPopupMessage(Text(_bombplacePopupMessage, messages.popupColor), false);
}

ControlInGameInfoDisplay::Messages ControlInGameInfoDisplay::DefendersMessages(const std::string& letter) const {
    const std::string allies = UIConfig::GetHexColor(_allyColor);
    if (!letter.empty())
        return {_popupMessages.defenders_pointCapturedByEnemy,
                Text(_infoMessages.defenders_pointCapturedByEnemy, UIConfig::GetColorizedString(letter, _enemyColor))};
    if (IsBeginning())
        return {_popupMessages.defenders_noPointCaptured, Text(_infoMessages.defenders_noPointCaptured, allies),
                allies};
    return {_popupMessages.defenders_pointCapturedByAllies, Text(_infoMessages.defenders_pointCapturedByAllies)};
}

ControlInGameInfoDisplay::Messages ControlInGameInfoDisplay::AttackersMessages(const Character& target,
                                                                               const ControlPoint* taken,
                                                                               const std::string& letter) const {
    if (taken)
        return {_popupMessages.attackers_pointCapturedByAllies,
                TextsManager::GetTextFormat(_infoMessages.attackers_pointCapturedByAllies,
                                            UIConfig::GetColorizedString(letter, ColorOf(TeamId::GANG, target)),
                                            std::lround(taken->ActivationTime()))};
    if (IsBeginning())
        return {_popupMessages.attackers_noPointCaptured, Text(_infoMessages.attackers_noPointCaptured),
                UIConfig::GetHexColor(ColorOf(TeamId::SWAT, target))};
    return {_popupMessages.attackers_pointCapturedByEnemy, Text(_infoMessages.attackers_pointCapturedByEnemy)};
}

ControlInGameInfoDisplay::Messages ControlInGameInfoDisplay::OvertimeMessages(const Character& target,
                                                                              const std::string& letter) const {
    const TeamId team = SideOf(target);
    const PopupMessages& popup = _popupMessages;
    const InfoMessages& info = _infoMessages;
    if (team == TeamId::SWAT)
        return letter.empty() ? Messages{{}, Text(info.defenders_lastChancePointCaptureInProgress)}
                              : Messages{popup.defenders_lastChance, Text(info.defenders_lastChancePointCaptured)};
    if (team != TeamId::GANG)
        return {};
    return letter.empty() ? Messages{popup.attackers_lastChancePointCaptureInProgress,
                                     Text(info.attackers_lastChancePointCaptureInProgress)}
                          : Messages{popup.attackers_lastChancePointCaptured,
                                     Text(info.attackers_lastChancePointCaptured,
                                          UIConfig::GetColorizedString(letter, ColorOf(team, target)))};
}

void PointControScoringInGameInfoDisplay::ManualUpdate(Character&, bool immediately) {
    const BattleManager& battle = *BattleManager::Instance();
    const auto* logic = dynamic_cast<const PointControlScoringGameLogic*>(battle.GameLogic());
    if (!logic || logic->ControlPoints().empty())
        return;
    if (immediately) {
        HideInfo();
        return;
    }
    if (battle.BattleUIHelper().IsSelectingPreset()) // he is told when he is back
        return;
    const Character* local = battle.LocalCharacter();
    const TeamId team = LocalSettings::Instance().IsSpectator || !local ? TeamId::SWAT : local->Team();
    const PointState state = logic->ControlPoints().front()->syncData.state;
    std::string_view message;
    Engine::Color color = _defaultColor;
    if (state == PointState::Activated) {
        message = "ZONE ACTIVATED";
    } else if (state == PointState::Inactive) {
        message = "CAPTURE THE CENTER ZONE";
    } else {
        const bool isOurs = (state == PointState::CapturedByAttackers) == (team == TeamId::GANG);
        message = isOurs ? "CONTROL THE ZONE" : "ZONE CAPTURED BY ENEMY";
        color = isOurs ? _allyColor : _enemyColor;
    }
    if (message == _bombplacePopupMessage)
        return;
    _bombplacePopupMessage = message;
    SetPopupMessageColor(color);
    ShowPopupMessage(Text(_bombplacePopupMessage), false);
}

std::string_view MoneyCaseRemarks::Choose(const DeathmatchGameLogic& logic, TeamId team) const {
    if (BattleManager::Instance()->ShouldDisplayTimerOvertimeLabel())
        return overtime;
    return logic.NeedsMoneyCase(team) ? std::string_view(onlyMoneyCaseScores) : "";
}

void DeathmatchInGameInfoDisplay::Initialize() {
    AbstractInGameInfoDisplay::Initialize();
    auto* logic = dynamic_cast<DeathmatchGameLogic*>(BattleManager::Instance()->GameLogic());
    if (!logic)
        return Engine::Log::Error("Score: no {0} found at BattleManager{1}", DeathmatchGameLogic::StaticType.name,
                                  BattleManager::Instance()->Level()
                                      ? ""
                                      : ": the scene needs a record in LevelsDataCollection, with its missionType");
    logic->OnObjectiveTickScore.Add(this, &DeathmatchInGameInfoDisplay::OnObjectiveTickScore);
    logic->OnObjectiveLost.Add(this, &DeathmatchInGameInfoDisplay::OnObjectiveLost);
}

void DeathmatchInGameInfoDisplay::ManualUpdate(Character& target, bool immediately) {
    const auto* logic = dynamic_cast<const DeathmatchGameLogic*>(BattleManager::Instance()->GameLogic());
    if (!logic)
        return;
    if (immediately) {
        HideInfo();
        return;
    }
    const Character* carrier = logic->MoneyCaseHolder();
    const TeamId holder = carrier ? carrier->Team() : TeamId::NONE;
    if (std::exchange(_lastMoneyCaseHolder, holder) != holder)
        _lastMoneyCaseGrabTime = Vexnet::NetworkEnviroment::Now();
    if (IsDecided(*logic)) {
        HideInfo();
        return;
    }
    const bool isAllied = carrier && holder == SideOf(target);
    ShowDoer(carrier, target);
    ShowInfoText(!carrier            ? _infoMessages.moneyCaseNotCaptured
                 : IsPlayer(carrier) ? _infoMessages.moneyCaseCapturedByPlayer
                 : isAllied          ? _infoMessages.moneyCaseCapturedByAlly
                                     : _infoMessages.moneyCaseCapturedByEnemy,
                 _infoMessages.Choose(*logic, SideOf(target)));
    UpdatePopups(*logic, holder, isAllied);
}

void DeathmatchInGameInfoDisplay::HideCustomizedTexts() const {
    _customizedPopupText->Hide();
    _customizedCountdown->Hide();
}

bool DeathmatchInGameInfoDisplay::IsDecided(const DeathmatchGameLogic& logic) const {
    const int swat = logic.GetTeamScore(TeamId::SWAT), gang = logic.GetTeamScore(TeamId::GANG);
    const TeamId scorer = _lastObjectiveScoreTickTeamId;
    return !_isOvertimeLabedDisplayed && BattleManager::Instance()->RemainingTime() <= GameTime() &&
           ((scorer == TeamId::SWAT && swat > gang) || (scorer == TeamId::GANG && gang > swat));
}

void DeathmatchInGameInfoDisplay::UpdatePopups(const DeathmatchGameLogic& logic, TeamId carrier, bool isAllied) {
    // They would stand over the loadouts.
    if (BattleManager::Instance()->BattleUIHelper().IsSelectingPreset())
        return HideCustomizedTexts();
    const TeamId others = carrier == TeamId::SWAT ? TeamId::GANG : TeamId::SWAT;
    const int countdown = CalculateCountdownValue(carrier, logic.GetTeamScore(carrier), logic.GetTeamScore(others));
    if (std::exchange(_countdown, countdown) != countdown && countdown >= 1) {
        _countdownCaption->SetText(Text(isAllied ? _popupMessages.victoryIn : _popupMessages.defeatIn));
        _customizedCountdown->Show(countdown);
    }
    if (BattleManager::Instance()->RemainingTime() <= GameTime() && countdown < 0 &&
        !std::exchange(_isOvertimeLabedDisplayed, true))
        _customizedPopupText->Show(Text(_popupMessages.overtime));
}

int DeathmatchInGameInfoDisplay::CalculateCountdownValue(TeamId carrier, int carrierScore, int otherScore) const {
    if (carrier != TeamId::SWAT && carrier != TeamId::GANG)
        return -1;
    const GameplayConfig::DeathmatchSettings& settings = GameplayConfig::Instance().deathmatchSettings;
    const GameTime untilEnd = BattleManager::Instance()->RemainingTime();
    const GameTime untilTick =
        _lastMoneyCaseGrabTime + GameTime::Seconds(settings.MoneyCaseTickInterval()) - Vexnet::NetworkEnviroment::Now();
    const int afterTick = carrierScore + settings.ScorePerMoneyCaseTick();
    const bool isTickFirst = untilEnd >= untilTick, hasScored = carrier == _lastObjectiveScoreTickTeamId;
    const bool isWon = isTickFirst ? afterTick >= settings.WinScoreValue()
                       : hasScored ? carrierScore > otherScore
                                   : afterTick > otherScore;
    const GameTime left = !isTickFirst && hasScored ? untilEnd : untilTick;
    return isWon ? std::max(0, left.InWholeSeconds()) : -1;
}

} // namespace Game::UI::GameScreenComponents
