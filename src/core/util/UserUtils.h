#pragma once

#include <string>

namespace Utils {

class UserUtils {
public:
    static constexpr const char* SYSTEM_DEVICE_UNIQUE_IDENTIFIER_KEY = "systemDeviceUniqueIdentifier";
    static constexpr const char* ID_APPENDIX_KEY = "idAppendix";

    // Names this installation. Once stored it stays, whatever the system answers later.
    static std::string DeviceId();
};

} // namespace Utils
