/*
 * Keeps the tables by which a match finds its networked things: objects by id, components by
 * message type and place within that type. Init sizes the tables and registers the scene, and
 * Prepare numbers the components, serves the objects that wait for an id and tells the listeners.
 * From then on FixedUpdate has the components send or record their state, while Update has them
 * show what they received or what a recording holds. Objects can go at any time, so the lists hold
 * references that are checked before use.
 */
#include "battle_net/sync/WorldState.h"

#include "battle_net/NetworkEnviroment.h"
#include "battle_net/TimeManager.h"
#include "battle_net/peers/ServerEntity.h"
#include "battle_net/sync/AbstractSyncComponent.h"
#include "battle_net/sync/AbstractTriggerComponent.h"
#include "core/util/SceneObjectUtils.h"
#include "engine/json/Json.h"
#include "engine/reflect/Copy.h"

#include <algorithm>

namespace Vexnet {

namespace {

// Recording takes place offline, without the server's list of players, so ServerUpdate gets this
// fixed id instead.
constexpr int recordingConnectionId = 1;

template <class T>
bool AddTo(std::vector<Engine::Ref<T>>& list, T& item, int capacity) {
    // References to components that are gone count as well, until a caller erases them.
    if (list.size() >= static_cast<std::size_t>(capacity))
        return false;
    list.push_back(&item);
    return true;
}

// A copy of the component's settings that stands in no scene.
template <class T>
std::shared_ptr<T> MakeReader(const T& component) {
    const Engine::Type& type = component.GetType();
    // Without a reader the place stays empty, and Get returns null for it.
    if (!type.create || !type.Describes(component))
        return nullptr;
    std::shared_ptr<T> reader(static_cast<T*>(static_cast<Engine::Reflected*>(type.create())));
    Engine::CopyFields(type, &component, reader.get());
    reader->MakeReader();
    return reader;
}

bool HearsServer() {
    return NetworkEnviroment::IsActive() && NetworkEnviroment::IsClient();
}

// Components without an identity are filed under id 0, together with those of the object that has
// this id.
int ObjectIdOf(const NetworkIdentity* identity) {
    return identity ? identity->objectId : 0;
}

} // namespace

template <class T>
bool ComponentsByType<T>::Add(int type, T& component, int objectId) {
    if (type < 0 || static_cast<std::size_t>(type) >= _lists.size())
        return false;
    std::vector<Entry>& list = _lists[static_cast<std::size_t>(type)];
    // The size before the insertion serves as the order of registration. Number sorts the list but
    // removes nothing, so this value stays unique within the list.
    list.push_back({&component, nullptr, objectId, list.size()});
    return true;
}

template <class T>
void ComponentsByType<T>::Number() {
    for (std::vector<Entry>& list : _lists) {
        // Ids may have changed since Add, so they are read again. An entry whose component is gone
        // keeps the last id that was read and is still sorted by it.
        for (Entry& entry : list)
            if (entry.component)
                entry.objectId = ObjectIdOf(entry.component->NetworkIdentity());
        // Those of one object in the order in which they were registered.
        std::sort(list.begin(), list.end(), [](const Entry& a, const Entry& b) {
            // The order decides between equal ids because std::sort may swap equal elements.
            // Entries with id and order (7, 0), (3, 1) and (7, 2) end up as (3, 1), (7, 0), (7,
            // 2), and so get the places 0, 1 and 2.
            return a.objectId != b.objectId ? a.objectId < b.objectId : a.order < b.order;
        });
        for (std::size_t i = 0; i < list.size(); ++i) {
            // The place of a component that is gone is skipped but not given away, so the numbers
            // behind it do not move up.
            if (!list[i].component)
                continue;
            if constexpr (std::is_same_v<T, AbstractSyncComponent>)
                list[i].component->syncObjectId = static_cast<int>(i);
            else
                list[i].component->triggerObjectId = static_cast<int>(i);
        }
    }
}

template <class T>
int ComponentsByType<T>::Length(int type) const {
    return type < 0 || static_cast<std::size_t>(type) >= _lists.size()
               ? 0
               : static_cast<int>(_lists[static_cast<std::size_t>(type)].size());
}

template <class T>
T* ComponentsByType<T>::Get(int type, int place) const {
    // Length is 0 for an unknown type, so this check covers both indexes below.
    if (place < 0 || place >= Length(type))
        return nullptr;
    const Entry& entry = _lists[static_cast<std::size_t>(type)][place];
    // The component while it lives, then its reader; null when there is neither.
    return entry.component ? entry.component.Get() : entry.reader.get();
}

template <class T>
void ComponentsByType<T>::ReplaceByReader(T& component, int type, int place) {
    // The place may be out of date or belong to another component, whose entry must not be
    // touched.
    if (Get(type, place) != &component)
        return;
    Entry& entry = _lists[static_cast<std::size_t>(type)][place];
    entry.component = nullptr;
    // The settings are copied from the component itself, so this has to be called while it is
    // still whole.
    entry.reader = MakeReader(component);
}

void WorldState::DelayedNetworkEntityRegistrationQueue::Enqueue(Engine::SceneObject* obj) {
    if (!obj) {
        Engine::Log::Error("Failed to queue NULL object");
        return;
    }
    for (NetworkIdentity* identity : obj->GetComponentsInChildren<NetworkIdentity>(true))
        Enqueue(identity);
}

void WorldState::DelayedNetworkEntityRegistrationQueue::Enqueue(NetworkIdentity* identity) {
    if (!identity)
        Engine::Log::Error("Failed to queue NULL");
    else if (IsQueued(identity))
        Engine::Log::Info("Failed to queue {0}: already queued", identity->GetSceneObject().name);
    else
        _ordered.push_back(identity);
}

NetworkIdentity* WorldState::DelayedNetworkEntityRegistrationQueue::Dequeue() {
    while (!_ordered.empty()) {
        NetworkIdentity* identity = _ordered.front().Get();
        _ordered.pop_front();
        // An object that went away while it waited is passed over. Null therefore means that the
        // queue is empty, which is what the loop in GiveQueuedIds ends on.
        if (identity)
            return identity;
    }
    return nullptr;
}

bool WorldState::DelayedNetworkEntityRegistrationQueue::IsQueued(const NetworkIdentity* identity) const {
    return std::any_of(_ordered.begin(), _ordered.end(), [&](const auto& queued) { return queued == identity; });
}

bool WorldState::Require(const char* operation) const {
    if (!_isActive)
        Engine::Log::Error("Call Init() before {0}()", operation);
    return _isActive;
}

void WorldState::Init(bool updateRecordLogic) {
    if (_isActive) {
        Engine::Log::Error("Call Shutdown() before Init()");
        return;
    }
    const NetworkConfig& settings = NetworkEnviroment::Settings();
    // Set before the scene is registered, as RegisterObject refuses to work otherwise. The tables
    // below need their sizes by then too, or each id and type would lie outside them.
    _isActive = true;
    // Listeners for the preparation have to be added after this point, for example while
    // onInitialized is raised. The listeners of onInitialized itself are cleared only in Shutdown,
    // so they can be added before Init.
    onPreparation.Clear();
    _freeObjectId = 0;
    _updateRecordLogic = updateRecordLogic;
    // Makes the first span that Update hands to the triggers begin before time 0.
    _prevUpdateTime = -1;
    _netObjects.assign(static_cast<std::size_t>(settings.MaxObjectId()), nullptr);
    _syncMapping.Init(settings.MaxMsgTypesCount());
    _triggerMapping.Init(settings.MaxMsgTypesCount());
    for (Engine::SceneObject* root : Utils::SceneObjectUtils::FindAllRootObjects())
        RegisterObject(*root);
    if (NetworkEnviroment::IsServer()) {
        ServerEntity& server = NetworkEnviroment::Server();
        server.onDisconnect.Add([this](const auto& data) { ForgetConnection(data.connectionId); });
        // A connection that the server closed by itself has reported no end.
        server.onConnect.Add([this](const auto& data) { ForgetConnection(data.connectionId); });
    }
    _countdownUntilPreparation = 0;
    // Raised last, so that listeners find the objects of the scene registered.
    onInitialized.Raise();
}

void WorldState::ForgetConnection(int connectionId) {
    for (const auto& component : _syncComponents)
        if (component)
            component->OnDisconnect(connectionId);
}

void WorldState::Shutdown() {
    if (!Require("Shutdown"))
        return;
    _netObjects.clear();
    _notNullNetObjects.clear();
    _delayedRegistration.Clear();
    _spawnedObjects.clear();
    _syncComponents.clear();
    _triggerComponents.clear();
    _syncComponentsToUpdate.clear();
    _triggerComponentsToUpdate.clear();
    _syncMapping.Init(0);
    _triggerMapping.Init(0);
    onInitialized.Clear();
    onPreparation.Clear();
    _components.clear();
    _isActive = false;
}

void WorldState::SetCountdownUntilPreparation(int value) {
    if (!_isActive) {
        Engine::Log::Error("Call Init() before change CountdownUntilPreparation");
        return;
    }
    // Nothing here counts down. The caller sets each value, and each time it sets 0 the world is
    // prepared.
    _countdownUntilPreparation = value;
    if (value == 0)
        Prepare();
}

void WorldState::Prepare() {
    _syncMapping.Number();
    _triggerMapping.Number();
    GiveQueuedIds();
    // Built after the queue is served, so that it holds the queued objects as well. An object
    // registered later enters it with the next Prepare, and until then FixedUpdate does not play
    // its recording.
    _notNullNetObjects.clear();
    for (const auto& identity : _netObjects)
        if (identity)
            _notNullNetObjects.push_back(identity);
    onPreparation.Raise();
}

void WorldState::GiveQueuedIds() {
    const int maxObjectId = NetworkEnviroment::Settings().MaxObjectId();
    while (NetworkIdentity* identity = _delayedRegistration.Dequeue()) {
        if (_freeObjectId >= maxObjectId) {
            Engine::Log::Error("Failed to assign network id to network identity: no more ids left ({0}/{1} used)",
                               _freeObjectId, maxObjectId);
            return;
        }
        // Registration moves the free id past the reserved ones. If 20 is free and the object
        // reserves 4 ids, it gets 20 and the next object gets 25.
        identity->objectId = _freeObjectId++;
        RegisterNetworkIdentity(*identity);
    }
}

void WorldState::RegisterObject(Engine::SceneObject& obj) {
    if (!Require("RegisterObject"))
        return;
    for (NetworkIdentity* identity : obj.GetComponentsInChildren<NetworkIdentity>(true)) {
        // A queued object gets its id, and its slot in the table, only in GiveQueuedIds. Its
        // components are registered below all the same.
        if (_delayedRegistration.IsQueued(identity))
            continue;
        if (identity->rename) {
            Engine::SceneObject& object = identity->GetSceneObject();
            // An object Door with id 7 becomes NIdentity7(Door).
            object.name = Engine::Format("NIdentity{0}({1})", identity->objectId, object.name);
        }
        RegisterNetworkIdentity(*identity);
    }
    for (AbstractSyncComponent* component : obj.GetComponentsInChildren<AbstractSyncComponent>(true))
        RegisterSyncComponent(*component);
    for (AbstractTriggerComponent* component : obj.GetComponentsInChildren<AbstractTriggerComponent>(true))
        RegisterTriggerComponent(*component);
}

void WorldState::RegisterNetworkIdentity(NetworkIdentity& identity) {
    const int id = identity.objectId;
    if (id < 0 || static_cast<std::size_t>(id) >= _netObjects.size()) {
        Engine::Log::Error("{0} has the object id {1}, but there are only {2}", identity.GetSceneObject().name, id,
                           _netObjects.size());
        return;
    }
    Engine::Ref<NetworkIdentity>& slot = _netObjects[static_cast<std::size_t>(id)];
    // A slot that is taken is logged and then goes to the newcomer. The former object keeps its id
    // but is no longer found by it.
    if (slot && slot != &identity)
        Engine::Log::Error("{0} <- {1}", slot->GetSceneObject().name, identity.GetSceneObject().name);
    slot = &identity;
    // The larger value wins, so that registering a low id late does not free ids that are in use.
    _freeObjectId = std::max(_freeObjectId, id + identity.reservedIdsCount + 1);
}

void WorldState::ChangeObjectId(NetworkIdentity& identity, int id) {
    const auto old = static_cast<std::size_t>(identity.objectId);
    // Another object may have taken the slot meanwhile, and then it must stay. A negative id
    // becomes a huge index and fails the first check.
    if (old < _netObjects.size() && _netObjects[old] == &identity)
        _netObjects[old] = nullptr;
    identity.objectId = id;
    RegisterNetworkIdentity(identity);
}

void WorldState::RegisterSyncComponent(AbstractSyncComponent& component) {
    component.Init();
    if (!AddTo(_syncComponents, component, 2 * NetworkEnviroment::Settings().MaxObjectId()))
        Engine::Log::Error("SyncComponents capacity too small");
    // This also happens when the list above was full: messages still find the component, but the
    // loops over _syncComponents pass it by. Its place number is set when Prepare next numbers the
    // lists.
    _syncMapping.Add(component.GetSyncType(), component, ObjectIdOf(component.NetworkIdentity()));
}

void WorldState::RegisterTriggerComponent(AbstractTriggerComponent& component) {
    component.Init();
    if (!AddTo(_triggerComponents, component, NetworkEnviroment::Settings().MaxObjectId()))
        Engine::Log::Error("TriggerComponents capacity too small");
    _triggerMapping.Add(component.GetTriggerType(), component, ObjectIdOf(component.NetworkIdentity()));
}

void WorldState::SpawnObject(Engine::SceneObject& obj, Engine::SceneObject* objTemplate, std::string_view authorityId) {
    if (!Require("SpawnObject"))
        return;
    for (NetworkIdentity* identity : obj.GetComponentsInChildren<NetworkIdentity>(true)) {
        // Ids have to be given before RegisterObject, which files and names objects by them. They
        // come from the counter of this world: if 30 is free, a root that reserves 2 ids gets 30
        // and the next part below it gets 33. Two worlds thus count alike only if they spawn the
        // same things in the same order.
        identity->objectId = _freeObjectId;
        _freeObjectId += 1 + identity->reservedIdsCount;
    }
    RegisterObject(obj);
    if (NetworkEnviroment::IsClient())
        return;
    // With a full pool the object stays registered and is merely missing from the list of spawned
    // ones.
    if (_spawnedObjects.size() >= static_cast<std::size_t>(NetworkEnviroment::Settings().MaxSpawnablesCount()))
        Engine::Log::Error("Fatal error at object spawn! Too small spawn objects pool");
    else
        _spawnedObjects.push_back({&obj, objTemplate, std::string(authorityId)});
}

NetworkIdentity* WorldState::GetObject(int id) const {
    return id < 0 || static_cast<std::size_t>(id) >= _netObjects.size()
               ? nullptr
               : _netObjects[static_cast<std::size_t>(id)].Get();
}

int WorldState::GetSyncMappingLength(int syncType) const {
    return Require("GetSyncMappingLength") ? _syncMapping.Length(syncType) : 0;
}

int WorldState::GetTriggerMappingLength(int triggerType) const {
    return Require("GetTriggerMappingLength") ? _triggerMapping.Length(triggerType) : 0;
}

AbstractSyncComponent* WorldState::GetSyncComponent(int syncType, int syncObjectId) const {
    return _syncMapping.Get(syncType, syncObjectId);
}

AbstractTriggerComponent* WorldState::GetTriggerComponent(int triggerType, int triggerObjectId) const {
    return _triggerMapping.Get(triggerType, triggerObjectId);
}

void WorldState::AddSyncComponentToUpdate(AbstractSyncComponent& component) {
    // A reader stands in no scene and has nothing to show, so it is not queued for updates.
    if (!component.IsReader())
        AddTo(_syncComponentsToUpdate, component, 2 * NetworkEnviroment::Settings().MaxObjectId());
}

void WorldState::AddTriggerComponentToUpdate(AbstractTriggerComponent& component) {
    if (!component.IsReader())
        AddTo(_triggerComponentsToUpdate, component, NetworkEnviroment::Settings().MaxObjectId());
}

void WorldState::ReplaceByReader(AbstractSyncComponent& component) {
    // Messages may still come for a component that is about to go, and only a component of its
    // kind can tell where they end in the stream. So on a client a reader takes over its place.
    // Without a server to listen to, the place may stay empty.
    if (_isActive && HearsServer())
        _syncMapping.ReplaceByReader(component, component.GetSyncType(), component.syncObjectId);
}

void WorldState::ReplaceByReader(AbstractTriggerComponent& component) {
    if (_isActive && HearsServer())
        _triggerMapping.ReplaceByReader(component, component.GetTriggerType(), component.triggerObjectId);
}

const WorldState::ComponentList* WorldState::FindList(const Engine::Type& type) const {
    for (const ComponentList& list : _components)
        if (list.type == &type)
            return &list;
    return nullptr;
}

void WorldState::FixedUpdate() {
    if (!Require("FixedUpdate"))
        return;
    // Asked once, so that recording and sending below go by the same answer.
    const bool isSendTick = NetworkEnviroment::TimeManager().IsNewUpdate();
    if (NetworkEnviroment::IsOffline() && _updateRecordLogic) {
        // Recordings are read in each fixed update, while recording itself waits for a send tick
        // like the server does.
        for (const auto& identity : _notNullNetObjects)
            if (identity && identity->IsPlaying())
                identity->UpdateRecordedState();
        for (const auto& component : _syncComponents) {
            if (!isSendTick || !component || !component->NetworkIdentity() ||
                component->NetworkIdentity()->recordStatus != RecordStatus::Record)
                continue;
            component->PreServerUpdate();
            component->ServerUpdate(recordingConnectionId);
        }
    }
    if (!NetworkEnviroment::IsServer() || !isSendTick)
        return;
    const auto& connections = NetworkEnviroment::Server().Connections();
    if (std::ranges::none_of(connections, &ServerEntity::PlayerConnection::IsActiveAuthedAndLoaded))
        return; // whoever comes gets everything whole
    // Clears out components that are gone, which is why the loop below needs no check before it
    // uses them.
    std::erase_if(_syncComponents, [](const auto& component) { return !component; });
    for (const auto& component : _syncComponents) {
        // Runs once for each component, before the players are served one by one, so all of them
        // get their state after the same preparation.
        component->PreServerUpdate();
        for (const ServerEntity::PlayerConnection& player : connections)
            if (player.IsActiveAuthedAndLoaded())
                component->ServerUpdate(player.connection.Id);
    }
}

void WorldState::Update() {
    if (!Require("Update"))
        return;
    const int time = NetworkEnviroment::Now().InMilliseconds() + NetworkEnviroment::TimeManager().InterpolationAddition;
    if (NetworkEnviroment::IsOffline() && _updateRecordLogic) {
        // An index still works when ClientUpdate makes the list grow or empties it; an iterator
        // would not.
        for (std::size_t i = 0; i < _triggerComponents.size(); ++i)
            if (AbstractTriggerComponent* component = _triggerComponents[i].Get())
                if (component->NetworkIdentity() && component->NetworkIdentity()->IsPlaying())
                    component->ClientUpdate(_prevUpdateTime, time);
        for (std::size_t i = 0; i < _syncComponents.size(); ++i)
            if (AbstractSyncComponent* component = _syncComponents[i].Get())
                if (component->NetworkIdentity() && component->NetworkIdentity()->IsPlaying())
                    component->ClientUpdate(time);
    }
    if (NetworkEnviroment::IsClient()) {
        // What a trigger causes may shut the match down.
        for (std::size_t i = 0; i < _triggerComponentsToUpdate.size(); ++i)
            if (AbstractTriggerComponent* component = _triggerComponentsToUpdate[i].Get())
                component->ClientUpdate(_prevUpdateTime, time);
        // A component stays in the list as long as it has triggers waiting, and comes back through
        // AddTriggerComponentToUpdate.
        std::erase_if(_triggerComponentsToUpdate,
                      [](const auto& component) { return !component || component->TriggersCount() == 0; });
        for (std::size_t i = 0; i < _syncComponentsToUpdate.size(); ++i)
            if (AbstractSyncComponent* component = _syncComponentsToUpdate[i].Get())
                component->ClientUpdate(time);
        std::erase_if(_syncComponentsToUpdate,
                      [](const auto& component) { return !component || component->SyncMsgsCount() == 0; });
    }
    // Set after all triggers have seen the old value, so that the spans join without a gap:
    // updates at 100 and 116 hand out -1 to 100 and then 100 to 116.
    _prevUpdateTime = time;
}

void WorldState::RestartAt(int time) {
    for (const auto& component : _syncComponents)
        if (component)
            component->RestartAt(time);
}

void WorldState::FillAnalyticsData(Engine::Json& paramDict) const {
    if (!_isActive)
        return;
    // The lists are counted as they stand, with components that are gone but not yet erased. The
    // objects that are not null are those of the last Prepare.
    paramDict.Set("Vexnet_spawnedObjectsCount", static_cast<int>(_spawnedObjects.size()));
    paramDict.Set("Vexnet_syncComponentsCount", static_cast<int>(_syncComponents.size()));
    paramDict.Set("Vexnet_triggerComponentsCount", static_cast<int>(_triggerComponents.size()));
    paramDict.Set("Vexnet_notNullNetObjectsCount", static_cast<int>(_notNullNetObjects.size()));
    paramDict.Set("Vexnet_FreeObjectId", _freeObjectId);
}

void WorldState::LogSyncComponents() const {
    std::string text = "Logging all sync components";
    _syncMapping.ForEachList([&](int, const auto& list) {
        bool isNamed = false;
        for (const auto& entry : list) {
            // Places that are empty or held by a reader are left out. The heading is taken from
            // the first living component, so a type without one gets no heading.
            if (!entry.component)
                continue;
            if (!isNamed)
                text += "\n " + entry.component->GetType().FullName() + "\n";
            isNamed = true;
            text += Engine::Format("\t{0}  {1}\n", entry.objectId, entry.component->GetSceneObject().name);
        }
    });
    Engine::Log::Warning("{0}", text);
}

} // namespace Vexnet
