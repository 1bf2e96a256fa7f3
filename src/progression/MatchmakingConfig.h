/*
 * Holds the matchmaking settings as plain public values, with no method that computes from them.
 * Single numbers stand beside two tables: one leads from a rating to rows of time and player
 * count, the other gives a largest difference for a range of ratings.
 */
#pragma once

#include "config/ids/Ids.h"
#include "core/frame/ConfigSingleton.h"

namespace Game {

// By which the meta server rates players and puts them together. The client only carries it in patches.
class MatchmakingConfig : public Utils::ConfigSingleton<MatchmakingConfig> {
    REFLECTED(MatchmakingConfig)

public:
    struct MinPlayersByTime {
        REFLECTED_RECORD(MinPlayersByTime)
        int time = 0;
        int minPlayers = 0;
    };
    // The table has two steps: a row for a rating carries its own list of times, so each rating
    // can have a different number of time rows.
    struct MinPlayersByRating {
        REFLECTED_RECORD(MinPlayersByRating)
        int rating = 0;
        std::vector<MinPlayersByTime> minPlayersByTime;
    };
    struct MaxRatingDelta {
        REFLECTED_RECORD(MaxRatingDelta)
        int fromRating = 0;
        int toRating = 0;
        int maxDelta = 0;
    };

    int beta = 0;
    int k = 0;
    int maxValue = 0;
    int range = 0;
    int clampDec = 0;
    int clampInc = 0;
    int bonusMin = 0;
    float bonusValue = 0;
    int rMax = 0;
    int maxBotRating = 0;
    float normalGearScoreRange = 0;
    float maxRatingGearScoreBonus = 0;
    int maxGroupRatingDelta = 0;
    int minPvpRating = 0;
    int maxConsiderableRating = 0;
    std::vector<MinPlayersByRating> minPlayersByRating;
    std::vector<MaxRatingDelta> maxRatingDeltas;
    Data::PushDataId groupInvitePushId;
    Data::PushDataId zombieGroupInvitePushId;
};

} // namespace Game
