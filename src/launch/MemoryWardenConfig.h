#pragma once

#include "core/frame/ConfigSingleton.h"

#include <string>
#include <vector>

namespace Game {

// When the memory watchdog reports. The limits are known for single models of devices; on all others it is off.
class MemoryWardenConfig : public Utils::ConfigSingleton<MemoryWardenConfig> {
    REFLECTED(MemoryWardenConfig)

public:
    class PlatfomSettings {
    public:
        REFLECTED_RECORD(PlatfomSettings)

        class LimitExceededBehaviourSettings {
        public:
            REFLECTED_RECORD(LimitExceededBehaviourSettings)

            bool SendAnalytics() const { return _sendAnalytics; }
            bool LogError() const { return _logError; }

        private:
            bool _sendAnalytics = false;
            bool _logError = false;
        };

        bool IsEnabled() const { return _isEnabled; }
        float CheckInterval() const { return _checkInterval; } // seconds
        float MemoryLimit() const { return _memoryLimit; }     // MiB
        const LimitExceededBehaviourSettings& LimitExceededBehaviour() const { return _limitExceededBehaviour; }

    protected:
        friend class MemoryWardenConfig;

        bool _isEnabled = false;
        float _checkInterval = 0;
        float _memoryLimit = 0;
        LimitExceededBehaviourSettings _limitExceededBehaviour;
    };

    class PlatfomSettingsGeneric : public PlatfomSettings {
    public:
        REFLECTED_RECORD(PlatfomSettingsGeneric)

        struct MemoryLimitSettings {
            REFLECTED_RECORD(MemoryLimitSettings)

            std::string _deviceId; // the model as the system names it
            float _memoryLimit = 0;
        };

        const std::vector<MemoryLimitSettings>& DevicesMemoryLimits() const { return _devicesMemoryLimits; }

    private:
        std::vector<MemoryLimitSettings> _devicesMemoryLimits;
    };

    // Those of the running device.
    PlatfomSettings CurrentPlatformSettings() const;

    // Whether a platform's settings make sense, and if not, why.
    static bool ValidateGenericPlatformSettings(const PlatfomSettingsGeneric& settings, std::string& message);

private:
    PlatfomSettingsGeneric _platfomSettingsIOS;
    PlatfomSettingsGeneric _platfomSettingsAndroid; // carried along, but not consulted
};

} // namespace Game
