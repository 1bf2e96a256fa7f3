/*
 * Plays the weekly event and the seasonal ones from the player's side: quests by day, the reward
 * pass called cargo, the leaderboard, the rules, and the pages that a dance battle or a bomb bring
 * with them. The usual path is to move the clock or edit the served account, refresh the quests on
 * the server if the day or the pools have changed, pass the account on with Tell, and then click
 * and read texts. EventScreenTest begins on the first day of the weekly event, while
 * SeasonalEventTest goes to the event it wants and also checks for errors at the end of each test.
 * The schedule is shared state that decides what is running, so tests that edit it directly mostly
 * clear its caches or repeat its preparation before they go on.
 */
#include "ui/progress/EventScreen.h"
#include "analytics/EventLog.h"
#include "meta/messages/AccountSnapshot.h"
#include "ui/progress/QuestsScreen.h"

#include "account/Account.h"
#include "config/MovedConfiguration.h"
#include "content/ReadRecord.h"
#include "core/audio/Ears.h"
#include "core/settings/LocalSettings.h"
#include "core/text/StringUtils.h"
#include "core/text/TextsManager.h"
#include "core/text/TimeFormatter.h"
#include "engine/json/FieldsJson.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/ScrollRect.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "meta/messages/CompetitionMessages.h"
#include "meta/messages/PassMessages.h"
#include "progression/competitions/CompetitionData.h"
#include "progression/passes/RewardPassData.h"
#include "progression/quests/QuestsPoolData.h"
#include "progression/schedule/ScheduleConfig.h"
#include "servers/meta/operations/Goods.h"
#include "servers/meta/operations/Progress.h"
#include "servers/meta/operations/QuestCounts.h"
#include "servers/meta/operations/Refresh.h"
#include "servers/meta/operations/Rewards.h"
#include "session/ClientManager.h"
#include "shop/products/GachaKitData.h"
#include "ui/ServedMenus.h"
#include "ui/framework/AbstractScreen.h"
#include "ui/framework/PageSigns.h"
#include "ui/passes/RewardPassView.h"
#include "ui/preview/AnimatedCharacterView.h"
#include "ui/progress/DanceBattle.h"
#include "ui/progress/RatingTablesScreen.h"
#include "ui/widgets/images/AvatarFrameVisual.h"

using Game::QuestCounter;
using Game::UI::EventScreen;
using testing::Contains;
using testing::Not;
using testing::StartsWith;

namespace {

// Quest names are compared in capitals, because the page shows them so. The id has to belong to
// one of the pools: the result of GetQuest is used without a check.
std::string NameOfQuest(int id) {
    const std::string& key = Game::QuestsPoolsDataCollection::Instance().GetQuest(id)->name;
    return Utils::StringUtils::ToUpper(Game::TextsManager::GetText(key));
}

// On the first day of Lantern Night, which lasts from Monday to Sunday.
struct EventScreenTest : EventLog, ServedMenus {
    EventScreenTest() {
        constexpr int day = 86'400;
        const auto bounds = Game::ScheduleConfig::Instance().GetCurrentTimeBounds<Game::EventData>();
        // Goes one minute past the end of whichever event is running, so that the next one has
        // just begun. The bounds are asked for again below, as the old ones belong to the event
        // that is over; the check makes sure that the first day is indeed the present one.
        Advance(bounds.endTimestamp - server.Now() + 60);
        EXPECT_LT(server.Now() -
                      Game::ScheduleConfig::Instance().GetCurrentTimeBounds<Game::EventData>().startTimestamp,
                  day);
        // The order matters: the clock has moved, so the quests are brought up to date on the
        // server first, and then the client is told of the account that holds them.
        Progress::Refresh(server.Player());
        Tell();
    }
};

TEST_F(EventScreenTest, EachDayOpensItsQuests) {
    Open<EventScreen>();
    const auto* hero = Engine::Scenes::FindObject<Game::UI::AnimatedCharacterView>();
    ASSERT_TRUE(hero);
    EXPECT_TRUE(hero->GetComponent<Engine::RawImage>()->GetTexture()) << "he performs what can be won";
    EXPECT_THAT(Texts("Quest"), Contains("0 / 10"));
    EXPECT_THAT(Texts("Days/1"), Contains("0/2"));
    // The second day hasn't begun. It can be looked at, but its quest for 15 shows no count yet.
    Click("Days/2");
    EXPECT_THAT(Texts("Quest"), Not(Contains("0 / 15")));

    Advance(86'400);
    // An open day shows its name and how many of its quests are done. Waiting for exactly these
    // two texts therefore means waiting until the day has been unlocked.
    ASSERT_TRUE(RunUntil([&] { return Texts("Days/2") == std::vector<std::string>{"Day 02", "0/3"}; }, 20));
    EXPECT_THAT(Texts("Quest"), Contains("0 / 15"));
    // Fifteen kills finish the quest for 15 of the second day and the one for 10 of the first as
    // well. A single click has to collect both, which is why the first day's count is looked at
    // afterwards.
    Progress::Count(server.Player(), QuestCounter::Type::Kill, 15);
    Tell();
    const std::int64_t before = Served().softCurrency;
    EXPECT_THAT(Texts("Quest/Claim"), Contains("Claim all here"));
    Click("Claim");
    EXPECT_EQ(Served().softCurrency, before + 600);
    SeeRewards();
    EXPECT_EQ(Screen(), "EventScreen");
    EXPECT_THAT(Texts("Days/1"), Contains("1/2")) << "what waited there came along";
}

// The first quest that belongs to no day is for the whole event, and others like it are there on each day.
TEST_F(EventScreenTest, ThePageShowsTheQuestsOfItsOwnEvent) {
    LetConfigurationRest();
    // Pool 3102 comes first and belongs to no day, so its first quest, 3120, becomes the story,
    // while 3121 from the same pool shows on each day. 3101 belongs to no day either and brings
    // 3110. 3130 comes from pool 3103 and waits for the second day.
    ReadInto(*Game::EventData::CurrentInstance(), R"({"_questPoolContainers": [
        {"_questsPoolId": 3102}, {"_questsPoolId": 3101}, {"_questsPoolId": 3103, "_dayOfAccess": 2}]})");
    Progress::Refresh(server.Player());
    Tell();
    Open<EventScreen>();
    EXPECT_THAT(Texts("Story"), testing::AllOf(Contains(NameOfQuest(3120)), Contains(testing::HasSubstr("0/2"))));
    EXPECT_THAT(Texts("Quest"), testing::AllOf(Contains(NameOfQuest(3110)), Contains(NameOfQuest(3121)),
                                               Not(Contains(NameOfQuest(3120))), Not(Contains(NameOfQuest(3130)))));
    // It is still the first day. The names of a coming day's quests can be read already, and the
    // quest without a day, 3121, is listed there too.
    Click("Days/2");
    EXPECT_THAT(Texts("Quest"), testing::AllOf(Contains(NameOfQuest(3130)), Contains(NameOfQuest(3121))));
}

TEST_F(EventScreenTest, ItsDaysEndWithItsQuests) {
    LetConfigurationRest();
    // The pools name two days, although the event goes on for a week. Three days later it is the
    // fourth day, which has no quests of its own, so the page has two tabs and stays on the second
    // one.
    ReadInto(*Game::EventData::CurrentInstance(), R"({"_questPoolContainers": [
        {"_questsPoolId": 3100}, {"_questsPoolId": 3101, "_dayOfAccess": 1}, {"_questsPoolId": 3102, "_dayOfAccess": 2}]})");
    Advance(3 * 86'400);
    Progress::Refresh(server.Player());
    Tell();
    Open<EventScreen>();
    EXPECT_THAT(Texts("Days"), testing::ElementsAre("Day 01", "0/2", "Day 02", "0/3"));
    EXPECT_THAT(Texts("Quest"), Contains(NameOfQuest(3121))) << "the last one stays open";
    // The same pools, now without any day. With nothing to tell the days apart the tabs go away,
    // and quests of both pools, 3110 and 3121, stand together on one page.
    ReadInto(*Game::EventData::CurrentInstance(), R"({"_questPoolContainers": [
        {"_questsPoolId": 3100}, {"_questsPoolId": 3101}, {"_questsPoolId": 3102}]})");
    Tell();
    EXPECT_THAT(Texts("Days"), testing::IsEmpty()) << "each would show the same";
    EXPECT_THAT(Texts("Quest"), testing::AllOf(Contains(NameOfQuest(3110)), Contains(NameOfQuest(3121))));
}

TEST_F(EventScreenTest, APassWithOneRowHasOneLane) {
    // The view is looked up at each call, so it doesn't matter whether Tell rebuilds it. The
    // object Lane2 has to exist in both cases; what changes is whether it is active.
    const auto hasSecondLane = [] {
        const auto* pass = Engine::Scenes::FindObject<Game::UI::RewardPassView>();
        return pass->GetTransform().Find("Lane2")->GetSceneObject().IsActiveSelf();
    };
    Open<EventScreen>();
    Click("Tabs/Pass");
    EXPECT_TRUE(hasSecondLane());
    LetConfigurationRest();
    // Shortens the pass in the live configuration to its first row. Tell then makes the page draw
    // itself again while it is open.
    Game::ScheduleConfig::Instance().GetCurrentInstance<Game::RewardPassData>()->rows.resize(1);
    Tell();
    EXPECT_FALSE(hasSecondLane());
}

TEST_F(EventScreenTest, AMatchsResultLeadsToTheDayOfTheQuest) {
    // It is the third day, but the quest that the match finishes belongs to the first. A page that
    // simply opened on the present day would not show it.
    Advance(2 * 86'400);
    Progress::Refresh(server.Player());
    Tell();
    Progress::Count(server.Player(), QuestCounter::Type::OnlineMatchFinished, 1);
    Tell();
    Game::UIManager::Instance()->ActivateGameResultScreen(Meta::MatchDoneEvent());
    Settle();
    // The welcome to the event lies over the result screen and has to be closed before the quest
    // below can be pressed.
    Click("LanternNightWelcome/Close");
    Click("First light");
    EXPECT_EQ(Screen(), "EventScreen");
    EXPECT_THAT(Texts("Quest"), Contains("FIRST LIGHT")) << "it is of the first day";
}

TEST_F(EventScreenTest, ADayThatIsReadStaysWhenTheNextBegins) {
    Advance(86'400);
    Open<EventScreen>();
    Click("Days/1");
    // The texts are kept as a copy and compared as a whole, so neither the choice of the day nor a
    // single quest may change when the third day opens.
    const std::vector<std::string> quests = Texts("Quest");
    Advance(86'400);
    ASSERT_TRUE(RunUntil([&] { return Texts("Days/3") == std::vector<std::string>{"Day 03", "0/3"}; }, 20));
    EXPECT_EQ(Texts("Quest"), quests);
}

TEST_F(EventScreenTest, WithoutALineADayThatHasBegunStaysLocked) {
    LoseConnection(*this);
    Open<EventScreen>();
    // A locked day has two texts, its name and when it begins. After a day has passed without a
    // connection only the name is left: the time has come, but the quests are opened by the
    // server's word and not by the device's clock.
    EXPECT_THAT(Texts("Days/2"), testing::SizeIs(2)) << "and when it begins";
    Advance(86'400);
    EXPECT_THAT(Texts("Days/2"), testing::ElementsAre("Day 02"));
}

TEST_F(EventScreenTest, ARewardThatWaitsStaysWhenTheNextDayBegins) {
    // Ten kills finish a quest of the first day. The page must not move on to the second day while
    // the reward on the day it shows is still waiting.
    Progress::Count(server.Player(), QuestCounter::Type::Kill, 10);
    Tell();
    Open<EventScreen>();
    EXPECT_THAT(Texts("Quest"), Contains("Claim"));
    Advance(86'400);
    ASSERT_TRUE(RunUntil([&] { return Texts("Days/2") == std::vector<std::string>{"Day 02", "0/3"}; }, 20));
    EXPECT_THAT(Texts("Quest"), Contains("Claim"));
}

TEST_F(EventScreenTest, WhatWasDoneWhileTheClockWasAheadCanBeClaimed) {
    constexpr double day = 86'400;
    // The quests of the second day are handed out with the clock a day ahead, and then the clock
    // goes back. The account thus holds a finished quest of a day that by the clock hasn't begun.
    Advance(day);
    Progress::Refresh(server.Player());
    for (Meta::Account::Quest& quest : Served().quests)
        quest.progress = quest.ready = quest.id == 3121; // of the second day
    Advance(-day);
    Open<EventScreen>();
    Click("Days/2");
    const std::int64_t before = Served().softCurrency;
    Click("Claim");
    EXPECT_EQ(Served().softCurrency, before + 600);
}

TEST_F(EventScreenTest, ThePassGivesARewardForEachLevelAndItsSecondRowIsBought) {
    // The first 100 points are used up by reaching the second level. Of 110 there remain 10
    // towards the next one, shown as 10 / 150.
    Served().rewardPasses.at(0).progress = 110;
    Served().hardCurrency = 1000;
    Tell();
    Open<EventScreen>();
    // The sound has to be heard exactly once. Opening a tab could otherwise play it for the click
    // and again for the change of the page.
    EXPECT_THAT(Ears::HearWhile([this] { Click("Tabs/Pass"); }), Contains(testing::Pair("Tab", 1)));
    EXPECT_THAT(Texts("PassPage"), Contains("10 / 150"));
    Click("Level2/Basic/Look"); // one that waits is claimed anywhere
    SeeRewards();
    EXPECT_EQ(Screen(), "EventScreen");
    // Read after the reward of the second level was claimed, so that the difference checked below
    // comes from the purchase alone.
    const std::int64_t gold = Served().hardCurrency;
    // The lists are scrolled to their far end first, so that what is said about the texts of the
    // page also holds for what stands further to the right.
    for (auto* list :
         Game::UIManager::Instance()->CurrentScreen()->GetSceneObject().GetComponentsInChildren<Engine::ScrollRect>())
        list->SetNormalizedPosition(1, Engine::Axis::Horizontal); // to see what else there is
    Settle();
    EXPECT_THAT(Texts("PassPage"), Not(Contains("Claim all")));
    Click("PassPage/Pass/Open");
    Click("RowPopup/Body/Offers/RowOffer/Buy");
    EXPECT_THAT(Dialog(), testing::HasSubstr("ENDS IN")) << "the cargo may do so before the event";
    Click("Body/Confirm");
    SeeRewards();
    EXPECT_EQ(Served().hardCurrency, gold - 200);
    // Buying the second row opens its rewards for the levels that were reached before. With 110
    // points these already wait, so the button to claim them together comes back.
    EXPECT_THAT(Texts("PassPage"), Contains("Claim all")) << "what he has bought";
    Click("Level1/Elite/Look");
    SeeRewards();
    EXPECT_THAT(Served().rewardPasses.at(0).rows, testing::SizeIs(2));

    EXPECT_THAT(Texts("PassPage"), Contains("The frame around your avatar can still grow."));
    // Raises the progress in the served account and claims what has come due. The first value
    // leaves levels still to be reached, the second lies far beyond the end of the pass, so that
    // afterwards there is nothing left to claim.
    const auto reachAndClaim = [this](int progress) {
        Served().rewardPasses.at(0).progress = static_cast<std::uint32_t>(progress);
        Tell();
        Click("Basic/Claim");
        SeeRewards();
    };
    reachAndClaim(1'000);
    reachAndClaim(100'000);
    EXPECT_THAT(Texts("PassPage"), Contains("You have unloaded all that is yours"));
}

TEST_F(EventScreenTest, WhoHasToGetTheGoldForARowFirstReadsHowLongItLasts) {
    // Without gold the purchase leads to another dialog than the usual question. This one has to
    // mention the end of the pass too, or he might get gold for something that is about to end.
    Served().hardCurrency = 0;
    Tell();
    Open<EventScreen>();
    Click("Tabs/Pass");
    Click("PassPage/Pass/Open");
    Click("RowPopup/Body/Offers/RowOffer/Buy");
    EXPECT_THAT(Dialog(), testing::AllOf(testing::HasSubstr("NOT ENOUGH"), testing::HasSubstr("ENDS IN")));
}

TEST_F(EventScreenTest, ARowBelongsToThePassThatHeWasAskedAbout) {
    const auto ask = [this] {
        Click("PassPage/Pass/Open");
        Click("RowPopup/Body/Offers/RowOffer/Buy");
    };
    Open<EventScreen>();
    Click("Tabs/Pass");
    const std::int64_t gold = Served().hardCurrency;
    ask();
    ASSERT_THAT(Dialog(), testing::HasSubstr("200"));
    // The pass ends while the question is still open. The confirmation must not be taken for the
    // pass that follows, so the purchase is refused and the gold stays as it was.
    Advance(Game::ScheduleConfig::Instance().GetCurrentTimeBounds<Game::RewardPassData>().endTimestamp - server.Now() +
            10);
    Click("Body/Confirm");
    EXPECT_EQ(Dialog(), "This is no longer on sale.");
    EXPECT_EQ(Served().hardCurrency, gold);
}

TEST_F(EventScreenTest, NobodyPaysForARowOfAPassThatNewerConfigurationHasEnded) {
    Open<EventScreen>();
    Click("Tabs/Pass");
    const std::int64_t gold = Served().hardCurrency;
    Click("PassPage/Pass/Open");
    Click("RowPopup/Body/Offers/RowOffer/Buy");
    // Here the pass ends by configuration and not by the clock: its entry is taken out of the
    // schedule between the question and the answer, and MoveConfiguration brings the client to the
    // changed state.
    std::erase_if(Game::ScheduleConfig::Instance().schedule, [](const auto& entry) { return entry.id == 105; });
    MoveConfiguration();
    Click("Body/Confirm");
    EXPECT_EQ(Dialog(), "This is no longer on sale.");
    EXPECT_EQ(Served().hardCurrency, gold);
    Click("Body/Ok");
    // The popup with the offer lay under the dialog. It has to go as well, since it would
    // otherwise keep offering a row that can't be bought.
    EXPECT_EQ(Popup(), "");
}

TEST_F(EventScreenTest, ANewPassBeginsWithItsFirstLevel) {
    Served().rewardPasses.at(0).progress = 1'000;
    // With the levels 1 to 4 claimed, the fifth is the next that waits. This brings the page to
    // the middle of the pass, a position that it must not carry over into the next one.
    Served().rewardPasses.at(0).rows.at(0).claimedLevelIds = {1, 2, 3, 4};
    Tell();
    Open<EventScreen>();
    Click("Tabs/Pass");
    Click("Level5/Basic/Look");
    SeeRewards();
    Click("Home");
    Advance(Game::ScheduleConfig::Instance().GetCurrentTimeBounds<Game::RewardPassData>().endTimestamp - server.Now() +
            10);
    Open<EventScreen>();
    Click("Tabs/Pass");
    // The last click is the check: the page of the new pass has to offer its first level, not the
    // place where the old one was left.
    Click("Level1/Basic/Look");
}

TEST_F(EventScreenTest, ARowThatHeBoughtOnAnotherDeviceIsNoLongerSold) {
    Open<EventScreen>();
    Click("Tabs/Pass");
    Click("PassPage/Pass/Open");
    EXPECT_THAT(Texts("RowOffer"), Contains(testing::HasSubstr("200")));
    Click("RowOffer/Buy");
    const auto* pass = Game::ScheduleConfig::Instance().GetCurrentInstance<Game::RewardPassData>();
    // Sends the purchase straight to the server, as another device of the same player would. The
    // client's own dialog is already open by then and still names the price of a row that he has
    // meanwhile.
    Meta::BuyRewardPassKitRequest purchase;
    purchase.productPlacementId = pass->rowBuyOffers.front().kits.front()->ProductPlacementId();
    purchase.currency = Meta::Currency::Hard;
    purchase.price = 200;
    server.Answer(*player, purchase);
    Tell();
    Click("Body/Confirm");
    EXPECT_EQ(Dialog(), "You have this already.");
    Click("Body/Ok");
    EXPECT_THAT(Texts("RowOffer"), Not(Contains(testing::HasSubstr("200"))));
}

// The third level has an ability, or money for who owns that already.
TEST_F(EventScreenTest, AClaimedLevelGoesOnShowingWhatItGave) {
    // Called twice. The claimed levels are cleared at the start, so the same level can be claimed
    // again, and 400 points are enough to have reached the third one. It returns the texts of that
    // level from before and after the claim.
    const auto reachAndClaim = [this] {
        Served().rewardPasses.at(0).progress = 400;
        for (auto& row : Served().rewardPasses.at(0).rows)
            row.claimedLevelIds.clear();
        Tell();
        Open<EventScreen>();
        Click("Tabs/Pass");
        const std::vector<std::string> promised = Texts("Level3/Basic");
        Click("Level3/Basic/Look");
        SeeRewards();
        return std::pair(promised, Texts("Level3/Basic"));
    };
    // In the first round the claim itself makes him the owner of the ability. The level must still
    // show the ability afterwards, and not change to the money that an owner would get.
    const auto [ability, afterAbility] = reachAndClaim();
    EXPECT_THAT(ability, Contains(testing::HasSubstr("Mines")));
    EXPECT_THAT(afterAbility, Contains(testing::HasSubstr("Mines")));
    Click("Home");
    // In the second round he owns the ability from the start. The level promises money and has to
    // go on showing it, so both rounds together rule out that the display follows ownership alone.
    const auto [money, afterMoney] = reachAndClaim();
    EXPECT_THAT(money, Not(Contains(testing::HasSubstr("Mines"))));
    EXPECT_THAT(afterMoney, Not(Contains(testing::HasSubstr("Mines"))));
}

TEST_F(EventScreenTest, TheFrameStandsThereAsItsLevelMakesIt) {
    // The frame begins at level 2, and the sixth level of the pass raises it to 3. The five levels
    // before it are marked as claimed, so the sixth is the one that waits.
    Served().avatarFrames = {{.id = Data::AvatarFrameDataId(1), .level = 2, .grade = 2}};
    Served().rewardPasses.at(0).progress = 1'000;
    Served().rewardPasses.at(0).rows.at(0).claimedLevelIds = {1, 2, 3, 4, 5};
    Tell();
    const auto& screen = Open<EventScreen>();
    Click("Tabs/Pass");
    // Tells the third level by two parts of the picture: the glow is on and the corners are off.
    // Checking the glow alone would also accept a frame that shows the parts of two levels at
    // once.
    const auto hasThirdLevel = [&screen] {
        const auto& frame =
            screen.GetSceneObject().GetComponentInChildren<Game::UI::AvatarFrameVisual>()->GetTransform();
        return frame.Find("Glow")->GetSceneObject().IsActiveSelf() &&
               !frame.Find("Corners")->GetSceneObject().IsActiveSelf();
    };
    EXPECT_FALSE(hasThirdLevel());
    Click("Level6/Basic/Look");
    SeeRewards();
    EXPECT_EQ(Served().avatarFrames.front().level, 3);
    EXPECT_TRUE(hasThirdLevel());
}

TEST_F(EventScreenTest, WhoLacksTheSecondRowHearsThatThePassEnds) {
    constexpr int day = 86'400;
    const auto comes = [this] {
        return AwaitPopup("PassEndingPopup");
    };
    // Computed anew at each call, so both jumps below are measured from the present time: first to
    // four days before the end, where it is too early, then to two days before it.
    const auto left = [this] {
        return Game::ScheduleConfig::Instance().GetCurrentTimeBounds<Game::RewardPassData>().endTimestamp -
               server.Now();
    };
    Advance(left() - 4 * day);
    EXPECT_FALSE(comes());
    Advance(left() - 2 * day);
    ASSERT_TRUE(comes());
    EXPECT_THAT(Texts("PassEndingPopup"),
                testing::AllOf(Contains(testing::HasSubstr("ends in")), Contains(testing::HasSubstr("costs gold"))));
    Click("PassEndingPopup/Body/Next");
    EXPECT_EQ(Screen(), "EventScreen");
    EXPECT_THAT(Texts("PassPage"), Not(testing::IsEmpty()));
    Game::UIManager::Instance()->ActivateStartScreen();
    EXPECT_FALSE(comes()) << "once is enough";
}

TEST_F(EventScreenTest, ItsCardAmongTheQuestsLeadsToItsQuests) {
    Open<EventScreen>();
    // Leaves the page on another tab first. Otherwise the quests could be shown afterwards just
    // because they were the tab that was open last.
    Click("Tabs/Leaderboard");
    Open<Game::UI::QuestsScreen>();
    EXPECT_THAT(Texts("Event"), Contains(StartsWith("New quests every day")));
    Click("Event/Open");
    EXPECT_EQ(Screen(), "EventScreen");
    EXPECT_THAT(Texts("QuestsPage"), Not(testing::IsEmpty()));
    // Six days after the first day is the seventh and last of the event, when the promise of new
    // quests every day would no longer be true.
    Advance(6 * 86'400);
    Open<Game::UI::QuestsScreen>();
    EXPECT_THAT(Texts("Event"), Contains("They end with the week")) << "on the last day";
}

TEST_F(EventScreenTest, TheBoardAndTheRules) {
    server.AddCompetitionPoints(server.AddPlayer("Rival"), Meta::CompetitionType::Event, 100);
    // The 120 lanterns count as 120 points, more than the rival's 100, so the player has the first
    // place. They also reach the first milestone.
    Goods::Grant(server.Player(), Goods::Money(Meta::Currency::Event, 120)); // each lantern is a point on the board
    Open<EventScreen>();
    Click("Tabs/Quests"); // his first milestone waits on another page
    EXPECT_THAT(Texts("QuestsPage/Place"), Contains("Place 1"));
    Click("Tabs/Leaderboard");
    EXPECT_THAT(Texts("Table"), Contains("120"));
    EXPECT_THAT(Texts("Milestone"), Contains("Next milestone"));
    EXPECT_THAT(Texts("LeaderboardPage"), Contains("Harbour regatta")) << "as its boxes are called";
    EXPECT_THAT(Texts("LeaderboardPage"), Contains(testing::HasSubstr("Field Surgeon")));
    // The prize named on the page is this skin. Once he has it, the page has to stop advertising
    // it, without being opened again.
    server.Give(server.Player(), {{.type = Meta::KitRewardType::HeroSkin, .heroSkinId = Data::HeroSkinId(8)}});
    Tell();
    EXPECT_THAT(Texts("LeaderboardPage"), Not(Contains(testing::HasSubstr("Field Surgeon")))) << "he has it by now";
    // Recording begins before the rules are opened for the first time. They are opened twice, yet
    // the button may be counted as shown once.
    Listen();
    Click("Tabs/Rules");
    EXPECT_THAT(Texts("Collect"), Contains("Collect lanterns"));
    Click("Tabs/Leaderboard");
    Click("Tabs/Rules");
    EXPECT_EQ(Count("GoToInstagramButtonShow"), 1);
    EXPECT_THAT(Texts("Climb"), testing::AllOf(Contains("Harbour regatta"), Contains("Place 1")));
    EXPECT_THAT(Texts("Competition"), testing::AllOf(Contains("Sharp eye"), Contains("No place yet")))
        << "nobody has a place before his first point";
    Click("Competition/Panel/Card");
    EXPECT_EQ(Screen(), "CompetitionScreen");
    Click("Home");
    EXPECT_EQ(Screen(), "EventScreen");
    // Gives the entries of this competition a minimum rating of 300 while the page is open. The
    // card that led to the competition a moment ago now has to explain what is needed.
    for (Game::Schedule::Entry& entry : Game::ScheduleConfig::Instance().schedule)
        if (dynamic_cast<const Game::EventCompetitionData*>(entry.schedulable))
            Engine::FromJson(Engine::Json::Parse(R"({ "_minRating": 300 })"), entry);
    Tell();
    Click("Competition/Panel/Card");
    EXPECT_THAT(Dialog(), testing::HasSubstr("300")) << "beginners are told what opens it";
    Click("OK");
    Click("Dress/Button");
    EXPECT_EQ(Screen(), "ShopScreen");
    EXPECT_THAT(Texts("LanternHat"), Contains("Top Hat"));
    Click("EventView/Info");
    EXPECT_EQ(Popup(), "LanternNightInfo") << "the shop tells what the event is about";
}

TEST_F(EventScreenTest, WhoeverSpendsWhatIsLeftHasTheBonus) {
    Open<EventScreen>();
    Click("Tabs/Rules");
    // The 5,000 cash are worth 100, so one unit stands for 50, rounded up. After 1,230 there are
    // 3,770 left, and 3,770 / 50 = 75.4 becomes 76; after 4,980 the last 20 still count as 1. The
    // expression expects both numbers in one text, in this order.
    for (const auto& [spentCash, left] :
         {std::pair(0, ">100<.*>5,000<"), std::pair(1'230, ">76<.*>3,770<"), std::pair(4'980, ">1<.*>20<")}) {
        Served().events.front().bonusCurrencyProgress = spentCash;
        Tell();
        EXPECT_THAT(Texts("Bonus"), Contains(testing::ContainsRegex(left)));
    }
}

TEST_F(EventScreenTest, WhoeverReachesAMilestoneWhileHeLooksAtItClaimsIt) {
    Open<EventScreen>();
    Click("Tabs/Leaderboard");
    // A hundred points reach the first milestone while the board is open. The button has to appear
    // on the page as it stands, with nothing reopened in between.
    server.AddCompetitionPoints(server.Player(), Meta::CompetitionType::Event, 100);
    Settle();
    Click("Milestone/Claim");
    EXPECT_EQ(Screen(), "KitOpeningScreen");
}

TEST_F(EventScreenTest, ItsCardTellsOfWhatWaitsOnAnyPage) {
    const auto isTold = [] {
        return testing::Matches(Contains("A reward is waiting"))(Texts("EventBanner"));
    };
    Served().matchesCount = 4; // nobody is told of its quests before
    EXPECT_FALSE(isTold());
    Goods::Grant(server.Player(), Goods::Money(Meta::Currency::Event, 120)); // the first milestone of the board
    Tell();
    EXPECT_TRUE(isTold());
    EXPECT_THAT(Texts("EventBanner"), Contains("Cargo")) << "whose end it tells";
    Open<EventScreen>();
    EXPECT_THAT(Texts("LeaderboardPage"), Contains("Next milestone")) << "the page with news comes first";
    Click("Milestone/Claim");
    SeeRewards();
    Click("Home");
    EXPECT_FALSE(isTold());
    // A reward of another kind, on another tab. The card has to light up for either of them, lead
    // to the page where the reward waits, and go quiet again after the claim.
    Progress::Count(server.Player(), QuestCounter::Type::QuestCompleted, 20); // the prize for all of them
    Tell();
    EXPECT_TRUE(isTold());
    Click("EventBanner");
    Click("QuestsPage/Claim");
    SeeRewards();
    Click("Home");
    EXPECT_FALSE(isTold());
}

TEST_F(EventScreenTest, ItsCardTellsTheEndOfTheCargoAndItsPageItsOwn) {
    // The pointer serves to choose the type T and is not looked at, so the two null pointers below
    // are enough to ask for the end of the event and that of the pass.
    const auto endOf = []<class T>(const T*) {
        return Game::ScheduleConfig::Instance().GetCurrentTimeBounds<T>().endTimestamp;
    };
    const Game::EventData* event = nullptr;
    const Game::RewardPassData* cargo = nullptr;
    // Goes on week by week until the pass ends before the event does. Only then do the two ends
    // differ in the way that the card and the page have to tell apart; the ends are asked for
    // again at each step.
    while (endOf(cargo) >= endOf(event))
        Advance(7 * 86'400);
    Tell();
    const auto left = [&](int end) {
        return Utils::TimeFormatter::Format(end - server.Now());
    };
    EXPECT_THAT(Texts("EventBanner"), Contains("<b>" + left(endOf(cargo)) + "</b> left"));
    Open<EventScreen>();
    Click("Tabs/Pass");
    EXPECT_THAT(Texts("Header/Timer"), Contains(left(endOf(event))));
    EXPECT_THAT(Texts("Pass/Timer"), Contains(left(endOf(cargo))));
}

TEST_F(EventScreenTest, WhoeverComesTooLateForTheBoardIsToldSo) {
    Open<EventScreen>();
    using Request = Meta::GetCompetitionLeaderboardRequest;
    // The answer is replaced by a refusal and also held back, so it arrives at a time that the
    // test chooses, while the page is already waiting for it.
    server.Interfere(Request().Type(),
                     {.result = static_cast<int>(Request::ResponseType::CompetitionNotAvailable), .isStalled = true});
    Click("Tabs/Leaderboard");
    server.Release(); // the dialog says by now that he waits
    Settle();
    EXPECT_EQ(Screen(), "StartScreen");
    EXPECT_EQ(Dialog(), "This competition is over");
    Click("OK");
    Open<EventScreen>();
    EXPECT_THAT(Texts("LeaderboardPage"), testing::IsEmpty()) << "he would be led back each time";
}

TEST_F(EventScreenTest, WhoeverStaysToItsEndIsLedBack) {
    Open<EventScreen>();
    // Takes the event out of its entries but leaves the entries in the schedule. What is current
    // is cached, so without ClearCaches the page could go on finding the old event.
    for (Game::Schedule::Entry& entry : Game::ScheduleConfig::Instance().schedule)
        if (dynamic_cast<const Game::EventData*>(entry.schedulable))
            entry.schedulable = nullptr;
    Game::ScheduleConfig::Instance().ClearCaches();
    ASSERT_TRUE(RunUntil([] { return Screen() == "StartScreen"; }));
    Settle();
    EXPECT_EQ(Dialog(), "This has just ended.");
}

TEST_F(EventScreenTest, ItIsAnnouncedOnce) {
    ASSERT_TRUE(AwaitPopup("LanternNightWelcome"));
    // Another page opens while the announcement is there, so it goes away unread and doesn't count
    // as seen. The three further matches give it an occasion to come again.
    Open<Game::UI::RatingTablesScreen>();
    Click("Home");
    Game::ClientManager::Instance()->FinishedMatchesCount += 3;
    ASSERT_TRUE(AwaitPopup("LanternNightWelcome")) << "nobody read it: something else opened";
    Click("LanternNightWelcome/Next");
    EXPECT_EQ(Screen(), "RatingTablesScreen");
    Click("Home");
    EXPECT_FALSE(AwaitPopup("LanternNightWelcome"));
}

TEST_F(EventScreenTest, WhoHasClaimedItsQuestsNeedsNoWelcome) {
    // Fifteen kills finish quests of the event, which are then claimed on the general page of
    // quests. Having done so counts as knowing the event, although its own page was not opened.
    Progress::Count(server.Player(), QuestCounter::Type::Kill, 15);
    Tell();
    Open<Game::UI::QuestsScreen>();
    Click("Claim all here");
    SeeRewards();
    Click("Home");
    EXPECT_FALSE(AwaitPopup("LanternNightWelcome"));
}

TEST_F(EventScreenTest, NamesStayOnAndBesideButtonsInEveryLanguage) {
    // Large balances make the numbers wide, which leaves the names beside them as little room as
    // they are likely to get.
    Served().softCurrency = Served().hardCurrency = Served().eventCurrency = 3'000'000;
    Tell();
    const Engine::Transform& balances = *Open<EventScreen>().GetTransform().Find("Balances");
    Click("Tabs/Rules");
    const auto parts =
        Game::UIManager::Instance()->CurrentScreen()->GetSceneObject().GetComponentsInChildren<Engine::Graphic>();
    // Finds a graphic whose parent is called Dress and goes up to that parent. The result of the
    // search is used without a check, so the rules have to be open by then.
    const Engine::Transform& dress =
        *(*std::ranges::find(parts, "Dress",
                             [](const auto* part) { return part->GetTransform().GetParent()->GetSceneObject().name; }))
             ->GetTransform()
             .GetParent();
    // The left or right edge of a rectangle as a world x. The rectangle is given in the object's
    // own coordinates, so the edge goes through TransformPoint before it can be compared with
    // something elsewhere in the tree.
    const auto sideOf = [](const Engine::Transform& button, bool isRight) {
        const Engine::Rect& face = button.GetComponent<Engine::RectTransform>()->GetRect();
        return button.TransformPoint({isRight ? face.x + face.width : face.x, 0, 0}).x;
    };
    // The limits are computed once, before the language changes: a name has to end 3 units inside
    // the right edge of the shop button, and the heading of the other card before its pictures
    // begin.
    const std::pair<const Engine::Transform*, float> names[] = {
        {balances.Find("Shop/Wide/Texts/Name"), sideOf(*balances.Find("Shop/Wide"), true) - 3},
        {dress.Find("Head"), sideOf(*dress.Find("Pictures"), false)}};
    for (const Meta::Language language : Game::TextsManager::Languages()) {
        Game::LocalSettings::Instance().SetLanguage(language);
        Settle();
        for (const auto& [place, edge] : names) {
            const auto* name = place->GetComponent<Engine::UIText>();
            // The end of the text is taken from the letters as they are laid out, since the
            // rectangle of a text says nothing about how far its letters reach. The generator
            // counts in pixels, hence the division before the point is turned into world
            // coordinates.
            float right = 0;
            for (const auto& [letter, uv, color] : name->CachedTextGenerator().Pieces())
                right = std::max(right, (letter.x + letter.width) / name->PixelsPerUnit());
            EXPECT_LT(place->TransformPoint({right, 0, 0}).x, edge) << name->GetText();
        }
    }
}

struct OfflineEventTest : OfflineMenus {};

TEST_F(OfflineEventTest, NeedsAConnection) {
    Click("Menu/Open");
    Click("Event");
    EXPECT_THAT(Dialog(), StartsWith("This needs a connection to the server."));
    EXPECT_EQ(Screen(), "StartScreen");
}

// Events of a season stand before the one of every week.
struct SeasonalEventTest : ServedMenus {
    // Goes to one minute after the start of the given event, sets the points of the first pass and
    // opens the page. Each call overwrites those points, with 0 if none are given, so a test that
    // needs a waiting reward has to pass them in.
    void WaitFor(int eventId, int cargo = 0) {
        for (const Game::Schedule::Entry& entry : Game::ScheduleConfig::Instance().schedule)
            if (dynamic_cast<const Game::EventData*>(entry.schedulable) && entry.schedulable->id == eventId)
                Advance(entry.StartTimestamp() - server.Now() + 60);
        Progress::Refresh(server.Player());
        Served().rewardPasses.at(0).progress = cargo;
        Tell();
        Open<EventScreen>();
    }
    // Errors that were logged at any time in the test make it fail here, also in tests that end
    // without an expectation of their own.
    void TearDown() override { EXPECT_THAT(world.Errors(), testing::IsEmpty()); }
};

TEST_F(SeasonalEventTest, OneWithoutAPageIsntOffered) {
    // The two numbers are not of the same kind: 201 is the id of an entry in the schedule, 1 is
    // the id of an event. They are compared with different fields below.
    constexpr int lanternNight = 201, newYear = 1;
    LetConfigurationRest();
    auto& schedule = Game::ScheduleConfig::Instance();
    // The weekly event is taken away first, so that it can't take the place of the one without a
    // page. The start screen then has to show no card at all, although an event is running.
    std::erase_if(schedule.schedule, [](const auto& entry) { return entry.id == lanternNight; });
    schedule.AfterFieldsRead();
    schedule.ClearCaches();
    const auto entry = std::ranges::find_if(schedule.schedule, [](const auto& entry) {
        return dynamic_cast<const Game::EventData*>(entry.schedulable) && entry.schedulable->id == newYear;
    });
    Advance(entry->StartTimestamp() - server.Now() + 60);
    Tell();
    ASSERT_EQ(Game::EventData::CurrentInstance()->id, newYear);
    EXPECT_THAT(Texts("EventBanner"), testing::IsEmpty());
}

TEST_F(SeasonalEventTest, TheCargoIsBesideEveryEvent) {
    // Both events are tried with three ways into the pass: the button on the page, a link through
    // another node, and a link to the page itself. Going home in between makes sure that it was
    // closed before the next way is tried.
    for (const int event : {2, 3101}) {
        WaitFor(event, 110);
        EXPECT_THAT(Texts("PassPage"), testing::IsEmpty());
        Click("Page/Cargo");
        EXPECT_THAT(Texts("PassPage"), Contains(testing::HasSubstr(" / ")));
        Click("Home");
        Game::UIManager::Instance()->ActivateUINode(Data::UINavigationNodeId(61), false,
                                                    Data::UINavigationNodeId(3410)); // as its last days are told
        Settle();
        EXPECT_THAT(Texts("PassPage"), Not(testing::IsEmpty()));
        Click("Home");
        Game::UIManager::Instance()->ActivateUINode(Data::UINavigationNodeId(3410)); // by a link to the page itself
        Settle();
        EXPECT_THAT(Texts("PassPage"), Not(testing::IsEmpty()));
    }
}

TEST_F(SeasonalEventTest, ItsCardShowsThePassThatCameWithIt) {
    LetConfigurationRest();
    WaitFor(2);
    Click("Home");
    EXPECT_THAT(Texts("EventBanner"), Not(Contains("Cargo"))) << "which is always on";
    auto& schedule = Game::ScheduleConfig::Instance();
    // Removes the pass that is always on, so that the current one is the pass belonging to the
    // event. Its entry in the account is looked up by id, since it need not be the first.
    std::erase_if(schedule.schedule, [](const auto& entry) {
        return dynamic_cast<const Game::RewardPassData*>(entry.schedulable) && entry.schedulable->id == 10;
    });
    schedule.AfterFieldsRead();
    const auto& pass = *schedule.GetCurrentInstance<Game::RewardPassData>();
    std::ranges::find(Served().rewardPasses, pass.RewardPassDataId(), &Meta::Account::RewardPass::id)->progress =
        pass.GetRequiredLevelProgress(pass.levels[1].id);
    Tell();
    EXPECT_THAT(Texts("EventBanner"), testing::AllOf(Contains("Dance battle"), Contains("Cargo"), Contains("2")));
}

TEST_F(SeasonalEventTest, TheWeeksShopGoesOnTellingOfItsLanterns) {
    for (const int event : {2, 3101}) {
        WaitFor(event);
        Game::UIManager::Instance()->ActivateShopScreen(Game::UI::ShopTab::EventKits, -1, true);
        Settle();
        Click("EventView/Info");
        EXPECT_EQ(Popup(), "LanternNightInfo");
        Click("LanternNightInfo/Body/Next");
        EXPECT_EQ(Screen(), "RatingTablesScreen") << Dialog();
    }
}

// The weekly event's prize is on its own page, which isn't there meanwhile.
TEST_F(SeasonalEventTest, AMatchsResultShowsNoQuestThatIsOnNoPage) {
    constexpr int prize = 3100, ofTheFirstDay = 3110;
    WaitFor(2);
    for (Meta::Account::Quest& quest : Served().quests)
        quest.progress += quest.id == prize || quest.id == ofTheFirstDay;
    Tell();
    Game::UIManager::Instance()->ActivateGameResultScreen(Meta::MatchDoneEvent());
    Settle();
    EXPECT_THAT(Texts(), testing::AllOf(Contains("Lamplighter"), Not(Contains("Land ahoy"))));
}

// Today's pages are seen by everybody who works on them, these only at their time of the year.
TEST_F(SeasonalEventTest, TextsKeepApartInEveryLanguage) {
    constexpr std::pair<int, int> pages[] = {{2, 0}, {2, 4}, {3101, 0}}; // of the dances the first and the last day
    for (const auto& [event, day] : pages) {
        WaitFor(event);
        // The numbers of the pages count days after the first, so 4 stands for the fifth day and 0
        // stays where WaitFor has gone.
        Advance(day * 86'400);
        Settle();
        for (const Meta::Language language : Game::TextsManager::Languages()) {
            Game::LocalSettings::Instance().SetLanguage(language);
            Settle();
            // A page with hardly any text would pass the next check for nothing, so it has to be
            // shown first that there are texts that could touch.
            EXPECT_GT(Texts(Screen()).size(), 10);
            EXPECT_THAT(TouchingTexts(), testing::IsEmpty()) << Game::TextsManager::GetLanguageName(language);
        }
        // Back to English before the next page, so that each round begins in the same language.
        Game::LocalSettings::Instance().SetLanguage(Meta::Language::English);
    }
}

TEST_F(SeasonalEventTest, RowsOfTauntsBringRewardsDayByDay) {
    WaitFor(2);
    EXPECT_THAT(Texts("Header"), Contains("DANCE BATTLE"));
    EXPECT_THAT(Texts("Rows/2"), Contains("?"));
    const auto isLocked = [] {
        return Engine::Scenes::FindObject<Game::UI::DanceBattleTableTauntElement>()
            ->GetTransform()
            .Find("Lock")
            ->GetSceneObject()
            .IsActiveSelf();
    };
    EXPECT_TRUE(isLocked()) << "he has no taunt yet";
    server.Give(server.Player(), {{.type = Meta::KitRewardType::Emotion, .emotionId = Data::HeroEmotionId(4)}});
    Tell();
    EXPECT_FALSE(isLocked());
    Click("Rows/2/3");
    EXPECT_THAT(Dialog(), testing::HasSubstr("Dance on"));
    Click("OK");
    Click("Rows/2/1");
    EXPECT_EQ(Popup(), "OperatorPopup") << "he shows how it is danced";
    Click("OperatorPopup/Close");
    // Two taunts danced in the first row complete it, which the page counts as 1 of 2 rows.
    Served().gameplayEventData = {{.comboId = 1, .competedTauntsCount = 2}};
    Tell();
    EXPECT_THAT(Texts("DanceBattle/Page"), Contains("1 of 2 rows danced"));

    Advance(86'400);
    // Goes to the second day and back, so the row of the first day is claimed when that day is
    // already past. A reward that was earned stays available on its own day's page.
    Click("DanceBattle/Page/After");
    EXPECT_THAT(Texts("DanceBattle/Page"), Contains("Day 2"));
    Click("DanceBattle/Page/Before");
    Click("Rows/1/Claim");
    SeeRewards();
    EXPECT_EQ(Screen(), "EventScreen");
    EXPECT_TRUE(Served().gameplayEventData.front().rewardIsClaimed);
    EXPECT_THAT(Texts("Rows/1"), Contains("Claimed"));

    // Each day sells something of its own.
    Served().eventCurrency = 500;
    Tell();
    const std::int64_t money = Served().eventCurrency;
    // Still on the page of the first day. The crate can be bought again, so it isn't marked as
    // owned, while the hat of the second day is marked after its purchase.
    Click("LanternCrate/Buy");
    Click("Body/Confirm");
    SeeRewards();
    EXPECT_LT(Served().eventCurrency, money);
    EXPECT_THAT(Texts("DanceBattle/Page"), testing::Not(Contains("Yours"))) << "there are more of them";
    Click("DanceBattle/Page/After");
    Click("LanternHat/Buy");
    Click("Body/Confirm");
    SeeRewards();
    EXPECT_THAT(Texts("DanceBattle/Page"), Contains("Yours"));
    // It is now the fourth day and the page stands on the second, so two steps forward lead to the
    // present one.
    Advance(2 * 86'400);
    Click("DanceBattle/Page/After");
    Click("DanceBattle/Page/After");
    Click("LanternGifts/Buy");
    EXPECT_THAT(Texts("ShopScreen"), Contains(testing::HasSubstr("400 cash"))) << "several to choose from";
    Press(Engine::Key::Escape);
    Press(Engine::Key::Escape);
    EXPECT_THAT(Texts("DanceBattle/Page"), Contains("Day 4"));
    EXPECT_THAT(Texts("DanceBattle/Page"), Contains(testing::HasSubstr("New rows in")));
    // Sets the end to four days after the start, which makes the present fourth day the last. Just
    // this one field is given. The page then announces the end instead of new rows, without being
    // opened again.
    for (Game::Schedule::Entry& entry : Game::ScheduleConfig::Instance().schedule)
        if (entry.schedulable == Game::EventData::CurrentInstance())
            Engine::FromJson(
                Engine::Json::Parse("{\"_endTimestamp\": " + std::to_string(entry.StartTimestamp() + 4 * 86'400) + "}"),
                entry);
    Game::ScheduleConfig::Instance().ClearCaches();
    world.Run(0.1f);
    EXPECT_THAT(Texts("DanceBattle/Page"), Contains(testing::HasSubstr("The last dance ends in")))
        << "newer configuration takes a day away";
}

TEST_F(SeasonalEventTest, WhatADaySellsIsDrawnOnlyWhileItIsSeen) {
    WaitFor(2);
    // The page is opened a second time on the second day, then left for another one, with a second
    // of running time on both. There is no expectation after that: what could go wrong would be
    // logged and found by TearDown.
    Advance(86'400);
    Click("Home");
    Open<EventScreen>();
    EXPECT_THAT(Texts("DanceBattle/Page"), Contains("Day 2"));
    world.Run(1);
    Open<Game::UI::RatingTablesScreen>();
    world.Run(1);
}

// The menu is open all the time.
TEST_F(SeasonalEventTest, OneBeginsAndEndsWhileThePlayerIsThere) {
    // Moves the clock one minute past the start or the end of event 2, then refreshes and tells
    // the account. Unlike WaitFor it opens nothing, as this test is about what the menu does by
    // itself.
    const auto next = [this](bool isEnd) {
        for (const Game::Schedule::Entry& entry : Game::ScheduleConfig::Instance().schedule)
            if (dynamic_cast<const Game::EventData*>(entry.schedulable) && entry.schedulable->id == 2)
                Advance((isEnd ? entry.EndTimestamp() : entry.StartTimestamp()) - server.Now() + 60);
        Progress::Refresh(server.Player());
        Tell();
        Settle();
    };
    ++Game::ClientManager::Instance()->FinishedMatchesCount; // newcomers are left alone
    EXPECT_THAT(Texts("StartScreen"), Contains("Lantern Night"));
    Click("Menu/Open");
    // The pass has a reward waiting when the event begins. The page that opens by itself has to
    // show the event all the same, and not the tab where the reward is.
    Served().rewardPasses.at(0).progress = 110;
    next(false);
    EXPECT_FALSE(RunUntil([] { return Screen() == "EventScreen"; }, 3)) << "he is choosing where to go";
    Press(Engine::Key::Escape);
    ASSERT_TRUE(RunUntil([] { return Screen() == "EventScreen"; })) << "its page opens by itself, once";
    Settle();
    EXPECT_THAT(Texts("Header"), Contains("DANCE BATTLE"));
    EXPECT_THAT(Texts("PassPage"), testing::IsEmpty()) << "it tells of itself, whatever waits there";
    Click("Navigation/Home");
    EXPECT_FALSE(RunUntil([] { return Screen() == "EventScreen"; }, 3));
    EXPECT_THAT(Texts("StartScreen"), Contains("Dance battle"));
    Open<EventScreen>();
    // The event ends while its page is open. The page changes over to the weekly event that is
    // running underneath, on its present day.
    next(true);
    EXPECT_THAT(Texts("Header"), Contains("LANTERN NIGHT"));
    EXPECT_THAT(Texts("EventScreen"), Contains("BEFORE DAWN")) << "of the present day";
    Click("Navigation/Home");
    EXPECT_THAT(Texts("StartScreen"), Contains("Lantern Night"));
}

TEST_F(SeasonalEventTest, EachPageNamesTheGamepadsButtonThatLeadsToTheOther) {
    Engine::Input::TellGamepad(1, "Pad");
    // Joins the names of the signs that are active, so a single name as the result also means that
    // no second sign is shown. On the way it looks at what lies under each of these signs.
    const auto shown = [] {
        std::string names;
        for (const Engine::Transform* sign :
             Engine::Scenes::FindObject<Game::UI::PageSigns>()->GetTransform().Children()) {
            if (!sign->GetSceneObject().IsActiveSelf())
                continue;
            names += sign->GetSceneObject().name;
            const Engine::Vector3 place = sign->Position();
            // A sign that covers something selectable would look like the label of that control,
            // so nothing below its centre may be a button.
            for (const Engine::Graphic* below : Engine::EventSystem::RaycastAll({place.x, place.y}))
                EXPECT_FALSE(below->GetComponent<Engine::Selectable>()) << "as if it pressed that button";
        }
        return names;
    };
    for (const int event : {2, 3101}) {
        WaitFor(event);
        Press(Engine::GamepadButton::LeftShoulder);
        EXPECT_EQ(shown(), "Next");
        Press(Engine::GamepadButton::RightShoulder);
        EXPECT_EQ(shown(), "Previous");
        EXPECT_EQ(Engine::EventSystem::Current()->Selected()->name, "1") << "the first step of a dance, the first key";
    }

    Engine::EventSystem& events = *Engine::EventSystem::Current();
    const Engine::Transform& screen = Game::UIManager::Instance()->CurrentScreen()->GetTransform();
    // The Easter event was the last in the loop, so its page is open. Two controls are selected
    // one after the other, each with time to be noticed, so that there is an earlier selection to
    // which the page could wrongly return.
    for (const char* way : {"Balances/Gold/Add", "Easter/Page/Cargo"}) {
        events.SetSelected(&screen.Find(way)->GetSceneObject());
        world.Run(0.1);
    }
    Press(Engine::GamepadButton::South);
    world.Run(1);
    ASSERT_TRUE(events.Selected());
    EXPECT_TRUE(events.Selected()->GetTransform().IsChildOf(*screen.Find("Easter/PassPage")))
        << "he goes on there, not at what he passed before";
}

TEST_F(SeasonalEventTest, ABombIsStoppedByQuestsOrByACode) {
    WaitFor(3101);
    // Gives an empty string if the display has no text, so it can be asked at any moment, also
    // while the display is changing.
    const auto display = [] {
        const auto texts = Texts("Bomb/Display");
        return texts.empty() ? std::string() : texts.front();
    };
    Click("Bomb/1");
    EXPECT_THAT(Texts("Page/Quest"), Contains("HARE HUNT"));
    world.Run(3);
    // Holds for an empty display as well as for one that shows digits alone.
    EXPECT_EQ(display().find_first_not_of("0123456789"), std::string::npos) << "a locked key types nothing";

    // The quest of a key is 3179 plus its number, so key 1 belongs to 3180 and key 9 to 3188.
    // Because of |= the keys opened earlier stay open.
    const auto finish = [this](std::initializer_list<int> keys) {
        for (const int key : keys)
            for (Meta::Account::Quest& quest : Served().quests)
                quest.ready |= quest.id == 3179 + key;
        Tell();
    };
    // These are the keys that the code needs. Typing 2 and then 1 is a wrong beginning: the
    // display shows it, turns to ERROR, and has to become usable again.
    finish({1, 2, 4, 9});
    Click("Bomb/2");
    Click("Bomb/1");
    EXPECT_EQ(display(), "21");
    ASSERT_TRUE(RunUntil([&] { return display() == "ERROR"; }));
    ASSERT_TRUE(RunUntil([&] { return display() != "ERROR"; }));
    const auto enterCode = [this] {
        for (const char* key : {"Bomb/1", "Bomb/9", "Bomb/2", "Bomb/4"})
            Click(key);
    };
    // The right code without a connection can't be confirmed. The display has to end in ERROR
    // instead of waiting forever, since the same keys are needed for the next try.
    LoseConnection(*this);
    enterCode();
    ASSERT_TRUE(RunUntil([&] { return display() == "ERROR"; })) << "or he couldn't type any more";
    Settle();
    Press(Engine::Key::Escape);
    server.StopInterfering();
    // The code is entered again only after the client is signed in once more; otherwise this would
    // repeat the attempt without a connection.
    ASSERT_TRUE(RunUntil([] { return Meta::ServerConnection::Instance()->IsAuthed(); }, 60));
    const std::int64_t before = Served().hardCurrency;
    enterCode();
    ASSERT_TRUE(RunUntil([] { return Screen() == "KitOpeningScreen"; }));
    Settle();
    SeeRewards();
    EXPECT_EQ(Screen(), "EventScreen");
    EXPECT_GT(Served().hardCurrency, before);
    // Counted before the code is typed a second time. Exactly one more request shows that the
    // client asks again and doesn't decide by itself that the reward was given.
    const auto asked = server.Count<Meta::ClaimSecretQuestRewardsRequest>();
    enterCode();
    ASSERT_TRUE(RunUntil([] { return Dialog() == "You have this reward already."; }));
    EXPECT_EQ(server.Count<Meta::ClaimSecretQuestRewardsRequest>(), asked + 1) << "the server decides";
    Press(Engine::Key::Escape);
    ASSERT_TRUE(RunUntil([&] { return display() != "ERROR"; }));

    // Together with 1, 2, 4 and 9 these are all nine keys. The quests alone stop the bomb too,
    // whatever was done with the code.
    finish({3, 5, 6, 7, 8});
    EXPECT_EQ(display(), "DEFUSED");
}

TEST_F(SeasonalEventTest, TheEventsCurrencyBringsRewardsStepByStep) {
    WaitFor(3101);
    // A step takes 100, so 130 earned pay for one and leave 30 towards the next.
    Progress::Count(server.Player(), QuestCounter::Type::TotalCurrencyEarned, 130);
    Tell();
    Click("Milestones/Claim");
    SeeRewards();
    EXPECT_THAT(Texts("Milestones"), Contains("30/100")) << "the rest counts for the next one";

    // Spending 250 completes two steps of 100 at once. A single claim collects both, and 50
    // remain, shown as 50/100.
    Progress::CountSpent(server.Player(), Meta::Currency::Hard, 250);
    Tell();
    const std::int64_t before = Served().eventCurrency;
    Click("Spending/Claim");
    SeeRewards();
    EXPECT_EQ(Served().eventCurrency, before + 100) << "all that is due at once";
    EXPECT_THAT(Texts("Spending"), Contains("50/100")) << "the event of every week, which runs too, has no part in it";
}

TEST_F(SeasonalEventTest, AHatThatWasWonIsWornAtOnce) {
    WaitFor(3101);
    EXPECT_THAT(Texts("Extra"), Contains(testing::HasSubstr("Hat")));
    server.Give(server.Player(), {{.type = Meta::KitRewardType::Hat, .hatId = Data::HatId(3)}});
    Tell();
    EXPECT_THAT(Texts("Extra"), testing::Not(Contains(testing::HasSubstr("Hat"))));
    Click("Home");
    world.Run(3);
    EXPECT_EQ(Screen(), "StartScreen") << "the page needn't open by itself: he has seen it";
    EXPECT_FALSE(AwaitPopup("EasterHat")) << "he had it before";
    // From here on the quest counts as completed, which gives the popup its reason. Before that,
    // owning the hat was not enough.
    Served().completedQuestIds.push_back(3189);
    // Puts the hat on and keeps the former one, which is put back below. The popup has to stay
    // away while he wears the new hat and come as soon as he doesn't.
    const Data::HatId before = std::exchange(Served().heroes.front().hatId, Data::HatId(3));
    EXPECT_FALSE(AwaitPopup("EasterHat")) << "he wears it";
    Served().heroes.front().hatId = before;
    ASSERT_TRUE(AwaitPopup("EasterHat")) << Popup();
    EXPECT_THAT(Texts("EasterHat"), testing::Not(Contains(testing::HasSubstr("ends in")))) << "the hat is his for good";
    Click("EasterHat/Next");
    const Game::Account& account = Game::Account::Instance();
    // Next has put the hat on in the client's account. That also clears the mark for new hats and
    // takes away the reason for the popup to come again.
    EXPECT_EQ(account.GetSelectedHeroHat(account.GetPresetHero(account.ActivePreset())), Data::HatId(3));
    EXPECT_FALSE(account.HasNewHats()) << "no dot leads to what he wears";
    EXPECT_NE(Popup(), "EasterHat");
}

} // namespace
