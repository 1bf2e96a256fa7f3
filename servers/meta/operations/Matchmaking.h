#pragma once

#include "meta/messages/MatchRecords.h"
#include "servers/meta/data/ServedTown.h"

#include <set>
#include <string>

namespace Meta {
struct StartMatchmakingRequest;
}

// From the wish to play to a match.
namespace Matchmaking {

// For his squad, too, which hears of it.
Meta::MatchmakingInfo Search(ServedPlayer& player, Meta::StartMatchmakingRequest request);
// And that of all who go with him. Whoever followed a mate into a private match leaves alone.
void StopSearch(ServedPlayer& player);
// Comes along into the match that a mate looks for just now.
void JoinSearch(ServedPlayer& player);
// Of the match that he looks for.
void TellSearch(ServedPlayer& player);
// Whoever searches long enough gets a match, with all who want the same.
void FindMatches(ServedTown& server);

// Whoever leaves a match is free for his mates, and they see that a bot plays for him.
void SetLeft(ServedTown& server, const std::string& matchId, const std::set<std::string>& left);
// It won't be played, and whoever still wants to go there hears so.
void CallOff(ServedTown& server, const std::string& matchId);

} // namespace Matchmaking
