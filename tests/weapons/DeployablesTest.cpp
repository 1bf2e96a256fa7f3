/*
 * Tests weapons whose missiles stay where they land, such as barriers, jump pads, antigravity
 * emitters, turrets and charges, along with air strikes and a launcher with several tubes. Most
 * tests arm the player's character at the start of a lane, throw a missile, place others by their
 * distance along it and run the match until something holds or time is up. LifeOf runs the match
 * too, until the missile is gone, and tells how long that took from the call on. Simulated
 * movement is mostly checked against bounds, not exact values.
 */
#include "weapons/MissileRange.h"

#include "battle/BattleEntity.h"
#include "battle/OnlineSide.h"
#include "battle_net/sync/NetworkIdentity.h"
#include "characters/FallLogic.h"
#include "characters/HealthLogic.h"
#include "characters/PhysicsBasedCharacterController.h"
#include "characters/visual/CharacterRagdoll.h"
#include "characters/visual/VisualLogic.h"
#include "engine/graphics/SceneView.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Scene.h"
#include "session/WorldStateExtensions.h"
#include "weapons/missiles/AirStrikeWeapon.h"
#include "weapons/missiles/MissileDefense.h"
#include "weapons/missiles/Obstacles.h"
#include "weapons/missiles/PlantingWeapons.h"

#include <algorithm>

using namespace Game;
using Engine::Vector3;

namespace {

using DeployablesTest = MissileRange;

TEST_F(DeployablesTest, BarriersGrowStandInTheWayAndGo) {
    const auto blocksSight = [] {
        // The line runs at height 1 from 0.5 to 4, across the barrier at 1.
        return Engine::Physics::Linecast(Lane(0.5f) + Vector3::Up(), Lane(4) + Vector3::Up()).has_value();
    };
    AbstractMissile& barrier = Throw(Arm(Barriers));
    EXPECT_NEAR(barrier.WorldPosition().x, Lane(1).x, 0.01);
    Run(0.2);
    EXPECT_NEAR(barrier.GetTransform().LocalScale().y, 0.525, 0.05);
    EXPECT_EQ(barrier.GetTransform().LocalScale().x, 1);
    EXPECT_FALSE(blocksSight());
    Run(0.3);
    EXPECT_EQ(barrier.GetTransform().LocalScale().y, 1);
    EXPECT_TRUE(blocksSight());
    EXPECT_EQ(Obstacle::CarvesColliders().size(), 1u);
    // Counted from here, half a second after the throw. LifeOf ends with the barrier gone, so
    // sight is free right after it.
    EXPECT_NEAR(LifeOf(barrier), 7.9, 0.1);
    EXPECT_FALSE(blocksSight());
    EXPECT_TRUE(Obstacle::CarvesColliders().empty());
}

TEST_F(DeployablesTest, ATrainRunsBarriersOver) {
    AbstractMissile& barrier = Throw(Arm(Barriers));
    Run(0.5);
    EXPECT_TRUE(barrier.IsActiveInHierarchy());
    Engine::SceneObject& line = Engine::Instantiate(*Engine::Assets::LoadTemplate("templates/props/Train"));
    line.GetTransform().Find("Train")->SetPosition(barrier.WorldPosition());
    Run(0.1);
    EXPECT_FALSE(barrier.IsActiveInHierarchy());
}

TEST_F(DeployablesTest, WhoStandsBehindABarrierFiresOverIt) {
    Put(enemy, 10);
    Throw(Arm(Barriers));
    Run(0.5);
    own->weapon->SetCanUseWeapon(false);
    EXPECT_TRUE(match.RunUntil([&] { return Lost(enemy) > 0; }, 2));
}

TEST_F(DeployablesTest, BarriersShelterFromRockets) {
    Throw(Arm(Barriers));
    // The barrier needs this time to grow before the rocket is fired at the enemy behind it.
    // LifeOf below is called to wait for the rocket's end, so its result is dropped.
    Run(0.5);
    Put(enemy, 7);
    LifeOf(Throw(Arm(Rockets)));
    EXPECT_EQ(Lost(enemy), 0);
}

TEST_F(DeployablesTest, JumppadsThrowWhoeverStepsOnThem) {
    Throw(Arm(Jumppads));
    Run(0.5);
    Put(enemy, 2);
    float highest = 0;
    match.RunUntil(
        [&] {
            highest = std::max(highest, enemy.WorldPosition().y);
            // Returning false keeps the match running for the whole 1.5 s, so the highest point is
            // not missed.
            return false;
        },
        1.5);
    EXPECT_GT(highest, 2);
    EXPECT_LT(highest, 6);
}

TEST_F(DeployablesTest, JumppadsThrowAgainWhoIsBackAtOnce) {
    Throw(Arm(Jumppads));
    Run(0.5);
    auto& ceiling = Engine::SceneObject::Create("Ceiling");
    // The underside is at 2.9 - 0.1 = 2.8, which cuts the jump short and brings him back to the
    // pad soon.
    ceiling.GetTransform().SetPosition(Lane(2) + Vector3(0, 2.9f, 0));
    ceiling.AddComponent<Engine::BoxCollider>().SetSize({4, 0.2f, 4});
    Put(enemy, 2);
    int jumps = 0;
    bool isUp = false;
    match.RunUntil(
        [&] {
            const float height = enemy.WorldPosition().y;
            jumps += !isUp && height > 0.4f;
            // Two limits keep trembling around one height from counting twice: he is up above 0.4
            // and down again at 0.15. Heights of 0.5, 0.3, 0.1 and 0.5 make two jumps. The count
            // needs the state of the previous sample, so it comes before this line.
            isUp = height > (isUp ? 0.15f : 0.4f);
            return false;
        },
        3);
    EXPECT_GT(jumps, 1);
}

TEST_F(DeployablesTest, JumppadsThrowNobodyBackWhoBumpsIntoAWall) {
    input.direction = 270; // where the level ends
    Run(0.5);
    Throw(Arm(Jumppads));
    input.speed = 1;
    ASSERT_TRUE(match.RunUntil([&] { return own->WorldPosition().y > 3; }, 3));
    EXPECT_FALSE(match.RunUntil([&] { return own->WorldPosition().x > Lane(0).x; }, 6));
}

TEST_F(DeployablesTest, JumppadsLeaveALiftBesideThemAlone) {
    auto& lift = Engine::SceneObject::Create("Lift");
    lift.GetTransform().SetPosition(Lane(3.5f));
    lift.AddComponent<Engine::Rigidbody>().isKinematic = true;
    // The lift reaches from 2.4 to 4.6, next to the pad that throws people at 2. Being kinematic
    // it is not pushed away, and it carries the enemy at 4.
    lift.AddComponent<Engine::BoxCollider>().SetSize({2.2f, 0.2f, 2});
    Put(enemy, 4);
    Throw(Arm(Jumppads));
    EXPECT_FALSE(match.RunUntil([&] { return enemy.WorldPosition().y > 0.3f; }, 2));
}

TEST_F(DeployablesTest, JumppadsThrowTheWholeBodyOfWhoLiesOnThem) {
    Put(enemy, 2);
    Run(0.3);
    enemy.fallLogic->Fall({}, 4);
    Throw(Arm(Jumppads));
    float lowest = 0; // of all his bones, at the highest point of the jump
    match.RunUntil(
        [&] {
            // In one moment the lowest bone counts, over time the highest such value, so a limb
            // left on the ground would show. 100 is a start that real heights stay below, and
            // empty entries are skipped.
            float now = 100;
            for (const auto& bone : enemy.visual->Ragdoll()->Rigidbodies())
                now = bone ? std::min(now, bone->Position().y) : now;
            lowest = std::max(lowest, now);
            return false;
        },
        2);
    EXPECT_GT(lowest, 1);
}

TEST_F(DeployablesTest, WhatIsAboveAnEmitterFloats) {
    Throw(Arm(AntigravityEmitters));
    Run(0.5);
    Character& fallen = *enemies[1];
    Put(enemy, 4);
    Put(fallen, 4, 1);
    Put(ally, 5, -1);
    fallen.fallLogic->Fall({}, 9);
    Run(2);
    EXPECT_GT(enemy.WorldPosition().y, 1);
    // A fallen character's body is moved by its ragdoll, so the hips are measured and not his own
    // position.
    EXPECT_GT(fallen.visual->Ragdoll()->Hips()->Position().y, 1);
    EXPECT_TRUE(enemy.buffLogic->HasActiveBuff(BuffData::Family::FireRange));
    EXPECT_FALSE(ally.buffLogic->HasActiveBuff(BuffData::Family::FireRange)) << "his own side aims as before";
    Run(7);
    EXPECT_LT(enemy.WorldPosition().y, 0.3f);
}

TEST_F(DeployablesTest, WhatIsTakenAwayLeavesNoMarkBehind) {
    for (const auto& [weapon, mark] : {std::pair{AntigravityEmitters, "Area"}, {Defenses, "DetectionRange"}}) {
        AbstractMissile& missile = Throw(Arm(weapon));
        const auto isMarked = [name = std::string_view(mark)] {
            return std::ranges::any_of(Engine::Scenes::FindObjects<Engine::AreaRenderer>(),
                                       [&](const auto* area) { return area->GetSceneObject().name == name; });
        };
        EXPECT_TRUE(match.RunUntil(isMarked, 4)) << mark;
        // No time passes between this and the check, so the mark has to go together with the
        // missile.
        missile.Destroy();
        EXPECT_FALSE(isMarked()) << mark;
    }
}

TEST_F(DeployablesTest, TheMarkOfItsRangeGoesWithATurret) {
    auto& turret = static_cast<MissileDefense&>(Throw(Arm(Defenses)));
    ASSERT_TRUE(match.RunUntil([&] { return turret.CurrentState() == MissileDefense::State::Mounted; }, 4));
    turret.GetTransform().SetPosition(Lane(9, 2)); // as by a blast
    Run(0.1);
    const auto* mark = Engine::Scenes::FindObject<Engine::AreaRenderer>();
    ASSERT_TRUE(mark);
    EXPECT_LT(Vector3::Distance(mark->WorldPosition(), turret.WorldPosition()), 0.1f);
}

TEST_F(DeployablesTest, AirStrikesFallInARowUnlessTheirCallerFalls) {
    MissileWeapon& weapon = Arm(AirStrikes);
    const auto marks = [] {
        std::vector<float> places;
        for (const auto* mark : Engine::Scenes::FindObjects<AirStrikeTarget>())
            places.push_back(mark->WorldPosition().x - Lane(0).x);
        std::sort(places.begin(), places.end());
        return places;
    };
    Put(enemy, 9);
    Run(0.3);
    weapon.Attack(own, Vexnet::NetworkEnviroment::Now());
    Run(0.55);
    EXPECT_EQ(weapon.ActiveMissilesLength(), 0);
    // The marks come before the bombs, three units apart, with the middle one on the enemy at 9.
    EXPECT_THAT(marks(), testing::Pointwise(testing::FloatNear(0.1f), {6.0f, 9.0f, 12.0f}));
    EXPECT_TRUE(match.RunUntil([&] { return Lost(enemy) > 500; }, 4));
    Run(2);
    EXPECT_TRUE(marks().empty());

    // Behind him the level ends.
    input.direction = 270;
    Run(0.5);
    weapon.Attack(own, Vexnet::NetworkEnviroment::Now());
    Run(0.55);
    // The level's end leaves too little room, so the row is pressed together in front of it
    // instead of reaching through.
    EXPECT_THAT(marks(), testing::Pointwise(testing::FloatNear(0.1f), {-3.1f, -2.3f, -1.6f}));
    Run(3);

    // Along the level's end bombs don't burst at it in the air.
    Put(*own, 0, 3);
    input.direction = 100;
    Run(0.5);
    weapon.Attack(own, Vexnet::NetworkEnviroment::Now());
    ASSERT_TRUE(match.RunUntil([&] { return weapon.ActiveMissilesLength() == 3; }, 3));
    Run(0.1);
    EXPECT_EQ(weapon.ActiveMissilesLength(), 3);
    Run(3);

    weapon.Attack(own, Vexnet::NetworkEnviroment::Now());
    Run(0.3);
    // He falls before the first bomb is out, which takes the marks away and keeps the strike from
    // coming.
    own->fallLogic->Fall({}, 1);
    Run(0.1);
    EXPECT_TRUE(marks().empty());
    Run(1);
    EXPECT_EQ(weapon.ActiveMissilesLength(), 0);
}

TEST_F(DeployablesTest, ATurretThatLiesOnItsSideStandsUp) {
    auto& turret = static_cast<MissileDefense&>(Throw(Arm(Defenses)));
    for (const float side : {90.0f, 180.0f}) {
        // The second round needs a turret that is not mounted yet, or RunUntil would be satisfied
        // at once.
        turret.Init();
        turret.GetTransform().SetPositionAndRotation(Lane(5) + Vector3(0, 0.4f, 0),
                                                     Engine::Quaternion::Euler(side, 0, 0));
        ASSERT_TRUE(match.RunUntil([&] { return turret.CurrentState() == MissileDefense::State::Mounted; }, 4));
        EXPECT_GT(turret.GetTransform().Up().y, 0.99f);
        EXPECT_NEAR(turret.WorldPosition().y, 0, 0.02f);
    }
}

TEST_F(DeployablesTest, ATurretShootsDownWhatEnemiesThrowUntilItsShotsAreSpent) {
    auto& turret = static_cast<MissileDefense&>(Throw(Arm(Defenses)));
    const auto showsItsRange = [] {
        return std::ranges::any_of(Engine::Scenes::FindObjects<Engine::AreaRenderer>(false), [](const auto* area) {
            return area->GetSceneObject().name == "DetectionRange" && area->IsActiveAndEnabled();
        });
    };
    EXPECT_FALSE(showsItsRange());
    EXPECT_TRUE(match.RunUntil([&] { return turret.CurrentState() == MissileDefense::State::Mounted; }, 4));
    EXPECT_TRUE(showsItsRange());
    const auto isShotDown = [&](Character& thrower, Weapon id = Grenades) {
        MissileWeapon& grenades = Spawn<MissileWeapon>(id, &thrower);
        Set(grenades, R"({"_defaultTargetDistance": 6})");
        grenades.Attack(&thrower, Vexnet::NetworkEnviroment::Now());
        const AbstractMissile& grenade = *grenades.GetActiveMissile();
        // A missile that is shot down is gone sooner than it would be by itself, and 1.5 s tells
        // the two apart.
        return LifeOf(grenade) < 1.5;
    };
    EXPECT_FALSE(isShotDown(*own));
    Put(enemy, 9);
    // He faces back along the lane, so what he throws 6 far from 9 comes down near 3, close to the
    // turret.
    enemy.input->ApplyInput({.direction = 270});
    Run(1);
    for (const Weapon id : {Grenades, ClusterGrenades, Rockets})
        EXPECT_TRUE(isShotDown(enemy, id)) << id;
    EXPECT_LT(LifeOf(turret), 1.1);
    EXPECT_FALSE(showsItsRange());
}

// There it is woken before it is made whole.
TEST(ServerTurretTest, CanBeStruckAgainOnceItIsThrownAgain) {
    OnlineSide side(Vexnet::NetworkType::Server, OnlineSide::MakeDocument());
    Character& thrower = *side.Battle().Characters()[0];
    AbstractWeapon::Order order{.owner = &thrower, .spawningIdentity = thrower.NetworkIdentity()};
    order.weapon.id = Data::WeaponId(MissileRange::Defenses);
    int id = 1500;
    auto& weapon = static_cast<MissileWeapon&>(*AbstractWeapon::Spawn(order, id));
    WorldStateExtensions::PrepareComponents(Vexnet::NetworkEnviroment::World());
    const TeamId enemies = thrower.Team() == TeamId::SWAT ? TeamId::GANG : TeamId::SWAT;
    // One throw more than the weapon has missiles, so at least one turret is used twice. A struck
    // one that stayed among the targets, or one that failed to come back, would break the check
    // for exactly one.
    for (std::size_t i = 0; i <= weapon.Missiles().size(); ++i) {
        weapon.Attack(&thrower, Vexnet::NetworkEnviroment::Now());
        AbstractMissile& turret = *weapon.GetActiveMissile();
        EXPECT_THAT(*side.Battle().GetEnemyTargets(enemies), testing::ElementsAre(turret.GetComponent<BattleTarget>()));
        turret.Health()->SetValue(0, {});
        side.RunUntil([] { return false; }, 0.5);
    }
}

struct ChargesTest : MissileRange {
    // The collider is 1 wide by default, so the box's face towards the thrower lies at 1.5 - 0.5 =
    // 1, where the charge is expected to stick.
    ChargesTest() : box(Engine::SceneObject::Create("Box")) {
        box.GetTransform().SetPosition(Lane(1.5f) + Vector3(0, 1.2f, 0));
        box.AddComponent<Engine::BoxCollider>();
    }
    static float Ahead(const AbstractMissile& missile) { return missile.WorldPosition().x - Lane(0).x; }

    Engine::SceneObject& box;
};

TEST_F(ChargesTest, TheyStickToAWallUntilTheyAreSetOff) {
    auto& weapon = static_cast<PlantableWeapon&>(Arm(Charges));
    EXPECT_TRUE(weapon.CanAttachMissile(*own));
    AbstractMissile& charge = Throw(weapon);
    Run(1);
    EXPECT_NEAR(Ahead(charge), 1, 0.01);
    EXPECT_NEAR(charge.GetTransform().Up().x, -1, 0.01) << "flat";

    auto& detonator = Spawn<DetonatorWeapon>(Detonators, own);
    detonator.Attack(own, Vexnet::NetworkEnviroment::Now());
    // Without a target the detonator sets nothing off, even after half a second. With one, the
    // charge goes off 0.5 s later.
    Run(0.5);
    EXPECT_TRUE(IsInUse(charge));
    detonator.DetonationTarget = &charge;
    detonator.Attack(own, Vexnet::NetworkEnviroment::Now());
    EXPECT_TRUE(IsInUse(charge));
    EXPECT_NEAR(LifeOf(charge), 0.5, 0.02);

    Engine::Destroy(&box);
    Run(0.1);
    EXPECT_FALSE(weapon.CanAttachMissile(*own));
    const AbstractMissile& flying = Throw(weapon);
    Run(0.5);
    EXPECT_GT(Ahead(flying), 1.5f);
}

TEST_F(ChargesTest, TheyStickToWhatStandsInTheLevels) {
    box.SetActive(false);
    const auto& weapon = static_cast<PlantableWeapon&>(Arm(Charges));
    for (const char* path : {"props/Crate", "props/Barrel", "vehicles/Car"}) {
        Engine::SceneObject& thing = Add("templates/" + std::string(path), Lane(1.45f));
        Run(0.1);
        EXPECT_TRUE(weapon.CanAttachMissile(*own)) << path;
        // Taken away before the next one comes, so that each thing is tried alone and the empty
        // place is refused.
        thing.SetActive(false);
        Run(0.1);
        EXPECT_FALSE(weapon.CanAttachMissile(*own));
    }
}

TEST_F(ChargesTest, TheyRideOnMovingThingsAndMayFallOff) {
    auto& body = box.AddComponent<Engine::Rigidbody>();
    body.useGravity = false;
    Set(box.AddComponent<RigidbodyMaterial>(), R"({"_missileConnectionMode": 2})");
    AbstractMissile& charge = Throw(Arm(Charges));
    const Vector3 place = charge.WorldPosition() - body.Position();
    // With the default mass of 1 this gives a speed of 0.2: the box rises gently to about 1.4 and
    // the charge rides along. The later jerk of 5 is too much for its hold.
    body.AddForce({0, 0.2f, 0}, Engine::ForceMode::Impulse);
    Run(1);
    EXPECT_GT(body.Position().y, 1.35f);
    EXPECT_LT(Vector3::Distance(charge.WorldPosition() - body.Position(), place), 0.02f);
    body.AddForce({0, 5, 0}, Engine::ForceMode::Impulse);
    Run(1);
    EXPECT_GT(Vector3::Distance(charge.WorldPosition(), body.Position()), 2);
}

TEST_F(ChargesTest, TheyLieOnTheGroundOnceTheirCrateIsBroken) {
    box.AddComponent<Engine::Rigidbody>().isKinematic = true;
    const AbstractMissile& charge = Throw(Arm(Charges));
    Run(0.1);
    // The surface goes without a blow. The charge has to drop to the ground, and half a second
    // later it must lie there and not have sunk through.
    box.SetActive(false);
    EXPECT_TRUE(match.RunUntil([&] { return charge.WorldPosition().y < 0.2f; }, 3));
    Run(0.5);
    EXPECT_GT(charge.WorldPosition().y, 0);
}

TEST_F(DeployablesTest, ACommandoLauncherFiresFromEachTubeOnceItIsMounted) {
    auto& weapon = static_cast<CommandoRPGWeapon&>(Arm(CommandoRockets));
    EXPECT_FALSE(weapon.CanAttack(own));
    weapon.SetMounted(true);
    EXPECT_TRUE(weapon.CanAttack(own));
    // So far to his right.
    const auto fire = [&] {
        weapon.Attack(own, Vexnet::NetworkEnviroment::Now());
        // The missile with the greatest priority is the one just fired, and its place in his own
        // space tells how far to the right it starts.
        const auto newest = std::ranges::max_element(weapon.Missiles(), {}, &MissileWeapon::PriorityMissile::priority);
        return own->GetTransform().InverseTransformPoint(newest->missile->WorldPosition()).x;
    };
    for (const float right : {0.25f, 0.1f, -0.05f, 0.25f})
        EXPECT_NEAR(fire(), right, 0.01);
    Engine::SceneObject& wall = Engine::SceneObject::Create("Wall");
    wall.GetTransform().SetPosition(Lane(0, 0.2f));
    // The wall's near face is 0.2 - 0.05 = 0.15 to his right, so the tube at 0.25 would fire from
    // behind it. Three shots make a full turn of the tubes.
    wall.AddComponent<Engine::BoxCollider>().SetSize({5, 5, 0.1f});
    for (int i = 0; i < 3; ++i)
        EXPECT_LT(fire(), 0.15f) << "not into the wall beside him";
}

} // namespace
