/*
 * Checks how CheckPlayerIsFair judges one player of a still match: by the share of it he was
 * present for, then by whether he did anything there. The fixture writes known thresholds into the
 * shared server config, and BeIdle sets up a player who can fail for idleness alone. The tests
 * then alter his figures and ask again, on three levels.
 */
#include "battle/FairPlay.h"

#include "battle/StillMatch.h"
#include "content/battle/LevelData.h"
#include "session/GameServerConfig.h"

using namespace Game;

namespace {

struct FairPlayTest : StillMatch {
    explicit FairPlayTest(std::string_view level = "HarborControl")
        : StillMatch(level), player(*(gang.empty() ? others : gang)[0]->Player) {
        Set(GameServerConfig::Instance(), R"({"fairPlayDetectionSettings": {"minRequiredPlaytimePercentsAsBot": 60,
            "botReconnectsTreshold": 2, "movementDistanceTreshold": 10, "minimumGameDurationTresholdMS": 60000}})");
    }
    bool IsFair() { return MatchResultHelper::CheckPlayerIsFair(player); }
    // Being there for 90 of 100 seconds passes the playtime rule, so a failure after this comes
    // from idleness: 5 walked is under the threshold of 10.
    BattleManager::Player::Stats& BeIdle() {
        SetTime(100);
        player.isBot = false;
        player.InGameDuration = 90;
        BattleManager::Player::Stats& life = *player.CurrentStats();
        life.DistanceTravelledWalking = 5;
        life.UsedAnyControllable = true;
        return life;
    }

    BattleManager::Player& player;
};

struct OneLifeFairPlayTest : FairPlayTest {
    OneLifeFairPlayTest() : FairPlayTest("IslandRoyale") {}
};

struct ZombiesFairPlayTest : FairPlayTest {
    ZombiesFairPlayTest() : FairPlayTest("Lighthouse") {}
};

} // namespace

TEST_F(FairPlayTest, WhoWasThereForTooLittleOfTheMatchIsTakenForABot) {
    SetTime(100);
    player.CurrentStats()->DistanceTravelledWalking = 50;
    // The 60 percent is of time missed, limit included: 40 of 100 seconds leaves 60 missing and
    // fails, 41 leaves 59 and passes. Two reconnects excuse even 30 seconds.
    const struct {
        float seconds;
        int reconnects;
        bool isBot;
        bool isFair;
    } cases[] = {{30, 1, false, false},
                 {40, 1, false, false},
                 {41, 1, false, true},
                 {30, 2, false, true},
                 {100, 1, true, false}};
    for (const auto& [seconds, reconnects, isBot, isFair] : cases) {
        player.InGameDuration = seconds;
        player.ReconnectsCount = reconnects;
        player.isBot = isBot;
        EXPECT_EQ(IsFair(), isFair) << seconds << " " << reconnects << " " << isBot;
    }
}

TEST_F(FairPlayTest, IdlenessCountsWhereNobodyIsSentAwayForIt) {
    BattleManager::Player::Stats& life = BeIdle();
    EXPECT_FALSE(IsFair());
    Vexnet::NetworkEnviroment::SetType(Vexnet::NetworkType::Server);
    EXPECT_TRUE(IsFair());
    Vexnet::NetworkEnviroment::SetType(Vexnet::NetworkType::Offline);
    life.OutcomeManDamage = 2;
    EXPECT_TRUE(IsFair()) << "he stood at his gun";
    // His 2 cleared him until the others got 4 each, so damage is weighed against theirs.
    for (const auto& other : match.Battle().GetPlayers())
        if (other.get() != &player)
            other->CurrentStats()->OutcomeManDamage = 4;
    EXPECT_FALSE(IsFair()) << "his gun fired by itself";
    life.DistanceTravelledWalking = 15;
    EXPECT_TRUE(IsFair());
}

TEST_F(OneLifeFairPlayTest, IdlenessCountsInALongMatch) {
    BattleManager::Player::Stats& life = BeIdle();
    EXPECT_FALSE(IsFair());
    life.DistanceTravelledWalking = 10;
    EXPECT_TRUE(IsFair());
    life.UsedAnyControllable = false;
    EXPECT_TRUE(IsFair()) << "he found no box";
    life.DistanceTravelledWalking = 5;
    life.DistanceTravelledDriving = 300;
    EXPECT_TRUE(IsFair());
    life.DistanceTravelledDriving = 0;
    EXPECT_FALSE(IsFair());
    // Dying at 60 cuts his match to 60 seconds, which does not exceed the 60000 ms minimum, so his
    // idleness no longer counts.
    player.LastDeathTime = GameTime::Seconds(60); // he could not play longer
    EXPECT_EQ(BotDetectionReport(player).gameDuration, GameTime::Seconds(60));
    EXPECT_TRUE(IsFair());
    // Ends the entry that life refers to; with no lives left the report must still call him
    // active.
    player.stats.clear();
    EXPECT_TRUE(AFKDetectionReport(player).controllableActivity);
}

TEST_F(ZombiesFairPlayTest, WhoLetsOthersFightForHimHasNotPlayed) {
    int& helps = BeIdle().Cures;
    EXPECT_FALSE(IsFair());
    helps = 2;
    EXPECT_TRUE(IsFair()) << "he helped his mates up";
    helps = 0;
    player.stats.emplace_back(); // he fell and has just come back
    player.stats.front().DistanceTravelledWalking = 30;
    EXPECT_TRUE(IsFair());
    SetTime(600);
    // Raised with the clock, since 90 of 600 seconds would already fail on playtime. The distance
    // demanded grows with time: 30 walked was enough at 100 seconds but not at 600.
    player.InGameDuration = 600;
    EXPECT_FALSE(IsFair()) << "he put the device away after a minute";
    player.stats.front().DistanceTravelledWalking = 100;
    EXPECT_TRUE(IsFair());
}
