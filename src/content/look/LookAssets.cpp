/*
 * Registers the small look assets for reflection: toggle colours, toggle contents, shared button
 * colours and the pulse of alert marks. They hold data only.
 */
#include "content/look/LookAssets.h"

#include "engine/reflect/Reflect.h"
#include "progression/schedule/AbstractTimer.h"

namespace Game {

// A field added to one of these classes must be listed here as well for reflection to know it.
REFLECT(ColorData, Engine::ConfigAsset, FIELD(color), FIELD(colorInactive), FIELD(bgColor), FIELD(bgColorInactive),
        FIELD(textColorActive), FIELD(textColorInactive))
REFLECT(CustomToggleData, Engine::ConfigAsset, FIELD(iconSprite), FIELD(iconSpriteSize), FIELD(showLabel),
        FIELD(showTimerLabel), FIELD(hideTimerLabelAtTheEnd), FIELD(timer), FIELD(colorData))
REFLECT(ButtonColorBlock, Engine::ConfigAsset, FIELD(_colorBlock))
REFLECT(UI::AlertAnimationPreset, Engine::ConfigAsset, FIELD(_scaleCurve), FIELD(_scale), FIELD(_animationTime),
        FIELD(_cooldown), FIELD(_randomCooldown))

} // namespace Game
