#pragma once

#include "engine/object/Ref.h"
#include "engine/scene/SceneObject.h"

#include <unordered_map>
#include <vector>

namespace Game {

class ModuleGeometry;
class WeaponGeometry;

// A pooled component that wants to hear of its moves.
class IPoolable {
public:
    virtual ~IPoolable() = default;
    virtual void ProcessRetrieveFromPool() = 0; // taken, and active
    virtual void ProcessReleaseToPool() = 0;    // about to be put back
};

// The untyped half of SceneObjectComponents.
class ComponentsStore {
protected:
    Engine::Component* Get(const Engine::Component* original, Engine::Transform* parent);
    void Release(Engine::Component* instance);
    void Clear();

private:
    Engine::Ref<Engine::SceneObject> _idleInstancesRoot;
    // By the instance id of the template's scene object.
    std::unordered_map<std::uint64_t, std::vector<Engine::Ref<Engine::Component>>> _idleInstances;
    std::unordered_map<std::uint64_t, std::uint64_t> _activeInstances; // scene object to template
};

// The pools of what is costly to make and is needed again and again, also across matches. They work until the
// application quits.
class ObjectsPool {
public:
    // Copies of templates. Those that were given back wait, hidden, to be taken again.
    template <class T>
    class SceneObjectComponents : ComponentsStore {
    public:
        // At the origin of the world, active, below the parent. Null, with an error logged, without a template.
        T* Get(const T* original, Engine::Transform* parent) {
            return static_cast<T*>(ComponentsStore::Get(original, parent));
        }
        // What did not come from here is destroyed, with an error logged. Does nothing for null.
        void Release(T* instance) { ComponentsStore::Release(instance); }
        // Destroys those that wait.
        using ComponentsStore::Clear;
    };

    static SceneObjectComponents<Game::ModuleGeometry>& ModuleGeometries();
    static SceneObjectComponents<Game::WeaponGeometry>& WeaponGeometries();
};

} // namespace Game
