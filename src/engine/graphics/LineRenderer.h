#pragma once

#include "engine/math/Gradient.h"
#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

#include <vector>

namespace Engine {

class Transform;

// A line from place to place.
class LineRenderer : public Component {
    REFLECTED(LineRenderer)

public:
    // Where it leads through.
    std::vector<Vector3> Positions() const;

    std::vector<Transform*> points;
    std::vector<Vector3> positions; // in the world, instead of the points while there are any
    Gradient color;                 // from the first to the last
    float opacity = 1;
};

} // namespace Engine
