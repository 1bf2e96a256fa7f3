/*
 * Moves a player along the rating road, his passes, event bonuses and daily rewards, and keeps
 * what he has reached when the configuration changes. For that, KeepLevels notes levels and
 * unfetched rewards while the old records still apply. The function that it returns is to run
 * under the new ones: it raises progress where levels cost more, and pays for what can no longer
 * be fetched. In between it holds references into the account, so the player and his list of
 * reward passes must stay where they are in memory.
 */
#include "servers/meta/operations/Progress.h"

#include "account/Passes.h"
#include "config/ids/IdExtensions.h"
#include "content/events/GameplayEventDanceFloorData.h"
#include "content/heroes/HeroData.h"
#include "meta/messages/AccountSnapshot.h"
#include "progression/EventData.h"
#include "progression/PlayerProgressionConfig.h"
#include "progression/RatingProgressionConfig.h"
#include "progression/passes/RewardPassData.h"
#include "servers/meta/data/Contains.h"
#include "servers/meta/data/ServedPlayer.h"
#include "servers/meta/operations/Goods.h"
#include "servers/meta/operations/Inbox.h"
#include "servers/meta/operations/QuestCounts.h"

#include <algorithm>
#include <functional>
#include <utility>
#include <vector>

using namespace Meta;
using namespace Game;

namespace {

// Keeps one pass; the record is asked for anew, as it may be another one by then.
template <class Pass, class Find>
std::function<void()> KeepLevel(Pass& pass, Find find) {
    // The last level whose summed cost is covered. With three levels of 100 each and 250 points
    // that is the second; if each costs 150 afterwards, he is raised to 300 and still has it.
    int reached = -1;
    if (const auto* data = find())
        for (const auto& level : data->levels)
            if (Progress::PointsFor(data->levels, level.id) <= static_cast<std::int64_t>(pass.progress))
                reached = level.id;
    return [&pass, find, reached] {
        const auto* data = find();
        // A level that is gone, or the -1 of somebody who has reached none, gives -1. Compared as
        // signed numbers that is below any progress, so nothing changes.
        const int needed = data ? Progress::PointsFor(data->levels, reached) : 0;
        if (needed > static_cast<std::int64_t>(pass.progress))
            pass.progress = static_cast<decltype(pass.progress)>(needed);
    };
}

using Lost = std::vector<std::function<void(Dues&)>>;

// What he has earned with levels of a row and not fetched is his, also where the newer record lacks the level.
template <class Levels, class Ids, class RewardOf, class Find>
void KeepRewards(Lost& lost, const Levels& levels, std::int64_t progress, Ids& claimed, RewardOf rewardOf, Find find) {
    // Reached levels with a reward are noted first, with id and reward copied, as the record may
    // be gone later. Whether he has fetched one meanwhile is asked when the noted function runs.
    for (const auto& level : levels)
        if (const Due due = rewardOf(level);
            due.list.IsValidValue() && Progress::PointsFor(levels, level.id) <= progress)
            lost.push_back([&claimed, id = level.id, due, find](Dues& left) {
                const auto* data = find();
                // A level that the newer record still has can be fetched as before. Without any
                // record all of them are missing and paid.
                if (Contains(claimed, id) || (data && Progress::PointsFor(data->levels, id) >= 0))
                    return;
                // Marked as claimed, so that it isn't paid again should the level come back.
                claimed.push_back(static_cast<typename Ids::value_type>(id));
                left.push_back(due);
            });
}

template <class Pass, class Find>
void KeepRewards(Lost& lost, Pass& pass, Find find) {
    const auto* data = find();
    if (!data)
        return;
    KeepRewards(
        lost, data->levels, pass.progress, pass.claimedLevelIds,
        [](const auto& level) { return Due(level.basicReward); }, find);
    if (pass.isElite)
        KeepRewards(
            lost, data->levels, pass.progress, pass.claimedEliteLevelIds,
            [](const auto& level) { return Due(level.eliteReward); }, find);
}

// Rows share the levels and the progress of the pass, but each has its own rewards and claimed
// list, so each is noted by itself.
template <class Find>
void KeepRewards(Lost& lost, Meta::Account::RewardPass& pass, Find find) {
    const RewardPassData* data = find();
    for (Meta::Account::RewardPassRow& own : pass.rows)
        if (const auto* row = data ? Progress::FindLevel(data->rows, own.rowId) : nullptr)
            KeepRewards(
                lost, data->levels, pass.progress, own.claimedLevelIds,
                [row](const RewardPassData::Level& level) {
                    const RewardPassData::LevelReward* reward = row->GetReward(level.id);
                    return reward ? Due(reward->Reward()) : Due();
                },
                [find, id = own.rowId] { // the whole row may be missing
                    // Null for a missing row makes its levels count as missing, although the pass
                    // itself may still have them.
                    const RewardPassData* now = find();
                    return now && Progress::FindLevel(now->rows, id) ? now : nullptr;
                });
}

// A stop of the rating road is known only by its rating, and newer configuration may have moved it. What he has reached
// and not claimed is lost where the road has fewer stops that bring the same.
std::function<void(Dues&)> KeepStops(const Meta::Account& account) {
    using Stops = std::vector<RatingReward>;
    // Called once now and once in the returned function, to compare both roads. That function
    // doesn't mark what it pays, so it is to run once only.
    const auto unclaimed = [&account] {
        Stops stops = RatingProgressionConfig::Instance().rewardsLine;
        std::erase_if(stops,
                      [&](const RatingReward& stop) { return stop.requiredRating <= account.maxClaimedRatingReward; });
        return stops;
    };
    return [&account, unclaimed, before = unclaimed()](Dues& left) {
        const auto worth = [](const RatingReward& stop) {
            const Due due = Progress::DueOf(stop);
            return std::pair(due.list, due.thing ? due.thing->abilityId : Data::AbilityId());
        };
        Stops now = unclaimed();
        // Equal stops are paid only as far as some are missing. With three reached ones of the
        // same worth before and one now, at another rating, the first is paid and added, which
        // makes two, the second makes three, and the third is skipped.
        for (const RatingReward& stop : before) {
            if (stop.requiredRating > static_cast<int>(account.rating) || worth(stop) == worth(RatingReward()) ||
                std::ranges::count(now, stop.requiredRating, &RatingReward::requiredRating) > 0 ||
                std::ranges::count(before, worth(stop), worth) <= std::ranges::count(now, worth(stop), worth))
                continue;
            left.push_back(Progress::DueOf(stop));
            now.push_back(stop);
        }
    };
}

} // namespace

// Nothing where it only unlocks something.
Due Progress::DueOf(const RatingReward& stop) {
    if (stop.IsAbilityType())
        return Meta::KitReward{.type = KitRewardType::Ability, .abilityId = stop.abilityId};
    return stop.IsItemsListType() ? stop.GetKitItemsListId() : Data::KitItemsListId();
}

int Progress::ChangeRating(ServedPlayer& player, bool hasWon) {
    Meta::Account& account = player.account;
    if (!hasWon)
        player.progress.badgeCounters.clear(); // of a series, also where he left the match
    const RatingProgressionConfig& road = RatingProgressionConfig::Instance();
    const RatingReward* reached = road.GetRewardDataByRating(static_cast<int>(account.rating)).reward;
    const int change = Goods::ChangeRating(account, hasWon), claimed = account.maxClaimedRatingReward;
    // Nothing is owed for a stop that he has claimed or that his new rating still covers.
    if (!reached || reached->requiredRating <= std::max(claimed, static_cast<int>(account.rating)))
        return change;
    // With 200 claimed, stops at 300 and 400 and a fall from 410 to 390, he gets both. The 300 is
    // included because the claimed mark is a single number, and at 400 it covers everything below.
    Dues left;
    for (const RatingReward& stop : road.rewardsLine)
        if (claimed < stop.requiredRating && stop.requiredRating <= reached->requiredRating)
            left.push_back(DueOf(stop));
    account.maxClaimedRatingReward = static_cast<std::uint16_t>(reached->requiredRating);
    Goods::GiveLeft(player, left, "rating_title");
    return change;
}

int Progress::LoseLeftMatch(ServedPlayer& player) {
    ++player.account.matchesCount;
    return ChangeRating(player, false);
}

void Progress::KeepBonuses(ServedPlayer& player) {
    for (Meta::Account::Event& event : player.account.events) {
        const EventData* data = EventIdExtensions::GetData(event.id);
        const int now = data ? data->PurchaseBonusStep() : 0;
        if (now <= 0)
            continue; // it may bring one again
        // An event without a step never gets here, so its last step stays known and the counts are
        // converted once it has one again.
        const int before = std::exchange(player.bonusSteps[event.id.Value()], now);
        if (before <= 0 || before == now)
            continue;
        // Whole steps and the rest are converted apart, so whole steps stay exact. From a step of
        // 100 to one of 150, a count of 250 becomes 2 * 150 + 50 * 150 / 100 = 375, two and a half
        // steps as before.
        for (auto* count : {&event.bonusCurrencyProgress, &event.bonusCurrencyProgressClaimed})
            *count = *count / before * now + *count % before * now / before;
    }
}

std::int64_t Progress::TakeBonus(ServedPlayer& player, const EventData& data) {
    KeepBonuses(player);
    Meta::Account::Event* event = Goods::Find(player.account.events, data.EventId());
    const int step = data.PurchaseBonusStep();
    // Both counts are in today's step by now. With a step of 100, 250 counted and none claimed, 2
    // are due; 200 become claimed and 50 stay for the next time.
    const std::int64_t due =
        event && step > 0 ? (event->bonusCurrencyProgress - event->bonusCurrencyProgressClaimed) / step : 0;
    if (due > 0)
        event->bonusCurrencyProgressClaimed += due * step;
    return due * data.PurchaseBonusValue();
}

bool Progress::IsDanced(const Meta::Account::GameplayEventData& row,
                        const GameplayEventDanceFloorData::DanceCombo& combo) {
    // Only the number of taunts is compared, so a combo without any is danced at once.
    return !row.rewardIsClaimed && row.competedTauntsCount >= combo.taunts.size();
}

std::function<void()> Progress::KeepLevels(ServedPlayer& player) {
    Meta::Account& account = player.account;
    std::vector<std::function<void()>> kept;
    Lost lost;
    const auto keepPass = [&](auto& pass, auto find) {
        kept.push_back(KeepLevel(pass, find));
        if (!player.isInhabitant) // who fetches nothing
            KeepRewards(lost, pass, find);
    };
    keepPass(account.battlePass, [id = account.battlePass.id] { return BattlePassIdExtensions::GetData(id); });
    keepPass(account.clanPass, [id = account.clanPass.id] { return ClanPassIdExtensions::GetData(id); });
    for (Meta::Account::RewardPass& pass : account.rewardPasses)
        keepPass(pass, [id = pass.id] { return RewardPassDataIdExtensions::GetData(id); });
    // Notes the steps of now, from which the second call below converts to the new ones.
    KeepBonuses(player);
    if (!player.isInhabitant)
        lost.push_back(KeepStops(account));
    // The level is worked out with the old costs here, its experience with the new ones inside.
    // The larger value stays, so nobody loses experience.
    return [&player, level = Goods::LevelOf(account), kept = std::move(kept), lost = std::move(lost)] {
        std::uint32_t& experience = player.account.experience;
        experience =
            std::max(experience, static_cast<std::uint32_t>(PlayerProgressionConfig::Instance().GetExperience(level)));
        for (const auto& keep : kept)
            keep();
        KeepBonuses(player);
        Dues left;
        for (const auto& takeLost : lost)
            takeLost(left);
        Goods::GiveLeft(player, left, "inbox_rewards_header");
    };
}

void Progress::CloseRound(Meta::Account::ClanPass& pass, const ClanPass& data) {
    // Points beyond the cycle count for the next round: with 1000 for the levels, 300 for the
    // cycle and 1350 points, 1050 remain. The subtraction is unsigned, so progress must cover the
    // cycle.
    ++pass.claimedExtraLevelCyclesCount;
    pass.progress -= static_cast<std::uint32_t>(Progress::PointsForAll(data.extraLevelCycle));
    pass.claimedExtraLevelIds.clear();
    pass.claimedEliteExtraLevelIds.clear();
}

void Progress::CloseFetchedRound(Meta::Account::ClanPass& pass, const ClanPass& data) {
    const auto hasAll = [&data](const auto& claimed) {
        return std::ranges::all_of(data.extraLevelCycle,
                                   [&](const ClanPass::Level& level) { return Contains(claimed, level.id); });
    };
    // An empty cycle would pass as fully fetched and close a round for nothing. At most one round
    // is closed by a call.
    if (!data.extraLevelCycle.empty() && hasAll(pass.claimedExtraLevelIds) &&
        (!pass.isElite || hasAll(pass.claimedEliteExtraLevelIds)) &&
        pass.progress >= PointsForAll(data.levels) + PointsForAll(data.extraLevelCycle))
        CloseRound(pass, data);
}

void Progress::CountSpent(ServedPlayer& player, Currency currency, std::int64_t amount) {
    Count(player, QuestCounter::Type::CurrencySpent, static_cast<int>(amount), [currency](const QuestCounter& counter) {
        return counter.currencySpentModifier.priceType == currency ||
               counter.currencySpentModifier.priceType == Currency::None;
    });
    // Of several events the player sees the first.
    const EventData& shown = *EventData::CurrentInstance();
    const int threshold = currency == Currency::Hard   ? shown.HardCurrencyPurchaseBonusThreshold()
                          : currency == Currency::Soft ? shown.SoftCurrencyPurchaseBonusThreshold()
                                                       : 0;
    // Spending the threshold adds one step: with a step of 1000 and a threshold of 50, each unit
    // counts 20. The check for 0 leaves out other currencies and keeps the division valid.
    if (Meta::Account::Event* event = Goods::Find(player.account.events, shown.EventId()); event && threshold > 0)
        event->bonusCurrencyProgress += amount * (shown.PurchaseBonusStep() / threshold);
}

void Progress::TellDailyHeroes(Meta::Account& account) {
    // Built anew each time. Days without a hero are left out, so each entry carries its day.
    account.dailyRewardHeroes.clear();
    for (int day = 0; day < PlayerProgressionConfig::Instance().DailyRewardsCount(); ++day)
        if (const Data::HeroId hero = HeroOfDay(account, day); hero.IsValidValue())
            account.dailyRewardHeroes.push_back({static_cast<std::uint8_t>(day), hero});
}

Data::HeroId Progress::HeroOfDay(Meta::Account& account, int day) {
    const PlayerProgressionConfig::Reward& reward = PlayerProgressionConfig::Instance().GetDailyReward(day);
    if (reward.type != PlayerProgressionConfig::Reward::Type::HeroShardsWithHardCurrency)
        return {};
    // Planned heroes go first, in their order. After them the first playable one that he needs is
    // taken, which is the same for each such day.
    for (const auto& planned : reward.heroes)
        if (Goods::NeedsShards(account, planned.heroId))
            return planned.heroId;
    for (const HeroData* hero : HeroesDataCollection::Instance().GetPlayableOperators())
        if (Goods::NeedsShards(account, hero->HeroId()))
            return hero->HeroId();
    return {};
}
