#pragma once

#include "characters/input/IInputHandler.h"
#include "config/ids/Ids.h"
#include "content/ShopTab.h"
#include "content/battle/TeamId.h"
#include "core/frame/Singletons.h"
#include "engine/base/Event.h"
#include "engine/math/Vector.h"
#include "meta/MatchType.h"
#include "session/ISessionScreens.h"
#include "ui/framework/ServiceMessage.h"
#include "ui/widgets/images/Markers.h"

#include <unordered_map>
#include <utility>

namespace Engine {
class AnimationCurve;
class Canvas;
class GraphicRaycaster;
class RectTransform;
} // namespace Engine

// All screens, in the order in which they are set up and hear of the clan: the member and the class. A screen that
// needs calls of its own before it is opened gets its own class here, and its header a place in UIManager.cpp.
#define UI_SCREENS(X)                                                                                                  \
    X(_startScreen, AbstractScreen)                                                                                    \
    X(_shopScreen, AbstractScreen)                                                                                     \
    X(_optionsScreen, AbstractScreen)                                                                                  \
    X(_creditsScreen, AbstractScreen)                                                                                  \
    X(_kitOpeningScreen, AbstractScreen)                                                                               \
    X(_gameScreen, GameScreen)                                                                                         \
    X(_intelScreen, AbstractScreen)                                                                                    \
    X(_matchmakingScreen, AbstractScreen)                                                                              \
    X(_profileScreenRatingVersion, AbstractScreen)                                                                     \
    X(_friendsScreen, AbstractScreen)                                                                                  \
    X(_gameInfoScreen, AbstractScreen)                                                                                 \
    X(_gameResultScreen, GameResultScreen)                                                                             \
    X(_battleRoyaleResultScreen, AbstractScreen)                                                                       \
    X(_feedbackScreen, AbstractScreen)                                                                                 \
    X(_questsScreen, AbstractScreen)                                                                                   \
    X(_videoPlayerScreen, AbstractScreen)                                                                              \
    X(_fakeGameResultScreenRatingVersion, FakeGameResultScreen)                                                        \
    X(_clanScreen, AbstractScreen)                                                                                     \
    X(_emptyClanScreen, AbstractScreen)                                                                                \
    X(_clanShopScreen, AbstractScreen)                                                                                 \
    X(_clanPassScreen, AbstractScreen)                                                                                 \
    X(_clanSettingsScreen, AbstractScreen)                                                                             \
    X(_kitRewardsPreviewScreen, AbstractScreen)                                                                        \
    X(_randomCollectibleWeaponRewardPreviewScreen, AbstractScreen)                                                     \
    X(_randomOutfitPreviewScreen, AbstractScreen)                                                                      \
    X(_randomKitScreen, AbstractScreen)                                                                                \
    X(_zombieModeScreen, AbstractScreen)                                                                               \
    X(_zombieModeQuestsScreen, AbstractScreen)                                                                         \
    X(_zombieModeResultScreen, AbstractScreen)                                                                         \
    X(_zombieModeRatingsScreen, AbstractScreen)                                                                        \
    X(_tournamentScreen, AbstractScreen)                                                                               \
    X(_equipmentScreen, AbstractScreen)                                                                                \
    X(_weaponsScreen, AbstractScreen)                                                                                  \
    X(_abilitiesScreen, AbstractScreen)                                                                                \
    X(_weaponSkinScreen, AbstractScreen)                                                                               \
    X(_collectibleWeaponScreen, AbstractScreen)                                                                        \
    X(_operatorSkinScreen, AbstractScreen)                                                                             \
    X(_operatorsScreen, AbstractScreen)                                                                                \
    X(_emotionsScreen, AbstractScreen)                                                                                 \
    X(_hatsScreen, AbstractScreen)                                                                                     \
    X(_weaponModulesScreen, AbstractScreen)                                                                            \
    X(_battlePassScreen, AbstractScreen)                                                                               \
    X(_inboxMessagesScreen, AbstractScreen)                                                                            \
    X(_competitionScreen, AbstractScreen)                                                                              \
    X(_ratingTableScreen, AbstractScreen)                                                                              \
    X(_vipShopScreen, AbstractScreen)                                                                                  \
    X(_vipShopInfoScreen, AbstractScreen)                                                                              \
    X(_eventScreen, AbstractScreen)                                                                                    \
    X(_gachaScreen, AbstractScreen)                                                                                    \
    X(_talentsScreen, AbstractScreen)                                                                                  \
    X(_rewardSquareScreen, AbstractScreen)                                                                             \
    X(_rewardSquareSpecialScreen, AbstractScreen)

namespace Game {

class Character;
class PopupMessageManager;
class TimerManager;

namespace UI {
class AbstractScreen;
class AbstractScreenTab;
class AmbientPlayer;
class AsynchronousImage;
class CustomCanvasGroup;
class CustomCanvasScaler;
class FakeGameResultScreen;
class GameResultScreen;
class GameScreen;
class UINavigationControls;
} // namespace UI

// The screens of the game, of which one is shown. It moves between them behind a cover that fades in and out, knows the
// way back, and outlives the scene it stands in.
class UIManager : public Utils::Singleton<UIManager>, public ISessionScreens, public IInputHandler {
    REFLECTED(UIManager)

public:
    enum class DialogMessageOnStartType : std::int32_t {
        None = 0,
        UpdateRequired = 1,
        AuthInOrsantaFailed = 2,
        ReconnectTokenExpired = 3
    };

    // A screen as it is shown.
    struct State {
        State() = default;
        explicit State(UI::AbstractScreen* screen, int tabIndex = 0, int dataId = -1, int activeDataId = -1,
                       bool isActiveItemShown = false);

        bool Compare(const State& other) const { return navigationNodeId == other.navigationNodeId; }

        UI::AbstractScreen* screen = nullptr;
        Data::UINavigationNodeId navigationNodeId;
        int tabIndex = 0;
        int dataId = -1;       // the selected item of the tab, -1 for none
        int activeDataId = -1; // what is selected of this item's details
        bool isActiveItemShown = false;
    };
    struct ChangeOptions {
        bool isReturn = false;
        bool immediately = false;
        Engine::Action<> onScreenPreEnable; // once the old screen is gone, to set up the new one
        bool closeAllPopups = true;
        Data::UINavigationNodeId childNodeId; // a place within the screen
    };

    // What may be ordered before there is a manager.
    static DialogMessageOnStartType& dialogMessageOnStart();

    // --- Moving between screens, in UIManager.cpp.

    // Refused with a message where the screen needs the meta server. It replaces a change that is on its way; an
    // immediate one is over when the call returns.
    void ChangeScreen(const State& state, const ChangeOptions& options);
    void ChangeScreen(const State& state) { ChangeScreen(state, {}); }
    // A step back. The selection of that time comes back only when asked for.
    void ActivatePreviousScreen(bool hideAllPopups = false, bool usePrevStateData = false, bool immediately = false,
                                const Engine::Action<>& onScreenPreEnable = {});
    void ActivatePreviousUINode();
    // What stands at a place of the menus, if the player may go there now.
    void ActivateUINode(Data::UINavigationNodeId navigationNodeId, bool isReturn = false,
                        Data::UINavigationNodeId childNodeId = {});
    // Null for what isn't there.
    std::pair<UI::AbstractScreen*, UI::AbstractScreenTab*> GetScreenAndTab(Data::UINavigationNodeId id) const;
    // The first one of exactly this class, or null.
    template <class T>
    T* GetScreenInstance() const {
        return static_cast<T*>(FindScreen(T::StaticType));
    }
    static bool IsScreenAvailableOnlineOnly(Data::UINavigationNodeId screenNodeId, int tabIndex);

    const std::vector<UI::AbstractScreen*>& Screens() const { return _screens; }
    // Where these stand; 0 when the scene doesn't have them.
    Data::UINavigationNodeId StartScreenNodeId() const;
    Data::UINavigationNodeId ShopScreenNodeId() const;
    Data::UINavigationNodeId GameScreenNodeId() const;
    Data::UINavigationNodeId KitOpeningScreenNodeId() const;
    Data::UINavigationNodeId MatchmakingScreenNodeId() const;
    Data::UINavigationNodeId QuestsScreenNodeId() const;
    Data::UINavigationNodeId FriendsScreenNodeId() const;
    Data::UINavigationNodeId ClanScreenNodeId() const;
    Data::UINavigationNodeId ClanSettingScreenNodeId() const;
    Data::UINavigationNodeId ClanShopScreenNodeId() const;
    UI::AbstractScreen* CurrentScreen() const { return _currentState.screen; }
    const State& CurrentState() const { return _currentState; }
    void SetActiveTabIndex(int tabIndex) { _currentState.tabIndex = tabIndex; }
    std::string CurrentScreenName() const;
    const std::string& PrevScreenName() const { return _prevScreenName; }
    // Between screens, or while one moves something. Nothing else should be opened then.
    bool IsBusy() const;

    Engine::Event<> OnScreenChangeStart, OnScreenFadeOut, OnScreenChangeEnd;

    // What stands around all screens.
    void ActivateSafeZone(bool flag);
    void DisableNavigationElements();
    void TryToShownavigationElements();
    // Keeps the player from touching anything.
    void ActivateScreenBlocker() { SetCover(true, true); }
    void DeactivateScreenBlocker() { SetCover(false, true); }

    // --- Opening particular screens, and the buttons that all of them share, in UIManagerScreens.cpp. A screen that
    // the player may not open yet is refused with a message.

    void ActivateStartScreen() override;
    bool IsInZombieMode() const override;
    // The one from which matches are entered.
    void ActivateMainScreen() override { ActivateStartScreen(); }
    // A match that this device alone decides has no document.
    void ActivateGameScreen(const MatchInfo* match, bool immediately);
    void ActivateGameScreen(const MatchInfo& match, bool immediately) override {
        ActivateGameScreen(&match, immediately);
    }
    void ActivateGameResultScreen(const Meta::MatchDoneEvent& match) override;
    void ActivateFakeGameResultScreen(const Meta::MatchDoneEvent& match) override;
    void ActivateCreditsScreen() { Activate(_creditsScreen); }
    void ActivateShopScreen(UI::ShopTab tab, int dataId = -1);
    // For a loadout of the player.
    void ActivateWeaponsScreen(int presetIndex) { ActivateIfAvailable(_weaponsScreen, 0, presetIndex); }
    void ActivateOperatorsScreen(int presetIndex) { Activate(_operatorsScreen, 0, presetIndex); }
    void ActivateIntelScreen() { Activate(_intelScreen); }
    void ActivateProfileScreen(int tabIndex) { ActivateIfAvailable(_profileScreenRatingVersion, tabIndex); }
    void ActivateOptionsScreen(int tabIndex) { Activate(_optionsScreen, tabIndex); }
    void ActivateQuestsScreen(int tabIndex, int dataId) { ActivateIfAvailable(_questsScreen, tabIndex, dataId); }
    void ActivateFriendsScreen(int tabIndex, int dataId) { ActivateIfAvailable(_friendsScreen, tabIndex, dataId); }
    void ActivateClanScreen(int tabIndex, int dataId, bool isReturn) {
        ActivateIfAvailable(_clanScreen, tabIndex, dataId, isReturn);
    }
    void ActivateEmptyClanScreen(int tabIndex, int dataId) { ActivateIfAvailable(_emptyClanScreen, tabIndex, dataId); }
    void ActivateFeedbackScreen(int tabIndex, int dataId) { Activate(_feedbackScreen, tabIndex, dataId); }
    void ActivateClanSettingsScreen(int tabIndex, int dataId) { Activate(_clanSettingsScreen, tabIndex, dataId); }
    void ActivateZombieModeScreen(bool isReturn) { Activate(_zombieModeScreen, 0, -1, isReturn); }
    void ActivateZombieModeScreenAndHideEverything();
    void ActivateZombieModeQuestsScreen() { ActivateIfAvailable(_zombieModeQuestsScreen); }
    void ActivateZombieModeRatingsScreen() { Activate(_zombieModeRatingsScreen); }
    void ActivateInboxMessagesScreen() { Activate(_inboxMessagesScreen); }
    void ActivateEventScreen() { ActivateIfAvailable(_eventScreen); }
    void ActivateRewardSquareScreen() { ActivateIfAvailable(_rewardSquareScreen); }
    void ActivateRewardSquareSpecialScreen() { ActivateIfAvailable(_rewardSquareSpecialScreen); }

    // False, with a message, while the player's progress or squad forbids it.
    bool IsScreenAvailable(Data::UINavigationNodeId id);
    // Runs the action if the meta connection allows it, and else says so. Without a meta server it always runs; the
    // test mode may have an action of its own.
    static void ProcessAfterConnectionCheck(const Engine::Action<>& successCallback,
                                            const Engine::Action<>& testModeSuccessCallback, bool checkByUseless);
    // True, with a message, when nobody is logged in.
    bool TryToShowConnectionWarning();

    // Against bots, decided by this device.
    void EnterOfflineMatch(Data::LevelId level, TeamId team);
    void PlayButtonClick(Meta::MatchType matchType, const std::string& customMatchmaking);
    void GroupButtonClick();
    void HomeButtonClick();
    void ShowExitGameDialog();
    void QuitGame();
    void ShowUpdateGameDialog(bool requiredToPlayOnline);

    // --- What the session says.

    void ShowDialog(const SessionDialog& dialog) override;
    void HideDialog() override;
    void ShowDisconnectMessage() override;
    void ShowUpdateGameDialog() override { ShowUpdateGameDialog(true); }
    void ShowServerUpdatingMessage() override;
    void ShowAuthorizationFailedPopup() override;
    void ShowReconnectTokenExpiredPopup() override;

    // --- The battle, in UIManagerBattle.cpp: what the player does on the screen, or with keys and a gamepad.

    PlayerInput GetPlayerInput() override;
    PlayerActionInput GetPlayerActionInput() override;
    // Both curves or none.
    void PrepareForBattle();
    // The results of a rating match are shown over its battle.
    void ProcessMatchDoneEvent(const Meta::MatchDoneEvent& match) override;

    // The banner of a maintenance, small or large; without maintenance it goes.
    void UpdateServiceMessageState(bool maximize) { _serviceMessage.UpdateState(maximize); }
    const UI::ServiceMessage& ServiceMessage() const { return _serviceMessage; }
    PopupMessageManager& PopupMessages() const { return *popupMessageManager; }
    // Says which rating opens a screen.
    void ShowScreenNotAvailable(const std::string& screenNameKey, int minPlayerProgression);

    // These two may be missing.
    Engine::RectTransform* UIRoot() const { return _uiRoot; }
    UI::CustomCanvasScaler* CanvasScaler() const { return _canvasScaler; }
    // As wide as the whole interface, in the proportions of the given size.
    static Engine::Vector2 GetScaledRectSize(float originWidth, float originHeight);
    // Keeps what must be touched or read off the screen's covered edges.
    void InitSafeArea();

    void Awake() override;
    void OnDestroy() override;
    void Start() override;
    void Update() override;
    void LateUpdate() override;

private:
    UI::AbstractScreen* FindScreen(const Engine::Type& type) const;
    void BuildNavigationCache();
    Engine::Routine ChangeScreenRoutine(State state, ChangeOptions options);
    void LeaveScreen(const State& next, bool isReturn);
    void EnterScreen(const State& state, const ChangeOptions& options);
    void SetCover(bool isShown, bool immediately);

    void OnDataChanged();
    void OnAlertsChanged();
    void OnHomeButtonClick();
    void OnBackButtonClick();
    void CheckHardwareBackKey();
    void OnSessionStateChanged();
    void OnMaintenanceChanged() { UpdateServiceMessageState(false); }
    void OnNavigationGraphChange(Data::UINavigationNodeId node);
    UI::FXBackground::Type GetScreenFXBackgroundType(const UI::AbstractScreen& screen) const;

    void Activate(UI::AbstractScreen* screen, int tabIndex = 0, int dataId = -1, bool isReturn = false);
    void ActivateIfAvailable(UI::AbstractScreen* screen, int tabIndex = 0, int dataId = -1, bool isReturn = false);
    bool IsAt(const UI::AbstractScreen* screen) const { return screen && CurrentScreen() == screen; }

    Engine::RectTransform* _uiRoot = nullptr;
    UI::CustomCanvasScaler* _canvasScaler = nullptr;
    Engine::Canvas* _safeZoneCanvas = nullptr;
    UI::UINavigationControls* _uiNavigationControls = nullptr;
    UI::FXBackground* _fxBackground = nullptr;
    UI::AmbientPlayer* _ambientPlayer = nullptr;
    Engine::RectTransform* _uiScreenFXRoot = nullptr; // of what screens wear for a time
    TimerManager* _timerManager = nullptr;
    PopupMessageManager* popupMessageManager = nullptr;
    UI::CustomCanvasGroup* _changeScreenFader = nullptr; // the cover; its canvas is on only while it is needed
    Engine::Canvas* _changeScreenFaderCanvas = nullptr;
    Engine::GraphicRaycaster* _changeScreenFaderRaycaster = nullptr;
    std::vector<UI::AsynchronousImage*> _changeScreenFaderAsyncs;
#define DECLARE(screen, Class) UI::Class* screen = nullptr;
    UI_SCREENS(DECLARE)
#undef DECLARE

    std::vector<UI::AbstractScreen*> _screens; // those that the scene has
    std::unordered_map<Data::UINavigationNodeId, std::pair<UI::AbstractScreen*, UI::AbstractScreenTab*>>
        _uiNavigationCache;
    State _currentState;
    std::vector<State> _prevStates; // the way back
    std::string _prevScreenName = "None";
    bool _isBusy = false;
    Engine::RoutineHandle _changeScreenRoutine;
    std::unordered_map<Data::UIScreenFXId, Engine::SceneObject*> _uiScreenFXs;
    UI::ServiceMessage _serviceMessage;
};

} // namespace Game
