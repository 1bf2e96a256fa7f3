/*
 * Runs the clock of a battle. Timer takes the mission's template from EventDisplays or, failing
 * that, from the config; the display is initialized, put into a group by force, and from then on
 * each Drive call settles the group before the text. The default display counts and moves but
 * stays hidden; a subclass brings it into view through IsShown, ShowSecond and Moved. Initialize
 * has to come before UpdateParent and ResetParent, as both need the parent it notes.
 */
#include "ui/battle/displays/Timer.h"

#include "battle/BattleManager.h"
#include "battle/BattleUIHelper.h"
#include "battle/tutorial/TutorialLogic.h"
#include "characters/visual/BattleSounds.h"
#include "core/text/TextsManager.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/ui/UIText.h"
#include "ui/battle/displays/EventDisplays.h"
#include "ui/battle/displays/GameplayUIConfig.h"

#include <algorithm>

namespace Game::UI::GameScreenComponents {

REFLECT(AbstractInGameTimerDisplay, Engine::Component)
REFLECT(NoInGameTimerDisplay, AbstractInGameTimerDisplay)
REFLECT(DefaultInGameTimerDisplay::UIPosition, Engine::NoBase, FIELD(localPosition), FIELD(localSize))
REFLECT(DefaultInGameTimerDisplay, AbstractInGameTimerDisplay, FIELD(_root), FIELD(_label),
        FIELD(_adjustableRectTransform), FIELD(_respawnUIPosition), FIELD(_normalUIPosition))
REFLECT(ControlNY2022InGameTimerDisplay, DefaultInGameTimerDisplay)
REFLECT(Timer, GameScreenComponent, FIELD(_inGameGroupParent), FIELD(_respawnGroupParent))

void DefaultInGameTimerDisplay::Initialize() {
    // Noted before anything is moved; a null here is what UpdateParent and ResetParent take for a
    // missing Initialize call.
    _defaultRootTransform = _root->GetTransform().GetParent();
}

void DefaultInGameTimerDisplay::ManualUpdate(Character*, bool) {
    _root->SetActive(IsShown());
    const BattleManager& battle = *BattleManager::Instance();
    const int seconds = std::max(0, battle.RemainingTime().InWholeSeconds());
    const bool isOvertime = seconds < 1 && battle.ShouldDisplayTimerOvertimeLabel();
    // At zero the second can stay the same while overtime begins, so both are compared. Once the
    // battle is finished the last text stays. _value starts at -1, which the clamped seconds never
    // reach, so the first pass of a running battle writes.
    if (battle.IsGameFinished || (seconds == _value && isOvertime == _isOvertime))
        return;
    ShowSecond(*_label, seconds);
    _value = seconds;
    _isOvertime = isOvertime;
    // 125 seconds give 2:05.
    _label->SetText(isOvertime ? TextsManager::GetText("gameinfo_overtime")
                               : Engine::Format("{0}:{1:00}", seconds / 60, seconds % 60));
}

void DefaultInGameTimerDisplay::UpdateParent(Engine::RectTransform& inGameGroup, Engine::RectTransform& respawnGroup,
                                             bool forced) {
    if (!_defaultRootTransform) {
        Engine::Log::Error("UpdateParent execution failure: call Initialize() first");
        return;
    }
    const bool isOut = BattleManager::Instance()->BattleUIHelper().IsSelectingPreset();
    Engine::Transform& group = (isOut ? respawnGroup : inGameGroup).GetTransform();
    // DisplayParent names the in-game group, so a new display may already stand there; without
    // force it would leave here before it got its position and size.
    if (!forced && Moved().GetParent() == &group)
        return;
    Moved().SetParent(&group, false);
    const UIPosition& place = isOut ? _respawnUIPosition : _normalUIPosition;
    _adjustableRectTransform->SetAnchoredPosition(place.localPosition);
    _adjustableRectTransform->SetSizeDelta(place.localSize);
}

void DefaultInGameTimerDisplay::ResetParent() {
    if (!_defaultRootTransform)
        Engine::Log::Error("ResetParent execution failure: call Initialize() first");
    else
        _root->GetTransform().SetParent(_defaultRootTransform);
}

bool ControlNY2022InGameTimerDisplay::IsShown() const {
    return !TutorialLogic::Current();
}

// ManualUpdate calls this only when the text changes, so the sound plays once each at 5, 4, 3, 2
// and 1 and is silent at 0. The label is red from 30 down.
void ControlNY2022InGameTimerDisplay::ShowSecond(Engine::UIText& label, int seconds) const {
    constexpr int heard = 5, seen = 30; // seconds before the end
    label.SetColor(seconds <= seen ? Engine::Color{1, 0.42f, 0.36f, 1} : Engine::Color::White());
    if (seconds > 0 && seconds <= heard)
        BattleSounds::PlayLastSecond();
}

const AbstractInGameTimerDisplay* Timer::FindTemplate(MissionType mission) const {
    if (const AbstractInGameTimerDisplay* own =
            EventDisplays::Find(mission, &EventDisplays::_inGameTimerDisplayTemplate))
        return own;
    return GameplayUIConfig::Instance().InGameTimerDisplay().GetInGameTimerDisplayTemplate(mission);
}

void Timer::Initialize(AbstractInGameTimerDisplay& display) {
    display.Initialize();
    display.UpdateParent(*_inGameGroupParent, *_respawnGroupParent, true);
}

void Timer::Drive(AbstractInGameTimerDisplay& display, Character* target, bool immediately) {
    display.UpdateParent(*_inGameGroupParent, *_respawnGroupParent, false);
    display.ManualUpdate(target, immediately);
}

} // namespace Game::UI::GameScreenComponents
