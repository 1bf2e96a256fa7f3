/*
 * Keeps a player's active quests in line with the configured pools and works out what finished
 * ones are worth. Fill is the centre: it drops quests whose pool is gone or closed, asks Next for
 * more while places are free, sorts the list and lets CountReached credit what the player already
 * has. RewardsOf just lists rewards; handing them out is left to its callers, such as the function
 * that KeepRewards returns. A finished quest goes through Progress::CountCompleted, and Complete
 * then runs Fill to take its place.
 */
#include "servers/meta/operations/Quests.h"

#include "content/battle/BattleRoyaleData.h"
#include "meta/ServerTime.h"
#include "meta/messages/AccountSnapshot.h"
#include "progression/EventData.h"
#include "progression/quests/QuestsPoolData.h"
#include "servers/meta/data/Contains.h"
#include "servers/meta/data/ServedPlayer.h"
#include "servers/meta/data/ServedTown.h"
#include "servers/meta/operations/Days.h"
#include "servers/meta/operations/Goods.h"
#include "servers/meta/operations/Inbox.h"
#include "servers/meta/operations/QuestCounts.h"

#include <algorithm>
#include <functional>
#include <iterator>
#include <optional>
#include <utility>
#include <vector>

using namespace Game;

namespace {

const QuestsPoolsDataCollection& QuestPools() {
    return QuestsPoolsDataCollection::Instance();
}

// Who has never been in a clan wouldn't know what its points are.
bool KnowsClans(const Meta::Account& account) {
    return account.clanParticipationCount > 0;
}

// Quests of an event come with it, and some of them on a later day.
bool IsOpen(const Meta::Account& account, const QuestsPoolData& pool) {
    // These hang on the player and not on the calendar, so they are judged before the feature is
    // looked at.
    if (pool.Type() == QuestType::ClanPass)
        return KnowsClans(account);
    if (pool.Feature() == QuestsPoolData::FeatureType::BattleRoyale)
        return std::ranges::any_of(Calendar::Running<BattleRoyaleData>(), [&](const Schedule::Entry* season) {
            return Contains(static_cast<BattleRoyaleData*>(season->schedulable)->QuestsPoolIds(), pool.QuestsPoolId());
        });
    if (pool.Feature() != QuestsPoolData::FeatureType::Event)
        return true;
    return std::ranges::any_of(Calendar::Running<EventData>(), [&](const Schedule::Entry* entry) {
        const auto& event = static_cast<const EventData&>(*entry->schedulable);
        return Contains(event.QuestsPoolIds(), pool.QuestsPoolId()) &&
               event.IsQuestsPoolAvailableOnDay(pool.QuestsPoolId(), Calendar::DayOf(*entry));
    });
}

// Days or weeks since ever, for what is new in each.
int Turn(QuestType type) {
    const int today = Meta::ServerTime::UtcNowTimestamp() / Meta::ServerTime::SecondsOfDay;
    // Day 0 of the timestamps, 1 January 1970, was a Thursday. Monday the 5th is day 4, and (4 +
    // 3) / 7 makes it the first of week 1, while day 3 is still in week 0. Other types get 0, so
    // Next starts at the head of their pool.
    return type == QuestType::Periodic ? today : type == QuestType::Weekly ? (today + 3) / 7 : 0; // from Monday
}

// Whether the days after this one bring as many daily quests as a week's quest asks for. Who begins late in a week gets
// another one.
bool IsInReach(const QuestData& quest, const QuestsPoolData& pool) {
    const QuestsPoolData* daily = QuestPools().GetQuestsPoolByType(QuestType::Periodic);
    if (pool.Type() != QuestType::Weekly || !daily)
        return true;
    // The last day of week w is day 7w + 3, and today isn't counted: Monday leaves 6 days, Sunday
    // 0. With 3 daily quests at a time, a goal of 7 is out of reach on a Friday, as 2 * 3 = 6.
    const std::int64_t daysLeft = Turn(QuestType::Weekly) * 7 + 3 - Turn(QuestType::Periodic);
    return std::ranges::none_of(quest.counters, [&](const QuestCounter& counter) {
        return counter.type == QuestCounter::Type::QuestCompleted &&
               counter.questCompletedModifier.type == QuestType::Periodic &&
               quest.GoalCounter() > daysLeft * daily->MaxActiveQuests();
    });
}

// Something that a quest gives, beside money and lists.
Meta::KitReward Plain(Meta::KitRewardType type, int amount) {
    Meta::KitReward reward;
    reward.type = type;
    reward.amount = static_cast<std::uint32_t>(amount);
    return reward;
}

} // namespace

// Each turn begins with others of the pool.
std::optional<std::uint16_t> Quests::Next(Meta::Account& account, const QuestsPoolData& pool) {
    const std::vector<QuestData>& all = pool.Quests();
    // Steps on by as many quests as may be active, so a turn starts behind those of the last one:
    // with 10 quests and 3 active, turn 4 starts at 12 % 10 = 2 and turn 5 at 5. The max keeps a
    // negative number from becoming a huge size_t.
    const auto first =
        static_cast<std::size_t>(Turn(pool.Type())) * static_cast<std::size_t>(std::max(0, pool.MaxActiveQuests()));
    for (std::size_t i = 0; i < all.size(); ++i) {
        const QuestData& quest = all[(first + i) % all.size()];
        const auto id = static_cast<std::uint16_t>(quest.id);
        if (quest.isEnabled && !Contains(account.completedQuestIds, quest.id) && !Goods::Find(account.quests, id) &&
            IsInReach(quest, pool))
            return id;
    }
    return {};
}

void Quests::Fill(ServedPlayer& player) {
    Meta::Account& account = player.account;
    // A wrong clock may have brought those of a later day.
    std::erase_if(account.quests, [&](const Meta::Account::Quest& quest) {
        // Quests that configuration no longer knows go at once. One that was begun stays after its
        // pool closes, so that it can still be finished, except in a clan pass.
        const QuestsPoolData* pool = QuestPools().GetQuestsPool(quest.id);
        return !pool || ((quest.progress == 0 || pool->Type() == QuestType::ClanPass) && !IsOpen(account, *pool));
    });
    for (const QuestsPoolData* pool : QuestPools().GetItems()) {
        if (!IsOpen(account, *pool))
            continue;
        // The number of places taken. If 3 may be active and he carries 1 and has done 1 of a pool
        // with timeouts, one more is added.
        std::ptrdiff_t active = std::ranges::count_if(
            account.quests, [&](const auto& quest) { return QuestPools().GetQuestsPool(quest.id) == pool; });
        if (pool->HasTimeouts()) // whoever has done those of a day waits for the next one
            active += std::ranges::count_if(account.completedQuestIds,
                                            [&](int id) { return QuestPools().GetQuestsPool(id) == pool; });
        while (active++ < pool->MaxActiveQuests()) {
            const auto next = Next(account, *pool);
            if (!next)
                break;
            // Has to be in the list before Next is asked again, as Next passes over what it finds
            // there.
            account.quests.push_back({.id = *next});
        }
    }
    std::ranges::sort(account.quests, {}, [](const Meta::Account::Quest& quest) {
        const std::vector<QuestsPoolData*>& pools = QuestPools().GetItems();
        return std::pair(std::ranges::find(pools, QuestPools().GetQuestsPool(quest.id)), quest.id);
    });
    Progress::CountReached(player);
}

bool Quests::MayClaim(const ServedPlayer& player, const QuestsPoolData& pool) {
    return pool.Type() != QuestType::Weekly || player.account.premiumStatus == Meta::Account::PremiumStatus::Active;
}

Dues Quests::TakeLeft(ServedPlayer& player, const std::function<bool(const QuestsPoolData&)>& isOfPool) {
    // Each pass goes through a copy, as CountCompleted works on the player's own list meanwhile. A
    // quest that becomes ready during a pass is found in the next one. The passes end when one
    // finds nothing to take, so CountCompleted must leave its quest no longer ready.
    Dues left;
    // One that counts others may be done with the last of them.
    for (bool isOver = false; !std::exchange(isOver, true);)
        for (const Meta::Account::Quest& quest : std::vector(player.account.quests))
            if (const QuestsPoolData* pool = QuestPools().GetQuestsPool(quest.id);
                quest.ready && pool && isOfPool(*pool) && MayClaim(player, *pool)) {
                std::ranges::move(RewardsOf(player, quest.id), std::back_inserter(left));
                Progress::CountCompleted(player, quest.id);
                isOver = false;
            }
    return left;
}

void Quests::PayWeek(ServedPlayer& player) {
    // TakeLeft asks MayClaim, so the pass must still be active when this runs, or nothing is
    // found.
    const auto isOfWeek = [](const QuestsPoolData& pool) {
        return pool.Type() == QuestType::Weekly;
    };
    if (!Goods::GiveLeft(player, TakeLeft(player, isOfWeek), "inbox_weekly_header").empty())
        player.server.Tell(player);
}

Dues Quests::RewardsOf(const ServedPlayer& player, std::uint16_t questId) {
    Dues rewards;
    const QuestData* found = QuestPools().GetQuest(questId);
    if (!found)
        return rewards;
    const QuestData& quest = *found;
    switch (quest.rewardType) {
    case QuestData::RewardType::SoftCurrency:
        rewards.push_back(Goods::Money(Meta::Currency::Soft, quest.softCurrencyRewardValue));
        break;
    case QuestData::RewardType::HardCurrency:
        rewards.push_back(Goods::Money(Meta::Currency::Hard, quest.hardCurrencyRewardValue));
        break;
    case QuestData::RewardType::EventCurrency:
        rewards.push_back(Goods::Money(Meta::Currency::Event, quest.eventCurrencyRewardValue));
        break;
    case QuestData::RewardType::AvatarFrameLevelup:
        rewards.push_back(Plain(Meta::KitRewardType::AvatarFrameLevelup, 0));
        rewards.back().thing->avatarFrameId = quest.avatarFrameId;
        break;
    case QuestData::RewardType::ItemsList:
        rewards.emplace_back(quest.listId).instead = quest.Alternative().listId;
        break;
    case QuestData::RewardType::CompetitionPoints:
        rewards.push_back(Plain(Meta::KitRewardType::CompetitionPoints, quest.competitionPointsRewardValue));
        rewards.back().thing->competitionType = quest.competitionType;
        break;
    // Adds nothing here, since the points are added below for whatever type has them.
    case QuestData::RewardType::ClanPassPoints:
        break;
    }
    if (quest.clanPassPointsRewardValue > 0 && KnowsClans(player.account))
        rewards.push_back(Plain(Meta::KitRewardType::ClanPassPoints, quest.clanPassPointsRewardValue));
    return rewards;
}

std::function<void()> Quests::KeepRewards(ServedPlayer& player) {
    // Worked out now, while the present configuration still knows the quests. Later RewardsOf
    // would return an empty list for those that are missing.
    std::vector<std::pair<std::uint16_t, Dues>> ready;
    for (const Meta::Account::Quest& quest : player.account.quests)
        if (const QuestsPoolData* pool = QuestPools().GetQuestsPool(quest.id);
            quest.ready && pool && MayClaim(player, *pool))
            ready.emplace_back(quest.id, RewardsOf(player, quest.id));
    // Holds a reference to the player, who must outlive the returned function.
    return [&player, ready = std::move(ready)] {
        Dues left;
        for (const auto& [id, rewards] : ready)
            if (!QuestPools().GetQuest(id)) {
                std::ranges::copy(rewards, std::back_inserter(left));
                std::erase_if(player.account.quests, [&](const auto& quest) { return quest.id == id; });
            }
        Goods::GiveLeft(player, left, "inbox_rewards_header");
    };
}

void Quests::Complete(ServedPlayer& player, std::uint16_t questId) {
    // The quest has to be over before Fill counts the places taken. The reward itself isn't given
    // here.
    Progress::CountCompleted(player, questId);
    Fill(player);
}
