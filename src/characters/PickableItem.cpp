/*
 * Moves an item between lying in the level and being carried. A touch on the host asks the toucher
 * through IPickableCollector::Pick, and PickableLogic, when it accepts, calls back into
 * PickableItem::Pick, which records the collector in syncData. The sync component sends that
 * record on, and Apply replays changes through the same Pick and Drop of the collectors. The
 * item's own Pick, PrepareForDrop and Drop return at once away from the host, so Apply writes
 * syncData itself there.
 */
#include "characters/PickableItem.h"

#include "battle/BattleEntity.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/WorldState.h"
#include "characters/Character.h"
#include "engine/base/Log.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "engine/scene/MayBeMissing.h"
#include "weapons/damage/RigidbodyMaterial.h"

namespace Game {

using Vexnet::NetworkEnviroment;

REFLECT(PickableItem, Engine::Component, FIELD(_visualRoot, Engine::MayBeMissing), FIELD(_type))
REFLECT(SyncPickableItemComponent, Vexnet::AbstractSyncComponent)

Vexnet::NetworkIdentity* PickableItem::NetworkIdentity() const {
    if (!_networkIdentity)
        _networkIdentity = GetComponent<Vexnet::NetworkIdentity>();
    return _networkIdentity;
}

// Goes through the collector's network identity, so a collector whose object has no Character also
// gives null.
Character* PickableItem::Carrier() const {
    return syncData.collector ? syncData.collector->GetNetworkIdentity()->GetComponent<Character>() : nullptr;
}

bool PickableItem::SwapVisual(const Engine::SceneObject* newVisual) {
    if (!newVisual) {
        Engine::Log::Error("Failed to swap pickable visual: new visual template is missing");
        return false;
    }
    // The old look is destroyed below; here that would destroy the item itself.
    if (_visualRoot == &GetTransform()) {
        Engine::Log::Error("Failed to swap pickable visual: visual root is same as pickable root!");
        return false;
    }
    const Engine::Transform& place = _visualRoot ? *_visualRoot : GetTransform();
    Engine::SceneObject& visual =
        Engine::Instantiate(*newVisual, place.Position(), place.Rotation(), place.GetParent());
    // Only now, because place refers to the old look's transform until the new one has been
    // created from it.
    if (_visualRoot)
        Engine::Destroy(&_visualRoot->GetSceneObject());
    _visualRoot = &visual.GetTransform();
    return true;
}

void PickableItem::SetPhysics(bool isOn) {
    for (Engine::Rigidbody* body : GetSceneObject().GetComponentsInChildren<Engine::Rigidbody>(true))
        body->isKinematic = !isOn;
    for (Engine::Collider* collider : GetSceneObject().GetComponentsInChildren<Engine::Collider>(true))
        collider->SetEnabled(isOn);
}

// The collector has to be stored before Carrier() is asked, since Carrier() reads it. A zombie
// leaves the team as it was, so an item taken from a team by a zombie still counts for that team.
void PickableItem::Pick(IPickableCollector& collector) {
    if (!NetworkEnviroment::IsHost())
        return;
    SetObjectActive(false);
    syncData.collector = &collector;
    pickTime = NetworkEnviroment::Now();
    if (const Character* carrier = Carrier(); carrier && carrier->Team() != TeamId::ZOMBIE)
        syncData.team = carrier->Team();
}

void PickableItem::PrepareForDrop(bool isActive) {
    if (!NetworkEnviroment::IsHost())
        return;
    SetObjectActive(isActive);
    // The item may be active and without a collector from here on, which OnTriggerEnter would
    // accept; with its colliders off it is not touched until Drop turns them on again.
    SetPhysics(false);
    syncData.collector = nullptr;
}

// Whom it falls on can thank the one who carried it.
void PickableItem::Drop() {
    if (!NetworkEnviroment::IsHost())
        return;
    SetObjectActive(true);
    // Must run before the collector is cleared below, or Carrier() would give null and the impact
    // would have no dealer.
    for (RigidbodyMaterial* material : GetSceneObject().GetComponentsInChildren<RigidbodyMaterial>(true))
        material->SetImpactDealer(ImpactDealer{Carrier(), DamageType::Physics});
    SetPhysics(true);
    syncData.collector = nullptr;
}

void PickableItem::OnTriggerEnter(Engine::Collider& other) {
    if (!NetworkEnviroment::IsHost() || syncData.collector || !IsActiveInHierarchy())
        return;
    auto* collector = other.GetComponent<IPickableCollector>();
    // Looks one level up only: the collector sits on the touched collider's object or on its
    // direct parent.
    if (const Engine::Transform* parent = other.GetTransform().GetParent(); !collector && parent)
        collector = parent->GetComponent<IPickableCollector>();
    if (collector)
        collector->Pick(*this, false);
}

Game::PickableItem& SyncPickableItemComponent::PickableItem() {
    if (!_pickableItem)
        _pickableItem = GetComponent<Game::PickableItem>();
    return *_pickableItem;
}

// With item 7 and carrier 12, the id is 12 while it is carried and 7 while it lies free, so one
// number holds both cases.
PickableItemState SyncPickableItemComponent::Now() {
    const Game::PickableItem::SyncData& data = PickableItem().syncData;
    const Vexnet::NetworkIdentity* holder =
        data.collector ? data.collector->GetNetworkIdentity() : PickableItem().NetworkIdentity();
    return {holder->objectId, data.team};
}

void SyncPickableItemComponent::Capture(State& state, Vexnet::SyncChanges& changes) {
    changes.Take(0, state, Now());
}

void SyncPickableItemComponent::Fields(Vexnet::SyncWire& wire, State& state) {
    wire.ObjectId(state.collectorId);
    wire.Int(state.team, 0, static_cast<int>(TeamId::Count));
}

void SyncPickableItemComponent::Apply(State&, State& to, float) {
    Game::PickableItem& item = PickableItem();
    if (to.collectorId != Now().collectorId) {
        // The old collector lets go first, while the item still names it. If the lookup below
        // gives null, Now() keeps differing from the received id and the next Apply tries again.
        if (item.syncData.collector)
            item.syncData.collector->Drop(item);
        item.syncData.collector = to.collectorId == item.NetworkIdentity()->objectId
                                      ? nullptr
                                      : NetworkEnviroment::World().GetObject<IPickableCollector>(to.collectorId);
    }
    // PickableLogic::Pick ignores an item that it already holds, so the repetition adds no
    // duplicate.
    if (item.syncData.collector) // each time: it takes nothing while it still looks dead here
        item.syncData.collector->Pick(item, true);
    item.syncData.team = to.team;
}

} // namespace Game
