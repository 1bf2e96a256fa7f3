#pragma once

#include "ui/overlays/DebugInfoOverlay.h"

namespace Engine {
class Button;
}

namespace Game::Cheats {
class AbstractCheatData;
class CheatsData;
} // namespace Game::Cheats

namespace Game::UI {

class AbstractCheatView;
class CheatButton;
class CheatCategoryView;
class CheatToggle;

// The developers' commands, behind a button of the overlay.
class DebugInfoOverlay::CheatsManager : public Engine::Component {
    REFLECTED(CheatsManager)

public:
    void Awake() override;

private:
    std::vector<AbstractCheatView*> CreateViews();
    AbstractCheatView* CheatView(const Cheats::AbstractCheatData& data);
    AbstractCheatView* CategoryView(const Cheats::AbstractCheatData& data);
    AbstractCheatView* GetAbstractView(const Cheats::AbstractCheatData& data);
    void CheatsToggleClick();

    Cheats::CheatsData* _cheatData = nullptr;
    CheatButton* _buttonTemplate = nullptr;
    CheatToggle* _toggleTemplate = nullptr;
    CheatCategoryView* _categoryViewTemplate = nullptr;
    Engine::RectTransform* _cheatsPanel = nullptr; // holds the views
    Engine::SceneObject* _panel = nullptr;         // the whole, as it is shown and hidden
    Engine::Button* _cheatsToggle = nullptr;

    std::vector<AbstractCheatView*> _cheatViews;
};

} // namespace Game::UI
