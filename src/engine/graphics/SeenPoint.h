#pragma once

#include "engine/math/Matrix.h"
#include "engine/math/Vector.h"

namespace Engine {

// Where a picture's view shows a point of the world.
struct SeenPoint {
    SeenPoint(const Matrix4& view, const Vector3& point) {
        const auto row = [&](int i) {
            return view.m[i] * point.x + view.m[4 + i] * point.y + view.m[8 + i] * point.z + view.m[12 + i];
        };
        depth = row(3);
        place = {0.5f + row(0) / depth / 2, 0.5f + row(1) / depth / 2};
    }

    float depth;   // metres from the eye; less than 0 behind it
    Vector2 place; // in shares of the picture, from its lower left corner
};

} // namespace Engine
