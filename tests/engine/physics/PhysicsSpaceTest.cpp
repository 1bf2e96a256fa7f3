/*
 * Tests the physics space without any scene: colliders and bodies are put in by hand, the space is
 * stepped by a fixed time, and then positions, speeds, meetings and query results are compared
 * with values worked out on paper. Collider numbers count up from 0 in each space, and many
 * expectations name them, so the order in which a test creates things matters. Tests that compare
 * several runs build a fresh lab for each, because everything in a space stays there until it is
 * removed. Some of them demand results that are equal to the last bit.
 */
#include "engine/physics/PhysicsSpace.h"

#include <gmock/gmock.h>

#include <array>
#include <bit>
#include <deque>
#include <functional>
#include <random>
#include <utility>

using namespace Engine;
using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::StartsWith;

namespace {

// Most expected numbers below derive from this step, so another value would also change which of
// them fit.
constexpr float StepTime = 0.015f;

// A space with short ways to fill it.
struct Lab {
    PhysicsSpace space;
    // A deque, because growing it at the end leaves the earlier bodies where they are. The space,
    // the colliders and the tests hold pointers or references to them.
    std::deque<Body> bodies;

    // Without a body the position is one in the world. With a body it is an offset from that body,
    // and the collider goes where the body goes.
    ColliderId Add(const CollisionShape& shape, const Vector3& position, Body* body = nullptr, int layer = 0,
                   bool isTrigger = false) {
        const ColliderId id = space.CreateCollider();
        space.Place(id, {.shape = shape, .pose = {position, {}}, .body = body, .layer = layer, .isTrigger = isTrigger});
        return id;
    }
    // The sizes of a box are half its edges, so this one reaches from -2 to 0 and things lie on it
    // at a height of 0.
    ColliderId AddFloor() { return Add(CollisionShape::Box({50, 1, 50}), {0, -1, 0}); }
    // The collider sits at the body's centre. The reference stays valid when more bodies are
    // added.
    Body& AddBody(const CollisionShape& shape, const Vector3& position) {
        Body& body = bodies.emplace_back();
        space.Add(body);
        body.Teleport({position, {}});
        Add(shape, {}, &body);
        return body;
    }
    // Steps until the sum of the steps reaches the time, so it rounds up: 0.2 s are 14 steps,
    // which is 0.21 s, and 0 s are none.
    void Simulate(float seconds) {
        for (float time = 0; time < seconds; time += StepTime)
            space.Step(StepTime);
    }
    // "+1-2" when the first collider began to touch the second one, "=" while it goes on, "-" when it ends.
    std::vector<std::string> StepAndTell() {
        space.Step(StepTime);
        std::vector<std::string> told;
        // The phase serves as the index of its sign, which relies on the order of the phases in
        // their enum.
        for (const ColliderMeeting& m : space.Meetings())
            told.push_back("+=-"[static_cast<int>(m.phase)] + std::to_string(m.first) + "-" + std::to_string(m.second));
        return told;
    }
};

// The fixture is a lab itself, so that tests can call its helpers directly.
struct PhysicsSpaceTest : testing::Test, Lab {};

TEST_F(PhysicsSpaceTest, PushesActInTheNextStepByTheirMode) {
    // What a push of 10 does to 4 kg in one step: a force gives 10 * 0.015 / 4 = 0.0375 m/s, an
    // impulse 2.5, an acceleration 0.15 and a change of velocity the full 10. Only the first two
    // depend on the mass, and only the first and the third on the time.
    const struct {
        ForceMode mode;
        float speed;
    } cases[] = {{ForceMode::Force, 10 * StepTime / 4},
                 {ForceMode::Impulse, 10.0f / 4},
                 {ForceMode::Acceleration, 10 * StepTime},
                 {ForceMode::VelocityChange, 10}};
    for (const auto& [mode, speed] : cases) {
        Body& body = AddBody(CollisionShape::Sphere(0.5f), {0, 10, 0});
        body.useGravity = false;
        // The bodies of the earlier cases are still in the space, close to this one, and would
        // push it.
        body.detectCollisions = false;
        body.mass = 4;
        body.drag = 2;
        body.AddForce({10, 0, 0}, mode);
        EXPECT_EQ(body.velocity, Vector3());
        space.Step(StepTime);
        // Drag acts on the speed after the push: 1 - 2 * 0.015 leaves 97 %, so the impulse ends at
        // 2.5 * 0.97 = 2.425 m/s. The position then moves with this new speed, not with the one
        // before the step.
        EXPECT_NEAR(body.velocity.x, speed * (1 - 2 * StepTime), 1e-5f);
        EXPECT_NEAR(body.Position().x, body.velocity.x * StepTime, 1e-6f);
        space.Step(StepTime);
        // Only drag has changed the speed since, so the push was used up by the first step.
        EXPECT_NEAR(body.velocity.x, speed * (1 - 2 * StepTime) * (1 - 2 * StepTime), 1e-5f);
    }
}

TEST_F(PhysicsSpaceTest, PushBesideTheCentreTurnsTheBody) {
    Body& body = AddBody(CollisionShape::Box({1, 1, 1}), {0, 5, 0});
    body.useGravity = false;
    body.mass = 3;
    body.angularDrag = 0;
    // The push goes through a point 1 m to the right of the centre. The cross product of (1, 0, 0)
    // and (0, 0, 6) is (0, -6, 0), which an inertia of 2 turns into -3 rad/s, while 6 / 3 kg moves
    // the centre at 2 m/s.
    body.AddForceAtPosition({0, 0, 6}, {1, 5, 0}, ForceMode::Impulse);
    space.Step(StepTime);
    // A cube of 3 kg and 2 m has 2 kg m² about each axis: the right side goes forward at 2 + 3 m/s.
    EXPECT_NEAR(body.angularVelocity.y, -3, 1e-4f);
    EXPECT_NEAR(body.VelocityAt(body.Position() + Vector3{1, 0, 0}).z, 5, 1e-3f);
    // Turning to the left, as seen from above.
    EXPECT_LT((body.Rotation() * Vector3::Forward()).x, 0);
}

TEST_F(PhysicsSpaceTest, FallingBodyLandsRestsAndLeaves) {
    const Vector3 corners[] = {{90, 0, -10}, {110, 0, -10}, {90, 0, 10}, {110, 0, 10}};
    // Both triangles are wound so that the cross product of their first two edges points up, to
    // where the box comes from.
    const std::uint32_t faces[] = {0, 2, 1, 1, 2, 3};
    const ColliderId floors[] = {AddFloor(),
                                 Add(CollisionShape::Mesh(std::make_shared<CollisionMesh>(corners, faces)), {})};
    for (const ColliderId floor : floors) {
        SCOPED_TRACE(floor);
        // Each floor has its own box, 100 m apart, so the two rounds don't disturb each other. The
        // lower side starts 1 m above the floor.
        Body& box = AddBody(CollisionShape::Box({0.5f, 0.5f, 0.5f}), {floor == floors[0] ? 0.0f : 100.0f, 1.5f, 0});
        box.mass = 10;
        float hardest = 0;
        int entered = 0, left = 0;
        for (int i = 0; i < 200; ++i) {
            space.Step(StepTime);
            for (const ColliderMeeting& meeting : space.Meetings()) {
                // A meeting names the collider created first as its first one, and both floors are
                // older than the boxes.
                if (meeting.first != floor)
                    continue;
                // Over all 200 steps there must be one beginning and no end: a box that trembled
                // or bounced off the floor would be told of again.
                entered += meeting.phase == ColliderMeeting::Phase::Enter;
                left += meeting.phase == ColliderMeeting::Phase::Exit;
                float impulse = 0;
                for (const ContactPoint& contact : space.ContactsOf(meeting)) {
                    EXPECT_NEAR(contact.point.y, 0, 0.03f);
                    EXPECT_LT(contact.normal.y, -0.99f); // the floor is pushed down
                    impulse += contact.impulse;
                }
                // The greatest sum of one step is that of the landing. Afterwards the contacts
                // only have to carry the weight.
                hardest = std::max(hardest, impulse);
            }
        }
        EXPECT_EQ(entered, 1);
        EXPECT_EQ(left, 0);
        // The landing has to take away the whole momentum: 10 kg at sqrt(2 * 9.81 * 1) = 4.43 m/s
        // make about 44.3.
        EXPECT_NEAR(hardest, 10 * std::sqrt(2 * 9.81f * 1), 5); // it fell one metre
        EXPECT_NEAR(box.Position().y, 0.5f, 0.01f);
        EXPECT_LT(box.velocity.Magnitude(), 0.01f);

        // Withdrawing isn't told at once but by the next step, as the end of the meeting. Then the
        // box has to fall, about 1.2 m in half a second, which takes it from 0.5 to below -0.5.
        space.Withdraw(floor);
        EXPECT_THAT(StepAndTell(), Contains(StartsWith("-" + std::to_string(floor))));
        Simulate(0.5f);
        EXPECT_LT(box.Position().y, -0.5f);
    }
}

TEST_F(PhysicsSpaceTest, MeetingsNameTheCollidersOfABodyInOrderOfCreation) {
    // This body is never added to the space. Its colliders still follow it when it is teleported.
    Body& body = bodies.emplace_back();
    body.isKinematic = true;
    Add(CollisionShape::Box({1, 1, 1}), {0, 0, 0}, nullptr, 0, true);
    Add(CollisionShape::Sphere(0.5f), {2, 0, 0}, &body);
    Add(CollisionShape::Sphere(0.5f), {-2, 0, 0}, &body);
    Add(CollisionShape::Box({1, 1, 1}), {4, 0, 0}, nullptr, 0, true);
    const ColliderId wall = Add(CollisionShape::Box({1, 1, 1}), {0, 0, 0}); // never meets what only code moves

    EXPECT_THAT(StepAndTell(), IsEmpty());
    body.Teleport({{2, 0, 0}, {}});
    // The spheres keep their offsets of 2 and -2, so with the body at 2 they are at 4 and 0:
    // collider 2 is inside trigger 0 and collider 1 inside trigger 3.
    EXPECT_THAT(StepAndTell(), ElementsAre("+0-2", "+1-3"));
    EXPECT_THAT(StepAndTell(), ElementsAre("=0-2", "=1-3"));
    body.Teleport({{6, 0, 0}, {}});
    space.Withdraw(wall);
    // With the body at 6 the spheres are at 8 and 4. The list goes by the numbers of the colliders
    // and not by phase, so the new meeting comes after the two that ended.
    EXPECT_THAT(StepAndTell(), ElementsAre("-0-2", "-1-3", "+2-3"));
    // Forbidding a pair of layers also ends a meeting that is under way, and this is told like any
    // other end.
    space.SetLayersCollide(0, 0, false);
    EXPECT_THAT(StepAndTell(), ElementsAre("-2-3"));
}

TEST_F(PhysicsSpaceTest, KinematicBodyPushesWhatIsInItsWayAndFrozenAxesHold) {
    AddFloor();
    // It floats 0.1 m above the floor, and 0.1 m of air is left on either side to the crate and
    // the post.
    Body& pusher = AddBody(CollisionShape::Box({0.5f, 0.5f, 0.5f}), {0, 0.6f, 0});
    pusher.isKinematic = true;
    Body& crate = AddBody(CollisionShape::Box({0.5f, 0.5f, 0.5f}), {1.1f, 0.5f, 0});
    Body& post = AddBody(CollisionShape::Capsule(0.5f, 0.5f), {-1.1f, 1, 0});
    post.frozen = Body::FreezePositionX | Body::FreezeRotation;
    for (int i = 0; i < 100; ++i) {
        pusher.MovePosition(pusher.Position() + Vector3{0.02f, 0, 0});
        space.Step(StepTime);
    }
    EXPECT_NEAR(pusher.Position().x, 2, 1e-4f);
    // The pusher has gone 100 * 0.02 = 2 m, so its front is at 2.5 and the crate's centre should
    // be at 3. The rest allows for a slight overlap.
    EXPECT_GT(crate.Position().x, 2.95f);
    // Now it goes 4 m back, to -2, and so right through the place of the post.
    for (int i = 0; i < 200; ++i) {
        pusher.MovePosition(pusher.Position() - Vector3{0.02f, 0, 0});
        space.Step(StepTime);
    }
    // Compared exactly: a frozen axis may not give way even by a rounding error.
    EXPECT_EQ(post.Position().x, -1.1f);
    EXPECT_EQ(post.Rotation(), Quaternion());
}

TEST_F(PhysicsSpaceTest, ContinuousBodyIsStoppedByAThinWall) {
    Add(CollisionShape::Box({0.02f, 5, 5}), {5, 0, 0});
    for (const auto mode : {CollisionDetectionMode::Discrete, CollisionDetectionMode::Continuous}) {
        Body& bullet = AddBody(CollisionShape::Sphere(0.05f), {0, 0, 0});
        bullet.useGravity = false;
        bullet.detectionMode = mode;
        // At 97 m/s a step covers 1.455 m. The third ends at 4.365 and the fourth at 5.82, so a
        // check of the places alone never sees the bullet at the wall, which is 4 cm thick.
        bullet.velocity = {97, 0, 0};
        Simulate(0.2f);
        EXPECT_EQ(bullet.Position().x < 5, mode == CollisionDetectionMode::Continuous) << bullet.Position().x;
    }
}

TEST_F(PhysicsSpaceTest, ALongWallPushesOutAlsoFarFromItsMiddle) {
    // The wall reaches from -86 to 146 along x, and its near side is at z = 9.5.
    Add(CollisionShape::Box({116, 2, 0.5f}), {30, 2, 10});
    Body& body = AddBody(CollisionShape::Capsule(0.35f, 0.4f), {});
    body.useGravity = false;
    std::vector<float> wrong;
    for (float x = -80; x < 140; x += 0.37f) {
        // With a radius of 0.35 the capsule reaches to 9.6, so it starts 0.1 m deep in the wall
        // and moves farther in. One step has to take away at least a third of that speed, wherever
        // along the wall it is.
        body.Teleport({{x, 1.05f, 9.25f}, {}});
        body.velocity = {-3, 0, 1.5f};
        body.angularVelocity = {};
        space.Step(StepTime);
        if (body.velocity.z > 1)
            wrong.push_back(x);
    }
    EXPECT_THAT(wrong, IsEmpty());
}

TEST_F(PhysicsSpaceTest, QueriesObeyTheirFilterAndTheOrderOfCreation) {
    Body& body = bodies.emplace_back();
    // Along the ray, the zone begins at 4, the head at 7 and both walls at 10. Each query below
    // leaves out some more of them.
    const ColliderId zone = Add(CollisionShape::Sphere(1), {0, 0, 5}, nullptr, 3, true);
    const ColliderId wall = Add(CollisionShape::Box({5, 5, 1}), {0, 0, 11}, nullptr, 1);
    const ColliderId twin = Add(CollisionShape::Box({5, 5, 1}), {0, 0, 11}, nullptr, 2);
    const ColliderId head = Add(CollisionShape::Sphere(1), {0, 0, 8}, &body, 1);
    const auto first = [&](const ColliderFilter& filter) {
        // A sphere without a radius makes the cast a plain ray.
        const auto hit = space.Cast(CollisionShape::Sphere(0), {}, {0, 0, 1}, 50, filter);
        return hit ? static_cast<int>(hit->collider) : -1;
    };
    EXPECT_EQ(first({}), zone);
    EXPECT_EQ(first({.triggers = false}), head);
    // The zone is on one of these layers too, but it is a trigger. The twin is left, although the
    // head and the wall are nearer or equally near.
    EXPECT_EQ(first({.layers = 1 << 2 | 1 << 3, .triggers = false}), twin);
    EXPECT_EQ(first({.layers = 1 << 4}), -1);
    body.Teleport({{0, 10, 0}, {}});
    // The head is now 10 m above the ray. Wall and twin are equally far away, and then the one
    // created first wins.
    EXPECT_EQ(first({.triggers = false}), wall);

    std::vector<ColliderHit> hits;
    space.CastAll(CollisionShape::Sphere(0), {}, {0, 0, 1}, 50, {}, hits);
    ASSERT_EQ(hits.size(), 3u);
    EXPECT_THAT((std::vector{hits[0].collider, hits[1].collider, hits[2].collider}), ElementsAre(zone, wall, twin));
    std::vector<ColliderId> found;
    // The box is 11 m high to each side, so it finds the head as well. The result is in order of
    // creation, not of distance.
    space.Overlap(CollisionShape::Box({1, 11, 20}), {}, {}, found);
    EXPECT_THAT(found, ElementsAre(zone, wall, twin, head));
    // The sphere reaches from 5.5 to 9.5: it ends before the walls, and what it touches of the
    // zone doesn't count here.
    EXPECT_FALSE(space.IsAnyOverlapping(CollisionShape::Sphere(2), {{0, 0, 7.5f}, {}}, {.triggers = false}));
}

TEST_F(PhysicsSpaceTest, SleepingBodiesWakeWhenAnythingAroundThemChanges) {
    struct Case {
        const char* what;
        std::function<void(Lab&, ColliderId table, Body& bottom)> change;
    };
    const Case cases[] = {
        {"support withdrawn",
         [](Lab& lab, ColliderId table, Body&) {
             lab.space.Withdraw(table);
         }},
        {"support moved",
         [](Lab& lab, ColliderId table, Body&) {
             ColliderState state = lab.space.StateOf(table);
             state.pose.position.x += 20;
             lab.space.Place(table, state);
         }},
        {"lower body gone",
         [](Lab&, ColliderId, Body& bottom) {
             // Nothing touches the upper box here. It has to wake because its support is gone.
             bottom.Teleport({{30, 50, 0}, {}});
         }},
        {"pushed",
         [](Lab&, ColliderId, Body& bottom) {
             bottom.AddForce({40, 0, 0}, ForceMode::VelocityChange);
         }},
        {"hit",
         [](Lab& lab, ColliderId, Body& bottom) {
             Body& ball = lab.AddBody(CollisionShape::Sphere(0.4f), bottom.Position() - Vector3{3, 0, 0});
             ball.mass = 50;
             ball.velocity = {30, 0, 0};
         }},
        {"gravity",
         [](Lab& lab, ColliderId, Body&) {
             lab.space.gravity = {0, 5, 0};
         }},
    };
    // Each change gets a new lab with two boxes stacked on a table whose top is at 10.
    for (const Case& c : cases) {
        SCOPED_TRACE(c.what);
        Lab lab;
        const ColliderId table = lab.Add(CollisionShape::Box({2, 0.5f, 2}), {0, 9.5f, 0});
        Body& bottom = lab.AddBody(CollisionShape::Box({0.5f, 0.5f, 0.5f}), {0, 10.5f, 0});
        Body& top = lab.AddBody(CollisionShape::Box({0.5f, 0.5f, 0.5f}), {0, 11.5f, 0});
        lab.Simulate(2);
        // The test would prove nothing if they were still awake.
        ASSERT_TRUE(bottom.IsSleeping() && top.IsSleeping());
        EXPECT_THAT(lab.StepAndTell(), IsEmpty()) << "of two that rest";
        const float before = top.Position().y;
        c.change(lab, table, bottom);
        lab.Simulate(1);
        // The upper box is watched though mostly something else is changed, so waking has to
        // spread. Without the lower box it falls 1 m onto the table.
        EXPECT_GT(std::abs(top.Position().y - before), 0.3f);
    }
}

// Two joined bodies fall down some steps.
TEST_F(PhysicsSpaceTest, ExtrasFallAlsoWhenTheyAreShownLater) {
    const auto fall = [](float shownAfter) {
        BodyJoint joint; // the space knows it to its end
        Lab lab;
        // The top of step number i is at -0.3 * i, and each is 1 m wide.
        for (int i = 0; i < 8; ++i)
            lab.Add(CollisionShape::Box({0.5f, 1, 5}), {static_cast<float>(i), -1 - 0.3f * static_cast<float>(i), 0});
        Body& lower = lab.AddBody(CollisionShape::Box({0.2f, 0.3f, 0.2f}), {0, 1, 0});
        Body& upper = lab.AddBody(CollisionShape::Sphere(0.2f), {0, 1.7f, 0});
        joint.body = &upper;
        joint.other = &lower;
        // The joint is 0.7 m above the lower body's centre, which is where the upper body's centre
        // is at the start, so nothing pulls at first.
        joint.otherFrame.position = {0, 0.7f, 0};
        joint.minAngles = {-40, -40, -40};
        joint.maxAngles = {40, 40, 40};
        lab.space.Add(joint);
        lower.velocity = upper.velocity = {3, 0, 0.5f};
        lower.SetExtra(true);
        upper.SetExtra(true);
        lab.Simulate(shownAfter);
        EXPECT_TRUE(lower.IsWaiting());
        // Until extras are shown, a waiting one doesn't move at all, whatever its velocity.
        EXPECT_EQ(lower.Position(), Vector3(0, 1, 0));
        lab.space.ShowExtras();
        // All runs last 0.9 s together, however they are divided.
        lab.Simulate(0.9f - shownAfter);
        return std::array{lower.Position(), upper.Position()};
    };
    const auto expected = fall(0);
    EXPECT_GT(expected[0].x, 1.5f);
    // Only 0.3 s are left after showing, which at 3 m/s is 0.9 m, while more than 1.5 m are
    // expected. So the space has to make up for the time they waited.
    const auto later = fall(0.6f);
    for (std::size_t i = 0; i < 2; ++i)
        EXPECT_LT(Vector3::Distance(later[i], expected[i]), 0.1f);
}

// It lies in the same place as if somebody had looked all the time.
TEST_F(PhysicsSpaceTest, AnExtraWhosePlaceIsNeededFallsUnseen) {
    const auto fall = [](int shownAfter) { // steps
        Lab lab;
        for (int i = 0; i < 8; ++i)
            lab.Add(CollisionShape::Box({0.5f, 1, 5}), {static_cast<float>(i), -1 - 0.3f * static_cast<float>(i), 0});
        Body& other = lab.AddBody(CollisionShape::Sphere(0.2f), {0, 1, 2});
        Body& needed = lab.AddBody(CollisionShape::Box({0.2f, 0.3f, 0.2f}), {0, 1, 0});
        needed.velocity = {3, 0, 0.5f};
        // This body is simulated even while extras aren't shown. The other one, without this flag,
        // waits.
        needed.movesUnseen = true;
        other.SetExtra(true);
        needed.SetExtra(true);
        for (int i = 0; i < 100; ++i) {
            // With 1000 this never comes true in 100 steps, so the extras stay hidden to the end.
            if (i == shownAfter)
                lab.space.ShowExtras();
            lab.space.Step(StepTime);
        }
        EXPECT_EQ(other.IsWaiting(), shownAfter > 100);
        std::vector<ColliderId> found;
        lab.space.Overlap(CollisionShape::Sphere(9), {}, {.extras = true}, found);
        // Eight steps and the needed body make nine. The other one is found only once it is shown.
        EXPECT_EQ(found.size(), shownAfter > 100 ? 9u : 10u);
        return needed.Position();
    };
    const Vector3 expected = fall(0);
    EXPECT_GT(expected.x, 1.0f);
    // Equal to the last bit: showing the extras may not change the path of one that already moves.
    EXPECT_EQ(fall(50), expected);
    EXPECT_EQ(fall(1000), expected);
}

TEST_F(PhysicsSpaceTest, AMotorTurnsAsHardAsItsTorque) {
    BodyJoint joint; // the space knows it to its end
    Lab lab;
    Body& base = lab.AddBody(CollisionShape::Sphere(0.5f), {});
    Body& wheel = lab.AddBody(CollisionShape::Sphere(0.5f), {});
    base.isKinematic = true;
    wheel.useGravity = false;
    wheel.angularDrag = 0;
    wheel.mass = 10; // and so an inertia of 1
    joint.body = &wheel;
    joint.other = &base;
    joint.minAngles.x = -170;
    joint.maxAngles.x = 170;
    // Far more than can be reached in the time, so that the torque is what limits the wheel.
    joint.motorSpeed = 100;
    joint.motorTorque = 3;
    lab.space.Add(joint);
    lab.Simulate(0.3f);
    // A torque of 3 on an inertia of 1 gives 3 rad/s in a second and 0.9 in 0.3 s. One step more
    // or less would be 0.045, which is within the tolerance.
    EXPECT_NEAR(wheel.angularVelocity.x, 3 * 0.3f, 0.05f);
}

TEST_F(PhysicsSpaceTest, ExtrasArePushedAndPushNothing) {
    const auto play = [](bool hasExtra) {
        Lab lab;
        lab.AddFloor();
        lab.space.ShowExtras();
        Body& crate = lab.AddBody(CollisionShape::Box({0.5f, 0.5f, 0.5f}), {0, 0.5f, 0});
        Body& car = lab.AddBody(CollisionShape::Box({1, 0.5f, 1}), {-9, 0.5f, 0});
        lab.Add(CollisionShape::Box({1, 1, 1}), {0, 1.5f, 0}, nullptr, 0, true);
        lab.Simulate(1);
        if (hasExtra) {
            // Collider 4, after the floor, the crate, the car and the trigger. It lands on the
            // crate, whose top is at 1, so its centre comes to rest at 1.2.
            Body& body = lab.AddBody(CollisionShape::Box({0.3f, 0.2f, 0.3f}), {0.3f, 3, 0});
            body.mass = 500;
            body.SetExtra(true);
            lab.Simulate(1.5f);
            EXPECT_NEAR(body.Position().y, 1.2f, 0.05f) << "it doesn't lie on the crate";
            // Even 500 kg on top may not wake the crate.
            EXPECT_TRUE(crate.IsSleeping());
            EXPECT_THAT(lab.space.Meetings(), testing::SizeIs(1)) << "more than the trigger heard of it";
            std::vector<ColliderId> found;
            lab.space.Overlap(CollisionShape::Sphere(0.1f), {body.Position(), {}}, {.triggers = false}, found);
            // Queries leave extras out unless the filter asks for them.
            EXPECT_THAT(found, IsEmpty());
            lab.space.Overlap(CollisionShape::Sphere(0.1f), {body.Position(), {}}, {.extras = true}, found);
            EXPECT_THAT(found, ElementsAre(3, 4));
        } else {
            // The same time passes without the extra, so that both runs can be compared.
            lab.Simulate(1.5f);
        }
        // The car knocks the crate away from under the extra, which has to wake and fall to the
        // floor.
        car.velocity = {20, 0, 0};
        lab.Simulate(2);
        EXPECT_GT(crate.Position().x, 1);
        EXPECT_TRUE(!hasExtra || lab.bodies.back().Position().y < 0.5f) << "it stays in the air";
        return std::array{crate.Position(), car.Position(), crate.angularVelocity};
    };
    // Exact equality shows that the extra had no influence at all on the others.
    EXPECT_EQ(play(true), play(false));
}

TEST_F(PhysicsSpaceTest, TriggersNoticeExtrasIfTheyWantTo) {
    space.ShowExtras();
    const ColliderId trigger = Add(CollisionShape::Box({1, 1, 1}), {}, nullptr, 0, true);
    Body& body = AddBody(CollisionShape::Sphere(0.2f), {});
    body.useGravity = false;
    EXPECT_THAT(StepAndTell(), ElementsAre("+0-1"));
    body.SetExtra(true);
    // Becoming an extra ends the meeting for a trigger that doesn't notice extras, though nothing
    // has moved.
    EXPECT_THAT(StepAndTell(), ElementsAre("-0-1"));
    EXPECT_THAT(StepAndTell(), IsEmpty());
    ColliderState state = space.StateOf(trigger);
    state.noticesExtras = true;
    space.Place(trigger, state);
    EXPECT_THAT(StepAndTell(), ElementsAre("+0-1"));
    body.SetExtra(false);
    // For a trigger that notices extras the change makes no difference: the meeting goes on
    // without an end and a new beginning.
    EXPECT_THAT(StepAndTell(), ElementsAre("=0-1"));
    body.SetExtra(true);
    EXPECT_THAT(StepAndTell(), ElementsAre("=0-1"));
    space.Remove(body);
    EXPECT_THAT(StepAndTell(), ElementsAre("-0-1"));
    EXPECT_THAT(StepAndTell(), IsEmpty());
}

// A heap of bodies that tumble over each other, with the memory in another state each time.
TEST_F(PhysicsSpaceTest, EqualCallsGiveEqualResults) {
    const auto tumble = [](std::size_t disorder) {
        std::vector<std::unique_ptr<char[]>> blocks;
        // Blocks of 1 to 900 bytes, of which every third is freed again, leave holes in the heap.
        // What the space allocates then lies at other addresses in each run, and no result may
        // depend on those.
        for (std::size_t i = 0; i < disorder; ++i)
            blocks.push_back(std::make_unique<char[]>(i * 37 % 900 + 1));
        for (std::size_t i = 0; i < blocks.size(); i += 3)
            blocks[i].reset();

        PhysicsSpace space;
        std::deque<Body> bodies;
        space.Place(space.CreateCollider(), {.shape = CollisionShape::Box({50, 1, 50}), .pose = {{0, -1, 0}, {}}});
        for (int i = 0; i < 60; ++i) {
            Body& body = bodies.emplace_back();
            space.Add(body);
            // Three columns and two rows, each body 0.8 m above the one before: number 7 starts at
            // (0.7, 6.6, 0.5). They are turned differently, so that they topple.
            body.Teleport({{i % 3 * 0.7f, 1 + i * 0.8f, i % 2 * 0.5f}, Quaternion::Euler(i * 10.0f, i * 20.0f, 0)});
            const CollisionShape shapes[] = {CollisionShape::Box({0.4f, 0.3f, 0.5f}), CollisionShape::Sphere(0.4f),
                                             CollisionShape::Capsule(0.3f, 0.3f)};
            space.Place(space.CreateCollider(), {.shape = shapes[i % 3], .body = &body});
        }
        std::uint64_t hash = 0;
        for (int i = 0; i < 600; ++i) {
            space.Step(StepTime);
            for (const Body& body : bodies)
                for (const float value : {body.Position().x, body.Position().y, body.Rotation().w})
                    hash = (hash ^ std::bit_cast<std::uint32_t>(value)) * 1099511628211u;
            hash += space.Meetings().size();
        }
        return hash;
    };
    const std::uint64_t first = tumble(0);
    EXPECT_EQ(first, tumble(1000));
    EXPECT_EQ(first, tumble(5000));
    // The test expects no particular value. The report keeps it for comparison with other runs.
    RecordProperty("hash", std::to_string(first));
}

} // namespace
