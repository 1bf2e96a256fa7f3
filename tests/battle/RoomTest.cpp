/*
 * Tests the search for a free place to stand and what characters do when something leaves them no
 * room. Room is first asked directly in an empty world of a few blocks, where the expected places
 * follow from the blocks' faces. The fixture then puts one character on a floor of its own, far
 * from the level, and presses, topples or walks him against blocks. Positions are compared after
 * physics has run, mostly to see that he ended on the right side of an obstacle. A separate test
 * rides a real lift of another level.
 */
#include "battle/Room.h"
#include "battle/ColliderTags.h"
#include "battle/StillMatch.h"
#include "battle/props/SceneAnimations.h"
#include "characters/EmotionsLogic.h"
#include "characters/FallLogic.h"
#include "characters/PhysicsBasedCharacterController.h"
#include "characters/visual/CharacterRagdoll.h"
#include "characters/visual/VisualLogic.h"
#include "engine/TestWorld.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"

using namespace Game;
using Engine::Vector3;

namespace {

// The position is the middle of the block, so a floor 1 high at y = -0.5 has its top at 0. Without
// a Rigidbody added by the caller it counts as still ground.
Engine::SceneObject& MakeBlock(const Vector3& middle, const Vector3& size, int layer = 0) {
    Engine::SceneObject& block = Engine::SceneObject::Create("Block");
    block.SetLayer(layer);
    block.GetTransform().SetPosition(middle);
    block.AddComponent<Engine::BoxCollider>().SetSize(size);
    return block;
}

// ASSERT leaves only this helper when there is no place, which keeps the empty value from being
// read below.
void ExpectNear(const std::optional<Vector3>& place, const Vector3& expected, const char* what) {
    ASSERT_TRUE(place) << what;
    EXPECT_LT(Vector3::Distance(*place, expected), 0.06f)
        << what << ": " << place->x << " " << place->y << " " << place->z;
}

} // namespace

// A lane between two walls, with a hole in its floor behind them.
TEST(RoomTest, IsWhereTheBodyFitsAndNothingStandsBetween) {
    const TestWorld world;
    MakeBlock({0, -0.5f, 0}, {20, 1, 20});
    MakeBlock({2, 1.5f, 0}, {0.2f, 3, 20});
    // This wall is on another layer than the first one. It stands for the edge of the level, which
    // holds even those who pass walls.
    MakeBlock({-2, 1.5f, 0}, {0.2f, 3, 20}, 12);
    const Vector3 here;
    Room person = Room::OfPerson();
    ExpectNear(person.Find(here, {1, 0, 0}), {1, 0, 0}, "ahead");
    // The first place touches the wall, whose faces are at 1.9 and 2.1, so the second one is
    // taken.
    ExpectNear(person.Find(here, std::array{Vector3{2.2f, 0, 0}, Vector3{-1, 0, 0}}), {-1, 0, 0}, "on the other side");
    // The place found is 2.6 - 3 x 0.5 = 1.1. At 1.6 he would be only 0.3 from the wall's face at
    // 1.9.
    ExpectNear(person.Find(here, {2.6f, 0, 0}), {1.1f, 0, 0}, "not behind the wall, but as near as it gets");
    person.passesWalls = true;
    ExpectNear(person.Find(here, {2.6f, 0, 0}), {2.6f, 0, 0}, "behind it, for who passes walls");
    ExpectNear(person.Find(here, {-3, 0, 0}), {-1.5f, 0, 0}, "but not out of the level");
    EXPECT_FALSE(Room::OfPerson().Find({0, 10, 0}, {1, 10, 0})) << "There is no ground";
    // Its underside is at 1.5 - 0.1 = 1.4, too low for a person but far above something 0.2 high.
    MakeBlock({0, 1.5f, 0}, {3.9f, 0.2f, 20});
    EXPECT_FALSE(Room::OfPerson().Find(here, {1, 0, 0})) << "The ceiling is too low";
    ExpectNear(Room::Upright(0.2f, 0.2f).Find(here, {1, 0, 0}), {1, 0, 0}, "A mine fits below it");
}

TEST(RoomTest, WhatMovesOffIsNoGroundForWhatStays) {
    const TestWorld world;
    MakeBlock({0, -0.5f, 0}, {20, 1, 20});
    Engine::SceneObject& car = MakeBlock({2, 0.2f, 0}, {1, 0.4f, 1});
    // A body that can be moved makes this block unfit as still ground, even though it rests now.
    car.AddComponent<Engine::Rigidbody>().isKinematic = true;
    Room thing = Room::Upright(0.2f, 0.2f);
    // The top of the car is at 0.2 + 0.2 = 0.4. Its side begins at x = 1.5, so the place before it
    // is found at 1.
    ExpectNear(thing.Find({}, {2, 0, 0}), {2, 0.4f, 0}, "on top");
    thing.needsStillGround = true;
    ExpectNear(thing.Find({}, {2, 0, 0}), {1, 0, 0}, "before it");
}

namespace {

struct ElbowRoomTest : StillMatch {
    // The middle is far outside the level, so nothing but the blocks made here can touch him. The
    // half second lets him settle on his new floor.
    ElbowRoomTest() : StillMatch("Yard"), person(*others[0]) {
        MakeBlock(middle + Vector3(0, -0.5f, 0), {20, 1, 20});
        person.GetTransform().SetPosition(middle);
        Run(0.5);
    }
    // A slab comes down on him, until the end or until he has moved so far.
    void Lower(float farthest = 100) {
        // The slab is kinematic and moved by MovePosition, so it pushes what is below it and is
        // not stopped by it. It comes down 0.015 in each physics step and ends almost on the
        // floor.
        auto& lift = MakeBlock(middle + Vector3(0, 2.4f, 0), {2, 0.2f, 2}).AddComponent<Engine::Rigidbody>();
        lift.isKinematic = true;
        for (float height = 2.4f; height > 0.1f && Vector3::Distance(person.WorldPosition(), middle) < farthest;
             height -= 0.015f) {
            lift.MovePosition(middle + Vector3(0, height, 0));
            Run(Engine::World::FixedDeltaTime);
            // The extremes are noted at every step, because a short jump through the floor or onto
            // the slab would not show at the end.
            lowest = std::min(lowest, person.WorldPosition().y);
            highest = std::max(highest, person.WorldPosition().y);
        }
    }

    const Vector3 middle{500, 0, 0};
    Character& person;
    float lowest = 0, highest = 0;
};

} // namespace

TEST_F(ElbowRoomTest, WhoStandsBelowALiftSlidesAsideWhateverHeDoes) {
    constexpr int shuffle = 6;
    person.GetComponent<CharacterLogic::EmotionsLogic>()->TryStart(Data::HeroEmotionId(shuffle));
    const int health = person.Health()->GetValue();
    Lower();
    Run(0.5);
    EXPECT_TRUE(person.CurrentControllable()) << "he dances on";
    // The slab reaches 1 to each side, so beyond 1.3 his body is clear of it as well.
    EXPECT_GT(Vector3::Distance(person.WorldPosition(), middle), 1.3f);
    EXPECT_NEAR(person.WorldPosition().y, 0, 0.1f);
    EXPECT_GT(lowest, -0.4f);
    EXPECT_LT(highest, 0.4f);
    EXPECT_EQ(person.Health()->GetValue(), health);
}

TEST(RoomTest, ALiftTakesAlongWhatIsOnIt) {
    // The match is built by hand inside a plain TEST. The empty TestBody is needed because the
    // base is an abstract test class.
    struct Terminal : StillMatch {
        Terminal() : StillMatch("Terminal") {}
        void TestBody() override {}
    } terminal;
    const Engine::Transform& lift =
        *Engine::Scenes::FindObject<LoopedAnimationSyncHelper>()->GetTransform().Find("Platform");
    const Engine::Transform& person = terminal.others[0]->GetTransform();
    // The flat thing lies 0.8 beside the middle of the platform, out of the way of the person who
    // stands there.
    Engine::SceneObject& flat = MakeBlock(lift.Position() + Vector3(0.8f, 0.3f, 0), {0.3f, 0.08f, 0.3f});
    flat.AddComponent<Engine::Rigidbody>();
    terminal.others[0]->GetTransform().SetPosition(lift.Position() + Vector3(0, 0.2f, 0));
    terminal.Run(1);
    // The surface is 0.12 above the platform's own position. The flat thing's middle is half its
    // height higher: 0.12 + 0.04 = 0.16.
    const auto isAbove = [&](const Engine::Transform& rider, float height) {
        EXPECT_NEAR(rider.Position().y - lift.Position().y, height, 0.06f) << lift.Position().y;
    };
    for (const float height : {2, 4, 3, 1}) { // up and down again
        // Waiting for the side to change works both ways, so each height is met whether the lift
        // is going up or down.
        const bool wasBelow = lift.Position().y < height;
        ASSERT_TRUE(terminal.match.RunUntil([&] { return (lift.Position().y < height) != wasBelow; }, 20));
        isAbove(person, 0.12f);
        isAbove(flat.GetTransform(), 0.16f);
    }
}

TEST_F(ElbowRoomTest, WithoutRoomItKillsHim) {
    // The inner faces stand at 1.2 - 0.15 = 1.05 on all four sides and the slab reaches to 1,
    // which leaves a gap of 0.05 to slip into.
    for (const float side : {-1.2f, 1.2f}) {
        MakeBlock(middle + Vector3(side, 5, 0), {0.3f, 10, 10});
        MakeBlock(middle + Vector3(0, 5, side), {10, 10, 0.3f});
    }
    Lower();
    EXPECT_TRUE(person.Health()->IsDead);
}

TEST_F(ElbowRoomTest, WhoIsTakenElsewhereMeanwhileStaysThere) {
    const Vector3 elsewhere = middle + Vector3(40, 0, 0);
    MakeBlock(elsewhere + Vector3(0, -0.5f, 0), {20, 1, 20});
    // Stops as soon as he has been pushed 0.3 aside, so he is taken away in the middle of being
    // moved. What was pushing him must not pull him back.
    Lower(0.3f);
    person.GetTransform().SetPosition(elsewhere);
    Run(0.5);
    EXPECT_LT(Vector3::Distance(person.WorldPosition(), elsewhere), 0.1f);
}

TEST_F(ElbowRoomTest, WhoIsKnockedIntoAWallGetsUpBeforeIt) {
    MakeBlock(middle + Vector3(3, 2, 0), {5, 4, 20});
    Run(0.1);
    for (const bool isTakenFar : {false, true}) {
        SCOPED_TRACE(isTakenFar);
        // The wall begins at x = 0.5, so this puts him inside it. Falling has to bring him out at
        // once, before any time has passed.
        person.GetTransform().SetPosition(middle + Vector3(0.8f, 0, 0));
        person.fallLogic->Fall({}, 0.5f);
        EXPECT_LT(Vector3::Distance(person.WorldPosition(), middle), 0.1f);
        CharacterRagdoll& ragdoll = *person.visual->Ragdoll();
        // In the second round the body is carried to 9.5, beyond the wall's far face at 5.5. There
        // is floor and room there, but he still has to get up on the side he came from.
        if (isTakenFar)
            ragdoll.Move(*ragdoll.Hips()->GetComponent<Engine::Rigidbody>(), middle + Vector3(9.5f, 0.5f, 0));
        Run(4);
        EXPECT_FALSE(person.fallLogic->IsFell());
        EXPECT_LT(person.WorldPosition().x, middle.x + 0.5f);
    }
}

TEST_F(ElbowRoomTest, WhoIsThrownOverALowWallGetsUpBehindIt) {
    MakeBlock(middle + Vector3(1.5f, 0.5f, 0), {0.4f, 1, 20});
    person.fallLogic->Fall({}, 1.2f);
    person.visual->Ragdoll()->SetBonesVelocity({7, 5, 0}, {});
    Run(4);
    EXPECT_FALSE(person.fallLogic->IsFell());
    // The wall is only 1 high, so the way over it is open and he may stay where he lands, unlike
    // behind the high wall above.
    EXPECT_GT(person.WorldPosition().x, middle.x + 4);
}

TEST_F(ElbowRoomTest, WhoIsKnockedOffARoofGetsUpBelowIt) {
    constexpr float roof = 3;
    MakeBlock(middle + Vector3(-3, roof / 2, 0), {6, roof, 10});
    person.GetTransform().SetPosition(middle + Vector3(-1, roof, 0));
    Run(0.5);
    person.fallLogic->Fall({}, 0.5f);
    CharacterRagdoll& ragdoll = *person.visual->Ragdoll();
    // The roof ends at the middle, so the hips are now just past its edge and below its top. He
    // must get up on the floor there and not go back to the roof.
    ragdoll.Move(*ragdoll.Hips()->GetComponent<Engine::Rigidbody>(), middle + Vector3(0.2f, 0.5f, 0));
    Run(4);
    EXPECT_FALSE(person.fallLogic->IsFell());
    EXPECT_GT(person.WorldPosition().x, middle.x);
    EXPECT_NEAR(person.WorldPosition().y, 0, 0.1f);
}

TEST_F(ElbowRoomTest, WhoIsPressedAgainstAGateStaysOnHisSide) {
    MakeBlock(middle + Vector3(0.6f, 1.3f, 0), {0.3f, 2.6f, 7}).AddComponent<Engine::Rigidbody>().isKinematic = true;
    auto& car = MakeBlock(middle + Vector3(-3, 0.8f, 0), {2, 1.4f, 2}).AddComponent<Engine::Rigidbody>();
    car.mass = 900;
    for (int i = 0; i < 60; ++i) {
        // The speed is set anew in each step, so that touching him or the gate does not slow the
        // car down.
        car.velocity = {4, 0, 0};
        Run(Engine::World::FixedDeltaTime);
    }
    // This is the middle of the gate, so getting past it would mean that he was pressed through.
    EXPECT_LT(person.WorldPosition().x, middle.x + 0.6f);
}

TEST_F(ElbowRoomTest, WhoWalksIntoTheCornerBetweenAWallAndABarrierStaysOnHisSide) {
    MakeBlock(middle + Vector3(0.9f, 2, 0), {1, 4, 10});
    for (const float slant : {20.0f, 30.0f, 40.0f}) {
        SCOPED_TRACE(slant);
        Engine::SceneObject& barrier = MakeBlock(middle + Vector3(-0.5f, 1, 3), {0.2f, 2, 4});
        barrier.GetTransform().SetRotation(Engine::Quaternion::Euler(0, slant, 0));
        barrier.AddComponent<Engine::Rigidbody>().isKinematic = true;
        person.GetTransform().SetPosition(middle);
        PlayerInput ahead;
        ahead.speed = 1;
        person.input->ApplyInput(ahead);
        for (int i = 0; i < 40; ++i) {
            Run(0.1);
            // The barrier's right side is his. A product above zero means he is still there, and
            // it is checked every 0.1 s so that a short slip through is noticed too.
            const Vector3 way = person.WorldPosition() - barrier.WorldPosition();
            EXPECT_GT(Vector3::Dot(way, barrier.GetTransform().Right()), 0);
        }
        // The barrier of this round is switched off, or it would stand in the way of the next one.
        barrier.SetActive(false);
    }
}

TEST_F(ElbowRoomTest, NobodyHangsBetweenACarAndAWall) {
    MakeBlock(middle + Vector3(0.8f, 2, 0), {1, 4, 4});
    MakeBlock(middle + Vector3(-1.2f, 0.4f, 0), {2, 0.8f, 4}).AddComponent<Engine::Rigidbody>().mass = 900;
    // The gap runs from the car's side at -0.2 to the wall at 0.3, only 0.5 wide. He starts above
    // the car's top at 0.8 and must still come down to the floor.
    person.GetTransform().SetPosition(middle + Vector3(0, 1, 0));
    Run(3);
    EXPECT_NEAR(person.WorldPosition().y, 0, 0.1f);
}
