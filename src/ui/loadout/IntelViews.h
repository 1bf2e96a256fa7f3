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

// Where intel is sold.
void OpenIntelShop();

// Something that costs intel.
struct IntelPurchase {
    // False, and the player is asked whether he wants to buy some, when he has too little.
    bool CanPay() const;
    std::string Question() const;

    std::string itemName; // as it is shown
    Meta::ItemRarity rarity{};
    int price = 0;
};

} // namespace Game::UI
