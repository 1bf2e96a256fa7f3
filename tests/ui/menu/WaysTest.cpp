/*
 * Walks through the menu's screens and back, and checks where each step ends. GoAround makes one
 * tour of the loadout for whatever way back it is given, so the arrow and the back key are held to
 * the same order of screens, with and without a server. The other tests work on ServedMenus and
 * deal with the side menu, sounds, repeated presses, places in lists and a mode that begins while
 * its dialog is open.
 */
#include "content/ShopTab.h"
#include "core/audio/Ears.h"
#include "guide/NavigationNode.h"
#include "meta/messages/AccountSnapshot.h"
#include "progression/competitions/CompetitionData.h"
#include "progression/schedule/ScheduleConfig.h"
#include "ui/ServedMenus.h"
#include "ui/framework/AbstractScreen.h"
#include "ui/menu/BurgerMenu.h"
#include "ui/options/OptionsScreen.h"
#include "ui/widgets/lists/InfiniteScrollContent.h"

#include <functional>

using namespace Game;
using testing::Contains;
using testing::ElementsAre;
using testing::Not;
using testing::Pair;

namespace {

// Each way from the start into the loadout and on, there and back again.
template <class Menus>
struct LoadoutWaysTest : Menus {
    // Each way starts on EquipmentScreen, opens a screen and from there its further ones.
    // PrimaryWeapon leads to WeaponsScreen, Skin from there to WeaponSkinScreen, and goBack must
    // end on WeaponsScreen again. An ASSERT leaves only this function, but the tour can't go on
    // from a wrong screen, as the next buttons wouldn't be there.
    void GoAround(const std::function<void()>& goBack) {
        struct Way {
            const char *button, *screen;
            std::vector<std::pair<const char*, const char*>> further;
        };
        const Way ways[] = {{"PrimaryWeapon",
                             "WeaponsScreen",
                             {{"Skin", "WeaponSkinScreen"},
                              {"Collectible", "CollectibleWeaponScreen"},
                              {"Modules", "WeaponModulesScreen"},
                              {"Places/2", "WeaponModulesScreen"}}},
                            {"SecondaryWeapon", "WeaponsScreen", {{"Skin", "WeaponSkinScreen"}}},
                            {"FirstAbility", "AbilitiesScreen", {}},
                            {"Operator", "OperatorsScreen", {{"Hat", "HatsScreen"}, {"Talents", "TalentsScreen"}}},
                            {"Emotions", "EmotionsScreen", {}}};
        this->Click("Loadout");
        for (const Way& way : ways) {
            this->Click(std::string("EquipmentScreen/") + way.button);
            ASSERT_EQ(this->Screen(), way.screen) << this->Dialog();
            for (const auto& [button, screen] : way.further) {
                this->Click(std::string(way.screen) + "/" + button);
                EXPECT_EQ(this->Screen(), screen) << this->Dialog();
                goBack();
                ASSERT_EQ(this->Screen(), way.screen) << "from " << screen;
            }
            goBack();
            ASSERT_EQ(this->Screen(), "EquipmentScreen") << "from " << way.screen;
        }
        goBack();
        EXPECT_EQ(this->Screen(), "StartScreen");
    }
};
using Connections = testing::Types<ServedMenus, OfflineMenus>;
// Each test of the suite runs once for each of these fixtures. Menus is a template parameter,
// which is why inherited members need this-> in front of them.
TYPED_TEST_SUITE(LoadoutWaysTest, Connections);

TYPED_TEST(LoadoutWaysTest, TheBackKeyLeadsAsTheArrowDoes) {
    this->GoAround([this] { this->Click("Home"); });
    this->GoAround([this] {
        this->Press(Engine::Key::Escape);
        this->Settle();
    });
    EXPECT_THAT(this->world.Errors(), testing::IsEmpty());
}

// From screen to screen, with the arrow, the side menu and the back key.
struct WaysTest : ServedMenus {
    bool IsSideMenuOpen() const {
        return UIManager::Instance()->GetSceneObject().GetComponentsInChildren<UI::BurgerMenu>().at(0)->IsOpen();
    }
    void Escape() {
        Press(Engine::Key::Escape);
        Settle();
    }
};

// Escape must be used up by the open side menu. Had it also reached the screen below,
// EquipmentScreen would be left.
TEST_F(WaysTest, TheBackKeyClosesTheSideMenuFirst) {
    Click("Loadout");
    Click("Menu/Open");
    EXPECT_TRUE(IsSideMenuOpen());
    Tell(); // news of the account change nothing
    EXPECT_TRUE(IsSideMenuOpen());
    Escape();
    EXPECT_FALSE(IsSideMenuOpen());
    EXPECT_EQ(Screen(), "EquipmentScreen");
    Click("Menu/Open");
    UIManager::Instance()->ActivateStartScreen();
    Settle();
    EXPECT_FALSE(IsSideMenuOpen()) << "another screen came by itself";
}

// The result pairs each sound's name with how often it was heard. ElementsAre allows no further
// entry, so a second sound fails the test just as the same one heard twice does.
TEST_F(WaysTest, APressIsHeardOnce) {
    const auto heardAt = [this](std::string_view name) {
        return Ears::HearWhile([&] { Click(name); });
    };
    Click("Loadout");
    EXPECT_THAT(heardAt("Presets/2"), ElementsAre(Pair("Click", 1)));
    Click("Menu/Open");
    EXPECT_THAT(heardAt("HideAll"), ElementsAre(Pair("PutAway", 1)));
    UIManager::Instance()->ActivateShopScreen(UI::ShopTab::Sales, -1, true);
    Settle();
    Click("CaptainsCrate/Buy");
    EXPECT_THAT(heardAt("Cards/Close"), ElementsAre(Pair("PutAway", 1)));
}

// Each place is chosen twice from the side menu. If the second choice were noted as another step,
// one press on Home would only lead back to the same screen and not to the start.
TEST_F(WaysTest, WhoIsThereAlreadyKeepsHisWayBack) {
    for (const char* place : {"Options", "Quests", "Clan"}) {
        Click("Menu/Open");
        Click(std::string("Menu/") + place);
        const std::string screen = Screen();
        Click("Menu/Open");
        Click(std::string("Menu/") + place);
        Tell();
        Click("Menu/Open");
        Escape();
        Click("Home");
        EXPECT_EQ(Screen(), "StartScreen") << "from " << screen;
    }
}

TEST_F(WaysTest, WhoHasNoClanFindsOneFromTheSideMenu) {
    Click("Menu/Open");
    Click("Menu/Clan");
    EXPECT_EQ(Screen(), "EmptyClanScreen");
    // Time passes so that a screen opened late, for instance by an answer of the server, would be
    // noticed.
    world.Run(2);
    EXPECT_EQ(Screen(), "EmptyClanScreen");
}

// He sees only after the change what his press did.
TEST_F(WaysTest, WhoPressesHomeOnceMoreOpensNothingThere) {
    Open<UI::OptionsScreen>();
    Click("Home"); // where the pointer stays
    // Home is pressed twice with a pause between. The pauses range from 0.1 to 0.6 s so that the
    // second press falls into different moments of the change, and in none of them may it open
    // what now lies under the pointer.
    for (const double pause : {0.1, 0.25, 0.36, 0.6}) {
        Open<UI::OptionsScreen>();
        for (int press = 0; press < 2; ++press) {
            for (const bool isDown : {true, false}) {
                Engine::Input::TellMouseButton(0, isDown);
                world.Step();
            }
            world.Run(pause);
        }
        Settle();
        EXPECT_EQ(Screen(), "StartScreen");
        EXPECT_EQ(Popup(), "") << "after " << pause << " s";
    }
}

TEST_F(WaysTest, WhoLooksAtTheShopFindsTheListWhereHeLeftIt) {
    // The list of ratings needs enough players to be scrolled at all.
    for (int i = 0; i < 30; ++i)
        server.AddPlayer("Sailor" + std::to_string(i)).account.rating = 500;
    for (const char* place : {"ZombieModeScreen", "QuestsGeneralTab", "RatingWorldTab"}) {
        const auto& nodes = NavigationNodesCollection::Instance().GetItems();
        UIManager::Instance()->ActivateUINode(
            (*std::ranges::find(nodes, place, &NavigationNode::name))->UINavigationNodeId());
        Settle();
        if (!Popup().empty()) // what is new there
            Escape();
        const auto lists = UIManager::Instance()
                               ->CurrentScreen()
                               ->GetSceneObject()
                               .GetComponentsInChildren<UI::InfiniteScrollContent>();
        // A screen can have several lists. One with more than 5 entries is taken, since in a
        // shorter one the end might be seen without scrolling.
        const auto list = std::ranges::find_if(lists, [](const auto* one) { return one->DataCountAll() > 5; });
        ASSERT_NE(list, lists.end()) << place;
        const int last = (*list)->DataCountAll() - 1;
        (*list)->ScrollTo(last, true);
        Settle();
        Click("Gold/Add");
        EXPECT_EQ(Screen(), "ShopScreen");
        // An open offer would take the next Escape for itself, and the shop wouldn't be left.
        if (!Popup().empty()) // an offer
            Escape();
        Escape();
        // The same list is asked as before the visit, so its screen must have kept both the list
        // and its place.
        EXPECT_TRUE((*list)->IsSeen(last)) << place;
    }
}

TEST_F(WaysTest, TheModeThatComesNextTellsWhatItIs) {
    Click("NextMode");
    EXPECT_THAT(Dialog(), testing::AllOf(testing::HasSubstr("The island in"), testing::HasSubstr("outlive everybody")));
    Click("Play against bots");
    EXPECT_EQ(Screen(), "IntelScreen");
    EXPECT_THAT(Texts("IntelScreen"), testing::Contains(testing::HasSubstr("outlive everybody"))) << "at once there";
    Press(Engine::Key::Escape);
    Click("NextMode");
    // The clock goes one second past the beginning: if the mode starts at 1600 and it is 1000 now,
    // it advances by 601. The dialog was opened again just before, so it has to close by itself.
    Advance(ScheduleConfig::Instance().GetNextData<BattleRoyaleCompetitionData>().second + 1 - server.Now());
    Settle();
    EXPECT_EQ(Dialog(), "") << "it has begun";
}

TEST_F(WaysTest, SupportIsThereTheSecondTimeToo) {
    for (int visit = 0; visit < 2; ++visit) {
        Click("Menu/Open");
        Click("Menu/Feedback");
        EXPECT_THAT(Texts("FeedbackScreen/Content"), Not(testing::IsEmpty())) << "visit " << visit;
        Escape();
    }
}

} // namespace
