#include "battle/TestMatch.h"
#include "characters/input/PlayerActionInput.h"
#include "config/ids/IdExtensions.h"
#include "content/battle/LevelData.h"
#include "session/OnlineMatch.h"

#include <gmock/gmock.h>

using namespace Game;

namespace {

// Walks about, and presses one button after another.
void Play(OnlineMatch::Client& client, int second) {
    client.input.speed = 1;
    client.input.direction = static_cast<float>(second * 70 % 360);
    PlayerActionInput& action = client.action;
    action.firstAbilityButton = second % 5 == 0;
    action.secondAbilityButton = second % 5 == 1;
    action.dashButton = second % 5 == 2;
    action.switchWeapon = second % 5 == 3;
    action.reloadWeapon = second % 5 == 4;
}

struct EveryLevelOnlineTest : testing::TestWithParam<int> {};

} // namespace

// Two players, one of them with the battle's screen, and somebody who watches.
TEST_P(EveryLevelOnlineTest, IsPlayedWithoutAComplaint) {
    OnlineMatch match(Data::LevelId(GetParam()), {"Kim", "Eve"});
    match.Join("Kim").hasScreen = true;
    match.Join("Eve");
    match.Join("Ada", OnlineMatch::Client::Role::Spectator).hasScreen = true;
    ASSERT_TRUE(match.Start()) << testing::PrintToString(match.complaints);
    // Who falls in a battle royale has finished, so the bots there let the two live.
    if (LevelIdExtensions::GetData(Data::LevelId(GetParam()))->missionType == MissionType::BattleRoyale) {
        Engine::World::Scope scope(match.server->world);
        for (const auto& player : BattleManager::Instance()->GetPlayers())
            player->aiControlled = false;
    }
    match.Run(1);
    EXPECT_TRUE(match.clients.back()->On([](BattleManager& battle) { return battle.SpectatorTarget; }))
        << "there is somebody to watch";
    const auto isPlaying = [&](std::size_t client) {
        return match.clients[client]->IsPlaying();
    };
    for (int second = 0; second < 40 && isPlaying(0) && isPlaying(1); ++second) {
        Play(*match.clients[0], second);
        Play(*match.clients[1], second + 2);
        match.Run(1);
    }
    EXPECT_THAT(match.complaints, testing::IsEmpty());
}

INSTANTIATE_TEST_SUITE_P(Shipped, EveryLevelOnlineTest, testing::Values(1, 2, 3, 4, 5, 6, 7, 37, 38));
