#pragma once

#include "core/frame/Singletons.h"
#include "engine/base/Event.h"

namespace Game {

// Knows whether the game's servers are in maintenance. The operator says so through the remote settings, which are
// asked for again every five minutes.
class MaintenanceManager : public Utils::SingletonCrossSceneAutoCreate<MaintenanceManager> {
    REFLECTED(MaintenanceManager)

public:
    bool HasMaintenance() const { return _hasMaintenance; }
    void SetHasMaintenance(bool value);

    Engine::Event<> OnMaintenanceChanged;

    void UpdateMaintenance();

    void Start() override;

private:
    bool _hasMaintenance = false;
};

} // namespace Game
