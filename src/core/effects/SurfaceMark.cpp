/*
 * Lays a mark on the surface that a ray hit and keeps it there as the surface moves. LieOn fits
 * the mark to the collider and stores its place and rotation relative to the surface; LateUpdate
 * turns them back into world values each frame.
 */
#include "core/effects/SurfaceMark.h"

#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>
#include <cmath>

namespace Utils {

using Engine::Vector3;

REFLECT(SurfaceMark, Engine::Component, FIELD(_width))

void SurfaceMark::LieOn(const Engine::RaycastHit& hit, float height, const Engine::Quaternion& rotation) {
    _surface = &hit.collider->GetTransform();
    Vector3 place = hit.point;
    float scale = 1;
    // The cross product below needs an axis that isn't parallel to the normal.
    const Vector3 side =
        std::abs(Vector3::Dot(hit.normal, _surface->Right())) > 0.7f ? _surface->Forward() : _surface->Right();
    const Vector3 along = Vector3::Cross(hit.normal, side).Normalized();
    for (const Vector3& way : {along, Vector3::Cross(along, hit.normal)}) {
        const auto edge = [&](float distance) {
            // How far the collider reaches from the hit point this way, at most one width.
            return Vector3::Dot(hit.collider->ClosestPoint(hit.point + way * distance) - hit.point, way);
        };
        const float from = edge(-_width), to = edge(_width);
        if (to - from >= _width)
            continue;
        // With a width of 1 and edges at -0.4 and 0.2, the mark moves by -0.1 to the middle and
        // shrinks to 0.6.
        place += way * ((from + to) / 2);
        scale = std::min(scale, (to - from) / _width);
    }
    GetTransform().SetLocalScale({scale, scale, scale});
    _place = _surface->InverseTransformPoint(place + hit.normal * height);
    _rotation = _surface->Rotation().Inverse() * rotation;
    SetObjectActive(true);
    // Puts it in place at once, or switches it off again if the surface is inactive.
    LateUpdate();
}

void SurfaceMark::LateUpdate() {
    if (_surface && _surface->IsActiveInHierarchy())
        GetTransform().SetPositionAndRotation(_surface->TransformPoint(_place), _surface->Rotation() * _rotation);
    else
        SetObjectActive(false);
}

} // namespace Utils
