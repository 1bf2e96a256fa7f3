/*
 * Serves friendships, squads and the inbox, and keeps the squads going as time passes. A squad
 * lives in the server's groups while each member carries its id, so both sides have to change
 * together. The first member leads. Requests and LookAfterGroups edit a squad and then call
 * Changed, which raises its version and sends each member his own view of it. Inbox messages lie
 * oldest first, and Move decides which change of state is allowed and pays out the rewards.
 */
#include "meta/messages/SocialMessages.h"

#include "content/battle/ZombieModeConfig.h"
#include "meta/messages/EconomyMessages.h"
#include "meta/messages/InboxMessages.h"
#include "meta/messages/MatchMessages.h"
#include "meta/messages/MatchResults.h"
#include "servers/meta/Clans.h"
#include "servers/meta/Goods.h"
#include "servers/meta/Handlers.h"
#include "servers/meta/Matches.h"
#include "servers/meta/Progress.h"
#include "servers/meta/Zombies.h"
#include "social/clan/ClansConfig.h"

#include <algorithm>

using namespace Meta;

namespace {

// Compared with >= before somebody is added, so the 100th friend still fits and the 101st doesn't.
constexpr std::size_t friendsLimit = 100, invitesLimit = 50;
// A full inbox fills four pages.
constexpr std::size_t inboxLimit = 200, inboxPage = 50;

// Seats in a squad, with the leader's own among them.
std::size_t GroupLimit(GroupType type) {
    return type == GroupType::Zombie ? 3 : 5;
}

// Keeps the order of the ids. They should belong to players the server knows; for an id that may
// be a stranger's there is Find, which can return null.
std::vector<AccountInfo> InfosOf(AccountServer& server, const std::vector<std::string>& ids) {
    std::vector<AccountInfo> infos;
    for (const std::string& id : ids)
        infos.push_back(server.Player(id).Info());
    return infos;
}

// For somebody in a match, whoever has left that one isn't busy, even if he plays another: a bot has his place.
AccountInfo::PlayerStatus StatusFor(const ServedMatch* match, const AccountInfo& other) {
    using enum AccountInfo::PlayerStatus;
    // Without a match of the reader's nobody counts as gone, and then the status stays as it is.
    // It also stays when it is anything but WatchingAd.
    const bool hasLeft = match && (match->left.contains(other.playerId) || match->done.contains(other.playerId));
    return hasLeft && other.playerStatus == WatchingAd ? Online : other.playerStatus;
}

// The list holds the one new request, while TellInvitations sends the same event with all that are
// open.
void TellFriendRequest(const ServedPlayer& inviter, ServedPlayer& invitee) {
    FriendInviteEvent event;
    event.accountInfo = {inviter.Info()};
    invitee.server.Push(invitee, event);
}

// --- Friends

ListFriendsInfo FriendsOf(ServedPlayer& player) {
    // Only the friends' statuses are adjusted to the match of the player who reads them. The
    // inviters keep the status that Info() gave.
    ListFriendsInfo info{InfosOf(player.server, player.friends), InfosOf(player.server, player.inviters)};
    for (AccountInfo& one : info.friends)
        one.playerStatus = StatusFor(player.server.MatchOf(player), one);
    return info;
}

// The event goes to the first and shows the second, whichever of them really asked.
// SendFriendInviteRequest uses it in both directions.
void TellAccepted(ServedPlayer& inviter, const ServedPlayer& invitee) {
    FriendInviteAcceptedEvent event;
    event.inviteeAccountInfo = invitee.Info();
    inviter.server.Push(inviter, event);
}

// Runs the same steps twice with the roles swapped, so the friendship is mutual and open requests
// between the two vanish in both directions. It looks neither for duplicates nor at the limits, so
// the caller must know that they aren't friends yet and that both have room.
void MakeFriends(ServedPlayer& inviter, ServedPlayer& invitee) {
    for (auto [player, other] : {std::pair(&inviter, &invitee), std::pair(&invitee, &inviter)}) {
        std::erase(player->inviters, other->account.playerId);
        player->friends.push_back(other->account.playerId);
        Progress::Count(*player, Game::QuestCounter::Type::FriendAdded);
        player->server.Tell(*player); // the one who had asked wouldn't hear of it otherwise
    }
    TellAccepted(inviter, invitee);
}

void AddFriends(AccountServer& server) {
    server.On<SearchPlayersRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        // Goes through all players but himself. The public id has to match exactly, while name and
        // tag follow the rule that the clans' config has for searches.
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
        if (found == &player)
            return;
        if (!found) { // a bot, who never answers
            response.result = InviteeInvitesLimitExceeded;
            return;
        }
        ServedPlayer& invitee = *found;
        // The first case that applies gives the answer, so his own full list is reported before
        // that of the invitee.
        if (Contains(player.friends, request.inviteeId))
            response.result = AlreadyFriends;
        else if (player.friends.size() >= friendsLimit)
            response.result = PlayerFriendsLimitExceeded;
        else if (invitee.inviters.size() >= invitesLimit)
            response.result = InviteeInvitesLimitExceeded;
        else if ((invitee.isInhabitant || Contains(player.inviters, request.inviteeId)) &&
                 invitee.friends.size() < friendsLimit) {
            // An inhabitant agrees at once, and two people who have asked each other need no
            // further answer. If the invitee's list of friends is full, this branch is skipped and
            // the request waits instead.
            MakeFriends(player, invitee);
            TellAccepted(invitee, player); // who had asked before
        } else {
            // However often he asks, he stands in the list once, so he takes up one of the 50
            // places.
            if (!Contains(invitee.inviters, player.account.playerId))
                invitee.inviters.push_back(player.account.playerId);
            TellFriendRequest(player, invitee); // also when he asks once more
        }
    });
    server.On<RespondToFriendInviteRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        using enum RespondToFriendInviteRequest::ResponseType;
        // A full list on either side leaves the request where it is, so it can be accepted later.
        // Otherwise the erasing comes first in its condition: a refusal removes the request too,
        // and the count it returns proves that there was one, without which nobody becomes a
        // friend.
        ServedPlayer* inviter = player.server.Find(request.inviterId);
        if (request.accept && player.friends.size() >= friendsLimit)
            response.result = PlayerFriendsLimitExceeded;
        else if (request.accept && inviter && inviter->friends.size() >= friendsLimit)
            response.result = InviterFriendsLimitExceeded;
        else if (std::erase(player.inviters, request.inviterId) > 0 && request.accept && inviter)
            MakeFriends(*inviter, player);
        // Filled after errors as well, so the client gets the lists as they now stand.
        response.info = FriendsOf(player);
    });
    server.On<RemoveFriendRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        // Taken from both lists, as MakeFriends has put them into both. The other one gets no
        // event.
        if (ServedPlayer* other = player.server.Find(request.friendId)) {
            std::erase(player.friends, request.friendId);
            std::erase(other->friends, player.account.playerId);
        }
        response.friends = InfosOf(player.server, player.friends);
    });
}

// --- Squads

// He has entered the code of a match, and the others may come along. Who is ready does so by himself.
bool HasCode(const ServedGroup& group, const ServedPlayer& player) {
    // In a zombie squad a code counts for nothing, even if a member still has such a search.
    return player.search && player.search->type == MatchType::Custom && group.type != GroupType::Zombie;
}

// Whoever is ready or already searches holds nobody up.
bool IsAwaited(AccountServer& server, const ServedGroup& group) {
    return std::ranges::any_of(group.members, [&](const ServedGroup::Member& member) {
        return !member.isReady && !server.Player(member.id).search;
    });
}

// People of the town always are, unless they still fight.
bool IsReady(AccountServer& server, const ServedGroup::Member& member) {
    // Join sets the flag of an inhabitant from the start, so the match he may still be in has to
    // be looked up here.
    const ServedPlayer& player = server.Player(member.id);
    return member.isReady && !(player.isInhabitant && server.MatchOf(player));
}

// Each has entered the code of a match to which the other one won't come.
bool HaveDifferentCodes(const ServedGroup& group, const ServedPlayer& a, const ServedPlayer& b) {
    // HasCode comes first for both, as it proves that each has a search before the secrets are
    // compared.
    return HasCode(group, a) && HasCode(group, b) && a.search->secret != b.search->secret;
}

// As the reader sees it, if it is for one of them. Who looks for a private match waits for mates with another code.
GroupInfo InfoOf(AccountServer& server, const ServedGroup& group, const ServedPlayer* reader = nullptr) {
    // With no reader there is neither a match to judge the statuses by nor a code to compare, so
    // everybody is shown as he is.
    const ServedMatch* match = reader ? server.MatchOf(*reader) : nullptr;
    const auto isElsewhere = [&](const ServedGroup::Member& member) {
        return reader && HaveDifferentCodes(group, *reader, server.Player(member.id));
    };
    // Say R and M have entered one code and N another. For R, N is elsewhere, so somebody is
    // awaited, and R and M are shown as ready while N depends on his own flag. For N it is the
    // other way round: he alone waits by his code. If nobody were awaited, a code would make no
    // one look ready.
    const bool isAnyAwaited = IsAwaited(server, group) || std::ranges::any_of(group.members, isElsewhere);
    GroupInfo info;
    info.groupId = group.id;
    info.groupType = group.type;
    info.version = group.version;
    for (const ServedGroup::Member& member : group.members) {
        const ServedPlayer& player = server.Player(member.id);
        const bool hasCode = HasCode(group, player);
        const bool waits = hasCode && isAnyAwaited && !isElsewhere(member);
        info.members.push_back({IsReady(server, member) || waits, player.Info()});
        AccountInfo& about = info.members.back().accountInfo;
        about.playerStatus = StatusFor(match, about);
    }
    // The message carries the leader apart from the others, so he moves out of the list. The group
    // must have at least one member here.
    info.leader = info.members.front();
    info.members.erase(info.members.begin());
    for (const ServedGroup::Invitee& invitee : group.invitees)
        info.invitees.push_back(server.Player(invitee.id).Info());
    return info;
}

// Ten minutes. LookAfterInvitees ends the invitation after that, or later if the invitee is busy
// when it looks.
constexpr double invitationSeconds = 600;

// From the leader, once who has invited him is gone.
void TellInvitation(AccountServer& server, const ServedGroup& group, const ServedGroup::Invitee& invitee) {
    const auto inviter = std::ranges::find(group.members, invitee.inviter, &ServedGroup::Member::id);
    GroupInviteEvent event;
    // An invitation stored without an inviter, as for a member who stayed away too long, comes
    // from the leader too.
    event.inviter = server.Player(inviter == group.members.end() ? group.members.front().id : inviter->id).Info();
    event.group = InfoOf(server, group);
    // Between 1 and 600, so the cast to 16 bits can neither wrap nor cut it to zero: 0.4 seconds
    // left are sent as 1.
    event.ttl = static_cast<std::uint16_t>(std::clamp(invitee.until - server.Now(), 1.0, invitationSeconds));
    server.Push(server.Player(invitee.id), event);
}

// Everybody in it hears of it, but whoever gets it with his answer, and who is invited sees whom he would join.
void Changed(AccountServer& server, ServedGroup& group, std::string_view answered = {}) {
    // Raised once, before the first view is built, so members and invitees get the same number.
    ++group.version;
    for (ServedGroup::Member& member : group.members) {
        ServedPlayer& player = server.Player(member.id);
        // Remembered so that LookAfterGroups can notice when a pass has come or gone since the
        // last time the squad was told.
        member.hasPass = Zombies::HasPass(player);
        GroupChangedEvent event;
        event.group = InfoOf(server, group, &player);
        if (member.id != answered)
            server.Push(player, event);
    }
    for (const ServedGroup::Invitee& invitee : group.invitees)
        TellInvitation(server, group, invitee);
}
// For handlers: the player gets no event, so what this returns has to go into his response. If he
// has just left, he is no member any more and nobody is skipped.
GroupInfo Changed(ServedPlayer& player, ServedGroup& group) {
    Changed(player.server, group, player.account.playerId);
    return InfoOf(player.server, group, &player);
}

// Changes both sides of the membership. The newcomer goes to the end, on which ComeBack relies.
// The caller must have taken him out of any other squad and seen to it that there is room.
void Join(ServedGroup& group, ServedPlayer& player) {
    std::erase(group.invitees, player.account.playerId);
    player.groupId = group.id;
    group.members.push_back({player.account.playerId, player.isInhabitant});
}

// What a squad plays was settled when its first mate was asked.
ServedGroup& OwnGroup(ServedPlayer& player, GroupType type) {
    // The type can still change while he is alone and nobody is asked. Without a squad he gets a
    // new one, which he leads as its first member.
    if (ServedGroup* group = player.server.FindGroup(player.groupId)) {
        if (group->members.size() == 1 && group->invitees.empty())
            group->type = type;
        return *group;
    }
    const std::string id = player.server.NewId("group");
    ServedGroup& group = player.server.Groups()[id] = {.id = id, .type = type};
    Join(group, player);
    return group;
}

// Whoever was asked hears that there is nothing to answer any more. False when he wasn't.
bool EndInvitation(AccountServer& server, ServedGroup& group, const std::string& inviteeId) {
    // Erases from the list of invitees, so whoever calls it in a loop over them has to walk
    // through a copy.
    if (std::erase(group.invitees, inviteeId) == 0)
        return false;
    if (ServedPlayer* invitee = server.Find(inviteeId)) {
        GroupInviteEvent event;
        // The event names the group and leaves the rest empty, which sets it apart from a real
        // invitation.
        event.group.groupId = group.id;
        server.Push(*invitee, event);
    }
    return true;
}

// An inhabitant comes as soon as nobody plays with him elsewhere.
bool MayCome(const ServedPlayer& inhabitant) {
    // A squad whose people are all offline has no hold on him, and neither has he when he belongs
    // to none.
    const ServedGroup* other = inhabitant.server.FindGroup(inhabitant.groupId);
    return !other || std::ranges::none_of(other->members, [&](const ServedGroup::Member& member) {
        return inhabitant.server.Player(member.id).IsOnline();
    });
}

// Takes the player out of his old squad, puts him into this one and lets him follow its search.
// Whether there is room is for the caller to check, and so is telling the members.
void LetIn(ServedGroup& group, ServedPlayer& player) {
    AccountServer& server = player.server;
    server.LeaveGroup(player);           // another one, as nobody is invited into his own
    if (group.type == GroupType::Zombie) // he gives up a private match for them
        server.EndSearch(player);
    // One of them alone may have entered the code of a match. Who wants to come along says so.
    const bool isOnItsWay = std::ranges::none_of(group.members, [&](const ServedGroup::Member& member) {
        const ServedPlayer& mate = server.Player(member.id);
        return mate.IsThere() && !mate.search;
    });
    // Only now, because among the members asked above he could count himself as one who is there
    // and doesn't search.
    Join(group, player);
    if (isOnItsWay)
        server.JoinSearch(player);
}

// Whoever has led his squad elsewhere, or only looked there, leads those who have stayed again when he asks them back.
// True when he does.
bool ComeBack(ServedPlayer& player, const std::string& mateId, GroupType type) {
    AccountServer& server = player.server;
    const ServedPlayer* mate = server.Find(mateId);
    ServedGroup* left = mate ? server.FindGroup(mate->groupId) : nullptr;
    // LeaveGroup notes who led last, so this holds for that one player until another leader
    // leaves.
    if (!left || left->lastLeader != player.account.playerId)
        return false;
    // Say he led a Default squad, left it and now asks a mate to a Zombie one. This marks the
    // squad as called away, and the answer is false, so he opens a new squad. If he later has none
    // and asks for Default again, the mark lets him back in.
    if (left->type != type)
        left->isCalledAway = true;
    const bool isUnderWay = std::ranges::any_of(left->members, [&](const ServedGroup::Member& member) {
        const ServedPlayer& other = server.Player(member.id);
        return other.IsBusy() || other.search;
    });
    // He returns to a squad of the type he asks for that has been called away, has room and in
    // which nobody is busy or searching. He must not belong to another one himself, since Join
    // would leave his entry there.
    if (left->type != type || !left->isCalledAway || isUnderWay || !player.groupId.empty() ||
        left->members.size() >= GroupLimit(type))
        return false;
    Join(*left, player);
    // Join has put him last, and the first one leads: B, C, A becomes A, B, C.
    std::rotate(left->members.begin(), left->members.end() - 1, left->members.end());
    left->isCalledAway = false;
    return true;
}

void InviteToGroup(ServedPlayer& player, const SendGroupInviteRequest& request,
                   SendGroupInviteRequest::Response& response) {
    using enum SendGroupInviteRequest::ResponseType;
    AccountServer& server = player.server;
    // His return takes the place of the invitation, as the mate he named is in that squad already.
    if (ComeBack(player, request.inviteeId, request.groupType)) {
        response.group = Changed(player, *server.FindGroup(player.groupId));
        return;
    }
    ServedGroup& group = OwnGroup(player, request.groupType);
    const std::size_t limit = GroupLimit(group.type);
    // Filled in first, so the refusals below show him his squad too.
    response.group = InfoOf(server, group, &player);
    ServedPlayer* invitee = server.Find(request.inviteeId);
    if (!invitee || invitee->groupId == group.id)
        return; // a bot, who never answers, or somebody who is there
    // Members and invitees together may reach twice the limit: in a squad for 5, 2 members can
    // have 8 invitations open, and the next one is refused.
    if (group.members.size() >= limit)
        response.result = GroupMembersLimitExceeded;
    else if (group.members.size() + group.invitees.size() >= 2 * limit)
        response.result = GroupInviteesLimitExceeded;
    else if (invitee->isInhabitant && MayCome(*invitee)) {
        // No invitation is stored for an inhabitant who is free; he is in before the answer goes
        // out.
        LetIn(group, *invitee);
        response.group = Changed(player, group);
    } else {
        // An older invitation is replaced, which gives it ten new minutes. The quest counts just
        // those where there was none to replace.
        if (std::erase(group.invitees, invitee->account.playerId) == 0)
            Progress::Count(player, Game::QuestCounter::Type::SquadMemberInvited);
        group.invitees.push_back(
            {invitee->account.playerId, server.Now() + invitationSeconds, player.account.playerId});
        response.group = Changed(player, group);
    }
}

// Nobody goes without him into the private match whose code he has entered.
void StopFollowing(const ServedPlayer& gone, const ServedGroup& group) {
    // The one who goes must be out of the members by now, or a search by his own code would end
    // here as well.
    for (const ServedGroup::Member& member : group.members)
        if (ServedPlayer& mate = gone.server.Player(member.id);
            mate.search && mate.search->type == MatchType::Custom && mate.search->by == gone.account.playerId)
            gone.server.EndSearch(mate);
}

// What only the leader may do to another member.
template <class Request>
void AsLeader(AccountServer& server, void (*act)(ServedGroup&, ServedPlayer& member)) {
    server.On<Request>([act](ServedPlayer& player, const Request& request, auto& response) {
        AccountServer& server = player.server;
        // Set before the checks, so that the early returns refuse. It turns into Success once they
        // are passed.
        response.result = Request::ResponseType::NotPermitted;
        ServedGroup* group = server.FindGroup(player.groupId);
        if (!group) // which he may not have heard yet
            return;
        const bool isMember = std::ranges::any_of(
            group->members, [&](const ServedGroup::Member& member) { return member.id == request.memberId; });
        // The leader can't choose himself. So he stays a member whatever is done to the other one,
        // and the group can't run empty here.
        if (group->members.front().id != player.account.playerId || !isMember ||
            request.memberId == player.account.playerId) {
            response.group = InfoOf(server, *group, &player);
            return;
        }
        response.result = Request::ResponseType::Success;
        // What it does to the group needs no announcement of its own, as Changed follows and also
        // gives the leader his answer.
        act(*group, server.Player(request.memberId));
        response.group = Changed(player, *group);
    });
}

// A mate has entered the code of a private match since he was ready for one of all together.
bool IsReadyForAnother(AccountServer& server, const ServedGroup& group, const ServedGroup::Member& member) {
    // Ready at 100 and a mate's code entered at 120: he is asked again. With the code at 90 he
    // knew of it when he agreed. Inhabitants aren't asked.
    return !server.Player(member.id).isInhabitant &&
           std::ranges::any_of(group.members, [&](const ServedGroup::Member& mate) {
               const ServedPlayer& player = server.Player(mate.id);
               return HasCode(group, player) && player.search->since > member.readyAt;
           });
}

// Whoever is ready comes along into the match that a mate looks for, and says it anew for the next one. True when one
// does, or is asked anew.
bool LetFollow(AccountServer& server, ServedGroup& group) {
    bool hasChanged = false;
    for (ServedGroup::Member& member : group.members) {
        ServedPlayer& player = server.Player(member.id);
        if (!member.isReady || player.search)
            continue;
        // Has to be known before he joins, as whoever must be asked anew isn't taken along.
        const bool isAsked = IsReadyForAnother(server, group, member);
        if (!isAsked)
            server.JoinSearch(player);
        // An inhabitant stays ready. Anybody else keeps the flag only while there was nothing to
        // join; a search he has entered uses it up, and so does a newer code.
        member.isReady = player.isInhabitant || (!player.search && !isAsked);
        hasChanged |= !member.isReady || player.search;
    }
    return hasChanged;
}

// All are there and have said it, and not only people of the town.
bool IsReady(AccountServer& server, const ServedGroup& group) {
    return std::ranges::all_of(group.members,
                               [&](const ServedGroup::Member& member) {
                                   return IsReady(server, member) && server.Player(member.id).IsThere();
                               }) &&
           std::ranges::any_of(group.members,
                               [&](const ServedGroup::Member& member) { return server.Player(member.id).IsOnline(); });
}

// Once all are ready the search begins by itself, as if the leader had pressed the button. Whoever can't come isn't
// ready.
std::optional<MatchmakingInfo> SearchTogether(AccountServer& server, ServedGroup& group) {
    ServedPlayer& leader = server.Player(group.members.front().id);
    StartMatchmakingRequest request;
    request.matchType = group.type == GroupType::Zombie ? MatchType::Zombie : MatchType::Rating;
    MatchmakingInfo info = server.Search(leader, request);
    if (info.state == MatchmakingInfo::ResponseType::Queue) {
        MatchmakingStartedEvent event; // the others have heard of it
        event.queueInfo = info.queueInfo;
        server.Push(leader, event);
        return info;
    }
    // Takes the flag from those whom the refusal names. Otherwise the squad would still count as
    // ready, and LookAfterGroups would try the same search again in its next round.
    for (ServedGroup::Member& member : group.members)
        if (std::ranges::find(info.members, member.id, &MatchmakingInfo::BadGroupMember::playerId) !=
            info.members.end())
            member.isReady = false;
    return {};
}

// Once the zombies' season is over, their lobby closes: whoever waits there leaves his squad. While his mates still
// play, nobody but the server can ask him back.
void LeaveAsAsked(ServedPlayer& player) {
    AccountServer& server = player.server;
    // A copy, as LeaveGroup clears the player's id. The group is looked up again afterwards
    // because it disappears with its last member.
    const std::string groupId = player.groupId;
    server.LeaveGroup(player);
    ServedGroup* group = server.FindGroup(groupId);
    // The rest is for zombie squads after the season in which a mate still fights. Otherwise he
    // has simply left.
    if (!group || group->type != GroupType::Zombie || Game::ZombieModeConfig::IsActive() ||
        std::ranges::none_of(group->members, [&](const ServedGroup::Member& member) {
            return server.MatchOf(server.Player(member.id)) != nullptr;
        }))
        return;
    // With the type left at Zombie, LookAfterInvitees would end the new invitation at once, as the
    // season is over.
    group->type = GroupType::Default;
    group->invitees.push_back({player.account.playerId, server.Now() + invitationSeconds, group->members.front().id});
    Changed(server, *group);
}

void AddGroups(AccountServer& server) {
    server.On<SendGroupInviteRequest>(InviteToGroup);
    server.On<StartWatchingAdRequest>([](ServedPlayer& player, const auto&, auto&) {
        constexpr double longestPause = 30; // seconds
        // Asked before the time is set, which might make him busy. A repeated request prolongs the
        // pause without telling the mates again.
        const bool isNews = !player.IsBusy();
        player.busyUntil = player.server.Now() + longestPause;
        if (isNews)
            player.server.TellMates(player);
    });
    server.On<RespondToGroupInviteRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        using enum RespondToGroupInviteRequest::ResponseType;
        AccountServer& server = player.server;
        ServedGroup* group = server.FindGroup(request.groupId);
        response.accept = request.accept;
        // A group that is gone and an invitation that was withdrawn or ran out get the same
        // answer.
        if (!group || !Contains(group->invitees, player.account.playerId)) {
            response.result = GroupInviteExpired;
            return;
        }
        // The invitation stays, so he can accept it once somebody has left.
        if (request.accept && group->members.size() >= GroupLimit(group->type)) {
            response.result = GroupIsFull;
            return;
        }
        // Removed on a refusal too, and before Changed, which would otherwise send him the same
        // invitation again.
        std::erase(group->invitees, player.account.playerId);
        if (request.accept)
            LetIn(*group, player);
        GroupInfo changed = Changed(player, *group);
        if (request.accept)
            response.group = std::move(changed);
    });
    server.On<LeaveGroupRequest>([](ServedPlayer& player, const auto&, auto&) { LeaveAsAsked(player); });
    AsLeader<KickGroupMemberRequest>(server, [](ServedGroup& group, ServedPlayer& member) {
        // Out of the list first, because StopFollowing goes through the members and should find
        // just those who stay.
        std::erase_if(group.members,
                      [&](const ServedGroup::Member& other) { return other.id == member.account.playerId; });
        // His side of the membership. AsLeader tells the others, but he isn't among them any more,
        // so he hears of it by an event of his own.
        member.groupId.clear();
        if (member.search && member.search->by != member.account.playerId) // by a code of his own he goes on
            member.server.EndSearch(member);
        StopFollowing(member, group);
        GroupKickEvent event;
        event.groupId = group.id;
        member.server.Push(member, event);
    });
    AsLeader<ChangeGroupLeaderRequest>(server, [](ServedGroup& group, ServedPlayer& member) {
        const auto found = std::ranges::find(group.members, member.account.playerId, &ServedGroup::Member::id);
        // The chosen one moves to the front and the others keep their order: from A, B, C with C
        // chosen comes C, A, B. He is found for certain, as AsLeader has checked that he is a
        // member.
        std::rotate(group.members.begin(), found, found + 1);
    });
    server.On<CancelGroupInviteRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        ServedGroup* group = player.server.FindGroup(player.groupId);
        // Nothing is announced when there was no such invitation, and without a squad the answer
        // carries no group.
        if (group && EndInvitation(player.server, *group, request.inviteeId))
            Changed(player, *group);
        response.group = player.server.GroupOf(player);
    });
    server.On<ChangeGroupReadyStatusRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        ServedGroup* group = player.server.FindGroup(player.groupId);
        if (!group)
            return;
        player.watchedCode.clear(); // he would rather play
        // He may have pressed once more while his match was found already.
        const bool isReady = request.isReady && !player.search && !player.server.MatchOf(player);
        // The time changes only together with the flag, so pressing again doesn't make his consent
        // look newer than a mate's code, with which IsReadyForAnother compares it.
        for (ServedGroup::Member& member : group->members)
            if (member.id == player.account.playerId && member.isReady != isReady) {
                member.isReady = isReady;
                member.readyAt = player.server.Now();
            }
        // First, as it may use up the flags that are tested next: whoever can follow a mate's
        // search does so before the whole squad starts one.
        LetFollow(player.server, *group);
        // Before the change is told, so that the members see the squad as the attempt has left it,
        // with the flags of those who couldn't come taken back.
        const auto search = IsReady(player.server, *group) ? SearchTogether(player.server, *group) : std::nullopt;
        GroupChangedEvent changed;
        changed.group = Changed(player, *group);
        response.group = changed.group;
        if (!search)
            return;
        response.result = ChangeGroupReadyStatusRequest::ResponseType::StartMatchmakingFromReady;
        response.matchmakingInfo = *search;
        player.server.Push(player, changed); // as that answer has no room for it
    });
}

// --- The inbox

// False when the message can't go that way.
bool Move(ServedPlayer& player, InboxMessage& message, InboxMessageStateTransition transition,
          std::vector<KitReward>& rewards) {
    const bool hasRewards = Goods::IsWaiting(message);
    switch (transition) {
    case InboxMessageStateTransition::Read:
        // Reading a message once more is allowed and changes nothing, and a claimed one doesn't
        // fall back to being merely read.
        if (message.state == InboxMessage::State::Unread)
            message.state = InboxMessage::State::Read;
        return true;
    case InboxMessageStateTransition::ClaimReward:
        if (!hasRewards)
            return false;
        Goods::ChooseAnew(player, message);
        // The state and the list of what was mailed are settled before the first grant, after
        // which the reference to the message may no longer hold. So nothing below the loop touches
        // it.
        message.state = InboxMessage::State::RewardClaimed;
        std::erase_if(player.progress.mailed, [&](const auto& mailed) { return mailed.id == message.id; });
        // What it brings may send him another message, and this one then lies elsewhere.
        for (const KitReward& reward : std::vector(message.rewards)) {
            Goods::Grant(player, reward);
            rewards.push_back(reward);
        }
        return true;
    case InboxMessageStateTransition::Delete:
        // Rewards that still wait forbid it. Taking the message out of the inbox is left to the
        // caller, who has the list.
        return !hasRewards;
    }
    // Reached only with a value that the enum doesn't name.
    return false;
}

// Some headers only say what the message is about.
void NameTopic(InboxMessage& message) {
    using enum InboxMessage::Type;
    // Applies to messages without bindings, so what the sender has set stays, and a second call
    // changes nothing.
    static constexpr std::pair<InboxMessage::Type, const char*> topics[] = {
        {NotSeenRewards, "inbox_rewards_header"},
        {EventEnd, "inbox_event_header"},
        {AlternativeEventEnd, "inbox_event_header"},
        {CompetitionMilestoneClaimed, "inbox_milestone_header"},
        {CompetitionFinished, "inbox_competition_header"}};
    const auto topic = std::ranges::find(topics, message.type, &std::pair<InboxMessage::Type, const char*>::first);
    if (message.bindings.empty() && topic != std::end(topics))
        message.bindings = {topic->second};
}

// In Unix seconds, at its end.
std::string_view TimeIn(std::string_view sortKey) {
    // "0:1700000000" gives "1700000000". Without a colon, find returns npos, and adding 1 wraps it
    // to 0, so the whole key comes back.
    return sortKey.substr(sortKey.find(':') + 1);
}

void AddInbox(AccountServer& server) {
    server.On<GetInboxMessagesRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        // The newest first, as far as there is room on a page.
        std::vector<InboxMessage>& all = player.Inbox(request.inboxType);
        for (InboxMessage& message : all)
            if (Goods::IsWaiting(message))
                Goods::ChooseAnew(player, message);
        // Backwards, as new messages are added at the end.
        auto from = all.rbegin();
        if (!request.lastMessageId.empty()) {
            from = std::ranges::find(all.rbegin(), all.rend(), request.lastMessageId, &InboxMessage::id);
            if (from != all.rend()) {
                // That message was the last on the page before, so this one begins with the next
                // older.
                ++from;
            } else if (request.lastSortKey.empty()) {
                response.result = GetInboxMessagesRequest::ResponseType::InvalidRequestParams;
                return;
            } else { // deleted since that page was sent
                // Goes on with the first message that isn't newer than the deleted one: with times
                // 30 and 10 left and 20 deleted, the page begins at 10. The times are compared as
                // text, which orders them rightly while they have the same number of digits.
                from = std::ranges::find_if(all.rbegin(), all.rend(), [&](const InboxMessage& message) {
                    return TimeIn(message.sortKey) <= TimeIn(request.lastSortKey);
                });
            }
        }
        // With 120 messages the third page takes min(20, 50) = 20, and past the end it takes none.
        response.messages.assign(from, from + std::min<std::ptrdiff_t>(all.rend() - from, inboxPage));
        // Works on the copies in the answer, so the stored messages keep their empty bindings.
        std::ranges::for_each(response.messages, NameTopic);
    });
    server.On<UpdateInboxMessageStateRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        std::vector<InboxMessage>& all = player.Inbox(request.inboxType);
        // The iterator still holds for the erasing further down, because Move grants nothing for a
        // Delete and so no mail can arrive in between.
        const auto message = std::ranges::find(all, request.messageId, &InboxMessage::id);
        response.messageStateTransitionType = request.messageStateTransitionType;
        const bool isResult = player.missedResult && player.missedResult->inboxMessageId == request.messageId;
        // The missed result of a match is settled here, without asking Move: reading it begins the
        // result, and another transition drops it.
        if (isResult && request.messageStateTransitionType == InboxMessageStateTransition::Read)
            Matches::BeginResult(player);
        else if (isResult)
            player.missedResult.reset(); // he has seen it
        else if (message == all.end() || !Move(player, *message, request.messageStateTransitionType, response.rewards))
            response.result = UpdateInboxMessageStateRequest::ResponseType::InvalidStateTransition;
        else if (request.messageStateTransitionType == InboxMessageStateTransition::Delete)
            all.erase(message);
        // Replaces what the request before has left, with an empty list if nothing was claimed.
        player.unheardRewards = response.rewards;
    });
    server.On<UpdateInboxMessagesStateByTypeRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        std::vector<InboxMessage>& all = player.Inbox(request.inboxType);
        response.messageStateTransitionType = request.messageStateTransitionType;
        std::vector<InboxMessage> before = std::exchange(all, {}); // as new ones may come meanwhile
        // Move does its work on each message, whether or not it is then erased. One that can't go
        // that way stays as it is and doesn't spoil the others.
        std::erase_if(before, [&](InboxMessage& message) {
            const bool isMoved = Move(player, message, request.messageStateTransitionType, response.rewards);
            return isMoved && request.messageStateTransitionType == InboxMessageStateTransition::Delete;
        });
        // In front of whatever came meanwhile, so that the inbox remains in order from the oldest
        // to the newest.
        all.insert(all.begin(), std::move_iterator(before.begin()), std::move_iterator(before.end()));
        response.messages.assign(all.rbegin(), all.rend()); // as on a page
        player.unheardRewards = response.rewards;
    });
}

} // namespace

// Null when no group has the id, so the groupId of somebody without a squad can be passed as it
// is.
ServedGroup* AccountServer::FindGroup(const std::string& id) {
    const auto found = _groups.find(id);
    return found == _groups.end() ? nullptr : &found->second;
}

std::optional<GroupInfo> AccountServer::GroupOf(const ServedPlayer& player) {
    const ServedGroup* group = FindGroup(player.groupId);
    return group ? std::optional(InfoOf(*this, *group, &player)) : std::nullopt;
}

// Takes the player out, ends his search and either hands the squad on to those who stay or, if
// there are none, closes it. Without a squad it does nothing but clear the id.
void AccountServer::LeaveGroup(ServedPlayer& player) {
    ServedGroup* group = FindGroup(player.groupId);
    player.groupId.clear();
    if (!group)
        return;
    EndSearch(player);
    // Has to be read before he is erased, as then somebody else is first.
    const bool hasLed = group->members.front().id == player.account.playerId;
    std::erase_if(group->members,
                  [&](const ServedGroup::Member& member) { return member.id == player.account.playerId; });
    // The flags are taken back when the leader goes, and also when the squad is ready just because
    // he is gone. Otherwise the others would find themselves in a search as soon as the one who
    // wasn't ready has left.
    if (!group->members.empty()) {
        StopFollowing(player, *group);
        // He may invite them to something else, or was the one they waited for.
        if (hasLed || IsReady(*this, *group))
            for (ServedGroup::Member& member : group->members)
                member.isReady = Player(member.id).isInhabitant;
        if (hasLed) {
            // What ComeBack needs to recognise him. The mark starts anew, as he hasn't called them
            // to anything else yet.
            group->lastLeader = player.account.playerId;
            group->isCalledAway = false;
            // The first person leads next. If only inhabitants are left, the order stays as it is.
            const auto next = std::ranges::find_if(
                group->members, [this](const ServedGroup::Member& member) { return !Player(member.id).isInhabitant; });
            if (next != group->members.end())
                std::rotate(group->members.begin(), next, next + 1);
        }
        Changed(player, *group);
        return;
    }
    // Over a copy, since EndInvitation erases from the list.
    for (const ServedGroup::Invitee& invitee : std::vector<ServedGroup::Invitee>(group->invitees))
        EndInvitation(*this, *group, invitee.id);
    // The id is copied because the original lies within the entry that is being destroyed.
    _groups.erase(std::string(group->id));
}

// The leader comes first. Somebody without a squad is a squad of one, so the result isn't empty
// for him.
std::vector<ServedPlayer*> AccountServer::SquadOf(ServedPlayer& player) {
    const ServedGroup* group = FindGroup(player.groupId);
    if (!group)
        return {&player};
    std::vector<ServedPlayer*> squad;
    for (const ServedGroup::Member& member : group->members)
        squad.push_back(&Player(member.id));
    return squad;
}

// Also reaches squads that have merely invited him, as their members see him among the invitees.
void AccountServer::TellMates(ServedPlayer& player) {
    for (auto& [id, group] : _groups)
        if (id == player.groupId || Contains(group.invitees, player.account.playerId))
            Changed(*this, group);
    if (player.clan)
        player.clan->Changed();
}

namespace {

// Whoever stays away doesn't keep the others waiting, but can come back to them. Nobody waits for the last one.
void PartWithTheAbsent(ServedPlayer& player) {
    // Gone at 1000, he is out after 1060 if somebody online waits for him, and after 1300 if
    // nobody does. With goneAt at 0 he isn't away.
    constexpr double patience = 60, evening = 300; // seconds
    AccountServer& server = player.server;
    const std::string groupId = player.groupId;
    if (groupId.empty() || player.goneAt == 0)
        return;
    const bool isAwaited = std::ranges::any_of(server.SquadOf(player), &ServedPlayer::IsOnline);
    if (server.Now() - player.goneAt <= (isAwaited ? patience : evening))
        return;
    server.LeaveGroup(player);
    if (ServedGroup* group = server.FindGroup(groupId); group && isAwaited) {
        // No inviter is given, so it comes from the leader. If nobody waited, he isn't asked back.
        group->invitees.push_back({player.account.playerId, server.Now() + invitationSeconds});
        Changed(server, *group);
    }
}

// True when one of them has come or can't any more.
bool LookAfterInvitees(AccountServer& server, ServedGroup& group) {
    constexpr double timeToSeeIt = 60; // seconds
    const bool isOver = group.type == GroupType::Zombie && !Game::ZombieModeConfig::IsActive();
    bool hasChanged = false;
    // A copy, because letting somebody in and ending an invitation both take entries out of the
    // list.
    for (ServedGroup::Invitee& invitee : std::vector<ServedGroup::Invitee>(group.invitees)) {
        ServedPlayer& player = server.Player(invitee.id);
        if (isOver)
            hasChanged |= EndInvitation(server, group, invitee.id);
        else if (player.isInhabitant && MayCome(player) && group.members.size() < GroupLimit(group.type)) {
            LetIn(group, player);
            hasChanged = true;
        } else if (player.IsBusy()) {
            // Looked up again, as the loop holds a copy and the change has to reach the stored
            // entry.
            double& until = std::ranges::find(group.invitees, invitee.id, &ServedGroup::Invitee::id)->until;
            // With 10 seconds left while he is busy he gets 60 from now on, and a longer time
            // isn't shortened.
            until = std::max(until, server.Now() + timeToSeeIt);
        } else if (invitee.until <= server.Now())
            hasChanged |= EndInvitation(server, group, invitee.id);
    }
    return hasChanged;
}

} // namespace

void AccountServer::LookAfterGroups() {
    // The players go first, as a departure can change a squad's leader and flags or close it, and
    // the loop below should find that settled.
    for (ServedPlayer& player : _players) {
        PartWithTheAbsent(player);
        if (player.busyUntil > 0 && player.busyUntil <= Now()) {
            // Back to 0, so the mates hear of the end once and not again in the next round.
            player.busyUntil = 0;
            TellMates(player);
        }
    }
    for (auto& [id, group] : _groups) {
        std::vector<ServedGroup::Member>& members = group.members;
        bool hasChanged = LookAfterInvitees(*this, group);
        hasChanged |= LetFollow(*this, group);
        for (ServedGroup::Member& member : members) {
            // The exchange below returns the former flag, so taking it back counts as a change
            // only if it was set.
            const ServedPlayer& player = Player(member.id);
            if (!player.isInhabitant && (members.size() == 1 || !player.IsAwaited())) // whom all have left decides anew
                hasChanged |= std::exchange(member.isReady, false);
            hasChanged |= member.hasPass != Zombies::HasPass(player); // the next one comes with time
        }
        const auto next = std::ranges::find_if(
            members, [&](const ServedGroup::Member& member) { return Player(member.id).IsOnline(); });
        const ServedPlayer& leader = Player(members.front().id);
        // The first member online takes over from an inhabitant or from a leader nobody waits for
        // any more. With nobody online the order stays.
        if (next != members.end() && (leader.isInhabitant || !leader.IsAwaited())) { // who would lead nobody anywhere
            std::rotate(members.begin(), next, next + 1);
            hasChanged = true;
        }
        // After the change of leader, because the search runs in the name of the first member.
        if (IsReady(*this, group)) {
            SearchTogether(*this, group);
            hasChanged = true;
        }
        // Whatever happened above is gathered into one announcement for the squad.
        if (hasChanged)
            Changed(*this, group);
    }
}

// For somebody who has just come: the friend requests go out in one event, the squads' invitations
// in one each. A squad whose leader is offline is left out for now.
void AccountServer::TellInvitations(ServedPlayer& player) {
    if (!player.inviters.empty()) {
        FriendInviteEvent event;
        event.accountInfo = InfosOf(*this, player.inviters);
        Push(player, event);
    }
    for (const auto& [id, group] : _groups)
        if (const auto invitee = std::ranges::find(group.invitees, player.account.playerId, &ServedGroup::Invitee::id);
            invitee != group.invitees.end() && Player(group.members.front().id).IsOnline())
            TellInvitation(*this, group, *invitee);
}

void ServedPlayer::AddMail(InboxType type, InboxMessage message) {
    std::vector<InboxMessage>& all = Inbox(type);
    // A loop, since an inbox can be above the limit after old and new messages were put together:
    // with 203 in it, four must go before the new one brings it to 200.
    while (all.size() >= inboxLimit) {
        // Moved out and erased before its rewards are granted, as these may bring mail into the
        // same inbox and shift what lies there.
        InboxMessage oldest = std::move(all.front());
        all.erase(all.begin());
        std::vector<KitReward> rewards;
        // Rewards that still wait are granted, so they aren't lost with the message. The list of
        // them is needed for the call alone.
        Move(*this, oldest, InboxMessageStateTransition::ClaimReward, rewards);
    }
    all.push_back(std::move(message));
}

void AccountServer::SendMail(ServedPlayer& player, InboxType inbox, InboxMessage message) {
    // A sender may bring an id and a sort key of his own. A missing key gets the time after a
    // colon, where TimeIn looks for it.
    if (message.id.empty())
        message.id = NewId("message");
    if (message.sortKey.empty())
        message.sortKey = "0:" + std::to_string(static_cast<std::int64_t>(Now()));
    if (inbox == InboxType::Note) {
        message.bindings.push_back(message.sortKey); // which doesn't travel with it
        // A note takes the place of an older one with the same id, so sending it again renews it.
        std::erase_if(player.Inbox(inbox), [&](const InboxMessage& older) { return older.id == message.id; });
    }
    // Before the message is stored and sent, so that both have the header. A note has a binding by
    // now and is left alone.
    NameTopic(message);
    // The inbox gets a copy first, and the original then moves into the event.
    player.AddMail(inbox, message);
    NewInboxMessageEvent event;
    event.messages = {std::move(message)};
    Push(player, event);
}

void AddSocialHandlers(AccountServer& server) {
    AddFriends(server);
    AddGroups(server);
    AddInbox(server);
}
