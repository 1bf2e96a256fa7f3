/*
 * Declares the requests that act on an account, each with its reply, and the event that pushes a
 * changed account. A request names its reply as Response: an alias of a shared form where that is
 * enough, or a nested struct where the reply carries more. Each ResponseType belongs to its own
 * request, so equal names may have different numbers.
 */
#pragma once

#include "meta/Message.h"
#include "meta/messages/AccountCopy.h"
#include "meta/messages/ResponseForms.h"
#include "meta/messages/Rewards.h"
#include "meta/messages/SocialRecords.h"

#include <cstdint>
#include <string>
#include <vector>

namespace Meta {

struct AccountChangedEvent : PushedEvent<AccountChangedEvent> {
    REFLECTED(AccountChangedEvent)

    AccountCopy account;
};

// The enumerators are numbered by position, so BannedPlayerName is 2. One put in the middle would
// shift those after it.
struct ChangeNameRequest : Request<ChangeNameRequest> {
    REFLECTED(ChangeNameRequest)

    enum class ResponseType : std::uint8_t { Success, WrongPlayerNameLength, BannedPlayerName };

    std::string newName;

    using Response = ResultAccountResponse<ResponseType>;
};

struct UpdateCountryCodeRequest : Request<UpdateCountryCodeRequest> {
    REFLECTED(UpdateCountryCodeRequest)

    std::string countryCode;

    using Response = AccountResponse;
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
        // Carried on Success only. Otherwise it is a default account, whose playerId is empty, the
        // mark of a snapshot to ignore.
        AccountCopy account;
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

// The numbers are written out because 1 is skipped: InvalidEmailKey is 2, as in
// CompleteEmailAuthRequest, where NewEmailKeySent takes 1.
struct ConfirmEmailAuthRequest : Request<ConfirmEmailAuthRequest> {
    REFLECTED(ConfirmEmailAuthRequest)

    enum class ResponseType : std::uint8_t { Success = 0, InvalidEmailKey = 2 };

    std::string email, emailKey, deviceId;

    using Response = ResultResponse<ResponseType>;
};

struct ManageAccountRemovalRequest : Request<ManageAccountRemovalRequest> {
    REFLECTED(ManageAccountRemovalRequest)

    bool remove = false;

    using Response = AccountResponse;
};

} // namespace Meta
