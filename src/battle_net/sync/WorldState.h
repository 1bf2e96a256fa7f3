#pragma once

#include "battle_net/sync/NetworkIdentity.h"
#include "engine/base/Event.h"
#include "engine/base/Log.h"
#include "engine/object/Ref.h"
#include "engine/scene/SceneObject.h"

#include <deque>
#include <memory>
#include <string>
#include <vector>

namespace Engine {
class Json;
}

namespace Vexnet {

class AbstractSyncComponent;
class AbstractTriggerComponent;

// The components of one kind by message type. A component's place in the list of its type, in the order of the object
// ids, is its number on the wire.
template <class T>
class ComponentsByType {
public:
    void Init(int typesCount) {
        _lists.clear();
        _lists.resize(static_cast<std::size_t>(typesCount));
    }
    bool Add(int type, T& component, int objectId);
    void Number();
    int Length(int type) const;
    T* Get(int type, int place) const;
    void ReplaceByReader(T& component, int type, int place);

    template <class Call>
    void ForEachList(Call call) const {
        for (std::size_t type = 0; type < _lists.size(); ++type)
            if (!_lists[type].empty())
                call(static_cast<int>(type), _lists[type]);
    }

    struct Entry {
        Engine::Ref<T> component;
        std::shared_ptr<T> reader; // in place of a component that is gone
        int objectId;
        std::size_t order; // of registration
    };

private:
    std::vector<std::vector<Entry>> _lists;
};

// Knows everything that is replicated in a match: objects by their id, sync and trigger components by their number on
// the wire. It gives spawned objects their ids and drives the components.
class WorldState {
public:
    struct SpawnData {
        Engine::Ref<Engine::SceneObject> obj;
        Engine::SceneObject* objTemplate;
        std::string authorityId; // the player who decides for it
    };

    // Objects that get their ids only at the next preparation, instead of stored ones.
    class DelayedNetworkEntityRegistrationQueue {
    public:
        void Enqueue(Engine::SceneObject* obj);
        void Enqueue(NetworkIdentity* identity);
        NetworkIdentity* Dequeue();
        bool IsQueued(const NetworkIdentity* identity) const;
        int Length() const { return static_cast<int>(_ordered.size()); }
        void Clear() { _ordered.clear(); }

    private:
        std::deque<Engine::Ref<NetworkIdentity>> _ordered;
    };

    // Registers all objects of the loaded scenes.
    void Init(bool updateRecordLogic);
    void Shutdown();
    bool IsActive() const { return _isActive; }

    // Holds the preparation back while it is above 0. Setting it to 0 prepares: components get their numbers, waiting
    // objects their ids.
    int CountdownUntilPreparation() const { return _countdownUntilPreparation; }
    void SetCountdownUntilPreparation(int value);

    void RegisterObject(Engine::SceneObject& obj);
    void RegisterNetworkIdentity(NetworkIdentity& identity);
    // For a part that came with its object and goes by a reserved id of it. Its first id stays free.
    void ChangeObjectId(NetworkIdentity& identity, int id);
    void RegisterSyncComponent(AbstractSyncComponent& component);
    void RegisterTriggerComponent(AbstractTriggerComponent& component);
    // Gives fresh ids. Server and clients must spawn the same objects in the same order.
    void SpawnObject(Engine::SceneObject& obj, Engine::SceneObject* objTemplate, std::string_view authorityId);
    void AddObjectToDynamicNetworkIdRegistrationQueue(Engine::SceneObject* obj) { _delayedRegistration.Enqueue(obj); }

    NetworkIdentity* GetObject(int id) const;
    template <class T>
    T* GetObject(int id) const {
        const NetworkIdentity* identity = GetObject(id);
        return identity ? identity->GetComponent<T>() : nullptr;
    }

    int GetSyncMappingLength(int syncType) const;
    int GetTriggerMappingLength(int triggerType) const;
    AbstractSyncComponent* GetSyncComponent(int syncType, int syncObjectId) const;
    AbstractTriggerComponent* GetTriggerComponent(int triggerType, int triggerObjectId) const;
    void AddSyncComponentToUpdate(AbstractSyncComponent& component);
    void AddTriggerComponentToUpdate(AbstractTriggerComponent& component);

    // On clients messages for a destroyed component still arrive for a while; something must know their length.
    void ReplaceByReader(AbstractSyncComponent& component);
    void ReplaceByReader(AbstractTriggerComponent& component);

    // All components of a class on the registered objects, gathered once and then at hand for the rules.
    template <class T>
    void PrepareComponents();
    template <class T>
    const std::vector<Engine::Ref<T>>* GetComponents() const;
    template <class T>
    bool HasComponents() const;

    void Update();
    // The states that came before the start, whose clock may have been another one.
    void RestartAt(int time);
    void FixedUpdate();

    // Adds how much there is of everything to an event's parameters.
    void FillAnalyticsData(Engine::Json& paramDict) const;
    void LogSyncComponents() const;

    Engine::Event<> onInitialized;
    Engine::Event<> onPreparation;

private:
    struct ComponentList {
        const Engine::Type* type;
        std::shared_ptr<void> list;
    };

    bool Require(const char* operation) const;
    const ComponentList* FindList(const Engine::Type& type) const;
    void ForgetConnection(int connectionId);
    void GiveQueuedIds();
    void Prepare();

    std::vector<Engine::Ref<NetworkIdentity>> _netObjects; // by id
    std::vector<Engine::Ref<NetworkIdentity>> _notNullNetObjects;
    int _freeObjectId = 0;
    DelayedNetworkEntityRegistrationQueue _delayedRegistration;
    std::vector<SpawnData> _spawnedObjects;
    std::vector<Engine::Ref<AbstractSyncComponent>> _syncComponents;
    std::vector<Engine::Ref<AbstractTriggerComponent>> _triggerComponents;
    std::vector<Engine::Ref<AbstractSyncComponent>> _syncComponentsToUpdate;
    std::vector<Engine::Ref<AbstractTriggerComponent>> _triggerComponentsToUpdate;
    ComponentsByType<AbstractSyncComponent> _syncMapping;
    ComponentsByType<AbstractTriggerComponent> _triggerMapping;
    std::vector<ComponentList> _components;
    bool _isActive = false;
    bool _updateRecordLogic = false;
    int _prevUpdateTime = -1;
    int _countdownUntilPreparation = 0;
};

template <class T>
void WorldState::PrepareComponents() {
    if (!Require("PrepareComponents"))
        return;
    auto list = std::make_shared<std::vector<Engine::Ref<T>>>();
    for (const Engine::Ref<NetworkIdentity>& identity : _netObjects)
        if (identity)
            if (T* component = identity->template GetComponent<T>())
                list->push_back(component);
    std::erase_if(_components, [](const ComponentList& old) { return old.type == &T::StaticType; });
    _components.push_back({&T::StaticType, std::move(list)});
}

template <class T>
const std::vector<Engine::Ref<T>>* WorldState::GetComponents() const {
    if (!Require("GetComponents"))
        return nullptr;
    const ComponentList* found = FindList(T::StaticType);
    if (!found)
        Engine::Log::Error("Can't get components of type {0}", T::StaticType.FullName());
    return found ? static_cast<const std::vector<Engine::Ref<T>>*>(found->list.get()) : nullptr;
}

template <class T>
bool WorldState::HasComponents() const {
    return Require("HasComponents") && FindList(T::StaticType);
}

} // namespace Vexnet
