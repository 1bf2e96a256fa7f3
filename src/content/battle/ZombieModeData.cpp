#include "content/battle/ZombieModeData.h"

#include "config/ids/IdExtensions.h"
#include "config/ids/IdSource.h"
#include "config/model/ContentCheck.h"
#include "content/battle/ZombieModeConfig.h"
#include "content/events/ZombieData.h"
#include "content/loot/LootData.h"
#include "engine/base/Format.h"

DATA_ID_SOURCE(ZombieModeId, ZombieModeDataCollection)

namespace Game {

using Engine::NoBase;

REFLECT(ZombieModeData::ZombieGroup, NoBase, FIELD(zombieId), FIELD(spawnersIndexes), FIELD(count), FIELD(minPackSize),
        FIELD(maxPackSize), FIELD(spawnCooldown), FIELD(randomSpawn), FIELD(healthMul), FIELD(damageMul),
        FIELD(speedMul))
REFLECT(ZombieModeData::Subwave, NoBase, FIELD(activationType), FIELD(activationTimer), FIELD(zombieGroups))
REFLECT(ZombieModeData::Wave, NoBase, FIELD(title), FIELD(elevatorSpeed), FIELD(elevatorAcceleration),
        FIELD(floorsToGo), FIELD(hasBoss), FIELD(bossZombies), FIELD(quests), FIELD(subwaves))
REFLECT(ZombieModeData, Data::AbstractData, FIELD(waves), FIELD(lootDropListId), FIELD(operatorSpawnData))
REFLECT(ZombieModeDataCollection, Data::AbstractDataCollection)

namespace {

const Data::ContentCheck zombieLootCheck(+[](const ZombieModeData& mode, std::string& message) {
    return mode.ValidateLoot(message);
});
const Data::ContentCheck countsCheck(+[](const ZombieModeData& mode, std::string& message) {
    return mode.ValidateZombieCounts(message);
});

} // namespace

bool ZombieModeData::ValidateLoot(std::string& message) const {
    const LootDropListData* list = LootDropListIdExtensions::GetData(lootDropListId);
    message = list ? "Loot drop list can't be smart!" : "Must be valid loot drop id!";
    return list && !list->smart;
}

bool ZombieModeData::ValidateZombieCounts(std::string& message) const {
    const int limit = ZombieModeConfig::Instance().totalZombiesCountLimit;
    for (const Wave& wave : waves)
        for (std::size_t i = 0; i < wave.subwaves.size(); ++i)
            for (std::size_t j = 0; j < wave.subwaves[i].zombieGroups.size(); ++j) {
                const ZombieGroup& group = wave.subwaves[i].zombieGroups[j];
                const ZombieData* zombie = ZombieDataIdExtensions::GetData(group.zombieId);
                if (group.maxPackSize < group.minPackSize)
                    message = Engine::Format("minPackSize > maxPackSize in subwave {0}, group {1}", i, j);
                else if (!zombie)
                    message = Engine::Format("Undefined zombieId in subwave {0}, group {1}", i, j);
                else if (group.maxPackSize > zombie->poolSize)
                    message =
                        Engine::Format("Zombie pool size exceeded ({0} > {1}) for zombie [id:{2}] in subwave {3}, "
                                       "group {4}",
                                       group.maxPackSize, zombie->poolSize, zombie->id, i, j);
                else if (group.maxPackSize > limit)
                    message = Engine::Format("Total zombie limit reached ({0} > {1}) in subwave {2}, group {3}",
                                             group.maxPackSize, limit, i, j);
                else
                    continue;
                return false;
            }
    return true;
}

} // namespace Game
