#include "core/effects/SurfaceMark.h"

#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"

namespace Utils {

REFLECT(SurfaceMark, Engine::Component)

void SurfaceMark::LieOn(const Engine::RaycastHit& hit, float height, const Engine::Quaternion& rotation) {
    _surface = &hit.collider->GetTransform();
    _place = _surface->InverseTransformPoint(hit.point + hit.normal * height);
    _rotation = _surface->Rotation().Inverse() * rotation;
    SetObjectActive(true);
    LateUpdate();
}

void SurfaceMark::LateUpdate() {
    if (_surface && _surface->IsActiveInHierarchy())
        GetTransform().SetPositionAndRotation(_surface->TransformPoint(_place), _surface->Rotation() * _rotation);
    else
        SetObjectActive(false);
}

} // namespace Utils
