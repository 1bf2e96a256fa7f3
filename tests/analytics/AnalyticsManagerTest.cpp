/*
 * Checks what the analytics manager measures outside of battles: the active time, the nearest
 * region and the steps of new players in the menu. The tests drive a TestWorld's clock and read
 * the results from the preferences, the manager and an EventLog that records from Listen() on.
 */
#include "analytics/AnalyticsManager.h"

#include "account/Account.h"
#include "analytics/EventLog.h"
#include "core/util/PrefsUtils.h"
#include "engine/TestWorld.h"
#include "engine/scene/Scene.h"

#include <gtest/gtest.h>

TEST(AnalyticsManagerTest, OnlyTimeInTheForegroundCounts) {
    EventLog events;
    TestWorld world;
    // Stands for the time of earlier runs, to which this run adds.
    Utils::PrefsUtils::SetInt("pref_app_active_time", 100);
    events.Listen();
    // The extra tenth of a second keeps the whole number of seconds clear of rounding in the time
    // steps.
    world.Run(5.1);
    world.world.Pause(true);
    EXPECT_EQ(Utils::PrefsUtils::GetInt("pref_app_active_time"), 105);
    // These 30 seconds pass while paused and mustn't count: 105 and the later 2 make 107.
    world.Run(30);
    world.world.Pause(false);
    world.Run(2.1);
    EXPECT_EQ(Utils::AnalyticsManager::Instance()->ActiveTime(), 107);
    world.world.Quit();
    EXPECT_EQ(events.Count("Quit"), 1);
    EXPECT_EQ(Utils::PrefsUtils::GetInt("pref_app_active_time"), 107);
}

TEST(AnalyticsManagerTest, TheRegionIsAmongTheNearestOnesOrNull) {
    TestWorld world;
    auto& manager = *Utils::AnalyticsManager::Instance();
    // Compared as JSON text, because this tells an empty string from null.
    EXPECT_EQ(manager.Region().ToText(), R"("")");
    // Rank 1 is the nearest. Without a region of rank 1 the result is null, even if a farther one
    // is known. All rows go through the same manager, and the tie in the second row follows a row
    // that chose "b", so keep their order.
    for (const auto& [ranks, region] :
         std::vector<std::pair<std::map<std::string, int>, std::string>>{{{{"a", 2}, {"b", 1}}, R"("b")"},
                                                                         {{{"a", 1}, {"b", 1}}, R"("b")"},
                                                                         {{{"a", 1}, {"b", 2}}, R"("a")"},
                                                                         {{{"a", 2}}, "null"},
                                                                         {{{"c", 1}}, R"("c")"}}) {
        manager.RegionPrioritiesUpdated(ranks);
        EXPECT_EQ(manager.Region().ToText(), region);
    }
}

TEST(AnalyticsManagerTest, NewPlayersAreFollowedThroughTheMenu) {
    EventLog events;
    TestWorld world;
    Game::Account::Instance();
    events.Listen();
    Engine::Scenes::Load("Menu");
    world.Run(12);
    // The event repeats while the menu is open. The range leaves room for when the first one falls
    // within the 12 seconds.
    EXPECT_GE(events.Count("NewPlayerExperience"), 2);
    EXPECT_LE(events.Count("NewPlayerExperience"), 3);
    EXPECT_NE(events.Last("NewPlayerExperience")["screen"].AsString(), "");
    EXPECT_EQ(events.Last("NewPlayerExperience")["tutorialState"].AsString(), "None");
}
