/*
 * Pins down the numbers that network objects get, on the server and on a client, for several
 * levels and for the loadouts of a hero. Objects() lists what stands in the world by itself, and
 * Inside() lists what one of those has made for itself in the numbers reserved behind its own. The
 * first test runs over a table of levels; the second puts a whole table of loadouts on one player,
 * whose characters then follow each other at a fixed distance. Both build an OnlineMatch, start it
 * and make the same comparison in both worlds.
 */
#include "battle/TestMatch.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/WorldState.h"
#include "content/battle/GameplayConfig.h"
#include "engine/json/FieldsJson.h"
#include "session/OnlineMatch.h"

#include <algorithm>
#include <gmock/gmock.h>
#include <iterator>
#include <map>
#include <utility>

using namespace Game;

namespace {

// Takes what stands between the first "(" and the last ")" when the name starts with "NIdentity",
// and the whole name otherwise, then cuts the digits at its end. So "NIdentity(Barrel3)" gives
// "Barrel3" and then "Barrel".
std::string NameOf(const Vexnet::NetworkIdentity& identity) {
    const std::string& name = identity.GetSceneObject().name;
    const std::size_t start = name.find('(') + 1;
    const std::string own = name.starts_with("NIdentity") ? name.substr(start, name.rfind(')') - start) : name;
    return own.substr(0, own.find_last_not_of("0123456789") + 1); // Barrel3 is one of the barrels
}

// The objects of a match by their numbers, without what others have made for themselves. Those of one kind that follow
// each other at equal distances are told at once: "1 Operator, 5 every 45".
std::vector<std::string> Objects() {
    // One line of the result while it still grows: the first and last number, the distance between
    // neighbours and how many there are.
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
        // A row with one object takes the next of its name at whatever distance, and that distance
        // then becomes the step. From the third on the distance must be the same, or a new row
        // begins.
        if (row && row->name == name && (row->count == 1 || id - row->last == row->step)) {
            row->step = id - row->last;
            row->last = id;
            ++row->count;
        } else {
            rows.push_back({id, id, 0, 1, name});
        }
        // Jumps over the numbers that this object holds for its parts. An operator at 11 reserves
        // 44, so with the loop's own step the search goes on at 56.
        id += identity->reservedIdsCount;
    }
    std::vector<std::string> lines;
    for (const Row& row : rows)
        lines.push_back(
            std::to_string(row.first) + " " + row.name +
            (row.count == 1 ? "" : ", " + std::to_string(row.count) + " every " + std::to_string(row.step)));
    // A single object has no step to tell, so it is written as "0 GameLogic" without a count.
    return lines;
}

// What an object has made for itself, by the numbers behind its own; a dash stands for one that is kept free.
std::string Inside(const Vexnet::NetworkIdentity& maker) {
    // Dashes wait in the gap until a part follows them, so free numbers at the end of the reserved
    // ones aren't told. "Pull - Ragdoll" keeps its dash because the ragdoll comes after it.
    std::string names, gap;
    for (int i = 1; i <= maker.reservedIdsCount; ++i) {
        const Vexnet::NetworkIdentity* part = Vexnet::NetworkEnviroment::World().GetObject(maker.objectId + i);
        if (!part) {
            gap += " -";
            continue;
        }
        // What stands before the last underscore is dropped. A name without one stays whole, since
        // npos + 1 is 0.
        const std::string name = NameOf(*part);
        names += std::exchange(gap, "") + " " + name.substr(name.rfind('_') + 1);
    }
    // Cuts the space that stands before the first name.
    return names.empty() ? names : names.substr(1);
}

// Looks at one number after the other without a check for null, so there must be an object at each
// number before the first operator. On level 1 the numbers 0 to 10 are taken by the game logic and
// ten barrels.
int FirstCharacter() {
    int id = 0;
    while (NameOf(*Vexnet::NetworkEnviroment::World().GetObject(id)) != "Operator")
        ++id;
    return id;
}

// A level with the event that runs there, and what is expected of it. The keys of the map are
// numbers of objects.
struct Match {
    const char* name;
    int level, event;
    std::vector<std::string> objects;
    std::map<int, std::string> inside = {}; // of some of them
};

// Rows can be checked against each other. In the royale, 15 operators from 45 on, 45 apart, end at
// 719, and the loot boxes begin at 720; 58 spawners from 776 on, 12 apart, end at 1471, and the
// boxes behind them begin at 1472. An earlier row that changes its count or distance moves the
// later ones.
const Match matches[] = {
    // Ten players, of whom one has six loadouts and nine have eight, with a character for each.
    {"Teams", 1, 1, {"0 GameLogic", "1 Barrel, 10 every 1", "11 Operator, 78 every 45"}},
    {"Royale",
     37,
     1,
     {"0 GameLogic", "1 Zone", "10 Barrel, 35 every 1", "45 Operator, 15 every 45", "720 LootBox, 36 every 1",
      "756 UncommonLootBox, 14 every 1", "770 RareLootBox, 6 every 1", "776 LootSpawner, 58 every 12",
      "1472 PostMortemBox, 15 every 1"},
     {{776, "Rifle Butt"}, {824, "FragGrenade Grenade FragGrenade FragGrenade"}}},
    // The fourth operator is the event's bunny. Loot is there for the one player.
    {"ZombiesAndBunnies",
     38,
     3101,
     {"1 Box, 2 every 1", "3 QuestBox", "4 Walls", "5 Elevator", "6 Sound", "7 GameLogic", "8 Quest", "9 Chain",
      "10 Operator, 4 every 45", "190 Zombie, 20 every 45", "1090 ZombieBoss", "1140 LootSpawner, 7 every 12"},
     {{10,
       "Rifle Butt Pistol Butt FragGrenade Grenade FragGrenade FragGrenade MedKit Ragdoll Hips EmotionsLogic Sprint "
       "Injured Help"},
      {145, "Butt Ragdoll Hips EmotionsLogic Leap"},
      {190, "Claws Ragdoll Hips EmotionsLogic Sprint"},
      {1090, "Claws Ragdoll Hips BossGun BossAirStrike Bomb DropZone Bomb DropZone Bomb DropZone Bomb DropZone "
             "EmotionsLogic Sprint GasBelt GasCloud"}}},
    {"Pumpkins",
     1,
     3710,
     {"0 GameLogic", "1 Barrel, 10 every 1", "11 Operator, 78 every 45", "3521 Collectible, 20 every 1"}},
};

struct ObjectNumbers : testing::TestWithParam<Match> {};

} // namespace

// Other battle servers count as these do. Whoever makes something earlier or later gives all that follows the numbers
// of other things.
TEST_P(ObjectNumbers, AreThoseThatServersGive) {
    const Match& expected = GetParam();
    // The callback runs in the world that makes the document and again in that of the client, so
    // both know of the same event.
    OnlineMatch match(Data::LevelId(expected.level), {"Kim"}, [&] {
        LaunchParams::Init(*Engine::Resources::Load<LaunchConfig>("LaunchConfig")->LaunchParamsData());
        Engine::FromJson(Engine::Json::Parse("{\"_offlineMatchEventId\": " + std::to_string(expected.event) + "}"),
                         GameplayConfig::Instance());
    });
    match.Join("Kim");
    ASSERT_TRUE(match.Start());
    // The server passes a pointer to its battle and the client a reference. The parameter takes
    // either, as the battle itself isn't needed here.
    const auto compare = [&](const auto&) {
        EXPECT_EQ(Objects(), expected.objects);
        for (const auto& [id, parts] : expected.inside)
            EXPECT_EQ(Inside(*Vexnet::NetworkEnviroment::World().GetObject(id)), parts);
    };
    match.server->On(compare);
    match.clients[0]->On(compare);
}

namespace {

// A hero with one or two abilities and the parts that his character must have. The parts follow
// those of the two weapons, and the last ones come after the ragdoll and the emotions.
struct Loadout {
    int hero;
    std::vector<int> abilities;
    const char* parts; // of the abilities
    const char* last = "Sprint";
};

// Most rows keep the first hero and change the ability, so a wrong row points at one ability. The
// last four change the hero, and one of them also has a second ability.
const Loadout loadouts[] = {
    {1, {1}, "FragGrenade Grenade FragGrenade FragGrenade"},
    {1, {12}, "Shield Shield ShieldFlash"},
    {1, {15}, "Charge GroundCharge Charge Warning Charge Warning Charge Charge Warning Charge Warning Detonator"},
    {1, {18}, "Jetpack Landing Detonator"},
    {1, {20}, "Commando CommandoLauncher CommandoRocket CommandoRocket CommandoRocket"},
    {1, {21}, "Gravitron Gravitron Pull -"},
    {1, {23}, "Minedrop Mine Mine Mine Mine"},
    // Its upgrade gives one mine more, and a number that nothing needs.
    {1, {26}, "Mines - Mine Mine Mine Mine"},
    {1,
     {27},
     "ClusterGrenade ClusterGrenade ClusterGrenade ClusterPiece ClusterPiece ClusterPiece ClusterPiece "
     "ClusterGrenade ClusterPiece ClusterPiece ClusterPiece ClusterPiece"},
    {1, {29}, "GasGrenade GasGrenade GasGrenade GasCloud GasGrenade GasCloud"},
    {1, {31}, "Jumppad Jumppad Jumppad Launch Jumppad Launch"},
    {1,
     {32},
     "AntigravityEmitter AntigravityEmitter AntigravityEmitter AntigravityField AntigravityEmitter "
     "AntigravityField"},
    {1, {33}, "AirStrike AirStrike Bomb DropZone Bomb DropZone Bomb DropZone Bomb DropZone"},
    {1, {35}, "Hook Hook Hook"},
    {1, {37}, "Drone Visual DroneScan Rotors Drone DroneGun RemoteDrone ControlPad"},
    {1, {38}, "SmallCar Motor SmallCar CarBomb RemoteSmallCar ControlPad"},
    {1, {39}, "Ball Ball Tether"},
    {2, {1}, "FragGrenade Grenade FragGrenade FragGrenade", "Roll"},
    {4, {1}, "FragGrenade Grenade FragGrenade FragGrenade", "Sprint Scanner"},
    {5,
     {1, 2},
     "FragGrenade Grenade FragGrenade FragGrenade SmokeGrenade SmokeGrenade SmokeGrenade SmokeCloud SmokeGrenade "
     "SmokeCloud",
     "Sprint LastWord"},
    {6, {4}, "Vanish", "Sprint Deflector"},
};

// Makes a loadout that differs in hero and abilities only. The skin has the number of the hero,
// and the first ability gets one upgrade, which matters where an upgrade adds a part.
PlayerData::Preset ToPreset(const Loadout& loadout) {
    PlayerData::Preset preset;
    preset.Hero = {.Id = loadout.hero, .Level = 1, .SkinId = loadout.hero};
    preset.PrimaryWeapon = {.Id = 1, .Level = 1};
    preset.SecondaryWeapon = {.Id = 7, .Level = 1};
    preset.FirstAbility = {loadout.abilities[0], {{.Id = 2, .Level = 1}}};
    // Without a second ability its id stays as the preset has it by default.
    if (loadout.abilities.size() > 1)
        preset.SecondAbility.Id = loadout.abilities[1];
    return preset;
}

} // namespace

// Weapons, abilities, the body that falls, taunts, the dash, and what a hero has besides.
TEST(CharacterNumbers, FollowTheLoadout) {
    OnlineMatch match(Data::LevelId(1));
    // One loadout for everybody makes one character each. The active index goes back to 0 because
    // an old one could lie beyond the single preset that is left.
    for (PlayerData& player : match.document.Players) {
        player.Presets = {ToPreset(loadouts[0])};
        player.ActivePreset = 0;
    }
    // The first player gets one loadout for each row, and so a character for each. His characters
    // come first and in the order of the table, from 11 to 911 in steps of 45.
    std::vector<PlayerData::Preset>& presets = match.document.Players[0].Presets;
    presets.clear();
    std::ranges::transform(loadouts, std::back_inserter(presets), ToPreset);
    // The constructor has already made a server from the old document, so a new one must be made
    // before somebody joins.
    match.Serve();
    match.Join("Tom", OnlineMatch::Client::Role::Spectator); // others have the loadouts of their accounts
    ASSERT_TRUE(match.Start());
    const auto compare = [](const auto&) {
        constexpr int distance = 45; // between characters
        int id = FirstCharacter();
        for (const Loadout& loadout : loadouts) {
            const Vexnet::NetworkIdentity& character = *Vexnet::NetworkEnviroment::World().GetObject(id);
            EXPECT_EQ(Inside(character), "Rifle Butt Pistol Butt " + std::string(loadout.parts) +
                                             " Ragdoll Hips EmotionsLogic " + loadout.last);
            id += distance;
        }
    };
    match.server->On(compare);
    match.clients[0]->On(compare);
    // Warnings count here too, from the server as well as from the spectator.
    EXPECT_THAT(match.complaints, testing::IsEmpty());
}

// The names of the table become part of the names of the tests, which may hold letters, digits and
// underscores but no spaces.
INSTANTIATE_TEST_SUITE_P(Of, ObjectNumbers, testing::ValuesIn(matches),
                         [](const auto& info) { return std::string(info.param.name); });
