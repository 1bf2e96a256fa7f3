#pragma once

#include "servers/meta/data/ServedTown.h"

#include <string>
#include <vector>

namespace Game {
class LevelData;
}

// How a match begins.
namespace Matches {

// By the servers, be it against zombies.
bool IsPlayed(const Game::LevelData& level);
// The one that a test wants, or else the mode that these people haven't played for the longest time, and of its places
// likewise. Null when there is none for such a match.
const Game::LevelData* ChooseLevel(const ServedTown& server, Meta::MatchType type, const std::string& secret,
                                   const std::vector<ServedPlayer*>& people);
// People first, in turn for each team, but those of a squad together; then bots.
Meta::MatchInfo Make(ServedTown& server, const Game::LevelData& level, Meta::MatchType wanted,
                     const std::string& secret, const std::vector<ServedPlayer*>& people);

} // namespace Matches
