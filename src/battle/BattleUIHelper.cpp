#include "battle/BattleUIHelper.h"

#include "battle_net/NetworkEnviroment.h"
#include "characters/Character.h"
#include "characters/weapon/WeaponLogic.h"
#include "engine/world/Time.h"

#include <algorithm>

namespace Game {

KillerData KillerData::Of(Character* killer) {
    const BattleManager::Player* player = BattleManager::GetPlayer(killer);
    if (!player)
        return {};
    return {killer,
            player->avatarId,
            player->avatarFrameLevel,
            player->avatarFrameGrade,
            player->flagId,
            player->countryCode,
            killer->weapon->sync.isSecondaryWeaponSelected};
}

bool BattleUIHelper::IsSelectingPreset() const {
    return !BattleManager::Instance()->IsLocalPlayerAlive();
}

void BattleUIHelper::HandleOfflineSelectPreset(float respawnDelay, const BattleManager::Player& player,
                                               Character* killer) {
    constexpr float moment = 0.3f; // in which the character appears
    SelectPresetTime = respawnDelay + moment;
    OnSelectPreset.Raise(
        {KillerData::Of(killer), Vexnet::NetworkEnviroment::Now(), player.activePreset, player.isPresetBlocked});
}

void BattleUIHelper::Update() {
    if (IsSelectingPreset())
        SelectPresetTime = std::max(0.0f, SelectPresetTime - Engine::Time::DeltaTime());
}

} // namespace Game
