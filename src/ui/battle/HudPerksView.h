#pragma once

#include "content/loot/LootVisualsConfig.h"
#include "engine/scene/Component.h"

namespace Engine {
class UIImage;
}

namespace Game {
class Character;
}

namespace Game::UI {

class AsynchronousImage;

// The icon of a perk on its colour.
class MiniPerkView : public Engine::Component {
    REFLECTED(MiniPerkView)

public:
    void SetData(const LootVisualsConfig::LootUIData& data);

private:
    Engine::UIImage* _background = nullptr;
    Engine::UIImage* _perkIcon = nullptr;
    AsynchronousImage* _asyncImage = nullptr;
};

} // namespace Game::UI

namespace Game::UI::GameScreenComponents {

// The perks of one kind that the character has found in the match. It is a part of the weapon panel.
class HudPerksView : public Engine::Component {
    REFLECTED(HudPerksView)

public:
    enum class PerkType : std::uint8_t { Health, Weapon };

    void Awake() override;

private:
    void OnHudEnable(Character* target);
    void OnHudUpdate(Character* target);
    void InitPerkViews();
    void UpdatePerks();
    static std::vector<UniversalLootId> GetPerksByType(const std::vector<UniversalLootId>& perks, PerkType type);

    PerkType _perkToShow = PerkType::Health;
    MiniPerkView* _perkViewTemplate = nullptr;

    std::vector<MiniPerkView*> _perkViews;
    std::vector<UniversalLootId> _currentPerksList;
};

} // namespace Game::UI::GameScreenComponents
