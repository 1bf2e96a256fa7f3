#pragma once

#include "config/ids/Ids.h"
#include "engine/math/AnimationCurve.h"
#include "engine/math/Vector.h"
#include "ui/widgets/layout/RootUIElement.h"

#include <vector>

namespace Engine {
class Button;
class RectTransform;
class Sprite;
class UIImage;
class UIText;
} // namespace Engine

namespace Game::UI {

class CustomCanvasGroup;

// A way to a screen, in the side menu. Its dot says that there is news.
class BurgerMenuButton : public Engine::Component {
    REFLECTED(BurgerMenuButton)

public:
    // Otherwise it leaves its place to the next.
    virtual bool IsBuilt() const;
    virtual void OnButtonClick();
    virtual void UpdateAlert();

    void Start() override;

protected:
    void ShowDot(bool isShown);

    Data::UINavigationNodeId _navigationNodeId;

private:
    CustomCanvasGroup* _alertCanvasGroup = nullptr;
};

// Leads to the player's clan, or to those that he could join. It also works alone, as on the start screen.
class BurgerMenuClansButton : public BurgerMenuButton {
    REFLECTED(BurgerMenuClansButton)

public:
    void OnButtonClick() override;
    void UpdateAlert() override;

    void Start() override;

private:
    Data::UINavigationNodeId _emptyClanNodeId; // for who has none

    bool _isAlone = false; // in no side menu
};

// Names the lobby while a squad waits there, as it is their home then.
class BurgerMenuHomeButton : public BurgerMenuButton {
    REFLECTED(BurgerMenuHomeButton)

public:
    void OnEnable() override;

private:
    Engine::UIText* _label = nullptr;
    Engine::UIImage* _sign = nullptr;
    Engine::Sprite* _homeSprite = nullptr;
    Engine::Sprite* _lobbySprite = nullptr;
};

// Asks whether to leave the game. Phones have no such entry.
class ExitGameMenuButton : public BurgerMenuButton {
    REFLECTED(ExitGameMenuButton)

public:
    bool IsBuilt() const override;
    void OnButtonClick() override;
    void UpdateAlert() override {}
};

// The side menu: a column of buttons that slide in one after the other. The bar of the menus owns it.
class BurgerMenu : public RootUIElement {
    REFLECTED(BurgerMenu)

public:
    enum class ButtonState : std::int32_t { Transition = 0, Visible = 1, Hidden = 2 };

    void Init();
    // Whether there is a way into the menu here.
    void SetActive(bool enable, bool immediately);
    bool IsActive() const { return _isActive; }
    void ShowMenu(bool immediately);
    void HideMenu(bool immediately);
    void HideBurgerMenu(bool immediately);
    // From the moment it begins to slide in until it begins to slide out.
    bool IsOpen() const { return _isOpen; }
    void UpdateAlerts();
    // All buttons are in that state.
    bool CheckButtonsState(ButtonState state) const;

private:
    struct NavButton {
        ButtonState state = ButtonState::Hidden;
        Engine::RectTransform* rectTransform = nullptr;
        Engine::Vector2 onScreenPosition, offScreenPosition;
        Engine::Button* button = nullptr;
    };

    void ToggleMenu();
    void OnHideAll();
    void Slide(std::size_t index, ButtonState target, std::size_t turn, bool immediately);
    Engine::Routine SlideNavigationButton(std::size_t index, ButtonState target, float delay);
    void SetOpen(bool isOpen, bool immediately);

    CustomCanvasGroup* _backgroundCanvasGroup = nullptr;
    Engine::RectTransform* _parentRect = nullptr;
    Engine::Button* _burgerButton = nullptr;
    CustomCanvasGroup* _burgerButtonCanvasGroup = nullptr;
    CustomCanvasGroup* _menuAlertCanvasGroup = nullptr; // the dot of the way into the menu
    Engine::RectTransform* _navigationButtonsParent = nullptr;
    float _slideTime = 0.3f, _slideDelayTime = 0.1f; // seconds, from one button to the next
    Engine::AnimationCurve _slideCurve = Engine::AnimationCurve::Linear(0, 0, 1, 1);
    float _additionalOffset = 0;              // of hidden buttons, beyond the edge
    Engine::Button* _hideAllButton = nullptr; // over everything while the menu is open

    std::vector<BurgerMenuButton*> _menuButtons;
    std::vector<NavButton> _navButtons; // the same ones
    bool _isActive = false;
    bool _isOpen = false;
};

} // namespace Game::UI
