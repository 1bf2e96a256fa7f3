#pragma once

#include "core/frame/Singletons.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>
#include <unordered_map>
#include <utility>
#include <vector>

namespace Game {

// Instances of one template, which take turns. Whoever takes one activates it, and gives it back once.
template <class T>
class ComponentsPool {
public:
    // Without a template it has only what it is given.
    explicit ComponentsPool(const T* componentTemplate = nullptr, Engine::Transform* instancesParent = nullptr)
        : _componentTemplate(componentTemplate), _instancesParent(instancesParent) {}

    // Null when all are in use and there is no template.
    T* GetInstance() {
        T* instance = nullptr;
        if (!_inactiveInstances.empty()) {
            instance = _inactiveInstances.front();
            _inactiveInstances.erase(_inactiveInstances.begin());
        } else if (_componentTemplate) {
            instance = &Engine::Instantiate(*_componentTemplate, _instancesParent);
        } else {
            return nullptr;
        }
        _activeInstances.emplace_back(instance->GetInstanceId(), instance);
        return instance;
    }

    void ReleaseInstance(T* instance) {
        if (!instance)
            return;
        if (_instancesParent)
            instance->GetTransform().SetParent(_instancesParent);
        _inactiveInstances.push_back(instance);
        const auto active = std::ranges::find(_activeInstances, instance->GetInstanceId(), &Active::first);
        if (active != _activeInstances.end())
            _activeInstances.erase(active);
    }

    using Active = std::pair<std::uint64_t, T*>; // with its id
    const std::vector<T*>& InactiveInstances() const { return _inactiveInstances; }
    const std::vector<Active>& ActiveInstances() const { return _activeInstances; }

private:
    const T* _componentTemplate;
    Engine::Transform* _instancesParent;
    std::vector<T*> _inactiveInstances;
    std::vector<Active> _activeInstances;
};

// Instances of any templates, as long as the scene lasts.
class NonPersistentComponentsPool : public Utils::SingletonAutoCreate<NonPersistentComponentsPool> {
    REFLECTED(NonPersistentComponentsPool)

public:
    // Active, and where the last one left it. Null, with an error logged, without a template.
    template <class T>
    T* Get(const T* original) {
        return static_cast<T*>(GetInstance(original, T::StaticType));
    }
    // Does nothing for what isn't in use.
    void Release(Engine::Component* instance);
    Engine::Transform& FreeInstancesRoot();

private:
    Engine::Component* GetInstance(const Engine::Component* original, const Engine::Type& type);

    using Key = std::uint64_t; // the template's instance id
    std::unordered_map<Key, std::vector<Engine::Ref<Engine::Component>>> _freeInstances;
    std::vector<std::pair<Key, Engine::Ref<Engine::Component>>> _activeInstances;
    Engine::Ref<Engine::SceneObject> _freeInstancesRoot;
};

} // namespace Game
