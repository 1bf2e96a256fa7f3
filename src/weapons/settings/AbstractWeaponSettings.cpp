/*
 * Holds the multipliers a weapon puts on its character, and blends, multiplies and resets them.
 * The base class goes through one table of members for all three operations; each derived class
 * calls the base first and then treats its own fields. Lerp replaces values with a mix of two
 * settings, while Mult scales the present ones, so repeated calls of Mult add up. The derived
 * versions cast their arguments unchecked: settings may only be combined with others of the same
 * class.
 */
#include "weapons/settings/AbstractWeaponSettings.h"

#include "engine/scene/MayBeMissing.h"

#include <cmath>

namespace Game {

namespace Mathf = Engine::Mathf;
using Settings = AbstractWeaponSettings;

REFLECT(AbstractWeaponSettings, Engine::Component, FIELD(aimSettings, Engine::MayBeMissing), FIELD(_runSpeedMult),
        FIELD(_aimedRunSpeedMult), FIELD(_runBackSpeedMult), FIELD(_aimedRunBackSpeedMult), FIELD(_strafeSpeedMult),
        FIELD(_aimedStrafeSpeedMult), FIELD(_turnSpeedMult), FIELD(_aimTurnSpeedMult), FIELD(_fireRateMult),
        FIELD(_fireLockTime), FIELD(_cameraHeightMult), FIELD(_cameraSlopeMult), FIELD(_cameraOffsetMult))
REFLECT(MeleeWeaponSettings, AbstractWeaponSettings, FIELD(viewCone))
REFLECT(ProjectileWeaponSettings, AbstractWeaponSettings, FIELD(_fireConeHorizontalAngleMult),
        FIELD(_fireConeVerticalAngleMult), FIELD(bulletDamageMult))
REFLECT(MissileWeaponSettings, AbstractWeaponSettings, FIELD(throwStartPoint), FIELD(throwStartRotation),
        FIELD(throwForce), FIELD(throwTorque), FIELD(delay))

std::span<const Settings::Member> Settings::Values() {
    // Resetting, blending and multiplying all go through this table. A new Value in the base class
    // has to be added here, or the three pass it by.
    static constexpr Member values[] = {
        &Settings::_runSpeedMult,          &Settings::_aimedRunSpeedMult, &Settings::_runBackSpeedMult,
        &Settings::_aimedRunBackSpeedMult, &Settings::_strafeSpeedMult,   &Settings::_aimedStrafeSpeedMult,
        &Settings::_turnSpeedMult,         &Settings::_aimTurnSpeedMult,  &Settings::_fireRateMult,
        &Settings::_fireLockTime,          &Settings::_cameraHeightMult,  &Settings::_cameraSlopeMult,
        &Settings::_cameraOffsetMult};
    return values;
}

void Settings::ResetModifiedValues() {
    if (aimSettings)
        aimSettings->ResetModifiedValues();
    for (const Member value : Values())
        (this->*value).Reset();
}

void Settings::Lerp(const Settings& a, const Settings& b, float t) {
    // If this one has aim settings, both others need them too; Mult does without.
    if (aimSettings)
        aimSettings->Lerp(*a.aimSettings, *b.aimSettings, t);
    // Each member is read from both sources before it is written, so this object may itself be a
    // or b.
    for (const Member value : Values())
        LerpValue(this->*value, a.*value, b.*value, t);
}

void Settings::Mult(const Settings& a, float t) {
    if (aimSettings && a.aimSettings)
        aimSettings->Mult(*a.aimSettings, t);
    // The other's value is first drawn towards 1: a factor of 1.4 at t 0.5 counts as 1.2 and turns
    // 0.8 into 0.96. At t 0 nothing changes.
    for (const Member value : Values())
        MultValue(this->*value, a.*value, t);
}

void MeleeWeaponSettings::ResetModifiedValues() {
    Settings::ResetModifiedValues();
    // The cone isn't optional here, unlike the aim settings; all three methods use it unchecked.
    viewCone->ResetModifiedValues();
}

void MeleeWeaponSettings::Lerp(const Settings& a, const Settings& b, float t) {
    Settings::Lerp(a, b, t);
    viewCone->Lerp(*static_cast<const MeleeWeaponSettings&>(a).viewCone,
                   *static_cast<const MeleeWeaponSettings&>(b).viewCone, t);
}

void MeleeWeaponSettings::Mult(const Settings& a, float t) {
    Settings::Mult(a, t);
    viewCone->Mult(*static_cast<const MeleeWeaponSettings&>(a).viewCone, t);
}

void ProjectileWeaponSettings::ResetModifiedValues() {
    Settings::ResetModifiedValues();
    _fireConeHorizontalAngleMult.Reset();
    _fireConeVerticalAngleMult.Reset();
}

void ProjectileWeaponSettings::Lerp(const Settings& a, const Settings& b, float t) {
    Settings::Lerp(a, b, t);
    const auto& from = static_cast<const ProjectileWeaponSettings&>(a);
    const auto& to = static_cast<const ProjectileWeaponSettings&>(b);
    LerpValue(_fireConeHorizontalAngleMult, from._fireConeHorizontalAngleMult, to._fireConeHorizontalAngleMult, t);
    LerpValue(_fireConeVerticalAngleMult, from._fireConeVerticalAngleMult, to._fireConeVerticalAngleMult, t);
    bulletDamageMult = Mathf::Lerp(from.bulletDamageMult, to.bulletDamageMult, t);
}

void ProjectileWeaponSettings::Mult(const Settings& a, float t) {
    Settings::Mult(a, t);
    const auto& other = static_cast<const ProjectileWeaponSettings&>(a);
    MultValue(_fireConeHorizontalAngleMult, other._fireConeHorizontalAngleMult, t);
    MultValue(_fireConeVerticalAngleMult, other._fireConeVerticalAngleMult, t);
    // Another's 2 at t 0.25 multiplies the damage by 1.25.
    bulletDamageMult *= Mathf::Lerp(1, other.bulletDamageMult, t);
}

void MissileWeaponSettings::Lerp(const Settings& a, const Settings& b, float t) {
    Settings::Lerp(a, b, t);
    const auto& from = static_cast<const MissileWeaponSettings&>(a);
    const auto& to = static_cast<const MissileWeaponSettings&>(b);
    for (const auto value : {&MissileWeaponSettings::throwStartPoint, &MissileWeaponSettings::throwStartRotation,
                             &MissileWeaponSettings::throwForce, &MissileWeaponSettings::throwTorque})
        this->*value = Engine::Vector3::Lerp(from.*value, to.*value, t);
    delay = Mathf::Lerp(from.delay, to.delay, t);
}

void MissileWeaponSettings::Mult(const Settings& a, float t) {
    Settings::Mult(a, t);
    const auto& other = static_cast<const MissileWeaponSettings&>(a);
    // Each axis is drawn from 1 towards the other's factor: (1, 1, 2) at t 0.5 becomes (1, 1,
    // 1.5), so only z grows. Start point and rotation are a place and a direction, not amounts,
    // and stay as they are.
    const auto share = [t](const Engine::Vector3& mult) {
        return Engine::Vector3::Lerp(Engine::Vector3::One(), mult, t);
    };
    throwForce = Engine::Vector3::Scale(throwForce, share(other.throwForce));
    throwTorque = Engine::Vector3::Scale(throwTorque, share(other.throwTorque));
    delay *= Mathf::Lerp(1, other.delay, t);
}

void ProjectileWeaponSettings::ApplySmartAccuracyMult(const Utils::EllipticCone* fireCone, float accuracyMult) {
    // Zero or less would mean a division by zero or the root of a negative number.
    if (!fireCone || accuracyMult <= 0)
        return;
    const auto narrow = [&](Value& mult, float angle) {
        // Starts from the angle as already modified, so earlier multipliers still count.
        const float now = angle * mult;
        if (now <= 0)
            return;
        // A cone's cross-section grows with the product of both tangents, so dividing each by the
        // root divides the area by accuracyMult. At 4, 45 degrees has its tangent halved and
        // becomes about 26.6; a value below 1 widens the cone.
        const float narrowed = std::atan(std::abs(std::tan(now * Mathf::DegToRad)) / std::sqrt(accuracyMult));
        // The cone itself is only read. Its multiplier is scaled by new over old angle, here 26.6
        // / 45 or about 0.59.
        mult.SetActualValue(mult * (narrowed * Mathf::RadToDeg / now));
    };
    narrow(_fireConeHorizontalAngleMult, fireCone->HorizontalAngle());
    narrow(_fireConeVerticalAngleMult, fireCone->VerticalAngle());
}

} // namespace Game
