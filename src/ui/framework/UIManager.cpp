#include "ui/framework/UIManager.h"

#include "account/Account.h"
#include "battle/MatchResultHelper.h"
#include "characters/input/MappedConstants.h"
#include "characters/input/MappedInputManager.h"
#include "config/patch/DataUpdateManager.h"
#include "content/battle/BattleRoyaleData.h"
#include "content/battle/ZombieModeData.h"
#include "core/assets/RenderTextureManager.h"
#include "core/settings/LocalSettings.h"
#include "core/settings/Switches.h"
#include "core/startup/LaunchParams.h"
#include "core/startup/MaintenanceManager.h"
#include "core/text/TextsManager.h"
#include "core/util/AnalyticsEvent.h"
#include "core/util/SceneObjectUtils.h"
#include "engine/assets/Assets.h"
#include "engine/base/Log.h"
#include "engine/device/Device.h"
#include "engine/device/Storage.h"
#include "engine/graphics/RenderTexture.h"
#include "engine/input/Input.h"
#include "engine/scene/Guard.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/Selectable.h"
#include "engine/world/Time.h"
#include "guide/AlertManager.h"
#include "guide/Announcements.h"
#include "guide/NavigationGraph.h"
#include "guide/Operation.h"
#include "meta/ServerConnection.h"
#include "progression/EventData.h"
#include "progression/MarathonData.h"
#include "progression/competitions/Competitions.h"
#include "progression/schedule/LobbyTimers.h"
#include "progression/schedule/ScheduleConfig.h"
#include "progression/schedule/ScheduleManager.h"
#include "session/ClientManager.h"
#include "shop/VipShopData.h"
#include "shop/products/Bonuses.h"
#include "shop/products/EventShopData.h"
#include "shop/products/GachaKitData.h"
#include "social/Group.h"
#include "social/NotificationManager.h"
#include "social/clan/Clan.h"
#include "social/clan/ClanShopItemData.h"
#include "ui/clan/ClanActions.h"
#include "ui/framework/AbstractScreenTab.h"
#include "ui/framework/AmbientPlayer.h"
#include "ui/framework/CountryPicker.h"
#include "ui/framework/ListScreenTab.h"
#include "ui/framework/ScreenLook.h"
#include "ui/framework/ScreenPlaces.h"
#include "ui/framework/ServiceMessage.h"
#include "ui/framework/UnsavedChanges.h"
#include "ui/loadout/LoadoutCard.h"
#include "ui/menu/NavigationButtons.h"
#include "ui/menu/UINavigationControls.h"
#include "ui/overlays/DebugInfoOverlay.h"
#include "ui/overlays/DebugSafeArea.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/preview/RenderCaptureManager.h"
#include "ui/shop/ShopScreen.h"
#include "ui/social/MatesReady.h"
#include "ui/social/MergeAccount.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"
#include "ui/widgets/controls/CustomToggle.h"
#include "ui/widgets/images/AsynchronousGraphics2D.h"
#include "ui/widgets/layout/ScreenScalers.h"

#include <algorithm>
#include <exception>
#include <utility>

namespace Game {

using Data::UINavigationNodeId;
using UI::NavigationGraph;
namespace Action = MappedConstants::Action;

REFLECT(UIManager, Engine::Component, FIELD(_screens), FIELD(_screensRoot), FIELD(_uiRoot), FIELD(_canvasScaler),
        FIELD(_safeZoneCanvas, Engine::MayBeMissing), FIELD(_uiNavigationControls, Engine::MayBeMissing),
        FIELD(_fxBackground, Engine::MayBeMissing), FIELD(_ambientPlayer, Engine::MayBeMissing),
        FIELD(_uiScreenFXRoot, Engine::MayBeMissing), FIELD(_timerManager, Engine::MayBeMissing),
        FIELD(_debugInfoOverlay, Engine::MayBeMissing), FIELD(_debugSafeArea, Engine::MayBeMissing),
        FIELD(_serviceMessage, Engine::MayBeMissing), FIELD(popupMessageManager), FIELD(_changeScreenFader),
        FIELD(_changeScreenFaderCanvas), FIELD(_changeScreenFaderRaycaster), FIELD(_changeScreenFaderAsyncs))

UIManager::UIManager() : _screens(std::make_unique<UI::ScreenPlaces>()) {}

UIManager::~UIManager() = default;

UIManager::State::State(UI::AbstractScreen* screen, int tabIndex, int dataId, int activeDataId, bool isActiveItemShown)
    : screen(screen), navigationNodeId(screen ? screen->GetTransitionNodeId() : UINavigationNodeId()),
      tabIndex(tabIndex), dataId(dataId), activeDataId(activeDataId), isActiveItemShown(isActiveItemShown) {}

bool& UIManager::activateZombieModeScreenOnAwake() {
    static constinit const Engine::WorldLocal<bool> flag;
    return *flag;
}

namespace {

// Tells of each beginning and end of these kinds.
template <class... Kinds>
void FollowSchedule(UIManager& owner, const Engine::Action<>& call) {
    Managers::ScheduleManager& schedule = *Managers::ScheduleManager::Instance();
    (schedule.GetManager<Kinds>().OnEntriesGroupUpdate.Add(&owner, [call](const auto&) { call(); }), ...);
}

} // namespace

void UIManager::Awake() {
    Singleton::Awake();
    Engine::Scenes::KeepAcrossLoads(GetSceneObject());
    _places = _screens->All();
    Report("LoadCompleted", {{"durationMs", static_cast<int>(Engine::Time::RealTime() * 1000)}});
    UINavigationConfig::Instance().BuildNavigationGraph();
    InitSafeArea();
    if (_canvasScaler)
        UI::RenderTextureManager::referenceResolution() = _canvasScaler->referenceResolution;
    if (_uiNavigationControls) {
        _uiNavigationControls->Init();
        _uiNavigationControls->onHomeButtonClick.Add(this, &UIManager::OnHomeButtonClick);
        _uiNavigationControls->onBackButtonClick.Add(this, &UIManager::OnBackButtonClick);
    }
    // The game comes up behind the cover.
    if (activateZombieModeScreenOnAwake())
        ActivateZombieModeScreen(false);
    else if (_screens->startScreen.node.IsValidValue())
        ActivateStartScreen();
    SetCover(true, true);
    Account::OnChanged().Add(this, &UIManager::OnDataChanged);
    Account::OnPlayerIdChanged().Add(this, &UIManager::OnPlayerChanged);
    DataUpdateManager::OnPatchApplied().Add(this, &UIManager::OnDataChanged);
    Clan::Instance().onChanged.Add(this, [this] {
        for (const UI::ScreenPlace* place : _places)
            if (place->screen)
                place->screen->HandleClanChanged();
        OnDataChanged();
    });
    Clan::Instance().onInvitesChanged.Add(this, &UIManager::OnDataChanged);
    UI::ClanActions::WatchInvites();
    UI::MatesReadyMessage::Watch();
    UI::MergeAccountDialogMessage::Watch();
    UI::WhoPlaysMessage::Watch();
    LocalSettings::OnChanged().Add(this, &UIManager::OnDataChanged);
    FollowSchedule<VipShopData, EventData, EventShopData, EventCurrencySaleData, FirstPurchaseBonus, EliteClanShop,
                   MarathonData, BattleRoyaleData, ZombieModeData, AbstractCompetitionData, GachaKitData>(
        *this, [this] { OnDataChanged(); });
    UI::AlertManager::OnAlertsChange().Add(this, &UIManager::OnAlertsChanged);
    UI::AlertManager::Generators(); // they tell by themselves from now on
    Competition::CompetitionsHelper::Instance().OnChanged.Add(
        this, [](const Meta::CompetitionState&) { UI::AlertManager::Account().UpdateDataProvider(); });
    NavigationGraph::OnChanged().Add(this, &UIManager::OnNavigationGraphChange);
    ClientManager& session = *ClientManager::Instance();
    session.OnStateChanged.Add(this, &UIManager::OnSessionStateChanged);
    session.OnTrainingFinished.Add(this, &UIManager::OnTrainingFinished);
    session.SetScreens(this);
    if (Engine::Device::Info().platform != Engine::Platform::Desktop)
        session.SetInputHandler(this);
    UI::UIEventObserver::Init();
    if (_serviceMessage)
        _serviceMessage->Init();
    MaintenanceManager::Instance()->OnMaintenanceChanged.Add(this, &UIManager::OnMaintenanceChanged);
    if (_timerManager) {
        _timerManager->Init();
        // Something can be had now that couldn't before, or was taken on another device.
        for (AbstractTimer* timer : std::initializer_list<AbstractTimer*>{
                 _timerManager->GetTimer<PeriodicRewardTimer>(), _timerManager->GetTimer<RandomAdsTimer>(),
                 _timerManager->GetTimer<HeroShardsAdsTimer>()})
            if (timer)
                timer->OnTimerChanged.Add([this](bool) { OnDataChanged(); });
    }
}

void UIManager::OnDestroy() {
    if (ClientManager::HasInstance())
        ClientManager::Instance()->SetScreens(nullptr);
    Singleton::OnDestroy();
}

void UIManager::Start() {
    // The server will take him for somebody new the next time.
    if (!Engine::Device::Info().isIdKept && !LaunchParams::WithoutMeta())
        Announcements::Tell(
            {.message = TextsManager::GetTextFormat("dialog_message_nothing_kept", Engine::Storage::Folder()),
             .ok = {{}}},
            Announcement::Rank::Service);
}

UI::AbstractScreen* UIManager::MakeScreen(UI::ScreenPlace& place) {
    if (place.screen)
        return place.screen;
    const auto* layout = Engine::Assets::Load<UI::AbstractScreen>(place.layout);
    if (!layout) {
        Engine::Log::Error("There is no screen in the layout \"{0}\"", place.layout);
        return nullptr;
    }
    place.screen = &Engine::Instantiate(*layout, &_screensRoot->GetTransform());
    place.screen->GetSceneObject().name = place.layout.substr(place.layout.rfind('/') + 1);
    place.screen->SetUp(place.node);
    for (UI::SafeAreaUIScaler* scaler :
         place.screen->GetSceneObject().GetComponentsInChildren<UI::SafeAreaUIScaler>(true))
        scaler->Init();
    return place.screen;
}

// Who plays now has been nowhere yet, and finds no page as the one before him has left it.
void UIManager::OnPlayerChanged() {
    _prevStates.clear();
    for (UI::ScreenPlace* place : _places)
        place->isFormer = place->screen && place != &_screens->startScreen && place != &_screens->gameScreen;
    DropFormerScreens();
}

// They are made anew when somebody goes there. That on which he is goes once nothing leads him back there.
void UIManager::DropFormerScreens() {
    constexpr double answersCome = 120; // seconds in which they may still hear of what was asked on them
    for (UI::ScreenPlace* place : _places) {
        if (_isBusy || !place->isFormer || place->screen == CurrentScreen() || LeadsBackTo(*place->screen))
            continue;
        place->screen->SetObjectActive(false);
        Engine::Destroy(&place->screen->GetSceneObject(), answersCome);
        place->screen = nullptr;
        place->isFormer = false;
    }
}

UI::ScreenPlace* UIManager::FindPlace(UINavigationNodeId id) const {
    const auto* tabData = NavigationNode::GetUIData<TabData>(id);
    const auto found = std::ranges::find_if(_places, [&](const UI::ScreenPlace* place) {
        if (place->node == id)
            return true;
        if (place->screen && std::ranges::find(place->screen->Tabs(), id, &UI::AbstractScreenTab::NavigationNodeId) !=
                                 place->screen->Tabs().end())
            return true;
        const auto* data = NavigationNode::GetUIData<ScreenData>(place->node); // also lists pages that are no tabs
        return tabData && data && std::ranges::find(data->TabsData(), tabData) != data->TabsData().end();
    });
    return found == _places.end() ? nullptr : *found;
}

std::pair<UI::AbstractScreen*, UI::AbstractScreenTab*> UIManager::GetScreenAndTab(UINavigationNodeId id) {
    UI::ScreenPlace* place = FindPlace(id);
    UI::AbstractScreen* screen = place ? MakeScreen(*place) : nullptr;
    if (!screen)
        return {};
    const auto tab = std::ranges::find(screen->Tabs(), id, &UI::AbstractScreenTab::NavigationNodeId);
    return {screen, tab == screen->Tabs().end() ? nullptr : *tab};
}

UI::ScreenPlace* UIManager::FindPlace(const Engine::Type& screenType) const {
    const auto found = std::ranges::find_if(_places, [&](const UI::ScreenPlace* place) {
        const auto* data = NavigationNode::GetUIData<ScreenData>(place->node);
        return place->screen ? &place->screen->GetType() == &screenType : data && data->ScreenType() == &screenType;
    });
    return found == _places.end() ? nullptr : *found;
}

UI::AbstractScreen* UIManager::FindScreen(const Engine::Type& type) {
    UI::ScreenPlace* place = FindPlace(type);
    return place ? MakeScreen(*place) : nullptr;
}

bool UIManager::IsBuilt(UINavigationNodeId id) const {
    const UI::ScreenPlace* place = FindPlace(id);
    const auto* data = place ? NavigationNode::GetUIData<ScreenData>(place->node) : nullptr;
    return place && !(data && data->UnderConstruction());
}

std::string UIManager::CurrentScreenName() const {
    return CurrentScreen() ? CurrentScreen()->GetSceneObject().name : "None";
}

IScreens* IScreens::Current() {
    return UIManager::Instance();
}

IPopups& UIManager::Popups() const {
    return *popupMessageManager;
}

bool UIManager::IsBusy() const {
    return _isBusy || std::ranges::any_of(_places, [](const UI::ScreenPlace* place) {
               return place->screen && place->screen->IsBusy();
           });
}

bool UIManager::IsScreenAvailableOnlineOnly(UINavigationNodeId screenNodeId, int tabIndex) {
    const auto* data = NavigationNode::GetUIData<ScreenData>(screenNodeId);
    return data && (data->OnlineOnly() || data->TabOnlineOnly(tabIndex));
}

// What needs the meta server can't be seen without it.
static bool LacksConnection(const UIManager::State& state) {
    const Meta::ServerConnection* connection = Meta::ServerConnection::Current();
    return connection && connection->IsUseless() && !state.screen->HasAllItShows() &&
           UIManager::IsScreenAvailableOnlineOnly(state.navigationNodeId, state.tabIndex);
}

bool UI::AsksAboutChangesBefore(const Engine::Action<>& leaving) {
    const UIManager::State& here = UIManager::Instance()->CurrentState();
    if (!here.screen || here.screen->Tabs().empty())
        return false;
    auto* page = dynamic_cast<IUnsavedChanges*>(here.screen->Tabs()[here.tabIndex]);
    return page && page->AsksBefore(leaving);
}

// Where nobody stays, nor goes back to: a match and what leads there, and a kit that is open.
static bool IsPassing(const UI::AbstractScreen* screen, const UI::ScreenPlaces& screens) {
    return screen == screens.kitOpeningScreen.screen || screen == screens.matchmakingScreen.screen ||
           screen == screens.gameInfoScreen.screen || screen == screens.gameScreen.screen;
}

void UIManager::ChangeScreen(const State& state, const ChangeOptions& options) {
    if (LacksConnection(state)) {
        PopupMessages().ShowConnectToChangeAccountMessage();
        return;
    }
    if (!_isBusy && !IsPassing(state.screen, *_screens) &&
        UI::AsksAboutChangesBefore([=, this] { ChangeScreen(state, options); }))
        return;
    if (!state.screen->Initialized())
        state.screen->HandleMandatoryInit();
    _changeScreenRoutine.Stop();
    _changeScreenRoutine = StartRoutine(ChangeScreenRoutine(state, options));
}

namespace {

// Previews go with the screen that showed them.
void CheckForUnloadedRenderTextures() {
    if constexpr (!LaunchParams::ReleaseVersion)
        for (const Engine::RenderTexture* texture : UI::RenderTextureManager::allocatedTextures())
            Engine::Log::Error("RenderTexture wasn't unloaded properly: {0}", texture->name);
}

} // namespace

Engine::Routine UIManager::ChangeScreenRoutine(State state, ChangeOptions options) {
    const float fadeTime = options.immediately || !_changeScreenFader ? 0 : _changeScreenFader->FadeTime();
    OnScreenChangeStart.Raise();
    _isBusy = true;
    _arePopupsDoomed = options.closeAllPopups;
    state.screen->HandlePreload(state.tabIndex, state.dataId);
    SetCover(true, options.immediately);
    if (fadeTime > 0)
        co_await Engine::UnscaledSeconds(fadeTime);

    if (options.closeAllPopups)
        PopupMessages().CloseAll(true);
    _arePopupsDoomed = false;
    if (const Engine::Action<> tell = std::exchange(_tellThen, {}))
        tell();
    // A screen that fails must not lock the menus.
    Engine::Guard(*this, [&] { LeaveScreen(state, options.isReturn); });
    if (!PopupMessages().VisiblePopup())
        CheckForUnloadedRenderTextures();
    GraphicsQualityManager& quality = GraphicsQualityManager::Instance();
    if (!options.immediately && quality.TryApplyNewQualitySettings())
        while (quality.IsBusy())
            co_await Engine::NextFrame();
    Engine::Guard(*this, [&] { EnterScreen(state, options); });
    if (!options.immediately)
        co_await Engine::NextFrame();

    if (_changeScreenFader)
        _changeScreenFader->Hide(FadeUnless(options.immediately));
    OnScreenFadeOut.Raise();
    if (fadeTime > 0)
        co_await Engine::UnscaledSeconds(fadeTime);
    SetCover(false, true);
    _isBusy = false;
    DropFormerScreens();
    OnScreenChangeEnd.Raise();
}

void UIManager::SetCover(bool isShown, bool immediately) {
    if (!_changeScreenFader)
        return;
    _changeScreenFader->SetShown(isShown, FadeUnless(immediately));
    _changeScreenFaderCanvas->SetEnabled(isShown);
    _changeScreenFaderRaycaster->SetEnabled(isShown);
    for (UI::AsynchronousImage* image : _changeScreenFaderAsyncs)
        if (isShown)
            image->Load();
        else
            image->Unload();
}

void UIManager::LeaveScreen(const State& next, bool isReturn) {
    if (_uiNavigationControls)
        _uiNavigationControls->SetActive(false, true);
    UI::AbstractScreen* screen = CurrentScreen();
    _prevScreenName = screen ? screen->GetSceneObject().name : "UNDEFINED";
    if (screen) {
        if (!screen->Tabs().empty()) {
            const UI::AbstractScreenTab& tab = *screen->Tabs()[_currentState.tabIndex];
            _currentState.dataId = tab.LastUsedItemIndex();
            _currentState.activeDataId = tab.LastUsedActiveItemIndex();
            _currentState.isActiveItemShown = tab.IsLastUsedItemWasActive();
        }
        screen->HandleDisable();
        if (UI::RenderCaptureManager* previews = UI::RenderCaptureManager::Instance())
            previews->ClearAllScenes();
        screen->HandleUpdate();
        // Nobody goes back to a kit that is open, to a match, nor to the same screen.
        const bool isNew =
            _prevStates.empty() || (!_prevStates.back().Compare(_currentState) && !_currentState.Compare(next));
        const bool isPassing = IsPassing(screen, *_screens);
        if (Engine::EventSystem* events = Engine::EventSystem::Current(); events && isPassing)
            events->ForgetScreen(screen->GetSceneObject()); // the next one begins anew
        if (!isReturn && !isPassing && isNew)
            _prevStates.push_back(_currentState);
        else if (isReturn && !_prevStates.empty() && _prevStates.back().Compare(next))
            _prevStates.pop_back(); // he is there again, by a way of his own
    }
    if (next.screen == _screens->startScreen.screen)
        _prevStates.clear();
}

void UIManager::EnterScreen(const State& state, const ChangeOptions& options) {
    const State before = std::exchange(_currentState, state);
    UI::AbstractScreen& screen = *state.screen;
    const ScreenData& data = screen.Data();
    if (_fxBackground)
        _fxBackground->SetActive(GetScreenFXBackgroundType(screen));
    if (_ambientPlayer)
        _ambientPlayer->Play(data.AmbientPlayerType(), data.AmbientStartDelay(), data.AmbientStopDelay());
    Engine::Input::SetMultiTouchEnabled(data.MultitouchEnabled());
    ActivateSafeZone(data.ShowSafeZoneGradients());
    if (_uiNavigationControls)
        _uiNavigationControls->SetEnableActivation(true);
    const auto tabOf = [&](const State& place) -> const UI::AbstractScreenTab* {
        const auto& tabs = screen.Tabs();
        return tabs.empty() ? nullptr : tabs[std::min(static_cast<std::size_t>(place.tabIndex), tabs.size() - 1)];
    };
    // A tab may have a place of its own within its screen's.
    const UI::AbstractScreenTab* tab = tabOf(state);
    const Data::UINavigationNodeId tabNode = tab ? tab->NavigationNodeId() : Data::UINavigationNodeId();
    NavigationGraph::TransitTo(screen.GetTransitionNodeId(), tabNode.IsValidValue(), options.isReturn);
    if (tabNode.IsValidValue())
        NavigationGraph::TransitTo(tabNode, false, false);
    if (Engine::EventSystem* events = Engine::EventSystem::Current()) {
        const UI::AbstractScreenTab* last = before.screen == &screen ? tabOf(before) : nullptr;
        const UI::AbstractScreenTab* closed = last != tab ? last : nullptr;
        const bool isWayBack = screen.IsWayBack(closed);
        if (isWayBack && closed)
            events->Forget(closed->GetTransform());
        const bool isFromBattle = before.screen && before.screen == _screens->gameScreen.screen;
        for (const UI::ScreenPlace* place : _places)
            if (isFromBattle && place->screen) // he begins anew, wherever he goes from here
                events->ForgetScreen(place->screen->GetSceneObject());
        events->ComeTo(screen.GetSceneObject(), (options.isReturn || isWayBack) && !isFromBattle);
    }
    options.onScreenPreEnable();
    screen.HandleEnable({.tabIndex = state.tabIndex,
                         .dataId = state.dataId,
                         .isReturn = options.isReturn,
                         .activeDataId = state.activeDataId,
                         .showActiveItem = state.isActiveItemShown,
                         .childNodeIdValue = options.childNodeId.Value()});
    if (!screen.Tabs().empty())
        _currentState.tabIndex = screen.CurrentTabIndex(); // another one than asked for when there is no such tab
    screen.HandleAlertsChanged();
}

// Whoever comes back to the shop has seen its offer.
static void SkipOffer(UI::AbstractScreen* screen) {
    if (auto* shop = dynamic_cast<UI::ShopScreen*>(screen))
        shop->SkipOffer = true;
}

void UIManager::ForgetWhereNothingLeads() {
    const auto leadsNowhere = [this](const State& state) {
        return !state.screen->CanBeReturnedTo() || state.Compare(_currentState) || LacksConnection(state);
    };
    while (!_prevStates.empty() && leadsNowhere(_prevStates.back()))
        _prevStates.pop_back();
}

void UIManager::GoBack(bool hideAllPopups, bool usePrevStateData) {
    ForgetWhereNothingLeads();
    if (_prevStates.empty())
        HomeButtonClick();
    else
        ActivatePreviousScreen(hideAllPopups, usePrevStateData);
}

void UIManager::ActivatePreviousScreen(bool hideAllPopups, bool usePrevStateData, bool immediately,
                                       const Engine::Action<>& onScreenPreEnable) {
    ForgetWhereNothingLeads();
    if (_prevStates.empty())
        return;
    State state = _prevStates.back();
    _prevStates.pop_back(); // also when the player stays for his changes
    if (!usePrevStateData)
        state = State(state.screen, state.tabIndex);
    SkipOffer(state.screen);
    ChangeScreen(state, {.isReturn = true,
                         .immediately = immediately,
                         .onScreenPreEnable = onScreenPreEnable,
                         .closeAllPopups = hideAllPopups});
}

bool UIManager::LeadsBackTo(const UI::AbstractScreen& screen) const {
    return std::ranges::count(_prevStates, &screen, &State::screen) > 0;
}

void UIManager::ActivatePreviousUINode() {
    const NavigationGraph::State* state = NavigationGraph::PrevState();
    if (!state || IsBusy())
        return;
    if (state->NavigationNodeId == _screens->shopScreen.node)
        SkipOffer(_screens->shopScreen.screen);
    if (!_prevStates.empty())
        _prevStates.pop_back();
    ActivateUINode(state->NavigationNodeId, true);
}

void UIManager::ActivateUINode(UINavigationNodeId id, bool isReturn, UINavigationNodeId childNodeId) {
    const UINavigationNodeId here = NavigationGraph::CurrentState().NavigationNodeId;
    if (childNodeId.IsValidValue() && here == id && here == childNodeId)
        return;
    const bool isInEditor = IsAt(_screens->optionsScreen) && _currentState.tabIndex > 0; // the settings lie behind it
    if (!childNodeId.IsValidValue() && id == _currentState.navigationNodeId && !isInEditor)
        return;
    const UI::ScreenPlace* place = FindPlace(id);
    if (!place) {
        const NavigationNode* node = NavigationNode::Find(id);
        Engine::Log::Error("Screen {0} id: {1} not found!", node ? node->name : "NONE", id);
        return;
    }
    if (IsBusy())
        return;
    if (!IsBuilt(id)) {
        UI::Say("dialog_message_screen_under_construction")();
        return;
    }
    if (!IsScreenAvailable(place->node))
        return;
    if (ClientManager::Instance()->IsTakenByMatch()) {
        Engine::Log::Error("Activation button click handler called in wrong state: {0}",
                           Engine::EnumName(ClientManager::Instance()->State()));
        return;
    }
    LeaveGameResult();
    if (place == &_screens->startScreen && !isReturn && IsWithZombieSquad())
        return OnHomeButtonClick();
    const auto [screen, tab] = GetScreenAndTab(id);
    if (!screen)
        return;
    const auto& tabs = screen->Tabs();
    const auto found = std::ranges::find(tabs, tab);
    const int tabIndex = found == tabs.end() ? screen->DefaultTabIndex() : static_cast<int>(found - tabs.begin());
    if (place == &_screens->equipmentScreen && !isReturn)
        UI::LoadoutBans::SetMatch(nullptr); // he comes from no tournament
    // A page that is no tab, such as an event's, is found by the screen itself.
    const UINavigationNodeId page = tab || id == place->node ? childNodeId : id;
    ChangeScreen(State(screen, tabIndex), {.isReturn = isReturn, .childNodeId = page});
}

void UIManager::UpdateServiceMessageState(bool maximize) {
    if (_serviceMessage)
        _serviceMessage->UpdateState(maximize);
}

void UIManager::ActivateSafeZone(bool flag) {
    if (_safeZoneCanvas)
        _safeZoneCanvas->SetEnabled(flag);
}

void UIManager::DisableNavigationElements() {
    if (!_uiNavigationControls)
        return;
    _uiNavigationControls->SetActive(false, false);
    _uiNavigationControls->SetEnableActivation(false);
}

void UIManager::TryToShownavigationElements() {
    if (_uiNavigationControls)
        _uiNavigationControls->TryToActivateNavigationUI();
}

void UIManager::Update() {
    if (CurrentScreen())
        CurrentScreen()->HandleUpdate();
    UpdateFrameRate();
    UpdateDebugOverlays();
    if (_serviceMessage) // it would hide what comes out of a box, and is read afterwards
        _serviceMessage->SetObjectActive(!IsAt(_screens->kitOpeningScreen));
    if (Engine::EventSystem* events = Engine::EventSystem::Current())
        events->sendNavigationEvents = HasSomethingToChoose();
    CheckHardwareBackKey();
    CheckTabKeys();
    if (_timerManager && !IsAt(_screens->gameScreen))
        _timerManager->Update();
}

void UIManager::LateUpdate() {
    if (CurrentScreen())
        CurrentScreen()->LateUpdateScreen();
}

// The player's choice is for battles, and may change in the middle of one.
void UIManager::UpdateFrameRate() const {
    if (IsAt(_screens->gameScreen))
        GraphicsQualityManager::Instance().UpdateVSync();
    else
        GraphicsQualityManager::UpdateVSync(GraphicsQualityManager::VSyncMode::EveryVBlank);
}

// They are made only for who wants to see them.
void UIManager::UpdateDebugOverlays() {
    if (_debugInfoOverlay) {
        _debugInfoOverlay->SetObjectActive(Switches::DebugInfo.IsOn());
        if (Switches::DebugInfo.IsOn())
            _debugInfoOverlay->UpdateDebugInfo();
    }
    if (_debugSafeArea)
        _debugSafeArea->SetActive(Switches::DebugSafeArea.IsOn());
}

// What unfolds over a page goes before it.
static UI::CountryPicker* OpenCountries(const UI::AbstractScreen* screen) {
    return screen ? screen->GetSceneObject().GetComponentInChildren<UI::CountryPicker>() : nullptr;
}

static bool ClosesCountries(const UI::AbstractScreen* screen) {
    auto* picker = OpenCountries(screen);
    if (picker)
        picker->Close();
    return picker;
}

// It opened a moment ago, but whoever presses now means it. What it offers may still wait for him to read.
static bool WasJustSeen(const UI::AbstractPopupMessage* popup) {
    struct Opened {
        const UI::AbstractPopupMessage* popup = nullptr;
        double time = 0;
    };
    static constinit const Engine::WorldLocal<Opened> opened;
    const double now = Engine::Time::UnscaledTime();
    if (std::exchange(opened->popup, popup) != popup)
        opened->time = now;
    constexpr double glance = 0.45, moment = 1.2; // seconds, with those in which it grows
    return popup && now - opened->time > glance && now - opened->time < moment;
}

void UIManager::CheckHardwareBackKey() {
    using Engine::GamepadButton, Engine::Input;
    // In a battle B has other work, unless something lies above that or the results are there.
    const UI::AbstractPopupMessage* popup = popupMessageManager ? PopupMessages().VisiblePopup() : nullptr;
    const bool hasPopup = popup, wasJustSeen = WasJustSeen(popup);
    const bool isInMenu = !IsAt(_screens->gameScreen) || hasPopup || NotificationManager::IsMessageOpen() ||
                          ClientManager::Instance()->State() == ClientManager::ClientState::WatchingGameResult;
    const bool asksForMenu = Input::GetButtonDown(GamepadButton::Start);
    // Keys belong to a text while it is typed.
    const bool isPressed =
        asksForMenu || (!Input::IsTyping() && ((isInMenu && Input::GetButtonDown(GamepadButton::East)) ||
                                               Input::GetKeyDown(Engine::Key::Escape) ||
                                               MappedInputManager::Instance()->GetButtonDown(Action::Menu)));
    // The side menu confirms and closes nothing: nobody has to wait for it.
    const bool isHeard = wasJustSeen || !Engine::EventSystem::IgnoresPresses() ||
                         (asksForMenu && !hasPopup && ClientManager::Instance()->IsIdle());
    if (!isPressed || _isBusy || !UI::ListScreenTab::MayLeave() || !isHeard || !popupMessageManager ||
        PopupMessages().OnBackButtonClick() || (_uiNavigationControls && _uiNavigationControls->CloseSideMenu()) ||
        (_serviceMessage && _serviceMessage->PutAside()))
        return;
    // A message may have opened by itself just then: it makes room for the menu. Mere news keep nobody on a page.
    const bool isNews = dynamic_cast<const PassingMessage*>(NotificationManager::ShownMessage());
    const bool hasClosedMessage = NotificationManager::HasInstance() &&
                                  NotificationManager::Instance()->CloseMessage() &&
                                  !(isNews && CurrentState().navigationNodeId != StartScreenNodeId());
    if (asksForMenu)
        ClosesCountries(CurrentScreen()); // they would cover it
    const bool hasMenu = asksForMenu && _uiNavigationControls && _uiNavigationControls->OpenSideMenu();
    if (hasMenu || hasClosedMessage || (asksForMenu && isInMenu && ClientManager::Instance()->IsIdle()))
        return;
    if (ClosesCountries(CurrentScreen()))
        return;
    if (Engine::EventSystem* events = Engine::EventSystem::Current(); events && events->LeadBack())
        return;
    // As the button at the corner, also where there is none.
    if (_uiNavigationControls && _uiNavigationControls->LeadsHome())
        OnHomeButtonClick();
    else
        OnBackButtonClick();
}

bool UIManager::CanTurnPages() const {
    return !Engine::Input::IsTyping() && !IsBusy() && CurrentScreen() && !PopupMessages().VisiblePopup();
}

bool UIManager::IsSideMenuOpen() const {
    return _uiNavigationControls && _uiNavigationControls->IsSideMenuOpen();
}

namespace {

// With what waits there to be taken he goes on.
bool HasPageToEmpty(const UI::AbstractScreen& screen) {
    const int page = screen.CurrentTabIndex();
    return dynamic_cast<const Engine::IPagesToEmpty*>(&screen) && page >= 0 && page < std::ssize(screen.Tabs()) &&
           NavigationGraph::IsPainted(screen.Tabs()[page]->NavigationNodeId());
}

} // namespace

void UIManager::CheckTabKeys() {
    const MappedInputManager& keys = *MappedInputManager::Instance();
    const int step = keys.GetButtonDown(Action::NextTab) - keys.GetButtonDown(Action::PrevTab);
    if (step == 0 || !CanTurnPages())
        return;
    if (const auto* picker = OpenCountries(CurrentScreen()); picker && !picker->IsAskedFor())
        ClosesCountries(CurrentScreen());
    // What unfolds over the tabs, such as the list of countries, is closed first.
    const auto isInReach = [](const Engine::Selectable* tab) {
        return Engine::EventSystem::IsInReach(tab->GetSceneObject());
    };
    if (const auto tabs = CurrentScreen()->PageButtons(); !tabs.empty() && std::ranges::none_of(tabs, isInReach))
        return;
    Engine::EventSystem* events = Engine::EventSystem::Current();
    if (!events)
        return;
    events->TurnPage([&] { CurrentScreen()->TurnPage(step); });
    if (HasPageToEmpty(*CurrentScreen()))
        events->BeginAnew();
}

void UIManager::OnHomeButtonClick() {
    if (!_isBusy && CurrentScreen() && !ClosesCountries(CurrentScreen()))
        CurrentScreen()->OnHomeButtonClicked();
}

void UIManager::OnBackButtonClick() {
    if (_isBusy || !CurrentScreen() || ClosesCountries(CurrentScreen()))
        return;
    const auto& tabs = CurrentScreen()->Tabs();
    if (tabs.empty())
        CurrentScreen()->OnBackButtonClicked();
    else
        tabs[_currentState.tabIndex]->OnBackButtonClicked();
}

void UIManager::OnDataChanged() {
    if (!CurrentScreen())
        return;
    try {
        CurrentScreen()->HandleDataChanged();
    } catch (const std::exception& error) {
        Engine::Log::Error("OnDataChanged: exception occured when updating {0}\n{1}", CurrentScreenName(),
                           error.what());
    }
    OnAlertsChanged();
}

void UIManager::OnAlertsChanged() {
    if (CurrentScreen())
        CurrentScreen()->HandleAlertsChanged();
}

void UIManager::OnNavigationGraphChange(UINavigationNodeId node) {
    for (const auto& entry : _uiScreenFXs)
        entry.second->SetActive(false);
    const auto* look = ScheduleConfig::Instance().GetCurrentInstance<UIScreenFXData>();
    if (!look || !look->FXTemplate() || !_uiScreenFXRoot)
        return;
    Engine::SceneObject*& effect = _uiScreenFXs[look->UIScreenFXId()];
    if (!effect)
        effect = &Utils::SceneObjectUtils::Instantiate(*look->FXTemplate(), &_uiScreenFXRoot->GetTransform());
    effect->SetActive(std::ranges::find(look->NodeIds(), node) != look->NodeIds().end());
}

UI::FXBackground::Type UIManager::GetScreenFXBackgroundType(const UI::AbstractScreen& screen) const {
    const auto* look = ScheduleConfig::Instance().GetCurrentInstance<UIScreenFXData>();
    return look && look->HasFXBackground(screen.GetTransitionNodeId()) ? look->FXBackgroundType()
                                                                       : screen.Data().FxBackgroundType();
}

void UIManager::InitSafeArea() {
    UI::SafeAreaUIScaler::SetGlobalScale(UI::SafeAreaUIScaler::SafeScale());
    for (UI::SafeAreaUIScaler* scaler : GetSceneObject().GetComponentsInChildren<UI::SafeAreaUIScaler>(true))
        scaler->Init();
}

Engine::Vector2 UIManager::GetScaledRectSize(float originWidth, float originHeight) {
    const UIManager* manager = Instance();
    if (!manager || !manager->_uiRoot)
        return {originWidth, originHeight};
    const float width = manager->_uiRoot->Size().x;
    return {width, width * originHeight / originWidth};
}

} // namespace Game
