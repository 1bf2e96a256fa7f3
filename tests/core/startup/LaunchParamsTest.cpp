/*
 * Checks how command line switches fill a LaunchParamsData asset and how LaunchParams serves it
 * after Init. The fixture's Launch feeds arguments through CommandLineArgProcessor into one asset,
 * which a test then reads directly or hands to LaunchParams. Before Init the static getters answer
 * with fixed defaults.
 */
#include "core/startup/CommandLineArgProcessor.h"
#include "core/startup/LaunchConfig.h"
#include "engine/TestWorld.h"

#include <gmock/gmock.h>

using namespace Game;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

namespace {

struct LaunchParamsTest : testing::Test {
    TestWorld world;
    LaunchParamsData& asset = Engine::ConfigAsset::Create<LaunchParamsData>();

    LaunchParams::Data& Launch(std::vector<std::string> arguments) {
        // The program's own name comes first, as in a real command line.
        arguments.insert(arguments.begin(), "client");
        CommandLineArgProcessor::PreprocessAll(asset.Data());
        for (int i = 0; i < static_cast<int>(arguments.size()); ++i)
            CommandLineArgProcessor::Process(arguments, i, asset.Data());
        return asset.Data();
    }
};

TEST_F(LaunchParamsTest, ReadsAsOfflineClientUntilInited) {
    EXPECT_TRUE(LaunchParams::WithoutMeta());
    EXPECT_FALSE(LaunchParams::Use30fps());
    EXPECT_THAT(LaunchParams::Levels(), IsEmpty());

    Launch({"-port", "7777", "-server", "-levels", "3, 1,-2"});
    LaunchParams::Init(asset);
    // The second Init only warns: the values read below are still those of the first asset.
    LaunchParams::Init(Engine::ConfigAsset::Create<LaunchParamsData>());
    EXPECT_THAT(world.Warnings(), ElementsAre("LaunchParams can't be inited twice"));
    EXPECT_FALSE(LaunchParams::WithoutMeta());
    EXPECT_TRUE(LaunchParams::Use30fps());
    EXPECT_TRUE(LaunchParams::Server());
    EXPECT_EQ(LaunchParams::Port(), 7777);
    EXPECT_THAT(LaunchParams::Levels(), ElementsAre(Data::LevelId(3), Data::LevelId(1), Data::LevelId(-2)));
}

TEST_F(LaunchParamsTest, LaterSwitchWins) {
    EXPECT_TRUE(Launch({"-client", "-server"}).server);
    EXPECT_FALSE(Launch({"-server", "-client"}).server);
    // A second list replaces the first and isn't appended to it.
    EXPECT_THAT(Launch({"-levels", "3,1,2", "-levels", "5"}).levels, ElementsAre(Data::LevelId(5)));
}

TEST_F(LaunchParamsTest, OldSwitchesAndForeignArgumentsChangeNothing) {
    const std::string before = asset.ToString();
    // Switches are matched by case, so "-Port" isn't "-port" and its 5 is not taken.
    Launch({"-withoutMeta", "-force_AI", "-skip_tutorial", "-test_br", "-launchMatchTest", "-keepEmptySessionRunning",
            "-offlineServerAddress", "x", "-idAppendix", "-offlineAppendix", "y", "-Port", "5", "--seconds"});
    EXPECT_EQ(asset.ToString(), before);
    EXPECT_THAT(world.Warnings(), IsEmpty());
}

TEST_F(LaunchParamsTest, UnusableValueLeavesTheLaunchGoing) {
    // The third port is too large for a 32-bit integer. In "1,,2" the gap spoils the whole list,
    // so 1 and 2 aren't kept either.
    for (const std::vector<std::string>& arguments : std::vector<std::vector<std::string>>{
             {"-port"}, {"-port", "x"}, {"-port", "99999999999"}, {"-levels"}, {"-levels", "1,,2"}, {"-levels", ""}}) {
        // The log would otherwise add up over the cases, and exactly one warning is expected for
        // each.
        world.ForgetLog();
        const LaunchParams::Data& data = Launch(arguments);
        EXPECT_EQ(data.port, 0);
        EXPECT_THAT(data.levels, IsEmpty());
        EXPECT_THAT(world.Warnings(), SizeIs(1)) << arguments.back();
    }
}

} // namespace
