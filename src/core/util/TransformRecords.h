#pragma once

#include "engine/math/Vector.h"

namespace Utils {

// A place in configuration. Rotations are in degrees: pitch, yaw and roll.
struct TransformValues {
    REFLECTED_RECORD(TransformValues)

    Engine::Vector3 position;
    Engine::Vector3 rotation;
    Engine::Vector3 scale;
};

struct TransformOffset {
    REFLECTED_RECORD(TransformOffset)

    Engine::Vector3 position;
    Engine::Vector3 rotation;
};

} // namespace Utils
