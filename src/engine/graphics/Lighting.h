#pragma once

#include "engine/graphics/SceneView.h"
#include "engine/math/Color.h"
#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

#include <span>

namespace Engine {

struct Picture;

// Shines for the cameras that see one of its layers.
class Light : public Component {
    REFLECTED(Light)

public:
    std::uint32_t cullingMask = Camera::CommonLayers;
};

// The light of a whole scene. The sun, or the moon, shines along the object's forward axis; what is turned up or down
// gets light from above or below, and the distance fades to haze. A scene without a sky has plain daylight.
class Sky : public Light {
    REFLECTED(Sky)

public:
    void Draw(Picture& picture) const;

    Color sun = Color::White();
    Color above = Color::White();
    Color below = Color::White();
    Color haze = Color::White();
    float hazeStart = 60; // metres along the ground
    float hazeEnd = 300;
    Color rim = {};               // along the edges of bodies, from behind them
    Vector3 back = Vector3::Up(); // where the rim's light comes from
};

// Lights what is near it.
class Lamp : public Light {
    REFLECTED(Lamp)

public:
    Color color = Color::White(); // may be brighter than white
    float range = 9;              // metres
    float glow = 1.2f;            // metres of the shine around the lamp itself
};

// The color of the plain daylight around a scene without a sky; white until it is set.
void SetAmbientLight(const Color& color);

// Adds sky, lamps and the light's view to a camera's picture of this round piece of the ground.
void AddLights(Picture& picture, std::span<const Light* const> lights, const Vector3& middle, float radius);

} // namespace Engine
