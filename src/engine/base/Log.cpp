#include "engine/base/Log.h"

#include <algorithm>
#include <atomic>
#include <memory>
#include <mutex>
#include <vector>

namespace Engine {

namespace {

struct Entry {
    int number;
    Log::Listener listener;
};

// The log is the one thing that outlives every world: worlds report their own end through it.
struct LogState {
    std::mutex mutex;
    std::shared_ptr<const std::vector<Entry>> listeners = std::make_shared<std::vector<Entry>>();
    int lastNumber = 0;
    std::atomic<LogLevel> minimum{LogLevel::Info};
    std::atomic<bool> hasListeners{false};
};

LogState& TheState() {
    static LogState state;
    return state;
}

} // namespace

void Log::Write(LogLevel level, std::string_view text) {
    LogState& state = TheState();
    if (level < state.minimum.load(std::memory_order_relaxed))
        return;
    std::shared_ptr<const std::vector<Entry>> listeners;
    {
        std::lock_guard lock(state.mutex);
        listeners = state.listeners;
    }
    for (const Entry& entry : *listeners)
        entry.listener(level, text);
}

bool Log::IsHeard(LogLevel level) {
    const LogState& state = TheState();
    return state.hasListeners.load(std::memory_order_relaxed) && level >= state.minimum.load(std::memory_order_relaxed);
}

int Log::AddListener(Listener listener) {
    LogState& state = TheState();
    std::lock_guard lock(state.mutex);
    auto changed = std::make_shared<std::vector<Entry>>(*state.listeners);
    changed->push_back({++state.lastNumber, std::move(listener)});
    state.listeners = std::move(changed);
    state.hasListeners = true;
    return state.lastNumber;
}

void Log::RemoveListener(int number) {
    LogState& state = TheState();
    std::lock_guard lock(state.mutex);
    auto changed = std::make_shared<std::vector<Entry>>(*state.listeners);
    std::erase_if(*changed, [&](const Entry& entry) { return entry.number == number; });
    state.hasListeners = !changed->empty();
    state.listeners = std::move(changed);
}

void Log::SetMinimumLevel(LogLevel level) {
    TheState().minimum.store(level, std::memory_order_relaxed);
}

} // namespace Engine
