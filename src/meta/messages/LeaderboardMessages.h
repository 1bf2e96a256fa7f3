/*
 * Defines requests for the top players, for one position in a ranking, for zombie mode results and
 * for claiming their reward. Enums and records are nested in the request that uses them, so a name
 * such as ResponseType is a separate type in each place. The claim request carries no data and
 * takes its response from the shared ClaimResponse form.
 */
#pragma once

#include "config/ids/Ids.h"
#include "meta/Message.h"
#include "meta/messages/AccountCopy.h"
#include "meta/messages/PlayerRecords.h"
#include "meta/messages/ResponseForms.h"

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace Meta {

struct GetTopLeaderboardRequest : Request<GetTopLeaderboardRequest> {
    REFLECTED(GetTopLeaderboardRequest)

    enum class ResponseType : std::uint8_t { Success, LeaderboardUnavailable };
    struct Leaderboard {
        REFLECTED_RECORD(Leaderboard)

        struct Player {
            REFLECTED_RECORD(Player)

            std::uint32_t rank = 0;
            AccountInfo accountInfo;
        };

        std::vector<Player> players;
    };

    std::string countryCode;

    struct Response : AbstractResponse {
        REFLECTED(Response)

        ResponseType result{};
        // Part of the response whatever the result, unlike the two leaderboards below.
        AccountCopy account;
        // Neither is carried on LeaderboardUnavailable, so check result before treating them as
        // having no players.
        Leaderboard globalLeaderboard, countryLeaderboard;
    };
};

struct GetTopPositionRequest : Request<GetTopPositionRequest> {
    REFLECTED(GetTopPositionRequest)

    enum class LeaderboardType : std::uint8_t { Rating, Competition };
    enum class ResponseType : std::uint8_t { Success, ServiceUnavailable };

    LeaderboardType leaderboardType{};
    // Sent only when leaderboardType is Competition; the default type is Rating, so setting this
    // id alone does not send it.
    Data::CompetitionDataId competitionId;

    struct Response : AbstractResponse {
        REFLECTED(Response)

        ResponseType result{};
        // Meaningful with Success only; a 0 next to ServiceUnavailable is just the default.
        std::uint32_t position = 0;
    };
};

struct GetZombieModeLeaderboardRequest : Request<GetZombieModeLeaderboardRequest> {
    REFLECTED(GetZombieModeLeaderboardRequest)

    struct ZombieModeResult {
        REFLECTED_RECORD(ZombieModeResult)

        std::uint8_t completedWaves = 0;
        std::uint16_t completedWaveTime = 0;
        std::vector<AccountInfo> teamMembers;
        bool isRewardClaimed = false;
    };

    struct Response : AbstractResponse {
        REFLECTED(Response)

        std::optional<ZombieModeResult> playerBestResult;
        // Uses the same record as the player's own best, which is optional and has to be tested
        // before it is read.
        std::vector<ZombieModeResult> leaderboard;
    };
};

struct ClaimZombieModeLeaderboardRewardRequest : Request<ClaimZombieModeLeaderboardRewardRequest> {
    REFLECTED(ClaimZombieModeLeaderboardRewardRequest)

    enum class ResponseType : std::uint8_t { Success, NoReward };

    using Response = ClaimResponse<ResponseType>;
};

} // namespace Meta
