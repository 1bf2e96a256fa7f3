#pragma once

#include "characters/AbstractLogic.h"
#include "engine/physics/Body.h"

namespace Game::CharacterLogic {

// Decides whether an explosion knocks the character down instead of pushing it.
class ExplosionLogic : public AbstractLogic {
    REFLECTED(ExplosionLogic)

public:
    bool TryFallFromExplosion(float duration, float explosionForce, const Engine::Vector3& explosionPosition,
                              float explosionRadius, float upwardsModifier, Engine::ForceMode mode, bool forceFall);
    bool ShouldFallFromExplosion(float force, const Engine::Vector3& position, float radius) const;

private:
    float _explosionForceThresholdToFall = 3000;
};

} // namespace Game::CharacterLogic
