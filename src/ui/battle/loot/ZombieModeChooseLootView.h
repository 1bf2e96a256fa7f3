#pragma once

#include "ui/battle/loot/ChooseLootView.h"

namespace Game::UI::GameScreenComponents {

// Also shows what the player carries already, and how long he may still choose.
class ZombieModeChooseLootView : public ChooseLootView {
    REFLECTED(ZombieModeChooseLootView)

public:
    void ShowSelectLootView(const Data& data) override;
    void LateUpdateComponent(Character* target, bool immediately) override;

protected:
    void UnloadViews() override;

private:
    Engine::UIText* _timerLabel = nullptr;
    Engine::SceneObject* _currentLootRoot = nullptr;
    Engine::Transform* _currentLootSpawnRoot = nullptr;
    LootUiView* _currentLootTemplate = nullptr;

    std::vector<LootUiView*> _currentLootViews;
    int _closeTimestamp = 0; // game time
};

} // namespace Game::UI::GameScreenComponents
