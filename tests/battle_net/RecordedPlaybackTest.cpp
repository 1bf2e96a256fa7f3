/*
 * Records a scene that counts its steps and fires a trigger now and then, rebuilds the scene from
 * nothing and checks that playback shows the same. Only the storage passes from the first run to
 * the second; network, scene and components are made anew by each Start and torn down by Stop. The
 * counter equals the step at which it was set, so its value tells how far playback has come.
 */
#include "battle_net/TestMatch.h"
#include "battle_net/sync/Director.h"
#include "engine/TestWorld.h"

#include <gmock/gmock.h>

using namespace Vexnet;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// A scene of one object, offline. What it does is recorded, and then seen again in a second run.
class RecordedPlaybackTest : public testing::Test {
protected:
    // The scene stays inactive until status, delay, storage and variables are in place, so that
    // nothing in it starts half set up. The storage is handed over by address and must outlive the
    // scene.
    void Start(RecordStatus status, float playDelay = 0) {
        NetworkEnviroment::Init(NetworkType::Offline, config);
        scene = &Engine::SceneObject::Create("Scene");
        scene->SetActive(false);
        auto& director = scene->AddComponent<Director>();
        director._recordStatus = status;
        director._playOnAwake = true;
        director._playDelay = playDelay;
        Engine::SceneObject& actor = Engine::SceneObject::Create("Actor", &scene->GetTransform());
        actor.AddComponent<NetworkIdentity>().recordStorage = {&storage};
        var = &actor.AddComponent<SyncIntVarComponent>();
        var->InitVars({{0, 0, 1000}});
        trigger = &actor.AddComponent<TestTrigger>();
        scene->SetActive(true);
        NetworkEnviroment::World().Init(true);
        NetworkEnviroment::World().SetCountdownUntilPreparation(0);
    }

    void Step() {
        world.Step();
        NetworkEnviroment::TimeManager().FixedUpdate();
        NetworkEnviroment::World().FixedUpdate();
        NetworkEnviroment::World().Update();
    }

    // The scene is destroyed last, and one more step follows before another Start may build the
    // next.
    void Stop() {
        NetworkEnviroment::World().Shutdown();
        NetworkEnviroment::Shutdown();
        Engine::Destroy(scene);
        world.Step();
    }

    void Record(int steps) {
        Start(RecordStatus::Record);
        for (int i = 0; i < steps; ++i) {
            var->SetValue(0, i);
            // Fires at steps 10, 50, 90, 130 and 170, which makes the numbers 0 to 4 in a
            // recording of 200 steps.
            if (i % 40 == 10)
                trigger->Trigger();
            Step();
        }
        // Must come before Stop, which destroys the scene and the director with it.
        scene->GetComponent<Director>()->OnApplicationQuit();
        Stop();
    }

    TestWorld world;
    NetworkConfig config;
    RecordStorage storage;
    Engine::SceneObject* scene = nullptr;
    SyncIntVarComponent* var = nullptr;
    TestTrigger* trigger = nullptr;
};

TEST_F(RecordedPlaybackTest, SceneRunsAgainAsItWasRecorded) {
    Record(200);
    Start(RecordStatus::Play, 0.5f);
    // At 15 ms a step, 0.5 s are 33 whole steps of waiting. The 100 after them pass the triggers
    // of steps 10, 50 and 90.
    for (int i = 0; i < 33 + 100; ++i)
        Step();
    EXPECT_NEAR(var->GetValue(0), 100, 2) << "The delay is a whole number of steps";
    EXPECT_THAT(trigger->played, ElementsAre(0, 1, 2));
    // Runs well past the end of the recording, where the last value, 199, has to stay.
    for (int i = 0; i < 200; ++i)
        Step();
    EXPECT_NEAR(var->GetValue(0), 199, 2);
    EXPECT_THAT(trigger->played, ElementsAre(0, 1, 2, 3, 4));
    EXPECT_THAT(world.Errors(), IsEmpty());
    Stop();
}

} // namespace
