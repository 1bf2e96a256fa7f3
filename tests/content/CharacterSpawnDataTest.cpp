/*
 * Checks what a player or bot brings into a match: its short form in a bit stream, the gear score
 * of its weapons, and the mistakes that the content check finds in bots. The stream tests depend
 * on the configuration of the world, because the width of some fields comes from the record that
 * an id names.
 */
#include "content/loadout/CharacterSpawnData.h"
#include "bots/AIConfig.h"
#include "config/ids/IdExtensions.h"
#include "config/model/ContentCheck.h"
#include "content/ReadRecord.h"
#include "content/weapons/WeaponData.h"
#include "engine/TestWorld.h"

#include <gmock/gmock.h>

using namespace Game;

namespace {

TEST(CharacterSpawnDataTest, LoadoutTravelsInItsShortForm) {
    TestWorld world;
    CharacterSpawnData sent;
    sent.primaryWeapon = {{}, Data::WeaponId(1), 2, Data::WeaponSkinId(1), {}, {Data::ModuleId(1), Data::ModuleId(3)}};
    sent.secondaryWeapon.id = Data::WeaponId(205);
    sent.hero = {{}, Data::HeroId(1), 5, {1, 0}, Data::HeroSkinId(7), Data::HatId(1)};
    sent.firstAbility = {{}, Data::AbilityId(1), {{1, 3, Data::AbilityId(1)}, {2, 1, Data::AbilityId(1)}}};
    Vexnet::BinaryStream stream(128);
    ASSERT_TRUE(sent.Serialize(stream));
    // An id takes 16 bits, a level 6. The ability has three upgrades, so their count takes 3 bits.
    const unsigned weapons = (16 + 6 + 16 + 16 + 3 + 2 * 16) + (16 + 6 + 16 + 16 + 3);
    // The weapons take 89 and 57 bits, the hero 62 and the first ability 51. The last 16 are the
    // empty id of the second ability, after which nothing more is sent for it, so the sum is 275.
    EXPECT_EQ(stream.Offset(), weapons + (16 + 6 + 6 + 2 * 1 + 16 + 16) + (16 + 3 + 2 * 16) + 16);

    stream.Reset();
    CharacterSpawnData received;
    // An upgrade from before, to show that reading doesn't clear an ability that is missing in the
    // stream.
    received.secondAbility.upgrades = {{9, 9, {}}};
    received.Deserialize(stream);
    EXPECT_EQ(received.primaryWeapon, sent.primaryWeapon);
    EXPECT_EQ(received.hero, sent.hero);
    // Only the two numbers of an upgrade travel; its ability id arrives empty.
    EXPECT_EQ(received.firstAbility.upgrades,
              (std::vector<CharacterSpawnData::Ability::Upgrade>{{1, 3, {}}, {2, 1, {}}}));
    EXPECT_EQ(received.secondAbility.upgrades.size(), 1u) << "nothing is said about a missing ability";

    // An ability of another configuration: what follows can't be understood.
    sent.firstAbility.id = Data::AbilityId(99);
    stream.Reset();
    EXPECT_FALSE(sent.Serialize(stream));
}

TEST(CharacterSpawnDataTest, GearScoreIsThatOfTheLevelAndOfTheModules) {
    TestWorld world;
    CharacterSpawnData::Weapon weapon{{}, Data::WeaponId(1), 0, {}, {}, {}};
    // Level 0 counts like level 1, so both give 80.
    EXPECT_EQ(weapon.GetGearScore(), 80);
    weapon.level = 1;
    EXPECT_EQ(weapon.GetGearScore(), 80);
    weapon.level = 3;
    weapon.modulesIds = {Data::ModuleId(2), Data::ModuleId(5)};
    // The weapon gives 110 at level 3, and the two modules add 35 and 15.
    EXPECT_EQ(weapon.GetGearScore(), 110 + 35 + 15);
    EXPECT_EQ(weapon.ExportData().ToText(), R"({"id":1,"level":3,"skin_id":0,"collectible_id":0,"module_ids":[]})");
}

// Boxes of a battle royale compare them so.
TEST(CharacterSpawnDataTest, AWeaponWithoutLevelsIsAsGoodAsOthersAtTheirLast) {
    TestWorld world;
    for (const WeaponData* weapon : WeaponsDataCollection::Instance().GetItems(WeaponSlot::Any)) {
        CharacterSpawnData::Weapon found;
        found.id = weapon->WeaponId();
        // The number of upgrades is also the last level. A weapon without any stays at 0 and must
        // reach the same 140.
        found.level = static_cast<int>(weapon->upgrades.size());
        EXPECT_EQ(found.GetGearScore(), 140) << weapon->name;
    }
}

TEST(CharacterSpawnDataTest, MistakesInLoadoutsAreFoundWhereverTheyStand) {
    TestWorld world;
    auto& config = AIConfig::Instance();
    // What ships has no mistakes, so each message below comes from one of the changes that follow.
    EXPECT_THAT(Data::ContentCheck::Run(config), testing::IsEmpty());
    config.bots[0].hero.level = 6;
    config.bots[1].hero.skinId = Data::HeroSkinId(1);
    config.bots[2].primaryWeapon.id = {};
    config.bots[3].secondaryWeapon.level = 9;
    config.bots[4].ai = nullptr;
    // The copied bot is a valid one, so only the number is wrong: it rises from 8 to 9.
    config.bots.push_back(config.bots[5]);
    // Equal names count once, so these two lines give one name.
    config.botNames = "Amber\nAmber";
    EXPECT_THAT(Data::ContentCheck::Run(config),
                testing::ElementsAre("bots[0].hero: hero level (6) is higher than it max level (5)",
                                     "bots[1].hero: the hero can't wear the skin",
                                     "bots[2].primaryWeapon: a weapon is missing; the empty weapon stands for none",
                                     "bots[3].secondaryWeapon: Weapon level is higher than it upgrades level",
                                     "bots[4]: it has no ai, so it would only stand there",
                                     "9 bots are too many for an online match, which has numbers for 8",
                                     "1 names that fit are too few for a match of 15"));
}

} // namespace
