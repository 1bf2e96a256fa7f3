/*
 * Counts what players earn in competitions, ranks players or clans by it, answers requests for
 * leaderboards and claims, and pays out when a run ends. Points live in each player's
 * competitions, by competition id, with the share brought to each clan inside; live standings are
 * sorted afresh from them. Points come in through AddPoints, where an AtOnce compares places
 * before and after and tells the online players whose standing moved. At the end the order
 * matters: the table is written first, prizes are paid by it, and then the players' points are
 * erased. KeepPrizes has a first half that runs under the old configuration and a second that runs
 * under the new one.
 */
#include "config/ids/IdExtensions.h"
#include "content/CountryCodes.h"
#include "content/look/CompetitionUISettings.h"
#include "meta/messages/CompetitionMessages.h"
#include "meta/messages/LeaderboardMessages.h"
#include "progression/competitions/CompetitionData.h"
#include "progression/schedule/ScheduleConfig.h"
#include "servers/meta/Clans.h"
#include "servers/meta/Competitions.h"
#include "servers/meta/Ends.h"
#include "servers/meta/Goods.h"
#include "servers/meta/Handlers.h"
#include "servers/meta/Progress.h"

#include <algorithm>
#include <functional>
#include <map>
#include <ranges>

using namespace Meta;
using Game::AbstractCompetitionData;

namespace {

// A null record counts as not running, so the result of a lookup by id can be passed in unchecked.
bool IsRunning(const AccountServer& server, const AbstractCompetitionData* data) {
    return data && Contains(Competitions::Running(server), data);
}

// Someone without an entry has 0 points; reading creates no entry for him.
std::uint32_t PointsOf(const ServedPlayer& player, const AbstractCompetitionData& data) {
    const auto found = player.competitions.find(data.id);
    return found == player.competitions.end() ? 0 : found->second.points;
}

// What he has brought to a clan.
std::uint32_t PointsFor(const ServedPlayer& player, const std::string& clanId, const AbstractCompetitionData& data) {
    const auto found = player.competitions.find(data.id);
    if (found != player.competitions.end())
        for (const ServedPlayer::Competition::ForClan& clan : found->second.clans)
            if (clan.id == clanId)
                return clan.points;
    return 0;
}

// Goes through the players of the whole server, not just the clan's members, so what somebody
// brought stays with the clan after he leaves. If he brought 30 to one clan and then 20 to
// another, they keep 30 and 20 of his 50.
std::uint64_t PointsOf(const ServedClan& clan, const AbstractCompetitionData& data) {
    std::uint64_t points = 0;
    for (const ServedPlayer& player : std::as_const(clan.server).Players())
        points += PointsFor(player, clan.clan.clanInfo.clanId, data);
    return points;
}

// The best first. Equals keep their order, whatever the others do.
template <class T, class Points>
std::vector<const T*> Ranked(std::vector<const T*> all, Points points) {
    // A multimap keeps equal keys in the order they were put in, which gives the promised
    // stability, and it asks for the points of each element once, which matters for clans, whose
    // sum is costly. Points 5, 9, 5 come out as 9, the first 5, the second 5.
    std::multimap<std::uint64_t, const T*, std::greater<>> byPoints;
    for (const T* one : all)
        byPoints.emplace(points(*one), one);
    std::ranges::copy(byPoints | std::views::values, all.begin());
    return all;
}

template <class Points>
std::vector<const ServedPlayer*> RankedPlayers(const AccountServer& server, Points points) {
    // Pointers, not copies: PlaceOf later looks for a player by his address.
    std::vector<const ServedPlayer*> all;
    for (const ServedPlayer& player : server.Players())
        all.push_back(&player);
    return Ranked(std::move(all), points);
}

// Whoever has no points yet has no place.
template <class T>
std::vector<const T*> WithPoints(std::vector<const T*> ranked, const AbstractCompetitionData& data) {
    // A binary search, so the list must already be sorted by the same PointsOf, highest first.
    // With 9, 5, 0, 0 it stops at the first 0, and the last two are cut off.
    const auto rest = std::ranges::partition_point(ranked, [&](const T* one) { return PointsOf(*one, data) > 0; });
    ranked.erase(rest, ranked.end());
    return ranked;
}

// Ranks and cuts by the same number, as WithPoints needs.
std::vector<const ServedPlayer*> RankedCompetitors(const AccountServer& server, const AbstractCompetitionData& data) {
    return WithPoints(RankedPlayers(server, [&](const ServedPlayer& player) { return PointsOf(player, data); }), data);
}

std::vector<const ServedClan*> RankedClans(AccountServer& server, const AbstractCompetitionData& data) {
    std::vector<const ServedClan*> all;
    for (const auto& clan : server.Clans())
        all.push_back(clan.get());
    return WithPoints(Ranked(std::move(all), [&](const ServedClan& clan) { return PointsOf(clan, data); }), data);
}

// From 1; 0 for who isn't there.
template <class T>
std::uint32_t PlaceOf(const T* one, const std::vector<const T*>& ranked) {
    // A null pointer, such as the clan of a player without one, is found nowhere and so gives 0.
    // The third in the list gives 3.
    const auto found = std::ranges::find(ranked, one);
    return found == ranked.end() ? 0 : static_cast<std::uint32_t>(found - ranked.begin() + 1);
}

// Those who have points in a competition, the best first.
struct Ranking {
    // Fills the list that fits the participant type; the other stays empty. Readers have to choose
    // by the same type.
    Ranking(AccountServer& server, const AbstractCompetitionData& data) {
        if (data.participantType == ParticipantType::Clan)
            clans = RankedClans(server, data);
        else
            players = RankedCompetitors(server, data);
    }

    std::vector<const ServedPlayer*> players;
    std::vector<const ServedClan*> clans;
};

// Takes a ready ranking so that many players can share one sorting. In a competition of clans,
// points and place are those of the player's present clan, while claimed milestones are always his
// own.
CompetitionState StateOf(const ServedPlayer& player, const AbstractCompetitionData& data, const Ranking& ranking) {
    const auto known = player.competitions.find(data.id);
    // A copy, or an empty entry if he has none, so that asking for a state changes nothing.
    const ServedPlayer::Competition own =
        known == player.competitions.end() ? ServedPlayer::Competition() : known->second;
    CompetitionState state;
    state.competitionId = data.CompetitionDataId();
    const bool isOfClans = data.participantType == ParticipantType::Clan;
    // Without a clan he has 0 points here, whatever he brought to earlier ones.
    state.points = isOfClans ? static_cast<std::uint32_t>(player.clan ? PointsOf(*player.clan, data) : 0) : own.points;
    state.position =
        isOfClans ? PlaceOf<ServedClan>(player.clan, ranking.clans) : PlaceOf<ServedPlayer>(&player, ranking.players);
    for (const AbstractCompetitionData::Milestone& milestone : data.rewards.milestones) {
        const auto id = static_cast<std::uint8_t>(milestone.id);
        const bool isClaimed = Contains(own.claimedMilestones, id);
        if (isClaimed)
            state.claimedMilestoneIds.push_back(id);
        // A claimed milestone stays completed even if the points are now below its threshold. That
        // can happen with clans: he claims one at 100 while his clan has 120, then moves to a clan
        // with 40.
        if (isClaimed || static_cast<int>(state.points) >= milestone.reward.threshold)
            state.completedMilestoneIds.push_back(id);
    }
    return state;
}

// Sorts everybody for a single answer. In loops over players, build one Ranking and use the other
// overload.
CompetitionState StateOf(const ServedPlayer& player, const AbstractCompetitionData& data) {
    return StateOf(player, data, Ranking(player.server, data));
}

// Leaves before the ranking is built if he is offline, since sorting is the costly part. The state
// is computed now, so call it after the points have changed.
void Tell(ServedPlayer& player, const AbstractCompetitionData& data) {
    if (!player.IsOnline())
        return;
    CompetitionStateChangedEvent event;
    event.state = StateOf(player, data);
    player.server.Push(player, event);
}

// In a competition of clans, a player without a clan earns nothing and gets no entry.
void AddPoints(ServedPlayer& player, const AbstractCompetitionData& data, std::uint32_t points) {
    const bool isOfClans = data.participantType == ParticipantType::Clan;
    if (isOfClans && !player.clan)
        return;
    // Must stand before the first change: its constructor notes the old places, and its destructor
    // compares them after both sums below have grown. Within an outer AtOnce it does nothing, and
    // the outer one tells.
    const Competitions::AtOnce telling(player.server);
    ServedPlayer::Competition& own = player.competitions[data.id];
    // His total over all clans; the share of his present clan is counted beside it. Both must grow
    // together.
    own.points += points;
    if (isOfClans)
        Goods::Of(own.clans, player.clan->clan.clanInfo.clanId).points += points;
}

// Ranks are the size of the list before the row is added, plus one, so they run 1, 2, 3 without
// gaps, and equals get different ranks. The rows carry their own points and ranks, so a table can
// outlive the points it was made from.
ServedCalendar::Table TableOf(AccountServer& server, const AbstractCompetitionData& data) {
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

void GetLeaderboard(ServedPlayer& player, const GetCompetitionLeaderboardRequest& request,
                    GetCompetitionLeaderboardRequest::Response& response) {
    const AbstractCompetitionData* data = Game::CompetitionDataIdExtensions::GetData(request.competitionId);
    const bool isHallOfFame = request.leaderboardType == GetCompetitionLeaderboardRequest::LeaderboardType::HallOfFame;
    // The live board needs a running competition. The hall of fame shows ended ones, so it skips
    // this check.
    if (!isHallOfFame && !IsRunning(player.server, data)) {
        response.result = GetCompetitionLeaderboardRequest::ResponseType::CompetitionNotAvailable;
        return;
    }
    // Stays empty if the hall of fame has no table for this competition yet; the answer then has
    // the type and no rows.
    ServedCalendar::Table table;
    if (!isHallOfFame)
        table = TableOf(player.server, *data);
    else if (const auto& all = player.server.calendar.tables;
             std::ranges::count(all, data->id, &ServedCalendar::Table::competition) > 0) {
        table = *std::ranges::find(all, data->id, &ServedCalendar::Table::competition);
        // These are rows of a copy, so the stored table isn't touched. Just the account and clan
        // details go through Renew; ranks and points stay as they were at the end.
        for (PlayerParticipant& row : table.players)
            player.server.Renew(row.accountInfo);
        for (ClanParticipant& row : table.clans)
            player.server.Renew(row.clanPreviewInfo);
    }
    // Tells the client which of the two lists to read.
    response.type = data->participantType;
    response.playerSortedLeaderboard = std::move(table.players);
    response.clanSortedLeaderboard = std::move(table.clans);
}

void AddCompetitions(AccountServer& server) {
    server.On<GetCompetitionLeaderboardRequest>(GetLeaderboard);
    server.On<CheckCompetitionStatesRequest>([](ServedPlayer& player, const auto&, auto& response) {
        // Comes first, so that the finished runs and the states below are read after the refresh.
        Progress::Refresh(player);
        response.competitionFinishedEvents = player.finishedCompetitions;
        for (const AbstractCompetitionData* data : Competitions::Running(player.server))
            response.competitionStateChangedEvents.push_back(StateOf(player, *data));
    });
    server.On<ClaimCompetitionMilestoneRewardRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        using enum ClaimCompetitionMilestoneRewardRequest::ResponseType;
        const AbstractCompetitionData* data = Game::CompetitionDataIdExtensions::GetData(request.competitionId);
        if (!IsRunning(player.server, data)) {
            response.result = CompetitionNotAvailable;
            return;
        }
        const auto& milestones = data->rewards.milestones;
        const auto milestone =
            std::ranges::find(milestones, request.milestoneId, &AbstractCompetitionData::Milestone::id);
        // The completed ids include those already claimed, so the last check is what stops a
        // second claim of the same milestone.
        if (milestone == milestones.end() ||
            !Contains(StateOf(player, *data).completedMilestoneIds, request.milestoneId) ||
            Contains(player.competitions[data->id].claimedMilestones, request.milestoneId)) {
            response.result = MilestoneRewardCannotBeClaimed;
            return;
        }
        // Marked before the state is built below, so that the answer already shows it as claimed.
        player.competitions[data->id].claimedMilestones.push_back(request.milestoneId);
        Goods::Reward(player, {milestone->reward}, response);
        response.competitionStateChanged = StateOf(player, *data);
    });
    server.On<ClaimCompetitionRewardRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        using enum ClaimCompetitionRewardRequest::ResponseType;
        const AbstractCompetitionData* data = Game::CompetitionDataIdExtensions::GetData(request.competitionId);
        // Of several runs, the one that he was told of.
        const auto finished = std::ranges::find_if(player.finishedCompetitions, [&](const CompetitionFinished& run) {
            return run.competitionId == request.competitionId && run.scheduleVersion == request.scheduleVersion;
        });
        // The place he names must be the one on record, else nothing is erased and he can still
        // ask with the right one.
        if (finished == player.finishedCompetitions.end())
            response.result = CompetitionNotAvailable;
        else if (finished->position != request.position)
            response.result = CompetitionRewardCannotBeClaimed;
        else {
            // Taken off the list before the reward is given, so the same run can't be claimed
            // twice. The iterator is dead from here on, which is why the reward goes by the
            // requested position, equal to the recorded one by the check above.
            player.finishedCompetitions.erase(finished);
            const Game::Reward* reward = data->rewards.GetReward(request.position); // none for a place too far down
            Goods::Reward(player, reward ? Dues{*reward} : Dues(), response);
        }
    });
}

// The message depends on the place.
InboxMessage::Type MessageFor(const AbstractCompetitionData& data, std::uint32_t position) {
    // The first entry that fits wins, so their order matters: narrow ones have to come before wide
    // ones. With limits 3 and 10 and then one without a limit, place 2 takes the first, 7 the
    // second and 40 the third.
    const auto& types = data.rewards.inboxMessageTypes;
    const auto type = std::ranges::find_if(types, [&](const AbstractCompetitionData::InboxMessageType& other) {
        return !other.useMaxPosition || position <= static_cast<std::uint32_t>(other.maxPosition);
    });
    return type == types.end() ? InboxMessage::Type::CompetitionFinished : static_cast<InboxMessage::Type>(type->type);
}

void AddLeaderboards(AccountServer& server) {
    // Both the board and the single position below sort by this, so they agree on a player's
    // place. Unlike in competitions, nobody is left out for having 0.
    const auto byRating = [](const ServedPlayer& player) {
        return player.account.rating;
    };
    server.On<GetTopLeaderboardRequest>([byRating](ServedPlayer& player, const auto& request, auto& response) {
        for (const ServedPlayer* other : RankedPlayers(player.server, byRating)) {
            const auto add = [other](GetTopLeaderboardRequest::Leaderboard& board) {
                // The rank is counted within the board it's added to: the fifth of the world can
                // be the first of his country.
                board.players.push_back({static_cast<std::uint32_t>(board.players.size() + 1), other->Info()});
            };
            add(response.globalLeaderboard);
            if (Game::CountryCodes::IsSame(other->account.countryCode, request.countryCode))
                add(response.countryLeaderboard);
        }
    });
    // For a competition of clans, the position is that of his clan, as StateOf gives it.
    server.On<GetTopPositionRequest>([byRating](ServedPlayer& player, const auto& request, auto& response) {
        if (request.leaderboardType == GetTopPositionRequest::LeaderboardType::Rating)
            response.position = PlaceOf<ServedPlayer>(&player, RankedPlayers(player.server, byRating));
        else
            response.position =
                StateOf(player, *Game::CompetitionDataIdExtensions::GetData(request.competitionId)).position;
    });
    // Ids that aren't found are skipped, so the answer can be shorter than the request and its
    // rows don't line up with the ids by index.
    server.On<GetPlayersEventCurrencyRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        for (const std::string& id : request.playerIds)
            if (const ServedPlayer* other = player.server.Find(id))
                response.extendedAccountInfo.push_back({other->Info(), other->account.eventCurrency});
    });
    // Every claim is refused here, whatever was asked.
    server.On<ClaimEventLeaderboardRewardRequest>([](ServedPlayer&, const auto&, auto& response) {
        response.result = ClaimEventLeaderboardRewardRequest::ResponseType::RewardNotAvailable;
    });
}

} // namespace

// If several competitions of this type run at once, each gets the full amount; it isn't split.
// Each also tells of its changes separately, unless the caller holds an AtOnce around the call.
void AccountServer::AddCompetitionPoints(ServedPlayer& player, CompetitionType type, std::uint32_t points) {
    for (const AbstractCompetitionData* data : Competitions::Running(*this))
        if (data->GetCompetitionType() == type)
            AddPoints(player, *data, points);
}

void Progress::CountEarned(ServedPlayer& player, Currency currency, std::uint32_t amount) {
    Count(player, Game::QuestCounter::Type::TotalCurrencyEarned, static_cast<int>(amount),
          [currency](const Game::QuestCounter& counter) {
              return counter.totalCurrencyEarnedModifier.priceType == currency;
          });
    using Type = AbstractCompetitionData::PointSource::Type;
    // Every matching source adds its own points. Fractions are dropped at each payment: 15 at a
    // coefficient of 0.5 bring 7, and two payments of 1 bring nothing.
    for (const AbstractCompetitionData* data : Competitions::Running(player.server))
        for (const AbstractCompetitionData::PointSource& source : data->pointSources)
            if (source.type == Type::Currency && source.currency == currency)
                AddPoints(player, *data, static_cast<std::uint32_t>(static_cast<float>(amount) * source.coefficient));
}

// Lists what a match brings in each running competition of the type, split into the part for the
// match and the part for the place, and pays the sum of both.
std::vector<Meta::CompetitionReward> AccountServer::PayCompetitors(ServedPlayer& player, CompetitionType type,
                                                                   std::uint32_t forMatch, std::uint32_t forPlace) {
    std::vector<Meta::CompetitionReward> rewards;
    const auto points = [&](std::uint32_t amount) {
        Meta::KitReward reward;
        reward.type = Meta::KitRewardType::CompetitionPoints;
        reward.competitionType = type;
        reward.amount = amount;
        return reward;
    };
    for (const AbstractCompetitionData* data : Competitions::Running(*this))
        if (data->GetCompetitionType() == type)
            rewards.push_back({data->CompetitionDataId(), points(forMatch), points(forPlace)});
    // Stands outside the loop because it goes over the running competitions itself. Inside, two of
    // them would each be paid twice.
    AddCompetitionPoints(player, type, forMatch + forPlace);
    return rewards;
}

// The flag on the server makes the outermost one responsible: it finds false and sets true, while
// those built within it find true and stay idle to the end.
Competitions::AtOnce::AtOnce(AccountServer& server)
    : _server(server), _isWithinAnother(std::exchange(server.areStandingsToldLater, true)) {
    if (_isWithinAnother)
        return;
    // One ranking serves all players of a competition. A competition that starts after this moment
    // isn't compared at the end.
    for (const AbstractCompetitionData* data : Running(server)) {
        const Ranking ranking(server, *data);
        for (const ServedPlayer& player : std::as_const(server).Players())
            if (player.IsOnline()) {
                const CompetitionState state = StateOf(player, *data, ranking);
                // Keeps a reference to the player, so he must not be removed from the server while
                // this object lives.
                _before.push_back({player, data, state.points, state.position});
            }
    }
}

Competitions::AtOnce::~AtOnce() {
    if (_isWithinAnother)
        return;
    // Done by the outermost one alone, before anything is told.
    _server.areStandingsToldLater = false;
    std::map<const AbstractCompetitionData*, Ranking> rankings;
    for (const Standing& before : _before) {
        // try_emplace builds a Ranking just for a competition it doesn't have yet, so each is
        // sorted once, after all the changes.
        const Ranking& ranking = rankings.try_emplace(before.competition, _server, *before.competition).first->second;
        const CompetitionState state = StateOf(before.player, *before.competition, ranking);
        // The place counts as well as the points. With A at 50 and B at 40, 20 more for B put him
        // first with 60; A still has 50 but is now second, so both are told.
        if (state.points != before.points || state.position != before.place)
            Tell(*_server.Find(before.player.account.playerId), *before.competition);
    }
}

// Entries whose record is missing or is no competition are left out, so the pointers returned are
// never null.
std::vector<const AbstractCompetitionData*> Competitions::Running(const AccountServer& server) {
    std::vector<const AbstractCompetitionData*> running;
    for (const Account::ScheduleEntry& run : server.calendar.competitions)
        if (const auto* data = dynamic_cast<const AbstractCompetitionData*>(Ends::FindRecord(server, run.entryId)))
            running.push_back(data);
    return running;
}

// The calendar must already hold the new runs, with the earlier ones passed in.
void Competitions::TellOfNew(AccountServer& server, const ServedRuns& known) {
    for (const Account::ScheduleEntry& run : server.calendar.competitions) {
        const auto* data = dynamic_cast<const AbstractCompetitionData*>(Ends::FindRecord(server, run.entryId));
        // A run is known by its id and start together, so a competition that comes round again
        // with another start counts as new.
        const bool isKnown = std::ranges::any_of(known, [&](const Account::ScheduleEntry& other) {
            return other.entryId == run.entryId && other.startTimestamp == run.startTimestamp;
        });
        if (data && !isKnown)
            for (ServedPlayer& player : server.Players())
                Tell(player, *data);
    }
}

void Competitions::WriteTable(AccountServer& server, const AbstractCompetitionData& data) {
    ServedCalendar::Table table = TableOf(server, data);
    if (table.players.empty() && table.clans.empty())
        return;
    // Keeps one table for each competition: the new one takes the place of that of the last run.
    std::erase_if(server.calendar.tables, [&](const auto& other) { return other.competition == data.id; });
    server.calendar.tables.push_back(std::move(table));
    server.calendar.haveTablesChanged = true;
}

namespace {

// One whose reward waits to be fetched.
bool HasReached(const ServedPlayer::Competition& own, const AbstractCompetitionData::Milestone& milestone) {
    // Reaching the threshold exactly is enough: 100 points fetch a milestone at 100.
    return static_cast<int>(own.points) >= milestone.reward.threshold &&
           !Contains(own.claimedMilestones, static_cast<std::uint8_t>(milestone.id));
}

// From now on they count as fetched.
Dues TakeReached(ServedPlayer::Competition& own, const AbstractCompetitionData& data) {
    // Marks each milestone in the same step that collects it, so a second call returns nothing for
    // it.
    Dues reached;
    for (const AbstractCompetitionData::Milestone& milestone : data.rewards.milestones)
        if (HasReached(own, milestone)) {
            own.claimedMilestones.push_back(static_cast<std::uint8_t>(milestone.id));
            reached.emplace_back(milestone.reward);
        }
    return reached;
}

std::string NameKeyOf(const AbstractCompetitionData& data) {
    return Goods::Field<std::string, "_nameLocalizationKey">(data.Look());
}

} // namespace

// WriteTable has to run before this. Without a table, or without points of his own, the player
// gets nothing, not even milestones.
void Competitions::Pay(ServedPlayer& player, const AbstractCompetitionData& data, Ends::Farewell& farewell) {
    ServedPlayer::Competition& own = player.competitions[data.id];
    const std::uint32_t points = own.points;
    const auto table = std::ranges::find(player.server.calendar.tables, data.id, &ServedCalendar::Table::competition);
    if (points == 0 || table == player.server.calendar.tables.end())
        return;
    // Sent before his place is known, so milestones reach also those who don't appear in the
    // table.
    farewell.Mail(InboxMessage::Type::CompetitionMilestoneClaimed, TakeReached(own, data), NameKeyOf(data));
    std::uint32_t position = 0, all = points;
    for (const auto& row : table->players)
        if (row.accountInfo.playerId == player.account.playerId)
            position = row.rank;
    // The rows are sorted by rank, so the first clan he has brought points to is the best, and the
    // check on position keeps later ones out. With 10 points for the clan in place 5 and 3 for the
    // one in place 2, he gets place 2 and that clan's total.
    for (const auto& row : table->clans) // the best place of those for which he has done something
        if (position == 0 && PointsFor(player, row.clanPreviewInfo.clanId, data) > 0) {
            position = row.rank;
            all = static_cast<std::uint32_t>(row.points);
        }
    const Game::Reward* reward = data.rewards.GetReward(static_cast<int>(position));
    // The place is tested first, so somebody without one isn't marked as paid. The exchange sets
    // the mark and lets a second call for the same entry end here.
    if (position == 0 || std::exchange(own.isPaid, true))
        return;
    // With any other strategy he is told of his place even if it brings no reward, and claims it
    // himself. Automatic rewards go straight to the inbox, and a place without one brings no mail.
    if (data.rewards.rewardClaimStrategy != AbstractCompetitionData::Rewards::RewardClaimStrategy::Automatic)
        farewell.Tell(data.CompetitionDataId(), position, all);
    else if (reward)
        farewell.Mail(MessageFor(data, position), {*reward});
}

// Call this while the old configuration is still loaded, and the function it returns once the new
// one is. What the mails need is copied now, since the old records can't be relied on later. The
// player is held by reference and has to outlive the returned function.
std::function<void()> Competitions::KeepPrizes(ServedPlayer& player) {
    // Looks the id up at each call, so the same lambda sees the old configuration now and the new
    // one later.
    const auto find = [](int id) {
        return Game::CompetitionDataIdExtensions::GetData(Data::CompetitionDataId(id));
    };
    // An empty function rather than none, so the caller can call it without a check.
    if (player.isInhabitant) // who fetches nothing
        return [] {
        };
    std::vector<std::function<void()>> kept;
    // Notes a mail that goes out later if the new configuration no longer has the competition.
    const auto keep = [&](int id, InboxMessage::Type type, const Dues& dues, const std::vector<std::string>& bindings) {
        kept.push_back([=, &player] {
            if (!find(id))
                Goods::Mail(player, type, dues, bindings);
        });
    };
    for (const auto& [id, own] : player.competitions)
        if (const AbstractCompetitionData* data = find(id)) {
            // Just noted, not marked as claimed: if the milestone survives the change, he can
            // still fetch it himself.
            std::vector<std::pair<std::uint8_t, Due>> reached;
            for (const AbstractCompetitionData::Milestone& milestone : data->rewards.milestones)
                if (HasReached(own, milestone))
                    reached.emplace_back(static_cast<std::uint8_t>(milestone.id), milestone.reward);
            kept.push_back([=, &player, name = NameKeyOf(*data)] {
                // A milestone is lost if its competition is gone, or if the competition stays
                // without it. If he had reached 1 and 2, and the new configuration has 1 and 3,
                // the reward of 2 is mailed and 1 stays to be claimed.
                const AbstractCompetitionData* now = find(id);
                Dues lost;
                for (const auto& [milestone, due] : reached)
                    if (!now || std::ranges::count(now->rewards.milestones, milestone,
                                                   &AbstractCompetitionData::Milestone::id) == 0) {
                        player.competitions[id].claimedMilestones.push_back(milestone); // should it come again
                        lost.push_back(due);
                    }
                Goods::Mail(player, InboxMessage::Type::CompetitionMilestoneClaimed, lost, {name});
            });
        }
    // A run whose place brings no reward gets no mail, yet it's dropped below like the others if
    // its competition is gone.
    for (const CompetitionFinished& run : player.finishedCompetitions)
        if (const AbstractCompetitionData* data = find(run.competitionId.Value()))
            if (const Game::Reward* reward = data->rewards.GetReward(static_cast<int>(run.position)))
                keep(data->id, MessageFor(*data, run.position), {*reward}, {});
    return [find, &player, kept = std::move(kept)] {
        for (const auto& mail : kept)
            mail();
        // Runs of lost competitions can't be claimed any more, and their rewards have just been
        // mailed. Those that the new configuration still knows stay on the list.
        std::erase_if(player.finishedCompetitions,
                      [&](const CompetitionFinished& run) { return !find(run.competitionId.Value()); });
    };
}

void AccountServer::FinishCompetition(Data::CompetitionDataId id) {
    const AbstractCompetitionData* data = Game::CompetitionDataIdExtensions::GetData(id);
    if (!data)
        throw std::logic_error("There is no such competition");
    // Has to be done before the loop, for everybody at once: the loop erases the points that the
    // ranking and the clans' sums are made from.
    Competitions::WriteTable(*this, *data);
    for (ServedPlayer& player : Players()) {
        Ends::Farewell farewell(player);
        // Inhabitants keep their rows in the table but are paid nothing.
        if (!player.isInhabitant)
            Competitions::Pay(player, *data, farewell);
        // Comes after Pay, which reads this entry. Those paid later aren't affected, since Pay
        // uses the table and the player's own entry. A next run then starts from 0, with no
        // milestones claimed.
        player.competitions.erase(data->id);
    }
}

void AddCompetitionHandlers(AccountServer& server) {
    // Each request type is registered once between these two, so their order doesn't matter.
    AddCompetitions(server);
    AddLeaderboards(server);
}
