/*
 * Holds the zombies of a match in one pool per kind and uses them again instead of making new
 * ones. RegisterZombie fills the pools, GetZombieFromPool finds a free one, and ReviveAndReset
 * brings it to life and counts it. The death handler lowers the same counts, and the limits on
 * spawning rest on them.
 */
#include "battle/zombies/ZombieManager.h"

#include "analytics/BattleStatHelper.h"
#include "battle/BattleEntity.h"
#include "battle/BattleManager.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/components/SyncPoseComponents.h"
#include "bots/AbstractBehaviour.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "characters/ModificatorsLogic.h"
#include "content/battle/ZombieModeConfig.h"
#include "content/events/ZombieData.h"
#include "engine/base/Log.h"

#include <algorithm>

namespace Game::ZombieMode {

using Vexnet::NetworkEnviroment;

// A dead zombie stays active until its entity is disabled too, so it is not handed out again
// before that.
bool ZombieManager::Mob::IsActive() const {
    return character->battleLogic->sync.isActiveAvatar &&
           (character->BattleEntity()->IsEnabled() || character->Health()->IsCapable());
}

// Only kinds entered here can be registered later.
ZombieManager::ZombieManager() {
    for (const ZombieData* data : ZombiesDataCollection::Instance().GetItems())
        _kinds[data->ZombieDataId()].data = data;
}

void ZombieManager::RegisterZombie(Data::ZombieDataId id, Game::Character& character, AI::AbstractBehaviour* ai) {
    const auto kind = _kinds.find(id);
    if (kind == _kinds.end()) {
        Engine::Log::Error("Unknown zombie {0}", id.Value());
        return;
    }
    // The handler keeps a reference to the kind, which stays valid because an unordered_map does
    // not move its elements when it grows.
    character.Health()->onDeath.Add([this, &kind = kind->second, id](const Health::DeathInfo& info) {
        --_aliveCount;
        --kind.alive;
        Utils::Analitycs::BattleStatHelper::TrackZombieModeKill(id, info);
    });
    // The pool points into a deque, where adding at the end leaves the earlier elements in place.
    // A vector would break these pointers.
    kind->second.pool.push_back(&_mobs.emplace_back(Mob{&character, ai, kind->second.data}));
}

bool ZombieManager::IsAbleToSpawn() const {
    return _aliveCount < ZombieModeConfig::Instance().totalZombiesCountLimit;
}

// The pack must fit under the common limit and into its own pool. With a limit of 30 and 26 alive,
// a pack of 5 must wait even if its pool is free.
bool ZombieManager::IsAbleToSpawnZombiePack(Data::ZombieDataId id, int packSize) const {
    const auto kind = _kinds.find(id);
    return kind != _kinds.end() && ZombieModeConfig::Instance().totalZombiesCountLimit - _aliveCount >= packSize &&
           static_cast<int>(kind->second.pool.size()) - kind->second.alive >= packSize;
}

ZombieManager::Mob* ZombieManager::GetZombieFromPool(Data::ZombieDataId id) {
    const auto kind = _kinds.find(id);
    if (kind == _kinds.end())
        return nullptr;
    const std::vector<Mob*>& pool = kind->second.pool;
    const auto free = std::ranges::find_if(pool, [](const Mob* mob) { return !mob->IsActive(); });
    return free == pool.end() ? nullptr : *free;
}

void ZombieManager::ReviveAndReset(const ZombieModeData::ZombieGroup& group, Mob& mob,
                                   const Engine::Vector3& position) {
    Game::Character& character = *mob.character;
    mob.lastReviveTime = NetworkEnviroment::Now();
    mob.important = false;
    character.GetTransform().SetPosition(position);
    // Flipped rather than set, so that each revival changes the value.
    if (Vexnet::SyncTransformComponent* sync = character.SyncTransform())
        sync->ServerTeleporatationBit = !sync->ServerTeleporatationBit;
    character.Health()->SetMultiplier(group.healthMul);
    CharacterLogic::ModificatorsLogic& modificators = *character.modificators;
    modificators.meleeWeaponDamageMult = modificators.bulletDamageMult = group.damageMul;
    modificators.speedMul = group.speedMul;
    modificators.ApplyCharacterModificatorsAfterLootPickup(); // the weapons keep their own copy
    character.battleLogic->sync.isActiveAvatar = true;
    character.Health()->Revive();
    character.BattleEntity()->SetEnabled(true);
    ++_aliveCount;
    ++_kinds[mob.zombieData->ZombieDataId()].alive;
    BattleManager::Instance()->RebuildEnemies();
}

void ZombieManager::KillAllActiveZombies() {
    for (const Mob& mob : _mobs)
        if (mob.IsActive())
            mob.character->Health()->ForceSetValue(0, {});
}

// Takes turns among the active ones. With five active and the turn at 2, the third is updated and
// the turn goes to 3. If the turn is 4 but only three are left, nobody is updated this time and
// the turn becomes 5 % 3 = 2.
void ZombieManager::UpdateAI() {
    int count = 0;
    const Mob* next = nullptr;
    for (const Mob& mob : _mobs)
        if (mob.IsActive() && count++ == _aliveAiToUpdate)
            next = &mob;
    if (next && next->ai)
        next->ai->UpdateLogic();
    _aliveAiToUpdate = count == 0 ? 0 : (_aliveAiToUpdate + 1) % count;
}

void ZombieManager::UpdateLogic(const Engine::Function<void(const Mob&)>& call) {
    for (Mob& mob : _mobs) {
        if (!mob.IsActive())
            continue;
        const ZombieData::SpeedConfig& speed = mob.zombieData->speed;
        // The additions pile up for as long as the zombie lives; ReviveAndReset sets the
        // multiplier anew.
        if (HasPassed(mob.lastReviveTime, speed.normalPeriod) &&
            HasPassed(mob.lastSpeedUpdateTime, speed.speedUpdatePeriod)) {
            mob.lastSpeedUpdateTime = NetworkEnviroment::Now();
            mob.character->modificators->speedMul += speed.speedMulAddition;
        }
        call(mob);
    }
}

void ZombieManager::UpdateCharactersUpdateTicks() {
    for (const Mob& mob : _mobs)
        ++mob.character->UpdateTick;
}

} // namespace Game::ZombieMode
