/*
 * Makes, checks and opens screens, and handles the play, group, home and quit buttons and the
 * dialogs of the session. Activate opens a place directly, while ActivateIfAvailable and
 * PrepareIfAvailable first ask IsScreenAvailable, which explains a refusal to the player. A press
 * of play goes through PlayButtonClick, which may ask a question first, and then to Play, which
 * starts the search or switches the squad's readiness. Messages pass through Tell, which keeps
 * them in _tellThen while _arePopupsDoomed is set. Actions that may run later hold copies of their
 * arguments.
 */
#include "account/Account.h"
#include "battle/BattleManager.h"
#include "content/look/UIConfig.h"
#include "core/startup/LaunchParams.h"
#include "core/text/StringUtils.h"
#include "core/text/TextsManager.h"
#include "engine/device/Device.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/Selectable.h"
#include "engine/world/Application.h"
#include "guide/Operation.h"
#include "guide/WebPage.h"
#include "meta/ServerConnection.h"
#include "meta/messages/SocialMessages.h"
#include "platform/AndroidQuellbrimHelper.h"
#include "progression/PlayerProgressionConfig.h"
#include "progression/competitions/Competitions.h"
#include "progression/schedule/ScheduleConfig.h"
#include "session/ClientManager.h"
#include "session/MatchInfo.h"
#include "social/Group.h"
#include "social/NotificationManager.h"
#include "social/SquadReadiness.h"
#include "social/clan/ClansConfig.h"
#include "ui/framework/AbstractScreen.h"
#include "ui/framework/ListScreenTab.h"
#include "ui/framework/ScreenPlaces.h"
#include "ui/framework/UIManager.h"
#include "ui/framework/UnsavedChanges.h"
#include "ui/menu/PlayButton.h"
#include "ui/menu/StoreReviewManager.h"
#include "ui/menu/UINavigationControls.h"
#include "ui/menu/VideoPlayerScreen.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/progress/CompetitionScreen.h"
#include "ui/social/FriendsScreen.h"
#include "ui/social/MatesReady.h"

#include <algorithm>
#include <array>

namespace Game {

// Null has three causes: the page isn't built, which the player is told; the screen couldn't be
// made, which is passed on silently; or the layout holds another type, which is logged. Callers
// can cast the result to the type they asked for.
UI::AbstractScreen* UIManager::PrepareScreen(UI::ScreenPlace& place, const Engine::Type& type) {
    if (!IsBuilt(place.node)) {
        UI::Say("dialog_message_screen_under_construction")();
        return nullptr;
    }
    UI::AbstractScreen* screen = MakeScreen(place);
    if (!screen || screen->GetType().IsA(type))
        return screen;
    Engine::Log::Error("The layout \"{0}\" is no {1}", place.layout, type.FullName());
    return nullptr;
}

// Availability comes first, so that a refused screen isn't made at all.
UI::AbstractScreen* UIManager::PrepareIfAvailable(UI::ScreenPlace& place, const Engine::Type& type) {
    return IsScreenAvailable(place.node) ? PrepareScreen(place, type) : nullptr;
}

// Finds the place by the screen's type. A type without a place is logged as an error, whereas a
// locked screen is explained to the player; both give null.
UI::AbstractScreen* UIManager::PrepareIfAvailable(const Engine::Type& type) {
    UI::ScreenPlace* place = FindPlace(type);
    if (!place)
        Engine::Log::Error("No screen of the scene is a {0}", type.FullName());
    return place ? PrepareIfAvailable(*place, type) : nullptr;
}

bool UIManager::IsAt(const UI::ScreenPlace& place) const {
    // The first test keeps a screen that hasn't been made from matching when there is no current
    // screen either, as null would equal null.
    return place.screen && CurrentScreen() == place.screen;
}

// Doesn't ask whether the screen is available. Use ActivateIfAvailable where the player may not
// have reached it yet.
void UIManager::Activate(UI::ScreenPlace& place, int tabIndex, int dataId, bool isReturn) {
    if (auto* screen = Prepare<UI::AbstractScreen>(place))
        ChangeScreen(State(screen, tabIndex, dataId), {.isReturn = isReturn});
}

void UIManager::ActivateIfAvailable(UI::ScreenPlace& place, int tabIndex, int dataId, bool isReturn) {
    if (IsScreenAvailable(place.node))
        Activate(place, tabIndex, dataId, isReturn);
}

void UIManager::ActivateStartScreen() {
    // Nothing lies behind the start screen, so the way back ends here.
    _prevStates.clear();
    Activate(_screens->startScreen);
}

// Matches lead back to pages that need the meta server. Without it there is only the start screen.
static bool IsAlone() {
    // A missing connection object doesn't count as being alone; it takes one that says it is
    // useless.
    const Meta::ServerConnection* connection = Meta::ServerConnection::Current();
    return connection && connection->IsUseless();
}

void UIManager::ActivateZombieModeScreen(bool isReturn) {
    if (IsAlone())
        ActivateStartScreen();
    else
        Activate(_screens->zombieModeScreen, 0, -1, isReturn);
}

void UIManager::ActivateHomeScreen() {
    if (IsWithZombieSquad())
        ActivateZombieModeScreen(true);
    else
        ActivateStartScreen();
}

void UIManager::LeaveEndedPage() {
    // Read before the screen changes below, since they can make the manager busy themselves.
    const bool isSeen = !IsBusy();        // otherwise he was about to go elsewhere
    if (IsAt(_screens->zombieModeScreen)) // home itself, until it ends
        ActivateStartScreen();
    else
        ActivateHomeScreen();
    if (isSeen)
        PopupMessages().ShowDialogMessage(TextsManager::GetText("page_has_ended"));
}

// Chooses where a finished match leads: the zombie lobby in that mode, the standings after a
// battle royale, and the start screen otherwise.
void UIManager::ActivateMainScreen() {
    if (IsInZombieMode()) {
        ActivateZombieModeScreen(false);
        return;
    }
    // The last of a battle royale is seen in its standings.
    const ClientManager& session = *ClientManager::Instance();
    // Null when the session holds no match; the type then comes from the session itself.
    const MatchInfo* match = session.CurrentMatchInfo(); // he may have watched it, or his squad's leader chosen it
    const bool isRoyale = (match ? match->matchType : session.MatchType()) == Meta::MatchType::BattleRoyale;
    // Until the server has told of his place there are none.
    const auto* competition =
        isRoyale && !IsAlone()
            ? Competition::CompetitionsHelper::Instance().TryToGetActualCompetitionInfo<BattleRoyaleCompetitionData>()
            : nullptr;
    auto* standings = competition ? Prepare<UI::CompetitionScreen>(_screens->competitionScreen) : nullptr;
    // One fallback for several cases: another match type, no server, no running competition, or a
    // screen that couldn't be made.
    if (!standings) {
        ActivateStartScreen();
        return;
    }
    standings->SetData(competition->CompetitionData()->CompetitionDataId());
    _prevStates.clear(); // the way back doesn't lead to the match
    // The start screen is put into the emptied history without being shown, so that going back
    // from the standings leads there.
    if (auto* start = Prepare<UI::AbstractScreen>(_screens->startScreen))
        _prevStates.emplace_back(start);
    ChangeScreen(State(standings), {.isReturn = true});
}

void UIManager::ActivateVideoPlayer(const std::string& videoUrl) {
    if (auto* screen = Prepare<UI::VideoPlayerScreen>(_screens->videoPlayerScreen)) {
        screen->SetData(videoUrl);
        ChangeScreen(State(screen));
    }
}

namespace {

// A screen's name, as dialogs write it; nothing for one without.
std::string NameOf(const std::string& screenNameKey) {
    // Returns before the lookup, as the format would otherwise wrap an empty name in its colour.
    if (screenNameKey.empty())
        return {};
    return TextsManager::GetTextFormat("screen_name", TextsManager::GetText(screenNameKey),
                                       UIConfig::Instance().GoldColorHex());
}

// Why it doesn't open.
std::string NameAbove(const std::string& screenNameKey, const std::string& reason) {
    const std::string name = NameOf(screenNameKey);
    // With the name "Clan" and the reason "Locked" this gives "Clan", a line break and "Locked";
    // without a name, just "Locked".
    return name.empty() ? reason : name + "\n" + reason;
}

} // namespace

// More than a query: a refusal shows the player its reason, so don't call it merely to look. The
// checks run from progression through level and connection to readiness, and the first that fails
// ends the call, so that one reason is told at a time.
bool UIManager::IsScreenAvailable(Data::UINavigationNodeId id) {
    const auto* data = NavigationNode::GetUIData<ScreenData>(id);
    // A node without screen data has no conditions and is open.
    if (!data)
        return true;
    if (!data->IsAvailableByPlayerProgression()) {
        ShowScreenNotAvailable(data->ScreenNameLocalizationKey(), data->MinPlayerProgression());
        return false;
    }
    const int level = PlayerProgressionConfig::Instance().GetLevel(Account::Instance().Experience());
    // The minimum itself is enough: with a minimum of 5, level 4 is refused and level 5 goes on to
    // the next check.
    if (level < data->MinPlayerLevel()) {
        PopupMessages().Refuse(NameAbove(data->ScreenNameLocalizationKey(),
                                         TextsManager::GetTextFormat("quest_108_description", data->MinPlayerLevel())));
        return false;
    }
    // Other players and events are only on a server: a client that plays without one says so at once.
    const std::array online = {_screens->friendsScreen.node,
                               _screens->inboxMessagesScreen.node,
                               _screens->clanScreen.node,
                               _screens->emptyClanScreen.node,
                               _screens->zombieModeScreen.node,
                               _screens->zombieModeQuestsScreen.node,
                               _screens->zombieModeRatingsScreen.node,
                               _screens->eventScreen.node};
    // The warning comes last in the condition because it is shown by being asked. It must be
    // reached just for a client without a server and a node from the list, and it refuses the
    // screen only when it says that it was shown.
    if (LaunchParams::WithoutMeta() && std::ranges::find(online, id) != online.end() && TryToShowConnectionWarning())
        return false;
    Group& squad = Group::Instance();
    // A request still under way counts as ready, so the player can't slip into a closed page
    // before the server answers.
    const bool isReady =
        squad.IsGroupActive() && (squad.LocalPlayerInfo().isReady || squad.IsChangeReadyStatusRequestSent());
    if (isReady && !data->AvailableWhenPlayerReady())
        ShowScreenNotAvailableByReadyStatus(data->ScreenNameLocalizationKey());
    // Who isn't ready may enter; who is ready needs a page that allows it.
    return !isReady || data->AvailableWhenPlayerReady();
}

void UIManager::ShowScreenNotAvailableByReadyStatus(const std::string& screenNameKey) {
    // Keeps this refusal from being laid over a popup that is already open.
    if (!PopupMessages().IsAnyPopupVisible())
        PopupMessages().Refuse(Utils::StringUtils::Trim( // some have no name above it
            TextsManager::GetTextFormat("dialog_message_player_already_set_ready_status_error",
                                        Utils::StringUtils::ToUpper(NameOf(screenNameKey)))));
}

void UIManager::ShowScreenNotAvailable(const std::string& screenNameKey, int minPlayerProgression) {
    PopupMessages().Refuse(NameAbove(
        screenNameKey, TextsManager::GetTextFormat(UIConfig::ScreenLockedLocalizationKey,
                                                   UIConfig::FormatValueWithCurrencyDelimiter(minPlayerProgression),
                                                   UIConfig::Instance().GoldColorHex())));
}

void UIManager::EnterOfflineMatch(Data::LevelId level, TeamId team) {
    ClientManager& session = *ClientManager::Instance();
    // A second press, or one during another match or search, is ignored.
    if (IsBusy() || !session.IsIdle())
        return;
    // The player can't close this dialog. It is shown before the session starts, so that a state
    // change during that call finds it and OnSessionStateChanged can hide it.
    PopupMessages().ShowDialogMessage({.message = TextsManager::GetText("dialog_message_enter_offline_match"),
                                       .useOnShowAudio = false,
                                       .canBeHided = false});
    session.EnterOfflineMatch(level, team, false);
}

namespace {

// Those whom he has invited, or who waits for his own answer and can get it here. Without a message for nobody.
UI::DialogContent AskWhetherToPlayAlone() {
    // Invited guests come before everything else, then mates who have left, then the one whose
    // invitation is on the screen. A single question is asked at a time.
    if (const std::string guests = UI::NameAwaitedGuests(); !guests.empty())
        return {.message = TextsManager::GetTextFormat("play_without_guests", guests)};
    // Null when no message is shown or when it is of another kind.
    const auto* invite = dynamic_cast<const GroupInviteMessage*>(NotificationManager::ShownMessage());
    // Who is already ready would take that back with this press, so he isn't asked about the
    // inviter.
    const bool takesBack = IsReadyWithSquad();
    // An invitation on the screen takes precedence over mates who are gone.
    if (const std::string mates = UI::NameWhoLeft(); !invite && !mates.empty())
        return {.message = TextsManager::GetTextFormat("friends_screen_mate_left", mates)};
    if (!invite || takesBack || !Group::Instance().IsWantedAltogether(invite->groupInfo))
        return {};
    // The ok button accepts the invitation, beside the choice to play without the inviter, which
    // PlayButtonClick adds.
    return {.message = TextsManager::GetTextFormat("play_without_inviter", invite->inviterName),
            .ok = {{.label = TextsManager::GetText("notification_join"), .onClick = invite->acceptAction}}};
}

// Who has said that he is ready is so, too, once there is nothing to ask any more: the guest is there, or won't come.
Engine::Routine AskBeforeReadiness(UI::DialogContent question, Engine::Action<> getReady) {
    // Copied before the question is moved away, to be compared once the dialog is gone.
    const std::string message = question.message;
    UI::PopupMessages().ShowDialogMessage(std::move(question));
    co_await Engine::Until([] { return !UI::PopupMessages().IsDialogMessageShown(); });
    // The same message means that nothing has changed and the player has simply closed the dialog
    // or answered it. A different one means that the reason to ask is gone, so the press is
    // repeated. If he chose to play anyway, he may be ready by now, and a second press would take
    // that back.
    if (AskWhetherToPlayAlone().message != message && Group::Instance().IsGroupActive() && !IsReadyWithSquad())
        getReady();
}

// What the player is just pressing; null where there is no button.
Engine::Selectable* PressedButton() {
    const auto hits = Engine::EventSystem::RaycastAll(Engine::EventSystem::Current()->PressPosition());
    // The front hit may be a label or picture inside the button, so the search goes up through its
    // parents.
    return hits.empty() ? nullptr : hits.front()->GetSceneObject().GetComponentInParent<Engine::Selectable>();
}

} // namespace

// The press means different things by state: leaving a running search, giving up an unfinished
// match, going to the zombie lobby, or playing, perhaps after a question.
void UIManager::PlayButtonClick(Meta::MatchType matchType, const std::string& customMatchmaking) {
    ClientManager& session = *ClientManager::Instance();
    if (IsBusy())
        return;
    if (session.State() == ClientManager::ClientState::SearchingMatch) {
        // During a search the same button cancels it.
        session.TryLeaveMatch();
        return;
    }
    // The server would lead him back into the match that he has left.
    if (session.IsMatchWaiting() && ClientManager::CanGiveUpMatches() && !customMatchmaking.empty() &&
        !session.HasSearchedFor(customMatchmaking))
        return UI::PlayButton::GiveUpMatch([=, this] { Play(matchType, customMatchmaking); });
    if (matchType == Meta::MatchType::Zombie && !session.IsMatchWaiting() &&
        Group::Instance().IsActiveFor(Meta::GroupType::Default))
        return UI::PlayButton::LeadToZombies(); // and begins when they are there
    // Questions are asked for these two match types and from the idle state; anything else goes
    // straight to Play.
    const bool isForSquads = matchType == Meta::MatchType::Rating || matchType == Meta::MatchType::Zombie;
    UI::DialogContent question = isForSquads && session.State() == ClientManager::ClientState::Idle
                                     ? AskWhetherToPlayAlone()
                                     : UI::DialogContent();
    if (question.message.empty())
        return Play(matchType, customMatchmaking);
    // The dialog is hidden before playing, so that what Play shows isn't closed along with it.
    question.confirm = {.label = TextsManager::GetText("play"), .onClick = [=, this] {
                            PopupMessages().HideDialogMessage();
                            Play(matchType, customMatchmaking);
                        }};
    question.cancel.emplace();
    // Lets the dialog end by itself once its question is out of date. The text and the group are
    // remembered as they were when it was asked: if a guest arrives, or the player joins or leaves
    // a group, the comparison fails and it closes.
    question.isOver = [message = question.message, hasMates = Group::Instance().IsGroupActive()] {
        // Whoever gets ready for his squad doesn't go alone.
        return AskWhetherToPlayAlone().message != message || Group::Instance().IsGroupActive() != hasMates;
    };
    // In a group the routine waits for the dialog to end and may press the button again. Without
    // one nobody waits for the player's readiness, and the dialog alone is enough.
    if (Group::Instance().IsGroupActive())
        StartRoutine(
            AskBeforeReadiness(std::move(question), [=, this] { PlayButtonClick(matchType, customMatchmaking); }));
    else
        PopupMessages().ShowDialogMessage(std::move(question));
}

void UIManager::Play(Meta::MatchType matchType, const std::string& customMatchmaking) {
    ClientManager& session = *ClientManager::Instance();
    // The player has decided by now, so the next press mustn't ask about the same mates again.
    UI::ForgetWhoLeft();
    // The type and the name are copied, since the battle royale path may call this later. The
    // session is a singleton, so a reference to it is enough.
    const auto search = [&session, matchType, customMatchmaking] {
        session.HandleClientTryToStartMatchmaking(matchType, customMatchmaking, UI::Say("dialogmessage_message16"));
    };
    // With a match still waiting, this step is skipped and the search below leads on.
    if (matchType == Meta::MatchType::BattleRoyale && !session.IsMatchWaiting())
        return BattleRoyaleCompetitionData::GoAlone(search);
    // A squad doesn't search from here but switches its readiness. A custom match or a session
    // that isn't idle takes the ordinary search instead.
    if (customMatchmaking.empty() && Group::Instance().IsGroupActive() &&
        session.State() == ClientManager::ClientState::Idle) {
        if (matchType != Meta::MatchType::Zombie && IsWithZombieSquad()) { // he would be ready for the zombies
            // Pressing the lobby's own home button lets that screen decide how its squad is left,
            // and nothing is started this time.
            if (UI::AbstractScreen* lobby = MakeScreen(_screens->zombieModeScreen))
                lobby->OnHomeButtonClicked();
            return;
        }
        // A squad goes when all are ready.
        ProcessAfterConnectionCheck(
            [pressed = Engine::Ref<Engine::Selectable>(PressedButton())] {
                // The button was found at the moment of the press, before the connection check,
                // because the pointer may be elsewhere once the callback runs. It is held by a Ref
                // and tested again, since it may be gone by then.
                UI::SwitchReadiness([pressed] { // it now takes that back, and he has perhaps pressed twice
                    if (const Engine::Selectable* button = pressed.Get())
                        Engine::EventSystem::LetRead({button});
                });
            },
            {}, true);
        return;
    }
    search();
}

void UIManager::GroupButtonClick() {
    // During a search the group must stay as it is, so the press is ignored.
    if (IsBusy() || ClientManager::Instance()->State() == ClientManager::ClientState::SearchingMatch)
        return;
    ProcessAfterConnectionCheck(
        [this] {
            // The page may have changed during the connection check, so this is asked inside the
            // callback. IsAt also proves that the screen exists before the cast.
            if (IsAt(_screens->friendsScreen))
                static_cast<UI::FriendsScreen*>(_screens->friendsScreen.screen)->ShowFriends();
            else
                ActivateFriendsScreen(Group::Instance().Info() ? 1 : 0);
        },
        {}, true);
}

// Goes one step outward: from the start screen to the question about quitting, from other pages
// home, and from a match or search out of it.
void UIManager::HomeButtonClick() {
    ClientManager& session = *ClientManager::Instance();
    if (_isBusy || !UI::ListScreenTab::MayLeave())
        return;
    // The pages after a match have ways of their own. From the shop, to which they may lead, there is the usual one.
    if (_uiNavigationControls && _uiNavigationControls->IsActive())
        LeaveGameResult();
    // The session is asked only now, because leaving the result above can change its state.
    if (IsAt(_screens->startScreen))
        ShowExitGameDialog();
    else if (session.IsIdle())
        ActivateHomeScreen();
    else if (session.CanLeaveMatch())
        session.TryLeaveMatch();
}

// Does nothing unless a result is being watched, so it can be called without checking first. The
// level is closed before the session moves on.
void UIManager::LeaveGameResult() {
    ClientManager& session = *ClientManager::Instance();
    if (session.State() != ClientManager::ClientState::WatchingGameResult)
        return;
    ClientManager::CloseLevel();
    session.StopWatchingGameResult();
}

bool UIManager::IsWithZombieSquad() {
    const std::optional<Meta::GroupInfo>& squad = Group::Instance().Info();
    // One invitee is enough: a zombie group with no members and one invitation counts, while one
    // with neither is treated as no squad.
    return squad && squad->groupType == Meta::GroupType::Zombie && !(squad->members.empty() && squad->invitees.empty());
}

void UIManager::ShowExitGameDialog() {
    // A match that still waits is named in the question, since quitting leaves it behind.
    const bool hasMatch = ClientManager::Instance()->IsMatchWaiting();
    PopupMessages().ShowDialogMessage(
        {.message = TextsManager::GetText(hasMatch ? "dialog_message_quit_left_match" : "dialog_message_quit_the_game"),
         .stake = UI::DialogStake::Loss,
         .confirm = {{.onClick = {this, &UIManager::QuitGame}}},
         .cancel = {{}}});
}

void UIManager::QuitGame() {
    // When there are unsaved changes, the question gets this same method as what to do afterwards,
    // so quitting starts over from here once it is answered.
    if (UI::AsksAboutChangesBefore({this, &UIManager::QuitGame}))
        return;
    if (!LaunchParams::WithoutMeta() && Meta::ServerConnection::Instance())
        Meta::ServerConnection::Instance()->Disconnect(false);
    // Android is ended through its own helper; other platforms use the engine's quit.
    if (Engine::Device::Info().platform == Engine::Platform::Android)
        Utils::AndroidQuellbrimHelper::ApplicationQuit();
    else
        Engine::Application::Quit();
}

void UIManager::ShowUpdateGameDialog(bool requiredToPlayOnline) {
    const auto update = [this] {
        HideDialog();
        OpenWebPage(StoreReviewManager::RateMeUrl());
    };
    // Everything is captured by value, as Tell may keep this until after the method has returned.
    Tell([=, this] {
        PopupMessages().ShowDialogMessage(
            {.message = TextsManager::GetText("dialog_message_kick_update_required"),
             .confirm = {{.label = TextsManager::GetText("dialog_message_update"), .onClick = update}},
             .cancel = {{.label = TextsManager::GetText(requiredToPlayOnline ? "dialog_message_play_offline"
                                                                             : "game_cancel")}}});
    });
}

namespace {

// All that is asked during a battle is whether to leave it, and many press that key for the settings.
void OfferSettingsInstead(UI::DialogContent& content) {
    content.ok = UI::DialogContent::Button{.label = TextsManager::GetText("settings_title"), .onClick = [] {
                                               PopupMessageManager& popups = UI::PopupMessages();
                                               // The question goes first, so that the settings
                                               // don't open beneath it.
                                               popups.HideDialogMessage();
                                               popups.ShowSettingsPopup();
                                           }};
}

} // namespace

// Why a match was left is told on the screen to which that leads.
void UIManager::ShowDialog(const SessionDialog& dialog) {
    // A new dialog replaces whatever was still waiting to be told.
    _tellThen = {};
    // A waiting dialog is shown even now, since it stands for something going on at this moment.
    // The others are kept until popups last again.
    if (_arePopupsDoomed && dialog.kind != SessionDialog::Kind::Waiting) {
        Tell([this, dialog] { ShowDialog(dialog); });
        return;
    }
    UI::DialogMessage::Content content{
        .message = dialog.text, .useOnShowAudio = dialog.playSound, .isOver = dialog.isOver};
    const UI::DialogMessage::Button action{.label = dialog.confirmLabel, .onClick = dialog.confirm, .onEntered = {}};
    // The kind decides the buttons: waiting has none and can't be closed, a message has one, and a
    // question has confirm and cancel.
    if (dialog.kind == SessionDialog::Kind::Waiting)
        content.canBeHided = false;
    else if (dialog.kind == SessionDialog::Kind::Message)
        content.ok = action;
    else {
        content.confirm = action;
        content.cancel.emplace();
        // A question that costs nothing still counts as a loss while something is being pressed.
        // With costsNothing set and no press the stake stays at its default.
        if (!dialog.costsNothing || Engine::EventSystem::IsPressing())
            content.stake = UI::DialogStake::Loss; // of his place in the search, his mates or the match
        if (BattleManager::Instance())
            OfferSettingsInstead(content);
    }
    PopupMessages().ShowDialogMessage(std::move(content));
}

void UIManager::HideDialog() {
    // Drops kept messages too, or one that has been called off would still appear later.
    _tellThen = {};
    if (PopupMessages().IsDialogMessageShown())
        PopupMessages().HideDialogMessage();
}

// Shows the message at once, or keeps it while popups are doomed. Unlike ShowDialog, it adds to
// what is kept instead of replacing it.
void UIManager::Tell(Engine::Action<> message) {
    if (!_arePopupsDoomed)
        message();
    else
        _tellThen = [before = std::exchange(_tellThen, {}), message] {
            // What was kept earlier runs first: after telling A and then B, the single stored
            // action shows A and then B.
            before();
            message();
        };
}

// This and the next three messages go through Tell, so that one arriving at a bad moment isn't
// lost with the popups.
void UIManager::ShowDisconnectMessage() {
    Tell([this] { PopupMessages().ShowDisconnectMessage(); });
}

void UIManager::ShowServerUpdatingMessage() {
    Tell([this] { PopupMessages().ShowServerUpdatingMessage(); });
}

void UIManager::ShowAuthorizationFailedPopup() {
    Tell([this] { PopupMessages().ShowAuthorizationFailedPopup(); });
}

void UIManager::ShowReconnectTokenExpiredPopup() {
    Tell([this] { PopupMessages().ShowReconnectTokenExpiredPopup(); });
}

// These getters give other code the nodes of the scene's places, so that it can name a screen
// without knowing ScreenPlaces.
Data::UINavigationNodeId UIManager::StartScreenNodeId() const {
    return _screens->startScreen.node;
}

Data::UINavigationNodeId UIManager::ShopScreenNodeId() const {
    return _screens->shopScreen.node;
}

Data::UINavigationNodeId UIManager::GameScreenNodeId() const {
    return _screens->gameScreen.node;
}

Data::UINavigationNodeId UIManager::KitOpeningScreenNodeId() const {
    return _screens->kitOpeningScreen.node;
}

Data::UINavigationNodeId UIManager::MatchmakingScreenNodeId() const {
    return _screens->matchmakingScreen.node;
}

Data::UINavigationNodeId UIManager::QuestsScreenNodeId() const {
    return _screens->questsScreen.node;
}

Data::UINavigationNodeId UIManager::FriendsScreenNodeId() const {
    return _screens->friendsScreen.node;
}

Data::UINavigationNodeId UIManager::ClanScreenNodeId() const {
    return _screens->clanScreen.node;
}

Data::UINavigationNodeId UIManager::ClanSettingScreenNodeId() const {
    return _screens->clanSettingsScreen.node;
}

Data::UINavigationNodeId UIManager::ClanShopScreenNodeId() const {
    return _screens->clanShopScreen.node;
}

// Options, feedback, credits and intel open through Activate, without the checks of level,
// progression or readiness.
void UIManager::ActivateOptionsScreen(int tabIndex) {
    Activate(_screens->optionsScreen, tabIndex);
}

void UIManager::ActivateFeedbackScreen(int tabIndex, int dataId) {
    Activate(_screens->feedbackScreen, tabIndex, dataId);
}

void UIManager::ActivateCreditsScreen() {
    Activate(_screens->creditsScreen);
}

void UIManager::ActivateIntelScreen() {
    Activate(_screens->intelScreen);
}

} // namespace Game
