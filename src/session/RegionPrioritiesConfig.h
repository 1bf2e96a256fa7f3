#pragma once

#include "core/frame/ConfigSingleton.h"
#include "engine/base/Event.h"
#include "engine/base/Function.h"
#include "engine/math/Color.h"

#include <cstdint>
#include <map>
#include <string>
#include <vector>

namespace Game {

// The regions that have battle servers, and how near they are to the player.
class RegionPrioritiesConfig : public Utils::ConfigSingleton<RegionPrioritiesConfig> {
    REFLECTED(RegionPrioritiesConfig)

public:
    enum class Priority : std::uint8_t { High = 0, Medium = 1, Low = 2 };

    struct ColorData {
        REFLECTED_RECORD(ColorData)

        Priority priority = Priority::High;
        Engine::Color color = Engine::Color::White();
    };
    struct IPData {
        REFLECTED_RECORD(IPData)

        std::string ToString() const;

        std::uint8_t a = 0, b = 0, c = 0, d = 0;
    };
    struct RegionData {
        REFLECTED_RECORD(RegionData)

        std::string name; // for the meta server
        std::string localizationName;
        std::vector<IPData> IPs;
        Priority priority = Priority::High; // by the last measurement
    };

    // By their names: 1 is the nearest. Those that were not measured keep their level.
    void UpdateRegionPriorities(const std::map<std::string, int>& regionPriorities);
    static Engine::Event<>& OnMeasured(); // then they are known anew
    // Null for an unknown one.
    const RegionData* GetRegionData(std::string_view regionName) const;
    Engine::Color GetRegionPriorityColor(Priority priority) const;
    // From the highest priority.
    std::vector<const RegionData*> Ordered() const;
    // Lets the player choose by hand, where none chosen means the nearest ones, or leaves it to the measurement. The
    // account then knows what he chose.
    void SendChangeRegionRequest(bool turnManual, std::vector<std::string> chosen,
                                 const Engine::Action<bool>& callback) const;

    int highPriorityThreshold = 0;   // the last rank that is high
    int mediumPriorityThreshold = 0; // the last one that is medium
    std::vector<ColorData> colors;
    float percentageOfSendingLatencyMeasurementError = 0;
    std::vector<RegionData> regions;
};

} // namespace Game
