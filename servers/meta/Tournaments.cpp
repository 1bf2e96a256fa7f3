/*
 * Lets two leaders who share a secret settle a series of matches, up to two wins for one of them.
 * The request handlers find or create the series under the secret, make the first two different
 * players who ask its leaders, and fill in the choices of the last match one by one. For a settled
 * match, TakeSides fits the teams to the chosen side, and GoOn notes the winner and adds another
 * match if it is needed. The current match is the last in the list, so both rely on a list that
 * isn't empty.
 */
#include "meta/messages/MatchMessages.h"
#include "servers/meta/Handlers.h"
#include "servers/meta/Matches.h"

#include <algorithm>
#include <utility>

using namespace Meta;

namespace {

// The order of these pairs is the order of turns, since the handler takes the first choice that
// isn't made: Team A picks the level, then Team B the side, and so on to the seventh.
TournamentMatch NewTournamentMatch() {
    using enum TournamentMatchChoiceType;
    using enum TournamentMatchChoice::Chooser;
    TournamentMatch match;
    for (const auto& [chooser, type] :
         {std::pair(TeamA, Level), std::pair(TeamB, Side), std::pair(TeamA, HeroBan), std::pair(TeamB, HeroBan),
          std::pair(TeamB, AbilityBan), std::pair(TeamA, AbilityBan), std::pair(TeamA, WeaponClassFilterBan)}) {
        TournamentMatchChoice& choice = match.choices.emplace_back();
        choice.chooser = chooser;
        choice.type = type;
    }
    return match;
}

bool IsMade(const TournamentMatchChoice& choice) {
    return choice.levelId.IsValidValue() || choice.side != TournamentMatchChoiceSide::None ||
           choice.heroId.IsValidValue() || choice.abilityId.IsValidValue() || choice.weaponClassFilter.IsValidValue();
}

// None if there is no leader yet or he isn't among the match's players.
TeamId TeamOf(const MatchInfo& match, const std::optional<AccountInfo>& leader) {
    const auto player = std::ranges::find_if(
        match.players, [&](const MatchInfo::Player& other) { return leader && other.playerId == leader->playerId; });
    return player == match.players.end() ? TeamId::None : player->team;
}

} // namespace

const TournamentMatch* Tournaments::FindSettled(const AccountServer& server, const std::string& secret) {
    const auto series = server.tournaments.find(secret);
    if (series == server.tournaments.end() || series->second.matches.empty())
        return nullptr;
    const TournamentMatch& match = series->second.matches.back();
    // The pointer goes into the series' own list, so don't keep it past GoOn, which may add a
    // match there.
    return std::ranges::all_of(match.choices, IsMade) ? &match : nullptr;
}

// A place without a leader counts as there, so a yes doesn't mean that both places are taken.
bool Tournaments::AreLeadersThere(const TournamentMatchSeries& series, const std::vector<ServedPlayer*>& people) {
    const auto isThere = [&](const std::optional<AccountInfo>& leader) {
        return !leader || std::ranges::any_of(people, [&](const ServedPlayer* player) {
            return player->account.playerId == leader->playerId;
        });
    };
    return isThere(series.teamALeader) && isThere(series.teamBLeader);
}

void Tournaments::TakeSides(MatchInfo& match, const TournamentMatchSeries& series) {
    for (const TournamentMatchChoice& choice : series.matches.back().choices) {
        if (choice.type != TournamentMatchChoiceType::Side)
            continue;
        const bool isTeamA = choice.chooser == TournamentMatchChoice::Chooser::TeamA;
        const TeamId wanted = choice.side == TournamentMatchChoiceSide::Gang ? TeamId::Gang : TeamId::Swat;
        if (TeamOf(match, isTeamA ? series.teamALeader : series.teamBLeader) == wanted)
            continue;
        // Both teams change over as a whole, so nobody is parted from his leader. If Team B chose
        // Swat and its leader stands in Gang, everybody in Gang goes to Swat and the others to
        // Gang.
        for (MatchInfo::Player& player : match.players)
            player.team = player.team == TeamId::Gang ? TeamId::Swat : TeamId::Gang;
    }
}

void Tournaments::GoOn(TournamentMatchSeries& series, const MatchInfo& match, TeamId winners) {
    using enum TournamentMatch::Winner;
    series.matches.back().winner = TeamOf(match, series.teamALeader) == winners ? TeamA : TeamB;
    ++series.version;
    // Counts only the wins of whoever has just won: after A, B the count is 1 and a third match
    // follows, after A, B, A it is 2 and none does.
    if (std::ranges::count(series.matches, series.matches.back().winner, &TournamentMatch::winner) < 2)
        series.matches.push_back(NewTournamentMatch());
}

void AddTournamentHandlers(AccountServer& server) {
    // Asking is enough to become a leader: the first takes Team A, the next with another id Team
    // B, and asking again changes nothing. A series leaves here with a leader of Team A and at
    // least one match, on which the choice handler relies.
    const auto seriesOf = [](ServedPlayer& player, const std::string& secret) -> TournamentMatchSeries& {
        TournamentMatchSeries& series = player.server.tournaments[secret];
        if (!series.teamALeader)
            series.teamALeader = player.Info();
        else if (!series.teamBLeader && series.teamALeader->playerId != player.account.playerId)
            series.teamBLeader = player.Info();
        if (series.matches.empty())
            series.matches.push_back(NewTournamentMatch());
        return series;
    };
    server.On<GetTournamentMatchSeriesRequest>([seriesOf](ServedPlayer& player, const auto& request, auto& response) {
        response.tournamentMatchSeries = seriesOf(player, request.secret);
    });
    server.On<MakeTournamentMatchSeriesChoiceRequest>(
        [seriesOf](ServedPlayer& player, const auto& request, auto& response) {
            TournamentMatchSeries& series = seriesOf(player, request.secret);
            const bool isTeamA = series.teamALeader->playerId == player.account.playerId;
            auto& choices = series.matches.back().choices;
            const auto choice = std::ranges::find_if_not(choices, IsMade);
            // Only whose turn it is can choose.
            if (choice != choices.end() && choice->type == request.choice &&
                (choice->chooser == TournamentMatchChoice::Chooser::TeamA) == isTeamA) {
                choice->levelId = request.levelId;
                choice->side = request.side;
                choice->heroId = request.heroId;
                choice->abilityId = request.abilityId;
                choice->weaponClassFilter = request.weaponClassFilter;
                ++series.version;
            }
            response.tournamentMatchSeries = series;
        });
}
