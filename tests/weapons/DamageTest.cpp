/*
 * Tests how much damage is dealt and who is answerable for it. Damage kinds are sorted into number
 * bands, amounts depend on distance, protection, target and upgrade level, and a loose body
 * remembers for five seconds who last moved it. Tests with characters run on a shooting range
 * against the first enemy. Those on a lone body use a bare world and call its hold and trigger
 * methods directly, since the order of those calls decides the result.
 */
#include "content/weapons/WeaponData.h"
#include "engine/TestWorld.h"
#include "engine/physics/Collider.h"
#include "weapons/ShootingRange.h"
#include "weapons/damage/DamageSettings.h"
#include "weapons/damage/RigidbodyMaterial.h"

using namespace Game;

TEST(DamageType, BandsExcludeTheirMarks) {
    using Is = bool (*)(DamageType);
    struct Case {
        Is is;
        std::vector<int> yes, no;
    };
    // A band runs between marks that do not belong to it: 10 and 40 are no weapons, 11 and 39 are.
    // 45 is left out although it lies inside the explosive band from 41 to 59.
    const Case cases[] = {{DamageTypeExtensions::IsWeapon, {11, 39}, {10, 40}},
                          {DamageTypeExtensions::IsPrimaryWeapon, {16, 30}, {15, 31}},
                          {DamageTypeExtensions::IsSecondaryWeapon, {11, 14}, {10, 15}},
                          {DamageTypeExtensions::IsExplosive, {41, 44, 46, 59}, {40, 45, 60}}};
    for (const Case& expected : cases) {
        for (const int type : expected.yes)
            EXPECT_TRUE(expected.is(static_cast<DamageType>(type))) << type;
        for (const int type : expected.no)
            EXPECT_FALSE(expected.is(static_cast<DamageType>(type))) << type;
    }
}

namespace {

struct DamageTest : ShootingRange {
    DamageTest() : target(*enemies[0]), material(*target.GetComponent<ColliderMaterial>()) {
        Put(target, 8);
        Run(0.1);
    }
    // What it took.
    template <class Call>
    int Loss(Call call) {
        const int before = target.Health()->GetValue();
        call();
        return before - target.Health()->GetValue();
    }

    // Declared before material, which is found through target while the fixture is being built.
    Character& target;
    ColliderMaterial& material;
};

TEST_F(DamageTest, ExplosionHurtsOnceByDistanceAndProtection) {
    const Engine::Vector3 centre = target.Health()->WorldPosition();
    const ImpactDealer dealer{own, DamageType::FragGrenade};
    // Carries who was already hit from one call to the next, so a second blast with it takes
    // nothing. A fresh value stands for a new explosion.
    ExplosionUsed used;
    const auto explode = [&](float aside, bool byDistance) {
        return Loss([&] {
            material.HandleExplosionDamage(centre + Engine::Vector3(0, 0, aside), 60, byDistance, 4, used, dealer);
        });
    };
    EXPECT_EQ(explode(0, false), 60);
    EXPECT_EQ(explode(0, false), 0);
    used = {};
    // Three units off, the blast must still hurt but take less than 45 of the 60; how it fades is
    // left open.
    const int far = explode(3, true);
    EXPECT_GT(far, 0);
    EXPECT_LT(far, 45);

    target.modificators->explosionIncomingDamageMult = 0.5f;
    target.modificators->incomingDamageMults[DamageType::FragGrenade] = 0.5f;
    used = {};
    // Both protections apply: 60 * 0.5 * 0.5 = 15.
    EXPECT_EQ(explode(0, false), 15);
    EXPECT_EQ(target.Health()->LastImpactDealer.character, own);
}

TEST_F(DamageTest, AmountGoesByTheKindOfTarget) {
    DamageSettings settings;
    settings.defaultDamage = {25, false};
    // With true the value is a percentage of the target's maximum health: 25 % of 1000 is 250.
    settings.zombieDamage = {25, true};
    EXPECT_EQ(settings.GetDamage(*target.Health()), 25);
    Set(*target.Health(), R"({"_type": "Zombie"})");
    target.Health()->SetMaxValue(1000);
    EXPECT_EQ(settings.GetDamage(*target.Health()), 250);
}

TEST(DamageSettings, LevelsAddUp) {
    TestWorld world;
    WeaponData& data = Engine::ConfigAsset::Create<WeaponData>();
    for (const int power : {10, 5, 5})
        data.upgrades.emplace_back().powerModifier = power;
    // Level n adds up the first n + 1 modifiers, 10 + 5 at level 1, and levels past the last stop
    // at 20. Zombie damage grows in the same ratio, at level 1 to 20 * 15 / 10 = 30.
    const std::pair<int, int> cases[] = {{0, 10}, {1, 15}, {2, 20}, {5, 20}};
    for (const auto& [level, damage] : cases) {
        DamageSettings settings{.zombieDamage = {20, false}};
        settings.ApplyUpgrades(data, level, false);
        EXPECT_EQ(settings.defaultDamage.value, damage) << level;
        EXPECT_EQ(settings.zombieDamage.value, 2 * damage) << level;
    }
}

struct BodyTest : testing::Test {
    Engine::Collider& Area(float drag) {
        Engine::SceneObject& object = Engine::SceneObject::Create("Area");
        object.AddComponent<DragArea>().targetDrag = drag;
        return object.AddComponent<Engine::BoxCollider>();
    }

    TestWorld world;
    Engine::SceneObject& object = Engine::SceneObject::Create("Barrel");
    Engine::Rigidbody& body = object.AddComponent<Engine::Rigidbody>();
};

TEST_F(BodyTest, WhoMovedItIsAnswerableForAWhile) {
    auto& material = object.AddComponent<RigidbodyMaterial>();
    world.Step();
    EXPECT_FALSE(material.GetImpactDealer());
    material.SetImpactDealer(ImpactDealer{nullptr, DamageType::AssaultRifle});
    // Five seconds are bracketed: still known after 4.9, forgotten after 5.1.
    world.Run(4.9);
    ASSERT_TRUE(material.GetImpactDealer());
    EXPECT_EQ(material.GetImpactDealer()->damageType, DamageType::Physics); // a barrel is no rifle
    world.Run(0.2);
    EXPECT_FALSE(material.GetImpactDealer());

    // While it is held, neither another dealer nor time counts: the tank's extra type is not taken
    // over, and ten seconds change nothing. The five seconds start with LetGo.
    material.Hold({nullptr, DamageType::Vehicle});
    material.SetImpactDealer(ImpactDealer{nullptr, DamageType::Tank, DamageType::Tank});
    world.Run(10);
    EXPECT_EQ(material.GetImpactDealer()->extraDamageType, DamageType::None);
    material.LetGo(nullptr);
    world.Run(4.9);
    EXPECT_TRUE(material.GetImpactDealer());
    world.Run(0.2);
    EXPECT_FALSE(material.GetImpactDealer());
}

TEST_F(DamageTest, TheLastOfSeveralWhoHoldItIsAnswerable) {
    auto& material = Engine::SceneObject::Create("Barrel").AddComponent<RigidbodyMaterial>();
    const auto dealer = [&] {
        return material.GetImpactDealer() ? material.GetImpactDealer()->character.Get() : nullptr;
    };
    Character *first = own, *second = enemies[0];
    material.Hold({first, DamageType::Physics});
    material.Hold({second, DamageType::Physics});
    material.LetGo(first); // he died
    EXPECT_EQ(dealer(), second);
    material.Hold({first, DamageType::Physics});
    // Letting go as the latest holder keeps him answerable for five seconds: first at 4 s, then
    // second, who still holds it, at 5.2 s. In the earlier LetGo second had taken hold after him,
    // so it passed to second at once.
    material.LetGo(first); // he threw it
    Run(4);
    EXPECT_EQ(dealer(), first);
    Run(1.2);
    EXPECT_EQ(dealer(), second);
}

TEST_F(BodyTest, LeavingOneOfTwoDragAreasKeepsTheOther) {
    // The body's own drag, which must return when the last area is left. Leaving water falls back
    // to mud's 3, as that area has not been left yet.
    body.drag = 0.5f;
    auto& material = object.AddComponent<RigidbodyMaterial>();
    Engine::Collider& mud = Area(3);
    Engine::Collider& water = Area(7);
    material.OnTriggerEnterEvent(mud);
    material.OnTriggerEnterEvent(water);
    EXPECT_EQ(body.drag, 7);
    material.OnTriggerExitEvent(water);
    EXPECT_EQ(body.drag, 3);
    material.OnTriggerExitEvent(mud);
    EXPECT_EQ(body.drag, 0.5f);
}

} // namespace
