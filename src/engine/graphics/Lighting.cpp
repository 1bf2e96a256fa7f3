/*
 * Collects the lights of a scene into a camera's picture. AddLights lets the sky set the main
 * light, gathers the lamps and thins them out, and last places the view from which shadows are
 * drawn, since that depends on the direction the sky has set. The ambient color counts only where
 * no sky is found.
 */
#include "engine/graphics/Lighting.h"

#include "engine/graphics/Display.h"
#include "engine/graphics/Picture.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/Scene.h"
#include "engine/world/World.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace Engine {

REFLECT(Light, Component, FIELD(cullingMask))
REFLECT(Sky, Light, FIELD(sun), FIELD(above), FIELD(below), FIELD(haze), FIELD(hazeStart), FIELD(hazeEnd), FIELD(rim),
        FIELD(back))
REFLECT(Lamp, Light, FIELD(color), FIELD(range), FIELD(glow))

namespace {

struct AmbientLight {
    Color color = Color::White();
};
const WorldLocal<AmbientLight> ambientLight;

// It moves by whole pixels of the shadows and grows in steps, so that their edges stand still under a moving camera.
Matrix4 ViewOfLight(const Vector3& direction, const Vector3& middle, float radius) {
    constexpr float step = 4, roomAbove = 30;
    // A radius of 10 gives a reach of 12, and with 1024 shadow pixels each covers 24 / 1024 of a
    // metre.
    const float reach = std::ceil(radius / step) * step;
    const float pixel = 2 * reach / static_cast<float>(Display::Current().shadowPixels);
    const Quaternion rotation = Quaternion::LookRotation(direction);
    // In the light's own axes x and y run along the shadow map, so rounding them moves it by whole
    // pixels.
    Vector3 place = rotation.Inverse() * middle;
    place.x = std::floor(place.x / pixel) * pixel;
    place.y = std::floor(place.y / pixel) * pixel;
    // Steps back by half the depth of the view, so the middle lies halfway: with a reach of 12, 42
    // of 84 metres.
    place.z -= reach + roomAbove;
    return Matrix4::Orthographic(2 * reach, 1, 0, 2 * (reach + roomAbove)) * Matrix4::View(rotation * place, rotation);
}

// The nearest ones. The last of them fade, so that none appears at once.
void KeepNearest(std::vector<Picture::Lamp>& lamps, const Vector3& middle) {
    constexpr float fade = 6;
    // With so few lamps none is dropped, so none has to fade.
    if (lamps.size() <= Picture::MostLamps)
        return;
    const auto distance = [&](const Picture::Lamp& lamp) {
        return Vector3::Distance(lamp.position, middle);
    };
    std::ranges::sort(lamps, {}, distance);
    // The nearest lamp that is dropped sets where the light reaches zero. If it is 20 metres away,
    // a lamp at 17 keeps (20 - 17) / 6, half its color, and one at 14 or nearer keeps it all. The
    // lamps must be sorted by then.
    const float end = distance(lamps[Picture::MostLamps]);
    lamps.resize(Picture::MostLamps);
    for (Picture::Lamp& lamp : lamps)
        lamp.color = lamp.color * Mathf::Clamp01((end - distance(lamp)) / fade);
}

} // namespace

void Sky::Draw(Picture& picture) const {
    picture.light = {GetTransform().Forward(), sun, above, below, hazeStart, hazeEnd, rim, back};
    picture.background = haze;
}

void SetAmbientLight(const Color& color) {
    ambientLight->color = color;
}

void AddLights(Picture& picture, std::span<const Light* const> lights, const Vector3& middle, float radius) {
    bool hasSky = false;
    for (const Light* light : lights)
        if (light->GetType().IsA(Sky::StaticType)) {
            // The first sky in the list wins; further ones are ignored.
            if (!std::exchange(hasSky, true))
                static_cast<const Sky*>(light)->Draw(picture);
        } else if (light->GetType().IsA(Lamp::StaticType)) {
            const auto* lamp = static_cast<const Lamp*>(light);
            picture.lamps.push_back({lamp->WorldPosition(), lamp->color, lamp->range, lamp->glow});
        }
    if (!hasSky) {
        // Tints the light that the picture came with; the sun's own color stays.
        picture.light.above = picture.light.above * ambientLight->color;
        picture.light.below = picture.light.below * ambientLight->color;
    }
    KeepNearest(picture.lamps, middle);
    picture.shadowView = ViewOfLight(picture.light.direction, middle, radius);
}

} // namespace Engine
