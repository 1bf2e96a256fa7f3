/*
 * Checks the helpers for sequences, fixed-size lists, tables and random choice. The tests on keys
 * share one small list in which a key occurs twice, so they can tell which element wins. The
 * random tests either check hard limits or count many draws and compare the counts with the
 * expected share, within a tolerance. They use a fixture that holds a TestWorld, which the plain
 * container tests do without.
 */
#include "core/util/LinqUtils.h"
#include "core/util/ListExtensions.h"
#include "core/util/RandomUtils.h"
#include "engine/TestWorld.h"

#include <gmock/gmock.h>

#include <list>
#include <map>

using namespace Utils;
using testing::AllOf;
using testing::ElementsAre;
using testing::Gt;
using testing::Lt;

namespace {

struct Item {
    int key;
    char name;
};
// Key 2 belongs to both a and c, and the keys are unsorted, so a result shows whether the first
// element wins and whether the order is kept.
const std::vector<Item> items = {{2, 'a'}, {3, 'b'}, {2, 'c'}, {1, 'd'}};

// Joins the names into one string, so a single comparison checks both the content and the order of
// a result.
template <class Range>
std::string Names(const Range& range) {
    std::string names;
    for (const Item& item : range)
        names += item.name;
    return names;
}

TEST(LinqUtilsTest, FirstElementWithAKeyCounts) {
    EXPECT_EQ(Names(LinqUtils::DistinctBy(items, &Item::key)), "abd");
    EXPECT_EQ(LinqUtils::DistinctByKeyToDictionary(items, &Item::key).at(2).name, 'a');
    int calls = 0;
    const auto names = LinqUtils::DistinctByKeyToDictionary(items, &Item::key, [&](const Item& item) {
        ++calls;
        return item.name;
    });
    EXPECT_EQ(names.at(2), 'a');
    // Four items but three calls: the selector isn't run for c, whose key is already taken.
    EXPECT_EQ(calls, 3);
}

TEST(LinqUtilsTest, GroupsFollowTheKeys) {
    // The result has one group per requested key, in the order of the request. Key 9 matches
    // nothing and still gets an empty group, and the repeated 2 gets its items a second time.
    const auto groups = LinqUtils::GroupJoin(std::vector{2, 9, 1, 2}, items, &Item::key);
    ASSERT_EQ(groups.size(), 4u);
    EXPECT_EQ(groups[1].Key(), 9);
    EXPECT_EQ(Names(groups[0]) + "," + Names(groups[1]) + "," + Names(groups[2]) + "," + Names(groups[3]), "ac,,d,ac");
}

TEST(FixedSizeListTest, RefusesWhatDoesNotFitAndEmptiesFreedSlots) {
    FixedSizeList<char> list(3);
    EXPECT_EQ(list.Add('a'), 0);
    EXPECT_EQ(list.Add('b'), 1);
    EXPECT_EQ(list.Add('c'), 2);
    // Add returns the index it used, or -1 when the list is full.
    EXPECT_EQ(list.Add('d'), -1);
    list.RemoveAt(0);
    // The last element moves into the freed slot and its old slot is set to 0, so the order of the
    // elements isn't kept.
    EXPECT_THAT(list.buffer, ElementsAre('c', 'b', 0));
    list.RemoveAt(1);
    // Iteration covers the used slots, not the whole buffer, which still has three.
    EXPECT_EQ(std::string(list.begin(), list.end()), "c");
    list.Clear();
    EXPECT_THAT(list.buffer, ElementsAre(0, 0, 0));
    EXPECT_EQ(FixedSizeList<int>(0).Add(1), -1);
}

TEST(ListExtensionsTest, LastElementTakesTheFreedPlace) {
    std::vector<std::string> list = {"a", "b", "c"};
    ListExtensions::RemoveAtAndInsertLast(list, 0);
    EXPECT_THAT(list, ElementsAre("c", "b"));
    // Index 1 is now the last element, so there is nothing to move and b just goes.
    ListExtensions::RemoveAtAndInsertLast(list, 1);
    EXPECT_THAT(list, ElementsAre("c"));
    EXPECT_THROW(ListExtensions::RemoveAtAndInsertLast(list, 1), std::out_of_range);
    EXPECT_THROW(ListExtensions::RemoveAtAndInsertLast(list, -1), std::out_of_range);
}

TEST(ArrayExtensionsTest, RowsLieOneBehindTheOther) {
    using Extentions::ArrayExtensions;
    const std::vector<int> flat = {0, 1, 2, 3, 4, 5};
    const auto table = ArrayExtensions::ToTwoDimensionalArray(flat, 2, 3);
    // Rows are stored one after the other, so row 1, column 0 is element 1 * 3 + 0 = 3.
    EXPECT_EQ(table(1, 0), 3);
    EXPECT_EQ(ArrayExtensions::ToFlatArray(table), flat);
    // Without dimensions the table is square: 9 elements give a side of 3, while 8 below are no
    // square number and are refused.
    EXPECT_EQ(ArrayExtensions::ToTwoDimensionalArray(std::vector<int>(9)).rows, 3);
    // With no rows the table reports no columns either, whatever was asked for.
    EXPECT_EQ(ArrayExtensions::ToTwoDimensionalArray(std::vector<int>(), 0, 5).columns, 0);
    EXPECT_THROW(ArrayExtensions::ToTwoDimensionalArray(std::vector<int>(8)), std::invalid_argument);
    EXPECT_THROW(ArrayExtensions::ToTwoDimensionalArray(flat, 6, 2), std::invalid_argument);
    // 65536 * 65536 is 2 to the power of 32, which wraps to 0 in 32 bits and would then match the
    // empty vector.
    EXPECT_THROW(ArrayExtensions::ToTwoDimensionalArray(std::vector<int>(), 65536, 65536), std::overflow_error);
}

struct RandomUtilsTest : testing::Test {
    TestWorld world;
    // Divides evenly by 2, 3, 4 and 6, the shares checked below. The tolerance of draws / 50 is
    // 600, more than six standard deviations for these counts, so chance alone hardly fails a
    // test.
    static constexpr int draws = 30000;
};

TEST_F(RandomUtilsTest, RangesHoldAndEmptyOnesAreErrors) {
    for (int i = 0; i < 100; ++i) {
        // The upper bound is excluded for integers: the results run from -2 to 1.
        EXPECT_THAT(RandomUtils::Next(-2, 2), AllOf(Gt(-3), Lt(2)));
        EXPECT_THAT(RandomUtils::Next(1.0f, 2.0f), AllOf(Gt(0.999f), Lt(2.001f)));
    }
    // An empty range that starts and ends at the same number returns that number; a negative size
    // throws.
    EXPECT_EQ(RandomUtils::Next(0), 0);
    EXPECT_EQ(RandomUtils::Next(5, 5), 5);
    EXPECT_THROW(RandomUtils::Next(-1), std::out_of_range);
    EXPECT_THROW(RandomUtils::PickRandom(std::vector<int>()), std::out_of_range);
    EXPECT_THROW(RandomUtils::PickRandom(std::list<int>()), std::out_of_range);
    EXPECT_EQ(RandomUtils::PickRandom(FixedSizeList<int>(2)), 0);
}

TEST_F(RandomUtilsTest, ElementsArePickedAsOftenAsTheyShould) {
    const std::vector<int> list = {0, 1, 2};
    std::map<int, int> fromList, fromSequence, weighted;
    for (int i = 0; i < draws; ++i) {
        ++fromList[RandomUtils::PickRandom(list)];
        // A filter view doesn't know its size, so this picks from a plain sequence rather than an
        // indexed list.
        ++fromSequence[RandomUtils::PickRandom(list | std::views::filter([](int x) { return x != 1; }))];
        // The weights of 0, 1 and 2 are 0, 1 and 3. Of a total of 4, element 1 gets a quarter,
        // about 7500 draws, and element 0 none.
        ++weighted[RandomUtils::PickWeightedRandom(list, [](int x) { return x == 0 ? 0 : 2 * x - 1; })];
    }
    for (int i = 0; i < 3; ++i)
        EXPECT_NEAR(fromList[i], draws / 3, draws / 50);
    EXPECT_NEAR(fromSequence[0], draws / 2, draws / 50);
    EXPECT_EQ(fromSequence[1], 0);
    EXPECT_EQ(weighted[0], 0);
    EXPECT_NEAR(weighted[1], draws / 4, draws / 50);
    // Without any weight the answer is 0, which is neither of the elements.
    EXPECT_EQ(RandomUtils::PickWeightedRandom(std::vector{7, 8}, [](int) { return 0; }), 0);
}

TEST_F(RandomUtilsTest, ShufflingReachesEveryOrderAlike) {
    std::map<std::string, int> orders;
    for (int i = 0; i < draws; ++i) {
        // Starts from the same order in each round, so the counts show what a single shuffle does.
        std::string letters = "abc";
        ++orders[RandomUtils::Shuffle(letters)];
    }
    EXPECT_EQ(orders.size(), 6u);
    for (const auto& [order, count] : orders)
        EXPECT_NEAR(count, draws / 6, draws / 50) << order;
}

TEST_F(RandomUtilsTest, LooksDoNotDisturbTheRules) {
    // A copy of the generator taken before the other draw. If drawing from Looks moved the Rules
    // generator on, the next number would differ from the one this copy gives.
    Engine::Random expected = Engine::Random::Rules();
    RandomUtils::PickRandom(items, Engine::Random::Looks());
    EXPECT_EQ(RandomUtils::Next(1000000), expected.Range(0, 1000000));
}

} // namespace
