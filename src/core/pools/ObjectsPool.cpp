/*
 * Recycles components, scene objects and materials, so that a template is copied only when no idle
 * copy is left. The pools keep idle copies by template, or by name for materials, and remember for
 * a copy in use where it belongs; Get moves a copy to the used side, Release moves it back. Idle
 * scene objects are inactive and hang below roots that survive scene loads. Getting and releasing
 * components and scene objects stops once the application quits, while materials take no notice of
 * that.
 */
#include "core/pools/ObjectsPool.h"

#include "core/util/SceneObjectUtils.h"
#include "engine/base/Log.h"
#include "engine/graphics/Material.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/Scene.h"
#include "engine/world/World.h"

#include <algorithm>
#include <utility>

namespace Game {

namespace {

const Engine::WorldLocal<ObjectsPool::MaterialInstancesPool> materialInstances;
const Engine::WorldLocal<ObjectsPool::SceneObjectInstancesPool> sceneObjectInstances;
const Engine::WorldLocal<ObjectsPool::SceneObjectComponents<ModuleGeometry>> moduleGeometries;
const Engine::WorldLocal<ObjectsPool::SceneObjectComponents<WeaponGeometry>> weaponGeometries;

bool IsQuitting() {
    return Engine::World::Current().IsQuitting();
}

// Makes the root on first need, and again if it was destroyed. It must survive scene loads, or the
// idle copies below it would go with the scene.
Engine::Transform& IdleRoot(Engine::Ref<Engine::SceneObject>& root, const std::string& type) {
    if (!root) {
        root = &Engine::SceneObject::Create("ObjectsPool: " + type);
        Engine::Scenes::KeepAcrossLoads(*root);
    }
    return root->GetTransform();
}

} // namespace

Engine::Component* ComponentsStore::Get(const Engine::Component* original, Engine::Transform* parent) {
    if (IsQuitting()) {
        Engine::Log::Error("Failed to retrieve component from pool: application is quitting");
        return nullptr;
    }
    if (!original) {
        Engine::Log::Error("Failed to retrieve component from pool: source template is null");
        return nullptr;
    }
    const std::uint64_t key = original->GetSceneObject().GetInstanceId();
    auto& idle = _idleInstances[key];
    Engine::Component* instance = nullptr;
    // The copy released last is taken first, from the cheap end of the vector. References whose
    // copy was destroyed give null and are dropped on the way.
    while (!instance && !idle.empty()) {
        instance = idle.back().Get();
        idle.pop_back();
    }
    if (!instance)
        instance = &Engine::Instantiate(*original);

    Engine::SceneObject& object = instance->GetSceneObject();
    _activeInstances[object.GetInstanceId()] = key;
    Engine::Transform& place = object.GetTransform();
    place.SetParent(parent);
    place.SetPositionAndRotation({}, {});
    place.SetLocalScale(Engine::Vector3::One());
    object.SetActive(true);
    // Comes last, when the copy is placed and active.
    if (auto* poolable = dynamic_cast<IPoolable*>(instance))
        poolable->ProcessRetrieveFromPool();
    return instance;
}

// A copy must be given back just once: a second release finds no entry, and so logs an error and
// destroys it. The lookup goes by the id of the component's scene object.
void ComponentsStore::Release(Engine::Component* instance) {
    if (!instance || IsQuitting())
        return;
    Engine::SceneObject& object = instance->GetSceneObject();
    const auto active = _activeInstances.find(object.GetInstanceId());
    if (active == _activeInstances.end()) {
        Engine::Log::Error("Failed to release {0} instance: no entry in active instances pool found", object.name);
        Engine::Destroy(&object);
        return;
    }
    // Told while the copy is still active and below its old parent.
    if (auto* poolable = dynamic_cast<IPoolable*>(instance))
        poolable->ProcessReleaseToPool();
    _idleInstances[active->second].push_back(instance);
    _activeInstances.erase(active);
    object.GetTransform().SetParent(&IdleRoot(_idleInstancesRoot, instance->GetType().FullName()));
    object.SetActive(false);
}

// Leaves copies in use alone: they keep their entries and can still be released into the emptied
// store.
void ComponentsStore::Clear() {
    if (IsQuitting())
        return;
    for (const auto& [key, idle] : _idleInstances)
        for (const auto& instance : idle)
            if (instance)
                Utils::SceneObjectUtils::Destroy(&instance->GetSceneObject());
    _idleInstances.clear();
}

Engine::SceneObject* ObjectsPool::SceneObjectInstancesPool::Get(const Engine::SceneObject* original) {
    if (IsQuitting())
        return nullptr;
    if (!original) {
        Engine::Log::Error("Failed to retrieve scene object from pool: source template is null");
        return nullptr;
    }
    const Key key = original->GetInstanceId();
    auto& idle = _idleInstances[key];
    std::erase_if(idle, [](const auto& instance) { return !instance; });
    Engine::SceneObject* instance = idle.empty() ? &Engine::Instantiate(*original) : idle.front().Get();
    if (!idle.empty())
        idle.erase(idle.begin());
    _activeInstances.emplace_back(key, instance);
    instance->SetActive(true);
    return instance;
}

void ObjectsPool::SceneObjectInstancesPool::Release(Engine::SceneObject* instance) {
    const auto active = std::ranges::find_if(
        _activeInstances, [&](const auto& entry) { return instance && entry.second.Get() == instance; });
    if (IsQuitting() || active == _activeInstances.end())
        return;
    _idleInstances[active->first].emplace_back(instance);
    instance->GetTransform().SetParent(&IdleRoot(_idleInstancesRoot, "Engine.SceneObject"));
    _activeInstances.erase(active);
    instance->SetActive(false);
}

void ObjectsPool::SceneObjectInstancesPool::Clear(const Engine::SceneObject* original) {
    if (!original || IsQuitting())
        return;
    const Key key = original->GetInstanceId();
    // The list is emptied before the first destruction, and the loop runs over what was taken out.
    for (const auto& instance : std::exchange(_idleInstances[key], {}))
        Engine::Destroy(instance.Get());
    std::erase_if(_activeInstances, [key](const auto& entry) {
        if (entry.first == key)
            Engine::Destroy(entry.second.Get());
        return entry.first == key;
    });
}

// Destroys nothing. Copies in use at this time are no longer known, so releasing them later has no
// effect.
void ObjectsPool::SceneObjectInstancesPool::Clear() {
    _idleInstances.clear();
    _activeInstances.clear();
}

// Defined here, where Engine::Material is a complete type: the header only declares it, and
// destroying a unique_ptr to it needs more.
ObjectsPool::MaterialInstancesPool::MaterialInstancesPool() = default;
ObjectsPool::MaterialInstancesPool::~MaterialInstancesPool() = default;

Engine::Material* ObjectsPool::MaterialInstancesPool::Get(const Engine::Material* original) {
    if (!original) {
        Engine::Log::Error("Material instance retrieval failed");
        return nullptr;
    }
    auto& idle = _materialInstancesPool[original->name];
    Engine::Material* instance = nullptr;
    if (idle.empty()) {
        // _copies owns the materials for the life of the pool, while the idle lists hold plain
        // pointers to them; even Clear frees no material.
        instance = _copies.emplace_back(std::make_unique<Engine::Material>()).get();
        instance->name = original->name;
        instance->properties = original->properties;
    } else {
        instance = idle.front();
        idle.erase(idle.begin());
    }
    // The original's name is stored, so a user may rename the copy and it still returns to the
    // right list.
    _activeMaterialInstances[instance->GetInstanceId()] = original->name;
    return instance;
}

void ObjectsPool::MaterialInstancesPool::Release(Engine::Material* instance) {
    const auto active =
        instance ? _activeMaterialInstances.find(instance->GetInstanceId()) : _activeMaterialInstances.end();
    if (active == _activeMaterialInstances.end())
        return;
    _materialInstancesPool[active->second].push_back(instance);
    _activeMaterialInstances.erase(active);
}

ObjectsPool::MaterialInstancesPool& ObjectsPool::MaterialInstances() {
    return *materialInstances;
}

ObjectsPool::SceneObjectInstancesPool& ObjectsPool::SceneObjectInstances() {
    return *sceneObjectInstances;
}

ObjectsPool::SceneObjectComponents<ModuleGeometry>& ObjectsPool::ModuleGeometries() {
    return *moduleGeometries;
}

ObjectsPool::SceneObjectComponents<WeaponGeometry>& ObjectsPool::WeaponGeometries() {
    return *weaponGeometries;
}

} // namespace Game
