#include "engine/device/Device.h"

#include "engine/base/Digest.h"
#include "engine/device/SharedFile.h"
#include "engine/device/Storage.h"
#include "engine/world/World.h"

#include <ifaddrs.h>
#include <malloc.h>
#include <net/if.h>
#include <sys/utsname.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <csignal>
#include <cstdlib>
#include <fstream>
#include <random>
#include <thread>

namespace Engine {

namespace {

std::string FirstLine(const char* path) {
    std::string line;
    std::getline(std::ifstream(path), line);
    return line;
}

std::string NewSecret() {
    std::random_device random;
    std::string secret(32, '\0');
    std::ranges::generate(secret, [&random] { return static_cast<char>(random()); });
    return secret;
}

// Whoever knows the id gets into the player's account. So it comes from a secret that only this user of the machine can
// read, and that stays when he clears the preferences. False when it is for this run only: where nothing can be
// written, and where there is a secret that can't be read now.
bool FindUniqueId(std::string& id) {
    constexpr std::string_view file = "device.secret";
    std::string secret;
    std::vector<std::uint8_t> bytes;
    bool isKept = Storage::Read(file, bytes) && !bytes.empty();
    if (isKept)
        secret.assign(bytes.begin(), bytes.end());
    else // another client may be starting, too
        isKept = SharedFile::Change(file, [&secret](std::string_view present) {
            return secret = present.empty() ? NewSecret() : std::string(present);
        });
    if (secret.empty())
        secret = NewSecret();
    id = ToHex(Md5(FirstLine("/etc/machine-id") + secret));
    return isKept;
}

std::string Language() {
    for (const char* name : {"LC_ALL", "LC_MESSAGES", "LANG"})
        if (const char* value = std::getenv(name); value && *value) {
            const std::string language(value, std::string_view(value).find_first_of(".@") == std::string_view::npos
                                                  ? std::string_view(value).size()
                                                  : std::string_view(value).find_first_of(".@"));
            return language == "C" || language == "POSIX" ? "en" : language;
        }
    return "en";
}

struct Facts : DeviceInfo {
    Facts() {
        model = FirstLine("/sys/devices/virtual/dmi/id/product_name");
        if (utsname system; ::uname(&system) == 0)
            operatingSystem = std::string(system.sysname) + " " + system.release;
        isIdKept = FindUniqueId(uniqueId);
        language = Language();
        processorCount = static_cast<int>(std::max(1u, std::thread::hardware_concurrency()));
        systemMemory = static_cast<int>(::sysconf(_SC_PHYS_PAGES) / 1024 * ::sysconf(_SC_PAGESIZE) / 1024);
    }
};

const WorldLocal<Facts> facts;

} // namespace

DeviceInfo& Device::Info() {
    return *facts;
}

Reachability Device::InternetReachability() {
    ifaddrs* all = nullptr;
    if (::getifaddrs(&all) != 0)
        return Reachability::None;
    Reachability best = Reachability::None;
    for (const ifaddrs* one = all; one; one = one->ifa_next) {
        constexpr unsigned running = IFF_UP | IFF_RUNNING;
        if (!one->ifa_addr || (one->ifa_flags & IFF_LOOPBACK) || (one->ifa_flags & running) != running)
            continue;
        const std::string_view name = one->ifa_name;
        const bool isCarrier = name.starts_with("rmnet") || name.starts_with("ww") || name.starts_with("ppp");
        best = std::max(best, isCarrier ? Reachability::Carrier : Reachability::LocalNetwork);
    }
    ::freeifaddrs(all);
    return best;
}

bool Device::IsSoftwareRenderer(std::string_view graphicsName) {
    constexpr std::string_view renderers[] = {"llvmpipe", "softpipe", "SwiftShader", "Software Rasterizer",
                                              "GDI Generic"};
    return std::ranges::any_of(renderers, [&](std::string_view one) { return graphicsName.find(one) != one.npos; });
}

int Device::ProcessId() {
    return ::getpid();
}

bool Device::IsOtherProcess(int id) {
    return id > 0 && id != ProcessId() && (::kill(id, 0) == 0 || errno == EPERM);
}

std::uint64_t Device::AllocatedMemory() {
    const auto usage = ::mallinfo2();
    if (const std::uint64_t allocated = usage.uordblks + usage.hblkhd)
        return allocated;
    // Another allocator is at work; what is resident comes next to it.
    std::uint64_t total = 0, resident = 0;
    std::ifstream("/proc/self/statm") >> total >> resident;
    return resident * static_cast<std::uint64_t>(::sysconf(_SC_PAGESIZE));
}

} // namespace Engine
