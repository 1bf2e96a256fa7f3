#pragma once

#include "ui/battle/loot/LootUiView.h"

namespace Game::UI {

// On the card of a weapon: arrows tell how much better or worse it is than the one that the character carries.
class WeaponComparisonView : public LootUISubView {
    REFLECTED(WeaponComparisonView)

public:
    void Awake() override;

protected:
    void SetData(LootUiView& lootView) override;

private:
    void DrawDifferenceArrows(int difference);

    std::vector<Engine::UIImage*> _icons; // one for each threshold of the configuration
};

} // namespace Game::UI
