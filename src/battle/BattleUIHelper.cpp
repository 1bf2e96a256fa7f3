#include "battle/BattleUIHelper.h"

#include "battle_net/NetworkEnviroment.h"
#include "content/battle/GameplayConfig.h"
#include "content/battle/MissionType.h"
#include "core/settings/LocalSettings.h"
#include "engine/world/Time.h"

#include <algorithm>
#include <utility>

namespace Game {

bool BattleUIHelper::IsSelectingPreset() const {
    return !BattleManager::Instance()->IsLocalPlayerAlive() && !LocalSettings::Instance().IsSpectator;
}

void BattleUIHelper::HandleSelectPreset(const SelectPresetMessage& message, MissionType missionType) {
    const GameplayConfig& config = *GameplayConfig::Instance();
    float respawnDelay = 0;
    if (missionType == MissionType::Deathmatch)
        respawnDelay = config.deathmatchSettings.RespawnDelay() + message.selectPresetPenalty;
    else if (missionType == MissionType::Control)
        respawnDelay = config.controlSettings.respawnDelay;
    else if (missionType == MissionType::TeamDeathmatch)
        respawnDelay = config.teamDeathmatchSettings.respawnDelay;
    else if (missionType == MissionType::PointControlScoring)
        respawnDelay = config.singlePointControlSettings.characterRespawnDelay;
    const int onTheWay = Vexnet::NetworkEnviroment::Now() - message.time;
    Offer(respawnDelay - static_cast<float>(onTheWay) / 1000, message.GetData());
}

void BattleUIHelper::HandleOfflineSelectPreset(float respawnDelay, const BattleManager::Player& player,
                                               Character* killer) {
    Offer(respawnDelay, SelectPresetMessage::CreateDataForPlayer(player, killer));
}

void BattleUIHelper::Offer(float respawnDelay, const SelectPresetMessage::Data& data) {
    constexpr float moment = 0.3f; // in which the character appears
    SelectPresetTime = respawnDelay + moment;
    _isChoiceOffered = true;
    OnSelectPreset.Raise(data);
}

void BattleUIHelper::Update() {
    if (IsSelectingPreset()) {
        // A server's offer may be here before the death is shown.
        _isChoiceOpen |= std::exchange(_isChoiceOffered, false);
        SelectPresetTime = std::max(0.0f, SelectPresetTime - Engine::Time::DeltaTime());
    } else if (std::exchange(_isChoiceOpen, false)) {
        OnSelectPresetFinished.Raise();
    }
}

} // namespace Game
