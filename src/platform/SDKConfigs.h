#pragma once

#include "core/frame/ConfigSingleton.h"

#include <cstdint>
#include <string>
#include <vector>

namespace Game {

// What the publisher counts, by the numbers that he gave them.
enum class QORVMetric : std::int32_t {
    GameOnlineFinished1 = 948,
    GameOnlineStarted1 = 949,
    FirstTimeTutorialStart = 953,
    FirstTimeTutorialFinish = 954,
    GameOnlineFinished2 = 322681,
    Rating3000 = 349972,
    Rating4500 = 349973,
    Rating1650 = 349974,
    Rating500 = 368924,
    Rating900 = 368925,
    Rating1600 = 368926,
    Rating2000 = 368927,
    Rating2700 = 369297
};

// How the application is known to the publisher's services. Secrets come from the environment, never from content.
class SDKConfigQORV : public Utils::ConfigSingleton<SDKConfigQORV> {
    REFLECTED(SDKConfigQORV)

public:
    struct MetricData {
        REFLECTED_RECORD(MetricData)

        int rating = 0; // from which it counts
        int metric = 0; // a QORVMetric
    };

    const std::string& AppId() const;
    static std::string SecretKey();
    static std::string OrsantaAuthClientId();
    const std::vector<MetricData>& MetricsData() const { return _metricsData; }

private:
    std::string _appIdAndroid, _appIdIPhone;
    std::vector<MetricData> _metricsData;
};

} // namespace Game
