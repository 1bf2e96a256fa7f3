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

TEST_F(QuestsScreenTest, TheNextDayBringsNewQuests) {
    auto& screen = Open<QuestsScreen>();
    Click("Daily");
    EXPECT_EQ(screen.CurrentTabIndex(), screen.GetTabIndex(301));
    Progress::Count(server.Player(), QuestCounter::Type::OnlineMatchFinished);
    Tell();
    Click("Claim");
    Click("ContinueButton");
    EXPECT_THAT(Served().completedQuestIds, Contains(301));

    // A refresh that fails waits before it asks again.
    server.Drop<Meta::UpdateQuestsRequest>();
    Advance(86'400);
    world.Run(20);
    EXPECT_GE(server.Count<Meta::UpdateQuestsRequest>(), 1);
    EXPECT_LE(server.Count<Meta::UpdateQuestsRequest>(), 4);
    EXPECT_THAT(Served().completedQuestIds, Not(Contains(301)));
}

} // namespace
