/*
 * Registers the zombie types and their fields with reflection and ties ZombieDataId to the
 * collection that holds the records.
 */
#include "content/events/ZombieData.h"

#include "bots/AbstractBehaviour.h"
#include "config/ids/IdSource.h"
#include "engine/animation/AnimatorController.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"

DATA_ID_SOURCE(ZombieDataId, ZombiesDataCollection)

namespace Game {

// A field added to these types needs its FIELD entry here too, or reflection won't know it.
REFLECT(ZombieData::SpeedConfig, Engine::NoBase, FIELD(normalPeriod), FIELD(speedUpdatePeriod), FIELD(speedMulAddition))
REFLECT(ZombieData, Data::AbstractData, FIELD(spawnData), FIELD(characterTemplate), FIELD(ai), FIELD(speed),
        FIELD(overrideControllers), FIELD(poolSize), FIELD(_forceKillStat))
REFLECT(ZombiesDataCollection, Data::AbstractDataCollection)

} // namespace Game
