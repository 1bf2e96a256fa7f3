/*
 * Checks that the props of one level look and act alike on the server and on each client, also for
 * a client that joins late or has hung. Kim joins in the constructor, and Eve joins inside the
 * tests that need a second view. Code passed to On works on the world of that server or client, so
 * the same object id finds each one's own copy. Tests change things on the server or through a
 * client's buttons, let the match run so that messages travel, and compare what the others see.
 * The destructor requires that no test left a complaint.
 */
#include "battle/props/SceneAnimations.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/WorldState.h"
#include "characters/Character.h"
#include "characters/HealthLogic.h"
#include "characters/vehicles/MachineGun.h"
#include "characters/visual/IKLogic.h"
#include "engine/animation/Animator.h"
#include "engine/graphics/SceneView.h"
#include "engine/physics/Rigidbody.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "session/OnlineMatch.h"

#include <gmock/gmock.h>

using namespace Game;

// What stands on the terminal, used by one client and seen by another one.
struct PropsTest : testing::Test {
    PropsTest() {
        match.Join("Kim");
        EXPECT_TRUE(match.Start()) << testing::PrintToString(match.complaints);
        // Only the id is kept, since it is the same in all worlds, while a pointer would belong to
        // the client's world alone.
        own = match.clients[0]->On(
            [](BattleManager& battle) { return battle.LocalCharacter()->NetworkIdentity()->objectId; });
    }
    ~PropsTest() override { EXPECT_THAT(match.complaints, testing::IsEmpty()); }

    // The lookup goes to whichever world is current, so this is called inside On. The id must
    // exist there, because the result is used without a check.
    static Engine::SceneObject& Object(int id) {
        return Vexnet::NetworkEnviroment::World().GetObject(id)->GetSceneObject();
    }
    // Only the server's copy is moved. Clients learn of it when the match runs on.
    void Put(const Engine::Vector3& place) {
        match.server->On([&](auto*) { Object(own).GetTransform().SetPosition(place); });
    }

    OnlineMatch match{Data::LevelId(7), {"Kim", "Eve"}};
    int own = 0;
};

TEST_F(PropsTest, WhatBreaksStaysBrokenForWhoJoinsLate) {
    constexpr int crate = 60;
    // Both halves count: the whole model must be hidden and the broken one shown, so a crate
    // showing both or neither is not broken.
    const auto isBroken = [](BattleManager&) {
        const Engine::Transform& root = Object(crate).GetTransform();
        return !root.Find("Whole")->IsActiveSelf() && root.Find("Broken")->IsActiveSelf();
    };
    EXPECT_FALSE(match.clients[0]->On(isBroken));
    match.server->On([&](auto*) { Object(crate).GetComponent<Health>()->SetValue(0, ImpactDealer::Physics()); });
    match.Run(0.5);
    EXPECT_TRUE(match.clients[0]->On(isBroken));
    // Eve was not there when the crate broke, so she can only know it from the state she gets on
    // joining.
    match.Join("Eve");
    ASSERT_TRUE(match.Start());
    match.Run(0.5);
    EXPECT_TRUE(match.clients[1]->On(isBroken));
}

TEST_F(PropsTest, AMountedGunHasToCoolDown) {
    constexpr int gun = 40;
    match.Join("Eve");
    ASSERT_TRUE(match.Start());
    Put({-27.6f, 0.05f, 1.5f});
    match.Run(0.4);
    match.clients[0]->action.contextButton = true;
    match.Run(1.2);
    const auto record = [](BattleManager&) {
        return Object(gun).GetComponent<MachineGun>()->syncData;
    };
    // Exactly one of the gun's handles must be what the right hand reaches for. It is asked of
    // Eve's client, which sees Kim's hands only through synced data.
    const auto holdsOn = [&](BattleManager&) {
        const CharacterLogic::IKLogic& hands = *Object(own).GetComponent<Character>()->ik;
        const auto& handles = Object(gun).GetComponent<MachineGun>()->ikTargets;
        return std::ranges::count(handles, hands.GetIKTarget(hands.sync.rightHandState)) == 1;
    };
    EXPECT_TRUE(match.clients[1]->On(holdsOn));
    match.clients[0]->action.firstAbilityButton = true;
    // Half the burst is gone after 2 s, so all of it takes about 4 s. The next 2.5 s lead past
    // that into the cooling, which is over 3 s later.
    match.Run(2);
    EXPECT_FALSE(match.clients[1]->On(record).isReloading);
    EXPECT_NEAR(match.clients[1]->On(record).useProgress, 0.5f, 0.15f) << "of its burst";
    match.Run(2.5);
    EXPECT_TRUE(match.clients[1]->On(record).isReloading);
    match.Run(3);
    EXPECT_FALSE(match.clients[1]->On(record).isReloading);
}

TEST_F(PropsTest, ADentedCarIsSeenByAll) {
    constexpr int car = 1;
    // The colour is read from the drawn picture, as a dent shows there as a darker bonnet. The
    // index relies on the order in which the car draws its parts.
    const auto bonnet = [](BattleManager&) {
        Engine::Picture picture;
        Object(car).GetComponent<Engine::SkinnedRenderer>()->Draw(picture);
        return picture.solids[2].color.r; // after its floor and what is below the seats
    };
    const float whole = match.clients[0]->On(bonnet);
    match.server->On([](auto*) {
        auto& body = *Object(car).GetComponent<Engine::Rigidbody>();
        body.GetTransform().SetPositionAndRotation({-44, 0.1f, -24.5f}, Engine::Quaternion::Euler(0, 270, 0));
    });
    match.Run(0.1);
    match.server->On([](auto*) { Object(car).GetComponent<Engine::Rigidbody>()->velocity = {-20, 0, 0}; });
    match.Run(1.5);
    EXPECT_LT(match.clients[0]->On(bonnet), whole * 0.7f);
}

// A lift goes by the match's clock, a door opens for who stands before it.
TEST_F(PropsTest, LiftsAndDoorsStandAlikeForWhoJoinsLate) {
    // The generic parameter lets one function serve both sides, as the server hands over a pointer
    // and a client a BattleManager reference.
    const auto heights = [](auto&&) {
        const auto* lift = Engine::Scenes::FindObject<LoopedAnimationSyncHelper>();
        return std::pair(lift->GetTransform().Find("Platform")->Position().y,
                         Object(105).GetTransform().Find("Leaf")->Position().y);
    };
    // Kim stays on the plate for the rest of the test, which keeps the door open while Eve joins.
    Put(match.server->On([](auto*) { return Object(105).GetTransform().Find("Plate")->Position(); }));
    ASSERT_TRUE(match.RunUntil([&] { return match.server->On(heights).second > 2.8f; }, 6));
    match.Join("Eve");
    ASSERT_TRUE(match.Start());
    match.Run(1);
    const auto [lift, door] = match.server->On(heights);
    EXPECT_GT(door, 2.8f);
    for (auto& client : match.clients) {
        // The lift is allowed more difference than the door, because it is moving while the door
        // rests open.
        EXPECT_NEAR(client->On(heights).first, lift, 0.4f);
        EXPECT_NEAR(client->On(heights).second, door, 0.1f);
    }
}

TEST_F(PropsTest, ALiftIsWhereItIsForWhoseDeviceHung) {
    const auto height = [](auto&&) {
        return Engine::Scenes::FindObject<LoopedAnimationSyncHelper>()->GetTransform().Find("Platform")->Position().y;
    };
    ASSERT_TRUE(match.RunUntil([&] { return match.server->On(height) > 0.5f; }, 20));
    // Only the network and the server go on here. The client misses 150 steps and has to find the
    // lift's place again in the second that follows.
    for (int missed = 0; missed < 150; ++missed) {
        match.network.Advance(15);
        match.server->Step();
    }
    match.Run(1);
    EXPECT_NEAR(match.clients[0]->On(height), match.server->On(height), 0.4f);
}

TEST_F(PropsTest, TheTrainStopsForNobody) {
    const auto train = [&] {
        return match.server->On([](auto*) { return Object(50).GetTransform().Find("Train")->Position().z; });
    };
    const auto heal = [&](auto*) {
        auto& health = *Object(own).GetComponent<Health>();
        health.ForceSetValue(health.GetMaxValue(), {});
    };
    // Red counts as shown when the light sticks out of the head. Half the light's depth, less its
    // offset from the middle, must exceed half the head's depth; taking the offset's absolute
    // value tests the side where it reaches least far. Pose comes first, so that the parts stand
    // where the animation has them.
    const auto isRed = [](BattleManager&) { // the signal beside the track, from both sides
        const Engine::Transform& signals = *Object(50).GetTransform().Find("Signals");
        signals.GetComponent<Engine::Animator>()->Pose();
        const Engine::Transform& head = *signals.Find("North")->Find("Head");
        const Engine::Transform& light = *head.Find("Light");
        const auto end = [](const Engine::Transform& part) {
            return part.GetComponent<Engine::ShapeRenderer>()->size.z * part.LocalScale().z / 2;
        };
        return end(light) - std::abs(light.LocalPosition().z) > end(head);
    };
    EXPECT_FALSE(match.clients[0]->On(isRed));
    ASSERT_TRUE(match.RunUntil(
        [&] {
            // The condition is asked again and again while waiting, so he is healed each time and
            // is alive when the train comes.
            match.server->On(heal); // bots may find him before
            return train() > -40;
        },
        40));
    EXPECT_TRUE(match.clients[0]->On(isRed));
    Put({0, 0.05f, -26}); // right before it, and no bot comes first
    DamageType cause{};
    // The cause is taken from the server, where the handler hears of the death, while the client
    // is only asked whether he is dead.
    match.server->On([&](auto*) {
        Object(own).GetComponent<Health>()->onDeath.Add(
            [&](const Health::DeathInfo& info) { cause = info.damageDealer.damageType; });
    });
    const auto isDead = [&] {
        return match.clients[0]->On([&](BattleManager&) { return Object(own).GetComponent<Health>()->IsDead; });
    };
    EXPECT_TRUE(match.RunUntil(isDead, 5));
    EXPECT_EQ(cause, DamageType::Train);
}
