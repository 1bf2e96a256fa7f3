/*
 * Checks how thrown, fired and laid weapons fly, whom they harm and when they vanish. Most tests
 * place people on the lane, let the match run briefly, throw, and then wait with LifeOf while the
 * simulation does the work. Lost tells the damage afterwards. A weapon keeps its missiles and uses
 * them again, so the position of one that has gone off can still be read, and it is where it
 * ended. Fields have to be set before the throw that they should affect.
 */
#include "weapons/MissileRange.h"

#include "abilities/modificators/WeaponValueModificators.h"
#include "battle/rules/AbstractPvPGameLogic.h"
#include "battle_net/sync/WorldState.h"
#include "characters/BattleLogic.h"
#include "characters/FallLogic.h"
#include "characters/HealthLogic.h"
#include "characters/controllable/ControllableLogic.h"
#include "content/ReadRecord.h"
#include "engine/assets/Assets.h"
#include "engine/base/Format.h"
#include "engine/graphics/ParticleSystem.h"
#include "engine/graphics/SceneView.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "engine/scene/Scene.h"
#include "weapons/Explodable.h"
#include "weapons/missiles/GasCloud.h"
#include "weapons/missiles/MGLWeapon.h"
#include "weapons/missiles/Mine.h"
#include "weapons/missiles/Rockets.h"

using namespace Game;
using Engine::Vector3;
using testing::ElementsAre;

namespace {

using MissilesTest = MissileRange;

TEST_F(MissilesTest, GrenadesComeDownOnTheEnemyAndSpareTheOwnSide) {
    Put(enemy, 13, -2);
    // Only 1.5 m from the enemy, so a burst that costs the enemy more than 50 happens close to the
    // mate as well.
    Put(ally, 13, -3.5f);
    Run(0.3);
    for (const auto& [id, type] : {std::pair(Launcher, DamageType::MGLGrenade), {Grenades, DamageType::FragGrenade}}) {
        SCOPED_TRACE(id);
        const int before = Lost(enemy);
        EXPECT_LT(LifeOf(Throw(Arm(id))), 2);
        EXPECT_GT(Lost(enemy), before + 50);
        EXPECT_EQ(Lost(ally), 0);
        EXPECT_EQ(Lost(*own), 0);
        EXPECT_EQ(enemy.Health()->LastImpactDealer, (ImpactDealer{own, type}));
        // Healed, so that the damage of the first weapon doesn't add to that of the second.
        enemy.Health()->ForceSetValue(enemy.Health()->GetMaxValue(), {});
    }
    EXPECT_THAT(match.complaints, ElementsAre());
}

TEST_F(MissilesTest, WhoStandsOnARoofHitsWhoIsBelow) {
    constexpr float roof = 4;
    Engine::SceneObject& house = Engine::SceneObject::Create("House");
    // A box reaches half its size to each side of its centre, so it is raised by 2 m to stand on
    // the ground with its roof at 4. It ends 1 m ahead of the player, who has to throw over that
    // edge.
    house.GetTransform().SetPosition(Lane(-1) + Vector3::Up() * (roof / 2));
    house.AddComponent<Engine::BoxCollider>().SetSize({4, roof, 4});
    own->GetTransform().SetPosition(Lane(0) + Vector3::Up() * roof);
    Put(enemy, 6);
    Run(0.3);
    for (const Weapon id : {Launcher, Grenades}) {
        // Nobody heals the enemy between the two weapons, so the loss is counted from here.
        const int before = Lost(enemy);
        LifeOf(Throw(Arm(id)));
        EXPECT_GT(Lost(enemy), before + 50) << id;
    }
}

TEST_F(MissilesTest, WhoSeesAnEnemyPastACornerHitsHimFromThere) {
    Engine::SceneObject& corner = Engine::SceneObject::Create("Corner");
    // The box is 2 m wide and its centre 1.1 m to the right, so it begins 0.1 m beside the
    // straight line to the enemy. A missile that starts farther to the right than that would hit
    // the corner instead.
    corner.GetTransform().SetPosition(Lane(1.7f, 1.1f));
    corner.AddComponent<Engine::BoxCollider>().SetSize({0.5f, 6, 2});
    Put(enemy, 10);
    Run(0.3);
    for (const Weapon id : {Launcher, Rockets}) {
        LifeOf(Throw(Arm(id)));
        EXPECT_GT(Lost(enemy), 50) << id;
        enemy.Health()->ForceSetValue(enemy.Health()->GetMaxValue(), {});
        Run(3); // until he is up again
        // The blast may have moved him, and the second weapon needs the same line past the corner.
        Put(enemy, 10);
        Run(0.3);
    }
}

TEST_F(MissilesTest, FlashGrenadesBlindLongestWhoLooksAtThem) {
    Game::Character& turnedAway = *enemies[1];
    Put(enemy, 12);
    Put(turnedAway, 15); // it bursts behind him
    Put(ally, 12, -1.5f);
    // 270 faces back to the player and 90 away from him. The enemy thus looks towards the grenade
    // and the other one has it behind him.
    enemy.input->ApplyInput({.direction = 270});
    turnedAway.input->ApplyInput({.direction = 90});
    Run(1);
    const Game::AbstractMissile& grenade = Throw(Arm(FlashGrenades));
    LifeOf(grenade);
    const auto blindness = [](const Game::Character& character) {
        // Without the buff there is a null pointer here, which counts as 0 seconds. Otherwise the
        // whole length counts, from the first application to the end, however much of it has
        // already passed.
        const BuffsLogic::Buff* buff = character.buffLogic->GetBuff(BuffData::Family::Blindness);
        return buff ? (buff->endTime - buff->firstApplyTime).InSeconds() : 0;
    };
    EXPECT_GT(blindness(enemy), 1.5);
    EXPECT_GT(blindness(turnedAway), 0);
    EXPECT_LT(blindness(turnedAway), blindness(enemy) / 2);
    EXPECT_EQ(blindness(ally), 0);
    EXPECT_EQ(enemy.Health()->GetValue(), enemy.Health()->GetMaxValue());
}

TEST_F(MissilesTest, TheMissileThatRestedLongestIsTakenAndTheOldestGoesWhenAllFly) {
    MissileWeapon& weapon = Arm(Launcher);
    std::vector<int> taken;
    // Throw doesn't advance the match, so all eight leave at the same moment and none can burst in
    // between. The first six use up the slots from 5 down to 0. The seventh takes slot 5 again,
    // whose missile has flown longest, and the eighth slot 4, so six stay active.
    for (int i = 0; i < 8; ++i) {
        AbstractMissile& missile = Throw(weapon);
        const auto& all = weapon.Missiles();
        taken.push_back(static_cast<int>(
            std::find_if(all.begin(), all.end(), [&](const auto& slot) { return slot.missile == &missile; }) -
            all.begin()));
    }
    EXPECT_THAT(taken, ElementsAre(5, 4, 3, 2, 1, 0, 5, 4));
    EXPECT_EQ(weapon.ActiveMissilesLength(), 6);
}

TEST_F(MissilesTest, ThrowsAreAimedByTheirSpeedAndFanOut) {
    MissileWeapon& weapon = Arm(Launcher);
    Set(weapon, R"({"_desiredVelocity": 10, "_defaultTargetDistance": 10, "_useSpread": true})");
    for (const float angle : {-15.0f, -10.0f, -5.0f, 0.0f}) {
        // Read in the player's own space, where z is ahead and x to the right, so that 0 degrees
        // is straight ahead and -15 to the left. It is read before the match moves on, while
        // gravity has not yet changed it.
        const Vector3 velocity = own->GetTransform().InverseTransformDirection(Throw(weapon).Rigidbody()->velocity);
        EXPECT_NEAR(std::hypot(velocity.x, velocity.z), 10.03, 0.02);
        // 10 m at about 10 m/s take about a second. Half of what gravity takes away in a second is
        // about 4.9, which brings the grenade down at the height where it started.
        EXPECT_NEAR(velocity.y, 4.89, 0.02);
        EXPECT_NEAR(std::atan2(velocity.x, velocity.z) * Engine::Mathf::RadToDeg, angle, 0.1);
    }
}

TEST_F(MissilesTest, WhoMovesOrFallsBeforeItLeavesThrowsNothing) {
    MissileWeapon& weapon = Arm(Grenades);
    Set(weapon, R"({"_cancelOnPositionShift": true})");
    // Set goes by the static type of what it gets, so the cast is needed to reach the fields of a
    // missile weapon's settings.
    Set(static_cast<MissileWeaponSettings&>(*weapon.CharacterRunSettings()), R"({"delay": 0.3})");
    const auto attack = [&] {
        weapon.Attack(own, Vexnet::NetworkEnviroment::Now());
        Run(0.1);
    };
    attack();
    // 0.1 s of the delay of 0.3 s have passed. The next 0.3 s take it past the end, and the
    // grenade leaves.
    EXPECT_TRUE(thrown.empty());
    Run(0.3);
    EXPECT_EQ(thrown.size(), 1u);

    attack();
    // He shifts by 1.2 m while the throw is pending, which cancels it. It is reported through
    // OnThrowFail and adds nothing to thrown.
    Put(*own, 1.2f);
    Run(0.4);
    EXPECT_EQ(failed, 1);
    attack();
    // A fall cancels a pending throw too. He hasn't moved since this attack began, so it is not
    // the shift that counts here.
    own->fallLogic->Fall({}, 1);
    Run(0.4);
    EXPECT_EQ(thrown.size(), 1u);
    EXPECT_EQ(failed, 2);
}

TEST_F(MissilesTest, ADelayedExplosionHappensOnce) {
    AbstractMissile& missile = Throw(Arm(Grenades));
    Set(missile, R"({"_explosionDelay": 0.25})");
    missile.Explode();
    Run(0.15);
    missile.Explode();
    // 0.25 - 0.15 leaves 0.1 s. If the second call started the delay anew it would be 0.25, and if
    // it exploded at once, 0.
    EXPECT_NEAR(LifeOf(missile), 0.1, 0.02);
    missile.Explode(); // asleep
    // The call on the sleeping missile must leave nothing pending, or it would go off within the
    // next half second, which is twice the delay.
    missile.SetObjectActive(true);
    Run(0.5);
    EXPECT_TRUE(IsInUse(missile));
}

TEST_F(MissilesTest, ClusterGrenadesScatterEvenly) {
    AbstractMissile& missile = Throw(Arm(ClusterGrenades));
    // The four children have the ids right after that of their grenade. They are looked up before
    // it bursts and then kept by pointer.
    const auto children = [&] {
        std::vector<Engine::Rigidbody*> found;
        for (int i = 1; i <= 4; ++i)
            found.push_back(Vexnet::NetworkEnviroment::World()
                                .GetObject(missile.NetworkIdentity()->objectId + i)
                                ->GetComponent<Engine::Rigidbody>());
        return found;
    }();
    EXPECT_NEAR(LifeOf(missile), 1.7, 0.05);
    // The children get their velocity from the burst, and it is read one step later, before they
    // have flown far.
    match.Step();
    for (std::size_t i = 0; i < 4; ++i) {
        // The last one is compared with the first, so the four angles go all the way round. Spread
        // evenly they are 360 / 4 = 90 degrees, measured without the height.
        const Vector3 a = children[i]->velocity, b = children[(i + 1) % 4]->velocity;
        EXPECT_NEAR(Vector3::Angle({a.x, 0, a.z}, {b.x, 0, b.z}), 90, 1);
        EXPECT_GT(a.y, 2);
    }
}

TEST_F(MissilesTest, RocketsExplodeInFrontOfWhatTheyHit) {
    Put(enemy, 15);
    Run(0.3);
    const AbstractMissile& rocket = Throw(Arm(Rockets));
    EXPECT_LT(LifeOf(rocket), 2);
    // The rocket flies towards greater x, so this says that it didn't pass through him before it
    // burst.
    EXPECT_LT(rocket.WorldPosition().x, enemy.WorldPosition().x + 0.5f);
    EXPECT_GT(Lost(enemy), 500);
}

TEST_F(MissilesTest, RocketsFlyPastMates) {
    Put(enemy, 8);
    // He stands right in the line of fire, 5 m before the enemy.
    Put(ally, 3);
    Run(0.3);
    EXPECT_LT(LifeOf(Throw(Arm(Rockets))), 2);
    EXPECT_GT(Lost(enemy), 500);
}

TEST_F(MissilesTest, RocketsExplodeBeforeTheWallHoweverFastTheyFly) {
    Engine::SceneObject& wall = Engine::SceneObject::Create("Wall");
    wall.AddComponent<Engine::BoxCollider>().SetSize({1, 4, 6});
    MissileWeapon& weapon = Arm(Rockets);
    for (float ahead = 25; ahead < 26; ahead += 0.1f) { // a step is longer than that
        // The wall is 1 m thick, so its near side is exactly at ahead. For 25 its centre is at
        // 25.5, and the rocket has to end between 23 and 25. Moving it by 0.1 m each time lets
        // rockets meet it at different points of their step.
        wall.GetTransform().SetPosition(Lane(ahead + 0.5f));
        const AbstractMissile& rocket = Throw(weapon);
        EXPECT_LT(LifeOf(rocket), 2);
        EXPECT_LT(rocket.WorldPosition().x, Lane(ahead).x) << ahead;
        EXPECT_GT(rocket.WorldPosition().x, Lane(ahead - 2).x) << ahead;
    }
}

TEST_F(MissilesTest, HomingMissilesFollowTheirTargetAndVanishWithoutOne) {
    MissileWeapon& weapon = Arm(HomingRockets);
    const AbstractMissile& blind = Throw(weapon);
    // Without a target it is gone by the time Throw returns, with no time passing in the match.
    EXPECT_FALSE(IsInUse(blind));
    EXPECT_EQ(Lost(enemy), 0);

    Put(enemy, 12, 5);
    Run(0.2);
    // Which of its missiles the weapon takes next is its own affair, so each of them gets the
    // target.
    for (const auto& slot : weapon.Missiles())
        static_cast<HomingMissile&>(*slot.missile).SetTarget(HomingMissile::GetTargetCharacter(enemy.BattleEntity()));
    const AbstractMissile& missile = Throw(weapon);
    Run(0.5);
    // He jumps 11 m to the other side while the rocket is in the air, so only one that turns can
    // still hit him.
    Put(enemy, 12, -6);
    EXPECT_LT(LifeOf(missile), 4);
    EXPECT_GT(Lost(enemy), 300);
}

TEST_F(MissilesTest, AGasEmitterReleasesItsChargesAlsoAfterItsCarriersDeath) {
    MissileWeapon& weapon = Arm(GasEmitter);
    std::map<const GasCloud*, bool> isKnown;
    // How many charges went off in this time.
    const auto count = [&](double seconds) {
        int charges = 0;
        match.RunUntil(
            [&] {
                // Runs in each step, because a cloud could open and close between two looks that
                // are farther apart. The predicate returns false so that the whole time is used.
                for (const auto& slot : weapon.Missiles()) {
                    const auto* cloud = Vexnet::NetworkEnviroment::World().GetObject<GasCloud>(
                        slot.missile->NetworkIdentity()->objectId + 1);
                    const bool isOpen = cloud->GetComponent<Engine::SphereCollider>()->IsEnabled();
                    // The right side is evaluated only for an open cloud, and nothing sets its
                    // entry back to false. A cloud is therefore counted once in the whole test, in
                    // the step where it is first seen open, even if a later call of count finds it
                    // still open.
                    charges += isOpen && !std::exchange(isKnown[cloud], isOpen);
                }
                return false;
            },
            seconds);
        return charges;
    };
    weapon.Attack(own, Vexnet::NetworkEnviroment::Now());
    EXPECT_EQ(count(0.35), 0);
    EXPECT_EQ(count(3.3), 3);
    own->Health()->ForceSetValue(0, {});
    // The charges go on after his death, as long as he is still the active avatar of his player.
    // Once that flag is cleared below, no further one may open.
    EXPECT_GE(count(1.6), 1);
    own->battleLogic->sync.isActiveAvatar = false;
    EXPECT_EQ(count(1.6), 0) << "He is back as another hero.";
}

TEST_F(MissilesTest, AStationaryLauncherThrowsFartherWithEveryShot) {
    struct Launcher : StationaryMissileWeapon {
        using StationaryMissileWeapon::GetMissileForce;
    };
    Engine::SceneObject& object = Engine::SceneObject::Create("Launcher");
    // Kept inactive until its ids, template and forces are set, so that the launcher finds them
    // when it wakes. The three reserved ids are for the three missiles that it has afterwards.
    object.SetActive(false);
    auto& identity = object.AddComponent<Vexnet::NetworkIdentity>();
    identity.objectId = nextId;
    identity.reservedIdsCount = 3;
    auto& launcher = object.AddComponent<Launcher>();
    const Engine::SceneObject* grenade = Engine::Assets::LoadTemplate("templates/missiles/FragGrenade");
    // Refer and Set look up fields by their template argument, so the weapon's class is named here
    // and not the local one derived from it.
    Refer<StationaryMissileWeapon>(launcher, "_missileTemplate", grenade->GetComponent<AbstractMissile>());
    Set<StationaryMissileWeapon>(launcher, R"({"_throwForces": [[0, 0, 1], [0, 0, 2], [0, 0, 3]]})");
    object.SetActive(true);
    Run(0.1);
    EXPECT_EQ(launcher.Missiles().size(), 3u);
    for (int lap = 0; lap < 2; ++lap) {
        // Each call moves on to the next force, and the last one repeats when there are no more.
        // ResetAmmo begins again with the first, which the second lap shows.
        for (const float force : {1.0f, 2.0f, 3.0f, 3.0f})
            EXPECT_EQ(launcher.GetMissileForce({}).z, force);
        launcher.ResetAmmo(nullptr);
    }
}

TEST_F(MissilesTest, AShellInTheAirStaysWithWhoFiredItWhenAnotherTakesTheMortar) {
    Engine::SceneObject& mount = Add("templates/vehicles/Mortar", Lane(0, 4));
    auto& mortar = *mount.GetComponentInChildren<StationaryMissileWeapon>();
    Run(0.1);
    std::vector<Character*> owners;
    for (Character* gunner : {own, &enemy}) {
        // The gunners take the mortar by its synchronized state, without walking up to it. Only
        // 0.1 s passes between their shots, so the first shell is still up when the owner changes.
        gunner->controllable->sync.SetControllable(mount.GetComponent<Controllable>());
        mortar.Attack(gunner, Vexnet::NetworkEnviroment::Now());
        Run(0.1);
    }
    for (const auto& slot : mortar.Missiles())
        if (slot.missile->IsActiveSelf())
            owners.push_back(slot.missile->Owner());
    EXPECT_THAT(owners, testing::UnorderedElementsAre(own, &enemy));
}

TEST_F(MissilesTest, WhatSomebodyPicksUpLooksLikeHisSides) {
    for (const Weapon id : {Mines, Grenades}) {
        SCOPED_TRACE(id);
        MissileWeapon& weapon = Arm(id);
        const Engine::Transform* sign = weapon.Missiles()[0].missile->GetTransform().Find("Friend");
        // The order goes from foe to friend and back, so the sign has to be switched off as well
        // as on. Nothing is thrown, for the weapon already has its missiles.
        for (Character* owner : {&enemy, &ally, &enemy, own}) {
            weapon.ApplyOwner(owner, false);
            EXPECT_EQ(sign->IsActiveSelf(), owner != &enemy);
        }
    }
}

TEST_F(MissilesTest, AMineOfTheOwnSideShowsItsLightWhicheverWayUpItLies) {
    const Engine::Transform& mine = Arm(Mines).Missiles()[0].missile->GetTransform();
    const auto& body = *mine.GetComponent<Engine::ShapeRenderer>();
    const auto& light = *mine.Find("Friend")->GetComponent<Engine::ShapeRenderer>();
    // This compares the highest points of both shapes, upright and upside down. A centre at 0.02
    // and a height of 0.1, for instance, give 0.07 upright and 0.03 upside down. The light has to
    // stick out in both cases.
    for (const float up : {1.0f, -1.0f})
        EXPECT_GT(up * light.center.y + light.size.y / 2, up * body.center.y + body.size.y / 2) << up;
}

TEST_F(MissilesTest, GasAndTurretsThatSomebodyPicksUpAreHisSides) {
    MissileWeapon& gas = Arm(GasGrenades);
    MissileWeapon& turrets = Arm(Defenses);
    for (Character* owner : {&enemy, own}) {
        gas.ApplyOwner(owner, false);
        turrets.ApplyOwner(owner, false);
        Run(0.1);
        int clouds = 0;
        // The clouds are recognized by the name of their parent object, so renaming the template
        // would make this search find none.
        for (const auto* cloud : Engine::Scenes::FindObjects<Engine::ParticleSystem>())
            if (const auto* root = cloud->GetTransform().GetParent();
                root && root->GetSceneObject().name.starts_with("GasCloud(GasCloud")) {
                ++clouds;
                // Blue outweighs red on the player's side, and it must not on the enemy's.
                EXPECT_EQ(cloud->startColor.color.b > cloud->startColor.color.r, owner == own);
            }
        // Without this count the check of colours would also pass if no cloud had been found.
        EXPECT_EQ(clouds, static_cast<int>(gas.Missiles().size()));
        EXPECT_EQ(turrets.Missiles()[0].missile->GetComponent<BattleTarget>()->teamId, owner->Team());
    }
}

TEST_F(MissilesTest, MinesWaitForEnemies) {
    auto& mine = static_cast<Mine&>(Throw(Arm(Mines)));
    EXPECT_LT(mine.WorldPosition().y, 0.1f);
    Run(0.3);
    // It needs some time to become active, more than 0.3 s and at most 1.3 s after it was laid.
    // Before that the people near it would prove nothing.
    EXPECT_FALSE(mine.IsActivated());
    Run(1);
    EXPECT_TRUE(mine.IsActivated());
    Put(ally, 1.5f);
    Run(0.3);
    EXPECT_TRUE(IsInUse(mine));
    Put(enemy, 2);
    EXPECT_LT(LifeOf(mine), 0.3);
    EXPECT_GT(Lost(enemy), 200);
    EXPECT_EQ(Lost(ally), 0);
}

TEST_F(MissilesTest, MinesDontWaitWhereAnEnemyComesBack) {
    const AbstractMissile& mine = Throw(Arm(Mines));
    Run(2);
    const auto& rules = static_cast<AbstractPvPGameLogic&>(*match.Battle().GameLogic());
    const auto comeBack = [&](Character& character, const std::vector<Engine::Transform*>& places) {
        // Whichever respawn point the match picks, he comes back 3 m from the mine.
        for (Engine::Transform* place : places)
            place->SetPosition(mine.WorldPosition() + Vector3(3, 0, 0));
        // The player is kept instead of the character, because after the respawn another avatar
        // may be the active one.
        BattleManager::Player& player = *character.Player;
        character.Health()->SetValue(0, {own, DamageType::Pistol});
        EXPECT_TRUE(match.RunUntil([&] { return !player.ActiveAvatar()->Health()->IsDead; }, 20));
        Run(0.5);
        return Lost(*player.ActiveAvatar());
    };
    comeBack(ally, rules.GangRespawnsPoints());
    EXPECT_TRUE(IsInUse(mine)) << "it harms no friend";
    // The mine that would have caught him is gone, and he has lost nothing by it.
    EXPECT_EQ(comeBack(enemy, rules.SwatRespawnsPoints()), 0);
    EXPECT_FALSE(IsInUse(mine));
}

TEST_F(MissilesTest, MinesWaitForWhoIsOnTheirFloor) {
    Engine::SceneObject& floor = Engine::SceneObject::Create("Floor");
    // The slab is 0.2 m thick and centred at 2.4 m, so its top is at 2.5, where stand puts whoever
    // is upstairs.
    floor.GetTransform().SetPosition(Lane(4) + Vector3::Up() * 2.4f);
    floor.AddComponent<Engine::BoxCollider>().SetSize({8, 0.2f, 4});
    const auto stand = [](Character& character, float ahead, bool isUpstairs) {
        character.GetTransform().SetPosition(Lane(ahead) + Vector3::Up() * (isUpstairs ? 2.5f : 0));
    };
    for (const bool isUpstairs : {true, false}) {
        stand(*own, 3, isUpstairs);
        stand(enemy, 5, !isUpstairs);
        // Enough to outlive the mines of both rounds.
        enemy.Health()->SetMaxValue(10000);
        enemy.Health()->ForceSetValue(10000, {});
        Run(0.3);
        const AbstractMissile& mine = Throw(Arm(Mines));
        Run(2);
        // He is now right above or below the mine, which has had 2 s to become active, and it must
        // not react through the floor.
        stand(enemy, 3, !isUpstairs);
        Run(0.5);
        EXPECT_TRUE(IsInUse(mine));
        // First he changes to the mine's floor 2 m away from it, and then he steps closer.
        stand(enemy, 5, isUpstairs);
        Run(0.2);
        stand(enemy, 3, isUpstairs);
        EXPECT_LT(LifeOf(mine), 0.5);
    }
}

TEST_F(MissilesTest, MinesWaitForWhoComesRoundTheWall) {
    const AbstractMissile& mine = Throw(Arm(Mines));
    Run(2);
    const float ahead = mine.WorldPosition().x - Lane(0).x;
    Engine::SceneObject& wall = Engine::SceneObject::Create("Wall");
    // The wall reaches from 0.35 to 0.65 m beyond the mine and the enemy stands at 1.2 m, so he is
    // near but hidden.
    wall.GetTransform().SetPosition(Lane(ahead + 0.5f));
    wall.AddComponent<Engine::BoxCollider>().SetSize({0.3f, 4, 3});
    Put(enemy, ahead + 1.2f);
    Run(0.5);
    EXPECT_TRUE(IsInUse(mine));
    // A body makes it a moving thing for the physics, yet it still has to shield him.
    wall.AddComponent<Engine::Rigidbody>().isKinematic = true; // as of a door
    Run(0.5);
    EXPECT_TRUE(IsInUse(mine));
    // As near as before, but on the mine's side of the wall.
    Put(enemy, ahead, 1.2f);
    EXPECT_LT(LifeOf(mine), 0.3);
}

TEST_F(MissilesTest, MinesSpareACarInWhichAMateSatLast) {
    const AbstractMissile& mine = Throw(Arm(Mines));
    Engine::SceneObject& car = Add("templates/vehicles/Car", Lane(14));
    car.GetTransform().SetRotation(Engine::Quaternion::Euler(0, -90, 0));
    const auto entrances = car.GetComponentsInChildren<ControllableEntrance>();
    const auto enter = [&](Character& character, std::size_t seat) {
        Put(character, 14, seat == 0 ? 2.5f : -2.5f);
        Run(0.3);
        character.controllable->EnterControllable(*entrances[seat], true);
        Run(2);
        // A failed ASSERT_TRUE leaves only this lambda, and the test goes on after it.
        ASSERT_TRUE(character.InsideControllable());
    };
    enter(*own, 0);
    enter(ally, 1);
    own->controllable->LeaveAtOnce();
    ally.controllable->LeaveAtOnce();
    // Out of the way of the car, which comes back along the lane.
    own->GetTransform().SetPosition(Lane(0, 6));
    Put(ally, 25);
    enter(enemy, 0);
    enemy.input->ApplyInput({.speed = 1, .direction = 270});
    Run(4);
    // The car started beyond the mine and is now on the near side, so it has passed the place and
    // didn't just stop before it.
    EXPECT_LT(car.WorldPosition().x, mine.WorldPosition().x);
    EXPECT_TRUE(IsInUse(mine));
}

TEST_F(MissilesTest, MinesUnderAParkedCarWaitForItsDriver) {
    const AbstractMissile& mine = Throw(Arm(Mines));
    own->GetTransform().SetPosition(Lane(0, 6));
    const float below = mine.WorldPosition().x - Lane(0).x, trunk = 2.5f;
    // The car points away from the player and its centre is 2.5 m beyond the mine, which puts the
    // mine under its rear.
    Engine::SceneObject& car = Add("templates/vehicles/Car", Lane(below + trunk));
    car.GetTransform().SetRotation(Engine::Quaternion::Euler(0, 90, 0));
    Run(2);
    // He waits 5 m ahead of the mine and 2.5 m aside. The mine thus has only an empty car above it
    // until he gets in.
    Put(enemy, below + 2 * trunk, 2.5f);
    Run(1);
    ASSERT_TRUE(IsInUse(mine));
    enemy.controllable->EnterControllable(*car.GetComponentInChildren<ControllableEntrance>(), true);
    EXPECT_TRUE(match.RunUntil([&] { return !IsInUse(mine); }, 2));
}

TEST_F(MissilesTest, ChargedSalvosGrowAndComeDownWhereTheMarkerLies) {
    auto& mortar = static_cast<MGLWeapon&>(Arm(Mortar));
    // The curve is a straight line, so the count is clip times charge, rounded, and at least 1. 6
    // * 0.5 is 3, 6 * 0.25 = 1.5 gives 2, and 6 * 0.05 = 0.3 still gives 1. 5 * 0.5 = 2.5 gives 2,
    // since halves go to the even number.
    for (const auto& [clip, charge, shots] : {std::tuple(6, 0.5f, 3), {6, 0.25f, 2}, {6, 0.05f, 1}, {5, 0.5f, 2}}) {
        Set(mortar,
            Engine::Format(R"({{"_clipCapacity": {0}, "_shotsCountCurve": {{"keys": [[0, 0, 1, 1], [1, 1, 1, 1]]}}}})",
                           clip));
        EXPECT_EQ(mortar.GetManualShotsCount(charge), shots) << clip << " " << charge;
    }

    // The loop ended with a clip of 5. The clip is refilled after the change, so that half a
    // charge means three shells again.
    Set(mortar, R"({"_clipCapacity": 6})");
    mortar.ResetAmmo(own);
    own->weapon->PickUpWeapon(&mortar, true);
    // Passing false lets him use his weapon again, which the fixture had stopped.
    own->weapon->SetCanUseWeapon(false);
    own->weapon->ToggleManualAimMode(true);
    match.RunUntil([&] { return mortar.syncData.manualFireForce >= 0.5f; }, 3);
    const auto* marker = Engine::Scenes::FindObject<MGLTarget>();
    ASSERT_TRUE(marker);
    // Taken while he still aims, because releasing the aim fires the salvo.
    const Vector3 marked = marker->WorldPosition();
    own->weapon->ToggleManualAimMode(false);

    std::vector<float> across;
    match.RunUntil(
        [&] {
            // The velocity is noted in the step in which a shell leaves, before its flight changes
            // it. One is taken per step, so the shells have to leave one after another.
            if (thrown.size() > across.size())
                across.push_back(own->GetTransform().InverseTransformDirection(thrown.back()->Rigidbody()->velocity).x);
            return false;
        },
        4);
    ASSERT_EQ(across.size(), 3u);
    // Sorted from left to right, the outer two have to mirror each other and the middle one has to
    // go straight.
    std::sort(across.begin(), across.end());
    EXPECT_NEAR(across[0], -across[2], 0.1);
    EXPECT_NEAR(across[1], 0, 0.1);
    EXPECT_GT(across[2], 0.5);
    Vector3 middle;
    // After 4 s the shells rest where they came down, and the mean of the three places is compared
    // with the marker.
    for (const AbstractMissile* missile : thrown)
        middle += missile->WorldPosition() / 3;
    EXPECT_LT(Vector3::Distance(middle, marked), 1.5f) << middle.ToString() << marked.ToString();
}

TEST_F(MissilesTest, EachShellOfABiggerMagazineFlies) {
    auto& bigger = Read<ClipCapacityModificator>(R"({"_multiplier": [125]})");
    // Has to be in place before Arm, since the missiles are counted as soon as the weapon is
    // spawned.
    own->modificators->weaponModificators = {&bigger};
    for (const Weapon id : {Launcher, Mortar}) {
        MissileWeapon& weapon = Arm(id);
        EXPECT_GE(static_cast<int>(weapon.Missiles().size()), weapon.ClipCapacity());
    }
    own->modificators->weaponModificators.clear();
}

TEST_F(MissilesTest, GrenadesHardlyRollOnFromWhereTheyWereAimed) {
    for (const Weapon id : {Grenades, ClusterGrenades, GasGrenades, FlashGrenades})
        for (const float distance : {3.0f, 7.0f, 11.0f, 15.0f}) {
            MissileWeapon& weapon = Arm(id);
            // The power is a share of 15 m, so 3 m is 0.2 and 15 m is 1. The direction {1, 0}
            // points along the lane.
            weapon.ModifyPowerAndDirectionForNextAttack({1, 0}, distance / 15);
            const AbstractMissile& grenade = Throw(weapon);
            LifeOf(grenade);
            EXPECT_LT(Vector3::Distance(grenade.WorldPosition(), Lane(distance)), 1.7f) << id << " at " << distance;
        }
}

TEST_F(MissilesTest, GasOpensOnTheGroundHoweverFarItFlies) {
    Put(enemy, 15);
    Run(0.2);
    Throw(Arm(GasGrenades));
    EXPECT_TRUE(match.RunUntil([&] { return Lost(enemy) > 0; }, 4));
}

TEST_F(MissilesTest, GasStaysForItsTimeUnlessItIsBlownAway) {
    MissileWeapon& weapon = Arm(GasGrenades);
    const auto release = [&]() -> GasCloud& {
        const AbstractMissile& missile = Throw(weapon);
        LifeOf(missile);
        // The cloud has the id after its grenade's and stays when the grenade is gone.
        return *Vexnet::NetworkEnviroment::World().GetObject<GasCloud>(missile.NetworkIdentity()->objectId + 1);
    };
    const auto isThere = [](const GasCloud& cloud) {
        return cloud.GetComponent<Engine::SphereCollider>()->IsEnabled();
    };
    const GasCloud& cloud = release();
    enemy.GetTransform().SetPosition(cloud.WorldPosition());
    ally.GetTransform().SetPosition(cloud.WorldPosition() + Vector3(1, 0, 0));
    Run(5.9);
    EXPECT_TRUE(isThere(cloud));
    // 75 every half second make 885 in 5.9 s. The tolerance allows for one dose more or less.
    EXPECT_NEAR(Lost(enemy), 75 * 5.9 / 0.5, 76);
    EXPECT_EQ(Lost(ally), 0);
    // This goes from 5.9 to 6.1 s, past the end of the cloud's 6 s.
    Run(0.2);
    EXPECT_FALSE(isThere(cloud));

    const GasCloud& next = release();
    release();
    EXPECT_TRUE(isThere(next)) << "more gas adds to it";
    auto& explosion = Engine::SceneObject::Create("Explosion").AddComponent<Explodable>();
    Set(explosion, R"({"_radius": 4, "_castRadius": 4, "_force": 1})");
    // 3 m away with a radius of 4 the blast reaches the cloud, which closes during the call,
    // without a further step.
    explosion.Explode(next.WorldPosition() + Vector3(3, 0, 0), {}, own);
    EXPECT_FALSE(isThere(next));
    const GasCloud& last = release();
    // Only the force changes, and the radius of 4 stays as set above.
    Set(explosion, R"({"_force": 0})");
    explosion.Explode(last.WorldPosition() + Vector3(3, 0, 0), {}, own);
    EXPECT_FALSE(isThere(last)) << "smoke disperses it, too";
}

} // namespace
