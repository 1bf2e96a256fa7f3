/*
 * Blends and scales how a weapon aims: its view cones, turning speeds and times. Lerp overwrites
 * the numbers with a mix of two settings, whereas Mult reads the other object's numbers as
 * factors, not as degrees or seconds. The flags hasSecondViewCone and ignoreRaycast are never
 * mixed; each object keeps its own. The cones are separate objects changed in place, and viewCone
 * must be set before any of the methods that use it.
 */
#include "weapons/settings/AimWeaponSettings.h"

#include "engine/scene/MayBeMissing.h"

namespace Game {

namespace Mathf = Engine::Mathf;

REFLECT(AimWeaponSettings::AimSetting, Engine::NoBase, FIELD(angularSpeed), FIELD(shootThreshold))
REFLECT(AimWeaponSettings, Engine::Component, FIELD(viewCone), FIELD(hasSecondViewCone),
        FIELD(secondViewCone, Engine::MayBeMissing), FIELD(verticalAim), FIELD(horizontalAim), FIELD(aimEnableTime),
        FIELD(aimDisableTime), FIELD(aimDisableDelay), FIELD(ignoreRaycast), FIELD(_aimedWaitTime),
        FIELD(shootWithoutTargetTime))

void AimWeaponSettings::AimSetting::Lerp(const AimSetting& a, const AimSetting& b, float t) {
    angularSpeed = Mathf::Lerp(a.angularSpeed, b.angularSpeed, t);
    shootThreshold = Mathf::Lerp(a.shootThreshold, b.shootThreshold, t);
}

void AimWeaponSettings::AimSetting::Mult(const AimSetting& a, float t) {
    // The other's speed is a factor here: 1.5 at t 0.5 counts as 1.25 and makes 150 of 120.
    // Settings meant for Mult need 1 where nothing should change; the default 120 would multiply
    // by up to 120.
    angularSpeed *= Mathf::Lerp(1, a.angularSpeed, t);
    shootThreshold *= Mathf::Lerp(1, a.shootThreshold, t);
}

void AimWeaponSettings::Lerp(const AimWeaponSettings& a, const AimWeaponSettings& b, float t) {
    viewCone->Lerp(*a.viewCone, *b.viewCone, t);
    // The second cones are mixed only if all three have one; otherwise this one keeps its own. The
    // flag decides, so where it is set the pointer must be too.
    if (hasSecondViewCone && a.hasSecondViewCone && b.hasSecondViewCone)
        secondViewCone->Lerp(*a.secondViewCone, *b.secondViewCone, t);
    verticalAim.Lerp(a.verticalAim, b.verticalAim, t);
    horizontalAim.Lerp(a.horizontalAim, b.horizontalAim, t);
    aimEnableTime = Mathf::Lerp(a.aimEnableTime, b.aimEnableTime, t);
    aimDisableTime = Mathf::Lerp(a.aimDisableTime, b.aimDisableTime, t);
    aimDisableDelay = Mathf::Lerp(a.aimDisableDelay, b.aimDisableDelay, t);
    // Set as an actual value, so that ResetModifiedValues can undo it.
    SetAimedWaitTime(Mathf::Lerp(a.AimedWaitTime(), b.AimedWaitTime(), t));
    shootWithoutTargetTime = Mathf::Lerp(a.shootWithoutTargetTime, b.shootWithoutTargetTime, t);
}

void AimWeaponSettings::Mult(const AimWeaponSettings& a, float t) {
    viewCone->Mult(*a.viewCone, t);
    if (hasSecondViewCone && a.hasSecondViewCone)
        secondViewCone->Mult(*a.secondViewCone, t);
    verticalAim.Mult(a.verticalAim, t);
    horizontalAim.Mult(a.horizontalAim, t);
    aimEnableTime *= Mathf::Lerp(1, a.aimEnableTime, t);
    aimDisableTime *= Mathf::Lerp(1, a.aimDisableTime, t);
    aimDisableDelay *= Mathf::Lerp(1, a.aimDisableDelay, t);
    SetAimedWaitTime(AimedWaitTime() * Mathf::Lerp(1, a.AimedWaitTime(), t));
    shootWithoutTargetTime *= Mathf::Lerp(1, a.shootWithoutTargetTime, t);
}

void AimWeaponSettings::MultViewConeHorizontalAngle(float mult) {
    // Scales the present angle, so calls add up: 0.5 twice leaves a quarter.
    ForEachViewCone([&](Utils::EllipticCone& cone) { cone.SetHorizontalAngle(cone.HorizontalAngle() * mult); });
}

void AimWeaponSettings::MultViewConeHorizontalFlatness(float mult) {
    ForEachViewCone([&](Utils::EllipticCone& cone) { cone.SetHorizontalFlatness(cone.HorizontalFlatness() * mult); });
}

void AimWeaponSettings::MultViewConeHeight(float mult) {
    ForEachViewCone([&](Utils::EllipticCone& cone) { cone.MultHeight(mult); });
}

void AimWeaponSettings::ResetModifiedValues() {
    _aimedWaitTime.Reset();
    viewCone->ResetModifiedValues();
    // Goes by the pointer and not by the flag, so a second cone is reset even while it is switched
    // off.
    if (secondViewCone)
        secondViewCone->ResetModifiedValues();
}

} // namespace Game
