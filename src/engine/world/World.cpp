/*
 * Advances a world frame by frame and owns the values behind its WorldLocals. Step moves the
 * clocks, runs the fixed steps that are due, then the frame's calls in a set order, with the calls
 * added for each phase in between. Each entry from outside first makes this world current through
 * a Scope, since the code it calls finds its state through World::Current.
 */
#include "engine/world/World.h"

#include "engine/base/Log.h"
#include "engine/physics/SeenMovement.h"
#include "engine/routine/Routines.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneCalls.h"
#include "engine/world/Application.h"

#include <algorithm>
#include <chrono>
#include <exception>

namespace Engine {

std::uint32_t Detail::NextWorldSlot() {
    // The first slot is 1, because WorldLocal takes 0 for not yet assigned.
    static std::atomic<std::uint32_t> last{0};
    return ++last;
}

World::World() {
    clock.utcAtStart = std::chrono::duration<double>(std::chrono::system_clock::now().time_since_epoch()).count();
}

World::~World() {
    Scope scope(*this);
    _quitting = true;
    Scenes::DestroyEverything();
    // What was made last may rest on what was made before it; destroying may still make new things.
    while (!_creationOrder.empty()) {
        const std::uint32_t index = _creationOrder.back();
        _creationOrder.pop_back();
        // Copied and taken off the list first: destroying may call MakeSlot, which can move _slots
        // and append to the list. The loop then destroys the newcomers too.
        const Slot slot = _slots[index];
        slot.destroy(slot.value);
        _slots[index] = {};
    }
}

void* World::MakeSlot(std::uint32_t index, void* (*create)(), void (*destroy)(void*)) {
    // Runs before the index is listed: values that the constructor itself needs are listed
    // earlier, and so destroyed later.
    void* value = create();
    if (index >= _slots.size())
        _slots.resize(index + 64);
    _slots[index] = {value, destroy};
    _creationOrder.push_back(index);
    return value;
}

void World::AddCall(Phase phase, Function<void()> call) {
    _calls[static_cast<std::size_t>(phase)].push_back(std::move(call));
}

void World::RunCalls(Phase phase) {
    auto& calls = _calls[static_cast<std::size_t>(phase)];
    for (std::size_t i = 0; i < calls.size(); ++i) {
        // One failing call is logged and doesn't keep the following ones from running.
        try {
            calls[i]();
        } catch (const std::exception& error) {
            Log::Error("An engine call failed: {0}", error.what());
        }
    }
}

void World::Step(double seconds) {
    Scope scope(*this);
    // A frame that took very long must not be followed by a flood of fixed steps.
    constexpr double longestFrame = 1.0 / 3.0;
    SceneCalls& calls = SceneCalls::Current();

    ++clock.frame;
    clock.unscaledDeltaTime = seconds;
    clock.unscaledTime += seconds;
    // A frame of one second at scale 1 adds a third of a second here, but the whole second to
    // unscaled time.
    const double scaled =
        Application::IsTimeHeld() ? 0 : (seconds < longestFrame ? seconds : longestFrame) * clock.timeScale;
    const double frameTime = clock.time + scaled;

    SeenMovement::Current().BeginFrame();
    calls.BeginFrame();
    RunCalls(Phase::Input);
    // The small allowance keeps rounding from putting off a step that is due. With 2 steps done
    // and a frame ending at 0.05, the step at 0.045 runs; the one at 0.06 waits.
    while (static_cast<double>(clock.fixedStep + 1) * FixedDeltaTime <= frameTime + 1e-6)
        RunFixedStep(frameTime);

    clock.time = frameTime;
    clock.deltaTime = scaled;
    calls.Update();
    Routines::Current().Resume(RoutineWait::Frame);
    RunCalls(Phase::FrameAnimation);
    calls.LateUpdate();
    RunCalls(Phase::Late);
    Routines::Current().Resume(RoutineWait::EndOfFrame);
    calls.DestroyMarked();
    SeenMovement::Current().Show();
    RunCalls(Phase::Draw);
}

void World::RunFixedStep(double frameEnd) {
    const double frameTime = clock.time, frameDelta = clock.deltaTime;
    ++clock.fixedStep;
    // Multiplied from the count instead of summed up, so rounding errors don't gather.
    clock.time = static_cast<double>(clock.fixedStep) * FixedDeltaTime;
    clock.deltaTime = FixedDeltaTime;
    // 0.005 for a step at 0.045 in a frame ending at 0.05. The allowance in Step can put a step
    // just past the end, hence the lower bound.
    clock.behind = std::max(0.0, frameEnd - clock.time);
    SceneCalls::Current().FixedUpdate();
    RunCalls(Phase::Animation);
    RunCalls(Phase::Physics);
    Routines::Current().Resume(RoutineWait::FixedStep);
    clock.time = frameTime;
    clock.deltaTime = frameDelta;
    clock.behind = 0;
}

void World::Pause(bool paused) {
    Scope scope(*this);
    SceneCalls::Current().ApplicationPause(paused);
}

void World::Quit() {
    if (_quitting)
        return;
    Scope scope(*this);
    SceneCalls::Current().ApplicationQuit();
    // Set after the calls, so IsQuitting is still false while components are told.
    _quitting = true;
}

} // namespace Engine
