/*
 * Ages out old points of a trail each late update, then adds the object's place once it has moved
 * far enough.
 */
#include "engine/graphics/TrailRenderer.h"

#include "engine/reflect/Reflect.h"
#include "engine/scene/Transform.h"
#include "engine/world/Time.h"

namespace Engine {

REFLECT(TrailRenderer, Component, FIELD(time), FIELD(minVertexDistance), FIELD(color))

void TrailRenderer::LateUpdate() {
    const double now = Time::Now();
    std::erase_if(_points, [&](const Point& point) { return now > point.time + time; });
    const Vector3& position = WorldPosition();
    // An empty list has no last point, so this is asked first.
    if (_points.empty() || Vector3::Distance(_points.back().position, position) >= minVertexDistance)
        _points.push_back({position, now});
}

} // namespace Engine
