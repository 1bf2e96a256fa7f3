/*
 * Keeps the zombie mode's panel in step with the battle by asking the game logic anew in each
 * LateUpdateComponent call. That call first decides whether the panel is seen at all, then
 * refreshes the quest, the clock and the floor title, and last either the bar of zombies left or
 * the countdown to the next wave. The values last shown are remembered, so that texts are not
 * rewritten in each frame; -1 or a null quest forces a refresh. A routine draws a second bar after
 * the first.
 */
#include "ui/battle/displays/ZombieWaveInfo.h"

#include "battle/zombies/ZombieModeGameLogic.h"
#include "battle_net/NetworkEnviroment.h"
#include "config/ids/IdExtensions.h"
#include "content/look/UIConfig.h"
#include "core/settings/LocalSettings.h"
#include "core/text/Percent.h"
#include "core/text/TextsManager.h"
#include "core/text/TimeFormatter.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "progression/quests/ZombieQuestData.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"

#include <algorithm>
#include <utility>

namespace Game::UI::GameScreenComponents {

using Vexnet::NetworkEnviroment;
using TitleType = ZombieModeGameLogic::TitleType;

REFLECT(ZombieWaveInfo::StateView, Engine::NoBase, FIELD(_label), FIELD(_rootCustomCanvasGroup))
REFLECT(ZombieWaveInfo::CurrentQuestView, Engine::NoBase, FIELD(_rootCustomCanvasGroup), FIELD(_missionActiveStateView),
        FIELD(_missionCompleteStateView), FIELD(_missionFailedStateView))
REFLECT(ZombieWaveInfo, GameScreenComponent, FIELD(_zombieWaveText), FIELD(_zombieCountRoot), FIELD(_zombieCountText),
        FIELD(_zombieCountSlider), FIELD(_zombieCountSecondarySlider), FIELD(_waveTimerRoot), FIELD(_nextWaveInLabel),
        FIELD(_floorProgressTimeLabel), FIELD(_zombieCountUpdateSpeed), FIELD(_zombieCountUpdateDelay),
        FIELD(_currentQuestView))

namespace {

void ShowSeconds(Engine::UIText& label, int seconds, int& shown) {
    // Stores the new value and compares the old one in one step: with 12 shown and 11 given, 11 is
    // kept and the label rewritten; a second call with 11 does nothing.
    if (std::exchange(shown, seconds) != seconds)
        label.SetText(Utils::TimeFormatter::FormatMinutesAndSeconds(seconds));
}

} // namespace

void ZombieWaveInfo::StateView::SetActive(bool enabled, bool immediately) {
    _rootCustomCanvasGroup->SetShown(enabled, FadeUnless(immediately));
}

void ZombieWaveInfo::StateView::SetDescription(const std::string& text) {
    _label->SetText(text);
}

void ZombieWaveInfo::CurrentQuestView::Init() {
    // Forgotten so that UpdateData writes the texts again, even if the next match starts with the
    // same quest.
    _zombieQuestData = nullptr;
    _rootCustomCanvasGroup->Hide(Fade::None); // the last match may have ended while it was shown
}

void ZombieWaveInfo::CurrentQuestView::UpdateData(const ZombieModeGameLogic& logic) {
    const Data::ZombieQuestId id = logic.CurrentQuestId();
    if (!id.IsValidValue())
        return;
    const bool isKnown = _zombieQuestData && _zombieQuestData->ZombieQuestId() == id;
    // A quest already told is told again only if it asks for updates and the wave is running.
    if (isKnown && !(_zombieQuestData->NeedDataUpdate() && logic.WaveActive()))
        return;
    _zombieQuestData = ZombieQuestIdExtensions::GetData(id);
    if (!_zombieQuestData)
        return;
    // Only a timed task has seconds to tell; they stop at 1, so its text is not given zero or
    // less.
    const int left = _zombieQuestData->task == ZombieQuestData::Task::CompleteInTime
                         ? std::max(1, (logic.CompleteQuestTS() - NetworkEnviroment::Now()).InWholeSeconds())
                         : 0;
    // The exchange comes first so that the seconds are stored for a new quest too; isKnown then
    // lets that quest through even if its seconds equal the old ones.
    if (std::exchange(_secondsLeft, left) == left && isKnown)
        return;
    _missionActiveStateView.SetDescription(
        TextsManager::GetTextFormat("zombie_quest_pays", _zombieQuestData->GetLocalizedDescription(left)));
    // What was done or missed is the whole task, not what was left of its time.
    const std::string task = _zombieQuestData->GetLocalizedDescription(static_cast<int>(_zombieQuestData->time));
    for (StateView* view : {&_missionCompleteStateView, &_missionFailedStateView})
        view->SetDescription(task);
}

void ZombieWaveInfo::CurrentQuestView::UpdateState(const ZombieModeGameLogic& logic, bool immediately) {
    // The order decides: a failed quest shows as failed even while the wave still runs, and
    // complete is what remains once the wave is over without a failure.
    StateView* const state = !logic.CurrentQuestId().IsValidValue() ? nullptr
                             : logic.IsQuestFailed()                ? &_missionFailedStateView
                             : logic.WaveActive()                   ? &_missionActiveStateView
                                                                    : &_missionCompleteStateView;
    _rootCustomCanvasGroup->SetShown(state != nullptr, FadeUnless(immediately));
    // Without a quest the inner views are left alone, so the last one stays in place while the
    // root fades out.
    if (state)
        for (StateView* view : {&_missionActiveStateView, &_missionCompleteStateView, &_missionFailedStateView})
            view->SetActive(view == state, immediately);
}

void ZombieWaveInfo::Init() {
    TextsManager::onLanguageUpdate().Add(this, [this] {
        // Makes the next update write the title and the quest in the new language; with no quest
        // kept, UpdateData does not take the id for a known one.
        _prevWave = -1;
        _currentQuestView._zombieQuestData = nullptr;
    });
}

void ZombieWaveInfo::OnScreenEnable(Character*) {
    _currentQuestView.Init();
    _prevWave = -1; // each match has its own titles
}

void ZombieWaveInfo::LateUpdateComponent(Character* target, bool) {
    const BattleManager* battle = BattleManager::Instance();
    const auto* logic = battle ? dynamic_cast<const ZombieModeGameLogic*>(battle->GameLogic()) : nullptr;
    // logic is null whenever battle is, so testing it first guards the calls on battle that
    // follow.
    const bool isShown = logic && target && battle->MissionType() == MissionType::ZombieMode && logic->Wave() > 0 &&
                         (battle->IsLocalPlayerAlive() || LocalSettings::Instance().IsSpectator);
    if (IsActiveSelf() != isShown)
        SetObjectActive(isShown);
    if (!isShown) {
        _prevZombiesLeft = -1; // the bar may have stopped halfway
        return;
    }
    _currentQuestView.UpdateData(*logic);
    _currentQuestView.UpdateState(*logic, false);
    ShowSeconds(*_floorProgressTimeLabel, NetworkEnviroment::Now().InWholeSeconds(), _floorSeconds);
    ShowWave(*logic);
    _zombieCountRoot->SetActive(logic->WaveActive());
    _waveTimerRoot->SetActive(!logic->WaveActive() && logic->Wave() > 1); // the first floor is near
    if (logic->WaveActive()) {
        ShowZombiesLeft(*logic);
    } else {
        ShowSeconds(*_nextWaveInLabel, logic->TimeLeft(), _nextWaveSeconds);
        _updatingZombieCount.Stop(); // the next floor begins with its own count
    }
}

void ZombieWaveInfo::ShowWave(const ZombieModeGameLogic& logic) {
    if (logic.Wave() == _prevWave)
        return;
    _prevWave = logic.Wave();
    const TitleType title = logic.WaveTitle();
    _zombieWaveText->SetText(
        TextsManager::GetTextFormat(title == TitleType::Beta    ? "zombie_hud_ingame_popup_current_floor_beta"
                                    : title == TitleType::Alpha ? "zombie_hud_ingame_popup_current_floor_alpha"
                                                                : "zombie_hud_ingame_popup_current_floor",
                                    _prevWave));
}

void ZombieWaveInfo::ShowZombiesLeft(const ZombieModeGameLogic& logic) {
    const float left = logic.ZombiesLeftPercent();
    // A value that changes while the routine runs is not stored, so it is still seen as new once
    // the routine has ended.
    if (left == _prevZombiesLeft || _updatingZombieCount)
        return;
    _prevZombiesLeft = left;
    _zombieCountText->SetText(Percent(std::to_string(logic.ZombiesLeftPercentInt())));
    // The rear bar takes the old length before the front one gets the new, so the difference shows
    // what was lost.
    _zombieCountSecondarySlider->SetFillAmount(_zombieCountSlider->FillAmount());
    _zombieCountSlider->SetFillAmount(left);
    const UIConfig& colors = UIConfig::Instance();
    // 0.66 is red, 0.65 and 0.31 have the middle colour, 0.3 is green.
    _zombieCountSlider->SetColor(left > 0.65f  ? colors.redColor
                                 : left > 0.3f ? colors.clanPointsColor
                                               : colors.greenColor);
    _updatingZombieCount = StartRoutine(UpdateSecondaryZombieCountSlider());
}

Engine::Routine ZombieWaveInfo::UpdateSecondaryZombieCountSlider() {
    co_await Engine::Seconds(_zombieCountUpdateDelay);
    // A speed of 3 takes off 0.03 in each frame, so 0.8 falls to 0.5 in about ten. If the front
    // bar has grown, the loop is skipped.
    while (_zombieCountSecondarySlider->FillAmount() > _zombieCountSlider->FillAmount()) {
        co_await Engine::NextFrame();
        _zombieCountSecondarySlider->SetFillAmount(_zombieCountSecondarySlider->FillAmount() -
                                                   _zombieCountUpdateSpeed / 100);
    }
    // Evens out the last step, which may go below the front bar, and lifts the rear one if the
    // front has grown.
    _zombieCountSecondarySlider->SetFillAmount(_zombieCountSlider->FillAmount());
}

} // namespace Game::UI::GameScreenComponents
