/*
 * Keeps the groups of players: who is in them, who leads, who is ready and who is invited. The
 * first member in the list is the leader, and a player and his group refer to each other by id, so
 * Join and LeaveGroup change both sides. Join leaves the telling to its caller, who does it with
 * Changed, while LeaveGroup tells the others itself. Changed raises the version, sends members a
 * view that InfoOf makes for each of them, and sends invitees their invitation again.
 */
#include "servers/meta/operations/Squads.h"

#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/MatchMessages.h"
#include "meta/messages/SocialMessages.h"
#include "servers/meta/data/Contains.h"
#include "servers/meta/data/ServedClan.h"
#include "servers/meta/data/ServedPlayer.h"
#include "servers/meta/data/ServedTown.h"

#include <algorithm>
#include <optional>
#include <string>
#include <utility>
#include <vector>

using namespace Meta;

std::size_t Squads::GroupLimit(GroupType type) {
    return type == GroupType::Zombie ? 3 : 5;
}

std::vector<AccountInfo> Squads::InfosOf(ServedTown& server, const std::vector<std::string>& ids) {
    std::vector<AccountInfo> infos;
    for (const std::string& id : ids)
        infos.push_back(server.Player(id).Info());
    return infos;
}

AccountInfo::PlayerStatus Squads::StatusFor(const ServedMatch* match, const AccountInfo& other) {
    using enum AccountInfo::PlayerStatus;
    const bool hasLeft = match && (match->left.contains(other.playerId) || match->done.contains(other.playerId));
    // Who has left the match of the reader, or is done with it, is shown to him as online rather
    // than as watching an advertisement.
    return hasLeft && other.playerStatus == WatchingAd ? Online : other.playerStatus;
}

bool Squads::HasCode(const ServedGroup& group, const ServedPlayer& player) {
    return player.search && player.search->type == MatchType::Custom && group.type != GroupType::Zombie;
}

bool Squads::IsReady(ServedTown& server, const ServedGroup::Member& member) {
    const ServedPlayer& player = server.Player(member.id);
    // An inhabitant can stay marked as ready during a match, so his match has to be asked for
    // separately.
    return member.isReady && !(player.isInhabitant && server.MatchOf(player));
}

bool Squads::IsReady(ServedTown& server, const ServedGroup& group) {
    // Being there isn't enough: at least one must be online, which also makes a group without
    // members not ready.
    return std::ranges::all_of(group.members,
                               [&](const ServedGroup::Member& member) {
                                   return IsReady(server, member) && server.Player(member.id).IsThere();
                               }) &&
           std::ranges::any_of(group.members,
                               [&](const ServedGroup::Member& member) { return server.Player(member.id).IsOnline(); });
}

namespace {

bool IsAwaited(ServedTown& server, const ServedGroup& group) {
    return std::ranges::any_of(group.members, [&](const ServedGroup::Member& member) {
        return !member.isReady && !server.Player(member.id).search;
    });
}

// Each has entered the code of a match to which the other one won't come.
bool HaveDifferentCodes(const ServedGroup& group, const ServedPlayer& a, const ServedPlayer& b) {
    return Squads::HasCode(group, a) && Squads::HasCode(group, b) && a.search->secret != b.search->secret;
}

} // namespace

GroupInfo Squads::InfoOf(ServedTown& server, const ServedGroup& group, const ServedPlayer* reader) {
    const ServedMatch* match = reader ? server.MatchOf(*reader) : nullptr;
    const auto isElsewhere = [&](const ServedGroup::Member& member) {
        return reader && HaveDifferentCodes(group, *reader, server.Player(member.id));
    };
    const bool isAnyAwaited = IsAwaited(server, group) || std::ranges::any_of(group.members, isElsewhere);
    GroupInfo info;
    info.groupId = group.id;
    info.groupType = group.type;
    info.version = group.version;
    for (const ServedGroup::Member& member : group.members) {
        const ServedPlayer& player = server.Player(member.id);
        const bool hasCode = HasCode(group, player);
        // Who has entered a code is shown as ready while the group still waits for somebody. With
        // the reader on code 1 and the member on code 2 he isn't, as they are heading for
        // different matches.
        const bool waits = hasCode && isAnyAwaited && !isElsewhere(member);
        info.members.push_back({IsReady(server, member) || waits, player.Info()});
        AccountInfo& about = info.members.back().accountInfo;
        about.playerStatus = StatusFor(match, about);
    }
    // The leader is shown apart and not among the members. The group must have at least one member
    // for this.
    info.leader = info.members.front();
    info.members.erase(info.members.begin());
    for (const ServedGroup::Invitee& invitee : group.invitees)
        info.invitees.push_back(server.Player(invitee.id).Info());
    return info;
}

std::optional<GroupInfo> Squads::GroupOf(const ServedPlayer& player) {
    const ServedGroup* group = player.server.FindGroup(player.groupId);
    return group ? std::optional(InfoOf(player.server, *group, &player)) : std::nullopt;
}

namespace {

// From the leader, once who has invited him is gone.
void TellInvitation(ServedTown& server, const ServedGroup& group, const ServedGroup::Invitee& invitee) {
    const auto inviter = std::ranges::find(group.members, invitee.inviter, &ServedGroup::Member::id);
    GroupInviteEvent event;
    event.inviter = server.Player(inviter == group.members.end() ? group.members.front().id : inviter->id).Info();
    event.group = Squads::InfoOf(server, group);
    // An invitation kept past its end is sent with 1 second left; a negative rest wouldn't fit
    // into the unsigned field.
    event.ttl = static_cast<std::uint16_t>(std::clamp(invitee.until - server.Now(), 1.0, Squads::invitationSeconds));
    server.Push(server.Player(invitee.id), event);
}

} // namespace

void Squads::Changed(ServedTown& server, ServedGroup& group, std::string_view answered) {
    // First, so that the events of this change carry the new version.
    ++group.version;
    for (ServedGroup::Member& member : group.members) {
        ServedPlayer& player = server.Player(member.id);
        member.hasPass = Zombies::HasPass(player);
        GroupChangedEvent event;
        event.group = InfoOf(server, group, &player);
        // Who is named here gets the same information as a return value from the overload below,
        // not as an event.
        if (member.id != answered)
            server.Push(player, event);
    }
    for (const ServedGroup::Invitee& invitee : group.invitees)
        TellInvitation(server, group, invitee);
}
GroupInfo Squads::Changed(ServedPlayer& player, ServedGroup& group) {
    Changed(player.server, group, player.account.playerId);
    return InfoOf(player.server, group, &player);
}

void Squads::TellMates(ServedPlayer& player) {
    ServedTown& server = player.server;
    // Also the groups that have only invited him, as their members see him among the invitees.
    for (auto& [id, group] : server.Groups())
        if (id == player.groupId || Contains(group.invitees, player.account.playerId))
            Changed(server, group);
    if (player.clan)
        player.clan->Changed();
}

void Squads::Join(ServedGroup& group, ServedPlayer& player) {
    // Nobody stays an invitee once he is a member. A group he was in before must have been left by
    // now, or it would still list him.
    std::erase(group.invitees, player.account.playerId);
    player.groupId = group.id;
    group.members.push_back({player.account.playerId, player.isInhabitant});
}

bool Squads::EndInvitation(ServedTown& server, ServedGroup& group, const std::string& inviteeId) {
    if (std::erase(group.invitees, inviteeId) == 0)
        return false;
    if (ServedPlayer* invitee = server.Find(inviteeId)) {
        GroupInviteEvent event;
        // An event with a group id and no more tells him that this invitation has ended.
        event.group.groupId = group.id;
        server.Push(*invitee, event);
    }
    return true;
}

void Squads::EndSearch(ServedPlayer& player) {
    // Clears the search and tells him only if there was one, so a second call sends nothing.
    if (std::exchange(player.search, {}))
        player.server.Push(player, MatchmakingCancelledEvent());
}

void Squads::StopFollowing(const ServedPlayer& gone, const ServedGroup& group) {
    // Only searches for a private match that go back to the one who is gone come to an end; those
    // by somebody else go on.
    for (const ServedGroup::Member& member : group.members)
        if (ServedPlayer& mate = gone.server.Player(member.id);
            mate.search && mate.search->type == MatchType::Custom && mate.search->by == gone.account.playerId)
            Squads::EndSearch(mate);
}

void Squads::LeaveGroup(ServedPlayer& player) {
    ServedTown& server = player.server;
    ServedGroup* group = server.FindGroup(player.groupId);
    player.groupId.clear();
    if (!group)
        return;
    EndSearch(player);
    const bool hasLed = group->members.front().id == player.account.playerId;
    std::erase_if(group->members,
                  [&](const ServedGroup::Member& member) { return member.id == player.account.playerId; });
    if (!group->members.empty()) {
        StopFollowing(player, *group);
        // He may invite them to something else, or was the one they waited for.
        if (hasLed || IsReady(server, *group))
            for (ServedGroup::Member& member : group->members)
                member.isReady = server.Player(member.id).isInhabitant;
        if (hasLed) {
            group->lastLeader = player.account.playerId;
            group->isCalledAway = false;
            // The first member who is no inhabitant leads next. With inhabitants only, the order
            // stays and the first of them leads.
            const auto next = std::ranges::find_if(group->members, [&](const ServedGroup::Member& member) {
                return !server.Player(member.id).isInhabitant;
            });
            if (next != group->members.end())
                std::rotate(group->members.begin(), next, next + 1);
        }
        Changed(player, *group);
        return;
    }
    // Over a copy, as EndInvitation erases from the list.
    for (const ServedGroup::Invitee& invitee : std::vector<ServedGroup::Invitee>(group->invitees))
        EndInvitation(server, *group, invitee.id);
    // The id is copied, because the original lies in the group that is being erased.
    server.Groups().erase(std::string(group->id));
}

void Squads::TellInvitations(ServedPlayer& player) {
    ServedTown& server = player.server;
    if (!player.inviters.empty()) {
        FriendInviteEvent event;
        event.accountInfo = InfosOf(server, player.inviters);
        server.Push(player, event);
    }
    // Invitations of a group whose leader is offline are passed over here; Changed sends them
    // again with the next change.
    for (const auto& [id, group] : server.Groups())
        if (const auto invitee = std::ranges::find(group.invitees, player.account.playerId, &ServedGroup::Invitee::id);
            invitee != group.invitees.end() && server.Player(group.members.front().id).IsOnline())
            TellInvitation(server, group, *invitee);
}
