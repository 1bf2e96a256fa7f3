#pragma once

#include "engine/math/Color.h"
#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

namespace Engine {

struct Picture;

// The light of a whole scene. The sun, or the moon, shines along the object's forward axis; what is turned up or down
// gets light from above or below, and the distance fades to haze. A scene without a sky has plain daylight.
class Sky : public Component {
    REFLECTED(Sky)

public:
    void Draw(Picture& picture) const;

    Color sun = Color::White();
    Color above = Color::White();
    Color below = Color::White();
    Color haze = Color::White();
    float hazeStart = 60; // metres along the ground
    float hazeEnd = 300;
};

// Lights what is near it.
class Lamp : public Component {
    REFLECTED(Lamp)

public:
    Color color = Color::White(); // may be brighter than white
    float range = 9;              // metres
    float glow = 1.2f;            // metres of the shine around the lamp itself
};

// Adds sky, lamps and the light's view to a picture of this round piece of the ground.
void AddLights(Picture& picture, const Vector3& middle, float radius);

} // namespace Engine
