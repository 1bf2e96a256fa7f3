/*
 * Reports a running time to a callback as a share from 0 to 1.
 */
#include "ui/widgets/Tween.h"

#include "engine/world/Time.h"

#include <algorithm>

namespace Game::UI {

Engine::Routine Tween(float seconds, TweenClock clock, Engine::Action<float> show) {
    for (float timer = 0; timer < seconds;) {
        co_await Engine::NextFrame();
        const bool isUnscaled = clock == TweenClock::Unscaled;
        // Clamped, so the final share is exactly 1: 0.6 s of 0.5 counts as 0.5.
        timer = std::min(timer + (isUnscaled ? Engine::Time::UnscaledDeltaTime() : Engine::Time::DeltaTime()), seconds);
        show(timer / seconds);
    }
}

} // namespace Game::UI
