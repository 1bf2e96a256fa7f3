// The search for a match, and what the meta server tells of it.
#include "meta/messages/SocialMessages.h"
#include "session/ClientManager.h"

#include "account/Account.h"
#include "analytics/BattleAnalytics.h"
#include "battle/BattlePlayer.h"
#include "battle_net/NetworkEnviroment.h"
#include "config/ids/IdExtensions.h"
#include "content/battle/LevelData.h"
#include "content/look/UIConfig.h"
#include "core/settings/LocalSettings.h"
#include "core/startup/LaunchParams.h"
#include "core/text/StringUtils.h"
#include "core/text/TextsManager.h"
#include "core/util/AnalyticsEvent.h"
#include "engine/base/Log.h"
#include "engine/net/TcpClient.h"
#include "meta/ServerConnection.h"
#include "meta/messages/MatchMessages.h"
#include "session/AuthData.h"
#include "session/GameServerConfig.h"
#include "session/MatchInfoExtensions.h"
#include "social/GroupRequests.h"
#include "social/clan/ClansConfig.h"

namespace Game {

using Kind = SessionDialog::Kind;

// A second press during a search is ignored. Without a meta server the wanted type and code don't
// count, and a rating match without a code is entered. A connection that doesn't exist is treated
// like a useless one, and leads to the callback.
void ClientManager::HandleClientTryToStartMatchmaking(Meta::MatchType matchType, std::string_view customMatchmaking,
                                                      Engine::Function<void()> onServerConnectionUseless) {
    if (_state == ClientState::SearchingMatch)
        return;
    const Meta::ServerConnection* meta = Meta::ServerConnection::Current();
    if (LaunchParams::WithoutMeta())
        EnterOnlineMatch(Meta::MatchType::Rating, {});
    else if (meta && !meta->IsUseless())
        EnterOnlineMatch(matchType, customMatchmaking);
    else
        onServerConnectionUseless();
}

void ClientManager::EnterOnlineMatch(Meta::MatchType matchType, std::string_view matchmakingSecret) {
    // Idle includes the state in which a match he has left still waits for him, so he can press
    // Play there too.
    if (!IsIdle()) {
        LogWrongState("EnterOnlineMatch");
        return;
    }
    Report("OnlinePlayButtonClick");
    if (LaunchParams::WithoutMeta())
        ConnectWithoutMeta();
    else
        StartMatchmaking({false, std::string(matchmakingSecret), matchType});
}

// Both codes are trimmed and folded in the same way before they are compared, so spaces around a
// typed code make no difference. An empty code matches a search that had none.
bool ClientManager::HasSearchedFor(std::string_view code) const {
    const auto fold = [](std::string_view typed) {
        return Utils::StringUtils::Fold(Utils::StringUtils::Trim(typed));
    };
    return fold(code) == fold(_matchmaking.secret);
}

void ClientManager::ConnectWithoutMeta() {
    BeginMatch(ClientMode::Online);
    // Nothing is really searched here. StartClient moves on to connecting by the end of this
    // method, unless the address can't be resolved.
    SetState(ClientState::SearchingMatch);
    const GameServerConfig& config = GameServerConfig::Instance();
    // -1 stands for no override; any other number replaces the configured port. For the host, an
    // address given at launch goes before the configured one.
    const int port = config.overrideGameServerPortWithoutMeta == -1 ? config.gameServerPortWithoutMeta
                                                                    : config.overrideGameServerPortWithoutMeta;
    const std::string& host = LaunchParams::OfflineServerAddress().empty() ? config.gameServerAddressWithoutMeta
                                                                           : LaunchParams::OfflineServerAddress();
    const std::string address = Engine::TcpClient::Resolve(host);
    if (address.empty()) {
        Engine::Log::Error("Nobody knows the battle server {0}", host);
        LeaveMatch();
        _screens->ShowDisconnectMessage();
        return;
    }
    // No server describes a queue here, so the screen gets one made up with just the match type.
    Meta::QueueInfo queue;
    queue.matchType = Meta::MatchType::Rating;
    _screens->ActivateMatchmakingScreen(queue);
    StartClient({}, address, port);
}

// The order is taken by value because the retries pass _matchmaking itself, which is overwritten
// with it below. Besides the menus, it can be called during a search, when the line to the meta
// server broke and the request has to be sent again.
void ClientManager::StartMatchmaking(Matchmaking order) {
    // Who asks once more may have entered another match since.
    const bool isSearching = _state == ClientState::SearchingMatch;
    // The flag is set only if the state allows a search, as the exchange isn't reached otherwise.
    // A refused call therefore can't leave it set, which would block the searches after it. It
    // stays set until the answer or the failure arrives.
    if ((!isSearching && !IsIdle()) || std::exchange(_isStartingMatchmaking, true))
        return;
    // A repeated request belongs to a search that has already begun, so the match isn't begun a
    // second time.
    if (!isSearching)
        BeginMatch(ClientMode::Online);
    SetState(ClientState::SearchingMatch);
    _matchmaking = std::move(order);
    _screens->ShowDialog(
        {.kind = Kind::Waiting, .text = TextsManager::GetText("matchmaking_starting_status"), .playSound = false});
    Meta::StartMatchmakingRequest request;
    request.secret = _matchmaking.secret;
    request.matchType = _matchmaking.matchType;
    Meta::ServerConnection::Ask(
        request,
        [this](Meta::StartMatchmakingRequest::Response& response) { HandleMatchmakingResponse(response.body); },
        [this] {
            // Cleared before the state is looked at, so that a new search is possible even if he
            // has gone on to something else meanwhile.
            _isStartingMatchmaking = false;
            if (_state != ClientState::SearchingMatch) // he plays something else by now
                return;
            SetState(ClientState::Idle);
            if (_matchmaking.changeScreenOnFailure)
                _screens->ActivateMainScreen();
            _screens->ShowDisconnectMessage();
        });
}

void ClientManager::SetMatch(const Meta::MatchInfo& match) {
    // A new object is made instead of changing the old one. Whoever still shares the old one, such
    // as _preparedMatch, keeps the match it stands for.
    _matchInfo = std::make_shared<MatchInfo>(MatchInfoExtensions::ToPlayed(match));
    _levelWaiting = LevelIdExtensions::GetData(Data::LevelId(match.levelId));
    _isMatchKnown = true;
    _matchmaking.secret = match.secret; // who comes back to it asked for any
    _matchmaking.matchType = match.matchType;
    Utils::Analitycs::BattleAnalytics::SetMatchInfo(*_matchInfo);
}

// Sorts the answer into a refusal, a queue, or a match with or without its battle server. The
// player may have moved on since he asked, so an answer that isn't expected any more changes
// nothing in his state; it is only counted, and logged as an error unless it names the match he is
// already on the way to.
void ClientManager::HandleMatchmakingResponse(const Meta::MatchmakingInfo& answer) {
    using Answer = Meta::MatchmakingInfo::ResponseType;
    _isStartingMatchmaking = false;
    const bool isExpected = IsIdle() || _state == ClientState::SearchingMatch;
    // After a broken line he may have heard of the match already.
    const bool isOnTheWay =
        answer.state == Answer::Match && _matchInfo && _matchInfo->MatchId == answer.matchInfo.matchId;
    if (!isExpected && !isOnTheWay)
        Engine::Log::Error("StartMatchmaking response received in wrong state = {0}", Engine::EnumName(_state));
    else if (answer.state >= Answer::ObsoleteGameVersion)
        return RefuseMatchmaking(answer);

    // Closes the waiting dialog of StartMatchmaking. In another state the open dialog may belong
    // to something else, so it is left alone.
    if (isExpected)
        _screens->HideDialog();
    Utils::AnalyticsEvent started = Utils::AnalyticsEvent::Create("StartMatchmaking");
    started.AddParams({{"groupSize", GroupInfoExtensions::GroupSize(Group::Instance().Info())},
                       {"matchmakingState", static_cast<int>(answer.state)},
                       {"matchType", Engine::EnumName(_matchmaking.matchType)}});
    if (_matchmaking.matchType == Meta::MatchType::Zombie)
        started.AddParams({{"playedMatches", Account::Instance().ZombieMatchesCount()}});
    started.Send();
    // The event above is sent all the same, since the server did accept the search. Refusals have
    // returned before it and aren't counted.
    if (!isExpected)
        return;
    if (IsIdle()) { // the end of the search before reached him late
        BeginMatch(ClientMode::Online);
        SetState(ClientState::SearchingMatch);
    }
    // From here the search is carried on by the events of the meta server: a potential match, a
    // ready one, a failure or a cancellation.
    if (answer.state == Answer::Queue) {
        _screens->ActivateMatchmakingScreen(answer.queueInfo);
        return;
    }
    SetMatch(answer.matchInfo);
    if (answer.state == Answer::Match)
        _matchSession = std::make_unique<Meta::MatchSession>(answer.matchSession);
    // With this host there is no battle server to join, and the match is prepared to be played on
    // this device. Otherwise the level is prepared for a connection, and the loadout can be chosen
    // only while the match is still being placed.
    if (_matchSession && _matchSession->host == "localhost")
        Prepare(PrepareOfflineMatch());
    else
        Prepare(PrepareMatch(answer.state == Answer::Placing));
}

// Ends the search and says why. The state and the page are put in order first, so that the dialog
// comes last and lies over them. _matchmaking is left as it was, because the retries offered here
// send it again.
void ClientManager::RefuseMatchmaking(const Meta::MatchmakingInfo& answer) {
    using Answer = Meta::MatchmakingInfo::ResponseType;
    SetState(ClientState::Idle);
    if (_matchmaking.changeScreenOnFailure) // the search was on before the line broke, and so is its page
        _screens->ActivateMainScreen();
    const bool isTournament = _matchmaking.matchType == Meta::MatchType::Tournament;
    SessionDialog dialog;
    switch (answer.state) {
    case Answer::ObsoleteGameVersion:
        _screens->ShowUpdateGameDialog();
        return;
    case Answer::NotALeader:
        if (_matchmaking.changeScreenOnFailure) // the search of his squad has ended meanwhile
            return;
        dialog.text = TextsManager::GetText("friends_screen_only_leader_can_start");
        // In a tournament he only gets the message. For other matches it becomes a question, and
        // his consent leaves the squad and repeats the search.
        if (!isTournament) {
            dialog.kind = Kind::Question;
            dialog.confirmLabel = TextsManager::GetText("friends_screen_leave_squad_and_play");
            dialog.confirm = {this, &ClientManager::LeaveGroupAndRetry};
        }
        break;
    case Answer::GroupIsTooBig: {
        // He may have no group by now, and then the limit for the default type is named.
        const std::optional<Meta::GroupInfo>& group = Group::Instance().Info();
        const int biggestGroup = Group::GroupMaxSize(group ? group->groupType : Meta::GroupType::Default);
        dialog.text = TextsManager::GetTextFormat("friends_screen_group_is_too_big", biggestGroup);
        break;
    }
    case Answer::BadGroupMembers: {
        constexpr const char* keys[] = {"friends_screen_group_members_offline", "friends_screen_group_members_in_match",
                                        "zombie_lobby_screen_group_member_nopass",
                                        "tournament_screen_group_members_with_banned_equip",
                                        "friends_screen_group_members_not_ready"};
        std::string names;
        std::vector<std::string> ids;
        // Names and ids are gathered side by side: the names joined for the text, as in "A, B",
        // the ids for KickAndRetry.
        for (const Meta::MatchmakingInfo::BadGroupMember& member : answer.members) {
            names += (names.empty() ? "" : ", ") + BattleManager::Player::FormatName(member.name, member.tag);
            ids.push_back(member.playerId);
        }
        // The reason picks the text by its position, so the order of the keys has to follow that
        // of the reasons. One beyond the five keys falls back to the last: 7 becomes 4.
        const auto reason = std::min(static_cast<std::size_t>(answer.reason), std::size(keys) - 1);
        dialog.text = TextsManager::GetTextFormat(keys[reason], names, UIConfig::Instance().RedColorHex());
        if (!isTournament) {
            dialog.kind = Kind::Question;
            dialog.confirmLabel = TextsManager::GetText("friends_screen_kick_and_play");
            // The ids are captured by value, since the dialog is answered long after this method
            // has returned.
            dialog.confirm = [this, ids] {
                KickAndRetry(ids);
            };
        }
        break;
    }
    case Answer::TournamentIsOver:
        dialog.text = TextsManager::GetText("tournament_screen_tournament_is_over");
        break;
    case Answer::TournamentChoicesAreIncomplete:
        dialog.text = TextsManager::GetText("tournament_screen_choices_are_incomoplete");
        break;
    case Answer::StrangerTournament:
        dialog.text = TextsManager::GetText("tournament_screen_stranger_tournament");
        break;
    default:
        dialog.text = TextsManager::GetText("match_type_not_available");
    }
    _screens->ShowDialog(dialog);
}

void ClientManager::LeaveGroupAndRetry() {
    _screens->ShowDialog({.kind = Kind::Waiting, .text = TextsManager::GetText("dialog_message_performing_operation")});
    // The refused order is repeated only once he has left the group. If leaving fails, he stays in
    // the menus with a message and no search begins.
    GroupRequests::Instance().LeaveGroup([this] { StartMatchmaking(_matchmaking); },
                                         [this] { _screens->ShowDisconnectMessage(); });
}

// One after the other.
void ClientManager::KickAndRetry(std::vector<std::string> playerIds) {
    // The end of the chain. For two players a and b the calls get [a, b], then [b], then an empty
    // list, which starts the search.
    if (playerIds.empty()) {
        StartMatchmaking(_matchmaking);
        return;
    }
    _screens->ShowDialog({.kind = Kind::Waiting, .text = TextsManager::GetText("dialog_message_performing_operation")});
    // Has to be a copy: after the erase, a reference to the front would give the player after him.
    const std::string next = playerIds.front();
    playerIds.erase(playerIds.begin());
    // The next one is removed only after this one is gone. On a failure the chain stops without a
    // search, and those removed before stay out.
    GroupRequests::Instance().KickGroupMember(
        next, [this, playerIds](const auto&) { KickAndRetry(playerIds); },
        [this] { _screens->ShowDisconnectMessage(); });
}

// Asks the meta server to end the search and leaves it only once that is confirmed. The time
// searched is taken when he asks, because by the answer the timer may belong to another state.
void ClientManager::StopMatchmaking() {
    _screens->ShowDialog({.kind = Kind::Waiting, .text = TextsManager::GetText("matchmaking_stoping_status")});
    if (LaunchParams::WithoutMeta()) {
        LeaveMatch();
        _screens->HideDialog();
        return;
    }
    // The news that the search has ended may come first, and he may play something else when the answer comes.
    Meta::ServerConnection::Ask(
        Meta::StopMatchmakingRequest(),
        [this, searched = static_cast<int>(_timer)](Meta::StopMatchmakingRequest::Response& response) {
            // Otherwise the match is about to be ready.
            if (response.result == Meta::StopMatchmakingRequest::ResponseType::Success) {
                Utils::AnalyticsEvent::Create("MatchMakingStoped")
                    .AddConnectTypeParams()
                    .AddParams({{"matchmakingTime", searched}})
                    .Send();
                // The search has ended some other way by now, so neither the match nor the dialog
                // of what came after it is touched.
                if (_state != ClientState::SearchingMatch)
                    return;
                LeaveMatch();
            }
            // Also reached when the server didn't stop the search. Then only the dialog goes, and
            // the state stays until the match is announced.
            _screens->HideDialog();
        },
        [this] {
            if (_state != ClientState::SearchingMatch)
                return;
            LeaveMatch();
            _screens->ShowDisconnectMessage();
        });
}

void ClientManager::HandleMatchmakingStarted(Meta::MatchmakingStartedEvent& event) {
    Engine::Log::Info("HandleMatchmakingEvent in state: {0}", Engine::EnumName(_state));
    // The news has just come over a working line, so it can be followed without asking the server
    // again.
    _isMatchmakingStartedEventObsolete = false;
    if (_state == ClientState::SearchingMatch && !_isStartingMatchmaking &&
        event.queueInfo.matchType == _matchmaking.matchType)
        return _screens->ActivateMatchmakingScreen(event.queueInfo); // friends have come to it, or gone
    // A copy is kept, as following it may have to wait. It replaces an older one that was still
    // waiting, so only the newest search is followed.
    _matchmakingStartedEvent = std::make_unique<Meta::MatchmakingStartedEvent>(event);
    FollowStartedMatchmaking();
}

// The leader of the squad has started a search, or the server by itself. It waits while the player can't follow.
void ClientManager::FollowStartedMatchmaking() {
    // A match of this device alone can be left at any time, but not without its result.
    const bool isAwaited = _state == ClientState::WatchingGameResult ||
                           (IsTraining() ? !CanLeaveMatch() : _state == ClientState::EnteringOfflineMatch);
    // The event stays stored on this way out, for a later call to try again.
    if (Meta::ServerConnection::Instance()->IsBusy() || isAwaited || _isStartingMatchmaking || !HasScreens())
        return;
    // Needs a stored event, as it is dereferenced without a check. It is taken out before the next
    // condition, so a search that comes during one of his own or during an online match he plays
    // is dropped for good and not put off.
    const Meta::MatchmakingStartedEvent event = *std::exchange(_matchmakingStartedEvent, nullptr);
    if (_state == ClientState::SearchingMatch || IsPlayingOnlineMatch())
        return;
    const bool mustAsk = _isMatchmakingStartedEventObsolete; // it may have ended while the line was broken
    // Until the server has answered, there is only the menu to show.
    if (!IsIdle())
        LeaveMatch(!mustAsk);
    if (mustAsk) {
        EnterOnlineMatch(Meta::MatchType::Rating, {});
        // Has to come after EnterOnlineMatch, which replaces the whole order and sets this to
        // false.
        _matchmaking.changeScreenOnFailure = true; // he has asked before
        return;
    }
    // No request is sent, as the server is searching already. The code and the type come from the
    // event, so that later steps see them as if he had asked himself.
    BeginMatch(ClientMode::Online);
    SetState(ClientState::SearchingMatch);
    _matchmaking = {false, event.queueInfo.secret, event.queueInfo.matchType};
    _screens->HideDialog();
    _screens->ActivateMatchmakingScreen(event.queueInfo);
}

void ClientManager::HandleMatchmakingCancelled(Meta::MatchmakingCancelledEvent& event) {
    // Done in whatever state he is, or a search that has already been cancelled would still be
    // followed once he is free.
    _matchmakingStartedEvent.reset();
    // While he asks for another search, only the end of the one before can be told. The answer decides how he goes on.
    if (_state != ClientState::SearchingMatch || _isStartingMatchmaking)
        return;
    SetState(ClientState::Idle);
    _screens->ActivateMainScreen();
    // The message names the squad member who stopped the search. If no player is given, or it was
    // he himself, the return to the main screen is enough.
    if (!event.playerId.empty() && event.playerId != Account::Instance().PlayerId())
        _screens->ShowDialog({.text = TextsManager::GetTextFormat("matchmaking_stopped_by_squad_member",
                                                                  ClansConfig::FixString(event.name),
                                                                  UIConfig::Instance().RedColorHex())});
}

// Whoever watches a match, or plays one of this device, can go to the meta server's afterwards. With his squad he does
// so at once.
bool ClientManager::IsForLater(bool hasMatch) {
    // True only for someone in a training or watching a match. Idle players and those in the meta
    // server's own match are left to the caller, which handles the event by the state.
    if (IsIdle() || (!IsTraining() && !LocalSettings::Instance().IsSpectator))
        return false;
    // With a match, a search that still waits to be shown is marked as outdated too, so
    // FollowStartedMatchmaking asks the server instead of showing a queue that has ended. Without
    // one, both marks are cleared.
    _isAwaitedElsewhere = _isMatchmakingStartedEventObsolete = hasMatch;
    return true;
}

void ClientManager::HandleMatchmakingFailed(Meta::MatchmakingFailedEvent&) {
    _matchmakingStartedEvent.reset(); // if that search was still to be shown
    if (IsForLater(false))
        return;
    // Kept before LeaveMatch changes the state, as the text depends on it: during a search no
    // match came about, later there was one but no server for it.
    const bool wasSearching = _state == ClientState::SearchingMatch;
    switch (_state) {
    case ClientState::IdleDuringMatch:
        SetState(ClientState::Idle);
        break;
    case ClientState::SearchingMatch:
    case ClientState::PreparingMatch:
    case ClientState::WaitingMatchSession:
    case ClientState::WaitingForOtherPlayers:
        LeaveMatch();
        // Set explicitly, because this match won't take place and he mustn't be left in the state
        // of one that waits for him.
        SetState(ClientState::Idle);
        _screens->ShowDialog({.text = TextsManager::GetText(wasSearching ? "dialog_cant_create_match"
                                                                         : "dialog_no_free_servers_for_match")});
        break;
    default:
        LogWrongState("MatchmakingFailedEvent");
    }
}

// There is a match, but no battle server yet.
void ClientManager::HandlePotentialMatchCreated(Meta::PotentialMatchCreatedEvent& event) {
    if (IsForLater(true))
        return;
    switch (_state) {
    // He isn't pulled out of the menus. The state only records that a match is there, which he can
    // enter himself.
    case ClientState::Idle:
        SetState(ClientState::IdleDuringMatch);
        break;
    case ClientState::SearchingMatch:
    case ClientState::PreparingMatch:
    case ClientState::WatchingGameResult:
        _matchmakingStartedEvent.reset();
        // After a result a new match has to be begun first. A search or a preparation has done so
        // already.
        if (_state == ClientState::WatchingGameResult)
            BeginMatch(ClientMode::Online);
        SetMatch(event.matchInfo);
        // A session from before must not be left, or WaitForMatchSession would connect to its
        // server. The right one comes with MatchReadyEvent.
        _matchSession.reset();
        // A preparation that already runs goes on with the match just set, so a second one isn't
        // started beside it.
        if (_state != ClientState::PreparingMatch)
            Prepare(PrepareMatch(true));
        break;
    default:
        LogWrongState("PotentialMatchCreatedEvent");
    }
}

// Brings the address of the battle server. What it tells of the match is noted first, so it is
// known also to someone in a training, for whom the event goes no further. For the others it
// depends on the state whether the match is only noted, prepared anew, or merely given its
// session.
void ClientManager::HandleMatchReady(Meta::MatchReadyEvent& event) {
    _isMatchKnown = true;
    _levelWaiting = LevelIdExtensions::GetData(Data::LevelId(event.matchInfo.levelId));
    Account::Instance().SavePreviousQuests();
    if (IsForLater(true))
        return;
    switch (_state) {
    case ClientState::Idle:
        _isMatchmakingStartedEventObsolete = true; // if its search was still to be shown
        _activeLevel = LevelIdExtensions::GetData(Data::LevelId(event.matchInfo.levelId));
        _matchmaking = {false, event.matchInfo.secret, event.matchInfo.matchType}; // by a game since closed
        SetState(ClientState::IdleDuringMatch);
        break;
    // He has left this match or is already in its battle, so there is nothing to prepare.
    case ClientState::IdleDuringMatch:
    case ClientState::Playing:
    case ClientState::PlayingFinishedGame:
        break;
    case ClientState::SearchingMatch:
    case ClientState::PreparingMatch:
    case ClientState::WaitingMatchSession:
    case ClientState::WaitingForOtherPlayers:
    case ClientState::WatchingGameResult: {
        // Has to be worked out before SetMatch, which overwrites the id it is compared with. If
        // "m1" was announced as a potential match and gets ready while he waits for its session,
        // it isn't new: only the session is stored, and WaitForMatchSession connects with it.
        // Coming from a search or a result, it is prepared in any case.
        const bool isNew = NeedToRestartPreparation(event.matchInfo.matchId) || _state == ClientState::SearchingMatch ||
                           _state == ClientState::WatchingGameResult;
        _matchmakingStartedEvent.reset();
        // The search has already begun this match, so only the other states need it here.
        if (isNew && _state != ClientState::SearchingMatch)
            BeginMatch(ClientMode::Online);
        SetMatch(event.matchInfo);
        _matchSession = std::make_unique<Meta::MatchSession>(event.matchSession);
        if (isNew)
            Prepare(PrepareMatch(true));
        break;
    }
    default: // on the way there he hears it again if his line was broken
        // The same match heard of again is no error and changes nothing. Another one is logged,
        // and he goes on with his own.
        if (!_matchInfo || _matchInfo->MatchId != event.matchInfo.matchId)
            LogWrongState("MatchReadyEvent");
    }
}

// A preparation that runs finds out by itself that it is for another match.
bool ClientManager::NeedToRestartPreparation(std::string_view matchId) const {
    // The same id never restarts the preparation. A different one, or none so far, does so unless
    // a preparation is running; the warning comes only if one match replaces another.
    if (_matchInfo && _matchInfo->MatchId == matchId)
        return false;
    if (_matchInfo)
        Engine::Log::Warning("MatchId change during {0}", Engine::EnumName(_state));
    return _state != ClientState::PreparingMatch;
}

void ClientManager::EnterOnlineMatchAsSpectator(MatchInfo matchInfo, Meta::MatchSession matchSession) {
    BeginMatch(ClientMode::Online, true);
    // Read by StartClient, which then joins under an id of its own, and by IsForLater, which puts
    // off the meta server's matches while he watches.
    LocalSettings::Instance().IsSpectator = true;
    _matchInfo = std::make_shared<MatchInfo>(std::move(matchInfo));
    // The session is given from the start, so there is no wait for MatchReadyEvent. It and the
    // match have to be in place before the preparation begins, which offers no choice of loadout
    // to someone who only watches.
    _matchSession = std::make_unique<Meta::MatchSession>(std::move(matchSession));
    Prepare(PrepareMatch(false));
}

} // namespace Game
