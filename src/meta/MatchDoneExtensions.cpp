/*
 * Picks the outcome of a finished match out of an event that holds separate results and rewards
 * for each kind of match. The match type decides which set is read. The reward getters only name a
 * field by pointers to members, and two helpers choose between the sets. Where a type has no such
 * set, they give a value-initialised result, and lists are returned as copies.
 */
#include "meta/MatchDoneExtensions.h"
#include "meta/messages/AccountSnapshot.h"

#include <algorithm>

namespace Game {

using Meta::MatchType;

namespace {

// The field that both kinds of rewards have.
template <class T>
T OfBoth(const Meta::MatchDoneEvent& event, T Meta::RatingMatchRewards::* rating,
         T Meta::BattleRoyaleRewards::* royale) {
    // T() is an empty list, false or a default id, so callers needn't check the type first. T is
    // deduced from both pointers: a field must have the same type in both structs.
    return event.matchType == MatchType::Rating         ? event.ratingMatchRewards.*rating
           : event.matchType == MatchType::BattleRoyale ? event.battleRoyaleRewards.*royale
                                                        : T();
}

// Custom and tournament matches get T() here, although GetLevelId reads the rating results for
// them.
template <class T>
T OfRating(const Meta::MatchDoneEvent& event, T Meta::RatingMatchRewards::* field) {
    return event.matchType == MatchType::Rating ? event.ratingMatchRewards.*field : T();
}

} // namespace

bool MatchDoneExtensions::HasWon(const Event& event) {
    if (event.matchType == MatchType::BattleRoyale)
        return event.battleRoyaleResults.position == 1;
    // Zombie has to be ruled out by itself: two team fields that nobody filled in could be equal
    // and would read as a win.
    return event.matchType != MatchType::Zombie && event.ratingMatchResults.winners == event.ratingMatchResults.team;
}

bool MatchDoneExtensions::IsRewardsIgnored(const Event& event) {
    return OfBoth(event, &Meta::RatingMatchRewards::rewardsIgnored, &Meta::BattleRoyaleRewards::rewardsIgnored);
}

bool MatchDoneExtensions::IsForNothing(const Event& event) {
    // With a best of 10 waves, completing 11 without rewards counts as lost, completing 10
    // doesn't. The account is read only for a zombie match with no rewards.
    const bool areFloorsLost = event.matchType == MatchType::Zombie && event.rewards.empty() &&
                               event.account->zombieMode.maxCompletedWaves < event.zombieMatchResults.completedWaves;
    return areFloorsLost || IsRewardsIgnored(event);
}

std::vector<Meta::CompetitionReward> MatchDoneExtensions::GetCompetitionRewards(const Event& event) {
    return OfBoth(event, &Meta::RatingMatchRewards::competitionRewards, &Meta::BattleRoyaleRewards::competitionRewards);
}

std::vector<Meta::PatchReward> MatchDoneExtensions::GetPatchRewards(const Event& event) {
    return OfBoth(event, &Meta::RatingMatchRewards::patchRewards, &Meta::BattleRoyaleRewards::patchRewards);
}

std::vector<Meta::RouletteResult> MatchDoneExtensions::GetRouletteResults(const Event& event) {
    return OfBoth(event, &Meta::RatingMatchRewards::rouletteResults, &Meta::BattleRoyaleRewards::rouletteResults);
}

Data::RouletteId MatchDoneExtensions::GetRouletteId(const Event& event) {
    return OfBoth(event, &Meta::RatingMatchRewards::rouletteId, &Meta::BattleRoyaleRewards::rouletteId);
}

std::vector<Meta::RatingMatchRewards::LevelupReward> MatchDoneExtensions::GetLevelUpRewards(const Event& event) {
    return OfRating(event, &Meta::RatingMatchRewards::levelupRewards);
}

std::vector<Meta::RatingMatchRewards::Reward> MatchDoneExtensions::GetMatchRewards(const Event& event) {
    return OfRating(event, &Meta::RatingMatchRewards::rewards);
}

Data::LevelId MatchDoneExtensions::GetLevelId(const Event& event) {
    switch (event.matchType) {
    case MatchType::Rating:
    case MatchType::Custom:
    case MatchType::Tournament:
        return event.ratingMatchResults.levelId;
    case MatchType::BattleRoyale:
        return event.battleRoyaleResults.levelId;
    default:
        return {};
    }
}

MatchDoneExtensions::Standing MatchDoneExtensions::StandingOf(const Meta::RatingMatchResults& results,
                                                              const Meta::RatingMatchResults::Player& player) {
    // The count includes the player himself, so 1 means that he has no teammates.
    const bool isAlone = std::ranges::count(results.players, player.team, &Meta::RatingMatchResults::Player::team) == 1;
    // Tuples compare from left to right. Deaths are negated so that fewer is greater: with equal
    // score and kills, 2 deaths beat 4, as -2 > -4.
    return {isAlone && player.team == results.winners, player.score, player.kills, -player.deaths, player.assists};
}

} // namespace Game
