/*
 * Decides by the force left at the character's centre whether an explosion knocks it down, and if
 * so starts the fall and throws the ragdoll's parts.
 */
#include "characters/ExplosionLogic.h"

#include "characters/Character.h"
#include "characters/FallLogic.h"
#include "characters/PhysicsBasedCharacterController.h"
#include "characters/visual/CharacterRagdoll.h"
#include "characters/visual/VisualLogic.h"
#include "weapons/damage/ColliderMaterial.h"

namespace Game::CharacterLogic {

REFLECT(ExplosionLogic, AbstractLogic, FIELD(_explosionForceThresholdToFall))

bool ExplosionLogic::TryFallFromExplosion(float duration, float explosionForce,
                                          const Engine::Vector3& explosionPosition, float explosionRadius,
                                          float upwardsModifier, Engine::ForceMode mode, bool forceFall) {
    if (!forceFall && !ShouldFallFromExplosion(explosionForce, explosionPosition, explosionRadius))
        return false;
    // Has to come before the ragdoll is asked for below, since Fall is what shows it. It gets no
    // force of its own; the blast is applied to each body instead.
    _c->fallLogic->Fall({}, duration);
    const CharacterRagdoll* ragdoll = _c->visual ? _c->visual->Ragdoll() : nullptr;
    if (!ragdoll || !ragdoll->IsActiveAndEnabled())
        return true;
    for (const Engine::Ref<Engine::Rigidbody>& body : ragdoll->Rigidbodies())
        if (const auto* material = body ? body->GetComponent<ColliderMaterial>() : nullptr)
            material->Throw(explosionPosition, explosionForce, explosionRadius, upwardsModifier, mode);
    return true;
}

bool ExplosionLogic::ShouldFallFromExplosion(float force, const Engine::Vector3& position, float radius) const {
    const PhysicsBasedCharacterController* body = _c->PBController();
    const Engine::Vector3 center = body ? body->Rigidbody()->WorldCenterOfMass() : _c->WorldPosition();
    // The force fades evenly to nothing at the radius and beyond. With 5000, a radius of 10 and
    // the threshold of 3000, a distance of 3 leaves 3500 and he falls; a distance of 5 leaves 2500
    // and he doesn't.
    const float distance = Engine::Mathf::Clamp01(Engine::Vector3::Distance(center, position) / radius);
    return _explosionForceThresholdToFall < (1 - distance) * force;
}

} // namespace Game::CharacterLogic
