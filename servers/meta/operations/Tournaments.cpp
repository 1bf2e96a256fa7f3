/*
 * Runs tournaments, series of matches between two teams that are kept in the town under a code.
 * SeriesOf comes first: it makes room after a finished series, frees and passes on places, seats
 * the squad and provides a match to choose for. Choose settles that match one choice after the
 * other, FindSettled hands it out once all are made, Prepare applies it to the match to be played,
 * and GoOn notes the winner and opens the next one until a team has won twice. Changes raise the
 * version of the series, which shows what is newer.
 */
#include "servers/meta/operations/Tournaments.h"

#include "config/ids/IdExtensions.h"
#include "content/battle/LevelData.h"
#include "content/weapons/WeaponData.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/MatchMessages.h"
#include "progression/Tournament.h"
#include "servers/meta/data/Names.h"
#include "servers/meta/data/ServedPlayer.h"
#include "servers/meta/data/ServedTown.h"
#include "servers/meta/operations/Squads.h"
#include "session/MatchInfoExtensions.h"

#include <algorithm>
#include <map>
#include <optional>
#include <string>
#include <utility>
#include <vector>

using namespace Meta;

namespace {

// Choose takes the first choice that isn't made, so the order of this list is the order of turns:
// team A picks the level, team B its side, then A and B ban heroes, B and A abilities, and A a
// class of weapons.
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

bool IsOffered(Data::LevelId level) {
    return std::ranges::count(Game::LevelsDataCollection::Instance().GetTournamentLevels(), level.Value(),
                              &Game::LevelData::id) > 0;
}

// Takes from it only what was to be chosen.
bool Make(TournamentMatchChoice& choice, const MakeTournamentMatchSeriesChoiceRequest& request) {
    switch (choice.type) {
        using enum TournamentMatchChoiceType;
    case Level:
        if (IsOffered(request.levelId))
            choice.levelId = request.levelId;
        break;
    case Side:
        choice.side = request.side;
        break;
    case HeroBan:
        choice.heroId = request.heroId;
        break;
    case AbilityBan:
        choice.abilityId = request.abilityId;
        break;
    case WeaponClassFilterBan:
        choice.weaponClassFilter = request.weaponClassFilter;
        break;
    }
    return IsMade(choice);
}

bool IsOver(const TournamentMatchSeries& series) {
    // GoOn adds a fresh match after each win but the deciding one, so a winner in the last match
    // means that the whole series is decided.
    return !series.matches.empty() && series.matches.back().winner != TournamentMatch::Winner::None;
}

bool IsBeingPlayed(ServedTown& server, const std::string& code) {
    return std::ranges::any_of(server.Matches(), [&](const ServedMatch& match) {
        return match.info.matchType == MatchType::Tournament && match.info.secret == code;
    });
}

// A map that newer configuration has taken away is chosen anew.
void ReplaceMissingLevel(TournamentMatchSeries& series) {
    TournamentMatch& match = series.matches.back();
    // The emptied choice is the first open one again, while those made after it stay: if the level
    // goes after four choices, team A picks a new one, and then the fifth is next.
    for (TournamentMatchChoice& choice : match.choices)
        if (match.winner == TournamentMatch::Winner::None && choice.levelId.IsValidValue() &&
            !IsOffered(choice.levelId)) {
            choice.levelId = {};
            ++series.version;
        }
}

// A tournament that is over makes room for the next one with its code: for who comes back to it when both leaders have
// seen who won, and for everybody once nobody looks at it any more.
void MakeRoom(const ServedPlayer& player, const std::string& code) {
    constexpr double comesAnew = 5, patience = 120; // seconds; an open page asks every three
    ServedTown& server = player.server;
    TournamentMatchSeries& series = server.tournaments[code];
    auto& seenAt = server.tournamentEndsSeenAt;
    const std::pair own = {code, player.account.playerId}, anybody = {code, std::string()};
    const auto hasSeen = [&](const std::optional<AccountInfo>& leader) {
        // Nobody waits for a leader who is missing, unknown or offline; he counts as having seen
        // the end.
        const ServedPlayer* known = leader ? server.Find(leader->playerId) : nullptr;
        return !known || !known->IsOnline() || seenAt.contains({code, leader->playerId});
    };
    const double now = server.Now();
    // A first look is stored as now, so it is no coming back. Looks at 0, 3 and 6 seconds are one
    // visit; the next at 20 comes 14 after the last, which is more than 5, and starts anew if both
    // leaders have seen the end.
    const double ownLook = seenAt.try_emplace(own, now).first->second;
    const double lastLook = seenAt.try_emplace(anybody, now).first->second;
    const bool hasComeBack = now - ownLook > comesAnew && hasSeen(series.teamALeader) && hasSeen(series.teamBLeader);
    if (IsOver(series) && !hasComeBack && now - lastLook <= patience) {
        seenAt[own] = seenAt[anybody] = now;
        return;
    }
    // The version goes on from the old one instead of from 0, or a page that still shows the
    // finished series would take the new one for older.
    if (IsOver(series))
        series = {.version = static_cast<std::uint16_t>(series.version + 1)};
    std::erase_if(seenAt, [&](const auto& look) { return look.first.first == code; });
}

// He plays in it, or has its page open, which asks every few seconds.
bool IsThere(ServedTown& server, const std::string& code, const ServedPlayer& player) {
    constexpr double patience = 15; // seconds
    if (!player.IsAwaited())
        return false;
    const ServedMatch* match = server.MatchOf(player);
    if ((player.search && player.search->secret == code) || (match && match->info.secret == code))
        return true;
    const auto look = server.tournamentsSeenAt.find({code, player.account.playerId});
    // GoOn dates looks ahead, which makes the difference negative at first: 120 seconds ahead and
    // 15 of patience keep a place for 135 seconds after the match.
    return look != server.tournamentsSeenAt.end() && server.Now() - look->second <= patience;
}

// Whoever opens another one gives up his place in those in which nothing has been played, unless a mate is still there.
// He finds it free if he comes back soon.
void LeaveOthers(const ServedPlayer& player, const std::string& code, const std::vector<ServedPlayer*>& squad) {
    ServedTown& server = player.server;
    for (auto& [other, series] : server.tournaments) {
        const auto isThere = [&](const ServedPlayer* mate) {
            return mate != &player && IsThere(server, other, *mate);
        };
        // More than one match means that the first has a winner, and such a series is left alone
        // here. He himself doesn't count as there, since he has just opened another one.
        if (other == code || series.matches.size() > 1 || !Tournaments::TeamOf(series, squad) ||
            std::ranges::any_of(squad, isThere) || IsBeingPlayed(server, other))
            continue;
        for (std::optional<AccountInfo>* leader : {&series.teamALeader, &series.teamBLeader})
            if (Tournaments::TeamOf({.teamALeader = *leader}, squad))
                leader->reset();
        ++series.version;
    }
    // Those that nobody holds and in which nothing was won are dropped. The one just opened has to
    // stay even if it is empty, since SeriesOf holds a reference to it.
    std::erase_if(server.tournaments, [&](const auto& entry) {
        const TournamentMatchSeries& series = entry.second;
        return entry.first != code && series.matches.size() < 2 && !series.teamALeader && !series.teamBLeader;
    });
}

// Who has gone on to something else, with all his mates, leaves his place to whoever comes before the next match.
void FreePlaces(const ServedPlayer& player, const std::string& code, TournamentMatchSeries& series) {
    ServedTown& server = player.server;
    auto& seenAt = server.tournamentsSeenAt;
    const double now = server.Now();
    std::erase_if(seenAt, [&](const auto& look) {
        constexpr double hour = 3600;
        return now - look.second > hour;
    });
    // Has to be stored before the places are checked, or he could lose his own place by asking for
    // it after a long break.
    seenAt[{code, player.account.playerId}] = now;
    if (IsBeingPlayed(server, code))
        return;
    for (std::optional<AccountInfo>* leader : {&series.teamALeader, &series.teamBLeader}) {
        ServedPlayer* known = *leader && !IsOver(series) ? server.Find((*leader)->playerId) : nullptr;
        if (!known || std::ranges::any_of(server.SquadOf(*known),
                                          [&](const ServedPlayer* mate) { return IsThere(server, code, *mate); }))
            continue;
        leader->reset();
        ++series.version;
    }
}

TeamId TeamOf(const MatchInfo& match, const std::optional<AccountInfo>& leader) {
    const auto player = std::ranges::find_if(
        match.players, [&](const MatchInfo::Player& other) { return leader && other.playerId == leader->playerId; });
    return player == match.players.end() ? TeamId::None : player->team;
}

// Each team has the side that was chosen.
void TakeSides(MatchInfo& match, const TournamentMatchSeries& series) {
    for (const TournamentMatchChoice& choice : series.matches.back().choices) {
        if (choice.type != TournamentMatchChoiceType::Side)
            continue;
        const bool isTeamA = choice.chooser == TournamentMatchChoice::Chooser::TeamA;
        const TeamId wanted = choice.side == TournamentMatchChoiceSide::Gang ? TeamId::Gang : TeamId::Swat;
        if (TeamOf(match, isTeamA ? series.teamALeader : series.teamBLeader) == wanted)
            continue;
        // All players change over, so that the teams stay together. If team B's leader is Swat and
        // has chosen Gang, his team becomes Gang and team A Swat.
        for (MatchInfo::Player& player : match.players)
            player.team = player.team == TeamId::Gang ? TeamId::Swat : TeamId::Gang;
    }
}

// Whoever is banned isn't there, nor who carries something banned, as long as there is a choice without him.
void TakeAway(const TournamentMatch& bans, MatchInfo::Player& player) {
    using Game::TournamentMatchExtensions;
    const auto heroOf = [](const PlayerPreset& preset) {
        return preset.hero.id;
    };
    const auto isWeaponBanned = [&](const PresetWeapon& weapon) {
        const Game::WeaponData* data = Game::WeaponIdExtensions::GetData(Data::WeaponId(weapon.id));
        return data && TournamentMatchExtensions::IsWeaponClassBanned(&bans, data->classType);
    };
    const auto isAbilityBanned = [&](const PresetAbility& ability) {
        return TournamentMatchExtensions::IsAbilityBanned(&bans, Data::AbilityId(ability.id));
    };
    // A ban applies only if at least two presets are left. Of four presets with two banned, two
    // stay; of three with two banned, one would be left, so all three stay. Each step below works
    // on what the one before has left.
    const auto leaveOut = [&player](auto isBanned) {
        std::vector<PlayerPreset> left = player.presets;
        if (std::erase_if(left, isBanned); left.size() > 1)
            player.presets = std::move(left);
    };
    const std::size_t active = player.activePreset;
    const std::uint16_t chosen = active < player.presets.size() ? heroOf(player.presets[active]) : std::uint16_t{};
    leaveOut([&](const PlayerPreset& preset) {
        return TournamentMatchExtensions::IsHeroBanned(&bans, Data::HeroId(preset.hero.id));
    });
    leaveOut([&](const PlayerPreset& preset) {
        return isWeaponBanned(preset.primaryWeapon) || isWeaponBanned(preset.secondaryWeapon);
    });
    leaveOut([&](const PlayerPreset& preset) {
        return isAbilityBanned(preset.firstAbility) || isAbilityBanned(preset.secondAbility);
    });
    // The active preset is found again by its hero, since indices shift when presets go. With
    // heroes 3, 5 and 8 and the last one active, a ban of 3 leaves 5 and 8, and the index goes
    // from 2 to 1. If the active hero is gone, the first preset is taken.
    const auto place = std::ranges::find(player.presets, chosen, heroOf);
    player.activePreset = place == player.presets.end() ? 0 : static_cast<std::uint8_t>(place - player.presets.begin());
}

} // namespace

std::optional<Tournaments::Chooser> Tournaments::TeamOf(const TournamentMatchSeries& series,
                                                        const std::vector<ServedPlayer*>& squad) {
    for (const auto& [team, leader] :
         {std::pair(Chooser::TeamA, &series.teamALeader), std::pair(Chooser::TeamB, &series.teamBLeader)})
        for (const ServedPlayer* player : squad)
            if (*leader && (*leader)->playerId == player->account.playerId)
                return team;
    return {};
}

const TournamentMatch* Tournaments::FindSettled(const ServedTown& server, const std::string& secret) {
    const auto series = server.tournaments.find(secret);
    if (series == server.tournaments.end() || series->second.matches.empty())
        return nullptr;
    const TournamentMatch& match = series->second.matches.back();
    return std::ranges::all_of(match.choices, IsMade) ? &match : nullptr;
}

void Tournaments::PassOn(ServedTown& server, TournamentMatchSeries& series) {
    for (std::optional<AccountInfo>* leader : {&series.teamALeader, &series.teamBLeader}) {
        ServedPlayer* known = *leader ? server.Find((*leader)->playerId) : nullptr;
        if (!known || known->IsAwaited())
            continue;
        // The first of the squad takes over if he is online; else the place stays with the old
        // leader until a later call finds somebody.
        const ServedPlayer& next = *server.SquadOf(*known).front();
        if (!next.IsOnline())
            continue;
        *leader = next.Info();
        ++series.version;
    }
    // Opponents who have come together since make room for another one.
    ServedPlayer* first = series.teamALeader ? server.Find(series.teamALeader->playerId) : nullptr;
    // If B's leader is in the squad of A's, team A keeps its place and team B's is freed, since a
    // squad is one team.
    if (first && series.teamBLeader && TeamOf({.teamBLeader = series.teamBLeader}, server.SquadOf(*first))) {
        series.teamBLeader.reset();
        ++series.version;
    }
}

bool Tournaments::AreLeadersThere(const TournamentMatchSeries& series, const std::vector<ServedPlayer*>& people) {
    const auto isThere = [&](const std::optional<AccountInfo>& leader) {
        return leader && std::ranges::any_of(people, [&](const ServedPlayer* player) {
                   return player->account.playerId == leader->playerId;
               });
    };
    return isThere(series.teamALeader) && isThere(series.teamBLeader);
}

void Tournaments::KeepWhoHaveAPlace(const TournamentMatchSeries& series, std::vector<ServedPlayer*>& people,
                                    int places) {
    std::map<std::string, int> mates; // by squad
    const auto isLeftOver = [&](ServedPlayer* player) {
        // Half the places are a team's, and its leader isn't counted here: with 10 places, four
        // others of a squad stay, and the fifth brings the count to 5 and goes. Who comes earlier
        // in the list stays.
        return !TeamOf(series, {player}) && ++mates[player->groupId] >= places / 2;
    };
    for (ServedPlayer* player : std::vector(people)) {
        if (!isLeftOver(player))
            continue;
        std::erase(people, player);
        player->search.reset();
        player->server.Push(*player, MatchmakingFailedEvent());
        Squads::TellMates(*player);
    }
}

void Tournaments::Prepare(MatchInfo& match, const TournamentMatchSeries& series) {
    TakeSides(match, series);
    match.matchType = MatchType::Rating; // whose loadouts they are
    match = Game::MatchInfoExtensions::Convert(Game::MatchInfoExtensions::ToPlayed(match));
    // Has to be put back, since IsBeingPlayed finds only matches of this type. The bans come after
    // the conversion, as it replaces the whole match.
    match.matchType = MatchType::Tournament;
    for (MatchInfo::Player& player : match.players)
        TakeAway(series.matches.back(), player);
}

void Tournaments::GoOn(ServedTown& server, const ServedMatch& finished, TeamId winners) {
    using enum TournamentMatch::Winner;
    constexpr double timeToRead = 120; // seconds; so long his place waits for who looks at the result
    const MatchInfo& match = finished.info;
    // Looks are dated ahead here. When one of these players asks for the tournament again,
    // FreePlaces sets his look to the present, and the shorter patience of IsThere counts.
    for (const MatchInfo::Player& player : match.players)
        if (finished.Has(player.playerId) && server.Find(player.playerId))
            server.tournamentsSeenAt[{match.secret, player.playerId}] = server.Now() + timeToRead;
    TournamentMatchSeries& series = server.tournaments[match.secret];
    if (winners != TeamId::Gang && winners != TeamId::Swat)
        return;
    // One of the leaders may have given it up.
    const TeamId teamA = ::TeamOf(match, series.teamALeader), teamB = ::TeamOf(match, series.teamBLeader);
    // Goes by the leader of team A or, if he isn't in the match, by that of team B: if B's leader
    // was Swat and Swat won, A has lost.
    const bool hasTeamAWon = teamA != TeamId::None ? teamA == winners : teamB != winners;
    series.matches.back().winner = hasTeamAWon ? TeamA : TeamB;
    ++series.version;
    // Counts the wins of who has just won: A, B, A ends the series after the third match, and A, A
    // after the second.
    if (std::ranges::count(series.matches, series.matches.back().winner, &TournamentMatch::winner) < 2)
        series.matches.push_back(NewTournamentMatch());
}

TournamentMatchSeries& Tournaments::SeriesOf(ServedPlayer& player, const std::string& secret) {
    const std::string code = Names::CodeOf(secret);
    // The order matters: a finished series has to be replaced before anybody is seated, and places
    // freed or passed on before it is decided which one is free.
    MakeRoom(player, code);
    TournamentMatchSeries& series = player.server.tournaments[code];
    FreePlaces(player, code, series);
    Tournaments::PassOn(player.server, series);
    // A squad is one team, whoever of it comes first.
    const std::vector<ServedPlayer*> squad = player.server.SquadOf(player);
    LeaveOthers(player, code, squad);
    // Whoever comes back after a match has won what his own team has won.
    const bool wasTeamB = series.matches.size() > 1 && player.tournamentAsTeamB == code && !series.teamBLeader;
    // If both places were freed after a first match, somebody of team B who comes back first would
    // otherwise get the place of team A, and with it the result of the others.
    std::optional<AccountInfo>& free = series.teamALeader || wasTeamB ? series.teamBLeader : series.teamALeader;
    if (!free && !Tournaments::TeamOf(series, squad)) {
        free = squad.front()->Info();
        ++series.version;
    }
    if (const auto team = Tournaments::TeamOf(series, squad))
        player.tournamentAsTeamB = *team == Tournaments::Chooser::TeamB ? code : "";
    for (std::optional<AccountInfo>* leader : {&series.teamALeader, &series.teamBLeader})
        if (*leader)
            player.server.Renew(**leader);
    if (series.matches.empty()) {
        // A device may still show the one of another day, and goes by what is newer.
        constexpr int span = 1800; // seconds; nobody makes a choice in each minute of them
        // Starts at the number of half hours on the clock of the town: 3600000 seconds give 2000,
        // and half an hour later 2001. The larger value is taken, so a version that MakeRoom has
        // carried over doesn't fall.
        series.version =
            std::max(series.version, static_cast<std::uint16_t>(static_cast<std::int64_t>(player.server.Now()) / span));
        series.matches.push_back(NewTournamentMatch());
    }
    if (!IsBeingPlayed(player.server, code))
        ReplaceMissingLevel(series);
    return series;
}

void Tournaments::Choose(ServedPlayer& player, TournamentMatchSeries& series,
                         const MakeTournamentMatchSeriesChoiceRequest& request) {
    // Asked with him alone, so only the leader himself can choose, not his mates.
    const auto team = TeamOf(series, {&player});
    auto& choices = series.matches.back().choices;
    const auto choice = std::ranges::find_if_not(choices, IsMade);
    // Make comes last, since it writes. A request sent twice does nothing the second time: after
    // team A's ban of a hero the next choice is team B's, and the chooser no longer fits.
    if (choice != choices.end() && choice->type == request.choice && choice->chooser == team && Make(*choice, request))
        ++series.version;
}

void Tournaments::ForgetOld(ServedTown& server) {
    std::erase_if(server.tournaments, [&server](const auto& entry) {
        const TournamentMatchSeries& series = entry.second;
        if (IsBeingPlayed(server, entry.first))
            return false;
        const auto isThere = [&server](const std::optional<AccountInfo>& leader) {
            const ServedPlayer* player = leader ? server.Find(leader->playerId) : nullptr;
            return player && player->IsOnline();
        };
        // A series with a first winner that isn't decided stays even when both leaders are
        // offline, so they can go on later. One in which nothing was won goes if neither is
        // online.
        return IsOver(series) ||
               (series.matches.size() < 2 && !isThere(series.teamALeader) && !isThere(series.teamBLeader));
    });
}
