#pragma once

#include <string>
#include <string_view>

namespace Utils {

class UserUtils {
public:
    static constexpr const char* SYSTEM_DEVICE_UNIQUE_IDENTIFIER_KEY = "systemDeviceUniqueIdentifier";
    static constexpr const char* ID_APPENDIX_KEY = "idAppendix";

    // Names this installation. Once stored it stays, whatever the system answers later.
    static std::string DeviceId();
    // Proves to the server at that address that it is this installation. Each server knows only its own, and nobody
    // else any.
    static std::string SecretFor(std::string_view address);
};

} // namespace Utils
