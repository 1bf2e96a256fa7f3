#pragma once

#include "core/frame/ConfigSingleton.h"
#include "engine/math/Vector.h"

#include <optional>
#include <vector>

namespace Game {

// Kinds of vibration.
enum class HapticEffect : std::int32_t {
    None = -1,
    Selection = 0,
    Success = 1,
    Warning = 2,
    Failure = 3,
    LightImpact = 4,
    MediumImpact = 5,
    HeavyImpact = 6
};

// When the device vibrates. The player switches each occasion on or off.
class HapticsConfig : public Utils::ConfigSingleton<HapticsConfig> {
    REFLECTED(HapticsConfig)

public:
    // Buttons of the battle's interface.
    enum class ActionButtons : std::uint8_t {
        None = 0,
        ActionButton = 1,
        ContextButton = 2,
        CrouchButton = 3,
        DashButton = 4,
        SwitchButton = 5,
        ReloadButton = 6,
        FireButton = 7
    };
    struct HapticExposionSettings {
        REFLECTED_RECORD(HapticExposionSettings)
        float distanceRatio = 0; // of the greatest distance
        HapticEffect effect = HapticEffect::None;
    };
    struct HapticsUiElement {
        REFLECTED_RECORD(HapticsUiElement)
        ActionButtons button = ActionButtons::None;
        HapticEffect effect = HapticEffect::None;
    };

    void PlayUIHapticEffect(ActionButtons button) const;
    void PlayWeaponHapticEffect(HapticEffect effect) const;
    // The nearer to the player's character, the stronger.
    void PlayExplosionHapticEffect(const Engine::Vector3& position) const;

    std::vector<HapticsUiElement> actionButtons;

private:
    float _maxDistance = 0; // metres
    HapticExposionSettings _minRange;
    HapticExposionSettings _midRange;
    HapticExposionSettings _maxRange;
};

// Vibration of gamepads.
struct StandaloneHaptics {
    struct Values {
        bool operator==(const Values&) const = default;
        int motor = 0;
        float duration = 0; // seconds
        float level = 0;    // 0 to 1
    };

    static void Haptic(HapticEffect effect);
    static Values GetHapticValues(HapticEffect effect);
};

} // namespace Game
