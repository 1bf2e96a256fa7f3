#include "core/frame/FramerateCounter.h"

#include "engine/world/Time.h"

namespace Utils {

REFLECT(FramerateCounter, Engine::Component)

void FramerateCounter::Update() {
    const float frameTime = Engine::Time::DeltaTime();
    if (frameTime <= 0)
        return; // time stands still
    _timeLeft -= frameTime;
    _sum += Engine::Time::TimeScale() / frameTime;
    ++_frames;
    if (_timeLeft > 0)
        return;
    _fps = _sum / static_cast<float>(_frames);
    _sum = 0;
    _frames = 0;
    _timeLeft = interval;
}

} // namespace Utils
