#include "engine/graphics/Lighting.h"

#include "engine/graphics/Picture.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/Scene.h"

#include <algorithm>
#include <cmath>

namespace Engine {

REFLECT(Sky, Component, FIELD(sun), FIELD(above), FIELD(below), FIELD(haze), FIELD(hazeStart), FIELD(hazeEnd))
REFLECT(Lamp, Component, FIELD(color), FIELD(range), FIELD(glow))

namespace {

// It moves by whole pixels of the shadows and grows in steps, so that their edges stand still under a moving camera.
Matrix4 ViewOfLight(const Vector3& direction, const Vector3& middle, float radius) {
    constexpr float step = 4, roomAbove = 30;
    const float reach = std::ceil(radius / step) * step;
    const float pixel = 2 * reach / Picture::ShadowPixels;
    const Quaternion rotation = Quaternion::LookRotation(direction);
    Vector3 place = rotation.Inverse() * middle;
    place.x = std::floor(place.x / pixel) * pixel;
    place.y = std::floor(place.y / pixel) * pixel;
    place.z -= reach + roomAbove;
    return Matrix4::Orthographic(2 * reach, 1, 0, 2 * (reach + roomAbove)) * Matrix4::View(rotation * place, rotation);
}

// The nearest ones. The last of them fade, so that none appears at once.
void KeepNearest(std::vector<Picture::Lamp>& lamps, const Vector3& middle) {
    constexpr float fade = 6;
    if (lamps.size() <= Picture::MostLamps)
        return;
    const auto distance = [&](const Picture::Lamp& lamp) {
        return Vector3::Distance(lamp.position, middle);
    };
    std::ranges::sort(lamps, {}, distance);
    const float end = distance(lamps[Picture::MostLamps]);
    lamps.resize(Picture::MostLamps);
    for (Picture::Lamp& lamp : lamps)
        lamp.color = lamp.color * Mathf::Clamp01((end - distance(lamp)) / fade);
}

} // namespace

void Sky::Draw(Picture& picture) const {
    picture.light = {GetTransform().Forward(), sun, above, below, hazeStart, hazeEnd};
    picture.background = haze;
}

void AddLights(Picture& picture, const Vector3& middle, float radius) {
    if (const auto* sky = Scenes::FindObject<Sky>())
        sky->Draw(picture);
    for (const Lamp* lamp : Scenes::FindObjects<Lamp>())
        if (lamp->IsEnabled())
            picture.lamps.push_back({lamp->GetTransform().Position(), lamp->color, lamp->range, lamp->glow});
    KeepNearest(picture.lamps, middle);
    picture.shadowView = ViewOfLight(picture.light.direction, middle, radius);
}

} // namespace Engine
