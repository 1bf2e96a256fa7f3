#pragma once

#include "session/Choices.h"
#include "ui/battle/GameScreenComponent.h"
#include "ui/widgets/lists/CollectionElementSelectionController.h"

#include <memory>
#include <optional>

namespace Engine {
class Button;
class Graphic;
class Transform;
class UIText;
} // namespace Engine

namespace Game::UI {
class CustomCanvasGroup;
class LootUiView;
class TextBestFitAligner;
} // namespace Game::UI

namespace Game::UI::GameScreenComponents {

// Shows what the player has found while he is in a box, and takes what he chooses.
class ChooseLootView : public GameScreenComponent {
    REFLECTED(ChooseLootView)

public:
    using Data = LootChoice;

    virtual void ShowSelectLootView(const Data& data);

    void Init() override;
    void OnScreenEnable(Character* target) override;
    void LateUpdateComponent(Character* target, bool immediately) override;
    void OnScreenDisable() override;
    bool GoBack() override;

protected:
    virtual void OnSelectLoot(const UniversalLootId& id);
    virtual void UnloadViews();
    void OnExitButtonClick();

    std::vector<LootUiView*> _toChooseLootViews;
    std::vector<UniversalLootId> _selectedLoot;
    bool _isOpen = false;
    Character* _target = nullptr;
    bool _isGivenUp = false; // before it was open

private:
    void InitLootUiViews(const std::vector<UniversalLootId>& loot);
    void StopListening();
    void StartSelection();
    void SelectByKeys();
    // By the keys and the stick for walking: sideways to the next card, otherwise away from the box.
    Engine::Vector2 Step();

    CustomCanvasGroup* _rootCanvasGroup = nullptr;
    Engine::Transform* _elementsSpawnRoot = nullptr;
    LootUiView* _chooseLootElementTemplate = nullptr;
    Engine::Button* _exitButton = nullptr;
    Engine::UIText* _timerLabel = nullptr;                        // the seconds left to choose
    TextBestFitAligner* _currentLootTextBestFitAligner = nullptr; // of the names
    std::optional<GameTime> _closeTimestamp;                      // what somebody left stays open
    double _arrivalEnd = 0;
    double _stopEnd = 0; // until then he may still walk as he came
    double _lookEnd = 0; // until then he may still press what opened the box
    std::unique_ptr<CollectionElementSelectionController<LootUiView*>> _selectionController; // for keys and gamepads
};

// From the box of a fallen enemy one can take several things.
class BattleRoyaleChooseLootView : public ChooseLootView {
    REFLECTED(BattleRoyaleChooseLootView)

public:
    void ShowSelectLootView(const Data& data) override;
    void LateUpdateComponent(Character* target, bool immediately) override;

protected:
    void OnSelectLoot(const UniversalLootId& id) override;

private:
    void ShowChestTitle();
    void ShowEnemyTitle();

    std::vector<Engine::Graphic*> _gradients;
    Engine::Color _defaultGradientColor = Engine::Color::White();
    Engine::UIText* _titleLabel = nullptr;
    Engine::SceneObject* _timer = nullptr;
    Engine::SceneObject* _dangerSign = nullptr; // the battle's own messages are hidden meanwhile
    Data _lootData;
};

} // namespace Game::UI::GameScreenComponents
