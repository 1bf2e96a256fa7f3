#pragma once

#include "core/frame/Singletons.h"

namespace Utils {

// Runs routines for objects that are no components, or that may be gone before the routine ends.
class RoutinesHelper : public SingletonCrossSceneAutoCreate<RoutinesHelper> {
    REFLECTED(RoutinesHelper)
};

} // namespace Utils
