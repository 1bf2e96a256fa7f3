#include "launch/ConfigurationTrial.h"

#include "engine/TestWorld.h"
#include "engine/device/Device.h"
#include "engine/device/Preferences.h"

#include <gmock/gmock.h>

using testing::Contains;
using testing::HasSubstr;

// A game that still runs beside this one hasn't ended by its configuration.
TEST(ConfigurationTrialTest, OnlyAGameThatEndedIsHeldAgainstTheConfiguration) {
    const auto warningsAfter = [](const char* trials) {
        TestWorld world;
        Engine::Preferences::SetString("CONFIGURATION_ON_TRIAL_" + Engine::Device::Info().uniqueId, trials);
        Game::ConfigurationTrial::Instance()->ApplySaved();
        return world.Warnings();
    };
    const auto isHeldAgainstIt = Contains(HasSubstr("starts without it"));
    EXPECT_THAT(warningsAfter(R"({"1": true})"), Not(isHeldAgainstIt));
    EXPECT_THAT(warningsAfter(R"({"1": true, "99999999": true})"), isHeldAgainstIt) << "no process has that number";
}
