#pragma once

#include "engine/scene/Component.h"

#include <cstdint>

namespace Utils {

// Base of the many small components of a battle. Its per-frame calls come from the UpdateManager, and only those it
// asked for, as a rule once while it wakes.
class FastBehaviour : public Engine::Component {
    REFLECTED(FastBehaviour)

public:
    enum class EventType : std::uint8_t {
        OnAnimatorIK,
        OnAnimatorMove,
        OnCollisionEnter,
        OnCollisionStay,
        OnTriggerEnter,
        OnTriggerStay,
        OnTriggerExit,
        OnUpdate,
        OnFixedUpdate,
        OnLateUpdate
    };

    // A physics or animator kind runs its operation once more for each call; those can't be taken back.
    void AddEvent(EventType kind);
    void RemoveEvent(EventType kind);

    // Overrides call these.
    void OnEnable() override;
    void OnDisable() override;

    virtual void OnUpdateEvent() {}
    virtual void OnFixedUpdateEvent() {}
    virtual void OnLateUpdateEvent() {}
    virtual void OnAnimatorIKEvent(int layer) {}
    virtual void OnAnimatorMoveEvent() {}
    virtual void OnCollisionEnterEvent(const Engine::Collision& collision) {}
    virtual void OnCollisionStayEvent(const Engine::Collision& collision) {}
    virtual void OnTriggerEnterEvent(Engine::Collider& other) {}
    virtual void OnTriggerStayEvent(Engine::Collider& other) {}
    virtual void OnTriggerExitEvent(Engine::Collider& other) {}

    bool shouldBeUpdated = false;
    float deltaTime = 0;      // written before each frame and late call
    float fixedDeltaTime = 0; // written before each fixed-step call

private:
    friend class UpdateManager;

    bool _isUpdate = false;
    bool _isFixedUpdate = false;
    bool _isLateUpdate = false;
    int updateIndex = -1;
    int fixedUpdateIndex = -1;
    int lateUpdateIndex = -1;
};

} // namespace Utils
