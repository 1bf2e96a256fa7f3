#pragma once

#include "engine/scene/Component.h"
#include "meta/ItemRarity.h"

#include <string>
#include <vector>

namespace Engine {
class Button;
class UIText;
} // namespace Engine

namespace Game {
class Price;
}

namespace Game::UI {

// How much intel of each rarity the player has. Its button leads to where more is sold.
class IntelsThumbView : public Engine::Component {
    REFLECTED(IntelsThumbView)

public:
    struct Count {
        REFLECTED_RECORD(Count)

        Meta::ItemRarity rarity{};
        Engine::UIText* label = nullptr;
    };

    void UpdateView();

protected:
    void Awake() override;

private:
    std::vector<Count> _counts;
    Engine::Button* _button = nullptr;
};

// Where the intel is sold that is missing for a price.
void OpenIntelShop(const Price& price);

} // namespace Game::UI
