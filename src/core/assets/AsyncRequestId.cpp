/*
 * Hands out request ids from a counter; the first is 1, as 0 stands for None.
 */
#include "core/assets/AsyncRequestId.h"

#include "core/util/AnalyticsEvent.h"
#include "engine/world/World.h"

namespace Game {

namespace {

const Engine::WorldLocal<AsyncRequestId> _globalValue;

} // namespace

AsyncRequestId AsyncRequestId::Next() {
    // Checked beforehand, since the next step would wrap to 0.
    if (_globalValue->IsMax())
        Report("AsyncRequestBufferOverflow");
    _globalValue->Value = _globalValue->NextValue();
    return *_globalValue;
}

} // namespace Game
