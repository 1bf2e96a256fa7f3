#pragma once

#include "engine/json/Json.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/MatchResults.h"
#include "progression/quests/QuestCounter.h"
#include "servers/meta/data/ServedPlayer.h"

#include <cstdint>
#include <functional>

// What brings a player's quests forward.
namespace Progress {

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
// What somebody has reached also counts for a quest that comes later.
void CountReached(ServedPlayer& player);
// He has its reward, and it is over.
void CountCompleted(ServedPlayer& player, std::uint16_t questId);

} // namespace Progress
