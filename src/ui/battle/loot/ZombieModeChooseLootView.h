#pragma once

#include "ui/battle/loot/ChooseLootView.h"

namespace Game::UI::GameScreenComponents {

// Tells for a moment what the player has just taken and what it is good for.
class SelectedLootNotification : public GameScreenComponent {
    REFLECTED(SelectedLootNotification)

public:
    void Show(const UniversalLootId& id);
    void Hide(bool immediately);

    void OnScreenEnable(Character* target) override { Hide(true); }
    void OnScreenDisable() override { Hide(true); }

private:
    Engine::Routine ShowRoutine();

    CustomCanvasGroup* _customCanvasGroup = nullptr;
    LootUiView* _lootUiView = nullptr;
    Engine::UIText* _descriptionLabel = nullptr;
    float _showTime = 2.5f; // seconds
};

// Also shows what the player carries already, and how long he may still choose.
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
    int _closeTimestamp = 0; // game time
};

} // namespace Game::UI::GameScreenComponents
