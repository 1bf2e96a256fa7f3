/*
 * Picks inhabitants to fill a match and books its outcome for them afterwards. The choice narrows
 * one list of pointers to the server's players: who is free, who isn't far too strong, who is
 * nearest in rating, and of these a random few. The booking changes the inhabitant's account and
 * his competition points.
 */
#include "servers/meta/operations/Opponents.h"

#include "meta/messages/AccountSnapshot.h"
#include "servers/meta/data/ServedClan.h"
#include "servers/meta/data/ServedPlayer.h"
#include "servers/meta/data/ServedTown.h"
#include "servers/meta/operations/Goods.h"
#include "servers/meta/operations/Standings.h"

#include <algorithm>
#include <cstdlib>
#include <vector>

using namespace Meta;

// Needs at least one person, for the server and for the average. Returns fewer than count when too
// few are free or fit.
std::vector<ServedPlayer*> Inhabitants::FindForMatch(const std::vector<ServedPlayer*>& people, std::size_t count) {
    ServedTown& server = people.front()->server;
    std::uint32_t ratings = 0;
    for (const ServedPlayer* player : people)
        ratings += player->account.rating;
    const auto rating = static_cast<int>(ratings / people.size());
    std::vector<ServedPlayer*> free;
    for (ServedPlayer& player : server.Players())
        if (player.isInhabitant && player.groupId.empty() && !server.MatchOf(player))
            free.push_back(&player);
    // Nobody likes to fight his own clan, unless all others are much better or worse.
    const auto isOfTheirClan = [&](const ServedPlayer* inhabitant) {
        return inhabitant->clan && std::ranges::any_of(people, [&](const ServedPlayer* player) {
                   return !player->isInhabitant && player->clan == inhabitant->clan;
               });
    };
    const auto distance = [&](const ServedPlayer* player) {
        constexpr int forClan = 400;
        return std::abs(static_cast<int>(player->account.rating) - rating) + (isOfTheirClan(player) ? forClan : 0);
    };
    // When those of their strength are all in matches, a beginner would otherwise meet the masters. These have to take
    // whoever is there.
    std::erase_if(free, [&](const ServedPlayer* player) {
        // Only the stronger are dropped, and the 400 for a clan count here too. At an average of
        // 1000 the limit is 500: a stranger of 1400 stays, a clan mate of 1200 is at 600 and goes.
        return static_cast<int>(player->account.rating) > rating && distance(player) > std::max(500, rating / 2);
    });
    std::ranges::sort(free, {}, distance);
    // Not the same ones each time.
    free.resize(std::min(free.size(), count + count / 2));
    // For 5 places the nearest 7 are left and chance removes two; for one place nothing is left to
    // chance.
    while (free.size() > count)
        free.erase(free.begin() + server.random.Range(0, static_cast<int>(free.size())));
    return free;
}

// Kills mustn't be negative, as the casts would make them huge. With 4 kills and a win he gets 40
// experience and 30 points in each competition, rated or not.
void Inhabitants::HasPlayed(ServedPlayer& inhabitant, int kills, bool hasWon, bool isRated) {
    Account& account = inhabitant.account;
    ++account.matchesCount;
    account.winsCount += hasWon;
    account.totalKills += static_cast<std::uint32_t>(kills);
    account.experience += static_cast<std::uint32_t>(10 * kills);
    if (isRated)
        Goods::ChangeRating(account, hasWon);
    for (const CompetitionType type : {CompetitionType::Event, CompetitionType::Clan})
        Competitions::AddPoints(inhabitant, type, static_cast<std::uint32_t>(5 * kills) + (hasWon ? 10 : 0));
}
