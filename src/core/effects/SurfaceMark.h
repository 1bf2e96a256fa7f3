#pragma once

#include "engine/math/Quaternion.h"
#include "engine/object/Ref.h"
#include "engine/scene/Component.h"

namespace Engine {
struct RaycastHit;
}

namespace Utils {

// What is left on the ground, a car or a crate. It goes where that goes, and is gone with it.
class SurfaceMark : public Engine::Component {
    REFLECTED(SurfaceMark)

public:
    void LieOn(const Engine::RaycastHit& hit, float height, const Engine::Quaternion& rotation);

    void LateUpdate() override;

private:
    Engine::Ref<Engine::Transform> _surface;
    Engine::Vector3 _place; // on it, as is the rotation
    Engine::Quaternion _rotation;
};

} // namespace Utils
