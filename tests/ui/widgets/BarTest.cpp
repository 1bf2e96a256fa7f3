/*
 * Checks the arithmetic and the timing of the bars: a progress bar that wraps around at full and
 * empty, a bar cut into segments, plain and multiple fill bars, and a panel that slides in. Each
 * bar gets its fields first and is woken afterwards. Time moves only through the test world, so a
 * fill or position can be compared at a chosen moment of an animation.
 */
#include "engine/TestWorld.h"
#include "engine/ui/UIImage.h"
#include "ui/widgets/Widgets.h"
#include "ui/widgets/controls/FadeGroup.h"
#include "ui/widgets/controls/FillBars.h"
#include "ui/widgets/controls/ProgressBar.h"
#include "ui/widgets/text/CustomText.h"

#include <gmock/gmock.h>

using namespace Game::UI;
using Engine::UIImage;
using testing::ElementsAre;
using testing::FloatNear;
using testing::Pair;

namespace {

struct ProgressBarTest : testing::Test {
    ProgressBarTest() {
        for (const auto& [name, image] :
             {std::pair("_barImageInner", &gain), {"_barImageOuter", &level}, {"_barImageRed", &loss}}) {
            image->SetType(UIImage::Type::Filled);
            SetField(bar, name, image);
        }
        bar.GetRectTransform().SetSizeDelta({200, 10});
        SetField(bar, "_rootRectTransform", &bar.GetRectTransform());
        // A linear curve keeps the expected fills simple: the share of the time that has passed is
        // the share of the change that is shown.
        SetField(bar, "_innerDeltaTimeCurve", Engine::AnimationCurve::Linear(0, 0, 1, 1));
        SetField(bar, "_separatorTemplate", &separator);
        Wake(bar);
        bar.OnBarMax.Add([this](ProgressBar&) { events += "max "; });
        bar.OnBarMin.Add([this](ProgressBar&) { events += "min "; });
        bar.OnBarFinish.Add([this](ProgressBar&) { events += "end "; });
    }

    TestWorld world;
    ProgressBar& bar = MakeWidget<ProgressBar>();
    UIImage& gain = Wake(MakeWidget<UIImage>(&bar));
    UIImage& level = Wake(MakeWidget<UIImage>(&bar));
    UIImage& loss = Wake(MakeWidget<UIImage>(&bar));
    // It has no parent, so the bar starts with its three images as children and a separator shown
    // on it becomes the fourth.
    FadeGroup& separator = MakeWidget<FadeGroup>();
    std::string events;
};

TEST_F(ProgressBarTest, ChangesRunThroughLevelsAtOnce) {
    bar.Init(0.2f, true, true);
    // 0.2 + 2.5 = 2.7, so two full levels are dropped and 0.7 stays, without a single frame being
    // run.
    bar.SetDelta(2.5f, true, 0, false, 0);
    EXPECT_NEAR(gain.FillAmount(), 0.7f, 1e-4f);
    bar.Init(0.3f, true, true);
    // 0.3 - 0.5 = -0.2, which lands at 0.8 of the level below. The loss fills the 0.2 from there
    // up to the full end.
    bar.SetDelta(-0.5f, true, 0, false, 0);
    EXPECT_NEAR(level.FillAmount(), 0.8f, 1e-4f);
    EXPECT_NEAR(loss.FillAmount(), 0.2f, 1e-4f);
    EXPECT_NEAR(loss.GetRectTransform().AnchoredPosition().x, 0, 1e-3f) << "the loss begins at the full level";
    // The handlers are silent for changes made at once, although levels were crossed.
    EXPECT_EQ(events, "");
}

TEST_F(ProgressBarTest, AGainRollsOverIntoTheNextLevel) {
    bar.Init(0.6f, true, true);
    bar.SetDelta(0.7f, false, 0.7f, false, 0);
    world.Run(0.3);
    EXPECT_EQ(bar.GetTransform().ChildCount(), 4);
    auto& mark = *bar.GetTransform().GetChild(3).GetComponent<Engine::RectTransform>();
    // The separator marks where the gain began: 0.6 of the 200 wide bar.
    EXPECT_FLOAT_EQ(mark.AnchoredPosition().x, 120);
    // 0.9 seconds have now passed, more than the 0.7 of the change. 0.6 + 0.7 = 1.3 leaves 0.3 in
    // the next level, and the separator is gone.
    world.Run(0.6);
    EXPECT_EQ(events, "max end ");
    EXPECT_NEAR(gain.FillAmount(), 0.3f, 1e-3f);
    EXPECT_EQ(bar.GetTransform().ChildCount(), 3);

    events.clear();
    bar.Init(0.6f, true, true);
    // The same gain with the fourth argument true reports the full bar but no finish, even after a
    // whole second.
    bar.SetDelta(0.7f, false, 0.7f, true, 0);
    world.Run(1);
    EXPECT_EQ(events, "max ");
}

TEST_F(ProgressBarTest, ALossRollsBackIntoThePreviousLevel) {
    bar.Init(0.25f, true, true);
    // 0.25 - 0.5 = -0.25 ends at 0.75 of the previous level, with the lost 0.25 above it.
    bar.SetDelta(-0.5f, false, 0.5f, false, 0);
    world.Run(0.7);
    EXPECT_EQ(events, "min end ");
    EXPECT_NEAR(level.FillAmount(), 0.75f, 1e-3f);
    EXPECT_NEAR(loss.FillAmount(), 0.25f, 1e-3f);
}

TEST(FillBarTest, SegmentsHoldTheirShareOfTheMaximum) {
    TestWorld world;
    auto& bar = MakeWidget<SegmentationFillBar>();
    bar.GetRectTransform().SetSizeDelta({300, 10});
    auto& segment = Wake(MakeWidget<UIImage>(&bar));
    SetField(bar, "_segmentationTemplate", &segment);
    SetField(bar, "_oneSegmentationValue", 100.0f);
    Wake(bar);
    const auto shown = [&] {
        std::vector<std::pair<float, float>> places;
        for (Engine::Transform* child : bar.GetTransform().Children())
            if (child->IsActiveSelf()) {
                auto& place = *child->GetComponent<Engine::RectTransform>();
                places.emplace_back(place.AnchoredPosition().x, place.SizeDelta().x);
            }
        return places;
    };
    const auto near = [](float x, float width) {
        return Pair(FloatNear(x, 0.01f), FloatNear(width, 0.01f));
    };
    bar.SetMaxValue(250);
    // The gaps are 3 wide. Two of them leave 294 of the 300 for 2.5 segments, so a full one is
    // 117.6 wide and the half one 58.8.
    EXPECT_THAT(shown(), ElementsAre(near(0, 117.6f), near(120.6f, 117.6f), near(241.2f, 58.8f)));
    bar.Fill(130);
    const auto images = bar.GetSceneObject().GetComponentsInChildren<UIImage>();
    // 130 fills the first hundred, then 30 of the second.
    EXPECT_THAT((std::vector{images[0]->FillAmount(), images[1]->FillAmount(), images[2]->FillAmount()}),
                ElementsAre(1, FloatNear(0.3f, 1e-5f), 0));
    bar.SetMaxValue(150);
    // One gap leaves 297 for 1.5 segments: 198 and 99. The third segment is no longer active.
    EXPECT_THAT(shown(), ElementsAre(near(0, 198), near(201, 99)));
    bar.SetMaxValue(0);
    EXPECT_THAT(shown(), ElementsAre());
}

TEST(FillBarTest, BarsTellTheirValue) {
    TestWorld world;
    auto& bar = MakeWidget<FillBar>();
    auto& image = Wake(MakeWidget<UIImage>(&bar));
    auto& label = Wake(MakeWidget<CustomText>(&bar));
    SetField(bar, "_fillImage", &image);
    SetField(bar, "_filledText", &label);
    Wake(bar);
    EXPECT_EQ(world.Errors().size(), 1u) << "the image is not of the filled kind";
    bar.SetValue(2.5f, 10);
    EXPECT_EQ(std::pair(image.FillAmount(), label.GetText()), std::pair(0.25f, std::string("2.5/10")));

    auto& several = MakeWidget<MultiFillBar>();
    std::vector<UIImage*> images;
    for (int i = 0; i < 3; ++i)
        images.push_back(&Wake(MakeWidget<UIImage>(&several)));
    SetField(several, "_images", images);
    // Half of three images is 1.5 images: one full, one half, one empty.
    Wake(several).SetFillAmount(0.5f);
    EXPECT_EQ((std::vector{images[0]->FillAmount(), images[1]->FillAmount(), images[2]->FillAmount()}),
              (std::vector{1.0f, 0.5f, 0.0f}));
}

TEST(VerticalBarTest, SlidesInAndOut) {
    TestWorld world;
    auto& bar = MakeWidget<VerticalBar>();
    auto& panel = *bar.GetComponent<Engine::RectTransform>();
    SetField(bar, "_rootTransform", &panel);
    SetField(bar, "_moveInTime", 0.2f);
    SetField(bar, "_moveInCure", Engine::AnimationCurve::Linear(0, 0, 1, 1));
    Wake(bar);
    EXPECT_EQ(panel.AnchoredPosition().x, -500);
    bar.ShowBar(false, false);
    world.Step(0.1);
    // The slide runs from -130 to 0 and not from the -500 of the start, so half of the 0.2 seconds
    // gives -65.
    EXPECT_NEAR(panel.AnchoredPosition().x, -65, 0.01f);
    // Asked for halfway in, this does not turn the bar round: the next 0.1 seconds complete the
    // slide to 0.
    bar.HideBar(false, false, true);
    world.Step(0.1);
    EXPECT_EQ(std::pair(panel.AnchoredPosition().x, bar.IsHide()), std::pair(0.0f, false));
    bar.HideBar(true, false, true);
    EXPECT_EQ(panel.AnchoredPosition().x, -130);
}

} // namespace
