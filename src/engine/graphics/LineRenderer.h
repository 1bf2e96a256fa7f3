#pragma once

#include "engine/math/Gradient.h"
#include "engine/scene/Component.h"

#include <vector>

namespace Engine {

class Transform;

// A line from place to place.
class LineRenderer : public Component {
    REFLECTED(LineRenderer)

public:
    std::vector<Transform*> points;
    Gradient color; // from the first to the last
    float opacity = 1;
};

} // namespace Engine
