#include "battle/BattleEntity.h"
#include "battle/zombies/ZombieModeGameLogic.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "session/OnlineMatch.h"

#include <gmock/gmock.h>

using namespace Game;

namespace {

struct Seen {
    int wave = 0;
    bool isActive = false;
    int percent = 0;
    std::size_t living = 0;
    bool operator==(const Seen&) const = default;
};

Seen Look(const BattleManager& battle) {
    const auto& rules = static_cast<const ZombieModeGameLogic&>(*battle.GameLogic());
    Seen seen{rules.Wave(), rules.WaveActive(), rules.WaveActive() ? rules.ZombiesLeftPercentInt() : 0};
    for (const Character* character : battle.Characters())
        seen.living += character->Team() == TeamId::ZOMBIE && character->battleLogic->sync.isActiveAvatar &&
                       !character->Health()->IsDead;
    return seen;
}

} // namespace

// Two players from the beginning, and one who comes when the first wave is there.
TEST(ZombieModeOnlineTest, EverybodySeesTheSameFloorAlsoWhoComesLate) {
    OnlineMatch match(Data::LevelId(38), {"Kim", "Eve", "Ada"});
    match.Join("Kim").hasScreen = true;
    match.Join("Eve");
    ASSERT_TRUE(match.Start()) << testing::PrintToString(match.complaints);
    ASSERT_TRUE(match.RunUntil(
        [&] { return match.clients[0]->On([](BattleManager& battle) { return Look(battle).living > 2; }); }, 40));
    OnlineMatch::Client& late = match.Join("Ada");
    ASSERT_TRUE(match.RunUntil([&] { return late.IsPlaying(); }, 20));
    match.Run(2);
    const Seen first = match.clients[0]->On(Look);
    EXPECT_TRUE(first.isActive);
    EXPECT_GT(first.living, 0u);
    for (const auto& client : match.clients)
        EXPECT_EQ(client->On(Look), first) << client->name;
    EXPECT_THAT(match.complaints, testing::IsEmpty());
}
