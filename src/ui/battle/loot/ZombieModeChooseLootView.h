#pragma once

#include "ui/battle/loot/ChooseLootView.h"

namespace Game::UI::GameScreenComponents {

class SelectedLootNotification;

// Also shows what the player carries already. What he took is said once more.
class ZombieModeChooseLootView : public ChooseLootView {
    REFLECTED(ZombieModeChooseLootView)

public:
    void Init() override;
    void ShowSelectLootView(const Data& data) override;
    void LateUpdateComponent(Character* target, bool immediately) override;

protected:
    void OnSelectLoot(const UniversalLootId& id) override;
    void UnloadViews() override;

private:
    SelectedLootNotification* _selectedLootNotification = nullptr;
    Engine::SceneObject* _currentLootRoot = nullptr;
    Engine::Transform* _currentLootSpawnRoot = nullptr;
    LootUiView* _currentLootTemplate = nullptr;

    std::vector<LootUiView*> _currentLootViews;
    Engine::Vector2 _place;
    float _aside = 0; // share of the way there
};

} // namespace Game::UI::GameScreenComponents
