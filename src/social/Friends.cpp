#include "social/Friends.h"

#include "account/Account.h"
#include "account/AccountOperation.h"
#include "content/look/UIConfig.h"
#include "core/text/TextsManager.h"
#include "core/util/AnalyticsEvent.h"
#include "engine/ui/EventSystem.h"
#include "engine/world/Time.h"
#include "guide/AlertManager.h"
#include "guide/Alerts.h"
#include "guide/IPopups.h"
#include "guide/IScreens.h"
#include "guide/Operation.h"
#include "meta/ServerConnectionMain.h"
#include "meta/messages/SocialMessages.h"
#include "social/AccountInfoExtensions.h"
#include "social/FriendRequests.h"
#include "social/GroupRequests.h"
#include "social/NotificationManager.h"
#include "social/SquadRoom.h"

#include <algorithm>

namespace Game {

using AccountOperation::Send;
using Meta::ServerConnection;

namespace {

constinit const Engine::WorldLocal<FriendRequests> theFriends;

constexpr int notificationSeconds = 300;

bool IsAmong(const Friends::Players& players, const std::string& playerId) {
    return players && std::ranges::find(*players, playerId, &Meta::AccountInfo::playerId) != players->end();
}

void TellWhoseListIsFull(const Meta::RespondToFriendInviteRequest::Response& response) {
    using enum Meta::RespondToFriendInviteRequest::ResponseType;
    if (response.result != Success)
        Popups().Refuse(TextsManager::GetText(response.result == PlayerFriendsLimitExceeded
                                                  ? "friends_screen_accept_player_friends_limit_exceeded"
                                                  : "friends_screen_accept_inviter_friends_limit_exceeded"));
}

// He waits, as the answer would come over whatever he opens next.
void AnswerInviter(const std::string& playerId, bool accept) {
    using Request = Meta::RespondToFriendInviteRequest;
    UI::Operation<Request>().Run([playerId, accept](auto done, auto refused) {
        const auto answered = [done](const Request::Response& response) {
            done();
            TellWhoseListIsFull(response);
        };
        FriendRequests::Instance().RespondToFriendInvite(playerId, accept, answered, [refused] { refused(); });
    });
}

} // namespace

Friends& Friends::Instance() {
    return *theFriends;
}

bool Friends::IsAlreadyFriend(const std::string& playerId) const {
    return IsAmong(_friends, playerId);
}

bool Friends::IsInviter(const std::string& playerId) const {
    return IsAmong(_inviters, playerId);
}

void Friends::UpdateInfo(const Players& friends, const Players& inviters, bool newInvite) {
    _hasNewFriendInvites = newInvite || (inviters && !inviters->empty());
    if (friends && &friends != &_friends) {
        if (NotificationManager::HasInstance()) // either may have removed the other
            NotificationManager::Instance()->Withdraw([&friends](const AbstractNotificationMessage& message) {
                return dynamic_cast<const FriendsAcceptedMessage*>(&message) &&
                       std::ranges::none_of(*friends, [&message](const Meta::AccountInfo& one) {
                           return SquadOfferId(one.playerId) == message.messageId;
                       });
            });
        _friends = friends;
    }
    if (inviters && &inviters != &_inviters) {
        for (const Meta::AccountInfo& asker : _inviters.value_or(std::vector<Meta::AccountInfo>()))
            if (!IsAmong(inviters, asker.playerId) && NotificationManager::HasInstance())
                NotificationManager::Instance()->Withdraw(asker.playerId); // he has his answer
        _inviters = inviters;
    }
    // Who may go again, or has refused and asks himself.
    for (const Players* known : {&_friends, &_inviters})
        if (*known)
            for (const Meta::AccountInfo& player : **known)
                _invited.Forget(player.playerId);
    onChanged.Raise(_friends, _inviters);
    GenerateAlerts();
}

void Friends::Clear() {
    _hasNewFriendInvites = false;
    _friends.reset();
    _inviters.reset();
    _invited.Clear();
    onChanged.Raise(_friends, _inviters);
    GenerateAlerts();
}

void Friends::RegisterMetaServerEventHandlers() {
    ServerConnection& connection = *ServerConnection::Instance();
    connection.RegisterEventHandler<Meta::FriendInviteEvent>(
        [this](Meta::FriendInviteEvent& event) { HandleFriendInviteEvent(event); });
    connection.RegisterEventHandler<Meta::FriendInviteAcceptedEvent>(
        [this](Meta::FriendInviteAcceptedEvent& event) { HandleFriendInviteAcceptedEvent(event); });
    Account::OnPlayerIdChanged().Add(this, &Friends::Clear);
    // An answer may have got lost, and with it that a request has been accepted.
    ServerConnection::OnConnect().Add([this] {
        if (InvitersCount() > 0)
            FriendRequests::Instance().ListFriends();
    });
}

void Friends::GenerateAlerts() {
    UI::AlertSection& section = UI::AlertManager::Friends();
    section.GenerateAlerts([&] {
        if (_hasNewFriendInvites)
            section.AddAlert<UI::FriendsAlert>();
    });
}

namespace {

// His request may still wait to be read, and he has another name by now.
void CallByName(const Meta::AccountInfo& inviter) {
    auto* waiting =
        NotificationManager::HasInstance() ? NotificationManager::Instance()->Find(inviter.playerId) : nullptr;
    if (!waiting)
        return;
    waiting->inviterName = AccountInfoExtensions::Name(inviter);
    NotificationManager::Instance()->Renew(*waiting);
}

} // namespace

void Friends::HandleFriendInviteEvent(const Meta::FriendInviteEvent& event) {
    Players inviters = _inviters ? _inviters : Players(std::vector<Meta::AccountInfo>());
    std::vector<Meta::AccountInfo> added; // every login tells of all
    for (const Meta::AccountInfo& inviter : event.accountInfo) {
        const auto known = std::ranges::find(*inviters, inviter.playerId, &Meta::AccountInfo::playerId);
        if (known == inviters->end()) {
            added.push_back(inviter);
        } else {
            *known = inviter;
            CallByName(inviter);
        }
    }
    inviters->insert(inviters->end(), added.begin(), added.end());
    UpdateInfo({}, inviters, true);
    if (!IScreens::Current())
        return; // the friends' dot is enough
    for (const Meta::AccountInfo& inviter : added) {
        auto message = std::make_shared<FriendsInviteMessage>();
        message->inviterName = AccountInfoExtensions::Name(inviter);
        message->messageId = inviter.playerId;
        message->messageEndTime = Engine::Time::UtcNow() + notificationSeconds;
        message->descriptionLocalizationKey = "friend request\n<size=36><color=#AAAAAA>from</color> {0}</size>";
        message->acceptAction = [id = inviter.playerId] {
            AnswerInviter(id, true);
            NotificationManager::Instance()->HideCurrentMessage();
        };
        message->refuseAction = [id = inviter.playerId] {
            AnswerInviter(id, false);
            NotificationManager::Instance()->HideCurrentMessage();
        };
        message->holdOverAction = [] { // he finds it in the list of requests
            NotificationManager::Instance()->HideCurrentMessage();
        };
        NotificationManager::Instance()->AddMessage(std::move(message));
    }
}

// The new friend may join the squad.
void Friends::HandleFriendInviteAcceptedEvent(const Meta::FriendInviteAcceptedEvent& event) {
    const Meta::AccountInfo& invitee = event.inviteeAccountInfo;
    Players friends = _friends, inviters = _inviters;
    if (friends && !IsAlreadyFriend(invitee.playerId))
        friends->push_back(invitee);
    if (inviters) // both may have asked
        std::erase_if(*inviters, [&](const Meta::AccountInfo& info) { return info.playerId == invitee.playerId; });
    UpdateInfo(friends, inviters, !inviters && _hasNewFriendInvites);
    const Group& squad = Group::Instance();
    if (!HasSquadRoom() || (squad.IsGroupActive() && squad.IsAlreadyMember(invitee.playerId)))
        return;
    auto message = std::make_shared<FriendsAcceptedMessage>();
    message->inviterName = AccountInfoExtensions::Name(invitee);
    message->messageId = SquadOfferId(invitee.playerId);
    message->messageEndTime = Engine::Time::UtcNow() + notificationSeconds;
    message->descriptionLocalizationKey =
        "invite to squad?\n<size=36>{0} <color=#AAAAAA>is your friend now</color></size>";
    message->acceptAction = [id = invitee.playerId, name = message->inviterName] {
        GroupRequests::Instance().SendGroupInvite(id, name);
        NotificationManager::Instance()->HideCurrentMessage();
        if (Engine::EventSystem* events = Engine::EventSystem::Current())
            events->BeginAnew(); // with what they do together, rather than with what stood beside the notice
    };
    message->refuseAction = [] {
        NotificationManager::Instance()->HideCurrentMessage();
    };
    // Whoever asks several doesn't read of the first ones for minutes.
    NotificationManager::Instance()->Withdraw([](const AbstractNotificationMessage& other) {
        return other.wasShown && dynamic_cast<const FriendsAcceptedMessage*>(&other);
    });
    NotificationManager::Instance()->AddMessage(std::move(message));
}

void Friends::AddFriendDialog(const std::string& playerName, const std::string& playerId) {
    AddFriend(
        playerName, playerId,
        TextsManager::GetTextFormat("friends_screen_add_to_friends", playerName, UIConfig::Instance().GoldColorHex()));
}

void Friends::AddFriend(const std::string& playerName, const std::string& playerId, const std::string& question) {
    using enum Meta::SendFriendInviteRequest::ResponseType;
    const std::string gold = UIConfig::Instance().GoldColorHex();
    const auto alreadyFriends = [playerName, gold] {
        Popups().Refuse(TextsManager::GetTextFormat("friends_screen_already_friend", playerName, gold));
    };
    const auto sent = [this, playerName, playerId, gold] {
        if (!IsInviter(playerId))
            return UI::SayInPassing("friends_screen_request_sent")();
        Popups().ShowDialogMessage(
            {.message = TextsManager::GetTextFormat("friends_screen_now_friends", playerName, gold),
             .ok = {{}},
             .isPassing = true});
    };
    UI::Operation<Meta::SendFriendInviteRequest>{
        .question = question,
        .isOver = [this, playerId] { return IsAlreadyFriend(playerId); },
        .refusals = {{Success, sent},
                     {PlayerFriendsLimitExceeded, UI::Say("friends_screen_player_friends_limit_exceeded")},
                     {InviteeInvitesLimitExceeded, UI::Say("friends_screen_invitee_invites_limit_exceeded")},
                     {AlreadyFriends, alreadyFriends}}}
        .Run([playerId](auto, auto told) {
            FriendRequests::Instance().SendFriendInvite(playerId, told, [told] { told(); });
        });
}

void FriendRequests::SearchPlayers(const std::string& playerName, PlayersCallback success, Failure failure) {
    Meta::SearchPlayersRequest request;
    request.name = playerName;
    Send(request, failure, [this, playerName, success](Meta::SearchPlayersRequest::Response& response) {
        Report("SearchPlayers", {{"invitesCount", InvitersCount()},
                                 {"searchName", playerName},
                                 {"searchResultCount", static_cast<int>(response.players.size())}});
        success(response.players);
    });
}

void FriendRequests::ListFriends(Engine::Function<void(const Meta::ListFriendsInfo&)> success, Failure failure) {
    Send(Meta::ListFriendsRequest(), failure, [this, success](Meta::ListFriendsRequest::Response& response) {
        _listedAt = Engine::Time::RealTime();
        UpdateInfo(response.info.friends, response.info.inviters, false);
        success(response.info);
    });
}

void Friends::RefreshFriends() {
    constexpr double freshFor = 30; // seconds
    if (!_friends || Engine::Time::RealTime() - _listedAt > freshFor)
        FriendRequests::Instance().ListFriends();
}

void FriendRequests::SendFriendInvite(const std::string& playerId,
                                      Engine::Function<void(Meta::Refusal<Meta::SendFriendInviteRequest>)> answered,
                                      Failure failure) {
    Meta::SendFriendInviteRequest request;
    request.inviteeId = playerId;
    Send(request, failure, [this, playerId, answered](Meta::SendFriendInviteRequest::Response& response) {
        Report("SendFriendInvite", {{"invitesCount", InvitersCount()}, {"inviteeId", playerId}});
        if (response.result == Meta::SendFriendInviteRequest::ResponseType::Success) {
            _invited.Add(playerId);
            UpdateInfo({}, {}, HasNewFriendInvites());
        }
        answered(response.result);
    });
}

void FriendRequests::RespondToFriendInvite(
    const std::string& playerId, bool accept,
    Engine::Function<void(Meta::Answer<Meta::RespondToFriendInviteRequest>)> answered, Failure failure) {
    Meta::RespondToFriendInviteRequest request;
    request.inviterId = playerId;
    request.accept = accept;
    Send(request, failure, [this, playerId, accept, answered](Meta::RespondToFriendInviteRequest::Response& response) {
        UpdateInfo(response.info.friends, response.info.inviters, false);
        if (NotificationManager::HasInstance())
            NotificationManager::Instance()->Withdraw(playerId);
        Report("RespondToFriendInvite",
               {{"invitesCount", InvitersCount()}, {"inviterId", playerId}, {"accept", accept}});
        answered(response);
    });
}

void FriendRequests::RemoveFriend(const std::string& playerId, PlayersCallback success, Failure failure) {
    Meta::RemoveFriendRequest request;
    request.friendId = playerId;
    Send(request, failure, [this, playerId, success](Meta::RemoveFriendRequest::Response& response) {
        UpdateInfo(response.friends, std::nullopt, false);
        Report("RemoveFriend", {{"invitesCount", InvitersCount()}, {"friendId", playerId}});
        success(response.friends);
    });
}

} // namespace Game
