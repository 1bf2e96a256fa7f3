/*
 * Registers the fields of the matchmaking, spectating, region and tournament messages. Match data
 * travels in the records of MatchRecords.h, which bring their own conditions and apply them
 * wherever they are nested. Events and the tournament responses have no result to test and list
 * their fields unconditionally.
 */
#include "meta/messages/MatchMessages.h"
#include "meta/messages/ResponseFormFields.h"

#include "meta/Wire.h"

namespace Meta {

// Conditions follow a selector listed ahead of them. A Custom or Tournament match sends secret and
// other types omit it; spectating yields matchInfo and matchSession on MatchFound only. A
// tournament choice sends the one detail its type selects: with HeroBan, heroId goes out while
// levelId, side, abilityId and weaponClassFilter stay behind. A new TournamentMatchChoiceType with
// a detail of its own needs a conditional field here and in TournamentMatchChoice.
REFLECT(StartMatchmakingRequest, AbstractRequest, FIELD(matchType),
        FIELD(secret, WHEN(self.matchType == MatchType::Custom || self.matchType == MatchType::Tournament)))
REFLECT(StartMatchmakingRequest::Response, AbstractResponse, FIELD(body))
REFLECT(StopMatchmakingRequest, AbstractRequest)
REFLECT(OfflineMatchResultsRequest, AbstractRequest, FIELD(matchResults))
REFLECT(UpdateRegionPrioritiesRequest::RegionPriority, Engine::NoBase, FIELD(region), FIELD(priority))
REFLECT(UpdateRegionPrioritiesRequest, AbstractRequest, FIELD(regionPriorities), FIELD(manual))
REFLECT(SpectateMatchRequest, AbstractRequest, FIELD(secret))
REFLECT(SpectateMatchRequest::Response, AbstractResponse, FIELD(result),
        FIELD(matchInfo, WHEN(self.result == ResponseType::MatchFound)),
        FIELD(matchSession, WHEN(self.result == ResponseType::MatchFound)))
REFLECT(GetTournamentMatchSeriesRequest, AbstractRequest, FIELD(secret))
REFLECT(GetTournamentMatchSeriesRequest::Response, AbstractResponse, FIELD(tournamentMatchSeries))
REFLECT(MakeTournamentMatchSeriesChoiceRequest, AbstractRequest, FIELD(secret), FIELD(choice),
        FIELD(levelId, WHEN(self.choice == TournamentMatchChoiceType::Level)),
        FIELD(side, WHEN(self.choice == TournamentMatchChoiceType::Side)),
        FIELD(heroId, WHEN(self.choice == TournamentMatchChoiceType::HeroBan)),
        FIELD(abilityId, WHEN(self.choice == TournamentMatchChoiceType::AbilityBan)),
        FIELD(weaponClassFilter, WHEN(self.choice == TournamentMatchChoiceType::WeaponClassFilterBan)))
REFLECT(MakeTournamentMatchSeriesChoiceRequest::Response, AbstractResponse, FIELD(tournamentMatchSeries))
REFLECT(MatchReadyEvent, AbstractEvent, FIELD(matchInfo), FIELD(matchSession))
REFLECT(MatchmakingStartedEvent, AbstractEvent, FIELD(queueInfo))
REFLECT(MatchmakingCancelledEvent, AbstractEvent, FIELD(playerId), FIELD(name))
REFLECT(SpectatorMatchReadyEvent, AbstractEvent, FIELD(secret), FIELD(matchInfo), FIELD(matchSession))
REFLECT(PotentialMatchCreatedEvent, AbstractEvent, FIELD(matchInfo))
REFLECT(MatchmakingFailedEvent, AbstractEvent)
REFLECT(ZombieModeFinishedEvent, AbstractEvent, FIELD(bestPosition))

} // namespace Meta
