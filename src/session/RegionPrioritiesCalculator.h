#pragma once

#include "core/frame/Singletons.h"
#include "engine/base/Event.h"

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <utility>
#include <vector>

namespace Game {

// Measures in the background how far away each region is, and ranks them: 1 is the nearest.
class RegionPrioritiesCalculator : public Utils::SingletonCrossSceneAutoCreate<RegionPrioritiesCalculator> {
    REFLECTED(RegionPrioritiesCalculator)

public:
    using Ranks = std::map<std::string, int>;
    // Each region with its median latency in milliseconds.
    using Latencies = std::vector<std::pair<std::string, std::int64_t>>;

    struct Settings {
        std::uint16_t port = 8080;
        int receiveTimeout = 1500; // all times in milliseconds
        int successUpdateTimeout = 300'000;
        int failureUpdateTimeout = 15'000;
        int pausedUpdateTimeout = 120'000;
    };

    // With every new ranking.
    static Engine::Event<const Ranks&>& RegionPrioritiesUpdated();
    // Those that hold for the next instance.
    static Settings& settings();
    // Regions within 40 ms share a rank; ranks skip numbers where there is more between them.
    static Ranks CalculatePriorities(Latencies latencies);

    RegionPrioritiesCalculator();
    ~RegionPrioritiesCalculator() override;

    // For good.
    void Stop();

    void Start() override;
    void Update() override;
    void OnApplicationPause(bool paused) override;
    void OnApplicationQuit() override;

private:
    struct Worker;

    void ReadRegions();

    std::unique_ptr<Worker> _worker;
};

} // namespace Game
