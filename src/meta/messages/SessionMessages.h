#pragma once

#include "config/ids/Ids.h"
#include "config/settings/ABTest.h"
#include "core/text/Language.h"
#include "meta/Message.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/ResponseForms.h"
#include "meta/messages/Rewards.h"
#include "meta/messages/SocialMessages.h"

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace Meta {

enum class CheatType : std::uint8_t {
    UpgradeAll = 0,
    SetLevel = 1,
    SetRating = 2,
    GiveAllQuests = 3,
    ExpireClanMissions = 4,
    GiveAchievableQuests = 5,
    TestRateMe = 6,
    ResetOfferCooldowns = 7,
    ClearOffers = 8,
    MoveCompetitionStartTimestamp = 9,
    ResetAccount = 10,
    ResetCompetitions = 11,
    GiveMoney = 12,
    TestJoinSuitableClan = 13,
    NextAbTestGroupId = 14,
    TestBr = 15,
    TakeCompetitionPlace = 16,
    TestServerPushes = 17,
    ActivateClubPass = 18,
    ResetVostrelinId = 19,
    GenerateClanMembers = 20,
    ParticipateInClanSale = 21,
    SetClanSaleCount = 22,
    SetClanSaleParticipationCount = 23,
    GiveClanCurrency = 24,
    MoveClanSaleEndTime = 25,
    SetClanSaleRequestersCount = 27,
    ChangeServerTime = 28,
    UnlockRewardPassRow = 29,
    SetRewardPassProgress = 30,
    CompleteRewardSquare = 32
};

// Another account that a link points to, as far as the player needs it to choose.
struct MismatchedAccount {
    REFLECTED_RECORD(MismatchedAccount)

    std::string tag;
    std::uint8_t tagColor = 0;
    std::string name;
    std::uint32_t experience = 0, rating = 0;
    std::string countryCode;
    Data::AvatarId avatarId;
    std::uint8_t avatarFrameLevel = 0;
    std::uint16_t avatarFrameGrade = 0;
    std::uint64_t softCurrency = 0, hardCurrency = 0;
    bool hasPremium = false;
};

// The login. What depends on the time of the session follows in the reply: the account, newer configuration, the group.
struct AuthRequest : Request<AuthRequest> {
    REFLECTED(AuthRequest)

    enum class CredentialType : std::uint8_t { None, OrsantaStore, OrsantaReconnectToken };
    struct Sale {
        REFLECTED_RECORD(Sale)

        std::string id;
        std::uint32_t remainingSeconds = 0;
    };

    std::string deviceId, patchSha1;
    Language language{};
    std::string localizationPatchSha1;
    std::int8_t timezoneOffset = 0; // whole hours
    std::optional<std::string> groupIdToLeave;
    CredentialType credentialType{};
    std::string userId, otpHash, playerCurrency, reconnectToken, bundleVersion;

    struct Response : AbstractResponse {
        REFLECTED(Response)

        Account account;
        std::string publicId;
        bool updatePatch = false;
        DataPatch patch;
        bool updateLocalizationPatch = false;
        DataPatch localizationPatch;
        std::uint32_t metaTimestamp = 0; // the server's clock, in Unix seconds
        std::uint32_t previousLoginTimestamp = 0;
        std::vector<Sale> sales;
        std::vector<ABTest> abTests;
        std::optional<std::string> reconnectToken;
        std::optional<GroupInfo> group;
    };
};

struct PingRequest : BackgroundRequest<PingRequest> {
    REFLECTED(PingRequest)

    struct Response : AbstractResponse {
        REFLECTED(Response)

        bool draining = false; // the server ends soon; the next one is ready
    };
};

struct ChangeNameRequest : Request<ChangeNameRequest> {
    REFLECTED(ChangeNameRequest)

    enum class ResponseType : std::uint8_t { Success, WrongPlayerNameLength, BannedPlayerName };

    std::string newName;

    using Response = ResultAccountResponse<ResponseType>;
};

struct ChooseSocialAccountRequest : Request<ChooseSocialAccountRequest> {
    REFLECTED(ChooseSocialAccountRequest)

    std::string deviceId, socialId;

    using Response = EmptyResponse;
};

struct UpdateCountryCodeRequest : Request<UpdateCountryCodeRequest> {
    REFLECTED(UpdateCountryCodeRequest)

    std::string countryCode;

    using Response = AccountResponse;
};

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
        std::string channelName, accessToken;
    };
};

struct StartEmailRegistrationRequest : Request<StartEmailRegistrationRequest> {
    REFLECTED(StartEmailRegistrationRequest)

    enum class ResponseType : std::uint8_t { Success, EmailIsAlreadyRegistered };

    std::string email, language;

    using Response = ResultResponse<ResponseType>;
};

struct CompleteEmailRegistrationRequest : Request<CompleteEmailRegistrationRequest> {
    REFLECTED(CompleteEmailRegistrationRequest)

    enum class ResponseType : std::uint8_t { Success, NewEmailKeySent, InvalidEmailKey };

    std::string email, emailKey;
    bool newsPermission = false;
    std::string language;

    struct Response : AbstractResponse {
        REFLECTED(Response)

        ResponseType result{};
        Account account;
        std::vector<KitReward> rewards;
        std::string inboxMessageId;
    };
};

struct StartEmailAuthRequest : Request<StartEmailAuthRequest> {
    REFLECTED(StartEmailAuthRequest)

    enum class ResponseType : std::uint8_t { Success, EmailIsNotRegistered, AlreadyAuthed };

    std::string email, language;

    using Response = ResultResponse<ResponseType>;
};

struct CompleteEmailAuthRequest : Request<CompleteEmailAuthRequest> {
    REFLECTED(CompleteEmailAuthRequest)

    enum class ResponseType : std::uint8_t { Success, NewEmailKeySent, InvalidEmailKey };

    std::string email, emailKey, language;

    struct Response : AbstractResponse {
        REFLECTED(Response)

        ResponseType result{};
        MismatchedAccount mismatchedAccount; // the account that the address belongs to
    };
};

struct AddPushDeviceTokenRequest : Request<AddPushDeviceTokenRequest> {
    REFLECTED(AddPushDeviceTokenRequest)

    std::string pushDeviceToken, language;
    std::int8_t timezone = 0;

    using Response = EmptyResponse;
};

struct ConfirmEmailAuthRequest : Request<ConfirmEmailAuthRequest> {
    REFLECTED(ConfirmEmailAuthRequest)

    enum class ResponseType : std::uint8_t { Success = 0, InvalidEmailKey = 2 };

    std::string email, emailKey, deviceId;

    using Response = ResultResponse<ResponseType>;
};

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
    std::vector<std::string> parameters;

    struct Response : AbstractResponse {
        REFLECTED(Response)

        ResponseType result{};
        Account account;
    };
};

struct RateMeRequest : Request<RateMeRequest> {
    REFLECTED(RateMeRequest)

    enum class EventType : std::uint8_t { Postpone, Feedback, Rate };
    enum class ResponseType : std::uint8_t { Success, TimeoutDidNotExpire, ViewedAllPlacements, LastVersion };

    EventType rateMeEvent{};

    using Response = ResultAccountResponse<ResponseType>;
};

struct AuthInQORVRequest : Request<AuthInQORVRequest> {
    REFLECTED(AuthInQORVRequest)

    enum class Platform : std::uint8_t { Andriod, Ios, Pc };
    enum class ResponseType : std::uint8_t { Success, FailedToAuthInQorv };

    Platform platform{};
    std::string lang;
    std::optional<std::string> idfa;

    struct Response : AbstractResponse {
        REFLECTED(Response)

        ResponseType result{};
        std::string supportCode;
    };
};

struct ManageAccountRemovalRequest : Request<ManageAccountRemovalRequest> {
    REFLECTED(ManageAccountRemovalRequest)

    bool remove = false;

    using Response = AccountResponse;
};

} // namespace Meta
