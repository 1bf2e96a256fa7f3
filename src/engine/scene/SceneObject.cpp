/*
 * Holds the life of a scene object: making it, adding components, switching it on and off, and
 * taking it down. RefreshActivity is the centre: it works out whether the object is active from
 * its own switch, its parent or scene and its marks, then wakes, enables or disables the
 * components and goes on to the children. Whatever changes one of these inputs has to call it
 * afterwards, as Create, SetActive and Teardown do. Hooks run in the middle of these walks and may
 * change the tree, so loops go by index and check the state again after a hook.
 */
#include "engine/scene/SceneObject.h"

#include "engine/base/Log.h"
#include "engine/reflect/Reflect.h"
#include "engine/routine/Routines.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneBuilder.h"
#include "engine/scene/SceneCalls.h"
#include "engine/world/Time.h"

#include <atomic>
#include <exception>

namespace Engine {

namespace {

constinit std::atomic<std::uint64_t> appearances{1};

} // namespace

REFLECT(SceneObject, Object, FIELD(layer), FIELD(active))

SceneObject::SceneObject(std::string_view objectName, Transform* transform) {
    name = objectName;
    // A transform that is handed in becomes the object's own; without one a plain Transform is
    // made. Either way _components owns it, and _transform merely points to it.
    auto owned = std::unique_ptr<Component>(transform ? transform : new Transform);
    _transform = static_cast<Transform*>(owned.get());
    _transform->_sceneObject = this;
    _components.push_back(std::move(owned));
}

SceneObject& SceneObject::Create(std::string_view name, Transform* parent) {
    auto* object = new SceneObject(name);
    if (parent)
        object->_transform->Attach(parent);
    else
        object->SetScene(&Scenes::Active());
    object->RefreshActivity();
    if (parent)
        parent->TellChildrenChanged();
    return *object;
}

std::uint64_t SceneObject::Appearances() {
    return appearances;
}

bool SceneObject::Is(const Component& component, const Type& type) {
    return component.GetType().IsA(type);
}

SceneObject::~SceneObject() {
    // The child's destructor detaches it from this transform, which shortens the list and so ends
    // the loop.
    while (!_transform->_children.empty())
        delete &_transform->_children.back()->GetSceneObject();
    _transform->Detach();
    SetScene(nullptr);
    // The transform is the first component and goes last.
    while (!_components.empty())
        _components.pop_back();
}

Component* SceneObject::AddComponent(const Type& type) {
    // A second transform is refused, since the object already got its own in the constructor.
    if (!type.IsA(Component::StaticType) || type.IsA(Transform::StaticType) || !type.create)
        return nullptr;
    auto* component = static_cast<Component*>(static_cast<Reflected*>(type.create()));
    Add(std::unique_ptr<Component>(component));
    return component;
}

void SceneObject::Add(std::unique_ptr<Component> owned) {
    Component& component = *owned;
    component._sceneObject = this;
    _components.push_back(std::move(owned));
    // The newcomer may override contact calls that no component did before, so what was noted
    // about them no longer holds.
    _unused = 0;
    // On an inactive object the component stays asleep until RefreshActivity finds the object
    // active.
    if (!_isActiveInHierarchy)
        return;
    ++appearances;
    component._isAwake = true;
    try {
        component.Awake();
    } catch (const std::exception& error) {
        Log::Error("{0}: {1}", component, error.what());
    }
    // Awake may have switched off the component or the whole object, so both are asked again after
    // it.
    if (component.enabled && _isActiveInHierarchy)
        SceneCalls::Current().Enable(component);
}

// Whoever follows the object's place also sorts it by its layer.
void SceneObject::SetLayer(int value) {
    layer = value;
    _transform->TellWatchers();
}

void SceneObject::SetActive(bool value) {
    if (active == value)
        return;
    active = value;
    RefreshActivity();
}

// Brings the components and children in line with the object's present state. Without a change it
// returns at once and doesn't visit the children, so a child newly put below an active parent
// needs a call of its own.
void SceneObject::RefreshActivity() {
    const Transform* parent = _transform->_parent;
    // A root has no parent to ask and depends on its scene being loaded; without a scene it is
    // inactive.
    const bool parentActive = parent ? parent->GetSceneObject()._isActiveInHierarchy : _scene && _scene->IsLoaded();
    const bool now = active && parentActive && !_isTemplate && !_isMarked;
    if (now == _isActiveInHierarchy)
        return;
    _isActiveInHierarchy = now;
    SceneCalls& calls = SceneCalls::Current();
    // The hooks may add components and children, and may switch the object again.
    for (std::size_t i = 0; i < _components.size() && _isActiveInHierarchy == now; ++i) {
        Component& component = *_components[i];
        if (!now) {
            component.StopAllRoutines();
            calls.Disable(component);
            continue;
        }
        // Awake runs once in a component's life, however often the object is switched, while
        // enabling and disabling follow each change.
        if (!component._isAwake) {
            ++appearances;
            component._isAwake = true;
            try {
                component.Awake();
            } catch (const std::exception& error) {
                Log::Error("{0}: {1}", component, error.what());
            }
        }
        // If Awake switched the object off, the nested call has already dealt with the components
        // and children; enabling this one now would leave it on in an inactive object, and the
        // loop ends as well.
        if (component.enabled && _isActiveInHierarchy)
            calls.Enable(component);
    }
    const std::vector<Transform*>& children = _transform->_children;
    // The index moves on only if the same child still stands there. When A of A, B, C leaves
    // during its hooks, B slides to index 0 and is visited next instead of being skipped.
    for (std::size_t i = 0; i < children.size() && _isActiveInHierarchy == now;) {
        const Transform* child = children[i];
        child->GetSceneObject().RefreshActivity();
        // Whoever left, or moved among the others, leaves his place to the next one.
        if (i < children.size() && children[i] == child)
            ++i;
    }
}

void SceneObject::SetScene(Scene* scene) {
    // Just roots stand in the scene's list; children are reached through their parents. A root set
    // to the scene it is already in moves to the end of that list, and the walk through the
    // children is spared.
    const bool isRoot = !_transform->_parent;
    if (_scene && isRoot)
        std::erase(_scene->_roots, this);
    if (scene && isRoot)
        scene->_roots.push_back(this);
    if (_scene == scene)
        return;
    _scene = scene;
    for (Transform* child : _transform->_children)
        child->GetSceneObject().SetScene(scene);
}

// Disables everything first, then tells it of its end.
void SceneObject::Teardown() {
    // With this mark RefreshActivity can't find the object active again, so a hook that calls
    // SetActive(true) during the teardown doesn't revive it. Nothing is freed here; DestroyMarked
    // deletes the object afterwards.
    _isMarked = true;
    RefreshActivity();
    for (std::size_t i = 0; i < _components.size(); ++i) {
        Component& component = *_components[i];
        // A component that never woke isn't told of its end either.
        if (!component._isAwake)
            continue;
        try {
            component.OnDestroy();
        } catch (const std::exception& error) {
            Log::Error("{0}: {1}", component, error.what());
        }
    }
    const std::vector<Transform*>& children = _transform->_children;
    for (std::size_t i = 0; i < children.size();) {
        const Transform* child = children[i];
        // A child can already be marked if its own teardown has begun; a second one would send
        // OnDestroy twice.
        if (!child->GetSceneObject()._isMarked)
            child->GetSceneObject().Teardown();
        if (i < children.size() && children[i] == child)
            ++i;
    }
}

bool SceneObject::SendAnimatorMove() {
    bool isTaken = false;
    for (std::size_t i = 0; i < _components.size(); ++i) {
        Component& component = *_components[i];
        if (!component._isOn || (component._unused & Component::CallAnimatorMove))
            continue;
        component.OnAnimatorMove();
        // The bit is looked at again after the call, since it may be set during it; such a
        // component doesn't count as having taken the movement.
        isTaken |= !(component._unused & Component::CallAnimatorMove);
    }
    return isTaken;
}

void SceneObject::SendAnimatorIK(int layer) {
    for (std::size_t i = 0; i < _components.size(); ++i)
        if (_components[i]->_isOn)
            _components[i]->OnAnimatorIK(layer);
}

std::string SceneObject::ToString() const {
    return name + " (" + DottedName(StaticType.name) + ")";
}

void Destroy(Object* object, double delay) {
    // A transform can't go without its object, so a request for it alone is ignored.
    if (!object || dynamic_cast<Transform*>(object))
        return;
    if (dynamic_cast<SceneObject*>(object) || dynamic_cast<Component*>(object))
        SceneCalls::Current().Mark(*object, delay > 0 ? Time::Now() + delay : 0); // a step's time may be ahead
}

SceneObject& Instantiate(const SceneObject& original, Transform* parent) {
    SceneObject& copy = SceneBuilder::Copy(original);
    SceneBuilder::Wake(copy, Scenes::Active(), parent);
    return copy;
}

SceneObject& Instantiate(const SceneObject& original, const Vector3& position, const Quaternion& rotation,
                         Transform* parent) {
    SceneObject& copy = SceneBuilder::Copy(original);
    // The place is given in world terms but set as a local one, so it is converted first: below an
    // unturned, unscaled parent at (10, 0, 0), the position (12, 0, 0) becomes (2, 0, 0). It is
    // set before Wake, so that Awake already finds it.
    const Vector3 place = parent ? parent->InverseTransformPoint(position) : position;
    const Quaternion turn = parent ? parent->Rotation().Inverse() * rotation : rotation;
    copy.GetTransform().SetLocalPosition(place);
    copy.GetTransform().SetLocalRotation(turn);
    SceneBuilder::Wake(copy, Scenes::Active(), parent);
    return copy;
}

} // namespace Engine
