#pragma once

#include "engine/assets/ConfigAsset.h"

namespace Game::UI {

// Changes how a reward is shown.
class AbstractVisualDataModifier : public Engine::ConfigAsset {
    REFLECTED(AbstractVisualDataModifier)

public:
    // For avatar frames.
    virtual void Modify(int& level, int& grade) const {}
};

} // namespace Game::UI
