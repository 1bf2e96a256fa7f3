/*
 * Checks how scene objects live: the order of component callbacks, transforms below moving
 * parents, copying, routines, fixed steps and events. Most tests attach small components that
 * record what is called, change the scene, step the world and compare the record. Creating and
 * activating objects calls Awake and OnEnable at once, while Start, Update and the end of
 * destroyed objects wait for the next step, so the place of each world.Step matters. The diary is
 * shared by all tests and emptied before each one.
 */
#include "engine/TestWorld.h"

#include "engine/base/Event.h"
#include "engine/object/Ref.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/Scene.h"
#include "engine/world/Time.h"

#include <gmock/gmock.h>

#include <stdexcept>
#include <utility>

using namespace Engine;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

std::vector<std::string> diary;

// Writes every callback into the diary with the prefix and the name of its object, so one list
// shows the order across several objects. A test that attaches no other recorder can thus compare
// whole sequences.
struct Diarist : Component {
    REFLECTED(Diarist)

    std::string prefix;
    Ref<SceneObject> friendObject;

    void Note(const char* what) { diary.push_back(prefix + GetSceneObject().name + " " + what); }
    void Awake() override { Note("awake"); }
    void OnEnable() override { Note("enable"); }
    void Start() override { Note("start"); }
    void Update() override { Note("update"); }
    void OnDisable() override { Note("disable"); }
    void OnDestroy() override { Note("destroy"); }
};
// Both fields are registered, and the copy test expects both to arrive in the copy.
REFLECT(Diarist, Component, FIELD(prefix), FIELD(friendObject))

std::vector<std::string> TakeDiary() {
    // Reading also empties the diary, so each check sees just what happened since the last one.
    return std::exchange(diary, {});
}

struct SceneTest : testing::Test {
    void SetUp() override { diary.clear(); }
    TestWorld world;
};

TEST_F(SceneTest, ComponentLivesFromWakeUpToDestruction) {
    SceneObject& object = SceneObject::Create("A");
    object.AddComponent<Diarist>();
    EXPECT_THAT(TakeDiary(), ElementsAre("A awake", "A enable"));
    world.Step();
    EXPECT_THAT(TakeDiary(), ElementsAre("A start", "A update"));
    const Ref<SceneObject> reference = &object;
    // Destroy only marks the object. The reference stays valid until the next step, in which the
    // component still gets its Update before it is disabled and destroyed.
    Destroy(&object);
    EXPECT_TRUE(reference);
    world.Step();
    EXPECT_FALSE(reference);
    EXPECT_THAT(TakeDiary(), ElementsAre("A update", "A disable", "A destroy"));
}

TEST_F(SceneTest, InactiveObjectWakesWhenItFirstBecomesActive) {
    SceneObject& parent = SceneObject::Create("P");
    parent.SetActive(false);
    SceneObject& child = SceneObject::Create("C", &parent.GetTransform());
    auto& diarist = child.AddComponent<Diarist>();
    // Two things keep this component asleep: the inactive parent and its own switch. Activating
    // the parent is enough for Awake, but OnEnable and Start wait until the component itself is
    // enabled.
    diarist.SetEnabled(false);
    world.Step();
    EXPECT_THAT(TakeDiary(), IsEmpty());
    parent.SetActive(true);
    world.Step();
    EXPECT_THAT(TakeDiary(), ElementsAre("C awake"));
    diarist.SetEnabled(true);
    world.Step();
    parent.SetActive(false);
    world.Step();
    parent.SetActive(true);
    world.Step();
    // Start comes once in a lifetime, so the second enabling is followed directly by an update.
    EXPECT_THAT(TakeDiary(), ElementsAre("C enable", "C start", "C update", "C disable", "C enable", "C update"));
}

TEST_F(SceneTest, PlacesFollowThoseAboveHoweverSeldomAnybodyLooks) {
    struct Watcher : TransformWatcher {
        void OnTransformChanged() override { ++changes; }
        int changes = 0;
    } watcher;
    Transform& cart = SceneObject::Create("cart").GetTransform();
    Transform& crate = SceneObject::Create("crate", &cart).GetTransform();
    Transform& cat = SceneObject::Create("cat", &crate).GetTransform();
    cat.SetLocalPosition({0, 1, 0});
    EXPECT_EQ(cat.Position(), (Vector3{0, 1, 0}));
    // The cart moves twice with no reading in between. If the first move marks the places below as
    // outdated, the second must not lose that mark.
    cart.SetPosition({1, 0, 0});
    cart.SetPosition({2, 0, 0});
    EXPECT_EQ(cat.Position(), (Vector3{2, 1, 0}));

    // Onto something that moved while nobody looked at it.
    Transform& ship = SceneObject::Create("ship").GetTransform();
    ship.SetPosition({0, 0, 10});
    // With false the cart keeps its local position (2, 0, 0) instead of its place in the world, so
    // the cat lands at (2, 1, 10).
    cart.SetParent(&ship, false);
    EXPECT_EQ(cat.Position(), (Vector3{2, 1, 10}));

    cat.AddWatcher(watcher);
    ship.SetPosition({0, 0, 20});
    ship.SetPosition({0, 0, 30});
    // The watcher hears of both moves, although nobody asked for the position between them.
    EXPECT_EQ(std::exchange(watcher.changes, 0), 2);
    crate.SetParent(nullptr);
    // Changing the parent may itself count as a change. The number is reset, as only the ship's
    // later move matters here: it must no longer reach the cat.
    watcher.changes = 0;
    ship.SetPosition({});
    EXPECT_EQ(watcher.changes, 0);
    crate.SetPosition({5, 0, 0});
    crate.SetPosition({6, 0, 0});
    EXPECT_EQ(watcher.changes, 2);
    EXPECT_EQ(cat.Position(), (Vector3{6, 1, 0}));
    // The watcher is a local variable and ends before the fixture's world does, so the cat must
    // let go of it first.
    cat.RemoveWatcher(watcher);
}

TEST_F(SceneTest, CopyWakesCompleteAndPointsIntoItself) {
    SceneObject& original = SceneObject::Create("Original");
    SceneObject& hand = SceneObject::Create("Hand", &original.GetTransform());
    auto& diarist = original.AddComponent<Diarist>();
    diarist.friendObject = &hand;
    diarist.prefix = "my ";
    hand.GetTransform().SetLocalPosition({1, 0, 0});
    TakeDiary();

    SceneObject& copy = Instantiate(original, {0, 5, 0}, Quaternion::Euler(0, 90, 0));
    // The prefix is already in the first note, which means that the fields were copied before
    // Awake ran.
    EXPECT_THAT(TakeDiary(), ElementsAre("my Original awake", "my Original enable"));
    auto* copied = copy.GetComponent<Diarist>();
    // A reference to something inside the original has to point to the matching part of the copy,
    // not back to the original's hand.
    EXPECT_EQ(copied->friendObject.Get(), &copy.GetTransform().GetChild(0).GetSceneObject());
    const Vector3 place = copied->friendObject->WorldPosition();
    // The turn by 90 degrees about y takes the hand's (1, 0, 0) to (0, 0, -1), and the copy's
    // place (0, 5, 0) is added.
    EXPECT_LT(Vector3::Distance(place, {0, 5, -1}), 1e-5f) << place.ToString();
}

TEST_F(SceneTest, WhatAFixedStepDestroysEndsWithItsFrame) {
    struct Spark : Component {
        void FixedUpdate() override { Destroy(&GetSceneObject()); }
    };
    // Frames and steps are counted up in their own ways.
    for (int frame = 0; frame < 300; ++frame) {
        const Ref<SceneObject> spark = &SceneObject::Create("S").AddComponent<Spark>().GetSceneObject();
        // FixedUpdate has to run in this very step and the object has to be gone when it returns.
        // A single frame could pass by luck, so 300 are tried.
        world.Step();
        ASSERT_FALSE(spark) << frame;
    }
}

TEST_F(SceneTest, NobodyIsPassedOverBesideWhoMovesAway) {
    // Changes the list of siblings in the middle of the walk through it. Index 9 lies past the
    // last of the three, so it moves behind the others, and a walk by plain index would then skip
    // A.
    struct Wanderer : Component {
        void OnEnable() override { GetTransform().SetSiblingIndex(9); }
        void OnDisable() override { GetTransform().SetSiblingIndex(9); }
        void OnDestroy() override { GetTransform().SetParent(nullptr); }
    };
    SceneObject& parent = SceneObject::Create("P");
    parent.SetActive(false);
    SceneObject::Create("W", &parent.GetTransform()).AddComponent<Wanderer>();
    SceneObject::Create("A", &parent.GetTransform()).AddComponent<Diarist>();
    SceneObject::Create("B", &parent.GetTransform()).AddComponent<Diarist>();
    parent.SetActive(true);
    EXPECT_THAT(TakeDiary(), ElementsAre("A awake", "A enable", "B awake", "B enable"));
    // By now the wanderer stands last. Put in front again, it moves away once more when it is
    // disabled, ahead of A and B.
    parent.GetTransform().GetChild(2).SetSiblingIndex(0);
    Destroy(&parent);
    world.Step();
    // Destroyed objects finish the step they are in, and all parts are disabled before the first
    // one is destroyed.
    EXPECT_THAT(TakeDiary(), ElementsAre("A start", "B start", "A update", "B update", "A disable", "B disable",
                                         "A destroy", "B destroy"));
}

// It isn't registered for reflection, which is why the error names its base class,
// Engine.Component.
struct Thrower : Component {
    void Update() override { throw std::runtime_error("broken"); }
};

TEST_F(SceneTest, FailingComponentIsReportedAndTheFrameGoesOn) {
    SceneObject::Create("Bad").AddComponent<Thrower>();
    SceneObject::Create("Good").AddComponent<Diarist>();
    world.Step();
    EXPECT_THAT(TakeDiary(), ElementsAre("Good awake", "Good enable", "Good start", "Good update"));
    EXPECT_THAT(world.Errors(), ElementsAre("Bad (Engine.Component): broken"));
}

// Each letter marks a point that a routine has reached, so the string shows how far it came and in
// which order.
struct Runner : Component {
    int steps = 0;
    std::string order;

    Routine Walk() {
        order += 'a';
        co_await NextFrame();
        order += 'b';
        // Walk waits here until the inner routine has finished, so 'd' can't come before 'c'.
        co_await Inner();
        order += 'd';
        co_await Seconds(0.1);
        order += 'e';
        while (true) {
            ++steps;
            co_await FixedStep();
        }
    }
    Routine Inner() {
        co_await Until([this] { return steps == -1; });
        order += 'c';
    }
    Routine SwitchOff() {
        // Switching off its own object ends the routine, but the code runs on to its next wait. So
        // 'x' is still written and 'y' never is.
        co_await NextFrame();
        SetObjectActive(false);
        order += 'x';
        co_await NextFrame();
        order += 'y';
    }
};

TEST_F(SceneTest, RoutineWaitsForFramesConditionsAndTime) {
    auto& runner = SceneObject::Create("R").AddComponent<Runner>();
    RoutineHandle handle = runner.StartRoutine(runner.Walk());
    // A routine runs at once up to its first wait, without a step.
    EXPECT_EQ(runner.order, "a");
    // Disabling the component doesn't stop its routines, unlike switching off the object.
    runner.SetEnabled(false);
    world.Step();
    world.Step();
    EXPECT_EQ(runner.order, "ab");
    // This fulfils the condition in Inner. The next step then goes through 'c' and 'd' together,
    // up to the wait of 0.1 s.
    runner.steps = -1;
    world.Step();
    EXPECT_EQ(runner.order, "abcd");
    world.Run(0.12);
    EXPECT_EQ(runner.order, "abcde");
    const int before = runner.steps;
    world.Step(0.15);
    // A fixed step lasts 0.015 s, so 0.15 s hold 10 of them, and the loop counts once in each.
    EXPECT_EQ(runner.steps, before + 10);
    handle.Stop();
    world.Step(0.15);
    EXPECT_EQ(runner.steps, before + 10);
}

TEST_F(SceneTest, RoutineEndsWithItsObjectEvenFromWithin) {
    auto& runner = SceneObject::Create("R").AddComponent<Runner>();
    const RoutineHandle handle = runner.StartRoutine(runner.SwitchOff());
    world.Run(0.1);
    EXPECT_FALSE(handle.IsRunning());
    EXPECT_EQ(runner.order, "x");
    // The routine ended from within its own run. Destroying the object afterwards has to work
    // without touching it again.
    Destroy(&runner.GetSceneObject());
    world.Step();
}

TEST_F(SceneTest, RoutineThatCantWaitIsReportedAndTheOthersGoOn) {
    struct Waiter : Component {
        // The flag is copied into the routine and its condition, but count points to a variable of
        // the test, which has to outlive the waiting.
        static Routine Wait(bool isBroken, int* count) {
            co_await Until([isBroken] { return isBroken ? throw std::runtime_error("broken") : true; });
            ++*count;
        }
    };
    auto& waiter = SceneObject::Create("W").AddComponent<Waiter>();
    int count = 0;
    const RoutineHandle broken = waiter.StartRoutine(Waiter::Wait(true, &count));
    waiter.StartRoutine(Waiter::Wait(false, &count));
    world.Step();
    // The broken condition throws before its routine can count, so the 1 comes from the other one.
    // The failure costs one error and ends just its own routine.
    EXPECT_EQ(count, 1);
    EXPECT_FALSE(broken);
    EXPECT_EQ(world.Errors().size(), 1u);
}

struct StepClock : Component {
    std::vector<double> times;
    void FixedUpdate() override { times.push_back(Time::Now()); }
};

TEST_F(SceneTest, FixedStepsFollowScaledTimeAndReadAsTheirOwn) {
    auto& clock = SceneObject::Create("C").AddComponent<StepClock>();
    world.Step(0.04);
    // Within a fixed step Now gives the time of that step, not of the frame. 0.04 s hold the steps
    // at 0.015 and 0.03, and the next at 0.045 is still to come.
    EXPECT_THAT(clock.times, ElementsAre(testing::DoubleEq(0.015), testing::DoubleEq(0.03)));
    Time::SetTimeScale(0);
    // At a time scale of 0 a whole second brings no fixed step and leaves Now at 0.04, while
    // unscaled time goes on to 1.04.
    world.Step(1);
    EXPECT_EQ(clock.times.size(), 2u);
    EXPECT_DOUBLE_EQ(Time::Now(), 0.04);
    EXPECT_DOUBLE_EQ(Time::UnscaledTime(), 1.04);
}

struct Listener : Component {
    int calls = 0;
    void Hear() { ++calls; }
};

TEST_F(SceneTest, EventForgetsDestroyedOwnersAndTakesBackByMethod) {
    Event<> event;
    auto& stays = SceneObject::Create("1").AddComponent<Listener>();
    auto& goes = SceneObject::Create("2").AddComponent<Listener>();
    event.Add(&stays, &Listener::Hear);
    event.Add(&goes, &Listener::Hear);
    event.Raise();
    EXPECT_EQ(stays.calls + goes.calls, 2);
    Destroy(&goes.GetSceneObject());
    world.Step();
    // The event still has an entry for the destroyed listener and must pass over it. The test
    // doesn't read goes any more either, as the reference is dead after the step.
    event.Raise();
    EXPECT_EQ(stays.calls, 2);
    // Owner and method together identify the entry, so no handle from Add has to be kept.
    event.Remove(&stays, &Listener::Hear);
    event.Raise();
    EXPECT_EQ(stays.calls, 2);
}

} // namespace
