#include "engine/device/SystemServices.h"

#include "engine/base/Log.h"
#include "engine/world/World.h"

#include <SDL_misc.h>

namespace Engine {

namespace {

struct Services {
    std::unique_ptr<SystemServices> current = std::make_unique<SystemServices>();
};

const WorldLocal<Services> services;

} // namespace

SystemServices& SystemServices::Current() {
    return *services->current;
}

void SystemServices::Use(std::unique_ptr<SystemServices> used) {
    services->current = std::move(used);
}

bool SystemServices::OpenLink(const std::string& address) {
    Log::Warning("There is no browser to open {0}", address);
    return false;
}

bool DesktopServices::OpenLink(const std::string& address) {
    // Some links come from servers: they must not start programs or open local files.
    if (!address.starts_with("https://") && !address.starts_with("http://") && !address.starts_with("mailto:")) {
        Log::Warning("{0} is no web address", address);
        return false;
    }
    return SDL_OpenURL(address.c_str()) == 0;
}

} // namespace Engine
