#include "engine/graphics/ParticleSystem.h"
#include "weapons/ShootingRange.h"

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
    // The particles that fly now near a point.
    static int Near(const Engine::Vector3& place) {
        int count = 0;
        for (const auto* system : Engine::Scenes::FindObjects<Engine::ParticleSystem>())
            system->ForEachParticle([&](const Engine::ParticleSystem::Particle& particle) {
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
    EXPECT_EQ(Near(Target()), 4);
    Run(0.06);
    EXPECT_EQ(Near(muzzle), 0);
    Run(0.4);
    EXPECT_EQ(Near(Target()), 0);
}

TEST_F(ShotLooksTest, DelayedFlashComesLater) {
    AbstractWeapon& weapon = *own->weapon->PrimaryWeapon();
    Set(weapon, R"({"_muzzleFlashDelay": 0.1})");
    const Engine::Vector3 muzzle = weapon.GetTransform().Find("Muzzle")->Position();
    Shoot(weapon);
    Run(0.08);
    EXPECT_EQ(Near(muzzle), 0);
    Run(0.05);
    EXPECT_EQ(Near(muzzle), 4);
}

} // namespace
