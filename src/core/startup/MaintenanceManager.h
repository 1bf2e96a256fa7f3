#pragma once

#include "core/frame/Singletons.h"

namespace Game {

// Knows whether the game's servers are in maintenance. The operator says so through the remote settings, which are
// asked for again every five minutes.
class MaintenanceManager : public Utils::SingletonCrossSceneAutoCreate<MaintenanceManager> {
    REFLECTED(MaintenanceManager)

public:
    bool HasMaintenance() const { return _hasMaintenance; }
    // A change refreshes the banner of the interface.
    void SetHasMaintenance(bool value);

    void UpdateMaintenance();

    void Start() override;

private:
    bool _hasMaintenance = false;
};

} // namespace Game
