#include "engine/graphics/MeshAsset.h"

#include "engine/reflect/Reflect.h"

#include <algorithm>

namespace Engine {

REFLECT(MeshAsset, ConfigAsset, FIELD(vertices), FIELD(colors), FIELD(uv), FIELD(triangles))

Rect MeshAsset::Outline() const {
    if (vertices.empty())
        return {};
    const auto [left, right] = std::ranges::minmax(vertices, {}, &Vector3::x);
    const auto [bottom, top] = std::ranges::minmax(vertices, {}, &Vector3::y);
    return Rect::FromCorners({left.x, bottom.y}, {right.x, top.y});
}

} // namespace Engine
