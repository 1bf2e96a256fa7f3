/*
 * Builds and copies trees of scene objects that sleep until Wake lets them run. New sets
 * _isTemplate, which RefreshActivity counts as inactive, so components can be added and filled
 * without their hooks running. Copy works in two passes: the Copier makes the whole tree and notes
 * which copy stands for which original, then the fields are copied with that map at hand. Wake
 * gives the tree its place, settles the template marks and refreshes the activity, in that order.
 */
#include "engine/scene/SceneBuilder.h"

#include "engine/base/Log.h"
#include "engine/reflect/Copy.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/Scene.h"

#include <utility>
#include <vector>

namespace Engine {

namespace {

// Remembers what became of what while a tree is copied.
struct Copier {
    ObjectMap copies;
    std::vector<std::pair<const Component*, Component*>> pairs;

    void Pair(const Component& original, Component* copy) {
        copies.Add(&original, copy);
        if (copy)
            pairs.emplace_back(&original, copy);
    }

    SceneObject& CopyTree(const SceneObject& original, Transform* parent) {
        SceneObject& copy = SceneBuilder::New(original.name, parent);
        SceneBuilder::SetSwitches(copy, original.GetLayer(), original.IsActiveSelf());
        copies.Add(&original, &copy);
        Pair(original.GetTransform(), &copy.GetTransform());
        for (const auto& component : original.Components()) {
            // The copy's constructor has already made its transform, which is paired above;
            // AddComponent would refuse another.
            if (component.get() == &original.GetTransform())
                continue;
            if (component->GetType().Describes(*component))
                Pair(*component, copy.AddComponent(component->GetType()));
            else
                Log::Error("{0} has no field list of its own and can't be copied", *component);
        }
        for (const Transform* child : original.GetTransform().Children())
            CopyTree(child->GetSceneObject(), &copy.GetTransform());
        return copy;
    }
};

} // namespace

SceneObject& SceneBuilder::New(std::string_view name, Transform* parent) {
    auto* object = new SceneObject(name);
    object->_isTemplate = true;
    if (parent)
        object->_transform->Attach(parent);
    return *object;
}

SceneObject& SceneBuilder::Copy(const SceneObject& original, Transform* parent) {
    Copier copier;
    SceneObject& copy = copier.CopyTree(original, parent);
    // Waits until the whole tree exists, as a field of the first object may refer to a component
    // of the last one, whose copy must be in the map by then.
    for (const auto& [from, to] : copier.pairs)
        CopyFields(from->GetType(), from, to, &copier.copies);
    copy._transform->MarkChanged();
    return copy;
}

void SceneBuilder::SetSwitches(SceneObject& object, int layer, bool active) {
    object.layer = layer;
    object.active = active;
}

namespace {

template <class F>
void ForEachBelow(Transform& root, F&& call) {
    call(root.GetSceneObject());
    for (Transform* child : root.Children())
        ForEachBelow(*child, call);
}

} // namespace

void SceneBuilder::Wake(SceneObject& root, Scene& scene, Transform* parent) {
    if (parent)
        root._transform->Attach(parent);
    else
        root.SetScene(&scene);
    root._transform->MarkChanged();
    // Below a template the tree goes on sleeping as a part of it. The marks must be set throughout
    // the tree before RefreshActivity, which would find a child still marked inactive and leave it
    // asleep.
    const bool stays = parent && parent->GetSceneObject()._isTemplate;
    ForEachBelow(*root._transform, [stays](SceneObject& object) { object._isTemplate = stays; });
    root.RefreshActivity();
    if (parent)
        parent->TellChildrenChanged();
}

} // namespace Engine
