#pragma once

#include "engine/math/Color.h"
#include "engine/math/Vector.h"
#include "engine/object/Ref.h"

#include <array>
#include <vector>

namespace Engine {

class Texture;

struct DisplayMode {
    bool operator==(const DisplayMode&) const = default;

    int width = 0, height = 0; // pixels
    int refreshRate = 0;       // a second
};

// What the screen can do, and how the game wants to be shown on it. The window tells the one and follows the other.
struct Display {
    static Display& Current();

    // Seconds from one picture to the next, when the screen doesn't hold the game back.
    double FrameTime() const;

    // False in a run that nobody sees or hears. What is there only for him rests, and the match is the same.
    bool isWatched = true;

    std::vector<DisplayMode> modes; // of the whole screen, the largest first
    int refreshRate = 60;

    bool isFullscreen = false;
    DisplayMode windowSize;   // asked for; none once the window, or the screen that it fills, follows
    int vSyncCount = 1;       // refreshes of the screen for each picture; 0 waits for none
    int targetFrameRate = -1; // pictures a second; -1 leaves it to the screen

    float worldPixels = 1;        // share of the pixels along each side with which the world is drawn
    int shadowPixels = 1024;      // along a side of the shadows' map
    bool hasPostEffects = true;   // light spreads around lamps
    bool hasSoftParticles = true; // smoke has no edge where it meets a wall
    bool hasFineShapes = true;    // what is round has many corners
    int anisotropy = 4;           // pictures on the ground stay sharp from the side; 1 is off

    // What changes the whole picture of the world, below the interface.
    struct Effects {
        // Runs through the air around a place in the world.
        struct Wave {
            Vector3 center;
            float radius = 0; // metres
            float strength = 0;
        };

        bool IsAny() const;

        float distortion = 0; // 0 to 1: the picture swims and loses its colours
        float lights = 0;     // 0 to 1: coloured beams wander over it
        float lightsTime = 0; // seconds that they have wandered at their usual speed
        Color edge{0, 0, 0, 0};
        std::array<Wave, 4> waves;
        float waveWidth = 0.1f;  // share of its radius
        float slip = 0;          // share of the width by which lines of a bad transmission slip
        float slippingLines = 0; // share of the lines that do
        float doubling = 0;      // 0 to 1: everything is seen twice
        float blur = 0;          // share of the height over which a point spreads
        float blurArea = 1;      // from the upper and lower edges; the larger it is, the less stays sharp in the middle
        float greyness = 0;      // 0 to 1
        float fade = 0;          // 0 to 1: into black
        Ref<Texture> colors;     // what becomes of each color, as 16 squares of 16 by 16 colors
        float colorShare = 0;    // how much of that is seen
    };
    Effects effects;
    // At a low quality only those that make it harder to see: nobody may switch them off.
    Effects SeenEffects() const;
};

} // namespace Engine
