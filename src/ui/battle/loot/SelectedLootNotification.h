#pragma once

#include "content/loot/UniversalLootId.h"
#include "ui/battle/GameScreenComponent.h"

namespace Engine {
class UIText;
}

namespace Game::UI {
class CustomCanvasGroup;
class LootUiView;
} // namespace Game::UI

namespace Game::UI::GameScreenComponents {

// Says for a while what the player has just taken.
class SelectedLootNotification : public GameScreenComponent {
    REFLECTED(SelectedLootNotification)

public:
    // What only the match's document knows has no words of its own.
    void Show(const UniversalLootId& id);
    void Hide(bool immediately);

    void OnScreenDisable() override { Hide(true); }

private:
    Engine::Routine ShowRoutine();

    CustomCanvasGroup* _customCanvasGroup = nullptr;
    LootUiView* _lootUiView = nullptr;
    Engine::UIText* _descriptionLabel = nullptr;
    float _showTime = 3; // seconds
};

} // namespace Game::UI::GameScreenComponents
