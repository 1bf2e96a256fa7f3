#pragma once

#include "engine/object/Object.h"
#include "engine/routine/Routine.h"

#include <cstdint>
#include <vector>

namespace Engine {

class Collider;
class SceneObject;
class Transform;
struct Collision;
struct Vector3;

// A piece of behaviour or data on a scene object. The engine calls the hooks below; a class overrides those it needs.
// Never call the per-frame and per-step hooks of this base, or those of contacts, from an override: that is how a
// component says that it has no use for them.
class Component : public Object {
    REFLECTED(Component)

public:
    ~Component() override;

    SceneObject& GetSceneObject() const { return *_sceneObject; }
    Transform& GetTransform() const;

    // Of its scene object.
    const Vector3& WorldPosition() const;
    void SetObjectActive(bool value);
    bool IsActiveSelf() const;
    bool IsActiveInHierarchy() const;
    template <class T>
    T* GetComponent() const;

    // The component's own switch; it acts only while the scene object is active, too.
    bool IsEnabled() const { return enabled; }
    void SetEnabled(bool value);
    bool IsActiveAndEnabled() const { return _isOn; }

    // Runs the routine to its first wait. It goes on while the scene object is active, whether or not this component is
    // enabled, and ends when the object is deactivated or destroyed.
    RoutineHandle StartRoutine(Routine routine);
    void StopAllRoutines();

    std::string ToString() const override;

    // Once, as soon as the object is active: inside AddComponent, or when the object is first activated.
    virtual void Awake() {}
    virtual void OnEnable() {}
    // Once, before the first frame or fixed step after it was first enabled.
    virtual void Start() {}
    virtual void OnDisable() {}
    // At the end of the frame in which it was destroyed, if it ever woke.
    virtual void OnDestroy() {}

    virtual void Update() { _unused |= CallUpdate; }
    virtual void FixedUpdate() { _unused |= CallFixedUpdate; }
    virtual void LateUpdate() { _unused |= CallLateUpdate; }

    // This object, or one above it, has another parent or another place among its siblings.
    virtual void OnTransformParentChanged() {}
    // A child came, went or moved.
    virtual void OnTransformChildrenChanged() {}

    virtual void OnApplicationPause(bool paused) {}
    virtual void OnApplicationQuit() {}

    virtual void OnCollisionEnter(const Collision& collision) { _unused |= CallCollision; }
    virtual void OnCollisionStay(const Collision& collision) { _unused |= CallCollision << 1; }
    virtual void OnCollisionExit(const Collision& collision) { _unused |= CallCollision << 2; }
    virtual void OnTriggerEnter(Collider& other) { _unused |= CallTrigger; }
    virtual void OnTriggerStay(Collider& other) { _unused |= CallTrigger << 1; }
    virtual void OnTriggerExit(Collider& other) { _unused |= CallTrigger << 2; }

    virtual void OnAnimatorIK(int layer) {}
    virtual void OnAnimatorMove() { _unused |= CallAnimatorMove; }

protected:
    Component() = default;

    bool enabled = true;

private:
    friend class PhysicsWorld;
    friend class SceneObject;
    friend struct SceneBuilder;
    friend class SceneCalls;
    friend class Routines;
    friend class Transform;

    static constexpr std::uint16_t CallUpdate = 1, CallFixedUpdate = 2, CallLateUpdate = 4, CallAnimatorMove = 8;
    // Followed by those of the next two phases: stay and exit.
    static constexpr std::uint16_t CallCollision = 16, CallTrigger = 128;

    SceneObject* _sceneObject = nullptr;
    std::uint32_t _routines = 0;
    std::uint32_t _callIndex[3] = {};
    std::uint8_t _listed = 0;  // the calls for which it stands in a list
    std::uint16_t _unused = 0; // the calls that its class does not override
    bool _isAwake = false;
    bool _isOn = false;
    bool _isStarted = false;
    bool _isMarked = false; // to be destroyed at the end of the frame
};

} // namespace Engine
