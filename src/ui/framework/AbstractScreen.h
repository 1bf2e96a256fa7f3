#pragma once

#include "engine/json/Json.h"
#include "engine/ui/EventSystem.h"
#include "guide/NavigationNode.h"
#include "ui/framework/ScreenView.h"
#include "ui/widgets/layout/RootUIElement.h"

#include <utility>

namespace Engine {
class Canvas;
class GraphicRaycaster;
} // namespace Engine

namespace Game::UI {

class AbstractScreenTab;
class AsynchronousImage;
class CustomToggle;

// A page that fills the screen. The screen manager shows one at a time and calls all that is virtual here; views below
// the screen follow its events. A screen may have tabs, of which one is shown.
class AbstractScreen : public RootUIElement, public IViewRoot, public Engine::IPages {
    REFLECTED(AbstractScreen)

public:
    using EnableSate = UI::EnableSate;
    using AnalyticsParams = std::vector<std::pair<std::string_view, Engine::Json>>;

    Data::UINavigationNodeId NavigationNodeId() const { return _navigationNodeId; }
    // The place where the player then is.
    virtual Data::UINavigationNodeId GetTransitionNodeId() const { return _navigationNodeId; }
    // Of that place. Plain data where it has none.
    const ScreenData& Data() const { return *_data; }
    const std::vector<AbstractScreenTab*>& Tabs() const { return _tabs; }
    int CurrentTabIndex() const { return _currentTabIndex; } // -1 before it was first shown
    // The first tab of exactly this class and its number; null and 0 when there is none.
    template <class T>
    std::pair<T*, int> GetTab() const {
        const int index = FindTab(T::StaticType);
        return index < 0 ? std::pair<T*, int>(nullptr, 0)
                         : std::pair(static_cast<T*>(static_cast<Engine::Object*>(TabObject(index))), index);
    }
    template <class T>
    int GetTabIndex() const {
        return std::max(FindTab(T::StaticType), 0);
    }
    bool Initialized() const { return _initialized; }
    // By a gamepad's shoulder buttons: 1 to the next one, -1 to the one before.
    virtual void TurnPage(int step);
    // Of the pages, some of them perhaps null or hidden.
    virtual std::vector<CustomToggle*> PageToggles() const;
    // What opens them, in their order; only those that are there.
    virtual std::vector<Engine::Selectable*> PageButtons() const;
    Engine::Selectable* OpenTab() const override;

    bool IsEnabled() const override;
    bool ParentIsEnabled() const override { return IsEnabled(); }
    IViewRoot* GetTopParent() override { return this; }
    // Shown, and moving something: no other screen can be opened meanwhile.
    virtual bool IsBusy() const;
    // These as the screen and its open tab want it.
    virtual bool ShowPlayButton() const { return IsWanted(&AbstractNodeUIData::ShowPlayButton); }
    virtual bool IsFriendsButtonInteractable() const {
        return IsWanted(&AbstractNodeUIData::IsFriendsButtonInteractable);
    }
    bool ShowShopButton() const { return IsWanted(&AbstractNodeUIData::ShowShopButton); }
    virtual int DefaultTabIndex() const { return 0; }
    // Whether a gamepad comes back to what it selected here last, not to the default, when the player comes from that
    // tab of the screen, or from another screen (null).
    virtual bool IsWayBack(const AbstractScreenTab* closed) const { return false; }
    // Otherwise a step back leads on to what the player saw before it.
    virtual bool CanBeReturnedTo() const { return true; }
    // The hero or the weapon that it is about, if any. It closes when newer configuration lacks that.
    virtual const Data::AbstractData* Subject() const { return nullptr; }
    // What it is about is over. It closes then.
    virtual bool HasEnded() const { return false; }
    // What would need the meta server has come already, so that it opens without one.
    virtual bool HasAllItShows() const { return false; }
    // What analytics learns of a visit.
    virtual AnalyticsParams GetAnalyticsEventParams() const { return {}; }

    // Once its objects are made, at the place of the menus where it stands.
    void SetUp(Data::UINavigationNodeId place);
    // What all screens have in common, with the hook of that name.
    void HandleMandatoryInit();
    void HandlePreload(int tabIndex, int dataId);
    void HandleEnable(const EnableSate& asked);
    void HandleDisable();
    void HandleUpdate();
    void HandleDataChanged();
    void HandleAlertsChanged();
    void HandleClanChanged();

    // The hooks are empty, so a screen never passes them on. What several screens are built upon, such as a catalogue,
    // leaves them free: it follows the events, as views do, from its MandatoryInit on.

    // Once, when the screen is made; and once before it is first shown.
    virtual void Init() {}
    virtual void PostInit() { InitEnablableComponentsList(); }
    virtual void MandatoryInit() {}
    // When the change to this screen begins, while the old one is still seen.
    virtual void Preload(int tabIndex, int dataId) {}
    // Before anything of it is there: what it will show. It may open elsewhere than was asked for.
    virtual void BeforeEnable(EnableSate& state) {}
    virtual void Enable(const EnableSate& state) {}
    virtual void Disable() {}
    // Once per frame while it is shown.
    virtual void UpdateScreen() {}
    virtual void LateUpdateScreen() {}
    // While it is shown: the account or a setting changed, of which its views hear next; news came or went.
    virtual void OnDataChanged() {}
    virtual void OnAlertsChanged() {}
    // Also while another screen is shown.
    virtual void OnClanChanged() {}

    void ToggleTab(const AbstractScreenTab* tab);
    virtual void ToggleTab(int tabIndex);
    // Within the open tab.
    void ScrollToActiveItem(int activeDataIndex, bool immediately, bool enableScroll) const;
    // A tab's toggle changed. The data id names an entry to be opened, -1 for none.
    virtual void OnToggle(int tabIndex, bool value, int dataId, bool isReturn);

    // The buttons that all screens share.
    virtual void OnPlayButtonClicked();
    virtual void OnGroupButtonClicked();
    virtual void OnHomeButtonClicked();
    virtual void OnBackButtonClicked();

private:
    bool IsWanted(bool (AbstractNodeUIData::*element)() const) const;
    int FindTab(const Engine::Type& type) const;
    Engine::Object* TabObject(int index) const;
    void SetShown(bool isShown);
    void ShowElementsOf(const AbstractScreenTab& tab) const;

    Data::UINavigationNodeId _navigationNodeId;
    Engine::Canvas* _canvas = nullptr; // that of its own object when not set
    std::vector<AbstractScreenTab*> _tabs;
    std::vector<AsynchronousImage*> _asynchronousImages; // loaded while it is shown

    const ScreenData* _data = nullptr;
    Engine::GraphicRaycaster* _raycaster = nullptr;
    bool _initialized = false;
    int _currentTabIndex = -1;
};

} // namespace Game::UI
