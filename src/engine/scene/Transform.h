#pragma once

#include "engine/math/Quaternion.h"
#include "engine/scene/Component.h"

#include <vector>

namespace Engine {

// Hears of every change of a transform's place in the world, also of one that comes from a parent. It must stop
// watching before it ends.
class TransformWatcher {
public:
    virtual void OnTransformChanged() = 0;

protected:
    ~TransformWatcher() = default;

private:
    friend class Transform;

    TransformWatcher* _next = nullptr;
};

// Where a scene object stands, and its place in the tree. Every scene object has exactly one.
class Transform : public Component {
    REFLECTED(Transform)

public:
    Transform* GetParent() const { return _parent; }
    // Keeps the place in the world unless told to keep the local values.
    void SetParent(Transform* parent, bool worldStays = true);

    int ChildCount() const { return static_cast<int>(_children.size()); }
    Transform& GetChild(int index) const { return *_children[index]; }
    const std::vector<Transform*>& Children() const { return _children; }
    int GetSiblingIndex() const;
    void SetSiblingIndex(int index);
    bool IsChildOf(const Transform& other) const;
    // A descendant by name, or by a path of names with "/" between them.
    Transform* Find(std::string_view path) const;

    const Vector3& LocalPosition() const { return localPosition; }
    const Quaternion& LocalRotation() const { return localRotation; }
    const Vector3& LocalScale() const { return localScale; }
    void SetLocalPosition(const Vector3& value);
    void SetLocalRotation(const Quaternion& value);
    void SetLocalScale(const Vector3& value);

    const Vector3& Position() const { return World().position; }
    const Quaternion& Rotation() const { return World().rotation; }
    // What the parents' and the own scale amount to, without the skew that rotated parents would add.
    const Vector3& LossyScale() const { return World().scale; }
    void SetPosition(const Vector3& value);
    void SetRotation(const Quaternion& value);
    void SetPositionAndRotation(const Vector3& position, const Quaternion& rotation);

    Vector3 Forward() const { return Rotation() * Vector3::Forward(); }
    Vector3 Up() const { return Rotation() * Vector3::Up(); }
    Vector3 Right() const { return Rotation() * Vector3::Right(); }

    Vector3 TransformPoint(const Vector3& local) const;
    Vector3 InverseTransformPoint(const Vector3& world) const;
    Vector3 TransformDirection(const Vector3& local) const { return Rotation() * local; }
    Vector3 InverseTransformDirection(const Vector3& world) const { return Rotation().Inverse() * world; }

    void LookAt(const Vector3& target, const Vector3& up = Vector3::Up());

    // Watchers are told inside the change and leave the work for later.
    void AddWatcher(TransformWatcher& watcher);
    void RemoveWatcher(TransformWatcher& watcher);

private:
    friend class SceneCalls;
    friend class SceneObject;
    friend struct SceneBuilder;

    struct Place {
        Vector3 position;
        Quaternion rotation;
        Vector3 scale;
    };

    const Place& World() const {
        if (_isStale)
            Follow();
        return _world;
    }
    void Follow() const;
    void MarkChanged();
    void MarkStale();
    void CountWatchers(int change);
    void TellWatchers() const;
    void Detach();
    void Attach(Transform* parent);
    void TellParentChanged() const;
    void TellChildrenChanged() const;

    Vector3 localPosition;
    Quaternion localRotation;
    Vector3 localScale{1, 1, 1};

    Transform* _parent = nullptr;
    std::vector<Transform*> _children;
    mutable Place _world;
    mutable bool _isStale = true; // then everything below is stale, too
    TransformWatcher* _watchers = nullptr;
    int _watcherCount = 0; // at this object and below it
};

} // namespace Engine
