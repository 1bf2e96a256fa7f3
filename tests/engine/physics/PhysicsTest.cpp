/*
 * Tests physics as game code meets it: through components on scene objects, with the world's steps
 * moving bodies, calling the contact callbacks and carrying out destruction. Objects are made by
 * name, so that hits and contacts can be checked as readable text. Queries have to answer for the
 * scene as it is at that moment, even without a step since the last change, while callbacks come
 * only from steps. A small component notes the callbacks it gets, and a test takes those notes
 * before it goes on to the next event.
 */
#include "engine/physics/Physics.h"

#include "engine/TestWorld.h"
#include "engine/json/FieldsJson.h"
#include "engine/physics/Collision.h"
#include "engine/physics/Joint.h"
#include "engine/physics/Rigidbody.h"
#include "engine/physics/SeenMovement.h"
#include "engine/scene/SceneObject.h"

#include <gmock/gmock.h>

#include <utility>

using namespace Engine;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

struct Witness : Component {
    std::vector<std::string> seen;
    Vector3 impulse;
    Vector3 relativeVelocity;

    // Gives texts like "sword hits floor". The first name is that of the own collider, which may
    // belong to a child of the object that hears of it.
    void Note(const char* what, const Collider& own, const Collider& other) {
        seen.push_back(own.GetSceneObject().name + what + other.GetSceneObject().name);
    }
    void OnCollisionEnter(const Collision& collision) override {
        impulse = collision.impulse;
        relativeVelocity = collision.relativeVelocity;
        Note(" hits ", collision.ownCollider, collision.collider);
    }
    void OnCollisionExit(const Collision& collision) override {
        Note(" leaves ", collision.ownCollider, collision.collider);
    }
    void OnTriggerEnter(Collider& other) override { seen.push_back("in " + other.GetSceneObject().name); }
    void OnTriggerExit(Collider& other) override { seen.push_back("out " + other.GetSceneObject().name); }
    // Also empties the list, so that the next check sees only what came later.
    std::vector<std::string> Take() { return std::exchange(seen, {}); }
};

// Code keeps it above somebody.
struct Companion : Component {
    void Update() override {
        GetTransform().SetPosition(leader->Position() + Vector3::Up());
        // Its place derives from one that is shown between two steps, so it has to be carried
        // along with its leader. The leader must be set before the first update.
        SeenMovement::Current().Carry(GetTransform(), *leader);
    }
    Transform* leader = nullptr;
};

struct PhysicsTest : testing::Test {
    TestWorld world;

    // The position is relative to the parent, if there is one.
    template <class T>
    static T& Make(const char* name, const Vector3& position, Transform* parent = nullptr) {
        SceneObject& object = SceneObject::Create(name, parent);
        object.GetTransform().SetLocalPosition(position);
        return object.AddComponent<T>();
    }
    // Names the nearest hit within 100 m.
    static std::string Seen(const Vector3& from, const Vector3& direction, const PhysicsFilter& filter = {}) {
        const auto hit = Physics::Raycast(from, direction, 100, filter);
        return hit ? hit->collider->GetSceneObject().name : "nothing";
    }
};

// Four pictures for three steps, and none of them stands still.
TEST_F(PhysicsTest, BodiesAreSeenBetweenTheirStepsAndStayWhereTheyAre) {
    // Four frames of 0.01125 s take as long as three steps of 0.015 s, both 0.045 s.
    constexpr float speed = 6, frame = 0.01125f;
    const auto run = [&](bool isSeen) {
        TestWorld run;
        SeenMovement::Current().isOn = isSeen;
        auto& body = Make<Rigidbody>("body", {0, 1, 0});
        body.GetSceneObject().AddComponent<SphereCollider>();
        Make<Rigidbody>("rider", {0, 2, 0}, &body.GetTransform()).isKinematic = true;
        auto& companion = Make<Companion>("companion", {});
        companion.leader = &body.GetTransform();
        body.useGravity = false;
        body.velocity = {speed, 0, 0};
        std::vector<float> ways, places;
        float before = 0;
        for (int i = 0; i < 40; ++i) {
            run.Step(frame);
            const float now = body.WorldPosition().x;
            // Compared before anything is put back, so while both are where they are seen.
            EXPECT_EQ(companion.WorldPosition().x, now);
            ways.push_back(now - std::exchange(before, now));
            // Brings back the places of the simulation. From here on the position, the body and
            // the queries have to agree again.
            SeenMovement::Current().PutBack();
            EXPECT_EQ(body.WorldPosition().x, body.Position().x);
            EXPECT_EQ(Seen({body.Position().x, 5, 0}, {0, -1, 0}), "body");
            places.push_back(body.Position().x);
        }
        ways.erase(ways.begin(), ways.begin() + 4); // until it has two steps behind it
        return std::pair(ways, places);
    };
    const auto [even, places] = run(true);
    // Evenly shown, each picture moves it by 6 * 0.01125 = 0.0675 m.
    EXPECT_THAT(even, testing::Each(testing::FloatNear(speed * frame, 0.001f)));
    const auto [uneven, samePlaces] = run(false);
    // Without that, one picture in four falls between two steps and shows no movement.
    EXPECT_THAT(uneven, testing::Contains(0));
    // How bodies are shown may not change where the simulation takes them, not even by rounding.
    EXPECT_EQ(places, samePlaces);
}

TEST_F(PhysicsTest, QueriesSeeTheSceneAsItStands) {
    SceneObject& house = SceneObject::Create("house");
    auto& wall = Make<BoxCollider>("wall", {0, 0, 5}, &house.GetTransform());
    auto& ball = Make<SphereCollider>("ball", {0, 0, 8});
    // The direction needn't have a length of 1.
    EXPECT_EQ(Seen({}, {0, 0, 2}), "wall");

    // No step runs between these changes and the queries. Raised by 3, the wall begins at 2.5 and
    // the ray passes below it.
    house.GetTransform().SetPosition({0, 3, 0});
    EXPECT_EQ(Seen({}, {0, 0, 2}), "ball");
    // Ten times as high, the wall reaches from -2 to 8 and is in the way again.
    house.GetTransform().SetLocalScale({1, 10, 1});
    EXPECT_EQ(Seen({}, {0, 0, 2}), "wall");
    EXPECT_EQ(Seen({}, {0, 0, 2}, {.layers = 1 << 4}), "nothing");
    wall.GetSceneObject().SetLayer(4);
    EXPECT_EQ(Seen({}, {0, 0, 2}, {.layers = 1 << 4}), "wall");
    wall.SetTrigger(true);
    EXPECT_EQ(Seen({}, {0, 0, 2}, {.triggers = TriggerQuery::Ignore}), "ball");
    // Its height is now 0.01 * 10 = 0.1 m around y = 3, far above the ray.
    wall.SetSize({0.1f, 0.01f, 0.1f});
    EXPECT_EQ(Seen({}, {0, 0, 2}), "ball");
    ball.SetEnabled(false);
    EXPECT_EQ(Seen({}, {0, 0, 2}), "nothing");
    ball.SetEnabled(true);
    EXPECT_TRUE(Physics::CheckSphere({0, 1, 8}, 0.6f));
    Destroy(&ball.GetSceneObject());
    // Destroy takes the object out only with the next step, unlike switching off the collider.
    world.Step();
    EXPECT_FALSE(Physics::CheckSphere({0, 1, 8}, 0.6f));
}

TEST_F(PhysicsTest, FullBufferHoldsTheNearestHits) {
    for (const float z : {9.0f, 3.0f, 6.0f})
        Make<BoxCollider>(z == 3 ? "near" : z == 6 ? "middle" : "far", {0, 0, z});
    RaycastHit hits[2];
    // Three boxes are in the way and two find room. These must be the nearest, not the first ones
    // created.
    ASSERT_EQ(Physics::RaycastAll({}, {0, 0, 1}, hits), 2u);
    EXPECT_EQ(hits[0].collider->GetSceneObject().name, "near");
    EXPECT_EQ(hits[1].collider->GetSceneObject().name, "middle");
    EXPECT_FLOAT_EQ(hits[1].distance, 5.5f);
    Collider* colliders[5];
    ASSERT_EQ(Physics::OverlapCapsule({0, 0, 5}, {0, 0, 10}, 0.1f, colliders), 2u);
    // The capsule starts behind the near box. Overlaps come in order of creation, and the far box
    // was made first.
    EXPECT_EQ(colliders[0]->GetSceneObject().name, "far");
}

// A hero with a solid body, a sword below it and a sensor around it falls onto the floor of a zone.
TEST_F(PhysicsTest, ContactsReachTheBodyAndNameTheCollider) {
    auto& floor = Make<BoxCollider>("floor", {0, -0.5f, 0});
    floor.SetSize({20, 1, 20});
    auto& floorWitness = floor.GetSceneObject().AddComponent<Witness>();
    auto& zone = Make<BoxCollider>("zone", {0, 0, 0});
    zone.SetSize({4, 1, 4});
    zone.SetTrigger(true);
    auto& zoneWitness = zone.GetSceneObject().AddComponent<Witness>();

    auto& heroCollider = Make<BoxCollider>("hero", {0, 3, 0});
    SceneObject& hero = heroCollider.GetSceneObject();
    // The sword hangs 1 m below the hero and lands first: it falls from 2 to 0.5, which leaves the
    // hero at 1.5. The hero's own box then ends at 1, above the zone, whose top is at 0.5.
    auto& sword = Make<BoxCollider>("sword", {0, -1, 0}, &hero.GetTransform());
    auto& swordWitness = sword.GetSceneObject().AddComponent<Witness>();
    auto& heroWitness = hero.AddComponent<Witness>();
    auto& rigidbody = hero.AddComponent<Rigidbody>();
    rigidbody.mass = 2;
    rigidbody.frozen = Body::FreezeRotation;

    world.Run(2);
    EXPECT_NEAR(hero.WorldPosition().y, 1.5f, 0.02f);
    EXPECT_EQ(sword.GetTransform().LocalPosition(), (Vector3{0, -1, 0}));
    // The body's object hears of all its colliders, but the sword itself only of the trigger.
    // Contacts of solid colliders go to the body alone.
    EXPECT_THAT(heroWitness.Take(), ElementsAre("in zone", "sword hits floor"));
    EXPECT_THAT(swordWitness.Take(), ElementsAre("in zone"));
    EXPECT_THAT(zoneWitness.Take(), ElementsAre("in sword"));
    EXPECT_THAT(floorWitness.Take(), ElementsAre("floor hits sword"));
    // 2 kg stopped after a fall of 1.5 m: 2 * 5.42 m/s is about 10.9.
    EXPECT_NEAR(heroWitness.impulse.y, 2 * std::sqrt(2 * 9.81f * 1.5f), 1);
    EXPECT_EQ(floorWitness.impulse, -heroWitness.impulse);
    EXPECT_NEAR(floorWitness.relativeVelocity.y, -std::sqrt(2 * 9.81f * 1.5f), 0.5f);
    EXPECT_EQ(heroWitness.relativeVelocity, -floorWitness.relativeVelocity);
    EXPECT_EQ(Physics::Raycast({0, 5, 0}, {0, -1, 0})->rigidbody, &rigidbody);

    sword.SetEnabled(false);
    world.Step();
    // Switching off a collider ends its contacts like moving it away would, and the next step
    // tells everybody.
    EXPECT_THAT(heroWitness.Take(), ElementsAre("sword leaves floor", "out zone"));
    EXPECT_THAT(zoneWitness.Take(), ElementsAre("out sword"));

    // Without the body its colliders stay where they are.
    Destroy(&rigidbody);
    world.Run(0.5f);
    // Taken only now, because the hero was falling until the body was gone.
    const Vector3 place = hero.WorldPosition();
    world.Run(0.5f);
    EXPECT_EQ(hero.WorldPosition(), place);
    EXPECT_EQ(Physics::Raycast({0, 5, 0}, {0, -1, 0})->rigidbody, nullptr);
    EXPECT_THAT(world.Errors(), IsEmpty());
}

TEST_F(PhysicsTest, WhoComesToASilentObjectHearsOfItsNextContact) {
    Make<BoxCollider>("floor", {0, -0.5f, 0}).SetSize({20, 1, 20});
    SceneObject& ball = Make<SphereCollider>("ball", {0, 0.6f, 0}).GetSceneObject();
    ball.AddComponent<Rigidbody>();
    // The ball comes to rest while nobody listens.
    world.Run(1);
    auto& witness = ball.AddComponent<Witness>();
    ball.GetTransform().SetPosition({0, 2, 0});
    world.Run(2);
    // The witness doesn't hear of the contact that had begun before it came, but of its end and of
    // the next one.
    EXPECT_THAT(witness.Take(), ElementsAre("ball leaves floor", "ball hits floor"));
}

TEST_F(PhysicsTest, BodyRidesOnAMovingParentUntilItIsFree) {
    SceneObject& cart = SceneObject::Create("cart");
    auto& rider = Make<SphereCollider>("rider", {0, 1, 0}, &cart.GetTransform());
    auto& rigidbody = rider.GetSceneObject().AddComponent<Rigidbody>();
    rigidbody.isKinematic = true;
    for (int i = 0; i < 100; ++i) {
        cart.GetTransform().SetPosition({i * 0.1f, 0, 0});
        cart.GetTransform().SetRotation(Quaternion::Euler(0, i * 7.0f, 0));
        world.Step();
        // Compared exactly, since a hundred conversions to world space and back would let the
        // rider drift.
        ASSERT_EQ(rider.GetTransform().LocalPosition(), (Vector3{0, 1, 0}));
    }
    EXPECT_TRUE(Physics::CheckSphere({9.9f, 1, 0}, 0.1f));

    rider.GetTransform().SetParent(nullptr);
    rigidbody.isKinematic = false;
    world.Run(0.5f);
    // It falls about 1.2 m in half a second, from a height of 1, with no floor below.
    EXPECT_LT(rider.WorldPosition().y, 0);
}

TEST_F(PhysicsTest, JoinedBodiesHangTogetherAndBendOnlyAsFarAsTheyMay) {
    auto& hip = Make<Rigidbody>("hip", {0, 3, 0});
    hip.isKinematic = true;
    const auto limb = [](const char* name, const Vector3& position, Transform& parent, const char* angles) {
        auto& body = Make<Rigidbody>(name, position, &parent);
        auto& shape = body.GetSceneObject().AddComponent<CapsuleCollider>();
        shape.SetRadius(0.1f);
        shape.SetHeight(0.6f);
        shape.SetCenter({0, -0.3f, 0});
        // Switched off while the joint is added and filled, so that it already has its angles when
        // the object becomes active.
        body.SetObjectActive(false);
        auto& joint = body.GetSceneObject().AddComponent<CharacterJoint>();
        FromJson(Json::Parse(angles), joint);
        body.SetObjectActive(true);
        body.drag = body.angularDrag = 2;
        return &body;
    };
    Rigidbody& thigh = *limb("thigh", {}, hip.GetTransform(), R"({"minAngles": [-90, 0, 0], "maxAngles": [90, 0, 0]})");
    Rigidbody& shin =
        *limb("shin", {0, -0.6f, 0}, thigh.GetTransform(), R"({"minAngles": [0, 0, 0], "maxAngles": [120, 0, 0]})");
    const auto bend = [&] {
        // Turns angles such as 350 into -10, so that bending the wrong way gives a negative
        // number.
        return Mathf::DeltaAngle(0, shin.GetTransform().LocalRotation().EulerAngles().x);
    };
    // Both joints may come apart by no more than 5 cm.
    const auto expectWhole = [&] {
        EXPECT_LT(Vector3::Distance(thigh.WorldPosition(), hip.WorldPosition()), 0.05f);
        EXPECT_LT(Vector3::Distance(shin.GetTransform().LocalPosition(), {0, -0.6f, 0}), 0.05f);
    };
    // A knee lets the shin swing backwards, and no farther forwards than straight.
    shin.AddForce({0, 0, -8}, ForceMode::Impulse);
    world.Run(0.1);
    EXPECT_GT(bend(), 20);
    expectWhole();
    world.Run(10);
    EXPECT_TRUE(shin.IsSleeping() && thigh.IsSleeping());
    shin.AddForce({0, 0, 8}, ForceMode::Impulse);
    for (int i = 0; i < 20; ++i) {
        world.Step();
        // The limit is 0, but it gives way a little under such a push.
        EXPECT_GT(bend(), -8);
    }
    EXPECT_GT(thigh.GetTransform().Forward().y, 0.2f);
    expectWhole();
    // What the simulation moves below a moving body goes its own way.
    hip.GetTransform().SetPosition({0, 3, 5});
    world.Run(8);
    // After the jump of 5 m the leg has to hang straight down again: 3 - 0.6 = 2.4.
    EXPECT_NEAR(shin.WorldPosition().y, 2.4f, 0.02f);
    expectWhole();
}

} // namespace
