#include "ui/battle/RespawnInfo.h"

#include "battle/BattleManager.h"
#include "battle/BattleUIHelper.h"
#include "engine/base/Format.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/UIText.h"
#include "engine/world/Time.h"
#include "platform/LocalSettings.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"

namespace Game::UI::GameScreenComponents {

REFLECT(RespawnInfo, GameScreenComponent, FIELD(_showDelay), FIELD(_canvasGroup), FIELD(_respawnDelayLabel))

void RespawnInfo::OnScreenEnable(Character*) {
    _canvasGroup->SetActive(false, true, false);
    _timer = 0;
    _gameOver = false;
}

bool RespawnInfo::IsWanted() const {
    const BattleManager& battle = *BattleManager::Instance();
    return !_gameOver && !battle.IsLocalPlayerAlive() && battle.BattleUIHelper().IsSelectingPreset() &&
           !LocalSettings::Instance().IsSpectator;
}

void RespawnInfo::LateUpdateComponent(Character*, bool immediately) {
    _timer = IsWanted() ? _timer + Engine::Time::DeltaTime() : 0;
    const bool isShown = _timer > _showDelay;
    _canvasGroup->SetActive(isShown, immediately, true);
    if (isShown)
        _respawnDelayLabel->SetText(Engine::Format("RESPAWN IN <color=#FAC752>{0:0}</color>",
                                                   BattleManager::Instance()->BattleUIHelper().SelectPresetTime));
}

} // namespace Game::UI::GameScreenComponents
