/*
 * Checks how ids and enumeration values travel, find their records and get their labels. The first
 * test needs no world: it writes the same kinds of id as reflected bytes and as stream bits and
 * looks at what arrives. The others make a TestWorld first, because records and labels come from
 * its configuration.
 */
#include "engine/TestWorld.h"

#include "battle_net/Wire.h"
#include "config/ids/IdExtensions.h"
#include "config/model/AbstractEnum.h"
#include "content/PurchaseProductId.h"
#include "content/cosmetics/HatData.h"
#include "content/weapons/WeaponData.h"
#include "engine/base/Bytes.h"
#include "engine/json/Json.h"
#include "meta/Wire.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::Pair;

namespace {

struct Ids {
    REFLECTED_RECORD(Ids)
    Data::WeaponId weapon;
    Data::ClanShopItemDataId item;
    Data::WeaponClass weaponClass;
    Data::WeaponType weaponType;
};
REFLECT(Ids, Engine::NoBase, FIELD(weapon), FIELD(item), FIELD(weaponClass), FIELD(weaponType))

TEST(IdsTest, EachWireHasItsOwnWidth) {
    const Ids ids{Data::WeaponId(300), Data::ClanShopItemDataId(-1), Data::WeaponClass(300), Data::WeaponType(70000)};
    Engine::ByteWriter writer;
    ASSERT_TRUE(Meta::Wire::Write(writer, ids));
    // Each type keeps its own number of low bytes, the lowest first. The weapon's 300 is 0x012C in
    // two bytes, the item's -1 fills four, the class keeps 300 - 256 = 44 in one, and the type
    // cuts 70000, which is 0x11170, to 0x1170.
    EXPECT_THAT(writer.Take(), ElementsAre(0x2C, 0x01, 0xFF, 0xFF, 0xFF, 0xFF, 44, 0x70, 0x11));

    // An id takes 16 bits here, and what doesn't fit is moved to the nearest end: 65535 arrives as
    // 65534 and -3 as 0.
    for (const auto& [value, arrived] : {std::pair(300, 300), {65535, 65534}, {-3, 0}}) {
        Vexnet::BinaryStream stream(4);
        Data::WeaponId id(value);
        Vexnet::Wire(stream, true).DataId(id);
        EXPECT_EQ(stream.Offset(), 16u);
        stream.Reset();
        Vexnet::Wire(stream, false).DataId(id);
        EXPECT_EQ(id.Value(), arrived);
    }
}

TEST(IdsTest, IdsFindTheirRecords) {
    TestWorld world;
    EXPECT_EQ(Game::WeaponIdExtensions::GetData(Data::WeaponId(0)), nullptr);
    // An unknown weapon falls back to the one with id 1, but an unknown hat to null, so callers
    // for hats must expect it.
    EXPECT_EQ(Game::WeaponIdExtensions::GetDataOrDefault(Data::WeaponId(999))->id, 1);
    EXPECT_EQ(Game::HatIdExtensions::GetDataOrDefault(Data::HatId(999)), nullptr);
    // The empty id passes although GetData finds no record for it, so a validated id may still
    // lead to null.
    EXPECT_TRUE(Data::WeaponId::Validate(0));
    EXPECT_TRUE(Data::WeaponId::Validate(1));
    EXPECT_FALSE(Data::WeaponId::Validate(999));
    EXPECT_TRUE(Data::WeaponId(205).IsValidValue());
    EXPECT_FALSE(Game::WeaponIdExtensions::IsValidValue(Data::WeaponId(205)));

    auto& weapon = *Game::WeaponIdExtensions::GetData(Data::WeaponId(1));
    EXPECT_EQ(weapon.GetStorage(), &Game::WeaponsDataCollection::Instance());
    const auto values = Data::WeaponId::GetValues();
    EXPECT_THAT(values.front(), Pair("NONE", 0));
    EXPECT_THAT(values, testing::Contains(Pair("Rifle |> 1", 1)));

    const auto products = Game::PurchaseProductIdCollection::Instance().GetDropdownValues();
    EXPECT_THAT(products.front(), Pair("NONE", 0));
    EXPECT_THAT(products.at(1), Pair("1.99 - quellbrim.gold1 - 1", 1)) << "the cheapest one";
}

// Tools offer them by these.
TEST(IdsTest, EachRecordHasAName) {
    TestWorld world;
    // A label begins with the record's name, as in "Rifle |> 1", so a space in front means that
    // the name is empty.
    for (const auto& ids : Data::IdentifiersScheme::DataIdentifiers())
        EXPECT_THAT(Data::IdentifiersScheme::GetValues(ids.Id()),
                    testing::Each(testing::Key(testing::Not(testing::StartsWith(" ")))))
            << ids.IdentifierName();
}

TEST(IdsTest, AuthoredEnumerationsNameTheirMembers) {
    TestWorld world;
    EXPECT_EQ(Data::WeaponClass(0).ToString(), "NONE |> 0");
    EXPECT_EQ(Data::WeaponClass(8).ToString(), "Melee |> 8");
    EXPECT_EQ(Data::WeaponClass(77).ToString(), "INVALID |> 77");
    EXPECT_FALSE(Data::WeaponClass::Validate(77));
    EXPECT_TRUE(Data::WeaponClassExtensions::IsPrimary(Data::WeaponClass(3)));
    EXPECT_FALSE(Data::WeaponClassExtensions::IsPrimary(Data::WeaponClass(1)));
    EXPECT_THAT(Data::WeaponClass::GetValues()[1], Pair("Pistol   |>   id=1", 1));

    struct Case {
        bool reuses;
        std::vector<int> values;
        int count, proposed, countAfterwards;
    };
    // With reuse the lowest gap is proposed: 3 for 1, 2, 4. Without a gap it is 4 after 1, 2, 3,
    // and the count that lagged at 2 rises to 5. Without reuse the count itself is the next value,
    // so 5 is given and 6 remains.
    for (const Case& test : {Case{true, {1, 2, 4}, 5, 3, 5}, {true, {1, 2, 3}, 2, 4, 5}, {false, {1}, 5, 5, 6}}) {
        Data::AbilityClassEnum source;
        source.reuseDeletedValues = test.reuses;
        source.countValue = test.count;
        for (const int value : test.values)
            source.elements.push_back({value, "A"});
        EXPECT_EQ(source.CreateNewElement().value, test.proposed);
        EXPECT_EQ(source.countValue, test.countAfterwards);
        EXPECT_EQ(source.ExportData()[0].ToText(), R"({"id":1,"name":"A"})");
    }
}

} // namespace
