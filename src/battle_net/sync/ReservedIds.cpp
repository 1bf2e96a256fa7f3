/*
 * Gives the networked parts below an object the ids that follow its own, in the order of the child
 * search: behind id 40, three parts get 41, 42 and 43.
 */
#include "battle_net/sync/ReservedIds.h"

#include "battle_net/sync/NetworkIdentity.h"
#include "engine/base/Log.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"

namespace Vexnet {

REFLECT(ReservedIds, Engine::Component)

void ReservedIds::Awake() {
    Number(*GetComponent<NetworkIdentity>());
}

void ReservedIds::Number(const NetworkIdentity& own) {
    int id = own.objectId;
    for (NetworkIdentity* part : own.GetSceneObject().GetComponentsInChildren<NetworkIdentity>(true))
        if (part != &own)
            part->objectId = ++id;
    // Parts beyond the reserve have their ids by now all the same.
    if (id - own.objectId > own.reservedIdsCount)
        Engine::Log::Error("{0} has {1} networked parts and reserves {2} ids", own.GetSceneObject().name,
                           id - own.objectId, own.reservedIdsCount);
}

} // namespace Vexnet
