#pragma once

#include "meta/Currency.h"
#include "servers/meta/data/ServedTown.h"

#include <algorithm>
#include <cstdint>
#include <string>
#include <vector>

namespace Game {
class AbstractCompetitionData;
}

// Where everybody stands.
namespace Competitions {

// Those whose points count now. The last rewards of quests still do when a competition is over.
std::vector<const Game::AbstractCompetitionData*> Running(const ServedTown& server);
// Everybody begins in those that weren't among these runs. Whoever asked a moment too early knows none, or how the last
// one ended.
void TellOfNew(ServedTown& server, const ServedRuns& known);
// How it has ended, for the hall of fame and the prizes. An empty one leaves the table of the run before.
void WriteTable(ServedTown& server, const Game::AbstractCompetitionData& data);
void AddPoints(ServedPlayer& player, Meta::CompetitionType type, std::uint32_t points);
// For a match, and what is told of it.
std::vector<Meta::CompetitionReward> PayCompetitors(ServedPlayer& player, Meta::CompetitionType type,
                                                    std::uint32_t forMatch, std::uint32_t forPlace);

bool IsRunning(const ServedTown& server, const Game::AbstractCompetitionData* data);
Meta::CompetitionState StateOf(const ServedPlayer& player, const Game::AbstractCompetitionData& data);
// As it stands now.
ServedCalendar::Table TableOf(ServedTown& server, const Game::AbstractCompetitionData& data);
// What he has brought to a clan.
std::uint32_t PointsFor(const ServedPlayer& player, const std::string& clanId,
                        const Game::AbstractCompetitionData& data);
// The best first.
std::vector<const ServedPlayer*> ByRating(const ServedTown& server);
// From 1; 0 for who isn't there.
template <class T>
std::uint32_t PlaceOf(const T* one, const std::vector<const T*>& ranked) {
    const auto found = std::ranges::find(ranked, one);
    return found == ranked.end() ? 0 : static_cast<std::uint32_t>(found - ranked.begin() + 1);
}

// Whose standings change meanwhile is told at the end, whoever is passed by others too. Else somebody would seem to
// rise from a place that he never had.
class AtOnce {
public:
    explicit AtOnce(ServedTown& server);
    ~AtOnce();
    AtOnce(const AtOnce&) = delete;

private:
    struct Standing {
        const ServedPlayer& player;
        const Game::AbstractCompetitionData* competition = nullptr;
        std::uint32_t points = 0, place = 0;
    };

    ServedTown& _server;
    const bool _isWithinAnother;
    std::vector<Standing> _before;
};

} // namespace Competitions

namespace Progress {

// Money counts in some quests and competitions.
void CountEarned(ServedPlayer& player, Meta::Currency currency, std::uint32_t amount);

} // namespace Progress
