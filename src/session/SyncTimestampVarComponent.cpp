/*
 * Lets a shared time be read or written only by a valid index: with a count of 1, 0 passes and 1
 * logs an error.
 */
#include "session/SyncTimestampVarComponent.h"

#include "engine/base/Log.h"
#include "engine/reflect/Reflect.h"

namespace Game {

REFLECT(SyncTimestampVarComponent, Vexnet::AbstractSyncComponent)

bool SyncTimestampVarComponent::IsKnown(int index) {
    const bool isKnown = index >= 0 && index < MAX_VARS_COUNT;
    if (!isKnown)
        Engine::Log::Error("Index of var is out of range");
    return isKnown;
}

} // namespace Game
