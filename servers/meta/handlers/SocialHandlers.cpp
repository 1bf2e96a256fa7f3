/*
 * Answers the requests by which players find and befriend each other, form squads and read their
 * inboxes. Friendships and friend requests are lists of ids in each ServedPlayer, and the handlers
 * keep both sides in step. A squad is a ServedGroup that its members share by groupId: the first
 * member leads it, and after a change Squads::Changed yields the squad for the answer. Inbox
 * handlers move messages from state to state and hand out the rewards in them. Whoever didn't send
 * the request learns of a change through events pushed to him.
 */
#include "content/battle/ZombieModeConfig.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/EconomyMessages.h"
#include "meta/messages/InboxMessages.h"
#include "meta/messages/MatchMessages.h"
#include "meta/messages/SocialMessages.h"
#include "servers/meta/data/Contains.h"
#include "servers/meta/data/ServedPlayer.h"
#include "servers/meta/data/ServedTown.h"
#include "servers/meta/handlers/Handlers.h"
#include "servers/meta/handlers/Requests.h"
#include "servers/meta/operations/Inbox.h"
#include "servers/meta/operations/QuestCounts.h"
#include "servers/meta/operations/Results.h"
#include "servers/meta/operations/Rewards.h"
#include "servers/meta/operations/SquadLife.h"
#include "servers/meta/operations/Squads.h"
#include "social/clan/ClansConfig.h"

#include <algorithm>
#include <optional>
#include <string>
#include <utility>
#include <vector>

using namespace Meta;

namespace {

// The first limits the friends of either side, the second the friend requests waiting with one
// player, and the last the messages in one answer of the inbox.
constexpr std::size_t friendsLimit = 100, invitesLimit = 50, inboxPage = 50;

// Sends only the event. The request itself lives in the invitee's inviters, and the caller has to
// enter it there.
void TellFriendRequest(const ServedPlayer& inviter, ServedPlayer& invitee) {
    FriendInviteEvent event;
    event.accountInfo = {inviter.Info()};
    invitee.server.Push(invitee, event);
}

// --- Friends

ListFriendsInfo FriendsOf(ServedPlayer& player) {
    ListFriendsInfo info{Squads::InfosOf(player.server, player.friends),
                         Squads::InfosOf(player.server, player.inviters)};
    // Only friends get a status that takes the player's own match into account; those who have
    // merely asked him are sent without this step.
    for (AccountInfo& one : info.friends)
        one.playerStatus = Squads::StatusFor(player.server.MatchOf(player), one);
    return info;
}

void TellAccepted(ServedPlayer& inviter, const ServedPlayer& invitee) {
    FriendInviteAcceptedEvent event;
    event.inviteeAccountInfo = invitee.Info();
    inviter.server.Push(inviter, event);
}

// Checks nothing itself: the callers make sure that there is room on both sides.
void MakeFriends(ServedPlayer& inviter, ServedPlayer& invitee) {
    // The same steps for both, once from each side. The request is erased on both because each may
    // have asked the other, and a leftover one would still show up among people who are friends
    // already.
    for (auto [player, other] : {std::pair(&inviter, &invitee), std::pair(&invitee, &inviter)}) {
        std::erase(player->inviters, other->account.playerId);
        player->friends.push_back(other->account.playerId);
        Progress::Count(*player, Game::QuestCounter::Type::FriendAdded);
        player->server.Tell(*player); // the one who had asked wouldn't hear of it otherwise
    }
    TellAccepted(inviter, invitee);
}

void AddFriends(RequestServer& server) {
    server.On<SearchPlayersRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        // A public id must match in full, while IsFoundBy decides on name and tag. The player
        // himself is left out of his own results.
        for (const ServedPlayer& other : std::as_const(player.server).Players())
            if (const AccountInfo info = other.Info();
                &other != &player &&
                (other.publicId == request.name || Game::ClansConfig::IsFoundBy(request.name, info.name, info.tag)))
                response.players.push_back(info);
    });
    server.On<ListFriendsRequest>(
        [](ServedPlayer& player, const auto&, auto& response) { response.info = FriendsOf(player); });
    server.On<SendFriendInviteRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        using enum SendFriendInviteRequest::ResponseType;
        ServedPlayer* found = player.server.Find(request.inviteeId);
        // Whoever asks himself gets the response as it was, with no request entered.
        if (found == &player)
            return;
        if (!found) { // a bot, who never answers
            response.result = InviteeInvitesLimitExceeded;
            return;
        }
        ServedPlayer& invitee = *found;
        // The order decides which refusal he sees. If none applies, they become friends at once
        // when the invitee is an inhabitant or has asked him before, provided that the invitee has
        // room. In all other cases the request waits. So if B asks A while A's request is still
        // with B, neither has to confirm any more.
        if (Contains(player.friends, request.inviteeId))
            response.result = AlreadyFriends;
        else if (player.friends.size() >= friendsLimit)
            response.result = PlayerFriendsLimitExceeded;
        else if (invitee.inviters.size() >= invitesLimit)
            response.result = InviteeInvitesLimitExceeded;
        else if ((invitee.isInhabitant || Contains(player.inviters, request.inviteeId)) &&
                 invitee.friends.size() < friendsLimit) {
            MakeFriends(player, invitee);
            // MakeFriends tells only the player it got as the inviter. Here both had asked, so the
            // other one hears of it as well.
            TellAccepted(invitee, player); // who had asked before
        } else {
            // One entry for each inviter: asking again repeats the event but doesn't take up more
            // of the invitee's limit.
            if (!Contains(invitee.inviters, player.account.playerId))
                invitee.inviters.push_back(player.account.playerId);
            TellFriendRequest(player, invitee); // also when he asks once more
        }
    });
    server.On<RespondToFriendInviteRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        using enum RespondToFriendInviteRequest::ResponseType;
        ServedPlayer* inviter = player.server.Find(request.inviterId);
        // The limits matter only for accepting; a refusal goes through with a full list too. When
        // a limit stops him the request isn't erased, so he can accept it later once there is
        // room.
        if (request.accept && player.friends.size() >= friendsLimit)
            response.result = PlayerFriendsLimitExceeded;
        else if (request.accept && inviter && inviter->friends.size() >= friendsLimit)
            response.result = InviterFriendsLimitExceeded;
        else if (std::erase(player.inviters, request.inviterId) > 0 && request.accept && inviter)
            MakeFriends(*inviter, player);
        // Sent after each outcome, also a failed one, so that his client shows the lists as they
        // are now.
        response.info = FriendsOf(player);
    });
    server.On<RemoveFriendRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        // A friendship ends on both sides at once, or one would still list the other. If the id
        // isn't found nothing changes, and he gets his present list.
        if (ServedPlayer* other = player.server.Find(request.friendId)) {
            std::erase(player.friends, request.friendId);
            std::erase(other->friends, player.account.playerId);
        }
        response.friends = Squads::InfosOf(player.server, player.friends);
    });
}

// --- Squads

// What a squad plays was settled when its first mate was asked.
ServedGroup& OwnGroup(ServedPlayer& player, GroupType type) {
    if (ServedGroup* group = player.server.FindGroup(player.groupId)) {
        // The type may still change only while he is alone and nobody is invited. Otherwise the
        // squad keeps what it has, so callers must go by the returned group's type and not by the
        // one they asked for.
        if (group->members.size() == 1 && group->invitees.empty())
            group->type = type;
        return *group;
    }
    // Without a squad he gets a new one. He joins it as the first member, which makes him its
    // leader.
    const std::string id = player.server.NewId("group");
    ServedGroup& group = player.server.Groups()[id] = {.id = id, .type = type};
    Squads::Join(group, player);
    return group;
}

// Whoever has led his squad elsewhere, or only looked there, leads those who have stayed again when he asks them back.
// True when he does.
bool ComeBack(ServedPlayer& player, const std::string& mateId, GroupType type) {
    ServedTown& server = player.server;
    const ServedPlayer* mate = server.Find(mateId);
    ServedGroup* left = mate ? server.FindGroup(mate->groupId) : nullptr;
    // The squad of the mate he asks counts only if he was the last to lead it. Any other squad is
    // left to the ordinary invitation.
    if (!left || left->lastLeader != player.account.playerId)
        return false;
    // Asking for another type doesn't bring him back this time, but it marks the squad. When he
    // later asks for its old type, the mark lets him through the test below.
    if (left->type != type)
        left->isCalledAway = true;
    const bool isUnderWay = std::ranges::any_of(left->members, [&](const ServedGroup::Member& member) {
        const ServedPlayer& other = server.Player(member.id);
        return other.IsBusy() || other.search;
    });
    // He returns only to a squad of the same type that is marked, has room and has nobody busy or
    // searching, and only if he is in no squad himself.
    if (left->type != type || !left->isCalledAway || isUnderWay || !player.groupId.empty() ||
        left->members.size() >= Squads::GroupLimit(type))
        return false;
    Squads::Join(*left, player);
    // Join has put him last, and the rotation brings him to the front, where the leader stands: B,
    // C, A becomes A, B, C. The others keep their order.
    std::rotate(left->members.begin(), left->members.end() - 1, left->members.end());
    left->isCalledAway = false;
    return true;
}

void InviteToGroup(ServedPlayer& player, const SendGroupInviteRequest& request,
                   SendGroupInviteRequest::Response& response) {
    using enum SendGroupInviteRequest::ResponseType;
    ServedTown& server = player.server;
    // Tried first, as OwnGroup would give him a new squad and so shut him out of the old one.
    // After a success his groupId is that of the old squad, so it is found.
    if (ComeBack(player, request.inviteeId, request.groupType)) {
        response.group = Squads::Changed(player, *server.FindGroup(player.groupId));
        return;
    }
    ServedGroup& group = OwnGroup(player, request.groupType);
    const std::size_t limit = Squads::GroupLimit(group.type);
    // Filled in before the checks, so that the answers which change nothing, refusals among them,
    // still show the squad as it is.
    response.group = Squads::InfoOf(server, group, &player);
    ServedPlayer* invitee = server.Find(request.inviteeId);
    if (!invitee || invitee->groupId == group.id)
        return; // a bot, who never answers, or somebody who is there
    // Members and invitees together may reach twice the size of the squad, as not everybody
    // accepts. With a limit of 3, 2 members and 4 invitees make 6, and the next one is refused.
    if (group.members.size() >= limit)
        response.result = GroupMembersLimitExceeded;
    else if (group.members.size() + group.invitees.size() >= 2 * limit)
        response.result = GroupInviteesLimitExceeded;
    else if (invitee->isInhabitant && Squads::MayCome(*invitee)) {
        Squads::LetIn(group, *invitee);
        response.group = Squads::Changed(player, group);
    } else {
        // Inviting someone again replaces his old entry: the time starts anew and he isn't listed
        // twice. The quest counts only the first invitation, when nothing was erased.
        if (std::erase(group.invitees, invitee->account.playerId) == 0)
            Progress::Count(player, Game::QuestCounter::Type::SquadMemberInvited);
        group.invitees.push_back(
            {invitee->account.playerId, server.Now() + Squads::invitationSeconds, player.account.playerId});
        response.group = Squads::Changed(player, group);
    }
}

// What only the leader may do to another member.
template <class Request>
void AsLeader(RequestServer& server, void (*act)(ServedGroup&, ServedPlayer& member)) {
    server.On<Request>([act](ServedPlayer& player, const Request& request, auto& response) {
        ServedTown& server = player.server;
        // The refusal stands until all checks have passed. That way a missing squad needs no
        // answer of its own.
        response.result = Request::ResponseType::NotPermitted;
        ServedGroup* group = server.FindGroup(player.groupId);
        if (!group) // which he may not have heard yet
            return;
        const bool isMember = std::ranges::any_of(
            group->members, [&](const ServedGroup::Member& member) { return member.id == request.memberId; });
        // The leader is the front member. He can't be the target himself, so nobody kicks himself
        // or hands the lead to himself. A refused player gets the squad as it really is, which
        // puts right what his client shows.
        if (group->members.front().id != player.account.playerId || !isMember ||
            request.memberId == player.account.playerId) {
            response.group = Squads::InfoOf(server, *group, &player);
            return;
        }
        response.result = Request::ResponseType::Success;
        // The action can count on the member being in this group, and Changed runs after it so
        // that the answer already shows the result.
        act(*group, server.Player(request.memberId));
        response.group = Squads::Changed(player, *group);
    });
}

// Once the zombies' season is over, their lobby closes: whoever waits there leaves his squad. While his mates still
// play, nobody but the server can ask him back.
void LeaveAsAsked(ServedPlayer& player) {
    ServedTown& server = player.server;
    // Copied before he leaves, as he no longer belongs to the squad afterwards and it couldn't be
    // found through him.
    const std::string groupId = player.groupId;
    Squads::LeaveGroup(player);
    ServedGroup* group = server.FindGroup(groupId);
    // The squad may be gone if he was its last member. Otherwise it goes on only for a zombie
    // squad outside the season with at least one mate still in a match; in all other cases leaving
    // is the end of it.
    if (!group || group->type != GroupType::Zombie || Game::ZombieModeConfig::IsActive() ||
        std::ranges::none_of(group->members, [&](const ServedGroup::Member& member) {
            return server.MatchOf(server.Player(member.id)) != nullptr;
        }))
        return;
    // The squad turns into an ordinary one and he is invited back in the name of its present
    // leader. He can then accept as with any invitation, for as long as it lasts.
    group->type = GroupType::Default;
    group->invitees.push_back(
        {player.account.playerId, server.Now() + Squads::invitationSeconds, group->members.front().id});
    Squads::Changed(server, *group);
}

void AddGroups(RequestServer& server) {
    server.On<SendGroupInviteRequest>(InviteToGroup);
    server.On<StartWatchingAdRequest>([](ServedPlayer& player, const auto&, auto&) {
        constexpr double longestPause = 30; // seconds
        // His mates are told only when he becomes busy. A further advertisement within the 30
        // seconds just moves the end: begun at 100 and again at 120, it lasts until 150.
        const bool isNews = !player.IsBusy();
        player.busyUntil = player.server.Now() + longestPause;
        if (isNews)
            Squads::TellMates(player);
    });
    server.On<RespondToGroupInviteRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        using enum RespondToGroupInviteRequest::ResponseType;
        ServedTown& server = player.server;
        ServedGroup* group = server.FindGroup(request.groupId);
        response.accept = request.accept;
        // The invitation has to be in the list still. If it was withdrawn or answered already,
        // refusing it gives the same answer as accepting.
        if (!group || !Contains(group->invitees, player.account.playerId)) {
            response.result = GroupInviteExpired;
            return;
        }
        // Checked before the entry is erased, so he keeps his invitation when the squad is full
        // and can try again after somebody has left.
        if (request.accept && group->members.size() >= Squads::GroupLimit(group->type)) {
            response.result = GroupIsFull;
            return;
        }
        std::erase(group->invitees, player.account.playerId);
        if (request.accept)
            Squads::LetIn(*group, player);
        // Also after a refusal, because the list of invitees has changed for the squad. He gets
        // its details only if he has joined.
        GroupInfo changed = Squads::Changed(player, *group);
        if (request.accept)
            response.group = std::move(changed);
    });
    server.On<LeaveGroupRequest>([](ServedPlayer& player, const auto&, auto&) { LeaveAsAsked(player); });
    AsLeader<KickGroupMemberRequest>(server, [](ServedGroup& group, ServedPlayer& member) {
        std::erase_if(group.members,
                      [&](const ServedGroup::Member& other) { return other.id == member.account.playerId; });
        member.groupId.clear();
        // A search begun by somebody else for the squad ends for him with the membership.
        if (member.search && member.search->by != member.account.playerId) // by a code of his own he goes on
            Squads::EndSearch(member);
        Squads::StopFollowing(member, group);
        // He is out of the members by now, so he gets an event of his own.
        GroupKickEvent event;
        event.groupId = group.id;
        member.server.Push(member, event);
    });
    AsLeader<ChangeGroupLeaderRequest>(server, [](ServedGroup& group, ServedPlayer& member) {
        const auto found = std::ranges::find(group.members, member.account.playerId, &ServedGroup::Member::id);
        // The new leader moves to the front and the rest keep their order: with A, B, C, D and C
        // chosen it becomes C, A, B, D. AsLeader has checked that he is a member, so found isn't
        // the end.
        std::rotate(group.members.begin(), found, found + 1);
    });
    server.On<CancelGroupInviteRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        ServedGroup* group = player.server.FindGroup(player.groupId);
        // The squad is updated only if an invitation was really ended. The answer shows his squad
        // in both cases.
        if (group && Squads::EndInvitation(player.server, *group, request.inviteeId))
            Squads::Changed(player, *group);
        response.group = Squads::GroupOf(player);
    });
    server.On<ChangeGroupReadyStatusRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        ServedGroup* group = player.server.FindGroup(player.groupId);
        if (!group)
            return;
        player.watchedCode.clear(); // he would rather play
        // He may have pressed once more while his match was found already.
        const bool isReady = request.isReady && !player.search && !player.server.MatchOf(player);
        // The time is set only when the state really changes, so pressing twice keeps the first
        // readyAt.
        for (ServedGroup::Member& member : group->members)
            if (member.id == player.account.playerId && member.isReady != isReady) {
                member.isReady = isReady;
                member.readyAt = player.server.Now();
            }
        // Follows the loop above, as IsReady has to see his new state. A search starts only when
        // the squad as a whole is ready; otherwise search stays empty and he just gets the changed
        // squad.
        Squads::LetFollow(player.server, *group);
        const auto search =
            Squads::IsReady(player.server, *group) ? Squads::SearchTogether(player.server, *group) : std::nullopt;
        GroupChangedEvent changed;
        changed.group = Squads::Changed(player, *group);
        response.group = changed.group;
        if (!search)
            return;
        response.result = ChangeGroupReadyStatusRequest::ResponseType::StartMatchmakingFromReady;
        response.matchmakingInfo = *search;
        player.server.Push(player, changed); // as that answer has no room for it
    });
}

// --- The inbox

// In Unix seconds, at its end.
std::string_view TimeIn(std::string_view sortKey) {
    // Takes what follows the first colon: "7:1700" gives "1700". Without a colon the position
    // wraps around to 0 and the whole key is returned. The view points into the key, which must
    // outlive it.
    return sortKey.substr(sortKey.find(':') + 1);
}

void AddInbox(RequestServer& server) {
    server.On<GetInboxMessagesRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        // The newest first, as far as there is room on a page.
        std::vector<InboxMessage>& all = player.Inbox(request.inboxType);
        for (InboxMessage& message : all)
            if (Goods::IsWaiting(message))
                Goods::ChooseAnew(player, message);
        // The inbox is kept with the oldest first, so a page reads it from the back.
        auto from = all.rbegin();
        if (!request.lastMessageId.empty()) {
            from = std::ranges::find(all.rbegin(), all.rend(), request.lastMessageId, &InboxMessage::id);
            if (from != all.rend()) {
                // The last message he has isn't sent again; the page begins with the next older
                // one.
                ++from;
            } else if (request.lastSortKey.empty()) {
                // With neither a known message nor a key there is no telling where his last page
                // ended.
                response.result = GetInboxMessagesRequest::ResponseType::InvalidRequestParams;
                return;
            } else { // deleted since that page was sent
                // Goes on with the first message that isn't newer than the key. One from the same
                // second may come twice, but none is skipped. The times are compared as text,
                // which is right while they have the same number of digits.
                from = std::ranges::find_if(all.rbegin(), all.rend(), [&](const InboxMessage& message) {
                    return TimeIn(message.sortKey) <= TimeIn(request.lastSortKey);
                });
            }
        }
        // The rest may be shorter than a page: 120 messages come as 50, 50 and 20. At the end of
        // the inbox the page is empty.
        response.messages.assign(from, from + std::min<std::ptrdiff_t>(all.rend() - from, inboxPage));
        std::ranges::for_each(response.messages, Inbox::NameTopic);
    });
    server.On<UpdateInboxMessageStateRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        std::vector<InboxMessage>& all = player.Inbox(request.inboxType);
        const auto message = std::ranges::find(all, request.messageId, &InboxMessage::id);
        response.messageStateTransitionType = request.messageStateTransitionType;
        // A missed result is known by its message id and handled before the stored messages.
        // Reading it begins the result, and any other change just drops it.
        const bool isResult = player.missedResult && player.missedResult->inboxMessageId == request.messageId;
        if (isResult && request.messageStateTransitionType == InboxMessageStateTransition::Read)
            Results::BeginResult(player);
        else if (isResult)
            player.missedResult.reset(); // he has seen it
        else if (message == all.end() ||
                 !Inbox::Move(player, *message, request.messageStateTransitionType, response.rewards))
            response.result = UpdateInboxMessageStateRequest::ResponseType::InvalidStateTransition;
        else if (request.messageStateTransitionType == InboxMessageStateTransition::Delete)
            all.erase(message);
        player.unheardRewards = response.rewards;
    });
    server.On<UpdateInboxMessagesStateByTypeRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        std::vector<InboxMessage>& all = player.Inbox(request.inboxType);
        response.messageStateTransitionType = request.messageStateTransitionType;
        std::vector<InboxMessage> before = std::exchange(all, {}); // as new ones may come meanwhile
        // Works on the messages set aside, so one that Move adds to the inbox can't disturb this
        // loop. On deletion only those go that could be moved; the others stay.
        std::erase_if(before, [&](InboxMessage& message) {
            const bool isMoved = Inbox::Move(player, message, request.messageStateTransitionType, response.rewards);
            return isMoved && request.messageStateTransitionType == InboxMessageStateTransition::Delete;
        });
        // The old ones go back in front of any that came meanwhile, which keeps the oldest first
        // as the pages need it.
        all.insert(all.begin(), std::move_iterator(before.begin()), std::move_iterator(before.end()));
        response.messages.assign(all.rbegin(), all.rend()); // as on a page
        player.unheardRewards = response.rewards;
    });
}

} // namespace

void AddSocialHandlers(RequestServer& server) {
    AddFriends(server);
    AddGroups(server);
    AddInbox(server);
}
