#include "core/startup/MaintenanceManager.h"
#include "engine/TestWorld.h"
#include "engine/device/RemoteSettings.h"

using Engine::Json, Engine::RemoteSettings;

// What the web sends as JSON, here as the remote settings. What was read can be written, and is then read as the same.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    static struct Client {
        Client() { world.Step(); }

        TestWorld world;
        const Game::MaintenanceManager& maintenance = *Game::MaintenanceManager::Instance();
    } client;
    const Json json = Json::Parse({reinterpret_cast<const char*>(data), size});
    const std::string text = json.ToText();
    std::string error;
    if (Json::Parse(text, &error).ToText() != text || !error.empty())
        std::abort();
    RemoteSettings::Deliver(json);
    if (client.maintenance.HasMaintenance() != json["maintenance"].AsBool())
        std::abort();
    client.world.ForgetLog();
    return 0;
}
