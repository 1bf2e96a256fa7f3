#pragma once

#include "engine/assets/ConfigAsset.h"
#include "engine/math/Color.h"
#include "engine/math/Vector.h"

#include <cstdint>
#include <string>
#include <vector>

namespace Engine {
class Material;
}

namespace Game {

// Of what a level's floor is made and what is painted on it, in metres from its middle: x to the east, y to the north.
// The tool paint_floor makes the picture of it that the level shows. A painted wall is one, too.
class FloorPlan : public Engine::ConfigAsset {
    REFLECTED(FloorPlan)

public:
    // The first ones are what people walk on, as wide as the mark and from one end to the other. The next are paint,
    // the last are wear.
    enum class Kind : std::int32_t {
        Slabs, // of concrete
        Asphalt,
        Planks, // across the way
        Bricks,
        Gravel,
        Plates, // of steel
        Grass,
        Earth,
        Line,
        Ring,  // around one end, through the other
        Frame, // from one corner to the other
        Hatch, // stripes from one end to the other
        Checks,
        Arrow,
        Number, // in its middle, upright for who looks to the other end
        Flowers,
        Tyres, // two tracks
        Stain
    };
    // Levels are fair: what stands in one half comes again in the other.
    enum class Symmetry : std::int32_t { None, Turned, NorthSouth };

    struct Mark {
        REFLECTED_RECORD(Mark)

        Kind kind = Kind::Line;
        Engine::Vector2 from, to;
        float width = 0.14f; // of a number, its height
        float dash = 0;      // metres of a piece of line, or of a slab; 0 for what is usual
        float fray = 0;      // metres in which the edge of a ground is lost; its ends are then round
        int number = 0;
        Engine::Color color = {0.85f, 0.87f, 0.9f, 1};
        Engine::Material* paint = nullptr; // whose colour comes on top
    };

    std::string scene;      // whose cover darkens the floor around it, if there is any
    Engine::Vector2 middle; // of the floor, in the scene
    Engine::Vector2 size;   // of the floor
    float fineness = 32;    // pixels for each metre
    Symmetry symmetry = Symmetry::Turned;
    std::vector<Mark> marks; // later ones lie above
    // The paint of the four corners, clockwise from the north-west. Each has an arc around it, and its number.
    std::vector<Engine::Material*> corners;
    float arc = 11;
    float numberPlace = 7.4f; // from the corner
    float numberHeight = 3.6f;
};

} // namespace Game
