#pragma once

#include "engine/base/Log.h"
#include "engine/object/Ref.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/Scene.h"
#include "engine/world/World.h"

#include <string>
#include <type_traits>

namespace Utils {

// "(singleton) " and the full class name, as objects are called that a singleton made for itself.
template <class T>
std::string SingletonObjectName() {
    return "(singleton) " + Engine::DottedName(Engine::NameOf<T>());
}

// Finds a component that hasn't woken yet. Many ask for one that isn't there: they cost a search only when something
// new appeared.
template <class T>
class SingletonSearch {
public:
    T* Find() {
        const std::uint64_t appearances = Engine::SceneObject::Appearances();
        if (_missedAt == appearances)
            return nullptr;
        T* found = Engine::Scenes::FindObject<T>();
        if (!found)
            _missedAt = appearances;
        return found;
    }

private:
    std::uint64_t _missedAt = 0;
};

// A component of which a scene holds one, found while it is there. The newest to wake counts.
template <class T>
class Singleton : public Engine::Component {
public:
    static T* Instance() {
        if (!_state->hasInstance)
            _state->instance = _state->search.Find();
        return _state->instance.Get();
    }
    static bool HasInstance() { return _state->hasInstance; }

    // Overrides call these.
    void Awake() override {
        _state->instance = static_cast<T*>(this);
        _state->hasInstance = true;
    }
    void OnDestroy() override {
        if (_state->instance.Get() == this)
            *_state = {};
    }

private:
    struct State {
        bool hasInstance = false;
        Engine::Ref<T> instance;
        SingletonSearch<T> search;
    };
    static inline constinit const Engine::WorldLocal<State> _state;
};

// A component made on first use in the active scene, and again after that scene is gone.
template <class T>
class SingletonAutoCreate : public Engine::Component {
public:
    static T* Instance() {
        Engine::Ref<T>& instance = *_instance;
        if (!instance) {
            instance = Engine::Scenes::FindObject<T>();
            if (!instance)
                instance = &Engine::SceneObject::Create(SingletonObjectName<T>()).template AddComponent<T>();
        }
        return instance.Get();
    }

private:
    static inline constinit const Engine::WorldLocal<Engine::Ref<T>> _instance;
};

// A component that survives scene loads and is made only on request.
template <class T>
class SingletonCrossScene : public Engine::Component {
public:
    static T* Instance() {
        if (!_state->hasInstance) {
            _state->instance = _state->search.Find();
            if (_state->instance) {
                _state->hasInstance = true;
                Engine::Scenes::KeepAcrossLoads(_state->instance->GetSceneObject());
            }
        }
        return _state->instance.Get();
    }
    static bool HasInstance() { return _state->hasInstance; }

    // D is T or derived from it. None, with an error logged, when there is one already or D can't be made.
    template <class D = T>
    static D* CreateInstance() {
        const std::string name = Engine::DottedName(Engine::NameOf<D>());
        if (_state->hasInstance) {
            Engine::Log::Error("Can't create {0} singleton - already created!", name);
            return nullptr;
        }
        if (!Engine::World::Current().IsPlaying() || Engine::World::Current().IsQuitting()) {
            Engine::Log::Error("Can't create {0} singleton - not in play mode!", name);
            return nullptr;
        }
        Engine::SceneObject& object = Engine::SceneObject::Create(SingletonObjectName<D>());
        if constexpr (std::is_abstract_v<D>) {
            Engine::Log::Error("Can't create {0} component! Is {0} abstract class?", name);
            return nullptr;
        } else {
            D* created = &object.AddComponent<D>();
            Engine::Scenes::KeepAcrossLoads(object);
            if (Instance() == created)
                return created;
            Engine::Log::Error("Created {0} component somehow still isn't singleton instance!", name);
            return nullptr;
        }
    }

    // Overrides call this.
    void Awake() override {
        _state->hasInstance = true;
        _state->instance = static_cast<T*>(this);
        Engine::Scenes::KeepAcrossLoads(GetSceneObject());
    }

private:
    struct State {
        bool hasInstance = false;
        Engine::Ref<T> instance;
        SingletonSearch<T> search;
    };
    static inline constinit const Engine::WorldLocal<State> _state;
};

// A component made on first use that lives until the application quits. Once that has begun nothing is created any
// more.
template <class T>
class SingletonCrossSceneAutoCreate : public Engine::Component {
public:
    static T* Instance() {
        State& state = *_state;
        if (!state.isInstanceCreated && !IsQuitting()) {
            state.isInstanceCreated = true;
            T* found = Engine::Scenes::FindObject<T>();
            if (!found)
                found = &Engine::SceneObject::Create(SingletonObjectName<T>()).template AddComponent<T>();
            state.instance = found;
            Engine::Scenes::KeepAcrossLoads(found->GetSceneObject());
        }
        return state.instance.Get();
    }
    static bool HasInstance() { return _state->isInstanceCreated && !IsQuitting(); }
    static void InitializeInstance() { Instance(); }

    // Overrides call these.
    void Awake() override {
        _state->isInstanceCreated = true;
        _state->instance = static_cast<T*>(this);
        Engine::Scenes::KeepAcrossLoads(GetSceneObject());
    }
    void OnApplicationQuit() override { _state->destroyed = true; }

private:
    struct State {
        bool isInstanceCreated = false;
        bool destroyed = false;
        Engine::Ref<T> instance;
    };

    static bool IsQuitting() { return _state->destroyed || Engine::World::Current().IsQuitting(); }

    static inline constinit const Engine::WorldLocal<State> _state;
};

} // namespace Utils
