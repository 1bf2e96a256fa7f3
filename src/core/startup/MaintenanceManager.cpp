/*
 * Keeps a maintenance flag equal to a remote setting. Start reads the setting once, follows its
 * updates and starts a routine that forces an update every 300 seconds, the first after a full
 * wait.
 */
#include "core/startup/MaintenanceManager.h"

#include "engine/device/RemoteSettings.h"

namespace Game {

using Engine::RemoteSettings;

REFLECT(MaintenanceManager, Engine::Component)

namespace {

constexpr float refreshInterval = 300;

Engine::Routine RefreshForever() {
    while (true) {
        co_await Engine::Seconds(refreshInterval);
        RemoteSettings::ForceUpdate();
    }
}

} // namespace

void MaintenanceManager::SetHasMaintenance(bool value) {
    if (value == _hasMaintenance)
        return;
    _hasMaintenance = value;
    // Raised after the field is set, so listeners read the new value.
    OnMaintenanceChanged.Raise();
}

void MaintenanceManager::UpdateMaintenance() {
    SetHasMaintenance(RemoteSettings::GetBool("maintenance"));
}

void MaintenanceManager::Start() {
    UpdateMaintenance();
    RemoteSettings::OnUpdated().Add(this, &MaintenanceManager::UpdateMaintenance);
    StartRoutine(RefreshForever());
}

} // namespace Game
