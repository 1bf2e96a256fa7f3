#pragma once

#include "engine/math/Color.h"
#include "engine/math/Matrix.h"
#include "engine/math/Rect.h"

#include <cstdint>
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
    };
    struct Line {
        Vector3 from, to;
        Color color;
    };
    struct Vertex {
        Vector3 position;
        Color color;
        Vector2 uv;
    };
    // Triangles of the interface, drawn in their order over everything else. Their positions are pixels from the lower
    // left corner, or places in the world, where solids before them hide them.
    struct Sheet {
        enum class Use : std::uint8_t { Show, BeginMask, EndMask };

        const Texture* texture; // white without one
        Rect clip;              // in pixels
        std::uint32_t firstIndex, indexCount;
        std::uint8_t maskDepth; // so many masks must cover what is shown
        Use use;
        bool isInWorld;
    };

    void Clear() {
        solids.clear();
        figures.clear();
        outlines.clear();
        silhouettes.clear();
        lines.clear();
        sheets.clear();
        vertices.clear();
        indexes.clear();
    }

    Matrix4 view; // world to clip space
    Vector3 eye;
    Vector3 lightDirection{-0.4f, -1, 0.3f};
    Color background{0.55f, 0.68f, 0.80f, 1};
    std::vector<Solid> solids;
    // What stands out from the solids, and may be seen through. Of the outlines, which are a little larger, only what
    // sticks out is seen; of the silhouettes only what a solid hides.
    std::vector<Solid> figures;
    std::vector<Solid> outlines;
    std::vector<Solid> silhouettes;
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
