#pragma once

#include "engine/math/Color.h"

#include <vector>

namespace Engine {

// A colour that changes along 0 to 1, through keys in the order of their times.
struct Gradient {
    REFLECTED_RECORD(Gradient)

    struct Key {
        REFLECTED_RECORD(Key)

        float time = 0;
        Color color;
    };

    // White without keys; the end keys' colours beyond them.
    Color Evaluate(float time) const;

    std::vector<Key> keys;
};

} // namespace Engine
