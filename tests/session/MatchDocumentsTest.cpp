/*
 * Covers two sets of helpers around the meta server's messages. One turns a match record into the
 * document that battles use and back, where some numbers become narrower on the way. The other
 * picks out of the event for a finished match the part that belongs to its type, as the event has
 * room for the results of several types at once.
 */
#include "engine/TestWorld.h"
#include "meta/MatchDoneExtensions.h"
#include "session/MatchInfoExtensions.h"

#include <gtest/gtest.h>

using namespace Game;
using Meta::MatchType;

TEST(MatchInfoExtensions, RecordsBecomeDocumentsAndBack) {
    Meta::MatchInfo record;
    record.matchId = "m";
    record.matchType = MatchType::Custom;
    record.eventId = Data::EventId(4);
    Meta::MatchInfo::Player& player = record.players.emplace_back();
    player.team = Meta::TeamId::Swat;
    player.avatarId = Data::AvatarId(12);
    player.equippedEmotions = {Data::HeroEmotionId(7)};
    player.presets.resize(1);
    player.presets[0].hero.talents = {1, 2};
    // Too large for the 16 bits of a module id in the document: 70000 - 65536 leaves 4464, which
    // is expected below.
    player.presets[0].primaryWeapon.moduleIds = {Data::ModuleId(70000)};
    player.presets[0].firstAbility.upgrades = {{3, 4}};

    MatchInfo document = MatchInfoExtensions::Convert(record);
    EXPECT_EQ(document.matchEventId, Data::EventId(4));
    ASSERT_EQ(document.Players.size(), 1u);
    PlayerData& data = document.Players[0];
    EXPECT_EQ(data.Team, TeamId::SWAT);
    EXPECT_EQ(data.AvatarId, 12);
    EXPECT_EQ(data.EquippedHeroEmotionIds, std::vector<std::uint16_t>{7});
    EXPECT_EQ(data.Presets[0].Hero.Talents, (std::vector<int>{1, 2}));
    EXPECT_EQ(data.Presets[0].PrimaryWeapon.ModulesIds, std::vector<std::uint16_t>{70000 - 65536});
    EXPECT_EQ(data.Presets[0].FirstAbility.Upgrades[0].Level, 4);

    // Going back, the level is cut to 8 bits: 300 - 256 leaves 44.
    data.Presets[0].PrimaryWeapon.Level = 300;
    const Meta::MatchInfo back = MatchInfoExtensions::Convert(document);
    EXPECT_EQ(back.matchType, MatchType::Custom);
    EXPECT_EQ(back.players[0].avatarId, player.avatarId);
    EXPECT_EQ(back.players[0].presets[0].primaryWeapon.level, 44);
}

TEST(MatchDoneExtensions, EachKindOfMatchHasItsOwn) {
    // Both kinds of results are filled in with different sizes and levels, so a helper that reads
    // the wrong part gives a wrong number.
    Meta::MatchDoneEvent event;
    event.ratingMatchRewards.rewardsIgnored = true;
    event.ratingMatchRewards.rewards.resize(2);
    event.ratingMatchRewards.patchRewards.resize(1);
    event.battleRoyaleRewards.patchRewards.resize(3);
    event.ratingMatchResults.levelId = Data::LevelId(1);
    event.battleRoyaleResults.levelId = Data::LevelId(2);
    // A custom match takes its level from the rating results but has no rewards. A zombie match
    // takes neither, so its level is the 0 of results that nobody filled in.
    const struct {
        MatchType type;
        bool isIgnored;
        std::size_t rewards, patches;
        int level;
    } cases[] = {{MatchType::Rating, true, 2, 1, 1},
                 {MatchType::BattleRoyale, false, 0, 3, 2},
                 {MatchType::Custom, false, 0, 0, 1},
                 {MatchType::Zombie, false, 0, 0, 0}};
    for (const auto& expected : cases) {
        event.matchType = expected.type;
        EXPECT_EQ(MatchDoneExtensions::IsRewardsIgnored(event), expected.isIgnored);
        EXPECT_EQ(MatchDoneExtensions::GetMatchRewards(event).size(), expected.rewards);
        EXPECT_EQ(MatchDoneExtensions::GetPatchRewards(event).size(), expected.patches);
        EXPECT_EQ(MatchDoneExtensions::GetLevelId(event), Data::LevelId(expected.level));
    }
    // The loop has left the type at Zombie, its last case. Completed waves alone don't make the
    // match count for something.
    event.zombieMatchResults.completedWaves = 3; // the account has none of them
    EXPECT_TRUE(MatchDoneExtensions::IsForNothing(event));
    // One entry in the event's common rewards is enough, whatever the type is.
    event.rewards.resize(1);
    EXPECT_FALSE(MatchDoneExtensions::IsForNothing(event)) << "whatever a server keeps of them";
}
