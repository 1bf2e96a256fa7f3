#pragma once

#include "engine/base/Recycled.h"
#include "engine/math/Gradient.h"
#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

namespace Engine {

// The way that its scene object came, as a line.
class TrailRenderer : public Component {
    REFLECTED(TrailRenderer)

public:
    // It begins anew from here.
    void Clear() { _points.clear(); }
    // Calls with the ends and the colour of each piece.
    template <class Call>
    void ForEachPiece(Call call) const {
        for (std::size_t i = 1; i < _points.size(); ++i) {
            const float share = static_cast<float>(_points.size() - i) / static_cast<float>(_points.size());
            call(_points[i - 1].position, _points[i].position, color.Evaluate(share));
        }
    }

    void OnDisable() override { Clear(); }
    void LateUpdate() override;

    float time = 0.5f; // seconds for which a place stays part of it
    float minVertexDistance = 0.1f;
    Gradient color; // from the object to the end

private:
    struct Point {
        Vector3 position;
        double time;
    };
    BriefList<Point> _points; // the oldest first
};

} // namespace Engine
