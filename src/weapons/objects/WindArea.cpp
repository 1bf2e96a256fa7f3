/*
 * Pushes the bodies and characters inside a box along a horizontal wind and regularly deals with
 * the gas there. On the host, trigger events keep _bodies and _characters up to date, and each
 * fixed step reads both lists. Bodies get a force through Push, characters a velocity through
 * their controller, both weakened by ForceAt. Elsewhere no events are registered, so only the box
 * and the wind's direction are of use.
 */
#include "weapons/objects/WindArea.h"

#include "battle_net/NetworkEnviroment.h"
#include "characters/Character.h"
#include "characters/ControllerLogic.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"
#include "weapons/damage/ColliderMaterial.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <span>

namespace Game {

namespace Mathf = Engine::Mathf;
using Engine::Vector3;

REFLECT(WindArea, Utils::FastBehaviour, FIELD(_boxCollider, Engine::MayBeMissing), FIELD(_windForce),
        FIELD(_characterWindForce), FIELD(_forceMode), FIELD(_maxAcceleration), FIELD(_maxVelocitySqr),
        FIELD(_ignoreVelocityLimitAngle), FIELD(_windDirection), FIELD(_windForceReductionCurve), FIELD(_gasMask),
        FIELD(_gasCheckTimer), FIELD(_gasBlowForceThreshold), FIELD(_additionalBlowArea))

void WindArea::Awake() {
    if (!_boxCollider)
        _boxCollider = GetComponent<Engine::BoxCollider>();
    if (!Vexnet::NetworkEnviroment::IsHost())
        return;
    AddEvent(EventType::OnTriggerEnter);
    AddEvent(EventType::OnTriggerExit);
    AddEvent(EventType::OnFixedUpdate);
    ColliderMaterial::OnActiveStateChange().Add(this, &WindArea::OnMaterialSwitched);
}

Vector3 WindArea::WindDirection() const {
    // The area's yaw is taken off, so the wind turns with it: a direction of 90 blows along +z
    // while the yaw is 0, and along +x once it is 90.
    const float angle = (_windDirection - GetTransform().Rotation().Yaw()) * Mathf::DegToRad;
    return {std::cos(angle), 0, std::sin(angle)};
}

void WindArea::OnTriggerEnterEvent(Engine::Collider& other) {
    // Characters are sought first, in the parents too, so that a limb counts for its whole
    // character and is never listed as a loose body. A character is listed once, a body once for
    // each collider.
    if (auto* character = other.GetSceneObject().GetComponentInParent<Character>()) {
        if (std::find(_characters.begin(), _characters.end(), character) == _characters.end())
            _characters.emplace_back(character);
    } else if (auto* body = other.GetComponent<Engine::Rigidbody>()) {
        _bodies.push_back({&other, body});
    }
}

void WindArea::OnTriggerExitEvent(Engine::Collider& other) {
    if (const auto* character = other.GetSceneObject().GetComponentInParent<Character>())
        std::erase_if(_characters, [character](const auto& one) { return one == character; });
    else
        std::erase_if(_bodies, [&other](const Blown& blown) { return blown.collider == &other; });
}

void WindArea::OnMaterialSwitched(ColliderMaterial* material, bool isActive) {
    // Drops the colliders of a material that has been switched off, and with them entries whose
    // collider no longer exists.
    if (!isActive)
        std::erase_if(_bodies, [material](const Blown& blown) {
            return !blown.collider || ColliderExtensions::GetMaterial(blown.collider.Get()) == material;
        });
}

void WindArea::BlowGas() const {
    std::array<Engine::Collider*, 128> found;
    // The overlap takes half extents: a size of 4 with 2 added reaches 3 to either side of the
    // centre. At most 128 colliders are handled in one check.
    const std::size_t count = Engine::Physics::OverlapBox(
        GetTransform().TransformPoint(_boxCollider->Center()), (_boxCollider->Size() + _additionalBlowArea) * 0.5f,
        GetTransform().Rotation(), found, {.layers = static_cast<std::uint32_t>(_gasMask)});
    for (const Engine::Collider* collider : std::span(found).first(count))
        if (ColliderMaterial* material = ColliderExtensions::GetMaterial(collider))
            material->DealZeroForce();
}

float WindArea::ForceAt(const Vector3& place) const {
    const float length = _boxCollider->Size().z;
    // The distance counts from the area's own position in any direction: 5 metres away in a box 10
    // long reads the curve at 0.5. A length of 0 would divide by zero, so the force stays whole.
    return _windForceReductionCurve.keys.empty() || length == 0
               ? 1
               : _windForceReductionCurve.Evaluate(Vector3::Distance(WorldPosition(), place) / length);
}

void WindArea::Push(Engine::Rigidbody& body) const {
    const Vector3 wind = WindDirection();
    // At an angle of 30 the cosine is about 0.87, so a body flying within 30 degrees of the wind
    // counts as going along. The default limit of 72 is a speed of about 8.5; a faster body is
    // still pushed if it flies across or against the wind.
    const bool fliesAlong =
        Vector3::Dot(body.velocity.Normalized(), wind) > std::cos(_ignoreVelocityLimitAngle * Mathf::DegToRad);
    // With a limit of 10, a body of mass 2 gets at most 20, however strong the wind.
    const float force = std::min(_windForce * ForceAt(body.Position()), _maxAcceleration * body.mass);
    if (body.velocity.SqrMagnitude() <= _maxVelocitySqr || !fliesAlong)
        body.AddForce(wind * force, _forceMode);
}

void WindArea::OnFixedUpdateEvent() {
    _curTimer -= fixedDeltaTime;
    if (_curTimer <= 0) {
        _curTimer = _gasCheckTimer;
        // The dead and the vanished are only removed at this pace, so a reference can become empty
        // between two checks; the last loop tests for that.
        std::erase_if(_characters, [](const auto& character) { return !character || character->Health()->IsDead; });
        if (_windForce > _gasBlowForceThreshold)
            BlowGas();
    }
    // Without this force characters aren't pushed either, though theirs is set separately.
    if (_windForce == 0)
        return;
    Engine::BriefList<const Engine::Rigidbody*> pushed; // a body may have several colliders here
    for (const Blown& blown : _bodies) {
        if (!blown.body || !blown.collider || std::ranges::find(pushed, blown.body.Get()) != pushed.end())
            continue;
        const ColliderMaterial* material = ColliderExtensions::GetMaterial(blown.collider.Get());
        // Skipped before the body is noted as pushed, so another of its colliders can still get it
        // pushed.
        if (material && material->ExplosionForceMultiplier() == 0)
            continue;
        pushed.push_back(blown.body.Get());
        Push(*blown.body);
    }
    for (const auto& character : _characters)
        if (character)
            character->controllerLogic->AddVelocity(WindDirection() *
                                                    (_characterWindForce * ForceAt(character->WorldPosition())));
}

} // namespace Game
