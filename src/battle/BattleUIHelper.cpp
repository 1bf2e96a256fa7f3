#include "battle/BattleUIHelper.h"

#include "battle_net/NetworkEnviroment.h"
#include "characters/Character.h"
#include "engine/world/Time.h"

#include <algorithm>
#include <utility>

namespace Game {

bool BattleUIHelper::IsSelectingPreset() const {
    return !BattleManager::Instance()->IsLocalPlayerAlive();
}

void BattleUIHelper::HandleOfflineSelectPreset(float respawnDelay, const BattleManager::Player& player,
                                               Character* killer) {
    constexpr float moment = 0.3f; // in which the character appears
    SelectPresetTime = respawnDelay + moment;
    _isChoiceOpen = true;
    OnSelectPreset.Raise(
        {KillerData::Of(killer), Vexnet::NetworkEnviroment::Now(), player.activePreset, player.isPresetBlocked});
}

void BattleUIHelper::Update() {
    if (IsSelectingPreset())
        SelectPresetTime = std::max(0.0f, SelectPresetTime - Engine::Time::DeltaTime());
    else if (std::exchange(_isChoiceOpen, false))
        OnSelectPresetFinished.Raise();
}

} // namespace Game
