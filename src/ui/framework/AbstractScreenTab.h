#pragma once

#include "ui/framework/AbstractScreen.h"

namespace Game::UI {

class CustomToggle;
class FadeGroup;

// One of the pages between which a screen's toggles switch. Its screen calls all that is virtual here; views below the
// tab follow its events.
class AbstractScreenTab : public Engine::Component, public IViewRoot {
    REFLECTED(AbstractScreenTab)

public:
    Data::UINavigationNodeId NavigationNodeId() const { return _navigationNodeId; }
    // Plain data where its place has none.
    const TabData& Data() const;
    CustomToggle* Toggle() const { return _toggle; }
    AbstractScreen& ParentScreen() const { return *_parentScreen; }
    // The one that is open, as far as its screen is.
    bool Enabled() const { return _enabled; }

    // What the player left open; a return opens it again.
    int LastUsedItemIndex() const { return _lastUsedItemIndex; }
    int LastUsedActiveItemIndex() const { return _lastUsedActiveItemIndex; }
    bool IsLastUsedItemWasActive() const { return _isLastUsedItemWasActive; }

    bool IsEnabled() const override;
    bool ParentIsEnabled() const override { return _parentScreen->IsEnabled(); }
    IViewRoot* GetTopParent() override { return _parentScreen; }
    virtual bool IsBusy() const { return IsEnabled() && _isBusy; }

    // What all tabs have in common, with the hook of that name. The hooks are empty, as those of a screen.
    void SetUp(AbstractScreen& parentScreen);
    void HandleEnable(const EnableSate& state);
    void HandleDisable();
    void HandleUpdate();
    void HandleDataChanged();

    // As the calls of its screen.
    virtual void Init(AbstractScreen& parentScreen) {}
    virtual void MandatoryInit() {}
    virtual void Enable(const EnableSate& state) {}
    virtual void Disable() {} // once it was open
    virtual void UpdateTab() {}
    virtual void OnDataChanged() {} // also while another tab is open; its views hear next
    virtual void OnAlertsChanged() {}
    virtual void OnClanChanged() {}
    // After the player switched to it.
    virtual Engine::Routine Show();
    virtual void ScrollToActiveItem(int activeDataIndex, bool immediately, bool enableScroll, bool tryToCenter) {}
    virtual void OnBackButtonClicked() { _parentScreen->OnBackButtonClicked(); }
    // Of its screen, whichever tab is open.
    virtual void OnScreenPreload() {}
    virtual void OnScreenEnable() {}

protected:
    AbstractScreenTab() = default;

    void SetActive(bool isOpen);

    float _showTime = 0; // seconds
    int _lastUsedItemIndex = 0;
    int _lastUsedActiveItemIndex = -1;
    bool _isLastUsedItemWasActive = false;
    bool _isBusy = false;

private:
    Data::UINavigationNodeId _navigationNodeId;
    Engine::Canvas* _canvas = nullptr; // that of its own object when not set
    CustomToggle* _toggle = nullptr;
    FadeGroup* _activeStateIndication = nullptr;

    Engine::GraphicRaycaster* _raycaster = nullptr;
    AbstractScreen* _parentScreen = nullptr;
    bool _enabled = false;
};

} // namespace Game::UI
