#include "battle/events/BattleCollectibleItem.h"

#include "battle/BattleCollectibleItemVisualLogic.h"
#include "battle/BattleEntity.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/WorldState.h"
#include "characters/Character.h"
#include "characters/FallLogic.h"
#include "characters/HealthLogic.h"
#include "config/ids/IdExtensions.h"
#include "content/events/BattleCollectibleItemData.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>
#include <limits>

namespace Game {

using Vexnet::NetworkEnviroment;

REFLECT(BattleCollectibleItem, Utils::FastBehaviour)
REFLECT(EventBattleCollectibleItem::DropInfo, Engine::NoBase, FIELD(_pickupActivationDelay), FIELD(_force),
        FIELD(_forceMode))
REFLECT(EventBattleCollectibleItem, BattleCollectibleItem, FIELD(_dropInfo), FIELD(_rigidbody), FIELD(_pickupTriggers),
        FIELD(_collectPreventionBuffFamilies))
REFLECT(SyncBattleCollectibleItemComponent, Vexnet::AbstractSyncComponent)

namespace {

TeamId TeamOf(const Character* character) {
    return character ? character->Team() : TeamId::NONE;
}

TeamId ViewerTeam() {
    const Character* local = BattleManager::Instance()->LocalCharacter();
    return local ? TeamOf(local) : TeamId::SWAT;
}

} // namespace

void BattleCollectibleItem::Awake() {
    if (!NetworkEnviroment::IsHost())
        return;
    AddEvent(EventType::OnLateUpdate);
    AddEvent(EventType::OnTriggerStay); // he may stand up on it, or be seen again
}

void BattleCollectibleItem::Activate(const Engine::Vector3& position, Data::BattleCollectibleItemId id,
                                     Character& owner, Character* initiator) {
    const BattleCollectibleItemData* data = BattleCollectibleIdExtensions::GetData(id);
    if (!data)
        return;
    SyncData next{id, NetworkEnviroment::Now() + GameTime::Seconds(data->DeactivationTime()), &owner, initiator,
                  nullptr};
    GetTransform().SetPosition(position);
    SetObjectActive(true);
    Show(next);
}

void BattleCollectibleItem::Deactivate() {
    SyncData next = syncData;
    next.activeCollectibleId = {};
    Show(next);
    SetObjectActive(false);
    OnDeactivated.Raise(*this);
}

void BattleCollectibleItem::Show(const SyncData& data) {
    const SyncData shown = std::exchange(syncData, data);
    // What was taken and dropped anew between two messages is another one.
    const bool isSame = shown.activeCollectibleId == data.activeCollectibleId &&
                        (!IsActive() || shown.deactivationTime == data.deactivationTime);
    if (NetworkEnviroment::IsServer() || isSame)
        return;
    if (_activeVisualLogic) {
        ShowCollected(shown);
        NonPersistentComponentsPool::Instance()->Release(std::exchange(_activeVisualLogic, {}).Get());
    }
    const BattleCollectibleItemData* record = BattleCollectibleIdExtensions::GetData(data.activeCollectibleId);
    if (!record || !record->VisualLogicTemplate())
        return;
    _activeVisualLogic = NonPersistentComponentsPool::Instance()->Get(record->VisualLogicTemplate());
    Engine::Transform& look = _activeVisualLogic->GetTransform();
    look.SetParent(&GetTransform());
    look.SetLocalPosition({});
    look.SetLocalRotation({});
    _activeVisualLogic->ActivateVisuals(data.activeCollectibleId, ViewerTeam(), TeamOf(data.ownerCharacter.Get()),
                                        TeamOf(data.initiatorCharacter.Get()), data.deactivationTime);
}

void BattleCollectibleItem::ShowCollected(const SyncData& shown) {
    Character* collector = syncData.collectorCharacter.Get();
    if (!collector || !shown.ownerCharacter)
        return;
    _activeVisualLogic->DeactivateVisuals();
    _activeVisualLogic->VisualizeCollect(shown.activeCollectibleId, ViewerTeam(), shown.ownerCharacter.Get(),
                                         shown.initiatorCharacter.Get(), collector);
}

void BattleCollectibleItem::OnLateUpdateEvent() {
    if (IsActive() && syncData.deactivationTime < NetworkEnviroment::Now())
        Deactivate();
}

void BattleCollectibleItem::OnTriggerStayEvent(Engine::Collider& other) {
    if (BattleManager::Instance()->IsGameFinished) // it would count for nobody
        return;
    Character* toucher = IsActive() ? other.GetSceneObject().GetComponentInParent<Character>() : nullptr;
    if (toucher && !toucher->Health()->IsDead && !(toucher->fallLogic && toucher->fallLogic->IsFell()) &&
        !toucher->CurrentControllable())
        TryCollect(*toucher);
}

void BattleCollectibleItem::Collect(Character& collector) {
    syncData.collectorCharacter = &collector;
    OnCollected.Raise(*this, collector);
    Deactivate();
}

void EventBattleCollectibleItem::Activate(const Engine::Vector3& position, Data::BattleCollectibleItemId id,
                                          Character& owner, Character* initiator) {
    BattleCollectibleItem::Activate(position, id, owner, initiator);
    if (IsActive())
        StartRoutine(Drop());
}

Engine::Routine EventBattleCollectibleItem::Drop() {
    SetPickupTriggersEnabled(false);
    _rigidbody->velocity = _rigidbody->angularVelocity = {};
    _rigidbody->AddForce(_dropInfo._force, _dropInfo._forceMode);
    co_await Engine::Seconds(_dropInfo._pickupActivationDelay);
    SetPickupTriggersEnabled(true);
}

void EventBattleCollectibleItem::SetPickupTriggersEnabled(bool isEnabled) {
    for (Engine::Collider* trigger : _pickupTriggers)
        trigger->SetEnabled(isEnabled);
}

void EventBattleCollectibleItem::TryCollect(Character& collector) {
    const TeamId team = TeamOf(&collector);
    if ((team == TeamId::GANG || team == TeamId::SWAT) &&
        std::ranges::none_of(_collectPreventionBuffFamilies, [&](BuffData::Family family) {
            return collector.buffLogic && collector.buffLogic->HasActiveBuff(family);
        }))
        Collect(collector);
}

BattleCollectibleItem& SyncBattleCollectibleItemComponent::Item() const {
    return *GetComponent<BattleCollectibleItem>();
}

void SyncBattleCollectibleItemComponent::TellReadFailure() const {
    if (GetComponent<BattleCollectibleItem>())
        Engine::Log::Error("Got sync exception with {0} battle collectible item", GetSceneObject().name);
    else
        Engine::Log::Error("Got exception with NULL battle collectible item");
}

void SyncBattleCollectibleItemComponent::Fields(Vexnet::SyncWire& wire, State& state) {
    if (wire.IsKnown(0))
        return;
    int id = state.activeCollectibleId.Value();
    wire.Int(id, 0, 0xFFFF);
    state.activeCollectibleId = Data::BattleCollectibleItemId(id);
    int deactivation = state.deactivationTime.InMilliseconds();
    wire.Int(deactivation, 0, std::numeric_limits<int>::max());
    state.deactivationTime = GameTime::Milliseconds(deactivation);
    for (Engine::Ref<Character>* character :
         {&state.ownerCharacter, &state.initiatorCharacter, &state.collectorCharacter}) {
        int objectId = *character ? (*character)->NetworkIdentity()->objectId : 0;
        wire.ObjectId(objectId);
        if (wire.IsReading())
            *character = objectId > 0 ? NetworkEnviroment::World().GetObject<Character>(objectId) : nullptr;
    }
}

} // namespace Game
