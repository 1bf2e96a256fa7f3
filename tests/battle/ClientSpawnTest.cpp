/*
 * Builds the same battle twice from one document, as server and then as client, and compares both
 * as lists of text, one line for each character. The lists keep the order of the battle's own
 * characters, so a differing order fails just like a differing object id.
 */
#include "battle/BattleEntity.h"
#include "battle/OnlineSide.h"
#include "characters/BattleLogic.h"
#include "engine/physics/Physics.h"

#include <gmock/gmock.h>

using namespace Game;

namespace {

struct Roster : OnlineSide {
    using OnlineSide::OnlineSide;

    std::vector<std::string> Characters() {
        std::vector<std::string> characters;
        for (const Character* character : Battle().Characters()) {
            const CharacterLogic::BattleLogic& logic = *character->battleLogic;
            characters.push_back(Engine::Format("{0} {1} {2} {3} {4}", character->NetworkIdentity()->objectId,
                                                logic.playerIndex, Engine::EnumName(character->Team()),
                                                logic.playerName, logic.spawnData.hero.id.Value()));
        }
        return characters;
    }
};

} // namespace

// Else what the server tells of one character would arrive at another one.
TEST(ClientSpawn, ServerAndClientMakeTheSameCharacters) {
    const MatchInfo info = OnlineSide::MakeDocument();
    // The server's battle ends with this statement; the copied strings outlast it.
    std::vector<std::string> onServer = Roster(Vexnet::NetworkType::Server, info).Characters();
    Roster client(Vexnet::NetworkType::Client, info);
    std::vector<std::string> onClient = client.Characters();
    EXPECT_THAT(onServer, testing::Contains(testing::HasSubstr("SWAT [AB]Kim")));
    // The server tells later who plays in the place that was free.
    const std::size_t name = onServer[13].find(" 8 GANG ") + 8;
    // The search text is 8 characters long, so the cut starts at the name. What remains is an
    // empty name, the separating space and hero id 0, as on the client.
    onServer[13].replace(name, std::string::npos, " 0");
    EXPECT_EQ(onServer, onClient);
    EXPECT_EQ(client.Battle().LocalCharacter()->battleLogic->Tag, "AB");
    EXPECT_FALSE(Engine::Physics::AutoSimulation());
}
