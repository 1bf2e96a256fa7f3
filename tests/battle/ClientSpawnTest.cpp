#include "battle/BattleEntity.h"
#include "battle/TestMatch.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/WorldState.h"
#include "characters/BattleLogic.h"
#include "engine/physics/Physics.h"
#include "session/WorldStateExtensions.h"

#include <gmock/gmock.h>

using namespace Game;
using Vexnet::NetworkEnviroment;

namespace {

MatchInfo MakeDocument() {
    TestMatch match(4);
    MatchInfo info = MatchInfo::GenerateFakeMatchInfo(Data::LevelId(1),
                                                      {BattleManager::Player::CreateLocalPlayer(TeamId::SWAT, {})});
    info.Players[0].Name = "Kim";
    info.Players[0].Tag = "AB";
    info.Players.pop_back(); // one place is left to a bot
    return info;
}

// One side of an online match, from the level to the start.
struct Side : TestMatch {
    Side(Vexnet::NetworkType type, const MatchInfo& info) : TestMatch(9) {
        NetworkEnviroment::Init(type, *Vexnet::NetworkConfig::Instance());
        RunUntil([] { return BattleManager::Instance() != nullptr; }, 1);
        BattleManager& battle = Battle();
        battle.SetLevelId(Data::LevelId(info.LevelId));
        battle.ProcessMapLoaded(info);
        Vexnet::WorldState& world = NetworkEnviroment::World();
        world.Init(false);
        if (NetworkEnviroment::IsClient())
            battle.ClientSpawnBattleObjects(info);
        else
            battle.SpawnBattleObjects(info.BattlePlayers(), info);
        world.SetCountdownUntilPreparation(0);
        WorldStateExtensions::PrepareComponents(world);
        battle.StartBattle();
        RunUntil([] { return false; }, 0.1);
    }

    std::vector<std::string> Characters() {
        std::vector<std::string> characters;
        for (const Character* character : Battle().Characters()) {
            const CharacterLogic::BattleLogic& logic = *character->battleLogic;
            characters.push_back(Engine::Format("{0} {1} {2} {3} {4}", character->NetworkIdentity()->objectId,
                                                logic.playerIndex, Engine::EnumName(character->BattleEntity()->teamId),
                                                logic.playerName, logic.spawnData.hero.id.Value()));
        }
        return characters;
    }
};

} // namespace

// Else what the server tells of one character would arrive at another one.
TEST(ClientSpawn, ServerAndClientMakeTheSameCharacters) {
    const MatchInfo info = MakeDocument();
    std::vector<std::string> onServer = Side(Vexnet::NetworkType::Server, info).Characters();
    Side client(Vexnet::NetworkType::Client, info);
    std::vector<std::string> onClient = client.Characters();
    EXPECT_THAT(onServer, testing::Contains(testing::HasSubstr("SWAT [AB]Kim")));
    // The server tells later who plays in the place that was free.
    const std::size_t name = onServer[10].find(" 8 GANG ") + 8;
    onServer[10].replace(name, std::string::npos, " 0");
    EXPECT_EQ(onServer, onClient);
    EXPECT_EQ(client.Battle().LocalCharacter()->battleLogic->Tag, "AB");
    EXPECT_FALSE(Engine::Physics::AutoSimulation());
}
