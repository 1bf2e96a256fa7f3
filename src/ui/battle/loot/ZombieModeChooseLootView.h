#pragma once

#include "ui/battle/loot/ChooseLootView.h"

namespace Game::UI::GameScreenComponents {

class SelectedLootNotification;

// Also shows what the player carries already, and how long he may still choose. What he took is said once more.
class ZombieModeChooseLootView : public ChooseLootView {
    REFLECTED(ZombieModeChooseLootView)

public:
    void ShowSelectLootView(const Data& data) override;
    void LateUpdateComponent(Character* target, bool immediately) override;

protected:
    void OnSelectLoot(const UniversalLootId& id) override;
    void UnloadViews() override;

private:
    Engine::UIText* _timerLabel = nullptr;
    SelectedLootNotification* _selectedLootNotification = nullptr;
    Engine::SceneObject* _currentLootRoot = nullptr;
    Engine::Transform* _currentLootSpawnRoot = nullptr;
    LootUiView* _currentLootTemplate = nullptr;

    std::vector<LootUiView*> _currentLootViews;
    GameTime _closeTimestamp;
};

} // namespace Game::UI::GameScreenComponents
