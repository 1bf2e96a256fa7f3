/*
 * Plays the rating road, the leaderboards and the banners as a player would, by clicks on named
 * paths, against a server inside the test. The usual way is to write the account through Served(),
 * pass it on with Tell(), open the screen, let it settle, and compare the shown texts with what
 * the server holds. A match is handed over as an event beside an account that already has the new
 * rating. Most numbers rest on road stops at 50, 100 and 150 and on a division that begins at 300.
 */
#include "ui/progress/RatingTablesScreen.h"

#include "config/MovedConfiguration.h"
#include "config/patch/DataUpdateManager.h"
#include "core/assets/RenderTextureManager.h"
#include "core/settings/LocalSettings.h"
#include "engine/scene/Scene.h"
#include "guide/AlertManager.h"
#include "guide/Alerts.h"
#include "guide/IPopups.h"
#include "meta/messages/AccountSnapshot.h"
#include "progression/RatingProgressionConfig.h"
#include "progression/competitions/CompetitionData.h"
#include "servers/meta/operations/Progress.h"
#include "ui/ServedMenus.h"
#include "ui/progress/Leaderboard.h"
#include "ui/progress/RatingProgressionScreenTab.h"
#include "ui/widgets/lists/InfiniteScrollContent.h"

using Game::UI::CompetitionLeaderboardView;
using Game::UI::LeaderboardPlace;
using Game::UI::RatingTablesScreen;
using testing::Contains;
using testing::Not;

namespace {

struct RatingTablesScreenTest : ServedMenus {
    // Runs after each test here, even when an ASSERT has left the body early, so a logged error
    // fails a test whose own expectations held.
    void TearDown() override { EXPECT_THAT(world.Errors(), testing::IsEmpty()); }
};

TEST_F(RatingTablesScreenTest, TheRoadGivesWhatWasReached) {
    // At 120 the stops at 50 and 100 are reached and the one at 150 is not. The next division
    // begins at 300, so 300 - 120 = 180 is what the road says is left.
    Served().rating = 120;
    Tell();
    const auto isTold = [] {
        return Game::UI::AlertManager::HasAlertsOfType(Game::UI::RatingProgressionAlert::StaticType);
    };
    EXPECT_TRUE(isTold());
    Open<RatingTablesScreen>();
    EXPECT_THAT(Texts("Here"), Contains("120"));
    EXPECT_THAT(Texts("Road/Division"), Contains("180 to Boatswain"));

    Click("Road/Claim");
    SeeRewards();
    // The account keeps one number, the highest stop taken. A single claim sets it to 100 and
    // brings the stop at 50 along.
    EXPECT_EQ(Served().maxClaimedRatingReward, 100u) << "two stops at once";
    EXPECT_FALSE(isTold());
    EXPECT_EQ(Screen(), "RatingTablesScreen");
    EXPECT_THAT(Texts("Road"), Not(Contains("CLAIM")));
}

TEST_F(RatingTablesScreenTest, WhoeverHasClaimedAllIsShownHisOwnPlace) {
    Served().rating = 2000;
    Tell();
    // With 2000 reached and nothing claimed, the road opens at the oldest stop that still waits,
    // 50. Once the claim has taken what was reached, the stop ahead, 2,100, comes into view.
    Game::UIManager::Instance()->ActivateRatingTablesScreen(RatingTablesScreen::RoadTab, 1);
    Settle();
    EXPECT_THAT(Texts("Road"), Contains("50")) << "the first that he can claim";
    Click("Road/Claim");
    SeeRewards();
    Settle();
    EXPECT_THAT(Texts("Road"), Contains("2,100")) << "the next one";
}

// As with a new season, or by a match on another device.
TEST_F(RatingTablesScreenTest, ARatingThatFellElsewhereIsNoNewsOnTheRoad) {
    const auto isLossShown = [] {
        return std::ranges::any_of(
            Engine::Scenes::FindObjects<Game::UI::RatingProgressionScrollItemView>(),
            [](const auto* stop) { return stop->GetTransform().Find("Lost")->GetSceneObject().IsActiveSelf(); });
    };
    // With both numbers at 250 nothing is left to claim. The screen is opened once at this rating,
    // so that there is a fall from 250 to 0 which it could show later.
    Served().rating = Served().maxClaimedRatingReward = 250;
    Tell();
    Open<RatingTablesScreen>();
    Click("Home");
    Served().rating = 0;
    Tell();
    Game::UIManager::Instance()->ActivateRatingTablesScreen(RatingTablesScreen::RoadTab);
    EXPECT_FALSE(RunUntil(isLossShown, 2));
}

TEST_F(RatingTablesScreenTest, ADefeatTakesNothingThatTheRoadHeld) {
    // The stop at 1050 is reached at 1055 but not yet claimed. The defeat costs 15 and leaves
    // 1040, below that stop, so the server marks it as claimed and sends a letter. The claimed
    // number may therefore be higher than the rating.
    Served().rating = 1055;
    Served().maxClaimedRatingReward = 900;
    const auto letters = [this] {
        return player->Inbox(Meta::InboxType::Event).size();
    };
    const std::size_t before = letters();
    Progress::ChangeRating(*player, false);
    EXPECT_EQ(Served().rating, 1040u);
    EXPECT_EQ(Served().maxClaimedRatingReward, 1050u);
    EXPECT_EQ(letters(), before + 1) << "with the crate";
    // This defeat starts with 1050 already marked as claimed, so no unclaimed stop is lost and no
    // letter is due.
    Progress::ChangeRating(*player, false);
    EXPECT_EQ(letters(), before + 1);
}

TEST_F(RatingTablesScreenTest, WhoLooksAheadIsNotThrownBack) {
    auto& screen = Open<RatingTablesScreen>();
    auto* road = screen.GetSceneObject().GetComponentsInChildren<Game::UI::InfiniteScrollContent>(true).front();
    const std::vector<std::string> start = Texts("Road");
    const float place = road->GetRectTransform().AnchoredPosition().x;
    Game::UIManager::Instance()->ActivateOptionsScreen();
    Settle();
    Press(Engine::Key::Escape);
    EXPECT_EQ(road->GetRectTransform().AnchoredPosition().x, place) << "who was elsewhere finds the road as he left it";
    road->ScrollTo(static_cast<int>(road->Data().size()) - 1, true);
    Settle();
    const std::vector<std::string> end = Texts("Road");
    // Unless the scroll has changed the visible texts, the comparison at the end would also hold
    // for a road that never moved.
    ASSERT_NE(end, start);
    // Makes the account differ without touching the rating, so the road hears of a change that
    // gives it no reason to move.
    Served().experience += 1;
    Tell();
    EXPECT_EQ(Texts("Road"), end);
}

TEST_F(RatingTablesScreenTest, PicturesGoWithTheirScreens) {
    // The configuration is one shared object, so the stop is altered before the screen is opened.
    // A reward whose hero is drawn gives the screen a reason to ask for render textures.
    Game::RatingReward& next = Game::RatingProgressionConfig::Instance().rewardsLine[9];
    next.kitItemListId = Data::KitItemsListId(39); // plans of a hero, who is drawn
    next.kitTemplateId = Data::KitBundleViewTemplateId(8);
    Served().rating = Served().maxClaimedRatingReward = 400;
    Tell();
    Open<RatingTablesScreen>();
    const auto drawn = [] {
        return Game::UI::RenderTextureManager::allocatedTextures().size();
    };
    EXPECT_TRUE(RunUntil([&] { return drawn() > 0; }));
    Click("Home");
    EXPECT_TRUE(RunUntil([&] { return drawn() > 0; })) << "the banner shows him, too";
    // The same hero has now been drawn by the screen and by the banner. Whichever is left must not
    // take away the picture that the next one needs.
    Open<RatingTablesScreen>();
    EXPECT_TRUE(RunUntil([&] { return drawn() > 0; }));
    EXPECT_THAT(world.Errors(), testing::IsEmpty());
}

TEST_F(RatingTablesScreenTest, AStopThatOpensWeaponsShowsThem) {
    Game::RatingReward& stop = Game::RatingProgressionConfig::Instance().rewardsLine[3];
    stop.rewardType = Game::RatingRewardType::UnlockWeaponGrade;
    stop.weaponGrade = 1;
    Open<RatingTablesScreen>();
    EXPECT_THAT(Texts("Reward/Name"), Contains("Mk I weapons"));
    Click("Reward/Unlock");
    EXPECT_EQ(Popup(), "EquipmentPopup");
    EXPECT_THAT(Texts("EquipmentPopup"), Contains(testing::HasSubstr("Standard Rifle")));
}

TEST_F(RatingTablesScreenTest, TheStopOfTheChatLeadsThereOnceItIsReached) {
    Open<RatingTablesScreen>();
    // The same button leads to two places: below the stop to a dialog that names the rating
    // needed, 150, and from 150 on to the popup itself.
    Click("Reward/Unlock");
    EXPECT_THAT(Dialog(), testing::HasSubstr("150"));
    Press(Engine::Key::Escape);
    Click("Home");
    Served().rating = 150;
    Tell();
    ASSERT_TRUE(AwaitPopup("CommunityPopup")); // it comes once by itself
    Click("CommunityPopup/Close");
    Open<RatingTablesScreen>();
    EXPECT_THAT(Texts("Reward/Name"), Contains(testing::HasSubstr("Menu: Support")));
    Click("Reward/Unlock");
    EXPECT_EQ(Popup(), "CommunityPopup");
}

// Also where the match has left the rating as it was.
TEST_F(RatingTablesScreenTest, ANewLevelIsToldAndItsBoxOpened) {
    // The account holds the rating after the match. With a delta of 30 the player came from 280
    // and passed 300, where the division Boatswain begins; with 0 he was at 310 before. As 300 is
    // claimed already, the road offers Continue and the box of the level follows.
    Served().rating = 310;
    Served().maxClaimedRatingReward = 300;
    Tell();
    for (const int delta : {0, 30}) {
        Meta::MatchDoneEvent match;
        match.matchType = Meta::MatchType::Rating;
        match.ratingMatchRewards.ratingDelta = delta;
        Meta::KitReward gold;
        gold.type = Meta::KitRewardType::HardCurrency;
        gold.amount = 20;
        match.ratingMatchRewards.levelupRewards = {{.level = 4, .rewards = {gold}}};
        Game::UIManager::Instance()->ActivateRatingTablesScreen(RatingTablesScreen::RoadTab, -1, &match);
        Settle();
        EXPECT_TRUE(RunUntil([] { return testing::Value(Texts("Match"), Contains(testing::HasSubstr("level 4"))); }));
        EXPECT_EQ(testing::Value(Texts("Match"), Contains(testing::HasSubstr("new division: Boatswain"))), delta > 0);
        Click("Match/Continue");
        ASSERT_TRUE(RunUntil([] { return Screen() == "KitOpeningScreen"; }));
        EXPECT_THAT(Texts("KitOpeningScreen"), Contains(testing::HasSubstr("level 4"))) << "what the box is for";
        SeeRewards();
        EXPECT_EQ(Screen(), "FakeGameResultScreen") << "he has seen the road";
    }
}

TEST_F(RatingTablesScreenTest, AMatchMovesTheRatingAlongItsRoad) {
    Served().rating = 120;
    Tell();
    Meta::MatchDoneEvent match;
    match.matchType = Meta::MatchType::Rating;
    match.ratingMatchResults.team = match.ratingMatchResults.winners = Meta::TeamId::Gang;
    // The served rating is already the new one, so the number runs from 120 - 100 = 20 up to 120.
    match.ratingMatchRewards.ratingDelta = 100;
    const auto show = [&] {
        Game::UIManager::Instance()->ActivateRatingTablesScreen(RatingTablesScreen::RoadTab, -1, &match);
        Settle();
        EXPECT_THAT(Texts("RatingTablesScreen"), Contains("VICTORY"));
    };
    // The first showing is broken off, and opening the screen in the ordinary way must not bring
    // the match back. The second showing then has to run from its beginning.
    show();
    Game::UIManager::Instance()->ActivateStartScreen(); // something called him away
    Settle();
    Open<RatingTablesScreen>();
    EXPECT_THAT(Texts("RatingTablesScreen"), Not(Contains("VICTORY")));
    show();
    // Settle() doesn't wait for the run to end, so neither the full gain nor the final rating is
    // there yet. Contains compares whole texts, not parts of them.
    EXPECT_THAT(Texts("Match"), Not(Contains("100"))) << "the number runs with the rating";
    EXPECT_THAT(Texts("Here"), Not(Contains("120")));
    ASSERT_TRUE(RunUntil([] { return testing::Value(Texts("Here"), Contains("120")); }));
    Settle();
    EXPECT_THAT(Texts("Match"), Contains("100"));
    // There is only a way on.
    Game::UIManager::Instance()->GetScreenInstance<RatingTablesScreen>()->Tabs()[0]->OnBackButtonClicked();
    Settle();
    // Going back from a match means going on. The stops at 50 and 100 are unclaimed at 120, so
    // their rewards come before the result.
    SeeRewards();
    EXPECT_EQ(Screen(), "FakeGameResultScreen");
}

TEST_F(RatingTablesScreenTest, WhoLooksAtARewardWhileTheRatingRunsComesBackToAllThatItGained) {
    Served().rating = Served().maxClaimedRatingReward = 20;
    Tell();
    Meta::MatchDoneEvent match;
    match.matchType = Meta::MatchType::Rating;
    match.ratingMatchRewards.ratingDelta = 20;
    Game::UIManager::Instance()->ActivateRatingTablesScreen(RatingTablesScreen::RoadTab, -1, &match);
    // Catches the run, which goes from 0 to 20, on its way: the text has to be exactly 1, which
    // the counter shows for a short while.
    ASSERT_TRUE(RunUntil([] { return testing::Value(Texts("Match"), Contains("1")); }));
    const auto lookElsewhere = [this] {
        Game::UIManager::Instance()->ActivateOptionsScreen();
        Settle();
        Press(Engine::Key::Escape);
    };
    lookElsewhere();
    EXPECT_THAT(Texts("Match"), Contains("20"));
    const auto& screen = Game::UIManager::Instance()->CurrentScreen()->GetSceneObject();
    auto* road = screen.GetComponentsInChildren<Game::UI::InfiniteScrollContent>(true).front();
    road->ScrollTo(static_cast<int>(road->Data().size()) / 2, true);
    Settle();
    const float place = road->GetRectTransform().AnchoredPosition().x;
    lookElsewhere();
    EXPECT_EQ(road->GetRectTransform().AnchoredPosition().x, place);
}

TEST_F(RatingTablesScreenTest, AfterADefeatNothingIsLeftOfTheVictoryBefore) {
    Game::UIManager& manager = *Game::UIManager::Instance();
    Served().rating = 120;
    Tell();
    // The rating is 120 in both passes, so the first runs up from 20 and the second down from 150.
    // A sign left active by the first pass would show in the second.
    for (const int delta : {100, -30}) {
        Meta::MatchDoneEvent match;
        match.matchType = Meta::MatchType::Rating;
        match.ratingMatchRewards.ratingDelta = delta;
        manager.ActivateRatingTablesScreen(RatingTablesScreen::RoadTab, -1, &match);
        Settle();
        const Engine::Transform& title = *manager.CurrentScreen()->GetTransform().Find("Road/Match/Title");
        const auto isSeen = [&](const char* sign) {
            return title.Find(sign)->GetSceneObject().IsActiveInHierarchy();
        };
        EXPECT_TRUE(RunUntil([&] { return isSeen(delta > 0 ? "Up" : "Down"); }));
        EXPECT_FALSE(isSeen(delta > 0 ? "Down" : "Up"));
        manager.ActivateStartScreen(); // something called him away
        Settle();
    }
}

TEST_F(RatingTablesScreenTest, ALostLineKeepsNobodyAtWhatAMatchReached) {
    Served().rating = 60;
    Tell();
    Meta::MatchDoneEvent match;
    match.matchType = Meta::MatchType::Rating;
    Game::UIManager::Instance()->ActivateRatingTablesScreen(RatingTablesScreen::RoadTab, -1, &match);
    LoseConnection(*this);
    Settle();
    Click("Road/Claim");
    EXPECT_THAT(Dialog(), testing::HasSubstr("connection"));
    Click("OK");
    // After the failed claim the button offers the way on. Otherwise the player could not reach
    // the result while the line is down.
    Click("Road/Continue");
    EXPECT_EQ(Screen(), "FakeGameResultScreen");
}

TEST_F(RatingTablesScreenTest, WhatAMatchReachedIsClaimedOnTheWay) {
    Served().rating = 60;
    Tell();
    Meta::MatchDoneEvent match;
    match.matchType = Meta::MatchType::Rating;
    match.ratingMatchRewards.ratingDelta = 30;
    // The button comes once the run has ended, hence the polling. A failed ASSERT in here leaves
    // the lambda and not the test.
    const auto show = [&](const char* button) {
        Game::UIManager::Instance()->ActivateRatingTablesScreen(RatingTablesScreen::RoadTab, -1, &match);
        ASSERT_TRUE(RunUntil([&] { return testing::Value(Texts("Road"), Contains(button)); }));
    };
    show("CLAIM");
    EXPECT_THAT(Texts("Road"), Not(Contains("CONTINUE")));
    // Tell() is left out, so the client goes on offering a claim that the server will refuse.
    // After that the button has to lead on.
    Served().rating = 0; // the server sees it otherwise
    Click("Road/Claim");
    EXPECT_NE(Dialog(), "");
    Press(Engine::Key::Escape);
    Click("Road/Continue");
    EXPECT_EQ(Screen(), "FakeGameResultScreen");

    Served().rating = 60;
    show("CLAIM");
    // The road already shows its claim when the account hears that 50 is taken. The click then has
    // nothing to bring and goes straight to the result, with no rewards between.
    Served().maxClaimedRatingReward = 50; // on another device
    Tell();
    Click("Road/Claim");
    EXPECT_EQ(Screen(), "FakeGameResultScreen");

    Served().maxClaimedRatingReward = 0;
    Tell();
    show("CLAIM");
    Click("Road/Claim");
    SeeRewards();
    EXPECT_EQ(Served().maxClaimedRatingReward, 50u);
    EXPECT_EQ(Screen(), "FakeGameResultScreen");

    // The box of a new level brings the rest, too.
    Served().rating = 120;
    Tell();
    match.ratingMatchRewards.levelupRewards = {{.level = 4, .rewards = {{}}}};
    match.ratingMatchRewards.levelupRewards[0].rewards[0].type = Meta::KitRewardType::HardCurrency;
    match.ratingMatchRewards.levelupRewards[0].rewards[0].amount = 20;
    // At 120 with 50 claimed, the stop at 100 is open. The button still reads CONTINUE, because
    // the box of the level takes the road's reward along: both come in one opening, and 100 is
    // stored without a click on Claim.
    show("CONTINUE");
    Click("Road/Continue");
    EXPECT_THAT(Texts("Occasion"), Contains("Your rewards"));
    Click("KitOpeningScreen/Skip");
    EXPECT_THAT(Texts("KitOpeningScreen"), testing::IsSupersetOf({"Level 4", "Rating 100"})) << "what each is for";
    Click("KitOpeningScreen/Continue");
    EXPECT_EQ(Served().maxClaimedRatingReward, 100u);
    EXPECT_EQ(Screen(), "FakeGameResultScreen");
}

TEST_F(RatingTablesScreenTest, ALateAnswerTurnsNoPageElsewhere) {
    // The reference is used after Home has left the screen, as an answer from the server might do.
    // The tab of the state that is current by then must stay 0.
    auto& screen = Open<RatingTablesScreen>();
    Click("Home");
    screen.ToggleTab(1);
    EXPECT_EQ(Game::UIManager::Instance()->CurrentState().tabIndex, 0);
}

TEST_F(RatingTablesScreenTest, TablesOfTheWorldAndOfACountry) {
    // The tabs come in the order road, world, country, so two presses reach the country. As none
    // is chosen, the list of countries opens by itself.
    Open<RatingTablesScreen>();
    EXPECT_THAT(Texts("Tabs"), Contains("My country")) << "he has chosen none yet";
    Press(Engine::GamepadButton::RightShoulder);
    Press(Engine::GamepadButton::RightShoulder);
    EXPECT_THAT(Texts(), Contains("ALBANIA"));
    Press(Engine::GamepadButton::East);
    Click("Tabs/World");
    Click("Tabs/Country");
    EXPECT_THAT(Texts(), Not(Contains("ALBANIA"))) << "he is asked once";
    Click("Country/Change");
    Click("Picker/DE");
    EXPECT_EQ(Served().countryCode, "DE");
    EXPECT_THAT(Texts("Tabs"), Contains("Germany"));
    Click("Home");
    Served().rating = 300;
    server.AddPlayer("Grete").account.rating = 500;
    server.Player("Grete").account.countryCode = "DE";
    server.AddPlayer("Otis").account.rating = 400;
    server.Player("Otis").account.countryCode = "FR";
    server.AddPlayer("Nino").account.countryCode = "GE";
    player->friends = {server.Player("Grete").account.playerId};
    Tell();
    Open<RatingTablesScreen>();
    Click("Tabs/World");
    EXPECT_THAT(Texts("World"), Contains("Otis"));
    Served().rating = 450; // he has won on another device
    Tell();
    EXPECT_THAT(Texts("World"), Contains("450"));
    Served().name = "Ilka"; // by the side menu, which is everywhere
    Tell();
    EXPECT_THAT(Texts("World"), Contains("Ilka"));
    Click("Tabs/Country");
    EXPECT_THAT(Texts("Country"), Contains("Grete"));
    EXPECT_THAT(Texts("Country"), Not(Contains("Otis")));
    Click("Change");
    // Another country is looked at, not moved to: the tab carries its name for the visit and goes
    // back to Germany, the player's own, once he leaves it.
    Click("Picker/GE");
    EXPECT_THAT(Texts("Country"), Contains("Nino"));
    EXPECT_THAT(Texts("Tabs"), Contains("Georgia"));
    server.AddPlayer("Nemo"); // who never chose one
    Click("Change");
    Click("Picker/00");
    EXPECT_THAT(Texts("Country"), Contains("Nemo"));
    Click("Tabs/Fame");
    EXPECT_THAT(Texts("Tabs"), Contains("Germany")) << "where the tab leads again";
    LetConfigurationRest(); // it changes below
    EXPECT_THAT(Texts("Fame/Change"), Contains("Harbour regatta"));
    Click("Fame/Change");
    Press(Engine::Key::Escape); // closes only the list
    Click("Fame/Change");
    Click("Competitions/Clan regatta");
    EXPECT_THAT(Texts("Fame/Change"), Contains("Regatta of the clans"));
    Click("Tabs/World");
    Click("Tabs/Fame");
    EXPECT_THAT(Texts("Fame/Change"), Contains("Regatta of the clans")) << "it stays chosen";
    // Builds a patch in which one competition is missing. Create() has to run between the removal
    // and the restoring, while the collection lacks it. The elements are pointers, so the copy
    // keeps the list as it was. The client's data is whole again before the server hands out the
    // patch, which is then what brings the change.
    auto& competitions = Game::CompetitionDataCollection::Instance().elements;
    const auto all = competitions;
    std::erase_if(competitions, [](const auto* competition) { return competition->name == "Clan regatta"; });
    const std::vector<std::uint8_t> newest = Game::DataUpdateManager::dataPatch().Create();
    competitions = all;
    ASSERT_TRUE(server.Configure({.sha1 = "newest", .data = newest}));
    Settle();
    EXPECT_THAT(Texts("Fame/Change"), Not(Contains("Regatta of the clans"))) << "unless there no longer is such a one";
}

TEST_F(RatingTablesScreenTest, TablesComeOnceTheLineIsBack) {
    server.AddPlayer("Otis").account.rating = 400;
    server.AddCompetitionPoints(server.Player("Otis"), Meta::CompetitionType::Event, 100);
    Served().countryCode = server.Player("Otis").account.countryCode = "DE";
    Tell();
    Open<RatingTablesScreen>();
    for (const char* tab : {"World", "Players"}) {
        // The line is cut before the tab is opened. Once it is back nobody clicks again, so the
        // table has to ask by itself, and the longer limit leaves it time to.
        LoseConnection(*this);
        Click(std::string("Tabs/") + tab);
        Press(Engine::Key::Escape); // he was told why
        EXPECT_THAT(Texts(tab), Not(Contains("Otis")));
        server.StopInterfering();
        EXPECT_TRUE(RunUntil([&] { return testing::Value(Texts(tab), Contains("Otis")); }, 90)) << tab;
    }
    Click("Tabs/Country");
    ASSERT_THAT(Texts("Country"), Contains("Otis"));
    // Rows are already there when the line goes this time. They belong to the former country and
    // must vanish even though no new ones arrive.
    LoseConnection(*this);
    Click("Change");
    Click("Picker/GE");
    Press(Engine::Key::Escape);
    EXPECT_THAT(Texts("Country"), Not(Contains("Otis"))) << "he is no Georgian";
}

TEST_F(RatingTablesScreenTest, ItsTabsFollowTheLanguage) {
    Served().countryCode = "DE";
    Tell();
    Open<RatingTablesScreen>();
    EXPECT_THAT(Texts("Tabs"), testing::IsSupersetOf({"Germany", "Harbour regatta"}));
    Game::LocalSettings::Instance().SetLanguage(Meta::Language::German);
    EXPECT_THAT(Texts("Tabs"), testing::IsSupersetOf({"Deutschland", "Hafenregatta"}));
}

TEST_F(RatingTablesScreenTest, ClansHaveStandingsOfTheirOwn) {
    server.AddClan(*player, "Owls", "OWL");
    ServedPlayer& rival = server.AddPlayer("Grete");
    server.AddClan(rival, "Gulls", "GUL");
    server.AddCompetitionPoints(rival, Meta::CompetitionType::Clan, 300);
    server.AddCompetitionPoints(*player, Meta::CompetitionType::Clan, 120);
    Tell();
    Open<RatingTablesScreen>();
    Click("Tabs/Clans");
    EXPECT_THAT(Texts("Clans"), Contains("Top 3")) << "the second and the third win the same";
    const std::vector<std::string> rows = Texts("Clans/Table");
    EXPECT_THAT(rows, Contains("120"));
    const auto gulls =
        std::ranges::find_if(rows, [](const std::string& text) { return text.find("Gulls") != std::string::npos; });
    ASSERT_NE(gulls, rows.end());
    Click(*gulls);
    EXPECT_EQ(Screen(), "ClanScreen");
}

TEST_F(RatingTablesScreenTest, TenThousandPlacesScrollLikeTen) {
    Open<RatingTablesScreen>();
    Click("Tabs/World");
    auto& screen = *Game::UIManager::Instance()->GetScreenInstance<RatingTablesScreen>();
    auto& table = *screen.Tabs()[1]->GetSceneObject().GetComponentsInChildren<CompetitionLeaderboardView>(true).front();
    // The table gets its rows directly, without the server. place is raised before it is used, so
    // the numbers start at 1, and the raised value decides that row 6,001 is the player's. The
    // others have an empty id.
    std::vector<LeaderboardPlace> places(10'000);
    int place = 0;
    for (LeaderboardPlace& row : places) {
        row.place = ++place;
        row.player.emplace().playerId = place == 6'001 ? Served().playerId : "";
    }
    table.SetPlaces(std::move(places));
    world.Run(1);
    EXPECT_THAT(Texts("World/Table"), Contains("6001")) << "one's own place stays in sight";
    // A row built for each place would give at least 10,000 texts. Fewer than 100 means that just
    // a window of the list exists.
    EXPECT_LT(Texts("World/Table").size(), 100u);
}

TEST_F(RatingTablesScreenTest, WhoFellBackIsNotPromisedTheSameRewardAgain) {
    // The outcome of the wait is not looked at: if the banner stays away, the returned texts are
    // empty and the caller's Contains fails.
    const auto header = [this](unsigned rating, unsigned claimed) {
        Served().rating = rating;
        Served().maxClaimedRatingReward = claimed;
        Tell();
        RunUntil([] { return !Texts("RatingBanner/Header").empty(); }, 30);
        return Texts("RatingBanner/Header");
    };
    EXPECT_THAT(header(120, 100), Contains("Next rating reward"));
    EXPECT_THAT(Texts("RatingBanner/Unlocked"), Contains("Opens our players’ chat on the web"));
    EXPECT_THAT(header(180, 100), Contains("Next rating reward"));
    // At 180 the stops up to 350 are claimed already, so naming one would promise a reward that
    // doesn't come again. The banner turns to the division at 300 instead.
    EXPECT_THAT(header(180, 350), Contains("Your next division"));
    EXPECT_THAT(Texts("RatingBanner/Value"), Contains("180 / 300")) << "rather than the next stop on the road";
    EXPECT_THAT(header(5100, 5200), Contains("Your division")) << "the last one";
    EXPECT_THAT(Texts("RatingBanner/Value"), Contains("5,100"));
}

TEST_F(RatingTablesScreenTest, ABannersCardGoesWithItsReward) {
    // The banner carries a card for the reward that waits at 120. After the claim the next stop is
    // the one at 150, which opens the chat and has no card, so the old one must be gone.
    Served().rating = 120;
    Tell();
    ASSERT_TRUE(RunUntil([] { return !Texts("RatingBanner/Reward").empty(); }, 30));
    Click("RatingBanner");
    Click("Road/Claim");
    SeeRewards();
    Click("Home");
    ASSERT_TRUE(RunUntil([] { return !Texts("RatingBanner/Header").empty(); }, 30));
    EXPECT_THAT(Texts("RatingBanner/Reward"), testing::IsEmpty());
}

TEST_F(RatingTablesScreenTest, BannersLeadToTheRoadAndToCompetitions) {
    // 150 points earn a reward, whose banner stays until it is taken. The banners of the
    // competition and of the event come after that, so each is awaited before it is clicked.
    server.AddCompetitionPoints(server.Player(), Meta::CompetitionType::Event, 150);
    ASSERT_TRUE(RunUntil([] { return !Texts("RatingBanner").empty(); }));
    Click("RatingBanner");
    EXPECT_EQ(Screen(), "RatingTablesScreen");
    Click("Home");
    Click("Your reward"); // stays until he has it
    SeeRewards();
    ASSERT_TRUE(RunUntil([] { return !Texts("CompetitionBanner").empty(); }, 30));
    Settle();
    Click("CompetitionBanner/Button");
    EXPECT_EQ(Screen(), "CompetitionScreen");
    Click("Home");
    ASSERT_TRUE(RunUntil([] { return !Texts("EventBanner").empty(); }));
    Settle();
    Click("EventBanner");
    EXPECT_EQ(Screen(), "EventScreen");
}

} // namespace
