#pragma once

#include "core/frame/Singletons.h"
#include "engine/json/Json.h"

#include <optional>
#include <string_view>
#include <vector>

namespace Utils {

// A channel through which analytics leave the client.
class IAnalyticsTransport {
public:
    virtual ~IAnalyticsTransport() = default;

    virtual void TrackEvent(std::string_view event, const Engine::Json& parameters) = 0;
    // What a transport changes is seen by itself and by those after it.
    virtual void PreprocessParameters(Engine::Json& parameters) {}
};

// Completes every analytics event and hands it to all transports.
class AnalyticsManager : public SingletonCrossSceneAutoCreate<AnalyticsManager> {
    REFLECTED(AnalyticsManager)

public:
    void CustomEvent(std::string_view eventName, Engine::Json& eventData);

    // In the order in which they get the events. The transport must outlive the manager.
    void RegisterExternalAnalytic(IAnalyticsTransport& transport) { _externalAnalytics.push_back(&transport); }

    // Seconds for which the application was in use, in all runs.
    int ActiveTime() const;

    void Awake() override;
    void OnApplicationPause(bool paused) override;
    void OnApplicationQuit() override;

private:
    // Tells every few seconds how far new players have come.
    Engine::Routine NewPlayerExperience();
    void StopActiveTime();

    double _activeTime = 0;           // before the current stretch
    std::optional<double> _startTime; // of the current stretch; none while the application is in the background
    std::vector<IAnalyticsTransport*> _externalAnalytics;
};

} // namespace Utils
