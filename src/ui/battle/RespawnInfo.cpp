/*
 * Shows a dead player the countdown to his return, his killer and the loadouts he can choose from.
 * An offered choice is only stored and marked as new. LateUpdateComponent shows it once the view
 * has been wanted without a break for longer than the delay, fills it once for each new choice and
 * then keeps the countdown, ultimates and keys up to date. Clicks go to the server, or straight to
 * the battle when offline.
 */
#include "ui/battle/RespawnInfo.h"

#include "abilities/AbstractAbility.h"
#include "battle/BattleManager.h"
#include "battle/BattleUIHelper.h"
#include "battle/tutorial/TutorialLogic.h"
#include "battle_net/NetworkEnviroment.h"
#include "characters/AbilityLogic.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "core/settings/LocalSettings.h"
#include "core/settings/Switches.h"
#include "core/text/TextsManager.h"
#include "engine/input/Input.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/UIText.h"
#include "engine/world/Time.h"
#include "session/ClientManager.h"
#include "session/ServerRespawnState.h"
#include "ui/battle/GameCameraPostEffectControl.h"
#include "ui/battle/KillerView.h"
#include "ui/loadout/LoadoutPresets.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

namespace Game::UI::GameScreenComponents {

REFLECT(RespawnInfo, GameScreenComponent, FIELD(_showDelay), FIELD(_canvasGroup), FIELD(_loadoutPresets),
        FIELD(_choiceGroup), FIELD(_respawnDelayLabel), FIELD(_killerView), FIELD(_postEffectControl),
        FIELD(_blurValue), FIELD(_fadeValue))

using Vexnet::NetworkEnviroment;

void RespawnInfo::Init() {
    _loadoutPresets->onPresetClick.Add(this, &RespawnInfo::ProcessPresetClick);
    TextsManager::onLanguageUpdate().Add(this, [this] {
        // Both values only mark what is shown as outdated: the next update that shows the view
        // fills it again and writes the countdown even if its number is the same.
        _isChoiceNew = true;
        _shownSeconds = -1;
    });
}

void RespawnInfo::OnScreenEnable(Character*) {
    _canvasGroup->Hide(Fade::None);
    BattleUIHelper& choices = BattleManager::Instance()->BattleUIHelper();
    // Removing before adding keeps it at one subscription, however often the screen is enabled.
    choices.OnSelectPreset.Remove(this, &RespawnInfo::ProcessSelectPresetStarted);
    choices.OnSelectPreset.Add(this, &RespawnInfo::ProcessSelectPresetStarted);
    ClientRespawnState::onStateUpdate().Remove(this, &RespawnInfo::ProcessHeroesInUseUpdated);
    ClientRespawnState::onStateUpdate().Add(this, &RespawnInfo::ProcessHeroesInUseUpdated);
    _timer = 0;
    _gameOver = false;
    // Catches up with a choice offered before this subscription.
    if (choices.LastOffer)
        ProcessSelectPresetStarted(*choices.LastOffer);
}

void RespawnInfo::OnScreenDisable() {
    // The battle may be gone before its screen, and then there is nothing left to unsubscribe
    // from.
    if (BattleManager::Instance())
        BattleManager::Instance()->BattleUIHelper().OnSelectPreset.Remove(this,
                                                                          &RespawnInfo::ProcessSelectPresetStarted);
    _timer = 0;
    _isChoiceNew = false;
    _loadoutPresets->Cleanup();
    if (std::exchange(_isKillerShown, false))
        _killerView->Clear();
}

// As soon as one of these conditions fails, the timer falls back to zero and the view hides.
bool RespawnInfo::IsWanted() const {
    const BattleManager& battle = *BattleManager::Instance();
    return !_gameOver && !battle.IsGameFinished && !TutorialLogic::Current() && !battle.IsLocalPlayerAlive() &&
           battle.BattleUIHelper().IsSelectingPreset() && !LocalSettings::Instance().IsSpectator;
}

void RespawnInfo::ProcessSelectPresetStarted(const PresetChoice& data) {
    _currentPresetIndex = data.activePresetIndex;
    _killerData = data.killerData;
    _isChoiceNew = true;
}

void RespawnInfo::LateUpdateComponent(Character*, bool immediately) {
    // It starts anew instead of pausing, so each death waits the full delay. With a delay of 1
    // second the view appears after 1.05.
    _timer = IsWanted() ? _timer + Engine::Time::DeltaTime() : 0;
    using Engine::Key;
    // Counts only while he is alive, when the arrows can't be meant for the loadouts. The sum is
    // kept for the choice after his death.
    if (BattleManager::Instance()->IsLocalPlayerAlive() &&
        std::ranges::any_of(std::array{Key::UpArrow, Key::DownArrow, Key::LeftArrow, Key::RightArrow},
                            Engine::Input::GetKey))
        _arrowsTime += Engine::Time::DeltaTime();
    constexpr float moment = 0.05f; // in which the choice has come, too
    const bool isShown = _timer > _showDelay + moment;
    // Who is back can be shot at once, and has to see himself.
    _canvasGroup->SetShown(isShown, FadeUnless(immediately || BattleManager::Instance()->IsLocalPlayerAlive()));
    const bool isSeen = Switches::BattleSigns.IsOn();
    const bool isDimmed = isShown && isSeen;
    // Has to come before the return below, so that blur and fade go back to 0 when the view hides.
    _postEffectControl->SetParams(1, isDimmed ? _blurValue : 0, 0, isDimmed ? _fadeValue : 0);
    if (!isShown) {
        if (std::exchange(_isKillerShown, false)) {
            _killerView->Clear();
            _arrowsTime = 0;
        }
        return;
    }
    // The choice may come before he is seen to be back: then it was shown too early, and is hidden by now.
    if (std::exchange(_isChoiceNew, false) || !_isKillerShown) {
        // The presets have to be filled before the locks are refreshed, as that reads the selected
        // index back from them.
        _loadoutPresets->Initialize(_currentPresetIndex);
        RefreshOperatorsLocks(true);
        _killerView->SetData(_killerData);
        _isKillerShown = true;
    }
    _killerView->UpdateView();
    RefreshOperatorsUltimates();
    const float left = BattleManager::Instance()->BattleUIHelper().SelectPresetTime;
    const auto seconds = static_cast<int>(std::lround(left));
    // The text is built only when the rounded number changes: 4.4 and 3.6 seconds left both show
    // 4.
    if (std::exchange(_shownSeconds, seconds) != seconds)
        _respawnDelayLabel->SetText(TextsManager::GetTextFormat("respawn_countdown", "#FAC752", seconds));
    // What reaches the server after he is back there would only be for his next life.
    constexpr float wayToServer = 0.6f;
    const bool isLate = left < wayToServer;
    _choiceGroup->interactable = !isLate && isSeen;
    _choiceGroup->alpha = isLate ? 0.5f : 1;
    constexpr float slip = 0.3f; // seconds
    // The time is a sum over the whole life, not that of one press: three presses of 0.15 seconds
    // give 0.45 and pass the limit. When the choice is late or the signs are off, the keys are
    // ignored like the clicks.
    if (_choiceGroup->interactable)
        _loadoutPresets->StepByKeys(true, _arrowsTime > slip);
}

void RespawnInfo::RefreshOperatorsLocks(bool immediately) {
    _loadoutPresets->ShowHeroesInUse(immediately);
    // In a client the group's selection is what counts, so the index follows it. Offline it is
    // kept by ProcessPresetClick.
    if (NetworkEnviroment::IsClient())
        _currentPresetIndex = _loadoutPresets->SelectedIndex();
}

void RespawnInfo::RefreshOperatorsUltimates() const {
    const Character* own = BattleManager::Instance()->LocalCharacter();
    const AbstractAbility* ultimate = own ? CharacterLogic::AbilityLogic::UltimateOf(*own) : nullptr;
    // Every preset gets a call, with null for all but the hero he played, so that a mark from an
    // earlier life doesn't stay. Without a character of his own, all of them get null.
    for (const LoadoutPreset* preset : _loadoutPresets->Presets())
        preset->ShowUltimate(ultimate && own->battleLogic->spawnData.hero.id == preset->GetInfo() ? ultimate : nullptr);
}

void RespawnInfo::ProcessPresetClick(LoadoutPreset& preset) {
    if (!NetworkEnviroment::IsOffline()) { // it counts once the server has confirmed the hero
        // The index stays as it is here and is read back in RefreshOperatorsLocks.
        ClientManager::Instance()->SelectPreset(preset.Index());
        return;
    }
    // A click on the preset already in use would only change it to itself.
    if (preset.Index() == _currentPresetIndex)
        return;
    _currentPresetIndex = preset.Index();
    BattleManager::Instance()->ChangePreset(preset.Index());
}

} // namespace Game::UI::GameScreenComponents
