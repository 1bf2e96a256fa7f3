/*
 * Finds the active missiles of one owner in the loaded scenes. Those that are switched off and
 * wait for their next throw are left out.
 */
#pragma once

#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "weapons/missiles/AbstractMissile.h"

#include <vector>

// Thrown and laid by somebody, and still there.
template <class Missile = Game::AbstractMissile>
std::vector<Missile*> MissilesOf(const Game::Character& owner) {
    std::vector<Missile*> found;
    for (Missile* missile : Engine::Scenes::FindObjects<Missile>(false))
        if (missile->Owner() == &owner && missile->IsActiveInHierarchy())
            found.push_back(missile);
    return found;
}
