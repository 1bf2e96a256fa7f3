/*
 * Two searches serve the heavy lifter: one for the thing to lift, one for the enemy to throw it
 * at. Both walk through candidates, keep the nearest so far and run the dearer tests only on those
 * that would beat it. The grab search starts from a sphere of colliders and then asks for the view
 * cone, the least distance and a free line of sight. The throw search takes characters and leaves
 * out those whose body or car is itself picked by a lifter.
 */
#include "abilities/concrete/HeavyLifterTargets.h"

#include "abilities/concrete/HeavyLifterAbility.h"
#include "battle_net/sync/NetworkIdentity.h"
#include "characters/Character.h"
#include "characters/controllable/Controllable.h"
#include "characters/geometry/EllipticCone.h"
#include "characters/visual/CharacterRagdoll.h"
#include "characters/visual/VisualLogic.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "weapons/damage/ColliderMaterial.h"
#include "weapons/missiles/AbstractMissile.h"
#include "weapons/special/GravityGrip.h"

#include <algorithm>
#include <span>

namespace Game {

using Engine::Vector3;

REFLECT(HeavyLifterGrabTargetSelector, Engine::Component, FIELD(_targetsSelectorLayerMask),
        FIELD(_targetBlockersLayerMask), FIELD(_excludeMaterials), FIELD(_searchedEntitiesLimit), FIELD(_minDistance),
        FIELD(_viewCone))
REFLECT(ThrowTargetsSelector, CharacterTargetSelectorCone)
REFLECT(HeavyLifterThrowTargetsSelector, ThrowTargetsSelector)

bool HeavyLifterGrabTargetSelector::CanGrab(const Engine::Rigidbody& body, const Engine::Collider& collider) const {
    // Distances are taken from the tip of the view cone, while the collider's nearest point is
    // sought from the selector's own position.
    const Vector3& eyes = _viewCone->WorldPosition();
    const auto* missile = body.GetComponent<AbstractMissile>();
    if (!_viewCone->IsInside(collider.ClosestPoint(WorldPosition())) || (missile && !missile->CanBeCaptured()))
        return false;
    // The distance goes to the surface of the thing and not to its middle, so a large object can
    // be too close although its centre is far enough away.
    const float distance = Vector3::Distance(eyes, GravityGrip::ClosestPoint(body, eyes));
    return distance >= _minDistance && !IsHidden(body.WorldCenterOfMass(), distance);
}

// A ray as long as the way to the thing's surface does not meet the thing.
bool HeavyLifterGrabTargetSelector::IsHidden(const Vector3& center, float distance) const {
    const Vector3& eyes = _viewCone->WorldPosition();
    // With the surface 4 metres off and the centre 5, the ray runs towards the centre but ends
    // after 4. A hit is therefore something in between.
    const auto hit =
        Engine::Physics::Raycast(eyes, center - eyes, distance,
                                 {static_cast<std::uint32_t>(_targetBlockersLayerMask), Engine::TriggerQuery::Ignore});
    const ColliderMaterial* material = hit ? ColliderExtensions::GetMaterial(hit->collider) : nullptr;
    // Only a collider with a material can hide the thing; one without, or with an excluded preset,
    // is seen through.
    return material && std::ranges::find(_excludeMaterials, material->Preset()) == _excludeMaterials.end();
}

Vexnet::NetworkIdentity* HeavyLifterGrabTargetSelector::Select(const Character* initiator) const {
    if (!initiator)
        return nullptr;
    // The limit is also the most colliders the query can return. A negative one becomes 0, and
    // then nothing is found.
    _collidersBuffer.resize(static_cast<std::size_t>(std::max(0, _searchedEntitiesLimit)));
    const std::size_t count = Engine::Physics::OverlapSphere(
        WorldPosition(), _viewCone->Height(), _collidersBuffer,
        {.layers = static_cast<std::uint32_t>(_targetsSelectorLayerMask), .extras = true});
    Vexnet::NetworkIdentity* best = nullptr;
    float least = Engine::Physics::Endless;
    for (const Engine::Collider* collider : std::span(_collidersBuffer).first(count)) {
        const Engine::Rigidbody* part = collider->GetRigidbody();
        // A collider may belong to one part of a larger whole. The identity comes from the whole,
        // which is what gets lifted, but distance and sight are judged by the part.
        const Engine::Rigidbody* body = part ? &GravityGrip::WholeOf(*part) : nullptr;
        auto* identity = body && !body->isKinematic ? body->GetComponent<Vexnet::NetworkIdentity>() : nullptr;
        if (!identity || body->GetComponent<Character>())
            continue;
        // Squared distances are enough for comparing, so 3 metres count as 9 here. They must not
        // be mixed with the plain distances in CanGrab.
        const float distance = (part->WorldCenterOfMass() - _viewCone->WorldPosition()).SqrMagnitude();
        if (distance >= least || !CanGrab(*part, *collider))
            continue;
        best = identity;
        least = distance;
    }
    return best;
}

namespace {

// Whose body or car somebody holds. Unseen, whoever lies is still where he fell.
bool IsThrown(const Character& character) {
    const auto isGrabbed = [](const Engine::Component* thing) {
        return thing && HeavyLifterAbility::IsGrabbed(*thing);
    };
    const CharacterRagdoll* body = character.visual ? character.visual->Ragdoll() : nullptr;
    return isGrabbed(character.CurrentControllable()) || (body && isGrabbed(body->Hips()));
}

} // namespace

std::vector<Character*> ThrowTargetsSelector::Select(const Character* initiator) const {
    Character* best = nullptr;
    float least = Engine::Physics::Endless;
    for (const Candidate& candidate : FindCandidates(initiator)) {
        const float distance = Vector3::Distance(WorldPosition(), candidate.head);
        // The cheap tests stand first, and the cone is asked last.
        if (!candidate.character->Health()->IsCapable() || distance >= least || IsThrown(*candidate.character) ||
            !IsInCone(candidate))
            continue;
        best = candidate.character;
        least = distance;
    }
    // The list holds one entry even if best is null, and HeavyLifterAbility::ThrowDirection relies
    // on that when it takes the front.
    return {best};
}

} // namespace Game
