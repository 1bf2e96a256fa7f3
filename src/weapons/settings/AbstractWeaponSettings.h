#pragma once

#include "weapons/settings/AimWeaponSettings.h"

#include <span>

namespace Game {

// What a weapon makes of its character while that one runs, stands or crouches.
class AbstractWeaponSettings : public Engine::Component {
    REFLECTED(AbstractWeaponSettings)

public:
    using Value = Utils::Resettable<float>;

    virtual void ResetModifiedValues();
    // Takes the values between those of two others, of which it may be one.
    virtual void Lerp(const AbstractWeaponSettings& a, const AbstractWeaponSettings& b, float t);
    // Multiplies with the other's; t tells how much of them counts.
    virtual void Mult(const AbstractWeaponSettings& a, float t);

    float RunSpeedMult() const { return _runSpeedMult; }
    float AimedRunSpeedMult() const { return _aimedRunSpeedMult; }
    float RunBackSpeedMult() const { return _runBackSpeedMult; }
    float AimedRunBackSpeedMult() const { return _aimedRunBackSpeedMult; }
    float StrafeSpeedMult() const { return _strafeSpeedMult; }
    float AimedStrafeSpeedMult() const { return _aimedStrafeSpeedMult; }
    float TurnSpeedMult() const { return _turnSpeedMult; }
    float AimTurnSpeedMult() const { return _aimTurnSpeedMult; }
    float FireRateMult() const { return _fireRateMult; }
    float FireLockTime() const { return _fireLockTime; } // seconds after a shot in which the weapon stays in hand
    float CameraHeightMult() const { return _cameraHeightMult; }
    float CameraSlopeMult() const { return _cameraSlopeMult; }
    float CameraOffsetMult() const { return _cameraOffsetMult; }

    // Modificators override them until the next reset.
    Value _runSpeedMult = 1;
    Value _aimedRunSpeedMult = 1;
    Value _runBackSpeedMult = 1;
    Value _aimedRunBackSpeedMult = 1;
    Value _strafeSpeedMult = 1;
    Value _aimedStrafeSpeedMult = 1;
    Value _turnSpeedMult = 1;
    Value _aimTurnSpeedMult = 1;
    Value _fireRateMult = 1;
    Value _fireLockTime = 0;
    Value _cameraHeightMult = 1;
    Value _cameraSlopeMult = 1;
    Value _cameraOffsetMult = 1;

    AimWeaponSettings* aimSettings = nullptr;

protected:
    using Member = Value AbstractWeaponSettings::*;
    static std::span<const Member> Values();
    static void LerpValue(Value& value, float a, float b, float t) {
        value.SetActualValue(Engine::Mathf::Lerp(a, b, t));
    }
    static void MultValue(Value& value, float a, float t) {
        value.SetActualValue(value.ActualValue() * Engine::Mathf::Lerp(1, a, t));
    }
};

class MeleeWeaponSettings : public AbstractWeaponSettings {
    REFLECTED(MeleeWeaponSettings)

public:
    void ResetModifiedValues() override;
    void Lerp(const AbstractWeaponSettings& a, const AbstractWeaponSettings& b, float t) override;
    void Mult(const AbstractWeaponSettings& a, float t) override;

    Utils::EllipticCone* viewCone = nullptr; // in which hits land
};

class ProjectileWeaponSettings : public AbstractWeaponSettings {
    REFLECTED(ProjectileWeaponSettings)

public:
    void ResetModifiedValues() override;
    void Lerp(const AbstractWeaponSettings& a, const AbstractWeaponSettings& b, float t) override;
    void Mult(const AbstractWeaponSettings& a, float t) override;

    float FireConeHorizontalAngleMult() const { return _fireConeHorizontalAngleMult; }
    void SetFireConeHorizontalAngleMult(float value) { _fireConeHorizontalAngleMult.SetActualValue(value); }
    float FireConeVerticalAngleMult() const { return _fireConeVerticalAngleMult; }
    void SetFireConeVerticalAngleMult(float value) { _fireConeVerticalAngleMult.SetActualValue(value); }
    // Narrows the cone so that that much less area is left.
    void ApplySmartAccuracyMult(const Utils::EllipticCone* fireCone, float accuracyMult);

    float bulletDamageMult = 1;

private:
    Value _fireConeHorizontalAngleMult = 1;
    Value _fireConeVerticalAngleMult = 1;
};

class MissileWeaponSettings : public AbstractWeaponSettings {
    REFLECTED(MissileWeaponSettings)

public:
    void Lerp(const AbstractWeaponSettings& a, const AbstractWeaponSettings& b, float t) override;
    void Mult(const AbstractWeaponSettings& a, float t) override;

    // In the space of who throws.
    Engine::Vector3 throwStartPoint;
    Engine::Vector3 throwStartRotation; // Euler degrees, for what is planted
    Engine::Vector3 throwForce;
    Engine::Vector3 throwTorque;
    float delay = 0; // seconds before the missile leaves
};

} // namespace Game
