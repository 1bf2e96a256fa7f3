#include "ui/menu/UINavigationControls.h"

#include "engine/graphics/Sprite.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/EventSystem.h"
#include "ui/framework/NavigationGraph.h"
#include "ui/widgets/controls/ButtonSwitcher.h"

namespace Game::UI {

REFLECT(UINavigationControls, Engine::Component, FIELD(_canvas), FIELD(_raycaster), FIELD(_homeButton))

void UINavigationControls::Init() {
    _homeButton->Init();
    _homeButton->onClick.Add(this, &UINavigationControls::OnHomeButton);
    NavigationGraph::OnChanged().Add(this, &UINavigationControls::OnNavigationChanged);
}

void UINavigationControls::OnHomeButton() {
    (_homeButton->BackButtonEnabled() ? onBackButtonClick : onHomeButtonClick).Raise();
}

bool UINavigationControls::IsActive() const {
    return _homeButton->IsActive();
}

bool UINavigationControls::NeedToShowHomeButton(Data::UINavigationNodeId id) {
    const NavigationNode* node = NavigationNode::Find(id);
    return node && node->hasHomeButtonTransition;
}

void UINavigationControls::TryToActivateNavigationUI() {
    if (!_enableActivation)
        return;
    const NavigationGraph::State& state = NavigationGraph::CurrentState();
    const bool isShown = NeedToShowHomeButton(state.NavigationNodeId);
    _canvas->SetEnabled(isShown);
    _raycaster->SetEnabled(isShown);
    _homeButton->EnableBackButton(state.TransitionProperties.backButtonStatus == EnableStatus::Enabled);
    _homeButton->SetActive(isShown, false, false);
}

void UINavigationControls::SetActive(bool isShown, bool immediately) {
    if (isShown != _homeButton->IsActive())
        _homeButton->SetActive(isShown, false, immediately);
}

} // namespace Game::UI
