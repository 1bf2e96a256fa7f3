#pragma once

#include "engine/math/Quaternion.h"
#include "engine/object/Ref.h"
#include "engine/scene/Component.h"

namespace Engine {
struct RaycastHit;
}

namespace Utils {

// What is left on the ground, a car or a crate. It goes where that goes, and is gone with it. On a thing that is
// narrower than the mark it lies in the middle, and is no larger.
class SurfaceMark : public Engine::Component {
    REFLECTED(SurfaceMark)

public:
    void LieOn(const Engine::RaycastHit& hit, float height, const Engine::Quaternion& rotation);

    void LateUpdate() override;

private:
    float _width = 1; // metres
    Engine::Ref<Engine::Transform> _surface;
    Engine::Vector3 _place; // on it, as is the rotation
    Engine::Quaternion _rotation;
};

} // namespace Utils
