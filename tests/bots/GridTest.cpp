/*
 * Checks the grid on which bots find their way, on small levels built of boxes. A test places its
 * still boxes first and then calls MakeGrid. Later changes reach the grid through UpdateGrid, and
 * a new obstacle through ProcessChangesInLevelStructure before it. Walk strings the single
 * waypoints of Path together to a whole way, which the tests judge by its length, its points or
 * its being empty. The last test bakes the grid of a shipped level again and compares the two.
 */
#include "bots/Grid.h"

#include "engine/TestWorld.h"
#include "engine/assets/ContentReader.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "engine/scene/Scene.h"

#include <gtest/gtest.h>

#include <algorithm>

using namespace Engine;
using Game::TeamId;
using Game::AI::Grid;
using Mode = Grid::SearchMode;

namespace {

// A square floor of 10 by 10 nodes, 1.5 m each, around the origin.
struct GridTest : testing::Test {
    // One metre thick with its centre at -0.5, so the top of the floor lies at height 0, where the
    // nodes are expected.
    GridTest() { Box({0, -0.5f, 0}, {15, 1, 15}); }

    BoxCollider& Box(const Vector3& center, const Vector3& size) {
        SceneObject& object = SceneObject::Create("Box");
        object.GetTransform().SetPosition(center);
        object.GetTransform().SetLocalScale(size);
        return object.AddComponent<BoxCollider>();
    }

    Grid& MakeGrid() {
        SceneObject& object = SceneObject::Create("Grid");
        SceneObject& start = SceneObject::Create("Start");
        // The middle of the corner node: the floor begins at -7.5 and half a node is 0.75.
        start.GetTransform().SetPosition({-6.75f, 0, -6.75f});
        auto& grid = object.AddComponent<Grid>();
        ContentReader reader("grid");
        // Fills the fields as content would. "@Start" is only a reference until ResolveReferences,
        // which here gets the same object for any name. Both come before the grid's first step of
        // the world.
        reader.ReadFields(Json::Parse(R"({"_xSize": 15, "_zSize": 15, "_traverseStarts": ["@Start"]})"),
                          Grid::StaticType, &grid);
        reader.ResolveReferences([&](std::string_view) { return &start; });
        world.Step();
        return grid;
    }

    // Walks to the goal from waypoint to waypoint. Empty when there is no way.
    static std::vector<Vector3> Walk(Grid& grid, const Vector3& from, const Vector3& to, TeamId team = TeamId::NONE) {
        std::vector<Vector3> way;
        // Both modes also give a blocked node, so a walk may begin or end in one. Default would
        // move on to a free node nearby.
        Grid::Node* node = grid.FindNode(from, Mode::Precise);
        Grid::Node* goal = grid.FindNode(to, Mode::Any);
        Vector3 waypoint;
        // The limit ends a walk that goes in circles. The grid has 100 nodes, so a way that enters
        // none twice stays below it.
        while (node != goal && way.size() < 100 && grid.Path(node, goal, waypoint, team)) {
            way.push_back(waypoint);
            node = grid.FindNode(waypoint, Mode::Any);
        }
        // Also empty when both places share a node, so a test for a way needs places in different
        // ones.
        return node == goal ? way : std::vector<Vector3>();
    }

    // Takes from by value, because it moves along as the start of each stretch.
    static float Length(Vector3 from, const std::vector<Vector3>& way) {
        float length = 0;
        for (const Vector3& point : way) {
            length += Vector3::Distance(from, point);
            from = point;
        }
        return length;
    }

    TestWorld world;
};

TEST_F(GridTest, GoesStraightWhereItIsFreeAndAroundWalls) {
    const Vector3 left{-0.75f, 0, -3.75f}, right{-0.75f, 0, 3.75f};
    EXPECT_FLOAT_EQ(Length(left, Walk(MakeGrid(), left, right)), 7.5f);
    // Reaches from x = -7.5 to 3 on a floor that ends at 7.5, so a way that gets past must have a
    // point beyond 3.
    Box({-2.25f, 1.5f, 0}, {10.5f, 3, 0.5f}); // open towards high x only
    Grid& grid = MakeGrid();
    const std::vector<Vector3> way = Walk(grid, left, right);
    EXPECT_TRUE(std::ranges::any_of(way, [](const Vector3& point) { return point.x > 3; }));
    // Starts with a value that is neither result, so the checks show that Path writes the waypoint
    // in both cases, even when it fails.
    Vector3 waypoint{1, 1, 1};
    Grid::Node* node = grid.FindNode(left, Mode::Default);
    EXPECT_TRUE(grid.Path(node, node, waypoint, TeamId::NONE));
    EXPECT_EQ(waypoint, node->position);
    EXPECT_FALSE(grid.Path(node, nullptr, waypoint, TeamId::NONE));
    EXPECT_EQ(waypoint, Vector3());
}

TEST_F(GridTest, LeadsFromTheEdgeOfASquareAroundACornerOverItsMiddle) {
    Box({0.15f, 1, 0.1f}, {0.3f, 2, 0.8f});
    Grid& grid = MakeGrid();
    // The straight line between the two passes the corner of the box at (0, -0.3) by only some 5
    // cm. From the middle of the square the way runs along z = -0.75, 45 cm from the box.
    const Vector3 edge{-0.5f, 0, -0.1f}, next{0.75f, 0, -0.75f};
    const Grid::Node& square = *grid.FindNode(edge, Mode::Precise);
    EXPECT_EQ(grid.AroundCorner(edge, square, next), square.position);
    EXPECT_EQ(grid.AroundCorner(square.position, square, next), next);
}

TEST_F(GridTest, ClimbsLowStepsAndOnlyDropsFromHighOnes) {
    Box({-5.25f, 0.25f, 5.25f}, {4.5f, 0.5f, 4.5f}); // a low one
    Box({5.25f, 0.5f, 5.25f}, {4.5f, 1, 4.5f});      // beside it a high one, reached from the ramp's top
    // Top at 0.5, between the other two. From the floor to the high one it is thus two steps of
    // 0.5, while the direct edge is 1 m high.
    Box({0, 0.25f, 5.25f}, {6, 0.5f, 4.5f});
    Grid& grid = MakeGrid();
    const Vector3 floor{0.75f, 0, -5}, low{-5.25f, 0.5f, 5.25f}, high{5.25f, 1, 5.25f};
    EXPECT_FALSE(Walk(grid, floor, low).empty());
    const std::vector<Vector3> up = Walk(grid, Vector3(5.25f, 0, 0.75f), high);
    ASSERT_FALSE(up.empty());
    const std::vector<Vector3> down = Walk(grid, high, Vector3(5.25f, 0, 0.75f));
    // The start lies right in front of the high box. Down leads straight over its edge, up has to
    // go round by the middle box.
    EXPECT_LT(down.size(), up.size());
}

TEST_F(GridTest, FindsTheNodeAroundAPositionOrTheNearestFreeOne) {
    BoxCollider& crate = Box({0.75f, 0.5f, 0.75f}, {1.2f, 1, 1.2f});
    crate.GetSceneObject().AddComponent<Game::AI::Carve>();
    // Has to come before MakeGrid. The node under the crate then exists in the grid and is only
    // blocked by UpdateGrid, which the lookups below rely on.
    crate.GetSceneObject().SetLayer(1); // no part of the still level
    Grid& grid = MakeGrid();
    grid.UpdateGrid();
    const auto find = [&](const Vector3& position, Mode mode) {
        return grid.FindNode(position, mode)->position;
    };
    EXPECT_EQ(find({0, 0, -3}, Mode::Default), (Vector3{-0.75f, 0, -3.75f})) << "first of four on a corner";
    EXPECT_EQ(find({1.2f, 0, 0.75f}, Mode::Any), (Vector3{0.75f, 0, 0.75f}));
    EXPECT_EQ(find({1.2f, 0, 0.75f}, Mode::Precise), (Vector3{0.75f, 0, 0.75f})) << "blocked, yet it stands there";
    // The next free middle is 1.05 m away, the others more than 1.5 m.
    EXPECT_EQ(find({1.2f, 0, 0.75f}, Mode::Default), (Vector3{2.25f, 0, 0.75f}));
    // The place is drawn back to the last column, whose middle is 6.75, while z is looked up as
    // usual.
    EXPECT_EQ(find({50, 0, 0.7f}, Mode::Default), (Vector3{6.75f, 0, 0.75f})) << "off the grid";
}

TEST_F(GridTest, WaysLeadOutOfWhatIsBlockedButNotIn) {
    Grid& grid = MakeGrid();
    BoxCollider& crate = Box({0, 0.5f, 0}, {4, 1, 4});
    crate.GetSceneObject().AddComponent<Game::AI::Carve>();
    // The crate came after the grid was made, so the grid has to learn of it before UpdateGrid can
    // block its nodes. After the crate is destroyed below, a step of the world and UpdateGrid are
    // enough.
    grid.ProcessChangesInLevelStructure();
    grid.UpdateGrid();
    const Vector3 outside{-6, 0, -6}, inside{-0.75f, 0, -0.75f}, alsoInside{0.75f, 0, 0.75f};
    EXPECT_TRUE(Walk(grid, outside, inside).empty());
    EXPECT_FALSE(Walk(grid, inside, outside).empty());
    // Both ends are blocked, so nodes within the obstacle stay joined with each other.
    EXPECT_FALSE(Walk(grid, inside, alsoInside).empty());
    Destroy(&crate.GetSceneObject());
    world.Step();
    grid.UpdateGrid();
    EXPECT_FALSE(Walk(grid, outside, inside).empty());
}

// A wall that somebody has just put up in front of him.
TEST_F(GridTest, NobodyIsLedThroughAWallThatRoseBesideHim) {
    Grid& grid = MakeGrid();
    BoxCollider& wall = Box({0.2f, 0.7f, 0}, {0.3f, 1.4f, 3});
    wall.GetSceneObject().AddComponent<Rigidbody>().isKinematic = true;
    wall.GetSceneObject().AddComponent<Game::AI::Carve>();
    grid.ProcessChangesInLevelStructure();
    for (const float turn : {0.0f, 30.0f, 45.0f}) {
        wall.GetTransform().SetRotation(Quaternion::Euler(0, turn, 0));
        world.Step();
        grid.UpdateGrid();
        // Measured from the middle of the wall, which is 0.3 m thick, so he stands 0.33 m from its
        // face.
        for (const float side : {-0.48f, 0.48f}) { // it pushes him a little
            const Vector3 across = wall.GetTransform().Right() * side, place = Vector3(0.2f, 0, 0) + across;
            const Grid::Node& free = *grid.FindNode(place, Mode::Default);
            const Vector3 way = grid.AroundCorner(place, free, free.position) - place;
            // A negative product points towards the wall. As across is 0.48 long, -0.1 allows
            // about 0.21 m that way, which does not reach the face.
            EXPECT_GT(Vector3::Dot(way, across), -0.1f) << turn << " " << side;
        }
    }
}

TEST_F(GridTest, CostlyZonesTurnAwayTheOtherTeamOnly) {
    Grid& grid = MakeGrid();
    // Covers x from -1.5 to 1.5 and z from -3.75 to 5.25, which leaves room to pass at both ends.
    // The grid is not told of it as an obstacle, so it only makes nodes dearer.
    BoxCollider& cloud = Box({0, 0.5f, 0.75f}, {3, 1, 9});
    grid.AddMultiplierZone(&cloud, 20, TeamId::GANG);
    grid.UpdateGrid();
    const Vector3 from{-6.75f, 0, 0.75f}, to{6.75f, 0, 0.75f};
    // The straight way from -6.75 to 6.75. Length measures metres and not costs, so only a detour
    // makes it longer.
    EXPECT_FLOAT_EQ(Length(from, Walk(grid, from, to, TeamId::GANG)), 13.5f);
    EXPECT_FLOAT_EQ(Length(from, Walk(grid, from, to)), 13.5f);
    // Two columns of nodes lie in the cloud. About 3 m at twenty times the cost is far more than
    // the way round.
    EXPECT_GT(Length(from, Walk(grid, from, to, TeamId::SWAT)), 15);
    grid.RemoveMultiplierZone(&cloud);
    grid.UpdateGrid();
    EXPECT_FLOAT_EQ(Length(from, Walk(grid, from, to, TeamId::SWAT)), 13.5f);

    // Who belongs to neither side minds nothing, and nobody minds his.
    grid.AddMultiplierZone(&cloud, 20, TeamId::A);
    grid.UpdateGrid();
    for (const TeamId team : {TeamId::B, TeamId::ZOMBIE, TeamId::GANG, TeamId::SWAT})
        EXPECT_FLOAT_EQ(Length(from, Walk(grid, from, to, team)), 13.5f);
}

TEST_F(GridTest, RandomNodesKeepToTheBandAndTheRadius) {
    Grid& grid = MakeGrid();
    EXPECT_EQ(grid.RandomNode(Grid::NodePositionType::Left), nullptr) << "the centre band covers this floor";
    const Vector3 corner{6.75f, 0, 6.75f};
    for (int i = 0; i < 50; ++i) {
        const Grid::Node* node = grid.RandomNodeInRadius(Grid::NodePositionType::Center, corner, 2, 4);
        ASSERT_TRUE(node);
        const float distance = Vector3::Distance(node->position, corner);
        EXPECT_TRUE(distance >= 2 && distance <= 4) << distance;
    }
    // Within 0.1 m there is only the node at the corner itself, at distance 0, so the lower bound
    // counts as inside.
    EXPECT_EQ(grid.RandomNodeInRadius(Grid::NodePositionType::Any, corner, 0, 0.1f)->position, corner);
}

// When this fails, the level has changed: run bake_grid.
TEST(ShippedGridTest, FitsItsLevel) {
    TestWorld world;
    const auto load = Scenes::Load("Yard");
    while (!load->IsDone())
        world.Step();
    auto* grid = Scenes::FindObject<Grid>();
    ASSERT_TRUE(grid);
    // Must be a copy, since Bake replaces the nodes.
    const std::vector<Grid::Node> shipped = grid->Nodes();
    grid->Bake();
    ASSERT_EQ(shipped.size(), grid->Nodes().size());
    for (std::size_t i = 0; i < shipped.size(); ++i) {
        const Grid::Node &node = shipped[i], &fresh = grid->Nodes()[i];
        ASSERT_EQ(node.isActive, fresh.isActive) << node.position.ToString();
        ASSERT_LT(Vector3::Distance(node.position, fresh.position), 0.01f);
        // Compares only which nodes the edges lead to, and in which order. Nodes that are not
        // active are compared by place alone.
        if (node.isActive)
            ASSERT_TRUE(std::ranges::equal(node.edges, fresh.edges, {}, &Grid::Edge::nodeIndex, &Grid::Edge::nodeIndex))
                << node.position.ToString();
    }
}

} // namespace
