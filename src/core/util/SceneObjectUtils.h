#pragma once

#include "engine/routine/Routine.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Transform.h"

#include <type_traits>
#include <vector>

namespace Utils {

class SceneObjectUtils {
public:
    // A copy under the parent (or at the root) that stands where the parent does, whatever place the template had.
    static Engine::SceneObject& Instantiate(const Engine::SceneObject& original, Engine::Transform* parent,
                                            bool active = true);
    template <class T>
        requires std::is_base_of_v<Engine::Component, T>
    static T& Instantiate(const T& original, Engine::Transform* parent, bool active = true) {
        T& copy = Engine::Instantiate(original, parent);
        Place(copy.GetSceneObject(), active);
        return copy;
    }

    // On the object and everything below it.
    static void SetLayerRecursively(Engine::SceneObject& object, int layer);
    static void SetLayerRecursively(Engine::Transform& transform, int layer) {
        SetLayerRecursively(transform.GetSceneObject(), layer);
    }

    static std::vector<Engine::SceneObject*> FindAllRootObjects() { return Roots(false); }

    // The flag decides about root objects only: below them, components of inactive objects always count.
    template <class T>
    static std::vector<T*> FindAllObjects(bool includeInactive = false) {
        std::vector<T*> found;
        for (const Engine::SceneObject* root : Roots(includeInactive))
            root->CollectBelow(found, true);
        return found;
    }

    // Those of objects that are active when the behaviour's is; so it serves also while that one wakes. T may be an
    // interface.
    template <class T>
    static std::vector<T*> GetComponentsOnlyInChildren(const Engine::Component& behaviour) {
        std::vector<T*> found;
        CollectInChildren(behaviour.GetTransform(), found);
        return found;
    }

    // At the end of the frame; at once in authoring tools. Nothing for null.
    static void Destroy(Engine::SceneObject* object);

    // To be started by any component: switches the behaviour on or off after so many scaled seconds.
    static Engine::Routine DelayedEnable(Engine::Component& behaviour, bool value, float time);

private:
    template <class T>
    static void CollectInChildren(const Engine::Transform& parent, std::vector<T*>& found) {
        for (const Engine::Transform* child : parent.Children())
            if (child->IsActiveSelf()) {
                child->GetSceneObject().Collect(found);
                CollectInChildren(*child, found);
            }
    }
    static void Place(Engine::SceneObject& copy, bool active);
    static std::vector<Engine::SceneObject*> Roots(bool includeInactive);
};

} // namespace Utils
