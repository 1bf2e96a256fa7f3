/*
 * Works out how a character holds himself and hands it to the animator as parameters. Update finds
 * the weapon in his hands, decides whether he is busy, moves the ease towards 0 or 1 and turns the
 * gaze. Hold uses the weapon found by the last Update to place its model, tilting it up where a
 * wall is in the way. The object carries values from picture to picture, so each character needs
 * his own.
 */
#include "characters/visual/Posture.h"

#include "abilities/AbstractAbility.h"
#include "battle/BattleManager.h"
#include "characters/AbilityLogic.h"
#include "characters/AnimatorLogic.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "characters/FallLogic.h"
#include "characters/controllable/PoseControllables.h"
#include "characters/weapon/AimLogic.h"
#include "characters/weapon/WeaponLogic.h"
#include "config/ids/IdExtensions.h"
#include "content/heroes/HeroData.h"
#include "content/weapons/WeaponData.h"
#include "engine/animation/Animator.h"
#include "engine/base/Random.h"
#include "engine/physics/Physics.h"
#include "engine/world/Time.h"
#include "weapons/AbstractWeapon.h"
#include "weapons/WeaponGeometry.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace Game {

using Engine::Quaternion;
using Engine::Vector3;

namespace {

constexpr int solid = 1; // the layer of walls and ground

// The one that is seen in his hands.
AbstractWeapon* FindHeld(const Character& character) {
    const CharacterLogic::WeaponLogic& weapons = *character.weapon;
    const Engine::Animator& animator = *character.Animator();
    AbstractWeapon* weapon = weapons.sync.currentMainWeapon;
    // The geometry is required here, which lets Hold use it without a test. A taunt, a seat or a
    // fall also counts as empty hands.
    if (!weapon || !weapon->Geometry() || !weapon->IsActiveInHierarchy() || weapon == weapons.SpinedWeapon() ||
        character.CurrentControllable() || animator.GetInteger("tauntType") != 0 ||
        (character.fallLogic && character.fallLogic->IsFell()))
        return nullptr;
    return weapon;
}

// Degrees to the one whom he helps up.
float FacingOf(const Character& character) {
    const Controllable* seat = character.CurrentControllable();
    if (!dynamic_cast<const HelpingCharacterContollable*>(seat))
        return 0;
    const Vector3 way = character.GetTransform().InverseTransformPoint(seat->WorldPosition());
    // Measured from straight ahead, positive to his right: one at x = 1, z = 0 gives 90 degrees,
    // and one right in front gives 0.
    return std::atan2(way.x, way.z) * Engine::Mathf::RadToDeg;
}

bool UsesAbility(const Character& character) {
    return std::ranges::any_of(std::array{character.firstAbility, character.secondAbility},
                               [](const auto* slot) { return slot && slot->Ability() && slot->Ability()->IsActive(); });
}

} // namespace

// Whatever needs him whole. He also starts when he is hurt.
bool Posture::IsBusy(const Character& character) {
    const Engine::Animator& animator = *character.Animator();
    const int health = character.Health()->GetValue();
    // The old value is swapped out before the long condition below, which may stop early, so the
    // next call compares with this one. Healing doesn't count, nor does the first call, where the
    // old value is 0.
    const bool isHurt = health < std::exchange(_health, health);
    constexpr float slow = 0.05f;
    return isHurt || !_held || animator.GetFloat("absSpeed") > slow || animator.GetFloat("aiming") != 0 ||
           character.aim->sync.aimTarget || animator.GetBool("isCrouching") || animator.GetBool("isReloading") ||
           animator.GetBool("isChangingWeapon") || animator.GetBool("isShocked") ||
           animator.GetBool("holdDynamicObject") || animator.GetBool("isMounted") || !animator.GetBool("isGrounded") ||
           UsesAbility(character);
}

void Posture::Update(const Character& character) {
    constexpr float patience = 1.6f, relaxing = 0.5f, starting = 0.12f; // seconds
    Engine::Animator& animator = *character.Animator();
    const double now = Engine::Time::Now();
    const auto seconds = static_cast<float>(now - std::exchange(_time, now));
    // This must come before IsBusy, which takes empty hands as busy.
    _held = FindHeld(character);
    // A start value of 0 means that he was never updated; he then waits out the full patience like
    // one who just stopped.
    if (IsBusy(character) || _busyAt == 0)
        _busyAt = now;
    const bool isAtEase = now - _busyAt > patience;
    // Ease comes slowly and goes fast: a picture of 0.05 seconds adds 0.1 but takes away about
    // 0.42.
    _ease = Engine::Mathf::MoveTowards(_ease, isAtEase ? 1.0f : 0.0f, seconds / (isAtEase ? relaxing : starting));
    LookAround(character, seconds);

    constexpr float walking = 0.35f;
    animator.SetInteger("stance", _held && _held->WeaponData ? _held->WeaponData->leaderPose.Value() : 0);
    const HeroData* hero = HeroIdExtensions::GetData(character.battleLogic->spawnData.hero.id);
    animator.SetInteger("hero", hero ? hero->MovesAs().Value() : 0);
    animator.SetFloat("ease", _ease);
    animator.SetFloat("facing", FacingOf(character));
    // It falls evenly with speed: 1 when standing, 0.8 at 0.07, and 0 from 0.35 on.
    animator.SetFloat("still", animator.GetBool("isCrouching")
                                   ? 0.0f
                                   : std::max(0.0f, 1 - std::abs(animator.GetFloat("absSpeed")) / walking));
}

// At a mate who is near, or anywhere ahead. Enemies are left out: nobody should give away one whom he can't see.
void Posture::LookAround(const Character& character, float seconds) {
    constexpr float near = 7, turning = 3; // metres, and metres a second on a ball of one metre
    const Engine::Transform& self = character.GetTransform();
    // This runs before the early return, so a turn once begun is finished even when he gets busy.
    // The way is a straight line between two directions, so the gaze may be shorter than 1 in the
    // middle of it.
    _gaze = Vector3::MoveTowards(_gaze, _nextGaze, turning * seconds);
    if (_ease <= 0 || Engine::Time::Now() < _gazeEnd)
        return;
    Engine::Random& random = Engine::Random::Looks();
    _gazeEnd = Engine::Time::Now() + random.Range(1.2f, 3.5f);
    // The random direction is set first and remains when no mate qualifies below; half of the time
    // no mate is looked for.
    _nextGaze = Quaternion::Euler(random.Range(-6.0f, 12.0f), random.Range(-60.0f, 60.0f), 0) * Vector3::Forward();
    if (random.Value() < 0.5f)
        return;
    float nearest = near;
    for (const Character* mate : BattleManager::Instance()->Characters()) {
        const Vector3 way = self.InverseTransformPoint(mate->WorldPosition());
        if (mate == &character || mate->Team() != character.Team() || mate->Health()->IsDead || way.z < 0 ||
            way.Magnitude() > nearest)
            continue;
        // The limit shrinks with each find, so the last one taken is the nearest.
        nearest = way.Magnitude();
        _nextGaze = way.Normalized();
    }
}

void Posture::Hold(const Character& character, const Engine::Transform& holder, const Engine::Transform& seat) {
    constexpr float steepest = 120, step = 5, turning = 500; // degrees, and degrees a second
    if (!_held)
        return;
    WeaponGeometry& model = *_held->Geometry();
    const Vector3 position = seat.LocalPosition();
    const Quaternion rotation = character.weapon->HeldTilt() * seat.LocalRotation();

    const Vector3 grip = holder.TransformPoint(position), ahead = holder.Rotation() * rotation * Vector3::Forward();
    // A ray that starts beyond a wall would miss it, and the hand may already be through. So it
    // starts back above the feet and is longer by that stretch: a grip 0.5 metres ahead with a
    // barrel of 0.8 gives a ray of 1.3.
    const Vector3 feet = character.WorldPosition();
    // From above his feet, where there is room for sure.
    const float behind = std::max(0.0f, Vector3::Dot(grip - Vector3(feet.x, grip.y, feet.z), ahead));
    const float length = model.MuzzlePosition().z * model.GetTransform().LocalScale().z;
    const auto wall = Engine::Physics::Raycast(grip - ahead * behind, ahead, behind + length,
                                               {static_cast<std::uint32_t>(solid), Engine::TriggerQuery::Ignore});
    float wanted = 0;
    const auto isInWall = [&] {
        const Vector3 barrel = holder.Rotation() * rotation * Quaternion::Euler(-wanted, 0, 0) * Vector3::Forward();
        // Negative means that the muzzle is behind the plane of the surface that was hit. Only
        // that plane is tested, without a new ray for each tilt.
        return Vector3::Dot(grip + barrel * length - wall->point, wall->normal) < 0;
    };
    // Testing the wall first keeps isInWall from reading an empty hit. With a wall 0.6 metres
    // straight ahead of the grip and a barrel of 1 metre, the muzzle is still inside at 50 degrees
    // (0.64) and clear at 55 (0.57), so 55 is wanted. At 120 the search gives up.
    while (wall && wanted < steepest && isInWall())
        wanted += step;
    // The tilt follows over time: 55 degrees take 0.11 seconds, and it sinks back the same way
    // once nothing is hit.
    _raised = Engine::Mathf::MoveTowards(_raised, wanted, turning * Engine::Time::DeltaTime());
    model.Place(*_held, position, rotation * Quaternion::Euler(-_raised, 0, 0));
}

} // namespace Game
