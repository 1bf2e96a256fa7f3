#pragma once

#include "meta/messages/MatchRecords.h"
#include "servers/meta/AccountServer.h"

#include <optional>
#include <string>
#include <vector>

namespace Game {
class LevelData;
}

// How a match begins.
namespace Matches {

// Friends type the same code with other capitals, or a blank behind it.
std::string CodeOf(std::string_view typed);
// By the servers, be it against zombies.
bool IsPlayed(const Game::LevelData& level);
// The one that a test wants, or else the mode that these people haven't played for the longest time, and of its places
// likewise. Null when there is none for such a match.
const Game::LevelData* ChooseLevel(const AccountServer& server, Meta::MatchType type, const std::string& secret,
                                   const std::vector<ServedPlayer*>& people);
// People first, in turn for each team, but those of a squad together; then bots.
Meta::MatchInfo Make(AccountServer& server, const Game::LevelData& level, Meta::MatchType wanted,
                     const std::string& secret, const std::vector<ServedPlayer*>& people);

// He sees the result of his last match. Until he has seen all of it, a message keeps what it brought.
void BeginResult(ServedPlayer& player);

// What every table of results shows of a player, by the battle's document.
template <class Row>
void ReadCard(const Engine::Json& player, Row& row) {
    const auto read = [&](auto& field, const char* key) {
        field = std::remove_reference_t<decltype(field)>(static_cast<int>(player[key].AsInt()));
    };
    row.playerId = player["player_id"].AsString();
    row.tag = player["tag"].AsString();
    row.name = player["name"].AsString();
    row.countryCode = player["country_code"].AsString();
    read(row.tagColor, "tag_color");
    read(row.avatarId, "avatar_id");
    read(row.avatarFrameLevel, "avatar_frame_level");
    read(row.avatarFrameGrade, "avatar_frame_grade");
    read(row.rating, "rating");
    read(row.experience, "experience");
}

} // namespace Matches

// Both leaders choose in turn until everything is settled.
namespace Tournaments {

using Chooser = Meta::TournamentMatchChoice::Chooser;

// That a squad is; nothing for strangers.
std::optional<Chooser> TeamOf(const Meta::TournamentMatchSeries& series, const std::vector<ServedPlayer*>& squad);
// What they have settled for the next match; null while something is open.
const Meta::TournamentMatch* FindSettled(const AccountServer& server, const std::string& secret);
// Whoever stays away leaves his team to who leads his squad now.
void PassOn(AccountServer& server, Meta::TournamentMatchSeries& series);
// A match waits for both teams.
bool AreLeadersThere(const Meta::TournamentMatchSeries& series, const std::vector<ServedPlayer*>& people);
// Each has half of the level's places, its leader one of them. Those who are left over are told so.
void KeepWhoHaveAPlace(const Meta::TournamentMatchSeries& series, std::vector<ServedPlayer*>& people, int places);
// Each team has the side that was chosen, and everybody his loadouts without what was banned.
void Prepare(Meta::MatchInfo& match, const Meta::TournamentMatchSeries& series);
// Whoever wins two matches has won the series. A draw is played again.
void GoOn(AccountServer& server, const ServedMatch& finished, Meta::TeamId winners);
// Those that are over, or that nobody has begun to play. Their secrets can be used again.
void ForgetOld(AccountServer& server);

} // namespace Tournaments
