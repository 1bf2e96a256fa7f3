/*
 * Tries out hooks, a gravitron, gravity guns, lasers, adrenaline, a shield, wind and fans in a
 * running match, by their effect on bodies and characters. Tests lay out people and loose bodies
 * along a lane, spawn a weapon for its owner, use it, and let simulated time pass before they
 * compare positions, speeds, health or states. Many wait with a time limit for a state first,
 * since what follows is meaningful only from that moment. Lengths of the waits are part of the
 * checks: several look once before an effect is due and again after it.
 */
#include "weapons/ShootingRange.h"

#include "characters/EmotionsLogic.h"
#include "characters/FallLogic.h"
#include "characters/HealthLogic.h"
#include "characters/PhysicsBasedCharacterController.h"
#include "characters/controllable/ControllableLogic.h"
#include "characters/input/PlayerActionInput.h"
#include "characters/visual/CharacterRagdoll.h"
#include "characters/visual/VisualLogic.h"
#include "content/heroes/TalentTreeData.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "weapons/damage/RigidbodyMaterial.h"
#include "weapons/missiles/Grenades.h"
#include "weapons/missiles/MissileWeapon.h"
#include "weapons/objects/WindArea.h"
#include "weapons/special/AdrenalineWeapon.h"
#include "weapons/special/GravitronWeapon.h"
#include "weapons/special/GravityGunFx.h"
#include "weapons/special/GravityGunWeapon.h"
#include "weapons/special/HookWeapon.h"
#include "weapons/special/LaserWeapon.h"
#include "weapons/special/ProtectiveWeapon.h"

using namespace Game;
using Engine::Vector3;

namespace {

// Use attacks without aiming, so where a shot goes depends on how the owner stands or on an aim
// target that the test sets itself.
struct SpecialWeaponsTest : ShootingRange {
    SpecialWeaponsTest() { own->weapon->SetCanUseWeapon(true); }
    void Use(AbstractWeapon& weapon) { weapon.Attack(own, Vexnet::NetworkEnviroment::Now()); }
    // Manual aim is what makes the gun pull, so it comes last, once the gun is in hand. Tests
    // throw the held thing by turning manual aim off again.
    GravityGunWeapon& PullWithGravityGun() {
        auto& gun = Spawn<GravityGunWeapon>(50, own);
        own->weapon->PickUpWeapon(&gun, true);
        own->weapon->SetCanUseWeapon(false);
        own->weapon->ToggleManualAimMode(true);
        return gun;
    }
    // Distance along the lane from its start, whatever the sideways offset; negative for what lies
    // behind the start.
    static float Ahead(const Engine::Component& thing) { return thing.WorldPosition().x - Lane(0).x; }
    Engine::Rigidbody& MakeBall(const Vector3& place, float mass = 1) {
        Engine::SceneObject& ball = Engine::SceneObject::Create("Ball");
        ball.SetLayer(9);
        ball.GetTransform().SetPosition(place);
        ball.AddComponent<Engine::SphereCollider>();
        auto& body = ball.AddComponent<Engine::Rigidbody>();
        body.mass = mass;
        return body;
    }

    // These references are bound after the base class is built, so ShootingRange has to fill both
    // lists in its constructor.
    Character& enemy = *enemies[0];
    Character& ally = *friends[0];
};

TEST_F(SpecialWeaponsTest, HooksDragTheNearestEnemyNearer) {
    // The friend stands between the owner and the enemy, right in the way of the hook, which must
    // not take hold of him.
    Put(ally, 5);
    Put(enemy, 7);
    Run(0.3);
    auto& weapon = Spawn<HookWeapon>(47, own);
    Use(weapon);
    Run(0.05);
    EXPECT_TRUE(weapon.Hook()->IsActiveSelf());
    EXPECT_EQ(weapon.Hook()->HookedCharacter(), nullptr) << "a friend";
    Run(1.5);
    EXPECT_FALSE(weapon.Hook()->IsActiveSelf());

    // Out of the way, so the same throw now reaches the enemy.
    Put(ally, 3, 4);
    Run(0.1);
    Use(weapon);
    EXPECT_TRUE(match.RunUntil([&] { return weapon.Hook()->HookedCharacter() == &enemy; }, 1));
    enemy.PBController()->SetEnabled(false); // he falls and gets up again
    enemy.PBController()->SetEnabled(true);
    Run(1.2);
    EXPECT_FALSE(weapon.Hook()->IsActiveSelf());
    // Dragging may lock his rotation; having the controller switched off and on halfway must not
    // leave that lock behind.
    EXPECT_FALSE(enemy.PBController()->IsRotationDisabled());
    EXPECT_LT(Ahead(enemy), 3);
    EXPECT_GT(Ahead(enemy), 0);

    // He stands 0.3 to the side while the hook flies straight down the middle. Being within 0.2 of
    // the middle 0.05 s after the catch shows that he is drawn onto the hook's path at once, not
    // along a slanting line to the owner.
    Put(enemy, 7, 0.3f);
    Run(0.1);
    weapon.ModifyPowerAndDirectionForNextAttack({1, 0}, 1);
    Use(weapon);
    EXPECT_TRUE(match.RunUntil([&] { return weapon.Hook()->HookedCharacter() == &enemy; }, 1));
    Run(0.05);
    EXPECT_NEAR(enemy.WorldPosition().z, Lane(0).z, 0.2f) << "past the corner that the hook passed";

    Run(1.5);
    Put(enemy, 7);
    CharacterLogic::EmotionsLogic::TryPlayAnimatedEmotion(Data::HeroEmotionId(4), &enemy);
    Run(0.5);
    // Makes sure that the dance has really put him into a controllable, or the last throw would
    // repeat the plain case.
    ASSERT_TRUE(enemy.InsideControllable());
    Use(weapon);
    Run(1.5);
    EXPECT_LT(Ahead(enemy), 3) << "who dances comes along, too";
}

TEST_F(SpecialWeaponsTest, HooksDragWhoLiesOnTheGround) {
    Put(enemy, 6);
    Run(0.3);
    enemy.fallLogic->Fall({}, 4);
    Run(1);
    // The hips tell where the lying body is, so the drag is measured on them and not on the
    // character's own position.
    const Engine::Transform& hips = *enemy.visual->Ragdoll()->Hips();
    auto& weapon = Spawn<HookWeapon>(47, own);
    // Low, since he lies there.
    Set(weapon, R"({"_hookOffsetFromOwner": [0, 0.3, 0.5]})");
    Use(weapon);
    ASSERT_TRUE(match.RunUntil([&] { return weapon.Hook()->HookedCharacter() == &enemy; }, 1));
    Run(0.6);
    EXPECT_LT(hips.Position().x - Lane(0).x, 4);
}

TEST_F(SpecialWeaponsTest, HooksLeaveHeavyThingsAndTakeThemFromEachOther) {
    // Returns how far a ball 5 units away came nearer. It hangs without gravity at the height of
    // the hook, and it is destroyed before the next call so that each throw meets its own ball.
    const auto throwAt = [&](float mass, bool isFixed = false) {
        Engine::Rigidbody& ball = MakeBall(Lane(5, 0.2f) + Vector3(0, 1.2f, 0), mass);
        ball.useGravity = false;
        ball.isKinematic = isFixed;
        Use(Spawn<HookWeapon>(47, own));
        Run(0.6);
        const float moved = 5 - Ahead(ball);
        Engine::Destroy(&ball.GetSceneObject());
        Run(1);
        return moved;
    };
    // The limit of what a hook can drag lies between these two masses.
    EXPECT_GT(throwAt(400), 2);
    EXPECT_LT(throwAt(600), 0.1f);
    // This ball is light, so its being kinematic alone must keep it in place, and exactly so.
    EXPECT_EQ(throwAt(1, true), 0) << "a door or a crate that stands where the level put it";

    struct Case {
        std::string name;
        float yaw;
        std::string start; // of the hook, before its owner
        float left = 0;    // seconds since somebody got out
    };
    // Takes a new enemy for each of the four cases, as the earlier ones may be left in any state;
    // the range must hold at least that many.
    std::size_t next = 0; // each sits in one
    for (const auto& [name, yaw, start, left] : {
             Case{"Car", -90, "[0, 2, 0.5]"}, // over the bonnet
             Case{"MachineGun", -90, "[0, 2, 0.5]"},
             Case{"Car", 0, "[-1.4, 1.1, 2.5]"}, // at a door
             Case{"Car", 0, "[0.2, 1.2, 2.5]", 0.25f},
         }) {
        // The car occurs three times, so the start of the hook is needed to tell the cases apart
        // in a failure.
        SCOPED_TRACE(name + start);
        auto& vehicle = Engine::Instantiate(*Engine::Assets::LoadTemplate("templates/vehicles/" + name), Lane(6),
                                            Engine::Quaternion::Euler(0, yaw, 0));
        Character& occupant = *enemies[next++];
        occupant.GetTransform().SetPosition(Lane(6, 2.5f)); // beside it
        occupant.controllable->EnterControllable(*vehicle.GetComponentInChildren<ControllableEntrance>(), true);
        Run(1);
        ASSERT_TRUE(occupant.InsideControllable());
        auto& weapon = Spawn<HookWeapon>(47, own);
        Set(weapon, R"({"_hookOffsetFromOwner": )" + start + "}");
        // The hook then flies while the occupant has only begun to leave, 0.25 s after the button.
        if (left > 0) {
            occupant.input->ApplyActionInput({.contextButton = true});
            Run(left);
        }
        Use(weapon);
        // Whatever the hook met, it has to come back and switch itself off within 3 s; the vehicle
        // is judged after that.
        EXPECT_TRUE(match.RunUntil([&] { return !weapon.Hook()->IsActiveSelf(); }, 3));
        for (const auto* body : vehicle.GetComponentsInChildren<Engine::Rigidbody>())
            EXPECT_GT(Ahead(*body), 3.5f) << "nor what somebody sits in";
        Engine::Destroy(&vehicle);
        Run(1);
    }
}

TEST_F(SpecialWeaponsTest, AGravitronThrowsThingsToItsLineOfFire) {
    // Two balls lie on either side of the line of fire, one is beyond the reach, and one starts
    // high above.
    Engine::Rigidbody& right = MakeBall(Lane(5, 2) + Vector3(0, 0.5f, 0));
    Engine::Rigidbody& left = MakeBall(Lane(5, -2) + Vector3(0, 0.5f, 0));
    Engine::Rigidbody& behind = MakeBall(Lane(17, 2) + Vector3(0, 0.5f, 0));
    Engine::Rigidbody& above = MakeBall(Lane(6, 2) + Vector3(0, 4, 0)); // it falls to a roof's height until then
    Put(enemy, 6);
    Put(ally, 7);
    Use(Spawn<GravitronWeapon>(48, own));
    Run(0.2);
    // At 0.2 s the effect can be seen already, but the push has yet to come; it must follow within
    // another 0.3 s.
    EXPECT_LT(right.velocity.Magnitude(), 0.5f);
    const auto isSeen = [] {
        return !Engine::Scenes::FindObjects<GravitronEffect>().empty();
    };
    EXPECT_TRUE(isSeen());
    EXPECT_TRUE(match.RunUntil([&] { return right.velocity.Magnitude() > 3; }, 0.3));
    // One unit sideways, so the products below are speeds. The right ball must move to the left
    // and the left one to the right, hence the negative sign: both go towards the middle.
    const Vector3 toLeft = Lane(0, -1) - Lane(0);
    EXPECT_GT(Vector3::Dot(right.velocity, toLeft), 2);
    EXPECT_GT(Vector3::Dot(above.velocity, toLeft), 2);
    EXPECT_LT(Vector3::Dot(left.velocity, toLeft), -2);
    EXPECT_LT(behind.velocity.Magnitude(), 0.5f);
    EXPECT_TRUE(enemy.fallLogic->IsFell());
    EXPECT_FALSE(ally.fallLogic->IsFell());
    Run(1);
    EXPECT_FALSE(isSeen());
}

TEST_F(SpecialWeaponsTest, AGravityGunHoldsThingsInTheAirAndThrowsThem) {
    Engine::Rigidbody& ball = MakeBall(Lane(7) + Vector3(0, 0.5f, 0));
    ball.GetSceneObject().AddComponent<Vexnet::NetworkIdentity>();
    // Keeps who threw the body; the last check reads the dealer from it.
    ball.GetSceneObject().AddComponent<RigidbodyMaterial>();
    GravityGunWeapon& gun = PullWithGravityGun();
    Run(0.1);
    EXPECT_EQ(gun.State(), GravityGunWeapon::PullingState::Capturing);
    Run(2.5);
    EXPECT_EQ(gun.State(), GravityGunWeapon::PullingState::Pulling);
    // The ball has been lifted from the ground and drawn from 7 to about 4.5 units ahead, where it
    // is held.
    EXPECT_NEAR(ball.Position().y, 1.2f, 0.5f);
    EXPECT_NEAR(Ahead(ball), 4.5f, 0.5f);

    own->weapon->ToggleManualAimMode(false);
    EXPECT_TRUE(match.RunUntil([&] { return ball.velocity.x > 8; }, 0.5));
    EXPECT_EQ(gun.State(), GravityGunWeapon::PullingState::Idle);
    EXPECT_EQ(ball.GetComponent<RigidbodyMaterial>()->GetImpactDealer()->character, own);
}

TEST_F(SpecialWeaponsTest, AGravityGunReachesFromARoofToTheGroundBeforeIt) {
    Engine::SceneObject& roof = Engine::SceneObject::Create("Roof");
    roof.GetTransform().SetPosition(Lane(0) + Vector3(0, 1.25f, 0));
    // Centred at 1.25 and 2.5 high, so its top is where the owner is put. It reaches 1 unit ahead,
    // and the barrel stands on the ground beyond that edge.
    roof.AddComponent<Engine::BoxCollider>().SetSize({2, 2.5f, 4});
    own->GetTransform().SetPosition(Lane(0) + Vector3(0, 2.5f, 0));
    Engine::SceneObject& barrel = Add("templates/props/Barrel", Lane(3.5f));
    GravityGunWeapon& gun = PullWithGravityGun();
    Run(3);
    EXPECT_EQ(gun.State(), GravityGunWeapon::PullingState::Pulling);
    EXPECT_GT(barrel.GetTransform().Position().y, 2);
}

TEST_F(SpecialWeaponsTest, AGravityGunLosesWhatIsCaughtBehindAWall) {
    Add("templates/props/Barrel", Lane(3.5f));
    GravityGunWeapon& gun = PullWithGravityGun();
    ASSERT_TRUE(match.RunUntil([&] { return gun.State() == GravityGunWeapon::PullingState::Pulling; }, 4));
    Engine::SceneObject& wall = Engine::SceneObject::Create("Wall");
    // The wall goes up from the ground to a height of 4, between the barrel and the place where
    // the owner is put next.
    wall.GetTransform().SetPosition(Lane(7) + Vector3(0, 2, 0));
    wall.AddComponent<Engine::BoxCollider>().SetSize({1, 4, 8});
    own->GetTransform().SetPosition(Lane(13));
    // Turns him back towards the barrel, so that the wall and not his looking away breaks the
    // hold.
    input.direction = 270;
    Run(0.3);
    EXPECT_EQ(gun.State(), GravityGunWeapon::PullingState::Pulling) << "he may come round the corner yet";
    // 0.7 s in all: the gun bears a blocked view for more than 0.3 s, then lets go.
    Run(0.4);
    EXPECT_EQ(gun.State(), GravityGunWeapon::PullingState::Idle);
}

TEST_F(SpecialWeaponsTest, AGrenadeThatIsThrownBackHurtsWhoseItWas) {
    Put(enemy, 11);
    auto& bag = Spawn<MissileWeapon>(31, &enemy);
    // Time enough for the grenade to be caught, held and thrown before it goes off.
    for (const auto& slot : bag.Missiles())
        Set(static_cast<Grenade&>(*slot.missile), R"({"_activationTime": 5})");
    Engine::Rigidbody* grenade = nullptr;
    // The handler stays registered to the end, so later throws also set this pointer, and the last
    // loop looks at the missile thrown most recently.
    bag.OnThrow.Add([&](Character*, AbstractMissile* missile) { grenade = missile->Rigidbody(); });
    bag.Attack(&enemy, Vexnet::NetworkEnviroment::Now());
    ASSERT_TRUE(match.RunUntil([&] { return grenade; }, 1));
    grenade->GetTransform().SetPosition(Lane(5) + Vector3(0, 0.3f, 0));
    grenade->velocity = {};
    GravityGunWeapon& gun = PullWithGravityGun();
    ASSERT_TRUE(match.RunUntil([&] { return gun.State() == GravityGunWeapon::PullingState::Pulling; }, 4));
    own->weapon->ToggleManualAimMode(false);
    Run(0.1);
    grenade->GetTransform().SetPosition(enemy.WorldPosition() + Vector3(-1, 0.3f, 0)); // where it falls
    grenade->velocity = {};
    // His own grenade would not have to hurt him; it does because the throw with the gravity gun
    // has made it the other's.
    EXPECT_TRUE(match.RunUntil([&] { return Lost(enemy) > 100; }, 5));
    EXPECT_EQ(Lost(*own), 0);

    Run(4); // he gets up
    // As many throws as there are slots, to give the grenade that changed hands its turn again. It
    // must not keep the owner it got from the gravity gun.
    for (std::size_t i = 0; i < bag.Missiles().size(); ++i) {
        bag.Attack(&enemy, Vexnet::NetworkEnviroment::Now());
        Run(0.1);
        EXPECT_EQ(grenade->GetComponent<AbstractMissile>()->Owner(), &enemy) << "the next time";
    }
}

struct StrongerGrip : AbstractWeaponModificator {
    void ModifyInternal(AbstractWeapon& weapon, Character*) const override {
        // Doubles the force as it stands, so using it twice without going back to the base value
        // would give four times as much. Weapons of other kinds are left alone.
        if (auto* gun = dynamic_cast<GravityGunWeapon*>(&weapon))
            gun->SetPullingForce(gun->PullingForce() * 2);
    }
};

TEST_F(SpecialWeaponsTest, AGravityGunDoesNotGrowStrongerWithEachThingFound) {
    // Measured before the modificator is in place, since spawning applies it.
    const float usual = Spawn<GravityGunWeapon>(50, own).PullingForce();
    const StrongerGrip modificator;
    own->modificators->weaponModificators = {&modificator};
    auto& gun = Spawn<GravityGunWeapon>(50, own);
    EXPECT_EQ(gun.PullingForce(), usual * 2);
    // With a usual force of 10 the gun has 20 now; picking up loot must leave it at 20 and not
    // make it 40.
    gun.ApplyModificatorsOnLoot(own->modificators);
    EXPECT_EQ(gun.PullingForce(), usual * 2);
    // The list holds the address of a local object, while the character lives on after this
    // function.
    own->modificators->weaponModificators.clear();
}

// Its model is used again.
TEST_F(SpecialWeaponsTest, AGravityGunsBeamsGoWithIt) {
    auto& gun = Spawn<GravityGunWeapon>(50, own);
    Run(0.1);
    EXPECT_TRUE(Engine::Scenes::FindObject<GravityGunFx>(true));
    // The search goes through the whole scene, so beams left behind anywhere would still be found.
    Engine::Destroy(&gun.GetSceneObject());
    Run(0.1);
    EXPECT_FALSE(Engine::Scenes::FindObject<GravityGunFx>(true));
}

TEST_F(SpecialWeaponsTest, WhoFallsLosesWhatHisGravityGunHolds) {
    Engine::Rigidbody& ball = MakeBall(Lane(7) + Vector3(0, 0.5f, 0));
    ball.GetSceneObject().AddComponent<Vexnet::NetworkIdentity>();
    auto& material = ball.GetSceneObject().AddComponent<RigidbodyMaterial>();
    GravityGunWeapon& gun = PullWithGravityGun();
    ASSERT_TRUE(match.RunUntil([&] { return gun.State() == GravityGunWeapon::PullingState::Pulling; }, 4));
    own->fallLogic->Fall({}, 8);
    Run(0.1);
    EXPECT_EQ(gun.State(), GravityGunWeapon::PullingState::Idle);
    // The throw is credited to him for a while; after 6 s that must have run out.
    Run(6);
    EXPECT_FALSE(material.GetImpactDealer()) << "it hits on his behalf for ever";
}

TEST_F(SpecialWeaponsTest, AGravityGunTakesAFallenBodyAsAWholeAndThrowsItAtOthers) {
    Put(enemy, 5);
    Run(0.2);
    enemy.Health()->SetValue(0, {own, DamageType::Pistol});
    Run(1);
    CharacterRagdoll& body = *enemy.visual->Ragdoll();
    GravityGunWeapon& gun = PullWithGravityGun();
    ASSERT_TRUE(match.RunUntil([&] { return gun.State() == GravityGunWeapon::PullingState::Pulling; }, 3));
    // One affector for the whole ragdoll, however many bones it has; letting go must bring the
    // count back to zero.
    EXPECT_EQ(body.GravityAffectorsCount(), 1);
    Run(1);
    Character& next = *enemies[1];
    // He comes only when the body is already held, and the check for no damage makes sure that
    // later losses are from the throw.
    Put(next, 8);
    Run(0.1);
    EXPECT_EQ(Lost(next), 0);
    own->weapon->ToggleManualAimMode(false);
    const auto isThrown = [&] {
        // The list may contain null entries, which count as thrown. All the others must fly, not
        // just the bone that was held.
        return std::ranges::all_of(body.Rigidbodies(), [](const auto& bone) { return !bone || bone->velocity.x > 1; });
    };
    EXPECT_TRUE(match.RunUntil(isThrown, 0.5));
    EXPECT_EQ(body.GravityAffectorsCount(), 0);
    Run(0.5);
    EXPECT_GT(Lost(next), 200);
}

TEST_F(SpecialWeaponsTest, ABeamDealsItsDamageOverTime) {
    Put(enemy, 8);
    Run(0.2);
    auto& weapon = Spawn<LaserWeapon>(49, own);
    EXPECT_TRUE(weapon.GetTransform().Find("Muzzle/Laser")) << "it leaves the barrel, not the eyes";
    Set(weapon, R"({"_damagePerSecond": 300})");
    own->aim->sync.aimTarget = enemy.BattleEntity();
    for (int i = 0; i < 40; ++i)
        Use(weapon);
    // No time passes between the uses, and each deals one step of 0.015 s: 300 * 0.015 = 4.5, so
    // 40 of them make 180.
    EXPECT_NEAR(Lost(enemy), 300 * 0.015 * 40, 2);
    EXPECT_EQ(enemy.Health()->LastImpactDealer, (ImpactDealer{own, DamageType::Radiation}));
    const int before = Lost(enemy);
    enemy.modificators->frontIncomingDamageMult = 0; // behind a shield, which leaves his back free
    // He faces the shooter first and loses nothing, so the second figure is the back's alone. Ten
    // uses at 4.5 make 45; the expected 56 is about a quarter more.
    for (const auto& [direction, lost] : {std::pair{270.0f, 0}, {90.0f, 56}}) {
        enemy.input->ApplyInput({.direction = direction});
        Run(0.5);
        for (int i = 0; i < 10; ++i)
            Use(weapon);
        EXPECT_NEAR(Lost(enemy) - before, lost, 2) << direction;
    }
}

TEST_F(SpecialWeaponsTest, DryClothesHelpAgainstHotBeamsAndGas) {
    Put(enemy, 8);
    Run(0.2);
    auto& beam = Spawn<LaserWeapon>(49, own);
    own->aim->sync.aimTarget = enemy.BattleEntity();
    const auto damage = [&](auto hurt) {
        // Full health first, so that what is lost afterwards comes from this one cause.
        enemy.Health()->SetValue(enemy.Health()->GetMaxValue(), {});
        hurt();
        return static_cast<float>(Lost(enemy));
    };
    const auto burn = [&] {
        for (int i = 0; i < 40; ++i)
            Use(beam);
    };
    const auto poison = [&] {
        enemy.buffLogic->ApplyBuff(Data::BuffId(10), {own, DamageType::GasGrenade});
        Run(1.2);
    };
    const float burns = damage(burn), poisons = damage(poison);
    // Guards the comparison below: 15 percent of 50 is 7.5, well above the tolerance of 2.
    EXPECT_GT(std::min(burns, poisons), 50);
    Learn(enemy, "talent_dry_clothes_name");
    EXPECT_NEAR(damage(burn), burns * 0.85f, 2);
    EXPECT_NEAR(damage(poison), poisons * 0.85f, 2);
}

TEST_F(SpecialWeaponsTest, AShotOfAdrenalineIsFollowedByAHangover) {
    auto& weapon = Spawn<AdrenalineWeapon>(45, own);
    const BuffsLogic& buffs = *own->buffLogic;
    const auto has = [&](BuffData::Family family) {
        return buffs.HasActiveBuff(family);
    };
    // Waits for the hangover to begin and returns how long it still has to run, which at that
    // moment is nearly its full length.
    const auto hangover = [&] {
        EXPECT_TRUE(match.RunUntil([&] { return has(BuffData::Family::Hangover); }, 10));
        const BuffsLogic::Buff& buff = *buffs.GetBuff(BuffData::Family::Hangover);
        return (buff.endTime - Vexnet::NetworkEnviroment::Now()).InSeconds();
    };
    Use(weapon);
    EXPECT_FALSE(has(BuffData::Family::Adrenaline));
    Run(0.3);
    EXPECT_TRUE(has(BuffData::Family::Adrenaline));
    EXPECT_FALSE(has(BuffData::Family::Hangover));
    EXPECT_NEAR(hangover(), 4, 0.05);
    Use(weapon); // before that is over
    Run(5);
    // The second dose is still at work after 5 s and has put off its hangover, which then lasts 6
    // s instead of 4.
    EXPECT_FALSE(has(BuffData::Family::Hangover));
    EXPECT_NEAR(hangover(), 6, 0.05);
}

TEST_F(SpecialWeaponsTest, AShieldCoversWithTheColliderOfItsState) {
    auto& weapon = Spawn<ProtectiveWeapon>(46, own);
    EXPECT_FALSE(weapon.CanAttack(own));
    // The plate is switched off at first, so the search has to include what is inactive.
    auto* plate = weapon.GetSceneObject().GetComponentInChildren<ColliderMaterial>(true);
    const auto* collider = plate->GetComponent<Engine::BoxCollider>();
    EXPECT_EQ(plate->character, own);
    // Both must be off, and below both on: the material and the collider have to change together.
    EXPECT_FALSE(plate->IsEnabled() || collider->IsEnabled());
    weapon.SetProtectionEnabled(true);
    EXPECT_TRUE(plate->IsEnabled() && collider->IsEnabled());
}

TEST_F(SpecialWeaponsTest, TheWindBlowsBodiesAndCharactersAlong) {
    Engine::SceneObject& object = Engine::SceneObject::Create("Wind");
    // Kept inactive until the box and the fields are set, so that the area starts with its final
    // values.
    object.SetActive(false);
    object.GetTransform().SetPosition(Lane(6) + Vector3(0, 1, 0));
    auto& box = object.AddComponent<Engine::BoxCollider>();
    box.SetSize({6, 4, 6});
    box.SetTrigger(true);
    auto& wind = object.AddComponent<WindArea>();
    Set(wind, R"({"_windForce": 12, "_windDirection": 90, "_characterWindForce": 0.3})");
    object.SetActive(true);
    // 90 points along z, across the lane, so the sideways shift below can come from the wind
    // alone.
    EXPECT_NEAR(wind.WindDirection().z, 1, 0.001);
    Engine::Rigidbody& ball = MakeBall(Lane(6) + Vector3(0, 0.5f, 0));
    Put(enemy, 7);
    Run(1);
    EXPECT_GT(ball.Position().z, Lane(0).z + 1);
    EXPECT_GT(enemy.WorldPosition().z, Lane(0).z + 0.3f);
}

TEST_F(SpecialWeaponsTest, AFanTakesWhoLiesThereNotMuchFartherThanWhoStands) {
    Add("templates/props/Fan", Lane(4));
    // Puts him back to 7 before each run, so both distances have the same starting point.
    const auto blown = [&](bool falls) {
        Put(enemy, 7);
        if (falls)
            enemy.fallLogic->Fall({}, 2);
        Run(4);
        return enemy.WorldPosition().x - Lane(7).x;
    };
    const float standing = blown(false);
    // The fan has to move him noticeably, or the ratio below would say nothing.
    EXPECT_GT(standing, 2);
    EXPECT_LT(blown(true), standing * 1.6f);
}

TEST_F(SpecialWeaponsTest, AFanHardlyTurnsWhatFliesPast) {
    Add("templates/props/Fan", Lane(4));
    Engine::Rigidbody& ball = MakeBall(Lane(7, -3) + Vector3(0, 2, 0));
    ball.velocity = {0, 0, -25};
    // At a speed of 25 the ball covers 5 units in this time; it must have made at least 4.5 of
    // them, from 3 on one side to 1.5 on the other.
    Run(0.2);
    EXPECT_LT(ball.Position().z, Lane(7, 1.5f).z);
    EXPECT_NEAR(ball.Position().x, Lane(7).x, 0.5);
}

} // namespace
