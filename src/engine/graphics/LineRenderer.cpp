/*
 * Gives the places of a line: its fixed positions if there are any, otherwise where its points are
 * at the time of the call.
 */
#include "engine/graphics/LineRenderer.h"

#include "engine/reflect/Reflect.h"
#include "engine/scene/Transform.h"

namespace Engine {

REFLECT(LineRenderer, Component, FIELD(points), FIELD(color), FIELD(opacity))

std::vector<Vector3> LineRenderer::Positions() const {
    if (!positions.empty())
        return positions;
    std::vector<Vector3> places;
    for (const Transform* point : points)
        places.push_back(point->Position());
    return places;
}

} // namespace Engine
