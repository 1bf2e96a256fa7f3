/*
 * Counts up a timer that swaps name and "Claim" after each cooldown, and sets the alpha of the new
 * one by a curve.
 */
#include "ui/passes/PassLabelAnimation.h"

#include "engine/reflect/Reflect.h"
#include "engine/world/Time.h"

#include <algorithm>

namespace Game::UI {

REFLECT(PassLabelAnimationPreset, Engine::ConfigAsset, FIELD(_alphaCurve), FIELD(_animationTime), FIELD(_cooldown))

void PassLabelAnimation::Update(const PassLabelAnimationPreset& preset) {
    _timer += Engine::Time::DeltaTime();
    if (_timer > preset.Cooldown()) {
        _timer = 0;
        _showsClaim = !_showsClaim;
    }
    // At 0.25 of 0.5 seconds the curve is read at 0.5, and after the fade at 1.
    _labelAlpha = preset.AlphaCurve().Evaluate(std::min(1.0f, _timer / preset.AnimationTime()));
}

} // namespace Game::UI
