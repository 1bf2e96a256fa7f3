#pragma once

#include "engine/math/Color.h"
#include "engine/math/Matrix.h"
#include "engine/math/Rect.h"

#include <array>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace Engine {

class Texture;

enum class Shape : std::uint8_t { Box, Sphere, Cylinder, Capsule, Plane };

// One frame as a list of things to draw, made by the scene's side and drawn by a back end.
struct Picture {
    struct Solid {
        Shape shape;
        Matrix4 place; // of a shape one metre wide and high (a capsule two high) around its centre
        Color color;
        Color glow = {};                  // light of its own; a figure's is seen along its edges
        const Texture* surface = nullptr; // covers boxes and planes
        float surfaceSize = 0;            // metres after which it repeats; 0 when each face shows it once
    };
    struct Line {
        Vector3 from, to;
        Color color;
    };
    // From the sun or the moon, from above and from below.
    struct Light {
        Vector3 direction{-0.4f, -1, 0.3f};
        Color sun{0.85f, 0.85f, 0.85f, 1}, above{0.25f, 0.25f, 0.25f, 1}, below{0.06f, 0.06f, 0.06f, 1};
        float hazeStart = 60, hazeEnd = 500; // metres along the ground, from nothing to the background alone
        Color rim = {};                      // along the edges of what is lit from behind
        Vector3 back = {};                   // where that light comes from
    };
    struct Lamp {
        Vector3 position;
        Color color;
        float range, glow; // metres
    };
    // What hides a place from the eye isn't drawn, so that it and what is around it can be seen.
    struct Opening {
        // What hides it, and vanishes as a whole. Whatever else stands before the place is left.
        struct Cover {
            Rect ground;                     // on which it stands: x and z in the world
            float share = 0;                 // so much of it has vanished, up to 1
            std::array<Vector3, 4> top = {}; // the corners of its upper side, which a line still shows
        };

        // True for a point of the level that isn't drawn.
        bool Contains(const Vector3& point, const Vector3& eye) const;
        bool IsEmpty() const { return covers.empty() && !edge; }

        std::vector<Cover> covers;
        // No solid is drawn that lies wholly on the eye's side of it, along the world's x axis or its z axis.
        std::optional<Vector3> edge;
        float bottom = 0; // height in the world below which all is left
    };
    struct Vertex {
        Vector3 position;
        Color color;
        Vector2 uv;
    };
    // Triangles of the interface, drawn in their order over everything else. Their positions are pixels from the lower
    // left corner, or places in the world, where solids before them hide them.
    struct Sheet {
        enum class Use : std::uint8_t { Show, BeginMask, EndMask, Blur };

        const Texture* texture; // white without one
        Rect clip;              // in pixels
        std::uint32_t firstIndex, indexCount;
        std::uint8_t maskDepth; // so many masks must cover what is shown
        Use use;
        bool isInWorld;
        // Instead of triangles: what becomes of all that was drawn before; see Display::Effects.
        float blur = 0, greyness = 0;
        bool isOutline = false; // the texture only says where
    };

    static constexpr int ShadowPixels = 1024;
    static constexpr std::size_t MostLamps = 12;

    void Clear() {
        light = {};
        lamps.clear();
        opening = {};
        solids.clear();
        clouds.clear();
        figures.clear();
        outlines.clear();
        outlinesInClouds.clear();
        silhouettes.clear();
        hiddenOutlines.clear();
        rims.clear();
        rimmed.clear();
        lines.clear();
        sheets.clear();
        vertices.clear();
        indexes.clear();
    }

    // The share of the picture's height that one metre takes there.
    float MetreAt(const Vector3& point) const;

    Matrix4 view; // world to clip space
    Vector3 eye;
    Color background{0.55f, 0.68f, 0.80f, 1};
    Light light;
    std::vector<Lamp> lamps;
    Opening opening;
    bool hasShadows = true;
    Matrix4 shadowView; // world to what the light sees
    std::vector<Solid> solids;
    std::vector<Solid> clouds; // of smoke and fire; they may fade where they meet solids
    // What stands out from the solids, and may be seen through. Of the outlines, which are a little larger, only what
    // sticks out is seen, also before other figures; of the silhouettes, and of the lines around them, only what a
    // solid hides.
    std::vector<Solid> figures;
    std::vector<Solid> outlines;
    std::vector<Solid> outlinesInClouds; // which clouds don't hide
    std::vector<Solid> silhouettes;
    std::vector<Solid> hiddenOutlines;
    // Lines around a figure that nothing covers, and its silhouette, which they leave free.
    std::vector<Solid> rims;
    std::vector<Solid> rimmed;
    std::vector<Line> lines;
    std::vector<Sheet> sheets;
    std::vector<Vertex> vertices;
    std::vector<std::uint32_t> indexes;
};

// Pixels in rows from the top, four bytes each: red, green, blue, opacity.
struct Image {
    int width = 0, height = 0;
    std::vector<std::uint8_t> pixels;
};

// False when the file can't be written.
bool WritePng(const Image& image, const std::string& file);

} // namespace Engine
