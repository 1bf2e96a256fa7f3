#pragma once

#include "engine/physics/Physics.h"

namespace Game {

// Meets what stops a missile.
Engine::PhysicsFilter WallFilter();
// Something on the straight way counts as a wall.
bool HasWallBetween(const Engine::Vector3& from, const Engine::Vector3& to, bool (*isWall)(const Engine::RaycastHit&));

} // namespace Game
