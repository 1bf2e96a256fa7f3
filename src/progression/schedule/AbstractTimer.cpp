/*
 * Runs countdowns that the manager sets up and ticks together. Each tick recomputes the remaining
 * time from the timer's own clock and reports a change of readiness once.
 */
#include "progression/schedule/AbstractTimer.h"

#include "core/text/UnixTime.h"
#include "engine/reflect/Reflect.h"
#include "meta/ServerTime.h"

namespace Game {

REFLECT(AbstractTimer, Engine::ConfigAsset)
REFLECT(SimpleTimer, AbstractTimer)
REFLECT(TimerManager, Engine::ConfigAsset, FIELD(_timers))

void AbstractTimer::Init() {
    if (_isInited)
        return;
    _isInited = true;
    OnInit();
}

void AbstractTimer::Update() {
    TimeLeft = EndTime - GetCurrentTime();
    // With EndTime 100, second 99 leaves 1 and is not ready; second 100 leaves 0 and is.
    const bool isReady = TimeLeft < 1;
    if (isReady == IsReady)
        return;
    // Stored before the event, so listeners that read IsReady see the new state.
    IsReady = isReady;
    OnTimerChanged.Raise(isReady);
}

std::int32_t AbstractTimer::GetCurrentTime() const {
    return Utils::UnixTime::UnixTimeNow();
}

std::int32_t SimpleTimer::GetCurrentTime() const {
    return Meta::ServerTime::UtcNowTimestamp();
}

void TimerManager::Init() {
    for (AbstractTimer* timer : _timers)
        timer->Init();
}

void TimerManager::Update() {
    for (AbstractTimer* timer : _timers)
        timer->Update();
}

} // namespace Game
