/*
 * Averages the frame rates of an interval: Update sums them up and, once the time left runs out,
 * publishes their mean and starts the next interval.
 */
#include "core/frame/FramerateCounter.h"

#include "engine/world/Time.h"

namespace Utils {

REFLECT(FramerateCounter, Engine::Component)

void FramerateCounter::Update() {
    const float frameTime = Engine::Time::DeltaTime();
    if (frameTime <= 0)
        return; // time stands still
    _timeleft -= frameTime;
    _accum += Engine::Time::TimeScale() / frameTime;
    ++_frames;
    if (_timeleft > 0)
        return;
    _fps = _accum / static_cast<float>(_frames);
    _accum = 0;
    _frames = 0;
    _timeleft = UPDATE_INTERVAL;
}

} // namespace Utils
