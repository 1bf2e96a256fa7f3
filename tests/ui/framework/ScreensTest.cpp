/*
 * Drives the UIManager through screen changes, ways back, tabs and list details, and checks what
 * is open, what is reported and when the manager is busy. Pages write their Enable, Disable and
 * data calls into one shared string, which the fixture clears once its three pages are made. Time
 * passes only through world.Run, so tests stop halfway through a fade by running less than it
 * takes. Extra screens and tabs are added before Start, which sets up the screens.
 */
#include "account/Account.h"
#include "core/startup/LaunchConfig.h"
#include "core/startup/LaunchParams.h"
#include "guide/NavigationGraph.h"
#include "meta/TestMetaConnection.h"
#include "ui/framework/Interface.h"
#include "ui/framework/ListScreenTab.h"
#include "ui/widgets/controls/CustomToggle.h"

#include <gmock/gmock.h>

using namespace Game;
using namespace Game::UI;
using Id = Data::UINavigationNodeId;
using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

std::string calls;

struct Page : AbstractScreen {
    // Entries read like "optionsScreen.Enable0 ", with a space after each. The name is the field
    // name that AddScreen gave the object.
    void Note(std::string_view call) const { calls += GetSceneObject().name + "." + std::string(call) + " "; }
    void Enable(const EnableSate& state) override {
        AbstractScreen::Enable(state);
        // The number is the tab index asked for, and an "r" follows when the screen is returned
        // to.
        Note("Enable" + std::to_string(state.tabIndex) + (state.isReturn ? "r" : ""));
    }
    void Disable() override {
        AbstractScreen::Disable();
        Note("Disable");
    }
    void OnDataChanged() override { Note("Data"); }
};

struct Tab : AbstractScreenTab {};

// Two entries, of which the first has details.
struct Shelf : ListScreenTab {
    std::vector<ScrollRecord> GetItemsData() override { return ScrollRecord::ListOf(std::vector{1, 2}); }
    std::vector<ScrollRecord> GetActiveItemData(const ScrollRecord& item) override {
        // Decides by the value of the entry, not its index: index 0 holds 1 and has three details,
        // index 1 holds 2 and has none.
        return *item.As<int>() == 1 ? ScrollRecord::ListOf(std::vector{10, 11, 12}) : std::vector<ScrollRecord>();
    }
    void Enable(const EnableSate& state) override {
        ListScreenTab::Enable(state);
        // Kept so that a test can see what the manager passed in when the tab was opened.
        last = state;
    }
    using ListScreenTab::OnActiveItemClick;
    using ListScreenTab::OnItemClick;
    EnableSate last;
};

struct ScreensTest : testing::Test, TestInterface {
    ScreensTest() { calls.clear(); }

    // Changes without waiting for the cover, so the result can be checked on the next line.
    void Open(Page& page, int tab = 0) { manager.ChangeScreen(UIManager::State(&page, tab), {.immediately = true}); }
    // Tabs get their index from the order of these calls, as each is appended to the page's list.
    // The toggle is woken and handed over before the tab itself wakes.
    template <class T = Tab>
    T& AddTab(Page& page, int node) {
        AddNode(node, Engine::ConfigAsset::Create<TabData>());
        T& tab = MakeWidget<T>(&page);
        tab.GetSceneObject().template AddComponent<Engine::Canvas>();
        SetField(tab, "_navigationNodeId", Id(node));
        auto& toggle = MakeWidget<CustomToggle>(&page);
        toggle.GetSceneObject().AddComponent<Engine::Button>();
        SetField(tab, "_toggle", &Wake(toggle));
        // The field's place is counted from the Reflected base, hence the cast of the page before
        // its address is used.
        const Engine::Field* tabs = page.GetType().FindField("_tabs");
        static_cast<std::vector<AbstractScreenTab*>*>(tabs->In(static_cast<Engine::Reflected*>(&page)))
            ->push_back(&tab);
        return Wake(tab);
    }

    // These run after the TestInterface base is complete and before the constructor body, which
    // then clears whatever they noted.
    Page& start = AddScreen<Page>("startScreen", 100);
    Page& first = AddScreen<Page>("optionsScreen", 101);
    Page& second = AddScreen<Page>("creditsScreen", 102);
};

TEST_F(ScreensTest, ScreensChangeBehindTheCover) {
    Start();
    EXPECT_EQ(Screen(), "startScreen");
    std::string events;
    manager.OnScreenChangeStart.Add([&] { events += "start "; });
    manager.OnScreenFadeOut.Add([&] { events += "out "; });
    manager.OnScreenChangeEnd.Add([&] { events += "end "; });
    calls.clear();
    manager.ChangeScreen(UIManager::State(&first));
    EXPECT_TRUE(manager.IsBusy());
    EXPECT_EQ(Screen(), "startScreen") << "still seen below the cover";
    // One fade of 0.1 seconds is over by now and the second is not: the screens have been swapped,
    // the old one closed before the new one opened, yet the manager is still busy.
    world.Run(0.13);
    EXPECT_EQ(calls, "startScreen.Disable optionsScreen.Enable0 ");
    EXPECT_TRUE(manager.IsBusy());
    world.Run(0.13);
    EXPECT_FALSE(manager.IsBusy());
    EXPECT_EQ(events, "start out end ");

    // This change is still fading when the next line replaces it, so creditsScreen never opens and
    // optionsScreen remains the previous one. The run afterwards shows that the dropped change
    // does not come through late.
    manager.ChangeScreen(UIManager::State(&second));
    Open(start);
    EXPECT_FALSE(manager.IsBusy()) << "takes the place of the other change, and is over at once";
    EXPECT_EQ(manager.PrevScreenName(), "optionsScreen");
    world.Run(0.3);
    EXPECT_EQ(Screen(), "startScreen");
}

TEST_F(ScreensTest, TheWayBackLeadsThroughEachScreenOnce) {
    Page& kit = AddScreen<Page>("kitOpeningScreen", 103);
    Start();
    // The second visit to first in a row adds no step. The way back from the last page is
    // therefore creditsScreen, optionsScreen, startScreen, and there it ends.
    for (Page* page : {&first, &first, &second, &kit, &first})
        Open(*page);
    const auto back = [&] {
        manager.ActivatePreviousScreen(false, false, true);
        return Screen();
    };
    EXPECT_EQ(back(), "creditsScreen") << "nobody goes back to an open kit";
    EXPECT_EQ(back(), "optionsScreen");
    EXPECT_EQ(back(), "startScreen");
    EXPECT_EQ(back(), "startScreen");
    Open(first);
    // Going home this way empties the history: optionsScreen was open just before, but going back
    // stays on startScreen.
    manager.ActivateStartScreen();
    world.Run(0.4);
    EXPECT_EQ(back(), "startScreen") << "forgotten there";
}

TEST_F(ScreensTest, TheWayBackLeavesOutWhatNeedsTheServerOnceTheLineIsLost) {
    // The loss is a switch, so the online screen can be opened while the line still holds and be
    // passed over afterwards.
    struct Connection : TestMetaConnection {
        bool IsUseless() const override { return isLost; }
        bool isLost = false;
    };
    LaunchParams::Init(Engine::ConfigAsset::Create<LaunchParamsData>());
    auto& connection = Engine::SceneObject::Create("Connection").AddComponent<Connection>();
    Page& online = AddScreen<Page>("friendsScreen", 105, R"({ "_onlineOnly": true })");
    Start();
    Open(online);
    Open(first);
    connection.isLost = true;
    // From optionsScreen the step before is friendsScreen, which is online only, so the way leads
    // straight to startScreen and no dialog appears.
    manager.ActivatePreviousScreen(false, false, true);
    EXPECT_FALSE(dialog->IsVisible());
    EXPECT_EQ(Screen(), "startScreen");
}

TEST_F(ScreensTest, TogglesSwitchBetweenTabs) {
    Tab &a = AddTab(first, 110), &b = AddTab(first, 111);
    Start();
    Open(first, 1);
    EXPECT_TRUE(b.Enabled() && !a.Enabled() && b.Toggle()->IsOn());
    EXPECT_EQ(NavigationGraph::CurrentState().NavigationNodeId, Id(111));

    a.Toggle()->SetIsOn(true);
    EXPECT_TRUE(a.Enabled() && !b.Enabled() && !b.Toggle()->IsOn());
    EXPECT_EQ(NavigationGraph::CurrentState().NavigationNodeId, Id(110));
    EXPECT_EQ(first.GetTabIndex<Tab>(), 0);

    // An index out of range is reported and leaves the open tab as it was.
    first.ToggleTab(5);
    EXPECT_TRUE(a.Enabled());
    EXPECT_THAT(world.Errors(), ElementsAre("optionsScreen, wrong tab index 5."));
    Open(start);
    EXPECT_FALSE(a.Enabled());
    manager.ActivatePreviousScreen(false, false, true);
    // Opening a screen with a bad index differs from toggling to one: the screen does open, on tab
    // 0.
    Open(first, 7);
    EXPECT_EQ(first.CurrentTabIndex(), 0);
    EXPECT_THAT(world.Errors(), Contains("Tryed to call undefined tab"));
}

TEST_F(ScreensTest, WhatWasOpenInATabComesBackWithTheScreen) {
    auto& shelf = AddTab<Shelf>(first, 114);
    SetField(shelf, "_itemDataShowTime", 0.1f);
    Start();
    Open(first);
    shelf.OnItemClick(1);
    EXPECT_FALSE(manager.IsBusy()) << "it has no details";
    shelf.OnItemClick(0);
    EXPECT_TRUE(manager.IsBusy());
    // Comes while the details of entry 0 are still opening for 0.1 seconds, so it is ignored and
    // the last used index stays 0.
    shelf.OnItemClick(1);
    world.Run(0.3);
    EXPECT_FALSE(manager.IsBusy());
    EXPECT_EQ(shelf.LastUsedItemIndex(), 0) << "a press meanwhile counts for nothing";
    shelf.OnActiveItemClick(2);

    Open(second);
    EXPECT_FALSE(shelf.IsLastUsedItemWasActive());
    manager.ActivatePreviousScreen(false, true, true);
    EXPECT_TRUE(shelf.last.isReturn && shelf.last.showActiveItem);
    // Both ids are indexes, not values: entry 0 is the one holding 1, and detail 2 is the third,
    // holding 12.
    EXPECT_EQ(shelf.last.dataId, 0);
    EXPECT_EQ(shelf.last.activeDataId, 2);
}

TEST_F(ScreensTest, DetailsThatWereOpeningWhenTheirTabClosedStayClosed) {
    auto& shelf = AddTab<Shelf>(first, 114);
    SetField(shelf, "_itemDataShowTime", 0.1f);
    bool isShown = false;
    shelf.OnItemShowed.Add([&] { isShown = true; });
    Start();
    Open(first);
    shelf.OnItemClick(0);
    // Half of the 0.1 seconds the details need, so the tab closes in the middle of their opening.
    world.Run(0.05);
    Open(second);
    Open(first);
    world.Run(0.5);
    EXPECT_FALSE(isShown || shelf.IsLastUsedItemWasActive() || manager.IsBusy());
    // The broken-off opening leaves nothing stuck behind: the same entry can be opened again.
    shelf.OnItemClick(0);
    world.Run(0.3);
    EXPECT_TRUE(isShown);
}

TEST_F(ScreensTest, PlacesAreOpenedWhenThePlayerMayGoThere) {
    AddScreen<Page>("questsScreen", 104, R"({ "_underConstruction": true })");
    AddTab(second, 112);
    AddTab(second, 113);
    Start();
    // A screen under construction brings up the dialog. It is hidden again before the next steps.
    manager.ActivateUINode(Id(104));
    EXPECT_TRUE(dialog->IsVisible());
    dialog->Hide(true);
    manager.ActivateUINode(Id(999));
    EXPECT_THAT(world.Errors(), ElementsAre("Screen NONE id: 999 not found!"));
    EXPECT_FALSE(manager.IsBusy());

    // Node 113 belongs to the second tab of creditsScreen, so going there opens the screen and
    // picks tab 1. The wish for 101 is dropped, not queued.
    manager.ActivateUINode(Id(113));
    manager.ActivateUINode(Id(101));
    world.Run(0.4);
    EXPECT_EQ(Screen(), "creditsScreen") << "the second wish came while it was busy";
    EXPECT_EQ(second.CurrentTabIndex(), 1);
}

TEST_F(ScreensTest, OnlyTheScreenThatIsSeenHearsOfTheAccount) {
    Start();
    // Drops the note that startScreen left when it opened, so the string holds just what the
    // account change causes. The other two pages are set up as well but closed, and stay silent.
    calls.clear();
    Account::OnChanged().Raise();
    EXPECT_EQ(calls, "startScreen.Data ");
}

} // namespace
