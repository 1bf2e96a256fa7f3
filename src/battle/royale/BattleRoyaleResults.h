#pragma once

#include "battle/MatchResultHelper.h"

namespace Game {

// One who has a place in a battle royale.
struct BattleRoyalePlayerResultData : PlayerCard {
    int Position = 0;
    int InGameDuration = 0; // seconds
    int InGameAliveDuration = 0;
    PlayerResultData::Life Life;
};

// A battle royale as it ended for one player, which may be long before the others' end.
struct BattleRoyaleMatchResultsData {
    std::string PlayerId;
    std::string MatchId;
    std::string Region;
    int BattleRoyaleId = 0;
    int LevelId = 0;
    int Position = 0;
    std::vector<BattleRoyalePlayerResultData> Players;
    Game::PlayerPatches PlayerPatches;
    std::vector<Game::BattleHistory::Entry> BattleHistory;
    bool PlayerIsFair = true;
};

} // namespace Game
