#pragma once

#include "characters/geometry/EllipticCone.h"

namespace Game {

// How a weapon seeks and takes aim while its character runs, stands or crouches.
class AimWeaponSettings : public Engine::Component {
    REFLECTED(AimWeaponSettings)

public:
    struct AimSetting {
        REFLECTED_RECORD(AimSetting)
        void Lerp(const AimSetting& a, const AimSetting& b, float t);
        void Mult(const AimSetting& a, float t);

        float angularSpeed = 120;    // degrees per second
        float shootThreshold = 0.5f; // degrees by which the aim may be off for a shot
    };

    // Takes the values between those of two others.
    void Lerp(const AimWeaponSettings& a, const AimWeaponSettings& b, float t);
    // Multiplies with the other's; t tells how much of them counts.
    void Mult(const AimWeaponSettings& a, float t);
    void MultViewConeHorizontalAngle(float mult);
    void MultViewConeHorizontalFlatness(float mult);
    void MultViewConeHeight(float mult);
    void ResetModifiedValues();

    float AimedWaitTime() const { return _aimedWaitTime; }
    void SetAimedWaitTime(float value) { _aimedWaitTime.SetActualValue(value); }

    Utils::EllipticCone* viewCone = nullptr; // in which targets are sought
    bool hasSecondViewCone = false;
    Utils::EllipticCone* secondViewCone = nullptr;
    AimSetting verticalAim;
    AimSetting horizontalAim;
    // In seconds.
    float aimEnableTime = 0.1f;
    float aimDisableTime = 0.2f;
    float aimDisableDelay = 0.4f;
    bool ignoreRaycast = false;       // targets count without being seen
    float shootWithoutTargetTime = 0; // above 0 the weapon also shoots ahead

private:
    template <class Call>
    void ForEachViewCone(Call call) {
        call(*viewCone);
        if (hasSecondViewCone)
            call(*secondViewCone);
    }

    Utils::Resettable<float> _aimedWaitTime = 0;
};

} // namespace Game
