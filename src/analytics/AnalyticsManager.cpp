#include "analytics/AnalyticsManager.h"

#include "core/util/UserUtils.h"
#include "engine/device/Device.h"

namespace Utils {

REFLECT(AnalyticsManager, Engine::Component)

void AnalyticsManager::CustomEvent(std::string_view eventName, Engine::Json& eventData) {
    eventData.Set("sourceId", UserUtils::DeviceId());
    eventData.Set("model", Engine::Device::Info().model);
    for (IAnalyticsTransport* transport : _externalAnalytics) {
        transport->PreprocessParameters(eventData);
        transport->TrackEvent(eventName, eventData);
    }
}

} // namespace Utils
