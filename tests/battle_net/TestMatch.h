/*
 * Runs one side of a network match, server or client, in a world of its own, so that a test can
 * hold both sides in one process. Start builds the network environment and the networked boxes,
 * Connect makes a client join, Step moves the side on, and Stop takes everything down again. Only
 * the destructor opens the scope of its world by itself, so a caller of the other methods has to
 * make that world the current one first.
 */
#pragma once

#include "battle_net/BuiltInMessages.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/NetworkInfo.h"
#include "battle_net/TimeManager.h"
#include "battle_net/peers/ClientEntity.h"
#include "battle_net/peers/ServerEntity.h"
#include "battle_net/sync/TriggerComponent.h"
#include "battle_net/sync/WorldState.h"
#include "battle_net/sync/components/SyncPoseComponents.h"
#include "battle_net/sync/components/SyncVarComponents.h"
#include "engine/world/World.h"

// An event of the game's own, numbered so that the receiver can tell the order.
class TestTrigger : public Vexnet::TriggerComponent<TestTrigger, int> {
    REFLECTED(TestTrigger)

public:
    static int Number() { return 66; }
    // Counts up from 0, so an orderly receiver ends with 0, 1, 2 and so on in played. Fields gives
    // the number a range of 0 to 1000, which the first 1001 events stay within.
    void Fill(int& payload) { payload = next++; }
    void Fields(Vexnet::Wire& wire, int& payload) { wire.Int(payload, 0, 1000); }

    void Awake() override {
        OnTrigger.Add([this](Vexnet::AbstractTriggerMessage& msg) {
            played.push_back(static_cast<TriggerMessage&>(msg).payload);
        });
    }

    int next = 0;
    std::vector<int> played;
};

// One side of a match: a world of its own with the same objects on each side.
class TestSide {
public:
    explicit TestSide(Vexnet::NetworkType type, int objects = 3) : type(type), _objects(objects) {}
    ~TestSide() {
        // The test's current world may be another one when this runs, and Stop destroys objects
        // and steps this one.
        Engine::World::Scope scope(world);
        if (Vexnet::NetworkEnviroment::IsActive())
            Stop();
    }

    void Start() {
        Vexnet::NetworkEnviroment::Init(type, config);
        for (int i = 0; i < _objects; ++i) {
            Engine::SceneObject& object = Engine::SceneObject::Create("Box");
            // Ids go down while the boxes are made, 10, 9, 8 for three, so id and place in the
            // list differ. Both sides count alike, which gives a box the same id on each.
            object.AddComponent<Vexnet::NetworkIdentity>().objectId = 10 - i;
            object.AddComponent<Vexnet::SyncTransformComponent>();
            auto& var = object.AddComponent<Vexnet::SyncIntVarComponent>();
            var.InitVars({{0, 0, 1000}});
            auto& trigger = object.AddComponent<TestTrigger>();
            trigger._sendType = Vexnet::UDPSendType::Reliable;
            trigger._ignoreTimeoutTriggers = false;
            boxes.push_back(&object);
        }
        Vexnet::NetworkEnviroment::World().Init(false);
        Vexnet::NetworkEnviroment::World().SetCountdownUntilPreparation(0);
    }

    void Stop() {
        Vexnet::NetworkEnviroment::World().Shutdown();
        Vexnet::NetworkEnviroment::Shutdown();
        for (const auto& box : boxes)
            Engine::Destroy(box.Get());
        boxes.clear();
        world.Step(0);
    }

    void Connect(int port) {
        Vexnet::ClientEntity& client = Vexnet::NetworkEnviroment::Client();
        // Must be added before ConnectToServer. A test has nothing to load, so the client reports
        // the end of loading as soon as its authentication is sent.
        client.onAuthMessageSent.Add([&client] { client.SendLoadingFinishedMessage(); });
        client.InitHost(0, 1);
        client.ConnectToServer("player", "session", nullptr, "127.0.0.1", port);
    }

    void Step(double seconds = Engine::World::FixedDeltaTime) {
        using Vexnet::NetworkEnviroment;
        if (!NetworkEnviroment::IsActive())
            return;
        // A step of the world may hold no fixed step or several. Comparing the counter gives the
        // time manager just as many: from 10 to 12 means two calls.
        const std::uint64_t before = world.clock.fixedStep;
        world.Step(seconds);
        for (std::uint64_t step = before; step < world.clock.fixedStep; ++step)
            NetworkEnviroment::TimeManager().FixedUpdate();
        if (type == Vexnet::NetworkType::Server) {
            NetworkEnviroment::Server().ReceiveData();
            NetworkEnviroment::World().FixedUpdate();
            NetworkEnviroment::Server().FixedUpdate();
            return;
        }
        NetworkEnviroment::TimeManager().Update();
        NetworkEnviroment::Client().ReceiveData();
        NetworkEnviroment::World().Update();
        if (sendsProbes) {
            auto probe = Vexnet::GetMessage<Vexnet::LatencyInfoMessage>();
            probe->clientTime = NetworkEnviroment::Now().InMilliseconds();
            NetworkEnviroment::Client().SendMessage(std::move(probe), Vexnet::UDPSendType::Unreliable);
        }
        NetworkEnviroment::Client().Update();
    }

    template <class T>
    T& Get(int box) {
        // Takes the place in the order of creation, not the objectId: box 0 is the one with id 10.
        // Valid only between Start and Stop.
        return *boxes[static_cast<std::size_t>(box)]->GetComponent<T>();
    }

    Engine::World world;
    Vexnet::NetworkType type;
    Vexnet::NetworkConfig config;
    std::vector<Engine::Ref<Engine::SceneObject>> boxes;
    bool sendsProbes = true;

private:
    int _objects;
};
