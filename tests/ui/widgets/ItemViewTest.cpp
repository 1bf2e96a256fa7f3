/*
 * Checks the views that stand for records in a list, and the helpers around them that switch
 * records with a fade, free canvases from whole pixels while scrolling, and fit a rectangle to the
 * screen. Widgets are made asleep, get their fields through SetField and are then woken, so they
 * start with everything in place. Time passes only where a test runs the world, which is how fades
 * are seen before, during and after.
 */
#include "core/text/TextsManager.h"
#include "ui/framework/ScreenViewBases.h"
#include "ui/framework/UIManager.h"
#include "ui/widgets/ListFixture.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"
#include "ui/widgets/lists/InfiniteScrollMultipleItemView.h"
#include "ui/widgets/lists/ScrollItemViewCrossFadeDataSwitcher.h"

#include <gmock/gmock.h>

using Engine::Vector2;
using namespace Game::UI;
using testing::ElementsAre;

namespace {

// A part for entries up to some length.
struct Part : InfiniteScrollItemSubview {
    bool IsValid() const override;
    bool ShowAlert() const override { return true; }
    void OnDataSet() override {}
    void OnUpdateView() override { ++updates; }

    // The greatest length that still fits, itself included.
    float longest = 0;
    int updates = 0;
};

struct PartsView : InfiniteScrollMultipleItemView {};

// Asks the parent for its record each time, so a part that fits one record may not fit the next.
// Without a record no part fits.
bool Part::IsValid() const {
    return ParentView()->Data() && ParentView()->Data().As<const Entry>()->length <= longest;
}

// Returns the view before it is woken, so that a caller can set more fields first. The view gets
// its own canvas, because showing and hiding work through that.
template <class View>
View& MakeView(Engine::Component* parent = nullptr) {
    auto& view = MakeWidget<View>(parent);
    view.GetSceneObject().template AddComponent<Engine::GraphicRaycaster>();
    SetField(view, "_canvas", &view.GetSceneObject().template AddComponent<Engine::Canvas>());
    return view;
}

TEST(ItemViewTest, TheLastFittingPartStandsForARecord) {
    TestWorld world;
    auto& view = MakeView<PartsView>();
    std::vector<InfiniteScrollItemSubview*> parts;
    // The smallest comes last, so the test can tell the last part that fits from the last one in
    // the list.
    for (const float longest : {50.0f, 100.0f, 20.0f}) {
        auto& part = Wake(MakeWidget<Part>(&view));
        part.longest = longest;
        parts.push_back(&part);
    }
    auto& alert = MakeWidget<Engine::Canvas>(&view);
    SetField(view, "_subviews", parts);
    SetField(view, "_alert", &alert);
    Wake(view);
    int clicks = 0;
    view.onClick.Add([&] { ++clicks; });

    // A length of 40 fits 50 and 100 but not 20. Both fitting parts are shown, and the later one
    // becomes the active one. A length of 200 fits none.
    const Entry wide(0, 40), tooWide(1, 200);
    view.SetData(&wide);
    view.UpdateView();
    EXPECT_TRUE(parts[0]->IsActive() && parts[1]->IsActive() && !parts[2]->IsActive());
    EXPECT_EQ(view.ActiveSubview, parts[1]);
    EXPECT_TRUE(alert.IsEnabled());
    view.ActiveSubview->OnClick();
    EXPECT_EQ(clicks, 1);
    view.SetData(&tooWide);
    // The view was not updated in between, so the former part is still the active one. Its click
    // must no longer count, because it doesn't fit the new record.
    view.ActiveSubview->OnClick();
    EXPECT_EQ(clicks, 1);
    view.SetShown(false);
    view.UpdateView();
    EXPECT_FALSE(alert.IsEnabled());
    // The record remembers its type, and asking for another throws.
    EXPECT_THROW(view.Data().As<const int>(), std::bad_cast);
}

TEST(ItemViewTest, FadesTintsAndMirrors) {
    TestWorld world;
    auto& view = MakeView<EntryView>();
    Engine::Graphic& common = Wake(MakeWidget<Engine::Graphic>(&view));
    Engine::Graphic& ignoring = Wake(MakeWidget<Engine::Graphic>(&view));
    common.GetRectTransform().SetAnchoredPosition({30, 5});
    SetField(view, "_graphicsWithIgnoreSaturate", std::vector{&ignoring});
    SetField(view, "_flipableElements", std::vector{&common.GetRectTransform()});
    Wake(view);

    // Half the saturation halves red, green and blue and leaves alpha alone. The graphic on the
    // ignore list stays white.
    view.SetItemDrivenSaturate(0.5f);
    EXPECT_EQ(common.Renderer().GetColor(), Engine::Color(0.5f, 0.5f, 0.5f, 1));
    EXPECT_EQ(ignoring.Renderer().GetColor(), Engine::Color::White());
    view.FadeOut(0);
    // While faded out, a new alpha is only remembered. The later fade in goes up to this 0.5 and
    // not to 1.
    view.SetAlpha(0.5f);
    EXPECT_EQ(common.Renderer().GetAlpha(), 0);
    view.FadeIn(0.1f);
    world.Run(0.2f);
    EXPECT_EQ(common.Renderer().GetAlpha(), 0.5f);
    common.CrossFadeColor(Engine::Color::White(), 0.1f, true, true); // a button that was let go
    // The same value again must leave the running fade alone, so that its white stands at the end.
    view.SetAlpha(0.5f);                                             // as before
    world.Run(0.2f);
    EXPECT_EQ(common.Renderer().GetColor(), Engine::Color::White());

    int shown = 0;
    view.OnCanvasEnable.Add([&] { ++shown; });
    Game::TextsManager::SetCurrentLanguage(Meta::Language::Arabic);
    view.SetCanvasEnabled(true);
    // The canvas was on already. Only going from off to on is told.
    EXPECT_EQ(shown, 0);
    view.SetCanvasEnabled(false);
    view.SetCanvasEnabled(true);
    EXPECT_EQ(shown, 1);
    // Mirrored exactly once: a second time would bring back 30.
    EXPECT_EQ(common.GetRectTransform().AnchoredPosition(), (Vector2{-30, 5}));
}

struct Switcher : ScrollItemViewCrossFadeDataSwitcher {
    std::vector<ScrollRecord> GetData() override { return records; }
    std::vector<ScrollRecord> records;
};

TEST(ItemViewTest, OneViewCyclesThroughRecords) {
    TestWorld world;
    auto& screen = Wake(MakeWidget<AbstractScreenViewTestRoot>());
    auto& view = Wake(MakeView<EntryView>());
    auto& group = view.GetSceneObject().AddComponent<CustomCanvasGroup>();
    auto& switcher = MakeWidget<Switcher>(&screen);
    // The cast names the base class that the field holds a pointer to.
    SetField(switcher, "_view", static_cast<AbstractInfiniteScrollItemView*>(&view));
    SetField(switcher, "_contentGroup", &group);
    Wake(switcher);
    const Entry a(0, 1), b(1, 1), c(2, 1);
    switcher.records = {&a, &b, &c};
    screen.SetActive(true);
    ASSERT_TRUE(view.Data()) << "an empty view would be seen fading";
    std::vector<int> seen;
    for (int i = 0; i < 4; ++i) {
        // The looks fall at 0.5, 3.8, 7.1 and 10.4 seconds. Each finds the next record, and the
        // fourth finds the first again.
        world.Run(i == 0 ? 0.5f : 3.3f);
        seen.push_back(view.Data()->number);
    }
    EXPECT_THAT(seen, ElementsAre(0, 1, 2, 0));
    EXPECT_TRUE(group.Enabled());

    const int settings = view.settings;
    screen.TriggerOnDataChanged();
    EXPECT_EQ(view.settings, settings + 1) << "the same record, without a fade";
    EXPECT_EQ(group.Alpha(), 1);
    switcher.records.clear();
    // With no records left, the content fades out within the time that runs below.
    screen.TriggerOnDataChanged();
    world.Run(0.2f);
    EXPECT_EQ(group.Alpha(), 0);
    screen.SetActive(false);
    EXPECT_FALSE(view.CanvasEnabled());
}

struct ScrollAddOnsTest : ListFixture {};

TEST_F(ScrollAddOnsTest, FastCanvasesLeaveTheirPixels) {
    ScrollOptimizerSettings settings;
    SetField(settings, "_switchPixelPerfectThreshold", 200.0f);
    WakeList(false);
    list.SetData(Entries(20, 100));
    auto& optimizer = MakeWidget<ScrollRectOptimizer>();
    SetField(optimizer, "_scroll", static_cast<Engine::ScrollRect*>(&scroll));
    SetField(optimizer, "_scrollOptimizerSettings", &settings);
    Wake(optimizer);
    const auto* canvas = ViewOf(1).GetComponent<Engine::Canvas>();
    // Above the threshold of 200 the canvas is set free, and at 150 it is bound again. A speed of
    // 0 changes nothing, so it gives true after 250 and false after 150.
    for (const auto& [speed, isFree] : {std::pair(250.0f, true), {0.0f, true}, {150.0f, false}, {0.0f, false}}) {
        scroll.velocity = {0, speed};
        optimizer.Update();
        EXPECT_EQ(canvas->overridePixelPerfect, isFree) << speed;
    }
    // With the scroll rect off, the speed has to come from how far the content has moved. The
    // first update notes the place and the second sees the 100 in between.
    list.SetIsScrollRectEnabled(false);
    optimizer.Update();
    ScrollBy(100);
    optimizer.Update();
    EXPECT_TRUE(canvas->overridePixelPerfect);
}

TEST(ScreenAdjusterTest, CoversTheInterface) {
    TestWorld world;
    auto& manager = MakeWidget<Game::UIManager>();
    auto& uiRoot = *manager.GetComponent<Engine::RectTransform>();
    SetField(manager, "_uiRoot", &uiRoot);
    Wake(manager);
    auto& screen = Wake(MakeWidget<AbstractScreenViewTestRoot>());
    auto& adjuster = MakeWidget<ScrollRectScreenAdjuster>(&screen);
    auto& rectangle = *adjuster.GetComponent<Engine::RectTransform>();
    rectangle.SetSizeDelta({200, 100});
    SetField(adjuster, "_rectTransform", &rectangle);
    Wake(adjuster);
    // The rectangle keeps its shape of 200 by 100 and grows until it covers both sides. For 1000
    // by 400 the width needs a factor of 5 and the height 4, so 5 gives 1000 by 500. For 600 by
    // 400 the height decides with 4.
    for (const auto& [root, size] : {std::pair(Vector2{1000, 400}, Vector2{1000, 500}), {{600, 400}, {800, 400}}}) {
        uiRoot.SetSizeDelta(root);
        screen.SetActive(true);
        EXPECT_EQ(rectangle.Size(), size);
        // Switched off again, so that the next round is a new activation, which is when the size
        // is adjusted.
        screen.SetActive(false);
    }
}

} // namespace
