/*
 * Lists the reflected fields of the competition messages. Conditions keep result data out of
 * failed answers, and the leaderboard answer also chooses between two tables. The reward claim has
 * only its request here, as its answer is a common form.
 */
#include "meta/messages/CompetitionMessages.h"
#include "meta/messages/ResponseFormFields.h"

#include "meta/Wire.h"

namespace Meta {

// A leaderboard answer depends on two steps: result must be Success for type to count, and type
// then picks one table. Success with Clan brings clanSortedLeaderboard alone; a failed result
// brings neither type nor table. A milestone claim returns the account with every result, but an
// event leaderboard claim returns it only on Success.
REFLECT(GetCompetitionLeaderboardRequest, AbstractRequest, FIELD(competitionId), FIELD(leaderboardType))
REFLECT(GetCompetitionLeaderboardRequest::Response, AbstractResponse, FIELD(result),
        FIELD(type, WHEN(self.result == ResponseType::Success)),
        FIELD(playerSortedLeaderboard,
              WHEN(self.result == ResponseType::Success && self.type == ParticipantType::Player)),
        FIELD(clanSortedLeaderboard, WHEN(self.result == ResponseType::Success && self.type == ParticipantType::Clan)))
REFLECT(ClaimCompetitionMilestoneRewardRequest, AbstractRequest, FIELD(competitionId), FIELD(milestoneId))
REFLECT(ClaimCompetitionMilestoneRewardRequest::Response, AbstractResponse, FIELD(result), FIELD(account),
        FIELD(rewards, WHEN(self.result == ResponseType::Success)),
        FIELD(inboxMessageId, WHEN(self.result == ResponseType::Success)),
        FIELD(competitionStateChanged, WHEN(self.result == ResponseType::Success)))
REFLECT(ClaimCompetitionRewardRequest, AbstractRequest, FIELD(competitionId), FIELD(scheduleVersion), FIELD(position))
REFLECT(CheckCompetitionStatesRequest, AbstractRequest)
REFLECT(CheckCompetitionStatesRequest::Response, AbstractResponse, FIELD(competitionFinishedEvents),
        FIELD(competitionStateChangedEvents), FIELD(account))
REFLECT(ClaimEventLeaderboardRewardRequest, AbstractRequest, FIELD(eventId))
REFLECT(ClaimEventLeaderboardRewardRequest::Response, AbstractResponse, FIELD(result),
        FIELD(account, WHEN(self.result == ResponseType::Success)),
        FIELD(rewards, WHEN(self.result == ResponseType::Success)))
REFLECT(GetPlayersEventCurrencyRequest, AbstractRequest, FIELD(playerIds))
REFLECT(GetPlayersEventCurrencyRequest::Response, AbstractResponse, FIELD(extendedAccountInfo))
REFLECT(CompetitionStateChangedEvent, AbstractEvent, FIELD(state))
REFLECT(CompetitionFinishedEvent, AbstractEvent, FIELD(state))

} // namespace Meta
