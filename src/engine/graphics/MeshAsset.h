#pragma once

#include "engine/assets/ConfigAsset.h"
#include "engine/math/Color.h"
#include "engine/math/Rect.h"
#include "engine/math/Vector.h"

#include <cstdint>
#include <vector>

namespace Engine {

// A shape that ships as content. Each vertex has its texture coordinates, and its colour if there are any.
class MeshAsset : public ConfigAsset {
    REFLECTED(MeshAsset)

public:
    // As seen along the z axis.
    Rect Outline() const;

    std::vector<Vector3> vertices;
    std::vector<Color> colors;
    std::vector<Vector2> uv;
    std::vector<std::uint32_t> triangles; // corners, three each
};

} // namespace Engine
