/*
 * Compares the bytes of patches with fixed ones, in both directions. The small records at the top
 * are reflected so that together they cover the forms of fields: numbers, texts, lists, assets and
 * objects. The fixture's Write and Read pass them through the codec with one shared object
 * database, so an object that was registered for writing is found again in reading. The last test
 * gives damaged bytes, which must be refused.
 */
#include "engine/TestWorld.h"

#include "config/model/AbstractDataCollection.h"
#include "config/patch/DataPatchObjectDatabase.h"
#include "config/patch/PatchCodec.h"
#include "config/settings/Multipliers.h"
#include "content/abilities/AbilityData.h"
#include "engine/assets/AssetReference.h"
#include "engine/math/AnimationCurve.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::ElementsAreArray;
using testing::IsEmpty;

namespace {

enum class Role : std::uint8_t { Member, Officer, Leader };

struct KickLimit {
    REFLECTED_RECORD(KickLimit)
    Role role = Role::Member;
    std::uint32_t limit = 0;
};
struct Texts {
    REFLECTED_RECORD(Texts)
    std::string first;
    std::string second;
};
// Its order in a patch is not the declared one: late has place 1 and goes behind the fields
// without a place, and leftOut is neither written nor read.
struct Mixed {
    REFLECTED_RECORD(Mixed)
    std::string late;
    bool flag = false;
    int leftOut = 7;
    Data::WeaponId weapon;
    Game::PercentMultiplier multiplier;
};
// The first two fields hold the same elements but differ in form: only the one marked AsList puts
// a byte before each element that says whether it is there. Ids have no such byte, even in a list.
struct Lists {
    REFLECTED_RECORD(Lists)
    std::vector<KickLimit> array;
    std::vector<KickLimit> list;
    std::vector<Data::WeaponId> ids;
    std::vector<std::int16_t> numbers;
};
struct Owner {
    REFLECTED_RECORD(Owner)
    Engine::AssetReference picture;
    Engine::ConfigAsset* object = nullptr;
};
struct Curve {
    REFLECTED_RECORD(Curve)
    Engine::AnimationCurve curve;
};
REFLECT(KickLimit, Engine::NoBase, FIELD(role), FIELD(limit))
REFLECT(Texts, Engine::NoBase, FIELD(first), FIELD(second))
REFLECT(Mixed, Engine::NoBase, FIELD(late, Engine::PatchPlace(1)), FIELD(flag), FIELD(leftOut, Engine::NoPatch),
        FIELD(weapon), FIELD(multiplier))
REFLECT(Lists, Engine::NoBase, FIELD(array), FIELD(list, Engine::AsList), FIELD(ids, Engine::AsList), FIELD(numbers))
REFLECT(Owner, Engine::NoBase, FIELD(picture), FIELD(object))
REFLECT(Curve, Engine::NoBase, FIELD(curve))

using Bytes = std::vector<std::uint8_t>;

struct PatchCodecTest : testing::Test {
    template <class T>
    Bytes Write(const T& record) {
        Utils::PatchWriter writer(objects);
        writer.WriteFields(T::StaticType, &record);
        return writer.out.Take();
    }
    // Walks through the bytes first, as a patch is read.
    template <class T>
    bool Read(const Bytes& bytes, T& record) {
        // The first pass has no record to fill, so it only tests whether the bytes fit and are
        // used up. Damaged bytes are thus refused before the record is touched.
        Utils::PatchReader test(bytes.data(), bytes.size(), objects);
        if (!test.ReadFields(T::StaticType, nullptr) || test.in.Left() > 0)
            return false;
        Utils::PatchReader reader(bytes.data(), bytes.size(), objects);
        return reader.ReadFields(T::StaticType, &record) && reader.in.Left() == 0;
    }

    TestWorld world;
    Utils::DataPatchObjectDatabase objects;
};

TEST_F(PatchCodecTest, FieldsHaveTheFormsThatTheServerWrites) {
    EXPECT_THAT(Write(KickLimit{Role::Leader, 10}), ElementsAre(2, 10, 0, 0, 0));
    // The length counts bytes, not letters: the single letter of the second text takes two in
    // UTF-8.
    EXPECT_THAT(Write(Texts{"abc", "\u00E9"}), ElementsAre(3, 'a', 'b', 'c', 2, 0xC3, 0xA9));
    EXPECT_THAT(Write(Texts{}), ElementsAre(0, 0));
    const Bytes longText = Write(Texts{std::string(200, 'x'), ""});
    EXPECT_EQ(longText.size(), 203u);
    // A length has seven bits in each byte, and the high bit says that more follow: 200 = 72 + 128
    // becomes 0xC8, 0x01. With 200 letters and one byte for the empty second text that makes 203.
    EXPECT_THAT(Bytes(longText.begin(), longText.begin() + 3), ElementsAre(0xC8, 0x01, 'x'));
    // Not in declared order, and one field left out.
    EXPECT_THAT(Write(Mixed{"z", true, 8, Data::WeaponId(205), Game::PercentMultiplier::FromHundreds(150)}),
                ElementsAre(1, 205, 0, 0, 0, 150, 0, 0, 0, 1, 'z'));
    // Of a list's elements only classes say whether they are there.
    EXPECT_THAT(Write(Lists{{{Role::Officer, 3}}, {{Role::Leader, 4}}, {Data::WeaponId(5)}, {-2}}),
                ElementsAreArray(Bytes{1, 0, 0, 0, 1,    3,   0, 0, 0,    //
                                       1, 0, 0, 0, 1,    2,   4, 0, 0, 0, //
                                       1, 0, 0, 0, 5,    0,   0, 0,       //
                                       1, 0, 0, 0, 0xFE, 0xFF}));
    EXPECT_EQ(Write(Curve{Engine::AnimationCurve({{}, {}, {}})}).size(), 93u);
    // A missing asset is there with an empty name; a missing object is not there.
    EXPECT_THAT(Write(Owner{}), ElementsAre(1, 0, 0, 0));
}

TEST_F(PatchCodecTest, CollectionsNameTheirRecordsByObjectAndClass) {
    Game::AbilitiesDataCollection collection;
    auto& ability = Engine::ConfigAsset::Create<Game::AbilityData>();
    // The writer names a record by its number in the database, so the ability needs one first. The
    // 12 turns up in the bytes below.
    objects.AddObject(ability, 12);
    collection.convertMode = true;
    collection.elements = {&ability, nullptr};
    Utils::PatchWriter writer(objects);
    writer.WriteCollection(collection);
    // The id of the empty ability stands behind the records.
    const Bytes bytes = {1, 0, 2, 0, 0, 0, 1, 1, 12, 0, 0, 0, 0, 0, 0, 0, 0, 0};
    EXPECT_EQ(writer.out.Take(), bytes);

    collection.elements.clear();
    Utils::PatchReader reader(bytes.data(), bytes.size(), objects);
    ASSERT_TRUE(reader.ReadCollection(collection.GetType(), &collection));
    // The reader finds the very same object by its number and makes no copy. The null record was
    // counted in the written 2, but it is dropped here.
    EXPECT_THAT(collection.elements, ElementsAre(&ability));
    EXPECT_TRUE(collection.convertMode);
}

TEST_F(PatchCodecTest, ReadingFillsWhatIsThereAndLeavesTheRest) {
    Mixed mixed;
    ASSERT_TRUE(Read({1, 205, 0, 0, 0, 150, 0, 0, 0, 1, 'z'}, mixed));
    EXPECT_EQ(mixed.weapon, Data::WeaponId(205));
    // The 150 stands for hundredths, so 10 becomes 15.
    EXPECT_EQ(mixed.multiplier.Multiply(10), 15);
    EXPECT_EQ(mixed.late, "z");
    EXPECT_EQ(mixed.leftOut, 7);

    // The first element of the list is absent.
    Lists lists{.array = {{}, {}, {}}};
    // A count of 0 empties the array that held three. The list announces 2: a 0 for the absent
    // one, then a 1 with role 2 and limit 4. The last eight bytes are the empty counts of ids and
    // numbers.
    ASSERT_TRUE(Read({0, 0, 0, 0, 2, 0, 0, 0, 0, 1, 2, 4, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0}, lists));
    EXPECT_THAT(lists.array, IsEmpty());
    ASSERT_EQ(lists.list.size(), 1u);
    EXPECT_EQ(lists.list[0].role, Role::Leader);

    Engine::ConfigAsset& before = Engine::ConfigAsset::Create<Data::AbstractDataCollection>();
    Owner owner{.object = &before};
    // The last 0 says that no object is there, which leaves the old pointer alone. In the next
    // bytes an object is there but can't be found, and this does overwrite the pointer.
    ASSERT_TRUE(Read({1, 2, 'a', 'b', 0, 0}, owner));
    EXPECT_EQ(owner.picture.AssetGuid(), "ab");
    EXPECT_EQ(owner.object, &before);
    ASSERT_TRUE(Read({1, 0, 0, 1, 9, 0, 0, 0}, owner));
    EXPECT_EQ(owner.object, nullptr) << "an unknown object of a class that patches don't make";
}

TEST_F(PatchCodecTest, DamagedFieldsAreRefusedWithoutReadingOn) {
    Texts texts;
    Lists lists;
    // The text claims five bytes and only one follows.
    EXPECT_FALSE(Read({5, 'a'}, texts));
    // This length goes on into a sixth byte, while 32 bits need five at most.
    EXPECT_FALSE(Read({0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0x01, 0}, texts));
    // The counts are 2147483647 and then one with all bits set, which is -1 if signed. Two bytes
    // follow, so neither can be true.
    EXPECT_FALSE(Read({0xFF, 0xFF, 0xFF, 0x7F, 1, 2}, lists));
    EXPECT_FALSE(Read({0xFF, 0xFF, 0xFF, 0xFF, 1, 2}, lists));
}

} // namespace
