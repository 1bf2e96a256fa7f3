/*
 * Reaches the clipboard and the browser through SDL, and holds the services object that callers
 * get from Current. That object is the plain base until Use hands over another one. A link passes
 * a check of its beginning, then a search for a browser, before SDL gets it.
 */
#include "engine/device/SystemServices.h"

#include "engine/base/Log.h"
#include "engine/device/Sdl.h"
#include "engine/world/World.h"

#include <cstdlib>
#include <filesystem>
#include <sstream>
#include <string_view>

namespace Engine {

namespace {

struct Services {
    std::unique_ptr<SystemServices> current = std::make_unique<SystemServices>();
};

const WorldLocal<Services> services;

// On Linux SDL leaves it to xdg-open, and doesn't hear when that is missing.
bool HasBrowser() {
    // Other platforms count as having a browser, so there SDL_OpenURL alone decides.
    if (std::string_view(SDL_GetPlatform()) != "Linux")
        return true;
    const char* path = std::getenv("PATH");
    // Without a PATH the stream is empty, the loop never runs and the answer is false.
    std::istringstream folders(path ? path : "");
    for (std::string folder; std::getline(folders, folder, ':');)
        if (std::error_code error; std::filesystem::exists(folder + "/xdg-open", error))
            return true;
    return false;
}

// SDL leaves these texts to the caller to free, so the copy is made first; a null text becomes an
// empty one.
std::string Taken(char* text) {
    std::string copy = text ? text : "";
    SDL_free(text);
    return copy;
}

} // namespace

SystemServices& SystemServices::Current() {
    return *services->current;
}

// Ends the former object, so references from Current must not be kept across this call. Null is
// not allowed: Current dereferences it unchecked.
void SystemServices::Use(std::unique_ptr<SystemServices> used) {
    services->current = std::move(used);
}

bool SystemServices::OpenLink(const std::string& address) {
    Log::Warning("There is no browser to open {0}", address);
    return false;
}

std::unique_ptr<TouchKeyboard> SystemServices::OpenTouchKeyboard(const TouchKeyboard::Settings&) {
    return nullptr;
}

std::string DesktopServices::ClipboardText() const {
    return Taken(SDL_GetClipboardText());
}

std::string DesktopServices::SelectedText() const {
    return Taken(SDL_GetPrimarySelectionText());
}

void DesktopServices::SetClipboardText(const std::string& text) {
    if (SDL_SetClipboardText(text.c_str()) != 0)
        Log::Warning("The clipboard can't be written: {0}", SDL_GetError());
}

bool DesktopServices::OpenLink(const std::string& address) {
    // Some links come from servers: they must not start programs or open local files.
    if (!address.starts_with("https://") && !address.starts_with("http://") && !address.starts_with("mailto:")) {
        Log::Warning("{0} is no web address", address);
        return false;
    }
    return HasBrowser() && SDL_OpenURL(address.c_str()) == 0;
}

} // namespace Engine
