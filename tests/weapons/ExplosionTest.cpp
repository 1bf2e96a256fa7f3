/*
 * Sets off explosions on a shooting range and checks who is hurt, healed, pushed or knocked down,
 * what becomes of props, and which effect and mark stay visible. The fixture shares one
 * Explodable, an enemy and an ally; a test overrides single settings with Set, moves people with
 * Put, lets time pass with Run and compares losses or velocities. Settings that a later Set does
 * not name keep their earlier values, so the order of steps matters. Some tests throw a ball at
 * things that dent instead, and the last one plays a client that only gets the server's trigger.
 */
#include "weapons/ShootingRange.h"

#include "battle/BattlePlayer.h"
#include "battle/OnlineSide.h"
#include "characters/FallLogic.h"
#include "characters/PhysicsBasedCharacterController.h"
#include "core/effects/LifetimeTimers.h"
#include "core/effects/SurfaceMark.h"
#include "engine/assets/Assets.h"
#include "engine/graphics/SceneView.h"
#include "engine/physics/Collider.h"
#include "engine/scene/Scene.h"
#include "weapons/Explodable.h"
#include "weapons/ProjectileBulletExplodable.h"
#include "weapons/WeaponTriggers.h"
#include "weapons/missiles/AbstractMissile.h"
#include "weapons/missiles/MissileWeapon.h"
#include "weapons/objects/BreakableObject.h"
#include "weapons/objects/DestroyableObject.h"

using namespace Game;
using Engine::Vector3;

namespace {

// The damage curve is off, so whoever is within the radius of 4 loses exactly 100, and tests can
// compare whole numbers. Enemy and ally stand 1.5 apart at 10 along the lane, so one blast at
// Lane(10) reaches both. The references to them come from the base, which is built before these
// members.
struct ExplosionTest : ShootingRange {
    ExplosionTest() : explosion(Engine::SceneObject::Create("Explosion").AddComponent<Explodable>()) {
        Set(explosion, R"({"_damage": 100, "_useDamageCurve": false, "_radius": 4, "_castRadius": 4, "_force": 1})");
        own->weapon->SetCanUseWeapon(true);
        Put(enemy, 10);
        Put(ally, 10, 1.5f);
        // Lets the people settle at their new places before a test begins.
        Run(0.5);
    }
    // Names own as the dealer, which decides who counts as an enemy and who as an ally. Tests that
    // need another Explodable call its Explode themselves.
    void Explode(const Vector3& place) { explosion.Explode(place, {}, own); }

    Explodable& explosion;
    Character& enemy = *enemies[0];
    Character& ally = *friends[0];
};

TEST_F(ExplosionTest, SidesAreHurtAndHealedAsTold) {
    // Both start 200 below their maximum, which leaves the ally room to gain 30 in the healing
    // case.
    enemy.Health()->ForceSetValue(enemy.Health()->GetMaxValue() - 200, {});
    ally.Health()->ForceSetValue(ally.Health()->GetMaxValue() - 200, {});
    struct Case {
        const char* settings;
        int enemyLoses, allyLoses;
    };
    // The cases build on each other, as Set changes only the named fields. The second still has
    // the damage of 50 from the first, and the third still has _damageAllies off: a negative
    // damage heals the ally by 30 all the same and leaves the enemy alone. In the fourth the mask
    // leaves both out, so the damage of 10 reaches nobody.
    for (const Case& c : {Case{R"({"_damage": 50})", 50, 50}, Case{R"({"_damageAllies": false})", 50, 0},
                          Case{R"({"_damage": -30})", 0, -30}, Case{R"({"_damage": 10, "_mask": 1})", 0, 0}}) {
        SCOPED_TRACE(c.settings);
        Set(explosion, c.settings);
        // Losses add up over the cases, so each case compares with what was lost before its own
        // blast.
        const int enemyBefore = Lost(enemy), allyBefore = Lost(ally);
        Explode(Lane(10));
        EXPECT_EQ(Lost(enemy) - enemyBefore, c.enemyLoses);
        EXPECT_EQ(Lost(ally) - allyBefore, c.allyLoses);
    }
    EXPECT_EQ(enemy.Health()->LastImpactDealer, (ImpactDealer{own, DamageType::FragGrenade}));
}

TEST_F(ExplosionTest, TheOwnerIsHurtUnlessHeIsSpared) {
    // The explosion has to know the weapon it belongs to before the owner can be told from other
    // people by _canAffectOwner.
    explosion.SetWeaponOwner(own->weapon->CurrentFireWeapon());
    const int before = Lost(*own);
    Explode(Lane(1));
    EXPECT_EQ(Lost(*own) - before, 100);
    Set(explosion, R"({"_canAffectOwner": false})");
    // The same blast again: the total stays at 100, so the second one took nothing from the owner.
    Explode(Lane(1));
    EXPECT_EQ(Lost(*own) - before, 100);
}

// With the curve on, the loss falls with the distance: the enemy stands in the centre, the ally
// 2.5 away, at about five eighths of the radius. The bounds are wide on purpose of the check,
// which is about the order and not about the exact curve.
TEST_F(ExplosionTest, WhoStandsNearerLosesMoreAndAWiderOneCountsOnce) {
    Put(ally, 12.5f);
    Run(0.1);
    Set(explosion, R"({"_useDamageCurve": true})");
    Explode(Lane(10));
    EXPECT_GT(Lost(enemy), 70);
    EXPECT_GT(Lost(ally), 10);
    EXPECT_LT(Lost(ally), 60);

    // Seven away from the blast is outside the radius of 4 but inside the doubled one of 8, so a
    // loss here can only come from a widened explosion.
    Put(ally, 17);
    Run(0.1);
    const int before = Lost(ally);
    // RadiusMult holds for the next explosion only: the first Explode reaches the ally, the
    // second, without setting it again, does not.
    explosion.RadiusMult = 2;
    Explode(Lane(10));
    EXPECT_GT(Lost(ally), before);
    const int after = Lost(ally);
    Explode(Lane(10));
    EXPECT_EQ(Lost(ally), after);

    WeaponModificators& modificators = own->weapon->PrimaryWeapon()->Modificators();
    // The weapon's multiplier comes by another way than RadiusMult and widens the radius to 8
    // again, so the ally at 7 is hit once more.
    modificators.values.MissileExplosionRadiusMult = 2;
    explosion.ApplyWeaponModificators(modificators);
    Explode(Lane(10));
    EXPECT_GT(Lost(ally), after) << "a weapon may make all of them wider";
}

// A fallen character is measured from where the body lies. The blast is 3 away from it, three
// quarters of the radius, so the curve must leave some damage but well under the full 100.
// Knocking is off to keep the blast from adding a fall of its own.
TEST_F(ExplosionTest, WhoLiesOnTheGroundIsHurtByHowFarHeLies) {
    Set(explosion, R"({"_useDamageCurve": true, "_canKnock": false})");
    enemy.fallLogic->Fall({}, 4);
    Run(0.3);
    Explode(enemy.WorldPosition() + Vector3(3, 0, 0));
    EXPECT_GT(Lost(enemy), 0);
    EXPECT_LT(Lost(enemy), 60);
}

TEST_F(ExplosionTest, WhoComesBackIsNotPushedByWhatKilledHim) {
    Set(explosion, R"({"_damage": 5000, "_force": 60, "_canKnock": false})");
    // The blast sits half a metre below the enemy's position, so its strong push goes mostly
    // upwards, while the damage of 5000 kills at once.
    Explode(enemy.WorldPosition() - Vector3(0, 0.5f, 0));
    // The avatar is asked for anew through the player each time, as the one that comes back need
    // not be the object that enemy refers to.
    ASSERT_TRUE(match.RunUntil([&] { return !enemy.Player->ActiveAvatar()->Health()->IsDead; }, 20));
    // One step gives a push left over from the death the chance to show up in the velocity.
    match.Step();
    EXPECT_LT(enemy.Player->ActiveAvatar()->PBController()->Velocity().Magnitude(), 1);
}

TEST_F(ExplosionTest, ItPushesAndKnocksDownButNotTheOwnSide) {
    // Damage is 0, so only the push and the fall are at work. The blast at 9 is one before the
    // enemy, which has to drive him on along the lane, in the direction of x. A force of 6 moves
    // him but does not throw him down.
    Set(explosion, R"({"_force": 6, "_fallAllies": false, "_damage": 0})");
    Explode(Lane(9));
    match.Step();
    EXPECT_GT(enemy.PBController()->Velocity().x, 1);
    EXPECT_LT(ally.PBController()->Velocity().Magnitude(), 1);
    EXPECT_FALSE(enemy.fallLogic->IsFell());
    // Lets the first push die away. The enemy has moved by then, so the stronger blasts below are
    // set at the current positions.
    Run(1);
    Set(explosion, R"({"_force": 30})");
    Explode(enemy.WorldPosition());
    // The ally gets a blast of the same force right at his feet; _fallAllies is still off from the
    // first Set, and he stays standing.
    Explode(ally.WorldPosition());
    EXPECT_TRUE(enemy.fallLogic->IsFell());
    EXPECT_FALSE(ally.fallLogic->IsFell());
}

// The same blast, 1.5 away, is given to a light and a heavy thing. The bounds do not overlap: the
// barrel must get faster than 2, the car must stay under 1 but still move.
TEST_F(ExplosionTest, BarrelsFlyAndCarsOnlyShake) {
    Set(explosion, R"({"_force": 9})");
    for (const auto& [thing, least, most] :
         {std::tuple{"templates/props/Barrel", 2.0f, 9.0f}, {"templates/vehicles/Car", 0.1f, 1.0f}}) {
        const auto& body = *Add(thing, Lane(17) + Vector3(0, 0.1f, 0)).GetComponent<Engine::Rigidbody>();
        Run(1);
        Explode(Lane(15.5f));
        // The velocity is read shortly after the blast, before friction and the ground use it up.
        Run(0.05);
        EXPECT_GT(body.velocity.Magnitude(), least) << thing;
        EXPECT_LT(body.velocity.Magnitude(), most) << thing;
        // Takes the thing out of the scene, so that the next one does not stand in it at the same
        // place.
        body.GetSceneObject().SetActive(false);
    }
}

TEST_F(ExplosionTest, BulletsExplodeWhereTheyEndAndHurtEverybodyThere) {
    Engine::SceneObject& object = Engine::SceneObject::Create("Bullets");
    // The object stays inactive until the template is set, so the component does not begin its
    // work without one.
    object.SetActive(false);
    auto& bullets = object.AddComponent<ProjectileBulletExplodable>();
    Refer(bullets, "_explodableTemplate", &explosion);
    object.SetActive(true);
    ProjectileWeapon& gun = Spawn(1, own);
    Refer(gun, "_bulletExplodable", &bullets);
    // Turning by 90 degrees about the vertical axis points the gun along x, down the lane.
    gun.GetTransform().SetPositionAndRotation(Lane(0) + Vector3::Up(), Engine::Quaternion::Euler(0, 90, 0));
    gun.Attack(own, Vexnet::NetworkEnviroment::Now());
    EXPECT_EQ(Lost(ally), 100);
    EXPECT_GT(Lost(enemy), 100);
}

// The explosion is placed 11 ahead of the character, not of the gun, so it reaches the enemy at 10
// even though the gun points straight up and its bullet hits nobody. It comes 0.2 after the shot,
// which is why nothing is lost right after Attack.
TEST_F(ExplosionTest, AWeaponMayExplodeWithEveryShotUnlessItsOwnerDiesFirst) {
    ProjectileWeapon& gun = Spawn(1, own);
    Refer(gun, "_fireExplosion", &explosion);
    Set(gun, R"({"_isFireExplosionInCharacterCoordinates": true, "_fireExplosionCharacterCoordinates": [0, 0, 11],
                 "_fireExplosionDelay": 0.2})");
    gun.GetTransform().SetRotation(Engine::Quaternion::Euler(-90, 0, 0));
    gun.Attack(own, Vexnet::NetworkEnviroment::Now());
    EXPECT_EQ(Lost(enemy), 0);
    Run(0.3);
    EXPECT_EQ(Lost(enemy), 100);
    gun.Attack(own, Vexnet::NetworkEnviroment::Now());
    // The owner dies within the delay, so the second explosion is dropped and the total stays at
    // 100.
    own->Health()->ForceSetValue(0, {});
    Run(0.3);
    EXPECT_EQ(Lost(enemy), 100);
}

TEST_F(ExplosionTest, ItIsSeenForItsTimeAndLeavesItsMarkOnTheGround) {
    Refer(explosion, "_explosionEffectTemplate", Engine::Assets::LoadTemplate("effects/Explosion"));
    Refer(explosion, "_explosionDecalTemplate",
          Engine::Assets::LoadTemplate("effects/Scorch")->GetComponent<Utils::SurfaceMark>());
    Set(explosion, R"({"_decalsLayerMask": 1})");
    // The copy is made after both templates are set, so it has them from its beginning.
    Explodable& visible = Engine::Instantiate(explosion);
    // Goes through the timers rather than the names alone, because the fixture's own object is
    // called "Explosion" too. Returns null if no timer has that name.
    const auto find = [](std::string_view name) {
        const Engine::SceneObject* found = nullptr;
        for (const auto* timer : Engine::Scenes::FindObjects<Utils::DisableOnFinish>())
            if (timer->GetSceneObject().name == name)
                found = &timer->GetSceneObject();
        return found;
    };
    visible.Explode(Lane(10) + Vector3(0, 0.1f, 0), {}, own);
    ASSERT_TRUE(find("Explosion"));
    ASSERT_TRUE(find("Scorch"));
    EXPECT_NEAR(find("Scorch")->WorldPosition().y, 0, 0.01);
    // The mark looks out of the surface it lies on, so on flat ground its forward axis points up.
    EXPECT_GT(find("Scorch")->GetTransform().Forward().y, 0.99f);
    Run(2);
    EXPECT_FALSE(find("Explosion"));
    EXPECT_TRUE(find("Scorch"));
    // Three above the ground is too high to leave a mark, and the mark of the earlier blast
    // disappears as well.
    visible.Explode(Lane(10) + Vector3(0, 3, 0), {}, own);
    EXPECT_FALSE(find("Scorch"));

    Engine::SceneObject& lift = Engine::SceneObject::Create("Lift");
    // The box has a side of 1, so its top is at 2.5 and the blast at 2.6 is just above it. Moved
    // down to the ground, the lift carries the mark along to 0.5.
    lift.GetTransform().SetPosition(Lane(10) + Vector3(0, 2, 0));
    lift.AddComponent<Engine::BoxCollider>();
    visible.Explode(Lane(10) + Vector3(0, 2.6f, 0), {}, own);
    lift.GetTransform().SetPosition(Lane(10));
    Run(0.1);
    ASSERT_TRUE(find("Scorch"));
    EXPECT_NEAR(find("Scorch")->WorldPosition().y, 0.5f, 0.01f);
    // The blast is 0.4 off the middle of a top that ends at 0.5. The mark is moved back to the
    // middle and scaled down until it fits the width of 1.
    visible.Explode(Lane(10) + Vector3(0.4f, 0.6f, 0), {}, own);
    EXPECT_NEAR(find("Scorch")->WorldPosition().x, Lane(10).x, 0.01f) << "it juts out";
    EXPECT_NEAR(find("Scorch")->GetTransform().LossyScale().x * 2.8f, 1, 0.01f);
    lift.SetActive(false);
    Run(0.1);
    EXPECT_FALSE(find("Scorch")) << "it hangs in the air";
}

// The two parts lie at -1 and 1 along the lane from the car at 5. The ball comes down at 6, on the
// second part, so only Weight(1) may grow.
TEST_F(ExplosionTest, ThingsSufferWhereTheyAreHit) {
    Engine::SceneObject& object = Engine::SceneObject::Create("Car");
    object.SetActive(false);
    object.GetTransform().SetPosition(Lane(5));
    std::vector<Engine::Collider*> parts;
    for (const int side : {-1, 1}) {
        auto& part = object.AddComponent<Engine::BoxCollider>();
        part.SetCenter({static_cast<float>(side), 0.5f, 0});
        parts.push_back(&part);
    }
    // The list of parts is reached through reflection, and the cast must name exactly the type of
    // the field. The order of the parts is the index that Weight takes.
    auto& car = object.AddComponent<DestroyableObject>();
    *static_cast<std::vector<Engine::Collider*>*>(
        DestroyableObject::StaticType.FindField("_destroyableParts")->In(&car)) = parts;
    object.SetActive(true);
    Engine::SceneObject& ball = Engine::SceneObject::Create("Ball");
    ball.GetTransform().SetPosition(Lane(6) + Vector3(0, 3, 0));
    ball.AddComponent<Engine::SphereCollider>();
    ball.AddComponent<Engine::Rigidbody>();
    Run(1);
    EXPECT_EQ(car.Weight(0), 0);
    EXPECT_GT(car.Weight(1), 0.1f);
}

// Compares the drawn barrel before and after a heavy ball falls on it: it must get darker and
// shorter.
TEST_F(ExplosionTest, ABarrelIsBentWhereItWasHit) {
    Engine::SceneObject& barrel = Engine::Instantiate(*Engine::Assets::LoadTemplate("templates/props/Barrel"));
    barrel.GetTransform().SetPosition(Lane(5));
    // Draws into a fresh picture and returns the solid by value, so the first look stays as it was
    // when the barrel changes.
    const auto look = [&] {
        Engine::Picture picture;
        barrel.GetComponent<Engine::SkinnedRenderer>()->Draw(picture);
        return picture.solids[0];
    };
    Run(0.5);
    const Engine::Picture::Solid whole = look();
    Engine::SceneObject& ball = Engine::SceneObject::Create("Ball");
    ball.GetTransform().SetPosition(Lane(5) + Vector3(0, 4, 0));
    ball.AddComponent<Engine::SphereCollider>();
    ball.AddComponent<Engine::Rigidbody>().mass = 100;
    Run(1);
    EXPECT_LT(look().color.r, 0.8f * whole.color.r);
    // The second column of the matrix is the upright axis of the solid, and its length is the
    // height scale.
    const auto height = [](const Engine::Picture::Solid& solid) {
        return Vector3(solid.place.m[4], solid.place.m[5], solid.place.m[6]).Magnitude();
    };
    EXPECT_LT(height(look()), height(whole) - 0.02f);
}

TEST_F(ExplosionTest, TheLightsOfACarStayOnItWhereItIsBent) {
    Engine::SceneObject& car = Add("templates/vehicles/Car", Lane(5) + Vector3(0, 0.8f, 0));
    Run(1);
    // Gives how far ahead the lights are in the car's own space, so that the car being shoved back
    // by the ball does not count, only the bend.
    const auto ahead = [&] {
        Engine::Picture picture;
        car.GetTransform().Find("HeadLights")->GetComponent<Engine::SkinnedRenderer>()->Draw(picture);
        const auto& place = picture.solids.at(0).place.m;
        return car.GetTransform().InverseTransformPoint({place[12], place[13], place[14]}).z;
    };
    const float before = ahead();
    Engine::SceneObject& ball = Engine::SceneObject::Create("Ball");
    ball.GetTransform().SetPosition(car.GetTransform().TransformPoint({0, 0.8f, 3}));
    ball.AddComponent<Engine::SphereCollider>();
    auto& body = ball.AddComponent<Engine::Rigidbody>();
    body.mass = 2000;
    body.velocity = car.GetTransform().Forward() * -15;
    Run(0.5);
    EXPECT_LT(ahead(), before - 0.2f);
}

// The crate has 80 and the blast takes 100, so it breaks. Its pieces are hidden once the crate
// becomes active and appear when it breaks; the crate stays inactive until health, material and
// pieces are linked.
TEST_F(ExplosionTest, ThingsFallToPieces) {
    Engine::SceneObject& crate = Engine::SceneObject::Create("Crate");
    crate.SetActive(false);
    auto& health = crate.AddComponent<Health>();
    Set(health, R"({"_value": 80})");
    crate.AddComponent<Engine::BoxCollider>();
    Refer(crate.AddComponent<ColliderMaterial>(), "_health", &health);
    auto& breakable = crate.AddComponent<BreakableObject>();
    Refer(breakable, "_health", &health);
    Engine::SceneObject& pieces = Engine::SceneObject::Create("Pieces");
    *static_cast<std::vector<Engine::SceneObject*>*>(
        BreakableObject::StaticType.FindField("_brokenObjects")->In(&breakable)) = {&pieces};
    crate.GetTransform().SetPosition(Lane(5));
    crate.SetActive(true);
    EXPECT_FALSE(pieces.IsActiveSelf());
    Explode(Lane(6));
    EXPECT_TRUE(pieces.IsActiveSelf());
}

// A client shows what the server tells and hurts nobody.
TEST(ClientExplosionTest, MissilesExplodeWhereTheServerSays) {
    OnlineSide client(Vexnet::NetworkType::Client, OnlineSide::MakeDocument());
    Character& own = *client.Battle().LocalCharacter();
    AbstractWeapon::Order order{.owner = &own, .spawningIdentity = own.NetworkIdentity()};
    // The cast below is unchecked, so this id has to belong to a missile weapon.
    order.weapon.id = Data::WeaponId(31);
    int id = 1500;
    auto& weapon = static_cast<MissileWeapon&>(*AbstractWeapon::Spawn(order, id));
    weapon.Attack(&own, {});
    // On a client the attack itself sends no missile off.
    EXPECT_EQ(weapon.ActiveMissilesLength(), 0);

    // Plays the part of the server: the message is raised on the missile's own trigger. The effect
    // must appear exactly at the sent position, and the character one away from it keeps full
    // health.
    TriggerExplodableComponent::TriggerMessage message;
    message.payload.position = own.WorldPosition() + Vector3(1, 0, 0);
    weapon.Missiles()[0]
        .missile->NetworkIdentity()
        ->GetTriggerComponent(TriggerExplodableComponent::Number())
        ->OnTrigger.Raise(message);
    const auto* effect = Engine::Scenes::FindObject<Utils::DisableOnFinish>();
    ASSERT_TRUE(effect);
    EXPECT_EQ(effect->WorldPosition(), message.payload.position);
    EXPECT_EQ(own.Health()->GetValue(), own.Health()->GetMaxValue());
}

} // namespace
