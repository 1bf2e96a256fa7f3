/*
 * Registers the fields of the leaderboard messages and of the records nested in them. Rankings and
 * the single position are listed under a Success condition, while account in the top leaderboard
 * response and both parts of the zombie mode response are unconditional. Nested records name
 * Engine::NoBase as their base, and requests without fields are still registered with just theirs.
 */
#include "meta/messages/LeaderboardMessages.h"
#include "meta/messages/ResponseFormFields.h"

#include "meta/Wire.h"

namespace Meta {

// Player is the element of Leaderboard, which the response holds twice, as global and as country.
REFLECT(GetTopLeaderboardRequest::Leaderboard::Player, Engine::NoBase, FIELD(rank), FIELD(accountInfo))
REFLECT(GetTopLeaderboardRequest::Leaderboard, Engine::NoBase, FIELD(players))
REFLECT(GetTopLeaderboardRequest, AbstractRequest, FIELD(countryCode))
REFLECT(GetTopLeaderboardRequest::Response, AbstractResponse, FIELD(result), FIELD(account),
        FIELD(globalLeaderboard, WHEN(self.result == ResponseType::Success)),
        FIELD(countryLeaderboard, WHEN(self.result == ResponseType::Success)))
REFLECT(GetTopPositionRequest, AbstractRequest, FIELD(leaderboardType),
        FIELD(competitionId, WHEN(self.leaderboardType == LeaderboardType::Competition)))
REFLECT(GetTopPositionRequest::Response, AbstractResponse, FIELD(result),
        FIELD(position, WHEN(self.result == ResponseType::Success)))
REFLECT(GetZombieModeLeaderboardRequest::ZombieModeResult, Engine::NoBase, FIELD(completedWaves),
        FIELD(completedWaveTime), FIELD(teamMembers), FIELD(isRewardClaimed))
REFLECT(GetZombieModeLeaderboardRequest, AbstractRequest)
REFLECT(GetZombieModeLeaderboardRequest::Response, AbstractResponse, FIELD(playerBestResult), FIELD(leaderboard))
REFLECT(ClaimZombieModeLeaderboardRewardRequest, AbstractRequest)

} // namespace Meta
