/*
 * Describes a placed object by a box in its own space, from which it derives bounds along the
 * world's axes, and fades its renderers in and out. FindEntry works on those bounds and not on the
 * turned box itself.
 */
#include "characters/visual/Landmark.h"

#include "engine/graphics/Material.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"

#include <algorithm>
#include <utility>

namespace Game {

using Engine::Vector3;

REFLECT(Landmark, Engine::Component, FIELD(_center), FIELD(_size), FIELD(_cover))

Engine::Bounds Landmark::GetBounds() const {
    const Engine::Transform& place = GetTransform();
    const Vector3 middle = place.TransformPoint(_center);
    Engine::Bounds bounds{middle, middle};
    // The three bits of the number choose the sides: 5 is 101 in binary, thus +x, -y, +z. All
    // eight are needed once the object is turned: a box 2 by 4 by 2, turned 45 degrees about y,
    // gets bounds about 2.83 wide in x and z.
    for (int corner = 0; corner < 8; ++corner) {
        const Vector3 side((corner & 1) != 0 ? 0.5f : -0.5f, (corner & 2) != 0 ? 0.5f : -0.5f,
                           (corner & 4) != 0 ? 0.5f : -0.5f);
        const Vector3 point = place.TransformPoint(_center + Vector3::Scale(_size, side));
        bounds = bounds.Merged({point, point});
    }
    return bounds;
}

// Compares the height of the object's origin, not of its box.
bool Landmark::IsAbove() const {
    return GetTransform().Position().y > _cover;
}

std::optional<Vector3> Landmark::FindEntry(const Vector3& from, const Vector3& to) const {
    const Engine::Bounds bounds = GetBounds();
    const Vector3 way = to - from;
    float start = 0, end = 1; // shares of the way
    for (const auto axis : {&Vector3::x, &Vector3::y, &Vector3::z}) {
        const float toMin = bounds.min.*axis - from.*axis, toMax = bounds.max.*axis - from.*axis;
        // Without movement along this axis there is nothing to divide by: the way either runs
        // between these two sides throughout or misses the box.
        if (way.*axis == 0) {
            if (toMin > 0 || toMax < 0)
                return {};
            continue;
        }
        const auto [near, far] = std::minmax(toMin / way.*axis, toMax / way.*axis);
        start = std::max(start, near);
        end = std::min(end, far);
    }
    if (start > end)
        return {};
    return from + way * start;
}

// At 0 the renderers are switched off, between 0 and 1 they are drawn with that alpha, and at 1
// the whole property block is dropped, along with anything else set in it. A repeated share
// returns at once, so renderers added since then aren't reached.
void Landmark::Show(float share) {
    if (share == _shown)
        return;
    _shown = share;
    for (Engine::Renderer* part : GetSceneObject().GetComponentsInChildren<Engine::Renderer>()) {
        part->SetEnabled(share > 0);
        if (share < 1)
            part->OwnProperties().SetFloat("_AlphaPower", share); // its parts aren't seen through one another
        else
            part->propertyBlock.reset();
    }
}

} // namespace Game
