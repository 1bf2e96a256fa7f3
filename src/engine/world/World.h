#pragma once

#include "engine/base/Function.h"

#include <atomic>
#include <cstddef>
#include <cstdint>
#include <vector>

namespace Engine {

// Seconds since the world began, as the frame or fixed step that runs now sees them. Read it through Time.
struct Clock {
    double time = 0;
    double deltaTime = 0;
    double unscaledTime = 0;
    double unscaledDeltaTime = 0;
    double timeScale = 1;
    double utcAtStart = 0;
    double behind = 0; // a fixed step behind the end of its frame
    std::uint64_t frame = 0;
    std::uint64_t fixedStep = 0;
};

// Parts of the engine join the world's step at these points, in the order of this list within a frame. Animation and
// Physics run once in each fixed step, FrameAnimation between the frame calls and the late ones.
enum class Phase : std::uint8_t { Input, Animation, Physics, FrameAnimation, Late, Draw, Count };

// Owns every state that would otherwise be global, and advances it. Several worlds can live side by side in one
// process, each used by one thread at a time.
class World {
public:
    static constexpr double FixedDeltaTime = 0.015;

    World();
    ~World();
    World(const World&) = delete;
    World& operator=(const World&) = delete;

    // The world in which the running code lives.
    static World& Current() { return *current; }
    static bool HasCurrent() { return current != nullptr; }

    // Makes a world the current one for a while.
    class Scope {
    public:
        explicit Scope(World& world) : _before(current) { current = &world; }
        ~Scope() { current = _before; }
        Scope(const Scope&) = delete;
        Scope& operator=(const Scope&) = delete;

    private:
        World* _before;
    };

    // One frame that lasted this long: input; as many fixed steps as are due; frame calls, waiting routines, late
    // calls; deferred destruction; drawing.
    void Step(double seconds);

    // Tells every component that the application ends. Nothing new should be created afterwards.
    void Quit();
    bool IsQuitting() const { return _quitting; }

    // False in tools that edit content: nothing is cached then, and nothing released.
    bool IsPlaying() const { return _playing; }
    void SetPlaying(bool playing) { _playing = playing; }

    // Tells every component that the application went to the background or came back.
    void Pause(bool paused);

    // Calls within one phase run in the order in which they were added.
    void AddCall(Phase phase, Function<void()> call);

    Clock clock;

private:
    template <class T>
    friend class WorldLocal;

    struct Slot {
        void* value = nullptr;
        void (*destroy)(void*) = nullptr;
    };

    void* MakeSlot(std::uint32_t index, void* (*create)(), void (*destroy)(void*));
    void RunFixedStep(double frameEnd);
    void RunCalls(Phase phase);

    static inline constinit thread_local World* current = nullptr;

    std::vector<Slot> _slots;
    std::vector<std::uint32_t> _creationOrder;
    std::vector<Function<void()>> _calls[static_cast<std::size_t>(Phase::Count)];
    bool _quitting = false;
    bool _playing = true;
};

// What would be a static variable: one value for each world, made on first use and destroyed with the world.
template <class T>
class WorldLocal {
public:
    constexpr WorldLocal() = default;
    WorldLocal(const WorldLocal&) = delete;
    WorldLocal& operator=(const WorldLocal&) = delete;

    T& operator*() const { return Get(); }
    T* operator->() const { return &Get(); }

    T& Get() const {
        World& world = World::Current();
        const std::uint32_t index = Index();
        if (index < world._slots.size() && world._slots[index].value) [[likely]]
            return *static_cast<T*>(world._slots[index].value);
        return *static_cast<T*>(world.MakeSlot(
            index, [] { return static_cast<void*>(new T()); }, [](void* value) { delete static_cast<T*>(value); }));
    }

private:
    std::uint32_t Index() const;

    mutable std::atomic<std::uint32_t> _index{0};
};

namespace Detail {

std::uint32_t NextWorldSlot();

} // namespace Detail

template <class T>
std::uint32_t WorldLocal<T>::Index() const {
    std::uint32_t index = _index.load(std::memory_order_relaxed);
    if (index == 0) [[unlikely]] {
        std::uint32_t expected = 0;
        index = Detail::NextWorldSlot();
        if (!_index.compare_exchange_strong(expected, index))
            index = expected;
    }
    return index;
}

} // namespace Engine
