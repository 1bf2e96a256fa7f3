/*
 * Checks the rules of the team deathmatch: points for deaths, the hunted target, who wins and
 * when, and what goes into the statistics. The fixture fixes the settings that the expected
 * numbers rest on and records each change of the gang's target. Some tests let time pass between
 * deaths, others write scores, clock or statistics directly and ask for the result.
 */
#include "battle/rules/TeamDeathmatchGameLogic.h"

#include "battle_net/TimeManager.h"
#include "battle_net/sync/components/SyncVarComponents.h"
#include "content/battle/GameplayConfig.h"
#include "weapons/ShootingRange.h"

using namespace Game;
using testing::ElementsAre;

namespace {

struct TeamDeathmatchTest : ShootingRange {
    // The cast isn't checked at run time, so the level of the shooting range has to be played by
    // these rules.
    TeamDeathmatchTest() : rules(static_cast<TeamDeathmatchGameLogic&>(*match.Battle().GameLogic())) {
        // Fixed here so that the sums below hold whatever the content says: 2 points a death, 5
        // seconds to the next target, 8 to the respawn.
        Set(GameplayConfig::Instance(),
            R"({"teamDeathmatchSettings": {"respawnDelay": 8, "priorityTargetActivationDelay": 5, "winScoreValue": 100,
                "scorePerDeath": 2}})");
        // Losing a target is recorded as well, as a nullptr.
        rules.OnPriorityTargetChanged.Add([this](TeamId team, Character* target) {
            if (team == TeamId::GANG)
                targets.push_back(target);
        });
    }

    static void Kill(Character& victim, Character* killer, DamageType type = DamageType::Pistol) {
        victim.Health()->SetValue(0, {killer, type});
    }
    int Score(TeamId team) const { return rules.GetTeamScore(team); }

    TeamDeathmatchGameLogic& rules;
    std::vector<Character*> targets; // of the player's team, the gang
};

} // namespace

TEST_F(TeamDeathmatchTest, TheHuntedCountTwiceAndTheBestFollowsHim) {
    Character* hunted = rules.GangPriorityTargetCharacter();
    ASSERT_NE(hunted, nullptr);
    for (const Character* enemy : enemies)
        EXPECT_LE(enemy->Player->rating, hunted->Player->rating);
    // Best is one of the first two enemies and last one of the next two, each time passing over
    // the hunted. So the three are always different characters.
    Character& best = *(enemies[0] == hunted ? enemies[1] : enemies[0]);
    Character& last = *(enemies[2] == hunted ? enemies[3] : enemies[2]);
    best.Player->Score = 10;

    Kill(*hunted, own);
    // Twice the 2 points of a common death, for the player and for his team alike.
    EXPECT_EQ(own->Player->Score, 4);
    EXPECT_EQ(Score(TeamId::GANG), 4);
    EXPECT_EQ(rules.GangPriorityTargetCharacter(), nullptr);
    // He is dead himself when his time comes, and so takes the part when he is back.
    Run(1);
    // One second after the hunted. The next target is due at 5 seconds, but this one is back only
    // at 1 + 8 = 9. At 8 seconds there is still nobody, at 9.5 it is him.
    Kill(best, friends[0]);
    EXPECT_EQ(Score(TeamId::GANG), 6);
    Run(7);
    EXPECT_EQ(rules.GangPriorityTargetCharacter(), nullptr);
    Run(1.5);
    EXPECT_EQ(rules.GangPriorityTargetCharacter(), best.Player->ActiveAvatar());
    EXPECT_THAT(targets, ElementsAre(nullptr, best.Player->ActiveAvatar()));

    // By a teammate or by the world: the others get the points, nobody else.
    Kill(last, &best);
    // 6 + 2 = 8 for the gang, though the killer was of the victim's own team; his own score stays
    // at 10.
    EXPECT_EQ(Score(TeamId::GANG), 8);
    EXPECT_EQ(best.Player->Score, 10);
    EXPECT_THAT(match.complaints, testing::IsEmpty());
}

TEST_F(TeamDeathmatchTest, ScoreAndTimeDecide) {
    const int duration = rules.GameDuration() * 1000;
    const int overtime = GameplayConfig::Instance().teamDeathmatchSettings.maxOvertime * 1000;
    // Sets the clock and both scores, slot 0 for the gang and slot 1 for SWAT, and asks at once.
    // No step is made in between, so nothing but these three numbers changes.
    const auto winner = [&](int gang, int swat, int time) {
        Vexnet::NetworkEnviroment::TimeManager().CurrentTime = time;
        auto& scores = *rules.GetComponent<Vexnet::SyncIntVarComponent>();
        scores.SetValue(0, gang);
        scores.SetValue(1, swat);
        return rules.GetWinner(match.Battle().GetPlayers());
    };
    // At the very end of the time a lead of 99 to 97 doesn't count yet; 15 milliseconds later it
    // does.
    EXPECT_EQ(winner(99, 97, duration), TeamId::NONE);
    EXPECT_EQ(winner(99, 97, duration + 15), TeamId::GANG);
    // More than the 100 points needed, so it is over after one second.
    EXPECT_EQ(winner(98, 101, 1000), TeamId::SWAT);
    EXPECT_EQ(winner(100, 100, duration + overtime), TeamId::NONE);
    std::set<TeamId> drawn;
    // Past the overtime a draw is settled by lot. With even odds, thirty draws that all fall to
    // one side come about once in 500 million times. The set sorts them, so the order below is
    // that of the enum.
    for (int i = 0; i < 30; ++i)
        drawn.insert(winner(100, 100, duration + overtime + 15));
    EXPECT_THAT(drawn, ElementsAre(TeamId::GANG, TeamId::SWAT));
}

TEST_F(TeamDeathmatchTest, DeathsBecomeStatistics) {
    const auto stats = [](const Character* character) -> BattleManager::Player::Stats& {
        return *character->Player->CurrentStats();
    };
    input.direction = 270; // or he shoots
    Run(1);
    // Both enemies will fall to a sniper rifle, but only one death is to count among SniperKills.
    // The first is put at 15.5, the second at 10.
    Put(*enemies[0], 15.5f);
    Put(*enemies[1], 10);
    Run(0.1);
    // Each friend takes one point from one enemy at the same moment, so both assists run out
    // together.
    enemies[0]->Health()->SetValue(enemies[0]->Health()->GetValue() - 1, {friends[0], DamageType::Pistol});
    enemies[1]->Health()->SetValue(enemies[1]->Health()->GetValue() - 1, {friends[1], DamageType::Pistol});
    // The first enemy dies 0.1 seconds before the assist runs out, the second 0.2 seconds later
    // and so 0.1 too late.
    Run(GameplayConfig::Instance().assistTimeout - 0.1);
    Kill(*enemies[0], own, DamageType::SniperRifle);
    Run(0.2);
    Kill(*enemies[1], own, DamageType::SniperRifle);
    EXPECT_EQ(stats(own).kills[static_cast<std::size_t>(DamageType::SniperRifle)], 2);
    EXPECT_EQ(stats(own).SniperKills, 1);
    EXPECT_EQ(stats(friends[0]).Assists, 1);
    EXPECT_EQ(stats(friends[1]).Assists, 0) << "too long ago";
    Kill(*friends[0], own);
    EXPECT_EQ(stats(own).TotalKills(), 2) << "friends don't count";
}

TEST_F(TeamDeathmatchTest, WhatALauncherSendsIsAmongTheExplosives) {
    BattleManager::Player::Stats& stats = *own->Player->CurrentStats();
    // 3 from the launcher and 1 frag grenade make the 4 explosive kills expected below; the 2 of
    // the assault rifle belong to the primary weapon.
    stats.kills[static_cast<std::size_t>(DamageType::MGLGrenade)] = 3;
    stats.kills[static_cast<std::size_t>(DamageType::FragGrenade)] = 1;
    stats.kills[static_cast<std::size_t>(DamageType::AssaultRifle)] = 2;
    const MatchResultsData result = match.Battle().MatchResultHelper()->GenerateMatchResult();
    const auto& players = result.Rounds[0].Players;
    const PlayerResultData::Life& life =
        std::ranges::find(players, own->Player->id, &PlayerResultData::PlayerId)->Lifes.back();
    EXPECT_EQ(life.PrimaryWeaponKills, 2);
    EXPECT_EQ(life.ExplosiveKills, 4);
}
