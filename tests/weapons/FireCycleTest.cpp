/*
 * Checks the timing and strength of weapons: rate of fire, bursts, clips, reloading, and whether
 * spawned weapons match the numbers shown in the loadout, with and without talents. Most tests
 * spawn a weapon, override fields with Set or put modificators on the character first, and then
 * ask the weapon or fire it. Time is counted in steps of the match, which StepsOfShots turns into
 * a list of shots. Character modificators are counted at the spawn, so they have to be in the list
 * before Spawn is called.
 */
#include "abilities/modificators/WeaponSettingsModificators.h"
#include "content/ReadRecord.h"
#include "content/heroes/TalentTreeData.h"
#include "content/weapons/ModuleData.h"
#include "weapons/ShootingRange.h"
#include "weapons/WeaponTriggers.h"
#include "weapons/special/LaserWeapon.h"

using namespace Game;
using testing::ElementsAre;

namespace {

// Seconds that one match.Step() takes; the tests turn step counts into times with it, so it must
// agree with the match.
constexpr float step = 0.015f;

// Shots are recorded as step indices. The trigger is tried before the step is made, so a weapon
// that is ready fires at index 0.
struct FireCycleTest : ShootingRange {
    // Pulls the trigger in every step.
    std::vector<int> StepsOfShots(AbstractWeapon& weapon, int steps) {
        std::vector<int> shots;
        for (int i = 0; i < steps; ++i) {
            if (weapon.CanAttack(nullptr)) {
                weapon.Attack(nullptr, Vexnet::NetworkEnviroment::Now());
                shots.push_back(i);
            }
            match.Step();
        }
        return shots;
    }
};

// At 10 shots a second a shot is due every 0.1, which is 6.67 steps. Over 400 steps, or 6 seconds,
// 60 shots are due. Rounding each wait up to 7 steps would give 58, outside the tolerance of 1.5,
// so the weapon has to carry the remainder over.
TEST_F(FireCycleTest, ShotsKeepTheRateAlthoughStepsDontFitIt) {
    AbstractWeapon& weapon = Spawn(1);
    Set(weapon, R"({"_fireRate": 10, "_clipCapacity": 100})");
    // One short of a full clip, because a full clip makes the shot wait for a whole step, as the
    // endless one below shows.
    weapon.syncData.ammoAmount = 99;
    EXPECT_NEAR(static_cast<double>(StepsOfShots(weapon, 400).size()), 400 * step * 10, 1.5);
    EXPECT_NEAR(weapon.syncData.ammoAmount, 99 - 60, 1.5);

    // An endless clip always counts as full: every shot waits for a whole step.
    AbstractWeapon& endless = Spawn(1);
    Set(endless, R"({"_fireRate": 10, "_clipCapacity": -1})");
    endless.ResetAmmo(nullptr);
    // Here the 6.67 steps are rounded up to 7 each time.
    EXPECT_THAT(StepsOfShots(endless, 20), ElementsAre(0, 7, 14));
    EXPECT_EQ(endless.syncData.ammoAmount, -1);
}

// The cooldown is 0.03, or 2 steps, so a burst of three spans about 4. The pause of 0.3 is 20
// steps more, which makes 22 between the third and the fourth shot. The clip of 5 ends in the
// middle of the second burst, and the remaining steps bring no shot.
TEST_F(FireCycleTest, BurstsPauseAndAnEmptyClipIsSilent) {
    AbstractWeapon& weapon = Spawn(1);
    Set(weapon, R"({"_fireRate": 33.3333, "_fireRoundCount": 3, "_fireRoundInterval": 0.3, "_clipCapacity": 5})");
    weapon.ResetAmmo(nullptr);
    const std::vector<int> shots = StepsOfShots(weapon, 100);
    ASSERT_EQ(shots.size(), 5u);
    EXPECT_LE(shots[2] - shots[0], 5);
    EXPECT_NEAR(shots[3] - shots[2], 22, 1);
    EXPECT_EQ(weapon.syncData.ammoAmount, 0);
    weapon.ResetAmmo(nullptr);
    EXPECT_TRUE(weapon.CanAttack(nullptr));
}

TEST_F(FireCycleTest, WhatWasFiredWhileTheGameStoodStillIsNotHeardAllAtOnce) {
    AbstractWeapon& weapon = Spawn(1);
    const auto isHeardAfter = [&](int milliseconds) {
        // Reset first, so that a shot heard in an earlier call does not count for this one.
        weapon.LastShotTiming = {};
        TriggerWeaponShotComponent::TriggerMessage shot;
        shot.time = Vexnet::NetworkEnviroment::Now().InMilliseconds() - milliseconds;
        weapon.GetComponent<TriggerWeaponShotComponent>()->OnTrigger.Raise(shot);
        // A shot that is heard sets LastShotTiming; one that is too old leaves the reset value.
        return weapon.LastShotTiming != GameTime();
    };
    EXPECT_TRUE(isHeardAfter(300));
    EXPECT_FALSE(isHeardAfter(1000));
}

// With 20 of 30 left, a third is missing. The plain reload takes 3 * 0.5 / 3 = 0.5 and the manual
// one 6 * 0.5 / 3 = 1. The first argument chooses the manual time; the second asks for the time of
// a whole clip, whatever is left: 3 * 0.5 = 1.5.
TEST_F(FireCycleTest, ReloadTimeGoesByWhatIsMissing) {
    AbstractWeapon& weapon = Spawn(1);
    Set(weapon,
        R"({"_reloadTime": 3, "_manualReloadTime": 6, "_clipCapacity": 30, "_isReloadDependsOnLeftCage": true})");
    weapon.syncData.ammoAmount = 20;
    weapon.Modificators().values.ReloadTimeMult = 0.5f;
    EXPECT_FLOAT_EQ(weapon.GetActualReloadTime(false, false), 0.5f);
    EXPECT_FLOAT_EQ(weapon.GetActualReloadTime(false, true), 1.5f);
    EXPECT_FLOAT_EQ(weapon.GetActualReloadTime(true, false), 1);
}

TEST_F(FireCycleTest, GunsDoWhatTheLoadoutSays) {
    for (const auto weapons = WeaponsDataCollection::Instance().GetItems(); const WeaponData* data : weapons) {
        if (data->numericalProperties.empty())
            continue;
        SCOPED_TRACE(data->firstName);
        AbstractWeapon& weapon = Spawn<AbstractWeapon>(data->id);
        const auto* gun = dynamic_cast<const ProjectileWeapon*>(&weapon);
        for (const WeaponData::NumericalProperty& said : data->numericalProperties) {
            if (said.name == "weapon_ammo") {
                EXPECT_EQ(weapon.ClipCapacity(), said.valueMin);
            } else if (said.name == "weapon_range" && gun) {
                EXPECT_EQ(gun->CharacterCrouchSettings()->aimSettings->viewCone->Height(), said.valueMin);
            } else if (said.name == "weapon_reload_time") {
                EXPECT_FLOAT_EQ(weapon.GetActualReloadTime(false, true), said.valueMin);
                EXPECT_FLOAT_EQ(weapon.GetActualReloadTime(true, true), said.valueMin);
            } else if (said.name == "weapon_fire_rate") {
                // Far more than is needed, so that no reload interrupts the 800 steps.
                weapon.syncData.ammoAmount = 1000;
                const std::vector<int> shots = StepsOfShots(weapon, 800);
                // Measured from the first shot to the last, which holds one interval fewer than
                // there are shots. The loadout states the rate per minute, hence the 60 below.
                const float seconds = static_cast<float>(shots.back() - shots.front()) * step;
                EXPECT_NEAR(60 * static_cast<float>(shots.size() - 1) / seconds / said.valueMin, 1, 0.03);
            }
        }
    }
}

TEST_F(FireCycleTest, TheLoadoutCountsWhatTalentsAdd) {
    const auto& affections = ModulesConfig::Instance().WeaponModuleModificatorAffections();
    for (const TalentTreeData* tree : TalentTreesDataCollection::Instance().GetItems())
        for (int node = 0; node < tree->NodesCount(); ++node)
            for (const TalentData& talent : tree->GetNode(node)->Talents()) {
                // Otherwise the talents tried before would add to this one.
                own->modificators->weaponModificators.clear();
                talent.ApplyModificators(*own, ModificatorApplicability::OnStart, nextId);
                for (const WeaponData* data : WeaponsDataCollection::Instance().GetEquippableWeapons()) {
                    AbstractWeapon& weapon = Spawn<AbstractWeapon>(data->id, own);
                    for (const auto& [name, value, most, canChange] : data->numericalProperties) {
                        // A property that no modificator affects is expected to keep its plain
                        // value.
                        const auto affecting = affections.find(name);
                        const float said = affecting == affections.end()
                                               ? value
                                               : WeaponData::GetModifiedPropertyValue(talent.Modificators(),
                                                                                      affecting->second, value, 1);
                        const float range = weapon.Modificators().FireRangeMult(own);
                        // The throw range has to come before the test for "_range", which its name
                        // would pass too. It grows with the square of the multiplier, since a
                        // throw goes as far as the square of its speed. Names without a measure
                        // here take the expected value itself.
                        const float is = name == "weapon_ammo"          ? static_cast<float>(weapon.ClipCapacity())
                                         : name == "weapon_reload_time" ? weapon.GetActualReloadTime(false, true)
                                         : name == "weapon_throw_range" ? value * range * range // it is thrown harder
                                         : name.ends_with("_range")     ? value * range
                                                                        : said;
                        // A clip holds whole rounds while the computed number may have a fraction,
                        // so ammunition may differ by almost one.
                        EXPECT_NEAR(is, said, name == "weapon_ammo" ? 0.99f : 0.01f)
                            << name << " of " << data->firstName << " with " << talent.Name();
                    }
                }
            }
}

// Also for those that have the same settings in all stances.
TEST_F(FireCycleTest, WhatMakesQuickerDoesSoAlikeWithEachWeapon) {
    const auto& quicker =
        Read<WeaponMovementSpeedModificator>(R"({"_stanceMask": 7, "_movementMask": 7, "_mult": 1.05})");
    for (const WeaponData* data : WeaponsDataCollection::Instance().GetEquippableWeapons()) {
        own->modificators->weaponModificators.clear();
        // The usual speed comes from a weapon spawned while the list is empty, and the quicker one
        // from a second spawn, since the modificator is taken in at the spawn.
        const float usual = Spawn<AbstractWeapon>(data->id, own).CharacterRunSettings()->RunSpeedMult();
        own->modificators->weaponModificators = {&quicker};
        EXPECT_FLOAT_EQ(Spawn<AbstractWeapon>(data->id, own).CharacterRunSettings()->RunSpeedMult(), usual * 1.05f)
            << data->firstName;
    }
    own->modificators->weaponModificators.clear();
}

TEST_F(FireCycleTest, AShotTakesThePowerThatTheLoadoutSays) {
    Character& enemy = *enemies[0];
    Put(enemy, 3);
    own->weapon->SetCanUseWeapon(true);
    Run(0.2);
    for (const auto weapons = WeaponsDataCollection::Instance().GetItems(); const WeaponData* data : weapons) {
        // Data without upgrades gives null here and is skipped, so upgrades[0] below exists.
        auto* gun = data->numericalProperties.empty() || data->upgrades.empty()
                        ? nullptr
                        : dynamic_cast<ProjectileWeapon*>(&Spawn<AbstractWeapon>(data->id, own));
        if (!gun || dynamic_cast<LaserWeapon*>(gun)) // which tells what it takes in a second
            continue;
        SCOPED_TRACE(data->firstName);
        // Refilled for each weapon, so the loss is that of a single shot and the enemy does not
        // die on the way.
        enemy.Health()->ForceSetValue(enemy.Health()->GetMaxValue(), {});
        // Fires from the character's eyes at the enemy's aim target, so the shot does not depend
        // on how the weapon is held.
        gun->GetTransform().SetPosition(own->aim->PointOfView()->Position());
        gun->Aim(enemy.BattleEntity()->GetAimTarget(0)->Position());
        gun->Attack(own, Vexnet::NetworkEnviroment::Now());
        EXPECT_NEAR(Lost(enemy), data->upgrades[0].powerModifier, 10);
    }
}

// Sets the clip multiplier but adds to the other two values, so applying it twice without a reset
// would show: the rate would be multiplied by 4 and the clip would get 4 extra rounds.
struct BiggerClip : AbstractWeaponModificator {
    void ModifyInternal(AbstractWeapon& weapon, Character*) const override {
        weapon.Modificators().values.ClipCapacityMult = PercentMultiplier::FromHundreds(150);
        weapon.Modificators().values.ClipCapacityAdd += 2;
        weapon.Modificators().values.FireRateMult *= 2;
    }
};

TEST_F(FireCycleTest, ModificatorsOfTheCharacterCountFromTheSpawnOn) {
    const BiggerClip modificator;
    own->modificators->weaponModificators = {&modificator};
    AbstractWeapon& weapon = Spawn(1, own);
    // A clip of 30 becomes 30 * 1.5 + 2 = 47, and the weapon is spawned with the larger clip
    // already full.
    EXPECT_EQ(weapon.ClipCapacity(), 47);
    EXPECT_EQ(weapon.syncData.ammoAmount, 47);
    // Without a character the doubled rate is not counted, which gives the plain cooldown to
    // compare with.
    EXPECT_FLOAT_EQ(weapon.GetFireCooldown(own), weapon.GetFireCooldown(nullptr) / 2);

    // Picked up again, everything is counted anew, not on top.
    weapon.ApplyModificatorsOnLoot(own->modificators);
    EXPECT_FLOAT_EQ(weapon.Modificators().values.FireRateMult, 2);
    EXPECT_EQ(weapon.ClipCapacity(), 47);
    // The list holds a bare pointer to the local modificator, which is gone before the character
    // is.
    own->modificators->weaponModificators.clear();
}

TEST_F(FireCycleTest, BulletsPassFriendsAndShareTheDamage) {
    ProjectileWeapon& weapon = Spawn(3, own); // a shotgun
    // Equal bounds fix the number of bullets at 3, and the narrow cone below keeps them all on the
    // target.
    Set(weapon, R"({"_minBulletsPerShotCount": 3, "_maxBulletsPerShotCount": 3})");
    Set(weapon, R"({"_damageSettings": {"defaultDamage": {"value": 100}}})");
    weapon.FireCone()->SetHorizontalAngle(0.5f);
    weapon.FireCone()->SetVerticalAngle(0.5f);
    Put(*friends[0], 3);
    Put(*enemies[0], 5);
    Put(*enemies[1], 7); // in the other's cover
    own->weapon->SetCanUseWeapon(true);
    Run(0.1);
    std::vector<int> hits;
    // Listens to all three, but only the first enemy may change: bullets pass the friend at 3,
    // stop in the enemy at 5 and do not reach the one at 7.
    for (Character* character : {friends[0], enemies[0], enemies[1]})
        character->Health()->onValueChanged.Add([&hits, character, this](const Health::ChangeInfo& change) {
            EXPECT_EQ(character, enemies[0]);
            hits.push_back(change.delta);
        });
    weapon.GetTransform().SetPosition(own->aim->PointOfView()->Position());
    weapon.Aim(enemies[0]->BattleEntity()->GetAimTarget(0)->Position());
    weapon.Attack(own, Vexnet::NetworkEnviroment::Now());
    // The damage of 100 is shared by three bullets, 33 each in whole numbers. The hits arrive
    // within Attack, so no step is needed before this.
    EXPECT_THAT(hits, ElementsAre(33, 33, 33));
}

} // namespace
