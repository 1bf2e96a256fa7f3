#pragma once

#include "engine/scene/Component.h"

namespace Engine {
class LineRenderer;
} // namespace Engine

namespace Game {

// Bends a line: it leaves the first point towards the second one, and reaches the third one from there.
class BezierCurve3PointLineRenderer : public Engine::Component {
    REFLECTED(BezierCurve3PointLineRenderer)

public:
    void LateUpdate() override;

private:
    Engine::Transform* point1 = nullptr;
    Engine::Transform* point2 = nullptr;
    Engine::Transform* point3 = nullptr;
    Engine::LineRenderer* lineRenderer = nullptr;
    int vertexCount = 12; // pieces of the line
};

} // namespace Game
