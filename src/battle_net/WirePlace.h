#pragma once

#include "battle_net/Wire.h"
#include "engine/math/Vector.h"

namespace Vexnet {

// A place in the world, or one of its coordinates: within the world's boundaries, or so many times as far.
enum class Axis { X, Y, Z };
void Coordinate(Wire& wire, Engine::Vector3& place, Axis axis, int fractionBits, int expand = 1);
void Place(Wire& wire, Engine::Vector3& place, int fractionBits);

} // namespace Vexnet
