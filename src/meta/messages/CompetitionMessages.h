/*
 * Messages for looking at competitions and collecting their rewards. A player can ask for a table,
 * claim a milestone or a final reward, or ask for current states; pushed events carry the same
 * state records when something changes. Answers with a result enum hold their payload only where
 * the result allows it, so callers check the result first.
 */
#pragma once

#include "config/ids/Ids.h"
#include "meta/Message.h"
#include "meta/messages/AccountCopy.h"
#include "meta/messages/ClanRecords.h"
#include "meta/messages/CompetitionRecords.h"
#include "meta/messages/PlayerRecords.h"
#include "meta/messages/ResponseForms.h"
#include "meta/messages/Rewards.h"

#include <cstdint>
#include <string>
#include <vector>

namespace Meta {

// Serves both player and clan tables with one request: the caller does not choose between them,
// the answer's type tells which one came.
struct GetCompetitionLeaderboardRequest : Request<GetCompetitionLeaderboardRequest> {
    REFLECTED(GetCompetitionLeaderboardRequest)

    enum class LeaderboardType : std::uint8_t { Default, HallOfFame };
    enum class ResponseType : std::uint8_t { Success, CompetitionNotAvailable, LeaderboardNotAvailable };

    Data::CompetitionDataId competitionId;
    LeaderboardType leaderboardType{};

    // Read result, then type, then the one matching table. Both result and type start at zero,
    // which means Success and Player, so an unfilled answer looks like an empty player table.
    struct Response : AbstractResponse {
        REFLECTED(Response)

        ResponseType result{};
        ParticipantType type{};
        std::vector<PlayerParticipant> playerSortedLeaderboard;
        std::vector<ClanParticipant> clanSortedLeaderboard;
    };
};

// Claims one milestone at a time, named within its competition.
struct ClaimCompetitionMilestoneRewardRequest : Request<ClaimCompetitionMilestoneRewardRequest> {
    REFLECTED(ClaimCompetitionMilestoneRewardRequest)

    enum class ResponseType : std::uint8_t { Success, CompetitionNotAvailable, MilestoneRewardCannotBeClaimed };

    Data::CompetitionDataId competitionId;
    std::uint8_t milestoneId = 0;

    // The account comes with every result; rewards, inboxMessageId and competitionStateChanged
    // only with Success. On a refusal the state is a default one and must not overwrite the known
    // standing.
    struct Response : AbstractResponse {
        REFLECTED(Response)

        ResponseType result{};
        AccountCopy account;
        std::vector<KitReward> rewards;
        std::string inboxMessageId;
        CompetitionState competitionStateChanged; // after the claim
    };
};

// Unlike a milestone claim, this also names the scheduleVersion and the position, both of which
// CompetitionFinished supplies.
struct ClaimCompetitionRewardRequest : Request<ClaimCompetitionRewardRequest> {
    REFLECTED(ClaimCompetitionRewardRequest)

    enum class ResponseType : std::uint8_t { Success, CompetitionNotAvailable, CompetitionRewardCannotBeClaimed };

    Data::CompetitionDataId competitionId;
    std::string scheduleVersion;
    std::uint16_t position = 0;

    using Response = ClaimResponse<ResponseType>;
};

// Asks without parameters and gets in one answer, as lists, the same records that the two events
// below push one by one. Handling can therefore be shared.
struct CheckCompetitionStatesRequest : Request<CheckCompetitionStatesRequest> {
    REFLECTED(CheckCompetitionStatesRequest)

    struct Response : AbstractResponse {
        REFLECTED(Response)

        std::vector<CompetitionFinished> competitionFinishedEvents;
        std::vector<CompetitionState> competitionStateChangedEvents;
        AccountCopy account;
    };
};

// RewardNotAvailable is 2 and not 1, so the numbers must stay written out.
struct ClaimEventLeaderboardRewardRequest : Request<ClaimEventLeaderboardRewardRequest> {
    REFLECTED(ClaimEventLeaderboardRewardRequest)

    enum class ResponseType : std::uint8_t { Success = 0, RewardNotAvailable = 2 };

    Data::EventId eventId;

    // Account and rewards come only with Success, so a refusal leaves the account held by the
    // caller as it is.
    struct Response : AbstractResponse {
        REFLECTED(Response)

        ResponseType result{};
        AccountCopy account;
        std::vector<KitReward> rewards;
    };
};

struct GetPlayersEventCurrencyRequest : Request<GetPlayersEventCurrencyRequest> {
    REFLECTED(GetPlayersEventCurrencyRequest)

    std::vector<std::string> playerIds;

    // There is no result here. Each entry names its own account, so match entries by account and
    // do not count on the order or number of the ids asked for.
    struct Response : AbstractResponse {
        REFLECTED(Response)

        std::vector<ExtendedAccountInfo> extendedAccountInfo;
    };
};

struct CompetitionStateChangedEvent : PushedEvent<CompetitionStateChangedEvent> {
    REFLECTED(CompetitionStateChangedEvent)

    CompetitionState state;
};

// Its state is a CompetitionFinished, with a scheduleVersion and no milestones, and not the
// CompetitionState of the event above.
struct CompetitionFinishedEvent : PushedEvent<CompetitionFinishedEvent> {
    REFLECTED(CompetitionFinishedEvent)

    CompetitionFinished state;
};

} // namespace Meta
