#include "core/util/UserUtils.h"

#include "core/util/PrefsUtils.h"
#include "engine/device/Device.h"

namespace Utils {

std::string UserUtils::DeviceId() {
    // Whatever else stands there, an empty id would be somebody else's as well.
    if (std::string known = PrefsUtils::GetString(SYSTEM_DEVICE_UNIQUE_IDENTIFIER_KEY); !known.empty())
        return known;
    const Engine::DeviceInfo& device = Engine::Device::Info();
    if (device.isIdKept)
        PrefsUtils::SetString(SYSTEM_DEVICE_UNIQUE_IDENTIFIER_KEY, device.uniqueId);
    return device.uniqueId;
}

} // namespace Utils
