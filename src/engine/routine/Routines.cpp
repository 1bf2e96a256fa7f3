#include "engine/routine/Routines.h"

#include "engine/base/Log.h"
#include "engine/scene/Component.h"
#include "engine/world/Time.h"

namespace Engine {

namespace {

const WorldLocal<Routines> routines;

std::uint64_t NowIn(RoutineWait phase) {
    return phase == RoutineWait::FixedStep ? Time::FixedStepCount() : Time::FrameCount();
}

void Forget(RoutineRun* run) {
    if (--run->handles == 0)
        delete run;
}

} // namespace

void Routine::await_suspend(Handle outer) {
    auto& promise = _handle.promise();
    promise.outer = outer;
    promise.run = outer.promise().run;
    promise.run->leaf = _handle;
}

RoutineHandle::RoutineHandle(RoutineRun* run) : _run(run) {
    if (_run)
        ++_run->handles;
}

RoutineHandle::~RoutineHandle() {
    if (_run)
        Forget(_run);
}

bool RoutineHandle::IsRunning() const {
    return _run && !_run->ended;
}

void RoutineHandle::Stop() {
    if (IsRunning())
        Routines::Current().Stop(*_run);
}

void Detail::SuspendRoutine(Routine::Handle routine, RoutineWait phase, void* wait, bool (*ready)(void*)) {
    RoutineRun& run = *routine.promise().run;
    run.phase = phase;
    run.wait = wait;
    run.ready = ready;
    run.since = NowIn(phase);
}

void TimedWait::await_suspend(Routine::Handle routine) {
    Detail::SuspendRoutine(routine, phase, this, [](void* self) {
        const auto& wait = *static_cast<TimedWait*>(self);
        return (wait.unscaled ? Time::UnscaledTime() : Time::Now()) >= wait.until;
    });
}

TimedWait NextFrame() {
    return {0, RoutineWait::Frame, true};
}

// May end in the frame in which it began, when that frame's late calls are still to come.
TimedWait EndOfFrame() {
    return {0, RoutineWait::EndOfFrame, true};
}

TimedWait FixedStep() {
    return {0, RoutineWait::FixedStep, true};
}

TimedWait Seconds(double seconds) {
    return {Time::Now() + seconds, RoutineWait::Frame, false};
}

TimedWait UnscaledSeconds(double seconds) {
    return {Time::UnscaledTime() + seconds, RoutineWait::Frame, true};
}

Routines& Routines::Current() {
    return *routines;
}

Routines::~Routines() {
    for (RoutineRun* run : _runs) {
        if (!run->ended)
            End(*run);
        Forget(run);
    }
}

RoutineHandle Routines::Start(Component* owner, Routine routine) {
    auto* run = new RoutineRun;
    run->root = run->leaf = std::exchange(routine._handle, {});
    run->root.promise().run = run;
    run->owner = owner;
    ++owner->_routines;
    run->handles = 1;
    RoutineHandle handle(run);
    _runs.push_back(run);
    Advance(*run);
    return handle;
}

bool Routines::IsReady(RoutineRun& run) {
    try {
        return run.ready(run.wait);
    } catch (const std::exception& error) {
        Log::Error("A routine of {0} failed: {1}", *run.owner, error.what());
        End(run);
        return false;
    }
}

void Routines::Advance(RoutineRun& run) {
    run.running = true;
    do {
        run.ready = nullptr;
        run.leaf.resume();
        while (!run.ended && run.leaf.done() && run.leaf.promise().outer) {
            run.leaf = run.leaf.promise().outer;
            run.leaf.resume();
        }
    } while (!run.ended && !run.ready && !run.leaf.done());
    run.running = false;
    if (run.ended) {
        // Stopped from within: now that it waits, its frame can go.
        run.root.destroy();
    } else if (run.leaf.done()) {
        const std::exception_ptr error = run.root.promise().error;
        const std::string owner = error && run.owner ? run.owner->ToString() : std::string();
        End(run);
        try {
            if (error)
                std::rethrow_exception(error);
        } catch (const std::exception& caught) {
            Log::Error("A routine of {0} failed: {1}", owner, caught.what());
        }
    }
}

void Routines::End(RoutineRun& run) {
    run.ended = true;
    --std::exchange(run.owner, nullptr)->_routines;
    ++_ended;
    if (!run.running)
        run.root.destroy();
}

void Routines::Stop(RoutineRun& run) {
    if (!run.ended)
        End(run);
}

void Routines::StopAllOf(const Component* owner) {
    for (std::size_t i = 0; i < _runs.size(); ++i)
        if (_runs[i]->owner == owner && !_runs[i]->ended)
            End(*_runs[i]);
}

void Routines::Resume(RoutineWait phase) {
    const std::uint64_t now = NowIn(phase);
    _resuming = true;
    // What starts meanwhile is at the end of the list and has begun to wait in this frame.
    const std::size_t count = _runs.size();
    for (std::size_t i = 0; i < count; ++i) {
        RoutineRun& run = *_runs[i];
        if (run.ended || run.phase != phase || (run.since == now && phase != RoutineWait::EndOfFrame) || run.running)
            continue;
        if (IsReady(run))
            Advance(run);
    }
    _resuming = false;
    Sweep();
}

void Routines::Sweep() {
    if (_ended == 0)
        return;
    std::size_t kept = 0;
    for (RoutineRun* run : _runs) {
        if (run->ended && !run->running)
            Forget(run);
        else
            _runs[kept++] = run;
    }
    _runs.resize(kept);
    _ended = 0;
}

} // namespace Engine
