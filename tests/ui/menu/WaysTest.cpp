#include "ui/ServedMenus.h"
#include "ui/framework/AbstractScreen.h"
#include "ui/menu/BurgerMenu.h"

using namespace Game;
using testing::Contains;
using testing::Not;

namespace {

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

TEST_F(WaysTest, TheBackKeyLeadsAsTheArrowDoes) {
    for (const bool isKey : {false, true}) {
        const auto goBack = [&] {
            isKey ? Escape() : Click("Home");
        };
        Click("Loadout");
        for (const auto& [button, screen] : {std::pair("PrimaryWeapon", "WeaponsScreen"),
                                             {"FirstAbility", "AbilitiesScreen"},
                                             {"Operator", "OperatorsScreen"},
                                             {"Emotions", "EmotionsScreen"}}) {
            Click(std::string("EquipmentScreen/") + button);
            EXPECT_EQ(Screen(), screen);
            goBack();
            EXPECT_EQ(Screen(), "EquipmentScreen") << "from " << screen;
        }
        goBack();
        EXPECT_EQ(Screen(), "StartScreen");
    }
    EXPECT_THAT(world.Errors(), testing::IsEmpty());
}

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

TEST_F(WaysTest, WhoIsThereAlreadyKeepsHisWayBack) {
    for (const char* place : {"Options", "Quests"}) {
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
    world.Run(2);
    EXPECT_EQ(Screen(), "EmptyClanScreen");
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
