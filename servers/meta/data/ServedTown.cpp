/*
 * Looks up players, clans, squads and matches in the town's own containers and hands out pointers
 * or references into them, not copies. A search without a hit gives null, except Player, which
 * throws. Find, Player and the non-const Players set mayHaveChanged on whomever they hand out,
 * since the caller may change him from then on.
 */
#include "servers/meta/data/ServedTown.h"

#include "config/patch/DataUpdateManager.h"
#include "engine/reflect/Reflect.h"
#include "engine/world/Time.h"
#include "meta/messages/AccountSnapshot.h"
#include "servers/Ticket.h"
#include "servers/meta/data/ServedClan.h"
#include "servers/meta/data/ServedPlayer.h"

#include <algorithm>
#include <stdexcept>
#include <string>
#include <vector>

using namespace Meta;

// haveTablesChanged is left out of the reflected fields: it tells only whether the tables have
// changed since they were kept, and a new calendar starts with true.
REFLECT(ServedCalendar::Table, Engine::NoBase, FIELD(competition), FIELD(players), FIELD(clans))
REFLECT(ServedCalendar::Planned, Engine::NoBase, FIELD(entryId), FIELD(type), FIELD(record))
REFLECT(ServedCalendar, Engine::NoBase, FIELD(competitions), FIELD(planned), FIELD(tables), FIELD(livedUntil))

MatchSession ServedMatch::SessionFor(const ServedPlayer& player) const {
    // The match's session is shared by its players, so the ticket goes into a copy. It is made
    // from his id and the shared playerSessionId; an empty one stays empty.
    MatchSession own = session;
    if (!session.playerSessionId.empty())
        own.playerSessionId = TicketFor(player.account.playerId, session.playerSessionId);
    return own;
}

bool ServedMatch::Has(std::string_view playerId) const {
    // Whoever is only in left still counts, as a bot merely stands in for him; being in done ends
    // it.
    return std::ranges::count(info.players, playerId, &MatchInfo::Player::playerId) > 0 &&
           !done.contains(std::string(playerId));
}

// Defined here because destroying the unique_ptrs in _clans needs the complete ServedClan, which
// the header only declares.
ServedTown::~ServedTown() = default;

double ServedTown::Now() const {
    return Engine::Time::UtcNow() + _ahead;
}

std::list<ServedPlayer>& ServedTown::Players() {
    for (ServedPlayer& player : _players)
        player.mayHaveChanged = true;
    return _players;
}

ServedPlayer* ServedTown::Find(std::string_view id) {
    const auto found =
        std::ranges::find_if(_players, [&](const ServedPlayer& player) { return player.account.playerId == id; });
    if (found == _players.end())
        return nullptr;
    found->mayHaveChanged = true;
    return &*found;
}

ServedPlayer& ServedTown::Player(std::string_view nameOrId) {
    if (ServedPlayer* player = Find(nameOrId))
        return *player;
    const auto isMeant = [nameOrId](const ServedPlayer& player) {
        return nameOrId.empty() ? !player.devices.empty() : player.account.name == nameOrId;
    };
    // Ids go before names. This second search goes through Players(), so looking somebody up by
    // name, or by nothing, marks everybody as changed.
    const auto found = std::ranges::find_if(Players(), isMeant);
    if (found == _players.end())
        throw std::logic_error("The server knows no player " + std::string(nameOrId));
    return *found;
}

void ServedTown::Renew(AccountInfo& kept) const {
    // Searches the list directly instead of calling Find, so that refreshing a kept copy doesn't
    // mark the player as changed.
    const auto found = std::ranges::find(
        _players, kept.playerId, [](const auto& player) -> const std::string& { return player.account.playerId; });
    if (found != _players.end())
        kept = found->Info();
}

void ServedTown::Renew(ClanPreviewInfo& kept) {
    if (const ServedClan* clan = FindClan(kept.clanId))
        kept = clan->Preview();
}

ServedClan* ServedTown::FindClan(const std::string& id) {
    for (const auto& clan : _clans)
        if (clan->clan.clanInfo.clanId == id)
            return clan.get();
    return nullptr;
}

ServedGroup* ServedTown::FindGroup(const std::string& id) {
    const auto found = _groups.find(id);
    return found == _groups.end() ? nullptr : &found->second;
}

std::vector<ServedPlayer*> ServedTown::SquadOf(ServedPlayer& player) {
    const ServedGroup* group = FindGroup(player.groupId);
    if (!group)
        return {&player};
    // Follows the order of members, so the leader stays first. A member whom the server doesn't
    // know makes Player throw.
    std::vector<ServedPlayer*> squad;
    for (const ServedGroup::Member& member : group->members)
        squad.push_back(&Player(member.id));
    return squad;
}

ServedMatch* ServedTown::MatchOf(const ServedPlayer& player) {
    const auto found =
        std::ranges::find_if(_matches, [&](const ServedMatch& match) { return match.Has(player.account.playerId); });
    return found == _matches.end() ? nullptr : &*found;
}

DataPatch ServedTown::NewestPatch() const {
    const auto& shipped = Game::DataUpdateManager::dataPatch();
    return configuration.data.empty() ? DataPatch{.sha1 = shipped.ShippedSha1(), .data = shipped.Create()}
                                      : configuration;
}
