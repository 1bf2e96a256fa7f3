#include "ui/progress/QuestsScreen.h"

#include "meta/messages/ProgressionMessages.h"
#include "meta/server/Progress.h"
#include "ui/ServedMenus.h"

using Game::QuestCounter;
using Game::UI::QuestsScreen;
using testing::Contains;
using testing::Not;

namespace {

struct QuestsScreenTest : ServedMenus {};

// The pools keep three common quests active; the first of them wants ten eliminations and pays 200.
TEST_F(QuestsScreenTest, WhatMatchesAdvanceIsClaimed) {
    Open<QuestsScreen>();
    EXPECT_THAT(Texts("Quest"), Contains("0 / 10"));
    EXPECT_THAT(Texts("Quest"), Not(Contains("Claim")));

    Progress::Count(server.Player(), QuestCounter::Type::Kill, 4);
    Tell();
    EXPECT_THAT(Texts("Quest"), Contains("4 / 10"));
    Progress::Count(server.Player(), QuestCounter::Type::Kill, 6);
    Tell();
    const std::int64_t before = Served().softCurrency;
    Click("Claim");
    EXPECT_EQ(server.Count<Meta::ClaimQuestRewardRequest>(), 1);
    EXPECT_EQ(Served().softCurrency, before + 200);
}

TEST_F(QuestsScreenTest, EachKindHasItsPage) {
    auto& screen = Open<QuestsScreen>();
    Click("Weekly");
    EXPECT_EQ(screen.CurrentTabIndex(), screen.GetTabIndex(201));
    EXPECT_THAT(Texts("Weekly"), Contains("0 / 100"));
}

} // namespace
