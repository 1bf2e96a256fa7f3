#include "weapons/ShootingRange.h"

#include "battle_net/sync/WorldState.h"
#include "characters/FallLogic.h"
#include "characters/PhysicsBasedCharacterController.h"
#include "weapons/Explodable.h"
#include "weapons/ProjectileBulletExplodable.h"

using namespace Game;
using Engine::Vector3;

namespace {

struct ExplosionTest : ShootingRange {
    ExplosionTest() : explosion(Engine::SceneObject::Create("Explosion").AddComponent<Explodable>()) {
        Set(explosion, R"({"_damage": 100, "_useDamageCurve": false, "_radius": 4, "_castRadius": 4, "_force": 1})");
        own->weapon->SetCanUseWeapon(true);
        Put(enemy, 10);
        Put(ally, 10, 1.5f);
        Run(0.5);
    }
    void Explode(const Vector3& place) { explosion.Explode(place, {}, own); }

    Explodable& explosion;
    Character& enemy = *enemies[0];
    Character& ally = *friends[0];
};

TEST_F(ExplosionTest, SidesAreHurtAndHealedAsTold) {
    enemy.Health()->ForceSetValue(enemy.Health()->GetMaxValue() - 200, {});
    ally.Health()->ForceSetValue(ally.Health()->GetMaxValue() - 200, {});
    struct Case {
        const char* settings;
        int enemyLoses, allyLoses;
    };
    for (const Case& c : {Case{R"({"_damage": 50})", 50, 50}, Case{R"({"_damageAllies": false})", 50, 0},
                          Case{R"({"_damage": -30})", 0, -30}, Case{R"({"_damage": 10, "_mask": 1})", 0, 0}}) {
        SCOPED_TRACE(c.settings);
        Set(explosion, c.settings);
        const int enemyBefore = Lost(enemy), allyBefore = Lost(ally);
        Explode(Lane(10));
        EXPECT_EQ(Lost(enemy) - enemyBefore, c.enemyLoses);
        EXPECT_EQ(Lost(ally) - allyBefore, c.allyLoses);
    }
    EXPECT_EQ(enemy.Health()->LastImpactDealer, (ImpactDealer{own, DamageType::FragGrenade}));
}

TEST_F(ExplosionTest, WhoStandsNearerLosesMoreAndAWiderOneCountsOnce) {
    Put(ally, 12.5f);
    Run(0.1);
    Set(explosion, R"({"_useDamageCurve": true})");
    Explode(Lane(10));
    EXPECT_GT(Lost(enemy), 70);
    EXPECT_GT(Lost(ally), 10);
    EXPECT_LT(Lost(ally), 60);

    Put(ally, 17);
    Run(0.1);
    const int before = Lost(ally);
    explosion.RadiusMult = 2;
    Explode(Lane(10));
    EXPECT_GT(Lost(ally), before);
    const int after = Lost(ally);
    Explode(Lane(10));
    EXPECT_EQ(Lost(ally), after);
}

TEST_F(ExplosionTest, ItPushesAndKnocksDownButNotTheOwnSide) {
    Set(explosion, R"({"_force": 6, "_fallAllies": false, "_damage": 0})");
    Explode(Lane(9));
    match.Step();
    EXPECT_GT(enemy.PBController()->Velocity().x, 1);
    EXPECT_LT(ally.PBController()->Velocity().Magnitude(), 1);
    EXPECT_FALSE(enemy.fallLogic->IsFell());
    Run(1);
    Set(explosion, R"({"_force": 30})");
    Explode(enemy.GetTransform().Position());
    Explode(ally.GetTransform().Position());
    EXPECT_TRUE(enemy.fallLogic->IsFell());
    EXPECT_FALSE(ally.fallLogic->IsFell());
}

TEST_F(ExplosionTest, BulletsExplodeWhereTheyEndAndHurtEverybodyThere) {
    Engine::SceneObject& object = Engine::SceneObject::Create("Bullets");
    object.SetActive(false);
    auto& bullets = object.AddComponent<ProjectileBulletExplodable>();
    Refer(bullets, "_explodableTemplate", &explosion);
    object.SetActive(true);
    ProjectileWeapon& gun = Spawn(1, own);
    Refer(gun, "_bulletExplodable", &bullets);
    gun.GetTransform().SetPositionAndRotation(Lane(0) + Vector3::Up(), Engine::Quaternion::Euler(0, 90, 0));
    gun.Attack(own, Vexnet::NetworkEnviroment::Now());
    EXPECT_EQ(Lost(ally), 100);
    EXPECT_GT(Lost(enemy), 100);
}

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
    own->Health()->ForceSetValue(0, {});
    Run(0.3);
    EXPECT_EQ(Lost(enemy), 100);
}

} // namespace
