/*
 * Rates a device in three separate ways: its name leads to a score in a table, its graphics
 * hardware to a tier, and its processors, memory and screen to an estimate. Each result is
 * compared with borders from the config, which must rise from the lowest preset to the highest.
 * None from the table or the tier means no answer, so that a caller can try another way. The two
 * name maps are filled from the config lists at first use and emptied when the fields are read
 * again.
 */
#include "core/settings/DeviceRatingConfig.h"

#include "config/model/ContentCheck.h"
#include "core/settings/AndroidDeviceInfo.h"
#include "engine/base/Format.h"
#include "engine/device/Device.h"

#include <algorithm>
#include <cctype>

namespace Game {

REFLECT(DeviceRatingConfig::DeviceInfo, Engine::NoBase, FIELD(deviceName), FIELD(score))
REFLECT(DeviceRatingConfig::CustomNameOverride, Engine::NoBase, FIELD(deviceName), FIELD(overrideName))
REFLECT(DeviceRatingConfig, Engine::ConfigAsset, FIELD(devices, Engine::NoPatch), FIELD(overrides),
        FIELD(mediumRatingBorder), FIELD(highRatingBorder), FIELD(ultraRatingBorder), FIELD(lowTierBorder),
        FIELD(mediumTierBorder), FIELD(highTierBorder), FIELD(ultraTierBorder), FIELD(mediumQualityBorder),
        FIELD(highQualityBorder), FIELD(ultraQualityBorder))

namespace {

// The second check runs only when the first passes, so the message belongs to the check that
// failed.
const Data::ContentCheck devicesCheck(+[](const DeviceRatingConfig& config, std::string& message) {
    return DeviceRatingConfig::ValidateDevicesList(config.devices, message) && config.ValidateDeviceOverrides(message);
});

// The search goes on behind the inserted text, so a replacement that contains the searched text
// still comes to an end. The searched text must not be empty, as it would be found at every
// position.
void ReplaceAll(std::string& text, std::string_view what, std::string_view with) {
    for (std::size_t at = text.find(what); at != std::string::npos; at = text.find(what, at + with.size()))
        text.replace(at, what.size(), with);
}

std::string InSmallLetters(std::string_view name) {
    std::string small(name);
    // tolower is undefined for negative numbers other than EOF, hence the unsigned letter.
    std::ranges::transform(small, small.begin(), [](unsigned char letter) { return std::tolower(letter); });
    return small;
}

// Some makers name themselves twice.
constexpr std::string_view doubledMakers[] = {"motorola", "vivo", "htc", "oneplus", "meizu", "lenovo", "google"};

} // namespace

// The maps are filled only while empty, so without this they would go on answering from the old
// lists.
void DeviceRatingConfig::AfterFieldsRead() {
    _scoresDict.clear();
    _overridesDict.clear();
}

const DeviceRatingConfig::Scores& DeviceRatingConfig::ScoresDict() const {
    if (_scoresDict.empty())
        for (const DeviceInfo& device : devices)
            _scoresDict.emplace(device.deviceName, device.score);
    return _scoresDict;
}

const DeviceRatingConfig::Names& DeviceRatingConfig::OverridesDict() const {
    if (!_overridesDict.empty())
        return _overridesDict;
    for (const CustomNameOverride& entry : overrides)
        for (std::size_t start = 0; start <= entry.deviceName.size();) {
            // "a,b" gives "a" from 0 to 1 and "b" from 2 to 3, then start is 4 and the loop ends.
            // Spaces around a comma stay part of the name.
            const std::size_t end = std::min(entry.deviceName.find(',', start), entry.deviceName.size());
            const std::string name = entry.deviceName.substr(start, end - start);
            // The first entry for a name wins; a later one is only logged.
            if (const auto [known, isNew] = _overridesDict.emplace(name, entry.overrideName); !isNew)
                Engine::Log::Warning("{0} ({1}) already added for {2}", name, entry.overrideName, known->second);
            start = end + 1;
        }
    return _overridesDict;
}

// The exact name goes first, then the overrides, then spellings peculiar to some makers. The first
// rule that applies decides, even when its answer is -1.
int DeviceRatingConfig::GetScoreByDeviceName(std::string_view deviceName) const {
    const Scores& scores = ScoresDict();
    const auto scoreOf = [&](const std::string& name) {
        const auto found = scores.find(name);
        return found == scores.end() ? -1 : found->second;
    };
    std::string name = InSmallLetters(deviceName);
    if (scores.contains(name))
        return scoreOf(name);
    // The overrides are searched without these makers, so their entries must leave them out as
    // well.
    for (const std::string_view maker : {"samsung ", "huawei "})
        if (name.starts_with(maker))
            ReplaceAll(name, maker, "");
    if (const auto found = OverridesDict().find(name); found != OverridesDict().end())
        return scoreOf(found->second);
    // "lge lg-a1" is tried as "lg lg-a1", "lg lg-a1(g)" and "lg a1".
    if (name.starts_with("lge ")) {
        ReplaceAll(name, "lge", "lg");
        std::string withoutMaker = name.substr(3);
        std::ranges::replace(withoutMaker, '-', ' ');
        for (const std::string& spelling : {name, name + "(g)", withoutMaker})
            if (scores.contains(spelling))
                return scoreOf(spelling);
        return -1;
    }
    for (const std::string_view maker : doubledMakers) {
        const std::string twice = std::string(maker) + " " + std::string(maker);
        // "vivo vivo x" is looked up as "vivo x", in the table alone, since the overrides were
        // already searched with the doubled name.
        if (name.starts_with(twice)) {
            ReplaceAll(name, twice, maker);
            return scoreOf(name);
        }
    }
    return -1;
}

// A border belongs to the preset above it: with borders 10, 20 and 30, a rating of 20 is High and
// 30 is Ultra.
DeviceRatingConfig::Preset DeviceRatingConfig::GetPresetForScore(int rating) const {
    return rating < mediumRatingBorder   ? Preset::Low
           : rating < highRatingBorder   ? Preset::Medium
           : rating >= ultraRatingBorder ? Preset::Ultra
                                         : Preset::High;
}

DeviceRatingConfig::Preset DeviceRatingConfig::GetPresetByDeviceName(std::string_view deviceName) const {
    const int score = GetScoreByDeviceName(deviceName);
    // A score of 0 or less in the table counts as unknown, too.
    return score < 1 ? Preset::None : GetPresetForScore(score);
}

DeviceRatingConfig::Preset DeviceRatingConfig::GetPresetForQualityTier(int tier) const {
    return tier < lowTierBorder      ? Preset::None
           : tier < mediumTierBorder ? Preset::Low
           : tier < highTierBorder   ? Preset::Medium
           : tier >= ultraTierBorder ? Preset::Ultra
                                     : Preset::High;
}

// Multiplying the borders instead of dividing the rates keeps a need of zero harmless.
DeviceRatingConfig::Preset DeviceRatingConfig::GetEvaluatedPreset(float fillRate, float fillNeed) const {
    return fillRate < mediumQualityBorder * fillNeed  ? Preset::Low
           : fillRate < highQualityBorder * fillNeed  ? Preset::Medium
           : fillRate < ultraQualityBorder * fillNeed ? Preset::High
                                                      : Preset::Ultra;
}

DeviceRatingConfig::Preset DeviceRatingConfig::GetPresetByDeviceHardware(const Engine::DeviceInfo& device) const {
    if (device.platform != Engine::Platform::Android)
        return GetEvaluatedPreset(device);
    const AndroidQualityInfo quality = AndroidDeviceInfo::DetectQualitySetting(device);
    return quality.fallback ? Preset::None : GetPresetForQualityTier(quality.tier);
}

DeviceRatingConfig::Preset DeviceRatingConfig::GetEvaluatedPreset(const Engine::DeviceInfo& device) const {
    return GetEvaluatedPreset(FillRate(device), FillNeed(device));
}

float DeviceRatingConfig::FillRate(const Engine::DeviceInfo& device) {
    const int shaders = device.graphicsShaderLevel;
    // The factors give 500 for the weakest device and 18000 for the strongest. Shader level 30
    // with 4 processors and 512 of memory makes 3000 * 2 * 2 = 12000.
    float fillRate = shaders < 10 ? 1000.0f : shaders < 20 ? 1300.0f : shaders < 30 ? 2000.0f : 3000.0f;
    fillRate *= device.processorCount > 5 ? 3.0f : device.processorCount > 2 ? 2.0f : 1.0f;
    fillRate *= device.graphicsMemory > 511 ? 2.0f : device.graphicsMemory > 128 ? 1.0f : 0.5f;
    return fillRate;
}

float DeviceRatingConfig::FillNeed(const Engine::DeviceInfo& device) {
    // The added pixels keep the need at 3.6 even for a tiny screen; 1280 by 720 comes to about
    // 31.2.
    return (static_cast<float>(device.screenWidth * device.screenHeight) + 120000) * 0.00003f;
}

bool DeviceRatingConfig::ValidateDevicesList(const std::vector<DeviceInfo>& list, std::string& message) {
    // Set in advance for the empty list, so the message means something only when the result is
    // false.
    message = "Devices list cannot be empty";
    for (std::size_t i = 0; i < list.size(); ++i)
        for (std::size_t j = i + 1; j < list.size(); ++j)
            if (list[i].deviceName == list[j].deviceName) {
                message =
                    Engine::Format("Devices list contains duplicates of \"{0}\" device name with {1} score at {2} "
                                   "index and {3} at {4} index",
                                   list[i].deviceName, list[i].score, i, list[j].score, j);
                return false;
            }
    return !list.empty();
}

// An override leads straight to the table, so a target that is absent there would score -1.
bool DeviceRatingConfig::ValidateDeviceOverrides(std::string& message) const {
    for (std::size_t i = 0; i < overrides.size(); ++i)
        if (std::ranges::find(devices, overrides[i].overrideName, &DeviceInfo::deviceName) == devices.end()) {
            message = Engine::Format("Devices overrides contains item that is not present in devices list. Devices: "
                                     "{0}, overrides: {1}, index: {2}",
                                     overrides[i].deviceName, overrides[i].overrideName, i);
            return false;
        }
    return true;
}

} // namespace Game
