#include "launch/MemoryWardenConfig.h"

#include "engine/device/Device.h"

namespace Game {

using Settings = MemoryWardenConfig::PlatfomSettings;
using GenericSettings = MemoryWardenConfig::PlatfomSettingsGeneric;

REFLECT(Settings::LimitExceededBehaviourSettings, Engine::NoBase, FIELD(_sendAnalytics), FIELD(_logError))
REFLECT(Settings, Engine::NoBase, FIELD(_isEnabled), FIELD(_checkInterval), FIELD(_memoryLimit),
        FIELD(_limitExceededBehaviour))
REFLECT(GenericSettings::MemoryLimitSettings, Engine::NoBase, FIELD(_deviceId), FIELD(_memoryLimit))
REFLECT(GenericSettings, Settings, FIELD(_devicesMemoryLimits))
REFLECT(MemoryWardenConfig, Engine::ConfigAsset, FIELD(_platfomSettingsIOS), FIELD(_platfomSettingsAndroid))

Settings MemoryWardenConfig::CurrentPlatformSettings() const {
    const Engine::DeviceInfo& device = Engine::Device::Info();
    if (device.platform == Engine::Platform::IPhone)
        for (const auto& limit : _platfomSettingsIOS.DevicesMemoryLimits())
            if (limit._deviceId == device.model) {
                Settings settings = _platfomSettingsIOS;
                settings._memoryLimit = limit._memoryLimit;
                return settings;
            }
    return {};
}

bool MemoryWardenConfig::ValidateGenericPlatformSettings(const GenericSettings& settings, std::string& message) {
    constexpr float shortestInterval = 0.1f;
    message.clear();
    if (!settings.IsEnabled())
        return true;
    if (settings.CheckInterval() < shortestInterval)
        message = Engine::Format("Check interfal should be more than {0}!", shortestInterval);
    const auto& limits = settings.DevicesMemoryLimits();
    for (std::size_t i = 0; i < limits.size() && message.empty(); ++i) {
        if (limits[i]._memoryLimit < 1)
            message = Engine::Format("{0} settings should have positive memory limit!", i);
        for (std::size_t later = i + 1; later < limits.size() && message.empty(); ++later)
            if (limits[later]._deviceId == limits[i]._deviceId)
                message = Engine::Format("{0} settings have device id duplicate!!", i);
    }
    return message.empty();
}

} // namespace Game
