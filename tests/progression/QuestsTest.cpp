/*
 * Covers how quests are looked up, how their goals are reckoned, what replaces a reward already
 * owned, how they read to people, and how their counters lie in a patch. Some tests build small
 * pools or quests of their own. Those about texts go through the shared collection instead, so a
 * change to its quests or wording can fail them.
 */
#include "content/PatchAdvice.h"
#include "content/ReadRecord.h"
#include "core/text/TextsManager.h"
#include "engine/TestWorld.h"
#include "progression/quests/QuestCounter.h"
#include "progression/quests/QuestsPoolData.h"

#include <gmock/gmock.h>

#include <set>
#include <string>

using namespace Game;

namespace {

TEST(QuestsTest, AreFoundByNumberAndByTheKindOfTheirPool) {
    TestWorld world;
    auto& pools =
        static_cast<QuestsPoolsDataCollection&>(*Engine::ConfigAsset::Create(QuestsPoolsDataCollection::StaticType));
    auto& weekly = Read<QuestsPoolData>(R"({"id": 1, "_type": "Weekly", "_quests": [{"id": 7, "isEnabled": false}]})");
    auto& other = Read<QuestsPoolData>(R"({"id": 2, "_type": "Weekly", "_quests": [{"id": 8}, {"id": 9}]})");
    // The order matters: a lookup by kind gives the first pool that fits. Its only quest is
    // disabled, so the search for an enabled one has to go on into the second pool and finds 8.
    pools.elements = {&weekly, &other};
    // The 9 is the number of a quest, not of a pool.
    EXPECT_EQ(pools.GetQuestsPool(9), &other);
    EXPECT_EQ(pools.GetQuest(9), &other.Quests()[1]);
    EXPECT_EQ(pools.GetQuest(10), nullptr);
    EXPECT_EQ(pools.GetQuestsPoolByType(QuestType::Weekly), &weekly);
    EXPECT_EQ(pools.GetFirstEnabledQuestByPoolType(QuestType::Weekly)->id, 8);
    EXPECT_EQ(pools.GetFirstEnabledQuestByPoolType(QuestType::Common), nullptr);
}

TEST(QuestsTest, TheGoalIsTheSumOfTheCountersOrTheirMean) {
    TestWorld world;
    QuestData quest;
    EXPECT_EQ(quest.GoalCounter(), 0);
    quest.counters = {{.threshold = 5}, {.threshold = 8}};
    EXPECT_EQ(quest.GoalCounter(), 13);
    quest.countersOperator = QuestData::CountersOperator::Any;
    // The mean of 5 and 8 is 6.5, and the fraction is dropped.
    EXPECT_EQ(quest.GoalCounter(), 6);
    quest.counters.clear();
    // The operator is still Any here, so this also covers a mean over no counters, which must not
    // divide by zero.
    EXPECT_EQ(quest.GoalCounter(), 0);
    quest.SetGoalCounter(4);
    EXPECT_EQ(quest.GoalCounter(), 4);
}

TEST(QuestsTest, WhoHasAllThatOneOfAPatchBringsGetsMoney) {
    TestWorld world;
    QuestData quest;
    quest.id = 60000; // no pool has another reward for it
    quest.listId = Data::KitItemsListId(53);
    EXPECT_EQ(quest.Alternative().listId, Data::KitItemsListId(65));
    EXPECT_TRUE(quest.Alternative().templateId.GetSource());
    quest.listId = {};
    EXPECT_FALSE(quest.Alternative().listId.IsValidValue()) << "it brings no things";
}

// After a match they stand beside each other, whatever event each is from.
TEST(QuestsTest, ToolsNameThemAsPlayersReadThem) {
    TestWorld world;
    // Names are built from translated texts, so the language has to be set before they are asked
    // for.
    TextsManager::SetLanguage(Meta::Language::English);
    EXPECT_EQ(QuestsPoolsDataCollection::Instance().GetQuest(101)->EditorName(),
              "Id = 101: First Blood (Eliminate 10 enemies)");
    EXPECT_THAT(QuestsPoolsDataCollection::Instance().GetQuest(110)->EditorName(),
                testing::HasSubstr("(Eliminate 2 enemies with each of the 6 heroes)")) // 12 in all
        << "what a condition asks for besides the goal stands behind the text's key";
}

TEST(QuestsTest, NoTwoReadTheSame) {
    TestWorld world;
    std::set<std::string> known;
    for (const QuestsPoolData* pool : QuestsPoolsDataCollection::Instance().GetItems())
        for (const QuestData& quest : pool->Quests()) {
            // The goal is part of the text, so two quests may share name and description if their
            // goals differ.
            const std::string text = TextsManager::GetText(quest.name) + ": " +
                                     TextsManager::GetTextFormat(quest.description, quest.GoalCounter());
            EXPECT_TRUE(known.insert(text).second) << quest.id << " " << text;
        }
    // Without this the test would pass on an empty collection.
    EXPECT_GT(known.size(), 40u);
}

TEST(QuestsTest, EveryCounterCarriesAllConditionsInAPatch) {
    const PatchAdvice advice;
    TestWorld world;
    const std::string empty = PatchOf<QuestsPoolData>(R"({"_quests": [{}]})");
    const std::string one = PatchOf<QuestsPoolData>(R"({"_quests": [{"counters": [{"type": "CollectItem",
        "threshold": 3, "collectibleItems": [4], "characterRelationsTypes": ["Zombie"],
        "finishOnPositionModifier": {"minPosition": 5}}]}]})");
    // Type, threshold and limit, 20 conditions, what is collected, 8 more.
    constexpr std::size_t bytes = 10 + 225 + 17 + 26;
    EXPECT_EQ((one.size() - empty.size()) / 2, bytes)
        << "a new condition comes last, as servers know these fields by their order; its bytes are added above";
    // The quest without counters ends with their number, four zero bytes or eight digits. In the
    // other patch the same place holds 1, and the counter follows it.
    const std::size_t start = empty.size() - 8;
    EXPECT_EQ(one.substr(start, 28), "01000000"
                                     "1D"
                                     "03000000"
                                     "00"
                                     "00000000");
    // A zero byte, then two lists of one entry each, item 4 and the Zombie relation as hex 10:
    // these are the 17 bytes. The 5 is minPosition, the first of the 26 after them.
    const std::string collected = "00"
                                  "01000000"
                                  "04000000"
                                  "01000000"
                                  "10000000"
                                  "05000000";
    EXPECT_NE(one.find(collected), std::string::npos);
}

} // namespace
