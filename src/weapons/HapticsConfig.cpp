/*
 * Turns occasions of play into vibration. Each of the three Play methods asks the player's own
 * switch for its occasion and then settles on a HapticEffect: from the list of buttons, straight
 * from the caller, or from the distance to the local character. StandaloneHaptics translates that
 * effect into motor, level and duration and hands them to the input.
 */
#include "weapons/HapticsConfig.h"

#include "battle/BattleManager.h"
#include "characters/Character.h"
#include "core/settings/LocalSettings.h"
#include "engine/input/Input.h"
#include "engine/reflect/Reflect.h"

#include <algorithm>

namespace Game {

REFLECT(HapticsConfig::HapticExposionSettings, Engine::NoBase, FIELD(distanceRatio), FIELD(effect))
REFLECT(HapticsConfig::HapticsUiElement, Engine::NoBase, FIELD(button), FIELD(effect))
REFLECT(HapticsConfig, Engine::ConfigAsset, FIELD(_maxDistance), FIELD(_minRange), FIELD(_midRange), FIELD(_maxRange),
        FIELD(actionButtons))

void HapticsConfig::PlayUIHapticEffect(ActionButtons button) const {
    if (!LocalSettings::Instance().Haptics().UiHaptics)
        return;
    // The first entry for a button counts; a button without an entry stays still.
    const auto found = std::find_if(actionButtons.begin(), actionButtons.end(),
                                    [button](const HapticsUiElement& element) { return element.button == button; });
    if (found != actionButtons.end())
        StandaloneHaptics::Haptic(found->effect);
}

void HapticsConfig::PlayWeaponHapticEffect(HapticEffect effect) const {
    if (LocalSettings::Instance().Haptics().WeaponHaptics)
        StandaloneHaptics::Haptic(effect);
}

void HapticsConfig::PlayExplosionHapticEffect(const Engine::Vector3& position) const {
    const BattleManager* battle = BattleManager::Instance();
    const Character* own = battle ? battle->LocalCharacter() : nullptr;
    if (!own || !LocalSettings::Instance().Haptics().ExplosionHaptics)
        return;
    const float distance = Engine::Vector3::Distance(own->WorldPosition(), position);
    // Beyond the greatest distance nothing is felt. A greatest distance of 0 ends here too, before
    // it could become a divisor.
    if (distance > _maxDistance || _maxDistance <= 0)
        return;
    const float ratio = distance / _maxDistance;
    // Tried from the nearest outwards, so the ratio of _minRange has to be below that of
    // _midRange. With ratios 0.2 and 0.6 and 50 metres at most, 5 metres give _minRange, 20 give
    // _midRange and 40 give _maxRange, whose own ratio isn't read.
    const HapticExposionSettings& range = ratio <= _minRange.distanceRatio   ? _minRange
                                          : ratio <= _midRange.distanceRatio ? _midRange
                                                                             : _maxRange;
    StandaloneHaptics::Haptic(range.effect);
}

StandaloneHaptics::Values StandaloneHaptics::GetHapticValues(HapticEffect effect) {
    switch (effect) {
    case HapticEffect::Selection:
    case HapticEffect::Success:
        return {1, 0.15f, 0.7f};
    case HapticEffect::Warning:
    case HapticEffect::MediumImpact:
        return {1, 0.1f, 0.5f};
    case HapticEffect::Failure:
    case HapticEffect::HeavyImpact:
        return {0, 0.2f, 0.5f};
    case HapticEffect::LightImpact:
        return {1, 0.1f, 0.4f};
    default:
        return {};
    }
}

void StandaloneHaptics::Haptic(HapticEffect effect) {
    if (effect == HapticEffect::None)
        return;
    const Values values = GetHapticValues(effect);
    // Values keeps the duration before the level, but Vibrate is given the level first.
    Engine::Input::Vibrate(values.motor, values.level, values.duration);
}

} // namespace Game
