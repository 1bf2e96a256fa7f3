#include "battle/rules/AbstractPvPGameLogic.h"
#include "weapons/ShootingRange.h"

#include <set>

using namespace Game;
using Engine::Vector3;

namespace {

struct RespawnTest : ShootingRange {
    RespawnTest() : rules(static_cast<AbstractPvPGameLogic&>(*match.Battle().GameLogic())) {}

    std::set<float> PlacesDrawn() {
        std::set<float> places;
        for (int i = 0; i < 60; ++i)
            places.insert(rules.GetRespawnPoint(TeamId::GANG)->Position().z);
        return places;
    }

    AbstractPvPGameLogic& rules;
};

} // namespace

TEST_F(RespawnTest, BackWhereTheEnemiesAreFarthest) {
    // The team's seven places stand in a row.
    std::set<float> all;
    for (const Engine::Transform* point : rules.GangRespawnsPoints())
        all.insert(point->Position().z);
    ASSERT_EQ(all.size(), 7u);
    Set(rules, R"({"_minRespawnPointsSelectionSize": 3})");
    for (Character* enemy : enemies)
        enemy->GetTransform().SetPosition({-20, 0, -30});
    EXPECT_EQ(PlacesDrawn(), std::set<float>(std::next(all.begin(), 4), all.end()));

    match.complaints.clear();
    Set(rules, R"({"_respawnPointToCharacterIgnoreDistance": 1000})");
    EXPECT_EQ(PlacesDrawn(), all);
    EXPECT_THAT(match.complaints, testing::Each("No suitable respawn point found, picking random"));
}

TEST_F(RespawnTest, TheDeadComeBackWholeAndAreHuntedAgain) {
    Character& victim = *enemies[0];
    BattleManager::Player& player = *victim.Player;
    const auto isHunted = [&] {
        const auto& hunted = *rules.GetEnemies(TeamId::GANG);
        return std::find(hunted.begin(), hunted.end(), player.ActiveAvatar()) != hunted.end();
    };
    const std::size_t lives = player.stats.size();
    victim.Health()->SetValue(0, {own, DamageType::Pistol});
    EXPECT_FALSE(isHunted());
    EXPECT_TRUE(player.stats.back().IsDead);
    EXPECT_EQ(player.LastKiller, own);

    const double died = Now();
    EXPECT_TRUE(match.RunUntil([&] { return !player.ActiveAvatar()->Health()->IsDead; }, 20));
    EXPECT_NEAR(Now() - died, rules.GetRespawnDelay(player), 0.05);
    EXPECT_TRUE(isHunted());
    EXPECT_EQ(player.stats.size(), lives + 1);
    EXPECT_EQ(player.ActiveAvatar()->Health()->GetValue(), player.ActiveAvatar()->Health()->GetMaxValue());
}
