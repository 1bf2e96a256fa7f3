#pragma once

#include "engine/routine/Routine.h"

#include <cstddef>
#include <vector>

namespace Engine {

struct RoutineRun : Recycled {
    Routine::Handle root;
    Routine::Handle leaf; // the innermost one, which waits
    void* wait = nullptr;
    bool (*ready)(void*) = nullptr;
    std::uint64_t since = 0; // the frame or fixed step in which it began to wait
    Component* owner = nullptr;
    std::uint32_t handles = 0;
    RoutineWait phase = RoutineWait::Frame;
    bool running = false;
    bool ended = false;
};

// The world's running routines, resumed in the order in which they were started.
class Routines {
public:
    Routines() = default;
    ~Routines();
    Routines(const Routines&) = delete;

    static Routines& Current();

    RoutineHandle Start(Component* owner, Routine routine);
    void Stop(RoutineRun& run);
    void StopAllOf(const Component* owner);
    void Resume(RoutineWait phase);

private:
    // A loop instead of symmetric transfer, which needs stack for every step in unoptimised builds.
    void Advance(RoutineRun& run);
    bool IsReady(RoutineRun& run);
    void End(RoutineRun& run);
    void Sweep();

    std::vector<RoutineRun*> _runs;
    std::size_t _ended = 0;
    bool _resuming = false;
};

} // namespace Engine
