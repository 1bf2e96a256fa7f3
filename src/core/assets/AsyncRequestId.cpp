#include "core/assets/AsyncRequestId.h"

#include "core/util/AnalyticsEvent.h"
#include "engine/world/World.h"

namespace Game {

namespace {

const Engine::WorldLocal<AsyncRequestId> _globalValue;

} // namespace

AsyncRequestId AsyncRequestId::Next() {
    if (_globalValue->IsMax())
        Utils::AnalyticsEvent::Create("AsyncRequestBufferOverflow").Send();
    _globalValue->Value = _globalValue->NextValue();
    return *_globalValue;
}

} // namespace Game
