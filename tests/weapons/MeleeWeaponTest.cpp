/*
 * Checks when the butt of the player's rifle strikes by itself and whom a strike hurts. A test
 * puts enemies on the lane, then either lets the player act on his own or calls Attack, and runs
 * the match past the 0.15 s that lie between the start of a strike and its damage. With the damage
 * fixed at 30, the loss of health tells how many strikes landed.
 */
#include "weapons/MeleeWeapon.h"
#include "characters/FallLogic.h"
#include "engine/physics/Collider.h"
#include "weapons/ShootingRange.h"

using namespace Game;

namespace {

// The player's rifle has a butt to strike with.
struct MeleeWeaponTest : ShootingRange {
    MeleeWeaponTest() : rifle(own->weapon->PrimaryWeapon()), butt(dynamic_cast<MeleeWeapon*>(rifle->MeleeWeapon)) {
        Set(*butt, R"({"_damageSettings": {"defaultDamage": {"value": 30}}})");
    }
    int Health(int enemy) { return enemies[enemy]->Health()->GetValue(); }

    AbstractWeapon* rifle;
    // Must stay below rifle, since members are initialized in the order of their declaration and
    // butt is read from it.
    MeleeWeapon* butt;
};

TEST_F(MeleeWeaponTest, StrikesInsteadOfShootingWhereItReaches) {
    const int whole = Health(0);
    Put(*enemies[0], 1.3f);
    EXPECT_TRUE(match.RunUntil([&] { return butt->LastShotTiming > GameTime(); }, 1));
    const double begun = Now();
    EXPECT_EQ(own->weapon->CurrentFireWeapon(), butt);
    EXPECT_EQ(Health(0), whole);
    EXPECT_TRUE(match.RunUntil([&] { return Health(0) < whole; }, 1));
    EXPECT_NEAR(Now() - begun, 0.15, 0.016);
    EXPECT_EQ(Health(0), whole - 30);
    EXPECT_TRUE(rifle->HasFullClip());

    Put(*enemies[0], 6);
    EXPECT_TRUE(match.RunUntil([&] { return !rifle->HasFullClip(); }, 2));
    EXPECT_EQ(own->weapon->CurrentFireWeapon(), rifle);
}

TEST_F(MeleeWeaponTest, NobodyStrikesThroughWallsButAStrikeHitsAllInTheCone) {
    Put(*enemies[0], 1.5f);
    Engine::SceneObject& wall = Engine::SceneObject::Create("Wall");
    wall.GetTransform().SetPosition(Lane(0.8f) + Engine::Vector3(0, 1, 0));
    wall.GetTransform().SetLocalScale({0.1f, 2, 2});
    wall.AddComponent<Engine::BoxCollider>();
    Run(0.5);
    // The enemy is only 1.5 m ahead, but the wall at 0.8 m keeps the player from starting a
    // strike.
    EXPECT_EQ(butt->LastShotTiming, GameTime());

    const int whole = Health(0), lucky = Health(1);
    enemies[1]->modificators->avoidMeleeDamageChance = 1;
    Put(*enemies[1], 1.2f, 0.8f);
    // Attack itself doesn't mind the wall, so the enemy behind it loses 30. The second one is
    // struck at as well, but his chance of 1 to avoid it saves him.
    butt->Attack(own, Vexnet::NetworkEnviroment::Now());
    Run(0.3);
    EXPECT_EQ(Health(0), whole - 30);
    EXPECT_EQ(Health(1), lucky);
}

// Or else whoever runs after somebody strikes the air behind him.
TEST_F(MeleeWeaponTest, AStrikeLandsBeforeWhereItsOwnerIsByThen) {
    own->weapon->SetCanUseWeapon(true); // he does nothing by himself
    Put(*enemies[0], 4);
    const int whole = Health(0);
    butt->Attack(own, Vexnet::NetworkEnviroment::Now());
    // The enemy is 4 m away when the strike begins and 4 - 2.7 = 1.3 m when it lands.
    own->GetTransform().SetPosition(Lane(2.7f));
    Run(0.3);
    EXPECT_EQ(Health(0), whole - 30);
}

TEST_F(MeleeWeaponTest, WhoLiesIsStruckWhereHisBodyIsAndNotWhereItLayBefore) {
    Character& other = *enemies[0];
    Put(other, 1.2f);
    int whole = Health(0);
    other.fallLogic->Fall({}, 0.5f);
    ASSERT_TRUE(match.RunUntil([&] { return Health(0) < whole; }, 0.5));
    EXPECT_EQ(Health(0), whole - 30);
    EXPECT_TRUE(other.fallLogic->IsFell());
    own->weapon->SetCanUseWeapon(true); // he does nothing more by himself
    ASSERT_TRUE(match.RunUntil([&] { return !other.fallLogic->IsFell(); }, 10));
    Put(other, 12);
    Run(0.3); // a strike may be on its way
    // Read again, because the strikes before have changed it.
    whole = Health(0);
    butt->Attack(own, Vexnet::NetworkEnviroment::Now());
    Run(0.3);
    EXPECT_EQ(Health(0), whole);
}

} // namespace
