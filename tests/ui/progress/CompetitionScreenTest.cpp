/*
 * Plays the competition page, the popups at a competition's end and the inbox messages that stand
 * in for prizes, from the player's clicks to the server's account. A test usually changes the
 * served state first, by points, finished competitions or a new configuration, then lets the world
 * run until the client has heard of it, and then reads texts, dialogs or the account. Requests can
 * be held back, dropped or cut off by a disconnect, which is how the tests reach the moments
 * between a click and its answer. Tests that edit configuration work on the shared live objects:
 * they build a patch from the edit and put the old values back before the server hands the patch
 * out.
 */
#include "ui/progress/CompetitionScreen.h"
#include "config/MovedConfiguration.h"

#include "config/ids/IdExtensions.h"
#include "config/patch/DataUpdateManager.h"
#include "core/settings/LocalSettings.h"
#include "core/text/TextsManager.h"
#include "engine/device/Device.h"
#include "engine/ui/RectTransform.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/ClanMessages.h"
#include "meta/messages/CompetitionMessages.h"
#include "meta/messages/LeaderboardMessages.h"
#include "meta/messages/SocialMessages.h"
#include "progression/competitions/CompetitionData.h"
#include "progression/competitions/Competitions.h"
#include "progression/schedule/ScheduleConfig.h"
#include "social/GroupRequests.h"
#include "social/clan/Clan.h"
#include "ui/ServedMenus.h"
#include "ui/framework/AbstractScreen.h"
#include "ui/progress/Leaderboard.h"
#include "ui/widgets/images/AsynchronousGraphics2D.h"
#include "ui/widgets/lists/InfiniteScrollContent.h"
#include "ui/widgets/lists/InfiniteScrollItemView.h"

using testing::Contains;
using testing::Not;

namespace {

// Sharp eye is finished beside the regatta in several tests, and Event points alone are enough to
// give the player a result in both. The id 2, written out where it is needed, is the regatta of
// the clans.
constexpr Data::CompetitionDataId regatta(1), sharpEye(3);

struct CompetitionScreenTest : ServedMenus {
    // Goes through the UI manager instead of a button, so it works from whichever screen is open.
    // The rows of the table come with a server answer, hence the Settle before anything is read.
    void OpenRegatta() {
        Game::UIManager::Instance()->ActivateCompetitionScreen(regatta);
        Settle();
    }
};

TEST_F(CompetitionScreenTest, StandingsAndMilestones) {
    LetConfigurationRest(); // whoever hears the same place again neither rises nor falls
    // The rivals get 200 to 239 points, so Rival39 leads. The player's 150 put him behind all
    // forty, which is the 41 expected below.
    for (int i = 0; i < 40; ++i)
        server.AddCompetitionPoints(server.AddPlayer("Rival" + std::to_string(i)), Meta::CompetitionType::Event,
                                    static_cast<std::uint32_t>(200 + i));
    server.AddCompetitionPoints(server.Player(), Meta::CompetitionType::Event, 150);
    OpenRegatta();
    EXPECT_THAT(Texts("Table/Content"), Contains("Rival39"));
    // One's own place stays in sight.
    EXPECT_THAT(Texts("Table/Own"), Contains("41"));

    // Rows that come back have their pictures again, also the one that stands for his own.
    auto& screen = *Game::UIManager::Instance()->GetScreenInstance<Game::UI::CompetitionScreen>();
    auto& table = *screen.GetSceneObject().GetComponentsInChildren<Game::UI::InfiniteScrollContent>(true).front();
    // The search starts at the parent of the scrolled content. Row views that stand beside the
    // content, like the player's own row, are found this way too; a search in the table itself
    // would leave them out.
    const auto rows = table.GetTransform()
                          .GetParent()
                          ->GetSceneObject()
                          .GetComponentsInChildren<Game::UI::AbstractInfiniteScrollItemView>(true);
    // Both offsets are followed by a return to 0, so rows are given other data and then get their
    // old data back. A picture has to be enabled exactly when the canvas of its row is: neither
    // gone from a visible row nor left over on a hidden one.
    for (const float scrolled : {80.0f, 0.0f, 2400.0f, 0.0f}) {
        table.GetRectTransform().SetAnchoredPosition({0, scrolled});
        world.Run(0.1f);
        for (const auto* row : rows)
            for (const auto* picture : row->GetSceneObject().GetComponentsInChildren<Game::UI::AsynchronousImage>(true))
                EXPECT_EQ(picture->Image().IsEnabled(), row->CanvasEnabled()) << row->DataIndex << " at " << scrolled;
    }

    Click("Milestone/Claim");
    SeeRewards();
    EXPECT_EQ(Screen(), "CompetitionScreen");
    EXPECT_THAT(Texts("Milestone"), Not(Contains("Claim")));
    // This is a total and not a difference, so it rests on the money the served player starts with
    // as well as on the reward of the first milestone. The next test claims the same milestone and
    // expects the same sum.
    EXPECT_EQ(Served().softCurrency, 10'400);

    // The table is scrolled before the points arrive, so that the refresh has a position it could
    // lose. With 150 + 100 = 250 points the player passes Rival39 and his 239, which makes the
    // first place and the status Rise.
    table.GetRectTransform().SetAnchoredPosition({0, 900});
    server.AddCompetitionPoints(server.Player(), Meta::CompetitionType::Event, 100);
    Settle();
    EXPECT_THAT(Texts("Table"), Contains("250")) << "he needn't open it again";
    EXPECT_EQ(table.GetRectTransform().AnchoredPosition().y, 900) << "and goes on reading where he was";
    // A reference into the info that the helper holds, not a copy. The expectations after the page
    // was opened again read the new place and status through it, so it needs the helper to update
    // that object in place.
    const auto& standing =
        Game::Competition::CompetitionsHelper::Instance().TryToGetActualCompetitionInfo(regatta)->positionInfo;
    EXPECT_EQ(standing.status, Game::Competition::PositionStatus::Rise);
    // Rival39 now has 239 + 100 = 339 points against 250, so the player drops from the first place
    // to the second. The points are given while the old standing is still known to the client,
    // which is what the fall is measured against.
    server.AddCompetitionPoints(server.Player("Rival39"), Meta::CompetitionType::Event, 100);
    Click("Home");
    OpenRegatta();
    EXPECT_EQ(standing.position, 2);
    EXPECT_EQ(standing.status, Game::Competition::PositionStatus::Fall) << "no arrow points up beside a worse place";
}

// The line breaks over the answer, and again before he is told how the competition stands.
TEST_F(CompetitionScreenTest, WhoeverClaimsAMilestoneAgainReadsThatHeHasIt) {
    LetConfigurationRest();
    server.AddCompetitionPoints(server.Player(), Meta::CompetitionType::Event, 150);
    OpenRegatta();
    // The answer to the claim is held back while the claim itself goes through. The disconnect
    // then loses that answer, so the client still offers a reward that the server has already
    // paid.
    server.Stall<Meta::ClaimCompetitionMilestoneRewardRequest>();
    server.Drop<Meta::CheckCompetitionStatesRequest>();
    Click("Milestone/Claim");
    // One second lets the request reach the server before the line breaks; without it the claim
    // might not have been counted, and the second click would be an ordinary first claim. The six
    // seconds afterwards are for the connection to come back.
    world.Run(1);
    server.Disconnect(*player);
    world.Run(6);
    Click("Milestone/Claim");
    EXPECT_EQ(Dialog(), "You have this reward already.");
    EXPECT_THAT(Texts("Milestone"), Contains(testing::HasSubstr("150 / "))) << "towards the next one";
    EXPECT_EQ(Served().softCurrency, 10'400) << "once";
}

TEST_F(CompetitionScreenTest, APlaceIsNotComparedWithThatOfLastWeek) {
    using Place = Game::UI::PositionInCompetitionLeaderboardContainer;
    server.AddClan(*player, "Gulls", "GUL");
    std::vector<int> before;
    // The steps add up: at once, a minute later, and a week after that. The first query has no
    // earlier one to compare with and gives -1, the second finds the first one's answer, and after
    // seven days that answer belongs to a past run of the competition, so it is -1 again.
    for (const double later : {0.0, 60.0, 7 * 86'400.0}) {
        Advance(later);
        server.AddCompetitionPoints(*player, Meta::CompetitionType::Event, 100);
        Place::GetPositionInEventTop(
            Data::CompetitionDataId(2), // which no page asks for meanwhile
            [&](const Place::ContainedData& place) { before.push_back(place.prevInTopPosition); }, {}, true);
        // The callback writes into `before`, so it has to run within its own round. Otherwise the
        // values could come out of order or be short of one when they are compared.
        Settle();
    }
    EXPECT_THAT(before, testing::ElementsAre(-1, 0, -1)) << "0: he had none";
}

TEST_F(CompetitionScreenTest, OfEqualsNobodyPassesTheOtherWithoutAPoint) {
    ServedPlayer& equal = server.AddPlayer("Equal");
    for (ServedPlayer* one : {&equal, player})
        server.AddCompetitionPoints(*one, Meta::CompetitionType::Event, 900);
    // The server is asked directly, without the client, so neither cached places nor the page can
    // influence the result. The same request serves for both players; who asks is the first
    // argument of Answer.
    Meta::GetTopPositionRequest request;
    request.leaderboardType = Meta::GetTopPositionRequest::LeaderboardType::Competition;
    request.competitionId = regatta;
    const auto isAhead = [&] {
        return server.Answer(*player, request).position < server.Answer(equal, request).position;
    };
    const bool wasAhead = isAhead();
    // As 37 and 40 have no common factor, i * 37 % 40 takes each value from 0 to 39 once, in
    // scattered order. The others therefore get 0 to 1950 points in steps of 50: 0, 1850, 1700 and
    // so on. For i = 34 it is 18 * 50 = 900, the very score of the two equals. Newcomers thus
    // arrive above, below and level with them.
    for (int i = 0; i < 40; ++i) {
        server.AddCompetitionPoints(server.AddPlayer("Other" + std::to_string(i)), Meta::CompetitionType::Event,
                                    static_cast<std::uint32_t>(i * 37 % 40 * 50));
        EXPECT_EQ(isAhead(), wasAhead) << i;
    }
}

TEST_F(CompetitionScreenTest, WhoHasNoClanIsToldThatTheClansRegattaNeedsOne) {
    // Opens the page anew at each call, because the advice depends on the clan that the player has
    // at that moment.
    const auto texts = [this] {
        Game::UIManager::Instance()->ActivateCompetitionScreen(Data::CompetitionDataId(2));
        Settle();
        return Texts("Description");
    };
    const auto advice = testing::HasSubstr("Only clans take part. Join one, and your points count.");
    EXPECT_THAT(texts(), Contains(advice));
    Click("CompetitionScreen/Play");
    EXPECT_EQ(Screen(), "EmptyClanScreen");
    Game::UIManager::Instance()->ActivateStartScreen();
    server.AddClan(*player, "Owls", "OWL");
    // The clan was made on the server, without any action of the client. The client asks for it
    // here, so that the page opened next already knows that he belongs to one.
    Game::Clan::Instance().GetMyClan(true);
    Settle();
    EXPECT_THAT(texts(), Not(Contains(advice)));
    // The length of a text changes with the language, so a layout that holds in one of them can
    // have texts that touch in another.
    for (const Meta::Language language : Game::TextsManager::Languages()) {
        Game::LocalSettings::Instance().SetLanguage(language);
        Settle();
        EXPECT_THAT(TouchingTexts(), testing::IsEmpty()) << Game::TextsManager::GetLanguageName(language);
    }
}

TEST_F(CompetitionScreenTest, InTheClansRegattaOneHasThePlaceOfOnesPresentClan) {
    const auto place = [this] {
        Settle();
        return Game::Competition::CompetitionsHelper::Instance()
            .TryToGetActualCompetitionInfo(Data::CompetitionDataId(2))
            ->positionInfo.position;
    };
    ServedPlayer& leader = server.AddPlayer("Sam");
    ServedClan& owls = server.AddClan(leader, "Owls", "OWL");
    // The points belong to the leader and through him to the clan. The player gets no points of
    // his own in this test: he has place 0 without a clan, place 1 as soon as he joins the Owls,
    // and 0 again after leaving.
    server.AddCompetitionPoints(leader, Meta::CompetitionType::Clan, 50);
    EXPECT_EQ(place(), 0);
    server.JoinClan(*player, owls);
    EXPECT_EQ(place(), 1);
    // The leave is answered by the server without a call in the client, so the standing has to
    // follow from what the server tells.
    server.Answer(*player, Meta::LeaveClanRequest());
    EXPECT_EQ(place(), 0);
}

TEST_F(CompetitionScreenTest, PrizesFillTheirPlaceAlsoInAnotherWindow) {
    OpenRegatta();
    const auto& screen = *Game::UIManager::Instance()->GetScreenInstance<Game::UI::CompetitionScreen>();
    const auto& place = *screen.GetSceneObject().GetComponentsInChildren<Game::UI::TopPlaceRewardGroup>(true).front();
    const auto prizes = place.GetSceneObject().GetComponentsInChildren<Game::UI::TopPlaceRewardView>();
    // An assertion and not an expectation, because the prizes 0, 1 and 2 are read below and a
    // shorter list would be read past its end.
    ASSERT_GT(prizes.size(), 2u);
    // The left and right edge in world coordinates: corner 0 is the lower left one and corner 2
    // the upper right one. World coordinates make the prizes comparable with their place although
    // they have different parents.
    const auto edges = [](const Engine::Component& thing) {
        const auto corners = thing.GetComponent<Engine::RectTransform>()->WorldCorners();
        return std::pair(corners[0].x, corners[2].x);
    };
    const float before = place.GetRectTransform().Size().x;
    // The first prize spans the whole width, the second begins at the left edge and the third ends
    // at the right edge. The layout needs a moment to run after the screen width was changed.
    for (const int width : {1280, 1600}) {
        Engine::Device::Info().screenWidth = width;
        world.Run(0.1f);
        const auto [left, right] = edges(place);
        EXPECT_NEAR(edges(*prizes[0]).first, left, 0.1f) << width;
        EXPECT_NEAR(edges(*prizes[0]).second, right, 0.1f) << width;
        EXPECT_NEAR(edges(*prizes[1]).first, left, 0.1f) << width;
        EXPECT_NEAR(edges(*prizes[2]).second, right, 0.1f) << width;
    }
    // Shows that the place did grow with the window. If it had kept its old width, the comparisons
    // above would hold without telling anything about resizing.
    EXPECT_GT(place.GetRectTransform().Size().x, before);
}

TEST_F(CompetitionScreenTest, TheEndIsToldWithItsReward) {
    server.AddCompetitionPoints(server.Player(), Meta::CompetitionType::Event, 150);
    server.FinishCompetition(regatta);
    server.FinishCompetition(sharpEye);
    // Puts the daily reward a day away, so that it doesn't come up among the popups that are
    // awaited here. The value is written into the served account, and Tell passes it on to the
    // client.
    Served().secondsUntilDailyReward = 86'400;
    Tell();
    LetPopupsCome();
    ASSERT_TRUE(RunUntil([] { return Popup() == "CompetitionResultPopup"; }));
    Settle();
    EXPECT_THAT(Texts("CompetitionResultPopup"), Contains("Harbour regatta")) << "several may end at once";
    Click("CompetitionResultPopup/Next");
    Settle();
    // Next has claimed the regatta's prize, so what is left in the list is the result of Sharp
    // eye.
    EXPECT_EQ(server.Player().finishedCompetitions.size(), 1u);
    EXPECT_THAT(Texts("Occasion"), Contains("Harbour regatta"));
    SeeRewards();
    EXPECT_EQ(Screen(), "StartScreen");
    EXPECT_EQ(Dialog(), "");
    // The same condition is awaited twice: three seconds have to pass without the second popup,
    // and then it has to come within sixty.
    EXPECT_FALSE(RunUntil([] { return Popup() == "SharpEyeResult"; }, 3)) << "not all of them in a row";
    EXPECT_TRUE(RunUntil([] { return Popup() == "SharpEyeResult"; }, 60)) << Popup() << ": he plays no match";
}

TEST_F(CompetitionScreenTest, APrizeWhoseAnswerGotLostDoesNotHoldUpTheNext) {
    server.AddCompetitionPoints(server.Player(), Meta::CompetitionType::Event, 150);
    server.FinishCompetition(regatta);
    server.FinishCompetition(sharpEye);
    Served().secondsUntilDailyReward = 86'400;
    Tell();
    // The request is set up to be dropped before the popup appears, so that the click on Next
    // meets it. The client then has to get over a claim without an answer before it can show the
    // other result, hence the longer limit of 100.
    server.Drop<Meta::ClaimCompetitionRewardRequest>();
    LetPopupsCome();
    ASSERT_TRUE(RunUntil([] { return Popup() == "CompetitionResultPopup"; }));
    Settle();
    Click("CompetitionResultPopup/Next");
    EXPECT_TRUE(RunUntil([] { return Popup() == "SharpEyeResult"; }, 100)) << Popup();
}

TEST_F(CompetitionScreenTest, TheClansRegattaEndsWithThePlaceOfTheClan) {
    server.AddClan(*player, "Owls", "OWL");
    server.AddCompetitionPoints(*player, Meta::CompetitionType::Clan, 150);
    server.FinishCompetition(Data::CompetitionDataId(2));
    LetPopupsCome();
    ASSERT_TRUE(RunUntil([] { return Popup() == "CompetitionResultPopup"; }));
    Settle();
    EXPECT_THAT(Texts("CompetitionResultPopup"), Contains(testing::StartsWith("Your clan’s place: ")));
}

TEST_F(CompetitionScreenTest, TheEndCanWaitForAConnection) {
    server.AddCompetitionPoints(server.Player(), Meta::CompetitionType::Event, 150);
    server.FinishCompetition(regatta);
    LetPopupsCome();
    ASSERT_TRUE(RunUntil([] { return Popup() == "CompetitionResultPopup"; }));
    Settle();
    LoseConnection(*this);
    // Without a connection the claim can't be made. The popup has to let go all the same, and the
    // finished competition stays in the served account, where its prize can still be claimed.
    Click("CompetitionResultPopup/Next");
    Press(Engine::Key::Escape); // it was told why
    EXPECT_EQ(Popup(), "");
    EXPECT_EQ(server.Player().finishedCompetitions.size(), 1u);
}

TEST_F(CompetitionScreenTest, ThePrizeOfOneThatNoLongerExistsComesToTheInbox) {
    server.AddCompetitionPoints(server.Player(), Meta::CompetitionType::Event, 150);
    server.FinishCompetition(regatta);
    server.FinishCompetition(sharpEye);
    server.AddCompetitionPoints(server.Player(), Meta::CompetitionType::Event, 150); // in the next one
    auto& competitions = Game::CompetitionDataCollection::Instance().elements;
    // Copies the list of pointers, not the competitions. That is enough here, since the edit only
    // takes a pointer out of the list and leaves the object alone.
    const auto all = competitions;
    std::erase_if(competitions, [](const auto* competition) { return competition->id == regatta.Value(); });
    const std::vector<std::uint8_t> newest = Game::DataUpdateManager::dataPatch().Create();
    // The list is restored before Configure is called, so that the change comes with the patch,
    // and the server can still tell what the regatta was when it drops out.
    competitions = all;
    const auto& inbox = player->Inbox(Meta::InboxType::Event);
    const std::size_t before = inbox.size();
    ASSERT_TRUE(server.Configure({.sha1 = "newest", .data = newest}));
    // The two messages are the prize of the finished regatta and the milestone that the second 150
    // points reached in its next run. Sharp eye still exists, so its result goes on waiting for
    // its popup.
    ASSERT_EQ(inbox.size(), before + 2) << "and a milestone that he has reached";
    for (const Meta::InboxMessage& message : inbox)
        EXPECT_FALSE(message.rewards.empty());
    auto& waiting = player->finishedCompetitions;
    // An entry with an id that no competition has is put in front of the others. A client that
    // stopped at the first result it can't show would not get to Sharp eye.
    waiting.insert(waiting.begin(), {Data::CompetitionDataId(99), "of an older game", 1, 5});
    LetPopupsCome();
    EXPECT_TRUE(AwaitPopup("SharpEyeResult")) << "it keeps no other one back";
}

TEST_F(CompetitionScreenTest, AMilestoneThatWasReachedAndNoLongerExistsComesToTheInbox) {
    server.AddCompetitionPoints(server.Player(), Meta::CompetitionType::Event, 150);
    auto& milestones = Game::CompetitionDataIdExtensions::GetData(regatta)->rewards.milestones;
    const auto all = milestones;
    // Takes the first milestone out, which 150 points have reached and which nobody has claimed.
    // As above, the patch is made from the shortened list and the full list is put back before the
    // server is configured.
    milestones.erase(milestones.begin());
    const std::vector<std::uint8_t> newest = Game::DataUpdateManager::dataPatch().Create();
    milestones = all;
    const auto& inbox = player->Inbox(Meta::InboxType::Event);
    const std::size_t before = inbox.size();
    ASSERT_TRUE(server.Configure({.sha1 = "newest", .data = newest}));
    ASSERT_EQ(inbox.size(), before + 1);
    EXPECT_FALSE(inbox.back().rewards.empty());
}

TEST_F(CompetitionScreenTest, ACompetitionMayTellOfItsEndInItsOwnWay) {
    server.AddCompetitionPoints(server.Player(), Meta::CompetitionType::Event, 150);
    server.FinishCompetition(sharpEye);
    LetPopupsCome();
    ASSERT_TRUE(RunUntil([] { return Popup() == "SharpEyeResult"; }));
    Settle();
    Click("SharpEyeResult/Close");
    EXPECT_TRUE(server.Player().finishedCompetitions.empty()) << "to close it is to claim";
    SeeRewards();
    EXPECT_NE(Popup(), "SharpEyeResult");
}

TEST_F(CompetitionScreenTest, TheBattleRoyalesStandingIsToldForAMoment) {
    const auto notice = [] {
        return Texts("RoyaleNotice");
    };
    // Moves the clock on day by day until the schedule reaches a battle royale. The loop relies on
    // the schedule having one ahead.
    while (!Game::ScheduleConfig::Instance().IsActive<Game::BattleRoyaleCompetitionData>())
        Advance(86'400);
    // Waits until the notice is gone before points are given. Otherwise the text found next could
    // be the one told at the beginning instead of the answer to these 30 points.
    ASSERT_TRUE(RunUntil([&] { return notice().empty(); })) << "the first standing may have been told";
    server.AddCompetitionPoints(server.Player(), Meta::CompetitionType::BattleRoyale, 30);
    ASSERT_TRUE(RunUntil([&] { return testing::Value(notice(), Contains("The Island")); }));
    ASSERT_TRUE(RunUntil([&] { return notice().empty(); }));
}

// Where the zombies' season is over, its place beside the play button is free.
TEST_F(CompetitionScreenTest, TheBattleRoyaleIsEnteredBesideThePlayButton) {
    Game::ScheduleConfig& schedule = Game::ScheduleConfig::Instance();
    std::erase_if(schedule.schedule, [](const auto& entry) { return entry.id == 208; });
    // The list was changed directly, so the step that follows the reading of its fields is
    // repeated by hand before the schedule is asked again.
    schedule.AfterFieldsRead();
    while (!Game::ScheduleConfig::Instance().IsActive<Game::BattleRoyaleCompetitionData>())
        Advance(86'400);
    server.AddCompetitionPoints(server.Player(), Meta::CompetitionType::BattleRoyale, 30);
    Settle();
    Click("PlayButton/Royale");
    EXPECT_EQ(Screen(), "CompetitionScreen");
}

// Ready for a squad's next match would mean another mode.
TEST_F(CompetitionScreenTest, WhoeverHasASquadLeavesItForTheIsland) {
    using Game::Group, Game::ScheduleConfig, Game::BattleRoyaleCompetitionData;
    while (!ScheduleConfig::Instance().IsActive<BattleRoyaleCompetitionData>())
        Advance(86'400);
    const auto& island = *ScheduleConfig::Instance().GetCurrentInstance<BattleRoyaleCompetitionData>();
    ServedGuest guest(*this);
    guest.JoinSquadOf(*this);
    island.OnLobbyButtonClick();
    Settle();
    EXPECT_THAT(Dialog(), testing::HasSubstr("Leave your squad?"));
    // The request is stalled before the click, so that the time between the confirmation and the
    // answer can be looked at. In that time the player is still in his squad, and the dialog has
    // to keep him from starting anything else.
    server.Stall<Meta::LeaveGroupRequest>();
    Click("Body/Confirm");
    EXPECT_NE(Dialog(), "") << "nothing else begins until the server has answered";
    server.Release();
    Settle();
    EXPECT_FALSE(Group::Instance().IsGroupActive());
    EXPECT_THAT(Texts("CompetitionScreen/Play"), Contains("PLAY"));
}

TEST_F(CompetitionScreenTest, WhoseMateLeavesForTheIslandFirstMayStillFollow) {
    using Game::Group, Game::ScheduleConfig, Game::BattleRoyaleCompetitionData;
    while (!ScheduleConfig::Instance().IsActive<BattleRoyaleCompetitionData>())
        Advance(86'400);
    ServedGuest guest(*this);
    guest.JoinSquadOf(*this);
    ScheduleConfig::Instance().GetCurrentInstance<BattleRoyaleCompetitionData>()->OnLobbyButtonClick();
    Settle();
    // Runs these calls as the guest's device. The player's question whether to leave is still open
    // while the squad ends around him, and his confirmation, which now has nothing to leave, must
    // still bring him to the island.
    guest.On([&] {
        GroupRequests::Instance().LeaveGroup();
        guest.Settle();
    });
    ASSERT_TRUE(RunUntil([] { return !Group::Instance().IsGroupActive(); }));
    Click("Body/Confirm");
    EXPECT_EQ(Screen(), "CompetitionScreen");
}

TEST_F(CompetitionScreenTest, WhoIsReadyReadsForWhomHeWaits) {
    ServedGuest guest(*this);
    guest.JoinSquadOf(*this);
    OpenRegatta();
    Click("CompetitionScreen/Play");
    Settle();
    // AllOf stands inside Contains, so one and the same text has to hold both parts; two separate
    // labels would not do.
    EXPECT_THAT(Texts("CompetitionScreen/Play"),
                Contains(testing::AllOf(testing::HasSubstr("CANCEL"), testing::HasSubstr("WAITING FOR"))));
    const Engine::Transform& page = Game::UIManager::Instance()->CurrentScreen()->GetTransform();
    EXPECT_TRUE(page.Find("Play/Quiet")->IsActiveInHierarchy()) << "what he should press looks otherwise";
}

TEST_F(CompetitionScreenTest, ItsPageStaysWhenItIsOver) {
    using Game::ScheduleConfig, Game::BattleRoyaleCompetitionData;
    const ScheduleConfig& schedule = ScheduleConfig::Instance();
    while (!schedule.IsActive<BattleRoyaleCompetitionData>())
        Advance(86'400);
    Game::UIManager::Instance()->ActivateCompetitionScreen(
        schedule.GetCurrentInstance<BattleRoyaleCompetitionData>()->CompetitionDataId());
    Settle();
    ASSERT_EQ(Screen(), "CompetitionScreen");
    // Goes to one second past the end. The bounds are read while the competition is still active,
    // as afterwards they would no longer be those of this run.
    Advance(schedule.GetCurrentTimeBounds<BattleRoyaleCompetitionData>().endTimestamp - server.Now() + 1);
    world.Run(5);
    EXPECT_EQ(Screen(), "CompetitionScreen");
    EXPECT_THAT(Dialog(), HasSubstr("is over"));
}

TEST_F(CompetitionScreenTest, WhoStaysUntilItBeginsAnewSeesTheNewTable) {
    server.AddCompetitionPoints(server.AddPlayer("Rival"), Meta::CompetitionType::Event, 30);
    const auto isRivalThere = [] {
        return testing::Value(Texts("Table/Content"), Contains("Rival"));
    };
    OpenRegatta();
    ASSERT_TRUE(isRivalThere());
    server.Drop<Meta::CheckCompetitionStatesRequest>(); // by its own clock a device asks a moment too early
    // One second past the end a new run begins, in which the rival has no points yet. His name
    // therefore has to leave the table without the page being opened again, even though the first
    // question about the states was dropped.
    Advance(Game::ScheduleConfig::Instance().GetCurrentTimeBounds<Game::LeaderboardCompetitionData>().endTimestamp -
            server.Now() + 1);
    EXPECT_TRUE(RunUntil([&] { return !isRivalThere(); }, 5));
}

TEST_F(CompetitionScreenTest, TheTableComesLaterIfTheLineBreaksBeforeTheAnswer) {
    server.AddCompetitionPoints(server.AddPlayer("Rival"), Meta::CompetitionType::Event, 30);
    // The request for the table is held until the line breaks, so its answer is lost. The page has
    // to ask again by itself once the connection is back.
    server.Stall<Meta::GetCompetitionLeaderboardRequest>();
    Game::UIManager::Instance()->ActivateCompetitionScreen(regatta);
    Settle();
    server.Disconnect(*player);
    EXPECT_TRUE(RunUntil([] { return testing::Value(Texts("Table/Content"), Contains("Rival")); }, 60));
}

TEST_F(CompetitionScreenTest, NewerConfigurationAlsoReachesTheOpenPage) {
    OpenRegatta();
    const auto configure = [this](auto change) {
        auto& competitions = Game::CompetitionDataCollection::Instance().elements;
        const auto all = competitions;
        auto& prizes = dynamic_cast<Game::AbstractCompetitionData&>(*all.front()).rewards.topPlaceRewards;
        // The prizes need a copy of their own. `all` holds pointers, so restoring the list would
        // not undo a change inside the competition that one of them points to.
        const auto before = prizes;
        change(competitions, prizes);
        const std::vector<std::uint8_t> newest = Game::DataUpdateManager::dataPatch().Create();
        competitions = all;
        prizes = before;
        // The size of the patch stands in for its hash, which tells the two patches of this test
        // apart as long as their sizes differ.
        EXPECT_TRUE(server.Configure({.sha1 = std::to_string(newest.size()), .data = newest}));
        Settle();
    };
    ASSERT_THAT(Texts("Prizes"), Contains("Top 100"));
    configure([](auto&, auto& prizes) { prizes.back().maxPosition = 80; });
    EXPECT_THAT(Texts("Prizes"), Contains("Top 80"));
    // The first competition is the one whose page is open, so taking it out of the list leaves the
    // page without its subject.
    configure([](auto& competitions, auto&) { competitions.erase(competitions.begin()); });
    EXPECT_EQ(Screen(), "StartScreen") << "nothing there would answer any more";
    EXPECT_NE(Dialog(), "");
}

TEST_F(CompetitionScreenTest, AMissingOneLeadsBack) {
    Game::UIManager::Instance()->ActivateCompetitionScreen(Data::CompetitionDataId(99));
    Settle();
    EXPECT_EQ(Screen(), "StartScreen");
    EXPECT_NE(Dialog(), "");
}

} // namespace
