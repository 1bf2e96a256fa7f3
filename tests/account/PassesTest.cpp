/*
 * Feeds account snapshots to the account and checks what it derives for battle, clan and reward
 * passes and for marathons. Run() reads a record from JSON and makes it the scheduled one, then
 * Take() hands the account a snapshot with the player's progress, and the info object that comes
 * back is compared with values worked out by hand. The schedule has to be filled before the
 * snapshot is taken, and nothing else runs because the fixture empties it first.
 */
#include "account/Passes.h"
#include "account/Account.h"
#include "content/ReadRecord.h"
#include "engine/TestWorld.h"
#include "meta/ServerTime.h"
#include "meta/messages/AccountSnapshot.h"
#include "progression/MarathonData.h"
#include "progression/passes/PassInfo.h"
#include "progression/passes/RewardPassData.h"
#include "progression/schedule/ScheduleConfig.h"

#include <gmock/gmock.h>

using namespace Game;
using testing::ElementsAre;
using testing::IsEmpty;
using Ids = std::vector<int>;

namespace {

struct PassesTest : testing::Test {
    // The body runs after the members are built, so it clears the schedule that belongs to this
    // test's world.
    PassesTest() { ScheduleConfig::Instance().schedule.clear(); }

    // Lets a record run from now on, without end.
    template <class T>
    T& Run(const char* fields) {
        // The schedule stores the address of the record, so the record must stay where Read() put
        // it for as long as the schedule is used.
        T& record = Read<T>(fields);
        ScheduleConfig& config = ScheduleConfig::Instance();
        config.schedule.emplace_back().schedulable = &record;
        // Called after the entry is added, so that the config takes in the new entry as it would
        // one read from its fields.
        config.AfterFieldsRead();
        return record;
    }
    // Works on a copy, so the caller can go on editing its snapshot between calls. The version
    // grows with each call, which makes every snapshot newer than the one before it.
    Account& Take(Meta::Account snapshot) {
        snapshot.playerId = "mara";
        snapshot.version = ++version;
        Account::Instance().Init(snapshot, false);
        return Account::Instance();
    }

    TestWorld world;
    std::uint64_t version = 0;
};

TEST_F(PassesTest, BattlePassListsWhatCanBeClaimed) {
    // The levels end at 10, 20 and 30 points and the extra ones at 35 and 40. Level 1 has no elite
    // reward and level 3 has no reward at all, which is why those ids are absent from the expected
    // lists.
    Run<BattlePass>(R"({"id": 7,
        "levels": [{"id": 1, "requiredProgressDelta": 10, "basicReward": {"_baseReward": [1, 1]}},
                   {"id": 2, "requiredProgressDelta": 10, "basicReward": {"_baseReward": [1, 1]},
                    "eliteReward": {"_baseReward": [1, 1]}},
                   {"id": 3, "requiredProgressDelta": 10}],
        "extraLevelCycle": [{"id": 1, "requiredProgressDelta": 5, "basicReward": {"_baseReward": [1, 1]}},
                            {"id": 2, "requiredProgressDelta": 5, "basicReward": {"_baseReward": [1, 1]}}]})");
    // At 25 points two levels are done and 5 points count towards level 3. At 30 the regular
    // levels are passed, and the objective goes on as level 4, numbered after the three levels. At
    // 40 the last extra level is full, so the objective stays at level 5 with 5 of 5 points.
    const struct {
        std::uint16_t progress;
        bool isElite;
        Ids basic, elite, extra;
        int objective, objectiveProgress;
        bool passed;
    } cases[] = {
        {0, true, {}, {}, {}, 1, 0, false},       {10, true, {1}, {}, {}, 2, 0, false},
        {25, false, {1, 2}, {}, {}, 3, 5, false}, {25, true, {1, 2}, {2}, {}, 3, 5, false},
        {30, true, {1, 2}, {2}, {}, 4, 0, true},  {40, true, {1, 2}, {2}, {1, 2}, 5, 5, true},
    };
    Meta::Account snapshot;
    // A running pass isn't enough: the snapshot must also say that the player's pass is active.
    EXPECT_EQ(Take(snapshot).GetBattlePassInfo(), nullptr);
    snapshot.battlePassIsActive = true;
    snapshot.battlePass.id = Data::BattlePassId(7);
    for (const auto& [progress, isElite, basic, elite, extra, objective, objectiveProgress, passed] : cases) {
        snapshot.battlePass.progress = progress;
        snapshot.battlePass.isElite = isElite;
        const BattlePassInfo* info = Take(snapshot).GetBattlePassInfo();
        ASSERT_TRUE(info);
        EXPECT_EQ(info->readyToClaimBasicRewards, basic) << progress;
        EXPECT_EQ(info->readyToClaimEliteRewards, elite) << progress;
        EXPECT_EQ(info->readyToClaimExtraRewards, extra) << progress;
        EXPECT_EQ(info->currentObjectiveInfo.levelId, objective) << progress;
        EXPECT_EQ(info->currentObjectiveInfo.currentProgress, objectiveProgress) << progress;
        EXPECT_EQ(info->passed, passed) << progress;
    }
    // The snapshot still has the 40 points and the elite flag of the last case.
    snapshot.battlePass.claimedLevelIds = {1, 2};
    const BattlePassInfo* info = Take(snapshot).GetBattlePassInfo();
    EXPECT_TRUE(info->allBasicRewardsClaimed) << "the third level has none";
    // The basic reward of level 2 is claimed, but its elite reward isn't, so the level still
    // counts as not claimed.
    EXPECT_EQ(info->GetMinNonClaimedLevelId(), 2);
    snapshot.battlePass.id = Data::BattlePassId(8);
    EXPECT_EQ(Take(snapshot).GetBattlePassInfo(), nullptr) << "another one runs";
}

TEST_F(PassesTest, ClanPassGoesOnInCycles) {
    Run<ClanPass>(R"({"id": 7, "levels": [{"id": 1, "requiredProgressDelta": 3}],
        "extraLevelCycle": [{"id": 1, "requiredProgressDelta": 5, "basicReward": {"_baseReward": [1, 1]}},
                            {"id": 2, "requiredProgressDelta": 5, "basicReward": {"_baseReward": [1, 1]}}]})");
    Meta::Account snapshot;
    snapshot.clanPassIsActive = true;
    snapshot.clanPass.id = Data::ClanPassId(7);
    // Of the 20 points 3 go to the only level. The other 17 make one whole cycle of 10, then 5 for
    // the first extra level of the next cycle and 2 towards its second. The 4 claimed cycles
    // aren't taken off the progress.
    snapshot.clanPass.progress = 20;
    snapshot.clanPass.claimedExtraLevelCyclesCount = 4;
    const ClanPassInfo* info = Take(snapshot).GetClanPassInfo();
    ASSERT_TRUE(info);
    EXPECT_THAT(info->readyToClaimBasicExtraRewards, ElementsAre(1, 2));
    // Gives 13: one level and five cycles of two make 11, the first extra level of the sixth cycle
    // is 12, and the current one follows.
    EXPECT_EQ(info->currentObjectiveInfo.levelId, 2 + 2 * (4 + 1) + 1);
    EXPECT_EQ(info->currentObjectiveInfo.currentProgress, 2);
}

TEST_F(PassesTest, RewardPassCountsTheRowsThatThePlayerHolds) {
    const RewardPassData& pass = Run<RewardPassData>(R"({"id": 7,
        "levels": [{"id": 1, "requiredProgressDelta": 10}, {"id": 2, "requiredProgressDelta": 10}],
        "extraLevels": [{"id": 8, "requiredProgressDelta": 10}, {"id": 9, "requiredProgressDelta": 20}],
        "rows": [{"id": 1, "_levelRewards": [{"levelId": 1, "_reward": {"_baseReward": [1, 1]}},
                                             {"levelId": 2, "_reward": {"_baseReward": [1, 1]}}]},
                 {"id": 2, "_levelRewards": [{"levelId": 1, "_reward": {"_baseReward": [1, 1]}}]}]})");
    Meta::Account snapshot;
    snapshot.rewardPasses.resize(1);
    snapshot.rewardPasses[0].id = pass.RewardPassDataId();
    // The levels take 20 points. One round of the extra levels takes 10 + 20 = 30, so 65 is two
    // rounds and 5 points into level 8.
    snapshot.rewardPasses[0].progress = 20 + 65;
    // The player holds row 1 with its first level claimed, and row 5, which the record doesn't
    // have and which is therefore left out of the available rows.
    snapshot.rewardPasses[0].rows = {{1, {1}, {}}, {5, {}, {}}};
    const RewardPassInfo* info = Take(snapshot).GetRewardPassInfo(pass.RewardPassDataId());
    ASSERT_TRUE(info);
    EXPECT_THAT(info->availableRowIds, ElementsAre(1));
    EXPECT_TRUE(info->IsClaimedReward(1, 1));
    EXPECT_TRUE(info->IsReadyToClaimReward(1, 2));
    // Level 1 is reached, but the player doesn't hold row 2.
    EXPECT_FALSE(info->IsReadyToClaimReward(2, 1));
    EXPECT_EQ(info->GetMinNonClaimedLevelId(), 2);
    EXPECT_EQ(info->currentObjectiveInfo.levelId, 8);
    EXPECT_EQ(info->currentObjectiveInfo.currentProgress, 5);
    // Counts on through the rounds: 2 levels, 4 extra levels from two rounds, and 1 for the level
    // in progress, which makes 7.
    EXPECT_EQ(info->currentObjectiveInfo.uiLevel, 1 + 2 + 4);
}

TEST_F(PassesTest, MarathonsWaitBetweenTheirRewards) {
    MarathonData& data = Run<MarathonData>(R"({"id": 7, "_rewards": [{}, {}], "_rewardClaimTimeout": 60})");
    // The collection is looked up by id through a cache, so the cache is reset once the new
    // element is in.
    MarathonDataCollection::Instance().elements.push_back(&data);
    MarathonDataCollection::Instance().ResetCache();
    const auto now = static_cast<std::uint32_t>(Meta::ServerTime::UtcNowTimestamp());
    // With a timeout of 60 seconds, a claim 61 seconds ago lets the next reward through and one 30
    // seconds ago doesn't. In the last case the time is up, but both rewards have been claimed.
    for (const auto& [claimed, ago, isReady] :
         {std::tuple(1, 61u, true), std::tuple(1, 30u, false), std::tuple(2, 61u, false)}) {
        Meta::Account snapshot;
        snapshot.activeMarathon = {{Data::MarathonId(7), static_cast<std::uint8_t>(claimed), now - ago}};
        EXPECT_EQ(Take(snapshot).TryToGetReadyToShowMarathon() != nullptr, isReady) << claimed << " " << ago;
    }
}

} // namespace
