/*
 * Lends out instances of many templates and keeps them in two stores: idle ones listed by template
 * id, used ones as pairs of that id and the instance. GetInstance moves an instance from the first
 * to the second, or makes one. Release moves it back, parks it below a common root and deactivates
 * it.
 */
#include "core/pools/ComponentsPool.h"

#include "engine/base/Log.h"
#include "engine/reflect/Reflect.h"

namespace Game {

REFLECT(NonPersistentComponentsPool, Engine::Component)

Engine::Component* NonPersistentComponentsPool::GetInstance(const Engine::Component* original,
                                                            const Engine::Type& type) {
    if (!original) {
        Engine::Log::Error("{0} instance retrieval failed", type.FullName());
        return nullptr;
    }
    const Key key = original->GetInstanceId();
    auto& free = _freeInstances[key];
    // Destroyed instances leave empty references, which must go before the front one is taken.
    std::erase_if(free, [](const auto& instance) { return !instance; });
    Engine::Component* instance = free.empty() ? &Engine::Instantiate(*original) : free.front().Get();
    if (!free.empty())
        free.erase(free.begin());
    _activeInstances.emplace_back(key, instance);
    instance->SetObjectActive(true);
    return instance;
}

void NonPersistentComponentsPool::Release(Engine::Component* instance) {
    // Without the null test, null would match an entry whose instance was destroyed meanwhile.
    const auto active = std::ranges::find_if(
        _activeInstances, [&](const auto& entry) { return instance && entry.second.Get() == instance; });
    if (active == _activeInstances.end())
        return;
    _freeInstances[active->first].emplace_back(instance);
    instance->GetTransform().SetParent(&FreeInstancesRoot());
    _activeInstances.erase(active);
    instance->SetObjectActive(false);
}

Engine::Transform& NonPersistentComponentsPool::FreeInstancesRoot() {
    // Made anew if it was destroyed.
    if (!_freeInstancesRoot)
        _freeInstancesRoot = &Engine::SceneObject::Create("NonPersistentComponentsPoolRoot");
    return _freeInstancesRoot->GetTransform();
}

} // namespace Game
