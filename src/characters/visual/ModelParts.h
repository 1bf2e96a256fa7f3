#pragma once

#include "engine/assets/ConfigAsset.h"
#include "engine/scene/Component.h"

namespace Game {

// What a part of a character's clothing does by itself.
class CharacterAccessoryVisualBehaviour : public Engine::Component {
    REFLECTED(CharacterAccessoryVisualBehaviour)
};

// Things that appear with a special animation.
class SpecialAnimationProps : public Engine::Component {
    REFLECTED(SpecialAnimationProps)
};

} // namespace Game
