#pragma once

#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

namespace Utils {

// A box in a template that other components read.
class Box : public Engine::Component {
    REFLECTED(Box)

public:
    const Engine::Vector3& Size() const { return _size; }

private:
    Engine::Vector3 _size;
};

} // namespace Utils
