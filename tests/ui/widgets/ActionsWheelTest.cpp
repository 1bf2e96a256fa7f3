/*
 * Checks how a wheel of four items turns an angle into an item, and that adding an item twice or
 * adding null leaves its list unchanged.
 */
#include "ui/widgets/controls/ActionsWheel.h"
#include "engine/TestWorld.h"
#include "engine/ui/Selectable.h"
#include "ui/widgets/Widgets.h"

namespace {

using Game::UI::ActionsWheel;
using Game::UI::ActionsWheelItem;

// It is asked from its first item's sector on, once round.
TEST(ActionsWheelTest, ADirectionPicksTheItemThatLiesThere) {
    TestWorld world;
    auto& wheel = Wake(MakeWidget<ActionsWheel>());
    for (int i = 0; i < 4; ++i) {
        auto& item = MakeWidget<ActionsWheelItem>(&wheel);
        SetField(item, "_root", item.GetComponent<Engine::RectTransform>());
        SetField(item, "_button", &item.GetSceneObject().AddComponent<Engine::Button>());
        wheel.AddItem(&Wake(item));
    }
    wheel.AddItem(wheel.Items().front());
    wheel.AddItem(nullptr);
    ASSERT_EQ(wheel.Items().size(), 4u);
    constexpr int none = -1;
    // Four items give sectors of 90 degrees, each centred on its item: item 0 answers between -45
    // and 45, item 3 between 225 and 315. The borders at 45 and 315 belong to nobody. Angles are
    // not wrapped, so 350 finds nothing although it points the same way as -10.
    for (const auto& [angle, index] : {std::pair(-46.0f, none),
                                       {0.0f, 0},
                                       {44.0f, 0},
                                       {45.0f, none},
                                       {46.0f, 1},
                                       {180.0f, 2},
                                       {314.0f, 3},
                                       {315.0f, none},
                                       {350.0f, none}}) {
        const ActionsWheelItem* item = wheel.GetItemByAngle(angle);
        EXPECT_EQ(item ? wheel.IndexOf(*item) : none, index) << angle;
    }
}

} // namespace
