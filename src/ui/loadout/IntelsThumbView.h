#pragma once

#include "engine/scene/Component.h"
#include "meta/ItemRarity.h"

#include <string>
#include <vector>

namespace Engine {
class UIText;
}

namespace Game::UI {

// How much intel of each rarity the player has.
class IntelsThumbView : public Engine::Component {
    REFLECTED(IntelsThumbView)

public:
    struct Count {
        REFLECTED_RECORD(Count)

        Meta::ItemRarity rarity{};
        Engine::UIText* label = nullptr;
    };

    void UpdateView();

private:
    std::vector<Count> _counts;
};

// Where the intel is sold that is missing for a price.
void OpenIntelShop(const Price& price);

} // namespace Game::UI
