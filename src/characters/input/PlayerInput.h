#pragma once

#include "battle_net/WireRecord.h"
#include "engine/math/Vector.h"

#include <string>

namespace Game {

// How a character is to move in one frame.
struct PlayerInput : Vexnet::WireRecord<PlayerInput> {
    REFLECTED_RECORD(PlayerInput)

    void Fields(Vexnet::Wire& wire);
    std::string ToString() const;

    float speed = 0;     // -1 back to 1 forward
    float strafe = 0;    // -1 left to 1 right
    float direction = 0; // yaw in degrees, 0 to 360, which it should face
};

// Direction and strength of an ability that was aimed by dragging its button.
struct AbilityParamsInputModifier {
    REFLECTED_RECORD(AbilityParamsInputModifier)

    void Fields(Vexnet::Wire& wire);
    bool operator==(const AbilityParamsInputModifier&) const = default;

    bool isActive = false;
    Engine::Vector2 direction;
    float power = 1;
};

} // namespace Game
