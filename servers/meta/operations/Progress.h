#pragma once

#include "content/events/GameplayEventDanceFloorData.h"
#include "meta/Currency.h"
#include "meta/messages/AccountSnapshot.h"
#include "progression/RatingProgressionConfig.h"
#include "servers/meta/data/ServedPlayer.h"

#include <algorithm>
#include <cstdint>
#include <functional>
#include <vector>

namespace Game {
class ClanPass;
class EventData;
} // namespace Game

// How far players have come: in their rating, passes and events.
namespace Progress {

// After a match; tells by how much. What the road held for a rating that he loses again is his.
int ChangeRating(ServedPlayer& player, bool hasWon);
// A rated match that he has left is a lost one.
int LoseLeftMatch(ServedPlayer& player);
// Lanterns for what he has spent in an event; 0 when none are due. They count as fetched.
std::int64_t TakeBonus(ServedPlayer& player, const Game::EventData& event);
// All of its taunts, and its reward is still due.
bool IsDanced(const Meta::Account::GameplayEventData& row, const Game::GameplayEventDanceFloorData::DanceCombo& combo);
// Of a pass.
template <class Levels>
std::int64_t PointsForAll(const Levels& levels) {
    std::int64_t sum = 0;
    for (const auto& level : levels)
        sum += level.requiredProgressDelta;
    return sum;
}
// Afterwards he and his passes have at least the points for the levels that they have reached now, whatever these cost
// then, and he is paid for those that are missing.
std::function<void()> KeepLevels(ServedPlayer& player);
// What he has spent is as near to an event's next bonus as before, also where that needs more or less from now on.
void KeepBonuses(ServedPlayer& player);
// All extra levels of a clan pass are fetched, and the next round of them begins.
void CloseRound(Meta::Account::ClanPass& pass, const Game::ClanPass& data);
// If they are: newer configuration may have fewer than he has fetched.
void CloseFetchedRound(Meta::Account::ClanPass& pass, const Game::ClanPass& data);
// Whose shards this day of the calendar brings him: the planned one's, or another's who needs some; nobody's otherwise.
Data::HeroId HeroOfDay(Meta::Account& account, int day);
// So that he can look forward to them.
void TellDailyHeroes(Meta::Account& account);
// Money counts in some quests and events.
void CountSpent(ServedPlayer& player, Meta::Currency currency, std::int64_t amount);

// The points that a level of a pass needs since its start; -1 for an unknown level.
template <class Level>
int PointsFor(const std::vector<Level>& levels, int levelId, int start = 0) {
    for (const Level& level : levels) {
        start += level.requiredProgressDelta;
        if (level.id == levelId)
            return start;
    }
    return -1;
}

template <class Level>
const Level* FindLevel(const std::vector<Level>& levels, int id) {
    const auto found = std::ranges::find(levels, id, &Level::id);
    return found == levels.end() ? nullptr : &*found;
}

// Of a stop of the rating road; nothing where it only unlocks something.
Due DueOf(const Game::RatingReward& stop);

} // namespace Progress
