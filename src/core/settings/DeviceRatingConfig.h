#pragma once

#include "core/frame/ConfigSingleton.h"
#include "core/settings/GraphicsQualityManager.h"

#include <map>
#include <string>
#include <vector>

namespace Engine {
struct DeviceInfo;
}

namespace Game {

// Finds out how elaborate a picture the device can draw: from a table of known devices, from the class of its graphics
// hardware, or from an estimate.
class DeviceRatingConfig : public Utils::ConfigSingleton<DeviceRatingConfig> {
    REFLECTED(DeviceRatingConfig)

public:
    using Preset = GraphicsQualityManager::Preset;

    struct DeviceInfo {
        REFLECTED_RECORD(DeviceInfo)

        std::string deviceName; // as devices call themselves, in small letters
        int score = 0;
    };
    // Devices that are the same as one of the table.
    struct CustomNameOverride {
        REFLECTED_RECORD(CustomNameOverride)

        std::string deviceName; // several with commas between them
        std::string overrideName;
    };

    // -1 for a device that the table doesn't know.
    int GetScoreByDeviceName(std::string_view deviceName) const;
    Preset GetPresetForScore(int rating) const;
    Preset GetPresetByDeviceName(std::string_view deviceName) const; // None when the table doesn't know
    Preset GetPresetForQualityTier(int tier) const;
    // Phones alone say what hardware they have; None for hardware that nobody knows.
    Preset GetPresetByDeviceHardware(const Engine::DeviceInfo& device) const;
    // How much the device can fill, against how much its screen takes.
    Preset GetEvaluatedPreset(float fillRate, float fillNeed) const;
    Preset GetEvaluatedPreset(const Engine::DeviceInfo& device) const;
    static float FillRate(const Engine::DeviceInfo& device);
    static float FillNeed(const Engine::DeviceInfo& device);

    // Authoring checks.
    static bool ValidateDevicesList(const std::vector<DeviceInfo>& list, std::string& message);
    bool ValidateDeviceOverrides(std::string& message) const;

    void AfterFieldsRead();

    std::vector<DeviceInfo> devices;
    std::vector<CustomNameOverride> overrides;
    int mediumRatingBorder = 0, highRatingBorder = 0, ultraRatingBorder = 0;
    int lowTierBorder = 0, mediumTierBorder = 0, highTierBorder = 0, ultraTierBorder = 0;
    float mediumQualityBorder = 0, highQualityBorder = 0, ultraQualityBorder = 0; // multiples of what the screen takes

private:
    using Scores = std::map<std::string, int, std::less<>>;
    using Names = std::map<std::string, std::string, std::less<>>;
    const Scores& ScoresDict() const;
    const Names& OverridesDict() const;

    mutable Scores _scoresDict;
    mutable Names _overridesDict;
};

} // namespace Game
