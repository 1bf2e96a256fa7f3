/*
 * Keeps the display settings that callers share through Current, and derives from them which
 * effects are shown and how long a picture lasts.
 */
#include "engine/graphics/Display.h"

#include "engine/graphics/Texture.h"
#include "engine/world/World.h"

#include <algorithm>

namespace Engine {

namespace {

const WorldLocal<Display> display;

} // namespace

Display& Display::Current() {
    return *display;
}

bool Display::Effects::IsAny() const {
    return lights > 0 || distortion > 0 || edge.a > 0 || slip > 0 || doubling > 0 || blur > 0 || greyness > 0 ||
           fade > 0 || (colors && colorShare > 0) ||
           std::ranges::any_of(waves, [](const Wave& wave) { return wave.strength > 0; });
}

Display::Effects Display::SeenEffects() const {
    if (hasPostEffects)
        return effects;
    Effects seen;
    seen.distortion = effects.distortion;
    seen.slip = effects.slip;
    seen.slippingLines = effects.slippingLines;
    seen.doubling = effects.doubling;
    return seen;
}

double Display::FrameTime() const {
    // Comes first, so vSyncCount has no say while the screen sets the rate.
    if (targetFrameRate <= 0)
        return World::FixedDeltaTime;
    // The window may have come to a faster screen since the rate was chosen.
    return vSyncCount > 0 ? static_cast<double>(vSyncCount) / refreshRate : 1.0 / targetFrameRate;
}

} // namespace Engine
