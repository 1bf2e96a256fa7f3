#pragma once

#include "ui/battle/loot/ChooseLootView.h"

namespace Game::UI::GameScreenComponents {

class SelectedLootNotification;

// Also shows what the player carries already. What he took is said once more.
class ZombieModeChooseLootView : public ChooseLootView {
    REFLECTED(ZombieModeChooseLootView)

public:
    void ShowSelectLootView(const Data& data) override;

protected:
    void OnSelectLoot(const UniversalLootId& id) override;
    void UnloadViews() override;

private:
    SelectedLootNotification* _selectedLootNotification = nullptr;
    Engine::SceneObject* _currentLootRoot = nullptr;
    Engine::Transform* _currentLootSpawnRoot = nullptr;
    LootUiView* _currentLootTemplate = nullptr;

    std::vector<LootUiView*> _currentLootViews;
};

} // namespace Game::UI::GameScreenComponents
