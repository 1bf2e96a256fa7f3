/*
 * Checks weapon and module records together with the account and the configuration that they
 * depend on: faults in templates, unlocking, power, module slots, coloured names and the JSON
 * export. Most tests change shared state in place, such as the Account, ModulesConfig or a loaded
 * record, and then ask a record for a value derived from it, so the order of the steps matters.
 * Own sets which weapons the account has, Weapon fetches a loaded record, and Read makes a
 * separate one from JSON.
 */
#include "abilities/modificators/AbstractModificator.h"
#include "account/Account.h"
#include "battle_net/sync/NetworkIdentity.h"
#include "config/ids/IdExtensions.h"
#include "config/model/ContentCheck.h"
#include "config/patch/DataUpdateManager.h"
#include "content/ReadRecord.h"
#include "content/weapons/CollectibleWeaponData.h"
#include "content/weapons/ModuleData.h"
#include "content/weapons/WeaponData.h"
#include "content/weapons/WeaponLooks.h"
#include "core/text/TextsManager.h"
#include "engine/TestWorld.h"
#include "engine/json/FieldsJson.h"
#include "meta/messages/AccountSnapshot.h"
#include "progression/RatingProgressionConfig.h"
#include "weapons/missiles/AbstractMissile.h"
#include "weapons/missiles/MissileWeapon.h"

#include <gtest/gtest.h>

using namespace Game;

namespace CatalogTest {

// Multiplies the displayed value.
class Factor : public AbstractModificator, public ISingleValueModificator {
    REFLECTED(Factor)

public:
    void Modify(Character&, int&) const override {}
    // With a factor of 2, a displayed 30 becomes 60.
    void ModifyDescriptionValue(float& value, int) const override { value *= factor; }

    float factor = 1;
};
// The field has to be listed here for JSON to set it: the power test makes its factors by class
// name and value.
REFLECT(Factor, AbstractModificator, FIELD(factor))

} // namespace CatalogTest

namespace {

// The id must belong to a loaded record, as the result is dereferenced at once. Changes go to the
// loaded record itself and not to a copy.
WeaponData& Weapon(int id) {
    return *WeaponIdExtensions::GetData(Data::WeaponId(id));
}

void Own(std::initializer_list<int> weapons) {
    Account& account = Account::Instance();
    // Earlier levels are cleared first, so the ids given are all that is owned: after Own({2}),
    // Own({3, 7}) leaves weapon 2 unowned.
    for (Account::Weapon& weapon : account.Weapons())
        weapon.level = 0;
    for (const int id : weapons)
        account.GetWeapon(Data::WeaponId(id)).level = 1;
    // This comes after all levels are set, since they are written straight into the account's
    // fields.
    account.Update();
}

// The match would wait forever, nothing would be thrown, or two things would have one id.
TEST(WeaponRecordsTest, TemplatesThatNoMatchCouldUseAreFound) {
    TestWorld world;
    const WeaponData& airStrike = Weapon(41);
    // The cast isn't checked, so weapon 41 must keep a MissileWeapon as its template.
    auto& weapon = static_cast<MissileWeapon&>(*airStrike.asset);
    const auto countProblems = [&] {
        return Data::ContentCheck::Run(airStrike).size();
    };
    EXPECT_EQ(countProblems(), 0);
    // The weapon and its missile have an identity each. The count is put back before the next
    // turn, so each fault is seen alone and gives exactly one problem.
    for (Vexnet::NetworkIdentity* identity :
         {weapon.GetComponent<Vexnet::NetworkIdentity>(), weapon.MissileTemplate()->NetworkIdentity()}) {
        const int reserved = std::exchange(identity->reservedIdsCount, 0);
        EXPECT_EQ(countProblems(), 1);
        identity->reservedIdsCount = reserved;
    }
    // The step is changed on the template itself, so it gets a nonzero value again at the end.
    Engine::FromJson(Engine::Json::Parse(R"({"_angleStep": 0})"), weapon);
    EXPECT_EQ(countProblems(), 1);
    Engine::FromJson(Engine::Json::Parse(R"({"_angleStep": 1})"), weapon);
}

TEST(WeaponRecordsTest, EitherWeaponOrEnoughOfAGradeUnlocks) {
    TestWorld world;
    WeaponData& locked = Weapon(5);
    locked.unlockDependency = Data::WeaponId(1);
    locked.additionalUnlockDependency = Data::WeaponId(2);
    // Asks the record again at each call, so that every check sees the account as the last step
    // left it.
    const auto& view = [&]() -> const auto& {
        return locked.ActualAccountData().dependencyInfo;
    };

    Own({});
    EXPECT_TRUE(view().locked);
    // Weapon 2 alone is enough. The dependency on weapon 1 is still reported, as that one isn't
    // owned, while the one on weapon 2 is gone.
    Own({2});
    EXPECT_FALSE(view().locked);
    EXPECT_TRUE(view().weaponDependency);
    EXPECT_FALSE(view().additionalWeaponDependency);

    // Both weapon dependencies are cleared, so that only the grade rule can lock: two owned
    // weapons of grade 2.
    locked.unlockDependency = locked.additionalUnlockDependency = {};
    locked.gradeUnlockDependency = {2, 2};
    // One of the three is of the other slot.
    for (const int id : {3, 4, 7})
        Weapon(id).grade = 2;
    // Weapon 7 is the one of the other slot, so only weapon 3 counts here and one is still
    // missing.
    Own({3, 7});
    EXPECT_TRUE(view().locked);
    EXPECT_EQ(view().gradeDependency, (WeaponData::WeaponGradeUnlockDependency{2, 2}));
    Own({3, 4});
    EXPECT_FALSE(view().locked);
    EXPECT_FALSE(view().gradeDependency.IsValid());

    // Three are needed now and two are owned. The account stays the same, so the event is what
    // announces the changed record.
    locked.gradeUnlockDependency = {2, 3};
    DataUpdateManager::OnPatchApplied().Raise();
    EXPECT_TRUE(view().locked);

    // The rating counts for the weapon itself and for each level.
    RatingProgressionConfig::Instance().rewardsLine = {
        {.requiredRating = 500, .rewardType = RatingRewardType::UnlockWeaponGrade, .weaponGrade = 1}};
    locked.upgrades[1].minPlayerRating = 700;
    // One short of the 500 that the grade needs.
    Account::Instance().Init({.playerId = "1", .rating = 499}, false);
    Own({3, 4});
    EXPECT_TRUE(view().locked);
    EXPECT_TRUE(view().isUnlockDependsOnPlayerProgression);
    // No rating is given here, only a claimed reward of 600. That passes the 500 for the grade but
    // not the 700 for the next level, which is upgrades[1] as weapon 5 is at level 1.
    Account::Instance().Init({.playerId = "1", .maxClaimedRatingReward = 600}, false);
    Own({3, 4, 5});
    EXPECT_FALSE(view().isUnlockDependsOnPlayerProgression);
    EXPECT_EQ(view().requiredPlayerProgressionToUpgrade, 700);
}

TEST(WeaponRecordsTest, PowerCountsLevelsAndWhatAffectsIt) {
    TestWorld world;
    // The first number of an upgrade is its power and the fourth its price in soft currency. The
    // first upgrade is the base, so the gains start at the second.
    auto& weapon = Read<WeaponData>(R"({"id": 5, "upgrades": [[100], [5], [6], [7, 0, 0, 300], [8]]})");
    const auto added = [&](int level, const WeaponData::Modificators& modificators = {}) {
        Own({});
        Account::Instance().GetWeapon(weapon.WeaponId()).level = level;
        return weapon.GetPower(modificators, false).powerModification;
    };
    // A weapon that isn't owned counts the upgrades up to the first with a price: 5 + 6 = 11, and
    // the 7 that costs 300 is left out.
    EXPECT_EQ(added(0), 11) << "the free levels";
    EXPECT_EQ(added(1), 0);
    EXPECT_EQ(added(3), 11);
    // A level past the last upgrade counts them all: 5 + 6 + 7 + 8 = 26.
    EXPECT_EQ(added(9), 26);

    // What affects a property is read anew after a patch.
    const struct {
        const char* property;
        const char* weapon;
        const char* factor;
        int expected;
    } cases[] = {
        {"weapon_ammo", R"({"numericalProperties": [["weapon_ammo", 30]], "powerPropertyName": "weapon_ammo",
                            "upgrades": []})",
         "1.0466667", 1},
        {"weapon_power", R"({"powerPropertyName": "", "upgrades": [[0], [10]]})", "1.0996", 11},
        {"weapon_power", R"({"upgrades": [[0], [10]]})", "1.0994", 10},
        {"weapon_range", R"({"upgrades": [[0], [10]]})", "2", 10},
    };
    // In the first case 30 times 1.0466667 is 31.4, which adds 1. In the next two, 10.996 gives 11
    // but 10.994 gives 10, so the result is neither the nearest whole number, 11 for both, nor a
    // plain cut, 10 for both. The factor on weapon_range leaves the power at 10.
    for (const auto& [property, fields, factor, expected] : cases) {
        ReadInto(weapon, fields);
        ReadInto(ModulesConfig::Instance(), (std::string(R"({"_weaponModuleModificatorAffections": [[")") + property +
                                             R"(", [{"class": "CatalogTest::Factor", "factor": )" + factor + "}]]]}")
                                                .c_str());
        const auto& affections = ModulesConfig::Instance().WeaponModuleModificatorAffections();
        // One entry shows that the list was replaced and not added to, since the same
        // configuration is read in each turn. The lookup below needs the entry.
        ASSERT_EQ(affections.size(), 1u);
        EXPECT_EQ(added(2, affections.at(property)), expected) << property << " " << factor;
    }
}

TEST(WeaponRecordsTest, MountedModulesAddToTheShownPower) {
    TestWorld world;
    Own({1});
    Account& account = Account::Instance();
    // A mount is recorded on both sides: the weapon lists its modules by place, with an empty one
    // in the middle, and each module names its weapon.
    account.GetWeapon(Data::WeaponId(1)).mountedModules = {Data::ModuleId(2), {}, Data::ModuleId(5)};
    for (const int id : {2, 5})
        account.GetWeaponModule(Data::ModuleId(id)).mountedWeaponId = Data::WeaponId(1);
    EXPECT_EQ(Weapon(1).GetPower({}, false).defaultPower, 110);
    // Six hundredths of 110 are 6.6, and the fraction is dropped.
    EXPECT_EQ(Weapon(1).GetPower({}, false).powerModification, 6) << "six hundredths more";
}

TEST(WeaponRecordsTest, ModulesKnowTheirPlaces) {
    TestWorld world;
    ModulesConfig& config = ModulesConfig::Instance();
    const auto info = config.GetModuleInfo(Data::ModuleId(4));
    ASSERT_TRUE(info);
    EXPECT_EQ(info->weaponClass, Data::WeaponClass(3));
    EXPECT_EQ(info->moduleSlotIndex, 1);
    EXPECT_EQ(info->dependencies, std::vector{3});

    // A fourth slot for the class: nothing is changed.
    ModuleData& module = *ModuleIdExtensions::GetData(Data::ModuleId(4));
    // This is a copy, so the configuration keeps its slots, but validation still reaches the
    // loaded module records.
    auto slots = config.weaponModuleSlots;
    std::erase_if(slots, [](const auto& slot) { return slot.weaponClass != Data::WeaponClass(3); });
    // This entry covers module 4. A validation that succeeds writes the rarity into the module's
    // record; one that fails leaves the record at Uncommon, even though this entry is in order.
    slots[1].moduleTree[1].rarity = Meta::ItemRarity::Epic;
    slots.push_back({Data::WeaponClass(3), WeaponModuleSlotId::Alloy, {}});
    EXPECT_FALSE(ModulesConfig::ValidateModuleSlots(slots));
    EXPECT_EQ(module.rarity, Meta::ItemRarity::Uncommon);
    slots.pop_back();
    EXPECT_TRUE(ModulesConfig::ValidateModuleSlots(slots));
    EXPECT_EQ(module.rarity, Meta::ItemRarity::Epic);

    std::string message;
    EXPECT_FALSE(ModuleData::CheckModificatorSupport({&Read<CatalogTest::Factor>(R"({"name": "Charm"})")}, message));
    // The class is named without its namespace.
    EXPECT_EQ(message, "Unsupported modificator Charm of type Factor");
}

TEST(WeaponRecordsTest, NamesCarryTheirColours) {
    TestWorld world;
    TextsManager::SetLanguage(Meta::Language::English);
    auto& weapon = Read<WeaponData>(R"({"id": 1, "firstName": "weapon_rifle_name", "lastName": "weapon_smg_name",
                                        "isPremium": true})");
    // First and last name get a colour tag each, with the space between them outside both.
    EXPECT_EQ(weapon.GetFullFormattedName(false),
              "<color=#FFCC40FF>Standard Rifle</color> <color=#FFCC40FF>Sparrow</color>");
    Account::Instance().GetWeapon(Data::WeaponId(1)).collectibleWeaponId = Data::CollectibleWeaponId(1);
    Account::Instance().Update();
    // An empty last name leaves neither a tag nor a space behind. With true the name of the
    // collectible mounted on the account's weapon 1 is given, with false the record's own, now in
    // white as it isn't premium.
    ReadInto(weapon, R"({"lastName": "", "isPremium": false})");
    EXPECT_EQ(weapon.GetFullFormattedName(true), "<color=#4DD9F2FF>The Heirloom</color>");
    EXPECT_EQ(weapon.GetFullFormattedName(false), "<color=#FFFFFFFF>Standard Rifle</color>");
}

TEST(WeaponRecordsTest, ExportsAsTheServerReadsThem) {
    TestWorld world;
    TextsManager::SetLanguage(Meta::Language::English);
    const auto& weapon = Read<WeaponData>(R"({"id": 9, "slot": "Primary", "classType": 3, "grade": 2,
        "asset": "templates/weapons/Rifle", "lastName": "last", "killReward": 4, "unlockDependency": 1,
        "gradeUnlockDependency": [1, 3], "upgrades": [[1, 0, 80, 0, 5, 2, 100], [1, 0, 90, 300]],
        "slotUnlockDependencies": [[2, "OpticalSight"]]})");
    // An upgrade's fourth number becomes a soft price and its fifth a hard one. Numbers left out,
    // as in the second upgrade, are exported as 0. The damage type isn't in the record but comes
    // from its template, so it is asked for here.
    EXPECT_EQ(weapon.ExportData().ToText(),
              R"({"id":9,"is_auxiliary":false,"sale_price":{"type":"none"},"weapon_class":3,"last_name":"last",)"
              R"("grade":2,"name":"","is_premium":false,"kill_reward":4,"levels":[{"gear_score":80,)"
              R"("min_player_level":2,"min_player_rating":100,"prices":[{"type":"hard","value":5}]},{"gear_score":90,)"
              R"("min_player_level":0,"min_player_rating":0,"prices":[{"type":"soft","value":300}]}],"damage_type":)" +
                  std::to_string(static_cast<int>(weapon.asset->DamageType())) +
                  R"(,"unlock_dependency_ids":[1],"grade_dependency":{"grade":1,"count":3},)"
                  R"("upgrade_recycle_compensation":0.0,"slot_required_levels":[{"id":2,"level":2}],)"
                  R"("modules_enabled":true})");
    EXPECT_EQ(WeaponsDataCollection::Instance().ExportSecondaryWeaponsData().Size(), 4u);

    // Only modules that fit somewhere.
    EXPECT_FALSE(Read<ModuleData>(R"({"id": 70})").ExportData());
    EXPECT_EQ(ModulesDataCollection::Instance().ExportData()[1].ToText(),
              R"({"id":2,"is_auxiliary":false,"name":"Long Suppressor","weapon_class":3,"slot_id":0,"slot_index":0,)"
              R"("dependency_ids":[1],"rarity":"uncommon","price":3,"gear_score":35})");
    // The skin's name is exported as its key and not as a text.
    EXPECT_EQ(WeaponSkinsDataCollection::Instance().ExportData()[3].ToText(),
              R"({"id":4,"is_auxiliary":false,"rarity":"common","required_shards":25,"is_unique":false,)"
              R"("name":"weapon_skin_ladybird_name"})");
    EXPECT_EQ(CollectibleWeaponsDataCollection::Instance().ExportData()[0].ToText(),
              R"({"id":1,"is_auxiliary":false,"name":"The Heirloom","weapon_class":3})");
}

} // namespace
