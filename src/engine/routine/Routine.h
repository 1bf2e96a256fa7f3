#pragma once

#include "engine/base/Recycled.h"

#include <coroutine>
#include <cstdint>
#include <exception>
#include <type_traits>
#include <utility>

namespace Engine {

class Component;
class Routines;

// When a waiting routine is looked at again.
enum class RoutineWait : std::uint8_t { Frame, EndOfFrame, FixedStep };

// One running routine with everything it awaits. Shared by the list of running routines and by handles.
struct RoutineRun;

// Work that goes on over several frames, written as a coroutine:
//     Routine Blink(Light* light, float pause) { while (light->isOn) { ...; co_await Seconds(pause); } }
// Take parameters by value, and never start a capturing lambda as a routine: the lambda dies first.
class Routine {
public:
    struct promise_type;
    using Handle = std::coroutine_handle<promise_type>;

    struct promise_type : Recycled {
        Handle outer;
        RoutineRun* run = nullptr;
        std::exception_ptr error;

        Routine get_return_object() { return Routine(Handle::from_promise(*this)); }
        std::suspend_always initial_suspend() noexcept { return {}; }
        std::suspend_always final_suspend() noexcept { return {}; }
        void return_void() {}
        void unhandled_exception() { error = std::current_exception(); }
    };

    Routine(Routine&& other) noexcept : _handle(std::exchange(other._handle, {})) {}
    Routine& operator=(Routine&&) = delete;
    ~Routine() {
        if (_handle)
            _handle.destroy();
    }

    // co_await Other(): goes on when the inner routine has ended; its error arrives here.
    bool await_ready() const { return false; }
    void await_suspend(Handle outer);
    void await_resume() const {
        if (_handle.promise().error)
            std::rethrow_exception(_handle.promise().error);
    }

private:
    friend class Routines;
    explicit Routine(Handle handle) : _handle(handle) {}

    Handle _handle;
};

// What Component::StartRoutine gives: tells whether the routine still runs, and serves to stop it. An empty handle and
// one whose routine has ended are the same.
class RoutineHandle {
public:
    RoutineHandle() = default;
    explicit RoutineHandle(RoutineRun* run);
    RoutineHandle(const RoutineHandle& other) : RoutineHandle(other._run) {}
    RoutineHandle(RoutineHandle&& other) noexcept : _run(std::exchange(other._run, nullptr)) {}
    RoutineHandle& operator=(RoutineHandle other) noexcept {
        std::swap(_run, other._run);
        return *this;
    }
    ~RoutineHandle();

    bool IsRunning() const;
    explicit operator bool() const { return IsRunning(); }
    void Stop();

private:
    RoutineRun* _run = nullptr;
};

namespace Detail {

void SuspendRoutine(Routine::Handle routine, RoutineWait phase, void* wait, bool (*ready)(void*));

} // namespace Detail

// Waits until the condition holds when it is looked at in the given phase, at the earliest in the next frame or step.
template <class Condition>
struct Until {
    explicit Until(Condition condition, RoutineWait phase = RoutineWait::Frame)
        : _condition(std::move(condition)), _phase(phase) {}

    bool await_ready() const { return false; }
    void await_suspend(Routine::Handle routine) {
        Detail::SuspendRoutine(routine, _phase, this,
                               [](void* self) { return static_cast<bool>(static_cast<Until*>(self)->_condition()); });
    }
    void await_resume() const {}

private:
    Condition _condition;
    RoutineWait _phase;
};

// Waits of one kind each; all of them take at least until the next frame or step.
struct TimedWait {
    double until;
    RoutineWait phase;
    bool unscaled;

    bool await_ready() const { return false; }
    void await_suspend(Routine::Handle routine);
    void await_resume() const {}
};

TimedWait NextFrame();
TimedWait EndOfFrame();
TimedWait FixedStep();
TimedWait Seconds(double seconds);
TimedWait UnscaledSeconds(double seconds);

} // namespace Engine
