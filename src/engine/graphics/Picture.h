#pragma once

#include "engine/math/Color.h"
#include "engine/math/Matrix.h"

#include <cstdint>
#include <string>
#include <vector>

namespace Engine {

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
    // In the picture's own pixels, from its upper left corner.
    struct Text {
        Vector2 position;
        float size; // height of a line
        Color color;
        std::string text;
        bool isCentred = false;
    };
    struct Bar {
        Vector2 position, size;
        Color color;
    };

    void Clear() {
        solids.clear();
        lines.clear();
        texts.clear();
        bars.clear();
    }

    Matrix4 view; // world to clip space
    Vector3 eye;
    Vector3 lightDirection{-0.4f, -1, 0.3f};
    Color background{0.55f, 0.68f, 0.80f, 1};
    std::vector<Solid> solids;
    std::vector<Line> lines;
    std::vector<Bar> bars;
    std::vector<Text> texts;
};

// Pixels in rows from the top, four bytes each: red, green, blue, opacity.
struct Image {
    int width = 0, height = 0;
    std::vector<std::uint8_t> pixels;
};

// False when the file can't be written.
bool WritePng(const Image& image, const std::string& file);

} // namespace Engine
