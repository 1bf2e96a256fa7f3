#pragma once

#include "devtools/floors/FloorPlan.h"
#include "engine/graphics/Picture.h"

#include <vector>

namespace Engine {
class Collider;
class Material;
} // namespace Engine

// Makes the picture of a floor, north at the top.
class FloorPainter {
public:
    explicit FloorPainter(const Game::FloorPlan& plan);

    void Paint();
    // Little light comes to the foot of what stands there.
    void Darken(const std::vector<const Engine::Collider*>& cover);
    Engine::Image ToImage() const;

private:
    using Mark = Game::FloorPlan::Mark;
    using Color = Engine::Color;
    using Vector2 = Engine::Vector2;

    void PaintMark(const Mark& asked);
    void PaintGround(const Mark& mark);
    void PaintFlowers(const Mark& mark);
    void PaintArrow(const Mark& mark);
    void PaintCorner(int number, const Engine::Material& paint);
    void PaintWear();
    // Paint on the ground: a line through these points, worn off here and there.
    void Stroke(const std::vector<Vector2>& points, float width, const Color& color, float dash = 0,
                bool isRound = true);
    // Calls it with each pixel, and its place, of a rectangle; it may reach over the edge.
    template <class Change>
    void ForEachPixel(Vector2 min, Vector2 max, const Change& change);
    // How much of the paint is left.
    static float PaintLeft(Vector2 place);

    const Game::FloorPlan& _plan;
    int _width, _height;
    std::vector<Color> _pixels; // as they look in white light
};
