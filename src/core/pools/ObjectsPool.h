#pragma once

#include "engine/object/Ref.h"
#include "engine/scene/SceneObject.h"

#include <memory>
#include <unordered_map>
#include <vector>

namespace Engine {
class Material;
}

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

    // Whole scene objects. Those that were given back first are taken again first.
    class SceneObjectInstancesPool {
    public:
        // Active, and where the last one left it. Null, with an error logged, without a template.
        Engine::SceneObject* Get(const Engine::SceneObject* original);
        // Does nothing for what isn't in use.
        void Release(Engine::SceneObject* instance);
        // Destroys all of this template, also those in use.
        void Clear(const Engine::SceneObject* original);
        // Forgets them.
        void Clear();

    private:
        using Key = std::uint64_t; // the template's instance id
        std::unordered_map<Key, std::vector<Engine::Ref<Engine::SceneObject>>> _idleInstances;
        std::vector<std::pair<Key, Engine::Ref<Engine::SceneObject>>> _activeInstances;
        Engine::Ref<Engine::SceneObject> _idleInstancesRoot;
    };

    // Copies of materials for those who change them. A copy keeps what its last user set, and materials of one name
    // share their copies.
    class MaterialInstancesPool {
    public:
        MaterialInstancesPool();
        ~MaterialInstancesPool();
        // Null, with an error logged, without a material.
        Engine::Material* Get(const Engine::Material* original);
        // Does nothing for what isn't in use.
        void Release(Engine::Material* instance);
        void Clear() { _materialInstancesPool.clear(); }

    private:
        std::vector<std::unique_ptr<Engine::Material>> _copies;
        std::unordered_map<std::string, std::vector<Engine::Material*>> _materialInstancesPool;
        std::unordered_map<std::uint64_t, std::string> _activeMaterialInstances; // copy to name
    };

    static MaterialInstancesPool& MaterialInstances();
    static SceneObjectInstancesPool& SceneObjectInstances();
    static SceneObjectComponents<Game::ModuleGeometry>& ModuleGeometries();
    static SceneObjectComponents<Game::WeaponGeometry>& WeaponGeometries();
};

} // namespace Game
