/*
 * Runs a side menu whose buttons slide in and out one after another, and defines the buttons that
 * lead from it to screens, the clan, home or the exit dialog. Init must come first: it drops the
 * buttons that aren't built, gives the rest their places and leaves the menu hidden. Opening and
 * closing then go through Slide, which either puts a button straight at its end position or starts
 * a routine that ends in the same immediate step. The state kept for each button decides whether a
 * tap may open or close the menu. The dots that announce news are refreshed through UpdateAlerts
 * while the menu is active.
 */
#include "ui/menu/BurgerMenu.h"

#include "core/text/TextsManager.h"
#include "engine/device/Device.h"
#include "engine/graphics/Sprite.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "guide/NavigationGraph.h"
#include "social/clan/Clan.h"
#include "ui/framework/UIManager.h"
#include "ui/widgets/Tween.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"

#include <algorithm>

namespace Game::UI {

// Fields marked MayBeMissing can be null and are tested before use. The other object pointers are
// used without a test, so they have to be set.
REFLECT(BurgerMenuButton, Engine::Component, FIELD(_navigationNodeId), FIELD(_alertCanvasGroup, Engine::MayBeMissing))
REFLECT(BurgerMenuClansButton, BurgerMenuButton, FIELD(_emptyClanNodeId))
REFLECT(BurgerMenuHomeButton, BurgerMenuButton, FIELD(_label), FIELD(_sign), FIELD(_homeSprite), FIELD(_lobbySprite))
REFLECT(ExitGameMenuButton, BurgerMenuButton)
REFLECT(BurgerMenu, RootUIElement, FIELD(_backgroundCanvasGroup), FIELD(_parentRect), FIELD(_burgerButton),
        FIELD(_burgerButtonCanvasGroup), FIELD(_menuAlertCanvasGroup, Engine::MayBeMissing),
        FIELD(_navigationButtonsParent), FIELD(_slideTime), FIELD(_slideDelayTime), FIELD(_slideCurve),
        FIELD(_additionalOffset), FIELD(_hideAllButton))

void BurgerMenuButton::Start() {
    // The lambda calls the virtual method, so a derived button gets the click without registering
    // again.
    GetComponent<Engine::Button>()->onClick.Add(this, [this] { OnButtonClick(); });
}

// A button without a valid node counts as built, so Init keeps it in the column.
bool BurgerMenuButton::IsBuilt() const {
    return !_navigationNodeId.IsValidValue() || UIManager::Instance()->IsBuilt(_navigationNodeId);
}

void BurgerMenuButton::OnButtonClick() {
    UIManager& screens = *UIManager::Instance();
    // The second check below takes a busy manager as the sign that this click began a change of
    // screen. Without this early return, a change already running would be mistaken for it.
    if (screens.IsBusy())
        return;
    screens.ActivateUINode(_navigationNodeId);
    // The new screen is then entered from the side menu. None comes when he is there already or may not go there.
    if (screens.IsBusy())
        NavigationGraph::TransitTo(UINavigationConfig::Instance().BurgerMenuNode(), true, false);
}

void BurgerMenuButton::UpdateAlert() {
    ShowDot(NavigationGraph::IsPaintedThroughMenu(_navigationNodeId));
}

void BurgerMenuButton::ShowDot(bool isShown) {
    if (_alertCanvasGroup)
        _alertCanvasGroup->SetShown(isShown);
}

void BurgerMenuClansButton::Start() {
    BurgerMenuButton::Start();
    if (GetSceneObject().GetComponentInParent<BurgerMenu>())
        return;
    // Set before UpdateAlert runs, which chooses its query by this flag. Inside a menu,
    // BurgerMenu::UpdateAlerts does the refreshing; alone, the button has to listen to the graph
    // itself and set its dot once at the start.
    _isAlone = true;
    NavigationGraph::OnChanged().Add(this, [this](Data::UINavigationNodeId) { UpdateAlert(); });
    UpdateAlert();
}

void BurgerMenuClansButton::OnButtonClick() {
    if (!Clan::IsAvailableByPlayerProgression())
        return Clan::ShowNotAvailableByProgressionDialog();
    // Whether the clan is empty is asked when this runs, not at the click, so a change during the
    // connection check still leads to the right node.
    const auto open = [this] {
        UIManager::Instance()->ActivateUINode(Clan::Instance().IsEmpty() ? _emptyClanNodeId : _navigationNodeId);
    };
    UIManager::ProcessAfterConnectionCheck(open, {}, true);
}

void BurgerMenuClansButton::UpdateAlert() {
    // The dot lights up for news at either node, whichever of the two a click would open now.
    const auto leadsToNews = _isAlone ? &NavigationGraph::IsPainted : &NavigationGraph::IsPaintedThroughMenu;
    ShowDot(leadsToNews(_navigationNodeId) || leadsToNews(_emptyClanNodeId));
}

void BurgerMenuHomeButton::OnEnable() {
    // From that home the same button leads on to the start.
    const bool isAtLobby =
        NavigationGraph::CurrentState().NavigationNodeId == UINavigationConfig::Instance().ZombieModeScreen();
    // With a squad, the button names the lobby everywhere but at the lobby itself; there, and
    // without a squad, it names the start screen.
    const bool leadsToLobby = UIManager::IsWithZombieSquad() && !isAtLobby;
    _label->SetText(TextsManager::GetText(leadsToLobby ? "mission_zombie_name" : "startscreen_home"));
    _sign->SetSprite(leadsToLobby ? _lobbySprite : _homeSprite);
}

bool ExitGameMenuButton::IsBuilt() const {
    return Engine::Device::Info().platform == Engine::Platform::Desktop;
}

// Opens a dialog instead of a screen, so the node id plays no part here.
void ExitGameMenuButton::OnButtonClick() {
    UIManager::Instance()->ShowExitGameDialog();
}

void BurgerMenu::Init() {
    _burgerButton->onClick.Add(this, &BurgerMenu::ToggleMenu);
    _hideAllButton->onClick.Add(this, &BurgerMenu::OnHideAll);
    const float scale = GetTransform().LocalScale().x;
    const float margin = (_parentRect->Size().x - GetComponent<Engine::RectTransform>()->Size().x * scale) / 2;
    std::vector<Engine::Vector2> places;
    for (BurgerMenuButton* menuButton :
         _navigationButtonsParent->GetSceneObject().GetComponentsInChildren<BurgerMenuButton>(true)) {
        // Places are gathered from buttons that aren't built, too, so that the remaining ones can
        // move up. If the second of three is missing, the third takes the second place and the
        // last place stays empty.
        places.push_back(menuButton->GetComponent<Engine::RectTransform>()->AnchoredPosition());
        if (menuButton->IsBuilt())
            _menuButtons.push_back(menuButton);
        else
            menuButton->SetObjectActive(false);
    }
    for (const BurgerMenuButton* menuButton : _menuButtons) {
        NavButton entry;
        entry.rectTransform = menuButton->GetComponent<Engine::RectTransform>();
        entry.button = menuButton->GetComponent<Engine::Button>();
        entry.button->onClick.Add(this, [this] { HideMenu(false); });
        // The size before the push is the index of this entry, so the built buttons fill the
        // places from the first on.
        entry.onScreenPosition = places[_navButtons.size()];
        entry.offScreenPosition = {
            -(2 - scale) * (entry.rectTransform->Size().x + _additionalOffset + margin + entry.onScreenPosition.x),
            entry.onScreenPosition.y};
        _navButtons.push_back(entry);
    }
    const auto others = _backgroundCanvasGroup->GetSceneObject().GetComponentsInChildren<Engine::Selectable>(true);
    // The first selectable under the background that takes part in navigation becomes the
    // neighbour on the right of every entry. If there is none, right leads nowhere.
    const auto beside = std::ranges::find_if(others, [](const Engine::Selectable* other) {
        return other->navigation.mode != Engine::Selectable::NavigationMode::None;
    });
    // The last ones are near, too: up leads from the first to them.
    for (std::size_t i = 0; i < _navButtons.size(); ++i) {
        Engine::Selectable::Navigation& way = _navButtons[i].button->navigation;
        way.mode = Engine::Selectable::NavigationMode::Explicit;
        // Adding the size before subtracting keeps the unsigned index from wrapping below zero:
        // with four buttons, index 0 gives (0 + 3) % 4 = 3.
        way.selectOnUp = _navButtons[(i + _navButtons.size() - 1) % _navButtons.size()].button;
        way.selectOnDown = _navButtons[(i + 1) % _navButtons.size()].button;
        way.selectOnRight = beside == others.end() ? nullptr : *beside;
    }
    // Needs the filled list, as it moves every entry off screen and makes it inactive, whatever
    // the scene had set.
    HideMenu(true);
    InitEnablableComponentsList();
}

bool BurgerMenu::CheckButtonsState(ButtonState state) const {
    return std::ranges::all_of(_navButtons, [&](const NavButton& entry) { return entry.state == state; });
}

// While some buttons are still sliding, neither check holds and the tap does nothing.
void BurgerMenu::ToggleMenu() {
    if (UIManager::Instance()->IsBusy())
        return;
    if (CheckButtonsState(ButtonState::Visible))
        HideMenu(false);
    else if (CheckButtonsState(ButtonState::Hidden))
        ShowMenu(false);
}

void BurgerMenu::OnHideAll() {
    if (CheckButtonsState(ButtonState::Visible))
        HideMenu(false);
}

// A gradual opening doesn't stop running slides, so it counts on none being under way. ToggleMenu
// ensures that by asking for all buttons to be hidden.
void BurgerMenu::ShowMenu(bool immediately) {
    if (immediately)
        StopAllRoutines();
    for (std::size_t i = 0; i < _navButtons.size(); ++i)
        Slide(i, ButtonState::Visible, i, immediately);
    SetOpen(true, immediately);
}

void BurgerMenu::HideMenu(bool immediately) {
    // Slides still under way must end here, or an older one could later put its button back on
    // screen and mark it visible. When all are visible, none is left to stop.
    if (immediately || !CheckButtonsState(ButtonState::Visible))
        StopAllRoutines();
    // The last one leaves first.
    for (std::size_t turn = 0; turn < _navButtons.size(); ++turn)
        Slide(_navButtons.size() - 1 - turn, ButtonState::Hidden, turn, immediately);
    SetOpen(false, immediately);
}

void BurgerMenu::Slide(std::size_t index, ButtonState target, std::size_t turn, bool immediately) {
    NavButton& entry = _navButtons[index];
    if (!immediately) {
        // The turn sets the wait: with a delay of 0.1 seconds, the third button (turn 2) starts
        // after 0.2 seconds.
        StartRoutine(SlideNavigationButton(index, target, _slideDelayTime * static_cast<float>(turn)));
        return;
    }
    entry.rectTransform->SetAnchoredPosition(target == ButtonState::Visible ? entry.onScreenPosition
                                                                            : entry.offScreenPosition);
    entry.state = target;
    entry.rectTransform->SetObjectActive(target == ButtonState::Visible);
    entry.button->SetInteractable(target == ButtonState::Visible);
}

Engine::Routine BurgerMenu::SlideNavigationButton(std::size_t index, ButtonState target, float delay) {
    // Set before the wait, so a button whose turn hasn't come already counts as moving and can't
    // be clicked.
    _navButtons[index].state = ButtonState::Transition;
    _navButtons[index].rectTransform->SetObjectActive(true);
    _navButtons[index].button->SetInteractable(false);
    if (delay > 0)
        co_await Engine::Seconds(delay);
    const NavButton entry = _navButtons[index];
    // Read after the wait and from the button itself, so a slide that follows an interrupted one
    // goes on from where the button stopped, without a jump.
    const Engine::Vector2 from = entry.rectTransform->AnchoredPosition();
    const Engine::Vector2 to = target == ButtonState::Visible ? entry.onScreenPosition : entry.offScreenPosition;
    co_await Tween(_slideTime, TweenClock::Scaled, [this, entry, from, to](float share) {
        entry.rectTransform->SetAnchoredPosition(from +
                                                 (to - from) * Engine::Mathf::Clamp01(_slideCurve.Evaluate(share)));
    });
    // Sets the exact end position, whatever the curve ended on, and with it the final state, which
    // makes the button clickable or inactive.
    Slide(index, target, 0, true);
    // Only after the step above is the button interactable again. The first one is selected for
    // players who steer without a pointer.
    if (index == 0 && target == ButtonState::Visible && !Engine::EventSystem::IsPointing())
        entry.button->Select();
}

void BurgerMenu::SetOpen(bool isOpen, bool immediately) {
    _isOpen = isOpen;
    // The covering button catches taps only while the menu is open; otherwise it would block what
    // lies beneath.
    _hideAllButton->TargetGraphic()->raycastTarget = isOpen;
    _backgroundCanvasGroup->SetShown(isOpen, FadeUnless(immediately));
}

// A gradual closing has already cleared _isOpen, so it runs on to its end here; only an open menu
// is hidden at once.
void BurgerMenu::SetActive(bool enable, bool immediately) {
    _isActive = enable;
    _burgerButtonCanvasGroup->SetShown(enable, FadeUnless(immediately));
    if (enable)
        return OnShow();
    if (_isOpen)
        HideMenu(true); // no way is left to close it
    OnHide();
}

// Leaves _isActive and the burger button as they are, unlike SetActive(false). OnHide is called at
// once, even if the buttons are still sliding out.
void BurgerMenu::HideBurgerMenu(bool immediately) {
    HideMenu(immediately);
    OnHide();
}

// Does nothing while inactive, so the dots keep their last state until a call after activation.
void BurgerMenu::UpdateAlerts() {
    if (!_isActive)
        return;
    if (_menuAlertCanvasGroup)
        _menuAlertCanvasGroup->SetShown(NavigationGraph::IsPainted(UINavigationConfig::Instance().BurgerMenuNode()));
    for (BurgerMenuButton* button : _menuButtons)
        button->UpdateAlert();
}

} // namespace Game::UI
