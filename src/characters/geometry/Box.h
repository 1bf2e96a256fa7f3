#pragma once

#include "engine/math/Color.h"
#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

#include <optional>

namespace Utils {

// A box in a template that other components read.
class Box : public Engine::Component {
    REFLECTED(Box)

public:
    const Engine::Vector3& Size() const { return _size; }
    // How tools show it; nothing when they shouldn't.
    std::optional<Engine::Color> GizmosColor() const {
        return _drawGizmos ? std::optional(_gizmosColor) : std::nullopt;
    }

private:
    Engine::Vector3 _size{1, 1, 1};
    bool _drawGizmos = true;
    Engine::Color _gizmosColor{1, 0, 0, 1};
};

} // namespace Utils
