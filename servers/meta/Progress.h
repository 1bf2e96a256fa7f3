#pragma once

#include "content/events/GameplayEventDanceFloorData.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/MatchResults.h"
#include "progression/quests/QuestCounter.h"
#include "progression/schedule/ScheduleConfig.h"
#include "servers/meta/AccountServer.h"

#include <functional>

namespace Game {
class ClanPass;
class EventData;
class QuestsPoolData;
} // namespace Game

// Quests, passes and events of a player, as the schedule and his own time have them.
namespace Progress {

// Gives him what has begun and takes away what is over, with the rewards that he had left.
void Refresh(ServedPlayer& player);
// After a match; tells by how much. What the road held for a rating that he loses again is his.
int ChangeRating(ServedPlayer& player, bool hasWon);
// A rated match that he has left is a lost one.
int LoseLeftMatch(ServedPlayer& player);
// One now and then of each that is sometimes free.
void GiveFreeGoods(ServedPlayer& player);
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
// Money counts in some quests and competitions.
void CountEarned(ServedPlayer& player, Meta::Currency currency, std::uint32_t amount);
void CountSpent(ServedPlayer& player, Meta::Currency currency, std::int64_t amount);

// Something that quests count outside of matches. The condition looks at what a counter asks besides.
using Condition = std::function<bool(const Game::QuestCounter&)>;
void Count(ServedPlayer& player, Game::QuestCounter::Type type, int times = 1, const Condition& isMeant = {});
void CountBought(ServedPlayer& player, const Game::QuestCounter::BuyItemModifier& item);
void CountUpgraded(ServedPlayer& player, Game::QuestCounter::ItemUpgradedModifier::ItemType type);
void CountEquipped(ServedPlayer& player, const Meta::AccountPreset& loadout);
void CountRequest(ServedPlayer& player, Meta::RequestType type);
// A match as one of its players had it.
struct PlayedMatch {
    const Engine::Json& document;
    const Meta::RatingMatchResults& results;
    const Meta::RatingMatchResults::Player& row;
    bool hasWon = false;
    int squadSize = 1;
    int wonCircles = 0; // of the wheels after it
    int newLevels = 0, newDivisions = 0;
};
void CountMatch(ServedPlayer& player, const PlayedMatch& match);

} // namespace Progress

namespace Quests {

// One that the player hasn't got yet.
std::optional<std::uint16_t> Next(Meta::Account& account, const Game::QuestsPoolData& pool);
// As many of each open pool as may be active.
void Fill(ServedPlayer& player);
// Those of a week belong to the club pass.
bool MayClaim(const ServedPlayer& player, const Game::QuestsPoolData& pool);
// What he has done for it is his when the pass ends.
void PayWeek(ServedPlayer& player);
// What he had earned in such pools and not fetched. From now on it counts as fetched.
Dues TakeLeft(ServedPlayer& player, const std::function<bool(const Game::QuestsPoolData&)>& isOfPool);
Dues RewardsOf(const ServedPlayer& player, std::uint16_t questId);
// To be called once newer configuration is there: he is given what he had earned with quests that it lacks.
std::function<void()> KeepRewards(ServedPlayer& player);
void Complete(ServedPlayer& player, std::uint16_t questId);

} // namespace Quests

namespace Calendar {

// Shorter than a day, as the same time of the next evening may be an earlier one.
constexpr std::uint32_t almostDay = 18 * 3600; // seconds

// Whether a moment has come that lay at most so many seconds ahead. Further ahead it comes from a wrong clock.
bool HasCome(double moment, double now, double longest);

// What is on now. A copy, as the next question may forget the answer.
template <class Record>
Game::ScheduleConfig::Entries Running() {
    return Game::ScheduleConfig::Instance().GetCurrentEntries<Record>();
}
int DayOf(const Game::Schedule::Entry& entry); // that is on, from 1
int DayOf(Data::EventId event);                // 0 when it isn't on
// Ends what is over for everybody, and begins what has begun.
void Update(AccountServer& server);

} // namespace Calendar
