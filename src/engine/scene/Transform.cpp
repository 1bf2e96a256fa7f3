#include "engine/scene/Transform.h"

#include "engine/reflect/Reflect.h"
#include "engine/scene/Scene.h"

#include <algorithm>
#include <utility>

namespace Engine {

REFLECT(Transform, Component, FIELD(localPosition), FIELD(localRotation), FIELD(localScale))

namespace {

float Inverse(float scale) {
    return scale == 0 ? 0 : 1 / scale;
}

Vector3 Inverse(const Vector3& scale) {
    return {Inverse(scale.x), Inverse(scale.y), Inverse(scale.z)};
}

} // namespace

void Transform::Follow() const {
    if (_parent) {
        const Place& parent = _parent->World();
        _world.position = parent.position + parent.rotation * Vector3::Scale(parent.scale, localPosition);
        _world.rotation = parent.rotation * localRotation;
        _world.scale = Vector3::Scale(parent.scale, localScale);
    } else {
        _world = {localPosition, localRotation, localScale};
    }
    _isStale = false;
}

void Transform::MarkChanged() {
    // Nobody has looked since the last change, and nobody wants to hear of this one.
    if (std::exchange(_isStale, true) && _watcherCount == 0)
        return;
    TellWatchers();
    for (Transform* child : _children)
        if (!child->_isStale || child->_watcherCount > 0)
            child->MarkChanged();
}

void Transform::MarkStale() {
    if (std::exchange(_isStale, true))
        return;
    for (Transform* child : _children)
        child->MarkStale();
}

void Transform::TellWatchers() const {
    for (TransformWatcher* watcher = _watchers; watcher; watcher = watcher->_next)
        watcher->OnTransformChanged();
}

void Transform::AddWatcher(TransformWatcher& watcher) {
    watcher._next = std::exchange(_watchers, &watcher);
    CountWatchers(1);
}

void Transform::RemoveWatcher(TransformWatcher& watcher) {
    for (TransformWatcher** link = &_watchers; *link; link = &(*link)->_next) {
        if (*link == &watcher) {
            *link = std::exchange(watcher._next, nullptr);
            CountWatchers(-1);
            return;
        }
    }
}

void Transform::CountWatchers(int change) {
    for (Transform* t = this; t; t = t->_parent)
        t->_watcherCount += change;
}

void Transform::SetLocalPosition(const Vector3& value) {
    localPosition = value;
    MarkChanged();
}

void Transform::SetLocalRotation(const Quaternion& value) {
    localRotation = value;
    MarkChanged();
}

void Transform::SetLocalScale(const Vector3& value) {
    localScale = value;
    MarkChanged();
}

void Transform::SetPosition(const Vector3& value) {
    SetLocalPosition(_parent ? _parent->InverseTransformPoint(value) : value);
}

void Transform::SetRotation(const Quaternion& value) {
    SetLocalRotation(_parent ? _parent->Rotation().Inverse() * value : value);
}

void Transform::SetPositionAndRotation(const Vector3& position, const Quaternion& rotation) {
    localPosition = _parent ? _parent->InverseTransformPoint(position) : position;
    localRotation = _parent ? _parent->Rotation().Inverse() * rotation : rotation;
    MarkChanged();
}

Vector3 Transform::TransformPoint(const Vector3& local) const {
    const Place& place = World();
    return place.position + place.rotation * Vector3::Scale(place.scale, local);
}

Vector3 Transform::InverseTransformPoint(const Vector3& world) const {
    const Place& place = World();
    return Vector3::Scale(Inverse(place.scale), place.rotation.Inverse() * (world - place.position));
}

void Transform::LookAt(const Vector3& target, const Vector3& up) {
    const Vector3 way = target - Position();
    if (way.SqrMagnitude() > 1e-10f)
        SetRotation(Quaternion::LookRotation(way, up));
}

void Transform::Detach() {
    if (!_parent)
        return;
    _parent->CountWatchers(-_watcherCount);
    std::erase(std::exchange(_parent, nullptr)->_children, this);
}

void Transform::Attach(Transform* parent) {
    SceneObject& object = GetSceneObject();
    if (!_parent && object._scene)
        std::erase(object._scene->_roots, &object);
    Detach();
    _parent = parent;
    MarkStale();
    if (parent) {
        parent->CountWatchers(_watcherCount);
        parent->_children.push_back(this);
        object.SetScene(parent->GetSceneObject()._scene);
        if (parent->GetSceneObject()._isTemplate)
            object._isTemplate = true;
    } else {
        object.SetScene(object._scene ? object._scene : &Scenes::Active());
    }
}

void Transform::SetParent(Transform* parent, bool worldStays) {
    if (parent == _parent || (parent && (parent == this || parent->IsChildOf(*this))))
        return;
    const Place before = World();
    const Transform* parentBefore = _parent;
    Attach(parent);
    if (worldStays) {
        const Vector3 scale = parent ? parent->LossyScale() : Vector3::One();
        localScale = Vector3::Scale(Inverse(scale), before.scale);
        SetPositionAndRotation(before.position, before.rotation);
    } else {
        MarkChanged();
    }
    GetSceneObject().RefreshActivity();
    TellParentChanged();
    for (const Transform* family : {parentBefore, static_cast<const Transform*>(parent)})
        if (family)
            family->TellChildrenChanged();
}

void Transform::TellParentChanged() const {
    for (const auto& component : GetSceneObject()._components)
        if (component->_isAwake)
            component->OnTransformParentChanged();
    for (std::size_t i = 0; i < _children.size(); ++i)
        _children[i]->TellParentChanged();
}

void Transform::TellChildrenChanged() const {
    if (GetSceneObject()._isMarked)
        return;
    for (const auto& component : GetSceneObject()._components)
        if (component->_isAwake)
            component->OnTransformChildrenChanged();
}

int Transform::GetSiblingIndex() const {
    if (_parent)
        return static_cast<int>(std::ranges::find(_parent->_children, this) - _parent->_children.begin());
    const auto& roots = GetSceneObject().GetScene()->Roots();
    return static_cast<int>(std::ranges::find(roots, &GetSceneObject()) - roots.begin());
}

void Transform::SetSiblingIndex(int index) {
    const auto move = [index](auto& list, auto* item) {
        std::erase(list, item);
        list.insert(list.begin() + std::clamp<std::ptrdiff_t>(index, 0, std::ssize(list)), item);
    };
    if (index == GetSiblingIndex())
        return;
    if (_parent)
        move(_parent->_children, this);
    else if (Scene* scene = GetSceneObject()._scene)
        move(scene->_roots, &GetSceneObject());
    TellParentChanged();
    if (_parent)
        _parent->TellChildrenChanged();
}

bool Transform::IsChildOf(const Transform& other) const {
    for (const Transform* t = this; t; t = t->_parent)
        if (t == &other)
            return true;
    return false;
}

Transform* Transform::Find(std::string_view path) const {
    const std::size_t slash = path.find('/');
    const std::string_view first = path.substr(0, slash);
    for (Transform* child : _children) {
        if (child->GetSceneObject().name != first)
            continue;
        if (slash == std::string_view::npos)
            return child;
        if (Transform* found = child->Find(path.substr(slash + 1)))
            return found;
    }
    return nullptr;
}

} // namespace Engine
