#pragma once

#include "engine/math/Quaternion.h"
#include "engine/math/Vector.h"

namespace Engine {

// Where something stands and how it is turned.
struct Pose {
    Vector3 position;
    Quaternion rotation;

    bool operator==(const Pose&) const = default;

    // The pose in the world of something that stands at `local` in this pose.
    Pose operator*(const Pose& local) const {
        return {position + rotation * local.position, rotation * local.rotation};
    }
};

// A pose with its three axes worked out, for much geometry in one place.
struct Frame {
    Vector3 position;
    Vector3 x = {1, 0, 0};
    Vector3 y = {0, 1, 0};
    Vector3 z = {0, 0, 1};

    Frame() = default;
    explicit Frame(const Pose& pose)
        : position(pose.position), x(pose.rotation * Vector3(1, 0, 0)), y(pose.rotation * Vector3(0, 1, 0)),
          z(pose.rotation * Vector3(0, 0, 1)) {}

    Vector3 ToLocalDirection(const Vector3& v) const {
        return {Vector3::Dot(v, x), Vector3::Dot(v, y), Vector3::Dot(v, z)};
    }
    Vector3 ToLocal(const Vector3& point) const { return ToLocalDirection(point - position); }
    Vector3 ToWorldDirection(const Vector3& v) const { return x * v.x + y * v.y + z * v.z; }
    Vector3 ToWorld(const Vector3& point) const { return position + ToWorldDirection(point); }
};

} // namespace Engine
