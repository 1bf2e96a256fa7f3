/*
 * Checks the levels themselves: moving machines, rocket cases, walls, lamps and solid things. The
 * first two tests play online matches and ask the server and its clients for the same networked
 * objects, which have the same ids on all sides. The others load levels into a world of their own
 * and probe them with rays and spheres, or step a single template. Loading isn't finished at once,
 * so those that load a level step the world until there is a BattleManager.
 */
#include "abilities/concrete/AbilityHolders.h"
#include "battle/ColliderTags.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/WorldState.h"
#include "battle_net/sync/components/SyncVarComponents.h"
#include "characters/AbilityLogic.h"
#include "characters/Character.h"
#include "characters/HealthLogic.h"
#include "characters/visual/Landmark.h"
#include "engine/TestWorld.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/assets/Assets.h"
#include "engine/graphics/Lighting.h"
#include "engine/graphics/ParticleSystem.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Scene.h"
#include "session/OnlineMatch.h"

#include <gmock/gmock.h>

using namespace Game;
using Engine::Vector3;

namespace {

constexpr int terminal = 7;

// Of a networked object, or of one below it.
Vector3 PlaceOf(int id, const char* path = "") {
    // Looks in the world of the side that is current, so it has to be called inside On. The id and
    // the path must exist there.
    const Engine::Transform& root = Vexnet::NetworkEnviroment::World().GetObject(id)->GetTransform();
    return (*path ? root.Find(path) : &root)->Position();
}

bool IsExplosionSeen(BattleManager&) {
    return std::ranges::any_of(Engine::Scenes::FindObjects<Engine::ParticleSystem>(), [](const auto* effect) {
        return effect->GetSceneObject().name.starts_with("Explosion") && effect->IsPlaying();
    });
}

} // namespace

// What moves by itself stands in the same place for everybody: the ships on the canal, what the crane sets down, the
// tank with its tracks, and the helicopter, which hurts whoever stands below and is seen firing.
TEST(ArenaTest, TheTerminalsMachinesMoveAlikeForAll) {
    constexpr int tank = 99, helicopter = 111, tug = 115, freighter = 116, load = 117, otherLoad = 118;
    OnlineMatch match(Data::LevelId(terminal), {"Kim", "Eve"});
    match.Join("Kim");
    match.Join("Eve");
    ASSERT_TRUE(match.Start()) << testing::PrintToString(match.complaints);
    // Returns the server's place and checks on the way that no client is further than 2.5 from it,
    // which leaves room for the delay of the network. So each use below is also a comparison.
    const auto compare = [&](int id, const char* path = "") {
        const Vector3 place = match.server->On([&](auto*) { return PlaceOf(id, path); });
        for (auto& client : match.clients)
            EXPECT_LT(Vector3::Distance(client->On([&](BattleManager&) { return PlaceOf(id, path); }), place), 2.5f);
        return place;
    };
    EXPECT_LT(compare(tug).z, -17);
    EXPECT_LT(compare(freighter).z, -49);
    match.Run(38);
    EXPECT_GT(compare(tug).z, 30);
    EXPECT_GT(compare(freighter).z, 10);
    EXPECT_GT(compare(load, "Box").y, 3);
    // With each check it moves the characters to the line z = 0 and quarters their x, so they
    // gather in the middle: 8 becomes 2, then 0.5. There the helicopter can hit them, and the last
    // impact tells whether it did.
    const auto isAnyoneHurt = [&] {
        return match.server->On([&](auto*) {
            return std::ranges::any_of(BattleManager::Instance()->Characters(), [](Character* character) {
                character->GetTransform().SetPosition({character->WorldPosition().x / 4, 0.05f, 0});
                return character->Health()->LastImpactDealer.damageType == DamageType::Helicopter;
            });
        });
    };
    // Only passes the time until the helicopter is near, while its place is compared at each
    // check. The next line has the real condition.
    match.RunUntil([&] { return compare(helicopter).z > -30; }, 22);
    EXPECT_TRUE(match.RunUntil(isAnyoneHurt, 5));
    for (const auto& client : match.clients)
        EXPECT_TRUE(match.RunUntil([&] { return client->On(IsExplosionSeen); }, 0.5));
    // The first box was above 3 while it hung on the crane; now both stand at the same height.
    EXPECT_NEAR(compare(load, "Box").y, 2.6f, 0.01f);
    EXPECT_NEAR(compare(otherLoad, "Box").y, 2.6f, 0.01f);
    EXPECT_GT(compare(tank, "Body").x, -40);
    EXPECT_TRUE(match.clients[0]->On([](BattleManager&) {
        return Vexnet::NetworkEnviroment::World()
            .GetObject(tank)
            ->GetTransform()
            .Find("Body/Smoke")
            ->IsActiveInHierarchy();
    }));
    // The direction of one spoke and the height of the track, as the first client sees them.
    const auto seen = [&] {
        return match.clients[0]->On([](BattleManager&) {
            const Engine::Transform& root = Vexnet::NetworkEnviroment::World().GetObject(tank)->GetTransform();
            return std::pair(root.Find("Body/Left0")->LocalRotation() * Vector3::Up(),
                             root.Find("Body/Track")->LocalPosition().y);
        });
    };
    auto [spoke, track] = seen();
    float rolled = 0; // radians
    // Adds up the signed angle between one look and the next. For a turn about x the cross product
    // of the two directions has the sine as its x, so 0.5 adds about 0.52. Turning back would
    // subtract, and a turn of more than a quarter between two looks would be measured too small.
    // The condition stays false so that the full second is used.
    match.RunUntil(
        [&] {
            const Vector3 last = std::exchange(spoke, seen().first);
            rolled += std::asin(Vector3::Cross(last, spoke).x);
            return false;
        },
        1);
    EXPECT_GT(rolled, 5) << "and not to and fro";
    EXPECT_GT(seen().second, track + 1);
    EXPECT_THAT(match.complaints, testing::IsEmpty());
}

TEST(ArenaTest, TheFirstAtARocketCaseHasItsRocketsEverywhere) {
    OnlineMatch match(Data::LevelId(terminal), {"Kim", "Eve", "Ada"});
    match.Join("Kim");
    ASSERT_TRUE(match.Start()) << testing::PrintToString(match.complaints);
    const Data::AbilityId rockets(20);
    // A pointer is valid on one side only; the id finds the same character on the server and on
    // the clients.
    const int own = match.clients[0]->On(
        [](BattleManager& battle) { return battle.LocalCharacter()->NetworkIdentity()->objectId; });
    const auto character = [&] {
        return Vexnet::NetworkEnviroment::World().GetObject(own)->GetComponent<Character>();
    };
    // The server sets him down near the case, and his own client walks on from there.
    match.server->On([&](auto*) { character()->GetTransform().SetPosition({-5, 0.05f, 12}); });
    match.clients[0]->input = {.speed = 1};
    match.Run(1.5);
    EXPECT_EQ(match.server->On([&](auto*) { return character()->firstAbility->Ability()->Id(); }), rockets);
    // She joins after the case was emptied, so she can know of it only from the state she is sent.
    OnlineMatch::Client& late = match.Join("Eve");
    ASSERT_TRUE(match.RunUntil([&] { return late.IsPlaying(); }, 10));
    match.Run(0.3);
    for (const auto& client : match.clients)
        client->On([&](BattleManager&) {
            const AbstractAbility& ability = *character()->firstAbility->Ability();
            EXPECT_EQ(ability.Id(), rockets);
            EXPECT_TRUE(ability.IsActiveInHierarchy());
            // The level has two cases, and he has taken one.
            EXPECT_EQ(Engine::Scenes::FindObjects<AbilitySpawner>().size(), 1u) << "The other case is still there";
        });

    match.server->On([&](auto*) { character()->GetTransform().SetPosition({5, 0.05f, -13.5f}); });
    match.Run(1);
    // He dies after taking from the second case, so whoever joins now must be told of a dead
    // carrier and of two empty cases.
    match.server->On([&](auto*) { character()->Health()->ForceSetValue(0, {}); });
    OnlineMatch::Client& last = match.Join("Ada");
    ASSERT_TRUE(match.RunUntil([&] { return last.IsPlaying(); }, 10));
    match.Run(0.3);
    last.On([&](BattleManager&) {
        EXPECT_TRUE(character()->Health()->IsDead);
        // The ability is still his, but it is switched off.
        EXPECT_FALSE(character()->firstAbility->Ability()->IsActiveSelf()) << "nobody carries them";
        EXPECT_THAT(Engine::Scenes::FindObjects<AbilitySpawner>(), testing::IsEmpty()) << "he has emptied both";
    });
    EXPECT_THAT(match.complaints, testing::IsEmpty());
}

TEST(ArenaTest, NobodyLeavesALevelOverItsWalls) {
    for (const char* level : {"Yard", "Depot", "HarborControl", "Terminal", "IslandRoyale", "Lighthouse", "Tutorial"}) {
        SCOPED_TRACE(level);
        TestWorld world;
        Engine::Scenes::Load(level);
        while (!BattleManager::Instance())
            world.Step();
        for (const Vector3& way : {Vector3(1, 0, 0), Vector3(-1, 0, 0), Vector3(0, 0, 1), Vector3(0, 0, -1)}) {
            // From above the middle of the level, at a height of 10, the first thing hit in each
            // of the four directions must be a border. A wall that ends lower lets the ray pass.
            const auto hit = Engine::Physics::Raycast({0, 10, 0}, way, 200);
            ASSERT_TRUE(hit);
            EXPECT_TRUE(hit->collider->GetComponent<Border>());
        }
    }
}

// Otherwise it would hang in the air, or stay there when the camera comes close.
TEST(ArenaTest, WallLampsHangAtAWallAndGiveWayToTheCamera) {
    constexpr float lowest = 1, highest = 6; // metres: below those of ships
    // Makes sure that the conditions below don't skip so many lamps that the test checks nothing.
    int count = 0;
    for (const char* level : {"Yard", "Depot", "HarborControl", "HarborPoint", "HarborCase", "Terminal", "IslandRoyale",
                              "IslandFreeForAll", "Lighthouse", "Tutorial"}) {
        TestWorld world;
        Engine::Scenes::Load(level);
        while (!BattleManager::Instance())
            world.Step();
        for (const Engine::Lamp* lamp : Engine::Scenes::FindObjects<Engine::Lamp>()) {
            const Vector3 place = lamp->WorldPosition();
            // Leaves out lamps at other heights, those without a visible shape, those on a post
            // and those on networked objects.
            if (place.y < lowest || place.y > highest || !lamp->GetComponent<Engine::ShapeRenderer>() ||
                lamp->GetTransform().GetParent()->Find("Post") ||
                lamp->GetSceneObject().GetComponentInParent<Vexnet::NetworkIdentity>()) // a train's
                continue;
            const auto* fixture = lamp->GetSceneObject().GetComponentInParent<Landmark>();
            // Something solid must lie within 0.3 of the place where the fixture is mounted. A
            // lamp that doesn't belong to a Landmark fails too.
            EXPECT_TRUE(fixture && Engine::Physics::CheckSphere(fixture->WorldPosition(), 0.3f))
                << level << ' ' << place.ToString();
            ++count;
        }
    }
    EXPECT_GT(count, 20);
}

// On the ground, and on the roofs that lifts and jump pads reach.
TEST(ArenaTest, WhatStandsInTheWayIsSolid) {
    const std::map<const char*, std::vector<Vector3>> levels{
        {"Yard", {{-1.76f, 4.4f, 0.9f}, {2, 4.4f, -1}}},                               // vents
        {"HarborControl", {{-14.54f, 4.4f, 1.26f}, {17.4f, 4.4f, 0}}},                 // vents
        {"Depot", {{18.5f, 1.4f, -11.3f}}},                                            // a crate on a pallet
        {"Terminal", {{-22.5f, 1, 6.3f}, {3.6f, 1, 22.5f}, {-26, 0.3f, 0.35f}}},       // a lift, a signal, sandbags
        {"IslandRoyale", {{-7, 1, 6}, {-11, 3.6f, 10}, {-11, 4, 10}, {-11, 3.6f, 12}}} // a lamp, a roof
    };
    for (const auto& [level, places] : levels) {
        TestWorld world;
        Engine::Scenes::Load(level);
        while (!BattleManager::Instance())
            world.Step();
        for (const Vector3& place : places) {
            // One slot is enough, since only the number of hits matters. Triggers are ignored
            // because nobody is stopped by them.
            Engine::Collider* found = nullptr;
            EXPECT_TRUE(
                Engine::Physics::OverlapSphere(place, 0.05f, {&found, 1}, {.triggers = Engine::TriggerQuery::Ignore}))
                << level << ' ' << place.x << ' ' << place.z;
        }
    }
}

// Whoever comes later has missed the warm-up, and finds an empty place.
TEST(ArenaTest, ARocketIsSeenLeavingOnce) {
    for (const bool isWatched : {true, false}) {
        TestWorld world;
        const Engine::SceneObject& rocket =
            Engine::Instantiate(*Engine::Assets::LoadTemplate("templates/levels/PlatformRocket"));
        auto& effects = *rocket.GetComponent<Vexnet::SyncBoolVarComponent>();
        const auto& flight = *rocket.GetComponent<Engine::ClipPlayer>();
        // The first value starts the warm-up, the second the flight. A latecomer gets only the
        // second.
        effects.SetValue(0, isWatched);
        // Lets the rocket notice the warm-up before it is switched off again. Without this step
        // both cases would look the same to it.
        world.Step();
        effects.SetValue(0, false);
        effects.SetValue(1, true);
        world.Step();
        // Who watched sees the clip still running; for the other it is already at its end.
        EXPECT_EQ(flight.GetTime() < flight.clip->length, isWatched);
    }
}
