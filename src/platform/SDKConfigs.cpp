/*
 * Tells the publisher's service who the application is: its id comes from reflected content,
 * chosen by platform, while the secret and the client id are read from the environment at each
 * call.
 */
#include "platform/SDKConfigs.h"

#include "engine/device/Device.h"
#include "engine/device/Environment.h"
#include "engine/reflect/Reflect.h"

namespace Game {

REFLECT(SDKConfigQORV::MetricData, Engine::NoBase, FIELD(rating), FIELD(metric))
REFLECT(SDKConfigQORV, Engine::ConfigAsset, FIELD(_appIdAndroid), FIELD(_appIdIPhone), FIELD(_metricsData))

const std::string& SDKConfigQORV::AppId() const {
    // Platforms other than iPhone, desktop included, get the Android id.
    return Engine::Device::Info().platform == Engine::Platform::IPhone ? _appIdIPhone : _appIdAndroid;
}

std::string SDKConfigQORV::SecretKey() {
    return Engine::Environment("QUELLBRIM_PUBLISHER_SECRET");
}

std::string SDKConfigQORV::OrsantaAuthClientId() {
    return Engine::Environment("QUELLBRIM_PUBLISHER_CLIENT");
}

} // namespace Game
