/*
 * Drives a list by drags, wheel turns, direct scrolling and arrow clicks, and checks where it
 * comes to rest. The snap tests run once across and once down, with Way and Scrolled turning both
 * directions into one distance that grows towards the end of the list. The snap reports its
 * targets to told, so tests can compare the record it chose with the place the list reached. The
 * alert tests use the same list to see which arrows show and where they lead.
 */
#include "ui/framework/ArrowAlert.h"
#include "ui/widgets/ListFixture.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"
#include "ui/widgets/lists/IfiniteScrollContentAlertsManager.h"

#include <gmock/gmock.h>

#include <cmath>

using Engine::Vector2;
using namespace Game::UI;
using testing::ElementsAre;

namespace {

// 20 records, 200 from one to the next; the first one stands in the middle.
struct ListSnapTest : ListFixture, testing::WithParamInterface<bool> {
    // The list is told of the snap while it is still asleep, before MakeList wakes it.
    ListSnapTest() { SetField(list, "_centerSnap", &snap); }

    void MakeList(bool isHorizontal) {
        WakeList(isHorizontal);
        // Subscribed before the data is set, so that the first target, record 0, is noted too. A
        // null item becomes -1.
        snap.onSnapTargetChanged.Add(
            [this](AbstractInfiniteScrollItemView* item) { told.push_back(item ? item->DataIndex : -1); });
        list.SetData(Entries(20, 190));
        Frame();
    }
    // Towards the end of the list for a positive distance.
    Vector2 Way(float distance) const { return scroll.horizontal ? Vector2{-distance, 0} : Vector2{0, distance}; }
    float Scrolled() const {
        const Vector2 position = list.GetRectTransform().AnchoredPosition();
        return scroll.horizontal ? -position.x : position.y;
    }
    // Moves in four equal parts from the middle of the screen and updates the list after each one.
    // The first part goes into starting the drag, so a drag of 180 scrolls by 135.
    void Drag(float distance) {
        Press({0, 0});
        for (int i = 1; i <= 4; ++i) {
            Move(Way(distance * static_cast<float>(i) / 4));
            list.UpdateContent();
        }
        Release();
    }

    InfiniteScrollSnap& snap = scroll.GetSceneObject().AddComponent<InfiniteScrollSnap>();
    std::vector<int> told;
};

TEST_P(ListSnapTest, TheNearestRecordGoesToTheMiddle) {
    SetField(snap, "_snapTime", 0.1f);
    // Without inertia, the snap alone moves the list after the release. From 135 record 1 at 200
    // is nearer than record 0, as the border between them is at 100.
    scroll.inertia = false;
    MakeList(GetParam());
    EXPECT_EQ(PlaceOf(0), (Vector2{250, -250}));
    Drag(180);
    EXPECT_TRUE(snap.IsMoving());
    EXPECT_NEAR(Scrolled(), 135, 0.01f) << "the first quarter began the drag";
    Run(0.2f);
    EXPECT_FALSE(snap.IsMoving());
    EXPECT_NEAR(Scrolled(), 200, 0.01f);
    EXPECT_EQ(told.front(), 0);
    EXPECT_EQ(told.back(), 1);

    snap.SetSnapTarget(list.GetViewByDataIndex(2));
    Run(0.2f);
    EXPECT_NEAR(Scrolled(), 400, 0.01f);

    // The wheel goes to the next one, and a drag cancels that.
    Engine::Input::TellScroll({0, -1});
    Frame();
    EXPECT_EQ(scroll.scrollSensitivity, 95);
    Run(0.2f);
    EXPECT_NEAR(Scrolled(), 600, 0.01f);
    Engine::Input::TellScroll({0, 1});
    Frame();
    Drag(20);
    EXPECT_LT(Scrolled(), 550);

    SetField(snap, "_snapTime", 0.0f);
    Drag(80);
    Frame();
    // The remainder is taken to the nearest multiple, so 199.995 gives -0.005 and passes, where a
    // plain modulo would give nearly 200.
    EXPECT_NEAR(std::remainder(Scrolled(), 200), 0, 0.01f) << "at once";
}

// A touchpad tells of both ways at once, and also of the one that the list doesn't go.
TEST_P(ListSnapTest, AWheelOfTwoWaysLeadsToTheNextRecordOrBack) {
    SetField(snap, "_snapTime", 0.1f);
    scroll.inertia = false;
    MakeList(GetParam());
    Move({0, 0});
    const bool isAcross = GetParam();
    // The turns build on one another, starting from record 0. Across, a positive x leads on. Down,
    // y goes first and a negative one leads on, so (1, 1) stays at the start; with y at zero, x
    // decides, and (1, 0) goes from 1 to 2.
    const std::pair<Vector2, int> turns[] = {
        {{1, 1}, isAcross ? 1 : 0},
        {{-1, -1}, isAcross ? 0 : 1},
        {{1, 0}, isAcross ? 1 : 2},
        {{-1, 0}, isAcross ? 0 : 1},
    };
    for (const auto& [delta, record] : turns) {
        Engine::Input::TellScroll(delta);
        Frame();
        Run(0.3f);
        EXPECT_NEAR(Scrolled(), static_cast<float>(200 * record), 0.01f) << delta.x << " " << delta.y;
    }

    // Whoever holds the list goes on from where the wheel brings it.
    Press({0, 0});
    Move(Way(60));
    Engine::Input::TellScroll({0, -1});
    Frame();
    // Taken after the wheel has had its effect. Moving the pointer from 60 to 80 must then add
    // just 20, with no jump back to where the drag began and no snap while the list is held.
    const float before = Scrolled();
    Run(0.2f);
    Move(Way(80));
    EXPECT_NEAR(Scrolled(), before + 20, 0.01f);
    Release();
    Run(0.5f);
    EXPECT_NEAR(std::remainder(Scrolled(), 200), 0, 0.01f);
}

TEST_P(ListSnapTest, TheListsOwnWayEndsASnapAndTheWayBefore) {
    SetField(snap, "_snapTime", 0.1f);
    SetField(list, "_manualScrollTime", 0.1f);
    MakeList(GetParam());
    Move({0, 0});
    const auto turnTheWheel = [this] {
        Engine::Input::TellScroll({0, -1});
        Frame();
    };
    const auto expectAt = [this](int record) {
        Run(0.3f);
        EXPECT_NEAR(Scrolled(), static_cast<float>(200 * record), 0.01f);
        EXPECT_EQ(told.back(), record);
    };
    turnTheWheel();
    expectAt(1);
    list.ScrollTo(4, false, true, true);
    expectAt(4);
    turnTheWheel();
    // No time passes after the wheel's frame, so its snap is still under way when this scroll
    // begins and has to give way to it.
    list.ScrollTo(8, false, true, true);
    expectAt(8);

    list.ScrollTo(2, false, true, true);
    // Half of the scroll time of 0.1, which leaves the list between records when the next call
    // comes.
    Run(0.05f);
    list.ScrollTo(10, true, true, true);
    expectAt(10);

    // Left on its way, and opened again.
    list.ScrollTo(2, false, true, true);
    Run(0.05f);
    list.Cleanup();
    list.SetData(Entries(20, 190));
    list.ScrollTo(6, true, true, true);
    expectAt(6);
    // A scroll broken off by Cleanup mustn't leave the view disabled, or the user couldn't drag
    // the list any more.
    EXPECT_TRUE(scroll.IsEnabled());
}

// The drag scrolls by 75, from where the nearest record would be the first one again. The speed at
// release carries it on by a whole view of 500 instead, even though that is no multiple of 200.
TEST_P(ListSnapTest, AFastDragTurnsThePage) {
    SetField(snap, "_useLastVelocity", true);
    SetField(snap, "_snapTime", 0.1f);
    MakeList(GetParam());
    Drag(100);
    Run(0.3f);
    EXPECT_NEAR(Scrolled(), 500, 0.01f);
    Drag(100);
    Run(0.3f);
    EXPECT_NEAR(Scrolled(), 1000, 0.01f);
    Drag(-100);
    Run(0.3f);
    EXPECT_NEAR(Scrolled(), 500, 0.01f);
}

INSTANTIATE_TEST_SUITE_P(, ListSnapTest, testing::Bool(),
                         [](const auto& info) { return info.param ? "Horizontal" : "Vertical"; });

struct ListAlertsTest : ListFixture {
    // The canvas group is assigned before the arrow wakes, and IsShown later reads whether that
    // group is enabled.
    ArrowAlert& MakeArrow() {
        auto& arrow = MakeWidget<ArrowAlert>();
        SetField(arrow, "_canvasGroup", &arrow.GetSceneObject().AddComponent<CustomCanvasGroup>());
        return Wake(arrow);
    }
    static bool IsShown(const ArrowAlert& arrow) { return arrow.GetComponent<CustomCanvasGroup>()->Enabled(); }
};

TEST_F(ListAlertsTest, ArrowsLeadToTheNearestNews) {
    ArrowAlert &forward = MakeArrow(), &back = MakeArrow();
    auto& alerts = MakeWidget<IfiniteScrollContentAlertsManager>();
    SetField(alerts, "_content", &list);
    SetField(alerts, "_forwardArrowAlert", &forward);
    SetField(alerts, "_backwardsArrowAlert", &back);
    WakeList(true);
    Wake(alerts);

    // Three records of 160 with two gaps of 10 fill the view of 500 exactly, so three are shown
    // when the list rests at a record, and the arrows bring their target to the middle of them.
    std::vector<Entry> entries = Entries(20, 160);
    for (const std::size_t news : {1, 2, 15, 18})
        entries[news].hasAlert = true;
    list.SetData(entries);
    list.ScrollTo(8, true);
    Frame();
    EXPECT_THAT(Shown(), ElementsAre(8, 9, 10));
    EXPECT_TRUE(IsShown(forward) && IsShown(back));
    forward.OnClick.Raise();
    Run(0.1f);
    EXPECT_THAT(Shown(), ElementsAre(14, 15, 16));
    back.OnClick.Raise();
    Run(0.1f);
    // Of the news behind, 2 is nearer than 1. Record 1 comes into view along with it, so nothing
    // is left for the back arrow to lead to.
    EXPECT_THAT(Shown(), ElementsAre(1, 2, 3));
    EXPECT_FALSE(IsShown(back));
    list.ScrollTo(12, true);
    // The view now covers 50 to 550 from the start of record 12. Record 15 begins at 510 and shows
    // just 40 of its 160, so it still counts as news ahead.
    ScrollBy(50);
    Frame();
    EXPECT_THAT(Shown(), ElementsAre(12, 13, 14, 15));
    forward.OnClick.Raise();
    Run(0.1f);
    EXPECT_THAT(Shown(), ElementsAre(14, 15, 16)) << "the edge had cut it";
    // From here on an arrow shows when there are more records its way, with or without an alert,
    // and so hides at that end of the list.
    SetField(alerts, "_alsoWithoutNews", true);
    list.ScrollTo(19, true);
    Frame();
    EXPECT_TRUE(!IsShown(forward) && IsShown(back));
    list.SetData(Entries(20, 160));
    list.ScrollTo(0, true);
    Frame();
    EXPECT_TRUE(IsShown(forward) && !IsShown(back)) << "there is more";
    list.SetData(std::vector<ScrollRecord>());
    Frame();
    EXPECT_FALSE(IsShown(forward) || IsShown(back));
    // A click on an empty list has no record to go to and must simply return.
    forward.OnClick.Raise();
}

} // namespace
