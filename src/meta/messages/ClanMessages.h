/*
 * Declares the requests a player makes about clans, with their replies, and the events that report
 * clan changes, kicks and invites. A request names its reply as Response, either a shared form
 * filled in with its ResponseType or a struct of its own. Where a clan comes back it is an
 * optional beside a membershipVersion, or a list of previews for searches, recommendations and
 * leaderboards. Which members of a reply are filled depends on its result, by the conditions in
 * ClanMessages.cpp, so read the result first.
 */
#pragma once

#include "config/ids/Ids.h"
#include "core/text/Language.h"
#include "meta/CheatType.h"
#include "meta/Message.h"
#include "meta/messages/AccountCopy.h"
#include "meta/messages/ClanRecords.h"
#include "meta/messages/ResponseForms.h"

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace Meta {

struct CreateClanRequest : Request<CreateClanRequest> {
    REFLECTED(CreateClanRequest)

    enum class ResponseType : std::uint8_t {
        // Being first, this is 0 and thus the value of a result that was never set. The rest count
        // up from it, so BannedTag is 6, and a new enumerator belongs at the end to keep those
        // numbers.
        Success,
        AlreadyInClan,
        InvalidInput,
        WrongClanNameLength,
        WrongTagLength,
        BannedClanName,
        BannedTag
    };

    std::string country, name, tag;
    Data::ClanIconId iconId;
    Data::ClanFlagId flagId;
    ClanEntryPolicy entryPolicy{};
    std::uint16_t minRating = 0;
    std::string message;

    using Response = ClanResponse<ResponseType>;
};

struct SearchClansRequest : Request<SearchClansRequest> {
    REFLECTED(SearchClansRequest)

    std::string country, query;

    struct Response : AbstractResponse {
        REFLECTED(Response)

        std::vector<ClanPreviewInfo> clans;
    };
};

struct JoinClanRequest : Request<JoinClanRequest> {
    REFLECTED(JoinClanRequest)

    enum class ResponseType : std::uint8_t {
        Success,
        // Not a plain refusal: like Success, it comes with membershipVersion and clan.
        AlreadyInClan,
        ClanIsPrivate,
        ClanIsFull,
        NotEnoughRating,
        ClanJoiningTimeout
    };

    std::string clanId;

    struct Response : AbstractResponse {
        REFLECTED(Response)

        ResponseType result{};
        std::uint32_t membershipVersion = 0;
        // Filled for Success and AlreadyInClan only, so check it before dereferencing.
        std::optional<Clan> clan;
        // Carried only with ClanJoiningTimeout. With other results 0 means nothing was sent, not
        // that the wait is over.
        std::uint32_t remainingSeconds = 0;
    };
};

struct SendClanInviteRequest : Request<SendClanInviteRequest> {
    REFLECTED(SendClanInviteRequest)

    enum class ResponseType : std::uint8_t {
        Success,
        AlreadyInClan,
        InviteeInvitesLimitExceeded,
        InviteDenied,
        NotEnoughRating
    };

    std::string inviteeId;

    using Response = ResultResponse<ResponseType>;
};

struct RespondToClanInviteRequest : Request<RespondToClanInviteRequest> {
    REFLECTED(RespondToClanInviteRequest)

    enum class ResponseType : std::uint8_t {
        // From AlreadyInClan on, the numbers match those of JoinClanRequest except for the name at
        // 2: ClanInviteExpired here, ClanIsPrivate there. They are still separate types and don't
        // convert into each other.
        Success,
        AlreadyInClan,
        ClanInviteExpired,
        ClanIsFull,
        NotEnoughRating,
        ClanJoiningTimeout
    };

    std::string clanId;
    bool accept = false;

    struct Response : AbstractResponse {
        REFLECTED(Response)

        bool accept = false;
        // Meaningful only when accept is true. After a refusal it still reads as Success, its
        // default.
        ResponseType result{};
        std::uint32_t membershipVersion = 0;
        std::optional<Clan> clan;
        std::uint32_t remainingSeconds = 0;
        // Carried in every case, after a refusal and a failed join too.
        std::vector<ClanInvite> invites;
    };
};

struct LeaveClanRequest : Request<LeaveClanRequest> {
    REFLECTED(LeaveClanRequest)

    enum class ResponseType : std::uint8_t { Success, LastMember };

    bool ignoreLastMember = false;

    using Response = ClanAccountResponse<ResponseType>;
};

struct KickClanMemberRequest : Request<KickClanMemberRequest> {
    REFLECTED(KickClanMemberRequest)

    enum class ResponseType : std::uint8_t { Success, NotPermitted, KickLimitExceeded };

    std::string memberId;

    struct Response : AbstractResponse {
        REFLECTED(Response)

        ResponseType result{};
        // Only KickLimitExceeded brings secondsUntilLimitTtl. The membershipVersion, like the
        // clan, is carried with each result, NotPermitted included.
        std::uint32_t secondsUntilLimitTtl = 0, membershipVersion = 0;
        std::optional<Clan> clan;
    };
};

struct ChangeClanMemberRoleRequest : Request<ChangeClanMemberRoleRequest> {
    REFLECTED(ChangeClanMemberRoleRequest)

    enum class ResponseType : std::uint8_t { Success, NotPermitted };

    std::string memberId;
    ClanMemberRole role{};

    using Response = ClanResponse<ResponseType>;
};

// Changes one attribute, the one it names.
struct UpdateClanRequest : Request<UpdateClanRequest> {
    REFLECTED(UpdateClanRequest)

    enum class Attribute : std::uint8_t { Country, Name, Tag, IconId, FlagId, EntryPolicy, MinRating, Message };
    // Numbered like the results of CreateClanRequest, except that 1 is NotPermitted here and
    // AlreadyInClan there.
    enum class ResponseType : std::uint8_t {
        Success,
        NotPermitted,
        InvalidInput,
        WrongClanNameLength,
        WrongTagLength,
        BannedClanName,
        BannedTag
    };

    // Has to be set along with the member it names. It starts as Country, so a request with only
    // name filled in would carry country and leave the name behind.
    Attribute attribute{};
    std::string country, name, tag;
    Data::ClanIconId iconId;
    Data::ClanFlagId flagId;
    ClanEntryPolicy entryPolicy{};
    std::uint16_t minRating = 0;
    std::string message;

    using Response = ClanResponse<ResponseType>;
};

struct GetClanInfoRequest : Request<GetClanInfoRequest> {
    REFLECTED(GetClanInfoRequest)

    std::string clanId;

    struct Response : AbstractResponse {
        REFLECTED(Response)

        std::optional<ClanInfo> clan;
    };
};

struct DonateToIncreaseClanCapacityRequest : Request<DonateToIncreaseClanCapacityRequest> {
    REFLECTED(DonateToIncreaseClanCapacityRequest)

    enum class ResponseType : std::uint8_t {
        Success,
        NoClan,
        NotEnoughSoftCurrency,
        NotEnoughHardCurrency,
        AlreadyIncreased
    };

    std::uint8_t donationCapacityLevel = 0;

    using Response = ClanAccountResponse<ResponseType>;
};

// The clan itself follows as an event.
struct GetMyClanRequest : Request<GetMyClanRequest> {
    REFLECTED(GetMyClanRequest)

    using Response = EmptyResponse;
};

struct GetClanRecommendationsRequest : Request<GetClanRecommendationsRequest> {
    REFLECTED(GetClanRecommendationsRequest)

    std::string country;

    struct Response : AbstractResponse {
        REFLECTED(Response)

        std::vector<ClanPreviewInfo> clans;
    };
};

struct GetClanLeaderboardRequest : Request<GetClanLeaderboardRequest> {
    REFLECTED(GetClanLeaderboardRequest)

    std::string country;

    struct Response : AbstractResponse {
        REFLECTED(Response)

        std::vector<ClanPreviewInfo> clans;
    };
};

struct JoinSuitableClanRequest : Request<JoinSuitableClanRequest> {
    REFLECTED(JoinSuitableClanRequest)

    enum class ResponseType : std::uint8_t { Success, JoinSuitableClanUnavailable, FailedToJoinSuitableClan };

    Language language{};
    // Holds -128 to 127. An offset in hours fits, but five hours written as 300 minutes would not.
    std::int8_t timezoneOffset = 0;

    // Only Success brings the clan and its membershipVersion here, unlike the reply to
    // JoinClanRequest, where AlreadyInClan does so as well.
    struct Response : AbstractResponse {
        REFLECTED(Response)

        ResponseType result{};
        std::uint32_t membershipVersion = 0;
        std::optional<Clan> clan;
    };
};

struct UseClanCheatRequest : Request<UseClanCheatRequest> {
    REFLECTED(UseClanCheatRequest)

    enum class ResponseType : std::uint8_t { Success, CheatError, NonTestEnvironment };

    CheatType type{};
    // Strings whatever the cheat type is, so a number has to be written out as text first.
    std::vector<std::string> parameters;

    struct Response : AbstractResponse {
        REFLECTED(Response)

        ResponseType result{};
        std::uint32_t membershipVersion = 0;
        std::optional<Clan> clan;
    };
};

struct ClanChangedEvent : PushedEvent<ClanChangedEvent> {
    REFLECTED(ClanChangedEvent)

    std::uint32_t membershipVersion = 0;
    // Carried without a condition: the optional alone tells whether there is a clan, so a handler
    // must deal with an empty one.
    std::optional<Clan> clan;
};

struct ClanKickEvent : PushedEvent<ClanKickEvent> {
    REFLECTED(ClanKickEvent)

    std::uint32_t membershipVersion = 0;
    std::optional<Clan> clan;
    // Comes in the same event as the clan, so a handler can update both from one message.
    AccountCopy account;
};

struct ClanInvitesEvent : PushedEvent<ClanInvitesEvent> {
    REFLECTED(ClanInvitesEvent)

    std::vector<ClanInvite> invites;
};

} // namespace Meta
