/*
 * Checks that percentiles give the value which that share of the measures reached, in ranges where
 * high or low is better.
 */
#include "analytics/PercentilesCalculator.h"
#include "core/util/AnalyticsEvent.h"
#include "engine/TestWorld.h"

#include <gtest/gtest.h>

using Utils::PercentilesCalculator;

TEST(PercentilesTest, GiveWhatSoManyPercentReached) {
    TestWorld world;
    PercentilesCalculator fps("fps", 0, 60, 1, {1, 50, 99, 99.99f});
    EXPECT_EQ(fps.Percentiles(), (std::vector{0, 0, 0, 0}));
    for (int i = 0; i < 98; ++i)
        fps.AddMeasure(i < 49 ? 60 : 30);
    fps.AddMeasure(99); // counts as 60
    fps.AddMeasure(7);
    // Of 100 measures 50 reached 60, 99 reached 30, and only all together reached 7.
    EXPECT_EQ(fps.Percentiles(), (std::vector{60, 60, 30, 7}));

    // Bounds swapped: low is good. The median 80 falls into the step at 50.
    PercentilesCalculator latency("latency", 5000, 0, 50, {50, 99.9f});
    for (const int value : {10, 49, 120, 80, 99999})
        latency.AddMeasure(value);
    auto event = Utils::AnalyticsEvent::Create("MatchStats");
    event.AddPercentileParams(&latency);
    EXPECT_EQ(event.Parameters()["latency50"].AsInt(), 50);
    EXPECT_EQ(event.Parameters()["latency999"].AsInt(), 5000);
}
