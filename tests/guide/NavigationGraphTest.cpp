/*
 * Checks the graph of screens: which state a move leaves behind, and which nodes are painted
 * because they lie on the way to an alert. The tests add transitions, move with Go and read the
 * result from the static functions of NavigationGraph. Ways have a direction, so a node that can
 * be reached may offer no way back.
 */
#include "guide/NavigationGraph.h"

#include "content/ReadRecord.h"
#include "engine/TestWorld.h"

#include <gmock/gmock.h>

using namespace Game;
using UI::NavigationGraph;
using Id = Data::UINavigationNodeId;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Home is 1.
struct NavigationGraphTest : testing::Test {
    void Go(int id, bool isReturn = false) { NavigationGraph::TransitTo(Id(id), false, isReturn); }
    static bool IsBackShown() {
        return NavigationGraph::CurrentState().TransitionProperties.backButtonStatus == EnableStatus::Enabled;
    }
    TestWorld world;
};

// Only the way from 1 to 12 sets the back button; the one from 12 to 13 says nothing and keeps it.
// Returning to 12 restores the state it had, with 1 before it. A return to 77, which was never
// visited, finds no state to restore, so the button is off.
TEST_F(NavigationGraphTest, WhatAWayChangesHoldsUntilTheNextChange) {
    NavigationGraph::AddTransition(Read<TransitionData>(
        R"({ "node": 1, "overrideUIElements": true, "transitionProperties": { "backButtonStatus": "Enabled" },
             "children": [{ "nodeId": 12 }] })"));
    NavigationGraph::AddTransition(Id(12), Id(13));
    Go(1);
    EXPECT_FALSE(IsBackShown());
    Go(12);
    EXPECT_TRUE(IsBackShown());
    Go(13);
    EXPECT_TRUE(IsBackShown()) << "as before";
    Go(12, true);
    EXPECT_TRUE(IsBackShown());
    EXPECT_EQ(NavigationGraph::PrevState()->NavigationNodeId, Id(1));
    Go(77, true);
    EXPECT_FALSE(IsBackShown()) << "nobody was there before";
    Go(13);
    Go(1, true);
    EXPECT_EQ(NavigationGraph::PrevState(), nullptr);
}

// From 10 the alert at 13 is two steps away by 12 and three by 11, so 12 and 13 are painted and 11
// is not. Node 14 has an alert too, but its way blocks alerts. Once the player stands at 12, only
// 13 is left.
TEST_F(NavigationGraphTest, TheShortestWayToNewsIsMarked) {
    // Between 10, 11 and 12 in all directions; 12 leads on to 13, behind which nobody looks.
    NavigationGraph::AddTransition(Read<TransitionData>(
        R"({ "node": 99, "twoWayTransition": true, "children": [{ "nodeId": 10 }, { "nodeId": 11 }, { "nodeId": 12 }] })"));
    NavigationGraph::AddTransition(Read<TransitionData>(
        R"({ "node": 12, "children": [{ "nodeId": 13 }, { "nodeId": 14, "blockAlerts": true }] })"));
    std::vector<Id> told;
    NavigationGraph::OnChanged().Add([&](Id id) { told.push_back(id); });
    Go(10);
    NavigationGraph::UpdatePathsToAlerts({Id(13), Id(14)});
    const auto painted = [] {
        std::vector<int> ids;
        for (const int id : {10, 11, 12, 13, 14})
            if (NavigationGraph::IsPainted(Id(id)))
                ids.push_back(id);
        return ids;
    };
    EXPECT_THAT(painted(), ElementsAre(12, 13));
    Go(12);
    EXPECT_THAT(painted(), ElementsAre(13));
    NavigationGraph::UpdatePathsToAlerts({});
    EXPECT_THAT(painted(), IsEmpty());
    // Listeners hear the current node after each move and also after each update of the alerts,
    // which is why 10 and 12 both come twice.
    EXPECT_THAT(told, ElementsAre(Id(10), Id(10), Id(12), Id(12)));
    EXPECT_THAT(NavigationGraph::FindPath(Id(13), Id(10)), IsEmpty());

    EXPECT_THAT(world.Errors(), IsEmpty());
    // A way from a node to itself is reported as an error, and the text is compared as a whole.
    // The check before it makes sure that no earlier error is mixed in.
    NavigationGraph::AddTransition(Id(2), Id(2));
    EXPECT_THAT(world.Errors(), ElementsAre("Try to add anvigation transition to self: GameScreen(2)->GameScreen(2)"));
}

// Node 11 is reached directly from 10, node 12 only by the menu's node. Both are painted, but only
// 12 may count as lying behind the menu.
TEST_F(NavigationGraphTest, TheSideMenuKnowsWhichWaysLeadThroughIt) {
    const Id menu = UINavigationConfig::Instance().BurgerMenuNode();
    for (const Id next : {menu, Id(11)})
        NavigationGraph::AddTransition(Id(10), next);
    NavigationGraph::AddTransition(menu, Id(12));
    Go(10);
    NavigationGraph::UpdatePathsToAlerts({Id(11), Id(12)});
    EXPECT_TRUE(NavigationGraph::IsPainted(Id(11)));
    EXPECT_FALSE(NavigationGraph::IsPaintedThroughMenu(Id(11)));
    EXPECT_TRUE(NavigationGraph::IsPaintedThroughMenu(Id(12)));
}

// Both ways take two steps, and the one by 11 was added first, so only the priority can decide for
// 12. The path leaves out the start and includes the target.
TEST_F(NavigationGraphTest, OfEquallyShortWaysThePreferredOneIsTaken) {
    NavigationGraph::AddTransition(Id(10), Id(11));
    NavigationGraph::AddPriorityTransition(Id(10), Id(12));
    for (const int middle : {11, 12})
        NavigationGraph::AddTransition(Id(middle), Id(13));
    EXPECT_THAT(NavigationGraph::FindPath(Id(10), Id(13)), ElementsAre(Id(12), Id(13)));
}

} // namespace
