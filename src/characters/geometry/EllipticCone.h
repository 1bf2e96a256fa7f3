#pragma once

#include "core/util/Resettable.h"
#include "engine/base/Random.h"
#include "engine/math/Color.h"
#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

namespace Utils {

// The space that a weapon or an ability reaches: a cone from the transform along its forward axis, with a half-angle
// for each direction and a far part that may be cut flat.
class EllipticCone : public Engine::Component {
    REFLECTED(EllipticCone)

public:
    // The length in metres.
    float Height() const { return _heightResettable; }
    void SetHeight(float value) { _heightResettable.SetActualValue(value); }
    // The share of the length, from the far end, over which the sides run on straight: 0 to 1.
    float HorizontalFlatness() const { return _horizontalFlatnessResettable; }
    void SetHorizontalFlatness(float value) { _horizontalFlatnessResettable.SetActualValue(value); }
    // Half-angles in degrees.
    float HorizontalAngle() const { return _horizontalAngleResettable; }
    void SetHorizontalAngle(float value) { _horizontalAngleResettable.SetActualValue(value); }
    float VerticalAngle() const { return _verticalAngleResettable; }
    void SetVerticalAngle(float value) { _verticalAngleResettable.SetActualValue(value); }

    float Range() const { return Height() * 10; }

    // Back to what the template says.
    void ResetModifiedValues();
    void MultHeight(float mult) { SetHeight(Height() * mult); }
    // Takes the values between those of two cones.
    void Lerp(const EllipticCone& a, const EllipticCone& b, float t);
    // Multiplies with the other cone's values; t tells how much of them counts.
    void Mult(const EllipticCone& a, float t);

    bool IsInside(const Engine::Vector3& position, float horizontalAngleMult = 1, float verticalAngleMult = 1,
                  float heightMult = 1) const;
    // Whether the sphere reaches into the cone.
    bool IsInside(const Engine::Vector3& position, float radius, float horizontalAngleMult, float verticalAngleMult,
                  float heightMult) const;

    // The half-angle in a direction around the axis: the vertical one at 0 degrees, the horizontal one at 90.
    float GetBaseAngle(float angle, float horizontalAngleMult = 1, float verticalAngleMult = 1) const;

    // A random point on the far cap. With the distribution along x, xValue (0 to 1) picks the column across the cone.
    Engine::Vector3 GetRandomDirectionLocal(float horizontalAngleMult = 1, float verticalAngleMult = 1,
                                            float heightMult = 1, bool useXDistribution = false, float xValue = 0,
                                            Engine::Random& random = Engine::Random::Rules()) const;
    // The same as a point in the world.
    Engine::Vector3 GetRandomDirection(float horizontalAngleMult = 1, float verticalAngleMult = 1, float heightMult = 1,
                                       bool useXDistribution = false, float xValue = 0,
                                       Engine::Random& random = Engine::Random::Rules()) const;

    // The point in the world in which the axis ends.
    Engine::Vector3 GetDirection(float heightMult = 1) const;
    void LookAt(const Engine::Vector3& target);

    static bool IsPointInTriangle(Engine::Vector2 point, Engine::Vector2 a, Engine::Vector2 b, Engine::Vector2 c);
    // Above 0 when p lies to the left of the way from q to r.
    static float Sign(Engine::Vector2 p, Engine::Vector2 q, Engine::Vector2 r);

private:
    bool IsInsideLocal(Engine::Vector3 local, float horizontalAngleMult, float verticalAngleMult,
                       float heightMult) const;

    Resettable<float> _heightResettable = 1;
    Resettable<float> _horizontalFlatnessResettable = 0;
    Resettable<float> _horizontalAngleResettable = 45;
    Resettable<float> _verticalAngleResettable = 45;
    bool _alwaysCheckForMaxDistance = false; // a point's height above or below the axis doesn't count
    bool _heightBuffsDistance = false;       // points below the axis are reached from farther away

    // How tools show the cone.
    bool _drawGizmos = true;
    int _gizmosRays = 10;
    int _gizmosLayers = 10;
    Engine::Color _gizmosColor{1, 0, 0, 1};
};

} // namespace Utils
