// How a match ends: by its result, or because the player or a server leaves.
#include "session/ClientManager.h"

#include "account/Account.h"
#include "account/AccountSnapshot.h"
#include "account/KitReward.h"
#include "account/PlayerPrefs.h"
#include "account/ServiceActions.h"
#include "analytics/BattleAnalytics.h"
#include "analytics/RewardAnalytics.h"
#include "battle/MatchResultHelper.h"
#include "battle/tutorial/TutorialLogic.h"
#include "battle_net/NetworkEnviroment.h"
#include "content/battle/ZombieModeConfig.h"
#include "content/look/UIConfig.h"
#include "core/settings/LocalSettings.h"
#include "core/startup/LaunchParams.h"
#include "core/text/TextsManager.h"
#include "core/util/AnalyticsEvent.h"
#include "engine/base/Log.h"
#include "engine/graphics/Lighting.h"
#include "engine/scene/Scene.h"
#include "engine/world/World.h"
#include "guide/IScreens.h"
#include "meta/MatchDoneExtensions.h"
#include "meta/ServerConnection.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/MatchMessages.h"
#include "meta/messages/MatchResults.h"
#include "progression/GameResultConfig.h"
#include "session/GameServerConfig.h"
#include "session/LeaveQuestion.h"
#include "session/Tutorial.h"
#include "social/Group.h"
#include "social/InboxMessage.h"

#include <algorithm>

namespace Game {

using Vexnet::NetworkEnviroment;

namespace {

// By which the server knows the newest result, shown or not.
const Engine::WorldLocal<std::string> resultLetter;
// And the last one that was shown: the server may not have heard it before the game was closed.
constexpr const char* shownResult = "shown_result";
// Key of a flag that outlives a restart: the wait for a result ended while the line to the server
// was broken, so the result is to be shown whenever it comes.
constexpr const char* awaitedResult = "awaited_result";

// What a match brought comes on pages and in boxes of their own.
bool HasMorePages(const Meta::MatchDoneEvent& event) {
    using enum Meta::MatchType;
    return !MatchDoneExtensions::IsForNothing(event) &&
           (event.matchType == Rating || event.matchType == BattleRoyale || !event.rewards.empty());
}

// To be shown. Until then the server tells it again at each start, and until the last page a message keeps what it
// brought.
Meta::MatchDoneEvent TakeOut(std::unique_ptr<Meta::MatchDoneEvent>& result) {
    // The caller's pointer is null from here on, so HasResult and HasUnseenResult turn false at
    // once. It must not be null on entry.
    const auto event = std::exchange(result, nullptr);
    const std::string& letter = event->inboxMessageId;
    // Kept before the server is told, so that HandleMatchDone knows the same message again even if
    // the game is closed in between.
    PlayerPrefs::SetString(shownResult, letter);
    // A message with more pages is only marked as read here. StopWatchingGameResult deletes it
    // later by the id kept under shownResult.
    if (!letter.empty() && HasMorePages(*event))
        ServiceActions::Instance().UpdateInboxMessageState(Meta::InboxType::Event, letter,
                                                           Meta::InboxMessageStateTransition::Read);
    else
        InboxMessage::DeleteNotSeenRewardsMessage(letter);
    return *event;
}

} // namespace

// The finished battle was shown long enough.
void ClientManager::OnGameFinished() {
    // The modes are sorted out from the narrowest to the widest: tutorial, spectator, online
    // match, and then the offline ones, whose result has to be made here.
    if (_clientMode == ClientMode::OfflineTraining && TutorialLogic::Current()) {
        Tutorial::End(*this);
        return;
    }
    if (_clientMode == ClientMode::Online && LocalSettings::Instance().IsSpectator) {
        LeaveMatch(); // nobody has a result for him
        return;
    }
    if (_clientMode == ClientMode::Online) {
        // The server decides an online match, so nothing is generated. WaitForGameResult shows its
        // result or gives up after the limit.
        SetState(ClientState::WaitingGameResult);
        return;
    }
    MatchResultsData result = _battle->MatchResultHelper()->GenerateMatchResult();
    if (_clientMode == ClientMode::OfflineTraining) {
        // PayFor looks for the player by his current id, so an older id in the result would bring
        // him no pay. There must be at least one round, since at(0) throws otherwise.
        for (PlayerResultData& player : result.Rounds.at(0).Players)
            if (!player.IsBot) // whose first login may have come since the match began
                player.PlayerId = Account::Instance().PlayerId();
        // The match is closed before listeners hear of it, and the claim comes last, so that
        // OnTrainingPaid follows OnTrainingFinished.
        LeaveMatch();
        OnTrainingFinished.Raise(result);
        ClaimTrainingCash(result);
        return;
    }
    Meta::OfflineMatchResultsRequest request;
    request.matchResults._obj = result.ToDocument();
    // Set before the request goes out, since its failure handler decides by this state whether
    // there is still a match to leave.
    SetState(ClientState::WaitingGameResult);
    Meta::ServerConnection::Ask(
        request,
        [](Meta::OfflineMatchResultsRequest::Response& response) {
            Engine::Log::Info("Got OfflineMatchResultsRequest.Response: {0}", Engine::EnumName(response.result));
        },
        [this, matches = FinishedMatchesCount] {
            // HandleMatchDone raises the counter with each result it accepts. If it was 4 when
            // asking and is 5 now, the result has come and the failure means nothing.
            if (FinishedMatchesCount != matches) // only the answer was lost: the result is there
                return;
            if (_state == ClientState::WaitingGameResult)
                ForceDisconnect(true);
            else if (IsIdle()) // the wait for the result ended before
                _screens->ShowDisconnectMessage();
        });
}

// The common way out of a match. With ignoreNextScreenTransition the choice of the next screen
// stays with the caller.
void ClientManager::LeaveMatch(bool ignoreNextScreenTransition) {
    const TutorialLogic* tutorial = TutorialLogic::Current();
    if (tutorial && tutorial->State() != TutorialState::Finish)
        Utils::Analitycs::BattleAnalytics::TutorialEvent(TutorialState::Finish);
    if (!ignoreNextScreenTransition) {
        if (IsTraining())
            _screens->ActivateStartScreen();
        else
            _screens->ActivateMainScreen();
    }
    // The level goes before EndMatch, whose change of state may let a listener enter the next
    // match. Loading the empty scene after that would wipe out the new level.
    CloseLevel();
    EndMatch();
}

// He has seen what he wanted of it, unless he comes back.
void ClientManager::LeaveByChoice() {
    // In a match with one life, a dead player who leaves gives nothing up. His match isn't noted
    // as left, so its result is still shown to him later.
    const bool isOut = _state == ClientState::Playing && _battle && _battle->GameLogic()->HasOneLife() &&
                       !_battle->IsLocalPlayerAlive();
    // HasUnseenResult compares against this id, which keeps ShowMissedResult from showing the
    // result of a match he walked out of. It is noted while _matchInfo is still at hand.
    if (IsPlayingOnlineMatch() && _matchInfo && !isOut)
        PlayerPrefs::SetString(leftMatch, _matchInfo->MatchId);
    LeaveMatch();
}

void ClientManager::RemoveIdler() {
    LeaveMatch();
    // Stays set until he confirms the dialog. If the result comes first, ShowMissedResult takes
    // the flag over and tells of the removal itself.
    _isRemovalUnread = true;
    _screens->ShowDialog({.text = TextsManager::GetText("dialog_message_kick_afk"),
                          .confirm =
                              [this] {
                                  _isRemovalUnread = false;
                                  _screens->HideDialog();
                              },
                          .isOver =
                              [this] {
                                  // True once a result has come in Idle, so that this dialog can
                                  // give way to the one about the result.
                                  return _state == ClientState::Idle && _matchDoneEvent;
                              }});
}

void ClientManager::CloseLevel() {
    Engine::Scenes::Load(UIConfig::Instance().emptySceneName);
    Engine::SetAmbientLight(UIConfig::Instance().ambientLightColor);
}

static bool IsLineBroken() {
    // Without a connection object there is no line that could break, so that counts as unbroken.
    return Meta::ServerConnection::HasInstance() && !Meta::ServerConnection::Instance()->IsAuthed();
}

void ClientManager::EndMatch() {
    // The meta server goes on with a match that the player leaves, unless its result is there or he only watched.
    const bool isLeft = IsMatchWaiting() || (_clientMode == ClientMode::Online && _state != ClientState::Idle &&
                                             _state != ClientState::SearchingMatch && !HasResult() &&
                                             !LocalSettings::Instance().IsSpectator);
    // Worked out before ForgetMatch, together with isLeft, because both depend on what is known of
    // the current match. A match that isn't known to go on ends in plain Idle.
    const bool goesOn = isLeft && _isMatchKnown;
    // Only ever adds to the flag here: a loss noted earlier isn't cleared by a later match that
    // ended well.
    _hasLostMatch |= isLeft && IsLineBroken();
    ForgetMatch();
    if (!IsTraining()) // whose end his squad's search has waited for
        _matchmakingStartedEvent.reset();
    // Last, since a listener may enter the next match.
    SetState(goesOn ? ClientState::IdleDuringMatch : ClientState::Idle);
}

// Gives up a match that has stalled. Without a meta server it is handled as a lost game server,
// with the current state named in the reason.
void ClientManager::ForceDisconnect(bool showDisconnectMessage) {
    if (LaunchParams::WithoutMeta()) {
        HandleGameServerDisconnect(Engine::Format("Timeout: {0}", Engine::EnumName(_state)), {});
        return;
    }
    LeaveMatch();
    // LeaveMatch may have ended in IdleDuringMatch. This overrides it, as the client no longer
    // counts on the match, and ShowMissedResult works only in Idle.
    SetState(ClientState::Idle);
    if (showDisconnectMessage)
        _screens->ShowDisconnectMessage();
}

void ClientManager::StopWatchingGameResult() {
    if (_state != ClientState::WatchingGameResult)
        return LogWrongState("StopWatchingGameResult");
    // The event itself was taken out when it was shown, so the id of its message comes from the
    // preferences, where TakeOut put it.
    InboxMessage::DeleteNotSeenRewardsMessage(PlayerPrefs::GetString(shownResult));
    SetState(ClientState::Idle);
}

bool ClientManager::CanGiveUpMatches() {
    return LaunchParams::HasOwnServers();
}

bool ClientManager::IsResultAwaited() {
    return PlayerPrefs::GetInt(awaitedResult) != 0;
}

void ClientManager::AwaitResult(bool isAwaited) {
    if (isAwaited != IsResultAwaited())
        PlayerPrefs::SetInt(awaitedResult, isAwaited);
}

// A result without a match id can't be matched with the one he left, so it counts as unseen.
bool ClientManager::HasUnseenResult() const {
    return _matchDoneEvent &&
           (_matchDoneEvent->matchId.empty() || _matchDoneEvent->matchId != PlayerPrefs::GetString(leftMatch));
}

// Tells of a result that came while no match was on. Returns true if a screen or a dialog was
// shown; false can also mean that the result was dropped silently.
bool ClientManager::ShowMissedResult() {
    using enum Meta::MatchType;
    if (_state != ClientState::Idle || !HasUnseenResult())
        return false;
    const Meta::MatchType type = _matchDoneEvent->matchType;
    const bool isForNothing = MatchDoneExtensions::IsForNothing(*_matchDoneEvent);
    // The flag is cleared as it is read, so that the removal is told once.
    std::string text = std::exchange(_isRemovalUnread, false) ? TextsManager::GetText("kick_afk") : "";
    // Has to be read before the next line clears it. A promised result is shown even if its type
    // alone wouldn't be worth a look.
    const bool wasPromised = IsResultAwaited();
    AwaitResult(false);
    // A custom match counts only if he wasn't removed from it; after a removal the text says
    // enough, unless there are rewards or a promise.
    const bool isWorthALook = type == Rating || type == BattleRoyale || (type == Custom && text.empty());
    if (!isForNothing && (wasPromised || isWorthALook || !_matchDoneEvent->rewards.empty())) {
        ProcessMatchDone();
        return true;
    }
    // The change is negative for a loss: a ratingDelta of -12 gives lost = 12 and the text with
    // the cost, while 0 or a gain gives the unpaid one. Taking the event out also keeps it from
    // being offered again.
    const int lost = -TakeOut(_matchDoneEvent).ratingMatchRewards.ratingDelta;
    if (isForNothing)
        text += (text.empty() ? "" : "\n") + (lost > 0 ? TextsManager::GetTextFormat("missed_match_cost", lost)
                                                       : TextsManager::GetText("missed_match_unpaid"));
    if (!text.empty())
        _screens->ShowDialog({.text = text});
    return !text.empty();
}

std::string LeaveQuestion() {
    const ClientManager& session = *ClientManager::Instance();
    const MatchInfo* match = session.CurrentMatchInfo();
    const BattleManager* battle = BattleManager::Instance();
    const bool isHisOnlyLife = battle && battle->IsLocalPlayerAlive() && battle->GameLogic()->HasOneLife();
    // The first condition that holds picks the text, so their order matters: a tutorial and a
    // spectator are sorted out before anything is asked about the match. A missing match info
    // falls through to the usual online question.
    return TextsManager::GetText(TutorialLogic::Current()                ? "leave_training"
                                 : LocalSettings::Instance().IsSpectator ? "dialog_message_leave_match"
                                 : !session.IsPlayingOnlineMatch()       ? "leave_bots_match"
                                 : isHisOnlyLife                         ? "leave_island_match"
                                 : match && !match->PaysForFinds()       ? "leave_unpaid_match"
                                                                         : "leave_online_match");
}

// Asks before leaving, with a question that depends on how far the match has come. When idle there
// is nothing to leave.
void ClientManager::TryLeaveMatch() {
    if (IsIdle())
        return;
    if (_state == ClientState::Playing && NetworkEnviroment::IsOffline() && _battle->GameLogic()->HasOneLife() &&
        !_battle->IsLocalPlayerAlive()) { // he is out, and has looked on for as long as he likes
        // The battle must have its winner before OnGameFinished, which generates the offline
        // result from it.
        _battle->FinishBattle(TeamId::ZOMBIE);
        OnGameFinished();
        return;
    }
    const bool isSearching = _state == ClientState::SearchingMatch;
    SessionDialog question{.kind = SessionDialog::Kind::Question};
    if (isSearching) {
        question.text = TextsManager::GetText("matchmaking_stop_dialog");
        question.confirmLabel = TextsManager::GetText("matchmaking_cancel");
        question.confirm = {this, &ClientManager::StopMatchmaking};
        constexpr float justBegun = 10; // seconds
        // With _timer at 4 the search costs nothing to stop, from 10 on it does.
        question.costsNothing = _timer < justBegun;
    } else if (IsPlayingOnlineMatch() && _state < ClientState::Playing &&
               !Group::Instance().IsGroupActive()) { // whose mates fight on can come back to them
        question.text = TextsManager::GetText("dialog_message_leave_match");
        question.confirm = [this] {
            // Hidden first, since TryLeaveMatch below may open the next question, which would
            // otherwise be hidden in its place.
            _screens->HideDialog();
            // The match may have moved on behind the open dialog. He is then asked again, with the
            // question that fits the new state.
            if (!IsPlayingOnlineMatch() || _state >= ClientState::Playing) // it began while he was asked
                return TryLeaveMatch();
            LeaveByChoice();
            if (CanGiveUpMatches()) // the server says that nobody waits for him any more
                Meta::ServerConnection::Ask(Meta::StopMatchmakingRequest());
        };
    } else {
        question.text = LeaveQuestion();
        question.confirmLabel = TextsManager::GetText("leave_match_confirm");
        question.confirm = [this] {
            _screens->HideDialog();
            // The answer may come long after the question, so the state is checked again instead
            // of leaving whatever is on by now.
            if (IsIdle() || !CanLeaveMatch()) // it ended while he was asked
                return;
            // A tutorial left on purpose counts as passed. This comes before leaving, while there
            // is still a current one to ask about.
            if (TutorialLogic::Current())
                Tutorial::SetPassed();
            LeaveByChoice();
        };
    }
    _screens->ShowDialog(question);
}

void ClientManager::WaitForGameResult() {
    // Looked at before the time, so that a result arriving just at the limit is still shown.
    if (HasResult()) {
        ProcessMatchDone();
        return;
    }
    const float limit = GameServerConfig::Instance().waitGameResultTimeout;
    if (_timer < limit)
        return;
    Utils::AnalyticsEvent::Create("NoMatchDoneEvent").AddConnectTypeParams().Send();
    Engine::Log::Warning("Didn't get match done event in {0} seconds", static_cast<int>(_timer));
    // Only an online match with a broken line promises a result for later; in other cases an old
    // promise is dropped. It is decided before ForceDisconnect gives the match up.
    AwaitResult(!IsOfflineMatch() && IsLineBroken());
    ForceDisconnect(false);
}

// One that came for a match the player had left isn't this match's.
bool ClientManager::HasResult() const {
    // If either side lacks an id, the result is taken to belong to this match. With both known
    // they must agree: a result for "a1" is not one for "b2".
    return _matchDoneEvent && !IsTraining() &&
           (!_matchInfo || _matchDoneEvent->matchId.empty() || _matchInfo->MatchId.empty() ||
            _matchDoneEvent->matchId == _matchInfo->MatchId);
}

// Did the floors that it cleared give their things, or money to who had them?
static void RememberFloors(const Meta::MatchDoneEvent& event) {
    // Counts floors above the old record up to and including the new one: with 10 before and 20
    // now, floor 10 is skipped and floor 20 counts. The flag is true if no reward in the event has
    // the same skin, weapon skin and avatar, so that the floor's things weren't among them.
    for (const ZombieModeReward& floor : ZombieModeConfig::Instance().rewards)
        if (floor.floorNumber > ZombieFloorsBefore() &&
            floor.floorNumber <= event.account->zombieMode.maxCompletedWaves)
            GivenRewards::Remember(floor.GivenPlace(), std::ranges::none_of(event.rewards, [&](const auto& given) {
                                       return given.heroSkinId == floor.heroSkinId &&
                                              given.weaponSkinId == floor.weaponSkinId &&
                                              given.avatarId == floor.avatarId;
                                   }));
}

void ClientManager::HandleMatchDone(Meta::MatchDoneEvent& event) {
    // An event without a player id carries no account, only the places on the island. It refreshes
    // the list of a result still waiting and goes to the listeners, but doesn't count as a
    // finished match.
    if (event.matchType == Meta::MatchType::BattleRoyale && event.account.PlayerId().empty()) {
        if (_matchDoneEvent && _matchDoneEvent->matchId == event.matchId) // he hasn't seen it yet
            _matchDoneEvent->battleRoyaleResults.players = event.battleRoyaleResults.players;
        return OnIslandPlaces.Raise(event);
    }
    Account& account = Account::Instance();
    const std::string& letter = event.inboxMessageId;
    // The exchange always stores the id and yields the one before. The first "m7" finds another id
    // and goes on, the second finds "m7" and ends here. The preferences cover a repeat after a
    // restart.
    if (!letter.empty() &&
        (std::exchange(*resultLetter, letter) == letter || PlayerPrefs::GetString(shownResult) == letter)) {
        account.Init(event.account, true); // the line broke before the server heard that it was seen
        // If the result still waits to be shown, TakeOut will deal with its message; otherwise it
        // was shown, and the message can go.
        if (!_matchDoneEvent)
            InboxMessage::DeleteNotSeenRewardsMessage(*resultLetter);
        return;
    }
    if (_state == ClientState::IdleDuringMatch)
        SetState(ClientState::Idle);
    if (_isMatchmakingStartedEventObsolete) // that search has led to this match
        _matchmakingStartedEvent.reset();
    _matchDoneEvent = std::make_unique<Meta::MatchDoneEvent>(event);
    // HasResult reads the event, so this has to follow its assignment.
    _isAwaitedElsewhere &=
        _matchInfo && HasResult() && !LocalSettings::Instance().IsSpectator; // otherwise it is that match's
    // A win turns a streak of 3 into 4, anything else into 0. Set before the listeners of
    // OnMatchFinished run.
    account.SetWinStreak(MatchDoneExtensions::HasWon(event) ? account.WinStreak() + 1 : 0);
    OnMatchFinished.Raise(event);
    // After a broken line the login has told of the new ones, and those from before that count.
    if (_isMatchKnown || account.PreviousQuests().empty())
        account.SavePreviousQuests();
    // Comes after SavePreviousQuests, since the account in the event replaces the state that is to
    // be remembered.
    account.Init(event.account, false);
    if (!event.rewards.empty() && event.matchType == Meta::MatchType::Zombie)
        RememberFloors(event);
    account.Update();
    // The result of a match he left by choice won't be shown, so nothing later would delete its
    // message.
    if (IsIdle() && !HasUnseenResult())
        InboxMessage::DeleteNotSeenRewardsMessage(letter);
    // Tells the failure handler in OnGameFinished that a result has arrived since its request.
    ++FinishedMatchesCount;
    GameResultConfig::Instance().offlineMatchDoneRewardsContainer = GameResultConfig::MatchDoneRewardContainer(event);
}

// Shows the result and leaves the match state. The event is taken out first, so that listeners to
// the new state don't find it waiting again.
void ClientManager::ProcessMatchDone() {
    const Meta::MatchDoneEvent event = TakeOut(_matchDoneEvent);
    // The player himself isn't counted: a group of 3 gives 2 squadmates.
    const int squadmates = GroupInfoExtensions::GroupSize(Group::Instance().Info()) - 1;
    // A missed result is shown from Idle, when there may be no battle left; the list of modules is
    // then empty.
    Utils::Analitycs::BattleAnalytics::MatchFinished(
        event, _shouldConnectViaProxy, _clientMode == ClientMode::Online, squadmates,
        _battle ? _battle->ActiveModules() : std::vector<IBattleManagerModule*>());
    if (NetworkEnviroment::IsActive())
        NetworkEnviroment::Shutdown();
    if (std::exchange(_isReconnecting, false))
        _screens->HideDialog();
    // Rating and island results hold the session in WatchingGameResult until
    // StopWatchingGameResult is called, while the zombie, custom and tournament ones return to
    // Idle at once.
    switch (event.matchType) {
    case Meta::MatchType::Rating:
        _screens->ProcessMatchDoneEvent(event);
        SetState(ClientState::WatchingGameResult);
        break;
    case Meta::MatchType::BattleRoyale:
        _screens->ActivateFakeGameResultScreen(event);
        SetState(ClientState::WatchingGameResult);
        break;
    case Meta::MatchType::Zombie:
        Utils::Analitycs::RewardAnalytics::LogRewards(KitRewardExtensions::Convert(event.rewards), "ZombieReward");
        SetState(ClientState::Idle);
        _screens->ActivateZombieModeResultScreen(event);
        break;
    case Meta::MatchType::Custom:
    case Meta::MatchType::Tournament:
        _screens->ActivateGameResultScreen(event);
        SetState(ClientState::Idle);
        break;
    default:
        break;
    }
}

} // namespace Game
