/*
 * Checks what a PlayerDropStorage offers a player and what he may take from it. The drop lists are
 * built in memory as trees of Things, whose entries hold either a thing or another list, and the
 * storage gets a pointer to the outermost one. The tests ask for an offer, take a thing from it
 * and ask again, so the order of calls matters: a take is answered from the offer before it, and
 * what was taken shapes the next one.
 */
#include "battle/loot/PlayerDropStorage.h"
#include "content/loot/LootData.h"
#include "engine/TestWorld.h"
#include "engine/base/Random.h"

#include <gmock/gmock.h>

using namespace Game;
using Loot::PlayerDropStorage;
using testing::ElementsAre, testing::IsEmpty, testing::UnorderedElementsAre;

namespace {

// Of the shipped things only those that are no objects of the battle.
enum Thing { ThickSkin = 7, HotRounds = 8, Ammo = 9, Medpack = 10 };

struct Things : Loot::ILootDropList {
    struct Entry : Loot::ILootDropListEntry {
        Entry(int thing, int weight) : thing(thing), weight(weight) {}
        // Keeps the address of the inner list, which must therefore outlive this entry. The tests
        // declare inner lists first, so they are destroyed last.
        Entry(const Things& list, int weight) : list(&list), weight(weight) {}

        Loot::EntryType Type() const override {
            // Smartness belongs to the list, not to the entry that refers to it.
            return !list ? Loot::EntryType::Loot : list->smart ? Loot::EntryType::SmartList : Loot::EntryType::List;
        }
        UniversalLootId LootId() const override { return UniversalLootId(Data::LootId(thing)); }
        const Loot::ILootDropList* LootDropListData() const override { return list; }
        int Weight() const override { return weight; }
        bool UseParameterTable() const override { return !table.empty(); }
        const std::vector<int>& WeightTable() const override { return table; }

        int thing = 0;
        const Things* list = nullptr;
        int weight = 1;
        std::vector<int> table;
    };

    Things(std::vector<Entry> entries, bool smart = false) : entries(std::move(entries)), smart(smart) {}
    // The pointers lead into entries and stay good while that vector is neither enlarged nor
    // replaced. Each call makes a new vector of pointers to the same entries.
    std::vector<const Loot::ILootDropListEntry*> DropList() const override {
        std::vector<const Loot::ILootDropListEntry*> list;
        for (const Entry& entry : entries)
            list.push_back(&entry);
        return list;
    }
    std::string Name() const override { return "things"; }
    bool Smart() const override { return smart; }

    std::vector<Entry> entries;
    bool smart;
};

struct LootTest : testing::Test {
    static std::vector<int> Offer(PlayerDropStorage& storage, int count, int parameter = 0) {
        std::vector<int> things;
        for (const UniversalLootId& id : storage.GetPossibleLoot(count, parameter))
            things.push_back(id.id);
        return things;
    }
    // False when the storage answers with null, as it does for Medpack in the first test, where no
    // list holds it.
    static bool Take(PlayerDropStorage& storage, int thing) {
        return storage.GetSelectedLoot(UniversalLootId(Data::LootId(thing))) != nullptr;
    }

    TestWorld test;
};

} // namespace

// A thing is offered once, even if it lies in two places, and what was taken is gone from both.
TEST_F(LootTest, OffersHoldDifferentThings) {
    const Things more({{ThickSkin, 1}, {Ammo, 1}});
    const Things list({{ThickSkin, 1}, {HotRounds, 1}, {more, 5}});
    PlayerDropStorage storage(&list, "Kim");
    EXPECT_EQ(storage.PercentageOfSelectedLoot(), 0);
    // Seven are asked for and three different things exist, so the whole choice comes each time.
    // Repeating it shows that asking alone uses nothing up.
    for (int i = 0; i < 5; ++i)
        EXPECT_THAT(Offer(storage, 7), UnorderedElementsAre(ThickSkin, HotRounds, Ammo));
    EXPECT_FALSE(Take(storage, Medpack));
    EXPECT_TRUE(Take(storage, ThickSkin));
    EXPECT_FALSE(Take(storage, HotRounds)); // one thing of each offer
    EXPECT_THAT(Offer(storage, 7), UnorderedElementsAre(HotRounds, Ammo));
    EXPECT_TRUE(Take(storage, Ammo)); // of which there is more
    EXPECT_THAT(Offer(storage, 7), UnorderedElementsAre(HotRounds, Ammo));
    // Two takes succeeded, yet the history has one entry: Ammo can be had again, ThickSkin cannot.
    EXPECT_EQ(storage.LootHistory().size(), 1u);
    EXPECT_FLOAT_EQ(storage.PercentageOfSelectedLoot(), 2.0f / 7);
}

TEST_F(LootTest, SmartListsOfferOneThingAfterAnother) {
    // All weights here are 0, and still the smart list gives its first thing that is not yet
    // taken. Its own weight of 0 in the plain list around it does not shut it out either.
    const Things smart({{ThickSkin, 0}, {HotRounds, 0}}, true);
    const Things outer({{smart, 0}});
    const Things list({{outer, 1}});
    PlayerDropStorage storage(&list, "Kim");
    EXPECT_THAT(Offer(storage, 3), ElementsAre(ThickSkin));
    EXPECT_THAT(Offer(storage, 3), ElementsAre(ThickSkin));
    EXPECT_TRUE(Take(storage, ThickSkin));
    EXPECT_THAT(Offer(storage, 3), ElementsAre(HotRounds));
    EXPECT_TRUE(Take(storage, HotRounds));
    EXPECT_THAT(Offer(storage, 3), IsEmpty());
}

// Such as a list that is only for later, or one whose things were all found elsewhere.
TEST_F(LootTest, AListThatHasNothingForHimLeavesHimTheOthers) {
    const Things later({{HotRounds, 0}});
    const Things twice({{ThickSkin, 1}, {Medpack, 1}, {ThickSkin, 1}}, true);
    // Three are asked for and two come. Nothing in later has a weight above 0, so its 1000 draws
    // nothing, and twice is smart and gives one thing at a time.
    const Things list({{later, 1000}, {twice, 1}, {Ammo, 1}});
    PlayerDropStorage storage(&list, "Kim");
    EXPECT_THAT(Offer(storage, 3), UnorderedElementsAre(ThickSkin, Ammo));
    EXPECT_TRUE(Take(storage, ThickSkin));
    EXPECT_THAT(Offer(storage, 3), UnorderedElementsAre(Medpack, Ammo));
}

TEST_F(LootTest, WeightsDecide) {
    Things list({{ThickSkin, 1}, {Ammo, 3}, {Medpack, 1}});
    // The table takes the place of the plain weight 1. For parameter 0 Medpack thus weighs 0, and
    // Ammo has 3 of the remaining 4, or 3000 of 4000 draws. The tolerance of 150 is more than five
    // standard deviations of about 27.
    list.entries[2].table = {0, 0, 1000};
    PlayerDropStorage storage(&list, "Kim");
    int ammo = 0;
    for (int i = 0; i < 4000; ++i)
        ammo += Offer(storage, 1).at(0) == Ammo;
    EXPECT_NEAR(ammo, 3000, 150);
    EXPECT_THAT(Offer(storage, 3, 1), UnorderedElementsAre(ThickSkin, Ammo));
    int medpacks = 0; // the last weight goes for all further parameters
    // Parameter 9 lies beyond the three places of the table and gets 1000 against 1 + 3, so about
    // 99.6 of 100 draws should be Medpack.
    for (int i = 0; i < 100; ++i)
        medpacks += Offer(storage, 1, 9).at(0) == Medpack;
    EXPECT_GT(medpacks, 90);
}
