#pragma once

#include "engine/scene/Component.h"

namespace Game {

// Marks colliders, with all below their object, that don't hide a target from the battle camera.
class IgnoreRaycastTag : public Engine::Component {
    REFLECTED(IgnoreRaycastTag)
};

// Marks colliders on which nobody may land who blinks.
class Border : public Engine::Component {
    REFLECTED(Border)
};

} // namespace Game
