#pragma once

#include "engine/object/Ref.h"

#include <cstddef>
#include <cstdint>
#include <vector>

namespace Engine {

class Component;
class Object;
class SceneObject;

// Brings the world's frame to the components: who waits for its start, who wants which call, who is to be destroyed.
class SceneCalls {
public:
    static SceneCalls& Current();

    void BeginFrame();
    void FixedUpdate();
    void Update();
    void LateUpdate();
    void DestroyMarked();
    void ApplicationPause(bool paused);
    void ApplicationQuit();

    void Enable(Component& component);
    void Disable(Component& component);
    void Mark(Object& object, double at);

private:
    // Components in the order in which they were enabled, with gaps until the next sweep.
    struct List {
        std::vector<Component*> members;
        std::size_t gaps = 0;
        bool isRunning = false;
    };

    struct Doomed {
        Ref<Object> object;
        double at;
    };

    template <class Call>
    void Run(int kind, Call call);
    void Remove(Component& component, int kind);
    void StartPending();

    List _lists[3];
    std::vector<Ref<Component>> _toStart;
    std::vector<Doomed> _doomed;
};

} // namespace Engine
