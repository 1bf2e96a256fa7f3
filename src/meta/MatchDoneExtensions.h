#pragma once

#include "meta/messages/MatchResults.h"

#include <tuple>

namespace Game {

// A match-done event has its rewards and results once for each kind of match: these give what belongs to its own kind,
// and nothing where that has none.
class MatchDoneExtensions {
public:
    using Event = Meta::MatchDoneEvent;

    // Nobody wins against zombies.
    static bool HasWon(const Event& event);
    static bool IsRewardsIgnored(const Event& event);
    // Nor do floors against zombies count as his.
    static bool IsForNothing(const Event& event);
    static std::vector<Meta::CompetitionReward> GetCompetitionRewards(const Event& event);
    static std::vector<Meta::PatchReward> GetPatchRewards(const Event& event);
    static std::vector<Meta::RouletteResult> GetRouletteResults(const Event& event);
    static Data::RouletteId GetRouletteId(const Event& event);
    static std::vector<Meta::RatingMatchRewards::LevelupReward> GetLevelUpRewards(const Event& event);
    static std::vector<Meta::RatingMatchRewards::Reward> GetMatchRewards(const Event& event);
    static Data::LevelId GetLevelId(const Event& event);
    using Standing = std::tuple<bool, int, int, int, int>;
    // The better one is greater. Not every mode has scores. Where everybody fights for himself, nobody is before the
    // winner, also with the same score.
    static Standing StandingOf(const Meta::RatingMatchResults& results, const Meta::RatingMatchResults::Player& player);
};

} // namespace Game
