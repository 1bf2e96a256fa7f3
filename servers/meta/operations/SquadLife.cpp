/*
 * Moves squads along without anybody pressing a button, in a pass that LookAfterGroups makes over
 * the players and then over the groups. Who has been away too long leaves first. Then invitees
 * come or their invitations end, ready members follow a mate into his match, stale readiness and
 * the lead are put right, and a group that is ready as a whole begins its search. The steps for a
 * group report whether they have changed something, so that its members are told at the end of its
 * turn.
 */
#include "servers/meta/operations/SquadLife.h"

#include "content/battle/ZombieModeConfig.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/MatchMessages.h"
#include "servers/meta/data/ServedPlayer.h"
#include "servers/meta/data/ServedTown.h"
#include "servers/meta/operations/Matchmaking.h"
#include "servers/meta/operations/Squads.h"

#include <algorithm>
#include <optional>
#include <string>
#include <utility>
#include <vector>

using namespace Meta;

bool Squads::MayCome(const ServedPlayer& inhabitant) {
    const ServedGroup* other = inhabitant.server.FindGroup(inhabitant.groupId);
    return !other || std::ranges::none_of(other->members, [&](const ServedGroup::Member& member) {
        return inhabitant.server.Player(member.id).IsOnline();
    });
}

void Squads::LetIn(ServedGroup& group, ServedPlayer& player) {
    ServedTown& server = player.server;
    Squads::LeaveGroup(player);          // another one, as nobody is invited into his own
    if (group.type == GroupType::Zombie) // he gives up a private match for them
        Squads::EndSearch(player);
    // One of them alone may have entered the code of a match. Who wants to come along says so.
    const bool isOnItsWay = std::ranges::none_of(group.members, [&](const ServedGroup::Member& member) {
        const ServedPlayer& mate = server.Player(member.id);
        return mate.IsThere() && !mate.search;
    });
    // Only after the check above, in which he himself, there but without a search, would pass for
    // somebody who isn't on the way.
    Join(group, player);
    if (isOnItsWay)
        Matchmaking::JoinSearch(player);
}

namespace {

// A mate has entered the code of a private match since he was ready for one of all together.
bool IsReadyForAnother(ServedTown& server, const ServedGroup& group, const ServedGroup::Member& member) {
    return !server.Player(member.id).isInhabitant &&
           std::ranges::any_of(group.members, [&](const ServedGroup::Member& mate) {
               // Ready at 100 and a code entered at 130 means that he is asked anew; with a code
               // entered at 90 he simply follows.
               const ServedPlayer& player = server.Player(mate.id);
               return Squads::HasCode(group, player) && player.search->since > member.readyAt;
           });
}

} // namespace

// does, or is asked anew.
bool Squads::LetFollow(ServedTown& server, ServedGroup& group) {
    bool hasChanged = false;
    for (ServedGroup::Member& member : group.members) {
        ServedPlayer& player = server.Player(member.id);
        if (!member.isReady || player.search)
            continue;
        const bool isAsked = IsReadyForAnother(server, group, member);
        if (!isAsked)
            Matchmaking::JoinSearch(player);
        // JoinSearch may leave him without a search, which is how this learns whether it worked.
        // If one has begun his readiness is used up; if not, he stays ready for the next pass.
        // Inhabitants stay ready in either case.
        member.isReady = player.isInhabitant || (!player.search && !isAsked);
        hasChanged |= !member.isReady || player.search;
    }
    return hasChanged;
}

// ready.
std::optional<MatchmakingInfo> Squads::SearchTogether(ServedTown& server, ServedGroup& group) {
    ServedPlayer& leader = server.Player(group.members.front().id);
    StartMatchmakingRequest request;
    request.matchType = group.type == GroupType::Zombie ? MatchType::Zombie : MatchType::Rating;
    MatchmakingInfo info = Matchmaking::Search(leader, request);
    if (info.state == MatchmakingInfo::ResponseType::Queue) {
        MatchmakingStartedEvent event; // the others have heard of it
        event.queueInfo = info.queueInfo;
        server.Push(leader, event);
        return info;
    }
    // Who is named as the obstacle loses his readiness. Otherwise the group could still be ready
    // and the next pass would try the same again.
    for (ServedGroup::Member& member : group.members)
        if (std::ranges::find(info.members, member.id, &MatchmakingInfo::BadGroupMember::playerId) !=
            info.members.end())
            member.isReady = false;
    return {};
}

namespace {

// Whoever stays away doesn't keep the others waiting, but can come back to them. Nobody waits for the last one.
void PartWithTheAbsent(ServedPlayer& player) {
    constexpr double patience = 60, evening = 300; // seconds
    ServedTown& server = player.server;
    const std::string groupId = player.groupId;
    if (groupId.empty() || player.goneAt == 0)
        return;
    // Gone at 1000, he has to leave after 1060 if a mate is online, but only after 1300 if nobody
    // is.
    const bool isAwaited = std::ranges::any_of(server.SquadOf(player), &ServedPlayer::IsOnline);
    if (server.Now() - player.goneAt <= (isAwaited ? patience : evening))
        return;
    Squads::LeaveGroup(player);
    // Looked up again, since a group is erased with its last member. The invitation names no
    // inviter, so the leader is shown as the one.
    if (ServedGroup* group = server.FindGroup(groupId); group && isAwaited) {
        group->invitees.push_back({player.account.playerId, server.Now() + Squads::invitationSeconds});
        Squads::Changed(server, *group);
    }
}

// True when one of them has come or can't any more.
bool LookAfterInvitees(ServedTown& server, ServedGroup& group) {
    constexpr double timeToSeeIt = 60; // seconds
    const bool isOver = group.type == GroupType::Zombie && !Game::ZombieModeConfig::IsActive();
    bool hasChanged = false;
    // Over a copy, because LetIn and EndInvitation erase from the real list. For the same reason
    // the new time further down is set on an entry looked up there.
    for (ServedGroup::Invitee& invitee : std::vector<ServedGroup::Invitee>(group.invitees)) {
        ServedPlayer& player = server.Player(invitee.id);
        if (isOver)
            hasChanged |= Squads::EndInvitation(server, group, invitee.id);
        else if (player.isInhabitant && Squads::MayCome(player) &&
                 group.members.size() < Squads::GroupLimit(group.type)) {
            Squads::LetIn(group, player);
            hasChanged = true;
        } else if (player.IsBusy()) {
            double& until = std::ranges::find(group.invitees, invitee.id, &ServedGroup::Invitee::id)->until;
            // An invitation that would end at 1010 lasts until 1060 when it is 1000 now and he is
            // busy, so it doesn't run out while he can't answer.
            until = std::max(until, server.Now() + timeToSeeIt);
        } else if (invitee.until <= server.Now())
            hasChanged |= Squads::EndInvitation(server, group, invitee.id);
    }
    return hasChanged;
}

} // namespace

void Squads::LookAfterGroups(ServedTown& server) {
    // Players before groups: leaving may erase a group, which then isn't in the loop below.
    for (ServedPlayer& player : server.PlayersForNow()) {
        PartWithTheAbsent(player);
        if (player.busyUntil > 0 && player.busyUntil <= server.Now()) {
            player.busyUntil = 0;
            TellMates(player);
        }
    }
    for (auto& [id, group] : server.Groups()) {
        std::vector<ServedGroup::Member>& members = group.members;
        bool hasChanged = LookAfterInvitees(server, group);
        hasChanged |= LetFollow(server, group);
        for (ServedGroup::Member& member : members) {
            const ServedPlayer& player = server.Player(member.id);
            if (!player.isInhabitant && (members.size() == 1 || !player.IsAwaited())) // whom all have left decides anew
                hasChanged |= std::exchange(member.isReady, false);
            // Compared with what the last Changed has noted. A difference is told once, as Changed
            // then notes the new value.
            hasChanged |= member.hasPass != Zombies::HasPass(player); // the next one comes with time
        }
        const auto next = std::ranges::find_if(
            members, [&](const ServedGroup::Member& member) { return server.Player(member.id).IsOnline(); });
        const ServedPlayer& leader = server.Player(members.front().id);
        if (next != members.end() && (leader.isInhabitant || !leader.IsAwaited())) { // who would lead nobody anywhere
            // Moves one member to the front and keeps the order of the rest: A, B, C with only C
            // online becomes C, A, B.
            std::rotate(members.begin(), next, next + 1);
            hasChanged = true;
        }
        // After the change of the lead, as the search goes out from the first member.
        if (IsReady(server, group)) {
            SearchTogether(server, group);
            hasChanged = true;
        }
        if (hasChanged)
            Changed(server, group);
    }
}
