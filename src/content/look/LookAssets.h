#pragma once

#include "engine/assets/AssetReference.h"
#include "engine/assets/ConfigAsset.h"
#include "engine/math/AnimationCurve.h"
#include "engine/math/Color.h"
#include "engine/math/Vector.h"
#include "engine/ui/Selectable.h"

namespace Game {

class AbstractTimer;

// The colours of a toggle or tab while it is on and while it is off.
class ColorData : public Engine::ConfigAsset {
    REFLECTED(ColorData)

public:
    Engine::Color color = Engine::Color::White(), colorInactive = Engine::Color::White();
    Engine::Color bgColor = Engine::Color::White(), bgColorInactive = Engine::Color::White();
    Engine::Color textColorActive = Engine::Color::White(), textColorInactive = Engine::Color::White();
};

// What a toggle shows.
class CustomToggleData : public Engine::ConfigAsset {
    REFLECTED(CustomToggleData)

public:
    Engine::AssetReferenceAtlasedSprite iconSprite;
    Engine::Vector2 iconSpriteSize{64, 64};
    bool showLabel = true;
    bool showTimerLabel = false;
    bool hideTimerLabelAtTheEnd = true;
    AbstractTimer* timer = nullptr;
    ColorData* colorData = nullptr;
};

// Colours that buttons share.
class ButtonColorBlock : public Engine::ConfigAsset {
    REFLECTED(ButtonColorBlock)

public:
    const Engine::ColorBlock& ColorBlock() const { return _colorBlock; }

private:
    Engine::ColorBlock _colorBlock;
};

namespace UI {

// How marks for news pulse.
class AlertAnimationPreset : public Engine::ConfigAsset {
    REFLECTED(AlertAnimationPreset)

public:
    const Engine::AnimationCurve& ScaleCurve() const { return _scaleCurve; }
    float Scale() const { return _scale; }
    float AnimationTime() const { return _animationTime; }
    float Cooldown() const { return _cooldown; }
    float RandomCooldown() const { return _randomCooldown; }

private:
    Engine::AnimationCurve _scaleCurve; // 0 to 1 and back, over 0 to 1
    float _scale = 1;                   // at its largest
    float _animationTime = 0;           // seconds, as all here
    float _cooldown = 0;
    float _randomCooldown = 0; // at most so much more
};

} // namespace UI
} // namespace Game
