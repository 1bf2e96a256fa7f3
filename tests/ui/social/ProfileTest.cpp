/*
 * Plays through the profile screen and the menus around it as a player would. A test changes the
 * account behind Served(), calls Tell() once it has written such changes, then clicks by path or
 * caption and compares the texts, popups and dialogs that appear. Changes made by clicking are
 * checked the other way round, by reading Served() again. State carries over inside a test, so the
 * order of clicks matters: a dialog or popup is closed before the next part is used.
 */
#include "content/CountryCodes.h"
#include "engine/scene/Scene.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UIImage.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/LeaderboardMessages.h"
#include "servers/meta/data/ServedClan.h"
#include "ui/ServedMenus.h"
#include "ui/menu/ChangeAvatarPopup.h"
#include "ui/menu/FeedbackScreen.h"
#include "ui/social/ProfileCollection.h"
#include "ui/social/ProfileScreen.h"
#include "ui/widgets/images/AvatarFrameVisual.h"
#include "ui/widgets/lists/InfiniteScrollContent.h"
#include "ui/widgets/lists/InfiniteScrollItemView.h"

using testing::AllOf;
using testing::Contains;
using testing::HasSubstr;

namespace {

struct ProfileTest : ServedMenus {
    // The search goes through the current screen's tab component to the first scroll list beneath
    // it, and each result is dereferenced unchecked, so a profile tab with a list must be open.
    // The index is DataCount() - 1, so the list must hold at least one card. Settling before the
    // return lets callers read the cards as they stand after the jump.
    Game::UI::InfiniteScrollContent& ScrollToLastCard() {
        auto& cards = *Game::UIManager::Instance()
                           ->CurrentScreen()
                           ->GetSceneObject()
                           .GetComponentInChildren<Game::UI::ProfileScreenTab>()
                           ->GetSceneObject()
                           .GetComponentInChildren<Game::UI::InfiniteScrollContent>();
        cards.ScrollTo(cards.DataCount() - 1, true);
        Settle();
        return cards;
    }
};

TEST_F(ProfileTest, ShowsWhatThePlayerHasDone) {
    Meta::Account& account = Served();
    account.name = "Ilka";
    // These figures are picked so that the derived ones are easy to tell apart: 6 wins of 8
    // matches give 75%, and 20 kills in 8 matches give the 2.5 of the statistics tab.
    account.matchesCount = 8;
    account.winsCount = 6;
    account.totalKills = 20;
    account.assists = 7;
    account.rating = 640;
    account.patches.push_back({.id = Data::PatchId(1), .count = 3});
    account.avatarFrames = {{.id = Data::AvatarFrameDataId(1), .level = 20, .grade = 4}};
    Tell();
    Click("Menu/Open");
    Click("Buttons/Profile");
    EXPECT_EQ(Screen(), "ProfileScreen");
    EXPECT_THAT(Texts("Overview"),
                AllOf(Contains("Ilka"), Contains("75%"), Contains("6 wins"), Contains("20 kills"), Contains("0.0"),
                      Contains("BOATSWAIN"), Contains("640"), Contains("No clan yet")));
    const auto& screen = Game::UIManager::Instance()->CurrentScreen()->GetSceneObject();
    const auto* frame = screen.GetComponentInChildren<Game::UI::AvatarFrameView>();
    EXPECT_TRUE(frame->GetSceneObject().GetComponentInChildren<Engine::Graphic>())
        << "his avatar's frame, as others see it";
    Click("ChangeName");
    EXPECT_THAT(Dialog(), HasSubstr("name"));
    Click("Cancel");
    Click("Tabs/Statistics");
    EXPECT_THAT(Texts("General"), AllOf(Contains("8"), Contains("2.5"), Contains("7")));
    Click("Tabs/Collection");
    // Contains with a plain string compares whole texts, so "Badges: Kills" does not count as
    // "kills". The patch count of 3 is what must not be labelled as kills.
    EXPECT_THAT(Texts("Cards"), AllOf(Contains("Badges: Kills"), testing::Not(Contains("kills"))))
        << "3 badges, not 3 kills";
    Click("Tabs/Badges");
    EXPECT_THAT(Texts("Battle"), AllOf(Contains("First blood"), Contains("3")));
    EXPECT_THAT(world.Errors(), testing::IsEmpty());
}

TEST_F(ProfileTest, CountryAndAvatarAreChanged) {
    Open<Game::UI::ProfileScreen>();
    Click("Plate");
    EXPECT_THAT(Texts("FramesPopup"), AllOf(Contains("20"), Contains(HasSubstr("captain’s cargo"))));
    Click("FramesPopup/Close");
    EXPECT_THAT(Texts("Player/Country"), Contains("NO COUNTRY"));
    Click("Player/Country");
    Engine::Input::TellMouse({68, 672}); // on the way back, which it covers
    // Press and release each get a step of their own, so that the world sees two separate changes
    // of the button and can make a click of them.
    for (const bool isDown : {true, false}) {
        Engine::Input::TellMouseButton(0, isDown);
        world.Step();
    }
    Settle();
    EXPECT_EQ(Screen(), "ProfileScreen") << "only the list closes";
    Click("Player/Country");
    Click("ALBANIA");
    // The list is clicked by the country's name, while the account keeps its two-letter code.
    EXPECT_EQ(Served().countryCode, "AL");
    EXPECT_THAT(Texts("Player/Country"), Contains("ALBANIA"));

    Click("Tabs/Collection");
    EXPECT_THAT(Texts("Cards"), AllOf(Contains("Avatars"), Contains("9"), Contains("kills per death")));
    // The tile's place in the list is not the avatar's id: tile 7 sets avatar 13.
    Click("Tiles/7"); // free for all
    EXPECT_EQ(Served().avatarId, Data::AvatarId(13));
    Click("points");
    EXPECT_THAT(Texts("Tiles"), AllOf(Contains("Boatswain"), Contains("300 - 999")));
    Click("Season rewards");
    EXPECT_THAT(Texts("Tiles"), Contains("Rating 2,500"));
    Click("Rating 2,500");
    EXPECT_EQ(Popup(), "OperatorPopup");
    Press(Engine::Key::Escape);
    // The country's card is the last one, so it is scrolled to before it is clicked. Its caption
    // is "Albania" because of the choice made earlier in this test.
    ScrollToLastCard();
    Click("Albania"); // his card
    EXPECT_THAT(Texts("Tiles"), AllOf(Contains("ALBANIA"), Contains("ALGERIA")));
    Click("ID");
    EXPECT_THAT(Dialog(), HasSubstr("copied"));
    EXPECT_THAT(world.Errors(), testing::IsEmpty());
}

TEST_F(ProfileTest, HavingNoCountryHasAPictureAmongTheCards) {
    Open<Game::UI::ProfileScreen>();
    Click("Tabs/Collection");
    const auto images = ScrollToLastCard().GetSceneObject().GetComponentsInChildren<Engine::UIImage>();
    // An image that is switched off may still hold the sprite, so only an enabled one counts as a
    // picture that can be seen.
    EXPECT_TRUE(std::ranges::any_of(images, [](const Engine::UIImage* image) {
        return image->IsEnabled() && image->GetSprite() == Game::CountryCodes::Instance().FindByCode("00")->flagSprite;
    }));
}

TEST_F(ProfileTest, TheFirstCardStandsAboveTheEdgeOfThePanel) {
    Open<Game::UI::ProfileScreen>();
    Click("Tabs/Collection");
    const auto& page = *Game::UIManager::Instance()->CurrentScreen()->GetTransform().Find("Collection");
    const auto left = [](const Engine::Component& part) {
        return part.GetComponent<Engine::RectTransform>()->WorldCorners()[0].x;
    };
    const auto* cards = page.Find("Cards")->GetSceneObject().GetComponentInChildren<Game::UI::InfiniteScrollContent>();
    // The card is looked up by its DataIndex, so the test does not depend on the order in which
    // the list keeps its item views.
    const auto first = std::ranges::find(cards->Items(), 0, [](const auto* card) { return card->DataIndex; });
    // An assertion that ends the test, because the iterator is dereferenced in the next step.
    ASSERT_NE(first, cards->Items().end());
    EXPECT_FLOAT_EQ(left(**first), left(*page.Find("Panel")));
}

TEST_F(ProfileTest, ItsListsAreShownFromTheFirst) {
    for (const char* tab : {"Tabs/Collection", "Tabs/Badges"}) {
        // Opens the screen and the tab afresh and collects the lists that hold data. Empty ones
        // are dropped: they have no last item to scroll to and no first one to be seen.
        const auto open = [&] {
            Open<Game::UI::ProfileScreen>();
            Click(tab);
            auto& screen = Game::UIManager::Instance()->CurrentScreen()->GetSceneObject();
            auto lists = screen.GetComponentsInChildren<Game::UI::InfiniteScrollContent>();
            std::erase_if(lists, [](const auto* list) { return list->DataCount() == 0; });
            return lists;
        };
        for (auto* list : open())
            list->ScrollTo(list->DataCount() - 1, true);
        // Leaving and coming back is the point of the test: the lists were left at their end and
        // must stand at item 0 when the tab is opened again.
        Click("Home");
        for (const auto* list : open())
            EXPECT_TRUE(list->IsSeen(0)) << tab;
        Click("Home");
    }
}

TEST_F(ProfileTest, WhoChoosesAnAvatarSeesHisOwnFirst) {
    Open<Game::UI::ProfileScreen>();
    Click("ChangeAvatar");
    const auto* popup = Engine::Scenes::FindObject<Game::UI::ChangeAvatarPopup>();
    // This reference is taken before the popup is closed and used after it is opened again, so the
    // test counts on both openings showing the same list object.
    auto& avatars = *popup->GetSceneObject().GetComponentInChildren<Game::UI::InfiniteScrollContent>();
    avatars.ScrollTo(avatars.DataCount() - 1, true);
    Press(Engine::Key::Escape);
    Click("ChangeAvatar");
    EXPECT_TRUE(avatars.IsSeen(0));
}

TEST_F(ProfileTest, ThePlaceInTheRatingIsAskedForUntilItIsKnown) {
    std::uint32_t place = 0;
    // The handler captures place by reference, so each request is answered with its value at that
    // moment: 0 gives the dash, and the later 7 shows only if the second opening asks again.
    server.On<Meta::GetTopPositionRequest>([&](auto&, const auto&, auto& response) { response.position = place; });
    Open<Game::UI::ProfileScreen>();
    EXPECT_THAT(Texts("Overview"), Contains("–"));
    Click("Home");
    place = 7;
    Open<Game::UI::ProfileScreen>();
    EXPECT_THAT(Texts("Overview"), Contains("Place 7"));
}

TEST_F(ProfileTest, ThePlayerIsInTheMenuEverywhere) {
    Served().name = "Ilka";
    Tell();
    Click("Navigation/Menu/Open");
    EXPECT_THAT(Texts("Night/Player"), Contains("Ilka"));
    Click("Night/Player/Name");
    EXPECT_THAT(Dialog(), HasSubstr("name"));
    Click("Cancel");
    ServedClan& clan = server.AddClan(*player, "Owls", "OWL");
    // The first round shows the tag the clan was made with, the second a changed one, while the
    // menu is not opened anew in between.
    for (const char* tag : {"OWL", "GUL"}) { // its leader may change it
        clan.clan.clanInfo.tag = tag;
        clan.Changed();
        Settle();
        EXPECT_THAT(Texts("Night/Player"), Contains(HasSubstr(tag)));
    }
}

TEST_F(ProfileTest, ARatingOpensTheCommunity) {
    Served().rating = 200;
    Tell();
    // Asserted rather than expected, since the next click needs the popup to be there.
    ASSERT_TRUE(AwaitPopup("CommunityPopup")) << Popup();
    Click("CommunityPopup/Join");
    EXPECT_NE(Popup(), "CommunityPopup");
    EXPECT_EQ(Dialog(), "https://community.quellbrim.example/");
}

TEST_F(ProfileTest, WhoHasGoneToTheCommunityIsNotInvitedThere) {
    Served().rating = 200;
    Tell();
    Open<Game::UI::FeedbackScreen>();
    for (const Engine::Key key : {Engine::Key::DownArrow, Engine::Key::DownArrow, Engine::Key::Return})
        Press(key);
    Settle();
    EXPECT_EQ(Dialog(), "https://community.quellbrim.example/");
    Click("DialogMessage/Ok");
    Click("Home");
    // The rating is the same 200 that brings the popup in the test before, so only the visit made
    // from the feedback screen can account for its absence.
    EXPECT_FALSE(AwaitPopup("CommunityPopup"));
}

TEST_F(ProfileTest, WhoGoesBackFromSupportAtOnceIsNotLedToTheWeb) {
    Served().rating = 200;
    Tell();
    Open<Game::UI::FeedbackScreen>();
    // Escape follows Return with no Settle() between them, so the screen is left before the chosen
    // entry has had time to act. The second that runs afterwards gives a late dialog the chance to
    // show itself.
    for (const Engine::Key key :
         {Engine::Key::DownArrow, Engine::Key::DownArrow, Engine::Key::Return, Engine::Key::Escape})
        Press(key);
    world.Run(1);
    EXPECT_NE(Screen(), "FeedbackScreen");
    EXPECT_EQ(Dialog(), "");
}

} // namespace
