#pragma once

#include "engine/animation/Animator.h"

namespace Game {

// How a hand of models/Hands closes around what runs through its fist along z, at this place.
inline Engine::Animator::Reach CloseHand(const Engine::Vector3& place, const Engine::Quaternion& rotation) {
    constexpr Engine::Vector3 fist(0, -0.06f, 0); // seen from the wrist
    return {place - rotation * fist, rotation, 1, 1};
}

} // namespace Game
