#pragma once

#include "engine/scene/Component.h"

#include <vector>

namespace Engine {
class UIImage;
}

namespace Game::UI {

class LootUiView;

// On the card of a weapon: arrows tell how much better or worse it is than the one that the character carries.
class WeaponComparisonView : public Engine::Component {
    REFLECTED(WeaponComparisonView)

public:
    void Awake() override;

private:
    void SetData(LootUiView& card);
    void DrawDifferenceArrows(int difference);

    LootUiView* _card = nullptr;
    std::vector<Engine::UIImage*> _icons; // one for each threshold of the configuration
};

} // namespace Game::UI
