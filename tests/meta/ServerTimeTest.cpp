#include "meta/ServerTime.h"
#include "engine/TestWorld.h"
#include "engine/world/Time.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

TEST(ServerTimeTest, FollowsTheServersClock) {
    using Meta::ServerTime;
    TestWorld world;
    world.Run(1 - std::fmod(Engine::Time::UtcNow(), 1)); // to the start of a second
    ServerTime::Init(1000);
    world.Run(5);
    EXPECT_EQ(ServerTime::UtcNowTimestamp(), 1005);
    EXPECT_EQ(ServerTime::GetRemainingSeconds(1015), 10);
    EXPECT_EQ(ServerTime::GetRemainingSeconds(1004), 0);
    EXPECT_EQ(ServerTime::GetRemainingSeconds(std::numeric_limits<std::int32_t>::min()), 0);
    EXPECT_TRUE(ServerTime::UtcNowBetween(1005, 1006));
    EXPECT_TRUE(ServerTime::UtcNowBetween(1004, 1005));
    EXPECT_FALSE(ServerTime::UtcNowBetween(1006, 1007));
}
