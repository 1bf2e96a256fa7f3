/*
 * Casts a ray between two points and lets the caller's test decide which of the things it meets
 * are walls.
 */
#include "weapons/WallCheck.h"

#include "content/battle/BattleSettings.h"

#include <algorithm>
#include <array>

namespace Game {

Engine::PhysicsFilter WallFilter() {
    return {static_cast<std::uint32_t>(BattleSettings::Instance().missileWeaponsWallCheckLayers),
            Engine::TriggerQuery::Ignore};
}

bool HasWallBetween(const Engine::Vector3& from, const Engine::Vector3& to, bool (*isWall)(const Engine::RaycastHit&)) {
    std::array<Engine::RaycastHit, 8> hits;
    const Engine::Vector3 way = to - from;
    const std::size_t count = Engine::Physics::RaycastAll(from, way, hits, way.Magnitude(), WallFilter());
    // The search ends at count, as entries behind it hold no hit; with none, the answer is false.
    return std::any_of(hits.begin(), hits.begin() + static_cast<std::ptrdiff_t>(count), isWall);
}

} // namespace Game
