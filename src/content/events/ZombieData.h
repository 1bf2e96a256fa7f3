#pragma once

#include "config/model/AbstractDataCollection.h"
#include "content/loadout/CharacterSpawnData.h"

namespace Engine {
class AnimatorController;
class SceneObject;
} // namespace Engine

namespace Game {

namespace AI {
class AbstractBehaviour;
}

// A kind of zombie.
class ZombieData : public Data::AbstractData {
    REFLECTED(ZombieData)

public:
    // A zombie grows faster the longer it lives.
    struct SpeedConfig {
        REFLECTED_RECORD(SpeedConfig)
        float normalPeriod = 0;      // seconds before the first change
        float speedUpdatePeriod = 0; // seconds between the changes
        float speedMulAddition = 0;  // added to the speed's multiplier each time
    };

    Data::ZombieDataId ZombieDataId() const { return Data::ZombieDataId(id); }
    // Without a killer, a random player of the match gets the kill.
    bool ForceKillStat() const { return _forceKillStat; }

    CharacterSpawnData spawnData;
    Engine::SceneObject* characterTemplate = nullptr;
    AI::AbstractBehaviour* ai = nullptr;
    SpeedConfig speed;
    // Ways to move; the zombies of the pool take them in turn. None: the template's own.
    std::vector<Engine::AnimatorController*> overrideControllers;
    int poolSize = 0; // made before the match begins

private:
    bool _forceKillStat = false;
};

class ZombiesDataCollection : public Data::DataCollection<ZombiesDataCollection> {
    REFLECTED(ZombiesDataCollection)

public:
    using AbstractDataCollection::GetItems;

    ZombieData* GetItem(Data::ZombieDataId id) const { return AbstractDataCollection::GetItem<ZombieData>(id.Value()); }
    const std::vector<ZombieData*>& GetItems() const { return GetItems<ZombieData>(); }
};

} // namespace Game
