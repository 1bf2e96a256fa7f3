/*
 * Remembers for rigidbodies who is answerable for their impacts, and manages their drag and
 * collision detection mode. Materials register their bodies in a shared map in Init, and the
 * static lookups go through it. Holders and timed impacts together decide the dealer, while drag
 * areas are kept as a stack in order of entry. The smaller components pass on collisions and place
 * the centre of mass, on the host only.
 */
#include "weapons/damage/RigidbodyMaterial.h"

#include "battle_net/NetworkEnviroment.h"
#include "engine/physics/Collider.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"
#include "engine/world/Time.h"

#include <algorithm>
#include <unordered_map>

namespace Game {

using Engine::CollisionDetectionMode;
using Vexnet::NetworkEnviroment;

REFLECT(DragArea, Engine::Component, FIELD(targetDrag))
REFLECT(RigidbodyMaterial, Utils::FastBehaviour, FIELD(_damageType), FIELD(_missileConnectionMode))
REFLECT(CollisionRigidbody, Utils::FastBehaviour)
REFLECT(CenterOfMass, Engine::Component, FIELD(_center, Engine::MayBeMissing))

namespace {

const Engine::WorldLocal<std::unordered_map<const Engine::Rigidbody*, RigidbodyMaterial*>> bodyMaterials;

} // namespace

RigidbodyMaterial* RigidbodyExtensions::GetMaterial(const Engine::Rigidbody* body) {
    const auto found = bodyMaterials->find(body);
    return found == bodyMaterials->end() ? nullptr : found->second;
}

DamageType RigidbodyExtensions::GetDamageType(const Engine::Rigidbody* body) {
    const RigidbodyMaterial* material = GetMaterial(body);
    return material ? material->DamageType() : DamageType::Physics;
}

// A body without a material and a material with nobody answerable both end up as plain physics
// damage.
ImpactDealer RigidbodyExtensions::GetImpactDealer(const Engine::Rigidbody* body) {
    const RigidbodyMaterial* material = GetMaterial(body);
    return (material ? material->GetImpactDealer() : std::nullopt).value_or(ImpactDealer::Physics());
}

std::optional<ImpactDealer> RigidbodyMaterial::GetImpactDealer() const {
    // A running timed impact goes before the holders. Once it has run out, the latest holder
    // answers, if there is one.
    if (Engine::Time::Now() <= _impactFinishTime)
        return _impactDealer;
    return _holders.empty() ? std::nullopt : std::optional(_holders.back());
}

// Only the main damage type may be replaced by the body's own; the character and the extra type
// pass through.
ImpactDealer RigidbodyMaterial::ByItsOwnMeans(Game::ImpactDealer dealer) const {
    if (!DamageTypeExtensions::IsTransmitted(dealer.damageType))
        dealer.damageType = _damageType;
    return dealer;
}

// While somebody holds the body, impacts from others do not change who is answerable.
void RigidbodyMaterial::SetImpactDealer(const Game::ImpactDealer& dealer) {
    if (!_holders.empty())
        return;
    _impactDealer = ByItsOwnMeans(dealer);
    _impactFinishTime = Engine::Time::Now() + IMPACT_TIMEOUT;
}

void RigidbodyMaterial::Hold(const Game::ImpactDealer& holder) {
    _holders.push_back(ByItsOwnMeans(holder));
    // Ends any timed impact, which would otherwise hide the new holder in GetImpactDealer.
    _impactFinishTime = -1;
}

void RigidbodyMaterial::LetGo(const Character* holder) {
    const auto isHis = [holder](const Game::ImpactDealer& dealer) {
        return dealer.character == holder;
    };
    // Must be read before the erase, which removes the very entry it may come from. If A and then
    // B hold the body and B lets go, B stays answerable until the timeout and then A does. If A
    // lets go first, B simply remains.
    const std::optional<Game::ImpactDealer> answerable = GetImpactDealer();
    if (std::erase_if(_holders, isHis) == 0 || !answerable || !isHis(*answerable))
        return;
    // Stored directly, since SetImpactDealer would refuse while other holders remain, and the
    // damage type was already settled when the dealer was first stored.
    _impactDealer = *answerable;
    _impactFinishTime = Engine::Time::Now() + IMPACT_TIMEOUT;
}

void RigidbodyMaterial::Awake() {
    if (NetworkEnviroment::IsHost()) {
        AddEvent(EventType::OnTriggerEnter);
        AddEvent(EventType::OnTriggerExit);
    }
    Init();
}

void RigidbodyMaterial::Init() {
    // Repeating this would list the bodies twice and might take a changed drag or detection mode
    // for the original.
    if (std::exchange(_isInited, true))
        return;
    for (Engine::Rigidbody* body : GetSceneObject().GetComponents<Engine::Rigidbody>()) {
        (*bodyMaterials)[body] = this;
        _bodies.push_back({body, body->drag, body->detectionMode});
    }
}

void RigidbodyMaterial::OnDestroy() {
    // Matches by material rather than by body, so entries go even if their bodies no longer exist,
    // and those since taken over by another material stay.
    std::erase_if(*bodyMaterials, [this](const auto& entry) { return entry.second == this; });
}

void RigidbodyMaterial::OnEnable() {
    FastBehaviour::OnEnable();
    // Areas entered before disabling are forgotten, so the body starts again with its recorded
    // drag.
    _dragAreas.clear();
    ResetDrag();
}

void RigidbodyMaterial::OnTriggerEnterEvent(Engine::Collider& other) {
    if (DragArea* area = other.GetComponent<DragArea>()) {
        _dragAreas.push_back(area);
        ResetDrag();
    }
}

void RigidbodyMaterial::OnTriggerExitEvent(Engine::Collider& other) {
    const DragArea* area = other.GetComponent<DragArea>();
    const auto found = std::find(_dragAreas.begin(), _dragAreas.end(), area);
    if (!area || found == _dragAreas.end())
        return;
    // The area left need not be the latest. After entering areas with drag 2 and then 5, leaving
    // the first keeps 5, and leaving the second as well restores the body's own drag.
    _dragAreas.erase(found);
    ResetDrag();
}

// The area entered last counts while the body is in it.
void RigidbodyMaterial::ResetDrag() {
    // Entries that no longer point to an area must go first, because the last one is dereferenced
    // below.
    std::erase_if(_dragAreas, [](const auto& area) { return !area; });
    for (const BodyState& state : _bodies)
        if (state.body)
            state.body->drag = _dragAreas.empty() ? state.drag : _dragAreas.back()->targetDrag;
}

// Without a mode each body returns to the one recorded for it in Init, which may differ between
// bodies.
void RigidbodyMaterial::ApplyDetectionMode(std::optional<CollisionDetectionMode> mode) {
    for (const BodyState& state : _bodies)
        if (state.body)
            state.body->detectionMode = mode.value_or(state.detectionMode);
}

Engine::Routine RigidbodyMaterial::ChangeDetectionMode(std::optional<CollisionDetectionMode> mode, float delay) {
    co_await Engine::Seconds(delay);
    ApplyDetectionMode(mode);
}

// Nothing here cancels an earlier delayed change, so a pending one can still override a mode set
// later.
void RigidbodyMaterial::SetDetectionMode(CollisionDetectionMode mode, float delay) {
    if (delay <= 0)
        ApplyDetectionMode(mode);
    else
        StartRoutine(ChangeDetectionMode(mode, delay));
}

void RigidbodyMaterial::ResetDetectionMode(float delay) {
    if (delay <= 0)
        ApplyDetectionMode({});
    else
        StartRoutine(ChangeDetectionMode({}, delay));
}

void CollisionRigidbody::Awake() {
    if (NetworkEnviroment::IsHost())
        AddEvent(EventType::OnCollisionEnter);
}

void CollisionRigidbody::OnCollisionEnterEvent(const Engine::Collision& collision) {
    for (const Handler& handler : _onCollisionEnter)
        handler(collision);
}

void CenterOfMass::Awake() {
    auto* body = GetComponent<Engine::Rigidbody>();
    // The conversion to local space lets _center sit anywhere in the hierarchy. Without a body or
    // a centre nothing is changed.
    if (NetworkEnviroment::IsHost() && body && _center)
        body->SetCenterOfMass(GetTransform().InverseTransformPoint(_center->Position()));
}

} // namespace Game
