#pragma once

#include "engine/base/Recycled.h"
#include "engine/physics/BoundsTree.h"

#include <cstddef>
#include <cstdint>

namespace Engine {

using ColliderId = std::uint32_t;

// What stands around somebody who moves, or who asks again and again, so that it isn't searched for each time.
class Surroundings {
private:
    friend class PhysicsSpace;

    struct Standing {
        Bounds bounds; // when it was found; if it moves, it is found again
        ColliderId id;
    };
    Bounds searched;
    BriefList<Standing> standing;
    std::uint32_t search = 0; // the round to which it belongs
    std::size_t changes = 0;  // how many of the round's changes it has seen
};

} // namespace Engine
