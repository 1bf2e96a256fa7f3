#include "core/effects/BezierCurve3PointLineRenderer.h"

#include "engine/graphics/LineRenderer.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/Transform.h"

namespace Game {

using Engine::Vector3;

REFLECT(BezierCurve3PointLineRenderer, Engine::Component, FIELD(point1), FIELD(point2), FIELD(point3),
        FIELD(lineRenderer), FIELD(vertexCount))

void BezierCurve3PointLineRenderer::LateUpdate() {
    const Vector3 from = point1->Position(), over = point2->Position(), to = point3->Position();
    lineRenderer->positions.clear();
    for (int i = 0; i <= vertexCount; ++i) {
        const float share = static_cast<float>(i) / static_cast<float>(vertexCount);
        lineRenderer->positions.push_back(
            Vector3::Lerp(Vector3::Lerp(from, over, share), Vector3::Lerp(over, to, share), share));
    }
}

} // namespace Game
