/*
 * Puts the player of a small simulated match through buffs, medical kits, healing, dashes and the
 * exchange of ability state, and compares what he can do afterwards. A test defines a buff or
 * equips an ability, presses buttons or writes the state directly, lets simulated time pass and
 * then looks at speed, health, charges or position. The buff tests measure through Speed(), which
 * starts from 10, so their expectations are sums and products on 10. The steps of a test build on
 * one another: running times add up, and a buff or cooldown left over from one block is still
 * there in the next unless it has run out or been cleared.
 */
#include "abilities/AbilityRange.h"
#include "abilities/concrete/DashAbility.h"
#include "abilities/concrete/SelfAbilities.h"
#include "abilities/modificators/WeaponValueModificators.h"
#include "characters/BattleLogic.h"
#include "characters/ControllerLogic.h"
#include "characters/HeroLogic.h"
#include "characters/MovementLogic.h"
#include "characters/PhysicsBasedCharacterController.h"
#include "characters/controllable/PoseControllables.h"
#include "characters/input/PlayerActionInput.h"
#include "config/ids/IdExtensions.h"
#include "content/heroes/HeroData.h"
#include "engine/assets/Assets.h"
#include "engine/physics/Collider.h"

using namespace Game;
using testing::ElementsAre;
using Family = BuffData::Family;
using Upgrade = BuffUpgrade;

namespace {

// Adds nothing to the fixture, but gives these tests a suite name of their own.
struct AbilitiesTest : AbilityRange {};

} // namespace

TEST_F(AbilitiesTest, TheStrongestBuffOfAFamilyIsInForceAndFamiliesWorkTogether) {
    // Two buffs of one family with different lengths: the one of higher priority hides the other,
    // which keeps counting down meanwhile and takes over for the rest of its time.
    const auto slow = Define(R"({"family": "Slowdown", "duration": 1, "mult": 0.5, "priority": 2})");
    const auto weak = Define(R"({"family": "Slowdown", "duration": 3, "mult": 0.8, "priority": 1})");
    const auto fast = Define(R"({"family": "SpeedModifier", "duration": 2, "mult": 1.5, "add": 1})");
    EXPECT_EQ(Speed(), 10);
    for (const auto id : {slow, weak, fast})
        EXPECT_GT(Give(id), 0);
    // What is added comes before the factors: (10 + 1) * 0.5 * 1.5 = 8.25, without the 0.8 of the
    // hidden buff.
    EXPECT_NEAR(Speed(), (10 + 1) * 0.5 * 1.5, 0.001);
    Run(1.1);
    // After 1.1 s the slow buff of 1 s is over and the weak one counts: 11 * 0.8 * 1.5 = 13.2.
    EXPECT_NEAR(Speed(), (10 + 1) * 0.8 * 1.5, 0.001);
    Run(1);
    // After 2.1 s the fast buff has taken both its addition and its factor with it, which leaves
    // 10 * 0.8 = 8.
    EXPECT_NEAR(Speed(), 8, 0.001);
    Run(1);
    EXPECT_FALSE(buffs.HasBuff());

    const auto stop =
        Define(R"({"family": "Stun", "duration": 1, "modificationType": "Set", "set": 0, "priority": 5})");
    Give(stop);
    // Given after the stun, so that a later buff is seen not to lift a value that was set to 0.
    Give(fast);
    EXPECT_EQ(Speed(), 0);

    buffs.Clear();
    Give(Define(R"({"family": "Adrenaline", "duration": 2, "mult": 1.6})"));
    Give(Define(R"({"family": "Adrenaline", "duration": 2, "mult": 1.45, "priority": 1})"));
    // Priority decides, not the size of the effect: 1.45 with priority 1 beats 1.6 without one, so
    // 10 * 1.45.
    EXPECT_NEAR(Speed(), 14.5, 0.001);
}

TEST_F(AbilitiesTest, ABuffGivenAgainLastsLongerAndMayStack) {
    const auto plain = Define(R"({"family": "Adrenaline", "duration": 2, "mult": 1, "add": 2})");
    const auto stacking = Define(
        R"({"family": "SpeedModifier", "duration": 2, "mult": 1, "add": 2, "canStack": true, "maxStackCount": 2})");
    Give(plain);
    Run(1);
    Give(plain);
    // Still 10 + 2 and not 14: without canStack a second helping renews the time but adds no
    // value.
    EXPECT_EQ(Speed(), 12);
    Run(1.5);
    // 2.5 s after the first helping but 1.5 s after the second, so it is the renewed time that
    // keeps the buff alive. One second later that has passed, too.
    EXPECT_EQ(Speed(), 12);
    Run(1);
    EXPECT_EQ(Speed(), 10);

    // The first helping doesn't count as a stack: with maxStackCount 2 the value grows by 2 three
    // times, to 16, and the fourth helping changes nothing.
    for (const float expected : {12.0f, 14.0f, 16.0f, 16.0f}) {
        Give(stacking);
        EXPECT_EQ(Speed(), expected);
    }
}

TEST_F(AbilitiesTest, UpgradesChangeABuffForWhoeverTakesIt) {
    const auto id = Define(R"({"family": "Adrenaline", "duration": 2, "mult": 1.5, "add": 1})");
    Upgrade longer, twice, stronger;
    longer.type = Upgrade::Type::DurationAdditive;
    longer.value = 1;
    twice.type = Upgrade::Type::DurationMultiplier;
    twice.value = 2;
    stronger.type = Upgrade::Type::ValueMultiplier;
    stronger.value = 3;
    // The addition to the duration comes before its factor: (2 + 1) * 2 = 6, where the other order
    // would give 5.
    EXPECT_FLOAT_EQ(Give(id, {&longer, &twice, &stronger}), 6);
    // The value upgrade triples what the buff adds, 1 * 3, and leaves its factor of 1.5 alone: 13
    // * 1.5 = 19.5.
    EXPECT_NEAR(Speed(), (10 + 3) * 1.5, 0.001);
}

TEST_F(AbilitiesTest, PeriodsArePaidOutOnceWhoeverAsksAndHowever) {
    const auto bleeding = Define(R"({"family": "Bleeding", "type": "Health", "duration": 3, "period": 0.5,
        "modificationType": "PeriodicAbsoluteAdd", "periodicAbsoluteAdd": -20})");
    Give(bleeding, {}, enemies[0]);
    // Enough health that six periods of 20 can't kill him, which would end the buff early.
    own->Health()->SetMaxValue(1000);
    own->Health()->SetValue(1000, {});
    Run(1.6);
    // In 1.6 s the periods at 0.5, 1.0 and 1.5 s have been paid out, each exactly once. The
    // fixture has switched off his own regeneration, which would blur the number.
    EXPECT_EQ(own->Health()->GetValue(), 1000 - 3 * 20);
    Run(5);
    // A duration of 3 s holds six periods. The tolerance is one period, since the last one falls
    // together with the end of the buff.
    EXPECT_NEAR(own->Health()->GetValue(), 1000 - 6 * 20, 20);

    for (Character* dealer : {enemies[0], enemies[1]}) { // whoever keeps it up answers for it
        Give(bleeding, {}, dealer);
        // Two periods long, and shorter than the buff. So the second dealer renews a buff that the
        // first one started, and the next damage has to bear the new name.
        Run(1);
        EXPECT_EQ(own->Health()->LastImpactDealer.character.Get(), dealer);
    }
}

TEST_F(AbilitiesTest, SomeBuffsAreRefusedOrBecomeOthers) {
    const auto gas = Define(R"({"family": "Gas", "duration": 2, "mult": 0.5, "applyOnlyOnEnemies": true})");
    // A refused buff is reported as a duration of 0, an accepted one as more than 0.
    EXPECT_EQ(Give(gas, {}, friends[0]), 0);
    EXPECT_GT(Give(gas, {}, enemies[0]), 0);
    // The relation says: whoever has Gas and is given Radiation gets the buff with this id
    // instead. The text is put together here because the id is known only once the gas has been
    // defined.
    const std::string worse = R"({"family": "Radiation", "duration": 2, "mult": 1, "buffRelations":
        [{"family": "Gas", "action": "SetBuffId", "buffId": )" +
                              std::to_string(gas.Value()) + "}]}";
    const auto radiation = Define(worse.c_str());
    Give(radiation);
    EXPECT_FALSE(buffs.HasActiveBuff(Family::Radiation));
    // Longer than the 2 s of the gas, even if the refused radiation has just renewed it. Without
    // gas the relation no longer applies.
    Run(2.1);
    Give(radiation);
    EXPECT_TRUE(buffs.HasActiveBuff(Family::Radiation));
}

TEST_F(AbilitiesTest, AStunnedCharacterNeitherMovesNorShoots) {
    Put(*enemies[0], 6);
    Harden(*enemies[0]);
    const auto stun = Define(R"({"family": "Stun", "type": "Status", "duration": 1, "modificationType": "None",
        "restrictions": 15})");
    Give(stun);
    input.speed = 1;
    // Ammunition and place are noted once the stun is in force, so that a change in either one
    // means he acted in spite of it.
    const int ammo = own->weapon->PrimaryWeapon()->syncData.ammoAmount;
    const float place = own->WorldPosition().x;
    // Pressed during the stun, to show that the weapon isn't exchanged either.
    Press(&PlayerActionInput::switchWeapon);
    // Just short of the stun's 1 s. The run after it goes well past the end, to see that walking
    // and shooting come back by themselves.
    Run(0.9);
    EXPECT_NEAR(own->WorldPosition().x, place, 0.05f);
    EXPECT_EQ(own->weapon->PrimaryWeapon()->syncData.ammoAmount, ammo);
    EXPECT_TRUE(own->weapon->IsPrimaryWeaponActive());
    Run(1.5);
    EXPECT_GT(own->WorldPosition().x, place + 1);
    EXPECT_LT(own->weapon->PrimaryWeapon()->syncData.ammoAmount, ammo);
}

TEST_F(AbilitiesTest, ChargesComeBackOneByOne) {
    // Replaced by the kit a few lines below. The old object is only switched off then, which is
    // why this reference can still be asked.
    auto& ability = Equip<RocketBuffAbility>(Data::AbilityId(6));
    const int id = 2; // one more charge, as bought in the shop
    const AbilityData& data = *AbilityIdExtensions::GetData(Data::AbilityId(3));
    // Guards the premise: if the tables gave this upgrade another id, the kit would be ordered
    // without its second charge and the counts below would mislead.
    EXPECT_EQ(data.upgrades.at(1).id, id);
    auto& kit = Equip<MedPackAbility>(Data::AbilityId(3), {{.id = id, .level = 1}});
    EXPECT_FALSE(ability.IsActiveSelf());
    EXPECT_EQ(kit.AbilityCountMax(), 2);
    EXPECT_EQ(kit.AbilityCount(), 2);
    // Taking a charge away directly is enough to start the recharge, without healing anyone.
    kit.syncData.currentCount = 1;
    EXPECT_TRUE(match.RunUntil([&] { return kit.AbilityCount() == 2; }, 21));
    EXPECT_FALSE(kit.syncData.stackCooldown.hasCooldown);

    kit.syncData.currentCount = 1;
    Run(5);
    // Fills the kit while a recharge has been running for 5 s. That recharge must be forgotten:
    // had it gone on, 5 + 16 = 21 s would be enough to bring the next charge, as the first block
    // shows.
    kit.RefillStack(1); // found one
    kit.syncData.currentCount = 1;
    Run(16);
    EXPECT_EQ(kit.AbilityCount(), 1) << "the next one takes its whole time";

    // More than the maximum of 2. A refill may not cut the number down to that maximum.
    kit.syncData.currentCount = 4; // with those of the fallen
    kit.RefillStack(1);
    EXPECT_EQ(kit.AbilityCount(), 4) << "finding one takes none away";
}

TEST_F(AbilitiesTest, AHeroHasTheHealthThatTheLoadoutShows) {
    // The spawn data are changed in place, and OnStart has to follow, because it is what turns
    // hero and level into health.
    CharacterSpawnData::Hero& hero = own->battleLogic->spawnData.hero;
    for (const HeroData* data : HeroesDataCollection::Instance().GetPlayableOperators())
        for (int level = 1; level <= static_cast<int>(data->upgrades.size()); ++level) {
            hero.id = data->HeroId();
            // The battle counts levels in its own way, while DisplayedHealth takes the level of
            // the loadout. So this compares two separate ways to the same number.
            hero.level = CharacterSpawnData::LevelInBattle(level);
            own->GetComponent<CharacterLogic::HeroLogic>()->OnStart(nextId);
            EXPECT_EQ(own->Health()->GetMaxValue(), data->DisplayedHealth(level)) << data->name << level;
        }
}

// Whoever writes a talent needn't work out its table.
TEST_F(AbilitiesTest, AFormulaGivesTheValueOfEachLevel) {
    UpgradeableFloat value;
    const auto write = [&](const std::string& function) {
        Engine::ContentReader("record").ReadFields(
            Engine::Json::Parse(R"({"_calculator": {"levelsCount": 3, "function": {"class": )" + function + "}}}"),
            UpgradeableFloat::StaticType, &value);
    };
    // With _a at 0 the formula comes down to 0.5 * level + 1: 1.5 at level 1 and 2.5 at level 3.
    // Beyond levelsCount the last value stays, so level 9 gives 2.5 as well.
    write(R"("Game::UpgradeableFloatCalculator::PolynomialFunction", "_a": 0, "_c": 0.5, "_d": 1)");
    EXPECT_EQ(value.GetValue(1), 1.5f);
    EXPECT_EQ(value.GetValue(3), 2.5f);
    EXPECT_EQ(value.GetValue(9), 2.5f);
    write(R"("Game::UpgradeableFloatCalculator::PolynomialFunctionWithRoundToMultiple", "_mult": 0)");
    EXPECT_THAT(match.complaints, ElementsAre("_mult can't be 0"));
    // The complaint was wanted here. TearDown would fail the test if it were still in the list.
    match.complaints.clear();
}

TEST_F(AbilitiesTest, AMedKitHealsWhoeverSitsStillLongEnough) {
    auto& kit = Equip<MedPackAbility>(Data::AbilityId(3));
    Health& health = *own->Health();
    Press(&PlayerActionInput::firstAbilityButton);
    EXPECT_FALSE(kit.syncData.isActive) << "nothing to heal";

    const int whole = health.GetMaxValue();
    health.SetValue(whole / 5, {});
    Run(0.1);
    Press(&PlayerActionInput::firstAbilityButton);
    Run(0.1);
    // A second press while the kit is in use stops it: 2 s later there is neither healing nor a
    // missing charge.
    Press(&PlayerActionInput::firstAbilityButton); // breaks it off
    Run(2);
    EXPECT_EQ(health.GetValue(), whole / 5);
    EXPECT_EQ(kit.AbilityCount(), 1);

    Press(&PlayerActionInput::firstAbilityButton);
    // The kit heals only after a time of kneeling, and at 1.9 s that isn't over. Until then his
    // weapon is blocked.
    Run(1.9);
    EXPECT_EQ(health.GetValue(), whole / 5);
    EXPECT_FALSE(own->Animator()->GetBool(own->animatorLogic->canUseWeaponParam.Id()));
    Run(3.2);
    // He started at a fifth and ends at about four fifths, not in full health. Only now is the
    // charge gone.
    EXPECT_NEAR(health.GetValue(), whole * 0.8, whole * 0.02);
    EXPECT_EQ(kit.AbilityCount(), 0);
    EXPECT_TRUE(own->Animator()->GetBool(own->animatorLogic->canUseWeaponParam.Id()));
    EXPECT_FALSE(own->weapon->sync.isMainWeaponSpined) << "his gun stayed on his back";
}

TEST_F(AbilitiesTest, AMedKitIsNotWastedOnASecondBreath) {
    auto& kit = Equip<MedPackAbility>(Data::AbilityId(3));
    own->AddSecondBreathLogic(0.3f, 1, 0.05f, {});
    own->Health()->SetValue(own->Health()->GetMaxValue() / 5, {});
    Run(0.1);
    Press(&PlayerActionInput::firstAbilityButton);
    // Too short for the kit to have healed, so the deadly blow meets him in the middle of using
    // it.
    Run(1);
    own->Health()->SetValue(0, {enemies[0], DamageType::Pistol});
    Run(3);
    // An assertion, because the checks below say nothing unless the second breath has really
    // begun.
    ASSERT_TRUE(own->Health()->IsSecondBreathActive());
    EXPECT_TRUE(own->Animator()->GetBool(own->animatorLogic->canUseWeaponParam.Id())) << "he has broken it off";
    // Pressed again during the second breath, when the kit must not be started or used up.
    Press(&PlayerActionInput::firstAbilityButton);
    Run(3);
    EXPECT_EQ(kit.AbilityCount(), 1);
}

TEST_F(AbilitiesTest, SlowHealingTakesItsWholeTime) {
    Health& health = *own->Health();
    const int whole = health.GetMaxValue(), start = whole / 2, owed = whole / 20;
    health.SetValue(start, {});
    // Forced healing works although the fixture has disabled regeneration. With 1000 health it
    // owes 50 over 6 s: from 500 to about 525 after 3 s and to 550 at the end.
    own->healthRegeneration->StartForcedRegenerationForPercent(0.05f, 6);
    Run(3);
    EXPECT_NEAR(health.GetValue(), start + owed / 2, 2);
    Run(4);
    EXPECT_NEAR(health.GetValue(), start + owed, 1);

    own->healthRegeneration->StartForcedRegenerationForPercent(0.5f, 6);
    Run(0.1);
    health.SetValue(whole, {});
    // This step lets the healing see full health, which ends it. Otherwise it would go on as soon
    // as the health is lowered again.
    Run(0.1);
    health.SetValue(start, {});
    Run(1);
    EXPECT_EQ(health.GetValue(), start) << "what healed by itself needs no more";
}

TEST_F(AbilitiesTest, ANewLifeDoesNotRememberTheHealing) {
    auto& kit = Equip<MedPackAbility>(Data::AbilityId(3));
    own->Health()->SetValue(10, {});
    Run(0.1);
    Press(&PlayerActionInput::firstAbilityButton);
    EXPECT_TRUE(kit.syncData.isActive);
    Run(0.5); // until he kneels
    own->Health()->SetValue(0, {enemies[0], DamageType::Pistol});
    EXPECT_TRUE(match.RunUntil([&] { return !own->Health()->IsDead; }, 20));
    Run(0.5);
    EXPECT_GT(own->GetTransform().Find("Head")->Position().y, 1.6f) << "he stands";
    EXPECT_FALSE(kit.syncData.isActive);
    EXPECT_TRUE(own->Animator()->GetBool(own->animatorLogic->canUseWeaponParam.Id()));
    own->Health()->SetValue(10, {}); // nobody needs it in full health
    // A kit can be used only by someone who lacks health, hence the 10 points above.
    EXPECT_TRUE(kit.CanUse(*own));
}

// Killed first, then injured and cured.
TEST_F(AbilitiesTest, WhoFallsWhileHeUsesAnAbilityActsAsBeforeOnceUpAgain) {
    const auto* injured = Engine::Assets::LoadTemplate("templates/characters/Injured");
    constexpr int shield = 12, drone = 37, ball = 39, kit = 3;
    // Without injuries first: the injury logic is added to the character and not taken off again,
    // so the other order would leave nobody to be killed outright.
    for (const bool isInjured : {false, true})
        for (const int id : {shield, drone, ball, kit})
            for (const double moment : {0.1, 1.2}) {
                SCOPED_TRACE(testing::Message() << id << " after " << moment << (isInjured ? ", injured" : ""));
                if (isInjured)
                    own->AddInjureLogic(injured->GetComponent<InjuredCharacterControllable>(), nullptr);
                auto& ability = Equip<AbstractAbility>(Data::AbilityId(id));
                own->Health()->SetValue(10, {});
                Run(0.1);
                Press(&PlayerActionInput::firstAbilityButton);
                Run(moment);
                own->Health()->SetValue(0, {enemies[0], DamageType::Pistol});
                Run(2);
                // An injured character is put into a controllable of his own, a dead one isn't.
                EXPECT_EQ(own->InsideControllable() != nullptr, isInjured);
                if (isInjured) {
                    EXPECT_LT(own->GetTransform().Find("Head")->Position().y - own->WorldPosition().y, 1) << "he lies";
                    own->Health()->Cure();
                } else {
                    ASSERT_TRUE(match.RunUntil([&] { return !own->Health()->IsDead; }, 20));
                }
                // Time to stand up and to finish what is being put away, before everything is
                // compared with an untouched character.
                Run(3);
                EXPECT_EQ(own->CurrentControllable(), nullptr);
                EXPECT_FALSE(own->Animator()->GetBool(own->animatorLogic->isMountedParam.Id()));
                EXPECT_TRUE(own->Animator()->GetBool(own->animatorLogic->canUseWeaponParam.Id()));
                EXPECT_TRUE(own->weapon->IsPrimaryWeaponActive());
                EXPECT_FALSE(ability.IsActive());
                // Neither moment is late enough for the kit to have healed, so its charge must
                // still be there.
                if (id == kit)
                    EXPECT_EQ(ability.syncData.currentCount, 1) << "it was not used up";
            }
}

TEST_F(AbilitiesTest, ADashMovesQuicklyAndNoBulletHurtsMeanwhile) {
    ASSERT_NE(own->dash->Ability(), nullptr);
    own->weapon->SetCanUseWeapon(true);
    const float place = own->WorldPosition().x;
    Press(&PlayerActionInput::dashButton);
    Run(0.2);
    const ColliderMaterial& body = *own->controllerLogic->DamagerReceiverMaterial();
    EXPECT_FALSE(body.ReceiveBulletDamage());
    EXPECT_TRUE(own->dash->Ability()->DisableTarget());
    Run(0.3);
    EXPECT_TRUE(body.ReceiveBulletDamage());
    EXPECT_GT(own->WorldPosition().x, place + 2);
    const float end = own->WorldPosition().x;
    // Pressed right after the first dash, when only the cooldown can hold him back.
    Press(&PlayerActionInput::dashButton);
    Run(0.5);
    EXPECT_NEAR(own->WorldPosition().x, end, 0.2f) << "it has to rest first";

    // First he dies in the middle of a dash, then the second round shows that the new life can
    // dash again.
    for (const bool isDead : {true, false}) {
        ASSERT_TRUE(match.RunUntil([&] { return own->dash->Ability()->CanUse(*own); }, 20));
        Press(&PlayerActionInput::dashButton);
        Run(0.1);
        EXPECT_TRUE(own->PBController()->IsRotationDisabled()) << "he dashes for the first time in a life";
        if (isDead)
            own->Health()->SetValue(0, {enemies[0], DamageType::FragGrenade});
        // Returns at once in the round in which he lives.
        ASSERT_TRUE(match.RunUntil([&] { return !own->Health()->IsDead; }, 20));
        if (!isDead)
            continue;
        // Where he came back. What was left of the interrupted dash must not carry him away from
        // here.
        const Engine::Vector3 back = own->WorldPosition();
        Run(0.3);
        EXPECT_LT(Engine::Vector3::Distance(own->WorldPosition(), back), 0.1f) << "he dashes on";
    }
}

TEST_F(AbilitiesTest, ADashGoesWhereThePlayerWantsToGoAtThatMoment) {
    EquipDash<DashAbility>(Data::AbilityId(9400));
    input.speed = 1;
    Run(0.5);
    const float place = own->WorldPosition().x;
    input.speed = -1;
    // Long enough for the new input to arrive but not for him to turn round. A dash that followed
    // his velocity would still go forward.
    Run(0.03);
    Press(&PlayerActionInput::dashButton);
    Run(0.4);
    EXPECT_LT(own->WorldPosition().x, place - 1.5f);
}

TEST_F(AbilitiesTest, ARollEndsAtAWall) {
    constexpr float radius = 0.35f;
    auto& roll = EquipDash<DashAbility>(Data::AbilityId(9400));
    Engine::SceneObject& block = Engine::SceneObject::Create("Wall");
    block.AddComponent<Engine::BoxCollider>().SetSize({1, 5, 5});
    input.speed = 1;
    // Slightly different distances, so that the steps of the movement end at different places
    // before the wall.
    for (const float wall : {4.0f, 4.1f, 4.2f, 4.3f}) {
        ASSERT_TRUE(match.RunUntil([&] { return roll.CanUse(*own); }, 20));
        // The block is 1 deep and 5 high, so this puts its near face at the given distance and its
        // foot on the ground. For 4.0 its middle is at 4.5, and he may come to 4 - 0.35 = 3.65.
        block.GetTransform().SetPosition(Lane(wall + 0.5f) + Engine::Vector3(0, 2.5f, 0));
        Put(*own, 0);
        Run(0.3);
        Press(&PlayerActionInput::dashButton);
        float farthest = 0;
        const auto watch = [&] {
            // Recorded in each step, since the final position alone would hide that he went into
            // the wall and was pushed out again. Returning false keeps the run going for its whole
            // time.
            farthest = std::max(farthest, own->WorldPosition().x - Lane(0).x);
            return false;
        };
        match.RunUntil(watch, 0.6);
        EXPECT_NEAR(farthest, wall - radius, 0.2f) << "not his feet either";
    }
}

TEST_F(AbilitiesTest, OtherDevicesLearnOnlyWhatChanged) {
    auto& kit = Equip<MedPackAbility>(Data::AbilityId(3));
    auto& sync = *kit.GetComponent<SyncAbstractAbilityComponent>();
    // Two copies of the same state: what the other device knows, and what this one has last sent.
    AbstractAbility::SyncData known = kit.syncData, sent = known;
    kit.syncData.isActive = true;
    kit.syncData.waitCooldown.SetCooldown(2.5f);
    Vexnet::SyncChanges changes(false);
    // Compares the kit with what was sent, brings that copy up to date and notes which parts
    // differ. Two bits are set for the two fields changed above.
    sync.Capture(sent, changes);
    EXPECT_EQ(changes.Parts(), 0b1001u);

    Vexnet::BinaryStream stream(64);
    for (const bool isWriting : {true, false}) {
        // The mask names the parts to leave out, hence the complement. The first round writes the
        // sent state, the second reads the same bytes into the known one, after the stream has
        // been set back to its start.
        Vexnet::SyncWire wire(stream, isWriting, ~changes.Parts());
        sync.Fields(wire, isWriting ? sent : known);
        EXPECT_TRUE(wire.IsGood());
        stream.Reset();
    }
    EXPECT_TRUE(known.isActive);
    EXPECT_EQ(known.waitCooldown, kit.syncData.waitCooldown);
    Run(0.5);
    // The cooldown runs on at the receiver without further messages: 0.5 of 2.5 s is 0.2.
    EXPECT_NEAR(known.waitCooldown.Progress(), 0.2, 0.01);
}
