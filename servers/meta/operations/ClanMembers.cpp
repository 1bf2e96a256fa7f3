/*
 * Moves players into and out of clans and founds and dissolves these. A membership is held twice,
 * as an entry in the clan's list of members and as the player's clan pointer, and Enter and Leave
 * change both together. Leave keeps the old entry as clanCareer, from which Enter takes the totals
 * for the next clan. Both Found functions end in Enter, and a clan whose last member leaves is
 * dissolved.
 */
#include "servers/meta/operations/ClanMembers.h"

#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/ClanMessages.h"
#include "servers/meta/data/ServedClan.h"
#include "servers/meta/data/ServedPlayer.h"
#include "servers/meta/data/ServedTown.h"
#include "servers/meta/operations/Ends.h"
#include "servers/meta/operations/Goods.h"
#include "servers/meta/operations/Inbox.h"
#include "servers/meta/operations/QuestCounts.h"
#include "servers/meta/operations/Quests.h"
#include "servers/meta/operations/Standings.h"
#include "social/clan/ClansConfig.h"

#include <algorithm>
#include <memory>
#include <string>
#include <utility>
#include <vector>

using namespace Meta;
using Game::ClansConfig;

std::vector<ClanInvite>::iterator Clans::FindInvite(ServedPlayer& player, const std::string& clanId) {
    return std::ranges::find(player.clanInvites, clanId, [](const ClanInvite& invite) { return invite.clan.clanId; });
}

const std::vector<ClanInvite>& Clans::InvitesOf(ServedPlayer& player) {
    // Renewed in place, so the reference returned below shows the fresh data without a copy.
    for (ClanInvite& invite : player.clanInvites) {
        player.server.Renew(invite.clan);
        player.server.Renew(invite.inviter);
    }
    return player.clanInvites;
}

void TellClanInvites(ServedPlayer& player) {
    ClanInvitesEvent event;
    event.invites = Clans::InvitesOf(player);
    player.server.Push(player, event);
}

namespace {

// They see how many members it has.
void TellInvited(ServedClan& clan) {
    // Invites are kept with the invited players, not with the clan, so all players have to be
    // looked through.
    for (ServedPlayer& player : clan.server.Players())
        if (Clans::FindInvite(player, clan.clan.clanInfo.clanId) != player.clanInvites.end())
            TellClanInvites(player);
}

// It can't be joined any more, and its sale ends with it.
void Dissolve(ServedClan& clan) {
    ServedTown& server = clan.server;
    if (clan.sale) {
        clan.sale->endTime = static_cast<std::uint32_t>(server.Now());
        clan.EndSale();
    }
    // Copied, because the next step destroys the clan and the id inside it, while the invites are
    // still to be searched for it. From there on clan must not be used; server was fetched earlier
    // for the same reason.
    const std::string id = clan.clan.clanInfo.clanId;
    std::erase_if(server.Clans(), [&](const auto& other) { return other.get() == &clan; });
    for (ServedPlayer& player : server.Players())
        if (std::erase_if(player.clanInvites, [&](const ClanInvite& invite) { return invite.clan.clanId == id; }) > 0)
            TellClanInvites(player);
}

} // namespace

void Clans::Enter(ServedClan& clan, ServedPlayer& player, ClanMemberRole role) {
    const Competitions::AtOnce changing(player.server);
    ClanMember& member = clan.clan.clanInfo.members.emplace_back();
    // Only the totals follow him from his former clan. The role comes from the caller.
    for (std::uint64_t ClanMember::* total :
         {&ClanMember::totalProgressPoints, &ClanMember::totalSoftDonations, &ClanMember::totalHardDonations,
          &ClanMember::totalDoublers, &ClanMember::totalClanPoints, &ClanMember::totalClanCurrency})
        member.*total = player.clanCareer.*total;
    member.info.playerId = player.account.playerId;
    member.role = role;
    player.clan = &clan;
    ++player.membershipVersion;
    ++player.account.clanParticipationCount;
    // Cleared before TellInvited below, so he isn't told again of an invite to the clan that he
    // has just entered.
    player.clanInvites.clear();
    Quests::Fill(player); // some are only for who knows clans
    Progress::Count(player, Game::QuestCounter::Type::ClanJoined);
    clan.Changed(&player);
    TellInvited(clan);
}

void Clans::SetRole(ServedTown& server, ClanMember& member, ClanMemberRole role) {
    // Any role but Leader and Advanced is reported as a demotion. Enter therefore sets the role of
    // a newcomer itself and doesn't come here.
    member.role = role;
    Inbox::Send(server.Player(member.info.playerId), InboxType::Note,
                {.id = role == ClanMemberRole::Leader     ? "clan-leader"
                       : role == ClanMemberRole::Advanced ? "clan-promoted"
                                                          : "clan-demoted"});
}

void Clans::Leave(ServedPlayer& player) {
    const Competitions::AtOnce changing(player.server);
    ServedClan& clan = *player.clan;
    // Must come while he is still in the list: a mission that finishes during this last count then
    // treats him as a member, and what changes in his entry is still in the copy kept as
    // clanCareer.
    clan.EndWorkOf(player);
    Ends::LeaveClanPass(player);
    std::vector<ClanMember>& members = clan.clan.clanInfo.members;
    player.clanCareer = *clan.Member(player.account.playerId);
    const bool wasLeader = player.clanCareer.role == ClanMemberRole::Leader;
    std::erase_if(members, [&](const ClanMember& member) { return member.info.playerId == player.account.playerId; });
    // The highest of them, and who was there first; people of the town only among themselves.
    const auto rank = [&](const ClanMember& member) {
        // False sorts before true, so a player who is no inhabitant comes first even as a Rookie,
        // before an inhabitant who is Advanced. Among equals min_element takes the first in the
        // list.
        return std::pair(player.server.Player(member.info.playerId).isInhabitant, member.role);
    };
    if (wasLeader && !members.empty())
        SetRole(player.server, *std::ranges::min_element(members, {}, rank), ClanMemberRole::Leader);
    // Remembered here, as the others are told of the sale only at the end, when it is known that
    // the clan goes on.
    const bool hasAskedForSale = clan.saleRequesters.erase(player.account.playerId) > 0;
    player.clan = nullptr;
    Goods::TakeOffWhatHeLacks(player);
    ++player.membershipVersion;
    player.leftClanAt = player.server.Now();
    // Dissolve destroys the clan, so nothing below may run after it.
    if (members.empty()) {
        Dissolve(clan);
        return;
    }
    clan.Changed();
    TellInvited(clan);
    if (hasAskedForSale)
        clan.TellSale();
}

ServedClan& Clans::Found(ServedPlayer& leader, ClanInfo info) {
    ServedTown& server = leader.server;
    // The clan lies on the heap behind its unique_ptr, so this reference stays valid when the list
    // of clans grows.
    ServedClan& clan = *server.Clans().emplace_back(std::make_unique<ServedClan>(server));
    clan.clan.clanInfo = std::move(info);
    // Set after the move, so an id that came with info is replaced.
    clan.clan.clanInfo.clanId = server.NewId("clan");
    clan.clan.missionSlotsCount = 1;
    clan.AddPlaces();
    Enter(clan, leader, ClanMemberRole::Leader);
    return clan;
}

ServedClan& Clans::Found(ServedPlayer& leader, std::string_view name, std::string_view tag) {
    ClanInfo info;
    info.name = name;
    info.tag = tag;
    info.country = leader.account.countryCode;
    // The count of clans before this one picks the icon: with 5 clans and 4 icons it is the one at
    // index 1.
    if (const auto& free = ClansConfig::Instance().freeClanIcons; !free.empty())
        info.iconId = free[leader.server.Clans().size() % free.size()]; // so that they are told apart
    info.flagId = ClansConfig::Instance().emptyClanFlag;
    return Found(leader, std::move(info));
}
