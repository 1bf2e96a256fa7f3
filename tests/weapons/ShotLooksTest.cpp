/*
 * Fires weapons on a simulated range and judges what a player would see by counting live particles
 * and reading where they are. The fixture sets an enemy 8 units down the lane; a shot aims,
 * attacks at the current network time, and Run then moves the simulation on until the effect
 * should have appeared or died. Settings are changed between shots of one match, so effects must
 * follow them without a restart. One test needs no fixture: it casts rays through whole levels to
 * find colliders without a material preset.
 */
#include "battle_net/TimeManager.h"
#include "content/battle/GameplayConfig.h"
#include "core/settings/LocalSettings.h"
#include "core/settings/LocalSwitch.h"
#include "engine/graphics/ParticleSystem.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "weapons/BulletTrails.h"
#include "weapons/ShootingRange.h"
#include "weapons/WeaponGeometry.h"

#include <set>

using namespace Game;

namespace {

struct ShotLooksTest : ShootingRange {
    ShotLooksTest() {
        Put(*enemies[0], 8);
        own->weapon->SetCanUseWeapon(true);
        Run(0.5);
    }
    void Shoot(AbstractWeapon& weapon) {
        weapon.Aim(enemies[0]->BattleEntity()->GetAimTarget(0)->Position());
        weapon.Attack(own, Vexnet::NetworkEnviroment::Now());
    }
    // The particles that fly now near a point, but for bullets and blood.
    static int Near(const Engine::Vector3& place) {
        // Bullet trails pass close to both the muzzle and the target, so counting them would spoil
        // the exact numbers expected there.
        int count = 0;
        for (const auto* system : Engine::Scenes::FindObjects<Engine::ParticleSystem>())
            if (!system->GetComponent<BulletTrailsSystem>() && !system->GetSceneObject().name.starts_with("Wound"))
                system->ForEachParticle([&](const Engine::ParticleSystem::Particle& particle) {
                    // The comparison adds 1 or 0, so a particle exactly 0.6 away no longer counts.
                    count += Engine::Vector3::Distance(particle.position, place) < 0.6f;
                });
        return count;
    }
    Engine::Vector3 Target() { return enemies[0]->BattleEntity()->GetAimTarget(0)->Position(); }
};

TEST_F(ShotLooksTest, MuzzleFlashesAndTheTargetThrowsChips) {
    AbstractWeapon& weapon = *own->weapon->PrimaryWeapon();
    const Engine::Vector3 muzzle = weapon.GetTransform().Find("Muzzle")->Position();
    EXPECT_EQ(Near(muzzle) + Near(Target()), 0);
    Shoot(weapon);
    EXPECT_EQ(Near(muzzle), 4);
    EXPECT_GE(Near(Target()), 4) << "and it bleeds";
    // The flash must be gone after 0.06 s, while the chips get 0.46 s in all.
    Run(0.06);
    EXPECT_EQ(Near(muzzle), 0);
    Run(0.4);
    EXPECT_EQ(Near(Target()), 0);

    LocalSwitch::Find("_showMuzzleFlash")->Set(false); // in the middle of the battle
    Shoot(weapon);
    EXPECT_EQ(Near(muzzle), 0);
}

// Across each level in all directions, low enough for boxes and sandbags.
TEST(ShotsAtWalls, ThrowChipsWhateverTheyMeet) {
    for (const char* level : {"Yard", "Depot", "HarborPoint", "Terminal", "Lighthouse", "IslandRoyale"}) {
        TestMatch match(1, false, level);
        ASSERT_TRUE(match.Start());
        const Engine::PhysicsFilter filter{
            static_cast<std::uint32_t>(GameplayConfig::Instance().projectileWeaponRaycastLayer),
            Engine::TriggerQuery::Ignore};
        // A set, so an object struck by many rays is reported once.
        std::set<std::string> bare;
        // 31 by 31 starting points with 8 directions make 7688 rays in a level.
        for (int x = -60; x <= 60; x += 4)
            for (int z = -60; z <= 60; z += 4)
                for (int angle = 0; angle < 360; angle += 45) {
                    const Engine::Vector3 start(static_cast<float>(x), 0.5f, static_cast<float>(z));
                    const Engine::Vector3 way =
                        Engine::Quaternion::Euler(0, static_cast<float>(angle), 0) * Engine::Vector3(0, 0, 1);
                    const auto hit = Engine::Physics::Raycast(start, way, 30, filter);
                    const ColliderMaterial* material = hit ? ColliderExtensions::GetMaterial(hit->collider) : nullptr;
                    // The material is null both for a miss and for a bare collider, so the hit has
                    // to be asked first.
                    if (hit && (!material || !material->Preset()))
                        bare.insert(hit->collider->GetSceneObject().name);
                }
        EXPECT_THAT(bare, testing::IsEmpty()) << level;
    }
}

TEST_F(ShotLooksTest, BulletsLeaveTrailsThatRunToTheTarget) {
    const auto systems = Engine::Scenes::FindObjects<BulletTrailsSystem>();
    ASSERT_EQ(systems.size(), 1u) << "shared by all weapons with the same look";
    auto& particles = *systems[0]->GetComponent<Engine::ParticleSystem>();
    Set(*systems[0], R"({"_speed": 100})");
    // At speed 100 the way of about 8 units takes some 0.08 s, so this lifetime would end the
    // particle long before it arrives unless the trail system keeps it alive.
    particles.startLifetime = 0.01f;
    const auto heads = [&] {
        std::vector<float> ways;
        particles.ForEachParticle(
            [&](const Engine::ParticleSystem::Particle& particle) { ways.push_back(particle.position.x - Lane(0).x); });
        return ways;
    };
    using testing::ElementsAre, testing::FloatNear;
    AbstractWeapon& weapon = *own->weapon->PrimaryWeapon();
    const float muzzle = weapon.GetTransform().Find("Muzzle")->Position().x - Lane(0).x;
    Shoot(weapon);
    // One matcher also demands that there is exactly one particle.
    EXPECT_THAT(heads(), ElementsAre(FloatNear(muzzle, 0.01f)));
    Run(0.03);
    EXPECT_THAT(heads(), ElementsAre(FloatNear(muzzle + 3, 0.2f))) << "it lives until it is there";
    Run(0.2);
    // Now the particle outlives its flight, so its resting place can be read: 0.2 s at speed 100
    // would carry it 20 units, yet it must stop at 7.65.
    particles.startLifetime = 1;
    Shoot(weapon);
    Run(0.2);
    EXPECT_THAT(heads(), ElementsAre(FloatNear(8 - 0.35f, 0.2f))); // the body's surface

    LocalSwitch::Find("_showBullets")->Set(false);
    Shoot(weapon);
    // The one left is the trail of the shot before, still within its lifetime of 1; a second would
    // come from the shot just fired.
    EXPECT_EQ(heads().size(), 1u);
}

TEST_F(ShotLooksTest, WhoSwitchesBloodOffInTheBattleStillSeesPeopleHeal) {
    const auto seen = [](std::string_view name) {
        int count = 0;
        for (const auto* system : Engine::Scenes::FindObjects<Engine::ParticleSystem>())
            if (system->GetSceneObject().name == name)
                system->ForEachParticle([&](const auto&) { ++count; });
        return count;
    };
    Health& health = *enemies[0]->Health();
    for (const bool isBloodShown : {true, false}) {
        LocalSettings::Instance().SetShowBlood(isBloodShown);
        LocalSettings::Instance().SetCanShowHumanBlood(isBloodShown);
        health.SetValue(health.GetMaxValue() / 2, {own, DamageType::Pistol});
        EXPECT_EQ(seen("OwnHit") > 0, isBloodShown);
        health.SetValue(health.GetMaxValue(), {});
        EXPECT_GT(seen("Healing"), 0);
        // Lets the particles of this round die, or the next round would count them as blood shown
        // in spite of the setting.
        Run(3);
    }
}

TEST_F(ShotLooksTest, BarrelsSpinOnlyAfterAShotAlsoWhenTheMatchBegins) {
    AbstractWeapon& gun = Spawn(5);
    const auto angle = [&] {
        return gun.Geometry()->GetTransform().Find("Barrels")->LocalRotation().EulerAngles().z;
    };
    // With the clock this near zero, a weapon that takes an unset time of its last shot for zero
    // would seem to have just fired.
    Vexnet::NetworkEnviroment::TimeManager().CurrentTime = 15;
    Run(0.2);
    EXPECT_EQ(angle(), 0);
    Shoot(gun);
    Run(0.2);
    EXPECT_GT(angle(), 10);
}

TEST_F(ShotLooksTest, DelayedFlashComesLater) {
    AbstractWeapon& weapon = *own->weapon->PrimaryWeapon();
    Set(weapon, R"({"_muzzleFlashDelay": 0.1})");
    const Engine::Vector3 muzzle = weapon.GetTransform().Find("Muzzle")->Position();
    Shoot(weapon);
    Run(0.08);
    EXPECT_EQ(Near(muzzle), 0);
    // This is 0.13 s after the shot and 0.03 s after the flash is due; much later it would be gone
    // again.
    Run(0.05);
    EXPECT_EQ(Near(muzzle), 4);
}

} // namespace
