/*
 * Shows bodies between their last two simulated places while a picture is made. BeginStep,
 * Remember and EndStep record the places around a step, Show blends them by the time passed since,
 * and PutBack restores what the transforms held. What was told to Carry in this frame is placed
 * anew from its carrier.
 */
#include "engine/physics/SeenMovement.h"

#include "engine/math/Mathf.h"
#include "engine/scene/Transform.h"
#include "engine/world/World.h"

#include <algorithm>
#include <utility>

namespace Engine {

namespace {

const WorldLocal<SeenMovement> seenMovement;

constexpr float farthest = 3; // metres in a step; who comes farther was put there

Pose PlaceOf(const Transform& transform) {
    return {transform.LocalPosition(), transform.LocalRotation()};
}

void Put(Transform& transform, const Pose& place) {
    transform.SetLocalPosition(place.position);
    transform.SetLocalRotation(place.rotation);
}

} // namespace

SeenMovement& SeenMovement::Current() {
    return *seenMovement;
}

void SeenMovement::BeginStep() {
    _moves.clear();
    _isInStep = isOn;
}

void SeenMovement::Remember(Transform& body, bool isAgain) {
    // A body written twice in a step keeps its first entry, which alone has the place before the
    // step. The search is made only for those that may be in the list.
    if (_isInStep && !(isAgain && std::ranges::count(_moves, &body, [](const Move& move) { return move.body.Get(); })))
        _moves.push_back({&body, PlaceOf(body), {}});
}

void SeenMovement::EndStep() {
    for (Move& move : _moves)
        move.after = PlaceOf(*move.body);
    _isInStep = false;
}

void SeenMovement::Carry(Transform& thing, const Transform& carrier) {
    if (isOn)
        _carried.push_back({&thing, &carrier, {}});
}

void SeenMovement::BeginFrame() {
    PutBack();
    _carried.clear();
}

template <class Change>
void SeenMovement::Place(Transform& transform, Change change) {
    _shown.push_back({&transform, PlaceOf(transform), {}});
    _isPlacing = true;
    change();
    _isPlacing = false;
    _shown.back().seen = PlaceOf(transform);
}

bool SeenMovement::Show() {
    if (!isOn || _isShown)
        return false;
    _isShown = true;
    const Clock& clock = World::Current().clock;
    // With steps of 0.02 s, a time of 1.03 after 51 steps leaves 0.01, a share of one half.
    // Doubles keep the difference exact enough late in a long run.
    const double passed = clock.time - static_cast<double>(clock.fixedStep) * World::FixedDeltaTime;
    const float share = Mathf::Clamp01(static_cast<float>(passed / World::FixedDeltaTime));
    std::erase_if(_carried, [](const Carried& each) { return !each.thing || !each.carrier; });
    // Worked out while the carriers still stand at their simulated places; the loop at the end
    // joins it to their shown ones.
    for (Carried& each : _carried) {
        const Quaternion back = each.carrier->Rotation().Inverse();
        each.place = {back * (each.thing->Position() - each.carrier->Position()), back * each.thing->Rotation()};
    }
    // A body that was moved since the step, or jumped in it, stays where it is.
    for (const auto& [body, before, after] : _moves)
        if (body && PlaceOf(*body) == after && Vector3::Distance(before.position, after.position) < farthest)
            Place(*body, [&] {
                Put(*body, {Vector3::Lerp(before.position, after.position, share),
                            Quaternion::Slerp(before.rotation, after.rotation, share)});
            });
    for (const Carried& each : _carried)
        Place(*each.thing, [&] {
            const Pose seen = Pose{each.carrier->Position(), each.carrier->Rotation()} * each.place;
            each.thing->SetPositionAndRotation(seen.position, seen.rotation);
        });
    return true;
}

void SeenMovement::PutBack() {
    if (!std::exchange(_isShown, false))
        return;
    _isPlacing = true;
    // Backwards, so that a transform placed twice ends at its first own place. One that was moved
    // while shown keeps its new place.
    for (std::size_t i = _shown.size(); i-- > 0;)
        if (const Shown& shown = _shown[i]; shown.transform && PlaceOf(*shown.transform) == shown.seen)
            Put(*shown.transform, shown.own);
    _isPlacing = false;
    _shown.clear();
}

} // namespace Engine
