#include "content/battle/ZombieModeData.h"

#include "config/ids/IdExtensions.h"
#include "config/ids/IdSource.h"
#include "config/model/ContentCheck.h"
#include "content/battle/ZombieModeConfig.h"
#include "content/events/ZombieData.h"
#include "content/loot/LootData.h"
#include "engine/base/Format.h"
#include "engine/reflect/Needed.h"

#include <algorithm>

DATA_ID_SOURCE(ZombieModeId, ZombieModeDataCollection)

namespace Game {

using Engine::NoBase;

REFLECT(ZombieModeData::ZombieGroup, NoBase, FIELD(zombieId), FIELD(spawnersIndexes), FIELD(count), FIELD(minPackSize),
        FIELD(maxPackSize), FIELD(spawnCooldown), FIELD(randomSpawn), FIELD(healthMul, Engine::Needed),
        FIELD(damageMul), FIELD(speedMul))
REFLECT(ZombieModeData::Subwave, NoBase, FIELD(activationType), FIELD(activationTimer),
        FIELD(zombieGroups, Engine::Needed))
REFLECT(ZombieModeData::Wave, NoBase, FIELD(title), FIELD(elevatorSpeed), FIELD(elevatorAcceleration),
        FIELD(floorsToGo), FIELD(hasBoss), FIELD(bossZombies), FIELD(quests), FIELD(subwaves, Engine::Needed))
REFLECT(ZombieModeData, Data::AbstractData, FIELD(waves, Engine::Needed), FIELD(lootDropListId),
        FIELD(operatorSpawnData))
REFLECT(ZombieModeDataCollection, Data::AbstractDataCollection)

namespace {

const Data::ContentCheck zombieLootCheck(+[](const ZombieModeData& mode, std::string& message) {
    return mode.ValidateLoot(message);
});
const Data::ContentCheck countsCheck(+[](const ZombieModeData& mode, std::string& message) {
    return mode.ValidateZombieCounts(message);
});
const Data::ContentCheck floorsCheck(+[](const ZombieModeData& mode, std::string& message) {
    return mode.ValidateFloors(message);
});

// What makes some of a group stay away.
std::string LimitsOf(const ZombieModeData::ZombieGroup& group, const std::string& place) {
    const int limit = ZombieModeConfig::Instance().totalZombiesCountLimit;
    const ZombieData& zombie = *ZombieDataIdExtensions::GetData(group.zombieId);
    std::string text;
    if (group.maxPackSize > zombie.poolSize)
        text += Engine::Format("Zombie pool size exceeded ({0} > {1}) for zombie [id:{2}] in {3}\n", group.maxPackSize,
                               zombie.poolSize, zombie.id, place);
    if (group.maxPackSize > limit)
        text += Engine::Format("Total zombie limit reached ({0} > {1}) in {2}\n", group.maxPackSize, limit, place);
    if (zombie.poolSize == 0)
        text += Engine::Format("Zombie [id:{0}] pool is 0, so it cant be spawned in {1}\n", zombie.id, place);
    return text;
}

// Empty when the group can come.
std::string ProblemOf(const ZombieModeData::ZombieGroup& group, const std::string& place) {
    if (group.maxPackSize < group.minPackSize)
        return "minPackSize > maxPackSize in " + place;
    if (!ZombieDataIdExtensions::GetData(group.zombieId))
        return "Undefined zombieId in " + place;
    if (group.minPackSize < 1)
        return "minPackSize < 1 in " + place;
    if (std::ranges::any_of(group.spawnersIndexes, [](int spawner) { return spawner < 0; }))
        return "Negative spawner in " + place;
    return {};
}

} // namespace

bool ZombieModeData::ValidateLoot(std::string& message) const {
    const LootDropListData* list = LootDropListIdExtensions::GetData(lootDropListId);
    message = list ? "Loot drop list can't be smart!" : "Must be valid loot drop id!";
    return list && !list->smart;
}

bool ZombieModeData::ValidateZombieCounts(std::string& message) const {
    std::string limits;
    const auto canCome = [&](const ZombieGroup& group, const std::string& place) {
        message = ProblemOf(group, place);
        if (message.empty())
            limits += LimitsOf(group, place);
        return message.empty();
    };
    for (const Wave& wave : waves) {
        for (std::size_t i = 0; i < wave.subwaves.size(); ++i)
            for (std::size_t j = 0; j < wave.subwaves[i].zombieGroups.size(); ++j)
                if (!canCome(wave.subwaves[i].zombieGroups[j], Engine::Format("subwave {0}, group {1}", i, j)))
                    return false;
        if (wave.hasBoss && !canCome(wave.bossZombies, "bossZombies"))
            return false;
    }
    message = limits;
    return true;
}

bool ZombieModeData::ValidateFloors(std::string& message) const {
    message = "There is no floor";
    for (std::size_t i = 0; i < waves.size(); ++i) {
        if (waves[i].elevatorSpeed <= 0)
            message = Engine::Format("The lift never reaches floor {0}", i + 1);
        else if (waves[i].hasBoss && waves[i].bossZombies.count < 1)
            message = Engine::Format("Floor {0} never ends: bossZombies has nobody", i + 1);
        else
            continue;
        return false;
    }
    return !waves.empty();
}

} // namespace Game
