#include "ui/battle/displays/NewYearDisplays.h"

#include "battle/BattleEntity.h"
#include "battle/BattleUIHelper.h"
#include "battle/events/NewYearControl.h"
#include "battle/events/NewYearDeathmatch.h"
#include "battle/points/ControlPointNY2022.h"
#include "characters/Character.h"
#include "core/settings/LocalSettings.h"
#include "core/text/TextsManager.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "engine/world/Time.h"

#include <algorithm>

namespace Game::UI::GameScreenComponents {

REFLECT(ControlNY2022ScoresDisplay::PointRockets, Engine::NoBase, FIELD(rockets), FIELD(background),
        FIELD(defaultWidth), FIELD(widthPerRocket))
REFLECT(ControlNY2022ScoresDisplay::UIPosition, Engine::NoBase, FIELD(min), FIELD(max))
REFLECT(ControlNY2022ScoresDisplay, ControlScoresDisplay, FIELD(_controlPointsRockets), FIELD(_goalRocketImages),
        FIELD(_rocketActiveColor), FIELD(_rocketInactiveColor), FIELD(_respawnUIPosition), FIELD(_normalUIPosition))
REFLECT(ControlPointsNY2022CompassPointer, ControlPointsCompassPointer,
        FIELD(_showCaptureProgressForVisibleControlPointsOnly))
REFLECT(ControlNY2022InGameInfoDisplay, ControlInGameInfoDisplay)
REFLECT(RocketsInGameInfoDisplay, ControlNY2022InGameInfoDisplay, FIELD(_rocketLaunchedMessage))
REFLECT(DefaultNY2022ScoresDisplay, DefaultScoresDisplay)
REFLECT(MoneyCaseNY2022CompassPointer, MoneyCaseCompassPointer, FIELD(_timerLabel))
REFLECT(DeathmatchNY2022InGameInfoDisplay::PopupMessages, Engine::NoBase, FIELD(scoreTickAlly), FIELD(scoreTickEnemy),
        FIELD(countdown))
REFLECT(DeathmatchNY2022InGameInfoDisplay::InfoMessages, MoneyCaseRemarks, FIELD(moneyCaseUncaptured),
        FIELD(moneyCaseCapturedByPlayer), FIELD(moneyCaseCapturedByAlly), FIELD(moneyCaseCapturedByEnemy),
        FIELD(moneyCaseRespawning))
REFLECT(DeathmatchNY2022InGameInfoDisplay::CountdownSettings, Engine::NoBase, FIELD(normalScoreCountdownStart),
        FIELD(lastScoreCountdownStart))
REFLECT(DeathmatchNY2022InGameInfoDisplay, AbstractInGameInfoDisplay, FIELD(_popupMessages), FIELD(_infoMessages),
        FIELD(_countdownSettings))

namespace {

template <class Logic>
Logic* FindLogic() {
    return dynamic_cast<Logic*>(BattleManager::Instance()->GameLogic());
}

} // namespace

bool ControlNY2022ScoresDisplay::SetupControlPointsData(const ControlNY2022GameLogic& logic) {
    const std::size_t points = logic.ControlPoints().size(), indicators = ControlPointsIndicators().size();
    if (points != indicators) {
        Engine::Log::Error("Control points amount ({0}) and indicators amount ({1}) doesn't match", points, indicators);
        SetObjectActive(false);
        return false;
    }
    for (const PointRockets& point : _controlPointsRockets)
        point.background->GetRectTransform().SetSizeWithCurrentAnchors(
            Engine::Axis::Horizontal,
            point.defaultWidth +
                point.widthPerRocket * static_cast<float>(logic.TargetRocketsLaunchAmountPerPlatform()));
    return true;
}

void ControlNY2022ScoresDisplay::UpdateParent(Engine::RectTransform&) {
    const bool isOut = BattleManager::Instance()->BattleUIHelper().IsSelectingPreset();
    const UIPosition& place = isOut ? _respawnUIPosition : _normalUIPosition;
    GetComponent<Engine::RectTransform>()->SetOffsets(place.min, place.max);
}

void ControlNY2022ScoresDisplay::ManualUpdate(Character& target) {
    const auto* logic = FindLogic<const ControlNY2022GameLogic>();
    if (!logic)
        return;
    if (!_isSetupValid)
        _isSetupValid = SetupControlPointsData(*logic);
    if (!*_isSetupValid)
        return;
    ControlScoresDisplay::ManualUpdate(target);
    for (std::size_t i = 0; i < logic->ControlPoints().size(); ++i) {
        const ControlPoint& point = *logic->ControlPoints()[i];
        const ControlPointIndicator& shown = ControlPointsIndicators()[i];
        shown.fillImage->SetEnabled(true);
        shown.backFillImage->SetEnabled(true);
        shown.controlPointIcon->SetEnabled(point.syncData.state != AbstractActivationPoint::State::CapturedByAttackers);
        Show(_controlPointsRockets[i].rockets, logic->TargetRocketsLaunchAmountPerPlatform(), 0,
             logic->GetRocketsLeft(point));
    }
    const int goal = logic->TargetTotalRocketsLaunchAmount();
    Show(_goalRocketImages, goal, logic->CurrentRocketsLaunchAmount(), goal);
}

void ControlNY2022ScoresDisplay::Show(const Images& rockets, int used, int firstActive, int activeEnd) const {
    for (int i = 0; i < std::ssize(rockets); ++i) {
        Engine::UIImage& rocket = *rockets[i];
        rocket.SetObjectActive(i < used);
        rocket.SetColor(i >= firstActive && i < activeEnd ? _rocketActiveColor : _rocketInactiveColor);
    }
}

bool ControlPointsNY2022CompassPointer::IsAllied(const ControlPoint& point, const Character& target) const {
    return LocalSettings::Instance().IsSpectator ? point.IsCapturedByAllies(TeamId::SWAT)
                                                 : point.IsCapturedByAllies(&target);
}

float ControlPointsNY2022CompassPointer::Fill(AbstractActivationPoint::State state, float progress) const {
    using State = AbstractActivationPoint::State;
    return state == State::Inactive    ? 0
           : state == State::Activated ? 1
                                       : ControlPointsCompassPointer::Fill(state, progress);
}

void RocketsInGameInfoDisplay::ManualUpdate(Character& target, bool immediately) {
    const auto* logic = FindLogic<const ControlNY2022GameLogic>();
    const int launched = logic ? logic->CurrentRocketsLaunchAmount() : 0;
    if (logic && launched >= logic->TargetTotalRocketsLaunchAmount())
        return; // the last one ends the match
    if (std::exchange(_launchedRockets, launched) != launched && _hasSeenTaken)
        _untoldLaunchSince = Engine::Time::Now();
    _hasSeenTaken |= logic && std::ranges::any_of(logic->ControlPoints(), [](const ControlPoint* point) {
                         return point->syncData.state == AbstractActivationPoint::State::CapturedByAttackers;
                     });
    ControlNY2022InGameInfoDisplay::ManualUpdate(target, immediately);
    // A client hears a moment later that the point rests, of which a message tells, too.
    constexpr double moment = 0.3; // seconds
    if (!_untoldLaunchSince || Engine::Time::Now() < *_untoldLaunchSince + moment || immediately ||
        BattleManager::Instance()->BattleUIHelper().IsSelectingPreset())
        return;
    _untoldLaunchSince.reset();
    ShowPopupMessage(TextsManager::GetTextFormat(_rocketLaunchedMessage, logic->SecondsPerRocket()), true);
}

std::string RocketsInGameInfoDisplay::Complete(std::string info) const {
    const auto* logic = FindLogic<const ControlNY2022GameLogic>();
    return !logic ? info
                  : info + "\n" +
                        TextsManager::GetTextFormat("gamescreen_rockets_launched", logic->CurrentRocketsLaunchAmount(),
                                                    logic->TargetTotalRocketsLaunchAmount());
}

std::string DefaultNY2022ScoresDisplay::LabelOf(int score) const {
    const auto* logic = FindLogic<const DeathmatchNY2022GameLogic>();
    return Engine::Format("{0}/{1}", score, logic ? logic->CurrentEventSettings().winScoreValue : 999);
}

void MoneyCaseNY2022CompassPointer::ManualUpdate(Character* target) {
    using State = DeathmatchGameLogic::MoneyCaseState;
    const auto* logic = FindLogic<const DeathmatchNY2022GameLogic>();
    const State state = logic ? logic->CurrentMoneyCaseState() : State::Respawning;
    MoneyCaseCompassPointer::ManualUpdate(state == State::Respawning ? nullptr : target);
    if (!logic)
        return;
    _timerLabel->SetText(std::to_string(logic->MoneyCaseToScoreSecondsLeft()));
    _timerLabel->SetEnabled(state != State::None);
    _moneyCaseIndicator._alertImage->SetEnabled(state == State::None);
}

void DeathmatchNY2022InGameInfoDisplay::Initialize() {
    AbstractInGameInfoDisplay::Initialize();
    auto* logic = FindLogic<DeathmatchNY2022GameLogic>();
    if (!logic)
        return Engine::Log::Warning("Score: no DeathmatchNY2022GameLogic found at BattleManager");
    logic->OnObjectiveTickScore.Add(this, &DeathmatchNY2022InGameInfoDisplay::ProcessObjectiveTickScore);
}

// A client may hear of it while it still sees the last second, which isn't told again.
void DeathmatchNY2022InGameInfoDisplay::ProcessObjectiveTickScore(TeamId team) {
    _isCounting = false;
    if (_lastTarget && _lastTarget->BattleEntity())
        ShowPopupMessage(TextsManager::GetText(team == SideOf(*_lastTarget) ? _popupMessages.scoreTickAlly
                                                                            : _popupMessages.scoreTickEnemy),
                         true);
}

const std::string& DeathmatchNY2022InGameInfoDisplay::InfoOf(const DeathmatchNY2022GameLogic& logic,
                                                             const Character& target) const {
    using State = DeathmatchGameLogic::MoneyCaseState;
    const Character* carrier = DeathmatchGameLogic::MoneyCaseHolder();
    if (logic.CurrentMoneyCaseState() == State::Respawning)
        return _infoMessages.moneyCaseRespawning;
    if (!carrier)
        return _infoMessages.moneyCaseUncaptured;
    return IsPlayer(carrier)                   ? _infoMessages.moneyCaseCapturedByPlayer
           : carrier->Team() == SideOf(target) ? _infoMessages.moneyCaseCapturedByAlly
                                               : _infoMessages.moneyCaseCapturedByEnemy;
}

int DeathmatchNY2022InGameInfoDisplay::GetCountdownStart(const DeathmatchNY2022GameLogic& logic) const {
    const Character* carrier = DeathmatchGameLogic::MoneyCaseHolder();
    const DeathmatchNY2022GameLogic::EventSettings& rules = logic.CurrentEventSettings();
    const bool isLast =
        carrier && logic.GetTeamScore(carrier->Team()) + rules.moneyCaseTickScore >= rules.winScoreValue;
    return isLast ? _countdownSettings.lastScoreCountdownStart : _countdownSettings.normalScoreCountdownStart;
}

void DeathmatchNY2022InGameInfoDisplay::ManualUpdate(Character& target, bool immediately) {
    _lastTarget = &target;
    const auto* logic = FindLogic<const DeathmatchNY2022GameLogic>();
    if (immediately || !logic) {
        HideInfo();
        return;
    }
    ShowDoer(DeathmatchGameLogic::MoneyCaseHolder(), target);
    ShowInfoText(InfoOf(*logic, target), _infoMessages.Choose(*logic, SideOf(target)));
    if (BattleManager::Instance()->BattleUIHelper().IsSelectingPreset())
        return;
    const int left = logic->MoneyCaseToScoreSecondsLeft();
    if (left > GetCountdownStart(*logic) || !DeathmatchGameLogic::MoneyCaseHolder()) {
        _countdown = 0;
        if (std::exchange(_isCounting, false))
            HidePopupMessage(); // it was lost
        return;
    }
    if (left <= 0 || left == _countdown)
        return;
    _countdown = left;
    _isCounting = true;
    ShowPopupMessage(TextsManager::GetTextFormat(_popupMessages.countdown, left), true);
}

} // namespace Game::UI::GameScreenComponents
