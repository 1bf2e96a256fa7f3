#pragma once

#include "core/frame/Singletons.h"

#include <string>

namespace Game {

// Reports, once in a run, when the application has allocated more than the device bears. It looks at intervals and
// after each change of screen, and switches itself off when there is nothing more to do.
class MemoryWarden : public Utils::SingletonCrossSceneAutoCreate<MemoryWarden> {
    REFLECTED(MemoryWarden)

public:
    void Check();
    void Deactivate();

    void Start() override;
    void Update() override;

private:
    static Engine::Routine WatchScreens(MemoryWarden& warden);
    void ListenToScreens();
    void ProcessScreenChangeEnd() { Check(); }
    void ProcessDataPatchApplied();
    void SendMemoryLimitExceededErrorAnalytics() const;
    std::string GenerateMemoryLimitExceededErrorMessage() const;

    double _nextCheckTime = 0;
    bool _isMemoryLimitExceeded = false;
};

} // namespace Game
