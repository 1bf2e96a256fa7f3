#pragma once

#include "engine/math/Vector.h"
#include "engine/physics/BoundsTree.h"
#include "engine/scene/Component.h"

#include <optional>

namespace Game {

// Scenery above the heads of those who fight, and whatever hangs at a wall. Before the battle camera it vanishes whole,
// and nobody else meets it: people walk below, and shots fly through.
class Landmark : public Engine::Component {
    REFLECTED(Landmark)

public:
    Engine::Bounds GetBounds() const;
    // Where the way from one point to the other enters it.
    std::optional<Engine::Vector3> FindEntry(const Engine::Vector3& from, const Engine::Vector3& to) const;
    // From 0 for nothing of it to 1.
    void Show(float share);
    float Shown() const { return _shown; }
    // Otherwise it was set down, and is cover like any other.
    bool IsAbove() const;

private:
    Engine::Vector3 _center;
    Engine::Vector3 _size = {1, 1, 1};
    float _cover = -1; // metres above the ground, for what hangs and comes down
    float _shown = 1;
};

} // namespace Game
