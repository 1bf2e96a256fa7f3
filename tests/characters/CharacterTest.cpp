/*
 * Puts characters through damage, input, falls, collisions, explosions, shields, seats and
 * animation in simulated time and checks what becomes of them. Nearly all cases share one fixture
 * on a shooting range, where the test calls a logic component directly or writes a state, lets
 * time pass with Run or match.RunUntil, and then reads the result. The waits are part of what is
 * checked, since many rules hold only for a moment. The last test builds a match of its own and
 * destroys characters while it runs.
 */
#include "battle/BattleHistory.h"
#include "battle/LogEntries.h"
#include "battle/ShipLogic.h"
#include "characters/AbilityLogic.h"
#include "characters/CharacterCapsule.h"
#include "characters/CharacterConstraint.h"
#include "characters/CharacterRelations.h"
#include "characters/CollisionLogic.h"
#include "characters/ExplosionLogic.h"
#include "characters/FallLogic.h"
#include "characters/IncomingLogic.h"
#include "characters/MovementLogic.h"
#include "characters/PhysicsBasedCharacterController.h"
#include "characters/input/CharacterInputSequence.h"
#include "characters/input/PlayerActionInput.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Collision.h"
#include "engine/physics/Rigidbody.h"
#include "engine/world/Time.h"
#include "weapons/ShootingRange.h"

using namespace Game;
using Engine::Vector3;
using testing::ElementsAre;

namespace {

// Makes the first enemy of the range the usual subject. Both members are references bound in the
// constructor, so the base class must already have filled enemies, and other must stay declared
// before health, which is reached through it.
struct CharacterTest : ShootingRange {
    CharacterTest() : other(*enemies[0]), health(*other.Health()) {}

    // Damage made here is credited to own, which lets a test check who gets the kill.
    ImpactDealer Dealer(DamageType type) const { return {own, type}; }
    // Reads the newest entry only. The log must not be empty, and an entry of another kind makes
    // the reference cast throw std::bad_cast.
    const LogEntry::GameActionLogEntry& LastAction() {
        return dynamic_cast<const LogEntry::GameActionLogEntry&>(*match.Battle().History()->log.back());
    }

    Character& other;
    Health& health;
};

} // namespace

TEST_F(CharacterTest, ASecondBreathFollowsTheFirstKnockOut) {
    health.SetMaxValue(100);
    health.SetValue(10, {});
    // The 0.5 is a share of the maximum: of 100 it leaves him 50 when he is knocked out.
    health.AddSecondBreath(0.5f, 1, 0.1f);
    // The listener is added after the set-up, so the drop to 10 is not among the recorded changes.
    std::vector<int> changes;
    health.onValueChanged.Add([&](const Health::ChangeInfo& change) { changes.push_back(change.delta); });
    int deaths = 0;
    health.onDeath.Add([&](const Health::DeathInfo& info) {
        EXPECT_EQ(info.damageDealer.character, own);
        ++deaths;
    });

    // This asks for 10 - 30 = -20. Instead of dying he goes on with 50, which is also his maximum
    // for the time being.
    health.SetValue(health.GetValue() - 30, Dealer(DamageType::Pistol));
    EXPECT_TRUE(health.IsSecondBreathActive());
    EXPECT_EQ(health.GetValue(), 50);
    EXPECT_EQ(health.GetMaxValue(), 50);

    health.SetValue(20, Dealer(DamageType::Pistol));
    health.SetValue(30, {}); // no healing now
    EXPECT_EQ(health.GetValue(), 20);
    // The maximum is 50 at this point, so this sets 65. The gain of 15 must outlast the second
    // breath: once he is dead the maximum reads 100 + 15 = 115.
    health.SetMaxValue(health.GetMaxValue() + 15); // he finds something that makes him stronger
    // What runs out by itself leaves the credit to the one who caused it.
    health.SetValue(0, {.extraDamageType = DamageType::SecondBreath});
    EXPECT_EQ(deaths, 1);
    EXPECT_EQ(health.GetMaxValue(), 115);
    // Losses are positive and count only what was really there: 10 of the 30 asked for, then 50 to
    // 20, then 20 to 0. Neither the refill to 50 nor the refused healing shows up.
    EXPECT_THAT(changes, ElementsAre(10, 30, 20));
}

TEST_F(CharacterTest, SomeDamageKillsAtOnceAndSomeNotAtAll) {
    // The second breath is there to show that Physics damage passes it by and kills at the first
    // blow.
    health.AddSecondBreath(0.5f, 1, 0.1f);
    health.SetValue(0, Dealer(DamageType::AntiZombie));
    EXPECT_TRUE(health.IsCapable());
    health.SetValue(0, Dealer(DamageType::Physics));
    EXPECT_TRUE(health.IsDead);
    // The dead stay so, and their character leaves the field.
    health.SetValue(50, {});
    EXPECT_EQ(health.GetValue(), 0);
    Run(0.05);
    EXPECT_FALSE(other.IsActiveSelf());
}

TEST_F(CharacterTest, AWaitingAbilityPressDoesNotRepeatTheOtherButtons) {
    // With none left the ability cannot be used, so its press stays waiting while crouching is
    // carried out at once.
    other.firstAbility->Ability()->syncData.currentCount = 0;
    PlayerActionInput press;
    press.firstAbilityButton = press.crouchButton = true;
    other.input->ApplyActionInput(press);
    // Crouching is a toggle. If the waiting press brought its crouch button along again, he would
    // stand up on the second pass.
    for (int i = 0; i < 3; ++i) {
        EXPECT_TRUE(other.movement->sync.isCrouching) << i;
        other.input->ApplyActionInput({});
    }
    EXPECT_EQ(LastAction().gameActionType, PlayerActionInputType::Crouch);
    EXPECT_EQ(LastAction().playerId, other.Player->id);
    // Once it has waited long enough, the next press has its turn.
    PlayerActionInput crouch;
    crouch.crouchButton = true;
    Run(5);
    // He is still crouching from the first press, so three presses give standing, crouching,
    // standing, with no time run between them.
    for (const bool crouches : {false, true, false}) {
        other.input->ApplyActionInput(crouch);
        EXPECT_EQ(other.movement->sync.isCrouching, crouches) << "however quickly";
    }
}

TEST_F(CharacterTest, TheCameraStickTurnsTheCharacter) {
    CharacterLogic::InputLogic& logic = *other.input;
    // Every call starts again from direction 90 and feeds a released stick before the moved one,
    // so the results do not build on each other. What comes back is the change of direction alone.
    const auto turn = [&](float x, float y, float more) {
        logic.SetDirection(90);
        PlayerInput completed;
        const StickState released, moved{.isPressed = true, .offset = {x, y}};
        logic.ModifyInput(completed, &released, nullptr, 0);
        logic.ModifyInput(completed, &moved, nullptr, more);
        return completed.direction - 90;
    };
    const float one = turn(1, 0, 0);
    EXPECT_GT(one, 0);
    // The turn grows in proportion to the sideways offset and takes its sign.
    EXPECT_NEAR(turn(-2, 0, 0), -2 * one, 0.01f);
    // The vertical part lengthens the turn, but not by its full size: 1 across and 5 up gives
    // about 1.41 times the single turn, where the plain length of the offset would give about 5.1.
    EXPECT_NEAR(turn(1, 5, 0), std::sqrt(2.0f) * one, 0.01f);
    // Without a sideways part the stick adds nothing, and only the 30 passed as the last argument
    // remains.
    EXPECT_NEAR(turn(0, 5, 30), 30, 0.01f);
    logic.SetRotationFreezes(1);
    // A freeze holds back the extra 30 as well as the stick.
    EXPECT_EQ(turn(2, 0, 30), 0);
    logic.SetRotationFreezes(0);
    // Slowed time has the same effect as a freeze, which is why the freeze is lifted first.
    Engine::Time::SetTimeScale(0.5f);
    EXPECT_EQ(turn(2, 0, 30), 0);
}

TEST_F(CharacterTest, AllThatIsDueOfARecordingHappensAtOnce) {
    // The first recorded entry also asks for an ability that cannot be used; that must not hold up
    // the crouch beside it or the entry after it.
    other.firstAbility->Ability()->syncData.currentCount = 0;
    auto& recording = Engine::ConfigAsset::Create<CharacterInputSequence>();
    recording.Add({.firstAbilityButton = true, .crouchButton = true});
    Run(0.1);
    recording.Add({.switchWeapon = true});
    // Switching has to work even while the weapon may not be used.
    other.weapon->SetCanUseWeapon(false);
    other.battleLogic->spawnData.inputSequence = &recording;
    // One call with an empty input has to play both entries. The switch is the newest in the log,
    // so it came after the crouch.
    other.input->ApplyActionInput({});
    EXPECT_TRUE(other.movement->sync.isCrouching);
    EXPECT_EQ(LastAction().gameActionType, PlayerActionInputType::Switch);
}

TEST_F(CharacterTest, CrouchingMakesSmallAndSlow) {
    const Engine::CapsuleCollider& body = *own->PBController()->Capsule();
    // Gives the distance covered along x in one second, which serves as his speed.
    const auto walk = [&] {
        const float start = own->WorldPosition().x;
        Run(1);
        return own->WorldPosition().x - start;
    };
    const float height = body.Height();
    const float eyes = own->aim->GetPointOfViewPosition().y;
    input.speed = 1;
    // Half a second to get going, so that the start does not shorten the measured stretch; the
    // wait after crouching does the same for the change of posture.
    Run(0.5);
    const float upright = walk();

    own->movement->sync.isCrouching = true;
    Run(0.5);
    EXPECT_LT(body.Height(), height * 0.8f);
    EXPECT_LT(own->aim->GetPointOfViewPosition().y, eyes - 0.3f);
    EXPECT_LT(walk(), upright * 0.7f);
    // Being low must not keep an enemy at 15 from being killed.
    Put(other, 15);
    EXPECT_TRUE(match.RunUntil([&] { return health.IsDead; }, 10));

    own->movement->sync.isCrouching = false;
    Run(0.5);
    EXPECT_NEAR(body.Height(), height, 0.01f);
    EXPECT_NEAR(own->aim->GetPointOfViewPosition().y, eyes, 0.05f);
}

TEST_F(CharacterTest, FallsGetsUpAndIsSafeForAMoment) {
    CharacterLogic::FallLogic& fall = *other.fallLogic;
    int falls = 0;
    fall.onFall.Add([&] { ++falls; });
    // A fall that comes while falling is blocked is ignored and does not reach onFall.
    fall.SetFallingBlocked(true);
    fall.Fall({}, 1);
    EXPECT_FALSE(fall.IsFell());
    fall.SetFallingBlocked(false);

    fall.Fall({}, 1);
    // He was told to lie for 1 second, so at 0.9 he must still be down.
    Run(0.9);
    EXPECT_TRUE(fall.IsFell());
    EXPECT_FALSE(other.BattleEntity()->IsEnabled()); // others aim at his body
    other.input->ApplyInput({.speed = 1});
    // Input given to someone lying down is not taken over; the stored speed stays 0.
    EXPECT_EQ(other.input->input.speed, 0);

    EXPECT_TRUE(match.RunUntil([&] { return !fall.IsFell(); }, 5));
    // Right after rising he cannot be felled again. The 1.1 seconds that follow are enough to end
    // this protection.
    fall.Fall({}, 1);
    EXPECT_FALSE(fall.IsFell());
    Run(1.1);
    EXPECT_TRUE(other.BattleEntity()->isTarget);
    fall.Fall({}, 1);
    // Of the four calls to Fall two count: the blocked one and the one just after he rose are
    // missing.
    EXPECT_EQ(falls, 2);

    // Who dies lying stands when he comes back.
    health.ForceSetValue(0, {});
    EXPECT_TRUE(match.RunUntil([&] { return !health.IsDead; }, 15));
    Run(0.1);
    EXPECT_FALSE(fall.IsFell());
    // Resetting the fall alone would not do; he also needs a working controller to move again.
    EXPECT_TRUE(other.PBController()->IsActiveAndEnabled());
}

TEST_F(CharacterTest, ComesToRestOnTheGroundWhenHitInTheAir) {
    const Vector3 ground = other.WorldPosition();
    other.GetTransform().SetPosition(ground + Vector3(0, 3, 0));
    other.fallLogic->Fall({}, 2);
    // At 0.3 seconds he is still in the air. At 1.3 he must lie where he stood before, with the 2
    // seconds of his fall not yet over.
    Run(0.3);
    EXPECT_GT(other.WorldPosition().y, 2);
    Run(1);
    EXPECT_TRUE(other.fallLogic->IsFell());
    EXPECT_LT(Vector3::Distance(other.WorldPosition(), ground), 0.1f);
}

TEST_F(CharacterTest, NobodyIsCarriedOnTheHeadsOfWhoRunsTheSameWay) {
    // Two friends run side by side, 0.36 to either side of the lane. The comparison serves as
    // index: false takes friend 0, true friend 1.
    for (const float side : {-0.36f, 0.36f}) {
        Character& runner = *friends.at(side > 0);
        Put(runner, 3, side);
        runner.input->ApplyInput({.speed = 0.8f, .direction = 90});
    }
    // He is dropped from 1.5 just behind the pair and runs the same way, so their heads are under
    // him. After 1.5 seconds in all he must be down between or behind them.
    own->GetTransform().SetPosition(Lane(2.8f) + Vector3(0, 1.5f, 0));
    input.speed = 1;
    Run(0.3);
    EXPECT_GT(own->WorldPosition().y, 1);
    Run(1.2);
    EXPECT_LT(own->WorldPosition().y, 0.2f);
}

TEST_F(CharacterTest, AHeavyBodyHurtsOnlySoMuchWithinAMoment) {
    Engine::SceneObject& car = Engine::SceneObject::Create("Car");
    // The car hangs far above the range so that it never touches anybody; the collision is made up
    // by hand below.
    car.GetTransform().SetPosition({0, 50, 0});
    auto& collider = car.AddComponent<Engine::BoxCollider>();
    auto& body = car.AddComponent<Engine::Rigidbody>();
    body.mass = 1000;
    const Engine::ContactPoint contact{.point = other.WorldPosition() + Vector3(0, 1, 0)};
    // One collision serves for all hits. It refers to body, so a new velocity or mass set there
    // counts for the next hit.
    const Engine::Collision collision{*other.PBController()->Capsule(), collider, &body, {1, 0, 0}, {&contact, 1}};
    // Returns the health lost by a single hit at the given speed.
    const auto hit = [&](float speed) {
        const int before = health.GetValue();
        body.velocity = {speed, 0, 0};
        other.collisionLogic->TryFallFromCollision(collision);
        return before - health.GetValue();
    };
    // Enough health for several hits of up to 3000 in a row.
    health.SetMaxValue(10000);
    health.SetValue(10000, {});

    EXPECT_EQ(hit(2), 0);
    const int most = hit(15);
    EXPECT_GT(most, 1000);
    // The same blow again within the same moment costs nothing; 0.3 seconds later it costs the
    // full amount once more.
    EXPECT_EQ(hit(15), 0);
    Run(0.3);
    EXPECT_EQ(hit(15), most);
    EXPECT_FALSE(other.fallLogic->IsFell());
    Run(0.3);
    // With 1000 he stayed on his feet. Twice the mass at the same speed takes 3000 and knocks him
    // down.
    body.mass = 2000;
    EXPECT_EQ(hit(15), 3000);
    EXPECT_TRUE(other.fallLogic->IsFell());

    // What strikes him while he gets up spares him only until he stands.
    EXPECT_EQ(hit(15), 0);
    ASSERT_TRUE(match.RunUntil([&] { return !other.fallLogic->IsFell(); }, 6));
    const int before = health.GetValue();
    // The calls lie 0.3 seconds apart, long enough for a standing character to be hurt twice, as
    // seen above. Here the first one fells him, and the second finds him lying.
    for (int i = 0; i < 2; ++i, Run(0.3))
        other.collisionLogic->OnCollisionStayEvent(collision);
    EXPECT_EQ(before - health.GetValue(), 3000) << "once";
}

TEST_F(CharacterTest, OnlyNearExplosionsKnockDown) {
    // Distances are taken from the centre of mass, because 3.9 and 4.1 lie close to the limit on
    // either side.
    const Vector3 middle = other.PBController()->Rigidbody()->WorldCenterOfMass();
    const auto knocksDown = [&](float distance, bool isForced) {
        return other.explosionLogic->TryFallFromExplosion(1, 25.0f / 3, middle + Vector3(distance, 0, 0), 10, 0,
                                                          Engine::ForceMode::Force, isForced);
    };
    EXPECT_FALSE(knocksDown(4.1f, false));
    // A forced fall ignores the limit.
    EXPECT_TRUE(knocksDown(9, true));
    EXPECT_TRUE(knocksDown(3.9f, false));
}

TEST_F(CharacterTest, TheBulletShieldEndsAndComesBackAfterAPause) {
    CharacterLogic::IncomingLogic& shield = *other.incomingLogic;
    int ends = 0;
    shield.OnBulletShieldEnd.Add([&] { ++ends; });
    health.SetMaxValue(200);
    // Half of the maximum health of 200 makes a shield of 100. The first 60 leave 40, the second
    // bring it to -20.
    shield.SetBulletShield({._shieldAmount = 0.5f, ._restorationTime = 3, ._restorationPause = 1});
    shield.HandleBulletHit(60);
    EXPECT_EQ(ends, 0);
    shield.HandleBulletHit(60);
    EXPECT_EQ(ends, 1);
    EXPECT_FALSE(shield.IsBulletShieldActive());
    Run(0.9);
    // The overshoot is kept, not cut off at 0, and nothing is restored before the pause of 1
    // second is over.
    EXPECT_EQ(shield.BulletShieldRemaining(), -20);
    Run(0.3);
    // At 1.2 seconds the shield is back in full; it does not climb slowly from -20.
    EXPECT_GE(shield.BulletShieldRemaining(), 100);
}

TEST_F(CharacterTest, SlidesIntoASeatAndTravelsWithIt) {
    Engine::SceneObject& passenger = Engine::SceneObject::Create("Passenger");
    auto& constraint = passenger.AddComponent<CharacterConstraint>();
    const auto place = [&] {
        return passenger.WorldPosition();
    };
    passenger.GetTransform().SetPosition({2, 0, 0});
    Engine::Transform& seat = Engine::SceneObject::Create("Seat").GetTransform();
    seat.SetPosition({0, 1, 0});

    constraint.SetParent(&seat, 0.5f);
    // Taking a seat must not make the passenger jump; he starts from where he is.
    EXPECT_LT(Vector3::Distance(place(), {2, 0, 0}), 0.01f);
    Run(0.25);
    // Half of the 0.5 seconds has passed, so he is halfway between (2, 0, 0) and (0, 1, 0).
    EXPECT_LT(Vector3::Distance(place(), {1, 0.5f, 0}), 0.1f);
    Run(0.3);
    EXPECT_LT(Vector3::Distance(place(), seat.Position()), 0.01f);
    // Once seated he moves along with the seat at once, without another slide.
    seat.SetPosition({0, 1, 9});
    Run(0.05);
    EXPECT_LT(Vector3::Distance(place(), {0, 1, 9}), 0.01f);

    // Let go, he stays at the last place of the seat and no longer follows it.
    constraint.SetParent(nullptr, 0);
    seat.SetPosition({5, 5, 5});
    Run(0.05);
    EXPECT_LT(Vector3::Distance(place(), {0, 1, 9}), 0.01f);
}

TEST_F(CharacterTest, DiesOfADeepFallOnly) {
    const Vector3 ground = other.WorldPosition();
    other.GetTransform().SetPosition(ground + Vector3(0, 14, 0)); // where a jetpack over a jump pad on a crate leads
    Run(4);
    EXPECT_FALSE(health.IsDead);
    // The pushes follow each other every 0.2 seconds. Were they summed up, he could rise high
    // enough to die on landing.
    for (int explosions = 0; explosions < 3; ++explosions) {
        other.PBController()->AddForce(Vector3::Up() * 6, Engine::ForceMode::Impulse);
        Run(0.2);
    }
    Run(3);
    EXPECT_FALSE(health.IsDead) << "they don't add up";
    other.GetTransform().SetPosition(ground + Vector3(0, 21, 0));
    EXPECT_TRUE(match.RunUntil([&] { return health.IsDead; }, 2));
    // Nobody else had a hand in it, so the fall is credited to the one who fell.
    EXPECT_EQ(health.LastImpactDealer, (ImpactDealer{&other, DamageType::Physics}));
}

TEST_F(CharacterTest, CapsulesAndPivotsFollowTheBody) {
    using Engine::CapsuleCollider;
    auto& body = Engine::SceneObject::Create("Body").AddComponent<CapsuleCollider>();
    body.SetHeight(1.8f);
    body.SetRadius(0.4f);
    Engine::SceneObject& follower = Engine::SceneObject::Create("Follower");
    // The follower stays inactive while it is put together, so its components first become active
    // with references, sizes and position in place.
    follower.SetActive(false);
    auto& capsule = follower.AddComponent<CapsuleCollider>();
    capsule.SetHeight(0.9f);
    capsule.SetRadius(0.2f);
    capsule.SetCenter({0, 0.45f, 0});
    auto& logic = follower.AddComponent<CharacterCapsule>();
    logic.SetReference(&body);
    Set(logic, R"({"_updateHeight": true})");
    follower.GetTransform().SetLocalPosition({0, 1.5f, 0});
    Refer(follower.AddComponent<CharacterPivot>(), "_reference", &body);
    follower.SetActive(true);

    // The body shrinks from 1.8 to 1.2, that is to two thirds. Height goes from 0.9 to 0.6, centre
    // from 0.45 to 0.3 and the pivot from 1.5 to 1. Only _updateHeight is set, so the radius keeps
    // its 0.2 and does not become 0.15.
    body.SetHeight(1.2f);
    body.SetRadius(0.3f);
    Run(0.05);
    EXPECT_FLOAT_EQ(capsule.Height(), 0.6f);
    EXPECT_FLOAT_EQ(capsule.Radius(), 0.2f);
    EXPECT_FLOAT_EQ(capsule.Center().y, 0.3f);
    EXPECT_FLOAT_EQ(follower.GetTransform().LocalPosition().y, 1);
}

TEST_F(CharacterTest, KnowsFriendFromFoe) {
    using Relations = CharacterRelationsTypeExtension;
    EXPECT_EQ(Relations::GetRelationsType(own, own), CharacterRelationsType::Self);
    EXPECT_EQ(Relations::GetRelationsType(own, friends[0]), CharacterRelationsType::Ally);
    EXPECT_EQ(Relations::GetRelationsType(own, &other), CharacterRelationsType::Enemy);
    EXPECT_EQ(Relations::GetRelationsType(own, TeamId::ZOMBIE), CharacterRelationsType::Zombie);
    EXPECT_EQ(Relations::GetRelationsType(own, nullptr), CharacterRelationsType::None);

    // Within the radius and not behind a wall.
    Engine::SceneObject& flash = Engine::SceneObject::Create("Flash");
    auto& selector = flash.AddComponent<CharacterTargetSelectorSphere>();
    Set(selector, R"({"_raduis": 5})");
    flash.GetTransform().SetPosition(Lane(20) + Vector3(0, 1, 0));
    Engine::SceneObject& wall = Engine::SceneObject::Create("Wall");
    wall.AddComponent<Engine::BoxCollider>();
    wall.GetTransform().SetPosition(Lane(22));
    wall.GetTransform().SetLocalScale({0.2f, 5, 2});
    // Seen from the flash at 20, enemy 0 is 3 away and in the open, enemy 1 is as near but behind
    // the wall at 22, enemy 2 is 6 away and out of reach, and the friend is near but not wanted
    // yet.
    Put(*enemies[0], 17);
    Put(*enemies[1], 23);
    Put(*enemies[2], 14);
    Put(*friends[0], 18);
    Run(0.05);
    EXPECT_THAT(selector.Select(own), ElementsAre(enemies[0]));
    EXPECT_THAT(selector.Select(nullptr), testing::IsEmpty());
    Set(selector, R"({"_shouldSelectAllies": true})");
    // The radius grows from 5 to 7 and now takes in enemy 2. Enemy 1 stays hidden by the wall.
    selector.ApplyRadiusModificator(1.4f);
    const auto all = testing::UnorderedElementsAre(enemies[0], enemies[2], friends[0]);
    EXPECT_THAT(selector.Select(own), all);

    // Whoever fights alone has only enemies.
    Set(selector, R"({"_shouldSelectAllies": false})");
    // On a team of his own the former friend counts as an enemy, so the same three are found
    // although allies are switched off again.
    own->BattleEntity()->teamId = TeamId::C;
    EXPECT_THAT(selector.Select(own), all);
}

TEST_F(CharacterTest, EventsOfClipsSetParameters) {
    // Each event carries both numbers, and the type of the named parameter decides which one is
    // used: the float for a float, the whole number for an int or a bool, where 1 means true.
    const auto send = [&](const char* name, float number, int whole) {
        own->animatorLogic->OnAnimationEvent({.functionName = "ParameterChangeRequestAnimatorEvent",
                                              .stringParameter = name,
                                              .floatParameter = number,
                                              .intParameter = whole});
    };
    send("tauntType", 0, 3);
    send("reloadTimeLeft", 2.5f, 0);
    send("isMounted", 0, 1);
    EXPECT_EQ(own->Animator()->GetInteger("tauntType"), 3);
    EXPECT_EQ(own->Animator()->GetFloat("reloadTimeLeft"), 2.5f);
    EXPECT_TRUE(own->Animator()->GetBool("isMounted"));
    // Earlier complaints are dropped so that the list holds exactly the three refusals below.
    match.complaints.clear();
    send("", 0, 0);
    send("fire", 0, 0);
    send("dance", 0, 0);
    EXPECT_THAT(match.complaints,
                ElementsAre("Failed to set animation parameter from event: parameter name is empty",
                            "Failed to set animation parameter \"fire\" from event: parameter type must be int, float "
                            "or bool, current parameter type is Trigger",
                            "Failed to set animation parameter \"dance\" from event: parameter not found"));
}

// A device that missed what came between is told only how he is now.
TEST_F(CharacterTest, WhoIsInjuredLiesWhateverHeDidBefore) {
    Engine::Animator& animator = *own->Animator();
    const auto& layers = animator.GetController()->layers;
    // The position in the list is the layer index that GetCurrentState expects.
    const auto seat = std::ranges::find(layers, "Seat", &Engine::AnimatorLayer::name) - layers.begin();
    for (const int before : {2, 5, 7, 9}) { // he bandages, rides, serves a gun, sits
        animator.SetInteger("controllableType", before);
        animator.SetBool("isMounted", true);
        Run(1);
        // isMounted is left on deliberately late: the injured pose has to win over it, whatever he
        // was doing. It is cleared only after the check, to start the next round afresh.
        animator.SetInteger("controllableType", 1);
        Run(1);
        EXPECT_TRUE(animator.GetCurrentState(static_cast<int>(seat)).IsName("Injured")) << before;
        animator.SetBool("isMounted", false);
        Run(2);
    }
}

TEST_F(CharacterTest, AShipSetsOffOnceAtItsTime) {
    using namespace Engine;
    auto& controller = ConfigAsset::Create<AnimatorController>();
    AnimatorLayer& layer = controller.layers.emplace_back();
    layer.states.emplace_back().name = "Moored";
    layer.states.emplace_back().name = "Sail";
    SceneObject& ship = SceneObject::Create("Ship");
    auto& animator = ship.AddComponent<Animator>();
    animator.SetController(&controller);
    auto& logic = ship.AddComponent<ShipLogic>();
    Refer(logic, "_animator", &animator);
    // The whole seconds are cut off before 2 is added, so the start lies between 1 and 2 seconds
    // ahead.
    const int start = Vexnet::NetworkEnviroment::Now().InWholeSeconds() + 2;
    Set(logic, Format(R"({{"_startTime": {0}, "_animationName": "Sail"}})", start));
    EXPECT_TRUE(match.RunUntil([&] { return animator.GetCurrentState().IsName("Sail"); }, 5));
    EXPECT_NEAR(Vexnet::NetworkEnviroment::Now().InSeconds(), start, 0.05);
    // The start time has passed by now. A ship that only compared the clock would set sail again
    // from here.
    animator.Play("Moored");
    Run(1);
    EXPECT_TRUE(animator.GetCurrentState().IsName("Moored"));
}

TEST(BattleWithoutSomeTest, GoesOnWhenCharactersAreDestroyed) {
    TestMatch match{5};
    ASSERT_TRUE(match.Start());
    // A copy of the list, since the match's own list gets shorter as characters are destroyed.
    const std::vector<Character*> all = match.Battle().Characters();
    // A condition that is never true simply lets the whole 12 seconds pass.
    match.RunUntil([] { return false; }, 12);
    // Visits 0, 1, 4, 5, 8, 9 and so on, two of every four, which is why half are left at the end.
    for (std::size_t i = 0; i < all.size(); i += i % 4 == 0 ? 1 : 3) { // some of each team
        // Some are just getting up.
        CharacterLogic::FallLogic& fall = *all[i]->fallLogic;
        ShootingRange::Set(fall, R"({"_animatedStandupSettings": [{"standupAnimationTime": 1}]})");
        if (i % 4 == 0)
            fall.Fall({}, 0.1f);
        // For those who did not fall this is just a wait of half a second. The reference to fall
        // must not be used after the Destroy that follows.
        match.RunUntil([&] { return fall.CurrentState() == CharacterLogic::FallLogic::State::PrepareToRiseUp; }, 0.5);
        Engine::Destroy(&all[i]->GetSceneObject());
        match.RunUntil([] { return false; }, 3);
    }
    match.RunUntil([] { return false; }, 20);
    EXPECT_EQ(match.Battle().Characters().size(), all.size() / 2);
    // He who was to be hunted next may be gone; then it is somebody else.
    EXPECT_THAT(match.complaints, testing::Each(testing::HasSubstr("no next target available")));
    match.Battle().FinishBattle(TeamId::GANG);
    // Even with half of the characters gone the match must still come to a result.
    EXPECT_TRUE(match.RunUntil([&] { return match.result.has_value(); }, 20));
}
