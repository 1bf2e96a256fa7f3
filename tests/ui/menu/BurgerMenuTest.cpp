/*
 * Builds a small burger menu by hand and checks how its buttons slide in from the left and out
 * again. SideMenu creates the widgets, sets the menu's private fields by name and starts
 * everything; the test then raises the clicks of the two buttons and lets the world run. Positions
 * are compared halfway, where the order of the buttons shows, and the state is checked again once
 * they have arrived.
 */
#include "ui/menu/BurgerMenu.h"

#include "engine/ui/UIImage.h"
#include "ui/framework/Interface.h"

#include <gmock/gmock.h>

using namespace Game;
using namespace Game::UI;

namespace {

// Two buttons of 100 in a column, at the left edge of a screen of 300.
struct SideMenu {
    SideMenu() {
        auto& buttons = Wake(MakeWidget<Engine::Canvas>(&menu)).GetSceneObject();
        // A reference to the pointer, so that the assignment below fills the array, which has no
        // values before this loop.
        for (BurgerMenuButton*& entry : entries) {
            auto& button = MakeWidget<Engine::Button>(buttons.GetComponent<Engine::RectTransform>());
            button.GetComponent<Engine::RectTransform>()->SetSizeDelta({100, 50});
            entry = &button.GetSceneObject().AddComponent<BurgerMenuButton>();
            Wake(button);
        }
        hideAll.SetTargetGraphic(&hideAll.GetSceneObject().AddComponent<Engine::UIImage>());
        // The fields are set before Start, Wake and Init run, so these already find them filled.
        SetField(menu, "_parentRect", interface.manager.GetComponent<Engine::RectTransform>());
        SetField(menu, "_burgerButton", &way);
        SetField(menu, "_hideAllButton", &hideAll);
        SetField(menu, "_burgerButtonCanvasGroup", &Wake(MakeWidget<CustomCanvasGroup>(&menu)));
        SetField(menu, "_backgroundCanvasGroup", &Wake(MakeWidget<CustomCanvasGroup>(&menu)));
        SetField(menu, "_navigationButtonsParent", buttons.GetComponent<Engine::RectTransform>());
        interface.Start();
        Wake(menu).Init();
        menu.SetActive(true, true);
    }

    // Members are initialised in this order, and each needs an earlier one: the menu is made under
    // the manager, and both buttons under the menu. The constructor's body runs after all of them.
    TestInterface interface;
    BurgerMenu& menu = MakeWidget<BurgerMenu>(&interface.manager);
    Engine::Button& way = MakeWidget<Engine::Button>(&menu);
    Engine::Button& hideAll = MakeWidget<Engine::Button>(&menu);
    BurgerMenuButton* entries[2];
};

} // namespace

// One after the other, and back in reverse.
TEST(BurgerMenuTest, SlidesItsButtonsInAndOut) {
    SideMenu side;
    auto x = [&](int i) -> float {
        return side.entries[i]->GetComponent<Engine::RectTransform>()->AnchoredPosition().x;
    };
    EXPECT_TRUE(side.menu.CheckButtonsState(BurgerMenu::ButtonState::Hidden));
    // Hidden means moved left by about the full width of 100.
    EXPECT_LT(x(0), -99);

    side.way.onClick.Raise();
    side.interface.world.Run(0.2);
    // After 0.2 seconds the first button is further right, so it set off first; 0.4 seconds later
    // both have to be there.
    EXPECT_GT(x(0), x(1));
    EXPECT_TRUE(side.menu.CheckButtonsState(BurgerMenu::ButtonState::Transition));
    side.interface.world.Run(0.4);
    EXPECT_TRUE(side.menu.CheckButtonsState(BurgerMenu::ButtonState::Visible));
    // The second button is the last to arrive, so its place is the one to check.
    EXPECT_NEAR(x(1), 0, 0.01f);

    // A press beside them closes it.
    side.hideAll.onClick.Raise();
    side.interface.world.Run(0.2);
    // The same comparison as on the way in, but now it means that the second button has left
    // first.
    EXPECT_GT(x(0), x(1));
    side.interface.world.Run(0.4);
    EXPECT_TRUE(side.menu.CheckButtonsState(BurgerMenu::ButtonState::Hidden));
}
