/*
 * Checks how PlayerPatchState counts kills, deaths, damage and dances and when counters earn
 * badges. Five players of three teams share the list named all, which is passed along so that a
 * state can look at the others. The tests first set the badges they need, then report events with
 * times in milliseconds and read the counters. Badges that own earns are also noted through his
 * callback.
 */
#include "battle/PlayerPatchState.h"
#include "engine/TestWorld.h"

#include <gmock/gmock.h>

using namespace Game;
using Id = PatchCounterId;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

struct PlayerPatchStateTest : testing::Test {
    // The members are complete when this body runs, so all is filled although it is declared last.
    PlayerPatchStateTest() {
        for (PlayerPatchState* player : all)
            player->RoundStarted();
    }

    // The shipped badges have other thresholds.
    static void SetBadges(std::initializer_list<std::pair<Id, int>> badges) {
        auto badge = badges.begin();
        for (PatchData* patch : PatchesDataCollection::Instance().GetItems()) {
            patch->counterId = badge != badges.end() ? badge->first : Id::None;
            // Moves on to the next badge after reading this one, so counterId above must be set
            // first.
            patch->counterThresholdValue = badge != badges.end() ? badge++->second : 1;
        }
    }
    void Kill(PlayerPatchState& killer, PlayerPatchState& victim, int time, DamageType type = DamageType::Pistol) {
        // Both sides have to hear of a kill, the killer first and at the same time as the victim.
        killer.Kill(all, victim, type, GameTime::Milliseconds(time));
        victim.Die(&killer, type, GameTime::Milliseconds(time));
    }

    TestWorld world;
    std::vector<int> earned;
    PlayerPatchState own{"own", TeamId::GANG, {}, [this](Data::PatchId id) {
                             earned.push_back(id.Value());
                         }};
    PlayerPatchState mate{"mate", TeamId::GANG, {}};
    PlayerPatchState enemy{"enemy", TeamId::SWAT, {}};
    PlayerPatchState other{"other", TeamId::SWAT, {}};
    PlayerPatchState bunny{"bunny", TeamId::ZOMBIE, {}};
    std::vector<PlayerPatchState*> all{&own, &mate, &enemy, &other, &bunny};
};

} // namespace

TEST_F(PlayerPatchStateTest, BadgesComeAtTheirThresholdsAndTheHighestStartsAnew) {
    SetBadges({{Id::KillStreak, 3}, {Id::KillStreak, 5}});
    // The third kill earns the first badge and the fourth nothing. The fifth earns the second,
    // which is the highest, and sets the counter back to 0.
    for (int kill = 1; kill <= 4; ++kill)
        Kill(own, enemy, kill * 10000);
    EXPECT_THAT(earned, ElementsAre(1));
    Kill(own, enemy, 50000);
    EXPECT_THAT(earned, ElementsAre(1, 2));
    EXPECT_EQ(own.GetCounter(Id::KillStreak), 0);
    Kill(own, enemy, 60000);
    Kill(own, enemy, 70000);
    // The streak itself runs on over the badges: 5 + 2 kills.
    EXPECT_EQ(own.KillStreak(), 7);
    Kill(enemy, own, 80000);
    EXPECT_EQ(own.KillStreak(), 0);
    EXPECT_EQ(enemy.GetCounter(Id::KillSpecialKillstreak), 1);
    // Had the two kills before his death still counted, this would be the third and reach the
    // first threshold.
    Kill(own, enemy, 90000);
    EXPECT_EQ(earned.size(), 2u);
    EXPECT_EQ(own.Patches().size(), 2u);

    PatchesDataCollection::Instance().GetItems()[0]->groupId = {}; // not given any more
    own.IncrementCounter(Id::KillStreak, 2);
    EXPECT_EQ(earned.size(), 2u);
}

TEST_F(PlayerPatchStateTest, KillsInARowExtendTheirTime) {
    SetBadges({});
    std::vector<int> counts;
    // The gaps are 2500, 900 and 2600 ms. The third kill still counts although it comes 3400 after
    // the first, because time runs from the last kill; the final gap is too long and the count
    // restarts at 1.
    for (const int time : {0, 2500, 3400, 6000}) {
        Kill(own, enemy, time);
        counts.push_back(own.GetCounter(Id::KillsInRaw));
    }
    EXPECT_THAT(counts, ElementsAre(1, 2, 3, 1));
}

TEST_F(PlayerPatchStateTest, WhoWasKilledCounts) {
    SetBadges({});
    Kill(own, enemy, 0);
    Kill(enemy, own, 10);
    EXPECT_EQ(own.GetCounter(Id::FirstKill), 1);
    EXPECT_EQ(enemy.GetCounter(Id::FirstKill), 0);
    // Own had killed this enemy just before, so the enemy pays him back.
    EXPECT_EQ(enemy.GetCounter(Id::KillYourLastKiller), 1);
    EXPECT_EQ(own.GetCounter(Id::KillEveryEnemy), 0);
    own.Revive();
    Kill(own, other, 20000);
    Kill(own, other, 30000);
    // Both of SWAT are dead by now. Killing the second one twice counts once, and the bunny of the
    // third team is not needed.
    EXPECT_EQ(own.GetCounter(Id::KillEveryEnemy), 1);
    EXPECT_EQ(own.GetCounter(Id::KillWhenDead), 0);
    // His last killer was enemy, but after coming back he killed other.
    EXPECT_EQ(own.GetCounter(Id::KillYourLastKiller), 0);
}

TEST_F(PlayerPatchStateTest, WhoComesBackIsNotHurtAnyMore) {
    SetBadges({});
    own.ChangeLowHealthStatus(true);
    Kill(own, enemy, 0);
    Kill(enemy, own, 10);
    EXPECT_EQ(own.GetCounter(Id::LowHealthMultipleKills), 1);
    own.Revive();
    Kill(own, enemy, 20000);
    // The kill after his return does not count as one at low health, and the earlier count is
    // gone.
    EXPECT_EQ(own.GetCounter(Id::LowHealthMultipleKills), 0);
}

TEST_F(PlayerPatchStateTest, GrenadeThatTakesItsThrowerAlong) {
    SetBadges({});
    constexpr GameTime moment = GameTime::Milliseconds(500);
    own.Kill(all, enemy, DamageType::FragGrenade, moment);
    own.Die(&own, DamageType::FragGrenade, moment);
    // One victim and himself are not enough. The second victim of the same moment makes it count,
    // though the thrower is already dead, and a third does not count it again.
    EXPECT_EQ(own.GetCounter(Id::MultipleExplosionKillsWithSelf), 0);
    own.Kill(all, other, DamageType::FragGrenade, moment);
    EXPECT_EQ(own.GetCounter(Id::MultipleExplosionKillsWithSelf), 1);
    own.Kill(all, enemy, DamageType::FragGrenade, moment);
    EXPECT_EQ(own.GetCounter(Id::MultipleExplosionKillsWithSelf), 1);
}

TEST_F(PlayerPatchStateTest, RoundsEndWithStreaksAndShares) {
    SetBadges({{Id::TotalManDamagePercent, 30}});
    own.EmitDamage(300);
    mate.EmitDamage(700);
    enemy.ReceiveDamage(1000);
    // The damage must be reported before this, since the shares are worked out from all players:
    // 300 and 700 of 1000 are 30 and 70 percent.
    for (PlayerPatchState* player : all)
        player->RoundOver(TeamId::GANG, all);
    EXPECT_EQ(own.Patches().size(), 1u);
    // The threshold of 30 fits twice into 70, and the rest of 10 stays in the counter.
    EXPECT_EQ(mate.GetCounter(Id::TotalManDamagePercent), 70 % 30);
    EXPECT_EQ(own.GetCounter(Id::WinStreak), 1);
    EXPECT_EQ(own.GetCounter(Id::NoIncomeDamageRoundStreak), 1);
    EXPECT_EQ(own.GetCounter(Id::WinWithoutKills), 1);
    // He killed nobody but dealt damage, which is enough to be hostile.
    EXPECT_EQ(own.GetCounter(Id::NoHostileActions), 0);
    EXPECT_EQ(enemy.GetCounter(Id::WinStreak), 0);

    own.TrackDance(4, Meta::ItemRarity::Rare);
    own.TrackDance(4, Meta::ItemRarity::Rare);
    // The same dance counts once, however often it is danced.
    EXPECT_EQ(own.GetCounter(Id::DancerRare), 1);
}
