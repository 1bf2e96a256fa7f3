#pragma once

#include "engine/assets/ConfigAsset.h"
#include "engine/scene/Component.h"

namespace Game {

// Marks the root of a hat's model.
class HatGeometry : public Engine::Component {
    REFLECTED(HatGeometry)
};

// Marks the root of a weapon module's model.
class ModuleGeometry : public Engine::Component {
    REFLECTED(ModuleGeometry)
};

// What a part of a character's clothing does by itself.
class CharacterAccessoryVisualBehaviour : public Engine::Component {
    REFLECTED(CharacterAccessoryVisualBehaviour)
};

// Things that appear with a special animation.
class SpecialAnimationProps : public Engine::Component {
    REFLECTED(SpecialAnimationProps)
};

} // namespace Game
