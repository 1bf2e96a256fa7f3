/*
 * Registers the matchmaking settings and the three kinds of table rows in them with reflection.
 * MinPlayersByTime comes before MinPlayersByRating, which holds a list of it, and the config that
 * holds the outer lists comes last.
 */
#include "progression/MatchmakingConfig.h"

#include "engine/reflect/Reflect.h"

namespace Game {

// A name in FIELD has to match its member in the header, so renaming one means changing both.
REFLECT(MatchmakingConfig::MinPlayersByTime, Engine::NoBase, FIELD(time), FIELD(minPlayers))
REFLECT(MatchmakingConfig::MinPlayersByRating, Engine::NoBase, FIELD(rating), FIELD(minPlayersByTime))
REFLECT(MatchmakingConfig::MaxRatingDelta, Engine::NoBase, FIELD(fromRating), FIELD(toRating), FIELD(maxDelta))
REFLECT(MatchmakingConfig, Engine::ConfigAsset, FIELD(beta), FIELD(k), FIELD(maxValue), FIELD(range), FIELD(clampDec),
        FIELD(clampInc), FIELD(bonusMin), FIELD(bonusValue), FIELD(rMax), FIELD(maxBotRating),
        FIELD(normalGearScoreRange), FIELD(maxRatingGearScoreBonus), FIELD(maxGroupRatingDelta), FIELD(minPvpRating),
        FIELD(maxConsiderableRating), FIELD(minPlayersByRating), FIELD(maxRatingDeltas),
        FIELD(groupInvitePushId, Engine::NoPatch), FIELD(zombieGroupInvitePushId, Engine::NoPatch))

} // namespace Game
