#pragma once

#include "battle_net/sync/RecordStorage.h"
#include "engine/object/Ref.h"
#include "engine/scene/SceneObject.h"

#include <vector>

namespace Vexnet {

class AbstractTriggerComponent;

// Makes a scene object one that all devices of a match know by the same number.
class NetworkIdentity : public Engine::Component {
    REFLECTED(NetworkIdentity)

public:
    void RegisterTriggerComponent(AbstractTriggerComponent& trigger);
    // The first one of that type, or null.
    AbstractTriggerComponent* GetTriggerComponent(int triggerType) const;

    // The first storage; null when there is none.
    RecordStorage* Storage() const { return recordStorage.empty() ? nullptr : recordStorage[0]; }
    bool IsPlaying() const { return recordStatus == RecordStatus::Play && Storage() && Storage()->isPlaying; }
    // Hands the recorded messages that come up soon to the components.
    void UpdateRecordedState();
    // All settings. Storages and trigger components are then known to both.
    void CopyTo(NetworkIdentity& other) const;
    // For an object that a recorded or replayed one makes: its messages lie in the maker's storages, by object id.
    void FollowRecording(const NetworkIdentity& maker, int firstId);

    void Awake() override;

    int objectId = 0;
    int reservedIdsCount = 0; // ids behind its own, for objects that its owner makes later
    bool rename = true;       // registration puts the id into the object's name
    RecordStatus recordStatus = RecordStatus::None;
    std::vector<RecordStorage*> recordStorage;

private:
    void UpdateRecordedSyncState();
    void UpdateRecordedTriggerState();

    std::vector<Engine::Ref<AbstractTriggerComponent>> _triggerComponents;
};

} // namespace Vexnet
