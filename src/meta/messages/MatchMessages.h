/*
 * Defines how a player enters and leaves matchmaking, reports an offline match, spectates, and
 * takes part in the choices of a tournament series. The start request is answered with a
 * MatchmakingInfo, while pushed events report that matchmaking started, found a potential match,
 * is ready, was cancelled or failed. MatchInfo says what the match is and MatchSession how to
 * reach it, so a message with MatchInfo alone is not enough to join.
 */
#pragma once

#include "config/ids/Ids.h"
#include "meta/GZipObject.h"
#include "meta/MatchType.h"
#include "meta/Message.h"
#include "meta/messages/MatchRecords.h"
#include "meta/messages/ResponseForms.h"

#include <cstdint>
#include <string>
#include <vector>

namespace Meta {

struct StartMatchmakingRequest : Request<StartMatchmakingRequest> {
    REFLECTED(StartMatchmakingRequest)

    MatchType matchType{};
    // Needed for Custom and Tournament matches; for other types it is dropped from the message
    // even when set.
    std::string secret;

    struct Response : AbstractResponse {
        REFLECTED(Response)

        MatchmakingInfo body;
    };
};

struct StopMatchmakingRequest : Request<StopMatchmakingRequest> {
    REFLECTED(StopMatchmakingRequest)

    enum class ResponseType : std::uint8_t { Success, AlreadyMatched };

    using Response = ResultResponse<ResponseType>;
};

// The whole result of a match that this device decided.
struct OfflineMatchResultsRequest : Request<OfflineMatchResultsRequest> {
    REFLECTED(OfflineMatchResultsRequest)

    enum class ResponseType : std::uint8_t { Success, ReachedLimitsOfflineMatch };

    // Carried as one GZipObject and not as separate reflected fields, so the field lists here do
    // not describe its contents.
    GZipObject matchResults{};

    using Response = ResultResponse<ResponseType>;
};

// Derives from BackgroundRequest, where the other requests in this header use Request.
struct UpdateRegionPrioritiesRequest : BackgroundRequest<UpdateRegionPrioritiesRequest> {
    REFLECTED(UpdateRegionPrioritiesRequest)

    struct RegionPriority {
        REFLECTED_RECORD(RegionPriority)

        std::string region;
        std::uint16_t priority = 0;
    };

    std::vector<RegionPriority> regionPriorities;
    bool manual = false;

    using Response = AccountResponse;
};

struct SpectateMatchRequest : Request<SpectateMatchRequest> {
    REFLECTED(SpectateMatchRequest)

    enum class ResponseType : std::uint8_t { MatchFound, MatchNotReady, TooManySpectators };

    std::string secret;

    struct Response : AbstractResponse {
        REFLECTED(Response)

        ResponseType result{};
        // Carried on MatchFound only, as is matchSession. MatchFound is 0, so a
        // default-constructed response already holds it; set result explicitly.
        MatchInfo matchInfo;
        MatchSession matchSession;
    };
};

struct GetTournamentMatchSeriesRequest : Request<GetTournamentMatchSeriesRequest> {
    REFLECTED(GetTournamentMatchSeriesRequest)

    std::string secret;

    struct Response : AbstractResponse {
        REFLECTED(Response)

        TournamentMatchSeries tournamentMatchSeries;
    };
};

// Only the detail selected by choice is sent. The default is Level, so filling in heroId for a ban
// but leaving choice unset would send levelId and lose the ban. The response returns the whole
// series, as GetTournamentMatchSeriesRequest does.
struct MakeTournamentMatchSeriesChoiceRequest : Request<MakeTournamentMatchSeriesChoiceRequest> {
    REFLECTED(MakeTournamentMatchSeriesChoiceRequest)

    std::string secret;
    TournamentMatchChoiceType choice{};
    Data::LevelId levelId;
    TournamentMatchChoiceSide side{};
    Data::HeroId heroId;
    Data::AbilityId abilityId;
    Data::WeaponClassFilter weaponClassFilter;

    struct Response : AbstractResponse {
        REFLECTED(Response)

        TournamentMatchSeries tournamentMatchSeries;
    };
};

struct MatchReadyEvent : PushedEvent<MatchReadyEvent> {
    REFLECTED(MatchReadyEvent)

    MatchInfo matchInfo;
    MatchSession matchSession;
};

struct MatchmakingStartedEvent : PushedEvent<MatchmakingStartedEvent> {
    REFLECTED(MatchmakingStartedEvent)

    QueueInfo queueInfo;
};

struct MatchmakingCancelledEvent : PushedEvent<MatchmakingCancelledEvent> {
    REFLECTED(MatchmakingCancelledEvent)

    std::string playerId, name;
};

struct SpectatorMatchReadyEvent : PushedEvent<SpectatorMatchReadyEvent> {
    REFLECTED(SpectatorMatchReadyEvent)

    std::string secret;
    MatchInfo matchInfo;
    MatchSession matchSession;
};

// Has no MatchSession, so it gives nothing to connect to; MatchReadyEvent brings that.
struct PotentialMatchCreatedEvent : PushedEvent<PotentialMatchCreatedEvent> {
    REFLECTED(PotentialMatchCreatedEvent)

    MatchInfo matchInfo;
};

// Carries no reason; the states that explain a refusal are in MatchmakingInfo.
struct MatchmakingFailedEvent : PushedEvent<MatchmakingFailedEvent> {
    REFLECTED(MatchmakingFailedEvent)
};

struct ZombieModeFinishedEvent : PushedEvent<ZombieModeFinishedEvent> {
    REFLECTED(ZombieModeFinishedEvent)

    std::uint8_t bestPosition = 0;
};

} // namespace Meta
