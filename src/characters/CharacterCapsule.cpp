/*
 * Keeps capsules and points in proportion to a reference capsule whose size changes, and sorts
 * contacts by their height on a capsule. Awake measures the starting proportions once, so both
 * sides must have their initial shape by then. After that Follow runs on a single update event and
 * reapplies them to the reference's current size.
 */
#include "characters/CharacterCapsule.h"

#include "battle_net/NetworkEnviroment.h"
#include "engine/physics/Collision.h"
#include "engine/scene/MayBeMissing.h"
#include "weapons/damage/ColliderMaterial.h"

#include <cmath>

namespace Game {

using Engine::Vector3;
using EventType = Utils::FastBehaviour::EventType;
using Vexnet::NetworkEnviroment;

REFLECT(CharacterCapsule, Utils::FastBehaviour, FIELD(_reference, Engine::MayBeMissing), FIELD(_serverOnly),
        FIELD(_triggerEnterEvent), FIELD(_triggerStayEvent), FIELD(_updateHeight), FIELD(_updateRadius),
        FIELD(_updateEpsilon))
REFLECT(CharacterPivot, Utils::FastBehaviour, FIELD(_reference, Engine::MayBeMissing))
REFLECT(PartDividedCapsule, Engine::Component, FIELD(_capsule, Engine::MayBeMissing), FIELD(_topOffset),
        FIELD(_bottomOffset))

namespace {

// With the match where it is decided, with the picture elsewhere.
EventType UpdateEvent() {
    return NetworkEnviroment::IsHost() ? EventType::OnFixedUpdate : EventType::OnUpdate;
}

} // namespace

void CapsuleScale::Init(const Engine::CapsuleCollider& capsule) {
    height = capsule.Height();
    radius = capsule.Radius();
    center = capsule.Center();
}

void CapsuleScale::ApplyTo(Engine::CapsuleCollider& capsule) const {
    capsule.SetHeight(height);
    capsule.SetRadius(radius);
    capsule.SetCenter(center);
}

CapsuleScale CapsuleScale::Lerp(const CapsuleScale& from, const CapsuleScale& to, float t) {
    return {Engine::Mathf::Lerp(from.height, to.height, t), Engine::Mathf::Lerp(from.radius, to.radius, t),
            Vector3::Lerp(from.center, to.center, t)};
}

void CharacterCapsule::Awake() {
    // Leaving here subscribes to nothing and keeps _capsule and _material null, so CapsuleCenter()
    // must not be called on such a client.
    if (_serverOnly && NetworkEnviroment::IsClient())
        return;
    AddEvent(UpdateEvent());
    _capsule = GetComponent<Engine::CapsuleCollider>();
    _material = GetComponent<ColliderMaterial>();
    if (_triggerEnterEvent) {
        AddEvent(EventType::OnTriggerEnter);
        AddEvent(EventType::OnTriggerExit);
    }
    if (_triggerStayEvent)
        AddEvent(EventType::OnTriggerStay);
    if (!_reference)
        return;
    // A capsule 2.2 high beside a reference of 2.0 gives 1.1, and when the reference shrinks to
    // 1.2 Follow asks for 1.32. A reference set after Awake does not renew these ratios.
    _heightRelationCoeff = _capsule->Height() / _reference->Height();
    _radiusRelationCoeff = _capsule->Radius() / _reference->Radius();
    _centerRelationCoeff = (_capsule->Center().y - _reference->Center().y) / _capsule->Height();
}

void CharacterCapsule::Follow() {
    if (!_reference)
        return;
    const float height = _reference->Height() * _heightRelationCoeff;
    const float radius = _reference->Radius() * _radiusRelationCoeff;
    // The difference is taken from the capsule's present size, so small changes add up until they
    // pass the epsilon.
    const bool hasNewHeight = _updateHeight && std::abs(height - _capsule->Height()) > _updateEpsilon;
    const bool hasNewRadius = _updateRadius && std::abs(radius - _capsule->Radius()) > _updateEpsilon;
    if (hasNewHeight)
        _capsule->SetHeight(height);
    if (hasNewRadius)
        _capsule->SetRadius(radius);
    // This comes after SetHeight because the offset is a share of the new height. A reference that
    // moves only its centre is not followed.
    if (hasNewHeight || hasNewRadius)
        _capsule->SetCenter({0, _centerRelationCoeff * _capsule->Height() + _reference->Center().y, 0});
}

void CharacterPivot::Awake() {
    AddEvent(UpdateEvent());
    _initalPosition = GetTransform().LocalPosition();
    if (_reference)
        _initalHeight = _reference->Height();
}

void CharacterPivot::Follow() {
    if (!_reference)
        return;
    // Worked out from the initial values, so no error builds up: a point at 1.5 on a height of 2
    // goes to 0.9 when the height becomes 1.2.
    const float height = _initalPosition.y * _reference->Height() / _initalHeight;
    if (height != GetTransform().LocalPosition().y)
        GetTransform().SetLocalPosition({_initalPosition.x, height, _initalPosition.z});
}

PartDividedCapsule::Part PartDividedCapsule::CalculatePart(const Engine::Collision& collision) const {
    if (!_capsule || collision.contacts.empty())
        return Part::None;
    // With the default offsets, a height of 2 around a centre at 1 puts the top band above 1.471
    // and the bottom one below 0.31. Only the last contact counts, and the top wins where the
    // bands overlap.
    const float half = _capsule->Height() / 2;
    const float center = _capsule->WorldPosition().y + _capsule->Center().y;
    const float height = collision.contacts.back().point.y;
    if (height > center + half - _topOffset * half)
        return Part::Top;
    return height < center - half + _bottomOffset * half ? Part::Bottom : Part::Middle;
}

} // namespace Game
