#pragma once

#include "config/model/AbstractDataCollection.h"
#include "content/loadout/CharacterSpawnData.h"
#include "progression/schedule/Schedule.h"

namespace Game {

// A season of the zombie mode: its waves, and what the players find and carry.
class ZombieModeData : public Data::AbstractData, public ISchedulable {
    REFLECTED(ZombieModeData)

public:
    static constexpr int SPAWN_POINTS_ON_SIDE = 2;

    // Zombies of one kind, which come in packs.
    struct ZombieGroup {
        REFLECTED_RECORD(ZombieGroup)

        Data::ZombieDataId zombieId;
        std::vector<int> spawnersIndexes; // none: the first
        int count = 0;                    // in all
        int minPackSize = 1;
        int maxPackSize = 1;
        float spawnCooldown = 0;  // seconds between packs
        bool randomSpawn = false; // otherwise the spawners take turns
        float healthMul = 1;
        float damageMul = 1;
        float speedMul = 1;
    };
    struct Subwave {
        REFLECTED_RECORD(Subwave)

        enum class ActivationType : std::int32_t { OnTimer = 0, OnPreviousSubWaveDeath = 1 };

        ActivationType activationType = ActivationType::OnTimer;
        float activationTimer = 0; // seconds after that
        std::vector<ZombieGroup> zombieGroups;
    };
    // A floor. The players go there by lift.
    struct Wave {
        REFLECTED_RECORD(Wave)

        enum class TitleType : std::int32_t { Default = 0, Alpha = 1, Beta = 2 };

        TitleType title = TitleType::Default;
        float elevatorSpeed = 10;
        float elevatorAcceleration = 1;
        int floorsToGo = 1;
        bool hasBoss = false;
        ZombieGroup bossZombies;
        std::vector<Data::ZombieQuestId> quests; // one of them is drawn
        std::vector<Subwave> subwaves;
    };

    Data::ZombieModeId ZombieModeId() const { return Data::ZombieModeId(id); }

    // Authoring checks.
    bool ValidateLoot(std::string& message) const;
    bool ValidateZombieCounts(std::string& message) const;
    bool ValidateFloors(std::string& message) const;

    std::vector<Wave> waves;
    Data::LootDropListId lootDropListId;
    CharacterSpawnData operatorSpawnData; // of characters that stand in the level
};

class ZombieModeDataCollection : public Data::DataCollection<ZombieModeDataCollection> {
    REFLECTED(ZombieModeDataCollection)
};

} // namespace Game
