#include "core/util/UserUtils.h"

#include "core/util/PrefsUtils.h"
#include "engine/base/Digest.h"
#include "engine/device/Device.h"
#include "engine/device/Storage.h"

#include <vector>

namespace Utils {

namespace {

// Stays like the id, whichever of the two files is lost.
std::string Secret() {
    constexpr const char* key = "deviceSecret";
    if (std::string known = PrefsUtils::GetString(key); !known.empty())
        return known;
    const Engine::DeviceInfo& device = Engine::Device::Info();
    std::vector<std::uint8_t> bytes; // from which the id is made, too
    if (!device.isIdKept || !Engine::Storage::Read("device.secret", bytes))
        return device.uniqueId;
    const std::string secret =
        Engine::ToHex(Engine::Sha256({reinterpret_cast<const char*>(bytes.data()), bytes.size()}));
    PrefsUtils::SetString(key, secret);
    return secret;
}

// Servers on one machine take any port that is free.
std::string_view HostOf(std::string_view address) {
    const std::size_t protocol = address.find("://");
    if (protocol != std::string_view::npos)
        address.remove_prefix(protocol + 3);
    address = address.substr(0, address.find('/'));
    const std::size_t port = address.rfind(':');
    return port == std::string_view::npos || address.ends_with(']') ? address : address.substr(0, port);
}

} // namespace

std::string UserUtils::DeviceId() {
    // Whatever else stands there, an empty id would be somebody else's as well.
    if (std::string known = PrefsUtils::GetString(SYSTEM_DEVICE_UNIQUE_IDENTIFIER_KEY); !known.empty())
        return known;
    const Engine::DeviceInfo& device = Engine::Device::Info();
    if (device.isIdKept)
        PrefsUtils::SetString(SYSTEM_DEVICE_UNIQUE_IDENTIFIER_KEY, device.uniqueId);
    return device.uniqueId;
}

std::string UserUtils::SecretFor(std::string_view address) {
    return Engine::ToHex(Engine::Sha256(Secret() + "\n" + std::string(HostOf(address))));
}

} // namespace Utils
