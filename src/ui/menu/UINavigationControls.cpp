/*
 * Shows or hides the home button and the side menu to match the current node of the navigation
 * graph. Init subscribes to changes of the graph, and each change runs TryToActivateNavigationUI,
 * which does nothing until SetEnableActivation(true) has been called. Presses of the corner button
 * leave here as one of two events, for home or for back. The side menu may be missing, so its
 * pointer is checked wherever it is used.
 */
#include "ui/menu/UINavigationControls.h"

#include "engine/graphics/Sprite.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/EventSystem.h"
#include "guide/NavigationGraph.h"
#include "ui/menu/BurgerMenu.h"
#include "ui/widgets/controls/ButtonSwitcher.h"

namespace Game::UI {

REFLECT(UINavigationControls, Engine::Component, FIELD(_canvas), FIELD(_raycaster), FIELD(_homeButton),
        FIELD(_burgerMenu, Engine::MayBeMissing))

void UINavigationControls::Init() {
    if (_burgerMenu)
        _burgerMenu->Init();
    _homeButton->Init();
    _homeButton->onClick.Add(this, &UINavigationControls::OnHomeButton);
    NavigationGraph::OnChanged().Add(this, &UINavigationControls::OnNavigationChanged);
}

void UINavigationControls::OnHomeButton() {
    CloseSideMenu(); // its button stays, as the screen may stay, too
    (_homeButton->BackButtonEnabled() ? onBackButtonClick : onHomeButtonClick).Raise();
}

bool UINavigationControls::IsSideMenuOpen() const {
    return _burgerMenu && _burgerMenu->IsOpen();
}

bool UINavigationControls::CloseSideMenu() {
    if (!IsSideMenuOpen())
        return false;
    _burgerMenu->HideMenu(false);
    return true;
}

bool UINavigationControls::OpenSideMenu() {
    if (!_burgerMenu || !_burgerMenu->IsActive() || _burgerMenu->IsOpen())
        return false;
    _burgerMenu->ShowMenu(false);
    return true;
}

bool UINavigationControls::LeadsHome() const {
    return _homeButton->IsActive() && !_homeButton->BackButtonEnabled();
}

bool UINavigationControls::IsActive() const {
    return _homeButton->IsActive();
}

bool UINavigationControls::NeedToShowHomeButton(Data::UINavigationNodeId id) {
    const NavigationNode* node = NavigationNode::Find(id);
    return node && node->hasHomeButtonTransition;
}

void UINavigationControls::TryToActivateNavigationUI() {
    // A change that comes while this is off is dropped, not kept for later. Turning it on only
    // sets the flag, so the bar stays as it is until this is called or the graph changes again.
    if (!_enableActivation)
        return;
    const NavigationGraph::State& state = NavigationGraph::CurrentState();
    const bool isShown = NeedToShowHomeButton(state.NavigationNodeId);
    const NavigationNode* node = NavigationNode::Find(state.NavigationNodeId);
    // The node decides about the home button alone, while the menu also needs the transition's
    // consent.
    const bool hasMenu = _burgerMenu && node && node->hasBurgerMenuTransition &&
                         state.TransitionProperties.burgerMenuStatus == EnableStatus::Enabled;
    _canvas->SetEnabled(isShown || hasMenu);
    _raycaster->SetEnabled(isShown || hasMenu);
    _homeButton->EnableBackButton(state.TransitionProperties.backButtonStatus == EnableStatus::Enabled);
    _homeButton->SetActive(isShown, hasMenu, false);
    _homeButton->UpdateAlert();
    if (_burgerMenu) {
        _burgerMenu->SetActive(hasMenu, false);
        _burgerMenu->UpdateAlerts();
    }
}

void UINavigationControls::SetActive(bool isShown, bool immediately) {
    // Skips parts that are already in the wanted state. Canvas and raycaster aren't touched here.
    if (isShown != _homeButton->IsActive())
        _homeButton->SetActive(isShown, false, immediately);
    if (_burgerMenu && isShown != _burgerMenu->IsActive())
        _burgerMenu->SetActive(isShown, immediately);
}

} // namespace Game::UI
