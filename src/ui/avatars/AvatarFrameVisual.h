#pragma once

#include "engine/scene/Component.h"

namespace Game::UI {

// Marks the root of an avatar frame's template.
class AvatarFrameVisual : public Engine::Component {
    REFLECTED(AvatarFrameVisual)
};

} // namespace Game::UI
