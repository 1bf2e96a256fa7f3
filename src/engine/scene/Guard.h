#pragma once

#include "engine/base/Log.h"
#include "engine/scene/Component.h"

#include <exception>

namespace Engine {

// An error in one component is reported and the frame goes on.
template <class Call>
void Guard(Component& component, Call call) {
    try {
        call();
    } catch (const std::exception& error) {
        Log::Error("{0}: {1}", component, error.what());
    }
}

} // namespace Engine
