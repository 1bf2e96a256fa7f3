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

// Reads the records that are due up to the read-ahead. Read takes the payload; false when it can't.
template <class Read>
void PlayRecords(const NetworkIdentity& identity, BinaryStream& stream, int delay, Read read) {
    while (true) {
        stream.Backup();
        int type = 0;
        if (!stream.ReadMessageType(-1, type) || type == 0)
            return;
        const auto place = static_cast<std::size_t>(stream.ReadInt(0, NetworkIdentity::MostRecordedParts));
        const int time = stream.ReadGameTime() + delay;
        if (time - NetworkEnviroment::Now() > readAhead) {
            stream.Restore();
            return;
        }
        if (stream.HasFailed() || !read(type, place, time)) {
            Engine::Log::Error("Vexnet.Records error! {0}:{1}", identity.GetSceneObject().name, MessageTypeName(type));
            // The length of what follows is unknown, so the recording ends here.
            stream.Fail();
            return;
        }
    }
}

} // namespace

void NetworkIdentity::Awake() {
    if (!NetworkEnviroment::IsOffline() || recordStatus != RecordStatus::None)
        return;
    if (const Director* director = GetSceneObject().GetComponentInParent<Director>())
        recordStatus = director->RecordStatus();
}

void NetworkIdentity::RegisterTriggerComponent(AbstractTriggerComponent& trigger) {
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
    const auto parts = GetSceneObject().GetComponents<AbstractSyncComponent>();
    PlayRecords(*this, Storage()->syncStream, Storage()->delay, [&](int type, std::size_t place, int time) {
        AbstractSyncComponent* part = place < parts.size() ? parts[place] : nullptr;
        if (!part || part->GetSyncType() != type)
            return false;
        part->Deserialize(Storage()->syncStream, time, part->syncObjectId);
        return !Storage()->syncStream.HasFailed();
    });
}

void NetworkIdentity::UpdateRecordedTriggerState() {
    const auto parts = GetSceneObject().GetComponents<AbstractTriggerComponent>();
    PlayRecords(*this, Storage()->triggerStream, Storage()->delay, [&](int type, std::size_t place, int time) {
        AbstractTriggerComponent* part = place < parts.size() ? parts[place] : nullptr;
        if (!part || part->GetTriggerType() != type)
            return false;
        part->Deserialize(Storage()->triggerStream, time, part->triggerObjectId);
        return !Storage()->triggerStream.HasFailed();
    });
}

void NetworkIdentity::FollowRecording(const NetworkIdentity& maker, int firstId) {
    recordStatus = maker.recordStatus;
    recordStorage.clear();
    for (int i = 0; i <= reservedIdsCount; ++i) {
        const auto index = static_cast<std::size_t>(i + firstId - maker.objectId);
        recordStorage.push_back(index < maker.recordStorage.size() ? maker.recordStorage[index] : nullptr);
    }
}

} // namespace Vexnet
