/*
 * Checks the dispatcher that calls registered behaviours once a frame, along with event
 * forwarding, the frame rate counter and two kinds of singletons. Behaviours append their name to
 * a shared string, so a frame is summed up by a text such as "ABC". The order shows how the list
 * is changed during a pass: entries are added at the end, and a removed one is replaced by the
 * last.
 */
#include "core/frame/UpdateManager.h"
#include "core/frame/EventForwarders.h"
#include "core/frame/FastBehaviour.h"
#include "core/frame/FramerateCounter.h"
#include "core/frame/Singletons.h"
#include "engine/TestWorld.h"
#include "engine/scene/Scene.h"
#include "engine/world/Time.h"

#include <gmock/gmock.h>

using namespace Engine;
using testing::ElementsAre;

namespace {

// Shared by the tests below, so it has to be cleared before it is compared.
std::string calls;

struct Member : Utils::FastBehaviour {
    Action<> during;

    void Awake() override { AddEvent(EventType::OnUpdate); }
    void OnUpdateEvent() override {
        calls += GetSceneObject().name;
        if (during)
            std::exchange(during, {})();
    }
};

struct UpdateManagerTest : testing::Test {
    TestWorld world;
    Member& a = SceneObject::Create("A").AddComponent<Member>();
    Member& b = SceneObject::Create("B").AddComponent<Member>();
    Member& c = SceneObject::Create("C").AddComponent<Member>();

    std::string CallsOfFrame() {
        calls.clear();
        world.Step();
        return calls;
    }
};

TEST_F(UpdateManagerTest, RemovalDuringThePassMovesTheLastEntry) {
    EXPECT_EQ(CallsOfFrame(), "ABC");
    b.during = [this] {
        b.SetEnabled(false);
    };
    // C moves into the place of B, which the pass has already visited, so C misses this one frame.
    EXPECT_EQ(CallsOfFrame(), "AB");
    EXPECT_EQ(CallsOfFrame(), "AC");
    b.SetEnabled(true);
    a.during = [this] {
        c.SetEnabled(false);
    };
    // After B is enabled again the order is A, C, B. Removing C ahead of the pass moves B into its
    // place, and B is still reached.
    EXPECT_EQ(CallsOfFrame(), "AB");
}

TEST_F(UpdateManagerTest, EntryAddedDuringThePassIsStillCalled) {
    c.during = [] {
        SceneObject::Create("D").AddComponent<Member>();
    };
    // The pass runs to the current end of the list, not to the end it had at the start.
    EXPECT_EQ(CallsOfFrame(), "ABCD");
    a.RemoveEvent(Utils::FastBehaviour::EventType::OnUpdate);
    // D, the last entry, has taken the place of A.
    EXPECT_EQ(CallsOfFrame(), "DBC");
}

TEST_F(UpdateManagerTest, QuittingCreatesNoDispatcherAnew) {
    world.world.Quit();
    EXPECT_FALSE(Utils::UpdateManager::Exists());
    // Signing off must cope with a dispatcher that is already gone.
    a.SetEnabled(false);
}

TEST(FastBehaviourTest, WhatIsEnabledWhileQuittingNeedsNoDispatcher) {
    TestWorld world;
    auto& object = SceneObject::Create("Late");
    // Inactive, so the behaviour does not wake and register until the world has quit.
    object.SetActive(false);
    object.AddComponent<Member>();
    world.world.Quit();
    object.SetActive(true);
    EXPECT_EQ(Utils::UpdateManager::Instance(), nullptr);
    EXPECT_THAT(world.Errors(), ElementsAre());
}

TEST(FastBehaviourTest, ForwardedCallsEndWithTheBehaviour) {
    struct Mover : Utils::FastBehaviour {
        void Awake() override { AddEvent(EventType::OnAnimatorMove); }
        void OnAnimatorMoveEvent() override { calls += "moved "; }
    };
    TestWorld world;
    auto& object = SceneObject::Create("Mover");
    auto& mover = object.AddComponent<Mover>();
    calls.clear();
    // Registering for the event has put this forwarder on the object. It stays there after the
    // behaviour is destroyed and must then call nobody.
    object.GetComponent<Utils::OnAnimatorMoveEvent>()->OnAnimatorMove();
    Destroy(&mover);
    world.Step();
    object.GetComponent<Utils::OnAnimatorMoveEvent>()->OnAnimatorMove();
    EXPECT_EQ(calls, "moved ");
}

TEST(FramerateCounterTest, FramesASecondAreTheMeanOfEachHalfSecond) {
    TestWorld world;
    const Utils::FramerateCounter& counter = *Utils::FramerateCounter::Instance();
    for (int i = 0; i < 4; ++i)
        world.Step(0.1);
    // Only 0.4 s have passed, and the first mean is not yet due.
    EXPECT_EQ(counter.FPS(), 0);
    Time::SetTimeScale(0);
    world.Step(0.1);
    Time::SetTimeScale(0.5f);
    world.Step(0.25);
    // Four frames at 10 a second and one at 1 / 0.25 = 4, divided by 5. The frame with a time
    // scale of 0 is left out, and a scale of 0.5 does not distort the rate.
    EXPECT_NEAR(counter.FPS(), (4 * 10 + 4) / 5.0, 0.001);
}

struct Manager : Utils::SingletonCrossSceneAutoCreate<Manager> {};
struct Board : Utils::Singleton<Board> {};

TEST_F(UpdateManagerTest, ManagersSurviveSceneLoadsAndBoardsDoNot) {
    Manager* manager = Manager::Instance();
    // The manager creates itself on first use, whereas a board has to be put into the scene.
    EXPECT_THAT(manager->GetSceneObject().name, testing::StartsWith("(singleton) "));
    auto& board = SceneObject::Create("Board").AddComponent<Board>();
    auto& newer = SceneObject::Create("Newer").AddComponent<Board>();
    Destroy(&board);
    world.Step();
    // Once the older board is destroyed, the remaining one is the instance.
    EXPECT_EQ(Board::Instance(), &newer);
    Scenes::Load("First");
    world.Run(0.1);
    EXPECT_EQ(Manager::Instance(), manager);
    EXPECT_EQ(Board::Instance(), nullptr);
    EXPECT_THAT(world.Errors(), ElementsAre());
}

} // namespace
