/*
 * Lets a missile grow from its start size to full size, work for a set time and then go; a pad
 * that throws bodies and a field that lifts them build on this. Obstacle's fixed update is the
 * motor: it scales while the activation time runs, calls Activate once, then counts the life time
 * down to Deactivate, sooner if a train or tank overlaps its box. The derived classes hook into
 * both calls and keep their trigger collider off until Activate. On the host, OnEnable must come
 * first, as it sets the timers.
 */
#include "weapons/missiles/Obstacles.h"

#include "abilities/buffs/BuffsLogic.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/WorldState.h"
#include "battle_net/sync/components/SyncVarComponents.h"
#include "characters/PhysicsBasedCharacterController.h"
#include "characters/visual/CharacterRagdoll.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"
#include "weapons/Explodable.h"
#include "weapons/WeaponTriggers.h"
#include "weapons/damage/ColliderMaterial.h"

#include <algorithm>
#include <array>
#include <span>

namespace Game {

namespace Mathf = Engine::Mathf;
using Engine::Quaternion;
using Engine::Vector3;
using Vexnet::NetworkEnviroment;

REFLECT(Obstacle, AbstractMissile, FIELD(_lifeTime), FIELD(_activationTime), FIELD(_startScale), FIELD(_targetScale),
        FIELD(_scaleCurve), FIELD(_scaleSync), FIELD(_scaleX), FIELD(_scaleY), FIELD(_scaleZ), FIELD(_moveUpOnScale),
        FIELD(_moveUpSize), FIELD(_addToCarves), FIELD(_carvesCollider, Engine::MayBeMissing))
REFLECT(Jumppad, Obstacle, FIELD(_triggerCollider), FIELD(_jumpForce), FIELD(_jumpExplodable, Engine::MayBeMissing),
        FIELD(_jumpTriggerExplodable))
REFLECT(AntigravityFieldEmitter, Obstacle, FIELD(_affectedObjectsLayerMask), FIELD(_triggerCollider),
        FIELD(_visualEffectTemplate, Engine::MayBeMissing), FIELD(_maxHeight), FIELD(_aerialDragXZ),
        FIELD(_levitationForce), FIELD(_levitationVelocityLimit), FIELD(_levitationForceHeightDependency),
        FIELD(_levitationVelocityLimitToHeightDependency), FIELD(_rangeBuffId))

namespace {

// Holds plain pointers, so each collider has to leave in OnDisable before it can go away.
const Engine::WorldLocal<std::vector<Engine::Collider*>> carvesColliders;

} // namespace

const std::vector<Engine::Collider*>& Obstacle::CarvesColliders() {
    return *carvesColliders;
}

void Obstacle::OnSpawn(Character* owner) {
    AbstractMissile::OnSpawn(owner);
    // Clients take the size from the sync in every late update instead of working it out from the
    // timers.
    if (NetworkEnviroment::IsClient())
        AddEvent(EventType::OnLateUpdate);
}

void Obstacle::OnEnable() {
    AbstractMissile::OnEnable();
    // This leaves only Obstacle's part; the derived OnEnable methods go on after it and switch
    // their triggers off on clients too.
    if (!NetworkEnviroment::IsHost() || IsBeingMade())
        return;
    _isActivated = false;
    _lifeTimer = _lifeTime;
    _activationTimer = _activationTime;
    SetScale(_startScale);
    if (Rigidbody())
        Rigidbody()->angularVelocity = {};
    // Keeps the yaw alone, so that it stands upright however it was turned in flight.
    GetTransform().SetRotation(Quaternion::Euler(0, GetTransform().Rotation().Yaw(), 0));
    if (_addToCarves && _carvesCollider)
        carvesColliders->push_back(_carvesCollider);
}

void Obstacle::OnDisable() {
    AbstractMissile::OnDisable();
    // Needs no test of host or _addToCarves: where nothing was entered, nothing is erased.
    std::erase(*carvesColliders, _carvesCollider);
}

void Obstacle::ShowScale(float scale) {
    GetTransform().SetLocalScale(
        {_scaleX ? scale : _targetScale, _scaleY ? scale : _targetScale, _scaleZ ? scale : _targetScale});
}

// Also writes the size to the sync, from which OnLateUpdateEvent shows it; that one calls
// ShowScale, so it doesn't write back what it has just read.
void Obstacle::SetScale(float scale) {
    ShowScale(scale);
    if (_scaleSync)
        _scaleSync->SetValue(0, scale);
}

void Obstacle::OnLateUpdateEvent() {
    if (_scaleSync)
        ShowScale(_scaleSync->GetValue(0));
}

void Obstacle::OnFixedUpdateEvent() {
    AbstractMissile::OnFixedUpdateEvent();
    // The missile's own step can end with the object switched off; then the timers must not go on.
    if (!IsActiveSelf())
        return;
    if (_isActivated) {
        _lifeTimer -= fixedDeltaTime;
        if (_lifeTimer <= 0 || IsRunOver())
            Deactivate();
        return;
    }
    _activationTimer -= fixedDeltaTime;
    // With an activation time of 0 the first step is already below zero and activates at once, so
    // Grow never divides by zero.
    if (_activationTimer < 0)
        Activate();
    else
        Grow();
}

bool Obstacle::IsRunOver() const {
    // The cast gives null for a missing collider as well as for another shape; neither can be run
    // over.
    const auto* box = dynamic_cast<const Engine::BoxCollider*>(_carvesCollider);
    if (!box)
        return false;
    std::array<Engine::Collider*, 16> found;
    // Takes half the size, as the query wants half extents. Up to 16 solid colliders fit into the
    // result.
    const std::size_t count =
        Engine::Physics::OverlapBox(GetTransform().TransformPoint(box->Center()), box->Size() * 0.5f,
                                    GetTransform().Rotation(), found, {.triggers = Engine::TriggerQuery::Ignore});
    return std::ranges::any_of(std::span(found).first(count), [](const Engine::Collider* collider) {
        const DamageType type = ColliderExtensions::GetDamageType(*collider);
        return type == DamageType::Train || type == DamageType::Tank;
    });
}

void Obstacle::Grow() {
    const float before = GetTransform().LocalScale().y;
    // Runs from 0 to 1: with 0.5 of 2 seconds left it is 1 - 0.25 = 0.75.
    const float time = Mathf::Clamp01(1 - _activationTimer / _activationTime);
    SetScale(Mathf::Lerp(_startScale, _targetScale, _scaleCurve.Evaluate(time)));
    // Measured on the transform rather than on the curve, so it is 0 when y doesn't scale, and a
    // curve that dips doesn't pull the obstacle down.
    const float grown = std::max(0.0f, GetTransform().LocalScale().y - before);
    if (_moveUpOnScale)
        GetTransform().SetPosition(WorldPosition() + GetTransform().Up() * (grown * _moveUpSize));
}

void Obstacle::Activate() {
    _isActivated = true;
    // Sets the full size outright, since the last Grow comes before the end of the time and the
    // curve needn't end at 1.
    SetScale(_targetScale);
}

void Obstacle::Deactivate() {
    SetObjectActive(false);
    SetScale(_startScale);
    Destroy();
}

void Jumppad::Awake() {
    Obstacle::Awake();
    // Client behaviours get no contacts and so launch nobody; they learn of a jump through
    // OnJumpTrigger.
    if (IsClientBehaviour())
        return;
    AddEvent(EventType::OnTriggerEnter);
    AddEvent(EventType::OnTriggerStay);
}

void Jumppad::OnSpawn(Character* owner) {
    Obstacle::OnSpawn(owner);
    if (NetworkEnviroment::IsClient() && _jumpTriggerExplodable)
        _jumpTriggerExplodable->OnTrigger.Add(this, &Jumppad::OnJumpTrigger);
}

// The receiving end of ShowJump. The message brings just a pose, so the explosion has no owner
// here.
void Jumppad::OnJumpTrigger(Vexnet::AbstractTriggerMessage& message) {
    const PoseEvent& pose = static_cast<TriggerExplodableComponent::TriggerMessage&>(message).payload;
    if (_jumpExplodable)
        _jumpExplodable->Explode(pose.position, pose.rotation, nullptr);
}

void Jumppad::OnEnable() {
    Obstacle::OnEnable();
    _triggerCollider->SetEnabled(false);
    // A pad that is used again mustn't hold back bodies because of jumps from its last use.
    _affectedRbs.clear();
}

void Jumppad::Activate() {
    Obstacle::Activate();
    _triggerCollider->SetEnabled(true);
}

void Jumppad::Deactivate() {
    Obstacle::Deactivate();
    _triggerCollider->SetEnabled(false);
}

void Jumppad::OnFixedUpdateEvent() {
    constexpr float pause = 0.5f; // seconds
    Obstacle::OnFixedUpdateEvent();
    // Launch appends with the current time, so the oldest jump is in front and the loop can stop
    // at the first one that is still within the pause.
    while (!_affectedRbs.empty() && HasPassed(_affectedRbs.front().time, pause))
        _affectedRbs.pop_front();
}

// Who comes down again soon after a jump is still on it when its time has come.
void Jumppad::OnTriggerStayEvent(Engine::Collider& other) {
    OnTriggerEnterEvent(other);
}

void Jumppad::OnTriggerEnterEvent(Engine::Collider& other) {
    if (!IsActivated() || other.IsTrigger())
        return;
    bool isLaunched = false;
    if (const auto* fallen = other.GetSceneObject().GetComponentInParent<CharacterRagdoll>())
        for (const auto& bone : fallen->Rigidbodies())
            isLaunched |= Launch(bone.Get());
    else
        isLaunched = Launch(other.GetRigidbody());
    // An extra body is thrown like the others but sets off no effect.
    if (isLaunched && !(other.GetRigidbody() && other.GetRigidbody()->IsExtra()))
        ShowJump();
}

// Gives the body a new velocity unless it is missing, kinematic or was launched within the pause.
// True means that it was thrown.
bool Jumppad::Launch(Engine::Rigidbody* body) {
    if (!body || body->isKinematic || // such as a lift, which would throw off whoever rides on it
        std::ranges::any_of(_affectedRbs, [body](const Jump& jump) { return jump.body == body; }))
        return false;
    // Without this entry the stay events would launch the same body again in the following steps.
    _affectedRbs.push_back({body, NetworkEnviroment::Now()});
    // Who has just bumped into a wall drifts off it, but isn't on his way back.
    constexpr float still = 0.5f; // metres per second
    const Vector3 way(body->velocity.x, 0, body->velocity.z);
    const auto* walker = body->GetComponent<PhysicsBasedCharacterController>();
    // A negative product means that he moves against the way he wants: with a velocity of (3, 0,
    // 0) and a wish of (-1, 0, 0) it is -3, and he goes straight up.
    const bool isDrifting = way.Magnitude() < still || (walker && Vector3::Dot(way, walker->WantedWay()) < 0);
    // Replaces the old velocity, so a fall doesn't weaken the jump. On a level pad with _jumpForce
    // y 10 and z 5, (3, -5, 4) becomes (3, 10, 4).
    body->velocity = (isDrifting ? Vector3() : way.Normalized() * _jumpForce.z) + GetTransform().Up() * _jumpForce.y;
    return true;
}

void Jumppad::ShowJump() {
    const Vector3 position = WorldPosition();
    // The effect's forward axis points along the pad's up.
    const Quaternion rotation = Quaternion::LookRotation(GetTransform().Up(), GetTransform().Forward());
    if (_jumpExplodable)
        _jumpExplodable->Explode(position, rotation, Owner());
    if (_jumpTriggerExplodable && NetworkEnviroment::IsServer()) {
        // The pose has to be filled in before Trigger, so that the message carries this jump.
        _jumpTriggerExplodable->position = position;
        _jumpTriggerExplodable->rotation = rotation;
        _jumpTriggerExplodable->Trigger();
    }
}

void AntigravityFieldEmitter::Awake() {
    Obstacle::Awake();
    if (IsClientBehaviour())
        return;
    AddEvent(EventType::OnTriggerEnter);
    AddEvent(EventType::OnTriggerExit);
}

void AntigravityFieldEmitter::OnSpawn(Character* owner) {
    Obstacle::OnSpawn(owner);
    if (!_visualEffectTemplate)
        return;
    _visualEffectInstance = &Engine::Instantiate(*_visualEffectTemplate);
    // Derived from the emitter's own id, so that sides which agree on that one agree on this one
    // too; the next number must therefore be free. It is set before the object is registered.
    if (auto* identity = _visualEffectInstance->GetComponent<Vexnet::NetworkIdentity>())
        identity->objectId = NetworkIdentity()->objectId + 1;
    NetworkEnviroment::World().RegisterObject(*_visualEffectInstance);
    _visualEffectInstance->SetActive(false);
}

void AntigravityFieldEmitter::Init() {
    Obstacle::Init();
    _capturedObjects.clear();
}

void AntigravityFieldEmitter::OnEnable() {
    Obstacle::OnEnable();
    _triggerCollider->SetEnabled(false);
}

void AntigravityFieldEmitter::Activate() {
    Obstacle::Activate();
    if (_visualEffectInstance) {
        // The effect is an object of its own and was made at spawn, so it has to be brought to
        // where the emitter is now.
        _visualEffectInstance->GetTransform().SetPosition(WorldPosition());
        _visualEffectInstance->SetActive(true);
    }
    _triggerCollider->SetEnabled(true);
}

// Doesn't call Obstacle's version: the object is switched off but not destroyed, and the start
// size returns with the next OnEnable.
void AntigravityFieldEmitter::Deactivate() {
    SetObjectActive(false);
}

void AntigravityFieldEmitter::OnDisable() {
    Obstacle::OnDisable();
    if (_visualEffectInstance && NetworkEnviroment::IsHost())
        _visualEffectInstance->SetActive(false);
}

bool AntigravityFieldEmitter::CanCapture(const Engine::Collider& collider) const {
    const Engine::SceneObject& object = collider.GetSceneObject();
    // The shift binds before the &: for layer 3 a mask of 8 gives 1. The body must sit on the
    // collider's own object, where enter and exit look for it. Other emitters are left out, so
    // that fields don't lift each other.
    return (_affectedObjectsLayerMask >> object.GetLayer() & 1) && object.GetComponent<Engine::Rigidbody>() &&
           !object.GetComponent<AntigravityFieldEmitter>();
}

void AntigravityFieldEmitter::OnTriggerEnterEvent(Engine::Collider& other) {
    // Makes one entry per collider that enters, and each exit takes one away, so a body with
    // several colliders stays until the last has left.
    if (CanCapture(other))
        _capturedObjects.emplace_back(other.GetComponent<Engine::Rigidbody>());
}

void AntigravityFieldEmitter::OnTriggerExitEvent(Engine::Collider& other) {
    const auto* body = other.GetComponent<Engine::Rigidbody>();
    const auto found = std::find(_capturedObjects.begin(), _capturedObjects.end(), body);
    // The test for null keeps a collider without a body from matching an entry that has become
    // empty.
    if (body && found != _capturedObjects.end())
        _capturedObjects.erase(found);
}

void AntigravityFieldEmitter::OnFixedUpdateEvent() {
    Obstacle::OnFixedUpdateEvent();
    if (!IsActivated())
        return;
    for (const auto& body : _capturedObjects)
        if (body)
            Lift(*body);
}

void AntigravityFieldEmitter::Lift(Engine::Rigidbody& body) const {
    // 0 at the emitter or below it, 1 from _maxHeight upwards; 3 metres up with a maximum of 12
    // gives 0.25. Both curves are read at this value.
    const float height = Mathf::Clamp01((body.Position().y - WorldPosition().y) / _maxHeight);
    const float limit = _levitationVelocityLimitToHeightDependency.Evaluate(height) * _levitationVelocityLimit;
    // The step counts twice, here and in the acceleration; the forces of the templates are made for that.
    const Vector3 lift = Vector3::Up() * (body.velocity.y < limit ? _levitationForceHeightDependency.Evaluate(height) *
                                                                        _levitationForce * fixedDeltaTime
                                                                  : 0);
    // Whoever has a character controller gets the push through it instead of straight on the body.
    if (auto* controller = body.GetComponent<PhysicsBasedCharacterController>())
        controller->AddForce(lift, Engine::ForceMode::Acceleration);
    else
        body.AddForce(lift, Engine::ForceMode::Acceleration);
    // Applied anew in every step for as long as the body is in the field.
    if (auto* buffs = body.GetComponent<BuffsLogic>(); buffs && _rangeBuffId.IsValidValue())
        buffs->ApplyBuff(_rangeBuffId, {Owner(), DamageType::None});
    // Slows the sideways motion by a fixed amount and stops at zero: a drag of 5 with a step of
    // 0.02 takes off 0.1 metres per second. The vertical speed is left to the lift.
    const Vector3 flat =
        Vector3::MoveTowards({body.velocity.x, 0, body.velocity.z}, {}, _aerialDragXZ * fixedDeltaTime);
    body.velocity = {flat.x, body.velocity.y, flat.z};
}

} // namespace Game
