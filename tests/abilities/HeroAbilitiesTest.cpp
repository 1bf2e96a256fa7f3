/*
 * Plays through the abilities of heroes, such as vanishing, shields, blinks, lifters, jetpacks and
 * shockwaves, and checks both their effect and what they leave behind. Most tests equip one
 * ability, place characters along a lane, press a button and look at the outcome after a stretch
 * of simulated time. Many of them interrupt an ability by death, a fall or an exchange, because
 * weapon, movement, buffs and damage have to return to their usual state then. Directions recur
 * throughout: the lane runs along x, which is a yaw of 90 degrees, and a character placed to the
 * right stands at negative z.
 */
#include "abilities/AbilityRange.h"
#include "abilities/concrete/AbilityHolders.h"
#include "abilities/concrete/BlindingFlashAbility.h"
#include "abilities/concrete/BlinkAbility.h"
#include "abilities/concrete/DeathExplosionAbilities.h"
#include "abilities/concrete/ElectricFieldAbility.h"
#include "abilities/concrete/ElectricFieldTargets.h"
#include "abilities/concrete/FadeAbility.h"
#include "abilities/concrete/HeavyLifterAbility.h"
#include "abilities/concrete/JetpackAbilities.h"
#include "abilities/concrete/JumpAbility.h"
#include "abilities/concrete/MarkTargetAbillity.h"
#include "abilities/concrete/ShieldAbility.h"
#include "abilities/concrete/UseWeaponAbility.h"
#include "abilities/concrete/ZuzaruAbilities.h"
#include "characters/ControllerLogic.h"
#include "characters/FallLogic.h"
#include "characters/IncomingLogic.h"
#include "characters/MovementLogic.h"
#include "characters/PhysicsBasedCharacterController.h"
#include "characters/controllable/ControllableLogic.h"
#include "characters/geometry/EllipticCone.h"
#include "characters/input/PlayerActionInput.h"
#include "characters/vehicles/VehicleDoor.h"
#include "characters/visual/CharacterRagdoll.h"
#include "characters/visual/VisualLogic.h"
#include "config/ids/IdExtensions.h"
#include "content/heroes/TalentTreeData.h"
#include "core/audio/AudioClipPlayer.h"
#include "core/audio/Ears.h"
#include "engine/graphics/ParticleSystem.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "engine/scene/Scene.h"
#include "weapons/Explodable.h"
#include "weapons/MissilesOf.h"
#include "weapons/damage/RigidbodyMaterial.h"
#include "weapons/missiles/AbstractMissile.h"
#include "weapons/missiles/MissileVisuals.h"
#include "weapons/missiles/MissileWeapon.h"

using namespace Game;
using Engine::Vector3;
using Family = BuffData::Family;

namespace {

struct HeroAbilitiesTest : AbilityRange {
    void PressFirst() { Press(&PlayerActionInput::firstAbilityButton); }
    const Vector3& Place() const { return own->WorldPosition(); }
    // A thing that a lifter can pick up: it has a collider, a body of its own and an identity in
    // the network. The id is counted on so that no two crates share one.
    Engine::SceneObject& MakeCrate(const Vector3& place) {
        Engine::SceneObject& crate = Engine::SceneObject::Create("Crate");
        crate.SetLayer(9);
        crate.GetTransform().SetPosition(place);
        crate.AddComponent<Vexnet::NetworkIdentity>().objectId = nextId++;
        crate.AddComponent<Engine::BoxCollider>();
        crate.AddComponent<Engine::Rigidbody>();
        return crate;
    }

    Character& enemy = *enemies[0];
    Character& ally = *friends[0];
};

} // namespace

TEST_F(HeroAbilitiesTest, WhoVanishesIsNoTargetUntilHeIsMarkedOrTheTimeIsUp) {
    auto& fade = Equip<FadeAbility>(Data::AbilityId(4));
    EXPECT_TRUE(own->BattleEntity()->CanBeAttacked());
    PressFirst();
    Run(0.2);
    EXPECT_FALSE(own->BattleEntity()->CanBeAttacked());
    EXPECT_EQ(fade.syncData.currentCount, 1) << "it is paid for at the end";
    // Five seconds in all, of which 0.2 have passed.
    EXPECT_NEAR((buffs.GetBuff(Family::Invisibility)->endTime - Vexnet::NetworkEnviroment::Now()).InSeconds(), 4.8, 0.1)
        << "the button shows the time that is left";
    EXPECT_TRUE(std::ranges::any_of(
        Engine::Scenes::FindObjects<Engine::ParticleSystem>(),
        [](const Engine::ParticleSystem* effect) { return effect->GetSceneObject().name.starts_with("Vanish"); }))
        << "also when the ability was found in the match";
    PressFirst();
    Run(0.6);
    EXPECT_TRUE(fade.IsActive()) << "too early to break it off";

    // The mark makes him a target but doesn't end the ability. Once it is removed he is hidden
    // again for the rest of the time.
    Give(Data::BuffId(21), {}, &enemy);
    Run(0.1);
    EXPECT_TRUE(own->BattleEntity()->CanBeAttacked());
    buffs.RemoveBuff(Family::MarkTarget);
    // 0.2 + 0.6 + 0.1 + 3.8 = 4.7 s since the press, so just before the end. The next 0.5 s lead
    // past the 5 s, and only then is the charge taken.
    Run(3.8);
    EXPECT_FALSE(own->BattleEntity()->CanBeAttacked());
    Run(0.5);
    EXPECT_TRUE(own->BattleEntity()->CanBeAttacked());
    EXPECT_FALSE(buffs.HasActiveBuff(Family::Invisibility));
    EXPECT_EQ(fade.syncData.currentCount, 0);
}

TEST_F(HeroAbilitiesTest, OnlyThePlayersOwnMarkWarnsHimAlsoOnceAnotherHasHisAbility) {
    auto& fade = Equip<FadeAbility>(Data::AbilityId(4));
    // Lets one character vanish and another mark him, then listens for half a second. The result
    // is whether the warning could be heard at the player's device.
    const auto isWarned = [&](Character& vanished, Character& finder) {
        fade.Use(vanished, 1, {});
        vanished.buffLogic->ApplyBuff(Data::BuffId(21), {&finder, DamageType::Pistol});
        Ears ears;
        match.RunUntil(
            [&] {
                ears.Listen();
                return false;
            },
            0.5);
        // Rules out that silence only means that the ability had ended.
        EXPECT_TRUE(fade.IsActive());
        return ears.heard.contains("Marked");
    };
    EXPECT_TRUE(isWarned(*own, enemy));
    // The first use has to be made good before the same object can be used again.
    fade.ResetAmmo(*own);
    // The object itself changes hands, so the player has to give it up before the enemy gets it. A
    // warning tied to its former owner would now sound for the wrong one.
    first.RemoveAbility();
    enemy.firstAbility->ReplaceAbility(&fade);
    EXPECT_FALSE(isWarned(enemy, ally));
}

TEST_F(HeroAbilitiesTest, WhoVanishesDrawsOrLiftsGoesOn) {
    for (const int id : {4, 7301, 22}) {
        SCOPED_TRACE(id);
        Put(*own, 0);
        // Starts each round afresh, since the last one has left him walking backwards.
        input = {.direction = 90};
        const auto& ability = Equip<AbstractAbility>(Data::AbilityId(id));
        // The lifter needs something to lift. The other two abilities don't mind it.
        MakeCrate(Lane(4) + Vector3(0, 0.6f, 0));
        Run(0.6);
        PressFirst();
        input.speed = -1;
        Run(1);
        EXPECT_TRUE(ability.IsActive());
        // He walks backwards while the ability is in use, so x has to fall.
        EXPECT_LT(Place().x, Lane(-0.5f).x);
        PlayerInput turned;
        own->input->ModifyInput(turned, nullptr, nullptr, 30);
        // He looks along 90 degrees, and a turn of 30 must arrive in full: an ability that held
        // him fast would leave it at 90.
        EXPECT_NEAR(turned.direction, 120, 1);
    }
}

TEST_F(HeroAbilitiesTest, AThrowOrAFallGivesAwayWhoVanished) {
    auto& fade = Equip<FadeAbility>(Data::AbilityId(4));
    CharacterSpawnData::Ability grenade;
    grenade.id = Data::AbilityId(1);
    own->secondAbility->ReplaceAbility(AbstractAbility::Spawn(*own, grenade, nextId));
    PressFirst();
    Run(0.1);
    Press(&PlayerActionInput::secondAbilityButton);
    Run(0.1);
    EXPECT_FALSE(fade.IsActive());

    // Gives him back the charge that the first part has cost.
    own->firstAbility->Ability()->ResetAmmo(*own);
    Run(1);
    PressFirst();
    Run(0.1);
    // Without this the last check would also pass if he had never vanished a second time.
    ASSERT_TRUE(fade.IsActive());
    own->fallLogic->Fall({}, 1);
    Run(0.1);
    EXPECT_FALSE(fade.IsActive());
}

// It lays an ability of its own over the one that hides him.
TEST_F(HeroAbilitiesTest, AShieldGivesAwayWhoVanished) {
    const auto& fade = Equip<FadeAbility>(Data::AbilityId(4));
    own->secondAbility->ReplaceAbility(AbstractAbility::Spawn(*own, {.id = Data::AbilityId(12)}, nextId));
    PressFirst();
    Run(0.5);
    // Changing weapons is allowed while he is hidden. Only raising the shield ends it.
    Press(&PlayerActionInput::switchWeapon);
    Run(1);
    EXPECT_FALSE(own->weapon->IsPrimaryWeaponActive()) << "he may prepare himself";
    ASSERT_TRUE(fade.IsActive());
    Press(&PlayerActionInput::secondAbilityButton);
    Run(0.2);
    EXPECT_FALSE(fade.IsActive());
}

TEST_F(HeroAbilitiesTest, WhoTakesAnotherAbilityWhileHeSlidesStandsUp) {
    const auto& slide = Equip<JetpackSlide>(Data::AbilityId(19));
    PressFirst();
    Run(0.2);
    ASSERT_TRUE(own->movement->sync.isCrouching);
    const auto& sound = *slide.GetSceneObject().GetComponentInChildren<Utils::AudioClipPlayer>();
    EXPECT_LT(Vector3::Distance(sound.WorldPosition(), Place()), 2) << "it is heard elsewhere";
    // Exchanged in the middle of the slide, so the old ability has no regular end at which it
    // could let him stand up.
    Equip<AbstractAbility>(Data::AbilityId(26));
    Run(0.1);
    EXPECT_FALSE(own->movement->sync.isCrouching);
}

TEST_F(HeroAbilitiesTest, ALeapGoesOverThingsAndEndsWithABang) {
    auto& leap = EquipDash<JumpAbility>(Data::AbilityId(10));
    own->weapon->SetCanUseWeapon(true);
    Put(enemy, 6, 1);
    Run(0.2);
    Press(&PlayerActionInput::dashButton);
    float height = 0;
    // Follows the whole leap for its greatest height and stops as soon as the ability is over.
    EXPECT_TRUE(match.RunUntil(
        [&] {
            height = std::max(height, Place().y);
            return !leap.syncData.isActive;
        },
        3));
    EXPECT_GT(height, 1);
    float lowest = 0;
    // Watches a little longer for the lowest point, because he would sink in only after the
    // landing.
    match.RunUntil(
        [&] {
            lowest = std::min(lowest, Place().y);
            return false;
        },
        0.3);
    EXPECT_GT(lowest, -0.1f) << "he sinks into the ground";
    EXPECT_GT(Place().x - Lane(0).x, 3);
    // The enemy stands about where the leap ends and is hurt by the landing, not by a shot.
    EXPECT_GT(Lost(enemy), 0);
    leap.AddRestriction();
    EXPECT_FALSE(leap.CanUse(*own));
    leap.RemoveRestriction();
    // Lifting the restriction isn't enough by itself, the leap also has its cooldown to wait out.
    EXPECT_TRUE(match.RunUntil([&] { return leap.CanUse(*own); }, 7));
}

TEST_F(HeroAbilitiesTest, WithBallastALeapComesBackLater) {
    // Equips a new leap and measures how long its cooldown lasts. A new one is needed so that
    // nothing of the last cooldown is counted.
    const auto pause = [&] {
        auto& leap = EquipDash<JumpAbility>(Data::AbilityId(10));
        const double start = Now();
        leap.Use(*own, 1, {});
        match.RunUntil([&] { return !leap.syncData.useCooldown.hasCooldown; }, 20);
        return Now() - start;
    };
    const double before = pause();
    const auto* tree = TalentTreeIdExtensions::GetData(Data::TalentTreeId(1));
    // One point for each node of the tree. The points do nothing until the modificators are
    // applied in the next step.
    own->battleLogic->spawnData.hero.talents.assign(static_cast<std::size_t>(tree->NodesCount()), 1);
    tree->ApplyModificators(*own, ModificatorApplicability::OnStart, nextId);
    // The talent makes the pause a tenth longer, so 10 s would become 11.
    EXPECT_NEAR(pause(), before * 1.1, 0.1);
}

TEST_F(HeroAbilitiesTest, ABlinkPassesWalls) {
    auto& blink = Equip<BlinkAbility>(Data::AbilityId(9));
    Engine::SceneObject& wall = Engine::SceneObject::Create("Wall");
    wall.GetTransform().SetPosition(Lane(3));
    // Far higher and wider than a character, so he can reach the other side only through it.
    wall.AddComponent<Engine::BoxCollider>().SetSize({0.5f, 20, 20});
    Run(0.1);
    PressFirst();
    Run(0.1);
    EXPECT_TRUE(blink.DisableTarget());
    own->controllable->OnExitFinish(); // of what he left before, whose movement ends only now
    // A late end of an earlier movement must not switch the controller on while the blink is still
    // moving him.
    EXPECT_FALSE(own->PBController()->IsEnabled());
    Run(0.6);
    // The blink goes 7 along the lane, well past the wall at 3, and ends on the ground.
    EXPECT_NEAR(Place().x - Lane(0).x, 7, 0.5f);
    EXPECT_NEAR(Place().y, 0, 0.2f);
    EXPECT_TRUE(own->PBController()->IsEnabled());
    EXPECT_TRUE(own->Animator()->GetBool(own->animatorLogic->canUseWeaponParam.Id()));
}

TEST_F(HeroAbilitiesTest, WhoDiesInABlinkOrBehindAShieldComesBackWhole) {
    for (const int id : {9, 12, 20}) {
        SCOPED_TRACE(id);
        Equip<AbstractAbility>(Data::AbilityId(id));
        Run(0.1);
        PressFirst();
        // Short enough that the ability is still in progress when he dies, which the next line
        // makes sure of.
        Run(0.25);
        ASSERT_TRUE(first.Ability()->IsActive());
        own->Health()->SetValue(0, {&enemy, DamageType::FragGrenade});
        ASSERT_TRUE(match.RunUntil([&] { return !own->Health()->IsDead; }, 10));
        input.speed = 1;
        const Vector3 start = Place();
        // Does two things: it lets him walk for a second and fails if the ability becomes active
        // again at any step of it.
        EXPECT_FALSE(match.RunUntil([&] { return first.Ability()->IsActive(); }, 1)) << "he goes on where he died";
        input.speed = 0;
        EXPECT_GT(Vector3::Distance(Place(), start), 0.5f);
        EXPECT_TRUE(own->controllerLogic->DamagerReceiverMaterial()->ReceiveBulletDamage());
        EXPECT_TRUE(own->Animator()->GetBool(own->animatorLogic->canUseWeaponParam.Id()));
        EXPECT_TRUE(own->weapon->IsPrimaryWeaponActive());
        EXPECT_TRUE(first.Ability()->CanUse(*own));
        EXPECT_TRUE(own->dash->Ability()->CanUse(*own));
        // Back to the start, so that the next ability begins from the same place.
        own->GetTransform().SetPosition(Lane(0));
    }
}

// Pressed in the first step of the new life.
TEST_F(HeroAbilitiesTest, WhoDiesLyingBesideHisShieldCanRaiseItAtOnce) {
    auto& shield = Equip<ShieldAbility>(Data::AbilityId(12));
    Run(0.5);
    PressFirst();
    Run(0.45);
    // He falls while the shield is still being raised and dies lying down, so two interrupted
    // movements have to be cleared at once.
    own->fallLogic->Fall({0, 5, 0}, 0.2f);
    Run(0.3);
    own->Health()->SetValue(0, {&enemy, DamageType::FragGrenade});
    ASSERT_TRUE(match.RunUntil([&] { return !own->Health()->IsDead; }, 20));
    PressFirst();
    // The shield has to come up fully in the new life. IsActive stands for the movement of raising
    // and lowering it, not for holding it, so it has to be false afterwards.
    EXPECT_TRUE(match.RunUntil([&] { return shield.syncData.abilityState == ShieldAbility::ANIM_STATE_ACTIVE; }, 3));
    Run(0.2);
    EXPECT_FALSE(shield.IsActive()) << "he can't move";
}

TEST_F(HeroAbilitiesTest, AScannerMarksWhoeverIsNear) {
    Put(enemy, 8);
    Put(ally, 8, 2);
    own->weapon->SetCanUseWeapon(true);
    Equip<MarkTargetAbillity>(Data::AbilityId(11));
    // Others have scanners, too.
    const auto isMarked = [&](const Character& character) {
        const BuffsLogic::Buff* mark = character.buffLogic->GetBuff(Family::MarkTarget);
        // Counts only marks that come from the player.
        return mark && mark->buffDealer.character == own;
    };
    // Nobody presses anything: the scanner works by itself, even with a gun in hand.
    EXPECT_TRUE(match.RunUntil([&] { return isMarked(enemy); }, 9));
    EXPECT_FALSE(isMarked(ally));
    EXPECT_FALSE(isMarked(*enemies[1])) << "too far away";
}

TEST_F(HeroAbilitiesTest, AScanSilencesTheMinesOfEnemiesForWhoeverStepsLightly) {
    const auto tree = TalentTreeIdExtensions::GetData(Data::TalentTreeId(2));
    own->battleLogic->spawnData.hero.talents.assign(static_cast<std::size_t>(tree->NodesCount()), 1);
    own->weapon->SetCanUseWeapon(true);
    CharacterSpawnData::Ability mines;
    mines.id = Data::AbilityId(23);
    Put(enemy, 9);
    enemy.firstAbility->ReplaceAbility(AbstractAbility::Spawn(enemy, mines, nextId));
    enemy.firstAbility->Ability()->Use(enemy, 1, {});
    Run(1);
    // Without the talent first, because its effect isn't taken back. The same mines have to
    // survive that round to be there for the second.
    for (const bool hasTalent : {false, true}) {
        if (hasTalent)
            tree->ApplyModificators(*own, ModificatorApplicability::OnStart, nextId);
        auto& scanner = Equip<MarkTargetAbillity>(Data::AbilityId(11));
        // Makes certain what is otherwise a matter of luck, so that the talent alone decides
        // between four mines and none.
        Set(scanner, R"({"_deactivationProbability": 1})");
        scanner.Use(*own, 1, {});
        Run(0.1);
        EXPECT_EQ(MissilesOf(enemy).size(), hasTalent ? 0 : 4);
        Run(4.5); // it silences only those that it finds
    }
}

TEST_F(HeroAbilitiesTest, AFlashGoesOutWithItsOwner) {
    auto& flash = Equip<BlindingFlashAbility>(Data::AbilityId(13));
    const Engine::SceneObject& light =
        flash.GetSceneObject().GetComponentInChildren<Utils::EllipticCone>(true)->GetSceneObject();
    flash.Use(*own, 1, {});
    Run(0.1);
    EXPECT_TRUE(light.IsActiveSelf());
    // Checked without letting any time pass: the light has to go out within the call that kills
    // him.
    own->Health()->ForceSetValue(0, {});
    EXPECT_FALSE(light.IsActiveSelf()); // where a server decides, nobody puts the ability itself away
}

TEST_F(HeroAbilitiesTest, BehindAShieldOnlyTheSidearmIsLeft) {
    auto& shield = Equip<ShieldAbility>(Data::AbilityId(12));
    // Kept to see that he gets this very object back once the shield is down.
    AbstractAbility* second = own->secondAbility->Ability();
    Run(0.2);
    PressFirst();
    Run(0.2);
    EXPECT_TRUE(shield.IsActive());
    Run(2);
    EXPECT_EQ(shield.syncData.abilityState, ShieldAbility::ANIM_STATE_ACTIVE);
    // Raised but no longer moving. This is the state in which he holds the shield and may use his
    // sidearm.
    EXPECT_FALSE(shield.IsActive());
    Press(&PlayerActionInput::switchWeapon);
    Run(0.5);
    EXPECT_TRUE(own->weapon->IsSecondaryWeaponActive());
    EXPECT_TRUE(buffs.HasActiveBuff(Family::Shield));
    // While the shield is up, the second button belongs to the flash.
    EXPECT_EQ(own->secondAbility->Ability()->Id(), Data::AbilityId(13));
    // The charge isn't taken yet, though the shield is up.
    EXPECT_EQ(shield.syncData.currentCount, 1);

    // He shoots at it from its side, where bullets also graze the back, and from the front.
    int worst = 0; // of all single hits
    // Notes the hardest hit and heals him after each one, so that he lives through the whole
    // salvo. The condition also keeps the healing, which is a change of health itself, from
    // calling for more healing.
    own->Health()->onValueChanged.Add([&](const Health::ChangeInfo& info) {
        worst = std::max(worst, info.delta);
        if (info.delta > 0)
            own->Health()->ForceSetValue(own->Health()->GetMaxValue(), {});
    });
    Harden(enemy);
    enemy.weapon->SetCanUseWeapon(false);
    // Each yaw points at the player. From 3 ahead and 5 to the left the way to him is -3 in x and
    // -5 in z, which is 180 + 31 = 211 degrees; from straight ahead it is 270.
    for (const auto& [ahead, right, yaw] : {std::tuple(3.0f, -5.0f, 211.0f), std::tuple(8.0f, 0.0f, 270.0f)}) {
        Put(enemy, ahead, right);
        // Body and input have to agree, or the next input would turn him away again.
        enemy.GetTransform().SetRotation(Engine::Quaternion::Euler(0, yaw, 0));
        PlayerInput look;
        look.direction = yaw;
        enemy.input->ApplyInput(look);
        AbstractWeapon& gun = *enemy.weapon->PrimaryWeapon();
        gun.ResetAmmo(&enemy);
        const int ammo = gun.syncData.ammoAmount;
        worst = 0;
        Run(2.5);
        // He must have fired, and something must have got through. Only then does the small size
        // of the worst hit mean anything.
        EXPECT_LT(gun.syncData.ammoAmount, ammo);
        EXPECT_GT(worst, 0) << yaw;
        EXPECT_LT(worst, 20) << yaw << ": of more than a hundred";
    }
    enemy.weapon->SetCanUseWeapon(true);

    // Nor does a rocket hurt him much, and what he walks into not at all, unless it is as heavy as a car.
    auto& blast = Engine::SceneObject::Create("Blast").AddComponent<Explodable>();
    Set(blast, R"({"_damage": 300, "_radius": 4, "_castRadius": 4, "_mask": -1})");
    worst = 0;
    blast.Explode(Lane(1.5f) + Vector3(0, 1.2f, 0), {}, &enemy);
    // Less than 40 of the 300 that the explosion can do.
    EXPECT_LT(worst, 40);
    Engine::SceneObject& rock = Engine::SceneObject::Create("Rock");
    rock.SetLayer(9);
    rock.GetTransform().SetPosition(Lane(3) + Vector3(0, 1.2f, 0));
    rock.AddComponent<Engine::SphereCollider>();
    auto& body = rock.AddComponent<Engine::Rigidbody>();
    // The rock starts 2 away at a speed of 5, so it arrives within the 0.5 s. The lighter one may
    // do nothing at all, the heavier one has to hurt.
    for (const float mass : {60.0f, 900.0f}) {
        body.mass = mass;
        rock.GetTransform().SetPosition(Lane(2) + Vector3(0, 1.2f, 0));
        body.velocity = {-5, 0, 0};
        worst = 0;
        Run(0.5);
        EXPECT_EQ(worst > 0, mass > 60) << mass;
    }

    // The flash that came with the shield, used on the enemy who still stands 8 ahead.
    Press(&PlayerActionInput::secondAbilityButton);
    Run(0.1);
    EXPECT_TRUE(enemy.buffLogic->HasActiveBuff(Family::Blindness));
    Run(1);
    AbstractWeapon& sidearm = *own->weapon->SecondaryWeapon();
    // A full magazine, so that unchanged ammunition can't be due to an empty gun.
    sidearm.ResetAmmo(own);
    // The same button lowers the shield again. The sidearm disappears first, and must not fire
    // during the rest of the movement.
    PressFirst();
    Run(0.1);
    EXPECT_FALSE(sidearm.IsActiveInHierarchy());
    const int ammo = sidearm.syncData.ammoAmount;
    Run(0.3);
    EXPECT_EQ(sidearm.syncData.ammoAmount, ammo) << "he fires a gun that nobody sees";
    Run(1.1);
    EXPECT_TRUE(own->weapon->IsPrimaryWeaponActive());
    EXPECT_FALSE(buffs.HasActiveBuff(Family::Shield));
    // The flash is gone and his own second ability is back, as the same object and not a copy.
    EXPECT_EQ(own->secondAbility->Ability(), second);
    EXPECT_TRUE(shield.syncData.useCooldown.hasCooldown);
}

TEST_F(HeroAbilitiesTest, WhoCrouchesTakesHisShieldAlong) {
    Equip<ShieldAbility>(Data::AbilityId(12));
    PressFirst();
    Run(2);
    const Engine::Transform& shield = *own->weapon->ShieldAttachmentRoot();
    const float height = shield.Position().y;
    Press(&PlayerActionInput::crouchButton);
    Run(1);
    // The shield hangs on the body, so it has to sink with him and not stay where it was raised.
    EXPECT_LT(shield.Position().y, height - 0.3f);
}

TEST_F(HeroAbilitiesTest, WhatHitsAShieldHurtsInTheNameOfWhoeverDrivesItAndNoMate) {
    Equip<ShieldAbility>(Data::AbilityId(12));
    PressFirst();
    Run(2);
    Engine::SceneObject& ball = MakeCrate(Lane(3));
    auto& body = *ball.GetComponent<Engine::Rigidbody>();
    body.mass = 250;
    auto& material = ball.AddComponent<RigidbodyMaterial>();
    std::vector<const Character*> dealers;
    own->Health()->onValueChanged.Add([&](const Health::ChangeInfo& info) {
        // Healing also changes the health, but it has no place among those who hurt him.
        if (info.delta > 0)
            dealers.push_back(info.impactDealer.character.Get());
    });
    // Sends the heavy ball at the raised shield in the name of a driver. The name holds only
    // between Hold and LetGo, so the blow has to fall in the 0.4 s between them.
    const auto hit = [&](Character& driver) {
        Put(*own, 0);
        ball.GetTransform().SetPosition(Lane(2.5f) + Vector3(0, 1, 0));
        material.Hold({&driver, DamageType::Physics});
        body.velocity = {-10, 0, 0};
        Run(0.4);
        material.LetGo(&driver);
    };
    hit(ally);
    EXPECT_THAT(dealers, testing::IsEmpty());
    // Out of reach, so that the ball can't touch him between the two attempts.
    ball.GetTransform().SetPosition(Lane(20));
    Run(3);
    hit(enemy);
    // Each is also true of an empty list, so the list has to be checked for having entries at all.
    EXPECT_THAT(dealers, testing::AllOf(testing::Not(testing::IsEmpty()), testing::Each(&enemy)));
}

TEST_F(HeroAbilitiesTest, AStaticFieldTakesBulletsAndDischargesIntoEnemies) {
    auto& field = Equip<ElectricFieldAbility>(Data::AbilityId(14));
    own->weapon->SetCanUseWeapon(true);
    Put(enemy, 3);
    Put(ally, 3, 2);
    Put(*enemies[1], 9);
    Run(0.1);
    CharacterLogic::IncomingLogic& incoming = *own->incomingLogic;
    ASSERT_TRUE(incoming.IsBulletShieldEnabled);
    auto& grenades = Spawn<MissileWeapon>(31, &enemy);
    AbstractMissile* grenade = nullptr;
    // The missile is made by the weapon, so its throw is the moment to get hold of it.
    grenades.OnThrow.Add([&](Character*, AbstractMissile* missile) { grenade = missile; });
    grenades.Attack(&enemy, Vexnet::NetworkEnviroment::Now());
    ASSERT_TRUE(grenade && grenade->IsActiveSelf());
    // Brought to a stop inside the reach of the field, to see that a discharge also puts out
    // missiles.
    grenade->GetTransform().SetPosition(Lane(2) + Vector3(0, 0.5f, 0));
    grenade->Rigidbody()->velocity = {};
    // Ten more than the shield can still take, so this one hit breaks it and sets off the
    // discharge.
    incoming.HandleBulletHit(static_cast<int>(incoming.BulletShieldRemaining()) + 10);
    Run(0.2);
    // The discharge comes with a delay of more than 0.2 and less than 0.6 s.
    EXPECT_FALSE(enemy.buffLogic->HasActiveBuff(Family::Stun));
    Run(0.4);
    EXPECT_TRUE(enemy.buffLogic->HasActiveBuff(Family::Stun));
    EXPECT_FALSE(grenade->IsActiveSelf()) << "it fizzles";
    EXPECT_FALSE(ally.buffLogic->HasActiveBuff(Family::Stun));
    EXPECT_FALSE(enemies[1]->buffLogic->HasActiveBuff(Family::Stun)) << "too far away";
    EXPECT_FALSE(incoming.IsBulletShieldEnabled);
    Run(12.5);
    EXPECT_TRUE(incoming.IsBulletShieldEnabled && incoming.IsBulletShieldActive()) << "it has recovered";
    // A discharge caused by bullets costs no charge, the shield just needs time to recover.
    EXPECT_EQ(field.syncData.currentCount, 1);

    // Makes sure that the first stun is over, or the second discharge could seem to work without
    // doing anything.
    ASSERT_FALSE(enemy.buffLogic->HasActiveBuff(Family::Stun));
    own->weapon->SetCanUseWeapon(false);
    // The player can also set the field off himself, without a bullet.
    PressFirst();
    Run(0.6);
    EXPECT_TRUE(enemy.buffLogic->HasActiveBuff(Family::Stun));
    EXPECT_FALSE(incoming.IsBulletShieldEnabled);
}

TEST_F(HeroAbilitiesTest, OnlyExcitedCharactersAreWorthAStrike) {
    auto* target = enemy.GetComponent<ElectricFieldCharacterTarget>();
    EXPECT_FALSE(target->IsValid());
    enemy.buffLogic->ApplyBuff(Data::BuffId(3), {});
    EXPECT_TRUE(target->IsValid());
    enemy.buffLogic->ApplyBuff(
        Define(R"({"family": "ElectricFieldCooldown", "type": "Status", "duration": 1, "modificationType": "None"})"),
        {});
    // The excitement is still there, but whoever has just been struck is left out while the
    // cooldown buff lasts.
    EXPECT_FALSE(target->IsValid());
}

TEST_F(HeroAbilitiesTest, TheDeadCanStillExplode) {
    CharacterLogic::PassiveAbilitiesLogic& passive = *own->passiveAbilities;
    passive.AddAbility(Data::AbilityId(16), nextId);
    passive.AddAbility(Data::AbilityId(17), nextId);
    own->weapon->SetCanUseWeapon(true);
    Put(enemy, 2);
    Run(0.2);
    own->Health()->SetValue(0, {&enemy, DamageType::Pistol});
    Run(0.5);
    // The first of the two passive abilities acts right after the death, the second only later.
    EXPECT_TRUE(enemy.buffLogic->HasActiveBuff(Family::Gas)) << "at once";
    // Moves the body 20 along the lane before the second explosion. The other enemy stands 2 from
    // its new place and 22 from where the player died, so he is hurt only if the explosion follows
    // the body.
    own->visual->Ragdoll()->Move(Vector3(20, 0, 0)); // a car takes him along
    Put(*enemies[1], 22);
    Run(1.5);
    EXPECT_GT(Lost(*enemies[1]), 100) << "after the alarm";
}

TEST_F(HeroAbilitiesTest, TheDeadWarnOnlyWhomTheyWillHurt) {
    for (Character* owner : {&ally, &enemy}) {
        owner->passiveAbilities->AddAbility(Data::AbilityId(16), nextId);
        owner->Health()->ForceSetValue(0, {});
        Run(0.5);
        const auto warnings = Engine::Scenes::FindObjects<DelayedExplosionEffect>();
        // Counts warnings whose sign is visible to the player: none when an ally has died, exactly
        // one for an enemy. The comparison with true or false stands for this 1 or 0.
        EXPECT_EQ(std::ranges::count_if(warnings,
                                        [](const auto* warning) {
                                            const auto* danger = warning->GetTransform().Find("Danger");
                                            return danger && danger->IsActiveInHierarchy();
                                        }),
                  owner == &enemy);
        // Lets the explosion pass, so that its warning isn't counted in the next round.
        Run(2);
    }
}

TEST_F(HeroAbilitiesTest, AJetpackThrowsItsOwnerUpAndLandsHard) {
    auto& jetpack = Equip<Jetpack>(Data::AbilityId(18));
    input.speed = 1;
    own->weapon->SetCanUseWeapon(true);
    Run(0.5);
    const Vector3 start = Place();
    PressFirst();
    EXPECT_FALSE(jetpack.IsThrusting()) << "his hands are busy";
    // The press is not lost: the thrust starts as soon as he no longer uses his weapon.
    own->weapon->SetCanUseWeapon(false);
    Run(0.2);
    EXPECT_TRUE(jetpack.IsThrusting());
    Run(0.3);
    // The thrust is over within half a second, and the rest of the way is flight.
    EXPECT_FALSE(jetpack.IsThrusting());
    EXPECT_GT(Place().y, 1);
    Put(enemy, Place().x - Lane(0).x + 7, 1);
    EXPECT_TRUE(match.RunUntil([&] { return own->PBController()->IsGrounded(); }, 5));
    EXPECT_GT(Place().x, start.x + 4);

    // But softly in a car that he flies into.
    input.speed = 0;
    // The car stands 3 to his left. He gets in 0.4 s after the press, while still in the air.
    const auto& car = Add("templates/vehicles/Car", Lane(0, -3) + Vector3(0, 0.8f, 0));
    Put(*own, 0);
    jetpack.ResetAmmo(*own);
    Run(2);
    PressFirst();
    Run(0.4);
    ASSERT_TRUE(own->controllable->TryToEnterInControllable(*car.GetComponentInChildren<ControllableEntrance>(), true));
    Put(enemy, 2, -3);
    // Fills up the enemy's health, so that Lost counts only what happens from here on. The landing
    // blow must be called off, not just put off until he leaves the flight.
    enemy.Health()->ForceSetValue(enemy.Health()->GetMaxValue(), {});
    Run(11);
    EXPECT_EQ(Lost(enemy), 0) << "long after he has got in";
}

TEST_F(HeroAbilitiesTest, WhatIsLiftedCanBeThrown) {
    auto& lifter = Equip<HeavyLifterAbility>(Data::AbilityId(22));
    own->weapon->SetCanUseWeapon(true);
    PressFirst();
    // Without a target the press does nothing and doesn't wait for one to appear.
    EXPECT_EQ(lifter.gravityData.state, HeavyLifterAbility::GrabState::Idle) << "there is nothing";
    Engine::SceneObject& crate = MakeCrate(Lane(4) + Vector3(0, 0.6f, 0));
    Run(0.6);
    EXPECT_TRUE(lifter.gravityData.HasTarget());
    // The crate already counts as grabbed when it is merely picked as the target, before the
    // button is pressed.
    EXPECT_TRUE(HeavyLifterAbility::IsGrabbed(*crate.GetComponent<Engine::Collider>()));
    PressFirst();
    EXPECT_EQ(lifter.gravityData.state, HeavyLifterAbility::GrabState::Grabbed);
    EXPECT_EQ(lifter.syncData.currentCount, 1) << "to lift costs nothing";
    Run(1.5);
    EXPECT_GT(crate.WorldPosition().y, 1);
    // Placed to the right of the lane, so that a throw at him differs from a throw straight ahead
    // in the sign of z.
    Put(enemy, 7, 2);
    Run(0.2);
    PressFirst();
    EXPECT_EQ(lifter.syncData.currentCount, 0);
    // One short moment for the throw to act, before gravity and collisions change the velocity.
    Run(0.05);
    const Vector3 velocity = crate.GetComponent<Engine::Rigidbody>()->velocity;
    EXPECT_GT(velocity.x, 8);
    EXPECT_LT(velocity.z, -1) << "at him, not straight ahead";
    Run(0.5);
    EXPECT_FALSE(own->Animator()->GetBool(own->animatorLogic->holdDynamicObject.Id())) << "his hands are free again";

    crate.GetTransform().SetPosition(Lane(4) + Vector3(0, 0.6f, 0));
    Run(2);
    // The crate lies in reach again, but while the ability recovers nothing is picked.
    EXPECT_FALSE(lifter.gravityData.HasTarget()) << "he can't lift it yet";
    Run(7);
    PressFirst();
    ASSERT_TRUE(lifter.syncData.isActive);
    own->fallLogic->Fall({}, 1);
    // The fall drops the load at once, without waiting for a step. While he lies there, nothing
    // new may be picked either.
    EXPECT_FALSE(lifter.syncData.isActive);
    Run(0.3);
    EXPECT_FALSE(lifter.gravityData.HasTarget()) << "he lies there";
}

TEST_F(HeroAbilitiesTest, WhatIsSwungAboutStrikesLessThanWhatIsThrown) {
    Equip<HeavyLifterAbility>(Data::AbilityId(22));
    own->weapon->SetCanUseWeapon(true);
    int blow = 0;
    // Remembers the hardest single blow, not the sum, since a swung thing may strike many times.
    enemy.Health()->onValueChanged.Add([&](const Health::ChangeInfo& change) { blow = std::max(blow, change.delta); });
    Add("templates/props/Barrel", Lane(3));
    Run(0.6);
    PressFirst();
    Run(1.5);
    Put(enemy, 2, 1);
    match.RunUntil(
        [&] {
            // Turns back and forth by 130 degrees every half second, which drags the barrel past
            // the enemy beside him.
            input.direction = std::fmod(Now(), 1) < 0.5 ? 90 : 220;
            return false;
        },
        4);
    // Reads the blow and sets it back to 0 in one go, so that the throw is measured by itself.
    const int swung = std::exchange(blow, 0);
    // Full health, so that the blow of the throw isn't limited by what the swinging has left.
    enemy.Health()->ForceSetValue(Health::MAX_VALUE, {});
    EXPECT_LT(swung, 200);
    input.direction = 90;
    Put(enemy, 7);
    Run(1.5);
    PressFirst();
    Run(1);
    EXPECT_GT(blow, 2 * swung);
}

TEST_F(HeroAbilitiesTest, WhoLowersHisShieldHasHisOnlyWeaponInHand) {
    own->battleLogic->spawnData.secondaryWeapon = {.id = WeaponsDataCollection::Instance().emptyWeaponId};
    // The weapons are made from the spawn data, so they have to be set up again after the second
    // one was replaced by the empty weapon.
    own->weapon->OnStart(nextId);
    own->weapon->OnRevive();
    const auto& shield = Equip<ShieldAbility>(Data::AbilityId(12));
    Run(0.5);
    // The first press raises the shield, the second lowers it. Each time both the final state and
    // the end of the movement are awaited.
    for (const int state : {ShieldAbility::ANIM_STATE_ACTIVE, ShieldAbility::ANIM_STATE_INACTIVE}) {
        PressFirst();
        Run(0.3);
        ASSERT_TRUE(match.RunUntil([&] { return shield.syncData.abilityState == state && !shield.IsActive(); }, 6));
        Run(1);
    }
    EXPECT_FALSE(own->weapon->sync.isMainWeaponSpined);
}

TEST_F(HeroAbilitiesTest, WhatTwoLiftersHavePickedIsFreeAsSoonAsOneLooksAway) {
    Equip<HeavyLifterAbility>(Data::AbilityId(22));
    CharacterSpawnData::Ability order;
    order.id = Data::AbilityId(22);
    enemy.firstAbility->ReplaceAbility(AbstractAbility::Spawn(enemy, order, nextId));
    own->weapon->SetCanUseWeapon(true);
    const auto& crate = *MakeCrate(Lane(4) + Vector3(0, 0.6f, 0)).GetComponent<Engine::Collider>();
    Put(enemy, 8);
    // Looks back along the lane, so that both characters face the same crate from either side and
    // both pick it. The later 90 degrees turn him away from it.
    enemy.input->ApplyInput({.direction = 270});
    Run(0.6);
    PressFirst();
    Run(0.3);
    enemy.input->ApplyInput({.direction = 90});
    Run(1.5);
    EXPECT_FALSE(dynamic_cast<HeavyLifterAbility&>(*enemy.firstAbility->Ability()).gravityData.HasTarget());
    EXPECT_FALSE(HeavyLifterAbility::IsGrabbed(crate));
}

TEST_F(HeroAbilitiesTest, WhatIsCaughtBehindSomethingIsLetGoByWhoGoesOn) {
    auto& lifter = Equip<HeavyLifterAbility>(Data::AbilityId(22));
    own->weapon->SetCanUseWeapon(true);
    MakeCrate(Lane(4) + Vector3(0, 0.6f, 0));
    Run(0.6);
    PressFirst();
    Run(0.5);
    // Puts him far from the crate in one step, as if it had been held back behind something while
    // he went on.
    own->GetTransform().SetPosition(Lane(20));
    Run(0.03);
    EXPECT_FALSE(lifter.syncData.isActive);
    // Nothing was thrown, so nothing is paid.
    EXPECT_EQ(lifter.syncData.currentCount, 1);
}

TEST_F(HeroAbilitiesTest, ACarIsLiftedAsAWhole) {
    auto& lifter = Equip<HeavyLifterAbility>(Data::AbilityId(22));
    own->weapon->SetCanUseWeapon(true);
    auto& car = Engine::Instantiate(*Engine::Assets::LoadTemplate("templates/vehicles/Car"),
                                    Lane(4.5f) + Vector3(0, 0.8f, 0), {});
    Put(enemy, 4.5f, 2.5f);
    // A driver inside the load is an enemy as well, and the nearest one. The throw must not take
    // him for its target.
    enemy.controllable->EnterControllable(*car.GetComponentInChildren<ControllableEntrance>(), true);
    Run(2);
    const float start = car.WorldPosition().x;
    PressFirst();
    ASSERT_TRUE(lifter.syncData.isActive);
    Run(1.5);
    EXPECT_GT(car.WorldPosition().y, 1);
    PressFirst();
    Run(0.2);
    // The doors must keep up with the car during the throw and not stay behind.
    for (const auto* door : car.GetComponentsInChildren<VehicleDoor>())
        EXPECT_LT(Vector3::Distance(door->WorldPosition(), car.WorldPosition()), 1.6f) << "it flies along";
    Run(1.3);
    EXPECT_GT(car.WorldPosition().x, start + 3) << "not at the driver, which would be up";
    EXPECT_TRUE(enemy.CurrentControllable());
}

TEST_F(HeroAbilitiesTest, AnEnemyIsThrownAtAnotherOne) {
    Equip<HeavyLifterAbility>(Data::AbilityId(22));
    own->weapon->SetCanUseWeapon(true);
    Put(enemy, 4);
    Put(*enemies[1], 10, 3);
    Run(0.6);
    // He has to lie down to be lifted, and 5 s are long enough to last through lifting and
    // throwing.
    enemy.fallLogic->Fall({}, 5);
    Run(0.6);
    PressFirst();
    Run(1.2);
    PressFirst();
    Run(0.03);
    // A fallen character is moved by his ragdoll, so the velocity is read at its hips.
    const Vector3 velocity = enemy.visual->Ragdoll()->Hips()->GetComponent<Engine::Rigidbody>()->velocity;
    EXPECT_GT(velocity.x, 20);
    // The target stands 3 to the side at a distance of 10, so a speed of 20 along the lane goes
    // with about 6 sideways.
    EXPECT_LT(velocity.z, -6) << "to the right, where the other one stands";
    EXPECT_LT(velocity.y, 3) << "not at the place where he fell himself";
    Run(1);
    EXPECT_GT(Lost(*enemies[1]), 100);
    EXPECT_TRUE(enemies[1]->fallLogic->IsFell());
}

TEST_F(HeroAbilitiesTest, WhoWasBlownAsideIsHitWhereHeLies) {
    Equip<HeavyLifterAbility>(Data::AbilityId(22));
    own->weapon->SetCanUseWeapon(true);
    const Engine::SceneObject& crate = MakeCrate(Lane(3) + Vector3(0, 0.6f, 0));
    Put(enemy, 10);
    Run(0.6);
    PressFirst();
    Run(0.6);
    enemy.fallLogic->Fall({}, 6);
    // Carries the enemy's body to the right, away from the lane where he fell. Aiming at the place
    // of his fall would give almost no z at all.
    enemy.visual->Ragdoll()->SetBonesVelocity({0, 3, -9}, {});
    Run(1.4);
    PressFirst();
    Run(0.03);
    EXPECT_LT(crate.GetComponent<Engine::Rigidbody>()->velocity.z, -5);
}

TEST_F(HeroAbilitiesTest, AShockwaveHurtsEnemiesAround) {
    Equip<ZuzaruEmitter>(Data::AbilityId(24));
    Put(enemy, 2);
    Harden(enemy);
    Run(0.2);
    PressFirst();
    // Asked right after the press, without a run between: the shockwave does its damage at once.
    EXPECT_GT(Lost(enemy), 0);
}

TEST_F(HeroAbilitiesTest, OneSeesWhichBulletsADeflectorTurnsAway) {
    own->passiveAbilities->AddAbility(Data::AbilityId(25), nextId);
    // A reference into the incoming logic, so that the test can replace the usual chance of 0.15
    // by certainty.
    float& chance = own->incomingLogic->BulletReflectChance;
    EXPECT_FLOAT_EQ(chance, 0.15f);
    Put(enemy, 3);
    Run(0.2);
    ProjectileWeapon& gun = Spawn(1, &enemy);
    // Fires one shot from the enemy's eyes at the player with the given chance of reflection and
    // counts the living spark particles in the scene.
    const auto sparksOfShot = [&](float reflected) {
        chance = reflected;
        gun.GetTransform().SetPosition(enemy.aim->PointOfView()->Position());
        gun.Aim(own->BattleEntity()->GetAimTarget(0)->Position());
        gun.Attack(&enemy, Vexnet::NetworkEnviroment::Now());
        int sparks = 0;
        for (const auto* system : Engine::Scenes::FindObjects<Engine::ParticleSystem>())
            if (system->GetSceneObject().name.starts_with("MetalSparks"))
                system->ForEachParticle([&](const auto&) { ++sparks; });
        return sparks;
    };
    EXPECT_GT(sparksOfShot(1), 0);
    EXPECT_EQ(Lost(*own), 0);
    // Lets the sparks of the first shot die out, or they would be counted for the second.
    Run(1);
    EXPECT_EQ(sparksOfShot(0), 0);
    EXPECT_GT(Lost(*own), 0);
}

TEST_F(HeroAbilitiesTest, WhoseExplosionsHurtMoreOrReachFartherHasAStrongerShockwaveToo) {
    Harden(enemy);
    // Gives the damage of one shockwave at a distance. It starts with a new ability and full
    // health each time, so that cooldown, charges and earlier wounds don't matter.
    const auto damage = [&](float distance) {
        Equip<ZuzaruEmitter>(Data::AbilityId(24));
        Put(enemy, distance);
        enemy.Health()->SetValue(enemy.Health()->GetMaxValue(), {});
        Run(0.2);
        PressFirst();
        const int lost = Lost(enemy);
        Run(4); // until he stands again
        return static_cast<float>(lost);
    };
    constexpr float near = 2, tooFar = 5.6f;
    const float usual = damage(near);
    EXPECT_EQ(damage(tooFar), 0);
    Learn(*own, "talent_strong_charge_name");
    // The first talent adds a tenth to the damage. It is measured before the second one is
    // learned, because talents add up and aren't taken back.
    EXPECT_NEAR(damage(near), usual * 1.1f, 1);
    Learn(*own, "talent_big_charge_name");
    // The same distance at which nothing arrived before, so the greater reach alone makes the
    // difference.
    EXPECT_GT(damage(tooFar), 0);
}

namespace {

// Something that gives whoever touches it a Rush.
Engine::SceneObject& PlaceAbility(const Vector3& place, int& nextId) {
    Engine::SceneObject& thing = Engine::SceneObject::Create("Ability");
    // Put together while inactive, so that the spawner wakes up only when its id and its ability
    // are set.
    thing.SetActive(false);
    thing.GetTransform().SetPosition(place);
    auto& identity = thing.AddComponent<Vexnet::NetworkIdentity>();
    identity.objectId = nextId;
    // Goes on by ten and not by one, which leaves a gap of ids behind this one that no later
    // object takes.
    nextId += 10;
    // A trigger doesn't stand in his way: he walks into it and is noticed.
    thing.AddComponent<Engine::BoxCollider>().SetTrigger(true);
    thing.AddComponent<AbilitySpawner>().abilityData.id = Data::AbilityId(6);
    thing.SetActive(true);
    return thing;
}

} // namespace

TEST_F(HeroAbilitiesTest, AnAbilityLiesInTheLevelForTheFirstWhoComes) {
    const Engine::SceneObject& thing = PlaceAbility(Lane(3), nextId);
    Run(0.2);
    // From 3 away nothing happens yet, so it is really his walking there that brings the ability.
    EXPECT_NE(first.Ability()->Id(), Data::AbilityId(6));
    input.speed = 1;
    EXPECT_TRUE(match.RunUntil([&] { return first.Ability()->Id() == Data::AbilityId(6); }, 3));
    Run(0.1);
    EXPECT_FALSE(thing.IsActiveSelf());
    EXPECT_TRUE(first.Ability()->IsActiveSelf());
}

TEST_F(HeroAbilitiesTest, NothingIsLeftOfAnAbilityThatWasExchanged) {
    Equip<ShieldAbility>(Data::AbilityId(12));
    Run(0.2);
    PressFirst();
    Run(1.5);
    // Lies where he stands, so he takes it at once while holding up the shield. The shield has to
    // be put away without its usual movement.
    PlaceAbility(Place(), nextId);
    Run(0.2);
    EXPECT_EQ(first.Ability()->Id(), Data::AbilityId(6)) << "though he holds the other one";
    EXPECT_FALSE(buffs.HasActiveBuff(Family::Shield));
    EXPECT_TRUE(match.RunUntil([&] { return own->weapon->CanSwitchWeapons(); }, 2)) << "his hands are free";

    // The same ability twice: the first one, on being replaced, must not switch off the bullet
    // shield that the second has just switched on.
    for (const char* found : {"one", "another"}) {
        Equip<ElectricFieldAbility>(Data::AbilityId(14));
        Run(0.1);
        EXPECT_TRUE(own->incomingLogic->IsBulletShieldActive()) << found;
    }
    PlaceAbility(Place(), nextId);
    Run(0.2);
    EXPECT_FALSE(own->incomingLogic->IsBulletShieldActive());
}

TEST_F(HeroAbilitiesTest, WhatIsPressedAsAQuickDrawEndsWaitsForTheFirstWeapon) {
    constexpr int shield = 12, commando = 20;
    for (const int id : {shield, commando})
        for (const double moment : {1.75, 2.0, 2.18}) {
            SCOPED_TRACE(testing::Message() << id << " after " << moment);
            Equip<AbstractAbility>(Data::AbilityId(7301));
            own->secondAbility->ReplaceAbility(AbstractAbility::Spawn(*own, {.id = Data::AbilityId(id)}, nextId));
            const auto& other = *own->secondAbility->Ability();
            Run(0.2);
            PressFirst();
            Run(moment);
            const auto isTaken = [&] {
                // Pressed again in each step until the other ability accepts it, which makes it
                // start at the earliest possible step.
                Press(&PlayerActionInput::secondAbilityButton);
                return other.syncData.isActive;
            };
            ASSERT_TRUE(match.RunUntil(isTaken, 3));
            Run(1.5);
            if (id == shield) {
                EXPECT_FALSE(own->weapon->IsPrimaryWeaponActive()) << "only the sidearm fits behind it";
                // A shield stays up until the button is pressed again, while the other ability
                // ends by itself.
                Press(&PlayerActionInput::secondAbilityButton);
            }
            ASSERT_TRUE(match.RunUntil([&] { return !other.IsActive() && !own->weapon->MustUseWeapon(); }, 15));
            Run(1);
            EXPECT_TRUE(own->weapon->IsPrimaryWeaponActive());
            EXPECT_FALSE(own->weapon->sync.isMainWeaponSpined);
            EXPECT_FALSE(own->weapon->SecondaryWeapon()->IsActiveInHierarchy()) << "both are in his hands";
        }
}

TEST_F(HeroAbilitiesTest, WhoIsKnockedDownWithAnAbilityInHandHasHisGunInHandAfterwards) {
    Equip<AbstractAbility>(Data::AbilityId(21));
    PressFirst();
    Run(0.1);
    // The fall comes 0.1 s after the press, while the gun is being exchanged for the ability.
    own->fallLogic->Fall({}, 0.5f);
    ASSERT_TRUE(match.RunUntil([&] { return !own->fallLogic->IsFell(); }, 5));
    // The ability may still have its way after he gets up, so the gun is checked only when nothing
    // claims his hands.
    ASSERT_TRUE(match.RunUntil([&] { return !own->weapon->MustUseWeapon(); }, 15));
    Run(0.5);
    EXPECT_TRUE(own->weapon->IsPrimaryWeaponActive());
    EXPECT_FALSE(own->weapon->sync.isMainWeaponSpined) << "it hangs on his back";
}

TEST_F(HeroAbilitiesTest, WhoTakesAnotherAbilityWhileHisOwnIsInUseGoesOnAsBefore) {
    constexpr int medKit = 3, vanish = 4, blink = 9, shield = 12, commando = 20, drone = 37, ball = 39,
                  quickDraw = 7301;
    // Measures how far he gets in one second from the start of the lane. This shows whatever slows
    // or stops him, without knowing which ability is to blame.
    const auto walked = [&] {
        Put(*own, 0);
        Run(0.5);
        const Vector3 start = Place();
        input.speed = 1;
        Run(1);
        input.speed = 0;
        return Vector3::Distance(start, Place());
    };
    // Taken before any ability has been used, as the measure for all rounds.
    const float usual = walked();
    for (const int id : {medKit, vanish, blink, shield, commando, drone, ball, quickDraw})
        for (const double moment : {0.05, 1.2}) {
            SCOPED_TRACE(testing::Message() << id << " after " << moment);
            // Half health, because the kit can't be used by someone who lacks nothing.
            own->Health()->ForceSetValue(own->Health()->GetMaxValue() / 2, {});
            Equip<AbstractAbility>(Data::AbilityId(id)).syncData.ultimateProgress = 1;
            Run(0.2);
            PressFirst();
            Run(moment);
            // The exchange in the middle of use, early in one round and later in the other. The
            // old ability has to clear up after itself without reaching its regular end.
            Equip<AbstractAbility>(Data::AbilityId(1));
            Run(3);
            EXPECT_NEAR(walked(), usual, 0.3f);
            EXPECT_EQ(own->CurrentControllable(), nullptr);
            EXPECT_TRUE(own->visual->IsVisualsActive());
            EXPECT_TRUE(own->weapon->IsPrimaryWeaponActive());
            EXPECT_TRUE(own->weapon->CanSwitchWeapons());
            EXPECT_FALSE(own->weapon->sync.isMainWeaponSpined);
            EXPECT_FALSE(buffs.HasActiveBuff(Family::Invisibility));
            // A factor of 1 leaves damage from the front as it is, so nothing of the shield's
            // protection has stayed with him.
            EXPECT_EQ(own->modificators->frontIncomingDamageMult, 1);
            EXPECT_TRUE(own->controllerLogic->DamagerReceiverMaterial()->ReceiveBulletDamage());
        }
}
