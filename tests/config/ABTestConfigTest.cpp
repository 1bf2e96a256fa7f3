/*
 * Exercises the A/B test settings, from the server's choice of a group to the JSON that is
 * exported. One test lays the server's groups over the defaults and takes them away again, one
 * runs the static checks on hand-made lists, and one compares exports as exact text. The last
 * turns enum names into snake case and reads them back. Tests that create the asset set up a
 * TestWorld first; the others do without.
 */
#include "engine/TestWorld.h"

#include "config/settings/ABTestConfig.h"
#include "config/settings/StringEnumLowercase.h"
#include "engine/assets/ConfigAsset.h"

#include <gmock/gmock.h>

using Game::ABTestConfig;
using Meta::ABTestGroup;
using Meta::ABTestId;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

struct Listener : Game::IABTest {
    // Counts notifications, so a test can tell one for each applied answer from none or a repeat.
    void ActiveTestUpdated(ABTestConfig&) override { ++calls; }
    int calls = 0;
};

TEST(ABTestConfigTest, TheServersGroupReplacesTheDefaultsOfItsTest) {
    TestWorld world;
    auto& config = Engine::ConfigAsset::Create<ABTestConfig>();
    config.tests = {{ABTestId::StarterKit, {ABTestGroup::A, ABTestGroup::B}}, {ABTestId::Presets, {ABTestGroup::D}}};
    Listener listener;
    config.AddListener(listener);
    EXPECT_THAT(config.GetGroupsForTest(ABTestId::StarterKit), ElementsAre(ABTestGroup::A, ABTestGroup::B));

    // Two tests come in, but the first one wins: StarterKit goes from A and B to C, while Presets
    // keeps its default D and doesn't get A. AntiBot isn't configured at all and yields an empty
    // list.
    config.ApplyActiveTest({{ABTestId::StarterKit, ABTestGroup::C}, {ABTestId::Presets, ABTestGroup::A}});
    EXPECT_THAT(config.GetGroupsForTest(ABTestId::StarterKit), ElementsAre(ABTestGroup::C));
    EXPECT_TRUE(config.HasGroupForTest(ABTestId::Presets, ABTestGroup::D));
    EXPECT_THAT(config.GetGroupsForTest(ABTestId::AntiBot), IsEmpty());
    EXPECT_THAT(world.Warnings(), ElementsAre("Too many active AB tests, client ignoring all but StarterKit"));

    // An empty answer uncovers the defaults again, so applying a group must not destroy them. It
    // notifies as well, hence two calls in total.
    config.ApplyActiveTest({});
    EXPECT_TRUE(config.HasGroupForTest(ABTestId::StarterKit, ABTestGroup::A));
    EXPECT_EQ(listener.calls, 2);
}

TEST(ABTestConfigTest, ChecksNameTheFirstMistake) {
    const auto test = [](ABTestId id, int start, int end) {
        return ABTestConfig::ABTest{.id = id, .startDate = start, .endDate = end};
    };
    // The checks append a line for each failure and don't clear the string, so the three failures
    // below add up in the order of the calls.
    std::string message;
    // The end is exclusive: 10 to 20 and 20 to 30 may touch, while a start at 19 overlaps.
    EXPECT_TRUE(
        ABTestConfig::ValidateTestDates({test(ABTestId::Presets, 10, 20), test(ABTestId::AntiBot, 20, 30)}, message));
    EXPECT_EQ(message, "");
    EXPECT_FALSE(ABTestConfig::ValidateTestDates({test(ABTestId::Presets, 20, 20)}, message));
    EXPECT_FALSE(
        ABTestConfig::ValidateTestDates({test(ABTestId::Presets, 10, 20), test(ABTestId::AntiBot, 19, 30)}, message));
    EXPECT_FALSE(ABTestConfig::ValidateUniqueTestId(
        {test(ABTestId::Presets, 0, 1), test(ABTestId::AntiBot, 1, 2), test(ABTestId::Presets, 2, 3)}, message));
    EXPECT_EQ(message, "Test end must be after start. But 20 <= 20 at [0](Presets test)\n"
                       "Test dates shouldn't intersects with each ohter. But [10,20] crosses [19,30] for test "
                       "(Presets) and (AntiBot)\n"
                       "Test id must be unique. Presets is the same at [0] and [2]\n");
}

TEST(ABTestConfigTest, ExportsCarryWhatTheServerNeeds) {
    TestWorld world;
    auto& config = Engine::ConfigAsset::Create<ABTestConfig>();
    // The values are positional: four weights, then the shift 50, the start 60 and the end 70. The
    // export names them in another order, so swapped fields would show in the text.
    config.tests = {{ABTestId::StarterKit, {ABTestGroup::A, ABTestGroup::B}, 1, 2, 3, 4, 50, 60, 70}};
    EXPECT_EQ(config.ExportData().ToText(), R"([{"id":2,"default_group_ids":[0,1],"weights":[1,2,3,4],)"
                                            R"("start_time":60,"end_time":70,"shift":50}])");
    Game::ABTestEntityData binding{false, ABTestId::LvlUpAd, {ABTestGroup::B}};
    // A binding that isn't used in a test exports null, even though its id and groups are filled
    // in.
    EXPECT_TRUE(binding.ExportData().IsNull());
    binding.usedInABTest = true;
    EXPECT_EQ(binding.ExportData().ToText(), R"({"test_id":1,"group_ids":[1]})");
    const ABTestConfig::TestGroupPreset preset{ABTestGroup::B, ABTestId::LvlUpAd};
    EXPECT_EQ(preset.ExportData().ToText(), binding.ExportData().ToText());
}

TEST(StringEnumLowercaseTest, NamesTravelInSnakeCase) {
    using Game::StringEnumLowercase;
    // The samples fit one rule: an underscore goes before a capital that isn't the first letter
    // and has a small letter after it. So "StartABTest" is split before the T alone, and the last
    // C of "AbC" is not split off. The first pair spells out its type because the braces after it
    // have none to deduce.
    for (const auto& [name, snake] : {std::pair("StartMatchmakingAfterTutorial", "start_matchmaking_after_tutorial"),
                                      {"ABTest", "ab_test"},
                                      {"StartABTest", "startab_test"},
                                      {"AbC", "abc"},
                                      {"", ""}})
        EXPECT_EQ(StringEnumLowercase::CamelToSnake(name), snake);

    const auto expected = ABTestId::StartMatchmakingAfterTutorial;
    EXPECT_EQ(StringEnumLowercase::WriteJson(expected).AsString(), "start_matchmaking_after_tutorial");
    for (const char* text :
         {"start_matchmaking_after_tutorial", "START_MATCHMAKING_AFTER_TUTORIAL", "startMatchmaking_afterTutorial"})
        EXPECT_EQ(StringEnumLowercase::ReadJson<ABTestId>(text), expected) << text;
    // Plain numbers are read too, next to names in any case. A mere beginning of a name or the
    // name of the enum itself gives no value.
    EXPECT_EQ(StringEnumLowercase::ReadJson<ABTestId>(11), expected);
    for (const Engine::Json& wrong :
         {Engine::Json("start"), Engine::Json("ABTestId"), Engine::Json(""), Engine::Json()})
        EXPECT_EQ(StringEnumLowercase::ReadJson<ABTestId>(wrong), std::nullopt);
}

} // namespace
