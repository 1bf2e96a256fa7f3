#pragma once

#include "engine/base/Event.h"
#include "engine/scene/Component.h"
#include "engine/ui/Selectable.h"

#include <optional>
#include <string>
#include <vector>

namespace Engine {
class Animator;
class Sprite;
class UIImage;
} // namespace Engine

namespace Game::UI {

class CustomCanvasGroup;

// A switch with two states. An animator on its object shows them, by the triggers "Activate", "Deactivate",
// "ForceActive" and "ForceInactive".
class ButtonSwitcher : public Engine::Component {
    REFLECTED(ButtonSwitcher)

public:
    void Init(bool isActive, Engine::Action<> activeCallback, Engine::Action<> inactiveCallback);
    void ForceUpdateVisualState(bool isActive);
    void OnClick();
    void UpdateAnimatorState(bool isActive, bool force);

private:
    Engine::Button* _button = nullptr;

    Engine::Animator* _animator = nullptr;
    Engine::Action<> _activeCallback, _inactiveCallback; // by the state that a click brought
    bool _isActive = false;
};

// A switch with a button for each of its states. The animator's triggers are "idle_2" for a state and "2_0" for the way
// from one to another.
class ButtonSwitcherMod4 : public Engine::Component {
    REFLECTED(ButtonSwitcherMod4)

public:
    struct Toggle {
        REFLECTED_RECORD(Toggle)

        int state = 0;
        Engine::Button* button = nullptr;
        Engine::Action<> callback;
        std::optional<Engine::ColorBlock> usualColors; // the chosen one has those of a disabled one
    };

    // One callback for each toggle, at most.
    void Init(int defaultState, const std::vector<Engine::Action<>>& callbacks);
    void ForceUpdateVisualState(int state);
    void OnToggleClick(int state);
    Engine::Button* ChosenButton() const; // null when none is
    std::vector<Engine::Selectable*> Buttons() const;
    void Enable();
    void Disable();

private:
    void UpdateAnimatorState(bool force);
    void ShowChosen();

    std::vector<Toggle> _toggles;

    Engine::Animator* _animator = nullptr;
    std::size_t _subscribed = 0; // to so many of the buttons
    int _prevState = 0;
    int _currentState = 0;
};

// Leads home, or a step back.
class HomeButton : public Engine::Component {
    REFLECTED(HomeButton)

public:
    void Init();
    void SetActive(bool enable, bool isBurgerMenuActive, bool immediately);
    void EnableBackButton(bool enable);
    // The way home leads to news.
    void UpdateAlert();
    bool IsActive() const { return _isActive; }
    bool BackButtonEnabled() const { return _backButtonEnabled; }

    Engine::Event<> onClick;

private:
    void HandleClick() { onClick.Raise(); }

    Engine::Button* _homeButton = nullptr;
    Engine::UIImage* _homeButtonImage = nullptr;
    CustomCanvasGroup* _homeButtonCanvasGroup = nullptr;
    CustomCanvasGroup* _homeButtonAlertCanvasGroup = nullptr;
    Engine::Sprite* _homeButtonSprite = nullptr;
    Engine::Sprite* _backButtonSprite = nullptr;

    bool _isActive = false;
    bool _backButtonEnabled = false;
};

// Opens the web address that a text names.
class LinkButton : public Engine::Component {
    REFLECTED(LinkButton)

public:
    void Awake() override;

private:
    void OnClick();

    Engine::Button* _button = nullptr;
    std::string _linkLocKey;
};

} // namespace Game::UI
