/*
 * Feeds the recorded messages of an object to the components of the world. UpdateRecordedState
 * reads the sync stream and then the trigger stream of the first storage; each record names a type
 * and a place, WorldState finds the component for them, and that component reads the rest itself.
 * An object that a recorded one makes takes its storages from the maker through FollowRecording.
 */
#include "battle_net/sync/NetworkIdentity.h"

#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/AbstractSyncComponent.h"
#include "battle_net/sync/AbstractTriggerComponent.h"
#include "battle_net/sync/Director.h"
#include "battle_net/sync/WorldState.h"
#include "engine/base/Log.h"

#include <algorithm>

namespace Vexnet {

REFLECT(NetworkIdentity, Engine::Component, FIELD(objectId), FIELD(reservedIdsCount), FIELD(rename),
        FIELD(recordStatus), FIELD(recordStorage))

namespace {

constexpr int readAhead = 1000; // ms

// Hands the records that are due, or soon will be, to their components. What the world numbers, it also finds.
template <class Length, class Find>
void PlayRecords(const NetworkIdentity& identity, BinaryStream& stream, int delay, Length length, Find find) {
    while (true) {
        // Marks where the record starts, so that one which is not yet due can be read again from
        // there in a later call.
        stream.Backup();
        int type = 0;
        if (!stream.ReadMessageType(-1, type) || type == 0)
            return;
        const int componentId = stream.ReadInt(0, length(type));
        const int time = stream.ReadGameTime() + delay;
        // With a delay of 2000, a record of time 500 counts as 2500 and is handed over once the
        // clock reaches 1500.
        if (time - NetworkEnviroment::Now().InMilliseconds() > readAhead) {
            stream.Restore();
            return;
        }
        // After a failed read the type and the id mean nothing, so no component is looked up with
        // them.
        auto* component = stream.HasFailed() ? nullptr : find(type, componentId);
        if (component)
            component->Deserialize(stream, time, componentId);
        if (!component || stream.HasFailed()) {
            Engine::Log::Error("Vexnet.Records error! {0}:{1}", identity.GetSceneObject().name, MessageTypeName(type));
            // The length of what follows is unknown, so the recording ends here.
            stream.Fail();
            return;
        }
    }
}

} // namespace

void NetworkIdentity::Awake() {
    // A status that is already set, for instance by the director's Prepare, is kept.
    if (!NetworkEnviroment::IsOffline() || recordStatus != RecordStatus::None)
        return;
    if (const Director* director = GetSceneObject().GetComponentInParent<Director>())
        recordStatus = director->RecordStatus();
}

void NetworkIdentity::RegisterTriggerComponent(AbstractTriggerComponent& trigger) {
    // Registering the same trigger again changes nothing. Two triggers of one type are both kept,
    // and GetTriggerComponent finds the one that came first.
    if (std::find(_triggerComponents.begin(), _triggerComponents.end(), &trigger) == _triggerComponents.end())
        _triggerComponents.push_back(&trigger);
}

AbstractTriggerComponent* NetworkIdentity::GetTriggerComponent(int triggerType) const {
    for (const auto& trigger : _triggerComponents)
        if (trigger && trigger->GetTriggerType() == triggerType)
            return trigger.Get();
    return nullptr;
}

void NetworkIdentity::CopyTo(NetworkIdentity& other) const {
    other.objectId = objectId;
    other.reservedIdsCount = reservedIdsCount;
    other.rename = rename;
    other.recordStatus = recordStatus;
    other.recordStorage = recordStorage;
    other._triggerComponents = _triggerComponents;
}

void NetworkIdentity::UpdateRecordedState() {
    if (recordStatus != RecordStatus::Play || !Storage())
        return;
    UpdateRecordedSyncState();
    UpdateRecordedTriggerState();
}

void NetworkIdentity::UpdateRecordedSyncState() {
    const WorldState& world = NetworkEnviroment::World();
    PlayRecords(
        *this, Storage()->syncStream, Storage()->delay, [&](int type) { return world.GetSyncMappingLength(type); },
        [&](int type, int id) { return world.GetSyncComponent(type, id); });
}

void NetworkIdentity::UpdateRecordedTriggerState() {
    const WorldState& world = NetworkEnviroment::World();
    PlayRecords(
        *this, Storage()->triggerStream, Storage()->delay,
        [&](int type) { return world.GetTriggerMappingLength(type); },
        [&](int type, int id) { return world.GetTriggerComponent(type, id); });
}

void NetworkIdentity::FollowRecording(const NetworkIdentity& maker, int firstId) {
    recordStatus = maker.recordStatus;
    recordStorage.clear();
    for (int i = 0; i <= reservedIdsCount; ++i) {
        // One storage for the own id and one for each reserved id. With maker id 10 and first id
        // 12, an object that reserves one id gets the maker's storages 2 and 3. An id below the
        // maker's wraps to a huge index and so gives null too.
        const auto index = static_cast<std::size_t>(i + firstId - maker.objectId);
        recordStorage.push_back(index < maker.recordStorage.size() ? maker.recordStorage[index] : nullptr);
    }
}

} // namespace Vexnet
