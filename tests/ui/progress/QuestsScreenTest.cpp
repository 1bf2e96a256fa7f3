/*
 * Checks the quests page and the ways that lead to it: what the cards show, what a press claims,
 * and which tab or screen a button opens. Tests write quests into the served account, or let
 * Progress::Count raise their counters as matches would; Tell() then brings the client up to date,
 * and clicks go through the real screens. Success is read from the texts, from the gain in the
 * served soft currency and from the number of requests that reached the server. The last fixture
 * has no server at all and checks what the page says then.
 */
#include "ui/progress/QuestsScreen.h"
#include "config/MovedConfiguration.h"

#include "content/battle/BattleRoyaleData.h"
#include "engine/animation/Animator.h"
#include "engine/base/Format.h"
#include "engine/scene/Scene.h"
#include "guide/NavigationGraph.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/EconomyMessages.h"
#include "meta/messages/ProgressionMessages.h"
#include "progression/quests/QuestsPoolData.h"
#include "progression/schedule/ScheduleConfig.h"
#include "servers/meta/operations/Goods.h"
#include "servers/meta/operations/QuestCounts.h"
#include "servers/meta/operations/Refresh.h"
#include "social/clan/Clan.h"
#include "ui/Films.h"
#include "ui/ServedMenus.h"
#include "ui/progress/QuestCard.h"
#include "ui/progress/RatingTablesScreen.h"
#include "ui/progress/ZombieModeQuestsScreen.h"

using Game::QuestCounter;
using Game::UI::QuestsScreen;
using testing::Contains;
using testing::HasSubstr;
using testing::Not;

namespace {

// Begins each test with the same three quests of the day, since many tests rely on their names,
// goals and rewards.
struct QuestsScreenTest : ServedMenus {
    QuestsScreenTest() {
        HaveToday(301, 302, 303);
        Tell();
    }

    // Whatever the day brings otherwise.
    template <class... Ids>
    void HaveToday(Ids... ids) {
        // Takes out the quests of periodic pools and leaves the general ones, then adds one for
        // each id given. Without ids it only takes out. Each served quest must belong to a pool,
        // as the pool is used unchecked. The client learns of the change only when the caller
        // follows with Tell().
        std::erase_if(Served().quests, [](const Meta::Account::Quest& quest) {
            const auto* pool = Game::QuestsPoolsDataCollection::Instance().GetQuestsPool(quest.id);
            return pool->Type() == Game::QuestType::Periodic;
        });
        (Served().quests.push_back({.id = static_cast<std::uint16_t>(ids)}), ...);
    }
    // And looks at them.
    void FinishThreeOfTheDay() {
        // Assigns to every quest, so it also takes readiness from all others; only these three can
        // then be claimed.
        for (Meta::Account::Quest& quest : Served().quests)
            quest.ready = quest.id == 301 || quest.id == 302 || quest.id == 303;
        Tell();
        Open<QuestsScreen>();
        Click("Daily");
    }
};

TEST_F(QuestsScreenTest, WhatMatchesAdvanceIsClaimed) {
    auto& screen = Open<QuestsScreen>();
    Click("Daily");
    // The tab opened by its name has to be the one the screen itself finds for a quest of the day.
    EXPECT_EQ(screen.CurrentTabIndex(), screen.GetTabIndex(302));
    Progress::Count(server.Player(), QuestCounter::Type::Kill, 4);
    Tell();
    const int goal = Game::QuestsPoolsDataCollection::Instance().GetQuest(302)->GoalCounter();
    EXPECT_THAT(Texts("Daily"), Contains(Engine::Format("4 / {0}", goal)));
    EXPECT_THAT(Texts("Daily"), Not(Contains("Claim")));
    // Counts the whole goal on top of the 4 kills from before, so the counter is carried past its
    // goal; the quest must be claimable all the same.
    Progress::Count(server.Player(), QuestCounter::Type::Kill, goal);
    Tell();
    const std::int64_t before = Served().softCurrency;
    Click("Daily/Claim");
    EXPECT_EQ(server.Count<Meta::ClaimQuestRewardRequest>(), 1);
    EXPECT_EQ(Served().softCurrency, before + 250);
    SeeRewards();
    EXPECT_EQ(Screen(), "QuestsScreen");

    // The next day brings new quests. A refresh that fails waits before it asks again.
    server.Drop<Meta::UpdateQuestsRequest>();
    // A full day, so the quests of the day are due for renewal while the first request for new
    // ones is lost.
    Advance(86'400);
    const auto isNew = [&] {
        // The server forgets finished quests of the day when it renews them, so the missing 302 is
        // the sign that a later request got through.
        return testing::Value(Served().completedQuestIds, Not(Contains(302)));
    };
    ASSERT_TRUE(RunUntil(isNew, 60));
    // The wait may take up to 60, and a client asking again without a pause would send far more
    // than 4 requests in it.
    EXPECT_LE(server.Count<Meta::UpdateQuestsRequest>(), 4);
}

// What came is shown, and what the line lost still waits.
TEST_F(QuestsScreenTest, OnePressFetchesAllThatAreDone) {
    using Request = Meta::ClaimQuestRewardRequest;
    FinishThreeOfTheDay();
    const std::int64_t before = Served().softCurrency;
    // Answers are held back and one request is lost, so a single press has both outcomes to deal
    // with when Release() comes.
    server.Stall<Request>();
    server.Drop<Request>();
    Click("MORNING SHIFT");
    server.Release();
    ASSERT_TRUE(RunUntil([] { return Screen() == "KitOpeningScreen"; }, 60)) << Dialog();
    EXPECT_THAT(Texts("Occasion"), Contains("Finished quests")) << "what the crate is for";
    SeeRewards();
    // The one press brought 150 and 300, that is 450. The 250 of CLEAN DECK were lost on the way;
    // its own press fetches them below, for 700 in all.
    EXPECT_EQ(Served().softCurrency, before + 150 + 300);

    Click("CLEAN DECK");
    SeeRewards();
    EXPECT_EQ(Served().softCurrency, before + 150 + 250 + 300);
    EXPECT_EQ(Screen(), "QuestsScreen");
    EXPECT_THAT(Texts("Daily"), Not(Contains("Claim")));
}

TEST_F(QuestsScreenTest, OnlyTheCardThatSaysSoFetchesTheOthersToo) {
    FinishThreeOfTheDay();
    const std::int64_t before = Served().softCurrency;
    // One card offers to fetch all; the press below is on another one, so it may bring just the
    // 250 of that card and leave the rest.
    EXPECT_EQ(std::ranges::count(Texts("Daily"), "Claim all here"), 1);
    Click("CLEAN DECK");
    SeeRewards();
    EXPECT_EQ(Served().softCurrency, before + 250);
}

TEST_F(QuestsScreenTest, TheCrateOnACardIsTheOneThatOpens) {
    const auto opens = [](std::string_view crate) {
        return Screen() == "KitOpeningScreen" &&
               std::ranges::any_of(Engine::Scenes::FindObjects<Engine::Animator>(), [crate](const auto* animator) {
                   // Looks for a crate by the beginning of its object's name, so whatever the
                   // scene appends to the name doesn't matter.
                   return animator->GetSceneObject().name.starts_with(crate);
               });
    };
    Served().quests = {{.id = 109, .ready = true}};
    Served().rating = 2600;
    // Leaves what lies between 2,100 and 2,600 on the rating road unclaimed, so Road/Claim has
    // something to open. The quest and the road give different crates, so a screen that showed the
    // same one for both would fail.
    Served().maxClaimedRatingReward = 2100;
    Tell();
    Open<QuestsScreen>();
    Click("General/Claim");
    EXPECT_TRUE(opens("RareCrate"));
    SeeRewards();
    Open<Game::UI::RatingTablesScreen>();
    Click("Road/Claim");
    EXPECT_TRUE(opens("EpicCrate"));
    SeeRewards();
}

TEST_F(QuestsScreenTest, AfterTheFirstOnesOthersLeadThroughTheMenus) {
    Served().completedQuestIds = {101, 102, 103};
    Served().quests = {{.id = 104}, {.id = 105}, {.id = 106}}; // without those of the event
    Tell();
    Open<QuestsScreen>();
    Click("General");
    EXPECT_THAT(Texts("General"), Contains("Give yourself a name"));
    EXPECT_THAT(Texts("General"), Contains("0 / 3"));

    // The steps below begin with a button of the start screen, so the quests page has to be left
    // first.
    Game::UIManager::Instance()->ActivateStartScreen();
    Settle();
    // Makes a real upgrade through the menus. No Tell() follows, so the step from 0 to 1 of 3 has
    // to come from the play itself.
    for (const char* step : {"Loadout", "PrimaryWeapon", "Upgrade", "Confirm", "Home", "Done"})
        Click(step);
    Open<QuestsScreen>();
    Click("General");
    EXPECT_THAT(Texts("General"), Contains("1 / 3"));
}

// They come only once.
TEST_F(QuestsScreenTest, WhoHasDoneTheGeneralOnesIsToldWhereNewOnesCome) {
    for (const auto* pool : Game::QuestsPoolsDataCollection::Instance().GetItems())
        if (pool->Type() == Game::QuestType::Common)
            for (const Game::QuestData& quest : pool->Quests())
                Served().completedQuestIds.push_back(static_cast<std::uint16_t>(quest.id));
    Served().quests.clear();
    // Lets the server bring the quests up to date. The general ones must not come back, as their
    // ids are now among the finished ones.
    Progress::Refresh(*player);
    Tell();
    Open<QuestsScreen>();
    Click("General");
    EXPECT_THAT(Texts("General"), Contains("All done. New quests come under Daily and Weekly."));
}

TEST_F(QuestsScreenTest, AnAdvertisementChangesAQuestOnceADay) {
    Films& films = Films::Begin();
    Progress::Count(server.Player(), QuestCounter::Type::OnlineMatchFinished); // the others are done
    Tell();
    Open<QuestsScreen>();
    Click("Daily");
    const auto beginMatch = [] {
        // Stands for a match that begins meanwhile: it closes whatever dialog is open.
        Game::UIManager::Instance()->PopupMessages().HideDialogMessage(true);
    };
    // The first press finds no film ready, and the match begins before one is. When a film turns
    // up later, the old wish must not be carried out any more, so the quest stays.
    films.isReady = false;
    Click("Daily/Change");
    beginMatch();
    films.isReady = true;
    world.Run(1);
    EXPECT_THAT(Texts("Daily"), Contains("CLEAN DECK")) << "no film has run over it";
    // This time the match begins while the film runs. The film was seen, so the change still
    // counts, though its answer comes only after Release().
    films.meanwhile = beginMatch;
    server.Stall<Meta::ChangePeriodicQuestRequest>();
    Click("Daily/Change");
    EXPECT_EQ(Popup(), "") << "he doesn't wait for what he gets, but fights";
    server.Release();
    Settle();
    EXPECT_THAT(Texts("Daily"), Not(Contains("CLEAN DECK")));
    EXPECT_THAT(Texts("Daily"), Not(Contains("Another one")));
    // With 5 left the offer stays hidden; it has to come back by itself once 6 have passed,
    // without another Tell().
    Served().periodicQuestChangeTimeout = 5;
    Tell();
    EXPECT_THAT(Texts("Daily"), Not(Contains("Another one")));
    world.Run(6);
    EXPECT_THAT(Texts("Daily"), Contains("Another one"));

    Served().periodicQuestChangeTimeout = 0;
    // All quests become ready while the film for a change is running. Had the change been carried
    // out then, a quest with a waiting reward would be replaced by one that isn't ready.
    films.meanwhile = [this] {
        for (Meta::Account::Quest& quest : Served().quests)
            quest.ready = true;
    };
    Click("Daily/Change");
    EXPECT_TRUE(std::ranges::all_of(Served().quests, &Meta::Account::Quest::ready)) << "what he has earned stays";

    server.AddClan(*player, "Owls", "OWL");
    HaveToday();
    // The player has no quests of the day left and has finished all three, so the MORNING SHIFT in
    // the clan's popup can't be one of his own.
    Served().completedQuestIds = {301, 302, 303};
    Tell();
    Game::UIManager::Instance()->ActivateClanPassScreen();
    Settle();
    Click("PassPopup/Body/Close");
    Click("ClanPassScreen/Quests");
    EXPECT_THAT(Texts("ClanPassPopup"), Contains("MORNING SHIFT"));
    EXPECT_THAT(Texts("ClanPassPopup"), Not(Contains("Another one"))) << "only an example";
    EXPECT_THAT(Texts("ClanPassPopup"), Not(Contains("0 / 1"))) << "and doesn't count";
}

TEST_F(QuestsScreenTest, TheBattleRoyaleHasQuestsOfItsOwn) {
    // Half a day at a time until the schedule has the mode active. Steps this short can't jump
    // over a period longer than 12 hours. The loop has no other end, so the schedule must contain
    // the mode at some time to come.
    while (!Game::ScheduleConfig::Instance().IsActive<Game::BattleRoyaleData>())
        Advance(43'200);
    Open<QuestsScreen>();
    EXPECT_THAT(Texts("General/Event"), Contains(testing::HasSubstr("0 / 20 done")));
    Progress::Count(server.Player(), QuestCounter::Type::BattleRoyaleBoxesOpened, 12);
    // A general quest with a waiting reward as a rival: the bar could lead to it, but after this
    // mode it has to open the mode's own tab.
    Served().quests.push_back({.id = 109, .ready = true});
    Tell();
    Game::UIManager::Instance()->ActivateBattleRoyaleResultScreen({});
    Settle();
    Click("LanternNightWelcome/Close");
    Click("QuestBar/Button"); // to these first, though others wait, too
    EXPECT_THAT(Texts("QuestsScreen/BattleRoyale"), Contains("BEACHCOMBER"));
    Click("Tabs/General");
    // A tab that isn't open must not show its cards, or the check after the claim would say
    // nothing.
    EXPECT_THAT(Texts("QuestsScreen/BattleRoyale"), Not(Contains("BEACHCOMBER")));
    Click("Tabs/BattleRoyale");
    Click("QuestsScreen/BattleRoyale/Claim");
    SeeRewards();
    EXPECT_EQ(Screen(), "QuestsScreen");
    EXPECT_THAT(Texts("QuestsScreen/BattleRoyale"), Not(Contains("BEACHCOMBER")));

    // Missions need a clan.
    Click("Tabs/NoClan");
    Click("Body/Confirm");
    EXPECT_EQ(Screen(), "EmptyClanScreen");
}

TEST_F(QuestsScreenTest, TheOneThatWasAskedForStandsOut) {
    LetConfigurationRest(); // it does until its card is filled anew
    constexpr int wanted = 302;
    Game::UIManager::Instance()->ActivateQuestsScreen(0, wanted);
    Settle();
    std::vector<int> marked;
    // Cards of closed tabs are found too, so a card counts only if its canvas is on and its mark
    // is active together with all its parents.
    for (const auto* card : Engine::Scenes::FindObjects<Game::UI::QuestCardScrollItemView>())
        if (card->CanvasEnabled() && card->GetTransform().Find("Picked")->IsActiveInHierarchy())
            marked.push_back(card->Data()->id);
    // Just this one id: a second marked card would fail the test as surely as none.
    EXPECT_THAT(marked, testing::ElementsAre(wanted));
    const auto& screen = *Game::UIManager::Instance()->GetScreenInstance<QuestsScreen>();
    EXPECT_EQ(screen.GetTabIndex(601), screen.GetTabIndex(301)) << "the clan's stand among those of the day";
}

TEST_F(QuestsScreenTest, WeeklyQuestsLeadToTheClubPass) {
    // Makes the weekly quests ready as well. Even so their cards offer no claim, and a press leads
    // to the offer of the club pass; the count of 0 at the end shows that no claim was sent for
    // the server to turn down.
    for (Meta::Account::Quest& quest : Served().quests)
        quest.ready = true;
    Tell();
    Open<QuestsScreen>();
    Click("Weekly");
    EXPECT_THAT(Texts("Weekly"), Not(Contains(HasSubstr("Claim")))) << "he can't yet";
    Click("POINT-BLANK");
    EXPECT_EQ(Popup(), "OfferPopup");
    Click("OfferPopup/No");
    Click("Terms/ClubPass");
    EXPECT_EQ(Popup(), "OfferPopup");
    EXPECT_EQ(server.Count<Meta::ClaimQuestRewardRequest>(), 0);
}

TEST_F(QuestsScreenTest, WhoBuysTheClubPassOnAnotherDeviceDoesNotPayForItTwice) {
    Open<QuestsScreen>();
    Click("Weekly");
    Click("POINT-BLANK");
    Click("OfferPopup/Buy");
    // The pass arrives between the press on Buy and the confirmation, so the client has to look
    // again at the moment of confirming, not only when the offer opens.
    Served().premiumStatus = Meta::Account::PremiumStatus::Active;
    // The field holds whole seconds in 32 bits, hence the cast. Thirty days are 2,592,000 seconds
    // from now.
    Served().subscriptionExpireTime = static_cast<std::uint32_t>(server.Now()) + 30 * 86'400;
    Tell();
    Click("Body/Confirm");
    EXPECT_EQ(Dialog(), "You have this already.");
    EXPECT_EQ(server.Count<Meta::BuyKitRequest>(), 0);
    Click("OK");
    EXPECT_EQ(Popup(), "") << "it isn't offered any longer";
}

TEST_F(QuestsScreenTest, WhoHasTheWholeFrameReadsWhatHeGetsInstead) {
    constexpr int bringsFrame = 503;
    Served().quests = {{.id = bringsFrame}};
    Tell();
    Open<Game::UI::ZombieModeQuestsScreen>();
    EXPECT_THAT(Texts("ZombieModeQuestsScreen"), Not(Contains(HasSubstr("1,500"))));
    // Replaces the frame's record in the served account with a fully grown one. The 1,500 appear
    // only after this, so they stand in place of the frame and not beside it.
    Goods::Of(Served().avatarFrames,
              Data::AvatarFrameDataId(1)) = {.id = Data::AvatarFrameDataId(1), .level = 20, .grade = 5};
    Tell();
    EXPECT_THAT(Texts("ZombieModeQuestsScreen"), Contains(HasSubstr("1,500")));
}

TEST_F(QuestsScreenTest, ARewardThatWaitsIsTold) {
    const auto isTold = [](int node) {
        return Game::UI::NavigationGraph::IsPainted(Data::UINavigationNodeId(node));
    };
    constexpr int quests = 29, daily = 67;
    // Checked before anything is finished, so the marks seen later can come only from the 15
    // kills.
    EXPECT_FALSE(isTold(quests));
    Progress::Count(server.Player(), QuestCounter::Type::Kill, 15);
    Tell();
    EXPECT_TRUE(isTold(quests));
    EXPECT_TRUE(isTold(daily));
    // The bar leads to the page with the news.
    Click("Quests/Button");
    EXPECT_EQ(Screen(), "QuestsScreen");
    EXPECT_THAT(Texts("QuestsScreen"), Contains("Claim all here"));
    const auto& tabs = Game::UIManager::Instance()->CurrentScreen()->GetTransform();
    EXPECT_TRUE(tabs.Find("Tabs/General/Sign")->IsActiveSelf())
        << "though nobody has opened it, the event has some there";
}

// Other news, as of a new reward for rating, don't count.
TEST_F(QuestsScreenTest, AMatchsResultLeadsToWhatIsDone) {
    Served().rating = 2600;
    // Three things could draw the bar: a general quest that is done, a daily one that isn't, and
    // the reward for rating. Only the first may decide where it leads.
    Served().quests = {{.id = 109, .ready = true}, {.id = 301}};
    Tell();
    Game::UIManager::Instance()->ActivateGameResultScreen(Meta::MatchDoneEvent());
    Settle();
    Click("LanternNightWelcome/Close");
    const auto& screen = Game::UIManager::Instance()->CurrentScreen()->GetTransform();
    EXPECT_TRUE(screen.Find("QuestBar/Button/Alert")->IsActiveSelf());
    Click("QuestBar/Button");
    constexpr int general = 0;
    EXPECT_EQ(Game::UIManager::Instance()->GetScreenInstance<QuestsScreen>()->CurrentTabIndex(), general);
}

TEST_F(QuestsScreenTest, TheBarOpensABoxThatWaitsUnderItsOwnName) {
    constexpr int dockersCrate = 11;
    Served().productPlacements = {{.id = Data::PPID(dockersCrate), .count = 1}};
    Tell();
    const auto& screen = Game::UIManager::Instance()->CurrentScreen()->GetTransform();
    // The button shows either its book or the waiting box, so the book has to be hidden while a
    // box is there.
    EXPECT_FALSE(screen.Find("Offers/Quests/Button/Book")->IsActiveSelf()) << "the gift has its place";
    Click("Quests/Button");
    ASSERT_TRUE(RunUntil([] { return Screen() == "KitOpeningScreen"; }, 5));
    EXPECT_THAT(Texts("KitOpeningScreen"), Contains("Dockers’ Crate"));
}

// Only the server has the next ones.
TEST_F(QuestsScreenTest, WhoseServerIsAwayTheNextDayReadsNoTimeForTheOldOnes) {
    server.AddClan(*player, "Owls", "OWL");
    // Fetches the clan while the server can still be reached; the tab for its missions needs it
    // after the connection is gone.
    Game::Clan::Instance().GetMyClan(true);
    Settle();
    Open<QuestsScreen>();
    EXPECT_THAT(Texts("Tabs/Daily"), Contains(HasSubstr("h ")));
    EXPECT_THAT(Texts("Tabs/ClanMissions"), Contains(HasSubstr("1d 0h")));
    LoseConnection(*this);
    // Moves the clock a day ahead without the server. The daily quests are then past their end,
    // and of the clan's "1d 0h" less than an hour is left.
    world.world.clock.utcAtStart += 86'400;
    Open<QuestsScreen>();
    EXPECT_THAT(Texts("Tabs/Daily"), Contains("0m"));
    EXPECT_THAT(Texts("Tabs/ClanMissions"), Not(Contains("1m")));
}

struct OfflineQuestsTest : OfflineMenus {};

TEST_F(OfflineQuestsTest, WhoPlaysAloneHearsWhyThereAreNone) {
    Open<QuestsScreen>();
    Click("Daily");
    EXPECT_THAT(Texts("Daily"), Contains("Quests need a connection to the server."));
    Click("General");
    // The tab's title and the reason, and nothing else: no empty cards and no time left may stand
    // beside them.
    EXPECT_THAT(Texts("General"), testing::ElementsAre("General", "Quests need a connection to the server."));
}

} // namespace
