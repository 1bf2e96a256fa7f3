#include "abilities/AbstractAbility.h"
#include "battle/TestMatch.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/WorldState.h"
#include "content/battle/GameplayConfig.h"
#include "engine/json/FieldsJson.h"
#include "session/OnlineMatch.h"

#include <gmock/gmock.h>

using namespace Game;

namespace {

std::string NameOf(const Vexnet::NetworkIdentity& identity) {
    const std::string& name = identity.GetSceneObject().name;
    const std::size_t start = name.find('(') + 1;
    return name.starts_with("NIdentity") ? name.substr(start, name.rfind(')') - start) : name;
}

// The objects of a match by their numbers, without what others have made for themselves. Those of one kind that follow
// each other at equal distances are told at once: "1 Operator, 5 every 45".
std::vector<std::string> Objects() {
    struct Row {
        int first, last, step, count;
        std::string name;
    };
    std::vector<Row> rows;
    for (int id = 0; id < Vexnet::NetworkEnviroment::Settings().MaxObjectId(); ++id) {
        const Vexnet::NetworkIdentity* identity = Vexnet::NetworkEnviroment::World().GetObject(id);
        if (!identity)
            continue;
        const std::string name = NameOf(*identity);
        Row* row = rows.empty() ? nullptr : &rows.back();
        if (row && row->name == name && (row->count == 1 || id - row->last == row->step)) {
            row->step = id - row->last;
            row->last = id;
            ++row->count;
        } else {
            rows.push_back({id, id, 0, 1, name});
        }
        id += identity->reservedIdsCount;
    }
    std::vector<std::string> lines;
    for (const Row& row : rows)
        lines.push_back(
            std::to_string(row.first) + " " + row.name +
            (row.count == 1 ? "" : ", " + std::to_string(row.count) + " every " + std::to_string(row.step)));
    return lines;
}

struct Match {
    const char* name;
    int level, event;
    std::vector<std::string> objects;
};

const Match matches[] = {
    // Ten players, of whom one has three loadouts and nine have eight, with a character for each.
    {"Teams", 1, 1, {"0 GameLogic", "1 Operator, 75 every 45"}},
    {"Royale",
     37,
     1,
     {"0 GameLogic", "1 Zone", "2 Operator, 15 every 45", "677 LootBox, 36 every 1", "713 UncommonLootBox, 14 every 1",
      "727 RareLootBox, 6 every 1", "733 LootSpawner, 49 every 9", "1174 PostMortemBox, 15 every 1"}},
    // The fourth operator is the event's bunny. Loot is there for the one player.
    {"ZombiesAndBunnies",
     38,
     3101,
     {"1 Box0", "2 Box1", "3 QuestBox", "4 Walls", "5 Elevator", "6 Sound", "7 GameLogic", "8 Quest", "9 Chain",
      "10 Operator, 4 every 45", "190 Zombie, 20 every 45", "1090 ZombieBoss", "1140 LootSpawner, 7 every 9"}},
    {"Pumpkins", 1, 3710, {"0 GameLogic", "1 Operator, 75 every 45", "3376 Collectible, 12 every 1"}},
};

struct ObjectNumbers : testing::TestWithParam<Match> {};

} // namespace

// Other battle servers count as these do. Whoever makes something earlier or later gives all that follows the numbers
// of other things.
TEST_P(ObjectNumbers, AreThoseThatServersGive) {
    const Match& expected = GetParam();
    OnlineMatch match(Data::LevelId(expected.level), {"Kim"}, [&] {
        LaunchParams::Init(*Engine::Resources::Load<LaunchConfig>("LaunchConfig")->LaunchParamsData());
        Engine::FromJson(Engine::Json::Parse("{\"_offlineMatchEventId\": " + std::to_string(expected.event) + "}"),
                         *GameplayConfig::Instance());
    });
    match.Join("Kim");
    ASSERT_TRUE(match.Start());
    const auto objects = [](BattleManager*) {
        return Objects();
    };
    EXPECT_EQ(match.server->On(objects), expected.objects);
    EXPECT_EQ(match.clients[0]->On([](BattleManager&) { return Objects(); }), expected.objects);
}

// The jetpack's second explosion goes by the number behind its own, what is seen on the back by the next.
TEST(AbilityNumbers, PartsOfAnAbilityFollowIt) {
    TestMatch match(3);
    ASSERT_TRUE(match.Start());
    Character& character = *match.Battle().LocalCharacter();
    int next = 4000;
    const AbstractAbility* jetpack = AbstractAbility::Spawn(character, {.id = Data::AbilityId(18)}, next);
    ASSERT_TRUE(jetpack);
    EXPECT_EQ(jetpack->NetworkIdentity()->objectId, 4000);
    EXPECT_EQ(NameOf(*Vexnet::NetworkEnviroment::World().GetObject(4001)), "Landing");
    EXPECT_EQ(next, 4003);
    EXPECT_THAT(match.complaints, testing::IsEmpty());
}

INSTANTIATE_TEST_SUITE_P(Of, ObjectNumbers, testing::ValuesIn(matches),
                         [](const auto& info) { return std::string(info.param.name); });
