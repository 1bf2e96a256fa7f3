#pragma once

#include "engine/graphics/Material.h"
#include "engine/math/Vector.h"

#include <vector>

namespace Utils {

class EllipticCone;

// Shows every box in the scenes, wherever one looks.
class BoxGizmos : public Engine::Renderer {
    REFLECTED(BoxGizmos)

public:
    void Draw(Engine::Picture& picture) const override;
};

// Tells by its colour whether it lies in a cone, and shows points that a shot through the cone may take.
class EllipticConeTest : public Engine::Renderer {
    REFLECTED(EllipticConeTest)

public:
    void Draw(Engine::Picture& picture) const override;

private:
    EllipticCone* _cone = nullptr;
    float _gizmosRadius = 0.1f; // metres, of its own sphere
    int _pointsCount = 10;
    float _pointRadius = 0.1f; // metres
    int _seed = 0;             // the same one gives the same points
    bool _useXDistribution = false;
};

// A line from child to child.
class GizmosLineDrawer : public Engine::Renderer {
    REFLECTED(GizmosLineDrawer)

public:
    std::vector<const Engine::Transform*> ToDraw() const;
    void Draw(Engine::Picture& picture) const override;
};

// How far tools assume the picture's sides to be covered, kept on this device.
class DebugSafeAreaHelper : public Engine::Component {
    REFLECTED(DebugSafeAreaHelper)

public:
    static constexpr const char* X_OFFSET_PREFS_KEY = "DEBUG_SAFE_AREA_X_OFFSET";

    static float XOffset();
    static void SetSettings(float xOffset, bool enableDebugSafeAreaSetting);
};

} // namespace Utils

// A part of a level whose ways count as longer or shorter by this factor.
class EdgeWeightMulArea : public Engine::Component {
    REFLECTED(EdgeWeightMulArea)

public:
    float weightMul = 1;
};
