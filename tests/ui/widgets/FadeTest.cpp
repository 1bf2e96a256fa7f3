/*
 * Checks how groups of widgets fade in and out, and how a blinking group runs through its
 * gradient. Small fixed time steps stop a fade halfway, where opacity, events and the blocking of
 * clicks can be compared. Nested groups, disabled components and a stopped game clock cover the
 * cases in which two things act on one opacity or no fade can run.
 */
#include "engine/TestWorld.h"
#include "engine/graphics/Material.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/UIImage.h"
#include "engine/world/Time.h"
#include "ui/widgets/Widgets.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"
#include "ui/widgets/controls/FadeGroup.h"
#include "ui/widgets/controls/GradientBlinkGroup.h"

#include <gmock/gmock.h>

using namespace Game::UI;
using Engine::Color;
using Engine::UIImage;
using Game::Fade;

namespace {

struct CanvasGroupTest : testing::Test {
    CanvasGroupTest() {
        // Lets the group switch the blocking of raycasts along with its visibility.
        SetField(group, "_modifyRaycast", true);
        group.OnShown.Add([this] { events += "shown "; });
        group.OnHide.Add([this] { events += "hidden "; });
        Wake(group);
    }

    TestWorld world;
    CustomCanvasGroup& group = MakeWidget<CustomCanvasGroup>();
    std::string events;
};

TEST_F(CanvasGroupTest, ShowsAndHidesWithAFade) {
    EXPECT_EQ(group.Alpha(), 0);
    group.Show();
    EXPECT_TRUE(group.IsBusy());
    world.Step(0.05);
    // A fade takes 0.1 seconds by default, so this is the middle.
    EXPECT_FLOAT_EQ(group.Alpha(), 0.5f);
    // A second call during the fade neither restarts it nor reports it twice: the next 0.05
    // seconds complete it with one "shown".
    group.Show();
    world.Step(0.05);
    EXPECT_EQ(group.Alpha(), 1);
    EXPECT_EQ(events, "shown ");

    group.Hide();
    EXPECT_FALSE(group.BlocksRaycasts()) << "before it is gone";
    // Disabling the group ends the running fade at its target at once, and "hidden" is still told.
    group.SetEnabled(false);
    EXPECT_EQ(std::pair(group.Alpha(), group.IsBusy()), std::pair(0.0f, false));
    group.Show();
    EXPECT_EQ(group.Alpha(), 1) << "nothing fades while the component is disabled";
    EXPECT_EQ(events, "shown hidden shown ");
}

TEST_F(CanvasGroupTest, FadesInRealTimeAndWaitsInGameTime) {
    Engine::Time::SetTimeScale(0);
    group.Show();
    world.Step(0.2);
    EXPECT_EQ(group.Alpha(), 1);
    SetField(group, "_disableDelay", 0.5f);
    group.Hide();
    world.Step(2);
    // The delay before hiding counts game time, which stands still at scale 0, so the fade out has
    // not begun after two seconds.
    EXPECT_EQ(group.Alpha(), 1);
}

TEST_F(CanvasGroupTest, AFailingHandlerIsReported) {
    // The exception must not come out of Show. It ends up in the log, with its text after the line
    // break.
    group.OnShown.Add([] { throw std::runtime_error("no"); });
    group.Show(Game::Fade::None);
    EXPECT_THAT(world.Errors(), testing::ElementsAre("CustomCanvasGroup OnShowed exception! OnShowed state: SET\nno"));
}

TEST(FadeGroupTest, NestedGroupsFadeToTheirOwnOpacity) {
    TestWorld world;
    auto& outer = MakeWidget<FadeGroup>();
    auto& inner = Wake(MakeWidget<FadeGroup>(&outer));
    auto& image = Wake(MakeWidget<UIImage>(&inner));
    image.SetColor({1, 0, 0, 0.5f});
    // The image gets its alpha of 0.5 before this, and waking the outer group then takes it to 0.
    // The colour itself stays.
    Wake(outer);
    EXPECT_EQ(image.GetColor(), Color(1, 0, 0, 0));
    EXPECT_FALSE(image.raycastTarget);

    inner.Show(Game::Fade::None);
    EXPECT_EQ(image.GetColor().a, 0.5f);
    outer.Show(Game::Fade::None);
    outer.Hide();
    world.Step(0.05);
    // Half of the image's own 0.5, not half of full opacity.
    EXPECT_FLOAT_EQ(image.GetColor().a, 0.25f);
    world.Step(0.05);
    EXPECT_EQ(image.GetColor().a, 0);
    // The inner group was never hidden itself, so a repeated Show must still write the colours and
    // not stop because it is already shown.
    inner.Show(Game::Fade::None);
    EXPECT_EQ(image.GetColor().a, 0.5f) << "the outer group changed it meanwhile";
    EXPECT_TRUE(image.raycastTarget);
}

TEST(FadeGroupTest, ModelsFadeWithoutTouchingTheirMaterial) {
    TestWorld world;
    Engine::Material material;
    material.properties.SetColor("_Tint", {0.2f, 0.4f, 0.6f, 1});
    auto& group = MakeWidget<FXFadeGroup>();
    SetField(group, "_colorField", std::string("_Tint"));
    SetField(group, "_modifyEnable", true);
    auto& renderer = Wake(MakeWidget<Engine::Renderer>(&group));
    renderer.sharedMaterial = &material;
    Wake(group);
    EXPECT_FALSE(renderer.IsEnabled());
    group.Show();
    world.Step(0.05);
    // The faded colour is held in the renderer's own properties, so others that share the material
    // keep alpha 1.
    EXPECT_EQ(renderer.CurrentProperties().GetColor("_Tint"), Color(0.2f, 0.4f, 0.6f, 0.5f));
    EXPECT_TRUE(renderer.IsEnabled());
    EXPECT_EQ(material.properties.GetColor("_Tint")->a, 1);
}

TEST(GradientBlinkGroupTest, RunsBackAndForth) {
    TestWorld world;
    auto& image = Wake(MakeWidget<UIImage>());
    auto& group = MakeWidget<GradientBlinkGroup>();
    SetField(group, "_normalGraphics", std::vector<Engine::Graphic*>{&image});
    SetField(group, "_gradient", Engine::Gradient{{{0, Color::Black()}, {1, Color::White()}}});
    SetField(group, "_changeColorTime", 0.5f);
    Wake(group);
    group.SetBlinkActive();
    std::vector<float> seen;
    // Ends when the blink stops by itself. Each way takes 0.5 seconds or two steps: from white to
    // black, then back to white.
    while (group.IsBlink()) {
        world.Step(0.25);
        seen.push_back(image.GetColor().r);
    }
    EXPECT_THAT(seen, testing::ElementsAre(0.5f, 0, 0.5f, 1));
}

} // namespace
