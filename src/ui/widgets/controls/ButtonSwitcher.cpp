/*
 * Buttons that hold a state or pass a click on. The two switchers run a callback for a click and
 * set an animator trigger for the new state, while ForceUpdateVisualState sets the state without
 * any callback. They and the home button react to clicks only after Init, which subscribes them;
 * the link button subscribes in Awake.
 */
#include "ui/widgets/controls/ButtonSwitcher.h"

#include "core/text/TextsManager.h"
#include "core/util/AnalyticsEvent.h"
#include "engine/animation/Animator.h"
#include "engine/graphics/Sprite.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "guide/NavigationGraph.h"
#include "guide/WebPage.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"

#include <algorithm>

namespace Game::UI {

REFLECT(ButtonSwitcher, Engine::Component, FIELD(_button))
REFLECT(ButtonSwitcherMod4::Toggle, Engine::NoBase, FIELD(state), FIELD(button))
REFLECT(ButtonSwitcherMod4, Engine::Component, FIELD(_toggles))
REFLECT(HomeButton, Engine::Component, FIELD(_homeButton), FIELD(_homeButtonImage), FIELD(_homeButtonCanvasGroup),
        FIELD(_homeButtonAlertCanvasGroup, Engine::MayBeMissing), FIELD(_homeButtonSprite), FIELD(_backButtonSprite))
REFLECT(LinkButton, Engine::Component, FIELD(_button), FIELD(_linkLocKey))

void ButtonSwitcher::Init(bool isActive, Engine::Action<> activeCallback, Engine::Action<> inactiveCallback) {
    _animator = GetComponent<Engine::Animator>();
    // Removed first, so that a repeated Init leaves one subscription and a click doesn't flip the
    // state twice.
    _button->onClick.Remove(this, &ButtonSwitcher::OnClick);
    _button->onClick.Add(this, &ButtonSwitcher::OnClick);
    _activeCallback = std::move(activeCallback);
    _inactiveCallback = std::move(inactiveCallback);
    ForceUpdateVisualState(isActive);
}

void ButtonSwitcher::ForceUpdateVisualState(bool isActive) {
    _isActive = isActive;
    UpdateAnimatorState(isActive, true);
}

void ButtonSwitcher::OnClick() {
    // Flipped before the choice of callback: a click while off runs the active one. The field is
    // read again for the trigger, so a callback that sets another state also decides the
    // animation.
    _isActive = !_isActive;
    if (const Engine::Action<>& callback = _isActive ? _activeCallback : _inactiveCallback)
        callback();
    UpdateAnimatorState(_isActive, false);
}

void ButtonSwitcher::UpdateAnimatorState(bool isActive, bool force) {
    if (!_animator)
        return;
    // One that led nowhere must not act later.
    for (const char* trigger : {"ForceActive", "ForceInactive", "Activate", "Deactivate"})
        _animator->ResetTrigger(trigger);
    _animator->SetTrigger(force ? (isActive ? "ForceActive" : "ForceInactive")
                                : (isActive ? "Activate" : "Deactivate"));
}

void ButtonSwitcherMod4::Init(int defaultState, const std::vector<Engine::Action<>>& callbacks) {
    _animator = GetComponent<Engine::Animator>();
    // More callbacks than toggles make at() throw before any button is subscribed.
    for (std::size_t i = 0; i < callbacks.size(); ++i)
        _toggles.at(i).callback = callbacks[i];
    // The count lasts from one Init to the next: after two callbacks and then three, only the
    // third button is added. Earlier handlers look their callback up by index and so use the new
    // one.
    for (; _subscribed < callbacks.size(); ++_subscribed)
        _toggles[_subscribed].button->onClick.Add(this, [this, i = _subscribed] {
            // A click on the chosen button does nothing, not even its callback.
            if (_toggles[i].state == _currentState)
                return;
            // Runs before the state changes, so the callback still sees the old choice in
            // ChosenButton. If it sets the new state itself, OnToggleClick finds nothing left to
            // do.
            if (_toggles[i].callback)
                _toggles[i].callback();
            OnToggleClick(_toggles[i].state);
        });
    ForceUpdateVisualState(defaultState);
}

void ButtonSwitcherMod4::ForceUpdateVisualState(int state) {
    // Both are set, so that no way from an earlier state is remembered.
    _prevState = _currentState = state;
    UpdateAnimatorState(true);
    ShowChosen();
}

void ButtonSwitcherMod4::OnToggleClick(int state) {
    if (state == _currentState)
        return;
    // Kept for the trigger's name, which needs both ends of the way.
    _prevState = _currentState;
    _currentState = state;
    UpdateAnimatorState(false);
    ShowChosen();
}

// It can still be selected, so that arrows and gamepads lead past it.
void ButtonSwitcherMod4::ShowChosen() {
    for (Toggle& toggle : _toggles) {
        // Saved once, before the first change; read later, the colours could already be those of a
        // chosen button and the usual ones would be lost.
        if (!toggle.usualColors)
            toggle.usualColors = toggle.button->Colors();
        // Works on a copy, so buttons that are no longer chosen get their saved colours back.
        Engine::ColorBlock colors = *toggle.usualColors;
        if (toggle.state == _currentState)
            colors.normalColor = colors.highlightedColor = colors.selectedColor = colors.disabledColor;
        toggle.button->SetColors(colors);
    }
}

Engine::Button* ButtonSwitcherMod4::ChosenButton() const {
    // The state may be one that no toggle has, and then there is no chosen button.
    const auto chosen = std::ranges::find(_toggles, _currentState, &Toggle::state);
    return chosen == _toggles.end() ? nullptr : chosen->button;
}

std::vector<Engine::Selectable*> ButtonSwitcherMod4::Buttons() const {
    std::vector<Engine::Selectable*> buttons;
    for (const Toggle& toggle : _toggles)
        buttons.push_back(toggle.button);
    return buttons;
}

void ButtonSwitcherMod4::UpdateAnimatorState(bool force) {
    if (_animator)
        _animator->SetTrigger(force ? Engine::Format("idle_{0}", _currentState)
                                    : Engine::Format("{0}_{1}", _prevState, _currentState));
}

void ButtonSwitcherMod4::Enable() {
    if (_animator)
        _animator->SetEnabled(true);
}

void ButtonSwitcherMod4::Disable() {
    if (_animator)
        _animator->SetEnabled(false);
}

void HomeButton::Init() {
    _homeButton->onClick.Remove(this, &HomeButton::HandleClick);
    _homeButton->onClick.Add(this, &HomeButton::HandleClick);
}

void HomeButton::SetActive(bool enable, bool, bool immediately) {
    _isActive = enable;
    _homeButtonCanvasGroup->SetShown(enable, FadeUnless(immediately));
}

void HomeButton::EnableBackButton(bool enable) {
    _backButtonEnabled = enable;
    _homeButtonImage->SetSprite(enable ? _backButtonSprite : _homeButtonSprite);
}

void HomeButton::UpdateAlert() {
    if (!_homeButtonAlertCanvasGroup)
        return;
    // The alert needs a known current node that allows alerts as well as a painted starting node;
    // an unknown node hides it.
    const NavigationNode* here = NavigationNode::Find(NavigationGraph::CurrentState().NavigationNodeId);
    _homeButtonAlertCanvasGroup->SetShown(here && !here->dontShowAlertsOnNode &&
                                          NavigationGraph::IsPainted(UINavigationConfig::Instance().StartingNode()));
}

void LinkButton::Awake() {
    _button->onClick.Add(this, &LinkButton::OnClick);
}

void LinkButton::OnClick() {
    Report("ButtonClick", {{"buttonName", _button->GetSceneObject().name}});
    // The address is itself looked up as a text at each click, so it follows whatever the key
    // gives at that time.
    OpenWebPage(TextsManager::GetText(_linkLocKey));
}

} // namespace Game::UI
