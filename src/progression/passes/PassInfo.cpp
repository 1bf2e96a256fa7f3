/*
 * Turns the account's record of a pass and the pass now in the schedule into what can be shown and
 * claimed: levels reached, rewards ready, the next objective. Each Actualize gives null if the
 * schedule does not hold the player's pass, returns itself if it is still up to date, and
 * otherwise blanks itself and counts anew. The counting rests on ReachInto, which spends points
 * level by level, and what is left after the ordinary levels flows on into the extra ones.
 */
#include "progression/passes/PassInfo.h"

#include "account/Passes.h"
#include "content/look/UIConfig.h"
#include "core/text/TimeFormatter.h"
#include "meta/ServerTime.h"
#include "progression/passes/PassConfigs.h"
#include "progression/passes/RewardPassData.h"
#include "progression/schedule/ScheduleConfig.h"
#include "shop/products/PassProducts.h"

#include <algorithm>

namespace Game {

namespace {

bool Contains(const std::vector<int>& ids, int id) {
    return std::ranges::find(ids, id) != ids.end();
}

// How far points reach into a row of levels.
struct Reach {
    std::size_t levels = 0; // reached
    int rest = 0;           // points beyond them
};

// Each level states its own cost, not a running total. With levels of 100, 150 and 200, 300 points
// reach 2 levels and leave 50. Exactly enough points reach a level, and points past the last one
// stay in rest.
template <class Level>
Reach ReachInto(const std::vector<Level>& levels, int points) {
    Reach reach{0, points};
    while (reach.levels < levels.size() && reach.rest >= levels[reach.levels].requiredProgressDelta)
        reach.rest -= levels[reach.levels++].requiredProgressDelta;
    return reach;
}

// The same in levels that repeat.
struct CycleReach : Reach {
    int cycles = 0;
};

template <class Level>
CycleReach ReachIntoCycle(const std::vector<Level>& levels, int points) {
    int cycle = 0;
    for (const Level& level : levels)
        cycle += level.requiredProgressDelta;
    // With levels of 100 and 200 a cycle costs 300, so 750 points are 2 cycles, 1 level and a rest
    // of 50. A cycle that costs nothing, as with no levels, would divide by zero; it then counts
    // as no cycles with all levels reached, which callers rule out by comparing levels with the
    // size.
    return cycle > 0 ? CycleReach{ReachInto(levels, points % cycle), points / cycle}
                     : CycleReach{ReachInto(levels, points), 0};
}

// Of the reached levels those whose reward is there and not claimed.
template <class Level>
std::vector<int> FindReady(const std::vector<Level>& levels, const Reach& reach, PassReward Level::* reward,
                           const std::vector<int>& claimed) {
    // The ids keep the order of the levels, which the GetMinNonClaimedLevelId methods rely on when
    // they take the front one as the least.
    std::vector<int> ready;
    for (std::size_t i = 0; i < reach.levels; ++i)
        if ((levels[i].*reward).RewardListId().IsValidValue() && !Contains(claimed, levels[i].id))
            ready.push_back(levels[i].id);
    return ready;
}

template <class Level>
BasePassInfo::ObjectiveInfo ObjectiveOf(const Level& level, int progress) {
    return {level.id, progress, level.requiredProgressDelta};
}

// The pass that runs now and when it ends, if it is the player's.
template <class Pass, class AccountPass>
std::pair<const Pass*, int> FindCurrent(const std::optional<AccountPass>& accountPass) {
    const auto [pass, end] = ScheduleConfig::Instance().GetCurrentData<Pass>();
    // A pass that is not null also proves that accountPass has a value, so the callers may read it
    // after testing the pass alone.
    return {accountPass && pass && pass->id == accountPass->id.Value() ? pass : nullptr, end};
}

} // namespace

int BasePassInfo::EndTimeout() const {
    return Meta::ServerTime::GetRemainingSeconds(_endTimestamp);
}

std::string BasePassInfo::GetRemainigTimeString(bool colorRedIfExpires) const {
    return FormatTimeLeft(EndTimeout(), colorRedIfExpires);
}

std::string BasePassInfo::FormatTimeLeft(int seconds, bool colorRedIfExpires) {
    const std::string text = Utils::TimeFormatter::Format(seconds);
    // Strictly below the limit: with a limit of 3600, 3599 is red and 3600 is not.
    return colorRedIfExpires && seconds < BattlePassConfig::Instance().RemainingTimeToColorTimeToRed()
               ? UIConfig::GetColorizedString(text, UIConfig::Instance().redColor)
               : text;
}

const BattlePassInfo* BattlePassInfo::Actualize(const std::optional<AccountRecords::BattlePass>& accountPass) {
    const auto [pass, end] = FindCurrent<BattlePass>(accountPass);
    // The end is compared too, so a pass whose end was moved is counted anew even if IsOutdated
    // says no.
    if (!pass || (!IsOutdated() && end == _endTimestamp))
        return pass ? this : nullptr;
    *this = {};
    Init();
    _endTimestamp = end;
    passData = pass;
    passId = pass->id;
    hasElite = accountPass->hasElite;
    extraLevelCyclesCount = accountPass->extraLevelCyclesCount;

    const std::vector<BattlePass::Level>& levels = pass->levels;
    const Reach reach = ReachInto(levels, accountPass->progress);
    const auto& claimedBasic = accountPass->claimedBasicRewardLevelIds;
    const auto& claimedElite = accountPass->claimedEliteRewardLevelIds;
    readyToClaimBasicRewards = FindReady(levels, reach, &BattlePass::Level::basicReward, claimedBasic);
    if (hasElite)
        readyToClaimEliteRewards = FindReady(levels, reach, &BattlePass::Level::eliteReward, claimedElite);
    const bool isAtEnd = reach.levels == levels.size();
    // A pass without levels is at its end but not passed, and so gets a blank objective instead of
    // reading levels.back().
    passed = isAtEnd && !levels.empty();
    currentObjectiveInfo = passed    ? ObjectiveOf(levels.back(), levels.back().requiredProgressDelta)
                           : isAtEnd ? ObjectiveInfo()
                                     : ObjectiveOf(levels[reach.levels], reach.rest);

    if (pass->pointsProductPlacement && !passed) {
        // Counts the levels that one purchase of points would add. With levels of 100, 150 and
        // 200, progress 120 and 400 points bought, 520 reach all 3 and leave 70; extra levels of
        // 50 add 1, so 3 + 1 - 1 already reached makes 3.
        const Reach bought = ReachInto(levels, accountPass->progress + pass->pointsProductPlacement->points);
        const std::size_t extra =
            bought.levels == levels.size() ? ReachInto(pass->extraLevelCycle, bought.rest).levels : 0;
        buyableLevels = static_cast<int>(bought.levels + extra - reach.levels);
    }

    const auto last = levels.begin() + static_cast<std::ptrdiff_t>(std::min(reach.levels + 1, levels.size()));
    // A level without a basic reward cannot be claimed, so it counts as done: of 10 levels, 2
    // blank ones and 8 claimed make all. The range takes in the reached levels and the one in
    // progress.
    const auto blanks =
        static_cast<std::size_t>(std::count_if(levels.begin(), last, [](const BattlePass::Level& level) {
            return !level.basicReward.RewardListId().IsValidValue();
        }));
    allBasicRewardsClaimed = blanks + claimedBasic.size() == levels.size();
    allEliteRewardsClaimed = claimedElite.size() == levels.size();

    if (isAtEnd) {
        const std::vector<BattlePass::Level>& extra = pass->extraLevelCycle;
        const Reach extraReach = ReachInto(extra, reach.rest);
        for (std::size_t i = 0; i < extraReach.levels; ++i)
            reachedExtraLevels.push_back(extra[i].id);
        if (!extra.empty()) {
            // Once all extra levels are reached, the last one is shown as full: with two of 50 and
            // a rest of 120, next is 1 and the progress 50 of 50.
            const std::size_t next = std::min(extraReach.levels, extra.size() - 1);
            currentObjectiveInfo = ObjectiveOf(extra[next], next < extraReach.levels ? extra[next].requiredProgressDelta
                                                                                     : extraReach.rest);
            // Replaces the level's own id with a number that counts on: after 30 levels the second
            // extra one is 32.
            currentObjectiveInfo.levelId = static_cast<int>(levels.size() + next) + 1;
        }
        readyToClaimExtraRewards =
            FindReady(extra, extraReach, &BattlePass::Level::basicReward, accountPass->claimedExtraRewardLevelIds);
    }
    return this;
}

int BattlePassInfo::GetMinNonClaimedLevelId() const {
    const auto firstOf = [](const std::vector<int>& ids) {
        return ids.empty() ? 0 : ids.front();
    };
    const int basic = firstOf(readyToClaimBasicRewards);
    const int elite = hasElite ? firstOf(readyToClaimEliteRewards) : 0;
    // Zero means nothing is ready in that row, so the sum is then the other one. Basic 4 and elite
    // 2 give 2, basic 4 alone gives 4, and nothing at all gives 1.
    return std::max(1, basic && elite ? std::min(basic, elite) : basic + elite);
}

const ClanPassInfo* ClanPassInfo::Actualize(const std::optional<AccountRecords::ClanPass>& accountPass) {
    const auto [pass, end] = FindCurrent<ClanPass>(accountPass);
    if (!pass || (!IsOutdated() && end == _endTimestamp))
        return pass ? this : nullptr;
    *this = {};
    Init();
    _endTimestamp = end;
    passData = pass;
    passId = pass->id;
    hasElite = accountPass->hasElite;
    extraLevelCyclesCount = accountPass->extraLevelCyclesCount;
    canBuyPoints = pass->extraClanPassPointsKit && !pass->extraClanPassPointsKit->IsPurchasesLimitExceeded();
    own = *accountPass;

    using Level = ClanPass::Level;
    const auto findElite = [&](const std::vector<Level>& levels, const Reach& reach, const std::vector<int>& claimed) {
        return hasElite ? FindReady(levels, reach, &Level::eliteReward, claimed) : std::vector<int>();
    };
    const Reach reach = ReachInto(pass->levels, accountPass->progress);
    readyToClaimBasicRewards =
        FindReady(pass->levels, reach, &Level::basicReward, accountPass->claimedBasicRewardLevelIds);
    readyToClaimEliteRewards = findElite(pass->levels, reach, accountPass->claimedEliteRewardLevelIds);
    if (reach.levels < pass->levels.size()) {
        currentObjectiveInfo = ObjectiveOf(pass->levels[reach.levels], reach.rest);
        return this;
    }

    const std::vector<Level>& extra = pass->extraLevelCycle;
    // Rewards are counted through the extra levels once, while the objective below goes round:
    // with two of 100 and a rest of 250, both are claimable, and the objective is the first again
    // with 50.
    const Reach claimable = ReachInto(extra, reach.rest);
    readyToClaimBasicExtraRewards =
        FindReady(extra, claimable, &Level::basicReward, accountPass->claimedBasicExtraRewardLevelIds);
    readyToClaimEliteExtraRewards = findElite(extra, claimable, accountPass->claimedEliteExtraRewardLevelIds);
    if (const CycleReach inCycle = ReachIntoCycle(extra, reach.rest); inCycle.levels < extra.size()) {
        // The shown id goes up by all levels before it: with 30 levels, 5 extra ones, 2 counted
        // cycles and 1 more in the points, extra level 2 becomes 2 + 15 + 30 = 47.
        currentObjectiveInfo = ObjectiveOf(extra[inCycle.levels], inCycle.rest);
        // The extra levels are counted on.
        currentObjectiveInfo.levelId += static_cast<int>(extra.size()) * (extraLevelCyclesCount + inCycle.cycles) +
                                        static_cast<int>(pass->levels.size());
    }
    return this;
}

const RewardPassInfo* RewardPassInfo::Actualize(const AccountRecords::RewardPass& accountPass) {
    const RewardPassData* pass = nullptr;
    // Several reward passes may run at once, so the account's own is searched for among all
    // current entries.
    for (const Schedule::Entry* entry : ScheduleConfig::Instance().GetCurrentEntries<RewardPassData>())
        if (entry->SchedulableId() == accountPass.id.Value())
            pass = static_cast<const RewardPassData*>(entry->schedulable);
    if (!pass)
        return nullptr;
    if (!IsOutdated())
        return this;
    *this = {};
    Init();
    passData = pass;
    overallProgress = accountPass.progress;

    const std::vector<RewardPassData::Level>& levels = pass->levels;
    const Reach reach = ReachInto(levels, overallProgress);
    for (const RewardPassData::Row& row : pass->rows) {
        const auto held = std::ranges::find(accountPass.rows, row.id, &AccountRecords::RewardPassRow::rowId);
        if (held == accountPass.rows.end())
            continue;
        availableRowIds.push_back(row.id);
        for (std::size_t i = 0; i < reach.levels; ++i) {
            const RewardPassData::LevelReward* reward = row.GetReward(levels[i].id);
            // A list is made in either map only when a level goes into it, so none is empty and
            // GetMinNonClaimedLevelId may call front().
            if (reward && reward->Reward().RewardListId().IsValidValue())
                (Game::Contains(held->claimedLevelIds, levels[i].id) ? claimedRewards : readyToClaimRewards)[row.id]
                    .push_back(levels[i].id);
        }
    }

    const auto setObjective = [&](const RewardPassData::Level& level, int progress, std::size_t uiLevel) {
        currentObjectiveInfo = {{level.id, progress, level.requiredProgressDelta}, static_cast<int>(uiLevel)};
    };
    passed = reach.levels == levels.size();
    // The shown number counts on through the cycles: with 10 levels, 3 extra ones, 2 full cycles
    // and 1 level reached in the next, it is 1 + 1 + 10 + 6 = 18.
    const std::vector<RewardPassData::Level>& extra = pass->extraLevels;
    if (!passed)
        setObjective(levels[reach.levels], reach.rest, reach.levels + 1);
    else if (const CycleReach inCycle = ReachIntoCycle(extra, reach.rest); inCycle.levels < extra.size())
        setObjective(extra[inCycle.levels], inCycle.rest,
                     inCycle.levels + 1 + levels.size() + static_cast<std::size_t>(inCycle.cycles) * extra.size());
    return this;
}

bool RewardPassInfo::IsRowAvailable(int rowId) const {
    // Game:: is needed because the member Contains hides the free function.
    return Game::Contains(availableRowIds, rowId);
}

bool RewardPassInfo::Contains(const LevelsByRow& rewards, int rowId, int levelId) {
    const auto row = rewards.find(rowId);
    return row != rewards.end() && Game::Contains(row->second, levelId);
}

// Gives -1 where nothing is ready, unlike the battle pass, which gives 1.
int RewardPassInfo::GetMinNonClaimedLevelId() const {
    int least = -1;
    for (const auto& [_, levels] : readyToClaimRewards)
        least = least < 0 ? levels.front() : std::min(least, levels.front());
    return least;
}

// Takes the last row in the pass's own order, so it is the greatest id only if the rows are listed
// in rising order.
int RewardPassInfo::GetMaxAvailableRowId() const {
    return availableRowIds.empty() ? 1 : availableRowIds.back();
}

} // namespace Game
