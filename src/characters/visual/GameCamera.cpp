/*
 * Moves the battle's camera after one character, or after what he steers, and opens or hides
 * whatever stands between the two. Each UpdateCamera call works out the shake and the followed
 * point, places the holders, then searches the line of sight for covers and hands the result to
 * the Camera as its opening. _prevPosition carries the unshaken followed point from call to call,
 * while the holders' transforms and the velocity fields carry the smoothing. A call with
 * immediately set jumps into place and looks up the scene's border and landmarks again. CanSee
 * answers from the opening and the landmark flags that the last call left behind.
 */
#include "characters/visual/GameCamera.h"

#include "abilities/concrete/HeavyLifterAbility.h"
#include "battle/ColliderTags.h"
#include "bots/utility/CharacterExtensions.h"
#include "characters/AbilityLogic.h"
#include "characters/Character.h"
#include "characters/FallLogic.h"
#include "characters/InputLogic.h"
#include "characters/controllable/Controllable.h"
#include "characters/vehicles/DrivenObject.h"
#include "characters/vehicles/RemoteControllable.h"
#include "characters/visual/CharacterRagdoll.h"
#include "characters/visual/Landmark.h"
#include "characters/visual/ScreenEffects.h"
#include "characters/visual/VisualLogic.h"
#include "characters/weapon/WeaponLogic.h"
#include "engine/audio/AudioSource.h"
#include "engine/base/Log.h"
#include "engine/base/Random.h"
#include "engine/device/Device.h"
#include "engine/graphics/SceneView.h"
#include "engine/math/Mathf.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "engine/world/Time.h"
#include "weapons/AbstractWeapon.h"
#include "weapons/WeaponModificators.h"
#include "weapons/settings/AbstractWeaponSettings.h"
#include "weapons/special/GravityGunWeapon.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <span>
#include <utility>

namespace Game {

using Engine::Quaternion, Engine::Vector3;
namespace Mathf = Engine::Mathf;

// Only _snow and _rain are marked as possibly missing, and so they are tested before use below.
// The camera, the listener and the three holders are used without a test and have to be set.
REFLECT(GameCamera::ZoomParams, Engine::NoBase, FIELD(enabled), FIELD(heigth), FIELD(offset), FIELD(slope))
REFLECT(GameCamera, Engine::Component, FIELD(_camera), FIELD(_listener), FIELD(_targetHolder), FIELD(_offsetHolder),
        FIELD(_cameraHolder), FIELD(_directionSmoothTime), FIELD(_directionMaxSpeed), FIELD(_slopeSmoothTime),
        FIELD(_slopeMaxSpeed), FIELD(_heigthSmoothTime), FIELD(_heigthMaxSpeed), FIELD(_offsetSmoothTime),
        FIELD(_offsetMaxSpeed), FIELD(_defaultZoomParams), FIELD(_maxShakeDistance), FIELD(_shakeAmplitude),
        FIELD(_shakePeriod), FIELD(_minShakeTime), FIELD(_maxShakeTime), FIELD(_velocityToFOVCurve), FIELD(_fovSmooth),
        FIELD(_openingTime), FIELD(_snow, Engine::MayBeMissing), FIELD(_rain, Engine::MayBeMissing),
        FIELD(_droneSmoothTime), FIELD(_cameraCastHalfExt), FIELD(_ignoreCastLayers), FIELD(_listenerOffset),
        FIELD(_droneDeathSmoothTime), FIELD(_droneDeathSmoothMaxSpeed))

namespace {

// Awake writes it and Current reads it; of several cameras in one world, the one that awoke last
// counts.
const Engine::WorldLocal<Engine::Ref<GameCamera>> currentCamera;

// What the character steers from afar, until it is gone.
const DrivenObject* SteeredBy(const Character& character) {
    const auto* remote = dynamic_cast<const RemoteControllable*>(character.InsideControllable());
    return remote ? remote->DrivenObject() : nullptr;
}

// Null for whoever steers nothing and also for whoever steers something other than a drone, since
// the cast of a null pointer is null again.
const Drone* DroneOf(const Character& character) {
    return dynamic_cast<const Drone*>(SteeredBy(character));
}

// Of all that is solid of it.
std::optional<Engine::Bounds> SolidBounds(const Engine::SceneObject& object) {
    // Stays empty when there are only triggers or no colliders, which callers must tell apart from
    // a box of no size.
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
        // A quarter of the upper side's area, which is enough for comparing: a box of 4 by 6
        // metres at scale 1 gives 2 * 3 = 6. The absolute value keeps mirrored objects, whose
        // scale is negative, in the comparison.
        const float area = std::abs(half.x * scale.x * half.z * scale.z);
        if (box->IsTrigger() || area <= largest)
            continue;
        largest = area;
        const auto corner = [&](float x, float z) {
            return box->GetTransform().TransformPoint(box->Center() + Vector3(x * half.x, half.y, z * half.z));
        };
        // The corners go round the side in order, so neighbours in the array share an edge.
        corners = {corner(-1, -1), corner(1, -1), corner(1, 1), corner(-1, 1)};
    }
    return corners;
}

} // namespace

void GameCamera::Awake() {
    Init();
    *currentCamera = this;
    _defaultFov = _camera->fieldOfView;
}

void GameCamera::Init() {
    // An override outlives a repeated Init; without the test its object would be forgotten here
    // and never be destroyed.
    if (!_isSnowOverridden)
        _currentSnow = _snow;
}

void GameCamera::UpdateCamera(Character* target, bool immediately, bool enableSnow, bool enableRain, bool enableSkyBox,
                              float lowestHeight) {
    UpdateShake();
    // Without a target the last followed point stays, while shake, weather and openings are still
    // updated.
    if (target)
        UpdatePosition(*target, immediately);
    UpdateFrustum(lowestHeight);
    UpdateListener(target);
    // The shake is added only here, so _prevPosition stays unshaken and the next call does not
    // smooth from a shaken place. UpdateOpening has to come later, because it casts its rays from
    // where the camera now stands.
    _targetHolder->SetPosition(_prevPosition + _shakeOffset);
    if (_currentSnow)
        _currentSnow->SetActive(enableSnow);
    if (_rain)
        _rain->SetActive(enableRain);
    _camera->hasSkyBox = enableSkyBox;
    UpdateOpening(target, immediately);
    UpdateFieldOfView(target, immediately);
    if (auto* effects = GetComponent<ScreenEffects>())
        effects->UpdateState(target);
}

void GameCamera::UpdateFrustum(float lowestHeight) {
    constexpr float halfView = 22.5f; // degrees
    // Slope of the upper edge of the view, taken as half the view above the middle. That edge
    // meets the lowest ground farthest away, so it decides how far shadows are needed.
    const float pitch = _offsetHolder->LocalRotation().EulerAngles().x - halfView;
    const float height = _cameraHolder->Position().y - lowestHeight;
    // The edge meets the ground after height / sin(pitch), and the cosine turns this into depth
    // along the view. With a slope of 52.5 degrees and a height of 10, pitch is 30 and the
    // distance 10 / 0.5 * 0.924, about 18.5. At or above the horizon the edge never meets the
    // ground, and the distance becomes 0.
    _camera->shadowDistance =
        pitch > 0 ? height / std::sin(pitch * Mathf::DegToRad) * std::cos(halfView * Mathf::DegToRad) : 0;
}

// Sounds are heard where the character is, or the drone through which he sees, from where the camera looks.
void GameCamera::UpdateListener(Character* target) {
    const Drone* drone = target ? DroneOf(*target) : nullptr;
    _listener->GetTransform().SetPosition(drone    ? drone->VisualInstance().TransformPoint(_listenerOffset)
                                          : target ? GetTargetTransform(*target).Position()
                                                   : WorldPosition());
    _listener->GetTransform().SetRotation(_camera->GetTransform().Rotation());
}

void GameCamera::UpdateFieldOfView(Character* target, bool immediately) {
    const Vector3 position = target ? target->WorldPosition() : _prevTargetPosition;
    // Without a target both points are the same, so the speed is 0 and the view eases back to what
    // the curve gives at rest. An immediate call also counts as rest, so a jump to another
    // character is not taken for speed.
    const float moved = immediately ? 0 : Vector3::Distance(position, _prevTargetPosition);
    _prevTargetPosition = position;
    const float delta = Engine::Time::DeltaTime();
    // While time stands still there is no speed to divide by. The position has been stored
    // already, so a move made meanwhile does not show up later as a burst of speed.
    if (delta <= 0)
        return;
    const float wanted = _defaultFov * _velocityToFOVCurve.Evaluate(moved / delta);
    _camera->fieldOfView = Mathf::Lerp(_camera->fieldOfView, wanted, _fovSmooth);
}

Engine::Transform& GameCamera::GetTargetTransform(Character& target) {
    CharacterRagdoll* body = target.visual ? target.visual->Ragdoll() : nullptr;
    // A body on the ground is moved by its ragdoll and not by the character's own transform, so
    // the hips tell where it really lies. If the ragdoll is missing or inactive, the character's
    // transform is used even for the dead.
    const bool isLying = target.Health()->IsDead || (target.fallLogic && target.fallLogic->IsFallingRagdollActive());
    return isLying && body && body->IsActiveSelf() ? *body->Hips() : target.GetTransform();
}

GameCamera* GameCamera::Current() {
    return currentCamera->Get();
}

// Tells only whether something stands in the way, not whether the point is on the screen, which
// IsInView answers. Covers that are cut open or hidden at the moment do not count. Without a head
// the character's own position is tested.
bool GameCamera::CanSee(const Character* character, std::uint32_t layers) const {
    if (!character || AI::CharacterExtensions::IsFullyInvisible(character))
        return false;
    const Engine::Transform* head = character->visual ? character->visual->CurrentHead() : nullptr;
    return FindCovers((head ? *head : character->GetTransform()).Position(), layers).empty();
}

std::vector<Engine::SceneObject*> GameCamera::FindCovers(const Vector3& point, std::uint32_t layers,
                                                         const Engine::Transform* ownCar) const {
    const Vector3 eye = _camera->WorldPosition();
    const Vector3 way = point - eye;
    // At most this many hits are looked at along one line.
    std::array<Engine::RaycastHit, 100> hits;
    const std::size_t count =
        Engine::Physics::RaycastAll(eye, way, hits, way.Magnitude(), {layers, Engine::TriggerQuery::Ignore});
    // What reaches over the edge is drawn whole, and so may hide him also where it stands at the outer wall.
    const auto towardsEdge = [](float at, float from, float edge, float min, float max) {
        // Moves a hit towards the edge, but not out of the solid. With the eye at 0, the edge at 5
        // and a wall from 4 to 8, a hit at 4 becomes 5; if the wall ended at 4.5, it would become
        // 4.5. Where eye and edge agree on an axis, the hit stays as it is.
        return from < edge ? std::max(at, std::min(edge, max)) : from > edge ? std::min(at, std::max(edge, min)) : at;
    };
    const auto isOpen = [&](Vector3 place, const Engine::Bounds& solid) {
        if (const auto& edge = _camera->opening.edge) {
            place.x = towardsEdge(place.x, eye.x, edge->x, solid.min.x, solid.max.x);
            place.z = towardsEdge(place.z, eye.z, edge->z, solid.min.z, solid.max.z);
        }
        return _camera->opening.Contains(place, eye);
    };
    const auto isHidden = [&](const Engine::SceneObject& object) {
        return std::ranges::any_of(_landmarks, [&](const auto& each) {
            return each.second && each.first && &each.first->GetSceneObject() == &object;
        });
    };
    std::vector<Engine::SceneObject*> covers;
    for (const Engine::RaycastHit& hit : std::span(hits).first(count)) {
        // Colliders of one rigidbody count as one object, so that it is opened as a whole. The
        // same object may still be listed more than once, which the users of the list have to
        // bear.
        Engine::SceneObject& cover = hit.rigidbody ? hit.rigidbody->GetSceneObject() : hit.collider->GetSceneObject();
        if ((!ownCar || !hit.collider->GetTransform().IsChildOf(*ownCar)) &&
            !isOpen(hit.point, hit.collider->GetBounds()) && !isHidden(cover) &&
            !hit.collider->GetSceneObject().GetComponentInParent<IgnoreRaycastTag>())
            covers.push_back(&cover);
    }
    // Landmarks are also tested by their own shape, apart from the colliders hit by the ray, so
    // one may be listed twice.
    for (const auto& [landmark, isGone] : _landmarks)
        if (const auto entry =
                landmark && !isGone && landmark->IsAbove() ? landmark->FindEntry(eye, point) : std::nullopt;
            entry && !isOpen(*entry, landmark->GetBounds()))
            covers.push_back(&landmark->GetSceneObject());
    return covers;
}

// In which he sits, also while he gets in or out, or which he carries in the air.
static const Engine::Transform* OwnCar(const Character& character) {
    if (const Controllable* seat = character.CurrentControllable())
        return seat->Root();
    // Later finds replace earlier ones: the second ability goes before the first, and a pulling
    // gravity gun before both.
    const GravityTarget* held = nullptr;
    for (const CharacterLogic::AbilityLogic* slot : {character.firstAbility, character.secondAbility})
        if (const auto* lifter = slot ? dynamic_cast<const HeavyLifterAbility*>(slot->Ability()) : nullptr;
            lifter && lifter->syncData.isActive)
            held = &lifter->gravityData;
    if (const auto* gun = dynamic_cast<const GravityGunWeapon*>(character.weapon->ActiveWeapon());
        gun && gun->gravityData.state == GravityGunWeapon::PullingState::Pulling)
        held = &gun->gravityData;
    return held && held->HasTarget() ? &held->identity->GetTransform() : nullptr;
}

void GameCamera::UpdateOpening(Character* target, bool immediately) {
    constexpr std::uint32_t walls = 1;
    constexpr float hip = 0.7f, knee = 0.6f; // metres
    constexpr float close = 0.6f;            // as a share of the way to him
    constexpr float shoulder = 0.4f;         // metres on either side of him
    Engine::Picture::Opening& opening = _camera->opening;
    // Looked up only here, since searching the scene in each call would be costly. A border or
    // landmark that appears later stays unknown until the next immediate call.
    if (immediately) {
        _border = Engine::Scenes::FindObject<Border>();
        _landmarks.clear();
        for (Landmark* landmark : Engine::Scenes::FindObjects<Landmark>())
            _landmarks.emplace_back(landmark, false);
    }
    // What he steers from afar is watched instead of him: a drone, and what it hovers over.
    const DrivenObject* steered = target ? SteeredBy(*target) : nullptr;
    const Drone* drone = target ? DroneOf(*target) : nullptr;
    // While something is steered, this is the point that UpdateFollowedPoint left, for a drone the
    // ground below it.
    const Vector3 feet = target && !steered ? GetTargetTransform(*target).Position() : _prevPosition;
    const Vector3 middle = drone && !drone->IsDead() ? drone->VisualInstance().Position() : feet + Vector3::Up() * hip;
    // Slightly below the point that is tested: with the feet at 2, the opening begins at 2.6 and
    // the line of sight ends at 2.7.
    opening.bottom = feet.y + knee;
    const Engine::Transform* car = steered ? &steered->GetTransform() : target ? OwnCar(*target) : nullptr;
    opening.edge = FindEdgeBeforeCamera(car);
    // The old covers are taken out before the search. Otherwise FindCovers would find the walls
    // already open, report nothing, and they would close again although he is still behind them.
    // The old state is kept in seen for HideLandmarks.
    const Engine::Picture::Opening seen{
        .covers = std::exchange(opening.covers, {}), .edge = opening.edge, .bottom = opening.bottom};
    // For the same reason no landmark may count as hidden during the search, or a hidden one would
    // no longer be found and would come back.
    for (auto& [landmark, isHidden] : _landmarks)
        isHidden = false;

    std::vector<Engine::SceneObject*> covers;
    const auto isCovered = [&](const Vector3& point) {
        const std::vector<Engine::SceneObject*> found = FindCovers(point, walls, car);
        covers.insert(covers.end(), found.begin(), found.end());
        return !found.empty();
    };
    // The sides are searched only once his middle is covered, so a wall that merely touches a
    // shoulder opens nothing. When he is hidden, they add the neighbouring pieces, and the gap
    // does not end right beside him.
    if (target && isCovered(middle))
        for (const float aside : {-shoulder, shoulder})
            isCovered(middle + _camera->GetTransform().Right() * aside);
    // Landmarks come first, because those that are hidden whole are taken off the list and must
    // not be cut open as well.
    HideLandmarks(covers, close * Vector3::Distance(_camera->WorldPosition(), middle), seen, immediately);
    OpenCovers(covers, immediately);
}

// What hangs close before the camera would be larger than he is, also where it hides others only.
void GameCamera::HideLandmarks(std::vector<Engine::SceneObject*>& covers, float room,
                               const Engine::Picture::Opening& opening, bool immediately) {
    const Vector3 eye = _camera->WorldPosition();
    // A share of the whole change, which therefore takes _openingTime seconds: at 0.5 seconds, a
    // frame of 0.02 moves it by 0.04.
    const float step = immediately ? 1 : Engine::Time::UnscaledDeltaTime() / _openingTime;
    for (auto& [landmark, isHidden] : _landmarks) {
        if (!landmark)
            continue;
        const Engine::Bounds bounds = landmark->GetBounds();
        // The point of the box closest to the eye. From inside the box it is the eye itself, and
        // the distance is 0.
        const Vector3 nearest(std::clamp(eye.x, bounds.min.x, bounds.max.x),
                              std::clamp(eye.y, bounds.min.y, bounds.max.y),
                              std::clamp(eye.z, bounds.min.z, bounds.max.z));
        // Whoever walks beside it sees it come back only once he has left it.
        constexpr float more = 1.25f;
        // With the camera 20 metres from him, room is 12. A landmark begins to vanish nearer than
        // that and returns only beyond 15.
        const float reach = landmark->Shown() < 1 ? room * more : room;
        // The order of the tests matters: a landmark that is not above stays in covers and is
        // opened like a wall. The erase takes out repeated entries too.
        isHidden = landmark->IsAbove() &&
                   (std::erase(covers, &landmark->GetSceneObject()) > 0 || Vector3::Distance(eye, nearest) < reach);
        const bool isCutAway =
            opening.Contains((bounds.min + bounds.max) / 2, eye); // with what it stands on or hangs at
        // What is cut away is not seen, so it may change at once instead of fading.
        landmark->Show(Mathf::MoveTowards(landmark->Shown(), isHidden ? 0 : 1, isCutAway ? 1 : step));
    }
}

// Whoever walks along a wall is hidden by it again and again, and it would flicker if it closed at once.
void GameCamera::OpenCovers(const std::vector<Engine::SceneObject*>& covers, bool immediately) {
    constexpr float patience = 0.6f; // seconds
    constexpr float trim = 0.75f;    // metres by which what hangs on a wall stands out
    for (Engine::SceneObject* cover : covers) {
        // One entry for each object, however often it was found. Each find sets its patience back
        // to the full time.
        auto known = std::ranges::find(_openCovers, cover, [](const OpenCover& open) { return open.object.Get(); });
        if (known == _openCovers.end())
            known = _openCovers.insert(known, {.object = cover});
        known->rest = patience;
    }
    const float time = Engine::Time::UnscaledDeltaTime();
    for (OpenCover& cover : _openCovers) {
        // Stays open while it is found, and for up to 0.6 seconds after the last find. An
        // immediate call drops the patience, so nothing from the former view lingers.
        const bool isOpened = std::ranges::count(covers, cover.object.Get()) > 0 || (!immediately && cover.rest > 0);
        cover.share = Mathf::MoveTowards(cover.share, isOpened ? 1 : 0, immediately ? 1 : time / _openingTime);
        cover.rest -= time;
    }
    // Objects that are gone must leave the list before the loop below reaches through their
    // references.
    std::erase_if(_openCovers, [](const OpenCover& cover) { return !cover.object || cover.share <= 0; });
    // Bounds are taken anew each time, so the opening follows a cover that moves. One without
    // solid colliders stays in the list but opens nothing.
    for (const OpenCover& cover : _openCovers)
        if (const auto bounds = SolidBounds(*cover.object))
            _camera->opening.covers.push_back({Engine::Rect::FromCorners({bounds->min.x - trim, bounds->min.z - trim},
                                                                         {bounds->max.x + trim, bounds->max.z + trim}),
                                               cover.share, UpperSide(*cover.object)});
}

std::optional<Vector3> GameCamera::FindEdgeBeforeCamera(const Engine::Transform* ownCar) const {
    constexpr float wall = 1.7f; // metres, with the lamps that stand at it
    constexpr float room = 1.2f; // so much of it is free where none stands
    if (!_border)
        return {};
    const Vector3 middle = _border->WorldPosition();
    // The border's scale is its full size, so half of it less the wall is the reach of the free
    // space: a scale of 43.4 leaves 20 metres on either side.
    const Vector3 half = _border->GetTransform().LossyScale() / 2 - Vector3(wall, wall, wall);
    Engine::Bounds shown{middle - half, middle + half};
    // His own car may stand out over this space, and is taken in so that the edge does not cut
    // through it.
    if (const auto car = ownCar ? SolidBounds(ownCar->GetSceneObject()) : std::nullopt)
        shown = shown.Merged(*car);
    const Vector3 eye = _camera->WorldPosition();
    // From within, also close beside it, the wall is seen as it is.
    const auto behindWall = [](float at, float min, float max) {
        // With a limit at -20, an eye at -21 stays where it is, since it is still within 1.2
        // metres; one at -25 is moved to -20.
        return at > min - room && at < max + room ? at : std::clamp(at, min, max);
    };
    const Vector3 place{behindWall(eye.x, shown.min.x, shown.max.x), eye.y,
                        behindWall(eye.z, shown.min.z, shown.max.z)};
    // An eye that was not moved on either axis needs no edge.
    if (place == eye)
        return {};
    return place;
}

bool GameCamera::IsInView(const Vector3& point) const {
    const Engine::Transform& eye = _camera->GetTransform();
    const auto& screen = Engine::Device::Info();
    // Points behind the camera may also project into the range from 0 to 1, which is why the
    // product with the forward direction is tested as well.
    const Engine::Vector2 seen = _camera->WorldToViewportPoint(point, static_cast<float>(screen.screenWidth) /
                                                                          static_cast<float>(screen.screenHeight));
    return Vector3::Dot(eye.Forward(), point - eye.Position()) >= 0 && seen.x >= 0 && seen.x <= 1 && seen.y >= 0 &&
           seen.y <= 1;
}

void GameCamera::UpdatePosition(Character& target, bool immediately) {
    const float step = Engine::Time::UnscaledDeltaTime();
    // Others turn as they are seen to turn; the player's own view turns as he wants it to.
    const BattleManager* battle = BattleManager::Instance();
    const Controllable* controllable = target.CurrentControllable();
    // While he gets in or out, the current controllable is not yet, or no longer, the one he is
    // inside; the view then follows the turning that is seen instead of the input.
    const bool isOwn = isTurnedBySpectator || (battle && battle->LocalCharacter() == &target &&
                                               (!controllable || controllable == target.InsideControllable()));
    const Drone* drone = DroneOf(target);
    const Engine::Transform& seen = drone ? drone->VisualInstance() : GetTargetTransform(target);
    // A spectator turns it on from where it looks.
    if (isTurnedBySpectator && _turnedAround != &target)
        target.input->SetDirection((immediately ? seen : *_targetHolder).Rotation().Yaw());
    // Cleared when no spectator turns the view, so that the next time starts from the current view
    // again.
    _turnedAround = isTurnedBySpectator ? &target : nullptr;
    float direction = isOwn ? target.input->Direction() : seen.Rotation().Yaw();
    // Angles are smoothed the short way round: from 350 to 10 degrees it turns by 20, not by 340.
    // The unscaled step keeps the camera moving at its usual pace when the game's time is slowed.
    if (!immediately)
        direction = Mathf::SmoothDampAngle(
            _targetHolder->Rotation().Yaw(), direction, _directionVelocity, _directionSmoothTime,
            controllable ? static_cast<float>(controllable->CameraDirectionMaxSpeed()) : _directionMaxSpeed, step);
    _targetHolder->SetRotation(Quaternion::Euler(0, direction, 0));
    UpdateFollowedPoint(target, immediately);

    const ZoomParams& zoom = controllable && controllable->CameraZoomParams().enabled ? controllable->CameraZoomParams()
                                                                                      : _defaultZoomParams;
    float heigth = zoom.heigth, slope = zoom.slope, offset = zoom.offset;
    if (AbstractWeapon* weapon = target.weapon->ActiveWeapon()) {
        // The factors multiply: a height of 10 with factors of 1.2, 1 and 1.5 becomes 18. Slope
        // and offset have just one factor each, from the settings.
        heigth *= weapon->Modificators().values.CameraHeightMult * weapon->CameraHeightMult();
        if (const AbstractWeaponSettings* settings = weapon->GetSettings(&target)) {
            heigth *= settings->CameraHeightMult();
            slope *= settings->CameraSlopeMult();
            offset *= settings->CameraOffsetMult();
        }
    }
    if (!immediately) {
        // The start of each smoothing is read back from the holders, so anything else that moves
        // them changes where the next step begins.
        slope = Mathf::SmoothDampAngle(_offsetHolder->LocalRotation().EulerAngles().x, slope, _slopeVelocity,
                                       _slopeSmoothTime, _slopeMaxSpeed, step);
        heigth = Mathf::SmoothDamp(_cameraHolder->LocalPosition().z, heigth, _heigthVelocity, _heigthSmoothTime,
                                   _heigthMaxSpeed, step);
        offset = Mathf::SmoothDamp(_offsetHolder->LocalPosition().z, offset, _offsetVelocity, _offsetSmoothTime,
                                   _offsetMaxSpeed, step);
    }
    _offsetHolder->SetLocalRotation(Quaternion::Euler(slope, 0, 0));
    _cameraHolder->SetLocalPosition({0, 0, heigth});
    _offsetHolder->SetLocalPosition({0, 0, offset});
}

void GameCamera::UpdateFollowedPoint(Character& target, bool immediately) {
    constexpr float deepest = 10; // metres below a drone
    const float step = Engine::Time::UnscaledDeltaTime();
    const DrivenObject* steered = SteeredBy(target);
    if (steered && steered->IsDead())
        return; // where it ended, he looks on for a moment
    if (const auto* drone = dynamic_cast<const Drone*>(steered)) {
        const Vector3 place = drone->VisualInstance().Position();
        const auto ground =
            Engine::Physics::BoxCast(place, _cameraCastHalfExt, GetTransform().Rotation(), -Vector3::Up(), deepest,
                                     {~_ignoreCastLayers, Engine::TriggerQuery::Ignore});
        // If nothing is hit within the depth, the ground is taken to be at height 0. Only the
        // height is smoothed, so that steps and roofs below the drone do not make the view jump;
        // sideways it follows exactly.
        const float height = ground ? ground->point.y : 0;
        _prevPosition = {place.x,
                         immediately ? height
                                     : Mathf::SmoothDamp(_prevPosition.y, height, _prevPosVelocity, _droneSmoothTime,
                                                         Engine::Physics::Endless, step),
                         place.z};
        // Needed because _followed is left alone here: back at the same character it would look
        // unchanged, and the glide would not start.
        _isAway = true;
        return;
    }
    const Engine::Transform& followed = steered ? steered->GetTransform() : GetTargetTransform(target);
    const Vector3 place = followed.Position();
    // From a drone back to him, and from his feet to his body when he falls, it glides.
    constexpr float tall = 2; // metres
    // Both exchanges have to run in each call, so they stand before the conditions, which may stop
    // early.
    const bool wasAway = std::exchange(_isAway, false), isOther = std::exchange(_followed, &followed) != &followed;
    // Hips 0.9 metres from the feet are reached in a glide, another character 15 metres away in a
    // jump. From a drone it glides over the same 15 metres, because wasAway rules out the jump.
    if (immediately || (isOther && !wasAway && Vector3::Distance(_prevPosition, place) > tall))
        _wayBack = _drivenObjectDeathSmoothVelocity = {};
    else if (wasAway || isOther)
        _wayBack = _prevPosition - place;
    // Only the remaining distance is smoothed, not the place itself. Right after a change place +
    // _wayBack is the old point, and once _wayBack is 0 the camera follows without lag, however
    // fast he runs.
    for (float Vector3::* axis : {&Vector3::x, &Vector3::y, &Vector3::z})
        _wayBack.*axis = Mathf::SmoothDamp(_wayBack.*axis, 0, _drivenObjectDeathSmoothVelocity.*axis,
                                           _droneDeathSmoothTime, _droneDeathSmoothMaxSpeed, step);
    _prevPosition = place + _wayBack;
    // The next drone starts smoothing its height from rest.
    _prevPosVelocity = 0;
}

void GameCamera::UpdateShake() {
    if (!_isShaking) {
        _shakeOffset = {};
        return;
    }
    _shakeTimer += Engine::Time::DeltaTime();
    // Also catches a shake of length 0, which a source out of reach produces, before it is divided
    // by. The last offset stands until the next call clears it.
    if (_shakeTime <= _shakeTimer) {
        _isShaking = false;
        return;
    }
    const float time = _shakeTimer / _shakeTime;
    // Without curves the shake fades evenly, to half its strength at half its time.
    const float amplitude = _customShakeCurve ? _customShakeCurve->Evaluate(time) : 1 - time;
    const float phase = _customShakePeriodCurve ? _customShakePeriodCurve->Evaluate(time) : time;
    const auto along = [&](float random, float period, float most) {
        // The random angle sets where each axis starts in its swing, so two shakes do not look
        // alike. Over an even phase the period is the whole turn in radians: 31.4 gives about five
        // swings.
        return amplitude * std::sin(random + phase * period) * most * _shakePower;
    };
    _shakeOffset = {along(_shakeRandom.x, _shakePeriod.x, _shakeAmplitude.x),
                    along(_shakeRandom.y, _shakePeriod.y, _shakeAmplitude.y),
                    along(_shakeRandom.z, _shakePeriod.z, _shakeAmplitude.z)};
}

Vector3 GameCamera::FollowedPoint() const {
    return _targetHolder->Position();
}

void GameCamera::Shake(const Vector3& shakeSourcePosition, float power, float timeMul,
                       const Engine::AnimationCurve* ampCurve, const Engine::AnimationCurve* periodCurve) {
    // A new shake replaces a running one; they do not add up.
    _isShaking = true;
    _customShakeCurve.reset();
    _customShakePeriodCurve.reset();
    // The curves count only as a pair; with one of them missing, both defaults apply.
    if (ampCurve && periodCurve) {
        _customShakeCurve = *ampCurve;
        _customShakePeriodCurve = *periodCurve;
    }
    const float distance = Vector3::Distance(FollowedPoint(), shakeSourcePosition);
    // With a reach of 40 metres, a source 10 metres away gives 0.75, and from 40 metres on it is
    // 0.
    const float closeness = Mathf::Clamp01(1 - distance / _maxShakeDistance);
    Engine::Random& random = Engine::Random::Looks();
    constexpr float turn = 2 * std::numbers::pi_v<float>;
    _shakeRandom = {random.Range(0.0f, turn), random.Range(0.0f, turn), random.Range(0.0f, turn)};
    _shakeTime = closeness * power * random.Range(_minShakeTime, _maxShakeTime) * timeMul;
    _shakeTimer = 0;
    // Distance shortens a shake but does not weaken it below 1. At closeness 0.75, power 1 gives
    // strength 1 for 0.75 of the time, and power 2 gives 1.5 for both.
    _shakePower = std::max(1.0f, closeness * power);
}

void GameCamera::OverrideSnow(const Engine::SceneObject* snow) {
    if (!snow) {
        Engine::Log::Error("Snow override failed: new snow is NULL");
        return;
    }
    // Created before the reset, since the snow it takes its place, parent and state from may be an
    // earlier override, which the reset destroys.
    Engine::SceneObject* replacement = nullptr;
    if (_currentSnow) {
        const Engine::Transform& place = _currentSnow->GetTransform();
        replacement = &Engine::Instantiate(*snow, place.Position(), place.Rotation(), place.GetParent());
        replacement->SetActive(_currentSnow->IsActiveSelf());
    } else {
        replacement = &Engine::Instantiate(*snow, &GetTransform());
    }
    ResetSnowOverride();
    // After the reset this is the camera's own snow, which must not fall together with the new
    // one.
    if (_currentSnow)
        _currentSnow->SetActive(false);
    _currentSnow = replacement;
    _isSnowOverridden = true;
}

void GameCamera::ApplyDefaultSettings() {
    ResetSnowOverride();
    ResetEffects();
    for (Engine::SceneObject* weather : {Snow(), Rain()}) // it need not fall while the player is in the menus
        if (weather)
            weather->SetActive(false);
}

void GameCamera::ResetEffects() {
    // The offset itself is cleared by the next UpdateShake.
    _isShaking = false;
    if (auto* effects = GetComponent<ScreenEffects>())
        effects->Reset();
}

void GameCamera::ResetSnowOverride() {
    if (_isSnowOverridden) {
        // The camera's own snow takes over where the override was and whether it was falling, so
        // the change back does not show. This has to happen before the override is destroyed.
        if (_snow) {
            _snow->SetActive(_currentSnow->IsActiveSelf());
            _snow->GetTransform().SetPosition(_currentSnow->WorldPosition());
            _snow->GetTransform().SetRotation(_currentSnow->GetTransform().Rotation());
        }
        Engine::Destroy(_currentSnow);
    }
    // Null if the camera has no snow of its own. Without an override nothing changes, so it may be
    // called at any time after Init.
    _currentSnow = _snow;
    _isSnowOverridden = false;
}

} // namespace Game
