#pragma once

#include "core/frame/Singletons.h"
#include "engine/json/Json.h"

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

private:
    std::vector<IAnalyticsTransport*> _externalAnalytics;
};

} // namespace Utils
