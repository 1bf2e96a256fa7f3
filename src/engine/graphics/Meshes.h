#pragma once

#include "engine/graphics/Picture.h"

#include <cstdint>
#include <vector>

namespace Engine {

struct Vertex {
    Vector3 position, normal;
};

struct Mesh {
    std::vector<Vertex> vertices;
    std::vector<std::uint16_t> triangles; // corners, three each
};

// The shapes that pictures are made of. Round ones have so many sides.
Mesh MakeShape(Shape shape, int sides);

} // namespace Engine
