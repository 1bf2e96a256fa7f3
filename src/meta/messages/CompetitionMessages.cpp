#include "meta/messages/CompetitionMessages.h"
#include "meta/messages/ResponseFormFields.h"

#include "meta/Wire.h"

namespace Meta {

REFLECT(CompetitionState, Engine::NoBase, FIELD(competitionId), FIELD(position), FIELD(points),
        FIELD(claimedMilestoneIds), FIELD(completedMilestoneIds))
REFLECT(CompetitionFinished, Engine::NoBase, FIELD(competitionId), FIELD(scheduleVersion), FIELD(position),
        FIELD(points))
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
REFLECT(GetCompetitionLeaderboardRequest::PlayerParticipant, Engine::NoBase, FIELD(rank), FIELD(points),
        FIELD(accountInfo))
REFLECT(GetCompetitionLeaderboardRequest::ClanParticipant, Engine::NoBase, FIELD(rank), FIELD(points),
        FIELD(clanPreviewInfo))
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
REFLECT(GetPlayersEventCurrencyRequest::ExtendedAccountInfo, Engine::NoBase, FIELD(accountInfo), FIELD(eventCurrency))
REFLECT(GetPlayersEventCurrencyRequest, AbstractRequest, FIELD(playerIds))
REFLECT(GetPlayersEventCurrencyRequest::Response, AbstractResponse, FIELD(extendedAccountInfo))
REFLECT(CompetitionStateChangedEvent, AbstractEvent, FIELD(state))
REFLECT(CompetitionFinishedEvent, AbstractEvent, FIELD(state))

} // namespace Meta
