/*
 * Opens and closes the loot boxes on the platform in step with the floors. When a floor is cleared
 * the manager refills the boxes and calls Lock on them, and on arrival it calls Unlock. Whether a
 * box counts as unlocked is kept in the "Open" flag of its animator, so state and lid cannot
 * differ.
 */
#include "battle/zombies/ZombieLoot.h"

#include "battle/BattlePlayer.h"
#include "battle/zombies/ZombieModeGameLogic.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/TimeManager.h"
#include "characters/Character.h"
#include "content/battle/ZombieModeConfig.h"
#include "engine/animation/Animator.h"

#include <algorithm>

namespace Game::ZombieMode {

using Vexnet::NetworkEnviroment;

REFLECT(ZombieLootBox, AbstractLootBox)

bool ZombieLootBox::Unlocked() const {
    return _animator->GetBool("Open");
}

void ZombieLootBox::SetUnlocked(bool value) {
    _animator->SetBool("Open", value);
}

// The longer of the two times counts: with 12 seconds to go and a pick-up time of 8, it is 12
// seconds from now.
GameTime ZombieLootBox::GetLockTimestamp() const {
    const auto& rules = static_cast<const ZombieModeGameLogic&>(*BattleManager::Instance()->GameLogic());
    return NetworkEnviroment::TimeManager().ConvertToGameTime(
        NetworkEnviroment::Now(), std::max(rules.EstimatedArrivalTime(), ZombieModeConfig::Instance().lootPickUpTime));
}

ZombieLootManager::ZombieLootManager(const std::vector<ZombieLootBox*>& lootBoxes,
                                     const ZombieQuestManager& questManager)
    : LootHelperBase({lootBoxes.begin(), lootBoxes.end()}), _questManager(questManager) {}

void ZombieLootManager::OnFloorCleared() {
    RefillBoxes();
    // The last box is left out when the quest failed.
    for (AbstractLootBox* box : _lootBoxes)
        if (box != _lootBoxes.back() || !_questManager.IsQuestFailed())
            box->Lock();
}

void ZombieLootManager::CloseBoxes() {
    for (AbstractLootBox* box : _lootBoxes)
        box->Unlock();
}

void ZombieLootManager::CheatGiveLoot(Loot::LootType type, Character& character) {
    if (Loot::PlayerDropStorage* storage = character.Player ? GetPlayerDropStorage(character.Player->id) : nullptr)
        storage->CheatGiveLoot(type, character);
}

} // namespace Game::ZombieMode
