#pragma once

#include "engine/scene/Transform.h"

#include <concepts>
#include <cstdint>
#include <memory>
#include <string_view>
#include <type_traits>
#include <vector>

namespace Engine {

class Scene;

// False for interfaces, and for classes without a list of fields of their own.
template <class T>
concept HasOwnType = requires { typename T::Self; } && std::is_same_v<typename T::Self, T>;

// A thing in a scene: a name, a layer, a place and components. Owned by its scene, or by its parent.
class SceneObject : public Object {
    REFLECTED(SceneObject)

public:
    // A new active object in the active scene, or below the parent.
    static SceneObject& Create(std::string_view name, Transform* parent = nullptr);
    ~SceneObject() override;

    Transform& GetTransform() const { return *_transform; }
    const Vector3& WorldPosition() const { return _transform->Position(); }
    Scene* GetScene() const { return _scene; }

    int GetLayer() const { return layer; }
    void SetLayer(int value);

    bool IsActiveSelf() const { return active; }
    bool IsActiveInHierarchy() const { return _isActiveInHierarchy; }
    void SetActive(bool value);

    // Rises whenever a component of any world wakes: until then a search for one that hasn't been awake finds nothing
    // again.
    static std::uint64_t Appearances();

    // The component's wake-up runs inside the call when the object is active.
    template <class T>
    T& AddComponent() {
        auto* component = new T;
        Add(std::unique_ptr<Component>(component));
        return *component;
    }
    // By class; null when the class is abstract or no component.
    Component* AddComponent(const Type& type);

    // T may be an interface. The first one in the order of adding, or null.
    template <class T>
    T* GetComponent() const {
        for (const auto& component : _components)
            if (T* found = As<T>(component.get()))
                return found;
        return nullptr;
    }

    template <class T>
    std::vector<T*> GetComponents() const {
        std::vector<T*> found;
        Collect(found);
        return found;
    }

    // On this object, then on its descendants, in child order; inactive ones only when asked for.
    template <class T>
    std::vector<T*> GetComponentsInChildren(bool includeInactive = false) const {
        std::vector<T*> found;
        CollectBelow(found, includeInactive);
        return found;
    }

    template <class T>
    T* GetComponentInChildren(bool includeInactive = false) const {
        if (!_isActiveInHierarchy && !includeInactive)
            return nullptr;
        if (T* found = GetComponent<T>())
            return found;
        for (Transform* child : _transform->Children())
            if (T* found = child->GetSceneObject().template GetComponentInChildren<T>(includeInactive))
                return found;
        return nullptr;
    }

    // On this object or the nearest parent that has one.
    template <class T>
    T* GetComponentInParent() const {
        for (const Transform* t = _transform; t; t = t->GetParent())
            if (T* found = t->GetSceneObject().template GetComponent<T>())
                return found;
        return nullptr;
    }

    template <class T>
    void Collect(std::vector<T*>& into) const {
        for (const auto& component : _components)
            if (T* found = As<T>(component.get()))
                into.push_back(found);
    }

    template <class T>
    void CollectBelow(std::vector<T*>& into, bool includeInactive) const {
        if (!_isActiveInHierarchy && !includeInactive)
            return;
        Collect(into);
        for (Transform* child : _transform->Children())
            child->GetSceneObject().CollectBelow(into, includeInactive);
    }

    const std::vector<std::unique_ptr<Component>>& Components() const { return _components; }

    // Passes an animator's step to the components. False when none of them takes the movement over.
    bool SendAnimatorMove();
    void SendAnimatorIK(int layer);

    std::string ToString() const override;

private:
    friend class Component;
    friend class PhysicsWorld;
    friend class Scene;
    friend class Scenes;
    friend class SceneCalls;
    friend class SceneStore;
    friend class Transform;
    friend struct SceneBuilder;

    // A cast that knows our own classes is several times as fast as the language's.
    template <class T>
    static T* As(Component* component) {
        if constexpr (std::is_same_v<T, Component>)
            return component;
        else if constexpr (HasOwnType<T> && std::is_base_of_v<Component, T>)
            return Is(*component, T::StaticType) ? static_cast<T*>(component) : nullptr;
        else
            return dynamic_cast<T*>(component);
    }
    static bool Is(const Component& component, const Type& type);

    explicit SceneObject(std::string_view name, Transform* transform = nullptr);

    void Add(std::unique_ptr<Component> component);
    void RefreshActivity();
    void SetScene(Scene* scene);
    void Teardown();

    int layer = 0;
    bool active = true;

    Scene* _scene = nullptr;
    Transform* _transform = nullptr;
    std::vector<std::unique_ptr<Component>> _components;
    std::uint16_t _unused = 0; // the calls of contacts that no component overrides
    bool _isActiveInHierarchy = false;
    bool _isTemplate = false;
    bool _isMarked = false;
};

template <class T>
T* Component::GetComponent() const {
    return _sceneObject->GetComponent<T>();
}

// Destroys a scene object with all below it, or a single component, at the end of the frame, or so many scaled seconds
// later. Anything else, and null, is left alone.
void Destroy(Object* object, double delay = 0);

// A copy of a template, or of a living object, with everything below it. References within the original point to their
// counterparts in the copy. It wakes inside the call, once it stands where it should.
SceneObject& Instantiate(const SceneObject& original, Transform* parent = nullptr);
SceneObject& Instantiate(const SceneObject& original, const Vector3& position, const Quaternion& rotation,
                         Transform* parent = nullptr);

// The copy's counterpart of the given component.
template <class T>
    requires std::derived_from<T, Component>
T& Instantiate(const T& original, Transform* parent = nullptr) {
    const auto& all = original.GetSceneObject().Components();
    std::size_t index = 0;
    while (all[index].get() != &original)
        ++index;
    return static_cast<T&>(*Instantiate(original.GetSceneObject(), parent).Components()[index]);
}

} // namespace Engine
