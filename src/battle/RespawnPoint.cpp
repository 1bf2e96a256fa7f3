/*
 * Registers the level markers' fields for reflection; a capsule marker destroys itself on waking,
 * though not its object, unless _destroyOnPlay is off.
 */
#include "battle/RespawnPoint.h"

#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"

namespace Game {

REFLECT(CharacterCapsuleVisualizer, Engine::Component, FIELD(_destroyOnPlay))
REFLECT(RespawnPoint, CharacterCapsuleVisualizer, FIELD(_teamId))
REFLECT(SpawnPointsRoot, Engine::Component, FIELD(dontShow), FIELD(color), FIELD(boxSize), FIELD(centerOffset),
        FIELD(directionColor), FIELD(forwardDirection))

void CharacterCapsuleVisualizer::Awake() {
    if (_destroyOnPlay)
        Engine::Destroy(this);
}

} // namespace Game
