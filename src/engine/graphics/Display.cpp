#include "engine/graphics/Display.h"

#include "engine/world/World.h"

#include <algorithm>

namespace Engine {

namespace {

const WorldLocal<Display> display;

} // namespace

Display& Display::Current() {
    return *display;
}

double Display::FrameTime() const {
    return targetFrameRate > 0 ? std::max(1.0 / targetFrameRate, World::FixedDeltaTime) : World::FixedDeltaTime;
}

} // namespace Engine
