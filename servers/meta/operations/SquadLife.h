#pragma once

#include "meta/messages/MatchRecords.h"
#include "servers/meta/data/ServedTown.h"

#include <optional>

// What squads do by themselves: whoever is asked comes, and they go into matches together.
namespace Squads {

// An inhabitant comes as soon as nobody plays with him elsewhere.
bool MayCome(const ServedPlayer& inhabitant);
void LetIn(ServedGroup& group, ServedPlayer& player);
// Whoever is ready comes along into the match that a mate looks for, and says it anew for the next one. True when one
// does, or is asked anew.
bool LetFollow(ServedTown& server, ServedGroup& group);
// Once all are ready the search begins by itself, as if the leader had pressed the button. Whoever can't come isn't
// ready.
std::optional<Meta::MatchmakingInfo> SearchTogether(ServedTown& server, ServedGroup& group);
// They go on without whoever stays away.
void LookAfterGroups(ServedTown& server);

} // namespace Squads
