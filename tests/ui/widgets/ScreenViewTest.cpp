/*
 * Tests views that depend on a screen above them: when they hear of enabling, data and disabling,
 * a countdown, a list that glides into place and labels that fly from rows to a target. A test
 * builds sleeping widgets under the fixture's screen, fills their fields and wakes them, then
 * switches the screen or calls the widget. Time moves through the world's Step and Run, so the
 * figures checked follow from the steps taken.
 */
#include "core/text/TimeFormatter.h"
#include "engine/TestWorld.h"
#include "engine/ui/ScrollRect.h"
#include "engine/ui/UIText.h"
#include "meta/ServerTime.h"
#include "progression/schedule/AbstractTimer.h"
#include "ui/framework/ScreenViewBases.h"
#include "ui/widgets/Widgets.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"
#include "ui/widgets/images/CurrencyFlightAnimator.h"
#include "ui/widgets/lists/Paginator.h"
#include "ui/widgets/text/CustomText.h"
#include "ui/widgets/text/FormattedTimer.h"

#include <gmock/gmock.h>

using namespace Game::UI;

namespace {

// Keeps the calls it gets as one text, so a test checks their order and number together.
struct View : CanvasGroupScreenView {
    void OnParentEnable(const EnableSate&) override { calls += "enable "; }
    void OnParentDisable() override { calls += "disable "; }
    void OnDataChanged() override { calls += "data "; }
    std::string calls;
};

struct PlainView : AbstractScreenView {};

struct ScreenViewTest : testing::Test {
    TestWorld world;
    AbstractScreenViewTestRoot& screen = Wake(MakeWidget<AbstractScreenViewTestRoot>());
};

TEST_F(ScreenViewTest, ViewsLiveWithTheirScreenAndWithViewsAboveThem) {
    const auto make = [](Engine::Component& parent, bool isActive) -> View& {
        auto& view = MakeWidget<View>(&parent);
        SetField(view, "_canvasGroup", &view.GetSceneObject().AddComponent<CustomCanvasGroup>());
        SetField(view, "_isActive", isActive);
        return Wake(view);
    };
    View &outer = make(screen, false), &inner = make(outer, true);
    screen.SetActive(true);
    EXPECT_EQ(outer.calls + "| " + inner.calls, "enable | ") << "a hidden view passes nothing on";
    outer.SetActive(true);
    // Repeating the state is no change: outer gets one more enable from these two calls, and inner
    // its first.
    outer.SetActive(true);
    screen.TriggerOnDataChanged();
    screen.SetActive(false);
    EXPECT_EQ(outer.calls, "enable enable data disable ");
    EXPECT_EQ(inner.calls, "enable data disable ");
    EXPECT_EQ(inner.GetTopParent(), &screen);

    // With no screen above it, a view reports an error on waking.
    Wake(MakeWidget<PlainView>());
    EXPECT_EQ(world.Errors().size(), 1u);
}

TEST_F(ScreenViewTest, CountdownsRunWhileTheirScreenIsShown) {
    Meta::ServerTime::Init(1000);
    auto& view = MakeWidget<FormattedTimerScreenView>(&screen);
    auto& label = Wake(MakeWidget<CustomText>(&view));
    SetField(view, "_timeLabel", &label);
    Wake(view);
    view.SetEndTimestamp(1000 + 7200);
    screen.SetActive(true);
    EXPECT_EQ(label.GetText(), Utils::TimeFormatter::Format(7200));
    // Sixty-one seconds leave 7139, or 1 h 58 min 59 s. The 7100 s compared below lie in the same
    // minute, so the check holds as long as seconds are not shown at this length.
    for (int i = 0; i < 61 * 4; ++i)
        world.Step(0.25);
    EXPECT_EQ(label.GetText(), Utils::TimeFormatter::Format(7100));
    screen.SetActive(false);
    // A countdown that still ran would overwrite this text within the 1.5 s.
    label.SetText("");
    world.Run(1.5);
    EXPECT_EQ(label.GetText(), "");

    Game::SimpleTimer timer;
    timer.SetTimerEndTimestamp(Meta::ServerTime::UtcNowTimestamp() + 86400);
    timer.Update();
    SetField(view, "_visualizeAbstractTimer", true);
    SetField(view, "_timerToShow", &timer);
    // While the view shows a timer object, an end time of its own is refused with an error, and
    // the time left stays that of the timer, one day.
    view.SetEndTimestamp(5);
    EXPECT_THAT(world.Errors(), testing::ElementsAre("Can't set timer. _visualizeAbstractTimer is True"));
    EXPECT_EQ(view.GetTimeLeft(), 86400);
}

TEST_F(ScreenViewTest, ListsGlideIntoPlaceOnlyWhenAScreenIsNew) {
    auto& list = Wake(MakeWidget<Engine::ScrollRect>(&screen));
    list.content = &MakeWidget<Engine::RectTransform>(&list);
    list.content->SetSizeDelta({100, 300});
    auto& view = MakeWidget<AutoScroll>(&screen);
    SetField(view, "_scroll", &list);
    SetField(view, "_scrollCurve", Engine::AnimationCurve::Linear(0, 0, 1, 1));
    SetField(view, "_activateAutoScrollOnEnable", true);
    Wake(view);
    // Placed at its goal beforehand, so 0.85 a quarter of a second later shows that the view
    // itself moved the list back to glide in.
    list.SetNormalizedPosition(1, Engine::Axis::Vertical);
    screen.SetActive(true);
    world.Step(0.25);
    EXPECT_NEAR(list.NormalizedPosition().y, 0.85f, 0.01f);
    world.Run(1);
    EXPECT_NEAR(list.NormalizedPosition().y, 1, 0.01f);

    screen.SetActive(false);
    // Has to be set before the screen is enabled. A screen that is returned to leaves the list
    // alone, so it is still at 1 after the same 0.25 s.
    SetField(screen, "_testEnableSate", EnableSate{.isReturn = true});
    screen.SetActive(true);
    world.Step(0.25);
    EXPECT_NEAR(list.NormalizedPosition().y, 1, 0.01f);
}

struct Row : Engine::Component, ICurrencyFlightable {
    // Null means that nothing flies from this row, so the test finds one label for two rows.
    Engine::Transform* CurrencyFlightRoot() const override { return isPaid ? &GetTransform() : nullptr; }
    std::string CurrencyFlightString() const override { return "+5"; }
    bool isPaid = true;
};

TEST_F(ScreenViewTest, AmountsFlyFromTheirRows) {
    auto& animator = MakeWidget<CurrencyFlightAnimator>(&screen);
    auto& rows = *Wake(MakeWidget<Engine::RectTransform>(&screen)).GetComponent<Engine::RectTransform>();
    auto& target = *Wake(MakeWidget<Engine::RectTransform>(&screen)).GetComponent<Engine::RectTransform>();
    target.GetTransform().SetPosition({100, 0, 0});
    SetField(animator, "_source", &rows);
    SetField(animator, "_target", &target);
    SetField(animator, "_currencyLabelTemplate", &MakeWidget<Engine::UIText>());
    SetField(animator, "_easingCurve", Engine::AnimationCurve::Linear(0, 0, 1, 1));
    SetField(animator, "_scaleCurve", Engine::AnimationCurve::Constant(2));
    SetField(animator, "_flightAnimationTime", 1.0f);
    Wake(animator).Show();
    EXPECT_EQ(animator.GetTransform().ChildCount(), 0);

    auto& row = Wake(MakeWidget<Row>(&rows));
    Wake(MakeWidget<Row>(&rows)).isPaid = false;
    row.GetTransform().SetPosition({20, 10, 0});
    animator.Show();
    world.Step(0.1);
    ASSERT_EQ(animator.GetTransform().ChildCount(), 1);
    const auto& label = animator.GetTransform().GetChild(0);
    EXPECT_EQ(label.Position(), row.WorldPosition());
    world.Step(0.5);
    // Half of the second has passed since the label was placed at (20, 10): 20 + 80 / 2 = 60 and
    // 10 - 10 / 2 = 5. The step that made it does not count.
    EXPECT_EQ(label.Position(), Engine::Vector3(60, 5, 0));
    world.Step(0.5);
    EXPECT_FALSE(label.IsActiveSelf());
}

} // namespace
