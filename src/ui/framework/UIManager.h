#pragma once

#include "config/ids/Ids.h"
#include "content/battle/TeamId.h"
#include "core/frame/Singletons.h"
#include "engine/base/Event.h"
#include "engine/math/Vector.h"
#include "guide/IScreens.h"
#include "meta/MatchType.h"
#include "ui/battle/ScreenInput.h"
#include "ui/widgets/images/Markers.h"

#include <memory>
#include <unordered_map>
#include <utility>

namespace Engine {
class AnimationCurve;
class Canvas;
class GraphicRaycaster;
class RectTransform;
} // namespace Engine

namespace Meta {
struct ClanInfo;
struct TournamentMatch;
struct TournamentMatchSeries;
struct ZombieMatchResults;
} // namespace Meta

namespace Game {

class AbstractKit;
class BattlePass;
class Character;
class ClanMissionData;
class ClanPass;
class GachaKitData;
class HeroData;
class Item;
class KitReward;
struct MatchResultsData;
class PopupMessageManager;
class ProductPlacement;
class RewardDoublerSettings;
class TimerManager;
class VipShopData;
class WeaponData;
enum class HeroEmotionType : std::uint8_t;

namespace UI {
class AbstractScreenTab;
class AmbientPlayer;
class AsynchronousImage;
class CustomCanvasGroup;
class CustomCanvasScaler;
class DebugInfoOverlay;
class DebugSafeArea;
class GameScreen;
class KitRewardsPreviewScreen;
class ServiceMessage;
class UINavigationControls;
struct KitOpeningVisual;
struct ScreenPlace;
struct ScreenPlaces;
} // namespace UI

// The screens of the game, of which one is shown. It moves between them behind a cover that fades in and out, knows the
// way back, and outlives the scene it stands in. On a phone the battle asks it for the player's input.
class UIManager : public Utils::Singleton<UIManager>, public IScreens, public ScreenInput {
    REFLECTED(UIManager)

public:
    UIManager();
    ~UIManager() override;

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

    // The player's squad waits in the zombie mode's lobby. May be ordered before there is a manager.
    static bool& activateZombieModeScreenOnAwake();

    // --- Moving between screens, in UIManager.cpp.

    // Refused with a message where the screen needs the meta server. It replaces a change that is on its way; an
    // immediate one is over when the call returns.
    void ChangeScreen(const State& state, const ChangeOptions& options);
    void ChangeScreen(const State& state) { ChangeScreen(state, {}); }
    // A step back, if there is one. The selection of that time comes back only when asked for.
    void ActivatePreviousScreen(bool hideAllPopups = false, bool usePrevStateData = false, bool immediately = false,
                                const Engine::Action<>& onScreenPreEnable = {});
    // The same, or home where no step leads back.
    void GoBack(bool hideAllPopups = false, bool usePrevStateData = false);
    void ActivatePreviousUINode();
    bool LeadsBackTo(const UI::AbstractScreen& screen) const;
    // What stands at a place of the menus, if the player may go there now.
    void ActivateUINode(Data::UINavigationNodeId navigationNodeId, bool isReturn = false,
                        Data::UINavigationNodeId childNodeId = {});
    // Null for what isn't there.
    std::pair<UI::AbstractScreen*, UI::AbstractScreenTab*> GetScreenAndTab(Data::UINavigationNodeId id);
    // The first one of exactly this class, or null.
    template <class T>
    T* GetScreenInstance() {
        return static_cast<T*>(FindScreen(T::StaticType));
    }
    UI::AbstractScreen* FindScreen(const Engine::Type& type);
    // A screen of which nothing but its class needs to be known; its SetData is told what to show. As the openers
    // below, it says when the player can't go there.
    template <class T, class... Shown>
    void Open(const Shown&... shown) {
        if (T* screen = static_cast<T*>(PrepareIfAvailable(T::StaticType))) {
            if constexpr (sizeof...(shown) > 0)
                screen->SetData(shown...);
            ChangeScreen(State(screen));
        }
    }
    // Whether there is anything to see yet. Buttons that lead elsewhere are hidden.
    bool IsBuilt(Data::UINavigationNodeId id) const;
    static bool IsScreenAvailableOnlineOnly(Data::UINavigationNodeId screenNodeId, int tabIndex);

    // Where these stand; 0 when the scene doesn't have them.
    Data::UINavigationNodeId StartScreenNodeId() const;
    Data::UINavigationNodeId ShopScreenNodeId() const;
    Data::UINavigationNodeId GameScreenNodeId() const;
    Data::UINavigationNodeId KitOpeningScreenNodeId() const;
    Data::UINavigationNodeId MatchmakingScreenNodeId() const;
    Data::UINavigationNodeId QuestsScreenNodeId() const;
    Data::UINavigationNodeId FriendsScreenNodeId() const override;
    Data::UINavigationNodeId ClanScreenNodeId() const;
    Data::UINavigationNodeId ClanSettingScreenNodeId() const;
    Data::UINavigationNodeId ClanShopScreenNodeId() const;
    UI::AbstractScreen* CurrentScreen() const override { return _currentState.screen; }
    const State& CurrentState() const { return _currentState; }
    void SetActiveTabIndex(int tabIndex) { _currentState.tabIndex = tabIndex; }
    std::string CurrentScreenName() const override;
    const std::string& PrevScreenName() const { return _prevScreenName; }
    // Between screens, or while one moves something. Nothing else should be opened then.
    bool IsBusy() const override;
    bool IsAtHome() const override { return _currentState.navigationNodeId == StartScreenNodeId(); }
    bool IsSideMenuOpen() const override;
    // By a gamepad: nothing lies above the screen, and nobody types.
    bool CanTurnPages() const;

    Engine::Event<> OnScreenChangeStart, OnScreenFadeOut, OnScreenChangeEnd;

    // What stands around all screens.
    void ActivateSafeZone(bool flag);
    void DisableNavigationElements();
    void TryToShownavigationElements();
    // Keeps the player from touching anything.
    void ActivateScreenBlocker() { SetCover(true, true); }
    void DeactivateScreenBlocker() { SetCover(false, true); }

    // --- Opening particular screens. One that the player may not open yet, or that isn't built, is refused with a
    // message. Those that only open stand here, the others in the file of their group.

    // The start and what belongs to the device, in UIManagerScreens.cpp.
    void ActivateStartScreen() override;
    // Where the home button leads to, and whoever has nothing more to see where he was.
    void ActivateHomeScreen();
    // What the open page shows has ended, and the player is told why he is home.
    void LeaveEndedPage();
    // The one from which matches are entered.
    void ActivateMainScreen() override;
    void ActivateOptionsScreen(int tabIndex = 0);
    void ActivateFeedbackScreen(int tabIndex = 0, int dataId = -1);
    void ActivateCreditsScreen();
    void ActivateIntelScreen();
    void ActivateVideoPlayer(const std::string& videoUrl);

    // What the player takes into a match, in UIManagerLoadout.cpp. In a tournament he chooses for that match only.
    // A list opens at what is recommended.
    void ActivateEquipmentScreen(const Meta::TournamentMatch* tournament = nullptr);
    void ActivateWeaponsScreen(int presetIndex, bool isSecondary = false, const WeaponData* recommended = nullptr,
                               const Meta::TournamentMatch* tournament = nullptr) override;
    void ActivateAbilitiesScreen(int presetIndex, bool isSecond, const Meta::TournamentMatch* tournament = nullptr);
    void ActivateOperatorsScreen(int presetIndex, const HeroData* recommended = nullptr,
                                 const Meta::TournamentMatch* tournament = nullptr) override;
    void ActivateEmotionsScreen(int presetIndex, HeroEmotionType emotionType);
    void ActivateWeaponSkinScreen(const WeaponData& weapon);
    void ActivateCollectibleWeaponScreen(const WeaponData& weapon);
    void ActivateOperatorSkinScreen(const HeroData& hero);
    void ActivateHatsScreen(const HeroData& hero);
    void ActivateWeaponModulesScreen(const WeaponData& weapon, int slotIndex);
    void ActivateWeaponModulesScreen(Data::WeaponId weapon, Data::ModuleId recommendedModule);
    void ActivateTalentsScreen(Data::HeroId hero);

    // What is sold and given, in UIManagerShop.cpp.
    void ActivateShopScreen(UI::ShopTab tab, int dataId = -1, bool skipOffer = false) override {
        ActivateShopScreen(tab, dataId, skipOffer, -1);
    }
    // With one of the product's sets in view.
    void ActivateShopScreen(UI::ShopTab tab, int dataId, bool skipOffer, int setIndex);
    void ActivateKitOpeningScreen(const UI::KitOpeningVisual& visual, const std::vector<KitReward>& rewards,
                                  const Engine::Action<>& callback,
                                  const RewardDoublerSettings* doubler = nullptr) override;
    void ActivateKitOpeningScreen(const ProductPlacement& product, const std::vector<KitReward>& rewards,
                                  const Engine::Action<>& callback,
                                  const RewardDoublerSettings* doubler = nullptr) override;
    bool IsKitOpeningScreenActive() const;
    UI::KitRewardsPreviewScreen* KitRewardsPreviewScreen();
    UI::KitRewardsPreviewScreen* RandomCollectibleWeaponRewardPreviewScreen();
    UI::KitRewardsPreviewScreen* RandomOutfitPreviewScreen();
    // What may come out. "TryTo" opens nothing when the player could use none of it.
    void ActivateRewardsPreviewScreen(UI::KitRewardsPreviewScreen& screen, const UI::KitOpeningVisual& visual,
                                      const std::vector<Item>& rewards, const Engine::Action<>& callback,
                                      bool showNestedItems, bool showChances);
    void TryToActivateRewardsPreviewScreen(UI::KitRewardsPreviewScreen& screen, const UI::KitOpeningVisual& visual,
                                           const std::vector<Item>& rewards, const Engine::Action<>& callback,
                                           bool showNestedItems, bool showChances);
    void TryToActivateRewardsPreviewScreen(const AbstractKit& kit, const Engine::Action<>& callback,
                                           bool showNestedItems);
    void TryToActivateRewardsPreviewScreen(const std::vector<Item>& items, const UI::KitOpeningVisual& visual,
                                           const Engine::Action<>& callback, bool showNestedItems);
    void ActivateRandomKitScreen(const ProductPlacement& product, const std::vector<Item>& rewards,
                                 const Engine::Action<>& callback);
    void ActivateVipShopScreen(const VipShopData& shop, int dataId);
    void ActivateVipShopInfoScreen(const VipShopData& shop);
    void ActivateGachaScreen(const GachaKitData* kit); // null opens nothing
    void ActivateRewardSquareScreen();
    void ActivateRewardSquareSpecialScreen();

    // What is reached by playing, in UIManagerProgress.cpp. Another pass than the player's own is only shown.
    void ActivateQuestsScreen(int tabIndex = 0, int dataId = -1);
    void ActivateQuestsScreen(Data::UINavigationNodeId tab);
    void ActivateClanMissionsSelectHeroTab(const ClanMissionData& mission);
    void ActivateBattlePassScreen(const BattlePass* fakeBattlePass = nullptr);
    void ActivateClanPassScreen(const ClanPass* fakeClanPass = nullptr);
    void ActivateEventScreen();
    void ActivateCompetitionScreen(Data::CompetitionDataId competition);
    // After a match the player sees his way there.
    void ActivateRatingTablesScreen(int tabIndex = 0, int dataId = -1, const Meta::MatchDoneEvent* match = nullptr,
                                    bool isReturn = false);

    // Whom the player meets, in UIManagerSocial.cpp.
    void ActivateProfileScreen(int tabIndex = 0);
    void ActivateFriendsScreen(int tabIndex = 0, int dataId = -1);
    void ActivateInboxMessagesScreen();
    void ActivateClanScreen(int tabIndex = 0, int dataId = -1, bool isReturn = false);
    void ActivateOtherClan(const Meta::ClanInfo& clan, bool byRespond);
    void ActivateEmptyClanScreen(int tabIndex = 0, int dataId = -1, bool isReturn = false);
    void ActivateClanSettingsScreen(int tabIndex = 0, int dataId = -1);
    void ActivateClanShopScreen(int dataId = -1, bool isReturn = false);

    // Around a match, in UIManagerBattle.cpp.
    void ActivateMatchmakingScreen(const Meta::QueueInfo& queue) override;
    void ActivateGameInfoScreen(const MatchInfo& match, bool canSelectPresets, bool isOffline) override;
    // A match that this device alone decides has no document.
    void ActivateGameScreen(const MatchInfo* match, bool immediately);
    void ActivateGameScreen(const MatchInfo& match, bool immediately) override {
        ActivateGameScreen(&match, immediately);
    }
    void ActivateGameResultScreen(const Meta::MatchDoneEvent& match) override {
        ActivateGameResultScreen(match, 0, false, false);
    }
    void ActivateGameResultScreen(const Meta::MatchDoneEvent& match, int tabIndex, bool fromFakeScreen, bool isReturn);
    void ActivateFakeGameResultScreen(const Meta::MatchDoneEvent& match) override;
    void ActivateBattleRoyaleResultScreen(const Meta::MatchDoneEvent& match, int tabIndex = 0,
                                          bool fromFakeScreen = false, bool isReturn = false);
    bool IsInZombieMode() const override;
    void ActivateZombieModeScreen(bool isReturn) override;
    void ActivateZombieModeScreenAndHideEverything();
    void ActivateZombieModeQuestsScreen();
    void ActivateZombieModeResultScreen(const Meta::MatchDoneEvent& match) override;
    void ActivateZombieModeRatingsScreen();
    void ActivateTournamentScreen(const std::string& secret, const Meta::TournamentMatchSeries& series);
    // After one of its matches, to see how it stands. From there the way leads home.
    bool TryToReturnToTournament(const Meta::MatchDoneEvent& match);

    // --- The buttons that all screens share, in UIManagerScreens.cpp.

    // False, with a message, while the player's progress or squad forbids it.
    bool IsScreenAvailable(Data::UINavigationNodeId id);

    // Against bots, decided by this device.
    void EnterOfflineMatch(Data::LevelId level, TeamId team);
    void PlayButtonClick(Meta::MatchType matchType, const std::string& customMatchmaking);
    void GroupButtonClick();
    void HomeButtonClick();
    // They wait for each other in the lobby, and part there: it is their home.
    static bool IsWithZombieSquad();
    void ShowExitGameDialog();
    void QuitGame();
    void ShowUpdateGameDialog(bool requiredToPlayOnline) override;
    // At once, or after the change of the screen that would close it.
    void Tell(Engine::Action<> message);

    // --- What the session says.

    void ShowDialog(const SessionDialog& dialog) override;
    void HideDialog() override;
    void ShowDisconnectMessage() override;
    void ShowUpdateGameDialog() override { ShowUpdateGameDialog(true); }
    void ShowServerUpdatingMessage() override;
    void ShowAuthorizationFailedPopup() override;
    void ShowReconnectTokenExpiredPopup() override;

    // --- The battle, in UIManagerBattle.cpp.

    void PrepareForBattle() override;
    void UICameraSetActive(bool uiEnabled, bool actionUIEnabled) override;
    // The results of a rating match are shown over its battle.
    void ProcessMatchDoneEvent(const Meta::MatchDoneEvent& match) override;

    // The banner of a maintenance, small or large; without maintenance it goes.
    void UpdateServiceMessageState(bool maximize);
    PopupMessageManager& PopupMessages() const { return *popupMessageManager; }
    IPopups& Popups() const override;
    // Says which rating opens a screen.
    void ShowScreenNotAvailable(const std::string& screenNameKey, int minPlayerProgression) override;
    void ShowScreenNotAvailableByReadyStatus(const std::string& screenNameKey);

    Engine::RectTransform* UIRoot() const { return _uiRoot; }              // null without one
    UI::CustomCanvasScaler* CanvasScaler() const { return _canvasScaler; } // null without one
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
    void Play(Meta::MatchType matchType, const std::string& customMatchmaking);
    // The screen of a place, made if need be, to be set up before ChangeScreen. Null, with a message, when nobody can
    // go there.
    template <class T>
    T* Prepare(UI::ScreenPlace& place) {
        return static_cast<T*>(PrepareScreen(place, T::StaticType));
    }
    template <class T>
    T* PrepareIfAvailable(UI::ScreenPlace& place) {
        return static_cast<T*>(PrepareIfAvailable(place, T::StaticType));
    }
    UI::AbstractScreen* PrepareIfAvailable(const Engine::Type& type);
    UI::AbstractScreen* PrepareIfAvailable(UI::ScreenPlace& place, const Engine::Type& type);
    UI::AbstractScreen* PrepareScreen(UI::ScreenPlace& place, const Engine::Type& type);
    UI::AbstractScreen* MakeScreen(UI::ScreenPlace& place);
    UI::GameScreen* MadeGameScreen() const; // null before the first battle
    // The place of a screen or of one of its tabs.
    UI::ScreenPlace* FindPlace(Data::UINavigationNodeId id) const;
    UI::ScreenPlace* FindPlace(const Engine::Type& screenType) const;
    Engine::Routine ChangeScreenRoutine(State state, ChangeOptions options);
    void LeaveScreen(const State& next, bool isReturn);
    void ForgetWhereNothingLeads();
    void EnterScreen(const State& state, const ChangeOptions& options);
    void SetCover(bool isShown, bool immediately);

    void OnDataChanged();
    void OnAlertsChanged();
    void OnHomeButtonClick();
    void OnBackButtonClick();
    void CheckHardwareBackKey();
    void CheckTabKeys();
    void UpdateFrameRate() const;
    void UpdateDebugOverlays();
    void OnSessionStateChanged();
    // Whoever goes elsewhere from the pages after a match has seen them.
    static void LeaveGameResult();
    void OnTrainingFinished(const MatchResultsData& result);
    void OnPlayerChanged();
    void DropFormerScreens();
    void OnMaintenanceChanged() { UpdateServiceMessageState(false); }
    void OnNavigationGraphChange(Data::UINavigationNodeId node);
    UI::FXBackground::Type GetScreenFXBackgroundType(const UI::AbstractScreen& screen) const;

    void Activate(UI::ScreenPlace& place, int tabIndex = 0, int dataId = -1, bool isReturn = false);
    void ActivateIfAvailable(UI::ScreenPlace& place, int tabIndex = 0, int dataId = -1, bool isReturn = false);
    bool IsAt(const UI::ScreenPlace& place) const;

    Engine::RectTransform* _uiRoot = nullptr;
    UI::CustomCanvasScaler* _canvasScaler = nullptr;
    Engine::Canvas* _safeZoneCanvas = nullptr;
    UI::UINavigationControls* _uiNavigationControls = nullptr;
    UI::FXBackground* _fxBackground = nullptr;
    UI::AmbientPlayer* _ambientPlayer = nullptr;
    Engine::RectTransform* _uiScreenFXRoot = nullptr; // of what screens wear for a time
    TimerManager* _timerManager = nullptr;
    UI::DebugInfoOverlay* _debugInfoOverlay = nullptr;
    UI::DebugSafeArea* _debugSafeArea = nullptr;
    PopupMessageManager* popupMessageManager = nullptr;
    UI::CustomCanvasGroup* _changeScreenFader = nullptr; // the cover; its canvas is on only while it is needed
    Engine::Canvas* _changeScreenFaderCanvas = nullptr;
    Engine::GraphicRaycaster* _changeScreenFaderRaycaster = nullptr;
    std::vector<UI::AsynchronousImage*> _changeScreenFaderAsyncs;
    Engine::RectTransform* _screensRoot = nullptr; // where screens are made
    std::unique_ptr<UI::ScreenPlaces> _screens;
    std::vector<UI::ScreenPlace*> _places; // those that the scene has
    State _currentState;
    std::vector<State> _prevStates; // the way back
    std::string _prevScreenName = "None";
    bool _isBusy = false;
    Engine::RoutineHandle _changeScreenRoutine;
    bool _arePopupsDoomed = false; // by a change of the screen that has begun
    Engine::Action<> _tellThen;    // what the session has said since
    std::unordered_map<Data::UIScreenFXId, Engine::SceneObject*> _uiScreenFXs;
    UI::ServiceMessage* _serviceMessage = nullptr;
};

} // namespace Game
