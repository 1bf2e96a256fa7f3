#pragma once

#include "engine/scene/Component.h"

namespace Engine {
class UIImage;
class UIText;
} // namespace Engine

namespace Game {
class HeroData;
}

namespace Game::UI {

// What a hero brings besides his looks, with what levels and talents add to it.
class HeroPropertiesView : public Engine::Component {
    REFLECTED(HeroPropertiesView)

public:
    // At the level and with the talents that the player has; at another level when one is given.
    void SetData(const HeroData& hero, int heroLevel = -1);
    // Whether a number is coloured.
    bool ShowsAdded() const;

private:
    Engine::UIImage* _squadImage = nullptr;
    Engine::UIText* _healthLabel = nullptr;
    Engine::UIText* _upgradeLevelLabel = nullptr;
};

} // namespace Game::UI
