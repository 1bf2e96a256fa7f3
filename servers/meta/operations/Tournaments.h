#pragma once

#include "servers/meta/data/ServedTown.h"

#include <optional>
#include <string>
#include <vector>

namespace Meta {
struct MakeTournamentMatchSeriesChoiceRequest;
}

// Both leaders choose in turn until everything is settled.
namespace Tournaments {

using Chooser = Meta::TournamentMatchChoice::Chooser;

// That a squad is; nothing for strangers.
std::optional<Chooser> TeamOf(const Meta::TournamentMatchSeries& series, const std::vector<ServedPlayer*>& squad);
// What they have settled for the next match; null while something is open.
const Meta::TournamentMatch* FindSettled(const ServedTown& server, const std::string& secret);
// Whoever stays away leaves his team to who leads his squad now.
void PassOn(ServedTown& server, Meta::TournamentMatchSeries& series);
// A match waits for both teams.
bool AreLeadersThere(const Meta::TournamentMatchSeries& series, const std::vector<ServedPlayer*>& people);
// Each has half of the level's places, its leader one of them. Those who are left over are told so.
void KeepWhoHaveAPlace(const Meta::TournamentMatchSeries& series, std::vector<ServedPlayer*>& people, int places);
// Each team has the side that was chosen, and everybody his loadouts without what was banned.
void Prepare(Meta::MatchInfo& match, const Meta::TournamentMatchSeries& series);
// Whoever wins two matches has won the series. A draw is played again.
void GoOn(ServedTown& server, const ServedMatch& finished, Meta::TeamId winners);
// The one with that code as he finds it when he looks, with a place for his squad.
Meta::TournamentMatchSeries& SeriesOf(ServedPlayer& player, const std::string& secret);
// Only whose turn it is can choose, and only what was to be chosen.
void Choose(ServedPlayer& player, Meta::TournamentMatchSeries& series,
            const Meta::MakeTournamentMatchSeriesChoiceRequest& request);
// Those that are over, or that nobody has begun to play. Their secrets can be used again.
void ForgetOld(ServedTown& server);

} // namespace Tournaments
