#include "core/startup/MaintenanceManager.h"

#include "engine/base/Log.h"
#include "engine/device/Environment.h"
#include "engine/device/RemoteSettings.h"
#include "engine/net/HttpRequest.h"

namespace Game {

using Engine::RemoteSettings;

REFLECT(MaintenanceManager, Engine::Component)

namespace {

constexpr float refreshInterval = 300;
constexpr std::size_t longestSettings = 64 << 10;

// What it can't read changes nothing: the settings stay as they were last heard.
Engine::Routine FetchSettings(std::string address) {
    const Engine::HttpRequest request(address, longestSettings);
    co_await Engine::Until([&request] { return request.IsDone(); });
    if (!request.HasSucceeded()) {
        Engine::Log::Warning("The remote settings can't be fetched: {0}", request.Error());
        co_return;
    }
    Engine::Json settings = Engine::Json::Parse(request.Body());
    if (settings.IsObject())
        RemoteSettings::Deliver(std::move(settings));
    else
        Engine::Log::Warning("The remote settings are no JSON object");
}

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
    OnMaintenanceChanged.Raise();
}

void MaintenanceManager::UpdateMaintenance() {
    SetHasMaintenance(RemoteSettings::GetBool("maintenance"));
}

void MaintenanceManager::Start() {
    UpdateMaintenance();
    RemoteSettings::OnUpdated().Add(this, &MaintenanceManager::UpdateMaintenance);
    if (const std::string address = Engine::Environment("QUELLBRIM_REMOTE_SETTINGS"); !address.empty()) {
        RemoteSettings::SetSource([this, address] { StartRoutine(FetchSettings(address)); });
        RemoteSettings::ForceUpdate();
    }
    StartRoutine(RefreshForever());
}

} // namespace Game
