#pragma once

#include "meta/messages/MatchResults.h"
#include "progression/quests/QuestCounter.h"
#include "progression/schedule/ScheduleConfig.h"
#include "servers/meta/AccountServer.h"

#include <functional>

namespace Game {
class QuestData;
class QuestsPoolData;
} // namespace Game

// Quests, passes and events of a player, as the schedule and his own time have them.
namespace Progress {

// Gives him what has begun and takes away what is over, with the rewards that he had left.
void Refresh(ServedPlayer& player);
// The same for who plays on over midnight, before anything counts for the quests of the new day. He is told.
void BeginDay(ServedPlayer& player);
// Whose shards this day of the calendar brings him: the planned one's, or another's who needs some; nobody's otherwise.
Data::HeroId HeroOfDay(Meta::Account& account, int day);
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
// Those of a day or a week make room for new ones when it is over.
void Renew(ServedPlayer& player);
bool AreOver(const ServedPlayer& player);
// Those of a week belong to the club pass.
bool MayClaim(const Meta::Account& account, const Game::QuestsPoolData& pool);
// As if he had never had any of the pool. Returns what he had earned there and not fetched.
std::vector<Meta::KitReward> End(ServedPlayer& player, const Game::QuestsPoolData& pool);
std::vector<Meta::KitReward> RewardsOf(ServedPlayer& player, std::uint16_t questId);
void Complete(ServedPlayer& player, std::uint16_t questId);

} // namespace Quests

namespace Calendar {

// What is on now. A copy, as the next question may forget the answer.
template <class Record>
Game::ScheduleConfig::Entries Running() {
    return Game::ScheduleConfig::Instance().GetCurrentEntries<Record>();
}
int DayOf(const Game::Schedule::Entry& entry); // that is on, from 1
// True when it has ended and begun anew since the last look. The first look only remembers it.
bool HasBegunAnew(ServedRuns& runs, const Game::Schedule::Entry& entry);
// Ends what is over for everybody: competitions, the rating's season, clans' sales.
void Update(AccountServer& server);

} // namespace Calendar
