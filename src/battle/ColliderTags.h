#pragma once

#include "engine/scene/Component.h"

namespace Game {

// Marks colliders that hide no target from whoever aims, nor, with all below their object, from the battle camera.
class IgnoreRaycastTag : public Engine::Component {
    REFLECTED(IgnoreRaycastTag)
};

// Marks colliders on which nobody may land who blinks.
class Border : public Engine::Component {
    REFLECTED(Border)
};

} // namespace Game
