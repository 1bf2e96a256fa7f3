/*
 * Declares the messages around a session: login, keep-alive, account choice and linking, voice
 * chat, push tokens and a few single actions. Each request struct names its reply as a nested
 * Response, either written out or taken from a shared form, so the type of the request also gives
 * the type of the answer. Result enums are nested as well and belong to their own request only.
 * Several reply members have meaning only for certain results; the conditions are in the
 * reflection lists of the matching source, and both places must change together.
 */
#pragma once

#include "config/settings/ABTest.h"
#include "core/text/Language.h"
#include "meta/CheatType.h"
#include "meta/Message.h"
#include "meta/messages/AccountCopy.h"
#include "meta/messages/ResponseForms.h"
#include "meta/messages/Rewards.h"
#include "meta/messages/SocialRecords.h"

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace Meta {

// The login. What depends on the time of the session follows in the reply: the account, newer configuration, the group.
struct AuthRequest : Request<AuthRequest> {
    REFLECTED(AuthRequest)

    enum class CredentialType : std::uint8_t { None, OrsantaStore, OrsantaReconnectToken };
    // Carries the time left as a span, not as a point in time like metaTimestamp in the reply.
    struct Sale {
        REFLECTED_RECORD(Sale)

        std::string id;
        std::uint32_t remainingSeconds = 0;
    };

    static constexpr std::string_view newcomer = "new"; // as the user: nobody who has played on this device

    std::string deviceId, patchSha1;
    Language language{};
    std::string localizationPatchSha1;
    std::int8_t timezoneOffset = 0; // whole hours
    std::optional<std::string> groupIdToLeave;
    // Decides which of the strings below are sent. None, the default, sends no userId at all.
    CredentialType credentialType{};
    // Only bundleVersion is sent with every credential type; the other four depend on
    // credentialType, and a value set for the wrong type is left out silently.
    std::string userId, otpHash, playerCurrency, reconnectToken, bundleVersion;

    struct Response : AbstractResponse {
        REFLECTED(Response)

        AccountCopy account;
        std::string publicId;
        // Says whether patch is present. While it is false, patch keeps its empty default and must
        // not be applied. The localization pair below works the same way, independently of this
        // one.
        bool updatePatch = false;
        DataPatch patch;
        bool updateLocalizationPatch = false;
        DataPatch localizationPatch;
        std::uint32_t metaTimestamp = 0; // the server's clock, in Unix seconds
        std::uint32_t previousLoginTimestamp = 0;
        std::vector<Sale> sales;
        std::vector<ABTest> abTests;
        // May be absent. AuthRequest has a member of the same name, which is sent with the
        // credential type OrsantaReconnectToken.
        std::optional<std::string> reconnectToken;
        std::optional<GroupInfo> group;
    };
};

// The request has no members; the reply is where a client learns that the server is draining.
struct PingRequest : BackgroundRequest<PingRequest> {
    REFLECTED(PingRequest)

    struct Response : AbstractResponse {
        REFLECTED(Response)

        bool draining = false; // the server ends soon; the next one is ready
    };
};

// Who else plays on this device and isn't there now.
struct ListAccountsRequest : BackgroundRequest<ListAccountsRequest> {
    REFLECTED(ListAccountsRequest)

    struct OwnAccount {
        REFLECTED_RECORD(OwnAccount)

        std::string playerId;
        // The same short description that the linking replies use for a mismatched account, here
        // together with the playerId.
        MismatchedAccount account;
    };
    struct Response : AbstractResponse {
        REFLECTED(Response)

        std::vector<OwnAccount> accounts; // who was there last stands first
    };

    bool isAsked = false; // the player has yet to say who he is, and somebody else here may be that one
};

// The reply carries no data of its own, so the account's content has to come by another message.
struct ChooseSocialAccountRequest : Request<ChooseSocialAccountRequest> {
    REFLECTED(ChooseSocialAccountRequest)

    std::string deviceId, socialId;

    using Response = EmptyResponse;
};

// On AccountsMismatch the reply describes the other account; on Success mismatchedAccount is not
// sent and keeps its defaults.
struct SocialAuthRequest : BackgroundRequest<SocialAuthRequest> {
    REFLECTED(SocialAuthRequest)

    enum class ResponseType : std::uint8_t { Success, AccountsMismatch };

    std::string socialId;

    struct Response : AbstractResponse {
        REFLECTED(Response)

        ResponseType result{};
        MismatchedAccount mismatchedAccount;
    };
};

struct GetVoiceChatLoginTokenRequest : Request<GetVoiceChatLoginTokenRequest> {
    REFLECTED(GetVoiceChatLoginTokenRequest)

    struct Response : AbstractResponse {
        REFLECTED(Response)

        std::string accessToken;
    };
};

struct GetTeamVoiceChatInfoRequest : Request<GetTeamVoiceChatInfoRequest> {
    REFLECTED(GetTeamVoiceChatInfoRequest)

    enum class RespoonseType : std::uint8_t { Success, NoActiveChat };

    struct Response : AbstractResponse {
        REFLECTED(Response)

        RespoonseType result{};
        // Both are sent only on Success. With NoActiveChat they stay empty, so check result before
        // using them.
        std::string channelName, accessToken;
    };
};

struct AddPushDeviceTokenRequest : Request<AddPushDeviceTokenRequest> {
    REFLECTED(AddPushDeviceTokenRequest)

    std::string pushDeviceToken, language;
    // One signed byte, like timezoneOffset in AuthRequest. The language beside it is a plain
    // string here, not the Language enum of the login.
    std::int8_t timezone = 0;

    using Response = EmptyResponse;
};

// Has one more result than SocialAuthRequest: TokenInvalid, which like Success comes without a
// mismatchedAccount.
struct AppleSignInRequest : Request<AppleSignInRequest> {
    REFLECTED(AppleSignInRequest)

    enum class ResponseType : std::uint8_t { Success, AccountsMismatch, TokenInvalid };

    std::string token;

    struct Response : AbstractResponse {
        REFLECTED(Response)

        ResponseType result{};
        MismatchedAccount mismatchedAccount;
    };
};

struct UseCheatRequest : Request<UseCheatRequest> {
    REFLECTED(UseCheatRequest)

    enum class ResponseType : std::uint8_t { Success, CheatError, NonTestEnvironment };

    CheatType type{};
    // The order matters, as the parameters are bare strings without names.
    std::vector<std::string> parameters;

    struct Response : AbstractResponse {
        REFLECTED(Response)

        ResponseType result{};
        // Sent only on Success; with CheatError or NonTestEnvironment it holds defaults and must
        // not replace the client's account.
        AccountCopy account;
    };
};

struct RateMeRequest : Request<RateMeRequest> {
    REFLECTED(RateMeRequest)

    enum class EventType : std::uint8_t { Postpone, Feedback, Rate };
    enum class ResponseType : std::uint8_t { Success, TimeoutDidNotExpire, ViewedAllPlacements, LastVersion };

    // Defaults to Postpone, the enumerator with the value 0, so set it explicitly for Feedback or
    // Rate.
    EventType rateMeEvent{};

    using Response = ResultAccountResponse<ResponseType>;
};

struct AuthInQORVRequest : Request<AuthInQORVRequest> {
    REFLECTED(AuthInQORVRequest)

    enum class Platform : std::uint8_t { Andriod, Ios, Pc };
    enum class ResponseType : std::uint8_t { Success, FailedToAuthInQorv };

    Platform platform{};
    std::string lang;
    // Optional, so an absent value can be told apart from an empty string.
    std::optional<std::string> idfa;

    struct Response : AbstractResponse {
        REFLECTED(Response)

        ResponseType result{};
        // Filled only on Success; after FailedToAuthInQorv it is empty.
        std::string supportCode;
    };
};

} // namespace Meta
