/*
 * Makes, lists, relayers and destroys scene objects, and switches components after a delay. Both
 * ways to instantiate end in Place, which gives the copy its neutral local transform and its
 * active state. Destruction depends on whether the current world is playing.
 */
#include "core/util/SceneObjectUtils.h"

#include "engine/object/Ref.h"
#include "engine/scene/SceneCalls.h"
#include "engine/world/World.h"

namespace Utils {

using namespace Engine;

SceneObject& SceneObjectUtils::Instantiate(const SceneObject& original, Transform* parent, bool active) {
    SceneObject& copy = Engine::Instantiate(original, parent);
    Place(copy, active);
    return copy;
}

void SceneObjectUtils::Place(SceneObject& copy, bool active) {
    Transform& transform = copy.GetTransform();
    transform.SetLocalPosition({});
    transform.SetLocalRotation({});
    transform.SetLocalScale(Vector3::One());
    // Comes last, so that a copy switched on here already stands in its final place.
    copy.SetActive(active);
}

void SceneObjectUtils::SetLayerRecursively(SceneObject& object, int layer) {
    object.SetLayer(layer);
    for (const Transform* child : object.GetTransform().Children())
        SetLayerRecursively(child->GetSceneObject(), layer);
}

std::vector<SceneObject*> SceneObjectUtils::Roots(bool includeInactive) {
    std::vector<SceneObject*> roots;
    for (const Scene* scene : Scenes::All())
        for (SceneObject* root : scene->Roots())
            if (root->IsActiveInHierarchy() || includeInactive)
                roots.push_back(root);
    return roots;
}

void SceneObjectUtils::Destroy(SceneObject* object) {
    Engine::Destroy(object);
    // Outside play the marked objects are removed here, before the call returns.
    if (!World::Current().IsPlaying())
        SceneCalls::Current().DestroyMarked();
}

namespace {

Routine EnableLater(Ref<Component> behaviour, bool value, float time) {
    co_await Seconds(time);
    // The component may have gone during the wait; the Ref is tested only after it.
    if (behaviour)
        behaviour->SetEnabled(value);
}

} // namespace

Routine SceneObjectUtils::DelayedEnable(Component& behaviour, bool value, float time) {
    return EnableLater(&behaviour, value, time);
}

} // namespace Utils
