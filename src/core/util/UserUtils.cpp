#include "core/util/UserUtils.h"

#include "core/util/PrefsUtils.h"
#include "engine/device/Device.h"

namespace Utils {

std::string UserUtils::DeviceId() {
    if (!PrefsUtils::HasKey(SYSTEM_DEVICE_UNIQUE_IDENTIFIER_KEY))
        PrefsUtils::SetString(SYSTEM_DEVICE_UNIQUE_IDENTIFIER_KEY, Engine::Device::Info().uniqueId);
    return PrefsUtils::GetString(SYSTEM_DEVICE_UNIQUE_IDENTIFIER_KEY);
}

} // namespace Utils
