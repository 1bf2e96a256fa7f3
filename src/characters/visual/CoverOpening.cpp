/*
 * Finds what hides the followed one from the camera and has the camera's picture leave it out.
 * Update runs a whole step: it sets the level's edge, casts rays with FindCovers, lets
 * HideLandmarks take out what should vanish as a whole, and leaves the rest to OpenCovers. The
 * result goes into camera.opening, which FindCovers reads too, so the order of these steps
 * matters. The shares in _covers carry the opening and closing from one update to the next, until
 * FindLevel starts afresh.
 */
#include "characters/visual/CoverOpening.h"

#include "battle/ColliderTags.h"
#include "characters/visual/Landmark.h"
#include "engine/graphics/SceneView.h"
#include "engine/math/Mathf.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "engine/world/Time.h"

#include <algorithm>
#include <array>
#include <span>
#include <utility>

namespace Game {

using Engine::Vector3;
namespace Mathf = Engine::Mathf;

namespace {

// Of all that is solid of it.
std::optional<Engine::Bounds> SolidBounds(const Engine::SceneObject& object) {
    // Stays empty if there is no solid collider, so callers have to check.
    std::optional<Engine::Bounds> bounds;
    for (const Engine::Collider* part : object.GetComponentsInChildren<Engine::Collider>())
        if (!part->IsTrigger())
            bounds = bounds ? bounds->Merged(part->GetBounds()) : part->GetBounds();
    return bounds;
}

// Of the largest box that it is made of; all in one point without any.
std::array<Vector3, 4> UpperSide(const Engine::SceneObject& object) {
    std::array<Vector3, 4> corners = {};
    float largest = 0;
    for (const Engine::BoxCollider* box : object.GetComponentsInChildren<Engine::BoxCollider>()) {
        const Vector3 half = box->Size() / 2;
        const Vector3 scale = box->GetTransform().LossyScale();
        // Half sizes give a quarter of the area, which is enough to compare. It is measured along
        // the box's own axes, and abs keeps a mirrored scale from making it negative.
        const float area = std::abs(half.x * scale.x * half.z * scale.z);
        if (box->IsTrigger() || area <= largest)
            continue;
        largest = area;
        const auto corner = [&](float x, float z) {
            return box->GetTransform().TransformPoint(box->Center() + Vector3(x * half.x, half.y, z * half.z));
        };
        // In order around the rectangle, so that neighbours in the array share a side.
        corners = {corner(-1, -1), corner(1, -1), corner(1, 1), corner(-1, 1)};
    }
    return corners;
}

} // namespace

// Openings of the level before are dropped without closing. Landmarks count as not hidden until
// the next Update.
void CoverOpening::FindLevel() {
    _border = Engine::Scenes::FindObject<Border>();
    _covers.clear();
    _landmarks.clear();
    for (Landmark* landmark : Engine::Scenes::FindObjects<Landmark>())
        _landmarks.emplace_back(landmark, false);
}

void CoverOpening::Update(Engine::Camera& camera, const Watched& watched, float step) {
    constexpr std::uint32_t walls = 1;
    constexpr float close = 0.6f;    // as a share of the way to him
    constexpr float shoulder = 0.4f; // metres on either side of him
    // FindCovers asks this opening what is already left out, so bottom and edge must be set before
    // the first ray.
    camera.opening.bottom = watched.bottom;
    camera.opening.edge = FindEdgeBefore(camera, watched.car);
    // The covers are taken out during the search. If they stayed, a wall that is already open
    // would not be found as a cover and would close again. HideLandmarks still needs them as they
    // were last seen.
    const Engine::Picture::Opening seen{
        .covers = std::exchange(camera.opening.covers, {}), .edge = camera.opening.edge, .bottom = watched.bottom};
    // FindCovers passes over hidden landmarks, so one that still hides him would be missed if its
    // mark stayed.
    for (auto& [landmark, isHidden] : _landmarks)
        isHidden = false;

    std::vector<Engine::SceneObject*> covers;
    const auto isCovered = [&](const Vector3& point) {
        const std::vector<Engine::SceneObject*> found = FindCovers(camera, point, walls, watched.car);
        covers.insert(covers.end(), found.begin(), found.end());
        return !found.empty();
    };
    // What stands before his sides is opened only along with something before his middle; a post
    // that hides just a shoulder stays.
    if (watched.isThere && isCovered(watched.middle))
        for (const float aside : {-shoulder, shoulder})
            isCovered(watched.middle + camera.GetTransform().Right() * aside);
    // With the camera 10 metres away from him, landmarks nearer than 6 metres vanish.
    HideLandmarks(camera, covers, close * Vector3::Distance(camera.WorldPosition(), watched.middle), seen, step);
    OpenCovers(camera, covers, step);
}

std::vector<Engine::SceneObject*> CoverOpening::FindCovers(const Engine::Camera& camera, const Vector3& point,
                                                           std::uint32_t layers,
                                                           const Engine::Transform* ownCar) const {
    const Vector3 eye = camera.WorldPosition();
    const Vector3 way = point - eye;
    std::array<Engine::RaycastHit, 100> hits;
    const std::size_t count =
        Engine::Physics::RaycastAll(eye, way, hits, way.Magnitude(), {layers, Engine::TriggerQuery::Ignore});
    // What reaches over the edge is drawn whole, and so may hide him also where it stands at the outer wall.
    const auto towardsEdge = [](float at, float from, float edge, float min, float max) {
        // Moves a hit towards the edge as far as the solid reaches. With the eye at -20, the edge
        // at -10 and a wall from -12 to -9, a hit at -12 moves to -10; if the wall ends at -11, it
        // gets no further than -11. Where eye and edge are equal, the camera isn't outside on that
        // axis and the hit stays.
        return from < edge ? std::max(at, std::min(edge, max)) : from > edge ? std::min(at, std::max(edge, min)) : at;
    };
    const auto isOpen = [&](Vector3 place, const Engine::Bounds& solid) {
        if (const auto& edge = camera.opening.edge) {
            place.x = towardsEdge(place.x, eye.x, edge->x, solid.min.x, solid.max.x);
            place.z = towardsEdge(place.z, eye.z, edge->z, solid.min.z, solid.max.z);
        }
        return camera.opening.Contains(place, eye);
    };
    const auto isHidden = [&](const Engine::SceneObject& object) {
        return std::ranges::any_of(_landmarks, [&](const auto& each) {
            return each.second && each.first && &each.first->GetSceneObject() == &object;
        });
    };
    std::vector<Engine::SceneObject*> covers;
    for (const Engine::RaycastHit& hit : std::span(hits).first(count)) {
        // Colliders of one rigid body count as the same cover, so they open together.
        Engine::SceneObject& cover = hit.rigidbody ? hit.rigidbody->GetSceneObject() : hit.collider->GetSceneObject();
        if ((!ownCar || !hit.collider->GetTransform().IsChildOf(*ownCar)) &&
            !isOpen(hit.point, hit.collider->GetBounds()) && !isHidden(cover) &&
            !hit.collider->GetSceneObject().GetComponentInParent<IgnoreRaycastTag>())
            covers.push_back(&cover);
    }
    // Landmarks are tested by FindEntry besides the ray, so one can be listed twice. The users of
    // the list cope with that.
    for (const auto& [landmark, isGone] : _landmarks)
        if (const auto entry =
                landmark && !isGone && landmark->IsAbove() ? landmark->FindEntry(eye, point) : std::nullopt;
            entry && !isOpen(*entry, landmark->GetBounds()))
            covers.push_back(&landmark->GetSceneObject());
    return covers;
}

// What hangs close before the camera would be larger than he is, also where it hides others only.
void CoverOpening::HideLandmarks(const Engine::Camera& camera, std::vector<Engine::SceneObject*>& covers, float room,
                                 const Engine::Picture::Opening& opening, float step) {
    const Vector3 eye = camera.WorldPosition();
    for (auto& [landmark, isHidden] : _landmarks) {
        if (!landmark)
            continue;
        const Engine::Bounds bounds = landmark->GetBounds();
        // If the camera is inside the bounds, this is the eye itself and the distance is 0.
        const Vector3 nearest(std::clamp(eye.x, bounds.min.x, bounds.max.x),
                              std::clamp(eye.y, bounds.min.y, bounds.max.y),
                              std::clamp(eye.z, bounds.min.z, bounds.max.z));
        // Whoever walks beside it sees it come back only once he has left it.
        constexpr float more = 1.25f;
        // For a room of 6 metres, a whole landmark vanishes when nearer than 6, and one that is
        // partly gone comes back from 7.5 on.
        const float reach = landmark->Shown() < 1 ? room * more : room;
        // The erase has to stand before the distance: a landmark that is also near would otherwise
        // stay in the list, and OpenCovers would open it too.
        isHidden = landmark->IsAbove() &&
                   (std::erase(covers, &landmark->GetSceneObject()) > 0 || Vector3::Distance(eye, nearest) < reach);
        const bool isCutAway =
            opening.Contains((bounds.min + bounds.max) / 2, eye); // with what it stands on or hangs at
        landmark->Show(Mathf::MoveTowards(landmark->Shown(), isHidden ? 0 : 1, isCutAway ? 1 : step));
    }
}

// Whoever walks along a wall is hidden by it again and again, and it would flicker if it closed at once.
void CoverOpening::OpenCovers(Engine::Camera& camera, const std::vector<Engine::SceneObject*>& covers, float step) {
    constexpr float patience = 0.6f; // seconds
    constexpr float trim = 0.75f;    // metres by which what hangs on a wall stands out
    for (Engine::SceneObject* cover : covers) {
        auto known = std::ranges::find(_covers, cover, [](const Cover& open) { return open.object.Get(); });
        // Inserting can move the whole vector, so the returned iterator has to replace the old
        // one.
        if (known == _covers.end())
            known = _covers.insert(known, {.object = cover});
        known->rest = patience;
    }
    // A cover that is no longer found stays open until its rest has run out, and then closes by
    // the step. Unscaled time keeps this the same in slow motion.
    for (Cover& cover : _covers) {
        const bool isOpened = std::ranges::count(covers, cover.object.Get()) > 0 || cover.rest > 0;
        cover.share = Mathf::MoveTowards(cover.share, isOpened ? 1 : 0, step);
        cover.rest -= Engine::Time::UnscaledDeltaTime();
    }
    // Has to come after the shares have moved: a new cover starts with 0 and would be dropped at
    // once. It also removes destroyed objects before they are dereferenced below.
    std::erase_if(_covers, [](const Cover& cover) { return !cover.object || cover.share <= 0; });
    // The opening is a footprint in x and z: a wall from 2 to 4 gives one from 1.25 to 4.75.
    for (const Cover& cover : _covers)
        if (const auto bounds = SolidBounds(*cover.object))
            camera.opening.covers.push_back({Engine::Rect::FromCorners({bounds->min.x - trim, bounds->min.z - trim},
                                                                       {bounds->max.x + trim, bounds->max.z + trim}),
                                             cover.share, UpperSide(*cover.object)});
}

std::optional<Vector3> CoverOpening::FindEdgeBefore(const Engine::Camera& camera,
                                                    const Engine::Transform* ownCar) const {
    constexpr float wall = 1.7f; // metres, with the lamps that stand at it
    constexpr float room = 1.2f; // so much of it is free where none stands
    if (!_border)
        return {};
    const Vector3 middle = _border->WorldPosition();
    // The border's scale is its full size, so this is half of what lies within the wall.
    const Vector3 half = _border->GetTransform().LossyScale() / 2 - Vector3(wall, wall, wall);
    Engine::Bounds shown{middle - half, middle + half};
    // A car in the strip along the wall widens the box, so that the edge doesn't run through it.
    if (const auto car = ownCar ? SolidBounds(ownCar->GetSceneObject()) : std::nullopt)
        shown = shown.Merged(*car);
    const Vector3 eye = camera.WorldPosition();
    // From within, also close beside it, the wall is seen as it is.
    const auto behindWall = [](float at, float min, float max) {
        // With the box from -10 to 10, an eye at -11 keeps its value, while one at -15 gives -10.
        // Beyond a corner both axes are clamped and the place is that corner.
        return at > min - room && at < max + room ? at : std::clamp(at, min, max);
    };
    const Vector3 place{behindWall(eye.x, shown.min.x, shown.max.x), eye.y,
                        behindWall(eye.z, shown.min.z, shown.max.z)};
    // The height is copied from the eye, so the two differ only if the camera is beyond the wall
    // in x or z.
    if (place == eye)
        return {};
    return place;
}

} // namespace Game
