/*
 * Builds the result of a battle royale for one player out of the result of the whole match.
 * GenerateMatchResult raises the first event, lets the match helper make the full data, picks from
 * its first round what concerns this player and those who have a place, and raises the second
 * event with the finished result.
 */
#include "battle/royale/BattleRoyaleResults.h"

#include "battle/royale/BattleRoyaleGameLogic.h"

#include <algorithm>

namespace Game {

namespace {

BattleRoyalePlayerResultData MakeResult(const PlayerResultData& player) {
    BattleRoyalePlayerResultData result;
    static_cast<PlayerCard&>(result) = player;
    result.Position = player.Position;
    result.InGameDuration = player.InGameDuration;
    result.InGameAliveDuration = player.InGameAliveDuration;
    if (!player.Lifes.empty())
        result.Life = player.Lifes[0];
    return result;
}

} // namespace

BattleRoyaleMatchResultsData BattleRoyaleGameLogic::GenerateMatchResult(Player& player) {
    OnBattleRoyaleMatchResultGenerationStarted.Raise(player);
    MatchResultsData match = Battle().MatchResultHelper()->GenerateMatchResult();
    BattleRoyaleMatchResultsData result;
    result.PlayerId = player.id;
    result.MatchId = match.MatchId;
    result.Region = match.Region;
    result.BattleRoyaleId = _data->id;
    result.LevelId = match.LevelId;
    for (const PlayerResultData& other : match.Rounds[0].Players) {
        // Position 0 means no place, so positions 0, 3 and 5 give two entries. The player's own
        // position is copied below even if it is 0.
        if (other.Position > 0)
            result.Players.push_back(MakeResult(other));
        if (other.PlayerId == player.id) {
            result.Position = other.Position;
            result.PlayerIsFair = other.PlayerIsFair;
        }
    }
    const auto patches = std::ranges::find(match.PlayerPatches, player.id, &PlayerPatches::PlayerId);
    if (patches != match.PlayerPatches.end())
        result.PlayerPatches = *patches;
    result.BattleHistory = std::move(match.BattleHistory);
    OnBattleRoyaleMatchResultGenerationFinished.Raise(result);
    return result;
}

} // namespace Game
