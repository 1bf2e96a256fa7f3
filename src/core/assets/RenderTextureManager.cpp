/*
 * Lends out render textures from a pool and sizes them to the device's screen. Each texture has a
 * record of the size asked for, from which FitToScreen works out the real one, so it can be called
 * again after the screen or the record has changed. Released textures stay allocated and are
 * reused, the latest first.
 */
#include "core/assets/RenderTextureManager.h"

#include "core/startup/LaunchParams.h"
#include "engine/device/Device.h"
#include "engine/graphics/RenderTexture.h"
#include "engine/world/World.h"

#include <algorithm>
#include <map>
#include <memory>

namespace Game::UI {

using Engine::RenderTexture;

namespace {

struct Room {
    int width = 0, height = 0;
    bool isExact = false, isForView = false;
};

struct Textures {
    std::vector<std::unique_ptr<RenderTexture>> all;
    std::map<const RenderTexture*, Room> rooms;
    std::vector<RenderTexture*> used, free;
    Engine::Vector2 referenceResolution;
    int antiAliasingLevel = 1;
};

constinit const Engine::WorldLocal<Textures> textures;

// With a reference of 1920x1080, a 2560x1440 screen gives about 1.33 for a view but 1 for other
// textures. On 1280x720 both get 0.67 * 1.1, about 0.73, so a width of 100 becomes 73.
float ScaleOf(const Room& room) {
    const Engine::Vector2& reference = textures->referenceResolution;
    if (room.isExact || reference.x <= 0 || reference.y <= 0)
        return 1;
    const Engine::DeviceInfo& device = Engine::Device::Info();
    const float screen = std::min(static_cast<float>(device.screenWidth) / reference.x,
                                  static_cast<float>(device.screenHeight) / reference.y);
    return room.isForView && screen > 1 ? screen : std::clamp(screen * 1.1f, 0.0f, 1.0f);
}

} // namespace

RenderTexture& RenderTextureManager::GetTexture(int width, int height, bool ignoreScaleFactor) {
    auto& [all, rooms, used, free, resolution, level] = *textures;
    if (free.empty())
        free.push_back(all.emplace_back(std::make_unique<RenderTexture>()).get());
    RenderTexture& texture = *free.back();
    free.pop_back();
    used.push_back(&texture);
    rooms[&texture] = {width, height, ignoreScaleFactor || LaunchParams::CreativeVersion};
    // FitToScreen skips a texture whose size already matches; starting from 1x1 makes it size a
    // reused texture anew, unless 1x1 is the result.
    texture.SetSize(1, 1);
    FitToScreen(texture);
    texture.samples = level;
    return texture;
}

RenderTexture& RenderTextureManager::GetTextureForView(int width, int height) {
    RenderTexture& texture = GetTexture(width, height);
    textures->rooms.at(&texture).isForView = true;
    FitToScreen(texture);
    return texture;
}

void RenderTextureManager::FitToScreen(RenderTexture& texture) {
    const Room& room = textures->rooms.at(&texture);
    const float scale = ScaleOf(room);
    const int width = std::max(1, static_cast<int>(scale * static_cast<float>(room.width)));
    const int height = std::max(1, static_cast<int>(scale * static_cast<float>(room.height)));
    if (width != texture.Width() || height != texture.Height())
        texture.SetSize(width, height);
}

// Only records the new size; the texture changes at the next FitToScreen.
void RenderTextureManager::ChangeRoom(RenderTexture& texture, int width, int height) {
    Room& room = textures->rooms.at(&texture);
    room.width = width;
    room.height = height;
}

void RenderTextureManager::ReleaseTexture(RenderTexture& texture) {
    // A second release finds nothing in the used list, so a texture cannot enter the free list
    // twice.
    if (std::erase(textures->used, &texture) > 0)
        textures->free.push_back(&texture);
}

const std::vector<RenderTexture*>& RenderTextureManager::allocatedTextures() {
    return textures->used;
}

Engine::Vector2& RenderTextureManager::referenceResolution() {
    return textures->referenceResolution;
}

int& RenderTextureManager::antiAliasingLevel() {
    return textures->antiAliasingLevel;
}

} // namespace Game::UI
