/*
 * Tests a scrolling list that shows many records through a few views, in a column or a row. A test
 * sets fields before WakeList, hands records over with SetData, then scrolls, drags or lets time
 * pass. The shown numbers and places are compared with values worked out from the records'
 * lengths, a gap of 10 and a window 500 long. Places run from the window's corner to a record's
 * centre.
 */
#include "ui/widgets/ListFixture.h"

#include <gmock/gmock.h>

using Engine::Vector2;
using namespace Game::UI;
using testing::ElementsAre;

namespace {

struct ListTest : ListFixture {};

TEST_F(ListTest, AFewViewsShowWhatIsSeenOfAThousandRecords) {
    WakeList(false);
    std::vector<Entry> entries;
    for (int i = 0; i < 1000; ++i)
        entries.emplace_back(i, i % 7 == 3 ? 220.0f : 100.0f);
    list.SetData(entries);
    EXPECT_EQ(list.Items().size(), 7u);
    EXPECT_EQ(PlaceOf(0), (Vector2{250, -50}));
    // Three records of 100 with their gaps take 330, and half of 220 more gives 440.
    EXPECT_EQ(PlaceOf(3), (Vector2{250, -440}));

    // From record to record as it would be measured by hand.
    float at = 0;
    for (const float step : {0.0f, 105.0f, 500.0f, 3.0f, 40000.0f, -39000.0f, 90000.0f, -91000.0f, 70.0f}) {
        ScrollBy(step);
        at += step;
        std::vector<int> expected;
        float top = 0;
        for (const Entry& entry : entries) {
            // Both comparisons are strict: at 105 record 0, which ends at 100, is out and the
            // window begins in the gap.
            if (top + entry.length > at && top < at + 500)
                expected.push_back(entry.number);
            top += entry.length + 10;
        }
        EXPECT_EQ(Shown(), expected) << "after " << at;
    }
    // Numbers 3 to 997 in steps of 7 make 143 longer records, and no gap follows the last one.
    EXPECT_EQ(list.GetRectTransform().Size().y, 1000 * 100 + 143 * 120 + 999 * 10);
    EXPECT_TRUE(world.Errors().empty());
}

TEST_F(ListTest, RecordsAreSetOnceUntilTheyChange) {
    WakeList(true);
    std::vector<Entry> entries = Entries(20, 100);
    std::vector<const Entry*> records;
    for (const Entry& entry : entries)
        records.push_back(&entry);
    int dataSets = 0;
    list.OnDataSet.Add([&] { ++dataSets; });
    list.SetData(records);
    EXPECT_EQ(dataSets, 1);
    const int settings = ViewOf(1).settings;
    // Record 1 rests at 110 + 50 = 160; 30 more and 60 scrolled make 130. Neither may set its view
    // again.
    list.SetOffset(1, 30);
    Run(0.1f);
    ScrollBy(60);
    EXPECT_EQ(ViewOf(1).settings, settings);
    EXPECT_EQ(PlaceOf(1), (Vector2{130, -250}));

    // False keeps the offset of 30, while the plain call below drops it and leaves 160 - 60 = 100.
    list.SetData(records, false);
    EXPECT_GT(ViewOf(1).settings, settings);
    EXPECT_EQ(PlaceOf(1), (Vector2{130, -250}));
    list.SetData(records);
    EXPECT_EQ(PlaceOf(1), (Vector2{100, -250}));

    // Hidden views unload their pictures, so whoever comes back is set again.
    const EntryView& first = ViewOf(0);
    const int settingsBefore = first.settings;
    // Record 0 ends at 100 and the window now starts at 105. Records 1 to 5 were in view before,
    // so no new record claims the view that became free.
    ScrollBy(45);
    EXPECT_FALSE(first.CanvasEnabled());
    ScrollBy(-45);
    EXPECT_EQ(first.settings, settingsBefore + 1);

    list.SetData(std::vector{records.front()});
    for (const auto* item : list.Items())
        EXPECT_EQ(static_cast<bool>(item->Data()), item->CanvasEnabled()) << "old records may be gone";
    list.SetData(std::vector<ScrollRecord>());
    EXPECT_TRUE(Shown().empty());
    EXPECT_EQ(list.DataCount(), 0);
}

TEST_F(ListTest, RestsWhileItsScreenIsNotDrawn) {
    auto* canvas = root.GetComponent<Engine::Canvas>();
    SetField(list, "_findParentCanvasOnAwake", true);
    WakeList(false);
    int dataSets = 0;
    list.OnDataSet.Add([&] { ++dataSets; });
    // Data that comes while the canvas is off waits: no view, no scrolling and no event until the
    // first frame after it is back on.
    canvas->SetEnabled(false);
    list.SetData(Entries(3, 100));
    Frame();
    EXPECT_TRUE(Shown().empty());
    EXPECT_FALSE(scroll.IsEnabled());
    EXPECT_EQ(dataSets, 0);
    canvas->SetEnabled(true);
    Frame();
    EXPECT_THAT(Shown(), ElementsAre(0, 1, 2));
    EXPECT_TRUE(scroll.IsEnabled());
    EXPECT_EQ(dataSets, 1);
}

TEST_F(ListTest, AnEndlessListJumpsUnderTheFinger) {
    for (const bool isHorizontal : {true, false}) {
        SetField(list, "_loopedContent", true);
        WakeList(isHorizontal);
        list.SetData(Entries(8, 200));
        EXPECT_EQ(list.DataCount(), 8);
        EXPECT_EQ(list.DataCountAll(), 24);
        EXPECT_THAT(Shown(), ElementsAre(0, 1, 2));

        // Towards the start, then far beyond the end: the records follow each other without a gap.
        const auto way = [isHorizontal](float distance) {
            return isHorizontal ? Vector2{distance, 0} : Vector2{0, -distance};
        };
        Press(way(-200));
        float pulled = 0;
        // The pulls add up to 400, so the window reaches from -400 to 100: record 6 ends at -220,
        // 7 at -10 and 0 at 200. The second update shows that a jump is not repeated for the same
        // finger position.
        for (const float step : std::initializer_list<float>{50, 100, 100, 150}) {
            pulled += step;
            Move(way(-200 + pulled));
            list.UpdateContent();
            list.UpdateContent();
        }
        EXPECT_THAT(Shown(), ElementsAre(6, 7, 0)) << isHorizontal;
        const Vector2 place = PlaceOf(list.Items().front()->DataIndex);
        // The drag has to go on from the place after the jump, or this small move would throw the
        // content by a round of 8 * 210.
        Move(way(-200 + pulled - 30));
        EXPECT_NEAR((PlaceOf(list.Items().front()->DataIndex) - place - way(-30)).Magnitude(), 0, 0.01f);
        Release();
        scroll.StopMovement();
        std::vector<int> firsts;
        for (int i = 0; i < 20; ++i) {
            ScrollBy(210);
            firsts.push_back(Shown().front());
        }
        for (std::size_t i = 1; i < firsts.size(); ++i)
            EXPECT_EQ(firsts[i], (firsts[i - 1] + 1) % 8);
        list.SetObjectActive(false);
    }
}

TEST_F(ListTest, RecordsFlyInOneAfterTheOther) {
    SetField(list, "_showMovementTimeCurve", Engine::AnimationCurve::Constant(1));
    SetField(list, "_hideMovementTimeCurve", Engine::AnimationCurve::Constant(1));
    WakeList(false);
    list.SetData(Entries(3, 100));
    // With checks at 0.15, 0.45 and 1.05 s, record 1 has to start between the first two and record
    // 2 between the last two.
    list.Show(0.9f);
    EXPECT_TRUE(list.IsShowing() && list.IsBusy() && !scroll.IsEnabled());
    const auto appeared = [this] {
        std::vector<int> counts;
        for (int i = 0; i < 3; ++i)
            counts.push_back(ViewOf(i).appearances);
        return counts;
    };
    Run(0.15f);
    EXPECT_THAT(appeared(), ElementsAre(1, 0, 0));
    EXPECT_THAT(Shown(), ElementsAre(0));
    Run(0.3f);
    EXPECT_THAT(appeared(), ElementsAre(1, 1, 0));
    Run(0.6f);
    EXPECT_THAT(appeared(), ElementsAre(1, 1, 1));
    EXPECT_FALSE(list.IsShowing());
    EXPECT_TRUE(scroll.IsEnabled());
    EXPECT_NEAR(PlaceOf(2).y, -270, 0.01f);

    // They leave from the last one on.
    list.Hide(0.9f);
    Run(0.4f);
    EXPECT_THAT(Shown(), ElementsAre(0, 1));
    Run(0.6f);
    EXPECT_FALSE(list.IsHiding());
    EXPECT_TRUE(Shown().empty());

    list.Show(0);
    EXPECT_THAT(Shown(), ElementsAre(0, 1, 2));
    EXPECT_TRUE(scroll.IsEnabled());
    EXPECT_EQ(ViewOf(2).GetComponent<Engine::CanvasRenderer>()->GetAlpha(), 1);
}

TEST_F(ListTest, ScrollsToARecord) {
    SetField(list, "_manualScrollTime", 0.3f);
    SetField(list, "_margin", 20.0f);
    WakeList(false);
    list.SetData(Entries(50, 100));
    list.ScrollTo(-1, true);
    list.ScrollTo(50, true);
    EXPECT_EQ(list.GetRectTransform().AnchoredPosition(), Vector2());
    list.ScrollTo(10, true);
    Frame();
    EXPECT_EQ(PlaceOf(10).y, -50);
    list.ScrollTo(10, true, true, false, true);
    Frame();
    EXPECT_EQ(PlaceOf(10).y, -70);
    // Centring stops at the ends: 20 + 50 = 70 for the first record and 500 - 20 - 50 = 430 for
    // the last.
    for (const auto& [record, place] : {std::pair(0, -70.0f), {49, -430.0f}}) { // not beyond the list's ends
        list.ScrollTo(record, true, true, true);
        Frame();
        EXPECT_EQ(PlaceOf(record).y, place);
    }
    list.SetOffset(5, 30);
    Frame();
    // No frame passes before the jump, so a target worked out from the old gap would miss by 30.
    list.SetOffset(5, 0);
    list.ScrollTo(10, true);
    Frame();
    EXPECT_EQ(PlaceOf(10).y, -50) << "the gap before it has just closed";

    int ends = 0;
    list.onManualScrollingEnd.Add([&] { ++ends; });
    // At 0.2 s of 0.3 it is still under way. Scrolling stays off afterwards, until ScrollToBottom
    // has run as well.
    list.ScrollTo(30, false, false, true);
    Run(0.2f);
    EXPECT_TRUE(list.IsManualScrolling());
    Run(0.2f);
    EXPECT_EQ(PlaceOf(30).y, -250);
    EXPECT_EQ(ends, 1);
    EXPECT_FALSE(scroll.IsEnabled());
    list.ScrollToBottom(false);
    Run(0.4f);
    EXPECT_EQ(PlaceOf(49).y, -430);
    EXPECT_TRUE(scroll.IsEnabled());
}

} // namespace
