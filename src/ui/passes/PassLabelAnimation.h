#pragma once

#include "engine/assets/ConfigAsset.h"
#include "engine/math/AnimationCurve.h"

namespace Game::UI {

class PassLabelAnimationPreset : public Engine::ConfigAsset {
    REFLECTED(PassLabelAnimationPreset)

public:
    const Engine::AnimationCurve& AlphaCurve() const { return _alphaCurve; }
    float AnimationTime() const { return _animationTime; }
    float Cooldown() const { return _cooldown; }

private:
    Engine::AnimationCurve _alphaCurve; // over one fade
    float _animationTime = 0.5f;        // seconds
    float _cooldown = 3;                // seconds from one change to the next
};

// Where a reward waits, its name and "Claim" take turns. All rewards on a screen share one of these, so that they
// change together.
class PassLabelAnimation {
public:
    // In each frame.
    void Update(const PassLabelAnimationPreset& preset);

    // The rest is that of the reward's name.
    float ClaimAlpha() const { return _showsClaim ? _labelAlpha : 1 - _labelAlpha; }

private:
    bool _showsClaim = false;
    float _labelAlpha = 0; // of what is shown next
    float _timer = 0;      // since the last change
};

} // namespace Game::UI
