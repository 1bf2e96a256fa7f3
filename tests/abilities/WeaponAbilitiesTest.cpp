/*
 * Plays out weapon abilities in a simulated battle and checks their effect on missiles, health,
 * buffs, cameras and the things a character can operate. A typical test equips an ability by id on
 * `own`, puts others on the lane ahead of him, presses a button and then lets simulated time pass
 * until the effect shows or a limit runs out. Time moves only through calls such as Run, Step and
 * RunUntil, so the order of placing, pressing and waiting is part of what is tested. Some tests
 * skip the button and read or set off the objects that equipping has already created.
 */
#include "abilities/AbilityRange.h"
#include "abilities/buffs/BuffsLogic.h"
#include "abilities/concrete/DashAbility.h"
#include "abilities/concrete/FadeAbility.h"
#include "abilities/concrete/MineAbility.h"
#include "abilities/concrete/MinedropAbility.h"
#include "abilities/concrete/RemoteControllableAbility.h"
#include "abilities/concrete/SelfAbilities.h"
#include "abilities/concrete/SetAndUseWeaponAbility.h"
#include "abilities/concrete/TransformToBallAbility.h"
#include "abilities/concrete/UseWeaponAbility.h"
#include "battle/rules/AbstractGameLogic.h"
#include "battle_net/sync/WorldState.h"
#include "battle_net/sync/components/SyncVarComponents.h"
#include "characters/FallLogic.h"
#include "characters/PhysicsBasedCharacterController.h"
#include "characters/controllable/ControllableLogic.h"
#include "characters/input/PlayerActionInput.h"
#include "characters/vehicles/DrivenObject.h"
#include "characters/vehicles/RemoteControllable.h"
#include "characters/vehicles/RollingBall.h"
#include "characters/visual/GameCamera.h"
#include "characters/visual/VisualLogic.h"
#include "config/ids/IdExtensions.h"
#include "content/abilities/AbilityData.h"
#include "content/heroes/HeroData.h"
#include "content/heroes/TalentTreeData.h"
#include "core/settings/LocalSwitch.h"
#include "engine/audio/AudioSource.h"
#include "engine/graphics/ParticleSystem.h"
#include "engine/graphics/SceneView.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "engine/scene/Scene.h"
#include "ui/battle/GameScreen.h"
#include "weapons/Explodable.h"
#include "weapons/MissilesOf.h"
#include "weapons/damage/RigidbodyMaterial.h"
#include "weapons/missiles/Mine.h"
#include "weapons/missiles/MissileWeapon.h"
#include "weapons/special/AdrenalineWeapon.h"

using namespace Game;
using Engine::Vector3;

namespace {

// The helpers here cover what the tests repeat: finding the missiles of `own`, pressing his first
// ability button, pressing the context button for somebody else, and hanging a mate onto his ball.
// Placing, time and damage bookkeeping come from AbilityRange.
struct WeaponAbilitiesTest : AbilityRange {
    // Returns a snapshot by value. A test that waits for a missile has to call this anew inside
    // its RunUntil condition; a list taken beforehand would not show what appears later.
    template <class Missile = AbstractMissile>
    std::vector<Missile*> Missiles() const {
        return MissilesOf<Missile>(*own);
    }
    void PressFirst() { Press(&PlayerActionInput::firstAbilityButton); }
    // Works on the character it is given rather than on `own`, so that a mate can take hold of or
    // let go of something. Only the context flag is set; the rest of the action input keeps its
    // defaults.
    static void PressContext(Character& character) {
        PlayerActionInput press;
        press.contextButton = true;
        character.input->ApplyActionInput(press);
    }
    // Needs `own` to be in his ball already. The mate is set down 1.4 behind and 0.5 to the side,
    // and time runs for 0.1 s before the press so that the press is made from the new place.
    void HoldOnToOwnBall(Character& mate) {
        mate.GetTransform().SetPosition(own->WorldPosition() + Vector3(-1.4f, 0, 0.5f));
        Run(0.1);
        PressContext(mate);
    }

    // Bound while the fixture is being constructed, so AbilityRange's constructor has to have
    // filled `enemies` by then. Filling it in SetUp would be too late, as that runs after the
    // members are initialised.
    Character& enemy = *enemies[0];
};

} // namespace

TEST_F(WeaponAbilitiesTest, AGrenadeLeavesTheHandAndTheOwnWeaponComesBack) {
    auto& grenades = Equip<UseWeaponAbility>(Data::AbilityId(1));
    Put(enemy, 9);
    Harden(enemy);
    Run(0.2);
    PressFirst();
    EXPECT_TRUE(grenades.IsActive());
    EXPECT_EQ(grenades.syncData.currentCount, 0);
    // The three waits follow a throw in its order: the missile exists, the ability ends, the
    // victim is hurt. The first one is an assertion because without a missile the others would
    // tell nothing.
    ASSERT_TRUE(match.RunUntil([&] { return !Missiles().empty(); }, 1));
    EXPECT_TRUE(match.RunUntil([&] { return !grenades.IsActive(); }, 1));
    EXPECT_TRUE(match.RunUntil([&] { return Lost(enemy) > 0; }, 4)) << "it was thrown at him";
    // Taken only when the grenade has done its work. No button is pressed afterwards, so a smaller
    // number two seconds later means that the primary weapon has gone back to firing by itself.
    const int ammo = own->weapon->PrimaryWeapon()->syncData.ammoAmount;
    Run(2);
    EXPECT_LT(own->weapon->PrimaryWeapon()->syncData.ammoAmount, ammo);
}

// A talent gives one more of each kind.
TEST_F(WeaponAbilitiesTest, ASecondGrenadeThrownAtOnceLeavesTheFirstOneAlone) {
    for (const int id : {1, 2, 27, 29, 40, 7300}) {
        auto& grenades = Equip<UseWeaponAbility>(Data::AbilityId(id));
        // Sets the second charge directly instead of learning the talent, so the test is about the
        // throws and not about where the charge comes from.
        grenades.syncData.currentCount = 2;
        // The count has to match exactly: 1 after the first throw, 2 after the second. If the
        // second throw took the first missile away or used it again, the count would stay at 1 and
        // the short wait would fail.
        for (const std::size_t flying : {1, 2}) {
            ASSERT_TRUE(match.RunUntil([&] { return grenades.CanUse(*own); }, 2));
            PressFirst();
            EXPECT_TRUE(match.RunUntil([&] { return Missiles().size() == flying; }, 0.3)) << id;
        }
        // Lets this ability's missiles disappear before the next id is tried, as its first throw
        // expects to find exactly one in flight.
        Run(4);
    }
}

TEST_F(WeaponAbilitiesTest, ALongerFlashStillBlindsLongestWhoLooksAtIt) {
    AbilityData::UpgradeModifier longer(AbilityData::UpgradeModifier::Type::BuffUpgrade);
    longer.buffId = Data::BuffId(23);
    longer.buffUpgrades.push_back(std::make_unique<BuffUpgrade>());
    longer.buffUpgrades[0]->type = BuffUpgrade::Type::DurationMultiplier;
    longer.buffUpgrades[0]->value = 1.5f;
    // The list keeps the address of `longer`, which therefore has to stay alive while abilities
    // are made from it. The entry is in place before Equip, so that the new grenade is created
    // with the upgrade already known.
    own->modificators->abilityUpgrades[Data::AbilityId(40)].push_back({0, {&longer}});
    Equip<UseWeaponAbility>(Data::AbilityId(40));
    Character& turnedAway = *enemies[1];
    Put(enemy, 12);
    Put(turnedAway, 8);
    // `own` looks along the lane, so 270 turns both of them back towards him. The flash goes off
    // at 10: the one at 12 looks straight into it, while the one at 8 has it behind him. Both are
    // 2 away, so only the direction they look in differs.
    for (Character* other : {&enemy, &turnedAway})
        other->input->ApplyInput({.direction = 270});
    Run(1);
    // Nothing is thrown. The flash that came with the equipped ability is looked up and exploded
    // by hand at a known place; the owner check keeps other characters' grenades out of it.
    for (const AbstractMissile* grenade : Engine::Scenes::FindObjects<AbstractMissile>(true))
        if (auto* flash = dynamic_cast<BlindingFlashExplosion*>(grenade->Explodable());
            flash && grenade->Owner() == own)
            flash->Explode(Lane(10) + Vector3::Up(), {}, own);
    // Measures the whole length of the buff, from its first application to its end, so it doesn't
    // matter how much has already run off. Without a buff it gives 0, which is why the test also
    // demands more than 0: otherwise "less than half" would hold for someone who was not blinded
    // at all.
    const auto blindness = [](const Character& character) {
        const BuffsLogic::Buff* buff = character.buffLogic->GetBuff(BuffData::Family::Blindness);
        return buff ? (buff->endTime - buff->firstApplyTime).InSeconds() : 0;
    };
    EXPECT_GT(blindness(turnedAway), 0);
    EXPECT_LT(blindness(turnedAway), blindness(enemy) / 2);
}

TEST_F(WeaponAbilitiesTest, CardsTellHowFarTalentsWidenExplosions) {
    constexpr auto radius = AbilityData::UpgradeModifier::Type::MissileExplodableRadiusMult;
    // A copy, so that the level can be replaced by the one in force in this battle without
    // touching the spawn data. The card's calculation below takes its level from here.
    CharacterSpawnData::Hero hero = own->battleLogic->spawnData.hero;
    hero.level = own->battleLogic->HeroLevel();
    CharacterLogic::ModificatorsLogic& changes = *own->modificators;
    for (const TalentTreeData* tree : TalentTreesDataCollection::Instance().GetItems())
        for (int node = 0; node < tree->NodesCount(); ++node)
            for (const TalentData& talent : tree->GetNode(node)->Talents())
                for (const int id : {1, 15, 26, 40}) {
                    // Every round starts without modifiers. Without these three calls the talents
                    // would pile up, and the explosion would be compared with a card that knows
                    // only the current one.
                    changes.weaponModificators.clear();
                    changes.abilityUpgrades.clear();
                    changes.equippableAbilityUpgrades.clear();
                    // The talent comes before Equip, so the ability is created under its
                    // influence. ModificatorsLogic then holds what the game uses, while the card's
                    // value below is worked out separately from the talent's own modifiers.
                    talent.ApplyModificators(*own, ModificatorApplicability::OnStart, nextId);
                    Equip<AbstractAbility>(Data::AbilityId(id));
                    // The radius in the missile's data times the multiplier for this hero, level
                    // and talent. A talent that doesn't concern the ability should give a
                    // multiplier of 1, so those pairs check that the radius stays as it was.
                    const float shown =
                        AbilityIdExtensions::GetData(Data::AbilityId(id))->asset->Missile().MissileExplodableRadius *
                        HeroIdExtensions::GetData(hero.id)
                            ->GetAbilityUpgradeModifier(Data::AbilityId(id), hero.level, radius, talent.Modificators())
                            .mult;
                    // Earlier rounds may have left missiles behind, so this relies on the one
                    // created last being at the end of the list.
                    EXPECT_NEAR(Engine::Scenes::FindObjects<AbstractMissile>(true).back()->Explodable()->CastRadius(),
                                shown, 0.01f)
                        << talent.Name() << " and ability " << id;
                }
}

TEST_F(WeaponAbilitiesTest, TalentsWidenAlsoWhatADroneOrASmallCarSetsOff) {
    // Looks for the Explodable itself rather than for a missile, as a drone or a small car need
    // not be one. It reads the one found last, right after equipping, with no need to drive
    // anything.
    const auto reach = [this](int id) {
        Equip<AbstractAbility>(Data::AbilityId(id));
        return Engine::Scenes::FindObjects<Explodable>(true).back()->CastRadius();
    };
    constexpr int drone = 37, car = 38;
    // Both usual values have to be measured before the talent is learned, as it stays with `own`
    // from then on. Afterwards each must have grown by a tenth: 5 would become 5.5.
    const float ofDrone = reach(drone), ofCar = reach(car);
    Learn(*own, "talent_big_charge_name");
    EXPECT_NEAR(reach(drone), ofDrone * 1.1f, 0.01f);
    EXPECT_NEAR(reach(car), ofCar * 1.1f, 0.01f);
}

TEST_F(WeaponAbilitiesTest, BotsThrowWhenSomebodyIsInTheRightPlace) {
    auto& grenades = Equip<UseWeaponAbility>(Data::AbilityId(1));
    // A probability above 1 takes chance out of the decision, so that only the angle and the
    // distances given here decide the cases below.
    Set(grenades, R"({"_usePropability": 1.1, "_activationAngle": 30, "_minUseRadius": 5, "_maxUseDistance": 15})");
    // Waits 0.6 s first, because a bot that has just thought about it answers no for a while. The
    // second question, with nothing changed, has to meet that pause. Then the other character is
    // sent far away so that he can't influence the next case.
    const auto isWanted = [&](Character& other, float ahead, float right) {
        Put(other, ahead, right);
        Run(0.6);
        const bool wanted = grenades.ShouldBeUsedByAI(*own, nullptr);
        EXPECT_FALSE(grenades.ShouldBeUsedByAI(*own, nullptr)) << "it takes a while to think again";
        Put(other, 30, -30);
        return wanted;
    };
    // The allowed distance is 5 to 15 and the angle 30. So 10 straight ahead fits, 3 is too near
    // and 17 too far. At 8 ahead and 8 to the side the distance of about 11.3 would do, but 45
    // degrees is too far off. A friend at a good distance doesn't count either.
    EXPECT_TRUE(isWanted(enemy, 10, 0));
    EXPECT_FALSE(isWanted(enemy, 3, 0));
    EXPECT_FALSE(isWanted(enemy, 17, 0));
    EXPECT_FALSE(isWanted(enemy, 8, 8));
    EXPECT_FALSE(isWanted(*friends[0], 10, 0));
    // The target stays at 10 and only the wall moves. At 3 it stands nearer than the smallest
    // distance of use and forbids the throw; at 7 it is beyond that distance and the throw is
    // allowed, although the wall still stands before the target.
    Engine::SceneObject& wall = Engine::SceneObject::Create("Wall");
    wall.GetTransform().SetPosition(Lane(3));
    wall.AddComponent<Engine::BoxCollider>().SetSize({0.5f, 6, 6});
    EXPECT_FALSE(isWanted(*enemies[1], 10, 0)) << "it would come back to him";
    wall.GetTransform().SetPosition(Lane(7));
    EXPECT_TRUE(isWanted(*enemies[1], 10, 0));
    // Out of the way for the cases about healing, where it would be a second reason to say no.
    wall.SetActive(false);

    // With enemies switched off as a reason, an unhurt friend isn't one either. After that his own
    // health is cut to a third, and although it is an enemy who stands ahead, the answer has to
    // come from that wound.
    Set(grenades, R"({"_useOnEnemies": false, "_aimForHeal": true})");
    EXPECT_FALSE(isWanted(*friends[0], 10, 0));
    own->Health()->SetValue(own->Health()->GetMaxValue() / 3, {});
    EXPECT_TRUE(isWanted(enemy, 10, 0)) << "for himself";
}

TEST_F(WeaponAbilitiesTest, AnUpgradeOfTheSmokeIsSeen) {
    // Equips the smoke with the given upgrades and reads the particle speed from the effect
    // itself, found by the start of its object's name. Nothing is thrown, so it is the prepared
    // effect that has to carry the upgrade already.
    const auto speed = [&](std::vector<CharacterSpawnData::Ability::Upgrade> upgrades) {
        Equip<UseWeaponAbility>(Data::AbilityId(2), std::move(upgrades));
        float speed = 0;
        for (const auto* particles : Engine::Scenes::FindObjects<Engine::ParticleSystem>(true))
            if (particles->GetSceneObject().name.starts_with("SmokeScreen"))
                speed = particles->velocityMax.x;
        return speed;
    };
    const float plain = speed({});
    EXPECT_FLOAT_EQ(speed({{.id = 3, .level = 2}}), plain * 1.2f);
}

TEST_F(WeaponAbilitiesTest, NobodyAimsThroughSmoke) {
    Put(enemy, 14);
    Harden(enemy);
    own->healthRegeneration->_disableRegeneration = true;
    Run(1);
    // There must be a target to lose, or the next wait would succeed at once. The enemy is not
    // moved from here on: the aim has to go when the smoke comes, stay away four seconds later and
    // return within the eight after that.
    ASSERT_TRUE(own->aim->sync.aimTarget);
    Equip<UseWeaponAbility>(Data::AbilityId(2));
    PressFirst();
    EXPECT_TRUE(match.RunUntil([&] { return !own->aim->sync.aimTarget; }, 5));
    Run(4);
    EXPECT_FALSE(own->aim->sync.aimTarget);
    EXPECT_TRUE(match.RunUntil([&] { return static_cast<bool>(own->aim->sync.aimTarget); }, 8));
}

TEST_F(WeaponAbilitiesTest, RocketsNeedATarget) {
    auto& rockets = Equip<RocketsUlt>(Data::AbilityId(8));
    // Fully charged from the start, so the first refusal can only come from the missing target.
    // Using the ability takes the progress back to 0.
    rockets.syncData.ultimateProgress = 1;
    EXPECT_FALSE(rockets.CanUse(*own));
    Put(enemy, 12, 3);
    Harden(enemy);
    Run(0.2);
    EXPECT_TRUE(rockets.CanUse(*own));
    PressFirst();
    EXPECT_EQ(rockets.syncData.ultimateProgress, 0);
    EXPECT_TRUE(match.RunUntil([&] { return Lost(enemy) > 0; }, 6));
}

TEST_F(WeaponAbilitiesTest, MinesAreLaidByThoseWhoStandAndTheOldestGoes) {
    auto& mines = Equip<MineAbility>(Data::AbilityId(26));
    // Asks for far more than is allowed. Nine are requested, but the count has to stop at 2, the
    // most this ability holds without an upgrade.
    mines.SetStackCount(9);
    mines.RefillStack(9);
    EXPECT_EQ(mines.AbilityCount(), 2);
    input.speed = 1;
    Run(0.5);
    PressFirst();
    Run(0.1);
    EXPECT_TRUE(Missiles<Mine>().empty()) << "he has to stop first";
    ASSERT_TRUE(match.RunUntil([&] { return Missiles<Mine>().size() == 1; }, 3));
    EXPECT_EQ(mines.AbilityCount(), 1);
    // Only now does the player let go. The speed stayed at 1 while the mine was being laid, so it
    // was the ability that brought him to a stop and not the input.
    input.speed = 0;
    const Mine* oldest = Missiles<Mine>()[0];
    // The one charge left is spent in the first round, and the second round has to fall back on a
    // mine already laid. He moves on by 4 each time, 8 in all, so the first mine can only be
    // within 2 of him if it was picked up and laid anew. The pointer stays valid because the same
    // object is used.
    for (int i = 0; i < 2; ++i) {
        Run(2);
        own->GetTransform().SetPosition(own->WorldPosition() + Vector3(4, 0, 0));
        PressFirst();
        Run(1);
    }
    EXPECT_EQ(mines.AbilityCount(), 0);
    EXPECT_LT(Vector3::Distance(oldest->WorldPosition(), own->WorldPosition()), 2) << "used again";
}

TEST_F(WeaponAbilitiesTest, AMineThatIsNotLaidGivesBackItsChargeButNoMoreThanThereCanBe) {
    auto& mines = Equip<MineAbility>(Data::AbilityId(26));
    // Raises the failure by hand on the ability's weapon, which is recognised by the network id
    // that follows the ability's own. Changing the order in which the two receive their ids would
    // leave this loop without a match.
    const auto fail = [&] {
        for (const MissileWeapon* weapon : Engine::Scenes::FindObjects<MissileWeapon>())
            if (weapon->NetworkIdentity()->objectId == mines.NetworkIdentity()->objectId + 1)
                weapon->OnThrowFail.Raise(own);
        return mines.syncData.currentCount;
    };
    // Starts one short of full. With a stack of 2 the count goes from 1 to 2 at the first failure
    // and has to stay at 2 at the second.
    mines.syncData.currentCount = mines.StackCount() - 1;
    EXPECT_EQ(fail(), mines.StackCount());
    EXPECT_EQ(fail(), mines.StackCount());
}

TEST_F(WeaponAbilitiesTest, AnUpgradeThatBringsMoreMinesCountsOnce) {
    const int oneMore = 2; // as bought in the shop
    auto& mines = Equip<MineAbility>(Data::AbilityId(26), {{.id = oneMore, .level = 1}});
    EXPECT_EQ(mines.AbilityCountMax(), 3);
    EXPECT_EQ(mines.syncData.currentCount, 3) << "he has them from the start";
    EXPECT_EQ(mines.StackCount(), 3);
    const int reserved = mines.NetworkIdentity()->reservedIdsCount;
    // The owner is applied a second time, as may happen during a battle. The ids reserved for the
    // mines must not grow again, or the extra mine would be counted twice.
    mines.ApplyOwner(*own);
    EXPECT_EQ(mines.NetworkIdentity()->reservedIdsCount, reserved);
}

// As the arrow on the ground promises.
TEST_F(WeaponAbilitiesTest, WhatCanBeAimedGoesThere) {
    LocalSwitch::Find("_enableDraggableButtons")->Set(true);
    const std::vector<AbilityData*> all = AbilitiesDataCollection::Instance().GetItems(); // gathered anew meanwhile
    for (const AbilityData* data : all) {
        constexpr int heavyLifter = 22; // has nothing to throw here
        if (!data->asset || !data->asset->CanPotentiallyHaveDraggableActivation() || data->id == heavyLifter)
            continue;
        SCOPED_TRACE(data->name);
        Equip<AbstractAbility>(data->AbilityId());
        Run(2); // he comes to rest
        own->GetTransform().SetPosition(Lane(0));
        PlayerActionInput press;
        press.firstAbilityButton = true;
        press.firstAbilityParamsInputModifier = {.isActive = true, .direction = {0, 1}, .power = 1}; // to his left
        own->input->ApplyActionInput(press);
        // The loop goes through many abilities, and something thrown by an earlier one may still
        // lie on the left. What exists at this moment is therefore left out, and only newer
        // missiles count.
        const std::vector<AbstractMissile*> before = MissilesOf(*own);
        // He looks along x, so his left is towards larger z, and 2 is enough to tell aiming from
        // scatter. The check takes any component because some abilities throw something and others
        // carry the character himself there; either will do.
        const auto isThere = [&](const Engine::Component* thing) {
            return thing->WorldPosition().z > Lane(0).z + 2 && std::ranges::find(before, thing) == before.end();
        };
        EXPECT_TRUE(match.RunUntil([&] { return isThere(own) || std::ranges::any_of(MissilesOf(*own), isThere); }, 2));
    }
}

TEST_F(WeaponAbilitiesTest, AChargeGoesOffAtTheSecondPressOrAfterItsOwnersDeath) {
    auto& charge = Equip<ExplosivePacketAbility>(Data::AbilityId(15));
    charge.SetStackCount(2);
    charge.RefillStack(2);
    enemy.Health()->SetMultiplier(8); // he outlives it
    enemy.Health()->ForceSetValue(Health::MAX_VALUE, {});
    // Plants the charge with the enemy far away, then brings him within 1.5 of it and takes the
    // owner to 12. The last half second shows that the charge doesn't go off just because somebody
    // stands beside it.
    const auto plant = [&] {
        Put(enemy, 20, -20);
        own->GetTransform().SetPosition(Lane(0));
        Run(0.2);
        PressFirst();
        EXPECT_TRUE(match.RunUntil([&] { return !Missiles().empty(); }, 2));
        Run(1);
        Put(enemy, 1.5f);
        Harden(enemy);
        own->GetTransform().SetPosition(Lane(12));
        Run(0.5);
        EXPECT_EQ(Lost(enemy), 0);
    };
    plant();
    // From 2 charges one is spent on planting. The same button now detonates, which leaves the
    // count at 1 and returns the ability to the state in which it can plant the next one.
    EXPECT_EQ(charge.syncData.abilityState, ExplosivePacketAbility::DETONATOR_STATE);
    EXPECT_EQ(charge.syncData.currentCount, 1);
    PressFirst();
    EXPECT_TRUE(match.RunUntil([&] { return Lost(enemy) > 0; }, 2));
    EXPECT_EQ(charge.syncData.currentCount, 1) << "that costs nothing";
    EXPECT_EQ(charge.syncData.abilityState, ExplosivePacketAbility::EXPLOSIVE_STATE);

    enemy.Health()->SetValue(enemy.Health()->GetMaxValue(), {});
    Run(1);
    plant();
    // Killing the owner replaces the second press. The charge has to wait a little: nothing after
    // 0.2 s, but damage within the following 0.5 s.
    own->Health()->SetValue(0, {&enemy, DamageType::Pistol});
    Run(0.2);
    EXPECT_EQ(Lost(enemy), 0);
    EXPECT_TRUE(match.RunUntil([&] { return Lost(enemy) > 0; }, 0.5));
}

TEST_F(WeaponAbilitiesTest, AHeavyWeaponIsTakenFiredAndPutAway) {
    auto& commando = Equip<SetAndUseWeaponAbility>(Data::AbilityId(20));
    // Remembered before the change, so that the end can check that the very same weapon is back in
    // his hands and not just one of its kind.
    AbstractWeapon* rifle = own->weapon->PrimaryWeapon();
    PressFirst();
    Run(0.25);
    EXPECT_TRUE(commando.IsActive());
    EXPECT_TRUE(Missiles().empty()) << "not set up yet";
    EXPECT_TRUE(match.RunUntil([&] { return !Missiles().empty(); }, 2));
    EXPECT_NE(own->weapon->CurrentFireWeapon(), rifle);
    EXPECT_TRUE(match.RunUntil([&] { return !commando.IsActive(); }, 8));
    Run(1);
    EXPECT_EQ(own->weapon->CurrentFireWeapon(), rifle);
    // The animator keeps its own flag for using weapons. Getting the rifle back is not enough if
    // this one stays off, so it is checked separately.
    EXPECT_TRUE(own->Animator()->GetBool(own->animatorLogic->canUseWeaponParam.Id()));
}

TEST_F(WeaponAbilitiesTest, AStunEndsTheUseOfAHeavyWeapon) {
    auto& commando = Equip<SetAndUseWeaponAbility>(Data::AbilityId(20));
    PressFirst();
    Run(1);
    EXPECT_TRUE(commando.IsActive());
    Give(Data::BuffId(2), {}, &enemy);
    // The limit is well below the 8 s that an undisturbed use is granted in the test before, so
    // the end has to come from the stun.
    EXPECT_TRUE(match.RunUntil([&] { return !commando.IsActive(); }, 2.5));
}

TEST_F(WeaponAbilitiesTest, WhatAClusterGrenadeScattersIsUpgradedWithIt) {
    // Every call equips the grenade again, and pieces from the call before may still exist. The
    // highest network id picks the newest missile, and the name check makes sure that it is a
    // scattered piece and not the grenade itself.
    const auto reach = [&] {
        Equip<UseWeaponAbility>(Data::AbilityId(27));
        const auto all = Engine::Scenes::FindObjects<AbstractMissile>(true);
        const auto newest = std::ranges::max_element(
            all, {}, [](const AbstractMissile* missile) { return missile->NetworkIdentity()->objectId; });
        EXPECT_THAT((*newest)->GetSceneObject().name, testing::HasSubstr("ClusterPiece"));
        return (*newest)->Explodable()->ExplosionRadius();
    };
    const float usual = reach();
    AbilityData::UpgradeModifier wider(AbilityData::UpgradeModifier::Type::MissileExplodableRadiusMult);
    wider.mult = 1.5f;
    // Entries in this list are not tied to an ability id, unlike those in abilityUpgrades. The
    // piece has to take the multiplier over from the grenade that scatters it.
    own->modificators->equippableAbilityUpgrades.push_back({0, {&wider}});
    EXPECT_FLOAT_EQ(reach(), usual * 1.5f);
}

TEST_F(WeaponAbilitiesTest, MinesAreDroppedInARing) {
    own->GetTransform().SetPosition({0, 0, -15});
    Run(0.2);
    Equip<MinedropAbility>(Data::AbilityId(23));
    PressFirst();
    Run(1.5);
    const std::vector<Mine*> mines = Missiles<Mine>();
    ASSERT_EQ(mines.size(), 4u);
    // Collects the average of the four offsets. Each mine alone has to be more than 1 away, while
    // the average has to stay near 0. Mines at 2 to the front, back, left and right average to 0;
    // four mines at 2 to the front would average to 2 and fail.
    Vector3 middle;
    for (const Mine* mine : mines) {
        const Vector3 way = mine->WorldPosition() - own->WorldPosition();
        EXPECT_GT(Vector3(way.x, 0, way.z).Magnitude(), 1);
        middle += way / 4;
    }
    EXPECT_LT(Vector3(middle.x, 0, middle.z).Magnitude(), 0.7f);
}

TEST_F(WeaponAbilitiesTest, AVortexDrawsEnemiesTogetherAndLeavesFriendsAlone) {
    Equip<UseWeaponAbility>(Data::AbilityId(7300));
    Character &left = *enemies[1], &mate = *friends[0];
    Put(enemy, 9);
    Run(0.2);
    PressFirst();
    Run(1.9);
    // Everybody is put in place only shortly before the pull is measured. The enemies start 6
    // apart on both sides of the spot and have to come closer than 3, while the mate beside the
    // way may hardly move.
    Put(enemy, 9, 3);
    Put(left, 9, -3);
    Put(mate, 6, 0);
    const auto apart = [&] {
        return Vector3::Distance(enemy.WorldPosition(), left.WorldPosition());
    };
    const Vector3 place = mate.WorldPosition();
    EXPECT_TRUE(match.RunUntil([&] { return apart() < 3; }, 3));
    EXPECT_LT(Vector3::Distance(mate.WorldPosition(), place), 0.5f);
}

TEST_F(WeaponAbilitiesTest, ACarThatAVortexDrawsAlongHurtsNoFriends) {
    Equip<UseWeaponAbility>(Data::AbilityId(7300));
    Put(enemy, 6);
    Put(*friends[0], 6, 2);
    Engine::SceneObject& car = Add("templates/vehicles/Car", Lane(9));
    Run(0.5);
    PressFirst();
    Run(4);
    // The car began at 9, so it has been drawn at least 2 towards the thrower and past the
    // friend's surroundings. Without this check the friend might be unhurt merely because the car
    // never moved.
    EXPECT_LT(car.GetTransform().Position().x, Lane(7).x);
    EXPECT_EQ(Lost(*friends[0]), 0);
}

TEST_F(WeaponAbilitiesTest, ATrainThatGoesThroughAVortexRemainsNobodys) {
    for (const int id : {7300, 21}) {
        SCOPED_TRACE(id);
        Engine::SceneObject& train = Engine::SceneObject::Create("Train");
        train.SetLayer(9);
        train.GetTransform().SetPosition(Lane(6) + Vector3(0, 0.6f, 0));
        train.AddComponent<Engine::BoxCollider>();
        auto& body = train.AddComponent<Engine::Rigidbody>();
        const auto& mover = train.AddComponent<RigidbodyMaterial>();
        // The train that moves by itself is kinematic and must not get anybody as its impact
        // dealer. The same box as a free body must get one, which proves that the effect reaches
        // it. The kinematic case goes first, as a dealer left over from the other would spoil it.
        for (const bool goesItsOwnWay : {true, false}) {
            body.isKinematic = goesItsOwnWay;
            Equip<AbstractAbility>(Data::AbilityId(id));
            Run(0.5);
            PressFirst();
            EXPECT_EQ(match.RunUntil([&] { return mover.GetImpactDealer().has_value(); }, 4), !goesItsOwnWay);
        }
        Engine::Destroy(&train);
    }
}

TEST_F(WeaponAbilitiesTest, AQuickDrawLastsForItsTime) {
    Equip<LimitedTimeWeaponSwitchAbility>(Data::AbilityId(7301));
    // Kept to check that the faster weapon change is taken back completely. Values that are
    // multiplied and divided again could drift, hence the comparison for equality at the end.
    const float usual = own->modificators->weaponChangeSpeedMult;
    PressFirst();
    Run(0.4);
    EXPECT_FALSE(own->weapon->IsChangingWeapon()) << "nobody else has his gun in his hand so soon";
    Run(0.6);
    EXPECT_FALSE(own->weapon->IsPrimaryWeaponActive());
    EXPECT_TRUE(buffs.GetBuff(BuffData::Family::FireRateModifier));
    EXPECT_FALSE(own->input->CollectActionRestrictions().manualFire) << "it may be a mortar";
    Press(&PlayerActionInput::dashButton);
    Run(0.1);
    EXPECT_TRUE(own->dash->Ability()->IsActive());
    // This is 2.5 s after the press. The dash in between must neither end the ability early nor
    // keep it from ending on time.
    Run(1.4);
    EXPECT_TRUE(own->weapon->IsPrimaryWeaponActive());
    EXPECT_FALSE(buffs.GetBuff(BuffData::Family::FireRateModifier));
    EXPECT_EQ(own->modificators->weaponChangeSpeedMult, usual);

    const auto& next = Equip<LimitedTimeWeaponSwitchAbility>(Data::AbilityId(7301));
    Run(1);
    Press(&PlayerActionInput::switchWeapon);
    Run(0.2);
    PressFirst();
    EXPECT_FALSE(match.RunUntil([&] { return next.IsActive(); }, 1)) << "he was still changing weapons";
    // Which weapon he holds depends on the change just finished, so it is recorded here and the
    // following checks compare with it instead of assuming the primary one.
    const bool hadPrimary = own->weapon->IsPrimaryWeaponActive();
    PressFirst();
    Run(1);
    EXPECT_NE(own->weapon->IsPrimaryWeaponActive(), hadPrimary);
    PressFirst(); // he has enough of it
    Run(0.9);
    EXPECT_FALSE(next.IsActive());
    EXPECT_EQ(own->weapon->IsPrimaryWeaponActive(), hadPrimary);
    // Ending it by hand returns the weapon at once, but the buff goes on for its own time. This is
    // only 1.9 s after the use began, before the 2.5 s at which the first half finds it gone.
    EXPECT_TRUE(buffs.GetBuff(BuffData::Family::FireRateModifier));
}

TEST_F(WeaponAbilitiesTest, ABallHidesItsOwnerAndDragsAMateAlong) {
    Equip<TransformToBallAbility>(Data::AbilityId(39));
    PressFirst();
    Run(1.5);
    ASSERT_TRUE(own->InsideControllable());
    EXPECT_FALSE(own->visual->IsVisualsActive());
    Character& mate = *friends[0];
    HoldOnToOwnBall(mate);
    // Compares places along x before and after rolling. The mate has to come along by more than 4
    // and still be within 6 of the ball, so he is dragged rather than left behind or flung away.
    const float start = mate.WorldPosition().x;
    input.speed = 1;
    Run(2.5);
    EXPECT_GT(mate.WorldPosition().x, start + 4);
    EXPECT_LT(Vector3::Distance(mate.WorldPosition(), own->WorldPosition()), 6);
    const auto speed = [&] {
        return own->InsideControllable()->GetComponent<Engine::Rigidbody>()->velocity.Magnitude();
    };
    const float before = speed();
    EquipDash<RollingBallDash>(Data::AbilityId(9400));
    Press(&PlayerActionInput::dashButton);
    Run(0.1);
    EXPECT_GT(speed(), before + 2);
    // Fetched while the mate still hangs on, because afterwards he operates nothing through which
    // it could be found. It is read again after the ball is gone, when -1 has to say that nobody
    // is tied to it.
    const auto* held = mate.controllable->OperatedControllable()->GetComponent<Vexnet::SyncIntVarComponent>();
    EXPECT_TRUE(buffs.GetBuff(BuffData::Family::Adrenaline));
    PressFirst();
    EXPECT_TRUE(match.RunUntil([&] { return !own->CurrentControllable() && own->visual->IsVisualsActive(); }, 2));
    EXPECT_FALSE(buffs.GetBuff(BuffData::Family::Adrenaline)) << "his button would go on showing the ball's time";
    Run(0.5);
    EXPECT_EQ(held->GetValue(0), -1) << "the next ball doesn't begin with a tether to him";
}

TEST_F(WeaponAbilitiesTest, WhoLeavesARollingBallRunsOnAsItRolled) {
    Equip<TransformToBallAbility>(Data::AbilityId(39));
    PressFirst();
    Run(1.5);
    input.speed = 1;
    Run(1);
    // The input stops before he gets out, so whatever carries him on is the ball's speed. More
    // than 0.8 in 0.2 s means over 4 per second.
    input.speed = 0;
    PressFirst();
    Run(0.15);
    const float start = own->WorldPosition().x;
    Run(0.2);
    EXPECT_GT(own->WorldPosition().x, start + 0.8f);
}

TEST_F(WeaponAbilitiesTest, AnEnemyInHisBallIsHiddenInWhicheverOrderTheyAreDrawn) {
    auto& ability = Equip<TransformToBallAbility>(Data::AbilityId(39));
    // The ability was made for `own` and is handed to the enemy's slot, then used directly, as the
    // buttons of this fixture only steer `own`.
    enemy.firstAbility->ReplaceAbility(&ability);
    ability.Use(enemy, 1, {});
    Run(1.5);
    ASSERT_TRUE(enemy.InsideControllable());
    for (const bool isEnabled : {false, true})
        enemy.SetEnabled(isEnabled); // from now on after the ball
    Run(0.1);
    EXPECT_FALSE(enemy.visual->IsVisualsActive());
}

// Nobody else's aim brings the bodies' places up to date.
TEST_F(WeaponAbilitiesTest, ABallStaysWhereItsOwnerIsAlsoWhenHeIsAlone) {
    for (const auto& player : match.Battle().GetPlayers())
        if (player->ActiveAvatar() != own)
            player->ActiveAvatar()->SetActive(false);
    Equip<TransformToBallAbility>(Data::AbilityId(39));
    PressFirst();
    Run(0.2);
    EXPECT_NEAR(own->GetTransform().Rotation().Yaw(), 90, 1) << "his view turns with him";
    Run(1.3);
    EXPECT_TRUE(own->InsideControllable());
    EXPECT_LT(Vector3::Distance(own->WorldPosition(), Lane(0)), 1);

    EquipDash<RollingBallDash>(Data::AbilityId(9400));
    Press(&PlayerActionInput::dashButton);
    Run(0.5);
    EXPECT_LT(Vector3::Distance(own->WorldPosition(), Lane(0)), 1) << "he wants to go nowhere";
    // The same dash is tried twice. Without a wish to move it must leave the ball where it is;
    // now, with the input going forward, it has to bring it on by more than 1 in half a second.
    input.speed = 1;
    Run(4);
    const float start = own->WorldPosition().x;
    Press(&PlayerActionInput::dashButton);
    Run(0.5);
    EXPECT_GT(own->WorldPosition().x, start + 1);
}

TEST_F(WeaponAbilitiesTest, ABallSlidesOutFromBelowALift) {
    Equip<TransformToBallAbility>(Data::AbilityId(39));
    PressFirst();
    Run(1.5);
    Engine::SceneObject& lift = Engine::SceneObject::Create("Lift");
    lift.GetTransform().SetLocalScale({2.8f, 0.12f, 2.4f});
    lift.AddComponent<Engine::BoxCollider>();
    auto& platform = lift.AddComponent<Engine::Rigidbody>();
    platform.isKinematic = true;
    const Vector3 place = own->WorldPosition();
    // Comes down from 3 to the ground by 0.02 in each step, about 150 steps, always above the
    // place where the ball stood at first. The slow descent gives the ball the chance to be pushed
    // aside; a sudden jump would put the two inside each other.
    for (float height = 3; height > 0; height -= 0.02f) {
        platform.MovePosition({place.x, height, place.z});
        match.Step();
    }
    Run(2);
    EXPECT_TRUE(own->InsideControllable());
    EXPECT_NEAR(own->WorldPosition().y, 0, 0.5f) << "it was pressed through the ground";
}

TEST_F(WeaponAbilitiesTest, NobodyBlinksOutOfHisBall) {
    Equip<TransformToBallAbility>(Data::AbilityId(39));
    CharacterSpawnData::Ability order;
    order.id = Data::AbilityId(9);
    // Equip serves the first slot, so the second ability is spawned and put into its slot by hand.
    // Other tests that need two abilities do the same.
    own->secondAbility->ReplaceAbility(AbstractAbility::Spawn(*own, order, nextId));
    Run(0.1);
    PressFirst();
    Run(2);
    const auto* ball = RollingBallControllable::Of(*own);
    ASSERT_TRUE(ball);
    Press(&PlayerActionInput::secondAbilityButton);
    Run(1);
    // Inside the ball his own character controller is off. A blink that went through would switch
    // it on again or carry him away from the ball, so both are checked.
    EXPECT_FALSE(own->PBController()->IsEnabled());
    EXPECT_LT(Vector3::Distance(own->WorldPosition(), ball->WorldPosition()), 1);
}

TEST_F(WeaponAbilitiesTest, OnlyFriendsHoldOnToABall) {
    Equip<TransformToBallAbility>(Data::AbilityId(39));
    PressFirst();
    Run(1.5);
    // Both are put at the same spot beside the ball, so that only the side they fight for can make
    // the difference.
    for (Character* other : {&enemy, friends[0]}) {
        other->GetTransform().SetPosition(own->WorldPosition() + Vector3(0, 0.1f, 1.4f));
        Run(0.3);
        EXPECT_EQ(other->controllable->sync.canEnter, other == friends[0]);
    }
}

TEST_F(WeaponAbilitiesTest, ABallRollsInItsOwnersNameToTheEnd) {
    const auto& ability = Equip<TransformToBallAbility>(Data::AbilityId(39));
    PressFirst();
    Run(1.5);
    RigidbodyMaterial& ball = *own->InsideControllable()->GetComponent<RigidbodyMaterial>();
    // Stands in for an explosion that pushed the ball and claimed it. The ball has to take its
    // owner's name back by itself, or whatever it hits later would be credited to the enemy.
    ball.SetImpactDealer({&enemy, DamageType::FragGrenade}); // which went off beside it
    Run(6);
    EXPECT_EQ(ball.GetImpactDealer().value().character.Get(), own);
    EXPECT_TRUE(buffs.GetBuff(BuffIdExtensions::GetData(ability.GetBuff())->family)) << "the button shows the time";
    // The buff is still there 7.5 s after the press and both buff and ball are gone at 10 s, so
    // the button's time and the ball's life have to end together within that span.
    Run(2.5);
    EXPECT_FALSE(own->CurrentControllable());
    EXPECT_FALSE(buffs.HasBuff());
}

TEST_F(WeaponAbilitiesTest, ABallSetsOffMines) {
    Put(enemy, 8);
    enemy.input->ApplyInput({.direction = 270});
    Run(0.2);
    // The enemy's mine is laid by spawning its weapon and attacking directly. He is then moved far
    // off, so that the mine remains alone in the ball's way.
    Spawn<MissileWeapon>(33, &enemy).Attack(&enemy, Vexnet::NetworkEnviroment::Now());
    Run(3.5);
    Put(enemy, 40, -5);
    ASSERT_EQ(MissilesOf(enemy).size(), 1);
    Equip<TransformToBallAbility>(Data::AbilityId(39));
    PressFirst();
    Run(1);
    input.speed = 1;
    const Health& ball = *own->InsideControllable()->Health();
    EXPECT_TRUE(match.RunUntil([&] { return ball.GetValue() < ball.GetMaxValue(); }, 3));
    EXPECT_THAT(MissilesOf(enemy), testing::IsEmpty());
}

TEST_F(WeaponAbilitiesTest, WhoHoldsOnToABallLetsGoWhenHeLikesOrDies) {
    Equip<TransformToBallAbility>(Data::AbilityId(39));
    PressFirst();
    Run(1.5);
    Character& mate = *friends[0];
    HoldOnToOwnBall(mate);
    // The tether is remembered because letting go takes it away from the mate's controllable. The
    // later checks ask this same object whether anybody is still in it, and the second hold has to
    // use it again.
    const Controllable* tether = mate.controllable->OperatedControllable();
    ASSERT_NE(tether, nullptr);
    Run(0.5);
    const Engine::Vector3 place = mate.WorldPosition();
    Run(0.1);
    EXPECT_NEAR(Engine::Vector3::Distance(mate.WorldPosition(), place), 0, 0.1f) << "he doesn't swing";
    EXPECT_TRUE(mate.controllable->sync.canEnter) << "there is a button for it";
    PressContext(mate);
    Run(0.1);
    EXPECT_FALSE(tether->HasSomeoneInside());
    Run(2.1);
    HoldOnToOwnBall(mate);
    ASSERT_EQ(tether->Character(), &mate);
    // There is no waiting between the death and the check, so the tether has to be released in the
    // same call that takes his last health.
    mate.Health()->SetValue(0, {&enemy, DamageType::Pistol});
    EXPECT_FALSE(tether->HasSomeoneInside());
}

TEST_F(WeaponAbilitiesTest, ABallTakesTheShotsMeantForItsOwner) {
    Equip<TransformToBallAbility>(Data::AbilityId(39));
    // Healing is switched on and 300 health taken away, so there is something to heal. Only then
    // does an unchanged value at the end prove that healing rests inside the ball.
    own->healthRegeneration->_disableRegeneration = false;
    own->Health()->SetValue(own->Health()->GetValue() - 300, {&enemy, DamageType::Pistol});
    const int left = own->Health()->GetValue();
    PressFirst();
    float lowest = 1;
    // The condition never becomes true; it is there to look at his height in every step of one
    // second. A brief dip below the ground would be missed by a check at the end. The same is done
    // when he leaves the ball.
    match.RunUntil(
        [&] {
            lowest = std::min(lowest, own->WorldPosition().y);
            return false;
        },
        1);
    EXPECT_GT(lowest, -0.05f) << "he changes where he stands";
    ASSERT_TRUE(own->InsideControllable());
    const Health& ball = *own->InsideControllable()->Health();
    // As if it had been there when the battle began.
    Vexnet::NetworkEnviroment::World().PrepareComponents<BattleEntity>();
    match.Battle().GameLogic()->StartBattle();
    enemy.input->ApplyInput({.direction = 270});
    Put(enemy, 10);
    enemy.weapon->SetCanUseWeapon(false);
    EXPECT_TRUE(match.RunUntil([&] { return ball.GetValue() < ball.GetMaxValue(); }, 3));
    enemy.weapon->SetCanUseWeapon(true);
    Run(5);
    EXPECT_EQ(own->Health()->GetValue(), left) << "in there nothing heals either";
    lowest = 1;
    ASSERT_TRUE(match.RunUntil(
        [&] {
            lowest = std::min(lowest, own->WorldPosition().y);
            return !own->CurrentControllable();
        },
        5));
    EXPECT_GT(lowest, -0.05f);
}

TEST_F(WeaponAbilitiesTest, ADroneAndASmallCarShareOneControlPad) {
    Equip<RemoteControllableAbility>(Data::AbilityId(37));
    CharacterSpawnData::Ability order;
    order.id = Data::AbilityId(38);
    own->secondAbility->ReplaceAbility(AbstractAbility::Spawn(*own, order, nextId));
    Run(0.1);
    const std::vector<EmptyWeapon*> pads = Engine::Scenes::FindObjects<EmptyWeapon>();
    ASSERT_EQ(pads.size(), 1u);
    // The pad's place as seen by its owner: negative means behind him, on his back, and positive
    // means before him, in his hands.
    const auto ahead = [&] {
        return own->GetTransform().InverseTransformPoint(pads[0]->WorldPosition()).z;
    };
    EXPECT_LT(ahead(), -0.1f);
    // The second slot goes first, so that each of the two abilities in turn has to take the shared
    // pad forward and put it back for the other.
    for (const auto button : {&PlayerActionInput::secondAbilityButton, &PlayerActionInput::firstAbilityButton}) {
        Press(button);
        Run(1);
        ASSERT_TRUE(own->InsideControllable());
        EXPECT_GT(ahead(), 0.1f);
        Press(&PlayerActionInput::contextButton);
        Run(3);
        EXPECT_LT(ahead(), -0.1f);
    }
    Equip<AbstractAbility>(Data::AbilityId(1)); // as he finds it in the level
    Put(*own, 5);
    Run(0.1);
    EXPECT_NEAR(ahead(), -0.3f, 0.2f) << "the pad hangs in the air";
}

TEST_F(WeaponAbilitiesTest, ThePlayerTurnsHisBallDroneOrSmallCar) {
    for (const int id : {39, 37, 38}) {
        SCOPED_TRACE(id);
        Equip<AbstractAbility>(Data::AbilityId(id));
        Run(0.1);
        PressFirst();
        ASSERT_TRUE(match.RunUntil([&] { return own->InsideControllable(); }, 3));
        Run(0.1);
        PlayerInput turned;
        // He looks to 90, and turning by 30 must give 120 in each of the three. If the operated
        // thing kept its own direction, the player's turn would be lost.
        own->input->ModifyInput(turned, nullptr, nullptr, 30);
        EXPECT_NEAR(turned.direction, 120, 0.1f);
        // The ball is left with the button that made it, the drone and the car with the context
        // button. Each has to be left before the next ability is equipped.
        Press(id == 39 ? &PlayerActionInput::firstAbilityButton : &PlayerActionInput::contextButton);
        ASSERT_TRUE(match.RunUntil([&] { return !own->CurrentControllable(); }, 12));
    }
}

TEST_F(WeaponAbilitiesTest, ADroneMarksTheEnemiesBelow) {
    Equip<RemoteControllableAbility>(Data::AbilityId(37));
    Put(enemy, 12);
    Harden(enemy);
    const auto isMarked = [&] {
        return enemy.buffLogic->GetBuff(BuffData::Family::MarkTarget) != nullptr;
    };
    PressFirst();
    Run(4);
    EXPECT_FALSE(isMarked()) << "it hovers before its owner";
    const auto& drone = *dynamic_cast<RemoteControllable&>(*own->InsideControllable()).DrivenObject();
    EXPECT_NEAR(drone.WorldPosition().y, 3, 0.2f);
    // The enemy stands at 12, beyond where the drone hovers at first. Flying forward brings it
    // above him, and only then may the mark appear.
    input.speed = 1;
    EXPECT_TRUE(match.RunUntil(isMarked, 5));
}

TEST_F(WeaponAbilitiesTest, TheViewGoesWithADroneAndGlidesBack) {
    const GameCamera& camera = *UI::GameScreen::OpenAlone("templates/hud/GameScreen").GameCamera();
    const auto followed = [&] {
        return camera.GetTransform().Find("TargetHolder")->Position();
    };
    Equip<RemoteControllableAbility>(Data::AbilityId(37));
    PressFirst();
    Run(4);
    input.speed = 1;
    Run(2);
    const Vector3& drone =
        dynamic_cast<RemoteControllable&>(*own->InsideControllable()).DrivenObject()->WorldPosition();
    EXPECT_GT(drone.x, Lane(8).x);
    EXPECT_LT(Vector3::Distance(followed(), {drone.x, 0, drone.z}), 0.4f) << "on the ground below it";
    EXPECT_LT(Vector3::Distance(camera.Listener()->WorldPosition(), drone), 1.5f);
    const auto& covers = camera.Camera()->opening.covers;
    EXPECT_THAT(covers, testing::IsEmpty());
    Engine::SceneObject& load = Engine::SceneObject::Create("Load");
    // Placed at 0.4 of the way from the drone to the camera, so it certainly hangs in the line of
    // sight. `covers` is a reference, so the next check sees the list as it is then.
    load.GetTransform().SetPosition(Vector3::Lerp(drone, camera.Camera()->WorldPosition(), 0.4f));
    load.AddComponent<Engine::BoxCollider>();
    Run(0.1);
    EXPECT_THAT(covers, testing::SizeIs(1)) << "what hangs before it";
    Engine::Destroy(&load);
    Press(&PlayerActionInput::contextButton);
    float leap = 0;
    Vector3 before = followed();
    match.RunUntil(
        [&] {
            // Puts the new place into `before` and measures the step from the old one, keeping the
            // longest. The drone is past 8 on the lane, so a camera that cut straight back would
            // show one step far above 1.5, while a glide makes many short ones.
            leap = std::max(leap, Vector3::Distance(std::exchange(before, followed()), followed()));
            return false;
        },
        3);
    EXPECT_LT(leap, 1.5f);
    EXPECT_LT(Vector3::Distance(followed(), own->WorldPosition()), 0.1f);
}

// The buttons are those of what he operates.
TEST_F(WeaponAbilitiesTest, WhoSteersADroneDropsNoMines) {
    Equip<RemoteControllableAbility>(Data::AbilityId(37));
    CharacterSpawnData::Ability order;
    order.id = Data::AbilityId(23);
    own->secondAbility->ReplaceAbility(AbstractAbility::Spawn(*own, order, nextId));
    Run(0.1);
    const AbstractAbility& mines = *own->secondAbility->Ability();
    // Shows that the mines could be used before he steers the drone. A full count afterwards then
    // means that the press was ignored, not that the ability wasn't ready.
    ASSERT_TRUE(mines.CanUse(*own));
    PressFirst();
    ASSERT_TRUE(match.RunUntil([&] { return own->InsideControllable(); }, 3));
    Press(&PlayerActionInput::secondAbilityButton);
    Run(0.5);
    EXPECT_EQ(mines.syncData.currentCount, mines.StackCount());
}

TEST_F(WeaponAbilitiesTest, WhoIsKnockedDownSteersNoDroneAnyMore) {
    const auto& ability = Equip<RemoteControllableAbility>(Data::AbilityId(37));
    PressFirst();
    ASSERT_TRUE(match.RunUntil([&] { return own->InsideControllable(); }, 3));
    // Half a second on the ground is enough to take the control away. When he stands again the
    // drone must not come back to him, and the ability has to be cooling down as after any other
    // use.
    own->fallLogic->Fall({}, 0.5f);
    Run(4);
    EXPECT_FALSE(own->fallLogic->IsFell());
    EXPECT_FALSE(own->CurrentControllable());
    EXPECT_TRUE(ability.syncData.useCooldown.hasCooldown);
}

TEST_F(WeaponAbilitiesTest, ADroneIsDisturbedAndShotDownByTheEnemysDefence) {
    Put(enemy, 24);
    enemy.input->ApplyInput({.direction = 270});
    Run(1);
    Spawn<MissileWeapon>(51, &enemy).Attack(&enemy, Vexnet::NetworkEnviroment::Now());
    Run(4);
    Equip<RemoteControllableAbility>(Data::AbilityId(37));
    Run(0.1);
    const auto pad = [&] {
        return own->GetTransform().InverseTransformPoint(Engine::Scenes::FindObject<EmptyWeapon>()->WorldPosition());
    };
    EXPECT_LT(pad().z, -0.1f) << "on his back";
    PressFirst();
    ASSERT_TRUE(match.RunUntil([&] { return own->InsideControllable(); }, 3));
    Run(0.4);
    EXPECT_GT(pad().z, 0.1f) << "in his hands";
    const DrivenObject& drone = *dynamic_cast<RemoteControllable&>(*own->InsideControllable()).DrivenObject();
    const float start = drone.WorldPosition().x;
    input.speed = 1;
    // Interference is the warning and has to come before the loss: the drone is still alive when
    // it begins and has flown more than 5, and it is shot down within the next 2 s.
    ASSERT_TRUE(match.RunUntil([&] { return drone.Interference() > 0.05f; }, 6));
    EXPECT_GT(drone.WorldPosition().x, start + 5);
    EXPECT_FALSE(drone.IsDead());
    EXPECT_TRUE(match.RunUntil([&] { return drone.IsDead(); }, 2));
    EXPECT_TRUE(match.RunUntil([&] { return !own->CurrentControllable(); }, 3));
    EXPECT_NEAR(own->WorldPosition().x, Lane(0).x, 0.5f) << "he never moved";
}

TEST_F(WeaponAbilitiesTest, ASmallCarDrivesOnAfterAFall) {
    Equip<RemoteControllableAbility>(Data::AbilityId(38));
    PressFirst();
    ASSERT_TRUE(match.RunUntil([&] { return own->InsideControllable(); }, 3));
    auto& car = *dynamic_cast<RemoteControllable&>(*own->InsideControllable()).DrivenObject();
    constexpr float height = 2;
    auto& roof = Engine::SceneObject::Create("Roof");
    // The box is 2 high and 4 long, so its top is at 2 and it reaches from 8 to 12 on the lane.
    roof.GetTransform().SetPosition(Lane(10) + Vector3(0, height / 2, 0));
    roof.AddComponent<Engine::BoxCollider>().SetSize({4, height, 4});
    // With 0 the car starts on the roof at 10, at height 2, and has to drive off the edge slowly.
    // With 1 it starts at 14 and height 3, clear of the roof, and simply falls.
    for (const float above : {0.0f, 1.0f}) { // it rolls down, or is dropped beside it
        input.speed = 0;
        car.GetTransform().SetPositionAndRotation(Lane(10 + 4 * above) + Vector3(0, height + above, 0),
                                                  Engine::Quaternion::Euler(0, 90, 0));
        Run(1);
        input.speed = 0.4f;
        // Below half the roof's height it can't be on top any more. It then gets two seconds to
        // come to rest, so the last measurement shows driving and not the remains of the fall.
        ASSERT_TRUE(match.RunUntil([&] { return car.WorldPosition().y < height / 2; }, 5));
        Run(2);
        const Vector3 place = car.WorldPosition();
        input.speed = 1;
        Run(1);
        EXPECT_GT(Vector3::Distance(car.WorldPosition(), place), 1) << above;
    }
}

// Off a jump pad, for one.
TEST_F(WeaponAbilitiesTest, ASmallCarThatFliesKnocksDownEnemiesInItsDriversName) {
    Equip<RemoteControllableAbility>(Data::AbilityId(38));
    PressFirst();
    ASSERT_TRUE(match.RunUntil([&] { return own->InsideControllable(); }, 3));
    auto& car = *dynamic_cast<RemoteControllable&>(*own->InsideControllable()).DrivenObject();
    // Throws the car at the victim without a jump pad: 1.2 above the ground, 3 before him, at 25
    // along the lane. It covers that in about 0.12 s, so half a second is plenty.
    const auto knocksDown = [&](Character& victim) {
        Put(victim, 8);
        car.GetTransform().SetPosition(Lane(5) + Vector3(0, 1.2f, 0));
        car.GetComponent<Engine::Rigidbody>()->velocity = {25, 0, 0};
        return match.RunUntil([&] { return victim.fallLogic->IsFell(); }, 0.5);
    };
    EXPECT_FALSE(knocksDown(*friends[0]));
    EXPECT_EQ(Lost(*friends[0]), 0);
    // The friend is moved to the side so that the second flight meets only the enemy.
    Put(*friends[0], 0, 10);
    EXPECT_TRUE(knocksDown(enemy));
    EXPECT_NEAR(enemy.WorldPosition().x, Lane(8).x, 1) << "he doesn't slide off upright";
    EXPECT_EQ(enemy.Health()->LastImpactDealer.character.Get(), own);
}

TEST_F(WeaponAbilitiesTest, ASmallCarIsShotByTheEnemysDefence) {
    Put(enemy, 14);
    enemy.input->ApplyInput({.direction = 270});
    Run(0.2);
    Spawn<MissileWeapon>(51, &enemy).Attack(&enemy, Vexnet::NetworkEnviroment::Now());
    Run(4);
    Equip<RemoteControllableAbility>(Data::AbilityId(38));
    Run(0.1);
    PressFirst();
    ASSERT_TRUE(match.RunUntil([&] { return own->InsideControllable(); }, 3));
    const DrivenObject& car = *dynamic_cast<RemoteControllable&>(*own->InsideControllable()).DrivenObject();
    input.speed = 1;
    // The car drives towards the defence the enemy set up from 14, and has to be destroyed within
    // 5 s. Unlike with the drone, no warning beforehand is asked for.
    EXPECT_TRUE(match.RunUntil([&] { return car.IsDead(); }, 5));
}
