/*
 * Puts characters into things they can operate and takes them out again: a bare seat built in
 * code, cars, machine guns, mortars, and the bed of an injured character. Most tests share a
 * shooting range with one own character, friends and enemies, and step simulated time by hand.
 * Getting in and out takes time, so CurrentControllable changes with the press while
 * InsideControllable follows later, and the tests read both. The canEnter flag is worked out as
 * the world runs, which is why a test runs a moment between moving somebody and pressing the
 * button.
 */
#include "abilities/AbstractAbility.h"
#include "battle/BattlePlayer.h"
#include "battle/OnlineSide.h"
#include "battle/loot/LootBoxes.h"
#include "characters/AbilityLogic.h"
#include "characters/FallLogic.h"
#include "characters/HealthLogic.h"
#include "characters/MovementLogic.h"
#include "characters/PhysicsBasedCharacterController.h"
#include "characters/controllable/ControllableLogic.h"
#include "characters/controllable/InjureLogic.h"
#include "characters/controllable/PoseControllables.h"
#include "characters/input/PlayerActionInput.h"
#include "characters/vehicles/Vehicle.h"
#include "characters/vehicles/VehicleWheel.h"
#include "engine/assets/Assets.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "engine/reflect/Reflect.h"
#include "engine/world/Time.h"
#include "weapons/ShootingRange.h"
#include "weapons/damage/RigidbodyMaterial.h"
#include "weapons/missiles/AbstractMissile.h"
#include "weapons/missiles/GasCloud.h"
#include "weapons/missiles/MissileWeapon.h"

using namespace Game;

namespace {

// A seat that notes what its occupant does.
class TestSeat : public Controllable {
    REFLECTED(TestSeat)

public:
    void ApplyInput(const PlayerInput& input) override { speed = input.speed; }
    // Latches the button: a press comes in a single call, while ShouldExit may be asked later.
    // Nothing here clears the flag, so a seat that was once told to let go keeps answering true.
    void ApplyActionInput(const PlayerActionInput& input) override { shouldExit |= input.contextButton; }
    bool ShouldExit() const override { return shouldExit; }

    float speed = 0;
    bool shouldExit = false;
};
REFLECT(TestSeat, Controllable)

class TestBox : public AbstractBox {
    REFLECTED(TestBox)

protected:
    // Left empty because the test that uses a box looks at who occupies it and at OnBoxClosed, not
    // at what happens once it is open.
    void ProcessBoxOpenFinished() override {}
};
REFLECT(TestBox, AbstractBox)

struct ControllableTest : ShootingRange {
    // The base class is constructed before this member, so own is already there to be
    // dereferenced.
    ControllableTest() : logic(*own->controllable) {}

    // Builds a working seat from its parts without a template: identity, seat, entrance and a
    // trigger, in the own character's lane at the given distance.
    TestSeat& PlaceSeat(float ahead) {
        Engine::SceneObject& object = Engine::SceneObject::Create("Seat");
        object.GetTransform().SetPosition(Lane(ahead));
        object.AddComponent<Vexnet::NetworkIdentity>();
        auto& seat = object.AddComponent<TestSeat>();
        // The link from entrance to seat is set by field name through reflection. The pointer type
        // in the cast has to be that of the field, Controllable*, and not TestSeat*.
        auto& entrance = object.AddComponent<ControllableEntrance>();
        *static_cast<Controllable**>(ControllableEntrance::StaticType.FindField("_controllable")->In(&entrance)) =
            &seat;
        entrance.isTransformConstrained = false;
        // As a trigger it notices who stands in it without blocking him. With a radius of 1.2, a
        // character at Lane(0) is within a seat placed at 0, 1 or -0.5 but not within one at 10.
        auto& area = object.AddComponent<Engine::SphereCollider>();
        area.SetRadius(1.2f);
        area.SetTrigger(true);
        return seat;
    }
    // Hands the action straight to the character's input, past any device, so CurrentControllable
    // can be checked on the next line without a step. It serves friends and enemies as well.
    static void Press(Character& character) {
        PlayerActionInput press;
        press.contextButton = true;
        character.input->ApplyActionInput(press);
    }

    CharacterLogic::ControllableLogic& logic;
};

} // namespace

// Follows one seat through the whole cycle, while a second seat ten units away must stay empty to
// the end.
TEST_F(ControllableTest, ACharacterGetsInOperatesAndGetsOut) {
    TestSeat& seat = PlaceSeat(0);
    TestSeat& far = PlaceSeat(10);
    Run(0.2);
    EXPECT_TRUE(logic.sync.canEnter);
    EXPECT_TRUE(logic.HasEntranceToControllableOfType<TestSeat>());
    // The press claims the seat at once and blocks switching weapons, but he counts as inside only
    // some time later; 0.8 seconds are enough for that.
    Press(*own);
    EXPECT_EQ(own->CurrentControllable(), &seat);
    EXPECT_EQ(own->InsideControllable(), nullptr);
    EXPECT_FALSE(own->weapon->CanSwitchWeapons());
    Run(0.8);
    EXPECT_EQ(own->InsideControllable(), &seat);

    // From here on his input belongs to the seat: it must read speed 1 while he himself stays
    // within 0.1 of this place.
    const Engine::Vector3 place = own->WorldPosition();
    input.speed = 1;
    Run(0.5);
    EXPECT_EQ(seat.speed, 1);
    EXPECT_LT(Engine::Vector3::Distance(own->WorldPosition(), place), 0.1f);
    EXPECT_FALSE(seat.CanEnter(friends[0]));

    input.speed = 0;
    // The button that let him in now reaches the seat, whose ShouldExit turns true. He is no
    // longer inside after 0.1 seconds, and after 0.7 he must have let go of the seat altogether.
    Press(*own);
    Run(0.1);
    EXPECT_EQ(own->InsideControllable(), nullptr);
    Run(0.6);
    EXPECT_EQ(own->CurrentControllable(), nullptr);
    EXPECT_EQ(logic.PreviousControllable(), &seat);
    EXPECT_FALSE(seat.HasSomeoneInside());
    // A pause keeps the same button from putting him straight back in. Two seconds later he may
    // enter again without having walked anywhere.
    EXPECT_FALSE(logic.sync.canEnter) << "not again at once";
    Run(2);
    EXPECT_TRUE(logic.sync.canEnter);
    EXPECT_FALSE(far.HasSomeoneInside());
}

// Also when he has come along the other one, as between what two fallen have left.
TEST_F(ControllableTest, OfTwoSideBySideHeEntersTheNearerOne) {
    // Both triggers reach him at 0: this centre is 1 away, the other one 0.5. The farther seat
    // gets 0.1 seconds alone, so logic that kept to whichever it met first would choose wrongly.
    PlaceSeat(1);
    Run(0.1);
    const TestSeat& nearer = PlaceSeat(-0.5f);
    Run(0.2);
    Press(*own);
    EXPECT_EQ(own->CurrentControllable(), &nearer);
}

// Both ends of the link have to be cut: the seat is empty as soon as health reaches 0, without a
// step, and the character who comes back walks on his own legs instead of feeding a seat.
TEST_F(ControllableTest, DeathFreesTheSeat) {
    TestSeat& seat = PlaceSeat(0);
    Run(0.2);
    Press(*own);
    Run(1);
    own->Health()->SetValue(0, {});
    EXPECT_FALSE(seat.HasSomeoneInside());
    // Waits at most 20 simulated seconds for him to live again; the result is false if the time
    // runs out first.
    EXPECT_TRUE(match.RunUntil([&] { return match.Battle().IsLocalPlayerAlive(); }, 20));
    input.speed = 1;
    const Engine::Vector3 place = own->WorldPosition();
    Run(1);
    EXPECT_GT(Engine::Vector3::Distance(own->WorldPosition(), place), 1);
}

TEST_F(ControllableTest, NobodySitsAtTheWheelOfACarWithoutWheels) {
    auto& object = Engine::Instantiate(*Engine::Assets::LoadTemplate("templates/vehicles/Car"), Lane(6), {});
    const auto& car = *object.GetComponent<Vehicle>();
    const std::vector<VehicleWheel*> wheels = object.GetComponentsInChildren<VehicleWheel>();
    const auto lose = [&](int wheel) {
        wheels[wheel]->GetComponent<Health>()->SetValue(0, {});
    };
    // Seats him directly, without a press, since the car stands six units ahead of him.
    own->controllable->EnterControllable(*object.GetComponentInChildren<ControllableEntrance>(), true);
    Run(1);
    lose(0);
    input.speed = 1;
    Run(2);
    EXPECT_TRUE(own->CurrentControllable());
    // Taken at full throttle with one wheel gone. After the second loss the throttle is still at
    // 1, yet the car must drop below half of this: from 8, say, to under 4.
    const float speed = car.Speed();
    lose(1);
    Run(1);
    EXPECT_LT(car.Speed(), speed / 2) << "however much he steps on it";
    EXPECT_TRUE(match.RunUntil([&] { return !own->CurrentControllable(); }, 3));
    // Longer than the two seconds after which a character may get in again elsewhere, so the
    // refusal comes from the car and not from the pause after leaving.
    Run(3);
    EXPECT_FALSE(car.Seats()[0]->CanEnter(own));
}

TEST_F(ControllableTest, NobodyGetsIntoACarThatLiesOnItsRoof) {
    auto& object = Engine::Instantiate(*Engine::Assets::LoadTemplate("templates/vehicles/Car"), Lane(6), {});
    const Controllable& seat = *object.GetComponent<Vehicle>()->Seats()[0];
    EXPECT_TRUE(seat.CanEnter(own));
    // 170 degrees about z is ten short of lying flat on the roof. No time passes before the next
    // question, so CanEnter has to judge by the present rotation.
    object.GetTransform().SetRotation(Engine::Quaternion::Euler(0, 0, 170));
    EXPECT_FALSE(seat.CanEnter(own));
}

TEST_F(ControllableTest, AMachineGunIsTakenFromAnywhereBehindItsSandbags) {
    Engine::Instantiate(*Engine::Assets::LoadTemplate("templates/vehicles/MachineGun"), Lane(6), {});
    struct Case {
        Engine::Vector3 place; // from the gun, which looks along z
        bool canEnter;
    };
    for (const Case& one : {Case{{0, 0, -2}, true}, Case{{0.6f, 0, 0.45f}, true}, Case{{-0.6f, 0, 0.45f}, true},
                            Case{{0, 0, 1.7f}, false}, Case{{1.9f, 0, 0.4f}, false}}) {
        // He is put at one place after another and given a second for canEnter to be worked out
        // anew. Two behind the gun and 0.6 to either side of it are good; 1.7 in front and 1.9 to
        // the side are not.
        own->GetTransform().SetPosition(Lane(6) + one.place);
        Run(1);
        EXPECT_EQ(logic.sync.canEnter, one.canEnter) << one.place.x << " " << one.place.z;
    }
}

TEST_F(ControllableTest, AMachineGunHitsWhoStandsOnARoofCloseToIt) {
    Engine::SceneObject& gun = Add("templates/vehicles/MachineGun", Lane(3));
    own->controllable->EnterControllable(*gun.GetComponentInChildren<ControllableEntrance>(), true);
    const bool isHit = match.RunUntil(
        [&] {
            // Put back whenever the condition is asked, so that he neither falls nor walks off. He
            // is 4 up and 4.5 ahead of the gun's foot, which makes about 42 degrees of elevation.
            enemies[0]->GetTransform().SetPosition(Lane(3) + Engine::Vector3(0, 4, 4.5f));
            own->input->ApplyInput({});
            // Null while he is still getting in, so the trigger is pulled only once he sits at the
            // gun.
            if (own->InsideControllable())
                own->InsideControllable()->ApplyActionInput({.firstAbilityButton = true});
            return Lost(*enemies[0]) > 0;
        },
        5);
    EXPECT_TRUE(isHit);
}

TEST_F(ControllableTest, ADestroyedMachineGunFallsToPieces) {
    auto& gun = Engine::Instantiate(*Engine::Assets::LoadTemplate("templates/vehicles/MachineGun"), Lane(3), {});
    // Held by reference across the destruction: the barrel has to come off as the same object and
    // must not be replaced by a copy.
    const Engine::Transform& barrel = *gun.GetTransform().Find("Turret/Barrel");
    own->controllable->EnterControllable(*gun.GetComponentInChildren<ControllableEntrance>(), true);
    Run(1);
    const float height = barrel.Position().y;
    gun.GetComponent<Health>()->SetValue(0, {enemies[0], DamageType::RPG});
    Run(2.5);
    EXPECT_LT(barrel.Position().y, height - 0.8f);
    EXPECT_GT(barrel.Position().y, 0) << "it lies on the ground";
    EXPECT_FALSE(own->CurrentControllable());
    EXPECT_LT(Engine::Vector3::Distance(own->WorldPosition(), Lane(3)), 2);
}

TEST_F(ControllableTest, WhatSomebodyThrowsHitsWhoSits) {
    own->weapon->SetCanUseWeapon(true);
    size_t next = 0;
    for (const char* seat : {"Car", "MachineGun", "Mortar"}) {
        SCOPED_TRACE(seat);
        auto& vehicle =
            Engine::Instantiate(*Engine::Assets::LoadTemplate(std::string("templates/vehicles/") + seat), Lane(10), {});
        // A fresh enemy for each vehicle, so that damage from an earlier round cannot count. The
        // call to at would throw if there were fewer than three.
        Character& target = *enemies.at(next++);
        target.controllable->EnterControllable(*vehicle.GetComponentInChildren<ControllableEntrance>(), true);
        Run(1);
        // A barrel that nobody threw must do no harm, and one thrown by the own character must.
        // The order matters: after a real hit Lost would stay above 0 and spoil the check for
        // null.
        for (Character* thrower : {static_cast<Character*>(nullptr), own}) {
            const Engine::Vector3 side = target.GetTransform().Position() + Engine::Vector3(-4, 1.2f, 0);
            auto& barrel = Engine::Instantiate(*Engine::Assets::LoadTemplate("templates/props/Barrel"), side, {});
            barrel.GetComponent<RigidbodyMaterial>()->SetImpactDealer(ImpactDealer{thrower, DamageType::Physics});
            // From 4 units away at 20 per second it arrives after about 0.2 seconds, well within
            // the half second that follows.
            barrel.GetComponent<Engine::Rigidbody>()->velocity = {20, 0, 0};
            Run(0.5);
            EXPECT_EQ(Lost(target) > 0, thrower != nullptr);
            Engine::Destroy(&barrel);
        }
        EXPECT_EQ(target.Health()->LastImpactDealer.character.Get(), own);
        // Clears Lane(10) for the next vehicle.
        Engine::Destroy(&vehicle);
    }
}

TEST_F(ControllableTest, MinesAndScannersFindWhoSits) {
    size_t next = 0;
    for (const char* seat : {"Car", "MachineGun", "Mortar"}) {
        SCOPED_TRACE(seat);
        // The vehicles stay where they are in this test, so they stand 12 apart, at 10, 22 and 34,
        // and each target has surroundings of its own.
        const float ahead = 10 + 12 * static_cast<float>(next);
        auto& vehicle = Engine::Instantiate(*Engine::Assets::LoadTemplate(std::string("templates/vehicles/") + seat),
                                            Lane(ahead), {});
        Character& target = *enemies.at(next++);
        target.controllable->EnterControllable(*vehicle.GetComponentInChildren<ControllableEntrance>(), true);
        Run(1);
        own->firstAbility->ReplaceAbility(AbstractAbility::Spawn(*own, {.id = Data::AbilityId(11)}, nextId));
        own->firstAbility->Ability()->Enable();
        own->GetTransform().SetPosition(Lane(ahead, 4));
        EXPECT_TRUE(match.RunUntil([&] { return target.buffLogic->HasActiveBuff(BuffData::Family::MarkTarget); }, 9));

        // Taken out of its weapon and laid by hand: first placed one unit beside the target, then
        // switched on, then initialised. Going off shows in that it switches itself off again.
        AbstractMissile& mine = *Spawn<MissileWeapon>(33, own).Missiles()[0].missile;
        mine.GetTransform().SetPosition(target.WorldPosition() + Engine::Vector3(-1, 0.1f, 0));
        mine.SetObjectActive(true);
        mine.Init();
        EXPECT_TRUE(match.RunUntil([&] { return !mine.IsActiveSelf(); }, 3));
    }
}

TEST_F(ControllableTest, ScannersFindWhoLies) {
    Character& target = *enemies[0];
    Put(target, 10);
    // The fall lasts 20, longer than the wait of half a second and the search of up to nine, so
    // the last line can still find him lying.
    target.fallLogic->Fall({}, 20);
    Run(0.5);
    own->firstAbility->ReplaceAbility(AbstractAbility::Spawn(*own, {.id = Data::AbilityId(11)}, nextId));
    own->firstAbility->Ability()->Enable();
    own->GetTransform().SetPosition(Lane(10, 4));
    EXPECT_TRUE(match.RunUntil([&] { return target.buffLogic->HasActiveBuff(BuffData::Family::MarkTarget); }, 9));
    EXPECT_TRUE(target.fallLogic->IsFell());
}

// It hears nothing more of the dead.
TEST(ClientSeatsTest, ArePassedOnAndLeftByTheDead) {
    OnlineSide side(Vexnet::NetworkType::Client, OnlineSide::MakeDocument());
    Character& driver = *side.Battle().Characters()[0];
    Character& other = *side.Battle().Characters()[1];
    auto& first = Engine::SceneObject::Create("First").AddComponent<TestSeat>();
    auto& second = Engine::SceneObject::Create("Second").AddComponent<TestBox>();
    const Character* hasClosed = nullptr;
    second.OnBoxClosed.Add([&](auto&, const Character* character) { hasClosed = character; });
    for (Character* character : {&driver, &other})
        character->SetActive(true); // as the server says once they live
    // Plays the part of the server: writes the synced seat and runs 0.1 seconds for seat and
    // character to follow. No button is involved on a client.
    const auto sit = [&](const Character& character, Controllable& seat) {
        character.controllable->sync.SetControllable(&seat);
        side.RunUntil([] { return false; }, 0.1);
    };
    sit(driver, first);
    EXPECT_EQ(first.Character(), &driver);
    sit(driver, second);
    EXPECT_FALSE(first.HasSomeoneInside());
    EXPECT_EQ(second.Character(), &driver);
    // The second seat gets a new occupant before the old one is heard to leave. His leaving must
    // not throw the new one out, yet the box still has to report that he closed it.
    sit(other, second);
    sit(driver, first);
    EXPECT_EQ(second.Character(), &other) << "the next one was heard of first";
    EXPECT_EQ(hasClosed, &driver);
    other.Health()->ForceSetValue(0, {});
    EXPECT_FALSE(second.HasSomeoneInside());
}

TEST_F(ControllableTest, WhoFallsOutOfTheLevelLiesInjuredWhereOthersGetTo) {
    const auto* injured = Engine::Assets::LoadTemplate("templates/characters/Injured");
    // With injure logic added, losing the last health leaves a character injured instead of dead.
    own->AddInjureLogic(injured->GetComponent<InjuredCharacterControllable>(), nullptr);
    own->GetTransform().SetPosition({0, -30, 0});
    EXPECT_TRUE(match.RunUntil([&] { return own->Health()->IsInjured; }, 1));
    Run(2);
    EXPECT_LT(Engine::Vector3::Distance(own->WorldPosition(), Lane(0)), 1) << "where he last stood";
}

TEST_F(ControllableTest, AnInjuredCharacterIsRevivedByATeamMate) {
    Character& friendly = *friends[0];
    const auto* injured = Engine::Assets::LoadTemplate("templates/characters/Injured");
    own->AddInjureLogic(injured->GetComponent<InjuredCharacterControllable>(), nullptr);

    own->Health()->SetValue(0, {enemies[0], DamageType::Pistol});
    EXPECT_FALSE(own->Health()->IsDead);
    EXPECT_TRUE(own->Health()->IsInjured);
    // Being injured is itself a way of occupying something: he lies in a controllable which a team
    // mate then operates. The cast gives null for any other kind, hence the ASSERT before it is
    // used.
    const auto* bed = dynamic_cast<InjuredCharacterControllable*>(own->CurrentControllable());
    ASSERT_NE(bed, nullptr);
    Run(1);
    EXPECT_EQ(own->injureLogic->sync.reviveProgress, 0);
    EXPECT_LT(own->GetTransform().Find("Head")->Position().y - own->WorldPosition().y, 1)
        << "he is on his hands and knees";

    Put(*enemies[0], 0.5f);
    Run(0.3);
    Press(*enemies[0]);
    EXPECT_FALSE(bed->IsHealing());
    Put(*enemies[0], 10, 20);
    Put(friendly, 0.5f);
    Run(0.3);
    Press(friendly);
    EXPECT_EQ(bed->Healer(), &friendly);
    // A healer who falls has to let go at once, so nothing is stepped before the check.
    friendly.fallLogic->Fall({}, 0.5f);
    EXPECT_FALSE(bed->IsHealing()) << "he lies on the ground himself";
    Run(4);
    EXPECT_EQ(friendly.CurrentControllable(), nullptr);
    // The approach is repeated in full because the helper was moved away: place him, let canEnter
    // catch up, press.
    const auto help = [&] {
        Put(friendly, 0.5f);
        Run(0.3);
        Press(friendly);
        EXPECT_EQ(bed->Healer(), &friendly);
    };
    help();
    Run(1);
    // Throws the healer off sideways and a little upwards. He has not let go himself, so distance
    // alone has to end the healing.
    friendly.PBController()->AddForce({8, 3, 0}, Engine::ForceMode::Impulse);
    Run(1);
    EXPECT_FALSE(bed->IsHealing()) << "from afar";
    Run(2);
    help();
    EXPECT_TRUE(match.RunUntil([&] { return !own->Health()->IsInjured; }, 10));
    EXPECT_GT(own->Health()->GetValue(), 0);
    // Healing was begun three times but finished once, and only the finished one counts.
    EXPECT_EQ(friendly.Player->CurrentStats()->Cures, 1);
    Run(1);
    EXPECT_EQ(own->CurrentControllable(), nullptr);
    EXPECT_EQ(friendly.CurrentControllable(), nullptr);
}
