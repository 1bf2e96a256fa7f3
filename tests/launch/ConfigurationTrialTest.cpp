/*
 * Checks that a saved configuration is dropped only after two processes that tried it have ended.
 */
#include "launch/ConfigurationTrial.h"

#include "engine/TestWorld.h"
#include "engine/device/Device.h"
#include "engine/device/Preferences.h"

#include <gmock/gmock.h>

using testing::Contains;
using testing::HasSubstr;

// A game that still runs beside this one hasn't ended by its configuration, and one end may have any reason.
TEST(ConfigurationTrialTest, OnlyTwoGamesThatEndedAreHeldAgainstTheConfiguration) {
    // The trials are kept per device, by process number. Process 1 always runs on Unix, so it
    // never counts; the two large numbers belong to nobody and count as ended. One of them is not
    // enough, both are. In the last case this process was paused between two starts, which adds
    // nothing to the one that ended.
    const auto isHeldAgainstIt = [](const char* trials, bool wasPutAway = false) {
        TestWorld world;
        const std::string key = "CONFIGURATION_ON_TRIAL_" + Engine::Device::Info().uniqueId;
        Engine::Preferences::SetString(key, trials);
        auto& trial = *Game::ConfigurationTrial::Instance();
        if (wasPutAway) {
            trial.ApplySaved();
            trial.OnApplicationPause(true);
        }
        trial.ApplySaved();
        return testing::Value(world.Warnings(), Contains(HasSubstr("starts without it")));
    };
    EXPECT_FALSE(isHeldAgainstIt(R"({"1": true, "99999999": true})")) << "no process has that number";
    EXPECT_TRUE(isHeldAgainstIt(R"({"1": true, "99999998": true, "99999999": true})"));
    EXPECT_FALSE(isHeldAgainstIt(R"({"99999999": true})", true));
}
