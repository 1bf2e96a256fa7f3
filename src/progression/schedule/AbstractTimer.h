#pragma once

#include "engine/assets/ConfigAsset.h"
#include "engine/base/Event.h"

#include <cstdint>
#include <vector>

namespace Game {

// A countdown that several screens may show. The timer manager sets it up and ticks it.
class AbstractTimer : public Engine::ConfigAsset {
    REFLECTED(AbstractTimer)

public:
    void Init();
    void Update();

    Engine::Event<bool> OnTimerChanged; // ready or not, whenever that changes
    std::int32_t EndTime = 0;           // Unix seconds of the timer's own clock
    std::int32_t TimeLeft = 0;          // seconds, at the last tick; below 0 once it has passed
    bool IsReady = false;

protected:
    virtual std::int32_t GetCurrentTime() const;
    // Sets the end time and what keeps it up to date.
    virtual void OnInit() = 0;

private:
    bool _isInited = false;
};

// Runs on the server's clock to a time that its owner sets.
class SimpleTimer : public AbstractTimer {
    REFLECTED(SimpleTimer)

public:
    void SetTimerEndTimestamp(std::int32_t timestamp) { EndTime = timestamp; }

protected:
    std::int32_t GetCurrentTime() const override;
    void OnInit() override {}
};

class TimerManager : public Engine::ConfigAsset {
    REFLECTED(TimerManager)

public:
    void Init();
    void Update();

    // The first one of this kind, or null.
    template <class T>
    T* GetTimer() const {
        for (AbstractTimer* timer : _timers)
            if (T* found = dynamic_cast<T*>(timer))
                return found;
        return nullptr;
    }

private:
    std::vector<AbstractTimer*> _timers;
};

} // namespace Game
