/*
 * Drives the play button mostly by polling: each Update asks the current screen whether it wants
 * the button and, if so, derives colours, texts, alert and side buttons anew from the group,
 * client, schedule and competition state. The group's seats are redrawn by an event instead.
 * Clicks on the main and group buttons go to the current screen, while the side buttons act by
 * themselves. Static helpers guard what clashes with an ordinary squad: they check, ask, leave the
 * group and then run the action.
 */
#include "ui/menu/PlayButton.h"

#include "account/Account.h"
#include "content/battle/LevelData.h"
#include "content/battle/ZombieModeConfig.h"
#include "content/battle/ZombieModeData.h"
#include "content/look/UIConfig.h"
#include "core/startup/LaunchParams.h"
#include "core/text/Named.h"
#include "core/text/TextsManager.h"
#include "core/text/TimeFormatter.h"
#include "engine/graphics/Sprite.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "guide/Alerts.h"
#include "guide/Operation.h"
#include "meta/ServerConnection.h"
#include "meta/ServerTime.h"
#include "meta/messages/MatchMessages.h"
#include "progression/competitions/Competitions.h"
#include "progression/schedule/ScheduleConfig.h"
#include "session/ClientManager.h"
#include "social/GroupRequests.h"
#include "social/SquadReadiness.h"
#include "ui/battle/intel/IntelScreen.h"
#include "ui/framework/AbstractScreen.h"
#include "ui/framework/UIManager.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/social/FriendsScreen.h"
#include "ui/social/MatesReady.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"

#include <algorithm>
#include <utility>

namespace Game::UI {

REFLECT(PlayButton, RootUIElement, FIELD(_mainButton), FIELD(_label), FIELD(_noteLabel), FIELD(_image),
        FIELD(_activeSprite), FIELD(_inactiveSprite), FIELD(_effects), FIELD(_canvas), FIELD(_raycaster),
        FIELD(_groupButton), FIELD(_friendAlertGroup), FIELD(_groupIndicators), FIELD(_emptyGroupIndicatorSprite),
        FIELD(_activeGroupIndicatorSprite), FIELD(_inactiveGroupIndicatorSprite), FIELD(_waitForReadyResponceGroup),
        FIELD(_zombieModeButton), FIELD(_competitionButton), FIELD(_nextModeButton), FIELD(_nextModeLabel),
        FIELD(_aloneSign), FIELD(_giveUpButton))

using ClientState = ClientManager::ClientState;

void PlayButton::Awake() {
    InitEnablableComponentsList();
    _noteLabel->isNote = true;
    _mainButton->onClick.Add(this, &PlayButton::OnMainButtonClick);
    _groupButton->onClick.Add(this, &PlayButton::OnGroupButtonClick);
    _zombieModeButton->onClick.Add(this, [] { OnZombieModeButtonClick(); });
    _competitionButton->onClick.Add(this, &PlayButton::OnCompetitionButtonClick);
    _nextModeButton->onClick.Add(this, [] { OnNextModeButtonClick(); });
    _giveUpButton->onClick.Add([] { GiveUpMatch(); });
    Group::Instance().onChanged.Add(this, &PlayButton::UpdateGroup);
    // The event reports later changes only, so the present group has to be drawn once by hand.
    UpdateGroup(Group::Instance().Info());
    // Starts hidden; the first Update with a screen that wants the button shows it.
    Activate(false, false);
}

// Switches canvas and raycaster rather than the object, so Update can go on and show the button
// again. Both change together, or a hidden button could still take touches.
void PlayButton::Activate(bool flag, bool isFriendsButtonInteractable) {
    _canvas->SetEnabled(flag);
    _raycaster->SetEnabled(flag);
    _groupButton->SetInteractable(isFriendsButtonInteractable);
    SetEnableableComponents(flag);
}

namespace {

// The zombies and the island take turns. Empty while the schedule knows no next time.
std::string NameNextMode(bool areZombiesThere) {
    const ScheduleConfig& schedule = ScheduleConfig::Instance();
    // Names the mode that isn't there now: battle royale while the zombies are, otherwise the
    // zombies. The second member is the start in server time.
    const std::int32_t start = areZombiesThere ? schedule.GetNextData<BattleRoyaleCompetitionData>().second
                                               : schedule.GetNextData<ZombieModeData>().second;
    if (start == Schedule::Never)
        return {};
    return TextsManager::GetTextFormat(
        "play_button_next_mode",
        TextsManager::GetText(areZombiesThere ? "quests_tab_battle_royale" : "mission_zombie_name"),
        Utils::TimeFormatter::Format(Meta::ServerTime::GetRemainingSeconds(start)));
}

} // namespace

void PlayButton::Update() {
    // Without a manager or a screen the button isn't wanted. Past the return below, screen is
    // therefore never null.
    const AbstractScreen* screen = UIManager::HasInstance() ? UIManager::Instance()->CurrentScreen() : nullptr;
    const bool isWanted = screen && screen->ShowPlayButton();
    // The canvas serves as memory of the last state, so Activate runs only when the wish changes.
    if (isWanted != _canvas->IsEnabled())
        Activate(isWanted, isWanted && screen->IsFriendsButtonInteractable());
    if (!isWanted)
        return;
    // Repeated on each update, because the answer may change while the button stays visible.
    // UpdateAlerts reads it back, so it has to come first.
    _groupButton->SetInteractable(screen->IsFriendsButtonInteractable());
    UpdateColors();
    UpdateLabels();
    UpdateAlerts();
    const bool areZombiesThere = ZombieModeConfig::IsActive();
    // Fetched anew each time and possibly null; the click handler uses the pointer left here.
    _competitionInfo =
        Competition::CompetitionsHelper::Instance().TryToGetActualCompetitionInfo<BattleRoyaleCompetitionData>();
    const bool isAwaited = ClientManager::Instance()->IsMatchWaiting();
    _giveUpButton->SetObjectActive(isAwaited && ClientManager::CanGiveUpMatches());
    _zombieModeButton->SetObjectActive(areZombiesThere);
    // The zombies take precedence: a competition that runs at the same time gets no button.
    _competitionButton->SetObjectActive(!areZombiesThere && _competitionInfo);
    _aloneSign->SetActive(Group::Instance().IsGroupActive());
    // A next mode is named only beside one of the two mode buttons and while no match is waiting.
    // An empty text hides the button below.
    const std::string next =
        !isAwaited && (areZombiesThere || _competitionInfo) ? NameNextMode(areZombiesThere) : std::string();
    _nextModeButton->SetObjectActive(!next.empty());
    _nextModeLabel->SetText(next);
}

void PlayButton::UpdateAlerts() {
    // Where the screen disables the friends button, alerts stay hidden even if there are some.
    const bool isElsewhere = _groupButton->IsInteractable();
    _friendAlertGroup->SetShown(isElsewhere && !AlertManager::GetAlerts<FriendsAlert>().empty());
}

namespace {

// The player's own flag counts only within an active group. This name hides Game::IsReady for
// group members, which is why UpdateGroup writes that one out in full.
bool IsReady() {
    Group& group = Group::Instance();
    return group.IsGroupActive() && group.LocalPlayerInfo().isReady;
}

// What the button brings, or who waits for whom.
std::string Note() {
    // Whoever waits comes first. If nobody does, a ready player or a waiting match leaves the note
    // empty; after that come invited guests, and last the general text about the modes.
    const std::string wait = TellWhoWaits();
    if (!wait.empty() || IsReady() || ClientManager::Instance()->IsMatchWaiting())
        return wait;
    const std::string guests = NameAwaitedGuests();
    return guests.empty() ? TextsManager::GetText("play_button_modes")
                          : Named(TextsManager::GetText("friends_screen_invited"), guests);
}

} // namespace

void PlayButton::UpdateColors() {
    const UIConfig& look = UIConfig::Instance();
    // Ready makes the effects fully transparent instead of switching them off. Otherwise the club
    // pass decides between two colours.
    const Engine::Color color = IsReady()                                ? Engine::Color{0, 0, 0, 0}
                                : Account::Instance().IsClubPassActive() ? look.clubPassFXColor
                                                                         : look.goldFXColor;
    for (Engine::Graphic* effect : _effects)
        effect->SetColor(color);
}

void PlayButton::UpdateLabels() {
    Group& group = Group::Instance();
    const ClientState state = ClientManager::Instance()->State();
    // A ready request still under way counts as waiting, just like the search and the preparation
    // of a match.
    const bool isWaiting = group.IsChangeReadyStatusRequestSent() || state == ClientState::SearchingMatch ||
                           state == ClientState::PreparingMatch;
    const bool isReady = IsReady();
    _waitForReadyResponceGroup->SetActive(isWaiting);
    _label->SetEnabled(!isWaiting);
    const std::string note = isWaiting ? std::string() : Note();
    _noteLabel->SetText(note);
    _noteLabel->SetObjectActive(isWaiting || !note.empty()); // the dots need its room
    _image->SetSprite(isWaiting || isReady ? _inactiveSprite : _activeSprite);
    // The order decides: a match to return to wins over being ready, and that over merely being in
    // a group. The key is set even while the label is disabled, so the text is right once it
    // returns.
    const char* key = state == ClientState::IdleDuringMatch ? "button_reconnection"
                      : isReady                             ? "game_cancel"
                      : group.IsGroupActive()               ? "play_button_ready"
                                                            : "play";
    _label->SetText(TextsManager::GetText(key));
}

// Fills seats by number, not by member: in a squad of three with two ready, the first two seats
// are green, the third is inactive and any further one is empty. With a size of one or less all
// seats are hidden.
void PlayButton::UpdateGroup(const std::optional<Meta::GroupInfo>& group) {
    const int size = GroupInfoExtensions::GroupSize(group);
    const auto ready = group ? std::ranges::count_if(GroupInfoExtensions::GetFullGroup(*group), &Game::IsReady) : 0;
    for (int i = 0; i < static_cast<int>(_groupIndicators.size()); ++i) {
        Engine::UIImage& seat = *_groupIndicators[i];
        seat.SetObjectActive(size > 1);
        seat.SetSprite(i < ready  ? _activeGroupIndicatorSprite
                       : i < size ? _inactiveGroupIndicatorSprite
                                  : _emptyGroupIndicatorSprite);
        seat.SetColor(i < ready ? Engine::Color{0.4f, 0.85f, 0.3f, 1} : Engine::Color::White());
    }
}

// Relies on a current screen, which Update demands before it shows the button.
void PlayButton::OnMainButtonClick() {
    UIManager::Instance()->CurrentScreen()->OnPlayButtonClicked();
}

void PlayButton::OnGroupButtonClick() {
    UIManager::Instance()->CurrentScreen()->OnGroupButtonClicked();
}

void PlayButton::OnZombieModeButtonClick() {
    PerformAfterGroupCheck([] { UIManager::Instance()->ActivateZombieModeScreen(false); });
}

// The session hears by itself that there is no match for him any more.
void PlayButton::GiveUpMatch(const Engine::Action<>& then) {
    using Request = Meta::StopMatchmakingRequest;
    // Picks the wording of the question; whatever is neither Rating nor Zombie counts as unrated.
    const Meta::MatchType type = ClientManager::Instance()->MatchType();
    // isOver covers the case that the match ends by itself while the question is still open.
    Operation<Request>{.question =
                           TextsManager::GetText(type == Meta::MatchType::Rating   ? "give_up_match_question"
                                                 : type == Meta::MatchType::Zombie ? "give_up_zombies_question"
                                                                                   : "give_up_unrated_match_question"),
                       .stake = DialogStake::Loss,
                       .isOver = [] { return !ClientManager::Instance()->IsMatchWaiting(); },
                       .done = then,
                       .otherwise = Say("give_up_match_refused")}
        .Run([](auto done, auto refused) {
            // Success leads to done and so to the caller's action. Any other result is handed to
            // refused, and a request that fails calls refused without one. The callbacks are
            // captured by value, as the answer comes later.
            Meta::ServerConnection::Ask(
                Request(),
                [done, refused](Request::Response& response) {
                    response.result == Request::ResponseType::Success ? done() : refused(response.result);
                },
                [refused] { refused(); });
        });
}

void PlayButton::OnCompetitionButtonClick() {
    // The pointer dates from the last Update, and both it and its data may be null; then the click
    // does nothing.
    if (_competitionInfo && _competitionInfo->CompetitionData())
        _competitionInfo->CompetitionData()->OnLobbyButtonClick();
}

void PlayButton::OnNextModeButtonClick() {
    const bool areZombiesThere = ZombieModeConfig::IsActive();
    const auto levels = LevelsDataCollection::Instance().GetItems<LevelData>();
    // Takes the first level of the mode that comes next, the opposite of the present one. Without
    // such a level no dialog opens.
    const auto level = std::ranges::find(levels, areZombiesThere ? MissionType::BattleRoyale : MissionType::ZombieMode,
                                         &LevelData::missionType);
    if (level == levels.end())
        return;
    // Only this heading is coloured; the goals follow on lines of their own, and empty ones are
    // skipped.
    std::string message = UIConfig::GetColorizedString(NameNextMode(areZombiesThere), UIConfig::Instance().goldColor);
    const LevelData::Goals& goals = (*level)->goals;
    for (const std::string& goal : {goals.gangGoalDescription1, goals.gangGoalDescription2, goals.gangGoalDescription3})
        if (!goal.empty())
            message += "\n" + TextsManager::GetText(goal);
    // Compares with the state at the time of the click. Once it differs, the modes have changed
    // places and the dialog's text is out of date.
    const auto hasBegun = [areZombiesThere] {
        return ZombieModeConfig::IsActive() != areZombiesThere;
    };
    DialogContent content{.message = message, .ok = {{}}, .isOver = hasBegun};
    // The offer to train appears only if the intel screen has entries for this mode.
    if (const MissionType mode = (*level)->missionType; !IntelScreen::GetScrollData(mode).empty()) {
        content.message += "\n" + TextsManager::GetText("play_button_against_bots_now");
        content.confirm = {{.label = TextsManager::GetText("startscreen_training"), .onClick = [mode] {
                                Popups().HideDialogMessage();
                                UIManager::Instance()->Open<IntelScreen>(mode);
                            }}};
    }
    Popups().ShowDialogMessage(std::move(content));
}

void PlayButton::PerformAfterGroupCheck(const Engine::Action<>& action) {
    // Each test protects the next: Instance() is asked only once HasInstance() holds. Then just
    // one thing happens: refusal, a question to a group active for Default, or the action at once.
    if (LaunchParams::WithoutMeta() || !Meta::ServerConnection::HasInstance() ||
        !Meta::ServerConnection::Instance()->IsAuthed())
        Popups().Refuse(TextsManager::GetText("dialogmessage_message16"));
    else if (Group::Instance().IsActiveFor(Meta::GroupType::Default))
        AskToLeaveGroup(action);
    else
        action();
}

void PlayButton::LeadToZombies() {
    // If the whole group comes along, nobody is left behind and the question is skipped.
    FriendsScreen::TakesAllAlong(Meta::GroupType::Zombie) ? LeaveGroup({}) : AskToLeaveGroup({});
}

void PlayButton::AskToLeaveGroup(const Engine::Action<>& action) {
    // A squad exactly at the zombie limit still has room. The result only selects the wording of
    // the warning.
    const bool hasRoom =
        GroupInfoExtensions::GroupSize(Group::Instance().Info()) <= Group::GroupMaxSize(Meta::GroupType::Zombie);
    FriendsScreen::AskToLeaveGroupFor(Meta::GroupType::Zombie,
                                      hasRoom ? "dialog_message_leave_zombie_lobby_warning"
                                              : "dialog_message_leave_squad_warning",
                                      [action] { LeaveGroup(action); });
}

void PlayButton::LeaveGroup(const Engine::Action<>& action) {
    PopupMessageManager& popups = PopupMessages();
    // Stays up until the answer arrives; both callbacks below replace or hide it.
    popups.ShowPerformingOperationMessage();
    GroupRequests::Instance().LeaveGroupFor(
        Meta::GroupType::Zombie,
        [action, &popups] {
            // Hidden before the action runs, so a dialog that the action opens isn't closed along
            // with it. On failure the action is dropped and the disconnect message appears.
            popups.HideDialogMessage();
            action();
        },
        [&popups] { popups.ShowDisconnectMessage(); });
}

} // namespace Game::UI
