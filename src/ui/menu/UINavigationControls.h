#pragma once

#include "config/ids/Ids.h"
#include "engine/base/Event.h"
#include "engine/scene/Component.h"

namespace Engine {
class Canvas;
class GraphicRaycaster;
} // namespace Engine

namespace Game::UI {

class BurgerMenu;
class HomeButton;

// The bar above the menus: the way home, or a step back, and the side menu, as the place and the way there allow it.
class UINavigationControls : public Engine::Component {
    REFLECTED(UINavigationControls)

public:
    // By the screen manager, once.
    void Init();
    // Between screens the bar is hidden, and nothing brings it back before this is allowed again.
    void SetActive(bool enable, bool immediately);
    void SetEnableActivation(bool value) { _enableActivation = value; }
    void TryToActivateNavigationUI();
    static bool NeedToShowHomeButton(Data::UINavigationNodeId id);
    bool IsActive() const;

    bool IsSideMenuOpen() const;
    // Whether it was open.
    bool CloseSideMenu();
    // False where there is none, or it is open.
    bool OpenSideMenu();
    // The button at the corner leads to the start, not a step back.
    bool LeadsHome() const;

    Engine::Event<> onHomeButtonClick, onBackButtonClick;

private:
    void OnNavigationChanged(Data::UINavigationNodeId) { TryToActivateNavigationUI(); }
    void OnHomeButton();

    Engine::Canvas* _canvas = nullptr;
    Engine::GraphicRaycaster* _raycaster = nullptr;
    HomeButton* _homeButton = nullptr;
    BurgerMenu* _burgerMenu = nullptr;
    bool _enableActivation = false;
};

} // namespace Game::UI
