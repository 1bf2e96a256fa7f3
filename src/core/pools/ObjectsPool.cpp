#include "core/pools/ObjectsPool.h"

#include "core/util/SceneObjectUtils.h"
#include "engine/base/Log.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/Scene.h"
#include "engine/world/World.h"

namespace Game {

namespace {

const Engine::WorldLocal<ObjectsPool::SceneObjectComponents<ModuleGeometry>> moduleGeometries;
const Engine::WorldLocal<ObjectsPool::SceneObjectComponents<WeaponGeometry>> weaponGeometries;

bool IsQuitting() {
    return Engine::World::Current().IsQuitting();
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
    if (auto* poolable = dynamic_cast<IPoolable*>(instance))
        poolable->ProcessRetrieveFromPool();
    return instance;
}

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
    if (auto* poolable = dynamic_cast<IPoolable*>(instance))
        poolable->ProcessReleaseToPool();
    _idleInstances[active->second].push_back(instance);
    _activeInstances.erase(active);
    if (!_idleInstancesRoot) {
        _idleInstancesRoot = &Engine::SceneObject::Create("ObjectsPool: " + instance->GetType().FullName());
        Engine::Scenes::KeepAcrossLoads(*_idleInstancesRoot);
    }
    object.GetTransform().SetParent(&_idleInstancesRoot->GetTransform());
    object.SetActive(false);
}

void ComponentsStore::Clear() {
    if (IsQuitting())
        return;
    for (const auto& [key, idle] : _idleInstances)
        for (const auto& instance : idle)
            if (instance)
                Utils::SceneObjectUtils::Destroy(&instance->GetSceneObject());
    _idleInstances.clear();
}

ObjectsPool::SceneObjectComponents<ModuleGeometry>& ObjectsPool::ModuleGeometries() {
    return *moduleGeometries;
}

ObjectsPool::SceneObjectComponents<WeaponGeometry>& ObjectsPool::WeaponGeometries() {
    return *weaponGeometries;
}

} // namespace Game
