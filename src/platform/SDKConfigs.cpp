#include "platform/SDKConfigs.h"

#include "engine/device/Device.h"
#include "engine/reflect/Reflect.h"

#include <cstdlib>

namespace Game {

REFLECT(SDKConfigQORV::MetricData, Engine::NoBase, FIELD(rating), FIELD(metric))
REFLECT(SDKConfigQORV, Engine::ConfigAsset, FIELD(_appIdAndroid), FIELD(_appIdIPhone), FIELD(_metricsData))

namespace {

std::string Environment(const char* name) {
    const char* value = std::getenv(name);
    return value ? value : "";
}

} // namespace

const std::string& SDKConfigQORV::AppId() const {
    return Engine::Device::Info().platform == Engine::Platform::IPhone ? _appIdIPhone : _appIdAndroid;
}

std::string SDKConfigQORV::SecretKey() {
    return Environment("QUELLBRIM_PUBLISHER_SECRET");
}

std::string SDKConfigQORV::OrsantaAuthClientId() {
    return Environment("QUELLBRIM_PUBLISHER_CLIENT");
}

} // namespace Game
