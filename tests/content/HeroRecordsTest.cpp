/*
 * Checks heroes, their talents, hats, abilities and levels, from the JSON of one record up to a
 * character on a shooting range. Plain tests build a TestWorld and read the records they need; the
 * TalentsTest ones inherit a ready character, own, and some apply modificators to it in two
 * phases, OnStart and OnPostStart. What a record answers can depend on other collections or on the
 * account, so the order of reading, changing and asking matters.
 */
#include "abilities/concrete/SelfAbilities.h"
#include "account/Account.h"
#include "characters/AbilityLogic.h"
#include "characters/BattleLogic.h"
#include "characters/HealthLogic.h"
#include "characters/geometry/EllipticCone.h"
#include "characters/visual/HatGeometry.h"
#include "characters/visual/VisualLogic.h"
#include "config/ids/IdExtensions.h"
#include "content/ReadRecord.h"
#include "content/battle/LevelData.h"
#include "content/cosmetics/HatData.h"
#include "content/heroes/HeroData.h"
#include "content/heroes/TalentTreeData.h"
#include "core/text/TextsManager.h"
#include "engine/TestWorld.h"
#include "engine/scene/SceneObject.h"
#include "weapons/ShootingRange.h"
#include "weapons/settings/AbstractWeaponSettings.h"
#include "weapons/settings/AimWeaponSettings.h"

#include <gtest/gtest.h>

using namespace Game;
using Modifier = AbilityData::UpgradeModifier;

namespace {

TEST(HeroRecordsTest, ViewCountsTheSkinsThatThePlayerCanUse) {
    TestWorld world;
    // Of three skins two can be shown and one used. Two rows of upgrades mean two levels, so 20
    // shards are enough at level 1 and of no use at level 2.
    auto& hero = Read<HeroData>(R"({"id": 1, "skins": [1, 7, 8], "upgrades": [[0, 0, 0, 10], [0, 0, 0, 20]]})");
    Account& account = Account::Instance();
    account.GetHeroSkin(Data::HeroSkinId(7)).shards = 2;
    Account::Hero& owned = account.GetHero(Data::HeroId(1));
    owned.level = 1;
    owned.shards = 20;
    owned.wasSkinChanged = true;
    EXPECT_EQ(hero.ActualAccountData().readyToUseSkinsCount, 1);
    EXPECT_EQ(hero.ActualAccountData().suitableForDisplaySkinsCount, 2);
    // This is the third read in a row, so reading does not use the flag up; after account.Update()
    // it is gone, though the test never resets wasSkinChanged.
    EXPECT_TRUE(hero.ActualAccountData().wasSkinJustChanged);
    EXPECT_TRUE(hero.CanUpgradeOrUnlockHero());

    owned.level = 2; // the highest
    account.Update();
    EXPECT_FALSE(hero.CanUpgradeOrUnlockHero());
    EXPECT_FALSE(hero.ActualAccountData().wasSkinJustChanged) << "told once";
}

TEST(HeroRecordsTest, ShippedHeroesHaveNamesAndAbilities) {
    TestWorld world;
    TextsManager::SetLanguage(Meta::Language::English);
    const HeroData& sable = *HeroIdExtensions::GetData(Data::HeroId(6));
    EXPECT_EQ(sable.GetFullFormatedName(), "HERO <color=#FFC240FF>Sable</color>");
    EXPECT_EQ(sable.GetFormattedDescription(5, false), "Nobody has heard her reload.\nAbilities: 2, see Loadout");
    EXPECT_EQ(HeroesDataCollection::Instance().GetItem(Data::HeroSkinId(12)), &sable);
    const auto& abilities = AbilitiesDataCollection::Instance();
    EXPECT_EQ(abilities.GetLinkedUniqueHero(Data::AbilityId(4)), Data::HeroId(6));
    EXPECT_EQ(abilities.GetLinkedUniqueHero(Data::AbilityId(1)), Data::HeroId());
    EXPECT_TRUE(abilities.GetItem(Data::AbilityId(1))->BelongsToSameFamily(Data::AbilityId(2)));
    // An ability need not be of its own family, so this is no test for equality.
    EXPECT_FALSE(abilities.GetItem(Data::AbilityId(3))->BelongsToSameFamily(Data::AbilityId(3)));
}

TEST(HeroRecordsTest, TalentNodesComeFromTheirAncestors) {
    TestWorld world;
    // Each of 23 trees reuses its only node from the next; the last one reuses its own.
    auto& trees = TalentTreesDataCollection::Instance();
    trees.ClearCollection();
    for (int i = 1; i <= 23; ++i) {
        // min() makes tree 23 its own base: a loop that a lookup must get out of. The outer braces
        // of the JSON are added afterwards, since Format reads braces as places for its arguments.
        const std::string fields =
            Engine::Format(R"("id": {0}, "_baseTreeId": {1}, "_nodes": )", i, std::min(i + 1, 23));
        trees.elements.push_back(&Read<TalentTreeData>(("{" + fields + R"([{"_reuseNode": true}]})").c_str()));
    }
    const auto tree = [&](int id) {
        return trees.GetItem(Data::TalentTreeId(id));
    };
    // No tree owns a node yet, so following the bases ends in null, not in an endless loop.
    EXPECT_EQ(tree(1)->GetNode(0), nullptr);
    EXPECT_EQ(tree(23)->GetNode(0), nullptr);
    // Changes tree 22 in place, so the collection's pointer to it stays good. From tree 2 it is 20
    // steps away and is still found; from tree 1 it is 21 and the search has given up.
    ReadInto(*tree(22), R"({"_nodes": [{"_ownNode": {"_talents": [{}, {}]}}]})");
    EXPECT_EQ(tree(2)->GetNode(0), tree(22)->GetNode(0)) << "over 20 ancestors";
    EXPECT_EQ(tree(2)->TalentsCount(), 2);
    EXPECT_EQ(tree(1)->GetNode(0), nullptr) << "over one more";
    EXPECT_EQ(tree(22)->GetNode(1), nullptr);
    EXPECT_EQ(tree(22)->ExportData().ToText(),
              R"({"id":22,"talent_nodes":[{"rarity":"common","price":0,"required_hero_level":0,)"
              R"("talents":[{"modificators":[]},{"modificators":[]}]}]})");
    std::string message;
    EXPECT_FALSE(tree(1)->ValidateBaseTreeId(message));
}

struct TalentsTest : ShootingRange {};

TEST_F(TalentsTest, CharactersGetTheTalentsThatTheirPlayersPicked) {
    // One pick for each node, in the order of the nodes; further down -1 stands for none.
    own->battleLogic->spawnData.hero.talents = {1, 0, 3};
    const TalentTreeData& tree = *TalentTreeIdExtensions::GetData(Data::TalentTreeId(1));
    const auto has = [&](const char* visual) {
        return own->visual->FindBone(visual) != nullptr;
    };
    int freeNetworkId = 0;
    // The armband belongs to OnStart, so the other phase must leave the character without it; a
    // talent that answered to both would be applied twice.
    tree.ApplyModificators(*own, ModificatorApplicability::OnPostStart, freeNetworkId);
    EXPECT_FALSE(has("BlueArmband"));
    tree.ApplyModificators(*own, ModificatorApplicability::OnStart, freeNetworkId);
    EXPECT_TRUE(has("BlueArmband"));
    EXPECT_TRUE(has("Antenna"));
    EXPECT_FALSE(has("RedArmband"));
}

TEST_F(TalentsTest, WhatIsForGrenadesIsForEachOfThem) {
    // Finds the talent by its text key and returns at once, so it is applied once even if several
    // trees reuse the node that has it.
    const auto take = [&](ModificatorApplicability applicability) {
        for (const TalentTreeData* tree : TalentTreesDataCollection::Instance().GetItems())
            for (int node = 0; node < tree->NodesCount(); ++node)
                for (const TalentData& talent : tree->GetNode(node)->Talents())
                    if (talent.Name() == "talent_deep_pockets_name")
                        return talent.ApplyModificators(*own, applicability, nextId);
    };
    take(ModificatorApplicability::OnStart);
    constexpr int medkit = 3, mines = 26;
    for (const int id : {1, 2, 27, 29, 40, 7300, medkit, mines}) {
        SCOPED_TRACE(id);
        const auto carry = [&](CharacterLogic::AbilityLogic& slot) -> AbstractAbility& {
            slot.ReplaceAbility(AbstractAbility::Spawn(*own, {.id = Data::AbilityId(id)}, nextId));
            return *slot.Ability();
        };
        // Both slots are filled anew for each id and before OnPostStart, because that phase
        // changes the abilities carried at that moment.
        AbstractAbility &first = carry(*own->firstAbility), &second = carry(*own->secondAbility);
        take(ModificatorApplicability::OnPostStart);
        // The asset is the unchanged original to compare with. more is a bool used as a number: 1,
        // or 0 for the medkit and the mines.
        const AbstractAbility& usual = *AbilityIdExtensions::GetData(Data::AbilityId(id))->asset;
        const int more = id != medkit && id != mines;
        EXPECT_EQ(first.StackCount(), usual.StackCount() + more);
        EXPECT_EQ(second.StackCount(), usual.StackCount() + more);
        EXPECT_EQ(first.InitalStackCount(), usual.InitalStackCount() + more);
    }
}

TEST_F(TalentsTest, WhatHealsSoonerAddsUp) {
    const TalentTreeData& tree = *TalentTreeIdExtensions::GetData(Data::TalentTreeId(1));
    const auto delay = [&](const std::vector<int>& picks) {
        // Starts each call from 7 again, so that cuts from the call before do not pile up.
        own->healthRegeneration->_regenerationDelay = 7;
        own->battleLogic->spawnData.hero.talents = picks;
        int freeNetworkId = 0;
        tree.ApplyModificators(*own, ModificatorApplicability::OnStart, freeNetworkId);
        return own->healthRegeneration->_regenerationDelay;
    };
    // Picks in nodes 1, 4 and 8. Each line below leaves out one of them, the last by ending after
    // node 4: a list may be shorter than the tree, and the rest counts as not picked.
    const float all = delay({-1, 1, -1, -1, 1, -1, -1, -1, 1});
    EXPECT_LT(all, delay({-1, -1, -1, -1, 1, -1, -1, -1, 1}));
    EXPECT_LT(all, delay({-1, 1, -1, -1, -1, -1, -1, -1, 1}));
    EXPECT_LT(all, delay({-1, 1, -1, -1, 1}));
}

TEST_F(TalentsTest, SomeAreQuickerAndSeeMoreThanOthers) {
    const auto walk = [&] {
        // Only the second run is measured, so that starting from rest does not shorten the way.
        own->GetTransform().SetPosition(Lane(0));
        input.speed = 1;
        Run(1);
        const Engine::Vector3 from = own->WorldPosition();
        Run(1);
        return Engine::Vector3::Distance(from, own->WorldPosition());
    };
    const float usual = walk();
    own->modificators->basicSpeed = 1.1f; // by a talent or by loot
    EXPECT_NEAR(walk(), usual * 1.1f, 0.02f);

    AimWeaponSettings& sight = *own->weapon->PrimaryWeapon()->CharacterCrouchSettings()->aimSettings;
    const Engine::Transform& eyes = sight.viewCone->GetTransform();
    // Six units ahead, turned 30 degrees to the side: far enough out to be missed by the usual
    // cone and still met by the one widened by 1.15. A new shipped angle may need another point.
    const Engine::Vector3 aside = eyes.TransformPoint(Engine::Quaternion::Euler(0, 30, 0) * Engine::Vector3(0, 0, 6));
    EXPECT_FALSE(sight.viewCone->IsInside(aside));
    sight.MultViewConeHorizontalAngle(1.15f);
    EXPECT_TRUE(sight.viewCone->IsInside(aside));
}

TEST(HeroRecordsTest, HatsFitTheHeroOrTheHead) {
    TestWorld world;
    using HeadType = CharacterHeroSkinData::HeadType;
    // What fits more closely wins: the hero's own asset, then the one for the head, then the
    // default. Skin 7 is the first hero's, so TopHat beats Helmet although the head is Female.
    auto& hat = Read<HatData>(R"({"id": 3, "defaultAsset": "templates/hats/Cap",
        "headTypeAssets": [["Female", "templates/hats/Helmet"]], "heroSpecificAssets": [[1, "templates/hats/TopHat"]]})");
    const auto model = [&](HeadType head, int skin) {
        return hat.GetAsset(head, Data::HeroSkinId(skin))->GetSceneObject().name;
    };
    EXPECT_EQ(model(HeadType::Female, 7), "TopHat") << "a skin of the first hero";
    EXPECT_EQ(model(HeadType::Female, 2), "Helmet");
    EXPECT_EQ(model(HeadType::Male, 2), "Cap");
    std::string message;
    EXPECT_FALSE(hat.ValidateHatAssets(message));
    // The name asked for is built from the default asset and the head type: Cap and Female make
    // cap_female.
    EXPECT_EQ(message, "Hat 3() has invalid asset at Female: it should be named as \"cap_female\"");
    EXPECT_EQ(HatsDataCollection::Instance().ExportData().Size(), 3u) << "without the heroes' own";
}

TEST(HeroRecordsTest, EveryShippedUpgradeHasSomethingToImprove) {
    TestWorld world;
    // Looks at the last level of each upgrade, which must exist for back(). With true the string
    // is the ability's present value and a space, as in "30 ", so one starting with "0 " means
    // that there is nothing to improve.
    for (const AbilityData* ability : AbilitiesDataCollection::Instance().GetItems<AbilityData>())
        for (const AbilityData::Upgrade& upgrade : ability->upgrades)
            for (const auto& modifier : upgrade.levels.back().modificators)
                EXPECT_FALSE(modifier->GetAbsoluteString(*ability, "", true).starts_with("0 "))
                    << ability->asset->GetSceneObject().name << ", " << upgrade.name;
}

TEST(HeroRecordsTest, ModifiersMergeAndTellWhatTheyChange) {
    TestWorld world;
    Engine::SceneObject& object = Engine::SceneObject::Create("Ability");
    struct SlowAbility : RocketBuffAbility {
        SlowAbility() { _cooldown = 30; }
    };
    auto& ability = object.AddComponent<SlowAbility>();
    auto& record = Read<AbilityData>("{}");
    record.asset = &ability;

    // The ability has a cooldown of 30, so 0.8 makes it 24: -20% and (-6). For the stack cooldown
    // 10 * 0.25 is 2.5. Types without a value to show give an empty string.
    const struct {
        Modifier::Type type;
        int addInt;
        float mult;
        const char* change;
        const char* value;
    } cases[] = {
        {Modifier::Type::CooldownMult, 0, 0.8f, "-20%", "30 <color=#1>(-6)</color>"},
        {Modifier::Type::StackCooldownMult, 0, 1.25f, "+25%", "10 <color=#1>(+2.5)</color>"},
        {Modifier::Type::StackCapacityAdd, 2, 1, "+2", "1 <color=#1>(+2)</color>"},
        {Modifier::Type::WeaponDamageAdd, 2, 1, "-0%", ""},
        {Modifier::Type::MissileGasCloudVisualSet, 0, 1, "", ""},
    };
    for (const auto& [type, addInt, mult, change, value] : cases) {
        Modifier modifier(type);
        EXPECT_TRUE(modifier.IsEmpty());
        modifier.addInt = addInt;
        modifier.mult = mult;
        EXPECT_EQ(modifier.GetUpgradeString(record), change);
        EXPECT_EQ(modifier.GetAbsoluteString(record, "#1", false), value);
    }

    Modifier modifier(Modifier::Type::CooldownMult);
    modifier.mult = 0.8f;
    modifier.buffUpgradeString = "kept";
    modifier.buffUpgrades.push_back(std::make_unique<BuffUpgrade>());
    // buffUpgrades holds unique_ptrs, so the copy has to clone them; the 5 set below in the
    // original must not reach it.
    Modifier copy = modifier;
    modifier.mult = 0.9f;
    modifier.buffUpgrades[0]->value = 5;
    copy.Add(modifier);
    // Another type adds nothing: the product stays 0.8 * 0.9 = 0.72.
    copy.Add(Modifier(Modifier::Type::StackCapacityAdd));
    EXPECT_FLOAT_EQ(copy.mult, 0.72f);
    EXPECT_EQ(copy.buffUpgradeString, "kept");
    EXPECT_EQ(copy.buffUpgrades[0]->value, 0) << "has its own";
    EXPECT_EQ(copy.GetAbsoluteString(record, "", true), "30 ");
    // The change is in points of the whole: 0.8 * 0.5 is 0.4, which is 40 points below the 80%.
    EXPECT_EQ(Modifier::GetPercentString("#1", 0.8f, 0.5f, false), "80% <color=#1>(-40%)</color>");
}

TEST(HeroRecordsTest, AbilitiesAndLevelsExportAsTheServerReadsThem) {
    TestWorld world;
    EXPECT_EQ(Read<AbilityData>(R"({"id": 8, "equipmentType": "IsUniqueHeroAbility", "classType": 2,
                  "baseGearScore": 4, "upgradeGearScore": 5, "price": {"type": "Soft", "_value": 9},
                  "upgrades": [{"id": 3, "levels": [{"softPrice": 1, "hardPrice": 2, "minPlayerRating": 6}]}]})")
                  .ExportData()
                  .ToText(),
              R"({"id":8,"is_auxiliary":false,"name":"","ability_class":2,"damage_type":null,"base_gear_score":4,)"
              R"("upgrade_gear_score":5,"min_player_level":0,"min_player_rating":0,"is_hero_ability":true,)"
              R"("price":{"type":"soft","value":9},"upgrades":[{"id":3,"levels":[{"min_player_level":0,)"
              R"("min_player_rating":6,"prices":[{"type":"soft","value":1},{"type":"hard","value":2}]}]}]})");

    auto& level = Read<LevelData>(R"({"id": 9, "missionType": "PointControlScoring", "networkType": "Online"})");
    EXPECT_EQ(level.ExportData().ToText(),
              R"({"id":9,"mode":"point_control_scoring","custom_code":null,"min_player_rating":0,"frequency":1.0,)"
              R"("enabled_in_matchmaker":false,"ab_test":null})");
    // ab_test is null until the level is used in a test; then the names of test and group go out
    // as numbers.
    ReadInto(level, R"({"usedInABTest": true, "abTestId": "NewMapForNoobs", "abTestGroup": "B", "customCode": "x"})");
    EXPECT_EQ(level.ExportData()["ab_test"].ToText(), R"({"test_id":12,"group_id":1})");
    const auto onDeviceOnly = std::ranges::count(LevelsDataCollection::Instance().GetItems(),
                                                 LevelData::NetworkType::Offline, &LevelData::networkType);
    // If no level were Offline, the comparison of sizes below would prove nothing about leaving
    // them out.
    EXPECT_GT(onDeviceOnly, 0);
    EXPECT_EQ(LevelsDataCollection::Instance().ExportData().Size(),
              LevelsDataCollection::Instance().GetItems().size() - static_cast<std::size_t>(onDeviceOnly));
}

} // namespace
