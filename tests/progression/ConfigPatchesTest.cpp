/*
 * Pins down the exact bytes that four configuration records give in a patch, which rewards a
 * finished match yields by its type, and how seasons end and follow one another. The byte test
 * reads each record from JSON, writes it as a patch and compares hex text, two digits a byte. The
 * season tests set the clock of a TestWorld by hand, so that world comes first in each of them.
 */
#include "content/PatchAdvice.h"
#include "content/ReadRecord.h"
#include "engine/TestWorld.h"
#include "engine/json/FieldsJson.h"
#include "meta/ServerTime.h"
#include "progression/GameResultConfig.h"
#include "progression/MatchmakingConfig.h"
#include "progression/SeasonConfig.h"
#include "progression/quests/ZombieQuestData.h"

#include <gtest/gtest.h>

using namespace Game;

namespace {

// Stands for fields left at zero. A byte is two hex digits, so Zeros(12) gives 24 of them, the
// room of three 32-bit numbers.
std::string Zeros(std::size_t bytes) {
    return std::string(bytes * 2, '0');
}

} // namespace

TEST(ProgressionConfigs, TravelInPatchesInTheServersOrder) {
    TestWorld world;
    const PatchAdvice advice;
    // Numbers stand lowest byte first, and a list begins with its length in four bytes.
    // perSecAlive 2 becomes 00000040, the float 2.0, while winner1 3 is the integer 03000000. A
    // text has its length in one byte before it, so "a" is 0161. The two 0000803F are floats of
    // 1.0 that the JSON doesn't name.
    EXPECT_EQ(PatchOf<GameResultConfig>(R"({"modeRewards": [{"missionType": "Control", "softCurrency":
                  {"perWin": 1, "perSecAlive": 2, "winner1": 3, "loser5": 4}}],
                  "firstMatchesExperienceRewards": [5], "leaderMetrics": [{"leaderMetricType": "Assists", "name": "a"}],
                  "rouletteId": 6, "battleRoyaleRouletteId": 7})"),
              "01000000"
              "04"
              "01000000" +
                  Zeros(12) +
                  "00000040"
                  "03000000" +
                  Zeros(32) + "04000000" + Zeros(60) +
                  "0100000005000000"
                  "01000000"
                  "08"
                  "0161"
                  "0000803F0000803F"
                  "0600000007000000");
    // Lists nest: after rating 4 comes the length of its own list, then the pair 5 and 6.
    EXPECT_EQ(PatchOf<MatchmakingConfig>(R"({"beta": 1, "bonusValue": 2, "maxConsiderableRating": 3,
                  "minPlayersByRating": [{"rating": 4, "minPlayersByTime": [{"time": 5, "minPlayers": 6}]}],
                  "maxRatingDeltas": [{"fromRating": 7, "toRating": 8, "maxDelta": 9}], "groupInvitePushId": 1})"),
              "01000000" + Zeros(24) + "00000040" + Zeros(24) +
                  "03000000"
                  "010000000400000001000000"
                  "0500000006000000"
                  "01000000"
                  "070000000800000009000000");
    // rewardType takes a single byte, 17 being hex 11, while the ids after it take four each.
    EXPECT_EQ(PatchOf<SeasonConfig>(R"({"seasonEndDate": 1, "currentSeasonNumber": 2,
                  "endOfSeasonRewards": [{"requiredRating": 3, "rewardType": 17, "avatarId": 1, "hatId": 2}]})"),
              "0100000002000000"
              "01000000"
              "0300000011"
              "01000000" +
                  Zeros(12) +
                  "02000000"
                  "0000");
    EXPECT_EQ(PatchOf<ZombieQuestData>(R"({"id": 1, "task": "CompleteInTime", "time": 2, "descriptionKey": "a"})"),
              "0100000000"
              "02"
              "00000040"
              "0161");
}

TEST(ProgressionConfigs, EachKindOfMatchHasRewardsOfItsOwn) {
    Meta::MatchDoneEvent event;
    // Five different lengths mark the five lists. The event stays filled while only its type
    // changes, so a list taken from the wrong rewards shows by its number.
    event.ratingMatchRewards.patchRewards.resize(1);
    event.ratingMatchRewards.rewards.resize(2);
    event.ratingMatchRewards.levelupRewards.resize(3);
    event.battleRoyaleRewards.patchRewards.resize(4);
    event.battleRoyaleRewards.rouletteResults.resize(5);
    const auto counts = [&](Meta::MatchType type) {
        event.matchType = type;
        const GameResultConfig::MatchDoneRewardContainer got(event);
        return std::vector{got.patchRewards.size(), got.matchRewards.size(), got.levelupRewards.size(),
                           got.rouletteResults.size()};
    };
    EXPECT_EQ(counts(Meta::MatchType::Rating), (std::vector<std::size_t>{1, 2, 3, 0}));
    EXPECT_EQ(counts(Meta::MatchType::BattleRoyale), (std::vector<std::size_t>{4, 0, 0, 5}));
    EXPECT_EQ(counts(Meta::MatchType::Custom), (std::vector<std::size_t>{0, 0, 0, 0}));
}

TEST(ProgressionConfigs, ASeasonsEndIsAnnouncedOnce) {
    TestWorld world;
    auto& season = Read<SeasonConfig>(R"({"currentSeasonNumber": 4,
        "endOfSeasonRewards": [{"requiredRating": 100}, {"requiredRating": 300}, {"requiredRating": 200}]})");
    season.seasonEndDate = Meta::ServerTime::UtcNowTimestamp() + 10;
    EXPECT_TRUE(season.IsSeasonActive());
    world.world.Step(0.1);
    world.world.clock.utcAtStart += 10;
    EXPECT_FALSE(season.IsSeasonActive());
    EXPECT_EQ(season.GetRewardsCount(99), 0);
    // 250 has reached both 100 and 200, yet one reward counts: 300 stands between them, and what
    // follows the first rating out of reach isn't counted.
    EXPECT_EQ(season.GetRewardsCount(250), 1);

    EXPECT_FALSE(season.WasSeasonEndingBannerShown());
    season.MarkSeasonEndingBannerAsShown();
    EXPECT_TRUE(season.WasSeasonEndingBannerShown());
    // The mark belongs to the season's number, so a new number makes the banner due again without
    // any reset.
    season.currentSeasonNumber = 5;
    EXPECT_FALSE(season.WasSeasonEndingBannerShown());
}

TEST(ProgressionConfigs, OneSeasonFollowsTheOther) {
    TestWorld world;
    SeasonConfig& season = SeasonConfig::Instance();
    const auto read = [&season](const char* json) {
        Engine::FromJson(Engine::Json::Parse(json), season);
        season.AfterFieldsRead();
    };
    read(R"({"currentSeasonNumber": 1, "seasonEndDate": 1806537600,
        "endOfSeasonRewards": [{"requiredRating": 100}],
        "_laterSeasons": [{"endOfSeasonRewards": [{"requiredRating": 200}]},
            {"endOfSeasonRewards": [{"requiredRating": 300}]}]})");
    // Starts of quarters, from April 2027 to January 2028. They lie 91, 92 and 92 days apart, so
    // adding a fixed length to the last end would miss them.
    constexpr std::int32_t april = 1806537600, july = 1814400000, october = 1822348800, january = 1830297600;
    const auto expect = [&](std::int32_t now, int number, std::int32_t end, int rating) {
        world.world.clock.utcAtStart = now;
        season.Turn();
        EXPECT_EQ(season.currentSeasonNumber, number);
        EXPECT_EQ(season.seasonEndDate, end);
        EXPECT_EQ(season.endOfSeasonRewards.at(0).requiredRating, rating);
    };
    // The end is no longer part of a season: one second before April it is still season 1, and at
    // April's first second season 2.
    expect(april - 1, 1, april, 100);
    expect(april, 2, july, 200);
    expect(october, 4, january, 100); // also for who was away for a whole season
    expect(april, 2, july, 200);      // the clock was wrong

    // Newer configuration begins with the first season again, and doesn't carry the plan.
    read(R"({"currentSeasonNumber": 1, "seasonEndDate": 1806537600, "endOfSeasonRewards": [{"requiredRating": 100}]})");
    // Fields that the JSON leaves out keep their values, so the later seasons read before still
    // supply the 200.
    expect(april, 2, july, 200);
}
