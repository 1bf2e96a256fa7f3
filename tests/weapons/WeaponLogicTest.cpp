/*
 * Plays short stretches of a match in which the player, own, meets enemies placed at chosen
 * distances, and checks firing, aiming, reloading, switching and carrying of weapons. A test sets
 * up the range, lets time run, then reads the ammunition, the health lost or the synced aim.
 * Firing needs no input unless the weapon's fire mode asks for a button, so a test that wants
 * quiet forbids the weapon. SetCanUseWeapon(true) adds such a ban and SetCanUseWeapon(false) lifts
 * one.
 */
#include "characters/FallLogic.h"
#include "characters/input/PlayerActionInput.h"
#include "characters/visual/VisualLogic.h"
#include "characters/weapon/CanCharacterUseWeaponDisabler.h"
#include "engine/physics/Collider.h"
#include "weapons/ShootingRange.h"
#include "weapons/WeaponGeometry.h"
#include "weapons/special/HookWeapon.h"

using namespace Game;
using CharacterLogic::WeaponLogic;

namespace {

// The reference is bound to the primary weapon that own has at the start, and still means that
// weapon after a switch or a pick-up.
struct WeaponLogicTest : ShootingRange {
    WeaponLogicTest() : weapon(*own->weapon->PrimaryWeapon()) {}

    // When so many more shots have been fired.
    double TimeOfShots(int shots) {
        // Waits for an exact count: with 30 rounds and one shot it waits for 29. The clip must
        // hold at least that many, or the count is not reached and the expectation fails after ten
        // seconds.
        const int left = weapon.syncData.ammoAmount - shots;
        EXPECT_TRUE(match.RunUntil([&] { return weapon.syncData.ammoAmount == left; }, 10)) << shots;
        return Now();
    }

    AbstractWeapon& weapon;
};

TEST_F(WeaponLogicTest, SettlesOnATargetEmptiesTheClipAndReloads) {
    Harden(*enemies[0]);
    Run(1);
    EXPECT_TRUE(weapon.HasFullClip());

    const double seen = Now();
    Put(*enemies[0], 8);
    const double first = TimeOfShots(1);
    EXPECT_GE(first - seen, 0.25); // raising the weapon and holding it
    EXPECT_LE(first - seen, 0.45);
    const double last = TimeOfShots(29);
    // The first shot has left 29 rounds, so 29 intervals at eight shots a second follow, about 3.6
    // seconds.
    EXPECT_NEAR(last - first, 29 / 8.0, 0.05);

    // The clip is empty now, so the first moment with any ammunition is the end of the reload. It
    // brings the whole clip at once, two seconds after the last shot.
    EXPECT_TRUE(match.RunUntil([&] { return weapon.syncData.ammoAmount > 0; }, 5));
    EXPECT_NEAR(Now() - last, 2, 0.05);
    EXPECT_EQ(weapon.syncData.ammoAmount, 30);
    TimeOfShots(1);

    Put(*enemies[0], 8, -30);
    // Leaves the aim a moment to lose him before the rounds are counted.
    Run(0.3);
    const int left = weapon.syncData.ammoAmount;
    Run(1);
    EXPECT_EQ(weapon.syncData.ammoAmount, left);
    EXPECT_EQ(own->aim->sync.aimTarget, nullptr);
}

TEST_F(WeaponLogicTest, GlassHidesNobodyAndBreaks) {
    Add("templates/props/Window", Lane(4)).GetTransform().SetRotation(Engine::Quaternion::Euler(0, 90, 0));
    Put(*enemies[0], 8);
    Run(2);
    EXPECT_GT(Lost(*enemies[0]), 0);
}

TEST_F(WeaponLogicTest, WhoIsSeenPastACornerIsHit) {
    Engine::SceneObject& corner = Engine::SceneObject::Create("Corner"); // before the gun, beside the eyes
    corner.GetTransform().SetPosition(Lane(1.2f, 1.06f) + Engine::Vector3::Up());
    // Two wide and centred 1.06 beside the lane, the box ends 0.06 from the middle line, so it
    // leaves the line itself open while standing close to it.
    corner.AddComponent<Engine::BoxCollider>().SetSize({0.2f, 4, 2});
    Put(*enemies[0], 8);
    Run(2);
    EXPECT_GT(Lost(*enemies[0]), 0);
}

TEST_F(WeaponLogicTest, WhoStandsAtARoofsEdgeAndWhoIsBelowItHitEachOther) {
    constexpr float roof = 3;
    Engine::SceneObject& house = Engine::SceneObject::Create("House");
    house.GetTransform().SetPosition(Lane(-1) + Engine::Vector3::Up() * (roof / 2));
    // Centred one behind the start and 3.2 long, the house reaches from -2.6 to 0.6 along the
    // lane. Whoever stands at 0 is on the roof, 0.6 from its edge, and the one at 3 is on the
    // ground before the wall.
    house.AddComponent<Engine::BoxCollider>().SetSize({3.2f, roof, 4});
    const Engine::Vector3 above = Lane(0) + Engine::Vector3::Up() * roof, below = Lane(3);
    for (const bool isAbove : {true, false}) {
        SCOPED_TRACE(isAbove);
        Character& enemy = *enemies[isAbove ? 0 : 1];
        const auto place = [&] {
            own->GetTransform().SetPosition(isAbove ? above : below);
            enemy.GetTransform().SetPosition(isAbove ? below : above);
        };
        input.direction = isAbove ? 90 : 270;
        // The gun is silenced while the hook is tried, so that the two don't mix. The ban is
        // lifted before the weapons take their turns.
        own->weapon->SetCanUseWeapon(true);
        place();
        Run(0.5);
        auto& hook = Spawn<HookWeapon>(47, own);
        hook.Attack(own, Vexnet::NetworkEnviroment::Now());
        EXPECT_TRUE(match.RunUntil([&] { return hook.Hook()->HookedCharacter() == &enemy; }, 1));
        Run(2);
        own->weapon->SetCanUseWeapon(false);
        for (const int id : {1, 49, 11}) {
            place();
            // Full health again, so that the loss waited for below comes from this weapon and not
            // from the one before.
            enemy.Health()->ForceSetValue(enemy.Health()->GetMaxValue(), {});
            own->weapon->PickUpWeapon(&Spawn<AbstractWeapon>(id, own), true);
            EXPECT_TRUE(match.RunUntil([&] { return Lost(enemy) > 0; }, 3)) << id;
        }
    }
}

TEST_F(WeaponLogicTest, WeaponRestsWhileAnybodyForbidsIt) {
    Harden(*enemies[0]);
    Put(*enemies[0], 8);
    // Bans are counted: two are set, and after one is lifted the weapon still rests. It fires once
    // the second is lifted too, so each ban needs its own release.
    own->weapon->SetCanUseWeapon(true);
    own->weapon->SetCanUseWeapon(true);
    own->weapon->SetCanUseWeapon(false);
    Run(1);
    EXPECT_TRUE(weapon.HasFullClip());
    own->weapon->SetCanUseWeapon(false);
    TimeOfShots(1);
}

TEST_F(WeaponLogicTest, AnAnimationStateCanForbidTheWeapon) {
    CanCharacterUseWeaponDisabler state;
    Harden(*enemies[0]);
    Put(*enemies[0], 8);
    // The state's callbacks are called by hand, as the animator would. Entering forbids the weapon
    // and leaving allows it again, so the two must come in pairs.
    state.OnStateEnter(*own->Animator(), {}, 0);
    Run(1);
    EXPECT_TRUE(weapon.HasFullClip());
    state.OnStateExit(*own->Animator(), {}, 0);
    TimeOfShots(1);
}

TEST_F(WeaponLogicTest, WeaponPutAwayIsRefilledBitByBit) {
    AbstractWeapon& other = *own->weapon->SecondaryWeapon();
    weapon.syncData.ammoAmount = 5;
    own->weapon->SwitchToSecondary(true);
    Run(0.1);
    EXPECT_EQ(own->weapon->CurrentFireWeapon(), &other);
    EXPECT_EQ(own->reload->AutoReloadWeapon(), &weapon);
    Run(1);
    EXPECT_EQ(weapon.syncData.ammoAmount, 12); // seven a second, for the whole clip would take four
    EXPECT_TRUE(weapon.IsActiveSelf()) << "it hangs on the back";
    EXPECT_TRUE(other.IsActiveSelf());
    // About 4.1 seconds have passed since the switch. At seven rounds a second that makes 28, more
    // than the 25 that were missing.
    Run(3);
    EXPECT_TRUE(weapon.HasFullClip());
    EXPECT_FALSE(own->reload->IsAutoReloading());

    own->weapon->SwitchToPrimary(false);
    Run(0.03);
    EXPECT_EQ(own->weapon->CurrentFireWeapon(), &weapon);
    // Unlike the primary weapon, the secondary one is hidden when it is put away.
    EXPECT_FALSE(other.IsActiveSelf());
}

TEST_F(WeaponLogicTest, LaunchersPutAwayAreRefilledToo) {
    own->weapon->SwitchToSecondary(true);
    for (const int id : {11, 12}) {
        AbstractWeapon& launcher = Spawn<AbstractWeapon>(id, own);
        own->weapon->PickUpWeapon(&launcher, true);
        // Emptied after the pick-up, because picking a weapon up fills its clip.
        launcher.syncData.ammoAmount = 0;
        Run(8);
        EXPECT_TRUE(launcher.HasFullClip()) << id;
    }
}

TEST_F(WeaponLogicTest, OnlyWeaponStaysInHand) {
    WeaponLogic& logic = *own->weapon;
    AbstractWeapon& other = *logic.SecondaryWeapon();
    logic.RemoveWeapon(true);
    logic.SetShouldChangeWeapon(true);
    Run(0.5);
    EXPECT_EQ(logic.CurrentFireWeapon(), &other);
    // Asked to change once more with nothing to change to, he must keep the weapon instead of
    // ending up with empty hands.
    logic.SetShouldChangeWeapon(true);
    Run(0.5);
    EXPECT_EQ(logic.CurrentFireWeapon(), &other);

    own->Health()->SetValue(0, {enemies[0], DamageType::SMG});
    EXPECT_TRUE(match.RunUntil([&] { return !own->Health()->IsDead; }, 20));
    Run(0.1);
    EXPECT_EQ(logic.CurrentFireWeapon(), &other);
    EXPECT_TRUE(other.IsActiveSelf());
}

TEST_F(WeaponLogicTest, ForcedWeaponFiresItsShotsAndIsDropped) {
    AbstractWeapon& forced = Spawn(7, own);
    Harden(*enemies[0]);
    Put(*enemies[0], 8);
    own->weapon->SetMustUseWeapon(&forced, true, 2, false);
    EXPECT_TRUE(match.RunUntil([&] { return own->weapon->CurrentFireWeapon() == &forced; }, 1));
    own->weapon->SwitchToSecondary(false); // has to wait
    EXPECT_TRUE(match.RunUntil([&] { return own->weapon->CurrentFireWeapon() == &weapon; }, 3));
    // The third argument above is the number of shots: the forced weapon has spent two of its own
    // rounds, and the primary returns with a full clip.
    EXPECT_EQ(forced.syncData.ammoAmount, forced.ClipCapacity() - 2);
    EXPECT_TRUE(weapon.HasFullClip());
}

TEST_F(WeaponLogicTest, ManualWeaponFiresWhenTheButtonIsReleased) {
    Set(weapon, R"({"_fireMode": "OnButtonRelease", "_clipCapacity": 3})");
    // The clip has just been cut to three rounds, so the ammunition must be set anew to match it.
    weapon.ResetAmmo(own);
    Harden(*enemies[0]);
    Put(*enemies[0], 8);
    own->weapon->ToggleManualAimMode(true);
    Run(1);
    EXPECT_TRUE(weapon.HasFullClip());
    EXPECT_EQ(weapon.syncData.manualFireForce, 1);
    own->weapon->ToggleManualAimMode(false);
    // A single release fires the whole clip of three.
    TimeOfShots(3);
    own->weapon->ToggleManualAimMode(true); // not with an empty clip
    EXPECT_FALSE(own->weapon->IsInManualAimMode());
}

TEST_F(WeaponLogicTest, WhoLetsGoOfTheButtonWhileHeLiesAimsNoLonger) {
    Set(weapon, R"({"_fireMode": "OnButtonRelease"})");
    own->input->ApplyActionInput({.fireButton = true});
    Run(0.3);
    EXPECT_TRUE(own->weapon->IsInManualAimMode());
    own->fallLogic->Fall({}, 0.5f);
    // The release comes while he lies on the ground. Were it lost, he would stand up still aiming.
    own->input->ApplyActionInput({.fireButtonRelease = true});
    EXPECT_TRUE(match.RunUntil([&] { return !own->fallLogic->IsFell(); }, 5));
    Run(0.5);
    EXPECT_FALSE(own->weapon->IsInManualAimMode());
}

TEST_F(WeaponLogicTest, AimTakesTheVisiblePointNearestToTheMiddle) {
    // Pairs hold one value for each enemy. The target is an index into enemies, with -1 for
    // nobody, and the point is an index among that target's aim points, where 1 is the head.
    struct Case {
        const char* what;
        float ahead[2], right[2];
        float wallHeight; // right before the second enemy
        int target, point;
    };
    const Case cases[] = {
        {"straight ahead, though farther", {5, 12}, {1.5f, 0}, 0, 1, 0},
        {"beside the line, for the other one is covered", {5, 12}, {1.5f, 0}, 3, 0, 0},
        {"the head above a wall", {5, 12}, {1.5f, 0}, 1.45f, 1, 1},
        {"nobody in range", {40, 45}, {0, 0}, 0, -1, 0},
    };
    // Aiming goes on under a ban, so the choice of target can be watched without anybody being
    // shot.
    own->weapon->SetCanUseWeapon(true);
    for (const Case& expected : cases) {
        SCOPED_TRACE(expected.what);
        for (std::size_t i = 0; i < 2; ++i)
            Put(*enemies[i], expected.ahead[i], expected.right[i]);
        Engine::SceneObject& wall = Engine::SceneObject::Create("Wall");
        // Sunk by 0.01 so that no gap is left at the floor: a height of 1.45 spans -0.01 to 1.44.
        // A height of 0 gives a sliver whose top lies at -0.005, out of the way.
        wall.GetTransform().SetPosition(Lane(expected.ahead[1] - 0.8f) +
                                        Engine::Vector3(0, expected.wallHeight / 2 - 0.01f, 0));
        wall.AddComponent<Engine::BoxCollider>();
        wall.GetTransform().SetLocalScale({0.2f, std::max(0.01f, expected.wallHeight), 2});
        Run(0.2);
        const auto& aim = own->aim->sync;
        EXPECT_EQ(aim.aimTarget, expected.target < 0 ? nullptr : enemies[expected.target]->BattleEntity());
        EXPECT_EQ(aim.aimTargetIndex, expected.point);
        Engine::Destroy(&wall);
        Run(0.05);
    }
}

TEST_F(WeaponLogicTest, OnlyWhoStandsIsHitFromBehind) {
    const Engine::Vector3 south = {0, 0, -18}; // all bodies' roots are in the middle of the level
    Character& enemy = *enemies[0];
    Harden(enemy);
    own->GetTransform().SetPosition(south);
    enemy.GetTransform().SetPosition(south + Engine::Vector3(4, 0, 0));
    // He looks along the lane's direction, away from own, who stands four behind him.
    enemy.input->ApplyInput({.direction = 90});
    Run(1);
    EXPECT_TRUE(own->aim->sync.isBackAim);
    enemy.fallLogic->Fall({}, 5);
    Run(1);
    EXPECT_TRUE(own->aim->sync.aimTarget);
    EXPECT_FALSE(own->aim->sync.isBackAim);
}

TEST_F(WeaponLogicTest, PickedUpRifleShowsItsLaserUpToTheTarget) {
    AbstractWeapon& sniper = Spawn(4, own);
    const Engine::Transform* beam = sniper.GetTransform().Find("Muzzle")->Find("Laser");
    ASSERT_TRUE(beam);
    // One round left, to show that the pick-up fills the clip.
    sniper.syncData.ammoAmount = 1;
    own->weapon->PickUpWeapon(&sniper, true);
    EXPECT_TRUE(sniper.HasFullClip());
    Run(0.5);
    EXPECT_EQ(own->weapon->CurrentFireWeapon(), &sniper);
    EXPECT_FALSE(weapon.IsActiveSelf());
    // With nobody to aim at, the beam has no length.
    EXPECT_EQ(beam->LocalScale().z, 0);

    Harden(*enemies[0]);
    Put(*enemies[0], 10);
    EXPECT_TRUE(match.RunUntil([&] { return own->aim->sync.aimProgress == 1; }, 1));
    const float muzzle = sniper.GetTransform().Find("Muzzle")->LocalPosition().z;
    EXPECT_NEAR(beam->LocalScale().z, 10 - 0.3 - muzzle - 0.35, 0.2); // from the muzzle to the body's surface
    // Within about 14 degrees of the lane's direction.
    EXPECT_GT(Engine::Vector3::Dot(beam->Forward(), {1, 0, 0}), 0.97f);
    own->weapon->SetCanUseWeapon(true); // as in a blink
    Run(0.1);
    EXPECT_TRUE(own->aim->sync.aimTarget);
    EXPECT_EQ(beam->LocalScale(), Engine::Vector3()) << "its end would be a dot without him";
}

// The weapon of somebody dead may be taken, and taken back.
TEST_F(WeaponLogicTest, ALaserFollowsTheAimOfWhoeverHasTheWeapon) {
    Character& other = *enemies[0];
    Harden(other);
    Put(other, 10);
    AbstractWeapon& sniper = Spawn(4, &other);
    const auto isShown = [&] {
        const Engine::Transform* beam = sniper.GetTransform().Find("Muzzle")->Find("Laser");
        return beam && beam->LocalScale().z > 5;
    };
    own->weapon->PickUpWeapon(&sniper, true);
    EXPECT_TRUE(match.RunUntil(isShown, 3));
    other.weapon->PickUpWeapon(&sniper, true);
    Run(0.1);
    EXPECT_FALSE(isShown()) << "only the player sees his own";
}

TEST_F(WeaponLogicTest, AWeaponIsSeenWithWhoeverCarriesIt) {
    Character& fallen = *enemies[0];
    AbstractWeapon& sniper = Spawn(4, &fallen);
    const Engine::SceneObject& model = sniper.Geometry()->GetSceneObject();
    fallen.visual->SetVisualsActive(false);
    EXPECT_FALSE(model.IsActiveSelf());
    own->weapon->PickUpWeapon(&sniper, true);
    EXPECT_TRUE(model.IsActiveSelf());
    // He is hidden already, so he is shown first to make the next hiding a real change. It must
    // not reach a weapon that he no longer carries.
    fallen.visual->SetVisualsActive(true);
    fallen.visual->SetVisualsActive(false);
    EXPECT_TRUE(model.IsActiveSelf());
    own->visual->SetVisualsActive(false);
    EXPECT_FALSE(model.IsActiveSelf());
}

TEST_F(WeaponLogicTest, ReloadIsLostWithTheOneWhoDied) {
    weapon.syncData.ammoAmount = 3;
    own->reload->StartReload(true);
    Run(0.5);
    EXPECT_TRUE(own->reload->sync.isReloading);
    // Half a second of the two has passed, so finishing now must bring no rounds.
    own->reload->FinishReload();
    EXPECT_EQ(weapon.syncData.ammoAmount, 3) << "not due yet";

    own->reload->StartReload(true);
    own->Health()->SetValue(0, {enemies[0], DamageType::SMG});
    EXPECT_TRUE(match.RunUntil([&] { return !own->Health()->IsDead; }, 20));
    EXPECT_FALSE(own->reload->sync.isReloading);
    // The animator keeps a flag of its own, which has to be cleared along with the synced state.
    EXPECT_FALSE(own->Animator()->GetBool(own->animatorLogic->isReloadingParam.Id()));
    EXPECT_TRUE(weapon.HasFullClip());
}

TEST_F(WeaponLogicTest, TheGunThatRestsLiesFlatOnTheBack) {
    own->weapon->SwitchToSecondary(false);
    Run(1);
    // The gun's right axis runs along the body's forward one, so its side lies against the back.
    // Either side will do, hence the absolute value.
    EXPECT_GT(std::abs(Engine::Vector3::Dot(weapon.GetTransform().Right(), own->GetTransform().Forward())), 0.9f);
    EXPECT_LT(own->GetTransform().InverseTransformPoint(weapon.WorldPosition()).z, -0.2f);
}

} // namespace
