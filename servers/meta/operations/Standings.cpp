/*
 * Turns what players gather in the running competitions into rankings, places and messages. Points
 * are kept with the player under the id of the competition, with a share for each clan he brought
 * them to; totals of clans, places and tables are worked out from these when asked for. Points go
 * in through Bring, which holds an AtOnce around the change: it notes the standings before, ranks
 * again afterwards and tells those for whom something differs. An AtOnce further out takes this
 * over for all changes within it.
 */
#include "servers/meta/operations/Standings.h"

#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/CompetitionMessages.h"
#include "progression/competitions/CompetitionData.h"
#include "progression/schedule/ScheduleConfig.h"
#include "servers/meta/data/Contains.h"
#include "servers/meta/data/ServedClan.h"
#include "servers/meta/data/ServedPlayer.h"
#include "servers/meta/data/ServedTown.h"
#include "servers/meta/operations/Days.h"
#include "servers/meta/operations/Goods.h"
#include "servers/meta/operations/QuestCounts.h"

#include <algorithm>
#include <functional>
#include <map>
#include <ranges>
#include <string>
#include <utility>
#include <vector>

using namespace Meta;
using Game::AbstractCompetitionData;

namespace {

std::uint32_t PointsOf(const ServedPlayer& player, const AbstractCompetitionData& data) {
    const auto found = player.competitions.find(data.id);
    return found == player.competitions.end() ? 0 : found->second.points;
}

// Adds up over everybody in the town, not over the members: what somebody brought before he left
// the clan still counts for it, and what he brought to another one doesn't come along.
std::uint64_t PointsOf(const ServedClan& clan, const AbstractCompetitionData& data) {
    std::uint64_t points = 0;
    for (const ServedPlayer& player : std::as_const(clan.server).Players())
        points += Competitions::PointsFor(player, clan.clan.clanInfo.clanId, data);
    return points;
}

// The best first. Equals keep their order, whatever the others do.
template <class T, class Points>
std::vector<const T*> Ranked(std::vector<const T*> all, Points points) {
    // A multimap keeps equal keys in the order in which they came in: A with 5, B with 9 and C
    // with 5 become B, A, C. It also asks for the points of each entry just once, which for a clan
    // means a walk over all players.
    std::multimap<std::uint64_t, const T*, std::greater<>> byPoints;
    for (const T* one : all)
        byPoints.emplace(points(*one), one);
    std::ranges::copy(byPoints | std::views::values, all.begin());
    return all;
}

template <class Points>
std::vector<const ServedPlayer*> RankedPlayers(const ServedTown& server, Points points) {
    std::vector<const ServedPlayer*> all;
    for (const ServedPlayer& player : server.Players())
        all.push_back(&player);
    return Ranked(std::move(all), points);
}

// Whoever has no points yet has no place.
template <class T>
std::vector<const T*> WithPoints(std::vector<const T*> ranked, const AbstractCompetitionData& data) {
    // A binary search, which needs everybody with points to stand before everybody without. That
    // holds because the list was ranked by the same points, highest first.
    const auto rest = std::ranges::partition_point(ranked, [&](const T* one) { return PointsOf(*one, data) > 0; });
    ranked.erase(rest, ranked.end());
    return ranked;
}

std::vector<const ServedPlayer*> RankedCompetitors(const ServedTown& server, const AbstractCompetitionData& data) {
    return WithPoints(RankedPlayers(server, [&](const ServedPlayer& player) { return PointsOf(player, data); }), data);
}

std::vector<const ServedClan*> RankedClans(ServedTown& server, const AbstractCompetitionData& data) {
    std::vector<const ServedClan*> all;
    for (const auto& clan : server.Clans())
        all.push_back(clan.get());
    return WithPoints(Ranked(std::move(all), [&](const ServedClan& clan) { return PointsOf(clan, data); }), data);
}

// Those who have points in a competition, the best first.
struct Ranking {
    Ranking(ServedTown& server, const AbstractCompetitionData& data) {
        if (data.participantType == ParticipantType::Clan)
            clans = RankedClans(server, data);
        else
            players = RankedCompetitors(server, data);
    }

    std::vector<const ServedPlayer*> players;
    std::vector<const ServedClan*> clans;
};

CompetitionState StateOf(const ServedPlayer& player, const AbstractCompetitionData& data, const Ranking& ranking) {
    const auto known = player.competitions.find(data.id);
    const ServedPlayer::Competition own =
        known == player.competitions.end() ? ServedPlayer::Competition() : known->second;
    CompetitionState state;
    state.competitionId = data.CompetitionDataId();
    const bool isOfClans = data.participantType == ParticipantType::Clan;
    // In a competition of clans the points and the place are those of his clan, and both are 0
    // without one. The claimed milestones are his own in either case.
    state.points = isOfClans ? static_cast<std::uint32_t>(player.clan ? PointsOf(*player.clan, data) : 0) : own.points;
    state.position = isOfClans ? Competitions::PlaceOf<ServedClan>(player.clan, ranking.clans)
                               : Competitions::PlaceOf<ServedPlayer>(&player, ranking.players);
    for (const AbstractCompetitionData::Milestone& milestone : data.rewards.milestones) {
        const auto id = static_cast<std::uint8_t>(milestone.id);
        const bool isClaimed = Contains(own.claimedMilestones, id);
        if (isClaimed)
            state.claimedMilestoneIds.push_back(id);
        // What has been claimed stays completed even if the points have dropped, as they do for
        // who leaves his clan. With a threshold of 100, claimed at 120 points, he has 0 without a
        // clan, and the milestone is still in both lists.
        if (isClaimed || static_cast<int>(state.points) >= milestone.reward.threshold)
            state.completedMilestoneIds.push_back(id);
    }
    return state;
}

void Tell(ServedPlayer& player, const AbstractCompetitionData& data, const Ranking& ranking) {
    if (!player.IsOnline())
        return;
    CompetitionStateChangedEvent event;
    event.state = StateOf(player, data, ranking);
    player.server.Push(player, event);
}

void Bring(ServedPlayer& player, const AbstractCompetitionData& data, std::uint32_t points) {
    const bool isOfClans = data.participantType == ParticipantType::Clan;
    if (isOfClans && !player.clan)
        return;
    // Has to be made before the points are added, since it notes the standings from before.
    const Competitions::AtOnce telling(player.server);
    ServedPlayer::Competition& own = player.competitions[data.id];
    // His own sum goes up in competitions of clans too and isn't split when he changes clans: 30
    // for one clan and 20 for the next give him 50, and the clans 30 and 20.
    own.points += points;
    if (isOfClans)
        Goods::Of(own.clans, player.clan->clan.clanInfo.clanId).points += points;
}

} // namespace

void Progress::CountEarned(ServedPlayer& player, Currency currency, std::uint32_t amount) {
    Count(player, Game::QuestCounter::Type::TotalCurrencyEarned, static_cast<int>(amount),
          [currency](const Game::QuestCounter& counter) {
              return counter.totalCurrencyEarnedModifier.priceType == currency;
          });
    using Type = AbstractCompetitionData::PointSource::Type;
    // Each source with this currency pays for itself, and the fraction is cut off each time: with
    // a coefficient of 0.5, an amount of 15 brings 7, and two amounts of 1 bring nothing where one
    // of 2 would bring 1.
    for (const AbstractCompetitionData* data : Competitions::Running(player.server))
        for (const AbstractCompetitionData::PointSource& source : data->pointSources)
            if (source.type == Type::Currency && source.currency == currency)
                Bring(player, *data, static_cast<std::uint32_t>(static_cast<float>(amount) * source.coefficient));
}

bool Competitions::IsRunning(const ServedTown& server, const AbstractCompetitionData* data) {
    // Compares addresses, not ids, so it needs the record that the calendar finds. Null counts as
    // not running.
    return data && Contains(Competitions::Running(server), data);
}

// What he has brought to a clan.
std::uint32_t Competitions::PointsFor(const ServedPlayer& player, const std::string& clanId,
                                      const AbstractCompetitionData& data) {
    const auto found = player.competitions.find(data.id);
    if (found != player.competitions.end())
        for (const ServedPlayer::Competition::ForClan& clan : found->second.clans)
            if (clan.id == clanId)
                return clan.points;
    return 0;
}

CompetitionState Competitions::StateOf(const ServedPlayer& player, const AbstractCompetitionData& data) {
    // Builds a whole ranking for this one player, so whoever needs many states should build it
    // once and share it, as AtOnce does.
    return ::StateOf(player, data, Ranking(player.server, data));
}

// The place is the size of the list before the entry is added, plus one, which agrees with
// PlaceOf: equals get different places.
ServedCalendar::Table Competitions::TableOf(ServedTown& server, const AbstractCompetitionData& data) {
    ServedCalendar::Table table{.competition = data.id};
    if (data.participantType == ParticipantType::Clan)
        for (const ServedClan* clan : RankedClans(server, data))
            table.clans.push_back(
                {static_cast<std::uint32_t>(table.clans.size() + 1), PointsOf(*clan, data), clan->Preview()});
    else
        for (const ServedPlayer* player : RankedCompetitors(server, data))
            table.players.push_back(
                {static_cast<std::uint32_t>(table.players.size() + 1), PointsOf(*player, data), player->Info()});
    return table;
}

std::vector<const ServedPlayer*> Competitions::ByRating(const ServedTown& server) {
    return RankedPlayers(server, [](const ServedPlayer& player) { return player.account.rating; });
}

void Competitions::AddPoints(ServedPlayer& player, CompetitionType type, std::uint32_t points) {
    for (const AbstractCompetitionData* data : Competitions::Running(player.server))
        if (data->GetCompetitionType() == type)
            Bring(player, *data, points);
}

std::vector<CompetitionReward> Competitions::PayCompetitors(ServedPlayer& player, CompetitionType type,
                                                            std::uint32_t forMatch, std::uint32_t forPlace) {
    std::vector<Meta::CompetitionReward> rewards;
    const auto points = [&](std::uint32_t amount) {
        Meta::KitReward reward;
        reward.type = Meta::KitRewardType::CompetitionPoints;
        reward.competitionType = type;
        reward.amount = amount;
        return reward;
    };
    for (const AbstractCompetitionData* data : Competitions::Running(player.server))
        if (data->GetCompetitionType() == type)
            rewards.push_back({data->CompetitionDataId(), points(forMatch), points(forPlace)});
    // Added as one sum, while the rewards list both parts: 10 for the match and 5 for the place
    // are told as two amounts but change the standings once, by 15.
    AddPoints(player, type, forMatch + forPlace);
    return rewards;
}

Competitions::AtOnce::AtOnce(ServedTown& server)
    : _server(server), _isWithinAnother(std::exchange(server.areStandingsToldLater, true)) {
    // Only the outermost one finds the flag unset. Those within it note nothing and tell nothing,
    // so a player hears once of the sum of all changes.
    if (_isWithinAnother)
        return;
    for (const AbstractCompetitionData* data : Running(server)) {
        const Ranking ranking(server, *data);
        for (const ServedPlayer& player : std::as_const(server).Players())
            if (player.IsOnline()) {
                const CompetitionState state = ::StateOf(player, *data, ranking);
                // Keeps a reference to the player, so he mustn't be removed from the town before
                // the destructor has run.
                _before.push_back({player, data, state.points, state.position});
            }
    }
}

Competitions::AtOnce::~AtOnce() {
    if (_isWithinAnother)
        return;
    _server.areStandingsToldLater = false;
    std::map<const AbstractCompetitionData*, Ranking> rankings;
    for (const Standing& before : _before) {
        // Ranks a competition again when it first comes up and shares that ranking with the rest
        // of its players, as try_emplace builds nothing for a key that is there.
        const Ranking& ranking = rankings.try_emplace(before.competition, _server, *before.competition).first->second;
        const CompetitionState state = ::StateOf(before.player, *before.competition, ranking);
        // With A at 10 points and B at 8, 5 more for B tell B of 13 points and place 1, and A of
        // place 2 though his 10 points are the same.
        if (state.points != before.points || state.position != before.place)
            Tell(*_server.Find(before.player.account.playerId), *before.competition, ranking);
    }
}

std::vector<const AbstractCompetitionData*> Competitions::Running(const ServedTown& server) {
    std::vector<const AbstractCompetitionData*> running;
    for (const Account::ScheduleEntry& run : server.calendar.competitions)
        if (const auto* data = dynamic_cast<const AbstractCompetitionData*>(Calendar::FindRecord(server, run.entryId)))
            running.push_back(data);
    return running;
}

void Competitions::TellOfNew(ServedTown& server, const ServedRuns& known) {
    for (const Account::ScheduleEntry& run : server.calendar.competitions) {
        const auto* data = dynamic_cast<const AbstractCompetitionData*>(Calendar::FindRecord(server, run.entryId));
        // The start counts as well as the entry: the same competition run again at a later time is
        // new.
        const bool isKnown = std::ranges::any_of(known, [&](const Account::ScheduleEntry& other) {
            return other.entryId == run.entryId && other.startTimestamp == run.startTimestamp;
        });
        if (!data || isKnown)
            continue;
        const Ranking ranking(server, *data);
        for (ServedPlayer& player : server.Players())
            Tell(player, *data, ranking);
    }
}

void Competitions::WriteTable(ServedTown& server, const AbstractCompetitionData& data) {
    ServedCalendar::Table table = TableOf(server, data);
    // Has to come before the erasing, or a run in which nobody had points would wipe out the last
    // results.
    if (table.players.empty() && table.clans.empty())
        return;
    std::erase_if(server.calendar.tables, [&](const auto& other) { return other.competition == data.id; });
    server.calendar.tables.push_back(std::move(table));
    server.calendar.haveTablesChanged = true;
}
