#include "core/assets/AsyncRequestId.h"

#include "engine/base/Log.h"
#include "engine/world/World.h"

namespace Game {

namespace {

const Engine::WorldLocal<AsyncRequestId> _globalValue;

} // namespace

AsyncRequestId AsyncRequestId::Next() {
    if (_globalValue->IsMax())
        Engine::Log::Warning("AsyncRequestBufferOverflow");
    _globalValue->Value = _globalValue->NextValue();
    return *_globalValue;
}

} // namespace Game
