/*
 * Small components that hand an engine callback on to a function held in a public field.
 * FastBehaviour adds one to its object for each physics or animator event it asks for, and sets
 * the field right after. The function is called without a check, so whoever adds such a component
 * has to set it before the engine's first call.
 */
#pragma once

#include "engine/base/Function.h"
#include "engine/scene/Component.h"

namespace Utils {

// Each brings one kind of engine callback to a component that asked for it at run time.

class OnAnimatorIKEvent : public Engine::Component {
public:
    Engine::Action<int> callback;
    void OnAnimatorIK(int layer) override { callback(layer); }
};

class OnAnimatorMoveEvent : public Engine::Component {
public:
    Engine::Action<> callback;
    void OnAnimatorMove() override { callback(); }
};

class OnCollisionEnterEvent : public Engine::Component {
public:
    // Passed on by reference, as the engine gave it, so nothing is copied on the way.
    Engine::Action<const Engine::Collision&> callback;
    void OnCollisionEnter(const Engine::Collision& collision) override { callback(collision); }
};

class OnCollisionStayEvent : public Engine::Component {
public:
    Engine::Action<const Engine::Collision&> callback;
    void OnCollisionStay(const Engine::Collision& collision) override { callback(collision); }
};

class OnTriggerEnterEvent : public Engine::Component {
public:
    Engine::Action<Engine::Collider&> callback;
    void OnTriggerEnter(Engine::Collider& other) override { callback(other); }
};

class OnTriggerStayEvent : public Engine::Component {
public:
    Engine::Action<Engine::Collider&> callback;
    void OnTriggerStay(Engine::Collider& other) override { callback(other); }
};

// Leaving has its own component, so a behaviour that wants both entering and leaving asks for two
// events.
class OnTriggerExitEvent : public Engine::Component {
public:
    Engine::Action<Engine::Collider&> callback;
    void OnTriggerExit(Engine::Collider& other) override { callback(other); }
};

} // namespace Utils
